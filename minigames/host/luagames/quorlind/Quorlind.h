#pragma once
#include "engine/draw/sprite.h"
#include "engine/ui/pointer.h"
#include "minigames/host/components/NamedListener.h"

namespace tq::Quorlind {
using namespace engine;

enum class PointerEventName { PointerEnter, BeginDrag, Drag, EndDrag };
#define POINTER_EVENTS(EVENT) \
    EVENT(PointerEnter, PointerEvent) EVENT(BeginDrag, PointerEvent) EVENT(Drag, PointerEvent) EVENT(EndDrag, PointerEvent)

// Scripts hear what the finger does on a UI element: RegisterBeginDrag(f) and so on.
class UguiEventTriggerListener : public MiniGameBase::NamedListener<UguiEventTriggerListener, PointerEventName> {
public:
#define HOOK(NAME, T) \
    void On##NAME(T& event) override { Dispatch(EventName::NAME, event); }
    POINTER_EVENTS(LISTENED)
    POINTER_EVENTS(HOOK)
#undef HOOK
};

class GetTowerLevelImageHelper : public Component {
public:
    List<Ref<Sprite>> LvImageList;  // one for each level of a tower
};

class GetColorHelper : public Component {
public:
    List<Color> colorList;
};

}
