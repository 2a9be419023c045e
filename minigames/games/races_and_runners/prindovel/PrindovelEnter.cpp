#include "minigames/games/races_and_runners/prindovel/PrindovelEnter.h"
#include "engine/data/record.h"
#include "engine/draw/camera.h"
#include "minigames/games/races_and_runners/prindovel/FxManager.h"
#include "minigames/games/races_and_runners/prindovel/LevelData.h"
#include "minigames/games/races_and_runners/prindovel/RoadManager.h"
#include "minigames/games/races_and_runners/prindovel/Screens.h"
#include "minigames/games/races_and_runners/prindovel/Services.h"

using namespace engine;

DESCRIBE(Prindovel::RenderData) {
    FIELDS(skybox, sun, subtractiveShadowColor, ambientMode, ambientSkyColor, fog, fogColor, fogDensity, fogMode, haloStrength,
           flareFadeSpeed, flareStrength, reflectionMode, reflectionResolution, reflectionBounces, reflectionIntensity)
    METHODS(GetDefault, GetGameData, SetData)
}
DESCRIBE(Prindovel::PrindovelEnter, kits::LoggingEntry) {
    STATE(renderData, targetFrameRate)
    ALIAS(rootGameObj, gameObj)
    STATICS(bgmVolume)
    VIEWS(Instance)
    METHODS(Success)
}
DESCRIBE(Prindovel::LevelEnter, Component) { METHODS(Init, ResetCamera) }

