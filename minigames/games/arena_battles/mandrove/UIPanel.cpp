/*
 * Runs the screen of a match and its sounds. Start writes the level and its time, then either
 * shows the steering hint or has GameMgr begin the battle at once. Update begins it when the hint
 * has played out, and during the battle counts the time until GameMgr must hear that it is over.
 * UpdatePlayerInfo places the leaders' tags, and the ranking takes its points, names and colours
 * from such tags.
 */
#include "minigames/games/arena_battles/mandrove/UIPanel.h"
#include "engine/animation/tween.h"
#include "minigames/games/arena_battles/mandrove/CameraBehaviour.h"
#include "minigames/games/arena_battles/mandrove/GameMgr.h"
#include "minigames/games/arena_battles/mandrove/MandroveEnter.h"

DESCRIBE(Mandrove::NameInfoUI, kits::NameTag) {
    FIELDS(mImgGroup, mCrown, mCrownGroup)
    STATE(mIsPlayer)
    ALIAS(IsPlayer, mIsPlayer)
    VIEWS(NumColor, IsImgVisible, IsCrownVisible)
    METHOD(UpdatePosWhenVisible, [](Ref<Self> self, float x, float y) { self->PutOverHead({x, y}); })
    METHOD(UpdatePosWhenInvisible, [](Ref<Self> self, float angle, float x, float y) { self->PutAtEdge(angle, {x, y}); })
}
DESCRIBE(Mandrove::RoleInfoItem) {
    FIELDS(canvasGroup, rankBg, rankTxt, scoreTxt, nameTxt)
    METHODS(UpdateByInfoItem, SetActive)
}
DESCRIBE(Mandrove::UIPanel, kits::MatchScreen) {
    FIELDS(mBtnRefresh, mBtnHome, mTxtLv, mReadyGroup, mBattleGroup, mFingerAni, mTxtAdd, mFirstItem, mSecondItem, mThirdItem, mMyItem)
    FIELDS(mRankBg, mRankBgMe, mBuffGroup, mImgBuff, mTxtBuffVal)
    STATE(mTxtAddList)
    STATICS(Instance)
    METHODS(StartBattle, BuildBuff, StopAnim, ReFreshClick, HomeClick, UpdatePlayerInfo, PlayAddAnim, UpdateBuffInfo, HideBuffInfo)
}
DESCRIBE(Mandrove::SoundMgr, engine::Component) {
    FIELDS(gameSuccess, gameFail, add, shot, mOneShotSource)
    VIEWS(Instance)
    METHODS(PlayGameSuccessEvent, PlayGameFailEvent, PlayAdd, PlayShot)
}

