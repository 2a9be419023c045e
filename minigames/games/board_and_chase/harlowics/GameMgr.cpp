#include "minigames/games/board_and_chase/harlowics/GameMgr.h"

DESCRIBE(HarlowicsMG::GameMgr, engine::Object) {
    STATE(mIndexList, mObstacle, mResultNum, mSuccessNum, isOver)
    VIEWS(Instance)
    METHODS(Init, CleanData, CleanGameObj, UpdateUI, AddFence, StartCheckGameResult, GameOver)
}

namespace HarlowicsMG {

constexpr Vector3 FarFromTheGrid{0, -2000, 0};

void GameMgr::Init() {
    CleanData();
    auto entry = HarlowicsMGEnter::Instance();
    mUIPanel = entry->mLvUIObj->GetComponentInChildren<UIPanel>(true);
    grid = entry->gameObj->GetComponentInChildren<PathGraph>();
    UpdateUI();
    mTmpToolObj = BundleLoader::LoadPrefab(Const::O_Wood);
    mTmpToolObj->transform->SetParent(entry->mLvGameObj->transform);
    mTmpToolObj->transform->position(FarFromTheGrid);
}

void GameMgr::CleanData() {
    mObstacle = mResultNum = mSuccessNum = 0;
    endPoints.clear();
    mSeekers.clear();
    mRigs.clear();
    mObjDict.clear();
    mIndexList.clear();
    isOver = false;
}

void GameMgr::CleanGameObj() {
    CleanData();
    DestroyNow(std::exchange(mTmpToolObj, nullptr));
}

void GameMgr::UpdateUI() { mUIPanel->mTxtNum->text(Format("X {}", StakesLeft())); }

void GameMgr::AddFence(Vector3 vector3) {
    if (!mTmpToolObj) return;  // the level is still loading
    LogInfo(Format("木桩用了：{}------------还剩:{}", mObstacle, StakesLeft()));
    if (StakesLeft() <= 0) return;
    auto node = grid->GetNearest(vector3, false);
    LogInfo("===========================================");
    LogInfo(Format("NodeIndex:{}------node.Walkable:{}", node->index, node->walkable ? "True" : "False"));
    const Vector3 off = vector3 - node->position;
    if (std::abs(off.x) >= Const::NodeR || std::abs(off.y) >= Const::NodeR || mIndexList.Contains(node->index)) return;

    if (node->walkable) {
        ++mObstacle;
        mObjDict[node->index] = Instantiate(mTmpToolObj, vector3, mTmpToolObj->transform->rotation(), mTmpToolObj->transform->parent());
        SoundMgr::Instance()->PlayWoodDown();
    } else if (auto stake = mObjDict.extract(node->index)) {
        --mObstacle;
        DestroyNow(stake.mapped());
        node->walkable = true;
        SoundMgr::Instance()->PlayWoodUp();
    }
    UpdateUI();
}

void GameMgr::CalPos() {
    auto level = HarlowicsMGEnter::Instance()->mLvGameObj->transform;
    mSeekers = level->Find("AI")->GetComponentsInChildren<PathSeeker>();
    mRigs = level->Find("AI")->GetComponentsInChildren<RigAnimation>();
    auto mTarget = level->Find("Target");
    LogInfo(Format("总共有多少个终点=================:{}", mTarget->childCount()));
    for (auto& target : mTarget->children()) endPoints.Add(target->position());
}

void GameMgr::StartCheckGameResult() {
    if (StakesLeft() > 0) return;
    if (endPoints.empty()) CalPos();
    LogInfo("木桩用完了");
    for (auto& rig : mRigs) rig->PlayRigAnimation(AnimationName::Walk);
    for (auto& seeker : mSeekers) seeker->StartMultiTargetPath(seeker->transform->position(), endPoints, {this, &GameMgr::OnPathComplete});
}

void GameMgr::OnPathComplete(const GraphPath& p) {
    LogInfo("OnPathComplete");
    DealWithResult(p.error);
    if (p.error) LogInfo("Ouch, the path returned an error\nError: no target can be reached");
}

// A wolf that has found a way decides nothing until it touches a sheep.
void GameMgr::DealWithResult(bool cutOff) {
    if (mSeekers.empty()) return LogOrdinaryError("there is no wolf");  // the level has been closed
    ++mResultNum;
    if (!cutOff) ++mSuccessNum;
    if (mResultNum != mSeekers.count() || mSuccessNum > 0) return;
    HarlowicsMGEnter::Instance()->WinIsSure();
    UpdateUIResult(true);
    for (auto& animal : grid->GetComponentsInChildren<RigAnimation>())
        animal->PlayRigAnimation(mRigs.Contains(animal) ? AnimationName::Idle : "cheer");
    SoundMgr::Instance()->PlayGameSuccessEvent([] { HarlowicsMGEnter::Instance()->Finish(); });
    LogInfo("恭喜通关");
}

void GameMgr::GameOver() {
    if (isOver) return;
    UpdateUIResult(false);
    for (auto& seeker : mSeekers) seeker->GetComponent<PathFollower>()->canMove = false;
    for (auto& rig : mRigs) rig->PlayRigAnimation(AnimationName::Idle);
    SoundMgr::Instance()->PlayGameFailEvent([] { HarlowicsMGEnter::Instance()->Fail(); });
}

void GameMgr::UpdateUIResult(bool won) {
    isOver = true;
    (won ? mUIPanel->mImageSuccess : mUIPanel->mImageFail)->object->SetActive(true);
}

}
