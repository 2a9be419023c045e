#include "minigames/games/board_and_chase/harlowics/Pasture.h"
#include "engine/physics/physics2d.h"
#include "engine/ui/pointer.h"
#include "minigames/games/board_and_chase/harlowics/GameMgr.h"

DESCRIBE(HarlowicsMG::ObstaclesType) { VALUES(Wood, Stone, Sheep, Wolf) }
DESCRIBE(HarlowicsMG::ObstacleInit, engine::Component) { FIELDS(mObType, mYDiff) }
DESCRIBE(HarlowicsMG::ClickScript, engine::Component) { FIELDS(mCamera) }
DESCRIBE(HarlowicsMG::RigAnimation, engine::Component) {
    STATE(mRig)
    METHODS(PlayRigAnimation)
}

namespace HarlowicsMG {

void ObstacleInit::Start() {
    auto game = GameMgr::Instance();
    auto node = game->grid->GetNearest(transform->position());
    if (!node) return;
    transform->position(node->position + Vector3::up * mYDiff);
    if (mObType == ObstaclesType::Wood || mObType == ObstaclesType::Stone) node->walkable = false;
    else game->mIndexList.AddRange({node->index, node->index + Const::RowGridNum});  // animals are two cells high
    game->StartCheckGameResult();
}

void ObstacleInit::OnTriggerEnter2D(Ref<Collider2D> other) {
    LogInfo(other->name());
    auto colliderObj = other->GetComponent<ObstacleInit>();
    if (mObType == ObstaclesType::Wolf && colliderObj && colliderObj->mObType == ObstaclesType::Sheep) GameMgr::Instance()->GameOver();
}

void ClickScript::Update() {
    if (!Input::ButtonDown()) return;
    LogInfo("click");
    if (IsPointerOverUI()) return;
    Vector3 pos = mCamera->ScreenToWorldPoint(Input::pointerPosition());
    pos.z = 0;
    auto field = GetComponent<GridGraph>();
    const Vector3 middle = field->GetNearest(pos, false)->position, off = pos - middle;
    const bool inside = std::max(std::abs(off.x), std::abs(off.y)) < field->nodeSize * 0.51f;
    GameMgr::Instance()->AddFence(inside ? middle : pos);  // which doesn't hear a tap near its cell's edge
}

void RigAnimation::PlayRigAnimation(const std::string& aniName) {
    if (!mRig) mRig = transform->Find("Rig")->GetComponent<SkeletonPlayer>();
    mRig->enabled(true);
    mRig->loop = true;
    mRig->animationName = aniName;
}

}
