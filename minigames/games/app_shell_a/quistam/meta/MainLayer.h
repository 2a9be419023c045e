#pragma once
#include "minigames/games/app_shell_a/quistam/QuistamEnter.h"

namespace QuistamEnter {

// The screen before a run: the board of guns, the start button, and the way to the other screens.
class MainLayer : public MonoSingleton<MainLayer, BaseLayer> {
public:
    Ref<Animation> anima;
    Ref<SceneObject> maskTip;  // a task's reward waits
    Ref<SceneObject> DaliyBtn;
    Ref<Text> nowLv;
    Ref<SceneObject> _DressPack, _dressModel, _GunPack, TablePack, _BuildPack, _buildModel;  // other pages, and what they show
    Ref<SceneObject> sceneTip;                                                               // something can be built
    List<Ref<Animator>> animators;                                                           // the figures of the costumes
    Ref<class GuideBuyTankBtn> guideBuyTankBtn;
    int _lv = 1;  // the gun that the level asks for
    double tempCoin = 0;
    uint64_t _time = 0;

    void OnShow(Value obj) override;
    void OnHide(Callback<void()> callback) override;
    void OnBtnListener(Ref<SceneObject> btn);  // opens the page or dialog that the button is named after
    void CloseAll();
    void CheckLv() { _lv = ConfigManager::instance->Level(AppData::Instance().CurrentPoint).gunLv; }
    void CheckMask();
    void StartBtn();
    void FreshTake();
    void CoinBeat();
    void CoinCollect(double count);
    void DiamondsCollect(double count);
    double OfflineCoin();
    void ShowDlgOffline();
    Routine IShowDlgOrder();  // what comes up with the screen
    void ProfitRate() { Again(profitRateCor, Boost()); }
    void QuickRate() { Again(quickRateCor, SpeedUp()); }
    void ShowAirportManager();
    void OnRefresh();  // balances and marks
    void RefreshNum() { OnRefresh(); }
    void DelAreaPlane(double) {}  // a recycled gun pays nothing: else money could be made by buying guns
    void ShowCurExp() {}
    void GetTankCoin() {}
    void HideAirportManager() {}
    void HideQirdrop() {}
    void StartGame() {}
    void ShowHide() {}
    void OnSliderChange(float value) { SoundManager::instance->volume(value); }
    void OnToggleChange(bool isSelect) { LogInfo(isSelect ? "isSelect..True" : "isSelect..False"); }

private:
    void TakeTouches(bool takes);
    void Again(RoutineHandle& running, Routine anew);
    Routine Begin();
    Routine Boost();
    Routine SpeedUp();
    RoutineHandle profitRateCor, quickRateCor;
    bool isScaleCoin = false, leaves_ = false;
};

double AwayIncome();    // for the time that was measured last
int64_t BoardIncome();  // a second

// The five tabs below.
enum class BottomType { taskBtn, roleBtn, gunBtn, luckDrawBtn, shopBtn };
class MainBotton : public MonoSingleton<MainBotton> {
public:
    List<Ref<SceneObject>> BgList, textList;
    List<Ref<Transform>> iconList;
    int showId = 2;

    void Show(bool shop);
    void OnBtnListener(Ref<SceneObject> btn);
    static void Home();  // the guns' tab again, when a page closes
    void OnEnable() override {
        showId = 2;
        Show(false);
    }
};

// The top bar: coins, diamonds and the settings.
class TopDlg : public MonoSingleton<TopDlg, BaseDlg> {
public:
    Ref<Animation> anima;
    Ref<SceneObject> coinImg, diamondsImg;
    Ref<Text> coinCount, diamondsCount;
    int idType = 0;  // the advert asked for: 0 diamonds, 2 a revival

    void OnShow(Value obj) override;
    void Hide();
    void RefreshUI();
    void OnBtnListener(Ref<SceneObject> btn);
    void AdDiaBack(bool success);
};
void ShowTop();
void RefreshTop();

class SettingUpDlg : public BaseDlg {
public:
    Ref<Animation> anim;
    Ref<Toggle> music, power, shock;
    void OnShow(Value obj) override;
    void OnBtnListener(Ref<SceneObject> btn);
};

// Sounds when its room is opened.
class BottomBtnSound : public Component {
public:
    enum class Room { DressBtn, MainBtn, GunBtn, TableBtn };
    Room type{};
    void OnEnable() override;
};

// A piece of the way through the levels.
class PointShow : public Component {
public:
    int _index = 0;  // its level's row, from 0
    Ref<SceneObject> show_normal, normal, show_boss, boss, notBoss, passBoss, current;
    void Show(int place, int now, bool isBoss);
};

// Where the player stands in a stage of twenty levels.
class SceneInfo : public Component {
public:
    Ref<Image> currentScene, nextScene;
    List<Ref<PointShow>> points;
    void OnEnable() override;
};

}
