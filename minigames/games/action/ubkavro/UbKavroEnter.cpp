/*
 * Opens a level, joins its four loaded parts and takes it down again. Open asks for the parts,
 * which may arrive in any order; the arrival of the root starts InitLoadObj, which waits frame by
 * frame for the other three, nests them and hands the level to LevelEnter. Timed steps run on one
 * host object held in a static reference. DoRoutine makes that host anew if it is gone, but gives
 * back an empty handle once the entry is no longer open.
 */
#include "minigames/games/action/ubkavro/UbKavroEnter.h"
#include "engine/physics/physics.h"
#include "minigames/games/action/ubkavro/Tables.h"
#include "minigames/games/action/ubkavro/TalScenesManager.h"
#include "minigames/games/action/ubkavro/TalUIManager.h"

using namespace engine;

DESCRIBE(DezoroRevo::UbKavro::UbKavroEnter, kits::LoggingEntry) {
    STATE(ScenesObject, scene_2Object, scene_3Object)
    VIEWS(Instance)
    METHODS(Finish, InstanceScene, DestroyScene)
}
DESCRIBE(DezoroRevo::UbKavro::LevelEnter, Component) { METHODS(Init) }
DESCRIBE(DezoroRevo::UbKavro::RoutineManagerHost, Component) {}
DESCRIBE(DezoroRevo::UbKavro::RoutineManager) { METHODS(Init, DoStopAllRoutine, DstoryMananger) }

namespace DezoroRevo::UbKavro {

void UbKavroEnter::LoadPart(const std::string& name, std::function<void(Ref<SceneObject>)> arrived) {
    LoadTemplate(Format("dezororevo/ubkavro/prefab/levelcomponents/{}.prefab", name), [arrived](auto part) { arrived(Instantiate(part)); });
}

void UbKavroEnter::Open(int level, tq::Loader load, tq::Messager report) {
    LoggingEntry::Open(level, std::move(load), std::move(report));
    if (!TBMLevelConfig::I()->HaveDate(level)) return NoSuchLevel();
    RoutineManager::Init();
    // Makes the callback for a room. It holds a reference to the member itself, since the room may
    // arrive after Open has returned. Filling that member is what InitLoadObj waits for, so it
    // comes last, once the room is named and hidden.
    auto put = [](Ref<SceneObject>& place, const char* name) {
        return [&place, name](Ref<SceneObject> scene) {
            scene->name(name);
            scene->SetActive(false);
            place = scene;
        };
    };
    LoadPart("scene_2", put(scene_2Object, "scene_2"));
    LoadPart("scene_3", put(scene_3Object, "scene_3"));
    LoadPart("3dscene", [this](auto scenes) {
        ScenesObject = scenes;
        scenes->name("3DScene");
        scenes->transform->Find("scene_1")->object->SetActive(false);
    });
    LoadPart("checkpoint", [this](auto root) {
        gameObj = root;
        KeepAcrossScenes(gameObj);
        Physics::autoSyncTransforms = true;
        RoutineManager::DoRoutine(InitLoadObj(kits::NamedActions(this, [this] { Finish(); })));
    });
}

Routine UbKavroEnter::InitLoadObj(kits::ActionTable btnLables) {
    for (LogInfo("Kavrolun加载中"); !ScenesObject || !scene_2Object || !scene_3Object; LogInfo("Kavrolun加载中")) {
        co_await NextFrame();
        if (finished()) co_return;  // failed while it was loading
    }
    auto place = [](Ref<SceneObject> scene, Ref<SceneObject> parent) {
        scene->transform->SetParent(parent->transform);
        scene->transform->localPosition({});
    };
    // ScenesObject goes under the root and then takes the other two, so that the whole level hangs
    // from gameObj before LevelEnter starts.
    place(ScenesObject, gameObj);
    place(scene_2Object, ScenesObject);
    place(scene_3Object, ScenesObject);
    gameObj->GetComponent<LevelEnter>()->Init(levelId, btnLables);
    Plays();
    LogInfo("Kavrolun加载完毕");
}

void UbKavroEnter::Reset() {
    if (!Renew()) return;
    InstanceScene();
}

void UbKavroEnter::EndPlay() {
    if (auto screen = TalUIManager::Instance) screen->EndGame();
}

void UbKavroEnter::InstanceScene() {
    // Asks the screen for a fresh start and loads nothing again. A level that ends or restarts
    // before its screen exists is passed over.
    if (auto screen = TalUIManager::Instance) screen->RestGame();
}

void UbKavroEnter::DestroyScene() {
    // Until InitLoadObj has nested them the four are separate objects, so destroying the root
    // alone would leave the others behind. Each member is emptied before its object goes.
    for (auto* part : {&ScenesObject, &scene_2Object, &scene_3Object, &gameObj}) DestroyNow(std::exchange(*part, nullptr));
    RoutineManager::DstoryMananger();
}

void LevelEnter::Init(int levelId, const kits::ActionTable& btnNames) {
    TalUIManager::Instance->InitClickEvent(levelId, btnNames);
    GetComponent<TalScenesManager>()->InitScenes(levelId, btnNames);
}

// ---- routines --------------------------------------------------------------------------------------------------------------------

void RoutineManager::Init() {
    if (host_) return;
    host_ = CreateObject("RoutineManager")->AddComponent<RoutineManagerHost>();
    KeepAcrossScenes(host_->object);
}

RoutineHandle RoutineManager::DoRoutine(Routine routine) {
    if (!UbKavroEnter::Instance()->open()) return {};  // the host has closed the level under our feet
    Init();                                            // a won level has taken it down, and may be played again
    return host_->StartRoutine(std::move(routine));
}

void RoutineManager::DoStopAllRoutine() {
    if (host_) host_->StopAllRoutines();
}

void RoutineManager::DstoryMananger() {
    if (host_) DestroyNow(std::exchange(host_, nullptr)->object);
}

}
