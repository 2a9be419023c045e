#pragma once

namespace engine {

enum class CursorLockMode { None, Locked, Confined };

// What a game wishes of the mouse pointer. Only kept: a phone has none, and at a desk it stands for the finger.
struct Cursor {
    static CursorLockMode lockState;
    static bool visible;
};

}
