#include "framework/ui/input/Draggable.h"

#include "engine/draw/camera.h"
#include "engine/draw/screen.h"

using namespace engine;

DESCRIBE(Dravo::UI::Draggable, Component) {
    STATICS(curDraggable)
    FIELDS(onAccept, onBeginDrag, onEndDrag, getDragEnable, getUserData)
    STATE(parentToReturnTo, siblingIndex, m_bDragEnable, m_CanvasGroup)
    METHODS(IsDragEnable, CancelDragging, AfterBeginDrag, AfterDrag, AfterEndDrag, AfterDrop)
    METHODS(OnBeginDrag, OnDrag, OnEndDrag, OnDrop)
}
DESCRIBE(Dravo::UI::DraggableImage, Dravo::UI::Draggable) { STATE(m_goReplace) }
DESCRIBE(Dravo::UI::DropZone, Component) {
    FIELDS(onAccept)
    METHODS(OnDrop, OnPointerEnter, OnPointerExit)
}
DESCRIBE(Dravo::UI::Drag, Component) {
    FIELDS(onBeginDrag, onDrag, onEndDrag, onDrop)
    METHODS(OnBeginDrag, OnDrag, OnEndDrag, OnDrop)
}
DESCRIBE(Dravo::UI::DragInforTransmit, Component) {
    FIELDS(m_OnBeginDrag, m_OnDrag, m_OnEndDrag)
    ALIAS(onBeginDrag, m_OnBeginDrag)
    ALIAS(onDrag, m_OnDrag)
    ALIAS(onEndDrag, m_OnEndDrag)
    METHODS(OnBeginDrag, OnDrag, OnEndDrag, OnPointerDown, OnPointerUp)
}
DESCRIBE(Dravo::UI::DragOnScreen, Component) {
    FIELDS(m_OnDrag, m_OnBeginDrag, m_OnEndDrag, hideParentImage, radius, sensitive)
    STATE(parentToReturnTo, parentImage, m_PointerID, originalPos, rectTransform)
    ALIAS(onDrag, m_OnDrag)
    ALIAS(onBeginDrag, m_OnBeginDrag)
    ALIAS(onEndDrag, m_OnEndDrag)
    METHODS(OnBeginDrag, OnDrag, OnEndDrag, OnPointerUp, OnPointerExit)
}
DESCRIBE(DragUIController, Component) {
    FIELDS(targetObject)
    STATE(Local_Pointer_Position, Panel_Local_Position, parentRectTransform, targetRectTransform, isEnter)
    METHODS(OnPointerDown, OnDrag, OnPointerUp)
}

