#include "engine/core/begins-anew.h"
#include "engine/data/text.h"
#include "engine/device/app.h"
#include "engine/draw/screen.h"
#include "engine/net/socket.h"
#include "engine/ui/input.h"
#include "framework/assets/pools/GameObjectPool.h"
#include "framework/main/utility/Utility.h"
#include "generated/release.h"

namespace Dravo::Script {

List<std::string> Utility::NationZipCodes = {"MO TW CN", "CA US", "MM HK ID KH MY PH SG TH VN"};
const List<List<std::string>> Utility::IPLIST = {{"1.1.1.1", "1.1.1.5"},
                                                 {"1.1.1.2", "1.1.1.3", "1.1.1.4", "1.1.1.6", "1.1.1.7", "1.1.1.8", "1.1.1.9"}};
Callback<void(std::string)> Utility::OnBeginSample;
Callback<void()> Utility::OnEndSample;
List<std::string> Utility::listProfilerString;
static const BeginsAnew device(Utility::NationZipCodes, Utility::OnBeginSample, Utility::OnEndSample, Utility::listProfilerString);

// ---- device and system -------------------------------------------------------------------------------------------------------------

bool Utility::IsInEditor() {
    REPLACEABLE_STATIC(IsInEditor);
    return false;
}
std::string Utility::GetMacAddress() {
    REPLACEABLE_STATIC(GetMacAddress);
    return "nomacaddress";
}
std::string Utility::GetPersistentDataPath() {
    REPLACEABLE_STATIC(GetPersistentDataPath);
    return App::persistentPath();
}
int Utility::GetCPUCount() {
    REPLACEABLE_STATIC(GetCPUCount);
    return Device::processorCount();
}
std::string Utility::GetCPUType() {
    REPLACEABLE_STATIC(GetCPUType);
    return Device::processorText();
}
int Utility::GetSystemMemory() {
    REPLACEABLE_STATIC(GetSystemMemory);
    return Device::memoryMegabytes();
}
std::string Utility::GetDeviceModel() {
    REPLACEABLE_STATIC(GetDeviceModel);
    return Device::model();
}
std::string Utility::GetOperatingSystem() {
    REPLACEABLE_STATIC(GetOperatingSystem);
    return Device::osText();
}
double Utility::GetBatteryLevel() {
    REPLACEABLE_STATIC(GetBatteryLevel);
    return Device::battery();
}
double Utility::GetBatteryStatus() {
    REPLACEABLE_STATIC(GetBatteryStatus);
    return double(Device::batteryState());
}
Vector2 Utility::GetTouchPosition() {
    REPLACEABLE_STATIC(GetTouchPosition);
    return Input::pointerPosition();
}
bool Utility::IsSystemLanguage(int language) {
    REPLACEABLE_STATIC(IsSystemLanguage, language);
    return language == int(Device::language());
}

int Utility::getSystemVersion() {  // "Android OS 11 / API-30 (…)"
    REPLACEABLE_STATIC(getSystemVersion);
    const auto system = Device::osText();
    const size_t at = system.find("API-");
    if (system.find("Android") == system.npos || at == system.npos) return 0;
    return int(ToInteger(system.substr(at + 4, 2)).value_or(0));
}

std::string Utility::GetSystemLanguage_Android() {
    REPLACEABLE_STATIC(GetSystemLanguage_Android);
    return GetActivity().Call<std::string>("getLocalLanguage");
}
std::string Utility::GetTimezoneStr() {
    REPLACEABLE_STATIC(GetTimezoneStr);
    return GetActivity().Call<std::string>("getTimezoneStr");
}

int Utility::GetRegion() {
    REPLACEABLE_STATIC(GetRegion);
    const auto country = GetActivity().Call<std::string>("getCountryZipCode");
    for (int i = 0; i < NationZipCodes.count(); ++i)
        if (NationZipCodes[i].find(country) != std::string::npos) return i + 1;
    return 1;
}

int Utility::GetKeyboardHeight() {  // what it covers is missing in the window's visible part
    REPLACEABLE_STATIC(GetKeyboardHeight);
    auto view = GetActivity().Get<JavaObject>("mPlayer").Call<JavaObject>("getView");
    auto visible = JavaObject::New("android.graphics.Rect");
    view.Call("getWindowVisibleDisplayFrame", visible);
    return Screen::height - Screen::FromDevice(visible.Call<int>("height"));
}

// ---- where the player is -------------------------------------------------------------------------------------------------------------

std::string Utility::GetHostAddresses(const std::string& serverAddress) {
    REPLACEABLE_STATIC(GetHostAddresses, serverAddress);
    try {
        return Resolve(serverAddress, 0).front().text();
    } catch (const std::exception& e) {
        LogWarning(e.what());
        return "";
    }
}

std::string Utility::getIP(const std::string& domain) {
    REPLACEABLE_STATIC(getIP, domain);
    return Resolve(Replace(Replace(domain, "http://", ""), "https://", ""), 0).front().text();
}

Utility::MaybeText Utility::ChangeString(const MaybeText& str, int skip) {
    REPLACEABLE_STATIC(ChangeString, str, skip);
    if (!str || str->empty()) return str;
    if (skip < 1) throw Error("ChangeString: it must move on by at least one character");
    auto text = ToUtf16(*str);
    const int64_t n = int64_t(text.size());
    for (int64_t i = 0; i < n / 2; i += skip) std::swap(text[size_t(i)], text[size_t(n - 1 - i)]);
    return FromUtf16(text);
}

int Utility::GetAreaScope() {
    REPLACEABLE_STATIC(GetAreaScope);
    const auto address = getIP(ChangeString(AREA_SCOPE_HOST, 2).value_or(""));  // the host's name is scrambled in the build
    for (int area = 0; area < IPLIST.count(); ++area)
        if (IPLIST[area].Contains(address)) return area;
    return -1;
}

// ---- the Java side -----------------------------------------------------------------------------------------------------------------

static const char* const tools = "com.zenqa.androidtools.AndroidUtils";

JavaObject Utility::GetActivity() {
    REPLACEABLE_STATIC(GetActivity);
    return Java::Activity();
}
std::shared_ptr<JavaClass> Utility::GetPluginInstance() {
    REPLACEABLE_STATIC(GetPluginInstance);
    static const auto pluginClass = std::make_shared<JavaClass>("com.zenqa.sdk.ZenqaPlatformSDK");
    return pluginClass;
}

static JavaValue CallSDK(const std::string& method, const List<Value>& args) {
    const auto plugin = Utility::GetPluginInstance();  // which scripts may have replaced
    if (!plugin) throw Error("there is no SDK class");
    return plugin->Invoke(method, ToJavaArguments(args));
}
Value Utility::CallSDKFunc(const std::string& method, const List<Value>& args) {
    REPLACEABLE_STATIC(CallSDKFunc, method, args);
    return FromJava(CallSDK(method, args));
}
void Utility::CallSDKFunc_void(const std::string& method, const List<Value>& args) {
    REPLACEABLE_STATIC(CallSDKFunc_void, method, args);
    CallSDK(method, args);
}

void Utility::CallEngineFunc(const std::string& method, const List<Value>& args) {
    REPLACEABLE_STATIC(CallEngineFunc, method, args);
    try {
        if (auto activity = GetActivity()) InvokeJava(activity, method, ToJavaArguments(args));
    } catch (const std::exception& e) {
        Base::GameObjectPool::PrintError(e.what());
    }
}

void Utility::QuitGame() {
    REPLACEABLE_STATIC(QuitGame);
    LogWarning("QuitGame Android Platform");
    try {
        GetActivity().Call("QuitGame");
    } catch (const std::exception& e) {
        LogWarning(std::string("QuitGame:") + e.what());
        Quit();
    }
}

void Utility::Toast(const std::string& toastStr) {
    REPLACEABLE_STATIC(Toast, toastStr);
    GetActivity().Call("toastMessage", toastStr);
}
void Utility::GotoAppSetting(const std::string& packageName) {
    REPLACEABLE_STATIC(GotoAppSetting, packageName);
    JavaClass(GetActivity().className()).CallStatic("gotoAppSetting", packageName);
}

void Utility::CopyTextToClipboard(const std::string& text) {
    REPLACEABLE_STATIC(CopyTextToClipboard, text);
    auto helper = JavaObject::New(tools), activity = GetActivity();
    if (helper && activity) helper.Call("copyTextToClipboard", activity, text);
}
std::string Utility::GetTextFromClipboard() {
    REPLACEABLE_STATIC(GetTextFromClipboard);
    auto helper = JavaObject::New(tools);
    return helper && GetActivity() ? helper.Call<std::string>("getTextFromClipboard") : "";
}

bool Utility::checkFacebookExist(const std::string& pageName) {
    REPLACEABLE_STATIC(checkFacebookExist, pageName);
    auto packages = GetActivity().Call<JavaObject>("getPackageManager").Call<JavaObject>("getInstalledPackages", 0);
    for (int i = 0, n = packages.Call<int>("size"); i < n; ++i)
        if (packages.Call<JavaObject>("get", i).Get<std::string>("packageName") == pageName) return true;
    return false;
}
void Utility::OpenFacebook(const std::string& url1, const std::string& url2) {
    REPLACEABLE(OpenFacebook, url1, url2);
    App::OpenAddress(checkFacebookExist("com.facebook.katana") ? url1 : url2);
}
void Utility::CallLowMemory() {
    REPLACEABLE_STATIC(CallLowMemory);
    App::onLowMemory();
}

// ---- what the package's meta data say ----------------------------------------------------------------------------------------------

// The Java getter for a default of this kind, none for others.
static const char* GetterFor(const Value& defaultValue, bool fractions) {
    switch (defaultValue ? defaultValue.type()->kind : Kind::None) {
    case Kind::Int32: return "getInt";
    case Kind::Bool: return "getBoolean";
    case Kind::Text: return "getString";
    case Kind::Int64: return "getLong";
    case Kind::Double:
        if (fractions) return "getDouble";
        [[fallthrough]];
    default: LogError("不支持获取此数据类型"); return nullptr;
    }
}

Value Utility::GetAppProperty(const std::string& key, const Value& defaultValue, const std::string& filedName, int propertyType) {
    REPLACEABLE_STATIC(GetAppProperty, key, defaultValue, filedName, propertyType);
    auto* getter = GetterFor(defaultValue, false);
    return getter ? FromJava(JavaClass("com.zenqa.common.util.MetaUtils").Invoke(getter, {key, ToJava(defaultValue)})) : defaultValue;
}
Value Utility::GetAppIntProperty(const std::string& key, int defaultValue, const std::string& filedName, int propertyType) {
    REPLACEABLE_STATIC(GetAppIntProperty, key, defaultValue, filedName, propertyType);
    return GetAppProperty(key, defaultValue, filedName, propertyType);
}

int Utility::GetApplicationProperty(const std::string& key, const Value& defaultValue, const std::string& bundleName, int propertyType,
                                    Value& value) {
    REPLACEABLE_STATIC(GetApplicationProperty, key, defaultValue, bundleName, propertyType, value);
    value = defaultValue;
    try {
        auto activity = GetActivity();
        auto information = activity.Call<JavaObject>("getPackageManager")
                               .Call<JavaObject>("getApplicationInfo", activity.Call<std::string>("getPackageName"), propertyType);
        auto bundle = information.Get<JavaObject>(bundleName);
        if (!bundle) return 2;
        if (auto* getter = GetterFor(defaultValue, true)) value = FromJava(InvokeJava(bundle, getter, {key, ToJava(defaultValue)}));
        return 0;
    } catch (const std::exception& e) {
        LogError(e.what());
        return 3;
    }
}
Value Utility::GetApplicationIntProperty(const std::string& key, int defaultValue, const std::string& bundleName, int propertyType,
                                         Value& value) {
    REPLACEABLE_STATIC(GetApplicationIntProperty, key, defaultValue, bundleName, propertyType, value);
    return GetApplicationProperty(key, defaultValue, bundleName, propertyType, value);
}

// ---- profiler hooks ----------------------------------------------------------------------------------------------------------------

int Utility::AppendProfilerString(const std::string& str) {
    REPLACEABLE_STATIC(AppendProfilerString, str);
    listProfilerString.Add(str);
    return listProfilerString.count() - 1;
}
void Utility::BeginSample(int idx) {
    REPLACEABLE_STATIC(BeginSample, idx);
    if (OnBeginSample) OnBeginSample(idx < listProfilerString.count() ? listProfilerString[idx] : "Unknown");
}
void Utility::EndSample() {
    REPLACEABLE_STATIC(EndSample);
    if (OnEndSample) OnEndSample();
}

}
