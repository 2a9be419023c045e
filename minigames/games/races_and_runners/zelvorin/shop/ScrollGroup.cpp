#include "minigames/games/races_and_runners/zelvorin/shop/ScrollGroup.h"
#include "engine/math/usable.h"

DESCRIBE(ZelvorinEnter::ScrollGroup, engine::Component) {
    FIELDS(smoothing, sensitivity)
    STATE(curHorizontalNormalizedPosition, rect, posList, curPageId, targetHorizontal)
    METHODS(ResetPos, PageTo, SetPageId)
}

namespace ZelvorinEnter {

void ScrollGroup::ResetPos(int count) {
    posList.clear();
    for (int i = 0; i + 1 < Bounded(count); ++i) posList.Add(float(i) / float(count - 1));
    posList.Add(1);
}

void ScrollGroup::OnEnable() {
    curPageId = 0;
    rect->horizontalNormalizedPosition(0);
}

void ScrollGroup::Update() {
    if (!isDrag && !isStopMove) {
        startTime += Time::frameTime();
        const float way = startTime * smoothing;
        rect->horizontalNormalizedPosition(Lerp(rect->horizontalNormalizedPosition(), targetHorizontal, way));
        isStopMove = way > 1;
    }
    curHorizontalNormalizedPosition = rect->horizontalNormalizedPosition();
}

void ScrollGroup::OnBeginDrag(PointerEvent&) {
    isDrag = true;
    startDragHorizontal = rect->horizontalNormalizedPosition();
}

void ScrollGroup::OnEndDrag(PointerEvent&) {
    const float now = rect->horizontalNormalizedPosition(), aim = Clamp01(now + (now - startDragHorizontal) * sensitivity);
    isDrag = false;
    if (posList.empty()) return;
    const int page = int(std::ranges::min_element(posList, {}, [&](float p) { return std::fabs(p - aim); }) - posList.begin());
    SetPageId(page);
    GlideTo(page);
}

void ScrollGroup::GlideTo(int pageId) {
    targetHorizontal = posList[pageId];
    isDrag = isStopMove = false;
    startTime = 0;
}

void ScrollGroup::PageTo(int pageId) {
    if (pageId >= posList.count()) return LogError(Format("页码超出 {}", posList.count()));
    if (pageId < 0) return;
    curPageId = pageId;
    GlideTo(pageId);
}

void ScrollGroup::SetPageId(int pageId) {
    if (pageId == curPageId) return;
    curPageId = pageId;
    ActionMgr::Instance().OnGunPageChangeAction(pageId);
    ActionMgr::Instance().OnSkinPageChangeAction(pageId);
}

void PageDots::Make(int count, Ref<SceneObject> prefab, Ref<Transform> parent) {
    for (int i = 0; i < count; ++i) {
        auto dot = Instantiate(prefab, parent);
        dot->SetActive(true);
        images.Add(dot->GetComponent<Image>());
    }
}
void PageDots::Choose(int page, const List<Color>& colors) {
    for (int i = 0; i < images.count(); ++i) images[i]->color(colors[i == page ? 1 : 0]);
}

}
