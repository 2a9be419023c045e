#pragma once
#include "minigames/kits/small/Entries.h"
#include "minigames/kits/small/Instances.h"
#include "minigames/kits/small/NamedActions.h"

// Ferrocand: a bike race in which the player draws the wheels, before the start and at any time on the way.
namespace Ferrocand {
using namespace engine;

class CJManager;

// The game's entry object. It loads a level piece by piece; the pieces find each other through MyGameManager.
class FerrocandEnter : public kits::LoggingEntry, public tq::Singleton<FerrocandEnter> {
public:
    FerrocandEnter() { suspendTells = tellsEach = true; }
    bool winOutlivesFail() const override { return true; }
    void Open(int levelId, tq::Loader loader, tq::Messager messager) override;
    void Suspend() override;
    void Close() override;
    void Finish() { Report(true, "Finish"); }  // the level is won

private:
    void LoadRider(int number, Ref<SceneObject> CJManager::*place, std::function<void()> next);
    void LoadTrack();
    void EndPlay() override;
};

// The root of a level: through it the race reports its result, once.
class FerrocandLevelEnter : public kits::WithIns<FerrocandLevelEnter> {
public:
    int levelId = 0;
    kits::ActionTable btnNames;
    Ref<Transform> parentObj;  // the track goes below it
    bool gameFlag = true;      // no result yet

    static List<std::string> names;  // of the computer's riders
    static std::string guideHint_1, guideHint_2;

    static std::string Getname();
    void Init(int levelId, const kits::ActionTable& btnNames, Ref<Template> levelPrefab);
    void LoadLevel(Ref<Template> levelPrefab);
    void GameSuccess();
    void GameFail();
};

}
