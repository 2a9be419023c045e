#include "engine/ui/pointer.h"
#include "engine/core/clock.h"
#include "engine/core/engine.h"
#include "engine/draw/camera.h"

namespace engine {

DESCRIBE(PointerButton) { VALUES(Left, Right, Middle) }
DESCRIBE(PointerEvent) {
    FIELDS(pointerId, button, position, pressPosition, delta, scrollDelta, clickCount, clickTime, dragging, eligibleForClick)
    FIELDS(pointerPress, pointerClick, rawPointerPress, pointerDrag, pointerEnter, current, pressed)
    METHODS(pressCamera, enterCamera)
}
DESCRIBE(PointerHook) {
    VALUES(Enter, Exit, Down, Up, Click, Drag, Drop, Scroll, UpdateSelected, Select, Deselect, Move)
    VALUES(InitializePotentialDrag, BeginDrag, EndDrag, Submit, Cancel)
}
DESCRIBE(EventTrigger::Entry) { FIELDS(hook, callback) }
DESCRIBE(EventTrigger, Component) {
    FIELDS(triggers)
    METHODS(Add)
}
DESCRIBE(EventSystem, Component) {
    FIELDS(dragThreshold)
    VIEWS(current, selected)
    OVERLOAD(IsPointerOver, bool(int) const)
    OVERLOAD(IsPointerOver, bool() const)
    METHODS(SetSelected, Submit)
    METHOD(RaycastAll, [](Ref<EventSystem> self, PointerEvent event, List<RaycastResult>& results) { self->RaycastAll(event, results); })
    METHOD(Execute, [](Ref<SceneObject> object, PointerEvent event, PointerHook hook) { return Execute(object, event, hook); })
}

Ref<Camera> PointerEvent::pressCamera() const { return pressed.module ? pressed.module->eventCamera() : Ref<Camera>(); }
Ref<Camera> PointerEvent::enterCamera() const { return current.module ? current.module->eventCamera() : Ref<Camera>(); }
std::shared_ptr<PointerEvent> PointerEvent::Shared() {
    auto shared = weak_from_this().lock();
    return shared ? shared : std::make_shared<PointerEvent>(*this);
}

// ---- who hears what ------------------------------------------------------------------------------------------------------------

namespace {

struct HookCall {
    Hook hook;
    void (*call)(Component&, PointerEvent&);
};
constexpr Hook NoHook = Hook(63);  // only event triggers hear these
const HookCall calls[] = {
    // in the order of PointerHook
    {Hook::OnPointerEnter, [](Component& c, PointerEvent& e) { c.OnPointerEnter(e); }},
    {Hook::OnPointerExit, [](Component& c, PointerEvent& e) { c.OnPointerExit(e); }},
    {Hook::OnPointerDown, [](Component& c, PointerEvent& e) { c.OnPointerDown(e); }},
    {Hook::OnPointerUp, [](Component& c, PointerEvent& e) { c.OnPointerUp(e); }},
    {Hook::OnPointerClick, [](Component& c, PointerEvent& e) { c.OnPointerClick(e); }},
    {Hook::OnDrag, [](Component& c, PointerEvent& e) { c.OnDrag(e); }},
    {Hook::OnDrop, [](Component& c, PointerEvent& e) { c.OnDrop(e); }},
    {Hook::OnScroll, [](Component& c, PointerEvent& e) { c.OnScroll(e); }},
    {Hook::OnUpdateSelected, [](Component& c, PointerEvent&) { c.OnUpdateSelected(); }},
    {Hook::OnSelect, [](Component& c, PointerEvent&) { c.OnSelect(); }},
    {Hook::OnDeselect, [](Component& c, PointerEvent&) { c.OnDeselect(); }},
    {NoHook, nullptr},
    {Hook::OnInitializePotentialDrag, [](Component& c, PointerEvent& e) { c.OnInitializePotentialDrag(e); }},
    {Hook::OnBeginDrag, [](Component& c, PointerEvent& e) { c.OnBeginDrag(e); }},
    {Hook::OnEndDrag, [](Component& c, PointerEvent& e) { c.OnEndDrag(e); }},
    {Hook::OnSubmit, [](Component& c, PointerEvent&) { c.OnSubmit(); }},
    {NoHook, nullptr},
};

bool Hears(Component& c, PointerHook hook) {
    if (!c.activeAndEnabled() || size_t(hook) >= std::size(calls)) return false;
    auto& h = calls[int(hook)];
    if (h.call && c.Has(h.hook)) return true;
    auto* trigger = dynamic_cast<EventTrigger*>(&c);
    return trigger && trigger->Hears(hook);
}
bool Hears(const Ref<SceneObject>& o, std::initializer_list<PointerHook> hooks) {
    for (auto& c : o->components())
        for (auto h : hooks)
            if (c && Hears(*c, h)) return true;
    return false;
}
Ref<SceneObject> Above(Ref<SceneObject> o, std::initializer_list<PointerHook> hooks) {
    while (o && !Hears(o, hooks)) {
        auto up = o->transform->parent();
        o = up ? up->object : Ref<SceneObject>();
    }
    return o;
}

}

bool Execute(Ref<SceneObject> object, PointerEvent& event, PointerHook hook) {
    if (!object) return false;
    bool heard = false;
    for (auto& c : List<Ref<Component>>(object->components())) {
        if (!c || !Hears(*c, hook)) continue;  // an earlier handler may have switched it off
        heard = true;
        Guarded(Format("{} of \"{}\" in a pointer event", c->type().name, c->name()), [&] {
            if (auto* trigger = dynamic_cast<EventTrigger*>(c.get())) trigger->Tell(hook, &event);
            else calls[int(hook)].call(*c, event);
        });
    }
    return heard;
}
Ref<SceneObject> HandlerOf(Ref<SceneObject> object, PointerHook hook) { return Above(object, {hook}); }

void EventTrigger::Add(PointerHook hook, Callback<void(std::shared_ptr<PointerEvent>)> callback) {
    Entry e;
    e.hook = hook;
    e.callback.Add(std::move(callback));
    triggers.push_back(std::move(e));
}
bool EventTrigger::Hears(PointerHook hook) const {
    return std::any_of(triggers.begin(), triggers.end(), [&](auto& e) { return e.hook == hook && e.callback; });
}
void EventTrigger::Tell(PointerHook hook, PointerEvent* event) {
    auto shared = event->Shared();
    for (auto& e : List<Entry>(triggers))
        if (e.hook == hook) e.callback(shared);
}

// ---- event systems -------------------------------------------------------------------------------------------------------------

static List<Ref<EventSystem>> systems;  // switched on; the last one serves

Ref<EventSystem> EventSystem::current() { return systems.empty() ? Ref<EventSystem>() : systems.Last(); }
void EventSystem::OnEnable() {
    if (auto before = current()) before->pointers_.clear();  // it won't hear them lifted
    systems.push_back(Ref(this));
}
void EventSystem::OnDisable() {
    systems.Remove(Ref(this));
    pointers_.clear();
}

static constexpr int MouseId = -1;  // and -2, -3 for its other buttons

// Hooks of colliders may ask before the pass has served a finger that comes down in this frame.
template<class Pointers> static const Touch* Unserved(const Pointers& pointers) {
    for (auto& t : Input::touches())
        if (auto p = pointers.find(t.fingerId); t.phase == TouchPhase::Began && (p == pointers.end() || !p->second->down)) return &t;
    return nullptr;
}
Ref<SceneObject> EventSystem::InFrontAt(Vector2 position) const {
    PointerEvent event;
    event.position = position;
    List<RaycastResult> hits;
    RaycastAll(event, hits);
    return hits.empty() ? Ref<SceneObject>() : hits[0].object;
}

bool EventSystem::IsPointerOver(int id) const {
    if (auto* t = Unserved(pointers_); t && t->fingerId == id) return bool(InFrontAt(t->position));
    auto p = pointers_.find(id);
    if (p != pointers_.end()) return bool(p->second->current);
    return id == MouseId && IsPointerOver();  // the mouse position follows the first finger
}
bool EventSystem::IsPointerOver() const {
    auto p = pointers_.find(MouseId);
    for (auto& t : Input::touches())  // not one of the app's, for its guest
        if (p == pointers_.end()) p = pointers_.find(t.fingerId);
    const bool held = p != pointers_.end() && p->second->down;
    if (auto* t = held ? nullptr : Unserved(pointers_)) return bool(InFrontAt(t->position));
    return p != pointers_.end() && p->second->current;
}
bool EventSystem::HasPress(int id) const {
    if (auto* t = Unserved(pointers_); t && t->fingerId == id) return bool(InFrontAt(t->position));
    auto p = pointers_.find(id);
    return p != pointers_.end() && p->second->ofUI;
}
bool IsPointerOverUI(int id) {
    auto s = EventSystem::current();
    return s && s->IsPointerOver(id);
}
bool IsPointerOverUI() {
    auto s = EventSystem::current();
    return s && s->IsPointerOver();
}
Ref<SceneObject> InFrontAt(Vector2 position) {
    auto s = EventSystem::current();
    return s ? s->InFrontAt(position) : nullptr;
}
bool UIHasPress(int id) {
    auto s = EventSystem::current();
    return s && s->HasPress(id);
}
bool UIHasPress() { return Input::touchCount() > 0 && UIHasPress(Input::GetTouch(0).fingerId); }

void EventSystem::SetSelected(Ref<SceneObject> object) {
    if (object == selected_) return;
    PointerEvent event;
    auto old = std::exchange(selected_, object);
    Execute(old, event, PointerHook::Deselect);
    if (selected_ == object) Execute(object, event, PointerHook::Select);
}
void EventSystem::Submit() {
    PointerEvent event;
    Execute(selected_, event, PointerHook::Submit);
}

// ---- the pass of a frame -------------------------------------------------------------------------------------------------------

// Before Start and Update, so that they can ask whether a finger that has just come down is over the UI.
struct PointerPass {
    EventSystem& system;
    PointerEvent& e;

