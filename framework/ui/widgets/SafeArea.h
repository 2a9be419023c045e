#pragma once
#include "engine/draw/screen.h"
#include "engine/ui/canvas.h"

// Keeps a panel within the part of the screen that nothing covers.
class UISafeArea : public engine::Component {
public:
    enum class SimDevice { None, iPhoneX, iPhoneXsMax, Pixel3XL_LSL, Pixel3XL_LSR };
    static inline SimDevice Sim = SimDevice::None;  // the phone to imitate at a developer's desk

    bool refreshInUpdate = false;  // follow changes
    bool ConformX = true, ConformY = true;
    bool Logging = false;

    void Awake() override;
    void Update() override;
    void Refresh();
    static engine::Rect GetSafeArea();

private:
    void ApplySafeArea(engine::Rect r);

    engine::Ref<engine::RectTransform> Panel;
    engine::Rect LastSafeArea{0, 0, 0, 0};
    std::pair<int, int> LastScreenSize;
    engine::ScreenOrientation LastOrientation = engine::ScreenOrientation::AutoRotation;
};

// The reference canvas for this screen, found out once a run.
class CanvasWidth : public engine::Component {
public:
    static inline float width = 720, height = 1280, safeHeight = 1200, offset = 0, scaleWidth = 1, scaleHeight = 1;
    static inline bool isResolve = false;
    static void Resolve();
    void Awake() override { Resolve(); }
};
