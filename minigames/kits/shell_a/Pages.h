#pragma once
#include "engine/ui/controls/controls.h"

namespace shella {
using namespace engine;

// A view of pages: after a drag it glides to the nearest one.
class Pages : public Component {
public:
    float smooting = 5, normalSpeed = 5, highSpeed = 100;  // how fast it glides: now, as a rule, and in a jump
    int pageCount = 1;                                     // items on each
    Ref<SceneObject> listItem;
    float sensitivity = 0.03f;  // how far a drag is pushed on
    Ref<ScrollRect> sRect;
    int pageIndex = 0;             // the last one
    List<float> listPageValue{0};  // where they lie, from 0 to 1
    float m_targetPos = 0;
    int nowindex = 0;

    void ListPageValueInit();
    void BtnLeftGo() { Step(-1); }
    void BtnRightGo() { Step(1); }
    void Go(int page);
    void ToTarPage(float tarIndex) { StartRoutine(Jump(tarIndex)); }
    void OnBeginDrag(PointerEvent& event) override;
    void OnEndDrag(PointerEvent& event) override;
    void Update() override;

protected:
    virtual void Arrived(bool /*dragged*/) {}
    virtual float push() const { return sensitivity; }

private:
    void Step(int by);
    Routine Jump(float to);
    bool isDrag = false;
    float beginDragPos = 0;
};

}
