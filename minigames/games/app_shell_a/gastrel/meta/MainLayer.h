#pragma once
#include "engine/ui/controls/controls.h"
#include "minigames/games/app_shell_a/gastrel/GastrelEnter.h"
#include "minigames/kits/shell_a/Money.h"

namespace GastrelEnter {

// The screen before a run, with the merge grid, the start button and the way to the other screens.
class MainLayer : public MonoSingleton<MainLayer, BaseLayer> {
public:
    Ref<Text> lLev, strGuide;
    List<Ref<SceneObject>> soundType, vibrationType;  // shown while it is on, while it is off
    Ref<Button> createBtn;                            // buys a board; beside it the allowance, and how long the next one takes
    Ref<Text> lCreateCount, lCreateTime;
    Ref<Image> createTimePro;

    void OnShow(Value obj) override;
    void OnHide(Callback<void()> callback) override;
    void OnBtnListener(Ref<SceneObject> btn);
    void SetType();
    void ShowMerge();
    void AddMergeCount();  // a merge earns a tile for the next run

private:
    void StartRun();
};

// The top bar: money, red packets, and the button of the timed red packet.
class TopMoney : public MonoSingleton<TopMoney> {
public:
    Ref<RectTransform> moneyIcon, RedPacketIcon;
    Ref<Text> moneyNum, RedPacketNum, lCDPacket;
    Ref<SceneObject> ImgRedPointPacket, ImgCDPacketBg;
    Ref<Button> btnCDPacket;
    Vector2 redPacketPosOnButtom;  // the red packets' icon, in canvas units from the middle of the lower edge

    void RefreshMoney();
    void RefreshRedPacket();
    void OnBtnListener(Ref<SceneObject> btn);
    Vector2 GetPosOfRedPacketOnButtom() const { return redPacketPosOnButtom; }

    void Awake() override;
    void OnEnable() override;
    void OnDestroy() override;

private:
    shella::Balance money_, redPackets_;
};

bool RunIsBusy();  // a run is shown that no button may disturb

}
