#include "minigames/games/line_drawing/cressaly/WorldManager.h"
#include "engine/data/text.h"
#include "minigames/games/line_drawing/cressaly/DrawController.h"
#include "minigames/games/line_drawing/cressaly/InGameUI.h"
#include "minigames/games/line_drawing/cressaly/PlayerController.h"
#include "minigames/games/line_drawing/cressaly/SoundManager.h"
#include "minigames/kits/starter/KitExtension.h"

using namespace engine;

DESCRIBE(Cressaly::EGameState) { VALUES(Ready, Drawing, Running, Over, Reset) }
DESCRIBE(Cressaly::EFaceType) { VALUES(Right, Left) }
DESCRIBE(Cressaly::ERoleType) { VALUES(Female, HatFemale, Male, SwimMale, SuitMale) }
DESCRIBE(Cressaly::WorldManager, Component) {
    STATICS(Instance)
    STATE(CurGameState)
    METHODS(InitBattle, ResetBattle, StartBattleMode, OnQuit, OnDrawComplete, OnFail, OnSuccess)
}
DESCRIBE(Cressaly::LevelBehaviour, Component) { FIELDS(mStartPos, mFaceType, mGuideObj) }
DESCRIBE(VuVantorius::LevelBehaviour, Cressaly::LevelBehaviour) { FIELDS(mRoleType) }
DESCRIBE(Cressaly::Destination, Component) { FIELDS(mWinAnimator) }

namespace Cressaly {

constexpr float ResetSeconds = 0.5f, ResultDelay = 2;

template<class... A> void WorldManager::Tell(void (IBattleStateListener::*news)(A...), A... a) {
    for (auto& listener : GetComponentsInChildren<IBattleStateListener>(true)) ((*listener).*news)(a...);
}

void WorldManager::InitBattle(int levelID) {
    auto player = GetComponentInChildren<PlayerController>();
    auto level = GetComponentInChildren<LevelBehaviour>();
    if (auto figure = level->Figure(); !figure.empty()) player->TakeFigure(mEntry->PathOf(figure));
    player->InitStartPos(level->mStartPos, level->mFaceType);
    InGameUI::Instance->InitUI(levelID);
    StartBattleMode();
}

void WorldManager::StartBattleMode() {
    CurGameState = EGameState::Drawing;
    GetComponentInChildren<DrawController>()->SetDrawInfo(GetComponentInChildren<LevelBehaviour>()->mStartPos);
    Tell(&IBattleStateListener::OnStartDraw);
}

void WorldManager::OnDrawComplete(const List<Vector3>& path) {
    CurGameState = EGameState::Running;
    Tell(&IBattleStateListener::OnStartRun);
    GetComponentInChildren<PlayerController>()->StartMove(path);
}

void WorldManager::ResetBattle() {
    if (CurGameState == EGameState::Ready || CurGameState == EGameState::Reset) return;
    CurGameState = EGameState::Reset;
    StopAllRoutines();  // a result that is on its way
    InGameUI::Instance->mVictoryFx->SetActive(false);
    Tell(&IBattleStateListener::OnResetBattle, ResetSeconds);
    starter::KitExtension::StartDelayCall(this, ResetSeconds, {this, &WorldManager::StartBattleMode});
}

void WorldManager::OnQuit() {
    CurGameState = EGameState::Over;
    StopAllRoutines();
    mEntry->Fail();
}

void WorldManager::End(bool won) {
    if (CurGameState != EGameState::Running) return;
    Tell(&IBattleStateListener::OnBattleResult, won);
    CurGameState = EGameState::Over;
    if (won) {
        mEntry->WinIsSure();
        InGameUI::Instance->PlayVictoryEffect();
        SoundManager::Instance->PlayVictory();
    }
    starter::KitExtension::StartDelayCall(this, ResultDelay, [entry = mEntry, won] { won ? entry->Success() : entry->Fail(); });
}

void Destination::OnCollisionEnter(const Collision& c) {
    auto player = c.body ? c.body->GetComponentInParent<PlayerController>() : nullptr;
    if (player && player->OnTriggerDestination()) Show("Complete");
}

}

std::string VuVantorius::LevelBehaviour::Figure() const { return "art/role/" + Lower(EnumName(mRoleType)); }
