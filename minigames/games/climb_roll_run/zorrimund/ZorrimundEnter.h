#pragma once
#include "engine/ui/graphic.h"
#include "minigames/kits/small/Entries.h"
#include "minigames/kits/small/NamedActions.h"
#include "minigames/kits/small/SoundByType.h"
#include "minigames/kits/starter/Events.h"

// Zorrimund: a squad runs along a track while a finger is down, takes gates and shoots numbered cubes out of its way.
namespace Zorrimund {
using namespace engine;

struct Kit {
    static constexpr bool quietEvents = true;
};
using EventMgr = starter::EventMgr<Kit>;

enum class EventEnum { Drag, DragOver, ResetGame, MoveOver, ColliderOver };
enum class SoundType { Btn, Gun, Add, Break, Fail, Reduce, Success };

// Plays a clip for each SoundType.
class SoundManager : public kits::SoundByType<SoundManager, SoundType> {};
inline void Play(SoundType type, Ref<Transform> on = {}) { SoundManager::Ins()->PlaySoundByType(type, false, on); }

// What the host opens.
class ZorrimundEnter : public kits::LoggingEntry, public tq::Singleton<ZorrimundEnter> {
public:
    kits::ActionTable btnLables;  // for the level's root, new with every level

    ZorrimundEnter() { tellsEach = true; }
    void Open(int levelId, tq::Loader loader, tq::Messager messager) override;
    void Finish() { Report(true, "Finish"); }  // the level is won

private:
    void EndPlay() override;
    void TearDown() override;
    void Build(Ref<Template> level);
};

// The root of the game: it builds the track, makes the effects, and lets only the first ending through.
class ZorrimundLevelEnter : public kits::WithIns<ZorrimundLevelEnter> {
public:
    Ref<SceneObject> parentObj;  // holds the track, bullets and effects
    Ref<Transform> cameras, UICanvas, bg;
    Ref<Text> titleText;
    List<Ref<Template>> bulletPrefabList;  // by gun type
    List<Ref<Texture>> bgTextureList;
    Ref<Template> passEffect, cubeBreakEffect, cubeAttackEffect, successEffect, peoplePrefab;
    int levelId = 0;
    kits::ActionTable btnNames;
    bool gameFlag = true, startTipFlag = true;  // the level goes on; the tips show

    void OnDestroy() override { EventMgr::DelEventAll(); }
    void Init(int levelId, const kits::ActionTable& btnNames, Ref<Template> levelPrefab);
    void HideStartTips();
    void InitCubeAttack(Vector3 pos);
    void InitSuccessEffect(Vector3 pos);
    void InitCubeBreak(Vector3 pos);
    void InitPass(Vector3 pos, bool addFlag);
    Ref<SceneObject> InitPeople() { return Instantiate(peoplePrefab); }
    void GameFail();
    void GameSuccess(Vector3 pos);
    void DelayClose() { Do("Close"); }
    void EndPlay();

private:
    Ref<SceneObject> Effect(Ref<Template> effect, Vector3 pos);
    void Do(const std::string& action) { kits::RunAction(btnNames, action); }
    void OnBack();
    void OnAgain() { Do("Reset"); }
};

// Opens its door to the winners.
class Castle : public kits::WithIns<Castle> {
public:
    void PlayAnimation();
};

}
