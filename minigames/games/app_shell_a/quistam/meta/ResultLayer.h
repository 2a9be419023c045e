#pragma once
#include "engine/ui/graphic.h"
#include "minigames/games/app_shell_a/quistam/QuistamEnter.h"

namespace QuistamEnter {

// How a run went that ended at a shop's door: kills, head shots, and coins for them.
class ResultLayer : public MonoSingleton<ResultLayer, BaseLayer> {
public:
    bool isTouch = false;  // a button was taken
    Ref<SceneObject> EndShopUI, BG, isHostageDead, AdNextBtn, Pass, Failed, endPos;
    Ref<Text> diaText, point, coinText, getCoin, killText, getCoinText, getCoin5Text, headPer, moreDia;
    Ref<Animation> resultAnima, black;
    Ref<Transform> startPos;
    int coinNum = 0, moreNum = 0;  // the reward, and its part for head shots

    void OnShow(Value obj) override;
    void OnBtnListener(Ref<SceneObject> btn);
    void Cover(Callback<void()> then);  // by a black fade

private:
    void Reward();
    void Outcome();
    void Leave(bool collects, bool fromStart, bool replay);
};

}
