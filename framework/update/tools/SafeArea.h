#pragma once
#include "engine/ui/canvas.h"

// Keeps a panel within the part of the screen that nothing covers.
class UISafeArea : public engine::Component {
public:
    bool refreshInUpdate = false;                            // follow changes
    bool ConformX = true, ConformY = true;
    bool Logging = false;

    void Awake() override;
    void Update() override;
    void Refresh();

private:
    void ApplySafeArea(engine::Rect r);

    engine::Ref<engine::RectTransform> Panel;
    engine::Rect LastSafeArea{0, 0, 0, 0};
    int LastWidth = 0, LastHeight = 0;
};

// The reference canvas for this screen, found out once a run.
class CanvasWidth : public engine::Component {
public:
    static inline float width = 720, height = 1280, safeHeight = 1200, offset = 0, scaleWidth = 1, scaleHeight = 1;
    static inline bool isResolve = false;
    static void Resolve();
    void Awake() override { Resolve(); }
};