namespace Prindovel {

struct AssetBundleDefine {
    static constexpr const char *GAME_ROOT = "dezororevo/prindovel/prefab/levelcomponents/minigame.prefab",
                                *SHADER = "dezororevo/prindovel/shader.asset", *MODEL = "dezororevo/prindovel/art/model.asset",
                                *IMAGE = "dezororevo/prindovel/art/images.asset";
    static constexpr const char* AUDIOS[] = {
        "dezororevo/prindovel/art/audioclip/trumbelo.asset", "dezororevo/prindovel/art/audioclip/pluvo.asset",
        "dezororevo/prindovel/art/audioclip/effect.asset",   "dezororevo/prindovel/art/audioclip/pasquell.asset",
        "dezororevo/prindovel/art/audioclip/sanbrel.asset",  "dezororevo/prindovel/art/audioclip/kortesh.asset",
        "dezororevo/prindovel/art/audioclip/dorrivet.asset"};
};

// ---- settings ------------------------------------------------------------------------------------------------------------------

static auto Engines() {
    using R = RenderSettings;
    return std::tie(R::skybox, R::sun, R::subtractiveShadowColor, R::ambientMode, R::ambientLight, R::fog, R::fogColor, R::fogDensity,
                    R::fogMode, R::haloStrength, R::flareFadeSpeed, R::flareStrength, R::defaultReflectionMode,
                    R::defaultReflectionResolution, R::reflectionBounces, R::reflectionIntensity);
}
static auto Of(auto& d) {
    return std::tie(d.skybox, d.sun, d.subtractiveShadowColor, d.ambientMode, d.ambientSkyColor, d.fog, d.fogColor, d.fogDensity, d.fogMode,
                    d.haloStrength, d.flareFadeSpeed, d.flareStrength, d.reflectionMode, d.reflectionResolution, d.reflectionBounces,
                    d.reflectionIntensity);
}

RenderData RenderData::GetDefault() {
    RenderData now;
    Of(now) = Engines();
    return now;
}
void RenderData::SetData(const RenderData& data) { Engines() = Of(data); }

RenderData RenderData::GetGameData() {
    const Color violet(108 / 255.f, 0, 1);
    return {.skybox = {},
            .sun = {},
            .subtractiveShadowColor = violet,
            .ambientMode = AmbientMode::Skybox,
            .ambientSkyColor = {216 / 255.f, 0, 1},
            .fog = true,
            .fogColor = violet,
            .fogDensity = 0.015f,
            .fogMode = FogMode::ExponentialSquared,
            .haloStrength = 0.5f,
            .flareFadeSpeed = 2,
            .flareStrength = 0.914f,
            .reflectionMode = 0,
            .reflectionResolution = 128,
            .reflectionBounces = 1,
            .reflectionIntensity = 1};
}

// ---- opening -------------------------------------------------------------------------------------------------------------------

void PrindovelEnter::Open(int level, tq::Loader load, tq::Messager report) {
    const auto before = State();
    LoggingEntry::Open(level, std::move(load), std::move(report));
    started_ = false;
    targetFrameRate = Time::targetFrameRate();
    Time::targetFrameRate(60);
    renderData = RenderData::GetDefault();
    RenderData::SetData(RenderData::GetGameData());
    LogInfo("renderData:" + ToJson(renderData).Write());

    const auto opened = session();
    ShowState(before);
    Send("Opened", {true});
    if (opened.expired()) return;
    DeviceUtils::Init();
    StillLoads();
    loader(AssetBundleDefine::SHADER,
           [this](Ref<Object>) { LoadTemplate(AssetBundleDefine::GAME_ROOT, [this](auto root) { Build(root); }); });
}

void PrindovelEnter::Build(Ref<Template> root) {
    BuildLevel(root);
    if (!gameObj) return;
    StillLoads();
    KeepAcrossScenes(gameObj);
    CoroutinueManager::Instance()->StartRoutine(LoadAssetBundles());
}

// The level's music and pictures come with the template; a phone has them in these bundles. One that is missing holds nothing up.
Routine PrindovelEnter::LoadAssetBundles() {
    List<std::string> paths(std::begin(AssetBundleDefine::AUDIOS), std::end(AssetBundleDefine::AUDIOS));
    paths.AddRange({AssetBundleDefine::MODEL, AssetBundleDefine::IMAGE});
    for (auto& path : paths) {
        arrived_ = false;
        loader(path, [this, path](Ref<Object>) {
            LogInfo("assetBundle:" + path);
            arrived_ = true;
        });
        co_await Until([this] { return arrived_; });
    }
    if (!finished()) StartLevel();
}

void PrindovelEnter::StartLevel() {
    const auto level = LevelManager::Instance()->GetLevel(levelId);
    if (!level) return NoSuchLevel();
    GameData::Choose(*level);
    GameData::roadType = RoadType(Random::Range(0, 3));
    RoadManager::Instance()->InitRoad();
    RoadManager::Instance()->SetStart();
    UIGame::Show();
    started_ = true;
    Plays();
}

// ---- the host's requests, which may come before there is a level -----------------------------------------------------------------

void PrindovelEnter::Reset() {
    if (!started_) return LoggingEntry::Reset();
    const auto road = RoadManager::Instance();
    if (road->CheckIsReset()) return;
    LogInfo("Reset");
    BeginRun();
    road->ReleaseAll();
    FxManager::Instance()->ReleaseAll();
    EventDispatcher::Dispatch(EventDefine::GAME_RESET);
    AudioManager::StopRun();
    road->InitRoad();
    road->ResetStart();
    UIPause::Hide();
    UIGame::Show();
}

bool PrindovelEnter::windowOpen() const { return started_ && UIPause::Get()->object->active(); }

void PrindovelEnter::Pause() {
    LoggingEntry::Pause();
    if (AudioManager::IsInit()) AudioManager::Instance()->PauseBgMusic();
    EventDispatcher::Dispatch(EventDefine::GAME_PAUSE);
}

void PrindovelEnter::Resume() {
    LoggingEntry::Resume();
    if (AudioManager::IsInit()) AudioManager::Instance()->ResumeBgMusic();
    EventDispatcher::Dispatch(EventDefine::GAME_RESUME);
}

void PrindovelEnter::EndPlay() {
    AudioManager::StopRun();
    EventDispatcher::Dispatch(EventDefine::GAME_FAILURE);
}

void PrindovelEnter::Success() {
    AudioManager::Instance()->StopBgMusic();
    EventDispatcher::Dispatch(EventDefine::GAME_SUCCESS);
    Report(true, "Success");
}

void PrindovelEnter::TearDown() {
    started_ = false;
    LoggingEntry::TearDown();
    SingleManager::Clear();
    LogInfo("Clear Close");
}

void LevelEnter::ResetCamera() { transform->Find("UICamera")->GetComponent<Camera>()->clearFlags = ClearFlags::Depth; }

}
