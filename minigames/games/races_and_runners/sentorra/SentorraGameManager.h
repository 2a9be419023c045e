#pragma once
#include "engine/draw/lighting.h"
#include "engine/ui/controls/controls.h"
#include "minigames/games/races_and_runners/sentorra/Effects.h"

namespace SentorraMiniGame {

class FollowPlayer;
class PlayerInteraction;
class Ropeway;
class TipUI;
class WaySegment;

constexpr const char* PlayerTag = "tag1";

struct LevelData {
    int level = 0;
    List<std::string> wayPrefabStrings;  // the segments between start and finish
    int targetCircleCount = 0;           // a win takes its full tens
};
struct AllLevelData {
    List<LevelData> levelDatas;
};

struct UIText {
    std::string textName, textContent;
};
struct UITextData {
    List<UIText> UITextDatas;
};

enum class PlayerState { Idle, Walk, Fly, Drowning, Jump, Pause };

// Builds the track of a level, holds the runner's state, judges the run, and shows it on the screen.
class SentorraGameManager : public OnlyOne<SentorraGameManager> {
public:
    // ---- from the template
    Ref<SceneObject> gameCamera, plane;  // the plane lies below the track
    Ref<PlayerInteraction> playerInteraction;
    Ref<Button> resetButton;
    Ref<TextAsset> levelTextAsset, uiTextAsset;
    List<Ref<Template>> wayPrefabs;
    Ref<Mesh> bigCircleMesh;
    List<Ref<Material>> circleMaterials, bigCircleMaterials, doorMaterials;  // by MaterialsColorEnum
    List<Color> furyeColors1, furyeColors2, furyeColorsEmissive;
    Ref<Text> levelText;
    Ref<Scrollbar> scrollbar;      // how far the run has come
    List<Ref<Sprite>> numSprites;  // 0 to 9, plus, minus
    Ref<TipUI> tipUI;
    Ref<Template> tipPrefab;  // an arrow over a group of rings

    // ---- the levels
    float waySize = 44;  // the usual length of a segment
    int level = 1;
    int desitionNeedCount = 10;  // rings that each wall takes
    std::map<std::string, Ref<Template>> wayPrefabDict;
    std::map<int, LevelData> levelDict;

    // ---- the run
    ColorList colorEnum{MaterialsColorEnum::Red, MaterialsColorEnum::Green, MaterialsColorEnum::Yellow, MaterialsColorEnum::Blue,
                        MaterialsColorEnum::Purple};
    ColorList tempColorEnumList;  // those of this level
    List<Ref<WaySegment>> waySegmentList;
    float totalLenght = 0, lastHeight = 0;  // of the track
    float lastPosZ = 0;                     // where its last piece stands
    float lastPointHeight = 0, currentHeight = 0;
    bool isArriveLast = false;        // in the finish area
    bool isArriveLastTarget = false;  // with enough rings
    bool isGameOver = false;
    Ref<Ropeway> currentRopeway;
    StateTable StateDic;

    // ---- the camera
    Ref<FollowPlayer> followPlayer;
    Vector3 targetCameraPos, tempTargetCameraPos;  // its place from the runner, now and soon
    float addCameraSpeed = 4;
    Ref<Transform> gameParent;
    Vector3 gameCameraOrinLocalPos, planeLocPos;

    PlayerState playerState() const { return playerState_; }
    void playerState(PlayerState v);

    void EnterLevel(int level, StateTable StateDic);
    void ResetWay();
    void SelectLevel(int levelNum);
    const LevelData& FindLevelData(int level) const;
    int FindLevelTargetCountData(int level) const;
    void ChangeState(GameState gameState);
    bool CheckIsArriveLast();
    bool CheckCurrentIsArriveLast() const;
    void CheckLevelSucceed();
    void CheckLevelSucceed(bool isSuccee, float time);  // once the camera has caught up, unless time is 0
    void GameOver();
    void PlayerPause();
    void PlayerResume();
    void SetPlayerPause();
    bool GetBigOrSmall() const { return level > 16; }
    void PlayGlassAudio() { PlayAudio(BGMNameEnum::Glass); }
    void SetIsArriveLast(bool val) { isArriveLast = val; }
    float GetAtCircleCountLastHeight(int circleCount) const;
    float GetLastBeforePointHeight() const { return GetAtCircleCountLastHeight(desitionNeedCount); }
    float GetLastPointHeight() const { return lastPointHeight; }

    void SetCameralPos(float value);  // the neck has grown so much
    void SetCameraSpeed() { addCameraSpeed = 50; }
    float GetCameraDistance() const { return Vector3::Distance(targetCameraPos, tempTargetCameraPos); }
    void StopFollow();
    void StartFollowRopeway();
    void StartFollowPlayer();
    void SetCameraDesition(Ref<Transform> target);
    void SetLightingSettingTrue();
    void ResetLightingSetting();

    // ---- colours
    static Color GetColor(MaterialsColorEnum materialsColor);
    Ref<Material> GetCircleMaterial(MaterialsColorEnum c) const { return circleMaterials[size_t(c)]; }
    Ref<Material> GetBigCircleMaterials(MaterialsColorEnum c) const { return bigCircleMaterials[size_t(c)]; }
    Ref<Material> GetDoorMaterials(MaterialsColorEnum c) const { return doorMaterials[size_t(c)]; }
    Color GetEmissiveColor(MaterialsColorEnum c) const { return GetCircleMaterial(c)->GetColor("_EmissionColor"); }
    MaterialsColorEnum GetPlayerColorEnum() const;
    Color GetPlayerColor() const { return GetColor(GetPlayerColorEnum()); }
    Color GetPlayerEmissiveColor() const;

    // ---- the screen
    std::map<std::string, std::string> uiTextDict;

    void UpdateCircleTextUI();
    void UpdateCircleTextUIAtCount(int Count);
    Ref<Sprite> GetNumSprite(int num) const;
    void UpdateScrollbar();
    void ResetFuryPrograssBar();
    void SetFuryPrograssBar(float size);
    void SetFireImageAlpha(float alpha);
    void PlayFuryeMaskAnim();
    void SetTipUIActive(bool v);
    void InstantiateTip();
    void InstantiateButton();
    void LoadUITextData();
    void LoadUITextDataAtContent(std::string content) { uiTextDict["CourseContentText"] = std::move(content); }
    std::string FindTextContent(const std::string& textName) const;

protected:
    void Begin() override;

private:
    void ReadLevels();
    void ResetGame();
    Ref<WaySegment> Add(const std::string& name);  // none: no such template
    void Place(Ref<WaySegment> way);               // at the track's end
    void ShowRings(int count);
    Routine MoveTargetCameraPos();

    PlayerState playerState_ = PlayerState::Idle;
    RoutineHandle approach_;
    List<Ref<SceneObject>> tips_;
    struct {
        bool fog = false;
        Color color;
        FogMode mode{};
        float density = 0;
    } before_;
};
inline Ref<SentorraGameManager> Game() { return SentorraGameManager::instance; }

}
