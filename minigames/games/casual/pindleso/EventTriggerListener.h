#pragma once
#include "engine/ui/pointer.h"

namespace PindlesoEnter {
using namespace engine;

// Hands an object's UI events to delegates; each but the deselection can be switched off.
class EventTriggerListener : public EventTrigger {
public:
    using VoidDelegate = Callback<void(Ref<SceneObject>)>;
    using PointerDelegate = Callback<void(std::shared_ptr<PointerEvent>)>;
    using VoidPointerDelegate = Callback<void(Ref<SceneObject>, std::shared_ptr<PointerEvent>)>;
    using MoveDelegate = PointerDelegate;

    VoidDelegate onClick, onEnter, onExit, onSelect, onNoSelect, onUpdateSelect;
    VoidPointerDelegate onClickPointer;
    PointerDelegate onDown, onUp, onInitializePotentialDrag, onBeginDrag, onDrag, onEndDrag;
    MoveDelegate onMove;

    static Ref<EventTriggerListener> Get(Ref<SceneObject> go) { return go->NeedComponent<EventTriggerListener>(); }
    void Awake() override;

    void EnableAllEvent(bool on) { muted_ = on ? 0 : ~Bit(PointerHook::Deselect); }
    void EnableClickEvent(bool on) { Enable(PointerHook::Click, on); }
    void EnableDownEvent(bool on) { Enable(PointerHook::Down, on); }
    void EnableEnterEvent(bool on) { Enable(PointerHook::Enter, on); }
    void EnableExitEvent(bool on) { Enable(PointerHook::Exit, on); }
    void EnableUpEvent(bool on) { Enable(PointerHook::Up, on); }
    void EnableSelectEvent(bool on) { Enable(PointerHook::Select, on); }
    void EnableUpdateSelectEvent(bool on) { Enable(PointerHook::UpdateSelected, on); }
    void EnableBeginDragEvent(bool on) { Enable(PointerHook::BeginDrag, on); }
    void EnableDragEvent(bool on) { Enable(PointerHook::Drag, on); }
    void EnableEndDragEvent(bool on) { Enable(PointerHook::EndDrag, on); }
    void EnableMoveEvent(bool on) { Enable(PointerHook::Move, on); }

private:
    static unsigned Bit(PointerHook hook) { return 1u << int(hook); }
    void Enable(PointerHook hook, bool on) { muted_ = on ? muted_ & ~Bit(hook) : muted_ | Bit(hook); }

    unsigned muted_ = 0;  // a bit for each hook
};

}
