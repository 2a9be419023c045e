#include "minigames/games/casual/kemyamblor/KemYamblorEnter.h"
#include "engine/animation/tween.h"
#include "engine/device/sound.h"
#include "engine/draw/lighting.h"
#include "engine/math/random.h"
#include "engine/physics/physics.h"
#include "engine/ui/input.h"
#include "minigames/games/casual/kemyamblor/Giants.h"

using namespace engine;

DESCRIBE(KemYamblor::KemYamblor::KemYamblorEnter, kits::LoggingEntry) {
    VIEWS(Instance)
    STATE(btnLable)
    METHODS(Finish)
}
DESCRIBE(KemYamblor::KemYamblor::LevelEnter, Component) {
    FIELDS(gameCamera, ObjectRoot)
    STATE(UICamera, UIManage, gameLevel, HarmAddQiQiu, LevelId, gun, HarmAddNumber, BeEnd)
    STATICS(Instance)
    METHODS(Init)
}
DESCRIBE(KemYamblor::KemYamblor::AddRayRoot, Component) {}

namespace KemYamblor::KemYamblor {

// ---- the entry -----------------------------------------------------------------------------------------------------------------

void KemYamblorEnter::Open(int level, tq::Loader load, tq::Messager report) {
    LoggingEntry::Open(level, std::move(load), std::move(report));
    LoadTemplate(Format("dezororevo/kemyamblor/prefabs/levels/level{}.prefab", levelId), [this](Ref<Template> t) {
        BuildLevel(t);
        if (!gameObj) return;
        KeepAcrossScenes(gameObj);
        btnLable = kits::NamedActions(this, {});
        gameObj->GetComponent<LevelEnter>()->Init(levelId, btnLable);
        LoadTemplate("dezororevo/kemyamblor/prefabs/other/bgm.prefab", [this](Ref<Template> music) {
            if (gameObj) Instantiate(music, gameObj->transform);
        });
    });
}

// ---- the level -----------------------------------------------------------------------------------------------------------------

void LevelEnter::Awake() {
    WithInstance::Awake();
    UICamera = CreateObject("UICamera", gameCamera->transform)->AddComponent<Camera>();
    UICamera->transform->SetParent(transform);
    for (auto& camera : {gameCamera, UICamera}) camera->clearFlags = ClearFlags::Depth;
    gameCamera->depth = 0;
    UICamera->depth = 1;
    UICamera->orthographic = true;
    UICamera->cullingMask = LayerMask({"UI"});
    UICamera->farClipPlane = 2;
    UICamera->fieldOfView = WideView;

    auto canvas = GetComponentInChildren<Canvas>();
    canvas->renderMode(RenderMode::Camera);
    canvas->worldCamera(UICamera);
    canvas->planeDistance(1);
    auto scaler = GetComponentInChildren<CanvasScaler>();
    scaler->scaleMode(CanvasScaler::ScaleMode::ScaleWithScreen);
    scaler->referenceResolution({1080, 1920});
    for (auto& t : GetComponentsInChildren<Transform>(true))
        if (t->name() == "sky01" || t->name() == "sky05") t->object->layer = LayerByName("L12");
}

void LevelEnter::Init(int levelId, const kits::ActionTable& btnNames) {
    Instance = this;
    LevelId = levelId;
    gameCamera->fieldOfView = WideView;
    gameCamera->farClipPlane = 5000;
    QualitySettings::shadowDistance = 240;  // giants come from that far
    UIManage = transform->Find("MyCanvas")->GetComponent<PlayingUIManage>();
    UIManage->ReturnListBtn->onClick.Add([btnNames] { kits::RunAction(btnNames, "Close"); });
    UIManage->ReStartBtn->onClick.Add([btnNames] { kits::RunAction(btnNames, "Open"); });
    gameLevel = transform->Find("GameObjectRoot/Level")->object;
    gameLevel->GetComponent<AudioSource>()->Play();
}

void LevelEnter::Start() {
    using R = RenderSettings;
    R::fog = true;
    R::fogMode = FogMode::Exponential;
    R::fogDensity = 0.003f;
    R::fogColor = Color(77 / 255.f, 157 / 255.f, 231 / 255.f);
    Physics::IgnoreLayerCollision(LayerByName("L15"), LayerByName("L16"));
    Input::multiTouch(false);  // a second finger would shoot while the first one aims

    auto guns = gameCamera->transform->Find("WuQi");
    for (auto& child : guns->children()) child->object->SetActive(false);
    auto chosen = guns->child(GunIndex(guns->childCount()))->object;
    chosen->SetActive(true);
    guns->object->SetActive(true);
    gun = chosen->GetComponent<GunController>();

    HarmAddQiQiu = transform->Find("GameObjectRoot/QiQiu")->object;
    auto balloons = HarmAddQiQiu->transform;
    balloons->child(Random::Range(0, balloons->childCount()))->object->SetActive(true);
}

int LevelEnter::GunIndex(int guns) const {
    if (LevelId <= 8) return LevelId % 4 == 0 ? 2 : 1;
    return Random::Range(0, 10) == 9 ? 0 : Random::Range(1, guns);
}

void LevelEnter::Update() {
    if (BeEnd || !gameLevel) return;
    const bool won = gameLevel->transform->child(0)->childCount() == 0;
    const bool decided = gun && gun->killAll;  // the last bullet flies, and the player can only watch
    if (won || (!decided && gameLevel->transform->child(2)->childCount() == 0)) End(won);
}

void LevelEnter::End(bool won) {
    BeEnd = true;
    gameCamera->transform->child(0)->object->SetActive(false);
    gameLevel->GetComponent<AudioSource>()->Stop();
    for (auto& saved : gameLevel->transform->child(2)->GetComponentsInChildren<PeoPleController>()) saved->Cheer();
    auto entry = KemYamblorEnter::Instance();
    if (won) entry->WinIsSure();
    Tweens::DelayedCall(3, [entry, won] { won ? entry->Finish() : entry->Fail(); }).SetTarget(this);
}

}
