#pragma once
#include "minigames/games/races_and_runners/zelvorin/meta/Awards.h"

// The three tasks of the day, and the daily sign-in.
namespace ZelvorinEnter {

class TaskDlg;

// A task's row.
class TaskItem : public Component {
public:
    int taskIndex = 0;
    Ref<Text> mesText, fillText, goldText, liftText;
    Ref<Image> fillImage, skinImage;
    Ref<SceneObject> goldGo, liftGo, getGo, getHintGo;  // gold, stamina; claimed, to be claimed
    Ref<Transform> modeParent;
    List<Ref<Sprite>> getLoadSprite, loadSprite;  // 1 when it can be claimed

    void InitData(int index);
    void Refresh();
    void Btn_OnGetAwardClick();
    static int GetGoldNumber();  // the unit of gold rewards

private:
    bool Full() const;
    int Worth() const;
    Ref<SceneObject> mode;
};

class TaskDlg : public Dlg {
public:
    Ref<SceneObject> itemGo;
    Ref<Transform> group;
    Ref<Text> timeText;

    void Btn_OnExitClick() { Close(); }
    void OnEnable() override;
    void Update() override;

private:
    List<Ref<SceneObject>> itemList;
};

enum class DayType { One = 1, Two, Three, Four, Five, Six, Seven };
class SignInDlg;

// A day of the calendar.
class SignInItem : public Component {
public:
    DayType dayType = DayType::One;
    Ref<Text> dayText, mesText;
    Ref<SceneObject> goldIcon, powIcon, maskGo, selectGo, gouGo;  // not yet open, today's, taken
    Ref<Image> trailImage, gunImage, loadImage;
    Ref<Transform> modeParent;
    List<Ref<Sprite>> loadSprites;

    void InitData(int row, int index);
    void RevertData();
    void Refresh();
    void GetAwardClick(int mul);
    void Btn_OnGetAwardClick() {}
    int Row() const { return row_; }
    void OnEnable() override;
    void OnDisable() override;

private:
    const SignInInfo* Info() const { return TaskMgr::Instance().GetSignInInfo(row_); }
    bool IsToday() const;

    int row_ = 0;  // in the table
    Ref<SceneObject> mode;
};

class SignInDlg : public Dlg {
public:
    Ref<SceneObject> exitGo, doubleGo, normalGo, overGo;
    List<Ref<SignInItem>> itemList;

    void InitItem();
    void GetAward(int multiple);
    void Btn_OnGetAwardClick() { GetAward(1); }
    void Btn_OnDoubleGetAwardClick();
    void CallBack(bool isSuccess);
    void Btn_OnExitClick() { Close(); }
    void OnEnable() override;
};

}
