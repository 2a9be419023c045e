/*
 * Turns a finger's drag into an offset on one of the player's limbs. A show event spawns a pooled
 * handle per limb, and LateUpdate keeps the handles over limbs that the animation moves. Pressing
 * a handle swaps them all for a single draggable one; its screen position, given a depth taken
 * from the enemy, becomes the goal passed to the player's IKController. A hide event or a restart
 * returns the handles to the pool.
 */
#include "minigames/games/grow_fight_demolish/ulvatra/UIInputView.h"
#include "engine/ui/pointer.h"

using namespace engine;

DESCRIBE(Ulvatra::UIInputView, Component) { FIELDS(selectablePrefab, draggablePrefab, targetPrefab) }

namespace Ulvatra {

void UIInputView::Start() {
    sceneCamera = Global::sceneCamera();
    uiCamera = Global::uiCamera();
    if (!Require(*this, bool(selectablePrefab), "UISelectPrefab") || !Require(*this, bool(draggablePrefab), "UIDraggablePrefab") ||
        !Require(*this, bool(targetPrefab), "UITargetPrefab"))
        return;
    mDraggableIKButton.button = MakeHidden(draggablePrefab);
    mTargetButton = MakeHidden(targetPrefab);
    // The pool is given its hooks here because creation needs this view's prefab and transform.
    // Items are made hidden, and the spawn hook shows them.
    mSelectablePool.policy() = {.onCreateFunc = [this] { return MakeHidden(selectablePrefab); },
                                .onDestroyFunc = [](Ref<RectTransform> handle) { Destroy(handle->object); },
                                .onSpawnFunc = [](Ref<RectTransform> handle) { handle->object->SetActive(true); },
                                .onUnspawnFunc = [](Ref<RectTransform> handle) { handle->object->SetActive(false); }};
    // Listening starts last, so a show event finds the buttons and the pool ready.
    Listen(true);
    enabled(false);  // a finger that comes before the handles waits for them
}

void UIInputView::Listen(bool on) {
    Global::Listen(on, EventName::ShowUIInput, this, &UIInputView::OnShowUIInput);
    for (auto name : {EventName::HideUIInput, EventName::Restart}) Global::Listen(on, name, this, &UIInputView::OnHideUIInput);
}

Ref<RectTransform> UIInputView::MakeHidden(Ref<Template> prefab) {
    auto made = Instantiate(prefab, transform);
    made->SetActive(false);
    return As<RectTransform>(made->transform);
}

void UIInputView::OnShowUIInput(Ref<IKController> playerIKCtrl, Ref<IKController> enemyIKCtrl) {
    // Repeating the same player keeps the handles already out. For another player the old ones go
    // back first, so the pool can reuse them: going from four limbs to five creates at most one
    // more.
    if (playerIKCtrl != mPlayerIKCtrl) {
        mPlayerIKCtrl = playerIKCtrl;
        ReturnHandles();
        for (auto kind : playerIKCtrl->avaiableIKList) {
            mSelectableIKButtonList.Add({kind, mSelectablePool.Spawn()});
            Place(mSelectableIKButtonList.back().button, playerIKCtrl, kind);
        }
    }
    if (std::exchange(mEnemyIKCtrl, enemyIKCtrl) != enemyIKCtrl && enemyIKCtrl) {
        Place(mTargetButton, enemyIKCtrl, EffectorKind::Body);
        mTargetButton->object->SetActive(true);
    }
    enabled(true);
}

void UIInputView::OnHideUIInput() {
    // The exchange clears the player and tells whether there was one, so a repeated hide, or one
    // before any show, ends here.
    if (!std::exchange(mPlayerIKCtrl, nullptr)) return;
    ReturnHandles();
    mDraggableIKButton.button->object->SetActive(false);
    mTargetButton->object->SetActive(false);
    enabled(false);
}

void UIInputView::ReturnHandles() {
    for (auto& handle : std::exchange(mSelectableIKButtonList, {})) mSelectablePool.Unspawn(handle.button);
}

void UIInputView::LateUpdate() {
    if (!mPlayerIKCtrl || !mEnemyIKCtrl) return;
    for (auto& handle : mSelectableIKButtonList) Place(handle.button, mPlayerIKCtrl, handle.ikName);
    Place(mTargetButton, mEnemyIKCtrl, EffectorKind::Body);
}

void UIInputView::Place(Ref<RectTransform> button, Ref<IKController> ikCtrl, EffectorKind ikName) {
    button->anchoredPosition(World2UI(ikCtrl->GetIKPosition(ikName)));
}

// ---- the drag ------------------------------------------------------------------------------------------------------------------

void UIInputView::OnPointerDown(PointerEvent& event) {
    auto* handle = FindNearestIKButton(event.position);
    if (!handle) return;
    mDraggableIKButton.ikName = handle->ikName;
    mDraggableIKButton.button->position(handle->button->position());
    ShowDragging(true);
}

void UIInputView::OnDrag(PointerEvent& event) {
    auto& [kind, button] = mDraggableIKButton;
    // An inactive button means that the press missed the handles or that they were hidden during
    // the drag.
    if (!mPlayerIKCtrl || !mEnemyIKCtrl || !button->object->activeSelf()) return;
    const Vector3 limb = mPlayerIKCtrl->GetIKPosition(kind), nearest = FindNearestIKPos(mEnemyIKCtrl, limb);
    // At or below the ground, downward motion is dropped so the button does not run on beneath the
    // limb. With limb.y at 0, a delta of (5, -3) moves it by (5, 0), while (5, 3) passes whole.
    const bool intoGround = limb.y <= 0 && event.delta.y <= 0;
    button->anchoredPosition(button->anchoredPosition() + Vector2(event.delta.x, intoGround ? 0 : event.delta.y));
    // A screen point has no depth, so it is borrowed from the enemy's nearest limb, taken at the
    // dragged limb's height. With the camera at (0, 1, -10), the limb at y 1 and the enemy's at
    // (0, 2, 0), the distance to (0, 1, 0) gives 10.
    Vector3 goal = UI2World(button->position(), Vector3::Distance(sceneCamera->transform->position(), {nearest.x, limb.y, nearest.z}));
    goal.y = std::max(goal.y, 0.f);
    mPlayerIKCtrl->SetIKPosition(kind, goal);
}

void UIInputView::OnPointerUp(PointerEvent&) {
    if (mPlayerIKCtrl) ShowDragging(false);
}

void UIInputView::ShowDragging(bool dragging) {
    mDraggableIKButton.button->object->SetActive(dragging);
    for (auto& handle : mSelectableIKButtonList) handle.button->object->SetActive(!dragging);
}

// Takes the first handle in list order whose rectangle holds the point; where two overlap, the
// earlier wins. The pointer is good only until the list changes.
const UIInputView::IKButton* UIInputView::FindNearestIKButton(Vector2 screenPos) const {
    for (auto& handle : mSelectableIKButtonList)
        if (UiGeometry::ContainsScreenPoint(handle.button, screenPos, uiCamera)) return &handle;
    return nullptr;
}

Vector3 UIInputView::FindNearestIKPos(Ref<IKController> ikCtrl, Vector3 pos) {
    // The minimum of an empty range is undefined, hence the early return.
    if (ikCtrl->avaiableIKList.empty()) return Vector3::zero;
    auto distance = [&](EffectorKind kind) { return Vector3::Distance(ikCtrl->GetIKPosition(kind), pos); };
    return ikCtrl->GetIKPosition(std::ranges::min(ikCtrl->avaiableIKList, {}, distance));
}

Vector2 UIInputView::World2UI(Vector3 position) const {
    Vector2 local;
    // The result is local to this view's rectangle, the parent of the buttons that Place moves.
    UiGeometry::ScreenToLocalPoint(As<RectTransform>(transform), sceneCamera->WorldToScreenPoint(position), uiCamera, local);
    return local;
}

Vector3 UIInputView::UI2World(Vector3 position, float fromCamera) const {
    // The UI camera turns the button's position into a screen point, and the scene camera turns
    // that point and the depth back into the world.
    return sceneCamera->ScreenToWorldPoint({UiGeometry::WorldToScreenPoint(uiCamera, position), fromCamera});
}

}
