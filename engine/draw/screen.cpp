#include "engine/draw/screen.h"
#include "engine/core/engine.h"
#include "engine/draw/output/picture.h"

namespace engine {

int Screen::width = 1080, Screen::height = 1920;
float Screen::density = 1, Screen::dpi = 420;
ScreenOrientation Screen::orientation = ScreenOrientation::Portrait;
static Rect safe;

DESCRIBE(ScreenOrientation) { VALUES(Portrait, PortraitUpsideDown, LandscapeLeft, LandscapeRight, AutoRotation) }
DESCRIBE(Screen) {
    STATICS(width, height, dpi, orientation)
    PROPERTIES(safeArea)
    METHODS(SetResolution)
    FUNCTIONS(CaptureScreenshot, KeepPicture)
}

Rect Screen::safeArea() { return safe.width > 0 ? safe : Rect{0, 0, float(width), float(height)}; }
void Screen::safeArea(Rect area) { safe = area; }

void Screen::SetResolution(int w, int h) {
    if (w < 1 || h < 1) throw Error(Format("no screen has {} × {} pixels", w, h));
    width = w;
    height = h;
    density = 1;
    safe = {};
    orientation = w > h ? ScreenOrientation::LandscapeLeft : ScreenOrientation::Portrait;
}

void Screen::SetDevice(int w, int h) {
    constexpr float ShorterSide = 1080;
    const float own = float(std::min(w, h)) / ShorterSide;
    SetResolution(RoundToInt(float(w) / own), RoundToInt(float(h) / own));
    density = own;
}

static const AtStage started(Stage::Started, [] { Screen::SetDevice(StartedWith().width, StartedWith().height); });

}
