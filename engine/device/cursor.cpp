#include "engine/device/cursor.h"
#include "engine/core/engine.h"

DESCRIBE(engine::CursorLockMode) { VALUES(None, Locked, Confined) }
DESCRIBE(engine::Cursor) { STATICS(lockState, visible) }

namespace engine {

CursorLockMode Cursor::lockState = CursorLockMode::None;
bool Cursor::visible = true;

static const Setting cursorKept([] {
    return [lockState = Cursor::lockState, visible = Cursor::visible] {
        Cursor::lockState = lockState;
        Cursor::visible = visible;
    };
});

}
