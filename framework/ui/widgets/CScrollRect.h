#pragma once
#include "engine/ui/controls/controls.h"

namespace Dravo::UI {
using namespace engine;

// A pager: at the end of a drag it tells how far it went and on which item's edge it should settle. Scripts do the settling.
class CScrollRect : public ScrollRect {
public:
    float m_nBeginXPos = 0;
    int m_itemWidth = 103;  // in the content's units
    using OnEndDragCall = Callback<void(float moved, float x, float target)>;
    using OnDragCall = Callback<void()>;
    using OnBeginDragCall = Callback<void()>;
    OnEndDragCall onEndDrag;
    OnDragCall onDrag;
    OnBeginDragCall onBeginDrag;

    using ScrollRect::SetContentAnchoredPosition;
    void SetContentAnchoredPosition(float xOffset);
    void OnBeginDrag(PointerEvent& eventData) override;
    void OnDrag(PointerEvent& eventData) override;
    void OnEndDrag(PointerEvent& eventData) override;
    void OnScroll(PointerEvent& eventData) override;
    void OnDisable() override;
    void LateUpdate() override;

private:
    void Settle();  // tells where to
};

// Lies inside a view that scrolls the other way. The finger's first movement decides whose the drag is.
class VHScrollRect : public ScrollRect {
public:
    Ref<ScrollRect> parentScroll;
    bool isVertical = false;  // this one
    bool isSelf = false;      // the present drag

    void OnInitializePotentialDrag(PointerEvent& eventData) override;
    void OnBeginDrag(PointerEvent& eventData) override;
    void OnDrag(PointerEvent& eventData) override;
    void OnEndDrag(PointerEvent& eventData) override;
    void OnDisable() override;

private:
    std::weak_ptr<PointerEvent> handedOn_;  // the drag that the outer view has
};

}
