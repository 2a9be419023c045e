#include "minigames/kits/brain_teaser/fork/Host.h"
#include "engine/core/begins-anew.h"
#include "engine/data/text.h"
#include "engine/device/app.h"
#include "engine/ui/package/packages.h"
#include "engine/ui/package/stage.h"
#include "framework/main/utility/DeviceUtil.h"
#include "minigames/kits/brain_teaser/fork/Screens.h"

DESCRIBE(Kulvane::ZrCore::BundleLoader) {
    METHODS(AddLoadedObject, FullPath, SubBattlePath, Clear, LoadObject, Load, LoadShader, LoadTextAsset, LoadStaticJson, LoadUIPackage,
            LoadBattleConfig, LoadBattle, LoadUI, LoadAudioClip)
    METHOD(LoadBattleAndInstantiate, [](const std::string& name) { return Kulvane::ZrCore::BundleLoader::LoadBattleAndInstantiate(name); })
}
DESCRIBE(Kulvane::ZrCore::TimerUtils) {
    STATICS(RemoveLock)
    METHODS(Add, AddUpdate, Remove)
}

namespace Kulvane::ZrCore {

// ---- loaded assets -----------------------------------------------------------------------------------------------------------------

static std::unordered_map<std::string, Ref<Object>> loadedObjects;  // by full path
static const AtStage stopped(Stage::Stopped, BundleLoader::Clear);
static const BeginsAnew timers(TimerUtils::RemoveLock);

void BundleLoader::AddLoadedObject(const std::string& name, Ref<Object> object) { loadedObjects.emplace(FullPath(name), object); }
void BundleLoader::Clear() { loadedObjects.clear(); }

Ref<Object> BundleLoader::LoadObject(const std::string& path) {
    if (auto found = loadedObjects.find(path); found != loadedObjects.end() && found->second) return found->second;
    LogInfo("not use cache " + path);
    return {};
}
Ref<Template> BundleLoader::Load(const std::string& path) { return As<Template>(LoadObject(Lower(path))); }
Ref<Shader> BundleLoader::LoadShader(const std::string& name) { return As<Shader>(LoadObject(FullPath(Lower(name)))); }
Ref<TextAsset> BundleLoader::LoadTextAsset(const std::string& path) { return As<TextAsset>(LoadObject(path)); }
Ref<TextAsset> BundleLoader::LoadStaticJson(const std::string& name) { return LoadTextAsset(FullPath("release/json/" + name + ".json")); }
Ref<TextAsset> BundleLoader::LoadUIPackage() { return LoadTextAsset(FullPath("config/json/ui_packagedata.json")); }
Ref<TextAsset> BundleLoader::LoadBattleConfig(const std::string& name) { return LoadTextAsset(FullPath("config/battle/" + name)); }
Ref<Template> BundleLoader::LoadBattle(const std::string& name) { return Load(FullPath(SubBattlePath(name))); }
Ref<SceneObject> BundleLoader::LoadBattleAndInstantiate(const std::string& name, const Ref<Transform>& parent) {
    if (auto found = LoadBattle(name)) return Instantiate(found, parent);
    LogInfo("LoadBattleAndInstantiate " + name);
    return {};
}
Ref<Object> BundleLoader::LoadUI(const std::string& name) {
    return LoadObject(Replace(Lower(FullPath("assetbundle/ui/" + name)), "!a", ""));
}
Ref<AudioClip> BundleLoader::LoadAudioClip(const std::string& name) {
    const char* ending = name.find("bgm") != name.npos ? ".mp3" : ".wav";
    return As<AudioClip>(LoadObject(Lower(FullPath("assetbundle/" + name + ending))));
}

// ---- timers ------------------------------------------------------------------------------------------------------------------------

static bool Locked(const char* what) {
    if (TimerUtils::RemoveLock) LogInfo(Format("Lock when {} ", what));
    return TimerUtils::RemoveLock;
}
void TimerUtils::Add(float interval, int repeat, const Callback<void()>& callback) {
    if (!Locked("Add")) package::Timers::Add(interval, repeat, callback);
}
void TimerUtils::AddUpdate(const Callback<void()>& callback) {
    if (!Locked("AddUpdate")) package::Timers::AddUpdate(callback);
}
void TimerUtils::Remove(const Callback<void()>& callback) {
    if (!Locked("Remove")) package::Timers::Remove(callback);
}

// ---- the device --------------------------------------------------------------------------------------------------------------------

std::string Device::GetDeviceModel() const { return engine::Device::model(); }
std::string Device::GetDeviceSystem() const { return engine::Device::osText(); }
int Device::GetDeviceRam() const { return engine::Device::memoryMegabytes(); }
std::string Device::GetAppVersion() const { return App::version(); }

std::string Device::GetIP() const { return ::DeviceUtil::IpAddress(); }

SDKCenter& SDKCenter::GetInstance() {
    static SDKCenter instance;
    return instance;
}

// ---- the road that finds nothing ---------------------------------------------------------------------------------------------------

static const brainteaser::Differences copy{
    .assetFolder = "Assets/DezoroRevo/Kulvane/Prefab/Assetbundle",
    .languages = {"", "zh_cn", "en"},
    .findsFiles = false,
    .usesBundles = true,
    .keepsAbsent = true,
    .carriesLanguage = false,
    .expansionFolder = [] { return SDKCenter::GetDevice().GetObbPath(); },
    .developmentFolders = {"DezoroRevo/Kulvane", "DezoroRevo/Kulvane/Prefab"},
    .addTimer = [](float interval, const Callback<void()>& callback) { TimerUtils::Add(interval, 0, callback); },
    .removeTimer = TimerUtils::Remove,
    .afterUnloading =
        [] {
            package::Packages::RemoveAll();
            ExUIPackage::ClearAllData();
        },
};
brainteaser::FileUtils FileUtils(copy);
brainteaser::AssetBundleManager ZrGameAssetBundleManager(copy, FileUtils);
brainteaser::ResourceManager ResourceManager(copy);
brainteaser::ResourceLoad ResourceLoad(copy, FileUtils, ZrGameAssetBundleManager, &ResourceManager);

}