    static constexpr float DoubleClickTime = 0.3f;  // seconds between two presses of a series

    static void Run() {
        auto s = EventSystem::current();
        if (!s) return;
        Forget(*s);
        if (s->selected_ && !s->selected_->rests()) {
            PointerEvent event;
            Execute(s->selected_, event, PointerHook::UpdateSelected);
        }
        for (auto side : {Input::Side::Guest, Input::Side::App}) {
            if (side == Input::Side::Guest && Guest::held()) continue;  // its fingers rest
            for (auto& t : List<Touch>(Input::touches(side))) {
                bool ends = t.phase >= TouchPhase::Ended;
                Serve(*s, t.fingerId, PointerButton::Left, t.position, t.phase == TouchPhase::Began, ends, t.phase == TouchPhase::Canceled);
            }
        }
        for (int b = Input::mouseIsFinger; b < 3; ++b)
            if (Input::ButtonHeld(b) || Input::ButtonUp(b))
                Serve(*s, MouseId - b, PointerButton(b), Input::pointerPosition(), Input::ButtonDown(b), Input::ButtonUp(b), false);
        if (Input::wheel() != 0) {
            auto event = std::make_shared<PointerEvent>();
            event->pointerId = MouseId;
            event->position = Input::pointerPosition();
            event->scrollDelta = {0, Input::wheel()};
            PointerPass pass{*s, *event};
            pass.Look();
            Execute(HandlerOf(event->current.object, PointerHook::Scroll), *event, PointerHook::Scroll);
        }
    }

