#pragma once
#include "engine/math/math.h"

namespace engine {

enum class ScreenOrientation { Portrait = 1, PortraitUpsideDown, LandscapeLeft, LandscapeRight, AutoRotation };

// The screen as games, scripts and UI know it, in pixels of which its shorter side has 1080 on every device: what counts pixels, such
// as a steering finger, is the same on all of them. Constant during a frame.
struct Screen {
    static int width, height;
    static float density;  // the device's own pixels for one of these, each way: only what is drawn asks for them
    static int deviceWidth() { return RoundToInt(float(width) * density); }
    static int deviceHeight() { return RoundToInt(float(height) * density); }
    static int FromDevice(int pixels) { return RoundToInt(float(pixels) / density); }  // for lengths that Java tells
    static float dpi;
    static ScreenOrientation orientation;  // follows the size; which way up it is, only the device can say
    static Rect safeArea();                // where nothing covers the screen; all of it until set
    static void safeArea(Rect area);
    static float aspect() { return float(width) / float(height); }
    static void SetDevice(int width, int height);      // its own pixels
    static void SetResolution(int width, int height);  // just so many, whatever the device has
};

}
