/*
 * Keeps the look and the face of one worm part in step with its place in the worm. UpdateState
 * stores the role and where the neighbours lie, and UpdateAnims reads that role, so the state has
 * to be set first. The two HeadPlay methods add short reactions, to food on a neighbouring cell
 * and to a direction that was pressed. Restore and Vanish stop a running glide before they change
 * the part.
 */
#include "minigames/games/component_games/voskitteron/Pieces.h"
#include "minigames/games/component_games/voskitteron/Worm.h"

DESCRIBE(DezoroRevo::VoSkitteron::WormPart, DezoroRevo::VoSkitteron::GridMono) {
    FIELDS(rotator, render, eye1, eye2, ear1, ear2, mouth, anim, mouthAnim, hitWallAnim)
    STATE(hasingFood, eType, eNear1, eNear2, skin)
    METHODS(UpdateState, UpdateRender, UpdateAnims, StopAnim, HeadPlayMouthAnim, HeadPlayCannotMoveAnim, KillCo)
    OVERLOAD(RenderMoveTo, void(engine::Vector2, float, float))
    OVERLOAD(RenderMoveTo, void(engine::Vector2, engine::Ease, float, float))
}

namespace DezoroRevo::VoSkitteron {

// None means there is no neighbour, as at either end of the worm. Error means there is one, but
// not exactly one cell away in a straight line.
ENear WormPart::Towards(const Ref<WormPart>& other) const {
    if (!other) return ENear::None;
    const Vector2Int way = other->gridIndex() - gridIndex();
    return way == Up ? ENear::Up : way == Down ? ENear::Down : way == Left ? ENear::Left : way == Right ? ENear::Right : ENear::Error;
}

void WormPart::UpdateState(Ref<WormPart> pre, Ref<WormPart> next, EWormPart type) {
    eType = type;
    eNear1 = Towards(pre);
    eNear2 = Towards(next);
}

void WormPart::UpdateRender(const WormPartSkin& look) {
    skin = look;
    render->sprite = look.sprite;
    render->transform->localPosition({look.offset.x, look.offset.y, 0});
    rotator->localRotation(Quaternion::Euler({0, 0, look.angle}));
    rotator->localScale({look.flip ? -1.f : 1.f, 1, 1});
}

// ---- the face --------------------------------------------------------------------------------------------------------------------

static void PlayIfAny(Ref<Animator> animator, const std::string& state) {
    if (animator->controller()) animator->Play(state);
}

void WormPart::ShowFace(bool shown) {
    for (auto& feature : {ear1, ear2, eye1, eye2, mouth}) feature->enabled(shown);
}

void WormPart::UpdateAnims(Ref<AnimatorController> animC, Ref<AnimatorController> mouthAnimC) {
    const bool isHead = eType == EWormPart::Head;
    ShowFace(isHead);  // the move that made it a body may have been taken back
    if (isHead) {
        anim->enabled(true);
        mouthAnim->enabled(true);
        // The controller is set only when it differs, so an unchanged face isn't given its
        // controller anew at every update.
        if (anim->controller() != animC) anim->controller(animC);
        if (mouthAnim->controller() != mouthAnimC) mouthAnim->controller(mouthAnimC);
    } else PlayIfAny(mouthAnim, "dog_mouth_default");
    PlayIfAny(anim, isHead ? "skitter_face_idle" : "skitter_face_not");
}

// Without a controller PlayIfAny skips this animator, so the face stays still until UpdateAnims
// gives a head its controller again.
void WormPart::StopAnim() {
    anim->controller(nullptr);
    PlayIfAny(mouthAnim, "dog_mouth_default");
    ShowFace(false);
}

void WormPart::HeadPlayMouthAnim() {
    const bool nearFood = std::ranges::any_of(Directions, [&](Vector2Int way) {
        Ref<GridMono> next;
        gridMgr()->TryGet(gridIndex() + way, next);
        return bool(As<Food>(next));
    });
    // The old value picks the clip: food coming near opens the mouth, food still near plays
    // nothing so the opening isn't restarted, and food gone closes it once before the default
    // returns.
    const bool before = std::exchange(hasingFood, nearFood);
    if (!nearFood) PlayIfAny(mouthAnim, before ? "dog_mouth_close" : "dog_mouth_default");
    else if (!before) PlayIfAny(mouthAnim, "dog_mouth_open");
}

void WormPart::HeadPlayCannotMoveAnim(Vector2Int inputDir) {
    // The input is compared with the head's own axes. For a head turned 90 degrees to face up,
    // input (0, 1) equals right() and plays forward, while (-1, 0) equals up() and plays up.
    auto isWay = [way = Vector3(float(inputDir.x), float(inputDir.y), 0)](Vector3 axis) { return way == axis; };
    hitWallAnim->Play(isWay(rotator->right()) ? "skitter_hitwall_forward"
                      : isWay(rotator->up())  ? "skitter_hitwall_up"
                      : isWay(-rotator->up()) ? "skitter_hitwall_down"
                                              : "skitter_hitwall_idle");
}

// ---- taking back -----------------------------------------------------------------------------------------------------------------

void WormPart::Restore(const Snapshot& snapshot) {
    KillCo();
    object->SetActive(snapshot.isActive);
    RenderMoveTo(snapshot.gridIndex, 0, 0.1f);
}

void WormPart::Vanish() {
    KillCo();
    // The worm is found through the parents, so the part leaves its list while it still hangs
    // below it.
    GetComponentInParent<Worm>()->partList.Remove(this);
    GridMono::Vanish();
}

}
