#include "minigames/games/aim_duel_arena/zuvalle/InGameUI.h"
#include "engine/animation/tween.h"
#include "engine/math/color.h"
#include "minigames/games/aim_duel_arena/zuvalle/Effects.h"
#include "minigames/games/aim_duel_arena/zuvalle/WorldManager.h"
#include "minigames/games/aim_duel_arena/zuvalle/ZuvalleEnter.h"

DESCRIBE(Zuvalle::NameInfoUI, kits::NameTag) {
    METHOD(UpdatePosWhenVisible, [](Ref<Self> self, Vector2 uiPos) { self->PutOverHead(uiPos); })
    METHOD(UpdatePosWhenInvisible, [](Ref<Self> self, float angle, Vector2 uiPos) { self->PutAtEdge(angle, uiPos); })
}
DESCRIBE(Zuvalle::RoleInfoItem) {
    FIELDS(rankTxt, scoreTxt, nameTxt)
    METHODS(UpdateByInfoItem)
}
DESCRIBE(Zuvalle::InGameUI, kits::MatchScreen) {
    FIELDS(mResetBtn, mBackBtn, mEatTxt, mEatTipTxt, mLevelTxt, DesTxt, EatDesTxt, mNameInfoGroup, mReadyGroup, mBattleGroup, mEatTipGroup)
    FIELDS(mCountTimeAni, mFingerAni, mFirstItem, mSecondItem, mThirdItem, mMyItem)
    STATE(mLevelID, mIsEnableReset)
    STATICS(Instance)
    METHODS(InitUI, UpdateEatTxt, StartReady, StartBattle, StopAni, UpdatePlayerInfo, PlayEatTip, OnBackEvent, OnResetEvent)
}
DESCRIBE(Zuvalle::SoundManager, kits::FadingMusic) {
    FIELDS(mVictory, mFail, mAttract)
    STATE(mLastAttractTime)
    STATICS(Instance)
    METHODS(PlayVictory, PlayFail, PlayAttract)
}

namespace Zuvalle {

// ---- a match ---------------------------------------------------------------------------------------------------------------------

void InGameUI::Awake() {
    WithInstance::Awake();
    mResetBtn->onClick.Add({this, &InGameUI::OnResetEvent});
    mBackBtn->onClick.Add({this, &InGameUI::OnBackEvent});
    DesTxt->text(ZuvalleEnter::Instance()->prompt1);
    EatDesTxt->text(ZuvalleEnter::Instance()->prompt3);
}

void InGameUI::InitUI(int levelID) {
    mLevelID = levelID;
    mLevelTxt->text(ZuvalleEnter::Instance()->prompt2 + std::to_string(levelID));
    mRemainTime = StaticPool::Get<LevelStatic>()->GetByKey(levelID)->m_time;
    mElpaseTime = 0;
    mIsEnableReset = true;
    UpdateTimeTxt();
    UpdateEatTxt(0);
    KitExtension::SetGroupVisible(mBattleGroup, false);
    KitExtension::SetGroupVisible(mNameInfoGroup, false);
    Tweens::KillTarget(mEatTipGroup);
    mEatTipGroup->alpha = 0;
    mVictoryFx->SetActive(false);
}

void InGameUI::Update() {
    auto world = WorldManager::Instance;
    if (world->CurGameState == GameDefine::EGameState::Ready && !mCountTimeAni->IsPlaying()) world->StartBattleMode();
    if (world->CurGameState == GameDefine::EGameState::Battle && Tick()) world->OnTimeOut();
}

void InGameUI::StartReady() {
    KitExtension::SetGroupVisible(mReadyGroup, true);
    for (auto& animation : {mCountTimeAni, mFingerAni}) {
        animation->Stop();
        animation->Play();
    }
}

void InGameUI::StartBattle() {
    KitExtension::SetGroupVisible(mReadyGroup, false);
    KitExtension::SetGroupVisible(mBattleGroup, true);
    KitExtension::SetGroupVisible(mNameInfoGroup, true);
    UpdateRankItem();
}

void InGameUI::StopAni() {
    mCountTimeAni->Stop();
    mFingerAni->Stop();
}

void InGameUI::PlayVictoryEffect(Callback<void()> completion) {
    mIsEnableReset = false;
    MatchScreen::PlayVictoryEffect([this, completion] {
        mIsEnableReset = true;
        completion.Try();
    });
}

void InGameUI::OnBackEvent() {
    if (mIsEnableReset) ZuvalleEnter::Instance()->GiveUp();  // else the match is won, and only celebrated yet
}

void InGameUI::OnResetEvent() {
    if (mIsEnableReset) ZuvalleEnter::Instance()->Again();
}

// ---- who leads, and who was eaten --------------------------------------------------------------------------------------------------

void RoleInfoItem::UpdateByInfoItem(int index, Ref<kits::NameTag> info) {
    rankTxt->text(info ? Format("#{}", index) : "");
    scoreTxt->text(info ? Format("x{}", info->mCellNum) : "");
    nameTxt->text(info ? info->PlayerName() : "");
    if (info)
        for (auto& text : {rankTxt, scoreTxt, nameTxt}) text->color(info->InfoColor());
}

void InGameUI::UpdateRankItem() {
    const auto tags = Ranking();
    RoleInfoItem* rows[] = {&mFirstItem, &mSecondItem, &mThirdItem};
    for (int i = 0; i < 3; ++i)
        if (i > 0 || !tags.empty()) rows[i]->UpdateByInfoItem(i + 1, i < tags.count() ? tags[i] : nullptr);
    auto player = PlayerTag();
    mMyItem.UpdateByInfoItem(player ? tags.IndexOf(player) + 1 : 0, player);
}

void InGameUI::UpdateEatTxt(int eatNum) { mEatTxt->text(Format("{} {}", ZuvalleEnter::Instance()->prompt3, eatNum)); }

void InGameUI::PlayEatTip(const std::string& eatName, Color color) {
    constexpr float shown = 2, fading = 0.5f;
    Tweens::KillTarget(mEatTipGroup);
    mEatTipGroup->alpha = 1;
    mEatTipTxt->text(Format("{}<color=#{}>{}</color>", ZuvalleEnter::Instance()->prompt4, ColorText(color), eatName));
    Tweens::FadeTo(mEatTipGroup, 0, fading).SetDelay(shown);
}

// ---- sounds ------------------------------------------------------------------------------------------------------------------------

void SoundManager::PlayAttract() {
    constexpr double breath = 0.15;
    if (mLastAttractTime >= 0 && Time::gameTime() - mLastAttractTime < breath) return;
    mLastAttractTime = Time::gameTime();
    PlayCue(mAttract);
}

}
