// The app's own Java code, as far as the scripts' helpers call it. Off the phone these plain answers take its place.
#include "engine/core/engine.h"
#include "engine/device/app.h"
#include "engine/device/java.h"
#include "engine/draw/screen.h"
#include <ctime>

using namespace engine;

namespace {

void Answer(const std::string& path, const std::string& method, std::function<JavaValue(const JavaArguments&)> answer) {
    Java::Describe(path, method, Java::Answer([answer](const std::string&, const JavaArguments& arguments) { return answer(arguments); }));
}
// With an object of that class.
void AnswerObject(const std::string& path, const std::string& method, const std::string& of) {
    Answer(path, method, [of](auto&) { return JavaObject::New(of); });
}

std::string TimeZone() {  // "GMT+08:00"
    const time_t now = Time::wallMilliseconds() / 1000;
    tm local{};
    char text[16] = "";
    strftime(text, sizeof text, "GMT%z", localtime_r(&now, &local));
    return std::string(text).insert(6, ":");
}

// "en_US" of the system's "en_US.UTF-8".
std::string Locale() {
    const char* set = std::getenv("LANG");
    const std::string name = set ? set : "";
    return name.size() >= 5 && name[2] == '_' ? name.substr(0, 5) : "en_US";
}

void DescribeActivity(const std::string& activity) {
    Answer(activity, "QuitGame", [](auto&) {
        Quit();
        return JavaValue();
    });
    Answer(activity, "toastMessage", [](const JavaArguments& a) {
        LogInfo("toast: " + a[0].As<std::string>());
        return JavaValue();
    });
    for (const char* method : {"gotoAppSetting", "installApk", "reboot"}) Java::Describe(activity, method, JavaValue());
    Answer(activity, "getTimezoneStr", [](auto&) { return TimeZone(); });
    Answer(activity, "getLocalLanguage", [](auto&) { return Locale().substr(0, 2); });
    Answer(activity, "getCountryZipCode", [](auto&) { return Locale().substr(3); });

    Java::Describe("android.content.res.AssetManager", "close", JavaValue());
    AnswerObject(activity, "getAssets", "android.content.res.AssetManager");

    // No keyboard covers the window.
    Answer("android.graphics.Rect", "height", [](auto&) { return int32_t(Screen::deviceHeight()); });
    Java::Describe("android.view.View", "getWindowVisibleDisplayFrame", JavaValue());
    AnswerObject("android.widget.FrameLayout", "getView", "android.view.View");
    Java::DescribeField("android.widget.FrameLayout", "*", {});  // no dialog is open
    Java::DescribeField(activity, "mPlayer", JavaObject::New("android.widget.FrameLayout"));

    // No other app is installed, and this one has no meta data.
    const std::string packages = "android.content.pm.PackageManager", information = "android.content.pm.ApplicationInfo";
    Answer(activity, "getPackageName", [](auto&) { return App::packageId(); });
    AnswerObject(activity, "getPackageManager", packages);
    AnswerObject(packages, "getInstalledPackages", "java.util.List");
    Java::Describe("java.util.List", "size", JavaValue(0));
    AnswerObject(packages, "getApplicationInfo", information);
    Java::DescribeField(information, "metaData", {});
}

void DescribeHelpers() {
    const std::string tools = "com.zenqa.androidtools.AndroidUtils";
    Answer(tools, "getTextFromClipboard", [](auto&) { return Device::clipboard(); });
    Answer(tools, "copyTextToClipboard", [](const JavaArguments& a) {
        Device::clipboard(a[1].As<std::string>());
        return JavaValue();
    });
    Answer("com.zenqa.common.util.MetaUtils", "*", [](const JavaArguments& a) { return a[1]; });  // the default
    Java::Describe("com.zenqa.sdk.ZenqaPlatformSDK", "*", JavaValue());
}

const AtStage started(Stage::Started, [] {
    DescribeActivity(Java::Activity().className());
    DescribeHelpers();
});

}
