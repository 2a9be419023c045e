#include "framework/main/utility/Utility.h"
#include "engine/animation/timeline.h"

DESCRIBE(Dravo::Script::Utility) {
    using Text = const std::string&;
    STATICS(NationZipCodes, MAX_BUFF_SIZE, OnBeginSample, OnEndSample, listProfilerString, nNext, m_StreamingAssetsPath,
            m_StreamingPathLength, initAndroidAssetLoader)
    METHODS(IsInEditor, GetMacAddress, GetPersistentDataPath, GetCPUCount, GetCPUType, GetSystemMemory, GetDeviceModel, GetOperatingSystem,
            getSystemVersion, GetBatteryLevel, GetBatteryStatus, GetTouchPosition, IsSystemLanguage, GetSystemLanguage_Android,
            GetTimezoneStr, GetRegion, GetKeyboardHeight, GetHostAddresses, getIP, ChangeString, GetAreaScope)
    METHODS(GetActivity, GetPluginInstance, CallSDKFunc, CallSDKFunc_void, CallEngineFunc, QuitGame, Toast, GotoAppSetting,
            CopyTextToClipboard, GetTextFromClipboard, checkFacebookExist, OpenFacebook, CallLowMemory, GetAppProperty, GetAppIntProperty,
            GetApplicationProperty, GetApplicationIntProperty, AppendProfilerString, BeginSample, EndSample)
    METHODS(Encryptor, Decryptor, CompressBattle, ReadUint, DecompressBattle, DecompressBattle2)
    METHODS(BKDRHash, Md5, NewGUID, GetNowMiliseconds, SetSeed, GenerateNum, IntToBiteArray, HexToColor, GetStringByteLen, LimitString,
            VersionIsHigher, GetCharInString, GetSubString, GetCharArray, CreateInstance)
    OVERLOAD(SHA1, std::string(const Self::MaybeText&))
    OVERLOAD(SHA1, std::string(const Self::MaybeText&, Text))
    METHODS(FileIsExist, ReadAllBytes, ReadTextFile, WriteTextFile, SearchFiles, SetZipDefaultCodePage, DecompressFile, DecompressFileAsync,
            DecompressFileAndUpdateNewCachingAsync, CompressFile, CompressFolder)
    OVERLOAD(GetFiles, List<std::string>(Text))
    OVERLOAD(GetFiles, List<std::string>(Text, Text, int))
    OVERLOAD(CreateZip, void(Text, Text, Text, const List<std::string>&, int, int, int))
    OVERLOAD(CreateZip, void(Text, Text, Text, int, int, int))
    METHODS(GetAssetPath, LoadStreamingAssets, LoadAssetFile, LoadAssetFileAsync, LoadAllAssetAsync, LoadSimulate, LoadSimulateAllAssets,
            IsLocalFile)
    METHODS(SetLayer, SyncPositionAndRotate, SyncPos, SyncPosUI, SyncW2UI, RectTransform2ScreenSpace, ExecuteUIEvents,
            SetMaterialBlockProperty, GetTemporaryRT, ReleaseTemporaryRT, TimelineAssetOutputs, IsObjNull)
}
