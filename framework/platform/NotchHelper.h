#pragma once
#include "engine/device/java.h"
#include "engine/math/math.h"

namespace com::notch {
using namespace engine;

// Whether the display has a notch, and the rectangle that keeps clear of it. No failure of Java leaves this class.
class NotchHelper {
public:
    static inline int OFFSET = 80;  // a notch's width in pixels
    static inline bool isNotch = false;
    static inline Value hasNotch;                        // what hasNotchScreen has decided; none: it decides again
    static inline int VIVO_NOTCH = 32, VIVO_FILLET = 8;  // numbers in a vendor's feature query
    static inline int FLAG_FULLSCREEN = 1024, LAYOUT_IN_DISPLAY_CUTOUT_MODE_SHORT_EDGES = 1;
    static inline std::string WINDOW_SERVICE = "window";
    static inline JavaObject activity;  // none before Init
    static inline Rect safeArea;

    static void Init();
    static Rect GetSafeArea();
    static void SetOffset(int offset);
    static bool hasNotchScreen();
    static bool IsNotchSwitchOpen();  // the system's setting that hides the notch

    static Value isAndroidP();      // the window's cut-out as a Java object, or none
    static int getSystemVersion();  // the API level; 0: unknown
    static int getInt(const std::string& key);
    static bool hasNotchAtHuawei();
    static bool hasNotchAtOPPO();
    static bool hasNotchAtVivo();
    static bool isXiaomi();
    static void ForceFullScreen();
    static void ForceAndroidPFullScreen();

    // In pixels; 0 when the activity fails.
    static int GetScreenHeight();
    static int GetScreenWidth();
    static int GetDisplayHeight();
    static int GetDisplayWidth();
    static int GetStatusbarHeight();
    static int GetKeyboardHeight();
    static int GetWindowVisibleBottom();

    static void Log(const std::string& text);  // hears of failures; for scripts to replace
};

}
