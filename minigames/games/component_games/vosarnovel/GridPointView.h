#pragma once
#include "engine/ui/graphic.h"
#include "engine/ui/pointer.h"
#include "minigames/games/component_games/vosarnovel/SupportsMgr.h"
#include "minigames/kits/component/Fsm.h"

// What shows on the screen where pieces are laid, and where a finger takes hold.
namespace DezoroRevo::VoSarnovel {
inline namespace UI {

// A point's mark on the screen: tells a drag, which lays a piece, from a long press, which picks the point up.
class GridPointView : public TrelmMono {
public:
    using Pointer = std::shared_ptr<PointerEvent>;
    Ref<Image> pointImg, rotateImg;  // the second shows on an anchor that nothing is tied to
    Ref<GridPoint> gridPoint;
    float timer = 0, pressingTimer = 0;
    Pointer eventData;  // of the press that goes on

    std::string curState() const { return fsm ? fsm->State() : ""; }
    void Fire(const std::string& trigger);
    void Bind(Ref<GridPoint> gridPoint);
    void SetRoate(bool isRotate);

    void Awake() override;
    void Update() override;
    void LateUpdate() override;
    void OnPointerDown(PointerEvent& event) override;
    void OnPointerUp(PointerEvent& event) override;
    void OnPointerClick(PointerEvent& event) override;
    void OnBeginDrag(PointerEvent&) override { Fire("tDragBegin"); }
    void OnDrag(PointerEvent&) override {}

private:
    void OnTran(const TextFsm::Transition& t);
    void ShowPress(float time) const;
    std::shared_ptr<TextFsm> fsm;
};

// A piece that would be laid now.
class SupportPreviewView : public TrelmMono {
public:
    Ref<GridPoint> fromPoint, toPoint;
    Ref<Image> img, img2, curImg;  // plain, and one that ties itself
    float canvasScaler = 1;

    void Bind(Ref<GridPoint> from, Ref<GridPoint> to, bool canAdd, bool isAutoOn, Color c);
    void LateUpdate() override;
};

// A node to which a point could be moved.
class CanMovePreviewView : public TrelmMono {
public:
    Ref<Image> img;
    void SetColor(Color color) { img->color(color); }
};

// Shows how long a point has been held.
class PressProgressView : public TrelmMono {
public:
    Ref<Image> ProgressImage;
    void SetProgress(float progress) { ProgressImage->fillAmount(progress); }
};

}
}
