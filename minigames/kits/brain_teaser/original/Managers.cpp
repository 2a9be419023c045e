/*
 * Starts the framework's managers, passes the app's pauses, focus changes and end on to the
 * databases, centres and listeners, and reads the settings for the servers. The managers are
 * components of one shared object, which ManagerObject finds or makes. GameManager::Init must run
 * first: it sets up the resources, creates the managers, loads the server settings, and then calls
 * the game's own start before the centres enter. What the server tells later is kept by UrlManager
 * beside those settings.
 */
#include "minigames/kits/brain_teaser/original/Managers.h"
#include "engine/data/record.h"
#include "engine/device/app.h"
#include "generated/brain-teaser.h"
#include "minigames/kits/brain_teaser/original/Centres.h"
#include "minigames/kits/brain_teaser/original/assets/Records.h"
#include "minigames/kits/brain_teaser/original/assets/Resources.h"
#include "minigames/kits/brain_teaser/original/assets/Tables.h"
#include <cxxabi.h>

DESCRIBE(tqHalcyra::Plugins::Vorsane::VuCore::GameManager, brainteaser::BaseManager) { VIEWS(Instance) }
DESCRIBE(tqHalcyra::Plugins::Vorsane::VuCore::LoomManager, brainteaser::LoomManager) { VIEWS(Instance) }
DESCRIBE(tqHalcyra::Plugins::Vorsane::VuCore::Runloop, brainteaser::Runloop) { VIEWS(Instance) }
DESCRIBE(tqHalcyra::Plugins::Vorsane::VuCore::SoundManager, brainteaser::SoundManager) {
    using namespace engine;
    VIEWS(Instance)
    METHOD(Play2DEffect, [](Ref<Self> self, const std::string& name, bool isLoop, float delay, float volume, const std::string& /*ext*/) {
        return self->Play2DEffect(name, isLoop, delay, volume);  // the kind of file follows from the resource
    })
}
DESCRIBE(tqHalcyra::Plugins::Vorsane::VuCore::LuaManager, brainteaser::BaseManager) {
    STATICS(isDebugLua)
    VIEWS(Instance)
    METHODS(InitStart, StartLooper, OpenCJson, OpenLuaSocket, StartMain, OpenLibs, InitLuaPath, InitLuaBundle, DoFile, CallFunction, LuaGC,
            Close)
}
DESCRIBE(tqHalcyra::Plugins::Vorsane::VuCore::DebugManager, brainteaser::BaseManager) {
    FIELDS(updateInterval)
    VIEWS(Instance)
}
DESCRIBE(tqHalcyra::Plugins::Vorsane::VuCore::ServerConfig) { FIELDS(gameUrl, source, gameKey, checkUpdate) }
DESCRIBE(tqHalcyra::Plugins::Vorsane::VuCore::UrlManager, brainteaser::BaseManager) {
    VIEWS(Instance)
    METHODS(OnInitUrl, GetServerData, GetGameUrl, GetAccountUrl, IsCheckUpdate, GetUpdateUrl, GetForceUpdateUrl, GetGameKey, GetSource,
            IsNosdk)
    METHODS(IsVivo, GetIsShowUpdateView, OpenUxPrivacy)
}

