#include "minigames/games/races_and_runners/ketholm/WorldManager.h"
#include "engine/ui/input.h"
#include "engine/ui/pointer.h"
#include "minigames/games/races_and_runners/ketholm/CameraManager.h"
#include "minigames/games/races_and_runners/ketholm/InGameUI.h"
#include "minigames/games/races_and_runners/ketholm/KetholmEnter.h"
#include "minigames/games/races_and_runners/ketholm/SoundManager.h"

DESCRIBE(Ketholm::WorldManager, engine::Component) {
    STATICS(Instance)
    STATE(CurGameState, mLevelID, mIsSuccess, mCameraMgr, mRoadMgr, mPlayerDict, mAIDict)
    VIEWS(CameraMgr, RoadMgr)
    METHODS(InitBattle, ResetBattle, OnQuit, ChangePlayerToOtherType, IsAIComplete)
    ORDER(10)  // a racer that arrives is seen in the same step, before a change of form could take it away
}

namespace Ketholm {

constexpr float CameraSpeed = 10;

void WorldManager::Awake() {
    WithInstance::Awake();
    mCameraMgr = GetComponentInChildren<CameraManager>();
    mRoadMgr = GetComponentInChildren<RoadManager>();
}

// ---- setting up ------------------------------------------------------------------------------------------------------------------

void WorldManager::InitBattle(int levelID) {
    mIsSuccess = false;
    mLevelID = levelID;
    CurGameState = EGameState::Over;  // until there is a race
    auto level = StaticPool::Get<LevelStatic>()->GetByKey(levelID);
    if (!level) return KetholmEnter::Instance()->NoSuchLevel();
    InGameUI::Instance->InitUI(levelID);
    mRoadMgr->CreateRoadByLevelData(level);
    InitAllPlayers(level->AiInfo());
    CurGameState = EGameState::Ready;
}

void WorldManager::InitAllPlayers(const std::string& aiInfo) {
    const auto strengths = Numbers(aiInfo);
    for (int i = 0; i <= int(EControlType::AI_3); ++i) {
        const auto type = EControlType(i);
        CreatePlayer(type, EPlayerType::Run, mRoadMgr->GetPlayerPos(i));
        if (type != EControlType::Player) mAIDict[type] = AIControl(i <= strengths.count() ? EAIType(strengths[i - 1]) : EAIType::Normal);
    }
    mCameraMgr->CalcuOffsetVec(mPlayerDict[EControlType::Player]);
    UpdateAllPlayerProgress();
}

Ref<PlayerControl> WorldManager::CreatePlayer(EControlType controlType, EPlayerType playerType, Vector3 position) {
    auto racer = PrefabPoolManager::Instance->Get(GameDefine::PLAYER_DICT.at(playerType))->GetComponent<PlayerControl>();
    racer->transform->SetParent(transform);
    racer->transform->SetPlace(position, Quaternion::identity);
    racer->Init(controlType);
    return mPlayerDict[controlType] = racer;
}

void WorldManager::ClearAllPlayers() {
    for (auto& [type, racer] : mPlayerDict) PrefabPoolManager::Instance->Recycle(racer->object);
    mPlayerDict.clear();
    mAIDict.clear();
}

void WorldManager::ResetBattle() {
    if (IsOver() && mIsSuccess) return;
    mCameraMgr->ResetCamera();
    ClearAllPlayers();
    mRoadMgr->ClearAllRoads();
    InitBattle(mLevelID);
}

// ---- racing ----------------------------------------------------------------------------------------------------------------------

void WorldManager::Update() {
    if (CurGameState == EGameState::Ready && Input::ButtonDown() && !IsPointerOverUI()) StartBattleMode();
    if (CurGameState != EGameState::Ready) UpdateAllPlayerProgress();
}

void WorldManager::StartBattleMode() {
    CurGameState = EGameState::Battle;
    InGameUI::Instance->StartBattle();
    for (auto& [type, racer] : mPlayerDict) racer->StartRun(0);
    for (auto& [type, ai] : mAIDict) ai.StartRun();
}

void WorldManager::UpdateAllPlayerProgress() {
    for (auto& [type, racer] : mPlayerDict)
        InGameUI::Instance->UpdatePlayerProgress(type, mRoadMgr->ConvertRoadProgress(racer->transform->position().z));
}

void WorldManager::FixedUpdate() {
    if (mPlayerDict.empty()) return;
    if (!IsOver()) mCameraMgr->LateUpdatePos(mPlayerDict[EControlType::Player], Time::fixedStep() * CameraSpeed);
    for (auto& [type, ai] : mAIDict) ai.Step(mPlayerDict[type]);
    CheckGameOver();
}

void WorldManager::ChangePlayerToOtherType(EControlType controlType, EPlayerType playerType) {
    auto racer = mPlayerDict.find(controlType);
    if (IsOver() || racer == mPlayerDict.end() || racer->second->CurPlayerType() == playerType) return;
    if (!GameDefine::PLAYER_DICT.contains(playerType)) return;
    if (controlType == EControlType::Player) {
        InGameUI::Instance->UpdateCurSelected(playerType);
        SoundManager::Instance->PlayChange();
    }
    racer->second->PlayChangeHideAni({this, &WorldManager::OnChangeHideAniComplete}, playerType);
}

void WorldManager::OnChangeHideAniComplete(EControlType controlType, EPlayerType targetType) {
    auto there = mPlayerDict.find(controlType);
    if (there == mPlayerDict.end()) return;
    auto old = there->second;
    auto racer = CreatePlayer(controlType, targetType, old->GetChangePos(targetType));
    racer->PlayChangeShowAni();
    if (old->IsRunning()) racer->StartRun(old->CurVelocityZ());
    else racer->StopRun();
    PrefabPoolManager::Instance->Recycle(old->object);
}

// ---- the end ---------------------------------------------------------------------------------------------------------------------

bool WorldManager::IsAIComplete() const {
    return std::ranges::any_of(mPlayerDict, [](auto& p) { return p.first != EControlType::Player && p.second->IsComplete(); });
}

void WorldManager::CheckGameOver() {
    if (CurGameState != EGameState::Battle) return;
    for (auto& [type, racer] : mPlayerDict)
        if (racer->IsComplete()) return End(type == EControlType::Player);
}

void WorldManager::StopAll() {
    CurGameState = EGameState::Over;
    for (auto& [type, racer] : mPlayerDict)
        if (!racer->IsComplete()) racer->StopRun();
}

void WorldManager::OnQuit() {
    StopAll();
    KetholmEnter::Instance()->Fail();
}

void WorldManager::End(bool won) {
    mIsSuccess = won;
    StopAll();
    if (won) {
        SoundManager::Instance->PlayVictory();
        InGameUI::Instance->PlayVictoryAni({});
        KetholmEnter::Instance()->Success();
    } else {
        SoundManager::Instance->PlayFail();
        InGameUI::Instance->PlayFailAni({});
        KetholmEnter::Instance()->Fail();
    }
}

}
