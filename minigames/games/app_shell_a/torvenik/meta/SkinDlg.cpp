#include "minigames/games/app_shell_a/torvenik/meta/SkinDlg.h"
#include "minigames/games/app_shell_a/torvenik/SDKControl.h"
#include "minigames/games/app_shell_a/torvenik/meta/Tables.h"

DESCRIBE(TorvenikEnter::SkinItem, engine::Component) {
    FIELDS(center, id, lockObj, select, use, lockAnim, lock_1)
    METHODS(Init, BtnClickList, UnLock)
}
DESCRIBE(TorvenikEnter::SkinDlg, shella::BaseDlg) {
    FIELDS(weapIcon, weapIconList, buyBtn, butPricet, playerName, skinItemList, selectBtn, playBtn, sing_In, use, scroll_View)
    STATE(index)
    STATICS(instance)
    METHODS(BtnClickList)
}
DESCRIBE(TorvenikEnter::ScrollRectHelper, shella::Pages) {
    FIELDS(PageList)
    METHODS(ShowNowPlayer, RefreshPage)
}

namespace TorvenikEnter {

static constexpr int SignInHero = 1;

static const SkinInInfo& Hero(int id) {
    const auto* row = ConfigManager::instance->SkinConfig->GetInfo(id);
    if (!row) throw Error(Format("there is no hero {}", id));
    return *row;
}

// ---- a hero ----------------------------------------------------------------------------------------------------------------------

void SkinItem::Init() {
    lock_1->object->SetActive(false);
    lockObj->SetActive(!AppData::instance().lockPlayerBool[id]);
}

void SkinItem::BtnClickList(Ref<SceneObject>) {
    const bool owned = AppData::instance().lockPlayerBool[id];
    SkinDlg::instance->Select(id, owned, owned ? Callback<void()>() : Callback<void()>(this, &SkinItem::UnLock));
}

// It is owned from the start, as whoever leaves the gallery ends the clip.
void SkinItem::UnLock() {
    AppData::instance().lockPlayerBool[id] = true;
    SDKControl::Instance()->DoStatisticsEvent("5", "skinUnlock", "skin", std::to_string(id));
    lockAnim->Play("LockAnim");
    StartRoutine(UIManager::AnimListener(lockAnim, "LockAnim", [self = Ref(this)] {
        PlaySound(SoundId::unlock_skin);
        self->lock_1->object->SetActive(true);
        self->lock_1->Play();
        self->lockObj->SetActive(false);
        SkinDlg::instance->Select(self->id, true, {});
    }));
}

// ---- the gallery -----------------------------------------------------------------------------------------------------------------

void SkinDlg::Start() {
    if (App::instance->longScreen && scroll_View) scroll_View->localPosition({0, -333, 0});
}

void SkinDlg::OnShow(Value obj) {
    for (auto& item : skinItemList) item->Init();
    Select(AppData::instance().nowPlayerId, true, {});
    BaseDlg::OnShow(obj);
    const auto* param = obj.If<std::map<std::string, bool>>();
    if (param && param->contains("signIn") && param->at("signIn")) skinItemList[SignInHero]->UnLock();
}

// An owned hero is worn at once; for another the dialog offers what can be done.
void SkinDlg::Select(int id, bool unlockBool, Callback<void()> callBack) {
    auto& data = AppData::instance();
    index = id;
    BuyBack = callBack;
    buyBtn->interactable(true);
    if (unlockBool) data.nowPlayerId = id;
    playerName->text(Hero(id).nameEnglish);
    weapIcon->sprite(weapIconList[id]);
    weapIcon->SetNativeSize();
    RewardPlayer::instance->Init(id);
    const bool worn = id == data.nowPlayerId, signIn = !worn && id == SignInHero;
    for (auto& item : skinItemList) {
        item->select->SetActive(!worn && item->id == id);
        item->use->SetActive(item->id == data.nowPlayerId);
        item->center->localPosition({0, item->id == data.nowPlayerId ? 30.f : 0.f, 0});
    }
    use->SetParent(skinItemList[data.nowPlayerId]->center, false);
    use->localPosition({});
    playBtn->SetActive(worn);
    selectBtn->SetActive(false);
    sing_In->SetActive(signIn);
    buyBtn->object->SetActive(!worn && !signIn);
    butPricet->text(std::to_string(Hero(id).price));
}

void SkinDlg::BtnClickList(Ref<SceneObject> button) {
    PlaySound(SoundId::UIBtn);
    const std::string& name = button->name();
    if (name == "PlayBtn" || name == "ClostBtn") UIManager::instance->HideDlg<SkinDlg>();
    else if (name == "BuyBtn" && BuyBack) {
        auto& money = AppData::instance().moneyNum;
        const int price = Hero(index).price;
        if (money < price) return MainLayer::instance->NoMoney();
        buyBtn->interactable(false);
        money -= price;
        std::exchange(BuyBack, nullptr)();
    } else if (name == "SelectBtn") Select(index, true, {});
}

// ---- pages -----------------------------------------------------------------------------------------------------------------------

void ScrollRectHelper::ShowNowPlayer(int page) {
    nowindex = page;
    m_targetPos = float(page);
    RefreshPage();
}

}
