#include "minigames/games/races_and_runners/zelvorin/shop/GunScreen.h"
#include "engine/animation/tween.h"
#include "minigames/games/races_and_runners/zelvorin/shop/Feedback.h"
#include "minigames/games/races_and_runners/zelvorin/shop/Showcase.h"
#include "minigames/games/races_and_runners/zelvorin/ui/DynamicText.h"

DESCRIBE(ZelvorinEnter::GunItem, engine::Component) {
    FIELDS(selectGo, loadImage, icon, loadLevelSprite, fireText, fireGo, vedioGo, conditionsGo, maskGo, unLockGo, newImage)
    STATE(info, gunGroup, isUnlock, isActive)
    METHODS(InitData, Refresh, FireTextSet, Btn_OnSelectClick, OnLevelUpRefresh, OnBuyGun)
}
DESCRIBE(ZelvorinEnter::GunGroup, engine::Component) {
    FIELDS(itemGo)
    STATE(itemList)
    METHODS(CreateGunItem, CalculationGroupHeight, SelectGunWithSkinType)
    METHOD(ItemAniCorotinue, [](engine::Ref<ZelvorinEnter::GunGroup> self) { self->StartRoutine(self->ItemAniCorotinue()); })
}
DESCRIBE(ZelvorinEnter::GunTotalGroup, engine::Component) {
    FIELDS(itemGroupGo, scrollGroup, selectGrounp, selectPrefab, selectColors)
    METHODS(OnPageChange, GetCurPageId, ReturnId)
}
DESCRIBE(ZelvorinEnter::GunInfoStruct) {
    FIELDS(maxLevel, curLevel, isFullLevel, shootSpeed, levelPay, heighestHurt, curHurt, instanceShoot, payNumber, passLevel)
}
DESCRIBE(ZelvorinEnter::GunPanel, engine::Component) {
    FIELDS(fireText, shootText, goldText, payText, coinNumberText, unLockTitle, buyBtn, levelBtn, fullBtn, upHintEffect, btnSprite)
    FIELDS(gunTransParent, upLevelEffect, buyEffect)
    STATE(upLevelMode, buyMode, coin, payNumber, curGunId, gunStruct)
    METHODS(OnRefreshClick, Btn_OnLevelUpClick, Btn_OnBuyClick)
}

