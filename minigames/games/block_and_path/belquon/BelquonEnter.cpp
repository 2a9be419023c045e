/*
 * Opens a level of the cart game and brings a long battle to an end. BelquonEnter sets the drawing
 * and physics quality, loads the level and the end wheel's template and passes the template to
 * LevelEnter::Init, which listens for the start of battle and for EndGameAction. The start sets a
 * timer, the timer brings in two wheels, and EndGameAction stops whichever of them is under way.
 * Win and TearDown both go through EndPlay, so wheels and timers are halted before the entry
 * reports or closes.
 */
#include "minigames/games/block_and_path/belquon/BelquonEnter.h"
#include "engine/draw/lighting.h"
#include "engine/physics/physics.h"
#include "minigames/games/block_and_path/belquon/GameManager.h"
#include "minigames/games/block_and_path/belquon/View.h"

using namespace engine;

DESCRIBE(Belquon::BelquonEnter, kits::LoggingEntry) {
    STATICS(bgmVolume)
    VIEWS(Instance)
    STATE(EndGameAction)
    METHODS(Win)
}
DESCRIBE(Belquon::LevelEnter, Component) {
    ORDER(Belquon::FirstOrder)
    FIELDS(itemList)
    STATE(wheelP, wheel1, wheel2, isTimeIn, isStop, isend)
    METHODS(Init, StartTimer, CreateWheel, StopWheel)
}

namespace Belquon {

void BelquonEnter::Open(int level, tq::Loader load, tq::Messager report) {
    LoggingEntry::Open(level, std::move(load), std::move(report));
    QualitySettings::shadows = ShadowQuality::HardOnly;
    QualitySettings::shadowResolution = ShadowResolution::Medium;
    RenderSettings::reflectionIntensity = 1;
    RenderSettings::ambientLight = {0.5772517f, 0.6203035f, 0.79f};
    // More solver passes keep long chains of joined bodies stiffer, at a cost in every physics
    // step.
    Physics::defaultSolverIterations(10);
    Physics::defaultSolverVelocityIterations(10);
    // The wheel's template is fetched before the level is built, so that Init can be given it at
    // once and CreateWheel has nothing to load in the middle of a battle.
    LoadTemplate(Format("dezororevo/belquon/prefab/levelcomponents/level{}.prefab", levelId), [this](Ref<Template> root) {
        LoadTemplate("dezororevo/belquon/art/prefabs/wheel/endwheel.prefab", [this, root](Ref<Template> endWheel) {
            BuildLevel(root);
            if (gameObj) gameObj->GetComponent<LevelEnter>()->Init(levelId, endWheel);
        });
    });
}

// The wheels stop first, then a result that GameManager still holds back is cancelled. TearDown
// may come while there is no match, hence the check.
void BelquonEnter::EndPlay() {
    EndGameAction();
    if (auto game = GameManager::Instance) game->StopOver();
}

void BelquonEnter::Win() {
    if (!open() || finished()) return;
    EndPlay();
    Report(true, "Win");
}

void BelquonEnter::TearDown() {
    EndPlay();
    LoggingEntry::TearDown();
}

// ---- the end wheels --------------------------------------------------------------------------------------------------------------

constexpr float WheelsCome = 40, WheelsMeet = 20, WheelTurn = 2;  // seconds
constexpr float WheelsFrom = 14, WheelScale = 3;

// The cameras choose by layers: a piece without one of its own is seen with what it stands on.
static void TakeLayers(Ref<Transform> of) {
    // A child gets its layer before its own children are visited, so a layer passes down through
    // several bare levels: under a root on layer 12, a child and a grandchild on 0 both end on 12.
    for (auto& child : of->children()) {
        if (child->object->layer == 0) child->object->layer = of->object->layer;
        TakeLayers(child);
    }
}

void LevelEnter::Awake() { TakeLayers(transform); }

// Has to follow BuildLevel, because it needs the match's instance to listen to.
void LevelEnter::Init(int levelId, Ref<Template> endWheel) {
    itemList->Get<Text>("levelName")->text(Format("Level {}", levelId));
    wheelP = endWheel;
    BelquonEnter::Instance()->EndGameAction.Add({this, &LevelEnter::StopWheel});
    GameManager::Instance->gameStartEvent2.Add({this, &LevelEnter::StartTimer});
}

void LevelEnter::StopListening(bool& stopped, Event<>& event, void (LevelEnter::*method)()) {
    // The flag goes up with the first call, so OnDestroy may ask again after StartTimer or
    // StopWheel without a second removal.
    if (!std::exchange(stopped, true)) event.Remove({this, method});
}

void LevelEnter::StartTimer() {
    timeC = LTimer::CreateTimer(this, WheelsCome, {this, &LevelEnter::CreateWheel});
    isTimeIn = true;
    StopListening(isend, GameManager::Instance->gameStartEvent2, &LevelEnter::StartTimer);
}

Ref<SceneObject> LevelEnter::MakeWheel(float z, float turn) {
    auto wheel = Instantiate(wheelP, transform->Find("objectRoot"));
    wheel->transform->localPosition({0, 1, z});
    wheel->transform->localScale(Vector3::one * WheelScale);
    // 14 units in 20 seconds make 0.7 a second, the same from both sides, so the wheels meet in
    // the middle.
    Tweens::LocalMoveZ(wheel->transform, 0, WheelsMeet).SetEase(Ease::Linear).SetFixedStep();
    // The first two children stay still. The others make a full turn every 2 seconds without end,
    // until StopWheel kills their tweens.
    for (int i = 2; i < wheel->transform->childCount(); ++i)
        Tweens::LocalRotateTo(wheel->transform->child(i), {turn, 0, 0}, WheelTurn, TurnMode::LocalAdd).SetEase(Ease::Linear).SetLoops(-1);
    return wheel;
}

void LevelEnter::CreateWheel() {
    // The battle may have been decided while the timer ran.
    if (GameManager::Instance->state != GameManager::GameState::Battle) return;
    wheel1 = MakeWheel(WheelsFrom, -360);
    wheel2 = MakeWheel(-WheelsFrom, 360);
    auto camera = CameraController::Instance;
    camera->ChangePosition(0, 0, 0, false);
    camera->ChangeTarget(wheel1, wheel2);
    PlayAudio(AudioManager::AudioType::gear, true);
    isTimeIn = false;
}

void LevelEnter::StopWheel() {
    for (auto& wheel : {wheel1, wheel2}) {
        if (!wheel) continue;
        Tweens::KillTarget(wheel->transform);
        // Each part turns by a tween of its own, which outlives the one that moves the wheel.
        for (auto& part : wheel->transform->children()) Tweens::KillTarget(part);
    }
    // isTimeIn is true from the outset, before a timer exists, so timeC is asked as well.
    if (isTimeIn && timeC) {
        isTimeIn = false;
        StopRoutine(timeC);
    }
    if (isStop) return;
    StopListening(isStop, BelquonEnter::Instance()->EndGameAction, &LevelEnter::StopWheel);
    StopAudio(AudioManager::AudioType::gear);
}

void LevelEnter::OnDestroy() {
    StopListening(isStop, BelquonEnter::Instance()->EndGameAction, &LevelEnter::StopWheel);
    if (auto game = GameManager::Instance) StopListening(isend, game->gameStartEvent2, &LevelEnter::StartTimer);
}

}
