#include "minigames/games/races_and_runners/zelvorin/meta/Settings.h"
#include "engine/device/app.h"

DESCRIBE(ZelvorinEnter::SwitchUI, engine::Component) {
    FIELDS(openGo, closeGo)
    STATE(isOpen)
    METHODS(InitData, OnHandleClick)
}
DESCRIBE(ZelvorinEnter::SettingDlg, ZelvorinEnter::Dlg) {
    FIELDS(voiceSwitch, vibrateSwitch)
    METHODS(Refresh, Btn_OnVibrateSwitchClick, Btn_OnVoiceSwitchClick, Btn_OnExitClick, Btn_OnExitGameClick)
}

namespace ZelvorinEnter {

void SwitchUI::InitData(bool isFlag) {
    isOpen = isFlag;
    openGo->SetActive(isOpen);
    closeGo->SetActive(!isOpen);
}
void SwitchUI::OnHandleClick(Callback<void()> cb) {
    InitData(!isOpen);
    cb.Try();
}

void SettingDlg::OnEnable() {
    Refresh();
    Dlg::OnEnable();
}
void SettingDlg::Refresh() {
    vibrateSwitch->InitData(SoundManager::Instance().GetCurVibrateState());
    voiceSwitch->InitData(SoundManager::Instance().GetCurVoiceState());
}
void SettingDlg::Btn_OnVibrateSwitchClick() {
    vibrateSwitch->OnHandleClick([] { SoundManager::Instance().SetVibrateStatus(); });
}
void SettingDlg::Btn_OnVoiceSwitchClick() {
    voiceSwitch->OnHandleClick([] {
        SoundManager::Instance().SetBgMusicStatus();
        SoundManager::Instance().SetSoundEffectStatus();
        SoundSys::Instance->refresh();
    });
}
void SettingDlg::Btn_OnExitGameClick() {
    Quit();
    Close();
}

}