    static bool Of(Input::Side side, int finger) { return std::ranges::count(Input::touches(side), finger, &Touch::fingerId) > 0; }

    // Pointers that were lifted in the last frame or have vanished, and objects that are gone: a reference keeps their memory.
    static void Forget(EventSystem& s) {
        auto vanished = [](int id) { return id >= 0 && !Of(Input::Side::App, id) && !Of(Input::Side::Guest, id); };
        std::erase_if(s.pointers_, [&](auto& p) { return !p.second->down || vanished(p.first); });
        std::erase_if(s.presses_, [](auto& p) { return !p.second.object; });
        if (!s.selected_) s.selected_ = nullptr;
    }

    static void Serve(EventSystem& s, int id, PointerButton button, Vector2 position, bool begins, bool ends, bool canceled) {
        if (EventSystem::current().object() != &s) return;  // a handler has switched it off, or brought another
        auto& slot = s.pointers_[id];
        if (begins || !slot) {
            if (!begins) return void(s.pointers_.erase(id));  // it came down before this system was there
            slot = std::make_shared<PointerEvent>();
            slot->pointerId = id;
            slot->button = button;
            slot->position = slot->pressPosition = position;
        }
        auto keep = slot;
        PointerPass pass{s, *keep};
        keep->delta = {position.x - keep->position.x, position.y - keep->position.y};
        keep->position = position;
        keep->ofUI = keep->ofUI && keep->pressed && keep->pressed.object->active();
        pass.Look();
        pass.Enter(keep->current.object);  // also what comes under a finger that rests
        if (begins) pass.Press();
        else if (pass.ComesLate()) pass.PressLate();
        if (keep->delta.x != 0 || keep->delta.y != 0) pass.Move();
        if (ends) pass.Release(canceled);
    }

