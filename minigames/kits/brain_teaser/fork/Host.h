#pragma once
#include "engine/draw/assets/material.h"
#include "minigames/kits/brain_teaser/Resources.h"

// The fork's ground: what its game has loaded, timers that can be locked, and the device.
namespace Kulvane::ZrCore {
using namespace engine;

// What the game got from its host. All of the fork takes its assets from here.
class BundleLoader {
public:
    static void AddLoadedObject(const std::string& name, Ref<Object> object);  // the first one of a name stays
    static std::string FullPath(const std::string& name) { return "dezororevo/kulvane/prefab/" + name; }
    static std::string SubBattlePath(const std::string& name) { return "assetbundle/" + name + ".prefab"; }
    static void Clear();

    // None, and a line in the log, for what isn't there.
    static Ref<Object> LoadObject(const std::string& path);
    static Ref<Template> Load(const std::string& path);  // a full path in any case of letters
    static Ref<Shader> LoadShader(const std::string& name);
    static Ref<TextAsset> LoadTextAsset(const std::string& path);
    static Ref<TextAsset> LoadStaticJson(const std::string& name);
    static Ref<TextAsset> LoadUIPackage();
    static Ref<TextAsset> LoadBattleConfig(const std::string& name);
    static Ref<Template> LoadBattle(const std::string& name);
    static Ref<SceneObject> LoadBattleAndInstantiate(const std::string& name, const Ref<Transform>& parent = {});
    static Ref<Object> LoadUI(const std::string& name);
    static Ref<AudioClip> LoadAudioClip(const std::string& name);
};

// The screens' timers. Between a game's end and its next start they take no orders.
class TimerUtils {
public:
    static inline bool RemoveLock = false;

    static void Add(float interval, int repeat, const Callback<void()>& callback);  // 0: until removed
    static void AddUpdate(const Callback<void()>& callback);                        // every frame
    static void Remove(const Callback<void()>& callback);
};

enum class DeviceType { None, iPhone, iPad, iTouch, Mac, Android, Windows, AndroidTV, WP };

class Device {
public:
    DeviceType GetDeviceType() const { return DeviceType::Android; }
    std::string GetDeviceModel() const;
    std::string GetDeviceSystem() const;
    int GetDeviceRam() const;  // megabytes
    std::string GetIP() const;
    bool HasNotchInScreen() const { return false; }
    int GetNotchWidth() const { return 0; }
    int GetNotchHeight() const { return 0; }
    std::string GetAppVersion() const;
    std::string GetAppBuild() const { return GetAppVersion(); }
    std::string GetObbPath() const { return ""; }
    static bool IsAndroid64bit() { return sizeof(void*) == 8; }
    static void SetDeviceVibrate(int) {}
};

class SDKCenter {
public:
    static SDKCenter& GetInstance();
    static Device& GetDevice() { return GetInstance().device_; }

private:
    Device device_;
};

// ---- the framework's other road to assets, which finds no file in the fork ---------------------------------------------------------

enum class LanguageType { None, Zh_cn, En };
using brainteaser::ABListener, brainteaser::AppInfo, brainteaser::AssetBundleInfo, brainteaser::AssetInfo, brainteaser::AssetTotalInfo;

extern brainteaser::FileUtils FileUtils;
extern brainteaser::AssetBundleManager ZrGameAssetBundleManager;
extern brainteaser::ResourceManager ResourceManager;
extern brainteaser::ResourceLoad ResourceLoad;

}
