#pragma once
#include "engine/core/scene.h"
#include "engine/device/java.h"
#include "engine/draw/camera.h"
#include "engine/lua/lua.h"
#include "engine/ui/canvas.h"

namespace engine {
class Bundle;
class Renderer;
class TimelineAsset;
struct TimelineOutput;
class ZipReader;
class ZipWriter;
}

namespace Dravo::Script {
using namespace engine;

// The scripts' box of static functions. Texts have 16-bit characters where positions and lengths count; bytes travel as texts.
class Utility : public std::enable_shared_from_this<Utility> {
public:
    using Bytes = std::string;
    using MaybeBytes = std::optional<std::string>;
    using MaybeText = std::optional<std::string>;

    // ---- the device and its Java side (UtilityDevice.cpp) ------------------------------------------------------------------

    static List<std::string> NationZipCodes;      // country codes of the regions 1, 2 and 3
    static const List<List<std::string>> IPLIST;  // what the area host answers in the service areas 0 and 1
    static Callback<void(std::string)> OnBeginSample;
    static Callback<void()> OnEndSample;
    static List<std::string> listProfilerString;

    static bool IsInEditor();
    static std::string GetMacAddress();
    static std::string GetPersistentDataPath();
    static int GetCPUCount();
    static std::string GetCPUType();
    static int GetSystemMemory();  // MB
    static std::string GetDeviceModel();
    static std::string GetOperatingSystem();
    static int getSystemVersion();  // Android's API level, 0 elsewhere
    static double GetBatteryLevel();
    static double GetBatteryStatus();
    static Vector2 GetTouchPosition();
    static bool IsSystemLanguage(int language);
    static std::string GetSystemLanguage_Android();
    static std::string GetTimezoneStr();
    static int GetRegion();
    static int GetKeyboardHeight();
    // These four work on any thread; on the main one a look-up that takes longer than 3 seconds has failed.
    static std::string GetHostAddresses(const std::string& serverAddress);
    static std::string getIP(const std::string& domain);
    static MaybeText ChangeString(const MaybeText& str, int skip);  // done twice it restores the text
    static int GetAreaScope();                                      // −1: unknown

    static JavaObject GetActivity();
    static std::shared_ptr<JavaClass> GetPluginInstance();
    static Value CallSDKFunc(const std::string& method, const List<Value>& args);
    static void CallSDKFunc_void(const std::string& method, const List<Value>& args);
    static void CallEngineFunc(const std::string& method, const List<Value>& args);
    static void QuitGame();
    static void Toast(const std::string& toastStr);
    static void GotoAppSetting(const std::string& packageName);
    static void CopyTextToClipboard(const std::string& text);
    static std::string GetTextFromClipboard();
    static bool checkFacebookExist(const std::string& pageName);
    void OpenFacebook(const std::string& url1, const std::string& url2);
    static void CallLowMemory();

    static Value GetAppProperty(const std::string& key, const Value& defaultValue, const std::string& filedName, int propertyType);
    static Value GetAppIntProperty(const std::string& key, int defaultValue, const std::string& filedName, int propertyType);
    // 0 read, 2 there is no such bundle field, 3 failed; `value` is set in any case.
    static int GetApplicationProperty(const std::string& key, const Value& defaultValue, const std::string& bundleName, int propertyType,
                                      Value& value);
    static Value GetApplicationIntProperty(const std::string& key, int defaultValue, const std::string& bundleName, int propertyType,
                                           Value& value);

    static int AppendProfilerString(const std::string& str);
    static void BeginSample(int idx);
    static void EndSample();

    // ---- codecs (UtilityCodecs.cpp); any thread ----------------------------------------------------------------------------

    static constexpr uint32_t MAX_BUFF_SIZE = 16 << 20;

    static std::string Encryptor(const std::string& plain, const std::string& iv);
    static std::string Decryptor(const std::string& encrypted, const std::string& iv);
    static Bytes CompressBattle(const Bytes& src);
    static uint32_t ReadUint(const Bytes& data, int start);  // the highest byte first
    static Bytes DecompressBattle(const Bytes& src, int src_peek);
    static Bytes DecompressBattle2(const Bytes& src);

    // ---- texts, numbers, hashes (UtilityText.cpp) --------------------------------------------------------------------------

    static uint64_t nNext;

    // Where these take a MaybeText, a missing one is an error and not the empty text.
    static uint32_t BKDRHash(const MaybeText& strToHash);
    static std::string Md5(const MaybeText& val);
    static std::string SHA1(const MaybeText& content);
    static std::string SHA1(const MaybeText& content, const std::string& encode);
    static std::string NewGUID();
    static double GetNowMiliseconds();
    static void SetSeed(uint64_t seed);
    static double GenerateNum();  // 0 to 32767, the same from the same seed
    static LuaTable IntToBiteArray(int64_t num);
    static Color HexToColor(const std::string& hex);  // "ff8800ff"
    static int GetStringByteLen(const MaybeText& str);
    static std::string LimitString(int maxLength, const MaybeText& str);  // to so many bytes of UTF-8
    static bool VersionIsHigher(const std::string& left, const std::string& right);
    static MaybeText GetCharInString(const MaybeText& str, int index);  // from 1
    static MaybeText GetSubString(const MaybeText& str, int index, int count);
    static List<std::string> GetCharArray(const MaybeText& str);
    static Value CreateInstance(const Value& t, int size);  // a native list; the type is a class, or a name such as "float"

    // ---- files and archives (UtilityFiles.cpp) -----------------------------------------------------------------------------

