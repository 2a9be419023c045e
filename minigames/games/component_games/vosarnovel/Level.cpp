#include "minigames/games/component_games/vosarnovel/Level.h"
#include "engine/animation/tween.h"
#include "engine/data/preferences.h"
#include "engine/data/record.h"
#include "minigames/games/component_games/vosarnovel/GridMgr.h"
#include "minigames/games/component_games/vosarnovel/ProgressMgr.h"
#include "minigames/games/component_games/vosarnovel/lessons/Tutorial.h"

DESCRIBE(DezoroRevo::VoSarnovel::SarnLevelConfig) { FIELDS(money, trueLevelIndex, baseFov, bgIndex) }
DESCRIBE(DezoroRevo::VoSarnovel::PlayerData) { FIELDS(isAutoConnectOn, isGridOn, isCompletedTutorialOne, isCompletedTutorialTwo) }
DESCRIBE(DezoroRevo::VoSarnovel::ConfigMgr, trelm::TrelmMonoSingleton) {
    FIELDS(sarnLevelCfgTextRefer, gameConfigRefer)
    STATE(gameVersion, playerData, sarnLevelConfigs)
    VIEWS(curLevelIndex, gameConfig)
    METHODS(InitConfigRefer, SavePlayerConfig, SetConfig)
    ORDER(trelm::EScriptsOrder::Init - 2)
}
DESCRIBE(DezoroRevo::VoSarnovel::SarnLevel_ThemeBg::EnvSettings) {
    FIELDS(skybox, cubemap, cubemapMode, envColor, envMode, fog, fogMode, fogColor, fogDensity, fogStartDistance, fogEndDistance)
    FIELDS(fixedDtTime, shadowDistance, shadowResolution, shadowQuality, antiAliasing, shadowCascades)
    METHODS(GetFrom, SetTo)
}
DESCRIBE(DezoroRevo::VoSarnovel::SarnLevel_ThemeBg, trelm::TrelmMono) {
    FIELDS(tar)
    STATE(pre, isInit)
    METHODS(SetBg, SetBgBack)
}
DESCRIBE(DezoroRevo::VoSarnovel::SarnLevel_Animation, trelm::TrelmMono) {
    FIELDS(doneTime, wait, duration, move)
    METHODS(BeginAnim)
}
DESCRIBE(DezoroRevo::VoSarnovel::SarnLevel_Cam, trelm::TrelmMono) { FIELDS(cam, is2d) }
DESCRIBE(DezoroRevo::VoSarnovel::SarnLevel_Mid, trelm::TrelmMono) {}
DESCRIBE(DezoroRevo::VoSarnovel::SarnLevel_GridObject, trelm::TrelmMono) {}
DESCRIBE(DezoroRevo::VoSarnovel::Level::TrelmLevelObjectData) { FIELDS(refer, groupType, isActive, pos, rota, scale, objTag) }
DESCRIBE(DezoroRevo::VoSarnovel::Level::TrelmLevelObject, trelm::TrelmMono) { FIELDS(refer, objTag) }
DESCRIBE(DezoroRevo::VoSarnovel::Level::TrelmLevelGroup, trelm::TrelmMono) { FIELDS(groupType) }
DESCRIBE(DezoroRevo::VoSarnovel::Level::TrelmLevel, trelm::TrelmMono) {
    FIELDS(isDataing, isCopied, LevelObjects, groups, levelGuid, onToData, onFromData)
    METHODS(FromData)
}
DESCRIBE(DezoroRevo::VoSarnovel::SarnLevel, trelm::TrelmMono) {
    FIELDS(levelIndex, mapJson, guid, trelmLevel, gridPointPos)
    STATE(cars, ballons, winColliders, loseColliders, cam3D, cam2D, water, mid, animations, isRunning, win, config)
    VIEWS(levelGuid)
    METHODS(Init, BeginLevel, OnSetNotMoving, OnCarCollideEnvObj, OnWinColliderEnter, OnLoseColliderEnter, ClearCarNotMovingCallback)
}
DESCRIBE(DezoroRevo::VoSarnovel::SarnLevelMgr, trelm::TrelmMonoSingleton) {
    FIELDS(curLevelPrefab, curBgPrefab)
    STATE(curLevel, curBg)
    VIEWS(curLevelPrefabGridPointPos)
    METHODS(GenLevel, LoadLevel, GetLevels, UpdatePrefab)
}

