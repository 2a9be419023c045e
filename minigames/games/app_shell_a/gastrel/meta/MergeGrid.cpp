#include "minigames/games/app_shell_a/gastrel/meta/MergeGrid.h"
#include "minigames/games/app_shell_a/gastrel/meta/Dialogs.h"
#include "minigames/games/app_shell_a/gastrel/meta/MainLayer.h"
#include "minigames/games/app_shell_a/gastrel/meta/Timers.h"
#include "minigames/kits/shell_a/SmallScreens.h"

DESCRIBE(GastrelEnter::Box, shella::MergeSlot) {}
DESCRIBE(GastrelEnter::LayoutBox, shella::MergeLayout) { STATICS(instance) }
DESCRIBE(GastrelEnter::DragOnPic, shella::MergeItem) {}
DESCRIBE(GastrelEnter::DelArea, shella::RecycleArea) {}
DESCRIBE(GastrelEnter::AirportManager, shella::MergeGrid) { STATICS(Instance) }

namespace GastrelEnter {

void AirportManager::Awake() {
    MergeGrid::Awake();
    Instance = this;
}
void AirportManager::OnDestroy() {
    if (Instance.object() == this) Instance = nullptr;
}

void AirportManager::SaveAirInfo() {
    MergeGrid::SaveAirInfo();
    AppData::instance().SaveData();
}

void AirportManager::TellDrag(bool begins) const {
    copyOfGastrel.events->TriggerEvent(begins ? EventKey::EventShowDel : EventKey::EventHideDel);
}

void AirportManager::OnMerged(int id) {
    PlaySound(SoundId::Merge);
    auto& highest = AppData::instance().curMaxTankLevel;
    if (highest < id) ++highest;
    MainLayer::instance->AddMergeCount();
}

void BuyBoard() {
    auto& ui = *UIManager::instance;
    auto& data = AppData::instance();
    if (!LayoutBox::instance->GetEmptyBox()) ui.ShowDlg<shella::TipDlg>(data.des);
    else if (TimeMergeManager::Ins->ReduceCreateCount()) {
        AirportManager::Instance->CreatePlane(data.GetMergeCreateLev());
        AirportManager::Instance->SaveAirInfo();  // with the allowance
    } else ui.ShowDlg<FullTankDlg>();
}

}
