#pragma once
#include "engine/ui/controls/controls.h"
#include "minigames/games/races_and_runners/zelvorin/base/UIMgr.h"

namespace ZelvorinEnter {

// Lets a ScrollRect come to rest on one of its pages.
class ScrollGroup : public Component {
public:
    float smoothing = 4;       // a quarter of a second to the page
    float sensitivity = 0.3f;  // a swipe counts as so much longer
    float curHorizontalNormalizedPosition = 0;
    Ref<ScrollRect> rect;
    List<float> posList;  // of the pages, 0 to 1
    int curPageId = 0;
    float targetHorizontal = 0;

    void ResetPos(int count);
    void PageTo(int pageId);
    void SetPageId(int pageId);  // tells the screens of a change

    void Awake() override { rect = GetComponent<ScrollRect>(); }
    void OnEnable() override;
    void Update() override;
    void OnBeginDrag(PointerEvent&) override;
    void OnEndDrag(PointerEvent&) override;

private:
    void GlideTo(int pageId);

    float startTime = 0, startDragHorizontal = 0;
    bool isDrag = false, isStopMove = true;
};

// The points below a pager: one for each page, the present one in the second colour.
class PageDots {
public:
    void Make(int count, Ref<SceneObject> prefab, Ref<Transform> parent);
    void Choose(int page, const List<Color>& colors);

    List<Ref<Image>> images;
};

}