namespace DezoroRevo::VoSarnovel {

// ---- settings --------------------------------------------------------------------------------------------------------------------

Ref<GameConfig> ConfigMgr::gameConfig() const {
    return gameConfigRefer ? As<GameConfig>(gameConfigRefer->Refer(copy())) : Ref<GameConfig>();
}

void ConfigMgr::Awake() { WhenGameInited({this, &ConfigMgr::InitPlayer}); }

void ConfigMgr::InitConfigRefer() {
    gameConfigRefer->InitRefer(copy());
    gameVersion = gameConfig()->gameVersion;
    Copy2D::CopyOffset = gameConfig()->copyOffset;
    sarnLevelCfgTextRefer->InitRefer(copy(), [this](Ref<Object> table) {
        sarnLevelConfigs.clear();
        for (auto& row : ConvertCSVtoDataTable(As<TextAsset>(table)->text).rows) {
            auto cell = [&](int i) { return WholeNumber(row[i]); };
            sarnLevelConfigs.Add({cell(1), cell(2), cell(3), cell(4)});
        }
    });
    LogInfo("configmgr init refer done");
}

void ConfigMgr::InitPlayer() {
    playerData = std::make_shared<PlayerData>();
    InitConfigRefer();
    const std::string stored = Preferences::GetText(gameVersion + ":sarn_playerData");
    if (auto record = tq::StoredRecord<PlayerData>(stored)) *playerData = *record;
    else if (stored.empty()) SavePlayerConfig();
}

void ConfigMgr::SavePlayerConfig() {
    if (playerData) Preferences::SetText(gameVersion + ":sarn_playerData", ToJson(*playerData).Write());
}

void ConfigMgr::SetConfig() { GetMgr<ProgressMgr>()->ConfigSet(); }

void SarnLevel_ThemeBg::EnvSettings::Exchange(bool apply) {
    using R = RenderSettings;
    using Q = QualitySettings;
    auto pass = [&](auto& mine, auto& engines) { apply ? engines = mine : mine = engines; };
    pass(skybox, R::skybox);
    pass(cubemap, R::customReflection);
    pass(cubemapMode, R::defaultReflectionMode);
    pass(envColor, R::ambientLight);
    pass(envMode, R::ambientMode);
    pass(fog, R::fog);
    pass(fogMode, R::fogMode);
    pass(fogColor, R::fogColor);
    pass(fogDensity, R::fogDensity);
    pass(fogStartDistance, R::fogStartDistance);
    pass(fogEndDistance, R::fogEndDistance);
    apply ? Time::fixedStep(fixedDtTime) : void(fixedDtTime = Time::fixedStep());
    pass(shadowResolution, Q::shadowResolution);
    pass(shadowQuality, Q::shadows);
    pass(antiAliasing, Q::antiAliasing);
    pass(shadowCascades, Q::shadowCascades);
}

void SarnLevel_ThemeBg::SetBg() {
    if (!std::exchange(isInit, true)) pre.GetFrom();
    tar.SetTo();
}

void SarnLevel_ThemeBg::OnDestroy() {
    if (isInit) SetBgBack();
    TrelmMono::OnDestroy();
}

// ---- the level -------------------------------------------------------------------------------------------------------------------

void SarnLevelMgr::GenLevel(int index) {
    if (curLevel) Destroy(curLevel->object);
    curLevel = nullptr;
    if (!curBg && curBgPrefab) curBg = Instantiate(curBgPrefab, hub()->transform);
    const auto& table = GetMgr<ConfigMgr>()->sarnLevelConfigs;
    if (!curLevelPrefab || index < 1 || index > table.count()) throw Error(Format("not such level : {}", index));
    curLevelPrefab->object->SetActive(false);  // so that the copy is set up before it wakes
    curLevel = Instantiate(curLevelPrefab, hub()->transform);
    curLevel->Init();
    curLevel->object->SetActive(true);
    curLevel->config = table[index - 1];
}

void SarnLevelMgr::OnDestroy() {
    if (curLevel) Destroy(curLevel->object);
    TrelmMonoSingleton::OnDestroy();
}

Ref<Tutorial::Tutorial> SarnLevel::tutorial() const { return GetComponent<Tutorial::Tutorial>(); }

std::string SarnLevel::levelGuid() const {
    const auto record = trelmLevel ? trelmLevel : GetComponent<Level::TrelmLevel>();
    return record ? record->levelGuid : guid;
}

void SarnLevel::Init() {
    if (!trelmLevel) trelmLevel = GetComponent<Level::TrelmLevel>();
    if (trelmLevel) trelmLevel->FromData();
    water = GetComponentInChildren<SarnLevel_Water>(true);
    cars = GetComponentsInChildren<SarnLevel_Car>(true);
    ballons = GetComponentsInChildren<SarnLevel_Balloon>(true);
    mid = GetComponentInChildren<SarnLevel_Mid>(true);
    if (mid) mid->object->SetActive(false);
    animations = GetComponentsInChildren<SarnLevel_Animation>(true);
    for (auto& marker : GetComponentsInChildren<GridPoint>(true)) {  // the grid makes the anchors from gridPointPos
        marker->enabled(false);
        marker->object->SetActive(false);
    }
    for (auto& zone : GetComponentsInChildren<SarnLevel_WinLoseCollider>(true)) (zone->isWin ? winColliders : loseColliders).Add(zone);
    for (auto& camera : GetComponentsInChildren<SarnLevel_Cam>(true))
        if (auto& first = camera->is2d ? cam2D : cam3D; !first) first = camera;
}

void SarnLevel::BeginLevel() {
    if (std::exchange(isRunning, true)) return;
    if (water) water->EndRun();
    for (auto& zone : winColliders) zone->onTriggerEnter = {this, &SarnLevel::OnWinColliderEnter};
    for (auto& zone : loseColliders) zone->onTriggerEnter = {this, &SarnLevel::OnLoseColliderEnter};
    for (auto& car : cars) car->onSetNotMoving.Add({this, &SarnLevel::OnSetNotMoving});
}

Routine SarnLevel::StartAnimation() {
    float longest = 0;
    for (auto& group : animations) {
        group->BeginAnim();
        longest = std::max(longest, group->doneTime);
    }
    if (longest > 0) co_await Seconds(longest);
}

void SarnLevel_Animation::BeginAnim() {
    object->SetActive(true);
    if (duration > 0) StartRoutine(Core());
}

Routine SarnLevel_Animation::Core() {
    co_await Seconds(wait);
    if (auto plane = GetComponentInChildren<SarnLevel_AirPlaner>(true)) PlaySound(plane->beginSfx, 4);
    const Callback<void()> vanish = [self = Ref(this)] { self->object->SetActive(false); };
    Tweens::MoveZ(transform, -move, duration).OnComplete(vanish);
}

// ---- the judge -------------------------------------------------------------------------------------------------------------------

Routine SarnLevel::JudgeCore(float time) {
    co_await Seconds(time);
    const auto progress = GetMgr<ProgressMgr>();
    if (!progress) co_return;
    if (std::ranges::any_of(cars, [](auto& car) { return car && car->isLevelDestroyed; })) {
        progress->FailRun();
        ClearCarNotMovingCallback();
    } else if (!win && std::ranges::all_of(cars, [](auto& car) { return car && car->isLevelCompleted; })) {
        win = true;
        PlaySound("win_cheer", 3);
        if (!cars.empty())
            PlayEffect("Vfx_Confetti", 3, cars[0]->transform->position(), {-0.6963643f, 0.1227878f, -0.1227878f, 0.6963643f});
        progress->WinRun();
        ClearCarNotMovingCallback();
    }
}

void SarnLevel::OnSetNotMoving(Ref<SarnLevel_Car> car) {
    if (car) car->SetLevelDestroyed(car->endSfx);
    StartRoutine(JudgeCore(1));
}

void SarnLevel::OnCarCollideEnvObj(Ref<SarnLevel_Car> car) {
    if (car) car->SetLevelDestroyed("car_in_env_obj");
    StartRoutine(JudgeCore(1));
}

void SarnLevel::OnWinColliderEnter(Ref<Collider2D> collider) {
    if (collider->object->tag != "Player") return;
    if (auto car = collider->GetComponentInParent<SarnLevel_Car>()) car->SetLevelCompleted();
    StartRoutine(JudgeCore(1));
}

void SarnLevel::OnLoseColliderEnter(Ref<Collider2D> collider) {
    if (collider->object->tag != "Player") return;
    if (auto car = collider->GetComponentInParent<SarnLevel_Car>()) {
        const Vector3 place = car->transform->position();
        if (water && !car->isLevelDestroyed)
            PlayEffect("WaterSurfaceSplash", 1, {place.x, water->transform->position().y + 0.1f, place.z}, Quaternion::Euler({-90, 0, 0}));
        car->SetLevelDestroyed("car_in_water");
    }
    LogInfo(collider->name() + ":" + name());
    StartRoutine(JudgeCore(1));
}

void SarnLevel::ClearCarNotMovingCallback() {
    for (auto& car : cars)
        if (car) car->onSetNotMoving.Remove({this, &SarnLevel::OnSetNotMoving});
}

}
