#pragma once
#include "engine/animation/animator.h"
#include "engine/ui/graphic.h"
#include "minigames/games/races_and_runners/zelvorin/base/SoundSys.h"
#include "minigames/games/races_and_runners/zelvorin/base/UIMgr.h"

// What is bought with gold for good, and the gold and stamina that come with time.
namespace ZelvorinEnter {

enum class PropertiesType { Damage, Hp, CoinMultiplier };

// A button of one upgrade.
class PropertiesItem : public Component {
public:
    PropertiesType type = PropertiesType::Damage;
    Ref<Text> propertiesNum, coinNum;
    Ref<SceneObject> coinMaskGo, fullGo, upGradeHintGo, levelUpEffect;  // too dear; at its end; can be had; after a free one
    Ref<Animation> iconAni, upGradeAni;

    void Refresh();
    void LevelUpClick();
    void LevelUpFree();
    void UpdateStatictis();
    void OnEnable() override;
    void OnDisable() override;

private:
    void LevelUp();

    bool isFull = false;
    int price = 0;
};

// The player's gold, keys and stamina.
class MoneyBar : public Component {
public:
    Ref<Text> goldText, keyText, powText;
    void Refresh();
    void OnEnable() override;
    void OnDisable() override;
    void Update() override;

private:
    int shownPow = -1;
};

// Gold that gathers for up to four hours, also while the app is closed.
class FreeGoldShow : public WithInstance<FreeGoldShow> {
public:
    static constexpr int DayTotalTime = 14400;
    Ref<Image> _fillImage, _circleFillImage;  // of the four hours; of the time to the next look
    Ref<Text> _curGoldNumText;
    float countTime = 10;
    Ref<SceneObject> earningEffectGo;

    void RefreshEarningState();
    void GetAwardRefresh();
    void Btn_OnOffLineEarningTipClick();
    void PlayEarningAnimation();
    double CurGoldNum() const { return _curGoldNum; }
    void OnEnable() override;
    void Update() override;

private:
    double _dayCurTime = 0, _curGoldNum = 0;
    bool isFull = false;
    float curTime = 0;
};

class OffLineEarningDlg : public Dlg {
public:
    Ref<Text> goldText;
    int awardGold = 0;

    void Btn_OnNormalAwardClick() { GetAward(1); }
    void Btn_OnVedioAwardClick();
    void CallBack(bool isSuccess);
    void GetAward(int multip);
    void Btn_OnCloseClick() { Close(); }
    void OnEnable() override;

protected:
    void OnParam(const Params& p) override;
};

// Stamina for an advert.
class PowNumDlg : public Dlg {
public:
    void GetPowByWatchVideo();
    void CallBack(bool isSuccess);
    void Btn_OnExitClick() { Close(); }
    void OnEnable() override;
};

// Gold for an advert, when there is too little for an upgrade.
class SupplyDlg : public Dlg {
public:
    Ref<Text> goldNumberText;
    int goldNumber = 0;

    static int Offer(int heightestLevel, int rank);
    void Btn_OnGetClick();
    void CallBack(bool isSuccess);
    void Btn_OnExitClick() { Close(); }
    void OnEnable() override;
};

}
