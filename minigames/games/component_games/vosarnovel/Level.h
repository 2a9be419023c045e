#pragma once
#include "engine/draw/lighting.h"
#include "minigames/games/component_games/vosarnovel/Vehicles.h"
#include "minigames/kits/component/shell/ConfigMgr.h"

// The level: its table and settings, its parts, and the judge of a run.
namespace DezoroRevo::VoSarnovel {

namespace Tutorial {
class Tutorial;
}

struct SarnLevelConfig {
    int money = 0;  // the budget
    int trueLevelIndex = 0, baseFov = 0, bgIndex = 0;
};

struct PlayerData {
    bool isAutoConnectOn = true, isGridOn = true;
    bool isCompletedTutorialOne = false, isCompletedTutorialTwo = false;
};

class ConfigMgr : public TrelmMonoSingleton {
public:
    std::string gameVersion;
    SharedRef<PlayerData> playerData;
    List<SarnLevelConfig> sarnLevelConfigs;  // level 1 first
    ReferObject sarnLevelCfgTextRefer, gameConfigRefer;

    int curLevelIndex() const { return hub()->levelIndex; }
    Ref<GameConfig> gameConfig() const;
    void InitConfigRefer();
    void SavePlayerConfig();
    void SetConfig();
    void Awake() override;

private:
    void InitPlayer();
};

// The sky and the light, in the place of the host's.
class SarnLevel_ThemeBg : public TrelmMono {
public:
    struct EnvSettings {
        Ref<Material> skybox;
        Ref<Texture> cubemap;
        int cubemapMode = 0;
        Color envColor;
        AmbientMode envMode = AmbientMode::Skybox;
        bool fog = false;
        FogMode fogMode = FogMode::Linear;
        Color fogColor;
        float fogDensity = 0, fogStartDistance = 0, fogEndDistance = 0;
        float fixedDtTime = 0.02f, shadowDistance = 0;
        ShadowResolution shadowResolution = ShadowResolution::High;
        ShadowQuality shadowQuality = ShadowQuality::All;
        int antiAliasing = 0, shadowCascades = 0;

        void GetFrom() { Exchange(false); }
        void SetTo() { Exchange(true); }

    private:
        void Exchange(bool apply);
    };
    EnvSettings tar, pre;
    bool isInit = false;

    void SetBg();
    void SetBgBack() { pre.SetTo(); }
    void Start() override { SetBg(); }
    void OnDestroy() override;
};

// Moves towards the viewer when a run begins, and is gone at the end of its way.
class SarnLevel_Animation : public TrelmMono {
public:
    float doneTime = 0;  // the run waits for so long
    float wait = 0, duration = 0, move = 0;

    void BeginAnim();
    Routine Core();
};

class SarnLevel_Cam : public TrelmMono {
public:
    Ref<Camera> cam;
    bool is2d = false;
};

// Shown only while a run is on.
class SarnLevel_Mid : public TrelmMono {};
// Kept a piece on the grid while its level was made.
class SarnLevel_GridObject : public TrelmMono {};

// How a level was put together. Play asks only for its id.
namespace Level {

struct TrelmLevelObjectData {
    ReferObject refer;
    std::string groupType;
    bool isActive = false;
    Vector3 pos;
    Quaternion rota;
    Vector3 scale;
    std::string objTag;
};
class TrelmLevelObject : public TrelmMono {
public:
    ReferObject refer;
    std::string objTag;
};
class TrelmLevelGroup : public TrelmMono {
public:
    std::string groupType;
};
class TrelmLevel : public TrelmMono {
public:
    bool isDataing = false, isCopied = false;
    List<SharedRef<TrelmLevelObjectData>> LevelObjects;
    List<Ref<TrelmLevelGroup>> groups;
    std::string levelGuid;
    Event<> onToData, onFromData;

    void FromData() {  // for who listens; the pieces stay
        if (std::exchange(isDataing, false)) onFromData();
    }
};

}

class SarnLevel : public TrelmMono {
public:
    int levelIndex = 0;                 // which kinds of piece there are goes by it
    std::string mapJson;                // the construction that it begins with
    std::string guid;                   // where no trelmLevel says it
    Ref<Level::TrelmLevel> trelmLevel;  // none: the one beside it, if any
    List<Vector2> gridPointPos;         // the fixed anchors
    List<Ref<SarnLevel_Car>> cars;
    List<Ref<SarnLevel_Balloon>> ballons;
    List<Ref<SarnLevel_WinLoseCollider>> winColliders, loseColliders;
    Ref<SarnLevel_Cam> cam3D, cam2D;
    Ref<SarnLevel_Water> water;
    Ref<SarnLevel_Mid> mid;
    List<Ref<SarnLevel_Animation>> animations;
    bool isRunning = false;  // its parts report to the judge
    bool win = false;
    SarnLevelConfig config;

    std::string levelGuid() const;
    Ref<Tutorial::Tutorial> tutorial() const;
    void Init();
    void BeginLevel();
    Routine StartAnimation();

    Routine JudgeCore(float time);  // so many seconds later
    void OnSetNotMoving(Ref<SarnLevel_Car> car);
    void OnCarCollideEnvObj(Ref<SarnLevel_Car> car);
    void OnWinColliderEnter(Ref<Collider2D> collider);
    void OnLoseColliderEnter(Ref<Collider2D> collider);
    void ClearCarNotMovingCallback();
};

// Builds the level anew each time that drawing begins.
class SarnLevelMgr : public TrelmMonoSingleton {
public:
    Ref<SarnLevel> curLevelPrefab, curLevel;
    Ref<SarnLevel_ThemeBg> curBgPrefab, curBg;

    List<Vector2> curLevelPrefabGridPointPos() const { return curLevelPrefab ? curLevelPrefab->gridPointPos : List<Vector2>(); }
    void GenLevel(int index);
    void LoadLevel(int) {}
    void GetLevels() {}
    void UpdatePrefab() {}
    void OnDestroy() override;
};

}
