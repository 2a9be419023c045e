#include "minigames/games/line_drawing/hollivard/HollivardEnter.h"
#include "engine/physics/physics2d.h"
#include "minigames/games/line_drawing/hollivard/BattleView.h"

using namespace engine;

DESCRIBE(Hollivard::lvInfo, kits::lvInfo) {}
DESCRIBE(Hollivard::LvList) { FIELDS(mLvInfo) }
DESCRIBE(Hollivard::GameState) { VALUES(Draw, Calculate, Over) }
DESCRIBE(Hollivard::LevelEnter, kits::LevelLoader) {
    FIELDS(battleView, soundManager, MTipAni1, MTipAni2, mSpineLeft, mSpineRight, fx_Smoke)
    STATE(curLv, mState, mLvList)
    ALIAS(CurState, mState)
    METHODS(Init, ReSet, GameOver, createSmoke, SetRenIdleOrWalk, ShowTip, HideTip, SetRenCal)
}
DESCRIBE(Hollivard::GameDataDemo) { FIELDS(gold, score) }
DESCRIBE(Hollivard::HollivardEnter, kits::LevelFileEntry) {
    STATE(originData)
    VIEWS(Instance, curLevelEnter)
}

namespace Hollivard {

constexpr const char* Components = "dezororevo/hollivard/prefab/levelcomponents/";

// ---- the entry -----------------------------------------------------------------------------------------------------------------

void HollivardEnter::Open(int level, tq::Loader load, tq::Messager report) {
    LevelFileEntry::Open(level, std::move(load), std::move(report));
    for (auto [a, b] : {std::pair(GameLayer::Line, GameLayer::Line),
                        {GameLayer::DrawHit, GameLayer::Attack},
                        {GameLayer::DrawHit, GameLayer::Defense},
                        {GameLayer::DrawHit, GameLayer::Line}})
        Physics2D::IgnoreLayerCollision(LayerByName(a), LayerByName(b));
    LoadRoot(Format("{}levelbase.prefab", Components), true);
}

// ---- loading and placing ---------------------------------------------------------------------------------------------------------

void LevelEnter::StartLoad(int levelId) {
    curLv = levelId;
    LoadLevel(HollivardEnter::Instance(), Format("{}lv{}json.json", Components, levelId));
}

std::string LevelEnter::PathOf(const std::string& name) const {
    static const std::map<std::string, List<std::string>> folders = {
        {"attack/", {"Bear", "Cat", "Lion", "Snake", "Tiger", "Wolf"}},
        {"defense/", {"Monkey", "Mouse", "Penguin", "Pig", "Rhinoceros", "Sheep"}},
        {"obstacle/", {"Obstacle_Line", "Obstacle_Arc1", "Obstacle_Arc2", "Obstacle_Arc3", "Obstacle_Circle", "Obstacle_Triangles"}}};
    for (auto& [folder, names] : folders)
        if (names.Contains(name)) return LevelFile::PathOf(folder + name);
    return LevelFile::PathOf(name);
}

void LevelEnter::Init(int levelId) {
    curLv = levelId;
    for (auto& info : mLvList.mLvInfo) {
        auto piece = Place(info);
        if (!piece || info.mName.find("Obstacle_") == std::string::npos) continue;
        piece->transform->eulerAngles(info.mRotation);
        piece->transform->localScale(info.mSacle);
    }
    battleView->UpdateLv(levelId);
    battleView->HideDeadTime();
    battleView->HideResault();
    SetRenIdleOrWalk("idle");
    ShowTip();
    soundManager->PlayGameMusic();
    mState = GameState::Draw;
    isBuilt = true;
}

// ---- the battle's course ---------------------------------------------------------------------------------------------------------

void LevelEnter::ReSet() {
    battleView->HideDeadTime();
    battleView->HideResault();
    SetRenIdleOrWalk("idle");
    mState = GameState::Draw;
    EventManager::Instance().Broadcast(EventDefine::Battle_Reset);
}

void LevelEnter::GameOver(bool isWin) {
    End(isWin);
    auto entry = HollivardEnter::Instance();
    if (isWin) entry->Success();
    else entry->Fail();
}
void LevelEnter::GiveUp() {
    End(false);
    HollivardEnter::Instance()->GiveUp();
}
void LevelEnter::End(bool isWin) {
    if (isWin) soundManager->PlayWin();
    else soundManager->PlayLose();
    EventManager::Instance().Broadcast(EventDefine::Battle_Over);
}

void LevelEnter::GameFail() {
    mState = GameState::Over;
    battleView->HideDeadTime();
}

void LevelEnter::createSmoke(Vector3 pos) {
    auto puff = Instantiate(fx_Smoke, pos, Quaternion::identity, transform);
    auto spine = puff->GetComponentInChildren<SkeletonPlayer>();
    spine->loop = true;
    spine->animationName = "animation";
    Destroy(puff, 1);
}

void LevelEnter::SetRenIdleOrWalk(const std::string& AnimationName) {
    for (auto& spine : {mSpineLeft, mSpineRight}) {
        spine->enabled(true);
        spine->loop = true;
        spine->animationName = AnimationName;
    }
}

void LevelEnter::ShowTip() {
    MTipAni1->ShowTip();
    MTipAni2->ShowTip();
}
void LevelEnter::HideTip() {
    MTipAni1->HideTip();
    MTipAni2->HideTip();
}

}
