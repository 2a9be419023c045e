#pragma once
#include "engine/core/scene.h"

namespace engine {

// On the button that closes a window: the back key presses it, where a finger could.
class BackKey : public Component {
public:
    Event<> onPress;  // instead of the button's click: then it may stand on the window itself

    static bool windowOpen();

    void OnEnable() override;
    void OnDisable() override;
};

}
