#include "minigames/games/aim_duel_arena/ambrosk/UIPanel.h"
#include "engine/animation/tween.h"
#include "engine/data/text.h"
#include "framework/core/GameSchemeProxy.h"
#include "minigames/games/aim_duel_arena/ambrosk/Thrower.h"

DESCRIBE(Ambrosk::RingProcess, engine::Component) {
    FIELDS(mCanvasGroup, mImage, mText)
    STATE(curTime)
    METHODS(ShowUI)
}
DESCRIBE(Ambrosk::UIPanel, engine::Component) {
    FIELDS(canvasTrans, canvasTransScaler, mTxtLv1, mTxtLv2, mTxtTime, mTimeAnimator, mTxtJavelin1, mTxtJavelin2, mImgJavelin1,
           mImgJavelin2)
    FIELDS(mImgJavelin3, mImgJavelin1_1, mImgJavelin2_1, mImgJavelin3_1, mTxtPH1, mTxtPH2, mMask1, mMask2, mPro1, mProTrans1, mImageAvtar2)
    FIELDS(mGuide, mGuideTxt, mGuideAnim, mGuideTimeTipAnim, mUITrans, mUICamera, mTxtAdd, mTxtHeadAdd)
    STATE(mPH1, mPH2, mEndPH1, mEndPH2, mRemainTime, mElpaseTime, mTxtAddList, mTxtHeadList)
    STATICS(Instance)
    METHODS(ResetHp, UpdateHp, UpdateJavelinInfo, ShowPro, PlayAddAnim, PlayPhHeadAnim, HideGuide, UpdateGuide, StopAnim)
}

