#pragma once
#include "engine/draw/camera.h"
#include "engine/draw/renderer.h"
#include "minigames/games/block_and_path/vunuvrisk/Kit.h"
#include "minigames/kits/small/Entries.h"
#include "minigames/kits/small/PooledSound.h"
#include "minigames/kits/starter/StaticPool.h"

// Turn a maze, so that its balls roll through the doors that multiply them and fall into a bucket.
namespace VuNuvrisk {

class LevelView;

class VuNuvriskEnter : public kits::LoggingEntry, public tq::Singleton<VuNuvriskEnter> {
public:
    bool manyFingers() const override { return true; }  // each turns the maze
    void Open(int levelId, tq::Loader loader, tq::Messager messager) override;
    void Reset() override;  // the same level again, from the templates that are there
    void Success() { Report(true, "Success"); }
    void EndSoon(bool won, Ref<Component> decider);  // unless that goes before
    void LoadPrefab(const std::string& name, std::function<void(Ref<Template>)> f);
};

// The level that is being played; the host chooses it.
class SaveData : public SingletonMonoBehavior<SaveData> {
public:
    int Level = 0;
    void AddLevel() { ++Level; }
};

class StaticPool : public starter::StaticPool<StaticPool> {};

enum Sounds { DoorSound, WonSound, LostSound };
class SoundMgr : public kits::SoundMgr<SoundMgr> {};

// Stands on the root: builds the level by its row of the table, and holds what its pieces share.
class GameMgr : public SingletonMonoBehaviorNoDestroy<GameMgr, kits::BallLevels> {
public:
    Ref<Camera> levelCamera;
    Ref<LevelView> levelView;
    List<Ref<Material>> multiplyMatList;  // of multiply doors, by their names: "Multi_X2"
    Ref<Material> redMat;                 // of the doors that take balls
    int counterTxtFontSize = 46;
    Ref<Template> funtionFx;  // the label that rises from a door when it takes a ball

    void Start() override;
    void SetInitStatus(bool isReset);

protected:
    void Init() override;  // reads the table
    void LoadLevel(const std::string& name, std::function<void(Ref<Template>)> f) override;
    void OnBorn() override;
};

// Colours for whoever wants one.
class ColorCtrl : public SingletonMonoBehavior<ColorCtrl> {
public:
    List<Color> colorList;
    Color GetRandomColor() const;
};

}
