#pragma once
#include "minigames/games/component_games/vosarnovel/GridPointView.h"

namespace DezoroRevo::VoSarnovel {
inline namespace UI {

// Shows on the grid how far the next piece may reach, as the grid's material tells.
class GridReach : public Component {
public:
    Ref<Material> gridMat;
    Ref<Image> ring;
    void LateUpdate() override;
};

// On the grid behind the construction: turns the player's gestures into pieces, and moves the camera.
class BarCreatorUIMgr : public TrelmMonoSingleton {
public:
    using Pointer = std::shared_ptr<PointerEvent>;
    Vector2 cursorPos;  // in pixels, above the finger
    List<Ref<Supports>> supportToClick;
    int clickCount = 0;
    float clickTimer = 0;  // for the second tap
    Ref<Camera> mainCam;
    bool isAutoConnect = true;
    ReferObject curPrefab;  // the kind that is built
    Ref<Transform> barParent;
    Ref<Image> bgImg, bgImg2;
    Ref<Material> gridMat;
    bool isCreating = false, isMoving = false, isDraging = false;
    Ref<GridPoint> curEndPoint;  // the piece's loose end, or the point that is moved
    Vector2 startPosition;
    float maxLength = 0;
    bool canConnectNearBy = false;
    List<Ref<GridPointView>> gridPointViews;
    List<Ref<SupportPreviewView>> supportPreviewViews;
    List<Ref<CanMovePreviewView>> canMovePreviewViews;
    Pointer evtdt;
    Vector2 startMoveGridPos;
    Ref<PressProgressView> pv;
    Vector3 curPos;

    void OnPointerDownGridPointView(Ref<GridPointView> view, Pointer event);
    void OnPointerUpGridPointView(Ref<GridPointView> view, Pointer event);
    void StartCreate(Ref<GridPointView> view, Pointer event, float extra);
    void EndCreate(Ref<GridPointView> view, Pointer event, bool forceEnd, bool changePos);
    void StartMove(Ref<GridPointView> view, Pointer event, float extra);
    void EndMove(Ref<GridPointView> view, Pointer event, bool forceEnd);
    void UpdatePv(float timer, Vector2 pos);
    void OnDoubleClickDestroySupport(Ref<Supports> s);

    void CreateBar(ReferObject kind, Ref<GridPoint> pointA, Ref<GridPoint> pointB);
    Ref<GridPointView> GetView(Ref<GridPoint> point) const;
    void OpenViews();
    void CloseViews();
    void EndGestures();  // before the construction is built anew; a piece that is being drawn isn't laid
    void SetGridOnOff(bool isOn);
    Vector2 GetPosByCursorPos(Vector3 cursorPos);

    bool CheckRaycastEnviroment(Vector2 pos) const;
    bool CheckRaycastTwoPoint(Vector2 pos1, Vector2 pos2) const;
    bool CheckSameDirection(Vector2 posFrom, Vector2 posEnd) const;
    bool CheckCanMove(Vector2 endPos, bool checkReconnection, Vector2& clampedPositionGrid) const;
    Vector2 CreatingClamp(bool endCreate, Vector2& clampedPositionGrid, List<Ref<GridPoint>>& pointList, bool changePos);

    // Two fingers pinch if they come down at once. Else one may hold the phone, and each goes its own way.
    static constexpr float Together = 0.25f;
    bool PinchesWith(const PointerEvent& another) const {
        const auto finger = boardFinger_.lock();
        return finger && finger->down && another.clickTime - finger->clickTime < Together;
    }

    void Awake() override;
    void Update() override;
    void OnPointerDown(PointerEvent& event) override;
    void OnPointerClick(PointerEvent& event) override;
    void OnBeginDrag(PointerEvent&) override { isDraging = true; }
    void OnDrag(PointerEvent& event) override;
    void OnEndDrag(PointerEvent&) override { isDraging = false; }

private:
    Vector2 Clamp(Vector2 to) const;
    Ref<Supports> kind() const { return (isCreating ? drawnKind_ : curPrefab)->GetRefer<Supports>(copy()); }
    void ReturnPreviews();
    void ClosePv();
    void Preview(Ref<GridPoint> from, Ref<GridPoint> to, bool canAdd, bool isAutoOn);
    void ShowCreation();
    void ShowMove();
    void MarkNodes();  // those that the moved point could go to
    bool SplitOverlaps();
    void ScaleCamera();
    template<class T> Ref<T> Pooled(const char* pool);

    ReferObject drawnKind_;                    // that of the drag: another finger may choose the next one meanwhile
    std::weak_ptr<PointerEvent> boardFinger_;  // the last one that came down beside the points
    float pointPressed_ = 0, pressed_ = 0;     // when one came down on a point, and anywhere
    bool pinches_ = false;
    float initialDistance = 0, initialScale = 0;  // of a pinch
    Vector2 initPos;
};

}
}