namespace tqHalcyra::Plugins::Vorsane::VuCore {

Ref<SceneObject> ManagerObject() {
    static Ref<SceneObject> shared;
    // The reference is looked up again when it is empty. An object of this name that is already
    // there is taken as it stands; one made here gets the layer and is kept across scenes.
    if (!shared) shared = Find("GameManager");
    if (!shared) {
        shared = CreateObject("GameManager");
        KeepAcrossScenes(shared);
        shared->layer = LayerByName("L12");
    }
    return shared;
}

// ---- the start, and the app's comings and goings -----------------------------------------------------------------------------------

void GameManager::Init(const std::string& gameName, int frameRate, int width, int height, const Callback<void()>& initCall,
                       bool /*checkQuality*/) {
    GameName = gameName;
    GameFrameRate = frameRate;
    designWidth = width;
    designHeight = height;
    Time::targetFrameRate(frameRate);
    LogInfo(GameName + "Framework version is " + FrameworkConst::FrameworkVersion);
    App::neverSleep(true);
    ResourceLoad.EnableAssetBundle = false;
    // Remembered on the first Init alone. A second one would find the log already off and
    // OnDestroy would then leave it off.
    if (!logged_) logged_ = LogEnabled();
    LogEnabled(false);
    AssetBundleManager.TestUse.clear();
    ResourceLoad.InitResourceLoad();

    // These calls are made for their effect: the first Instance() adds the component to the shared
    // object, so that its updates run from now on.
    Runloop::Instance();
    LoomManager::Instance();
    LuaManager::Instance();
    DebugManager::Instance();
    // The settings are read before initCall, so the game's start can already ask for addresses and
    // the channel.
    UrlManager::Instance()->OnInitUrl();
    initCall.Try();
    for (auto& [name, center] : Sdk::AllCenters()) {
        center->OnEnter();
        LogInfo(Format("{}.Instance.OnEnter();", name));
    }
}

void GameManager::LateUpdate() { DataPool::CheckSerialize(); }

void GameManager::OnApplicationPause(bool paused) {
    LogInfo("OnApplicationPause");
    // The databases change state before the centres and listeners hear of it, so on the way back
    // they are resumed by the time anyone is told.
    paused ? SQLite::PauseAll() : SQLite::ResumAll();
    for (auto& [name, center] : Sdk::AllCenters()) center->OnApplicationPause(paused);
    // The argument is a bool, so those who listen must have been added with AddListener<bool>;
    // another type makes Broadcast throw.
    EventManager::Instance().Broadcast(EventConst::APPLICATION_PAUSE, paused);
}
void GameManager::OnApplicationFocus(bool focused) {
    LogInfo("OnApplicationFocus");
    for (auto& [name, center] : Sdk::AllCenters()) center->OnApplicationFocus(focused);
}
void GameManager::OnApplicationQuit() {
    // The centres come first, while the databases are still open for what they have left to write.
    for (auto& [name, center] : Sdk::AllCenters()) center->OnApplicationQuit();
    SQLite::CloseAll();
    LogInfo("OnApplicationQuit");
}
void GameManager::OnDestroy() {
    SQLite::CloseAll();
    // The log's earlier state is restored before the last message, which therefore follows the
    // app's own setting.
    if (logged_) LogEnabled(*logged_);
    LogInfo("~GameManager was destroyed");
}

// ---- servers -----------------------------------------------------------------------------------------------------------------------

ServerConfig::ServerConfig() : gameUrl(BRAIN_TEASER_HOST) {}

void UrlManager::OnInitUrl() {
    // Back to the defaults first. They stay if the file is missing, or if parsing throws, because
    // the assignment is then not reached.
    config_ = {};
    const std::string file = PathUtil::AppContentPath() + PathConst::GAME_CONFIG_FILE_NAME;
    if (const auto text = FileUtils.GetDataFromFile(file))
        Guarded(file, [&] {
            config_ = FromJson<ServerConfig>(Json::Parse(*text, file));
            LogInfo("jsonStr  " + *text);
        });
    const auto parts = Split(config_.gameKey, "-");
    // All five parts must be whole numbers, or none is used and the defaults below stay. The key
    // "48-200-203-2-2" puts 200 in the second place, which is nosdk_android, so IsNosdk() is true.
    const bool valid = parts.count() == 5 && std::ranges::all_of(parts, [](auto& part) { return ToInteger(part).has_value(); });
    channelInfos = {0, 100, 100, 1, 1};
    for (size_t i = 0; valid && i < 5; ++i) channelInfos[i] = int(*ToInteger(parts[i]));
}

void UrlManager::ParseServerJson(const Json& data) {
    // Answers add up: a key told again is overwritten, and one that a later answer leaves out
    // keeps its old value.
    for (auto& [name, value] : data.members()) told_[name] = brainteaser::Parse::JsonValue<std::string>(value);
}
std::string UrlManager::GetServerData(const std::string& key) const {
    const auto found = told_.find(key);
    return found == told_.end() ? "" : found->second;
}
void UrlManager::OpenUxPrivacy() const { App::OpenAddress(BRAIN_TEASER_PRIVACY_PAGE); }

// ---- sounds and events -------------------------------------------------------------------------------------------------------------

Ref<AudioClip> SoundManager::LoadClip(const std::string& name) { return ResourceLoad.LoadAudioClip(name); }
void SoundManager::UnloadClip(const Ref<AudioClip>& clip) { ResourceLoad.UnloadResource(clip); }

std::string EventManager::Name(const std::type_info& type) {
    // The demangled name is allocated with malloc, hence std::free. It is null when demangling
    // fails, and the raw name serves instead.
    const std::unique_ptr<char, decltype(&std::free)> name(abi::__cxa_demangle(type.name(), nullptr, nullptr, nullptr), std::free);
    return name ? name.get() : type.name();
}

}