    static bool FileIsExist(const std::string& path);
    static MaybeBytes ReadAllBytes(const std::string& path);
    static std::string ReadTextFile(const std::string& path);
    static bool WriteTextFile(const std::string& path, const std::string& szData);
    static void SearchFiles(const std::string& path, const std::string& pattern, List<std::string>& files);
    static List<std::string> GetFiles(const std::string& path);
    static List<std::string> GetFiles(const std::string& path, const std::string& searchPattern, int searchOption);
    static void SetZipDefaultCodePage(int codePage);  // of entries that don't say they are UTF-8
    static bool DecompressFile(const std::shared_ptr<ZipReader>& zipInputStream, const std::string& zipedFilePath,
                               const std::string& saveDirectoryPath, const std::string& password = "");
    // On another thread, one archive after the other; calls back with "true" or "false".
    static void DecompressFileAsync(const std::string& zipedFilePath, const std::string& saveDirectoryPath,
                                    const Callback<void(std::string)>& callback, const std::string& password);
    static void DecompressFileAndUpdateNewCachingAsync(const std::string& zipedFilePath, const std::string& saveDirectoryPath,
                                                       const Callback<void(std::string, std::string)>& callback, const std::string& url,
                                                       bool updateNewCaching, bool deleteZipFile, bool deleteSaveDirPath,
                                                       const std::string& password);
    static void CreateZip(const std::string& outPathName, const std::string& password, const std::string& rootDirPath,
                          const List<std::string>& fileList, int zipLevel, int access, int share);
    static void CreateZip(const std::string& outPathName, const std::string& password, const std::string& folderName, int zipLevel,
                          int access, int share);
    // Files are only read, and no system here locks them: the modes of access and sharing change nothing.
    static void CompressFile(const std::string& rootDirPath, const std::shared_ptr<ZipWriter>& zipStream, const Bytes& buffer,
                             const std::string& filePath, int access, int share);
    static void CompressFolder(const std::string& path, const std::shared_ptr<ZipWriter>& zipStream, int folderOffset, int access,
                               int share);

    // ---- bundles without the bundle manager (UtilityLoading.cpp) -----------------------------------------------------------

    static std::string m_StreamingAssetsPath;
    static int m_StreamingPathLength;
    static bool initAndroidAssetLoader;
    using AssetLoaded = Callback<void(Ref<Object> asset, std::string assetPath, Ref<Bundle> bundle)>;
    using AssetsLoaded = Callback<void(Value assets, std::string assetPath, Ref<Bundle> bundle)>;  // a list; none without a bundle

    // Who gets a bundle here owns it.
    static std::string GetAssetPath(const std::string& assetBundleName);
    static void LoadStreamingAssets(const std::string& assetBundlePath, Ref<Bundle>& assetBundle, const std::string& assetBundleName);
    static Ref<Object> LoadAssetFile(const std::string& assetBundleName, const std::string& assetName, const Class* type,
                                     std::string& assetPath, Ref<Bundle>& assetBundle);
    using Task = std::shared_ptr<Routine>;  // for the caller to start on a component
    static Task LoadAssetFileAsync(const std::string& assetBundleName, const std::string& assetName, const AssetLoaded& callback);
    static Task LoadAllAssetAsync(const std::string& assetBundleName, const AssetsLoaded& callback, const std::string& assetType);
    static Ref<Object> LoadSimulate(const std::string& assetBundleName, const std::string& assetName, const Class* type,
                                    std::string& assetPath, Ref<Bundle>& assetBundle);
    static Ref<Object> LoadSimulateAllAssets(const std::string& assetBundleName, const std::string& assetType, std::string& assetPath,
                                             Ref<Bundle>& assetBundle);
    static List<std::string> IsLocalFile(const LuaTable& luaTable);  // those of its texts that name a bundle that is here

    // ---- scene and UI (UtilityScene.cpp) -----------------------------------------------------------------------------------

    static void SetLayer(const Ref<SceneObject>& go, int layer);  // with all below it
    static void SyncPositionAndRotate(const Ref<Transform>& src, const Ref<Transform>& dst);
    static void SyncPos(const Ref<Transform>& go, const Ref<Camera>& goCam, const Ref<Camera>& tCam, const Ref<Transform>& tT,
                        float offset_x, float offset_y, float offset_z);
    // Places a UI element over something in the world. False: one of them is gone.
    static bool SyncPosUI(const Ref<Transform>& go, const Ref<Camera>& goCam, const Ref<Canvas>& cv, const Ref<RectTransform>& tT,
                          float offset_x, float offset_y);
    static Vector3 SyncW2UI(Vector3 position, const Ref<Camera>& goCam, const Ref<Canvas>& cv, const Ref<RectTransform>& tT, float offset_x,
                            float offset_y);
    static Rect RectTransform2ScreenSpace(const Ref<Camera>& camera, const Ref<RectTransform>& rectTransform);
    static void ExecuteUIEvents(const Ref<SceneObject>& go, int nType);
    static void SetMaterialBlockProperty(int type, const Ref<Renderer>& r, const std::string& m_PropertyName, float v_x, float v_y,
                                         float v_z, float v_w);
    static Ref<RenderTexture> GetTemporaryRT();
    static void ReleaseTemporaryRT(const Ref<RenderTexture>& rt);
    static List<TimelineOutput> TimelineAssetOutputs(const Ref<TimelineAsset>& timelineAsset);
    static bool IsObjNull(const Ref<Object>& obj);  // also for a destroyed one
};

}