    // A joystick that appears under a finger which has pressed nothing is pressed by it, but not one that the finger comes to. Nor is a
    // button: nobody meant to tap it.
    bool ComesLate() const {
        const bool pressed = e.pointerPress.object() || e.pointerDrag.object();  // also what has destroyed itself since
        if (!e.down || pressed || !e.current || HandlerOf(e.current.object, PointerHook::Click)) return false;
        const auto stick = HandlerOf(e.current.object, PointerHook::Drag);
        if (!stick) return false;
        PointerEvent began = e;
        began.position = e.pressPosition;
        PointerPass{system, began}.Look();
        return HandlerOf(began.current.object, PointerHook::Drag) == stick;
    }

    // What lies under the pointer now. A finger of the app's meets nothing of its guest's, and the other way round.
    void Look() {
        static List<RaycastResult> hits;
        system.RaycastAll(e, hits);
        if (Guest::present() && (Guest::held() || e.pointerId >= 0))
            std::erase_if(hits, [guests = Of(Input::Side::Guest, e.pointerId)](auto& h) { return h.object->mark().guests() != guests; });
        e.current = hits.empty() ? RaycastResult() : hits[0];
        hits.clear();
    }

    // The element under the pointer and all above it count as entered, until the pointer leaves them.
    void Enter(Ref<SceneObject> object) {
        if (object.object() == e.pointerEnter.object()) return;
        e.pointerEnter = object;
        List<Ref<SceneObject>> to;
        for (Ref<Transform> t = object ? object->transform : Ref<Transform>(); t; t = t->parent()) to.push_back(t->object);
        const auto from = std::exchange(e.entered, to);
        for (auto& o : from)
            if (!to.Contains(o)) Execute(o, e, PointerHook::Exit);
        for (auto& o : to)
            if (!from.Contains(o)) Execute(o, e, PointerHook::Enter);
    }

    void Press() {
        e.down = e.eligibleForClick = true;
        e.pressed = e.current;
        e.ofUI = bool(e.current);
        auto under = e.rawPointerPress = e.current.object;
        if (system.selected_ && Above(under, {PointerHook::Select}) != system.selected_) system.SetSelected({});
        e.pointerClick = HandlerOf(under, PointerHook::Click);
        e.pointerPress = HandlerOf(under, PointerHook::Down);
        if (!e.pointerPress) e.pointerPress = Above(under, {PointerHook::Up});
        if (!e.pointerPress) e.pointerPress = e.pointerClick;
        e.pointerDrag = Above(under, {PointerHook::Drag, PointerHook::BeginDrag, PointerHook::EndDrag});

        auto& last = system.presses_[e.pointerId];
        const double now = Time::unscaledTime();
        bool again = e.pointerPress && last.object == e.pointerPress && now - last.time < DoubleClickTime;
        last = {e.pointerPress, now, again ? last.count + 1 : 1};
        e.clickCount = last.count;
        e.clickTime = now;

        Execute(e.pointerPress, e, PointerHook::Down);
        Execute(e.pointerDrag, e, PointerHook::InitializePotentialDrag);
    }

    // Pressed is where the finger came down, and the way that it has gone since is dragged at once.
    void PressLate() {
        const Vector2 position = std::exchange(e.position, e.pressPosition);
        Press();
        e.delta = position - e.position;
        e.position = position;
    }

    void Move() {
        if (!e.pointerDrag) return;
        if (!e.dragging) {
            if (!e.dragsAtOnce && Vector2::Distance(e.position, e.pressPosition) < float(system.dragThreshold)) return;
            e.dragging = true;
            if (e.pointerDrag != e.pointerPress) e.eligibleForClick = false;  // a list was dragged, not its item tapped
            Execute(e.pointerDrag, e, PointerHook::BeginDrag);
        }
        Execute(e.pointerDrag, e, PointerHook::Drag);
    }

    // The order is relied upon: the release, the click, the drop on what lies below, the end of the drag.
    void Release(bool canceled) {
        e.down = false;
        Execute(e.pointerPress, e, PointerHook::Up);
        if (!canceled) {
            if (e.eligibleForClick && e.pointerClick && HandlerOf(e.current.object, PointerHook::Click) == e.pointerClick)
                Execute(e.pointerClick, e, PointerHook::Click);
            if (e.dragging) Execute(HandlerOf(e.current.object, PointerHook::Drop), e, PointerHook::Drop);
        }
        e.eligibleForClick = false;
        if (e.dragging) Execute(e.pointerDrag, e, PointerHook::EndDrag);
        e.dragging = false;
        e.pointerDrag = {};
        Enter({});  // a lifted finger is nowhere
    }
};

static const AtStage pass(Stage::Pointer, PointerPass::Run);

}
