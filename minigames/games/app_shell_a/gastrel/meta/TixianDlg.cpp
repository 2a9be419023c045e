/*
 * Shows the red packet balance and the amounts to choose from, on two tabs: tab 0 for amounts of
 * type 1, which have a limited number of times, and tab 1 for the others. Each tab remembers its
 * choice in tabIdxs, with -1 for none, while lastId is the item whose cover is lit, whichever tab
 * it is on. A click on an item goes through CheckTip to FreshTabInfo, which moves the cover and
 * records the choice. All these ids are positions shared by wdCfigList and itemList, not the id
 * field of an amount.
 */
#include "minigames/games/app_shell_a/gastrel/meta/TixianDlg.h"
#include "engine/data/text.h"
#include "minigames/kits/shell_a/EventManager.h"
#include "minigames/kits/shell_a/SmallScreens.h"

DESCRIBE(GastrelEnter::WithdrawConfigs) { FIELDS(id, balance, type, residue, daysUp) }
DESCRIBE(GastrelEnter::TixianDlg, shella::BaseDlg) {
    FIELDS(anim, lRedPacket, lPrice, lWX, tab0, tab1, RecordInfo, BtnTab0, BtnTab1, BtnTixian, btnWX, wdCfigList, itemList)
    STATE(tabIdxs, lastId)
    STATICS(Ins)
    METHODS(BtnClickList, OnFreshRedPacket, FreshTabInfo, CheckTip, FreshTab1Cover, FreshBtnTabScale, FreshWxBtn)
}
DESCRIBE(GastrelEnter::TixianItem, engine::Component) {
    FIELDS(imgCount, cover, lCount, lYuan)
    STATE(withdrawConfigs, tixianDlg, id)
    METHODS(Init, Fresh, OnClick)
}
DESCRIBE(GastrelEnter::RecordItem, engine::Component) {
    FIELDS(lRecordTime, lRecordPrice, lRecordState)
    METHODS(OnClick)
}

