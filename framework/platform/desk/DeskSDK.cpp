// The maker's Java SDK, and what the platform glue asks of the activity. A guest may log in here; other logins are cancelled.
#include "engine/core/engine.h"
#include "engine/data/preferences.h"
#include "engine/data/text.h"
#include "engine/device/app.h"
#include "engine/device/java.h"
#include "engine/draw/screen.h"
#include "framework/platform/CaptureScreenshotMgr.h"
#include "framework/platform/desk/Later.h"
#include <fstream>

namespace desk {
using namespace engine;
namespace {

const std::string wrapper = "com.zenqa.support.ZenqaSDKWrapper", userInfo = "com.zenqa.sdk.UserInfo";
constexpr int32_t cancelCode = -2, guestId = 5821;
constexpr const char *guestToken = "desk-session", *savedRegion = "desk region";

// The proxy among a call's arguments is the last one.
void Report(const JavaArguments& call, const char* method, JavaArguments values = {}) {
    Later([proxy = call[call.count() - 1].As<std::shared_ptr<JavaProxy>>(), method, values] { proxy->Invoke(method, values); });
}
void Reports(const std::string& path, std::initializer_list<const char*> methods, const char* report, JavaArguments values = {}) {
    for (auto* method : methods)
        Java::Describe(path, method, [=](auto&, const JavaArguments& a) {
            Report(a, report, values);
            return JavaValue();
        });
}
void Answers(const std::string& path, std::initializer_list<const char*> methods, JavaValue answer = {}) {
    for (auto* method : methods) Java::Describe(path, method, answer);
}

void DescribeAccounts() {
    Java::DescribeField("com.zenqa.sdk.callback.ZenqaCallBackCode", "Zenqa_LOGIN_CANCEL", cancelCode);
    Answers(userInfo, {"getSession"}, guestToken);
    Answers(userInfo, {"getUserId"}, guestId);
    Answers(userInfo, {"getOpenInfo"}, "guest");
    Java::Describe(wrapper, "guestLogin", [](auto&, auto& a) {
        Report(a, "onLogin", {JavaObject::New(userInfo)});
        return JavaValue();
    });
    Reports(wrapper, {"awLogin", "thridLogin", "channelSwitchAccount"}, "onError", {cancelCode, "the player went back"});
    Reports(wrapper, {"getLatestSession"}, "success", {guestToken});
    Reports(wrapper, {"userBind", "userBindingCallback"}, "onSuccess", {JavaValue()});
}

// Beside the pictures of the screen, as a desk has no album.
bool KeepPicture(const JavaBytes& bytes) {
    static int last = 0;
    const auto path = CaptureImage::CaptureScreenshotMgr::Instance()->NewPicture(Format("-{}.jpg", ++last));
    std::ofstream file(path, std::ios::binary);
    return bool(file.write(reinterpret_cast<const char*>(bytes.data()), std::streamsize(bytes.size())).flush());
}

void DescribeWrapper() {
    Answers(wrapper, {"*"});
    Answers(wrapper, {"init", "visitor"}, true);
    Answers(wrapper, {"isPrivacySettingsButtonEnabled"}, false);
    Answers(wrapper, {"imeiMD5", "radid", "rsid", "getThirdUserInfo"}, "");
    Java::Describe(wrapper, "uuid", [](auto&, auto&) { return Device::id(); });
    Java::Describe(wrapper, "GetAppName", [](auto&, auto&) { return App::productName(); });
    Reports(wrapper, {"facebookShareUrL", "ShareFacebookImage", "ShareMessenger", "ShareMessengerImage", "messengerShareUrL"}, "onCancel");
    for (auto* method : {"openUrl", "openH5Url", "openUrlAddLoading"})
        Java::Describe(wrapper, method, [](auto&, const JavaArguments& a) {
            App::OpenAddress(a[0].As<std::string>());
            return JavaValue();
        });
    Java::Describe("com.zenqa.support.ScreenShotUtil", "imageSave", [](auto&, const JavaArguments& a) {
        Report(a, "onResult", {KeepPicture(a[1].As<JavaBytes>())});
        return JavaValue();
    });
    Java::Describe(wrapper, "GetAppShopRegionCode", [](auto&, auto& a) {
        Report(a, "onSuccess", {Java::Activity().Call<std::string>("getCountryZipCode")});
        return JavaValue();
    });
    Java::Describe(wrapper, "aiHelpInit", [](auto&, auto& a) {
        Report({a[4]}, "onInitialized");
        return JavaValue();
    });
}

void DescribeActivity(const std::string& activity) {
    Answers(activity, {"RegisterDeepLink", "RegisterCommonCallback", "channelSDKReport", "channelFirebaseReport", "channelAppsflyerReport",
                       "setSamsungDeviceHZ", "setDeviceHZ", "setSpecialDeviceHZ", "OpenFbEventLog", "getApplicationContext"});
    Answers(activity, {"checkDevicePermission"}, true);
    Java::Describe(activity, "runOnUiThread", [](auto&, const JavaArguments& a) {
        if (std::holds_alternative<std::shared_ptr<JavaProxy>>(a[0])) Report(a, "run");
        else a[0].As<JavaObject>().Call("run");
        return JavaValue();
    });

    Java::Describe(activity, "getSaveRegionID", [](auto&, auto&) { return Preferences::GetInt(savedRegion); });
    Java::Describe(activity, "saveLocalRegionID", [](auto&, auto& a) {
        Preferences::SetInt(savedRegion, a[0].template As<int32_t>());
        return JavaValue();
    });

    Answers(activity, {"getStatusbarHeight", "GetKeyboardHeight"}, 0);
    for (auto* method : {"getScreenHeight", "getDisplayHeight", "GetWindowVisibleBottom"})
        Java::Describe(activity, method, [](auto&, auto&) { return Screen::deviceHeight(); });
    for (auto* method : {"getScreenWidth", "getDisplayWidth"})
        Java::Describe(activity, method, [](auto&, auto&) { return Screen::deviceWidth(); });
}

const AtStage sdkStarts(Stage::Started, [] {
    DescribeWrapper();
    DescribeAccounts();
    DescribeActivity(Java::Activity().className());
    for (auto* path : {"com.zenqa.Facebook.FacebookLogger", "com.zenqa.Tiktok.TiktokProxy", "com.zenqa.Firebase.FirebaseProxy",
                       "com.zenqa.support.ChannelReader", "android.media.MediaScannerConnection"})
        Answers(path, {"*"});
});

}
}
