#include "minigames/games/app_shell_b/stavimo/StepMgr.h"
#include "minigames/games/app_shell_b/stavimo/CameraMgr.h"
#include "minigames/games/app_shell_b/stavimo/LevelMgr.h"
#include "minigames/games/app_shell_b/stavimo/PlayerMgr.h"
#include "minigames/kits/shell_b/Tools.h"

DESCRIBE(StavimoEnter::StepMgr, tessaly::Manager) {}

namespace StavimoEnter {

void StepMgr::InitStep() {
    const auto steps = LevelMgr::Instance()->Part("steps");
    stepList.clear();
    for (auto& step : steps->children())
        if (step->name().find("step") != std::string::npos) stepList.Add(step);
    stairNumbers = steps->childCount() - 2;  // the other two aren't stairs
    stairNum = 0;
    isFinaly = isUp = isOver = false;
}

void StepMgr::m_Update() {
    constexpr float Speed = 7.5f;
    auto& player = *PlayerMgr::Instance();
    if (LevelInfo::Instance()->IsClear && !isFinaly && !isOver && !player.IsBusy()) FinalMove();
    if (!isFinaly && !isUp) return;

    const float way = Speed * Time::frameTime();
    Vector3 at = player.Player->transform->position();
    if (isUp) at.y = std::max(at.y, std::min(at.y + way, finalTarget));
    if (isFinaly) {
        at.x = MoveTowards(at.x, LevelMgr::Instance()->Part("FinalPos")->position().x, way);
        at.z += way;
    }
    player.Player->transform->position(at);
    if (isFinaly) CheckPlayerPass();
}

void StepMgr::FinalMove() {
    auto& player = *PlayerMgr::Instance();
    isFinaly = true;
    shell.entry->WinIsSure();  // both ends win
    player.TurnTo(LevelMgr::Instance()->Part("FinalPos")->position());
    CameraMgr::Instance()->CameraMove();
}

void StepMgr::CheckPlayerPass() {
    const float z = PlayerMgr::Instance()->Player->transform->position().z;
    const auto passed = std::ranges::find_if(stepList, [z](auto& step) { return step->position().z <= z; });
    if (passed == stepList.end()) return;
    const auto stair = (*passed)->child(0);
    stepList.erase(passed);
    CreateStairs(stair);
}

void StepMgr::CreateStairs(Ref<Transform> stair) {
    auto& player = *PlayerMgr::Instance();
    player.textMesh->enabled(false);
    if (stairNum == 0) finalTileList = player.TileSort();
    const Vector3 full = stair->localScale();
    stair->object->SetActive(true);
    stair->localScale({});
    Tweens::ScaleTo(stair, full, 0.1f).OnComplete([self = Ref(this), stair] { self->RemoveTile(stair); });
}

void StepMgr::RemoveTile(Ref<Transform> stair) {
    if (isOver) return;
    if (++stairNum == stairNumbers) {
        LogInfo("stairNum:" + stair->parent()->name());
        End(stair);
        return ReachChest();
    }
    auto& player = *PlayerMgr::Instance();
    const bool enough = player.battleNum >= TILE_CHANGE_STAIR_NUM;
    for (int i = enough ? TILE_CHANGE_STAIR_NUM : player.battleNum; i-- > 0 && !finalTileList.empty();)
        finalTileList.Take(finalTileList.count() - 1)->object->SetActive(false);
    player.battleNum = enough ? player.battleNum - TILE_CHANGE_STAIR_NUM : 0;

    const float height = HeightOf(stair), top = player.Player->transform->position().y;
    finalTarget = stair->position().y + (finalTileList.empty() ? height / 2 : 2 * height + top - finalTileList.Last()->position().y);
    isUp = true;
    if (!enough) End(stair);
}

void StepMgr::End(Ref<Transform> stair) {
    const auto player = PlayerMgr::Instance()->Player->transform;
    player->position({stair->position().x, player->position().y, stair->position().z});
    isOver = true;
    isFinaly = false;
    ToolMgr::DelayCallBack(shell, {this, &StepMgr::LevelClear}, 1);
}

// The player drops onto the last stair, without the tiles that are left.
void StepMgr::ReachChest() {
    auto& player = *PlayerMgr::Instance();
    for (auto& tile : finalTileList) tile->object->SetActive(false);
    player.Player->GetComponent<BoxCollider>()->enabled(false);
    player.Player->GetComponent<CapsuleCollider>()->enabled(true);
    player.Player->GetComponent<RigidBody>()->isKinematic(false);
    isUp = false;
    player.anim->SetBool("Victory", true);
    ToolMgr::DelayCallBack(shell, {this, &StepMgr::OpenChest}, 0.7f);
}
void StepMgr::OpenChest() { FindByTag("Chest")->transform->Find("chest")->GetComponent<Animator>()->SetBool("Open", true); }

}
