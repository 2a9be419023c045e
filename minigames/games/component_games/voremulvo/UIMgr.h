#pragma once
#include "engine/ui/graphic.h"
#include "minigames/games/component_games/voremulvo/VoRemulvoEnter.h"

namespace DezoroRevo::VoRemulvo {

// A sheet with a rounded hole. Touches pass only through the hole.
class VoRemulvoUIMask : public Graphic, public RaycastFilter {
public:
    float Radius = 10;    // the hole's width is so many radii of its corners
    int TriangleNum = 6;  // a corner
    Ref<RectTransform> inner_trans, outer_trans;
    Vector2 inner_rt, inner_lb, outer_rt, outer_lb;  // corners: right top, left bottom
    bool realtimeRefresh = false, ShowHollowOut = true;

    void CalcBounds();
    void OnPopulateMesh(VertexBuilder& vh) override;
    bool IsRaycastLocationValid(Vector2 screenPosition, Ref<Camera> eventCamera) override;
    void Awake() override;
    void Update() override;
};

// Shows where to touch in the first two levels.
class VoRemulvoPlayerGuid : public TrelmMono {
public:
    Ref<RectTransform> hand;  // it pulses
    Ref<VoRemulvoUIMask> mask;
    Ref<RectTransform> pos;                       // goes from target to target
    List<Ref<RectTransform>> listPos1, listPos2;  // of the two levels
    Ref<Text> text;
    int index1 = 0, index2 = 0;  // the next targets
    bool isInit = false;

    void ShowPanel();
    void ClosePanel();
    void MoveTarget1() { MoveTarget(listPos1, index1); }
    void MoveTarget2() { MoveTarget(listPos2, index2); }
    void MoveOn(int levelIndex);
    void ShowText() { text->object->SetActive(true); }
    void CloseText() { text->object->SetActive(false); }
    void HandChange();

private:
    void MoveTarget(const List<Ref<RectTransform>>& targets, int& index);
};

// How far the structure is below the finish.
class VoRemulvoUIDistance : public TrelmMono {
public:
    Ref<Text> text;

    void Refresh(int distance) { text->text(Format("{}M", distance)); }
    void ShowPanel();
    void ClosePanel() { object->SetActive(false); }
};

// The height of the finished tower, beside its top.
class VoRemulvoUIResult : public TrelmMono {
public:
    Ref<Text> resultText;
    Ref<RectTransform> rect;

    void ShowPanel(int height, Vector3 position);
    void ClosePanel();
};

class UIMgr : public trelm::UIMgr {
public:
    Ref<VoRemulvoUIResult> uiResult;
    Ref<VoRemulvoPlayerGuid> uiPlayerGuide;
    Ref<VoRemulvoUIDistance> uiDistance;

    Routine OnGameLoaded() { co_await NextFrame(); }
    Routine OnGameRun() { co_await NextFrame(); }
    void OnGameEndRun(bool) {}
};

}