namespace Dravo::UI {

// ---- items ---------------------------------------------------------------------------------------------------------------------

Ref<Draggable> Draggable::curDraggable;

// Into a slot: at its middle, with the size it has.
static void PutInto(const Ref<Transform>& item, const Ref<Transform>& parent, int index) {
    Vector3 scale = item->localScale();
    item->SetParent(parent);
    item->siblingIndex(index);
    item->localPosition({});
    item->localScale(scale);
}

static void Grow(const Ref<Transform>& item, Vector2 by) {
    if (auto rect = As<RectTransform>(item)) rect->sizeDelta(rect->sizeDelta() + by);
}

void Draggable::CopiedFrom(const Component& original) {
    if (curDraggable.object() != &original) return;
    Grow(transform, -static_cast<const Draggable&>(original).grown_);
    m_CanvasGroup = GetComponent<CanvasGroup>();
    BlockRaycasts(true);  // the original is in the air, the copy isn't
}
void Draggable::Awake() {
    REPLACEABLE(Awake);
    m_CanvasGroup = GetComponent<CanvasGroup>();
}
bool Draggable::IsDragEnable() {
    REPLACEABLE(IsDragEnable);
    return m_bDragEnable;
}
void Draggable::BlockRaycasts(bool on) {
    if (m_CanvasGroup) m_CanvasGroup->blocksRaycasts = on;
    else if (auto graphic = GetComponent<Graphic>()) graphic->raycastTarget = on;
}

void Draggable::OnBeginDrag(PointerEvent& eventData) {
    REPLACEABLE(OnBeginDrag, eventData);
    if (curDraggable == this) return;  // a second finger must not take the first one's end away
    m_bDragEnable = (!getDragEnable || getDragEnable()) && !curDraggable;
    if (!m_bDragEnable) return;
    onBeginDrag.Try();
    if (!activeAndEnabled()) return;  // the script has put it away: no end of the drag will come
    curDraggable = Ref(this);
    finger_ = eventData.pointerId;
    AfterBeginDrag(eventData);
}
void Draggable::OnDrag(PointerEvent& eventData) {
    REPLACEABLE(OnDrag, eventData);
    if (m_bDragEnable && IsCarriedBy(eventData)) AfterDrag(eventData);
}
void Draggable::OnEndDrag(PointerEvent& eventData) {
    REPLACEABLE(OnEndDrag, eventData);
    if (!m_bDragEnable || (finger_ ? finger_ != eventData.pointerId : curDraggable != this)) return;
    finger_.reset();
    Guarded("onEndDrag", [&] { onEndDrag.Try(); });  // an error must not leave the item in the air
    if (curDraggable == this) AfterEndDrag(eventData);
    else if (!destroyed()) _CancelDragging();  // back already, unless a script has only cleared `curDraggable`
}

// The item that this event carries, if its drag was allowed and the target wants it.
static Ref<Draggable> Accepted(const PointerEvent& eventData, const Draggable::OnAcceptEventHandler& onAccept) {
    auto item = eventData.pointerDrag ? eventData.pointerDrag->GetComponent<Draggable>() : Ref<Draggable>();
    if (!item || !item->IsDragEnable() || !item->IsCarriedBy(eventData) || !onAccept) return {};
    bool wanted = onAccept(item->getUserData ? item->getUserData() : Value());
    return wanted && item == Draggable::curDraggable ? item : Ref<Draggable>();  // the script may have cancelled the drag meanwhile
}
void Draggable::OnDrop(PointerEvent& eventData) {
    REPLACEABLE(OnDrop, eventData);
    if (auto dropped = Accepted(eventData, onAccept)) AfterDrop(dropped, eventData);
}

void Draggable::CancelDragging(Ref<Draggable> draggable) {
    REPLACEABLE_STATIC(CancelDragging, draggable);
    auto carried = curDraggable;
    if (!carried || (draggable && draggable != carried)) return;
    curDraggable = {};
    carried->_CancelDragging();
}
void Draggable::_CancelDragging() {
    REPLACEABLE(_CancelDragging);
    Grow(transform, -std::exchange(grown_, {}));
    if (parentToReturnTo) PutInto(transform, parentToReturnTo, siblingIndex);
    else if (parentToReturnTo.object()) Destroy(object);  // its home has gone, and it would stay above everything
    parentToReturnTo = {};
    BlockRaycasts(true);
}

// An item that is switched off while it is carried hears no end of the drag. It can't change its parent in the middle of that.
void Draggable::OnDisable() {
    REPLACEABLE(OnDisable);
    finger_.reset();
    if (curDraggable.object() != this) return;
    curDraggable = {};
    engine::StartRoutine(PutBackLater(Ref(this)));
}
Routine Draggable::PutBackLater(Ref<Draggable> item) {
    co_await EndOfFrame();
    if (item) item->_CancelDragging();
}
void Draggable::OnDestroy() {
    REPLACEABLE(OnDestroy);
    onAccept = {};
    onBeginDrag = {};
    onEndDrag = {};
    getDragEnable = {};
    getUserData = {};
}

// The item is lifted over everything else on its canvas, and what lies below it can be hit.
void Draggable::AfterBeginDrag(PointerEvent& eventData) {
    REPLACEABLE(AfterBeginDrag, eventData);
    parentToReturnTo = transform->parent();
    BlockRaycasts(false);
    siblingIndex = transform->siblingIndex();
    auto canvas = Canvas::Of(transform->parent());
    if (!canvas) return;
    Vector3 scale = transform->localScale();
    auto rect = As<RectTransform>(transform);
    const Vector2 size = rect ? rect->rect().size() : Vector2();
    transform->SetParent(canvas->transform);
    transform->SetLast();
    transform->localScale(scale);
    if (rect) Grow(rect, grown_ = size - rect->rect().size());
}
void Draggable::AfterDrag(PointerEvent& eventData) {
    REPLACEABLE(AfterDrag, eventData);
    auto canvas = Canvas::Of(transform->parent());
    if (!canvas) return;
    auto camera = canvas->eventCamera();
    if (!camera) return transform->position(eventData.position);
    Ray ray = camera->ScreenPointToRay(eventData.position);
    float far = 0;  // a perspective camera looks at the point where z is 0
    if (camera->orthographic || !Plane(Vector3::forward, {}).Raycast(ray, far)) far = 0;
    transform->position(Vector2(ray.GetPoint(far)));
}
void Draggable::AfterEndDrag(PointerEvent& eventData) {
    REPLACEABLE(AfterEndDrag, eventData);
    finger_.reset();
    _CancelDragging();
    curDraggable = {};
}
void Draggable::AfterDrop(Ref<Draggable> dropObj, PointerEvent& eventData) {
    REPLACEABLE(AfterDrop, dropObj, eventData);
    auto home = dropObj->parentToReturnTo;
    PutInto(dropObj->transform, transform->parent(), transform->siblingIndex());
    if (home) PutInto(transform, home, dropObj->siblingIndex);
    dropObj->parentToReturnTo = {};  // the end of the drag leaves it here
}

// ---- pictures of items ---------------------------------------------------------------------------------------------------------

void DraggableImage::AfterBeginDrag(PointerEvent& eventData) {
    REPLACEABLE(AfterBeginDrag, eventData);
    parentToReturnTo = transform->parent();  // for who changes places with it: it stays there itself
    siblingIndex = transform->siblingIndex();
    auto canvas = Canvas::Of(transform->parent());
    if (m_goReplace || !canvas) return;
    m_goReplace = CreateObject(name() + "_drag_replace");
    auto picture = m_goReplace->AddComponent<Image>();
    if (auto own = GetComponent<Image>()) {
        picture->sprite(own->sprite());
        picture->preserveAspect(true);
    }
    m_goReplace->transform->SetParent(canvas->transform, false);
    m_goReplace->AddComponent<CanvasGroup>()->blocksRaycasts = false;
}
void DraggableImage::AfterDrag(PointerEvent& eventData) {
    REPLACEABLE(AfterDrag, eventData);
    if (m_goReplace) m_goReplace->transform->position(eventData.position);
}
void DraggableImage::AfterEndDrag(PointerEvent& eventData) {
    REPLACEABLE(AfterEndDrag, eventData);
    finger_.reset();
    _CancelDragging();
    object->SetActive(true);
    curDraggable = {};
}
void DraggableImage::AfterDrop(Ref<Draggable> dropObj, PointerEvent& eventData) { REPLACEABLE(AfterDrop, dropObj, eventData); }
void DraggableImage::OnDestroy() {
    REPLACEABLE(OnDestroy);
    Draggable::OnDestroy();
    Destroy(std::exchange(m_goReplace, {}));
}
void DraggableImage::_CancelDragging() {
    REPLACEABLE(_CancelDragging);
    parentToReturnTo = {};
    Destroy(std::exchange(m_goReplace, {}));
}

// ---- targets -------------------------------------------------------------------------------------------------------------------

void DropZone::OnDrop(PointerEvent& eventData) {
    REPLACEABLE(OnDrop, eventData);
    auto dropped = Accepted(eventData, onAccept);
    if (!dropped) return;
    dropped->parentToReturnTo = transform;  // where the end of the drag puts it
    dropped->siblingIndex = 0;
}
void DropZone::OnPointerEnter(PointerEvent& eventData) { REPLACEABLE(OnPointerEnter, eventData); }
void DropZone::OnPointerExit(PointerEvent& eventData) { REPLACEABLE(OnPointerExit, eventData); }
void DropZone::OnDestroy() {
    REPLACEABLE(OnDestroy);
    onAccept = {};
}

// ---- what tells of drags -------------------------------------------------------------------------------------------------------

void Drag::OnBeginDrag(PointerEvent& eventData) {
    REPLACEABLE(OnBeginDrag, eventData);
    onBeginDrag.Try(eventData.position);
}
void Drag::OnDrag(PointerEvent& eventData) {
    REPLACEABLE(OnDrag, eventData);
    onDrag.Try(eventData.position);
}
void Drag::OnEndDrag(PointerEvent& eventData) {
    REPLACEABLE(OnEndDrag, eventData);
    onEndDrag.Try(eventData.position);
}
void Drag::OnDrop(PointerEvent& eventData) {
    REPLACEABLE(OnDrop, eventData);
    onDrop.Try(eventData.position);
}

void DragInforTransmit::OnBeginDrag(PointerEvent& eventData) {
    REPLACEABLE(OnBeginDrag, eventData);
    m_OnBeginDrag.Invoke(eventData.Shared());
}
void DragInforTransmit::OnDrag(PointerEvent& eventData) {
    REPLACEABLE(OnDrag, eventData);
    m_OnDrag.Invoke(eventData.Shared());
}
void DragInforTransmit::OnEndDrag(PointerEvent& eventData) {
    REPLACEABLE(OnEndDrag, eventData);
    m_OnEndDrag.Invoke(eventData.Shared());
}
void DragInforTransmit::OnPointerDown(PointerEvent& eventData) {
    REPLACEABLE(OnPointerDown, eventData);
    m_OnDrag.Invoke(eventData.Shared());
}
void DragInforTransmit::OnPointerUp(PointerEvent& eventData) {
    REPLACEABLE(OnPointerUp, eventData);
    m_OnEndDrag.Invoke(eventData.Shared());
}

// ---- the knob ------------------------------------------------------------------------------------------------------------------

void DragOnScreen::Awake() {
    REPLACEABLE(Awake);
    parentToReturnTo = transform->parent();
    rectTransform = As<RectTransform>(transform);
    originalPos = transform->position();
    parentImage = parentToReturnTo ? parentToReturnTo->GetComponent<Image>() : Ref<Image>();
    if (parentImage && hideParentImage) parentImage->enabled(false);
    m_PointerID = -1;
}
void DragOnScreen::OnBeginDrag(PointerEvent& eventData) {
    REPLACEABLE(OnBeginDrag, eventData);
    if (m_PointerID != -1) return;  // another finger has it
    if (parentImage) parentImage->enabled(true);
    m_PointerID = eventData.pointerId;
    originalPos = transform->position();
    m_OnBeginDrag.Invoke();
}
void DragOnScreen::OnDrag(PointerEvent& eventData) {
    REPLACEABLE(OnDrag, eventData);
    if (!parentToReturnTo || eventData.pointerId != m_PointerID) return;
    float width = float(Screen::width);
    Vector2 v = (eventData.position - originalPos) / width;
    if (v.length() > radius) v = v / v.length() * radius;
    transform->localPosition(v * width);
    m_OnDrag.Invoke(eventData.delta * sensitive / width);
}
void DragOnScreen::OnEndDrag(PointerEvent& eventData) {
    REPLACEABLE(OnEndDrag, eventData);
    if (eventData.pointerId == m_PointerID) End();
}
void DragOnScreen::OnDisable() {
    REPLACEABLE(OnDisable);
    End();
}
void DragOnScreen::End() {
    ReturnOrignalPos();
    m_OnEndDrag.Invoke();
}
void DragOnScreen::ReturnOrignalPos() {
    REPLACEABLE(ReturnOrignalPos);
    transform->localPosition({});
    m_PointerID = -1;
    if (parentImage && hideParentImage) parentImage->enabled(false);
}
void DragOnScreen::OnPointerUp(PointerEvent& eventData) { REPLACEABLE(OnPointerUp, eventData); }
void DragOnScreen::OnPointerExit(PointerEvent& eventData) { REPLACEABLE(OnPointerExit, eventData); }

}

