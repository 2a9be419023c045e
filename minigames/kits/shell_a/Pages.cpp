#include "minigames/kits/shell_a/Pages.h"

DESCRIBE(shella::Pages, engine::Component) {
    FIELDS(smooting, normalSpeed, highSpeed, pageCount, listItem, sensitivity)
    STATE(sRect, pageIndex, listPageValue, m_targetPos, nowindex)
    METHODS(ListPageValueInit, BtnLeftGo, BtnRightGo, ToTarPage)
}

namespace shella {

void Pages::ListPageValueInit() {
    sRect = GetComponent<ScrollRect>();
    pageIndex = listItem->transform->childCount() / std::max(pageCount, 1) - 1;
    listPageValue = {0};
    for (int page = 1; page <= pageIndex; ++page) listPageValue.Add(float(page) / float(pageIndex));
    smooting = normalSpeed;
}

void Pages::Go(int page) {
    nowindex = Clamp(page, 0, listPageValue.count() - 1);
    m_targetPos = listPageValue[nowindex];
}
Routine Pages::Jump(float to) {
    m_targetPos = to;
    smooting = highSpeed;
    co_await NextFrame();
    smooting = normalSpeed;
}
void Pages::Step(int by) {
    Go(nowindex + by);
    Arrived(false);
}

void Pages::Update() {
    if (isDrag || !sRect) return;
    const float now = sRect->horizontalNormalizedPosition();
    if (std::abs(now - m_targetPos) > 1e-4f) sRect->horizontalNormalizedPosition(Lerp(now, m_targetPos, Time::frameTime() * smooting));
}

void Pages::OnBeginDrag(PointerEvent&) {
    if (!sRect) return;
    isDrag = true;
    beginDragPos = sRect->horizontalNormalizedPosition();
}
void Pages::OnEndDrag(PointerEvent&) {
    if (!std::exchange(isDrag, false)) return;
    const float now = sRect->horizontalNormalizedPosition(), end = now > beginDragPos ? now + push() : now - push();
    int nearest = 0;
    for (int page = 1; page < listPageValue.count(); ++page)
        if (std::abs(listPageValue[page] - end) < std::abs(listPageValue[nearest] - end)) nearest = page;
    Go(nearest);
    Arrived(true);
}

}
