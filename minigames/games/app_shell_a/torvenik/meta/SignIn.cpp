/*
 * Runs the daily sign-in and two dialogs that show an amount of money. The sign-in keeps one item
 * per table row: Claim marks the day in AppData, redraws its item and lets that item hand out the
 * reward, which then closes the dialog. A collection gift is owned at once but unlocked on screen
 * only after the dialog has gone. Adverts answer through callbacks, and the closing runs in
 * routines, so buttons and state are settled before either begins.
 */
#include "minigames/games/app_shell_a/torvenik/meta/SignIn.h"
#include "minigames/games/app_shell_a/torvenik/SDKControl.h"
#include "minigames/games/app_shell_a/torvenik/SetPieces.h"
#include "minigames/games/app_shell_a/torvenik/meta/Collections.h"

DESCRIBE(TorvenikEnter::SignInItem, engine::Component) {
    FIELDS(bgList, moneyIcon, heroIcon, tailIcon, iconSpriteLsit, tailSprite, dayText, moneyNum, objTypeList, ok, starsObj)
    STATE(id, type, num)
    METHODS(Init, Reward, ShowObjType)
}
DESCRIBE(TorvenikEnter::SignInDlg, shella::BaseDlg) {
    FIELDS(signInItem, itemParent, getBtn, getBtnOk, adGetBtn, adGetBtnOk, anim)
    STATE(signInItemList)
    STATICS(instance)
    METHODS(BtnClickList, AdBack)
}
DESCRIBE(TorvenikEnter::OffLineDlg, shella::BaseDlg) {
    FIELDS(anim, moneyText, getBtn, getBtnX)
    STATE(moneyNum)
    STATICS(instance)
    METHODS(BtnClickList, ClickEnable)
}
DESCRIBE(TorvenikEnter::AddMoneyDlg, shella::BaseDlg) {
    FIELDS(anim, moneyText, moneyNum)
    METHODS(BtnClickList)
}