namespace Ambrosk {

using Dravo::Common::GameSchemeProxy;

constexpr int LevelText = 3014;
constexpr float FingerTurn = 10;  // degrees for each unit between the heights of the towers

// ---- the match -------------------------------------------------------------------------------------------------------------------

void UIPanel::Awake() {
    WithInstance::Awake();
    mUICamera = ResBehaviour::Instance->camera;
    canvasTrans->GetComponent<Canvas>()->worldCamera(mUICamera);
    mTxtAddList = {mTxtAdd};
    mTxtHeadList = {mTxtHeadAdd};
    auto guide = mGuide->transform;  // mirrored, but for its text and its finger
    for (auto& part : {guide, guide->Find("Text"), guide->Find("Finder")}) part->localScale({-1, 1, 1});
}

void UIPanel::Start() {
    auto level = LevelMgr::Instance();
    mTxtLv1->text(GameSchemeProxy::Lang::Get(LevelText).value_or("") + " ");
    mTxtLv2->text(std::to_string(level->levelId));
    mRemainTime = level->GetLevelInfo()->m_time;
    mElpaseTime = 0;
    UpdateTimeTxt();
    mImageAvtar2->sprite(SpriteFactoryService::Instance()->GetDynamic(std::to_string(level->GetLevelInfo()->m_opponent)));
    const bool guided = level->IsGuideLevel();
    KitExtension::SetGroupVisible(mGuide, guided);
    if (!guided) {
        GameMgr::Instance()->CurGameState = EGameState::Battle;
        return;
    }
    auto row = level->GetLevelInfo();
    mGuide->transform->Find("Finder")->localEulerAngles({0, 0, FingerTurn * (row->m_height1 - row->m_height2)});
    mGuideAnim->Play();
    GameMgr::Instance()->CurGuideStep = GuideStep::Finder;
}

void UIPanel::Update() {
    if (GameMgr::Instance()->CurGameState != EGameState::Battle) return;
    mElpaseTime += Time::frameTime();
    if (mElpaseTime <= 1) return;
    --mElpaseTime;
    --mRemainTime;
    UpdateTimeTxt();
    if (mRemainTime == 0) TimeOut();
}

void UIPanel::UpdateTimeTxt() {
    if (mRemainTime < 0) return;
    mTxtTime->text(Fill("{0:d2}:{1:d2}", mRemainTime / 60, mRemainTime % 60));
    mTimeAnimator->SetInteger(ATTR_INT_TIME, mRemainTime);
}

void UIPanel::TimeOut() {
    LogWarning(Format("时间到, 玩家1剩余血量:{}, 玩家2剩余血量:{}", mEndPH1, mEndPH2));
    auto game = GameMgr::Instance();
    const bool won = mEndPH2 < mEndPH1;
    (won ? game->mEnemy : game->mPlayer)->Die();
    game->CheckGameResult(won);
}

void UIPanel::StopAnim() {
    mTimeAnimator->enabled(false);
    mGuideAnim->Stop();
    mGuideTimeTipAnim->Stop();
}

// ---- how to play -----------------------------------------------------------------------------------------------------------------

void UIPanel::HideGuide() {
    auto game = GameMgr::Instance();
    KitExtension::SetGroupVisible(mGuide, false);
    KitExtension::SetGroupVisible(mGuideTxt, false);
    mGuideAnim->Stop();
    mGuideTimeTipAnim->Stop();
    if (game->CurGameState != EGameState::Ready) return;
    game->CurGameState = EGameState::Battle;
    if (mEndPH1 <= 0 || mEndPH2 <= 0) game->CheckGameResult(mEndPH2 <= 0);  // a tower fell while the match waited
}

void UIPanel::UpdateGuide() {
    auto game = GameMgr::Instance();
    if (game->CurGameState != EGameState::Battle || game->CurGuideStep != GuideStep::Finder) return;
    game->CurGuideStep = GuideStep::Time;
    game->CurGameState = EGameState::Ready;
    KitExtension::SetGroupVisible(mGuideTxt, true);
    mGuideTimeTipAnim->Play();
}

// ---- points and javelins ---------------------------------------------------------------------------------------------------------

void UIPanel::ResetHp(float hp, bool isPlayer) {
    (isPlayer ? mPH1 : mPH2) = hp;
    UpdateHp(hp, isPlayer);
}

void UIPanel::UpdateHp(float hp, bool isPlayer) {
    const float start = isPlayer ? mPH1 : mPH2, lost = start > 0 ? (start - hp) / start * Const::UI_PH_WIDTH : 0;
    (isPlayer ? mTxtPH1 : mTxtPH2)->text(Format("{}/{}", hp, start));
    (isPlayer ? mEndPH1 : mEndPH2) = hp;
    (isPlayer ? mMask1 : mMask2)->padding = isPlayer ? Vector4(0, 0, lost, 0) : Vector4(lost, 0, 0, 0);
}

void UIPanel::UpdateJavelinInfo(int num, bool isPlayer) {
    (isPlayer ? mTxtJavelin1 : mTxtJavelin2)->text(std::to_string(num));
    if (num < 0 || num > Const::MAX_JAVELIN_NUM) return;
    using Icons = List<Ref<CanvasGroup>>;
    auto icons = isPlayer ? Icons{mImgJavelin1, mImgJavelin2, mImgJavelin3} : Icons{mImgJavelin1_1, mImgJavelin2_1, mImgJavelin3_1};
    for (int i = 0; i < icons.count(); ++i) icons[i]->alpha = i < num ? 1 : 0;
}

void UIPanel::ShowPro(bool isPlayer, Vector3 position) {
    auto camera = GameMgr::Instance()->mCamera;
    Vector2 place;
    if (!isPlayer || !UiGeometry::ScreenToLocalPoint(canvasTrans, Vector2(camera->WorldToScreenPoint(position)), camera, place)) return;
    mProTrans1->localPosition({place.x, place.y, 0});
    mPro1->ShowUI();
}

void UIPanel::PopUp(Ref<Text> original, List<Ref<Text>>& idle, Vector2 screenPoint) {
    constexpr float shown = 1, fading = 0.5f, height = 50;
    auto text = idle.empty() ? Instantiate(original, original->transform->parent()) : idle.Take(0);
    auto group = text->GetComponent<CanvasGroup>();
    KitExtension::SetGroupVisible(group, true);
    Vector2 place;
    UiGeometry::ScreenToLocalPoint(mUITrans, screenPoint, mUICamera, place);
    text->transform->localPosition({place.x, place.y, 0});
    Tweens::FadeTo(group, 0, fading).SetDelay(shown);
    Tweens::LocalMoveY(text->transform, place.y + height, fading).SetDelay(shown).OnComplete([self = Ref(this), &idle, text, group] {
        if (!self) return;  // `idle` was a part of it
        KitExtension::SetGroupVisible(group, false);
        idle.Add(text);
    });
}

// ---- the ring --------------------------------------------------------------------------------------------------------------------

void RingProcess::Start() {
    mCanvasGroup->alpha = 0;
    mImage->fillAmount(0);
    curTime = 0;
    ShowTime();
}
void RingProcess::ShowUI() {
    mCanvasGroup->alpha = 1;
    curTime = Const::RECOVER_JAVELIN_TIME;
    ShowTime();
}
void RingProcess::Update() {
    if (curTime < 0) return;
    curTime -= Time::frameTime();
    ShowTime();
    mImage->fillAmount((Const::RECOVER_JAVELIN_TIME - curTime) / Const::RECOVER_JAVELIN_TIME);
    if (curTime < 0) mCanvasGroup->alpha = 0;
}
void RingProcess::ShowTime() { mText->text(Fill("{0:0.#}", curTime)); }

}
