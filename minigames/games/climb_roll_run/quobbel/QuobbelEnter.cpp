/*
 * Loads a level, starts its parts in order and passes the pointer on to the game. Open fetches
 * three prefabs, and LevelEnter joins them and then starts the manager, the interface and the
 * waiting items. From then on PlayerManager turns raw input into start, move and end events, which
 * the runner listens to. Reset fires the action event, by which the parts stop themselves.
 */
#include "minigames/games/climb_roll_run/quobbel/QuobbelEnter.h"
#include "engine/draw/lighting.h"
#include "engine/ui/input.h"
#include "engine/ui/pointer.h"
#include "framework/core/GameSchemeProxy.h"

using namespace engine;

DESCRIBE(Quobbel::GameDataQuobbel) { FIELDS(gold, score) }
DESCRIBE(Quobbel::QuobbelEnter, kits::LoggingEntry) {
    STATE(isLoad, colorins, action)
    STATICS(bgmVolume)
    VIEWS(Instance)
    METHODS(Win)
}
DESCRIBE(Quobbel::LevelEnter, Component) {
    FIELDS(spline, cucumberPars, hamburgerPars)
    STATE(levelId, isload)
}
DESCRIBE(Quobbel::PlayerManager::GameState) { VALUES(Start, Gaming, Pause, End) }
DESCRIBE(Quobbel::PlayerManager, Component) { STATE(levelNum, gameState, isPress) }
DESCRIBE(Quobbel::UIManager, Component) { FIELDS(levelNumText, GuideImage) }
DESCRIBE(Quobbel::AudioManager, Component) { FIELDS(audioSources) }
DESCRIBE(Quobbel::LoadBehaviour, Component) { FIELDS(loadList) }

namespace Quobbel {

void QuobbelEnter::Open(int level, tq::Loader load, tq::Messager report) {
    LoggingEntry::Open(level, std::move(load), std::move(report));
    RenderSettings::ambientLight = colorins;
    const std::string folder = "dezororevo/quobbel/prefab/";
    const List<std::string> paths{Format("{}levelcomponents/level{}.prefab", folder, level), folder + "scene/levelbase.prefab",
                                  folder + "scene/finishscene.prefab"};
    LoadAssets(
        [this, paths](const Assets& assets) {
            // The callback holds its own copy of paths, since it may run after Open has returned.
            isLoad = true;
            auto part = [&](int i) { return As<Template>(assets.at(paths[i])); };
            // Must come before the next line, which looks for LevelEnter on the built object.
            BuildLevel(part(0));
            gameObj->GetComponent<LevelEnter>()->Init(levelId, part(1), part(2));
        },
        paths);
}

void QuobbelEnter::Reset() {
    // Fired before the base class resets, so the runner halts and the tip panel closes first.
    action();
    LoggingEntry::Reset();
}

void LevelEnter::Start() { GetComponent<AudioSource>()->volume = QuobbelEnter::bgmVolume; }

void LevelEnter::Init(int level, Ref<Template> levelBase, Ref<Template> finishScene) {
    Instantiate(levelBase, transform);
    levelId = level;
    auto finishPoint = transform->Find("Level/zhongdian");
    // A scale left on the finish point would otherwise stretch the scene placed under it.
    finishPoint->localScale(Vector3::one);
    Instantiate(finishScene, finishPoint)->transform->localPosition(Vector3::zero);
    LoadComplete();
}

void LevelEnter::LoadComplete() {
    // Set before OnInit fires, so items that start afterwards know to initialize themselves.
    isload = true;
    PlayerManager::instance->Init(levelId, spline, cucumberPars, hamburgerPars);
    UIManager::instance->Init(levelId);
    OnInit(levelId);
}

void PlayerManager::Init(int level, Ref<SplinePath> path, List<Ref<SceneObject>> cucumbers, List<Ref<SceneObject>> hamburgers) {
    levelNum = level;
    spline = path;
    cucumberPar = std::move(cucumbers);
    hamburgerPar = std::move(hamburgers);
    gameState = GameState::Start;
    // Comes last because the runner's Init reads the spline from here.
    OnInit();
}

void PlayerManager::Update() {
    const Vector2 pointer = Input::pointerPosition();
    // A press on the interface leaves isPress false, so its movement and release are not passed on
    // either.
    if (Input::ButtonDown() && !IsPointerOverUI()) {
        isPress = true;
        OnPlayerMoveStart(pointer);
    }
    // Also runs in the frame of the press, right after the start event and with the same point.
    if (isPress) OnPlayerMove(pointer);
    if (Input::ButtonUp() && std::exchange(isPress, false)) OnPlayerMoveEnd(pointer);
}

void UIManager::Init(int levelNum) {
    levelNumText->text(Format("{}  {}", Dravo::Common::GameSchemeProxy::Lang::Get(7706).value_or(""), levelNum));
    handNode = GuideImage->Find("Hand");
    progressNode = GuideImage->parent()->parent()->Find("ProgressBG");
    progressImg = progressNode->child(0)->GetComponent<Image>();
    // Loops without end, so HideGuildImage has to kill it by its target.
    Tweens::LocalMoveX(handNode, 225, 1).SetEase(Ease::Linear).SetLoops(-1, LoopKind::Yoyo);
}

void UIManager::HideGuildImage() {
    GuideImage->object->SetActive(false);
    Tweens::KillTarget(handNode);
}

void AudioManager::Start() {
    for (auto& source : audioSources) source->volume = QuobbelEnter::bgmVolume;
}

const std::map<std::string, Ref<Object>>& LoadBehaviour::dic() {
    // Filled at the first call, so later changes to loadList are not seen. Of two objects with the
    // same name the later one stays.
    if (!std::exchange(isInit, true))
        for (auto& listed : loadList) dic_[listed->name()] = listed;
    return dic_;
}

}
