#pragma once
#include "engine/ui/controls/controls.h"
#include "minigames/games/app_shell_a/gastrel/meta/Dialogs.h"

namespace GastrelEnter {

// An amount that could be withdrawn.
struct WithdrawConfigs {
    int id = 0;
    std::string balance;  // in yuan
    int type = 0;         // 1: so many times only
    int residue = 0;      // times left
    int daysUp = 0;       // 1: no more today
};

class TixianItem;

// The red packets' balance. Its buttons only log: no payment service is bound, and nothing fills its lists.
class TixianDlg : public BaseDlg {
public:
    static inline Ref<TixianDlg> Ins;
    Ref<Animation> anim;
    Ref<Text> lRedPacket, lPrice, lWX;
    Ref<SceneObject> tab0, tab1, RecordInfo;
    Ref<Image> BtnTab0, BtnTab1, BtnTixian;
    Ref<Button> btnWX;
    List<WithdrawConfigs> wdCfigList;
    List<Ref<TixianItem>> itemList;  // for each of them
    List<int> tabIdxs{-1, -1};       // the chosen one of each tab
    int lastId = -1;

    void OnShow(Value obj) override;
    void OnHide() override;
    void BtnClickList(Ref<SceneObject> btn);
    void OnFreshRedPacket();
    void FreshTabInfo(int id);
    bool CheckTip(int id) const;
    void FreshTab1Cover();
    void FreshBtnTabScale();
    void FreshWxBtn();

    void Awake() override;
    void OnDestroy() override;

private:
    void ShowTab(int tab);
    void Withdraw();
    RunHold hold_;
};

class TixianItem : public Component {
public:
    Ref<SceneObject> imgCount, cover;  // the second marks the chosen one
    Ref<Text> lCount, lYuan;
    WithdrawConfigs withdrawConfigs;
    Ref<TixianDlg> tixianDlg;
    int id = 0;

    void Init(const WithdrawConfigs& configs, Ref<TixianDlg> parent, int index);
    void Fresh();
    void OnClick(Ref<SceneObject> btn);
};

// A line of the record of withdrawals.
class RecordItem : public Component {
public:
    Ref<Text> lRecordTime, lRecordPrice, lRecordState;
    void OnClick() { LogInfo("OnClick---"); }
};

}