// ---- panels --------------------------------------------------------------------------------------------------------------------

void DragUIController::Start() {
    REPLACEABLE(Start);
    if (!targetObject) targetObject = As<RectTransform>(transform);
    targetRectTransform = targetObject;
    if (targetObject) parentRectTransform = As<RectTransform>(targetObject->parent());
}
void DragUIController::OnPointerDown(PointerEvent& data) {
    REPLACEABLE(OnPointerDown, data);
    if (!targetObject) return;
    if (data.current.object == object) {
        Panel_Local_Position = targetObject->localPosition();
        UiGeometry::ScreenToLocalPoint(parentRectTransform, data.position, data.pressCamera(), Local_Pointer_Position);
        isEnter = true;
        m_Finger = data.pointerId;
    }
    targetObject->SetLast();
}
void DragUIController::OnDrag(PointerEvent& data) {
    REPLACEABLE(OnDrag, data);
    Vector2 point;
    if (!isEnter || data.pointerId != m_Finger.value_or(data.pointerId)) return;
    if (!UiGeometry::ScreenToLocalPoint(parentRectTransform, data.position, data.pressCamera(), point)) return;
    targetObject->localPosition(Panel_Local_Position + Vector3(point - Local_Pointer_Position));
}
void DragUIController::OnPointerUp(PointerEvent& data) {
    REPLACEABLE(OnPointerUp, data);
    if (data.pointerId != m_Finger.value_or(data.pointerId)) return;
    isEnter = false;
    m_Finger.reset();
}
void DragUIController::OnDisable() {  // it won't hear of the release
    isEnter = false;
    m_Finger.reset();
}