namespace GastrelEnter {

constexpr int Limited = 1;
static Color Gray(int level) { return Color(float(level) / 255, float(level) / 255, float(level) / 255); }

void TixianDlg::Awake() {
    Ins = this;
    // OnDestroy removes this with a callback built from the same object and method, so the two
    // must stay alike.
    copyOfGastrel.events->AddEvent(EventKey::EventFreshRedPacket, Callback<void()>(this, &TixianDlg::OnFreshRedPacket));
}
void TixianDlg::OnDestroy() {
    if (Ins.object() == this) Ins = nullptr;
    // The event manager may already be gone when the dialog is destroyed.
    if (copyOfGastrel.events)
        copyOfGastrel.events->DelEvent(EventKey::EventFreshRedPacket, Callback<void()>(this, &TixianDlg::OnFreshRedPacket));
}

void TixianDlg::OnShow(Value obj) {
    hold_.Hold();
    BaseDlg::OnShow(obj);
}
void TixianDlg::OnHide() {
    hold_.Release();
    BaseDlg::OnHide();
}

// 10,000 are a yuan.
void TixianDlg::OnFreshRedPacket() {
    const double balance = AppData::instance().redPacketNum;
    lRedPacket->text(Fill("{0}", balance));
    // Cut to whole cents, not rounded up: 19,999 gives 199 and then 1.99, not 2.00.
    lPrice->text(Fill("约：{0:F2}元", std::floor(balance / 100) / 100));
}

void TixianDlg::BtnClickList(Ref<SceneObject> btn) {
    PlaySound(SoundId::UIBtn);
    const std::string& name = btn->name();
    if (name == "ClostBtn" || name == "BtnToMain") Leave(anim, "CenterOut", [] { UIManager::instance->HideDlg<TixianDlg>(); });
    else if (name == "BtnTixian") Withdraw();
    else if (name == "BtnRecordClose") RecordInfo->SetActive(false);
    else if (name == "BtnTab0" || name == "BtnTab1" || name == "BtnRecord" || name == "BtnWX") {
        LogInfo("QoSDK " + name);
        if (name == "BtnRecord") RecordInfo->SetActive(true);
        else if (name != "BtnWX") ShowTab(name == "BtnTab1");
    }
}

void TixianDlg::Withdraw() {
    const bool first = tab0->activeSelf();
    // The index is 0 for the first tab and 1 for the second.
    const int chosen = tabIdxs[!first];
    if (chosen >= 0) LogInfo(Format("QoSDK {} = {},{}", first ? "BtnTixian" : "Btn1Tixian", chosen, wdCfigList[chosen].id));
    else if (first) UIManager::instance->ShowDlg<shella::TipDlg>("请选择一个提现金额");
}

void TixianDlg::ShowTab(int tab) {
    tab0->SetActive(tab == 0);
    tab1->SetActive(tab == 1);
    // Has to come after the switch, because it reads from tab0 which tab is open.
    FreshBtnTabScale();
    // Puts the cover back on this tab's earlier choice. If there is none, nothing moves and lastId
    // still names an item of the other tab.
    FreshTabInfo(tabIdxs[tab]);
}

void TixianDlg::FreshBtnTabScale() {
    // On the first tab the button needs a chosen amount; on the second it is always usable.
    const bool first = tab0->activeSelf(), usable = !first || tabIdxs[0] >= 0;
    BtnTab0->color(Gray(first ? 195 : 255));
    BtnTab1->color(Gray(first ? 255 : 195));
    BtnTixian->color(Gray(usable ? 255 : 150));
    BtnTixian->GetComponent<Button>()->interactable(usable);
}

// Moves the cover to an item and stores it as the choice of the tab that its type belongs to. With
// item 1 limited and item 4 not, choosing both leaves tabIdxs at {1, 4} and lastId at 4. A
// negative id means no choice and is ignored.
void TixianDlg::FreshTabInfo(int id) {
    if (id < 0) return;
    // Before the first choice lastId is -1, and item 0 stands in for it. The old cover goes off
    // before the new one goes on, so choosing the same item again leaves it lit.
    itemList[std::max(lastId, 0)]->cover->SetActive(false);
    lastId = id;
    tabIdxs[wdCfigList[id].type != Limited] = id;
    itemList[id]->cover->SetActive(true);
}

bool TixianDlg::CheckTip(int id) const {
    // Passes amounts of the other tab, and any amount while the first tab has no choice. The
    // second test also keeps -1 from being used as an index below.
    if (wdCfigList[id].type != Limited || tabIdxs[0] < 0) return true;
    const auto& chosen = wdCfigList[tabIdxs[0]];
    return chosen.residue >= 1 || chosen.daysUp != 0;
}

// Gives the first tab a choice if it has none: the first limited amount with times left. For
// limited amounts with 0, 0 and 3 left, the third is taken, and setting tabIdxs[0] ends the loop.
void TixianDlg::FreshTab1Cover() {
    for (int i = 0; i < wdCfigList.count() && tabIdxs[0] < 0; ++i)
        if (wdCfigList[i].type == Limited && wdCfigList[i].residue > 0) {
            tabIdxs[0] = lastId = i;
            itemList[i]->cover->SetActive(true);
        }
    if (tabIdxs[0] >= 0) return;
    // No limited amount is left to choose, so the second tab opens with its own earlier choice, if
    // any.
    tab0->SetActive(false);
    tab1->SetActive(true);
    FreshTabInfo(tabIdxs[1]);
}

void TixianDlg::FreshWxBtn() {
    lWX->text("已绑定");
    btnWX->interactable(false);
}

// ---- an amount -------------------------------------------------------------------------------------------------------------------

void TixianItem::Init(const WithdrawConfigs& configs, Ref<TixianDlg> parent, int index) {
    withdrawConfigs = configs;
    tixianDlg = parent;
    id = index;
    Fresh();
}

void TixianItem::Fresh() {
    const bool limited = withdrawConfigs.type == Limited, usedUp = limited && withdrawConfigs.residue < 1;
    // A used-up amount isn't shown as chosen, even if its tab still names it.
    cover->SetActive(!usedUp && tixianDlg->tabIdxs[!limited] == id);
    // The label has four cases: no limit, times left, used up until tomorrow (daysUp 1), and used
    // up otherwise, when the whole count is hidden.
    if (!limited) lCount->text("不限次数");
    else if (!usedUp) lCount->text(Fill("剩余{0}次", withdrawConfigs.residue));
    else if (withdrawConfigs.daysUp == 1) lCount->text("明日再来");
    else imgCount->SetActive(false);
    if (usedUp) {
        auto button = transform->Find("BtnItem0");
        button->GetComponent<Button>()->interactable(false);
        button->GetComponent<Image>()->color(Color(0.5f, 0.5f, 0.5f));
    }
    lYuan->text(Fill("{0}元", withdrawConfigs.balance));
}

void TixianItem::OnClick(Ref<SceneObject>) {
    // The lit item ignores clicks, without a sound. For other items the sound plays even if
    // CheckTip then refuses.
    if (id == tixianDlg->lastId) return;
    PlaySound(SoundId::UIBtn);
    if (tixianDlg->CheckTip(id)) tixianDlg->FreshTabInfo(id);
}

}
