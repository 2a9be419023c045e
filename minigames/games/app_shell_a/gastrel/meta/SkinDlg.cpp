/*
 * Runs the dialog in which skins and floors are looked at, put on and bought. Clicks arrive by
 * button name; they change the tab or the looked-at id, and the frames, locks, figures and offer
 * buttons are then redrawn from that and from the ownership lists in AppData. Looking at an owned
 * item also puts it on, while one that isn't owned is merely shown until it is bought. Purchases
 * and changes of what is worn are written to AppData and saved at once.
 */
#include "minigames/games/app_shell_a/gastrel/meta/SkinDlg.h"
#include "engine/data/text.h"
#include "minigames/games/app_shell_a/gastrel/PlayerControl.h"

DESCRIBE(GastrelEnter::SkinConfig, shella::BaseConfig) {}
DESCRIBE(GastrelEnter::SkillConfig, shella::BaseConfig) {}
DESCRIBE(GastrelEnter::SkillDetailedConfig, shella::BaseConfig) {}
DESCRIBE(GastrelEnter::SkinDlg, shella::BaseDlg) {
    FIELDS(anim, Light, infos, midBtns, buttomBtns, lPrice, frame, skinFrame, skinLock, skinAvator, floorFrame, floorLock, floorAvator)
    STATE(infoId, skinId, floorId)
    METHODS(BtnClickList, FreshInfo, InitSkin, InitFloor, BuySkin, BuyFloor)
}

