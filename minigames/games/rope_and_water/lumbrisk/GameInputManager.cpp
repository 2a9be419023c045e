#include "minigames/games/rope_and_water/lumbrisk/GameInputManager.h"
#include "engine/ui/pointer.h"

namespace Lumbrisk {

Vector3 GameInputManager::TouchPostion() { return Input::touchCount() ? Input::GetTouch(0).position : Input::pointerPosition(); }

bool GameInputManager::IsTouchedUI() {
    if (Input::touchCount()) return IsPointerOverUI(Input::GetTouch(0).fingerId);
    return !Input::mouseIsFinger && IsPointerOverUI();  // a mouse that is no finger makes no touches
}

}
