#pragma once
#include "engine/math/math.h"

namespace engine {

enum class ScreenOrientation { Portrait = 1, PortraitUpsideDown, LandscapeLeft, LandscapeRight, AutoRotation };

// The picture's size in pixels: a portrait phone's, until a window or a test sets another. Constant during a frame.
struct Screen {
    static int width, height;
    static float dpi;
    static ScreenOrientation orientation;  // follows the size; which way up it is, only the device can say
    static Rect safeArea();                // where nothing covers the screen; all of it until set
    static void safeArea(Rect area);
    static float aspect() { return float(width) / float(height); }
    static void SetResolution(int width, int height);
};

}
