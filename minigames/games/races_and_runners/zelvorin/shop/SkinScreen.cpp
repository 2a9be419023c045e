#include "minigames/games/races_and_runners/zelvorin/shop/SkinScreen.h"
#include "engine/math/color.h"
#include "engine/math/random.h"
#include "minigames/games/races_and_runners/zelvorin/shop/Feedback.h"
#include "minigames/games/races_and_runners/zelvorin/shop/Showcase.h"
#include "minigames/games/races_and_runners/zelvorin/ui/DynamicText.h"

DESCRIBE(ZelvorinEnter::SkinItem, engine::Component) {
    FIELDS(bgImage, bgSprite, selectGo, randomGo, maskGo, iconGo, modeGo, bossSignGo, mesText)
    STATE(indexID, itemGetType, itemSkinType, modePrefab, _skinItemGroup)
    METHODS(InitData, Refresh, OnSelectClick, RandomItem, RandomSelect, SetBgIcon, SetIconColor)
}
DESCRIBE(ZelvorinEnter::SkinItemGroup, engine::Component) {
    FIELDS(itemGo, twinkleNumber, itemInterval)
    STATE(itemGetType, itemSkinType, itemList, curItemId)
    METHODS(CreateItem, RandomBuySkin, GetNotUnlockList, GetSkinNumberStr)
}
DESCRIBE(ZelvorinEnter::UnlockBtn, engine::Component) {
    FIELDS(payText, randomBtn, vedioGo, boxGo, bossGo, fullGo, btnSprites, _skinDlg, payNumber)
    STATE(itemGroup, isAllUnlock)
    METHODS(SetSkinType, Btn_OnRandomBuyClick, Btn_OnVedioSkinClick, CallBack)
}
DESCRIBE(ZelvorinEnter::SkinTotalGroup, engine::Component) {
    FIELDS(itemGroupGo, scrollGroup, selectGrounp, selectPrefab, selectColors, unLockBtn)
    STATE(curSkinType)
    METHODS(ChangeSkinType, OnPageChange, GetCurPageId, ReturnId, CaculateHeight)
}
DESCRIBE(ZelvorinEnter::SkinDlg, engine::Component) {
    FIELDS(_skinTotalGroup, skinBtns, goldText, iconColor)
    METHODS(Btn_OnChangePanelClick, GoBackClick, Refresh)
}
DESCRIBE(ZelvorinEnter::SkinRenderTextureCamera, engine::Component) { FIELDS(camera, scrollRect, CAMERA_MAX_OFF) }
DESCRIBE(ZelvorinEnter::SegmentationMessage, engine::Component) {
    FIELDS(leftBoundaryImage, vedioIconImage, bodyIcon, rightBoundaryImage, descText, getCount, colorArray, title_1_sprites,
           title_2_sprites)
    STATE(itemGroup)
    METHODS(SetSegmentionMessage)
}

