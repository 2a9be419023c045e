#pragma once
#include "minigames/games/races_and_runners/zelvorin/base/SoundSys.h"
#include "minigames/games/races_and_runners/zelvorin/base/UIMgr.h"

namespace ZelvorinEnter {

class SwitchUI : public Component {
public:
    Ref<SceneObject> openGo, closeGo;
    bool isOpen = true;

    void InitData(bool isFlag);
    void OnHandleClick(Callback<void()> cb);
};

class SettingDlg : public Dlg {
public:
    Ref<SwitchUI> voiceSwitch, vibrateSwitch;  // the first for music and effects together

    void Refresh();
    void Btn_OnVibrateSwitchClick();
    void Btn_OnVoiceSwitchClick();
    void Btn_OnExitClick() { Close(); }
    void Btn_OnExitGameClick();
    void OnEnable() override;
};

}
