#include "minigames/kits/shell_a/App.h"
#include "engine/draw/screen.h"

DESCRIBE(shella::ScreenApp, engine::Component) { STATE(_width, _height, d) }
DESCRIBE(shella::LevelApp, shella::ScreenApp) {
    FIELDS(bg)
    STATE(longScreen, longLongScreen, closeCb, resetCb)
    METHODS(OnClose, OnReset)
}

namespace shella {

void ScreenApp::OnEnable() {
    _width = float(Screen::width);
    _height = float(Screen::height);
    d = _width / _height;
}

void LevelApp::OnEnable() {
    constexpr float ShortFrom = 0.562f, LongLongBelow = 0.47f;
    ScreenApp::OnEnable();
    Time::targetFrameRate(60);
    longScreen = d < ShortFrom;
    longLongScreen = d < LongLongBelow;
}

}
