#pragma once
#include "engine/ui/canvas.h"

namespace engine {

// For hints: once a finger has come down, the player knows, and what stands here goes.
class FadesAtTouch : public Component {
public:
    float after = 2;  // seconds from the touch on: it may come before all is read

    static void ReturnAll();  // until the next touch
    void Awake() override { group_ = object->NeedComponent<CanvasGroup>(); }
    void OnEnable() override { sinceTouch_ = -1; }
    void Update() override;

private:
    Ref<CanvasGroup> group_;
    float sinceTouch_ = -1;  // below 0: there was none
};

// On a strip behind the text above it: as clear as that, and unseen while it is empty.
class TextStrip : public Component {
public:
    void LateUpdate() override;
};

}