namespace ZelvorinEnter {

// ---- the screen ------------------------------------------------------------------------------------------------------------------------

void SkinDlg::OnEnable() {
    Refresh();
    if (UIShowModeSys::Instance) UIShowModeSys::Instance->SetSkinMode();
    Colour(0);
}
void SkinDlg::Refresh() { goldText->text(Common::ConvertIntToString(CurrencyMgr::Instance().GetGold())); }

void SkinDlg::Colour(int tab) {
    for (int i = 0; i < skinBtns.count(); ++i) {
        if (!skinBtns[i]) continue;
        skinBtns[i]->color(iconColor[i == tab ? 2 : 1]);
        if (auto icon = skinBtns[i]->transform->child(0)->object->GetComponent<Image>()) icon->color(iconColor[i == tab ? 0 : 2]);
    }
}
void SkinDlg::Btn_OnChangePanelClick(SkinType id) {
    Play(SoundType::Button);
    _skinTotalGroup->ChangeSkinType(id);
    Colour(int(id) - 1);
}
void SkinDlg::GoBackClick() {
    Play(SoundType::Button);
    object->SetActive(false);
}

void SkinRenderTextureCamera::Start() { scrollRect->onValueChanged.Add({this, &SkinRenderTextureCamera::Scrolled}); }
void SkinRenderTextureCamera::Scrolled(Vector2 value) {
    camera->localPosition({0, (value.y - 1) * CAMERA_MAX_OFF, transform->localPosition().z});
}

// ---- the pages -------------------------------------------------------------------------------------------------------------------------

void SkinTotalGroup::Start() {
    Build(SkinType::PlayBody);
    Build(SkinType::Trailing);
    const int pages = dicGroup[SkinType::PlayBody].count();
    dots_.Make(pages, selectPrefab, selectGrounp);
    scrollGroup->ResetPos(pages);
    Listen();
}

// A page for each way to have one, in the order of the table.
void SkinTotalGroup::Build(SkinType skinType) {
    for (auto& [way, ids] : SkinMgr::Instance().Pages(skinType)) {
        auto page = Instantiate(itemGroupGo, transform);
        page->SetActive(true);
        auto group = page->GetComponent<SkinItemGroup>();
        group->CreateItem(way, skinType, ids);
        dicGroup[skinType].Add(group);
    }
}

void SkinTotalGroup::OnEnable() {
    if (!dicGroup.empty()) Listen();
}
void SkinTotalGroup::Listen() {
    ActionMgr::Instance().OnSkinPageChangeAction.Add({this, &SkinTotalGroup::OnPageChange});
    ChangeSkinType(SkinType::PlayBody);
}
void SkinTotalGroup::OnDisable() { ActionMgr::Instance().OnSkinPageChangeAction.Remove({this, &SkinTotalGroup::OnPageChange}); }

void SkinTotalGroup::ChangeSkinType(SkinType skinType) {
    curSkinType = skinType;
    for (auto& [kind, pages] : dicGroup)
        for (auto& page : pages) page->object->SetActive(kind == skinType);
    const int page = GetCurPageId(skinType);
    scrollGroup->PageTo(page);
    OnPageChange(page);
    if (UIShowModeSys::Instance) UIShowModeSys::Instance->ChangePlayAnimation(skinType);
    ActionMgr::Instance().OnChangeSkinRefreshAction();
    std::exchange(ActionMgr::Instance().OnSkinDlgGuideFinishAction, {}).Try();
}

void SkinTotalGroup::OnPageChange(int id) {
    if (auto& pages = dicGroup[curSkinType]; id >= 0 && id < pages.count()) unLockBtn->SetSkinType(pages[id]);
    dots_.Choose(id, selectColors);
}

int SkinTotalGroup::GetCurPageId(SkinType skinType) const {
    auto& skins = SkinMgr::Instance();
    if (skinType == SkinType::PlayBody) return ReturnId(skins.GetPlayModeInfo(skins.GetPlayerModeIndex()).getSkinType);
    if (skinType == SkinType::Trailing) return ReturnId(skins.GetTrailingInfo(skins.GetTrailIndex()).getSkinType);
    return 0;
}
int SkinTotalGroup::ReturnId(GetSkinType getType) const { return getType == GetSkinType::Boss ? 2 : getType == GetSkinType::Box ? 1 : 0; }

// For pages that stand below each other.
void SkinTotalGroup::CaculateHeight() {
    float height = 0;
    for (auto& page : dicGroup[curSkinType]) height += As<RectTransform>(page->transform)->sizeDelta().y;
    auto rect = As<RectTransform>(transform);
    rect->sizeDelta({rect->sizeDelta().x, height});
    transform->localPosition({transform->localPosition().x, -height / 2, 0});
}

// ---- one page --------------------------------------------------------------------------------------------------------------------------

void SkinItemGroup::CreateItem(GetSkinType getSkinType, SkinType skinType, const List<int>& ids) {
    itemGetType = getSkinType;
    itemSkinType = skinType;
    for (int id : ids) {
        auto card = Instantiate(itemGo, transform)->GetComponent<SkinItem>();
        card->_skinItemGroup = Ref(this);
        card->InitData(getSkinType, skinType, id);
        card->object->SetActive(true);
        itemList.Add(card);
    }
    As<RectTransform>(transform)->sizeDelta({720, float((ids.count() - 1) / 3 + 1) * 205});
}

List<Ref<SkinItem>> SkinItemGroup::GetNotUnlockList() const {
    List<Ref<SkinItem>> missing;
    for (auto& card : itemList)
        if (!card->Owned()) missing.Add(card);
    return missing;
}
std::string SkinItemGroup::GetSkinNumberStr() const {
    return Format("{}/{}", itemList.count() - GetNotUnlockList().count(), itemList.count());
}

void SkinItemGroup::RandomBuySkin(int goldNumber) {
    const auto missing = GetNotUnlockList();
    if (missing.empty()) return;
    if (!ExpendMgr::Instance().Buy(CurrencyType::Gold, goldNumber)) return ShowHint("金币不足");
    const int chosen = Random::Range(0, missing.count());
    SkinMgr::Instance().AddSkin(missing[chosen]->indexID, itemSkinType);  // at once: who leaves the app now has paid
    StartRoutine(Draw(missing, chosen));
}

static void KeepFingersOff(bool on) {
    if (MaskDynamicMgr::Instance) MaskDynamicMgr::Instance->SetEventMaskActive(on);
}
Routine SkinItemGroup::Draw(List<Ref<SkinItem>> missing, int chosen) {
    KeepFingersOff(true);
    co_await NextFrame();
    if (missing.count() <= 1) twinkleNumber = 0;
    for (int i = 0; i < twinkleNumber + chosen + 1; ++i) {
        if (curItemId >= missing.count()) curItemId = 0;
        missing[curItemId++]->RandomItem(itemInterval);
        co_await Seconds(itemInterval);
    }
    missing[chosen]->RandomSelect();
    KeepFingersOff(false);
}

// ---- a card ----------------------------------------------------------------------------------------------------------------------------

void SkinItem::OnEnable() { ActionMgr::Instance().OnChangeSkinRefreshAction.Add({this, &SkinItem::Refresh}); }
void SkinItem::OnDisable() { ActionMgr::Instance().OnChangeSkinRefreshAction.Remove({this, &SkinItem::Refresh}); }

void SkinItem::InitData(GetSkinType getSkinType, SkinType skinType, int index) {
    indexID = index;
    itemGetType = getSkinType;
    itemSkinType = skinType;
    const bool trail = skinType == SkinType::Trailing;
    iconGo->SetActive(trail);
    modeGo->SetActive(!trail);
    if (trail) iconGo->GetComponent<Image>()->sprite(TrailIcon(index));
    else CreateMode();
    bossSignGo->SetActive(false);
    Refresh();
}

void SkinItem::CreateMode() {
    if (itemSkinType == SkinType::PlayBody) return ShowBody(modePrefab, modeGo->transform, indexID);
    if (modePrefab) Destroy(modePrefab);
    modePrefab = Tables()->_gunListConfig->GetGunMode(SkinMgr::Instance().GetGunInfo(indexID).gunName);
    if (!modePrefab) return;
    modePrefab->transform->SetParent(modeGo->transform, false);
    modePrefab->transform->localScale(Vector3::one * 3);
    modePrefab->transform->localPosition({-0.35f, 0.7f, 0});
    modePrefab->transform->localEulerAngles({-90, 180, 0});
}

bool SkinItem::Worn() const {
    const auto worn = SkinMgr::Instance().GetCurSkinDataID();
    return indexID == (itemSkinType == SkinType::PlayBody ? worn.playBodyID : itemSkinType == SkinType::Gun ? worn.gunID : worn.trailingID);
}

void SkinItem::Refresh() {
    if (BossGivesIt()) return;
    const bool owned = Owned(), worn = Worn();
    if (auto avatar = modePrefab ? modePrefab->GetComponent<AvatarControl>() : nullptr) avatar->MaterialControl(owned);
    maskGo->SetActive(!owned);
    randomGo->SetActive(false);
    selectGo->SetActive(worn);
    SetBgIcon(worn ? 2 : owned);
}

// True when a boss's skin came just now: then all cards were drawn anew.
bool SkinItem::BossGivesIt() {
    if (itemGetType != GetSkinType::Boss || itemSkinType == SkinType::Gun) return false;
    auto& skins = SkinMgr::Instance();
    const auto [level, pay] = itemSkinType == SkinType::PlayBody
                                  ? std::pair(skins.GetPlayModeInfo(indexID).passLevel, skins.GetPlayModeInfo(indexID).pay)
                                  : std::pair(skins.GetTrailingInfo(indexID).passLevel, skins.GetTrailingInfo(indexID).pay);
    if (level >= GameMgr::Instance().HeightestLevel()) return false;
    const int seen = TaskMgr::Instance().GetVedioNumber();
    bossSignGo->SetActive(seen < pay);
    mesText->text(Format("{}/{}", seen, pay));
    if (seen < pay || Owned()) return false;
    skins.AddSkin(indexID, itemSkinType);
    if (!Owned()) return false;
    Wear();
    return activeAndEnabled();
}

void SkinItem::OnSelectClick() {
    if (Worn() && itemSkinType != SkinType::Gun) return;
    if (!Owned()) {
        ShowHint("你尚未拥有");
        return LogOrdinaryError("你尚未拥有..........");
    }
    SkinMgr::Instance().SwitchSkin(indexID, itemSkinType);
    Wear();
    Play(SoundType::Button);
}

void SkinItem::Wear() {
    if (SkinSys::Instance) SkinSys::Instance->SetSinComponent(itemSkinType);
    if (UIShowModeSys::Instance) UIShowModeSys::Instance->SetSinComponent(itemSkinType);
    ActionMgr::Instance().OnChangeSkinRefreshAction();
}
void SkinItem::RandomSelect() {
    SkinMgr::Instance().AddSkin(indexID, itemSkinType);
    Wear();
}

Routine SkinItem::LightUp(float seconds) {
    randomGo->SetActive(true);
    co_await Seconds(seconds);
    randomGo->SetActive(false);
}
void SkinItem::SetIconColor(const std::string& colorStr) {
    if (Color color; ParseColor(colorStr, color)) GetComponent<Image>()->color(color);
}

// ---- how to have the rest --------------------------------------------------------------------------------------------------------------

void UnlockBtn::SetSkinType(Ref<SkinItemGroup> group) {
    itemGroup = group;
    payNumber = group->itemSkinType == SkinType::PlayBody ? 1500 : 750;
    payText->text(Common::ConvertIntToString(payNumber));
    SetUp();
    Redraw();
}
void UnlockBtn::SetUp() {
    isAllUnlock = itemGroup->GetNotUnlockList().empty();
    auto show = [&](Ref<SceneObject> part, GetSkinType way) { part->SetActive(!isAllUnlock && itemGroup->itemGetType == way); };
    show(randomBtn->object, GetSkinType::GoldBuy);
    show(vedioGo, GetSkinType::Vedio);
    show(boxGo, GetSkinType::Box);
    show(bossGo, GetSkinType::Boss);
    fullGo->SetActive(isAllUnlock);
}
void UnlockBtn::Redraw() {
    _skinDlg->Refresh();
    randomBtn->sprite(btnSprites[CurrencyMgr::Instance().GetGold() >= payNumber]);
}

void UnlockBtn::Btn_OnRandomBuyClick() {
    Play(SoundType::Button);
    itemGroup->RandomBuySkin(payNumber);
    SetUp();
    Redraw();
}
void UnlockBtn::Btn_OnVedioSkinClick() {
    Play(SoundType::Button);
    if (itemGroup->itemSkinType == SkinType::Gun) return;
    SDKControl::ShowAd(AdType::VIDEO, itemGroup->itemSkinType == SkinType::PlayBody ? "5" : "6", {this, &UnlockBtn::CallBack});
}
void UnlockBtn::CallBack(bool isSuccess) {
    Time::timeScale(1);
    if (!isSuccess) return;
    itemGroup->RandomBuySkin(0);
    SetUp();
}

void SegmentationMessage::SetSegmentionMessage(SkinType st, GetSkinType gt, Ref<SkinItemGroup> group) {
    itemGroup = group;
    auto look = [&](int color, const char* text) {
        for (Ref<Graphic> part : List<Ref<Graphic>>{leftBoundaryImage, rightBoundaryImage, descText, getCount, bodyIcon})
            part->color(colorArray[color]);
        descText->text(text);
        vedioIconImage->object->SetActive(gt != GetSkinType::PassLevel);
    };
    if (gt == GetSkinType::Boss) {
        look(2, "领主解锁");
        vedioIconImage->sprite(title_1_sprites[1]);
        vedioIconImage->color(colorArray[2]);
    }
    if (gt == GetSkinType::PassLevel) look(1, "通关解锁");
    if (gt == GetSkinType::GoldBuy) {
        look(0, "金币解锁");
        vedioIconImage->sprite(title_1_sprites[0]);
        vedioIconImage->color(Color::white);
    }
    if (st != SkinType::Gun) bodyIcon->sprite(title_2_sprites[st == SkinType::Trailing]);
    bodyIcon->SetNativeSize();
    getCount->text(group->GetSkinNumberStr());
}

}