namespace ZelvorinEnter {

static bool IsForSale(int gunId) { return SkinMgr::Instance().GetGunInfo(gunId).passLevel < GameMgr::Instance().HeightestLevel(); }
static bool IsOwned(int gunId) { return SkinMgr::Instance().JudgeSkinSwitch(gunId, SkinType::Gun); }
static std::string Damage(const GunInfoStruct& gun) { return Format("{}/{}", gun.curHurt, gun.heighestHurt); }

static void ShowWornGun() {
    const int worn = SkinMgr::Instance().GetGunModeIndex();
    if (SkinSys::Instance) SkinSys::Instance->SetSinComponent(SkinType::Gun);
    if (!ShowModeSys::Instance) return;
    ShowModeSys::Instance->SetSinComponent(SkinType::Gun, worn);
    ShowModeSys::Instance->ControlGunRotate(worn - 1);
}

// ---- the pages -------------------------------------------------------------------------------------------------------------------------

void GunTotalGroup::Start() {
    dicGetType = SkinMgr::Instance().Pages(SkinType::Gun);
    for (int i = 0; i < dicGetType.count(); ++i) {
        auto page = Instantiate(itemGroupGo, transform);
        page->SetActive(true);
        page->GetComponent<GunGroup>()->CreateGunItem(dicGetType[i].first, dicGetType[i].second, i);
    }
    dots_.Make(dicGetType.count(), selectPrefab, selectGrounp);
    scrollGroup->ResetPos(dicGetType.count());
    ShowWorn();
}
void GunTotalGroup::ShowWorn() {
    scrollGroup->PageTo(GetCurPageId());
    OnPageChange(GetCurPageId());
}
int GunTotalGroup::GetCurPageId() const {
    return ReturnId(SkinMgr::Instance().GetGunInfo(SkinMgr::Instance().GetGunModeIndex()).getSkinType);
}

void GunTotalGroup::OnEnable() {
    ActionMgr::Instance().OnGunPageChangeAction.Add({this, &GunTotalGroup::OnPageChange});
    if (!dicGetType.empty()) ShowWorn();
}
void GunTotalGroup::OnDisable() { ActionMgr::Instance().OnGunPageChangeAction.Remove({this, &GunTotalGroup::OnPageChange}); }

void GunGroup::CreateGunItem(GetSkinType, const List<int>& ids, int) {
    for (int id : ids) {
        auto card = Instantiate(itemGo, transform)->GetComponent<GunItem>();
        card->InitData(SkinMgr::Instance().GetGunInfo(id), Ref(this));
        card->object->SetActive(true);
        itemList.Add(card);
    }
}

Routine GunGroup::ItemAniCorotinue() {
    co_await NextFrame();
    for (auto& card : itemList) card->transform->localScale(Vector3::one);
    for (auto& card : List(itemList)) {
        Tweens::Sequence().Append(Tweens::ScaleTo(card->transform, 1.2f, 0.1f)).Append(Tweens::ScaleTo(card->transform, 1, 0.05f));
        co_await Seconds(0.1f);
    }
}

// Four cards a row, and room for two rows at least.
void GunGroup::CalculationGroupHeight() {
    const int shown = int(std::ranges::count_if(itemList, [](auto& card) { return card->object->activeSelf(); }));
    const float cardHeight = itemList.empty() ? 0 : As<RectTransform>(itemList[0]->transform)->rect().height;
    const float height = (cardHeight + 30) * float((std::max(shown, 8) - 1) / 4 + 1) + 30;
    auto rect = As<RectTransform>(transform);
    rect->sizeDelta({rect->sizeDelta().x, height});
    transform->localPosition({transform->localPosition().x, -height / 2, 0});
}
void GunGroup::SelectGunWithSkinType(GetSkinType getType) {
    for (auto& card : itemList) card->object->SetActive((card->info.getSkinType == GetSkinType::Boss) == (getType == GetSkinType::Boss));
}

// ---- a card ----------------------------------------------------------------------------------------------------------------------------

void GunItem::OnEnable() {
    auto& events = ActionMgr::Instance();
    events.OnChangeGunAction.Add({this, &GunItem::Refresh});
    events.OnLevelUpAction.Add({this, &GunItem::OnLevelUpRefresh});
    events.OnBuyGunAction.Add({this, &GunItem::OnBuyGun});
    if (info.index) Refresh(SkinMgr::Instance().GetGunModeIndex());
}
void GunItem::OnDisable() {
    auto& events = ActionMgr::Instance();
    events.OnChangeGunAction.Remove({this, &GunItem::Refresh});
    events.OnLevelUpAction.Remove({this, &GunItem::OnLevelUpRefresh});
    events.OnBuyGunAction.Remove({this, &GunItem::OnBuyGun});
}

void GunItem::InitData(const GunInfo& gun, Ref<GunGroup> group) {
    info = gun;
    gunGroup = group;
    if (const int grade = int(gun.gradeType); grade >= 1 && grade <= loadLevelSprite.count()) loadImage->sprite(loadLevelSprite[grade - 1]);
    icon->sprite(GunIcon(gun.index));
    icon->SetNativeSize();
    Refresh(SkinMgr::Instance().GetGunModeIndex());
}

void GunItem::Refresh(int gunId) {
    isActive = IsOwned(info.index);
    isUnlock = IsForSale(info.index);
    if (isUnlock && !isActive) SkinMgr::Instance().AddNewUnlock(info.index);
    selectGo->SetActive(gunId == info.index);
    for (auto& badge : {fireGo, vedioGo, conditionsGo}) Show(badge, false);
    maskGo->SetActive(!isActive);
    unLockGo->SetActive(!isUnlock && !isActive);
    newImage->SetActive(isUnlock && !isActive && !SkinMgr::Instance().isNotInspect(info.index));
    FireTextSet();
}
void GunItem::FireTextSet() { fireText->text(Damage(SkinMgr::Instance().GetGunInfoStruct(info.index))); }
void GunItem::OnLevelUpRefresh() {
    if (info.index == SkinMgr::Instance().GetGunModeIndex()) FireTextSet();
}

void GunItem::Btn_OnSelectClick() {
    if (IsOwned(info.index)) {
        SkinMgr::Instance().SwitchSkin(info.index, SkinType::Gun);
        ShowWornGun();
    } else SkinMgr::Instance().InspectGun(info.index);
    ActionMgr::Instance().OnChangeGunAction(info.index);
}

// ---- the panel -------------------------------------------------------------------------------------------------------------------------

void GunPanel::OnEnable() {
    ActionMgr::Instance().OnChangeGunAction.Add({this, &GunPanel::OnRefreshClick});
    RefreshWorn();
    Show(upHintEffect,
         TaskMgr::Instance().GetLevelHint() < 1 && !gunStruct.isFullLevel && CurrencyMgr::Instance().GetGold() >= gunStruct.levelPay);
    for (auto effect : {&upLevelMode, &buyMode})
        if (*effect) Destroy(*effect);
}
void GunPanel::OnDisable() { ActionMgr::Instance().OnChangeGunAction.Remove({this, &GunPanel::OnRefreshClick}); }

void GunPanel::OnRefreshClick(int gunId) {
    const int gold = CurrencyMgr::Instance().GetGold();
    curGunId = gunId;
    gunStruct = SkinMgr::Instance().GetGunInfoStruct(gunId);
    coin = gunStruct.levelPay;
    payNumber = gunStruct.payNumber;
    coinNumberText->text(Common::ConvertIntToString(gold));
    fireText->text(Damage(gunStruct));
    shootText->text(std::to_string(gunStruct.shootSpeed));
    goldText->text(std::to_string(coin));
    payText->text(std::to_string(payNumber));
    unLockTitle->text(Format("通过第 {} 关", gunStruct.passLevel));

    const bool passed = IsForSale(gunId), owned = IsOwned(gunId);
    buyBtn->object->SetActive(passed && !owned);
    buyBtn->sprite(btnSprite[gold >= payNumber ? 1 : 0]);
    levelBtn->object->SetActive(owned && !gunStruct.isFullLevel);
    levelBtn->sprite(btnSprite[gold >= coin ? 2 : 0]);
    fullBtn->SetActive(owned && gunStruct.isFullLevel);
    unLockTitle->object->SetActive(!owned && !passed);
}

void GunPanel::Celebrate(Ref<SceneObject>& shown, Ref<SceneObject> effect) {
    if (shown) Destroy(shown);
    if (!effect) return;
    shown = Instantiate(effect, gunTransParent);
    shown->transform->localPosition(Vector3::zero);
    shown->SetActive(true);
}

void GunPanel::Btn_OnLevelUpClick() {
    if (gunStruct.isFullLevel) return;
    Play(SoundType::Button);
    if (!ExpendMgr::Instance().Buy(CurrencyType::Gold, coin)) return ShowHint("金币不足");
    SkinMgr::Instance().GunLevelUp(curGunId, 1);
    RefreshWorn();
    ActionMgr::Instance().OnLevelUpAction();
    Celebrate(upLevelMode, upLevelEffect);
}

void GunPanel::Btn_OnBuyClick() {
    if (gunStruct.isFullLevel) return;
    Play(SoundType::Button);
    if (!ExpendMgr::Instance().Buy(CurrencyType::Gold, payNumber)) return ShowHint("金币不足");
    SkinMgr::Instance().AddSkin(curGunId, SkinType::Gun);
    ShowWornGun();
    ActionMgr::Instance().OnBuyGunAction(SkinMgr::Instance().GetGunModeIndex());
    Celebrate(buyMode, buyEffect);
    RefreshWorn();
    if (MaskDynamicMgr::Instance) MaskDynamicMgr::Instance->BlockFor(0.5f);  // "Improve" has come under the finger
}

}