namespace TorvenikEnter {

// Compared with the type column of the table and handed to ShowObjType as a number, so the order
// is bound to the data.
enum { MoneyDay, HeroDay, EffectDay, WeaponDay };

// ---- a day -----------------------------------------------------------------------------------------------------------------------

// After the first cycle each day brings money, and more each time.
void SignInItem::Init(int day, Ref<SignInConfig> signInConfig) {
    const auto& data = AppData::instance();
    const auto* row = signInConfig->GetInfo(day);
    // Thrown before any member changes, so the item keeps its former day.
    if (!row) throw Error(Format("the sign-in has no day {}", day));
    id = day;
    type = row->type;
    num = row->num;
    if (data.maxBool) {
        type = MoneyDay;
        // The table's type and amount are overruled: day 3 with yesDayAll at 7 brings (3 + 7) *
        // 100 = 1000.
        num = (day + data.yesDayAll) * 100;
        LogInfo("已经超过了7天..");
    } else if (type == EffectDay) tailIcon->sprite(tailSprite[num]);
    ShowObjType(type);
    dayText->text(data.English() ? row->dayEnglish : row->dayChinese);
    if (type == HeroDay) {
        // The comparison is the index, so day 5 takes picture 1 and other days picture 0. The
        // second icon uses pictures 2 and 3 of the same list.
        moneyIcon->sprite(iconSpriteLsit[day == 5]);
        heroIcon->sprite(iconSpriteLsit[day == 2 ? 2 : 3]);
        heroIcon->SetNativeSize();
    }
    moneyNum->text(Format("+{}", num));
    moneyIcon->SetNativeSize();
    // Days count from 0, as yesDay does. The stars play only while today's reward is still
    // waiting.
    const bool today = day == data.yesDay, claimed = data.dayHaveOk[day];
    bgList[1]->SetActive(today);
    ok->SetActive(claimed);
    starsObj->object->SetActive(today && !claimed);
    if (today && !claimed) starsObj->Play();
}

// Expects Init to have run just before, since it relies on type, num and id. Money closes the
// dialog after a second; the other kinds close it at once, so that the gift can be shown in the
// hub.
void SignInItem::Reward(bool dounle) {
    auto& dialog = *SignInDlg::instance;
    starsObj->object->SetActive(false);
    if (type == MoneyDay) {
        if (dounle) num *= 2;
        dialog.StartRoutine(dialog.CloseSoon());
        return;
    }
    const auto& shelves = MainLayer::instance->heroEffectInfo;
    Ref<CollectionItem> gift;
    // Days 2 and 4 map to entries 1 and 2 of the hero list by halving. For an effect, num is the
    // index and not an amount.
    if (type == HeroDay && (id == 2 || id == 4)) gift = shelves.heroItemList[id / 2];
    if (type == EffectDay) gift = shelves.effectItemList[num];
    if (type == WeaponDay && id == 4) gift = shelves.weaponItemList[1];
    if (gift) gift->Own();  // even if the dialog is closing already
    // Runs once the dialog is hidden. The page of the gift is opened first, so that Unlock plays
    // where it can be seen; a hero leaves the current tab as it is. Without a gift, the dialog
    // just closes.
    dialog.Close([gift, type = type] {
        if (!gift) return;
        if (type != HeroDay) MainLayer::instance->ShowHeroEffectList(type == EffectDay ? 2 : 1);
        gift->Unlock();
    });
}

// ---- the sign-in -----------------------------------------------------------------------------------------------------------------

void SignInDlg::OnShow(Value obj) {
    const auto& data = AppData::instance();
    const auto table = ConfigManager::instance->SignInConfig;
    SDKControl::Instance()->DoStatisticsEvent("6", "event_2", "event_2", "1");
    // Starts at the number of items already made, so a second showing adds none. The smaller of
    // the two counts keeps Init from reading past the end of dayHaveOk.
    for (int day = signInItemList.count(); day < std::min(table->infos.count(), data.dayHaveOk.count()); ++day) {
        auto made = Instantiate(signInItem, itemParent);
        made->SetActive(true);
        signInItemList.Add(made->GetComponent<SignInItem>());
    }
    for (int day = 0; day < signInItemList.count(); ++day) signInItemList[day]->Init(day, table);
    // In the first cycle yesDay 3 offers only the plain button, while yesDay 2 offers both.
    const bool claimed = data.dayHaveOk[data.yesDay], single = !data.maxBool && data.yesDay % 2 == 1;  // no advert doubles those days
    getBtn->SetActive(!claimed);
    getBtnOk->SetActive(claimed);
    adGetBtn->SetActive(!claimed && !single);
    adGetBtnOk->SetActive(claimed || single);
    BaseDlg::OnShow(obj);
}

void SignInDlg::Claim(bool doubled) {
    auto& data = AppData::instance();
    // Both buttons and a late advert can lead here, and this lets a day be claimed only once.
    if (data.dayHaveOk[data.yesDay]) return;
    SDKControl::Instance()->DoStatisticsEvent("5", "signIn", "signInDay", std::to_string(data.yesDay + 1));
    // Set before Init, which reads it to draw the tick. Init also loads num afresh, so that
    // doubling starts from the day's own amount.
    data.dayHaveOk[data.yesDay] = true;
    const auto today = signInItemList[data.yesDay];
    today->Init(data.yesDay, ConfigManager::instance->SignInConfig);
    today->Reward(doubled);
    getBtn->SetActive(false);
    getBtnOk->SetActive(true);
    adGetBtn->SetActive(false);
    adGetBtnOk->SetActive(true);
}

// An advert broken off claims nothing and leaves the buttons usable, but it is reported all the
// same.
void SignInDlg::AdBack(bool success) {
    if (success) Claim(true);
    SDKControl::Instance()->TellWatched("signInAD", success);
}

void SignInDlg::BtnClickList(Ref<SceneObject> button) {
    PlaySound(SoundId::UIBtn);
    if (button->name() == "GetBtn") Claim(false);
    else if (button->name() == "AdGetBtn") SDKControl::Instance()->ShowAd(AdType::VIDEO, {this, &SignInDlg::AdBack});
    else if (button->name() == "ClostBtn") Close();
}

// The callback comes after the hiding, when the hub is in view again. It may be empty, as when
// CloseSoon calls this.
void SignInDlg::Close(Callback<void()> then) {
    Leave(anim, "CenterOut", [then] {
        UIManager::instance->HideDlg<SignInDlg>();
        then.Try();
    });
}

Routine SignInDlg::CloseSoon() {
    co_await Seconds(1);
    Close();
}

// ---- money -----------------------------------------------------------------------------------------------------------------------

void OffLineDlg::OnShow(Value obj) {
    moneyNum = DatasInfo::instance->OffLineIncome();
    moneyText->text(std::to_string(moneyNum));
    // A press switches both buttons off, so they have to be switched on again for the next
    // showing.
    ClickEnable(true);
    BaseDlg::OnShow(obj);
}

void OffLineDlg::ClickEnable(bool yes) {
    getBtn->interactable(yes);
    getBtnX->interactable(yes);
}

void OffLineDlg::BtnClickList(Ref<SceneObject> button) {
    PlaySound(SoundId::UIBtn);
    // Blocks further presses during the second before closing; another one would start a second
    // closing routine.
    ClickEnable(false);
    if (button->name() == "GetBtnX")
        SDKControl::Instance()->ShowAd(AdType::VIDEO, [self = Ref(this)](bool watched) {
            SDKControl::Instance()->TellWatched("additiveAD", watched);
            // The dialog may be gone by the time the advert ends, so self is tested first.
            if (!watched && self) self->ClickEnable(true);
        });
    StartRoutine(CloseSoon());
}

Routine OffLineDlg::CloseSoon() {
    co_await Seconds(1);
    Leave(anim, "CenterOut", [] { UIManager::instance->HideDlg<OffLineDlg>(); });
}

void AddMoneyDlg::OnShow(Value obj) {
    moneyText->text(std::to_string(moneyNum));
    BaseDlg::OnShow(obj);
}

void AddMoneyDlg::BtnClickList(Ref<SceneObject> button) {
    PlaySound(SoundId::UIBtn);
    if (button->name() == "GetBtn")
        SDKControl::Instance()->ShowAd(AdType::VIDEO, [self = Ref(this)](bool watched) {
            SDKControl::Instance()->TellWatched("additiveAD", watched);
            // Closes a second after the advert ends, watched or not, while CloseBtn passes 0 and
            // does not wait.
            if (self) self->StartRoutine(self->Close(1));
        });
    else if (button->name() == "CloseBtn") StartRoutine(Close(0));
}

Routine AddMoneyDlg::Close(float after) {
    co_await Seconds(after);
    Leave(anim, "CenterOut", [] { UIManager::instance->HideDlg<AddMoneyDlg>(); });
}

}
