/*
 * Fills the dialog of daily rewards from a table and pays out today's. Opening it makes the
 * missing day items from a template and sets each up again from its row and the shared AppData,
 * where yesDay is the current day and dayHaveOk holds what was collected. The plain button and a
 * successful advert both end in Collect, which marks the day, redraws its item and then hands over
 * the reward. That order matters, as the redraw reads the mark and reloads the amount.
 */
#include "minigames/games/app_shell_a/gastrel/meta/SignIn.h"
#include "minigames/games/app_shell_a/gastrel/Units.h"
#include "minigames/games/app_shell_a/gastrel/meta/MainLayer.h"

DESCRIBE(GastrelEnter::SignInConfig, shella::BaseConfig) {}
DESCRIBE(GastrelEnter::SignInItem, engine::Component) {
    FIELDS(center, starsObj, bgList, icon, iconSpriteLsit, dayText, nameText, moneyNum, moneyObj, playerObj, haveObj)
    STATE(id, type, num)
    METHODS(Init, Reward)
}
DESCRIBE(GastrelEnter::SignInDlg, shella::BaseDlg) {
    FIELDS(signInItem, itemParent, getBtn, getBtnDone, adGetBtn, adGetBtnDone, anim)
    STATE(signInItemList)
    METHODS(BtnClickList, AdBack)
}
DESCRIBE(GastrelEnter::DatasInfo, engine::Component) {
    STATICS(instance)
    METHODS(TimeInfo)
}

namespace GastrelEnter {

// The two names stand in the table with English first, the two day texts with Chinese first; the
// order here has to match the struct's fields.
SignInInfo SignInConfig::Read(shella::Row row) const {
    return {row.Number(0), row.Number(1), row.Text(2), row.Text(3), row.Text(4), row.Text(5), row.Number(6)};
}

void DatasInfo::TimeInfo() {
    auto& data = AppData::instance();
    shella::MoveSignInOn(data.myTime, data.yesDay, data.dayHaveOk);
    data.first = true;
}

// ---- a day -----------------------------------------------------------------------------------------------------------------------

void SignInItem::Init(int day, Ref<SignInConfig> config) {
    // A day without a row stops here, before the item's fields are touched.
    const SignInInfo* row = config->GetInfo(day);
    if (!row) throw Error(Format("the sign-in has no day {}", day));
    auto& data = AppData::instance();
    // Any language but Chinese gets the English texts.
    const bool english = data.languageType != LanguageType::Chinese, figure = row->type == 1;
    const bool today = day == data.yesDay, collected = data.dayHaveOk[day];
    id = day;
    type = row->type;
    num = row->num;
    nameText->text(english ? row->nameEnglish : row->nameChinese);
    dayText->text(english ? row->dayEnglish : row->dayChinese);
    playerObj->SetActive(figure);
    moneyObj->SetActive(!figure);
    if (figure) icon->transform->localPosition({0, -24, 0});
    else moneyNum->text(Format("+{}", num));
    // A figure takes sprite 1 whatever its day; money takes sprite 0 on day 0 and sprite 2 on day
    // 2. Money on other days keeps the sprite the item already has.
    if (figure || day == 0 || day == 2) icon->sprite(iconSpriteLsit[figure ? 1 : day]);
    icon->SetNativeSize();
    bgList[1]->SetActive(today);
    haveObj->SetActive(collected);
    // Today's item stands out only until it is collected: raised by 10 and 1.1 times as large. A
    // second Init after collecting puts it back to the plain position and size.
    const bool open = today && !collected;
    center->localPosition(open ? Vector3(0, 10, 0) : Vector3());
    center->localScale(open ? Vector3(1.1f, 1.1f, 1.1f) : Vector3::one);
    starsObj->object->SetActive(open);
    if (open) starsObj->Play();
}

void SignInItem::Reward(bool dounle) {
    constexpr int Coins = 10;
    starsObj->object->SetActive(false);
    if (type == 0) {
        // This doubles the item's own num, so 50 becomes 100 and would be 200 if doubled again.
        // Init sets it back from the table.
        if (dounle) num *= 2;
        // The icon's world position is turned into the pool's local space, so that the coins start
        // at the icon.
        auto& pool = *EfPool::instance;
        pool.CreateUI(EfPool::Coin, pool.transform->InverseTransformPoint(icon->transform->position()), TopMoney::instance->moneyIcon,
                      Coins, float(num));
    } else if (type == 1)
        UIManager::instance->LoadIngAnimBack(
            "LoadIngIn", [] { UIManager::instance->LoadIngAnimBack("LoadIngOut", {}, false); }, true);
}

// ---- the dialog ------------------------------------------------------------------------------------------------------------------

void SignInDlg::OnShow(Value obj) {
    const auto config = ConfigManager::instance->SignInConfig;
    // Counting starts at the items already made, so showing the same dialog again adds none unless
    // the table has grown.
    for (int day = signInItemList.count(); day < config->infos.count(); ++day) {
        auto item = Instantiate(signInItem, itemParent);
        item->object->SetActive(true);
        item->transform->localScale(Vector3::one);
        item->transform->localRotation(Quaternion::identity);
        signInItemList.Add(item);
    }
    for (int day = 0; day < signInItemList.count(); ++day) signInItemList[day]->Init(day, config);
    const auto& data = AppData::instance();
    const bool collected = data.dayHaveOk[data.yesDay], single = data.yesDay == 1;  // the second day isn't doubled
    getBtn->SetActive(!collected);
    getBtnDone->SetActive(collected);
    // On the second day (yesDay 1), while uncollected, the plain button is open but the advert one
    // already shows its done form.
    adGetBtn->SetActive(!collected && !single);
    adGetBtnDone->SetActive(collected || single);
    BaseDlg::OnShow(obj);
}

void SignInDlg::Collect(bool doubled) {
    auto& data = AppData::instance();
    // Guards against a second payment, whichever of the two ways asks for it.
    if (data.dayHaveOk[data.yesDay]) return;
    data.dayHaveOk[data.yesDay] = true;
    const auto today = signInItemList[data.yesDay];
    // The day is marked by now, so this Init lowers the item and shows it as collected. It also
    // reloads num before Reward may double it.
    today->Init(data.yesDay, ConfigManager::instance->SignInConfig);
    today->Reward(doubled);
    getBtn->SetActive(false);
    getBtnDone->SetActive(true);
    adGetBtn->SetActive(false);
    adGetBtnDone->SetActive(true);
}

void SignInDlg::AdBack(bool success) {
    // A failed advert changes nothing, and the day can still be collected.
    if (success) Collect(true);
}

void SignInDlg::BtnClickList(Ref<SceneObject> btn) {
    PlaySound(SoundId::UIBtn);
    if (btn->name() == "GetBtn") Collect(false);
    else if (btn->name() == "ClostBtn") Leave(anim, "CenterOut", [] { UIManager::instance->HideDlg<SignInDlg>(); });
}

}
