#include "framework/platform/NotchHelper.h"

#include "engine/core/begins-anew.h"
#include "engine/data/text.h"
#include "engine/device/app.h"
#include "engine/draw/screen.h"
#include "framework/platform/Rom.h"

DESCRIBE(com::notch::NotchHelper) {
    STATICS(OFFSET, isNotch, hasNotch, VIVO_NOTCH, VIVO_FILLET, FLAG_FULLSCREEN, LAYOUT_IN_DISPLAY_CUTOUT_MODE_SHORT_EDGES, WINDOW_SERVICE)
    METHODS(Init, GetSafeArea, SetOffset, hasNotchScreen, IsNotchSwitchOpen, isAndroidP, getSystemVersion, getInt, hasNotchAtHuawei,
            hasNotchAtOPPO, hasNotchAtVivo, isXiaomi, ForceFullScreen, ForceAndroidPFullScreen, Log)
    METHODS(GetScreenHeight, GetScreenWidth, GetDisplayHeight, GetDisplayWidth, GetStatusbarHeight, GetKeyboardHeight,
            GetWindowVisibleBottom)
}

namespace com::notch {

static const BeginsAnew notch(NotchHelper::activity, NotchHelper::hasNotch, NotchHelper::isNotch);

// The query's answer; or none, false or 0, and `log` hears the error behind `failure`.
template<class F> static auto Asking(const char* failure, F query, void (*log)(const std::string&) = NotchHelper::Log) {
    try {
        return query();
    } catch (const std::exception& e) {
        log(failure + std::string(e.what()));
        return decltype(query())();
    }
}

static void ToGameLog(const std::string& text) { LogInfo(text); }

static JavaObject GameWindow() { return NotchHelper::activity.Call<JavaObject>("getWindow"); }

void NotchHelper::Log(const std::string& text) { REPLACEABLE_STATIC(Log, text); }

void NotchHelper::Init() {
    REPLACEABLE_STATIC(Init);
    activity = Java::Activity();
}

// ---- the safe area ---------------------------------------------------------------------------------------------------------------

Rect NotchHelper::GetSafeArea() {
    REPLACEABLE_STATIC(GetSafeArea);
    Init();
    safeArea = Screen::safeArea();
    isNotch = hasNotchScreen();
    SetOffset(OFFSET);
    return safeArea;
}

void NotchHelper::SetOffset(int offset) {
    REPLACEABLE_STATIC(SetOffset, offset);
    const float width = float(Screen::width) - float(offset), height = float(Screen::height);
    if (!isNotch) safeArea = Screen::safeArea();
    else if (Screen::orientation == ScreenOrientation::LandscapeLeft) safeArea = {float(offset), 0, width, height};
    else if (Screen::orientation == ScreenOrientation::LandscapeRight) safeArea = {0, 0, width, height};
}

bool NotchHelper::hasNotchScreen() {
    REPLACEABLE_STATIC(hasNotchScreen);
    if (!hasNotch) {
        const bool found = isAndroidP() || getInt("ro.miui.notch") == 1 || hasNotchAtHuawei() || hasNotchAtOPPO() || hasNotchAtVivo();
        if (found) ForceFullScreen();
        hasNotch = found && !IsNotchSwitchOpen();
    }
    return hasNotch.number() != 0;
}

bool NotchHelper::IsNotchSwitchOpen() {
    REPLACEABLE_STATIC(IsNotchSwitchOpen);
    const int display = Asking(
        "===measuredHeight:", [] { return activity.Call<int>("getDisplayHeight"); }, ToGameLog);
    const int screen = Asking(
        "===realHeight:", [] { return activity.Call<int>("getScreenHeight"); }, ToGameLog);
    return display != 0 && display == screen;
}

// ---- who may know of a notch -----------------------------------------------------------------------------------------------------

Value NotchHelper::isAndroidP() {
    REPLACEABLE_STATIC(isAndroidP);
    constexpr int firstWithCutouts = 28;
    return Asking("", []() -> Value {
        const auto view = GameWindow().Call<JavaObject>("getDecorView");
        if (!view || getSystemVersion() < firstWithCutouts) return {};
        const auto cutout = view.Call<JavaObject>("getRootWindowInsets").Call<JavaObject>("getDisplayCutout");
        if (!cutout) return {};
        ForceAndroidPFullScreen();
        SetOffset(Screen::FromDevice(cutout.Call<int>("getSafeInsetTop")));
        return cutout;
    });
}

int NotchHelper::getSystemVersion() {
    REPLACEABLE_STATIC(getSystemVersion);
    constexpr std::string_view mark = "API-";
    const auto system = Device::osText();
    const size_t at = system.find(mark);
    if (system.find("Android") == system.npos || at == system.npos) return 0;
    return int(ToInteger(system.substr(at + mark.size(), 2)).value_or(0));
}

int NotchHelper::getInt(const std::string& key) {
    REPLACEABLE_STATIC(getInt, key);
    return isXiaomi() ? Asking("", [&] { return JavaClass("android.os.SystemProperties").CallStatic<int>("getInt", key, 0); }) : 0;
}

static bool AskVendor(const char* failure, bool (*query)()) {
    const bool found = Asking(failure, query);
    if (found) NotchHelper::SetOffset(NotchHelper::OFFSET);
    return found;
}

bool NotchHelper::hasNotchAtHuawei() {
    REPLACEABLE_STATIC(hasNotchAtHuawei);
    return AskVendor("hasNotchAtHuawei ClassNotFoundException ", [] {
        const auto util = JavaClass("java.lang.Class").CallStatic<JavaObject>("forName", "com.huawei.android.util.HwNotchSizeUtil");
        return util.Call<JavaObject>("getMethod", "hasNotchInScreen").Call<bool>("invoke", util);
    });
}

bool NotchHelper::hasNotchAtOPPO() {
    REPLACEABLE_STATIC(hasNotchAtOPPO);
    return AskVendor("", [] {
        return activity.Call<JavaObject>("getPackageManager").Call<bool>("hasSystemFeature", "com.oppo.feature.screen.heteromorphism");
    });
}

bool NotchHelper::hasNotchAtVivo() {
    REPLACEABLE_STATIC(hasNotchAtVivo);
    return AskVendor("hasNotchAtVivo ClassNotFoundException:",
                     [] { return JavaClass("android.util.FtFeature").CallStatic<bool>("isFeatureSupport", VIVO_NOTCH); });
}

bool NotchHelper::isXiaomi() {
    REPLACEABLE_STATIC(isXiaomi);
    return Utility::Rom::isMiui();
}

// ---- the window ------------------------------------------------------------------------------------------------------------------

void NotchHelper::ForceFullScreen() {
    REPLACEABLE_STATIC(ForceFullScreen);
    try {
        GameWindow().Call("setFlags", FLAG_FULLSCREEN, FLAG_FULLSCREEN);
    } catch (const std::exception&) {  // it stays as it is
    }
}

void NotchHelper::ForceAndroidPFullScreen() {
    REPLACEABLE_STATIC(ForceAndroidPFullScreen);
    auto reachIntoCutout = [] {
        const auto window = GameWindow(), attributes = window.Call<JavaObject>("getAttributes");
        attributes.Set("layoutInDisplayCutoutMode", LAYOUT_IN_DISPLAY_CUTOUT_MODE_SHORT_EDGES);
        window.Call("setAttributes", attributes);
    };
    Asking("AndroidP Full screen failed: ", reachIntoCutout, ToGameLog);
}

static int Metric(const char* method) {
    int pixels = 0;
    Guarded(method, [&] { pixels = Screen::FromDevice(NotchHelper::activity.Call<int>(method)); });
    return pixels;
}

int NotchHelper::GetScreenHeight() {
    REPLACEABLE_STATIC(GetScreenHeight);
    return Metric("getScreenHeight");
}
int NotchHelper::GetScreenWidth() {
    REPLACEABLE_STATIC(GetScreenWidth);
    return Metric("getScreenWidth");
}
int NotchHelper::GetDisplayHeight() {
    REPLACEABLE_STATIC(GetDisplayHeight);
    return Metric("getDisplayHeight");
}
int NotchHelper::GetDisplayWidth() {
    REPLACEABLE_STATIC(GetDisplayWidth);
    return Metric("getDisplayWidth");
}
int NotchHelper::GetStatusbarHeight() {
    REPLACEABLE_STATIC(GetStatusbarHeight);
    return Metric("getStatusbarHeight");
}
int NotchHelper::GetKeyboardHeight() {
    REPLACEABLE_STATIC(GetKeyboardHeight);
    return Metric("GetKeyboardHeight");
}
int NotchHelper::GetWindowVisibleBottom() {
    REPLACEABLE_STATIC(GetWindowVisibleBottom);
    return Metric("GetWindowVisibleBottom");
}

}
