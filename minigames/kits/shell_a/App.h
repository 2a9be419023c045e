#pragma once
#include "minigames/kits/shell_a/Copy.h"

namespace shella {

// Fits a game to the screen.
class ScreenApp : public Component {
public:
    float _width = 0, _height = 0, d = 0;  // of the screen, and their quotient
    void OnEnable() override;
};

// The same with buttons that close or replay the level.
class LevelApp : public ScreenApp {
public:
    bool longScreen = true, longLongScreen = false;
    Ref<Transform> bg;
    Callback<void()> closeCb, resetCb;

    virtual void OnClose() { Callback(closeCb).Try(); }  // a copy, as this goes with the level
    virtual void OnReset() { Callback(resetCb).Try(); }
    void OnEnable() override;
};

}
