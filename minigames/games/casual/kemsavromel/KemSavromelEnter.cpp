#include "minigames/games/casual/kemsavromel/KemSavromelEnter.h"
#include "engine/draw/lighting.h"
#include "framework/core/GameSchemeProxy.h"
#include "minigames/games/casual/kemsavromel/Player.h"
#include "minigames/games/casual/kemsavromel/Screens.h"
#include "minigames/kits/small/Carried.h"

using namespace engine;

DESCRIBE(KemSavromel::Script::Other::KemSavromelEnter, kits::LoggingEntry) {
    STATE(LevelData, NowLevel)
    ALIAS(_levelObject, gameObj)
    VIEWS(Instance)
    METHODS(Success, DestroyLevel)
}
DESCRIBE(KemSavromel::Script::Data::LevelData, DataAsset) { FIELDS(Levels) }
DESCRIBE(KemSavromel::Script::GameCore::Level::RunLevel, kem::LevelBase) {
    FIELDS(AvatarData, AnimationData, LightRoot, Startpingtai, Actor, Victory, UpLevelAudio)
    STATE(MainPlayer, Light)
    STATICS(Instance)
    METHODS(GameStart, LevelStart)
}
DESCRIBE(KemSavromel::Script::Manager::EventManager::EventManager) { METHODS(AddEvent, RemoveEvent, RemoveAllEvents, DispatchEvent) }
DESCRIBE(KemSavromel::Script::Manager::SoundManager::SoundManager, kem::OneShots) { VIEWS(Instance) }
DESCRIBE(KemSavromel::Script::Manager::UIManager::UIManager, kem::Screens) { VIEWS(Instance) }
DESCRIBE(KemSavromel::Script::Manager::DataManager::DataManager, kem::SaveFile) { VIEWS(Instance) }
DESCRIBE(KemSavromel::Script::Camera::MyCamera, Component) { FIELDS(Speed) }

namespace KemSavromel {

static const auto& uiData = kits::CarryClass(classOf<kem::UIData>, "KemSavromel.Script.Data.UIData");
static const auto& uiStruct = kits::CarryClass(classOf<kem::UIStruct>, "KemSavromel.Script.Data.UIStruct");
static const auto& uiType = kits::CarryClass(classOf<kem::UIType>, "KemSavromel.Script.Data.UIType");
static const auto& levelState = kits::CarryClass(classOf<kem::LevelState>, "KemSavromel.Script.GameCore.Level.LevelState");
static const auto& saveData = kits::CarryClass(classOf<kem::SaveData>, "KemSavromel.Script.Manager.DataManager.SaveData");
static const auto& functions = kits::CarryClass(classOf<kem::FunctionLibrary>, "KemSavromel.Script.Other.FunctionLibrary");

Ref<RunLevel> Run() { return RunLevel::Instance; }
Ref<Player> Crowd() { return Run() ? Run()->MainPlayer : nullptr; }
Ref<SceneObject> Kit::Level() { return Run() ? Run()->object : nullptr; }

void PlaySound(Ref<AudioClip> clip, float lock) {
    if (auto sounds = SoundManager::Instance()) sounds->PlaySound(clip, lock);
}
std::string TextOf(int id) { return Dravo::Common::GameSchemeProxy::Lang::Get(id).value_or(""); }

// ---- what the host asks --------------------------------------------------------------------------------------------------------

void KemSavromelEnter::Open(int level, tq::Loader load, tq::Messager report) {
    LoggingEntry::Open(level, std::move(load), std::move(report));
    if (LevelData) return Build();
    Load<KemSavromel::LevelData>("dezororevo/kemsavromel/data/so/leveldata.asset", [this](auto table) {
        LevelData = table;
        Build();
    });
}

void KemSavromelEnter::Build() {
    if (levelId < 1 || levelId > LevelData->Levels.count()) return NoSuchLevel();
    NowLevel = LevelData->Levels[levelId - 1];
    BuildLevel(NowLevel);
    if (!RunLevel::Instance) return;
    gameObj->name(std::to_string(levelId));
    KeepAcrossScenes(gameObj);
    RunLevel::Instance->GameStart();
}

void KemSavromelEnter::EndPlay() {
    const auto run = RunLevel::Instance;
    if (!run) return;
    run->levelState = kem::LevelState::End;
    UIManager::Instance()->CloseUI(kem::UIType::UIHeadBar);
    if (auto crowd = Crowd()) crowd->AttackState(AttackState::Idle);
    if (auto bars = run->GetComponentInChildren<UIBlood>(true))
        for (auto& bar : List<Ref<Transform>>(bars->transform->children())) Destroy(bar->object);
}

void KemSavromelEnter::Close() {
    LevelData = nullptr;  // the host may take back what it has loaded
    LoggingEntry::Close();
}

void KemSavromelEnter::Success() {
    if (auto crowd = Crowd(); crowd && !finished()) {
        if (RunLevel::Instance->Victory) Instantiate(RunLevel::Instance->Victory, crowd->HuaGui->transform);
        for (auto& actor : crowd->BeLedActors) actor->animationComponent->PlayAnimation(RunLevel::Instance->AnimationData->IdleClip);
    }
    Report(true, "Success");
}

// ---- the level -----------------------------------------------------------------------------------------------------------------

void RunLevel::Awake() {
    kem::Level<RunLevel, Kit>::Awake();
    const Color sky(0.53125f, 0.76953125f, 1);
    auto eye = CreateObject("Camera", transform);
    eye->tag = "MainCamera";
    mainCamera = eye->AddComponent<Camera>();
    mainCamera->clearFlags = ClearFlags::SolidColor;
    mainCamera->backgroundColor = sky;
    mainCamera->leastAspect = 3 / 4.f;  // narrow screens see the whole road and who runs beside it
    eye->AddComponent<MyCamera>();
    using R = RenderSettings;
    R::ambientMode = AmbientMode::Flat;
    R::ambientLight = R::fogColor = sky;
    R::fog = true;
    Light = Instantiate(LightRoot, transform);
    Physics::IgnoreLayerCollision(LayerByName(LayerName::Enemy), LayerByName(LayerName::EnemyHome));
    Instantiate(Startpingtai, Vector3(0, -1, -11.7704f), Quaternion::identity, transform);
}

void RunLevel::GameStart() {
    levelState = kem::LevelState::WaitStart;
    MainPlayer = CreateObject("Player", transform)->AddComponent<Player>();
    Light->transform->SetParent(MainPlayer->HuaGui->transform);
    UIManager::Instance()->OpenUI(kem::UIType::UIStart);
}

void RunLevel::LevelStart() {
    levelState = kem::LevelState::Start;
    MainPlayer->Years(MainPlayer->StartYears);
    MainPlayer->AttackState(AttackState::MoveAttack);
}

void MyCamera::Update() {
    auto crowd = Crowd();
    if (!crowd) return;
    auto way = crowd->HuaGui->transform;
    const float yaw = way->eulerAngles().y;
    if (Run()->levelState == kem::LevelState::WaitStart) return transform->SetPlace({0, 6, -12}, Quaternion::Euler(20, yaw, 0));
    const float share = Clamp01(Speed * Time::frameTime());
    const Vector3 goal = way->position() + way->up() * 14 - way->forward() * (crowd->bCanMove ? 5.5f : 10);
    transform->SetPlace(Vector3::Lerp(transform->position(), goal, share),
                        Quaternion::Slerp(transform->rotation(), Quaternion::Euler(40, yaw, 0), share));
}

}
