#pragma once
#include "engine/draw/renderer.h"
#include "minigames/games/app_shell_a/gastrel/Blocks.h"
#include "minigames/games/app_shell_a/gastrel/GastrelEnter.h"
#include "minigames/kits/shell_a/Tables.h"

namespace GastrelEnter {

constexpr float TileHeight = 0.3f;

// The families of course segments. A segment's object is called by its family and its variant: "Pattern_Easy_3".
// clang-format off
enum class MapCellType {
    Pattern_Tuto, Bridge, _Pattern_Start, Pattern_Easy, Pattern_Medium, Pattern_Hard, Pattern_LONG, Pat_CORNER, Pat_DANGER, Pat_STOP,
    Pat_TELE, Pattern_BOSS, Pat_ARROW_Easy, Pat_ARROW_LONG, Pat_APPEAR
};
// clang-format on

struct MapCell {
    MapCellType type{};
    std::string str;
    bool isRot = false;  // mirrored
};

struct LevelInfo {
    int id = 0;
    List<MapCell> mapStrs;
    int multiCount = 0;   // finish straights
    int stageHeight = 0;  // how many tiles reach the platform at the end
    int groundColor = 0, avatorColor = 0;
};

// Rows: id; segments as "type,variant,mirrored;…"; straights; height; two colours.
class LevelInfoConfig : public shella::Config<LevelInfo> {
public:
    const LevelInfo* GetInfo(int id) const;  // past its end it begins again

protected:
    LevelInfo Read(shella::Row row) const override;
};

// Finds the level's row and has its course built.
class ScenesInfo : public MonoSingleton<ScenesInfo> {
public:
    Ref<LevelInfoConfig> levelInfoConfig;
    std::string lv_id_Name = "Lv_";
    int groundColorId = 0;
    int stageHeight = 0;  // as it is now, with the tiles that the run began with

    Routine OutTime();
    void Init();
};

// A segment, ready on the course's root until a level needs it.
class MapItem : public Component {
public:
    MapCellType type{};
    int h = 0;                 // its length
    int offX = 0;              // how far it shifts what follows
    List<Vector4> dimianPoss;  // rows of loose tiles: x, z, along x (0) or z, how many

    void InitDiMian();
};

// Shows its confetti when the runner comes by.
class ConfettiTrigger : public Component {
public:
    List<Ref<SceneObject>> ConfettiWithSticks;

    void Reset();
    void OnTriggerEnter(Ref<Collider> other) override;
};

// Builds the course: its segments end to end, the finish straights, and the platform at the end.
class GroundInfo : public MonoSingleton<GroundInfo> {
public:
    List<Ref<SceneObject>> endEntrance;  // before the straights, and the platform

    void Init(const LevelInfo& row);
    void FreshEndEntrance(int addNum);  // for so many tiles at the start: each five buy a straight

private:
    void AddStraights(int count);
    void PlacePlatform();

    List<Ref<SceneObject>> tempMaps;  // of the present level
    int offZ = 0, offX = 0, stageHeight = 0, multiCount = 0;
};

// The platform's effects, and the result that follows them.
class EndExit : public MonoSingleton<EndExit> {
public:
    Ref<SceneObject> endFx, endFx1, boxFx;
    Ref<Renderer> bottomMesh;

    void Reset();
    void ShowBoxFx() { boxFx->SetActive(true); }
    Routine OnEnd();
    Routine OnEndLittle();  // with too few tiles

private:
    void Floor(Color color);
};

}
