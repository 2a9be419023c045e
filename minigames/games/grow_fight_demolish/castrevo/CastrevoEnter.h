#pragma once
#include "engine/device/sound.h"
#include "minigames/kits/small/Entries.h"
#include "minigames/kits/small/Glommet.h"

// Castrevo: a hook on a rope is flown onto a building, and a car pulls the building down.
namespace Castrevo {
using namespace engine;

class CarController;
class HookController;
class LevelBehaviour;

// The root of the game: its camera's poses, its sounds and its two tables.
class LevelEnter : public Component {
public:
    struct LvellBuilderData {  // a level's building, and the impulses that harm it
        int level = 0, builderId = 0, builderDifficultyId = 0;
        float destroyForceRope = 0, destroyForceGround = 0, destroyForceDebris = 0;
    };
    struct RopeLengthData {
        int level = 0;
        float length = 0;
    };

    Ref<Camera> gameCamera;
    Ref<Transform> moveHookCamera, dragCamera, tutorialCamera;  // behind the hook; for the pull; the same in the first levels
    Ref<AudioSource> CarMoveAudio, HookDownAudio, RopeMoveAudio, BuildBreakAudio;
    Ref<TextAsset> ropeLengthConfig, levelBuilderConfig;
    Ref<LevelBehaviour> levelBehaviour;

    void Init(int levelId);
};

// The game's entry object. It loads the root, the level's building, and then car, hook and rope.
class CastrevoEnter : public kits::LoggingEntry, public kits::GlommetSingleton<CastrevoEnter> {
public:
    static inline std::string TapToStart = "点击屏幕开始";
    Ref<Template> carPrefabs, hookPrefabs, ropePrefabs;

    CastrevoEnter() { suspendTells = true; }
    void Open(int level, tq::Loader load, tq::Messager report) override;
    void Success() { Report(true, "Success"); }
    static float StringConvertFloat(const std::string& text);

private:
    void BuildRoot(Ref<Template> root);
    void BuildSite(Ref<Template> buildings);
    void Equip(Ref<Template> parts);

    LevelEnter::LvellBuilderData building_;
    LevelEnter::RopeLengthData rope_;
};

struct Kit {
    static constexpr bool makesSingletons = false;
    static Ref<SceneObject> Level() { return CastrevoEnter::Instance()->gameObj; }
};
using GlommetToolKit = kits::GlommetToolKit<Kit>;
inline Ref<LevelEnter> Root() { return GlommetToolKit::GetCurrentLevel<LevelEnter>(); }

// The supply of one kind of effect.
class GlommetObjectPool : public kits::GlommetObjectPool {
public:
    GlommetObjectPool() { takesBack = false; }
};

// Finds the pools by their keys.
class ObjectPoolManager : public kits::GlommetMonoSingleton<ObjectPoolManager, Kit, kits::GlommetPools> {};

// The levels of one template of buildings.
class Levels : public Component {
public:
    List<Ref<SceneObject>> allLevel;
};

// Car, hook and rope, in this order.
class Prefabs : public Component {
public:
    List<Ref<SceneObject>> prefabList;
};

// What the rope's ends are tied to; they go to the car and the hook.
class RopeSolverController : public Component {
public:
    Ref<Transform> ropeFollowCarTargetTran, ropeFollowHookTargetTran, ropeFollowHookTargetTran2;
};

// A level: the building, whole and breakable, and the places for the player's gear.
class LevelBehaviour : public Component {
public:
    Ref<Transform> carParent, ropeSolverParent, hookParent, player, arrow;
    Ref<SceneObject> Build_Full, Build_Debris;
    Ref<CarController> carController;
    Ref<RopeSolverController> ropeSolverController;
    Ref<HookController> hookController;
    float ropeLength = 10;

    void Init(float length, float builderDestroyForceRope, float builderDestroyForceGround, float builderDestroyForceDebris);
    void ShowBreakable(bool breakable);
};

}
