#include "minigames/kits/small/MatchScreen.h"
#include "engine/data/text.h"
#include "engine/draw/particles.h"
#include "minigames/kits/starter/KitExtension.h"

DESCRIBE(kits::NameTag, engine::Component) {
    FIELDS(mContent, mNameGroup, mDirImg, mNameTxt, mCountTxt)
    STATE(mCellNum)
    VIEWS(InfoColor, PlayerName, CellNum, IsVisible)
}
DESCRIBE(kits::MatchScreen, engine::Component) {
    FIELDS(mUITrans, mDefaultNameInfo, mTimeTxt, mTimeAnimator, mVictoryFx)
    STATE(mUICamera, mRemainTime, mElpaseTime, mPlayerID, mNameInfoCacheList)
    METHODS(RegisterPlayerInfoItem, RemovePlayerInfoItem, UpdateTimeTxt, PlayVictoryEffect, UpdateRankItem)
}

namespace kits {

using starter::KitExtension;

constexpr float EdgeMargin = 50, HeightOverHead = 100, VictorySeconds = 2;

Vector2 Within(Rect area, float margin, Vector2 place) {
    return {Clamp(place.x, area.x + margin, area.x + area.width - margin), Clamp(place.y, area.y + margin, area.y + area.height - margin)};
}
float AngleOf(Vector2 direction) { return Vector2::SignedAngle(Vector2::right, direction); }

// ---- a tag -----------------------------------------------------------------------------------------------------------------------

void NameTag::InfoColor(Color v) {
    mNameTxt->color(v);
    mDirImg->color(v);
}

void NameTag::CellNum(int v) {
    mCellNum = v;
    mCountTxt->text(std::to_string(v));
}

void NameTag::IsVisible(bool v) { KitExtension::SetGroupVisible(mContent, v); }

void NameTag::PutOverHead(Vector2 place) {
    transform->localPosition({place.x, place.y, 0});
    KitExtension::SetGroupVisible(mNameGroup, true);
    mDirImg->transform->localEulerAngles({});
}

void NameTag::PutAtEdge(float angle, Vector2 place) {
    transform->localPosition({place.x, place.y, 0});
    KitExtension::SetGroupVisible(mNameGroup, false);
    mDirImg->transform->localEulerAngles({0, 0, Repeat(angle, 360)});
}

// ---- the screen ------------------------------------------------------------------------------------------------------------------

void MatchScreen::Awake() {
    mUICamera = Canvas::Of(mUITrans)->eventCamera();
    mDefaultNameInfo->IsVisible(false);
    mNameInfoCacheList = {mDefaultNameInfo};
    mVictoryFx->SetActive(false);
}

void MatchScreen::RegisterPlayerInfoItem(int id, const std::string& playerName, Color color, bool isPlayer) {
    if (isPlayer) mPlayerID = id;
    auto& tag = mNameInfoBindingDict[id];
    if (!tag && !mNameInfoCacheList.empty()) tag = mNameInfoCacheList.Take(0);
    if (!tag) tag = Instantiate(mDefaultNameInfo, mDefaultNameInfo->transform->parent());
    tag->IsVisible(true);
    tag->PlayerName(playerName);
    tag->InfoColor(color);
}

void MatchScreen::RemovePlayerInfoItem(int id) {
    auto tag = mNameInfoBindingDict.extract(id);
    if (!tag) return;
    tag.mapped()->IsVisible(false);
    mNameInfoCacheList.Add(tag.mapped());
    UpdateRankItem();
}

Vector2 MatchScreen::ToLocal(Vector2 screenPoint) const {
    Vector2 local;
    UiGeometry::ScreenToLocalPoint(mUITrans, screenPoint, mUICamera, local);
    return local;
}

Vector2 MatchScreen::AtEdge(Vector2 place) const { return Within(mUITrans->rect(), EdgeMargin, place); }

Ref<NameTag> MatchScreen::PlaceTag(int id, Vector2 screenPoint, int count) {
    auto found = mNameInfoBindingDict.find(id);
    if (found == mNameInfoBindingDict.end()) return {};
    auto tag = found->second;
    const bool changed = count != tag->mCellNum;
    if (changed) tag->CellNum(count);
    const Vector2 place = ToLocal(screenPoint);
    if (mUITrans->rect().Contains(place)) tag->PutOverHead(place + Vector2(0, HeightOverHead));
    else tag->PutAtEdge(AngleOf(place) + 90, AtEdge(place));
    if (changed) UpdateRankItem();
    return tag;
}

Ref<NameTag> MatchScreen::PlayerTag() const {
    auto found = mNameInfoBindingDict.find(mPlayerID);
    return found == mNameInfoBindingDict.end() ? nullptr : found->second;
}

List<Ref<NameTag>> MatchScreen::Ranking() const {
    List<Ref<NameTag>> tags;
    if (auto player = PlayerTag()) tags.Add(player);
    for (auto& [id, tag] : mNameInfoBindingDict)
        if (id != mPlayerID) tags.Add(tag);
    std::ranges::stable_sort(tags, std::greater(), [](auto& tag) { return tag->mCellNum; });
    return tags;
}

// ---- its clock, and the end --------------------------------------------------------------------------------------------------------

bool MatchScreen::Tick() {
    mElpaseTime += Time::frameTime();
    if (mElpaseTime <= 1) return false;
    --mElpaseTime;
    --mRemainTime;
    UpdateTimeTxt();
    return mRemainTime == 0;
}

void MatchScreen::UpdateTimeTxt() {
    if (mRemainTime < 0) return;
    mTimeTxt->text(Format("{:02}:{:02}", mRemainTime / 60, mRemainTime % 60));
    mTimeAnimator->SetInteger(ATTR_INT_TIME, mRemainTime);
}

void MatchScreen::PlayVictoryEffect(Callback<void()> completion) {
    mVictoryFx->SetActive(true);
    for (auto& effect : mVictoryFx->GetComponentsInChildren<ParticleSystem>()) {
        effect->Clear();
        effect->Play();
    }
    KitExtension::StartDelayCall(Ref(this), VictorySeconds, [completion] { completion.Try(); });
}

}
