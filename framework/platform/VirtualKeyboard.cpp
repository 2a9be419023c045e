#include "framework/platform/VirtualKeyboard.h"

#include "engine/device/java.h"
#include "engine/draw/screen.h"
#include "engine/math/usable.h"

DESCRIBE(VirtualKeyboardArea::KeyboardError) { VALUES(Unknown, None, NoEngineView, NoDialog, NoDecor) }
DESCRIBE(VirtualKeyboardArea::KeyboardInfo) { FIELDS(screenHeight, graphicHeight, decorHeight, visibleDisplayHeight, error) }
DESCRIBE(VirtualKeyboardArea::VirtualKeyboard) { METHODS(GetHeight) }

namespace VirtualKeyboardArea {
using namespace engine;

int VirtualKeyboard::GetHeight(KeyboardInfo& info, bool includeInput, const std::string& inputDlgFiledName, float screenResolutionFactor) {
    REPLACEABLE_STATIC(GetHeight, info, includeInput, inputDlgFiledName, screenResolutionFactor);
    const float screenHeight = float(Screen::height) / screenResolutionFactor;
    if (!Within(LargestUsable, screenHeight)) throw Error(Format("the resolution factor can't be {}", screenResolutionFactor));
    info = {.error = KeyboardError::None};

    const auto player = Java::Activity().Get<JavaObject>("mPlayer"), view = player.Call<JavaObject>("getView");
    if (!view) {
        info.error = KeyboardError::NoEngineView;
        return 0;
    }
    const auto visible = JavaObject::New("android.graphics.Rect");
    view.Call("getWindowVisibleDisplayFrame", visible);
    info.visibleDisplayHeight = Screen::FromDevice(visible.Call<int>("height"));
    info.screenHeight = int(screenHeight);
    info.graphicHeight = info.screenHeight - info.visibleDisplayHeight;
    if (!includeInput) return info.graphicHeight;

    auto part = player.Get<JavaObject>(inputDlgFiledName);
    for (auto* method : {"getWindow", "getDecorView"})
        if (part) part = part.Call<JavaObject>(method);
    if (part) info.decorHeight = Screen::FromDevice(part.Call<int>("getHeight"));
    else info.error = KeyboardError::NoDecor;
    return info.graphicHeight + info.decorHeight;
}

}
