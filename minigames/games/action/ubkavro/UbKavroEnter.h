#pragma once
#include "minigames/kits/small/Entries.h"
#include "minigames/kits/small/NamedActions.h"

// A shooter seen from above: drag to walk, stand still to fire. Each wave of enemies waits in a room of its own.
namespace DezoroRevo::UbKavro {
using namespace engine;

// Puts the level together from its root and three scenes, which arrive in any order.
class UbKavroEnter : public kits::LoggingEntry, public tq::Singleton<UbKavroEnter> {
public:
    Ref<SceneObject> ScenesObject;  // holds the first scene, and in the end the others too
    Ref<SceneObject> scene_2Object, scene_3Object;

    UbKavroEnter() { tellsEach = true; }
    void Open(int levelId, tq::Loader loader, tq::Messager messager) override;
    void Reset() override;
    void Finish() { Report(true, "Finish"); }

    void InstanceScene();  // the level again, from its first room
    void DestroyScene();

protected:
    void EndPlay() override;
    void TearDown() override { DestroyScene(); }

private:
    void LoadPart(const std::string& name, std::function<void(Ref<SceneObject>)> arrived);
    Routine InitLoadObj(kits::ActionTable btnLables);
};

// The root of the level.
class LevelEnter : public Component {
public:
    void Init(int levelId, const kits::ActionTable& btnNames);
};

// Runs the timed steps of the whole game, until the level is won or closed.
class RoutineManagerHost : public Component {};
struct RoutineManager {
    static void Init();
    static RoutineHandle DoRoutine(Routine routine);
    static void DoStopRoutine(const RoutineHandle& routine) { StopRoutine(routine); }
    static void DoStopAllRoutine();
    static void DstoryMananger();

private:
    static inline Ref<RoutineManagerHost> host_;
};

}
