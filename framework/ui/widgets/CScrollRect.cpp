#include "framework/ui/widgets/CScrollRect.h"

using namespace engine;

DESCRIBE(Dravo::UI::CScrollRect, ScrollRect) {
    FIELDS(m_itemWidth, onEndDrag, onDrag, onBeginDrag)
    ALIAS(ItemWidth, m_itemWidth)
    STATE(m_nBeginXPos)
    OVERLOAD(SetContentAnchoredPosition, void(float))
}
DESCRIBE(Dravo::UI::VHScrollRect, ScrollRect) {
    FIELDS(parentScroll, isVertical)
    STATE(isSelf)
}

namespace Dravo::UI {

void CScrollRect::SetContentAnchoredPosition(float xOffset) {
    REPLACEABLE(SetContentAnchoredPosition, xOffset);
    if (content) ScrollRect::SetContentAnchoredPosition(Vector2(xOffset, content->anchoredPosition().y));
}
void CScrollRect::OnBeginDrag(PointerEvent& eventData) {
    REPLACEABLE(OnBeginDrag, eventData);
    ScrollRect::OnBeginDrag(eventData);
    if (!Follows(eventData)) return;
    if (content) m_nBeginXPos = content->anchoredPosition().x;
    onBeginDrag.Try();
}
void CScrollRect::OnDrag(PointerEvent& eventData) {
    REPLACEABLE(OnDrag, eventData);
    ScrollRect::OnDrag(eventData);
    if (Follows(eventData)) onDrag.Try();
}
void CScrollRect::OnEndDrag(PointerEvent& eventData) {
    REPLACEABLE(OnEndDrag, eventData);
    const bool held = dragging();  // else it was switched off meanwhile, and has settled
    ScrollRect::OnEndDrag(eventData);
    if (held && Follows(eventData)) Settle();
}
void CScrollRect::OnDisable() {  // it won't hear of the release
    const bool held = dragging();
    ScrollRect::OnDisable();
    if (held && !dying()) Settle();
}
void CScrollRect::LateUpdate() {
    const bool held = dragging();
    ScrollRect::LateUpdate();
    if (held && !dragging()) Settle();  // the finger vanished with its event system
}
void CScrollRect::Settle() {
    if (!content) return;
    float x = content->anchoredPosition().x, w = float(m_itemWidth), moved = x - m_nBeginXPos, target = 0;
    if (w == 0) target = x;
    else if (moved > 0) target = x - std::fmod(x, w);
    else if (moved < 0) target = x - (w - std::fmod(std::fabs(x), w));
    onEndDrag.Try(moved, x, target);
}
void CScrollRect::OnScroll(PointerEvent& eventData) {
    REPLACEABLE(OnScroll, eventData);
    ScrollRect::OnScroll(eventData);
}

void VHScrollRect::OnInitializePotentialDrag(PointerEvent& eventData) {  // stops both
    ScrollRect::OnInitializePotentialDrag(eventData);
    if (parentScroll) parentScroll->OnInitializePotentialDrag(eventData);
}
void VHScrollRect::OnBeginDrag(PointerEvent& eventData) {
    REPLACEABLE(OnBeginDrag, eventData);
    if (HeldByAnother(eventData) || (parentScroll && parentScroll->HeldByAnother(eventData))) return;
    const Vector2 d = eventData.delta;
    isSelf = isVertical ? std::fabs(d.x) < std::fabs(d.y) : std::fabs(d.x) > std::fabs(d.y);
    handedOn_.reset();
    if (isSelf) return ScrollRect::OnBeginDrag(eventData);
    handedOn_ = eventData.weak_from_this();
    if (parentScroll) parentScroll->OnBeginDrag(eventData);
}
void VHScrollRect::OnDrag(PointerEvent& eventData) {
    REPLACEABLE(OnDrag, eventData);
    if (isSelf) ScrollRect::OnDrag(eventData);
    else if (parentScroll) parentScroll->OnDrag(eventData);
}
void VHScrollRect::OnEndDrag(PointerEvent& eventData) {
    REPLACEABLE(OnEndDrag, eventData);
    handedOn_.reset();
    if (isSelf) ScrollRect::OnEndDrag(eventData);
    else if (parentScroll) parentScroll->OnEndDrag(eventData);
}
void VHScrollRect::OnDisable() {  // the outer view hears of the finger only through this one
    ScrollRect::OnDisable();
    const auto event = std::exchange(handedOn_, {}).lock();
    if (event && parentScroll) parentScroll->OnEndDrag(*event);
}

}
