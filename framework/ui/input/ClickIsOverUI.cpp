#include "framework/ui/input/ClickIsOverUI.h"

using namespace engine;

DESCRIBE(Dravo::UI::ClickIsOverUI, Object) {
    VIEWS(Instance)
    STATE(results)
    OVERLOAD(IsPointerOverUIObject, bool(int))
    OVERLOAD(IsPointerOverUIObject, bool(Vector2))
    OVERLOAD(IsPointerOverUIObject, bool(Ref<Canvas>, Vector2))
    METHODS(IsOverUI, IsOverUICanvas)
}
DESCRIBE(Dravo::UI::ClickedOnUI, Graphic) {
    FIELDS(onMouseClick)
    METHODS(IsRaycastLocationValid, OnPointerClick)
}
DESCRIBE(Dravo::UI::ClickedOnScreen, Component) { FIELDS(onClick) }
DESCRIBE(Dravo::UI::AnyTouch, Component) {}
DESCRIBE(Dravo::UI::UIEventPass, Component) {
    STATE(hasPassedEvent)
    METHODS(PassEvent, OnPointerClick)
}
DESCRIBE(Dravo::UI::InputHandler, Component) { FIELDS(onHandler) }
DESCRIBE(Dravo::UI::EventTriggerListener, Component) {
    FIELDS(onClick, onDown, onEnter, onExit, onUp, onSelect, onUpdateSelect)
    METHODS(Get, OnPointerClick, OnPointerDown, OnPointerEnter, OnPointerExit, OnPointerUp, OnSelect, OnUpdateSelected)
}

namespace Dravo::UI {

// ---- questions -----------------------------------------------------------------------------------------------------------------

Ref<ClickIsOverUI> ClickIsOverUI::Instance() {
    static Ref<ClickIsOverUI> instance;
    if (!instance) instance = New<ClickIsOverUI>();
    return instance;
}
bool ClickIsOverUI::IsPointerOverUIObject(int fingerID) {
    REPLACEABLE(IsPointerOverUIObject, fingerID);
    return IsPointerOverUI(fingerID);
}
bool ClickIsOverUI::IsPointerOverUIObject(Vector2 screenPosition) {
    REPLACEABLE(IsPointerOverUIObject, screenPosition);
    results.clear();
    PointerEvent event;
    event.position = screenPosition;
    if (auto system = EventSystem::current()) system->RaycastAll(event, results);
    return !results.empty();
}
bool ClickIsOverUI::IsPointerOverUIObject(Ref<Canvas> canvas, Vector2 screenPosition) {
    REPLACEABLE(IsPointerOverUIObject, canvas, screenPosition);
    results.clear();
    PointerEvent event;
    event.position = screenPosition;
    if (auto raycaster = canvas ? canvas->GetComponent<Raycaster>() : Ref<Raycaster>()) raycaster->Raycast(event, results);
    return !results.empty();
}

template<class F> static bool Answer(F overUI) {
    if (!Input::touchCount() || Input::GetTouch(0).phase != TouchPhase::Began) return IsPointerOverUI();
    bool over = overUI(Input::GetTouch(0).position);
    LogOrdinaryError(over ? "Mobile True" : "Mobile False");
    return over;
}
bool ClickIsOverUI::IsOverUI() {
    REPLACEABLE_STATIC(IsOverUI);
    return Answer([](Vector2 at) { return Instance()->IsPointerOverUIObject(at); });
}
bool ClickIsOverUI::IsOverUICanvas(Ref<Canvas> canvas) {
    REPLACEABLE_STATIC(IsOverUICanvas, canvas);
    return Answer([&](Vector2 at) { return Instance()->IsPointerOverUIObject(canvas, at); });
}

// ---- catchers ------------------------------------------------------------------------------------------------------------------

void ClickedOnUI::OnPopulateMesh(VertexBuilder& vh) {
    REPLACEABLE(OnPopulateMesh, vh);
    vh.Clear();
}
bool ClickedOnUI::IsRaycastLocationValid(Vector2 screenPoint, Ref<Camera> eventCamera) {
    REPLACEABLE(IsRaycastLocationValid, screenPoint, eventCamera);
    Vector2 local;
    return UiGeometry::ScreenToLocalPoint(rectTransform(), screenPoint, eventCamera, local);
}
void ClickedOnUI::OnPointerClick(PointerEvent& eventData) {
    REPLACEABLE(OnPointerClick, eventData);
    Vector2 local;
    if (UiGeometry::ScreenToLocalPoint(rectTransform(), eventData.position, eventData.pressCamera(), local)) onMouseClick.Try(local);
}

void ClickedOnScreen::Update() {
    REPLACEABLE(Update);
    bool pressed = Input::ButtonDown(0) || (Input::touchCount() && Input::GetTouch(0).phase == TouchPhase::Began);
    if (pressed && !IsPointerOverUI()) onClick.Invoke(Input::pointerPosition());
}
void AnyTouch::Update() {
    REPLACEABLE(Update);
    if (Input::ButtonDown(0) || Input::touchCount()) object->SetActive(false);
}

// One pass at a time: two such layers over a button would click it twice.
void UIEventPass::PassEvent(PointerEvent& data, PointerHook function) {
    REPLACEABLE(PassEvent, data, function);
    static bool passing = false;
    auto system = EventSystem::current();
    if (passing || !system) return;
    struct Pass {
        Ref<UIEventPass> by;
        Pass(UIEventPass* p) : by(p) { passing = by->hasPassedEvent = true; }
        ~Pass() { passing = by.get()->hasPassedEvent = false; }
    } pass(this);
    List<RaycastResult> below;
    system->RaycastAll(data, below);
    for (auto& hit : below)
        if (hit.object != data.current.object && hit.object != object) Execute(hit.object, data, function);
}
void UIEventPass::OnPointerClick(PointerEvent& eventData) {
    REPLACEABLE(OnPointerClick, eventData);
    if (!hasPassedEvent) PassEvent(eventData, PointerHook::Click);
}

// ---- the listener --------------------------------------------------------------------------------------------------------------

Ref<EventTriggerListener> EventTriggerListener::Get(Ref<SceneObject> go) {
    REPLACEABLE_STATIC(Get, go);
    return go->NeedComponent<EventTriggerListener>();
}
void EventTriggerListener::OnPointerClick(PointerEvent& eventData) {
    REPLACEABLE(OnPointerClick, eventData);
    onClick(object);
}
void EventTriggerListener::OnPointerDown(PointerEvent& eventData) {
    REPLACEABLE(OnPointerDown, eventData);
    onDown(object);
}
void EventTriggerListener::OnPointerEnter(PointerEvent& eventData) {
    REPLACEABLE(OnPointerEnter, eventData);
    onEnter(object);
}
void EventTriggerListener::OnPointerExit(PointerEvent& eventData) {
    REPLACEABLE(OnPointerExit, eventData);
    onExit(object);
}
void EventTriggerListener::OnPointerUp(PointerEvent& eventData) {
    REPLACEABLE(OnPointerUp, eventData);
    onUp(object);
}
void EventTriggerListener::OnSelect() {
    REPLACEABLE(OnSelect);
    onSelect(object);
}
void EventTriggerListener::OnUpdateSelected() {
    REPLACEABLE(OnUpdateSelected);
    onUpdateSelect(object);
}

}
