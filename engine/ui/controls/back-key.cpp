#include "engine/ui/controls/back-key.h"
#include "engine/core/players.h"
#include "engine/ui/controls/controls.h"

namespace engine {

DESCRIBE(BackKey, Component) {
    FIELDS(onPress)
    VIEWS(windowOpen)
}

static Players<BackKey> keys;

void BackKey::OnEnable() { keys.Add(this); }
void BackKey::OnDisable() { keys.Remove(this); }

bool BackKey::windowOpen() {
    bool open = false;
    keys.Each([&](BackKey& key) { open |= key.transform->worldScale().x != 0; });  // some are hidden by their scale
    return open;
}

// Another window may lie over it, or a curtain.
static bool InReach(const BackKey& key) {
    const auto rect = As<RectTransform>(key.transform);
    const auto canvas = Canvas::Of(rect);
    if (!canvas) return false;
    const auto front = InFrontAt(UiGeometry::WorldToScreenPoint(canvas->eventCamera(), rect->TransformPoint(rect->rect().center())));
    return front && front->transform->IsChildOf(rect);
}

// After Update, in which the app has asked whether a window is open.
static const AtStage press(Stage::Updated, [] {
    if (!Input::KeyDown(Key::Escape)) return;
    Ref<BackKey> topmost;
    keys.Each([&](BackKey& key) {
        if (InReach(key)) topmost = Ref(&key);
    });
    if (!topmost) return;
    if (topmost->onPress) topmost->onPress();
    else if (auto button = topmost->GetComponent<Button>()) button->Click();
});

}
