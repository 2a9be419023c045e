#include "framework/core/utility/Utility.h"
#include "engine/animation/timeline.h"

DESCRIBE(Dravo::Script::Utility) {
    using Text = const std::string&;
    STATICS(NationZipCodes, OnBeginSample, OnEndSample, listProfilerString, nNext, m_StreamingAssetsPath, m_StreamingPathLength, initAndroidAssetLoader)
    METHODS(IsInEditor, GetMacAddress, GetPersistentDataPath, GetCPUCount, GetCPUType, GetSystemMemory, GetDeviceModel, GetOperatingSystem, getSystemVersion,
            GetBatteryLevel, GetBatteryStatus, GetTouchPosition, IsSystemLanguage, GetSystemLanguage_Android, GetTimezoneStr, GetRegion, GetKeyboardHeight,
            GetHostAddresses, getIP, ChangeString, GetAreaScope)
    METHODS(GetActivity, GetPluginInstance, CallSDKFunc, CallSDKFunc_void, CallEngineFunc, QuitGame, Toast, GotoAppSetting, CopyTextToClipboard,
            GetTextFromClipboard, checkFacebookExist, OpenFacebook, CallLowMemory, GetAppProperty, GetAppIntProperty, GetApplicationProperty,
            GetApplicationIntProperty, AppendProfilerString, BeginSample, EndSample)
    METHODS(Encryptor, Decryptor, CompressBattle, ReadUint, DecompressBattle, DecompressBattle2)
    METHODS(BKDRHash, Md5, NewGUID, GetNowMiliseconds, SetSeed, GenerateNum, IntToBiteArray, HexToColor, GetStringByteLen, LimitString, VersionIsHigher,
            GetCharInString, GetSubString, GetCharArray, CreateInstance)
    OVERLOAD(SHA1, std::string(Text))
    OVERLOAD(SHA1, std::string(Text, Text))
    METHODS(FileIsExist, ReadAllBytes, ReadTextFile, WriteTextFile, SearchFiles, SetZipDefaultCodePage, DecompressFileAsync, DecompressFileAndUpdateNewCachingAsync)
    OVERLOAD(GetFiles, List<std::string>(Text))
    OVERLOAD(GetFiles, List<std::string>(Text, Text, int))
    OVERLOAD(CreateZip, void(Text, Text, Text, const List<std::string>&, int, int, int))
    OVERLOAD(CreateZip, void(Text, Text, Text, int, int, int))
    METHODS(GetAssetPath, LoadStreamingAssets, LoadAssetFile, LoadSimulate, LoadSimulateAllAssets, IsLocalFile)
    METHOD(LoadAssetFileAsync, [](Text bundle, Text asset, const Self::AssetLoaded& callback) { return std::make_shared<Routine>(Self::LoadAssetFileAsync(bundle, asset, callback)); })
    METHOD(LoadAllAssetAsync, [](Text bundle, const Self::AssetsLoaded& callback, Text type) { return std::make_shared<Routine>(Self::LoadAllAssetAsync(bundle, callback, type)); })
    METHODS(SetLayer, SyncPositionAndRotate, SyncPos, SyncPosUI, SyncW2UI, RectTransform2ScreenSpace, ExecuteUIEvents, SetMaterialBlockProperty, GetTemporaryRT,
            ReleaseTemporaryRT, TimelineAssetOutputs, IsObjNull)
}
