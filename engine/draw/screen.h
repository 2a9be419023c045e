#pragma once
#include "engine/core/math.h"

namespace engine {

// The picture's size in pixels: a portrait phone's, until a window or a test sets another.
struct Screen {
    static int width, height;                                      // constant during a frame
    static float dpi;
    static Rect safeArea();                                        // where nothing covers the screen
    static void safeArea(Rect area);
    static float aspect() { return float(width) / float(height); }
    static void SetResolution(int width, int height);
};

}
