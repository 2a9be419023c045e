#pragma once
#include "engine/animation/tween.h"
#include "engine/draw/shapes.h"
#include "engine/ui/controls/controls.h"
#include "minigames/games/block_and_path/wisperlo/GameMgr.h"

namespace Wisperlo {

class CellCtrl;

// An edge of the ring, between two corners. It has a twin among the saws.
class LineCtrl : public Component {
public:
    Ref<RectTransform> rect;

    void SetBothPoint(Ref<CellCtrl> cell1, Ref<CellCtrl> cell2);
    void UpdateLengthAndRot();

private:
    float height_ = 0;
    Ref<CellCtrl> m_cellCtrl1, m_cellCtrl2;
    Ref<SceneObject> m_sceneLine;
};

// Tells the grid when a finger takes its corner.
class CellButton : public Button {
public:
    void OnPointerDown(PointerEvent& event) override;
};

// A corner of the ring, to be dragged. It has a twin among the saws.
class CellCtrl : public Component {
public:
    Ref<Image> cellImg;
    float alpha = 0.5f, bigVal = 1.25f;  // while it is held
    List<Ref<LineCtrl>> lineCtrlList;    // its two edges
    int posIndex = 0;                    // its place on the grid

    void Start() override;
    void OnDestroy() override { m_twList.Kill(); }
    void SetSelectStatus();
    void SetCommonStatus();
    void AddLineCtrl(Ref<LineCtrl> edge);
    void OnMoveCallback();  // edges and twin follow
    void ResetPos();        // back to where it was accepted last
    void RecordPos() { m_recordPos = transform->localPosition(); }
    void SetCellButtonStatus(bool enabled);
    void DoFinishShow();
    void SetSceneCell(Ref<Transform> twin) { m_scenePointTran = twin; }

private:
    Color m_initColor;
    Vector3 m_recordPos, m_recordScale;
    Ref<Transform> m_scenePointTran;
    Ref<CellButton> m_cellButton;
    TweenList m_twList;
};

// The sheet with the points: moves the corners of the ring, and compares it with the board's outline.
class GridCtrl : public Component {
public:
    List<Ref<Transform>> pointList;  // the places, in the order of their numbers
    Ref<Transform> pointNode;        // holds them
    Ref<RectTransform> pointParent;  // of the corners
    Ref<Transform> lineParent;
    Ref<ShapePolyline> tipLine;           // the board's outline, as the hint shows it
    Ref<RenderTexture> tipRenderTexture;  // of a hint with a camera of its own

    void Awake() override;
    void Start() override { pointNode->object->SetActive(false); }
    void OnDestroy() override;
    void Update() override;

    void InitControllerPoint(List<int> ring);
    void InitTargetPoint(List<int> target);
    void SelectCellCallback(Ref<CellCtrl> cell);
    void EnableAllCell(bool enabled);
    void FinishShow();
    void ResetInfo();
    void ResetGame() { ResetInfo(); }

private:
    void Listen(auto change);
    void OnRing(Value ring) { InitControllerPoint(*ring.If<List<int>>()); }
    void OnTarget(Value target) { InitTargetPoint(*target.If<List<int>>()); }
    void OnSelect(Value cell) { SelectCellCallback(*cell.If<Ref<CellCtrl>>()); }
    void Drag();
    void Drop();
    bool Matches(const List<int>& ring) const;

    Ref<CellCtrl> m_curCellCtrl;        // the one that is held
    List<Ref<CellCtrl>> m_cellCtrlDic;  // by their places in the ring
    List<int> m_targetIndexList;
    Vector2 m_prePos;  // of the finger
};

}
