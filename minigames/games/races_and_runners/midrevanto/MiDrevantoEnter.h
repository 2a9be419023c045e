#pragma once
#include "engine/device/sound.h"
#include "minigames/games/races_and_runners/midrevanto/App.h"
#include "minigames/kits/small/Entries.h"
#include "minigames/kits/small/NamedActions.h"

namespace MiDrevanto {

// What the host opens. A pause changes nothing: the hero runs on.
class MiDrevantoEnter : public kits::LoggingEntry, public tq::Singleton<MiDrevantoEnter> {
public:
    static inline float bgmVolume = 0, effectVolume = 0;

    MiDrevantoEnter() {
        gameType = "305";
        playsAtReset = true;
    }
    void Open(int levelId, tq::Loader loader, tq::Messager messager) override;
    void Reset() override;
    void Pause() override {}
    void Resume() override {}
    void Finish() { Report(true, "Finish"); }
    void SetPlayingState();
    void OnLoadedAll() {}
    bool manyFingers() const override { return true; }  // one steers, the other strikes
    bool over() const { return finished(); }            // this attempt has its result

protected:
    void EndPlay() override;
};

// The level's root.
class LevelEnter : public Component {
public:
    Ref<AudioSource> bgm;

    void Init();
};

// Knows the level's parts, and loads the hero and the boss into it.
class Main : public Component {
public:
    Ref<ViewMgr> viewMgr;
    Ref<SceneObject> directionalLight, enemies, obstacles, props, ground, terrains, hitEffects, ending, mainCamera, canvas;
    Ref<SceneObject> rainbow;  // the way on which the boss is sent flying; its texts say how far
    Ref<AudioManager> audioManager;

    Ref<SceneObject> player, bosses, boss;  // loaded
    tq::Loader loader;
    Callback<void()> loadedAllCb;
    int levelId = 0;  // from 0
    bool hasLoadedHero = false, hasLoadedBoss = false;

    void Init(int levelId, tq::Loader loader, Callback<void()> cb, const kits::ActionTable& tables);
    void LoadHero();
    void LoadBoss();
    void CheckHasLoadedAll();
    void RestartGame();
    void SetRainbow(const std::string& format);
};

}