namespace Mandrove {

constexpr int LastHintLevel = 8;

// ---- the match -------------------------------------------------------------------------------------------------------------------

void UIPanel::Awake() {
    WithInstance::Awake();
    // Holds the idle labels only. PlayAddAnim takes one out and puts it back when its flight ends,
    // so the list grows to as many as were ever in flight together.
    mTxtAddList = {mTxtAdd};
    mTxtAdd->object->SetActive(false);
    HideBuffInfo();
}

void UIPanel::Start() {
    auto level = LevelMgr::Instance();
    mTxtLv->text(Format("关卡 {}", level->levelId));
    mBtnRefresh->onClick.Add({this, &UIPanel::ReFreshClick});
    mBtnHome->onClick.Add({this, &UIPanel::HomeClick});
    KitExtension::SetGroupVisible(mBattleGroup, false);
    mRemainTime = level->GetLevelInfo()->m_time;
    mElpaseTime = 0;
    UpdateTimeTxt();
    // Levels 1 to 8 show the hint first; from 9 on the ready group and the finger are skipped.
    if (level->levelId > LastHintLevel) return GameMgr::Instance()->StartBattleMode();
    KitExtension::SetGroupVisible(mReadyGroup, true);
    mFingerAni->Play();
}

void UIPanel::Update() {
    auto game = GameMgr::Instance();
    // Tick stands behind the state check, so no time passes before the battle or after it.
    if (game->CurGameState == EGameState::Battle && Tick()) game->GameTimeOut();
    else if (game->CurGameState == EGameState::Ready && !mFingerAni->IsPlaying()) game->StartBattleMode();
}

void UIPanel::StartBattle() {
    KitExtension::SetGroupVisible(mReadyGroup, false);
    KitExtension::SetGroupVisible(mBattleGroup, true);
    UpdateRankItem();
    // The method is given by its name, so renaming BuildBuff means changing this string too.
    CallLater("BuildBuff", GlobalConfig::GetBuffAppearTime());
}

void UIPanel::BuildBuff() { GameMgr::Instance()->BuildBuff(); }

void UIPanel::StopAnim() {
    mTimeAnimator->enabled(false);
    mFingerAni->Stop();
}

void UIPanel::ReFreshClick() { MandroveEnter::Instance()->Again(); }
void UIPanel::HomeClick() { MandroveEnter::Instance()->Back(); }

// ---- tags and the ranking ----------------------------------------------------------------------------------------------------------

void UIPanel::UpdatePlayerInfo(int id, Vector2 screenPoint, int count, bool isFirst) {
    const auto tag = As<NameInfoUI>(PlaceTag(id, screenPoint, count));
    if (!tag) return;
    tag->mIsPlayer = id == mPlayerID;
    // A leader outside the panel has its tag at the edge, where the crown is hidden even if it is
    // first.
    tag->IsCrownVisible(isFirst && mUITrans->rect().Contains(ToLocal(screenPoint)));
}

// Round the lower corners, where the app's pause button and a thumb lie.
Vector2 UIPanel::AtEdge(Vector2 place) const {
    constexpr float corner = 270;
    const Rect area = mUITrans->rect();
    Vector2 at = MatchScreen::AtEdge(place);
    const float fromSide = area.x + area.width - std::abs(at.x);
    // Cuts each lower corner off along a slope: the nearer the side, the higher the tag must stay.
    // At 100 from the side it is kept at least 170 above the bottom; from 270 on nothing changes.
    // It only ever raises a tag.
    at.y = std::max(at.y, area.y + corner - fromSide);
    return at;
}

void RoleInfoItem::UpdateByInfoItem(int rank, Ref<kits::NameTag> info, Ref<Sprite> background) {
    rankTxt->text(info ? Format("{} -", rank) : "");
    scoreTxt->text(info ? Format("{}pts", info->mCellNum) : "");
    nameTxt->text(info ? info->PlayerName() : "");
    if (info)
        for (auto& text : {rankTxt, scoreTxt, nameTxt}) text->color(info->InfoColor());
    if (rankBg) rankBg->sprite(background);
}

void UIPanel::UpdateRankItem() {
    const auto tags = Ranking();
    const auto player = PlayerTag();
    if (!player) mMyItem.UpdateByInfoItem(1, nullptr, mRankBgMe);
    RoleInfoItem* rows[] = {&mFirstItem, &mSecondItem, &mThirdItem};
    // Runs to 3 at least, so that rows without a tag are emptied, except the first, which stays as
    // it is. All tags are gone through because the player may be far down: as the fifth it gets
    // rank 5 in its own row, which is hidden while it is among the first three.
    for (int i = 0; i < std::max(tags.count(), 3); ++i) {
        const auto tag = i < tags.count() ? tags[i] : nullptr;
        const bool isPlayer = tag && tag == player;
        if (i < 3 && (tag || i > 0)) rows[i]->UpdateByInfoItem(i + 1, tag, isPlayer ? mRankBgMe : mRankBg);
        if (!isPlayer) continue;
        mMyItem.UpdateByInfoItem(i + 1, tag, mRankBgMe);
        mMyItem.SetActive(i > 2);
    }
}

// ---- what points and pops up ---------------------------------------------------------------------------------------------------------

void UIPanel::PlayAddAnim(Vector2 screenPoint) {
    constexpr float height = 200, seconds = 0.5f;
    // With no idle label left, a copy is made under the same parent, so that the local positions
    // below mean the same for both.
    auto text = mTxtAddList.empty() ? Instantiate(mTxtAdd, mTxtAdd->transform->parent()) : mTxtAddList.Take(0);
    const Vector2 place = ToLocal(screenPoint);
    text->object->SetActive(true);
    text->transform->localPosition({place.x, place.y, 0});
    Tweens::LocalMoveY(text->transform, place.y + height, seconds).OnComplete([this, text] {
        text->object->SetActive(false);
        mTxtAddList.Add(text);
    });
}

void UIPanel::UpdateBuffInfo(Vector3 place, float distance) {
    constexpr float margin = 100;
    const Vector2 at = ToLocal(CameraBehaviour::Instance->PointTowards(place));
    const Rect area = mUITrans->rect();
    // The pointer is needed only while the pickup is out of view.
    if (area.Contains(at)) return HideBuffInfo();
    KitExtension::SetGroupVisible(mBuffGroup, true);
    const Vector2 edge = kits::Within(area, margin, at);
    mBuffGroup->transform->localPosition({edge.x, edge.y, 0});
    // The picture is turned 90 degrees back from the angle, and Repeat keeps the result from 0 up
    // to 360: 30 becomes -60 and then 300.
    mImgBuff->transform->localEulerAngles({0, 0, Repeat(kits::AngleOf(at) - 90, 360)});
    mTxtBuffVal->text(Format("[{:.0f}m]", distance));
}

// ---- sounds ----------------------------------------------------------------------------------------------------------------------

void SoundMgr::PlayThen(Ref<AudioClip> clip, Callback<void()> completion) {
    mOneShotSource->PlayOnce(clip);
    // Without a clip the delay is 0, so the completion is still called and whatever waits for it
    // goes on.
    KitExtension::StartDelayCall(Ref(this), clip ? clip->length() : 0, completion);
}

void SoundMgr::PlaySometimes(Ref<AudioClip> clip, double& last) {
    constexpr double breath = 0.05;
    // Drops a sound that comes within 0.05 seconds of the last one played, so a burst of hits
    // doesn't pile up. Each clip has its own time, so shots don't silence pickups. Dropped sounds
    // leave the time alone, or a steady stream would stay mute.
    if (Time::gameTime() - last < breath) return;
    last = Time::gameTime();
    mOneShotSource->PlayOnce(clip);
}

}
