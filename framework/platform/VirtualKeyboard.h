#pragma once
#include <string>

namespace VirtualKeyboardArea {

enum class KeyboardError { Unknown, None, NoEngineView, NoDialog, NoDecor };

// Heights in pixels.
struct KeyboardInfo {
    int screenHeight = 0;
    int graphicHeight = 0;  // of the keyboard
    int decorHeight = 0;    // of the dialog for typing
    int visibleDisplayHeight = 0;
    KeyboardError error = KeyboardError::Unknown;
};

// How much of the screen the on-screen keyboard covers.
struct VirtualKeyboard {
    // With `includeInput` also the dialog that the player object holds in the named field. Java's failures pass to the caller.
    static int GetHeight(KeyboardInfo& keyboardInfo, bool includeInput, const std::string& inputDlgFiledName, float screenResolutionFactor);
};

}
