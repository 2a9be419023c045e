#include "minigames/games/component_games/voremulvo/UIMgr.h"
#include "engine/animation/tween.h"
#include "engine/draw/screen.h"
#include "minigames/kits/component/shell/Localize.h"

DESCRIBE(DezoroRevo::VoRemulvo::VoRemulvoUIMask, engine::Graphic) {
    FIELDS(Radius, TriangleNum, inner_trans, realtimeRefresh, ShowHollowOut)
    STATE(outer_trans, inner_rt, inner_lb, outer_rt, outer_lb)
    METHODS(CalcBounds)
}
DESCRIBE(DezoroRevo::VoRemulvo::VoRemulvoPlayerGuid, trelm::TrelmMono) {
    FIELDS(hand, mask, pos, listPos1, listPos2, text)
    STATE(index1, index2, isInit)
    METHODS(ShowPanel, ClosePanel, MoveTarget1, MoveTarget2, ShowText, CloseText, HandChange)
}
DESCRIBE(DezoroRevo::VoRemulvo::VoRemulvoUIDistance, trelm::TrelmMono) {
    FIELDS(text)
    METHODS(Refresh, ShowPanel, ClosePanel)
}
DESCRIBE(DezoroRevo::VoRemulvo::VoRemulvoUIResult, trelm::TrelmMono) {
    FIELDS(resultText, rect)
    METHODS(ShowPanel, ClosePanel)
}
DESCRIBE(DezoroRevo::VoRemulvo::UIMgr, trelm::UIMgr) {
    FIELDS(uiResult, uiPlayerGuide, uiDistance)
    METHODS(OnGameEndRun)
}

namespace DezoroRevo::VoRemulvo {

// ---- the mask --------------------------------------------------------------------------------------------------------------------

void VoRemulvoUIMask::Awake() {
    outer_trans = rectTransform();
    CalcBounds();
}

void VoRemulvoUIMask::Update() {
    if (!realtimeRefresh) return;
    CalcBounds();
    SetAllDirty();
}

void VoRemulvoUIMask::CalcBounds() {
    if (!inner_trans || !outer_trans) return;
    const Bounds hole = UiGeometry::RelativeBounds(outer_trans, inner_trans);
    const Rect whole = outer_trans->rect();
    inner_rt = hole.center + hole.size / 2;
    inner_lb = hole.center - hole.size / 2;
    outer_lb = {whole.x, whole.y};
    outer_rt = outer_lb + Vector2(whole.width, whole.height);
}

void VoRemulvoUIMask::OnPopulateMesh(VertexBuilder& vh) {
    vh.Clear();
    const Vector2 size{std::abs(inner_rt.x - inner_lb.x), std::abs(inner_rt.y - inner_lb.y)};
    Radius = std::max(Radius, 0.f);
    TriangleNum = Clamp(TriangleNum, 1, 1000);
    const float radius = Radius > 2 ? size.x / Radius : size.x / 2;
    auto corners = [&](Vector2 lb, Vector2 rt) {
        for (Vector2 corner : {lb, Vector2(lb.x, rt.y), rt, Vector2(rt.x, lb.y)}) vh.AddVertex(corner, color(), {});
    };
    corners(outer_lb, outer_rt);
    corners(inner_lb, inner_rt);
    if (!ShowHollowOut) {
        vh.AddTriangle(0, 1, 2);
        return vh.AddTriangle(2, 3, 0);
    }
    constexpr int Frame[][3] = {{0, 1, 4}, {1, 4, 5}, {1, 5, 2}, {2, 5, 6}, {2, 6, 3}, {6, 3, 7}, {4, 7, 3}, {0, 4, 3}};
    for (auto& [a, b, c] : Frame) vh.AddTriangle(a, b, c);

    // Each corner of the hole is filled up to a quarter of a circle: from the lower left one, clockwise.
    auto add = [&](Vector2 p) { vh.AddVertex(p, color(), {p.x / size.x + 0.5f, p.y / size.y + 0.5f, 0, 0}); };
    for (int corner = 0; corner < 4; ++corner) {
        const bool right = corner >= 2, top = corner == 1 || corner == 2;
        const Vector2 at{right ? inner_rt.x : inner_lb.x, top ? inner_rt.y : inner_lb.y};
        const Vector2 centre = at + Vector2(right ? -radius : radius, top ? -radius : radius);
        const int first = vh.VertexCount();
        add(at);
        for (int i = 0; i <= TriangleNum; ++i) {
            const float angle = Pi * (1 - float(corner) / 2) + Pi / 2 * float(i) / float(TriangleNum);
            add(centre + Vector2(std::cos(angle), std::sin(angle)) * radius);
            if (i) vh.AddTriangle(first, first + i, first + i + 1);
        }
    }
}

bool VoRemulvoUIMask::IsRaycastLocationValid(Vector2 screenPosition, Ref<Camera> eventCamera) {
    return !inner_trans || !UiGeometry::ContainsScreenPoint(inner_trans, screenPosition, eventCamera);
}

// ---- the guide -------------------------------------------------------------------------------------------------------------------

void VoRemulvoPlayerGuid::ShowPanel() {
    ShowText();
    index1 = index2 = 0;
    if (!std::exchange(isInit, true))
        for (auto* targets : {&listPos1, &listPos2})
            for (auto& target : *targets) {
                const Vector3 place = target->position();
                target->position({place.x, place.y * UsualShape / Screen::aspect(), place.z});
            }
    text->text(GetMgr<LocalizeMgr>()->GetTranslate("Tutorial"));
    object->SetActive(true);
    HandChange();
    CallEvery("HandChange", 1, 1);
}

void VoRemulvoPlayerGuid::ClosePanel() {
    object->SetActive(false);
    CancelCalls("HandChange");
}

void VoRemulvoPlayerGuid::HandChange() {
    if (hand) Tweens::Sequence().Append(Tweens::ScaleTo(hand, {0.7f, 0.7f, 1}, 0.5f)).Append(Tweens::ScaleTo(hand, Vector3::one, 0.5f));
}

void VoRemulvoPlayerGuid::MoveOn(int levelIndex) {
    if (levelIndex == 1) MoveTarget1();
    else if (levelIndex == 2) MoveTarget2();
}

void VoRemulvoPlayerGuid::MoveTarget(const List<Ref<RectTransform>>& targets, int& index) {
    if (index > 0) CloseText();
    if (index >= targets.count()) return ClosePanel();
    pos->position(targets[index++]->position());
}

// ---- the displays ----------------------------------------------------------------------------------------------------------------

void VoRemulvoUIDistance::ShowPanel() {
    Refresh(0);
    object->SetActive(true);
}

void VoRemulvoUIResult::ShowPanel(int height, Vector3 position) {
    rect->localPosition(position + Vector3(300, -130, 0));
    object->SetActive(true);
    resultText->text(Format("{}M", height));
    Tweens::FadeTo(resultText, 1, 0.5f);
}

void VoRemulvoUIResult::ClosePanel() {
    Tweens::FadeTo(resultText, 0, 0.1f);
    object->SetActive(false);
}

}