namespace GastrelEnter {

SkinInInfo SkinConfig::Read(shella::Row row) const { return {row.Number(0), row.Text(1), row.Text(2), row.Number(3), row.Number(4)}; }
SkillInfo SkillConfig::Read(shella::Row row) const { return {row.Number(0), row.Text(1), row.Number(2), row.Text(3)}; }
// Both lists are stored as numbers joined by "-" in a single cell.
SkillDetailedInfo SkillDetailedConfig::Read(shella::Row row) const { return {row.Number(0), row.Numbers(1, "-"), row.Numbers(2, "-")}; }

constexpr int ForMoney = 2, ForSomethingElse = 3, ForAdverts = 4;

void SkinDlg::OnShow(Value obj) {
    BaseDlg::OnShow(obj);
    hold_.Hold();
    // This still uses the ids of the last visit; the two Init calls below set them to what is worn
    // and renew the offer. The tab isn't reset.
    FreshInfo();
    InitSkin(true);
    InitFloor(true);
    Light->SetActive(true);
}
void SkinDlg::OnHide() {
    Light->SetActive(false);
    hold_.Release();
    BaseDlg::OnHide();
}

void SkinDlg::FreshInfo() {
    for (int tab = 0; tab < infos.count(); ++tab) {
        infos[tab]->SetActive(tab == infoId);
        // Buttons lie in pairs: tab 1 has 2 for chosen and 3 for not chosen, and one of the two is
        // shown.
        midBtns[2 * tab]->SetActive(tab == infoId);
        midBtns[2 * tab + 1]->SetActive(tab != infoId);
    }
    Offer();
}

// Redraws a whole row of items. The other lists must be at least as long as frames, since they
// share its index.
void SkinDlg::Frame(int looked, const List<bool>& owned, const List<Ref<Image>>& frames, const List<Ref<Image>>& locks,
                    const List<Ref<SceneObject>>& figures) {
    for (int i = 0; i < frames.count(); ++i) {
        locks[i]->object->SetActive(!owned[i]);
        // Sprite 0 is for items not looked at, owned or not; the looked-at one gets 1 if owned and
        // 2 if not.
        frames[i]->sprite(frame[i != looked ? 0 : owned[i] ? 1 : 2]);
        figures[i]->SetActive(i == looked);
    }
}

const SkinInInfo* SkinDlg::Looked() const {
    const auto& tables = *ConfigManager::instance;
    // The third tab has no table here, so it gives null, which Offer takes as type 0.
    return infoId == 0 ? tables.SkinConfig->GetInfo(skinId) : infoId == 1 ? tables.FloorConfig->GetInfo(floorId) : nullptr;
}

void SkinDlg::Offer() {
    const auto* info = Looked();
    const auto& data = AppData::instance();
    const int type = info ? info->type : 0;
    // Type 0 goes on and hides all three buttons. A type outside 0 to 4 leaves them as they were.
    if (type < 0 || type > ForAdverts) return;
    const bool owned = infoId == 0 ? data.lockPlayerBool[skinId] : data.lockDimianBool[floorId];
    buttomBtns[0]->SetActive(type == ForAdverts);
    buttomBtns[1]->SetActive(type == ForMoney && !owned);
    buttomBtns[2]->SetActive(type == ForSomethingElse);
    if (type == ForMoney) lPrice->text(std::to_string(info->price));
}

void SkinDlg::InitSkin(bool isFirst) {
    auto& data = AppData::instance();
    // On the first call the choice goes back to the skin that is worn; later calls keep what was
    // clicked.
    if (isFirst) skinId = data.nowPlayerId;
    Frame(skinId, data.lockPlayerBool, skinFrame, skinLock, skinAvator);
    for (int i = 0; i < skinFrame.count(); ++i)
        if (!data.lockPlayerBool[i]) LogInfo(Format("InitSkin{},{}", skinId, i));
    // Frame has just switched this figure on. One without an animator is left as it is.
    if (auto figure = skinAvator[skinId]->GetComponentInChildren<Animator>()) figure->Play("stand");
    Offer();
}

void SkinDlg::InitFloor(bool isFirst) {
    auto& data = AppData::instance();
    if (isFirst) floorId = data.nowDimianId;
    Frame(floorId, data.lockDimianBool, floorFrame, floorLock, floorAvator);
    Offer();
}

// Takes the price, marks the item owned and puts it on, or changes nothing and returns false.
// Having exactly the price is enough: 300 coins buy an item for 300 and leave 0. The item's id is
// also its place in the owned list.
bool SkinDlg::Buy(const SkinInInfo* info, List<bool>& owned, int& worn) {
    auto& data = AppData::instance();
    if (!info || info->type != ForMoney || owned[info->id] || data.moneyNum < info->price) return false;
    data.moneyNum -= info->price;
    owned[info->id] = true;
    worn = info->id;
    // Saved after all three changes, so the stored data doesn't hold a payment without its item.
    data.SaveData();
    return true;
}
// Puts on an item if it is owned. False means that nothing was changed or saved.
static bool Wear(const List<bool>& owned, int& worn, int id) {
    if (!owned[id]) return false;
    worn = id;
    AppData::instance().SaveData();
    return true;
}
void SkinDlg::BuySkin() {
    auto& data = AppData::instance();
    if (!Buy(ConfigManager::instance->SkinConfig->GetInfo(skinId), data.lockPlayerBool, data.nowPlayerId)) return;
    PlayerControl::instance->ShowPlayerObj();
    InitSkin(true);
}
void SkinDlg::BuyFloor() {
    auto& data = AppData::instance();
    if (Buy(ConfigManager::instance->FloorConfig->GetInfo(floorId), data.lockDimianBool, data.nowDimianId)) InitFloor(true);
}

void SkinDlg::BtnClickList(Ref<SceneObject> btn) {
    PlaySound(SoundId::UIBtn);
    const std::string name = btn->name();
    // The shortest name handled below, BtnExit, has 7 letters.
    if (name.size() < 7) return;
    LogInfo(name.substr(0, 7));
    auto& data = AppData::instance();
    // Reads the item's number from the end of a button's name: with 6 skins, "skinBtn3" gives 3,
    // while "skinBtn6" and a name without a number give nothing.
    auto numbered = [&](std::string_view start, int count) -> std::optional<int> {
        if (!name.starts_with(start)) return {};
        const auto number = ToInteger(std::string_view(name).substr(start.size()));
        return number && *number >= 0 && *number < count ? std::optional(int(*number)) : std::nullopt;
    };
    // The test is whether there is a number, not whether it is nonzero, so item 0 works too.
    if (auto skin = numbered("skinBtn", skinFrame.count())) {
        skinId = *skin;
        if (Wear(data.lockPlayerBool, data.nowPlayerId, skinId)) PlayerControl::instance->ShowPlayerObj();
        // Redrawn even if the skin isn't owned, to show its figure, lock and price.
        InitSkin(false);
    } else if (auto floor = numbered("floorBtn", floorFrame.count())) {
        floorId = *floor;
        Wear(data.lockDimianBool, data.nowDimianId, floorId);
        InitFloor(false);
    } else if (name == "BtnExit") Leave(anim, "CenterOut", [] { UIManager::instance->HideDlg<SkinDlg>(); });
    else if (name == "BtnSkin1") {
        infoId = 0;
        FreshInfo();
    } else if (name == "BtnFloor1") {
        infoId = 1;
        FreshInfo();
    } else if (name == "BtnTrailing1") {
        infoId = 2;
        FreshInfo();
    } else if (name == "BtnMoney" && infoId == 0) BuySkin();
    else if (name == "BtnMoney" && infoId == 1) BuyFloor();
}

}
