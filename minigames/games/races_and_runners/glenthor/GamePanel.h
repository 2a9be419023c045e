#pragma once
#include "engine/animation/tween.h"
#include "engine/ui/graphic.h"
#include "minigames/games/races_and_runners/glenthor/GlenthorManager.h"

namespace Glenthor {

// The screen: guide, level, progress, the pole's weight above the runner, the time left of a boost, tips.
class GamePanel : public Component {
public:
    Ref<Canvas> canvas;
    Ref<Image> green;             // progress
    Ref<Text> tipsText;           // the guide's text
    Ref<Image> finger;            // its parent is the guide
    Ref<Image> speedUpFillImage;  // its parent is shown while it runs
    Ref<PlayerController> playerController;
    Ref<Text> levelNum;
    Ref<Image> greenPowerFill, redPowerFill, redBg;  // the weight, in both colours; behind them when it is too much
    Ref<Text> currentNumText;
    Ref<RectTransform> powerRect;
    int currentNum = 0;  // kilograms
    Tween tween;
    Ref<Text> tipText;  // its parent is the tip's box
    TweenSequence flashAnimationSeq;
    std::string chaozhong = "超重";  // too heavy
    std::string str1 = "快跑！后面快塌了！", str2 = "滑道间隙会慢慢变宽！", str3 = "前面有锯齿，注意躲避！", str4 = "前方道路变窄！",
                str5 = "小心前面的岩浆块！", str6 = "前面有墙体障碍,要控制木棍的长度！", str7 = "前面有弯道！", str8 = "前面有弹板！",
                str9 = "小心前面的藤曼!", str10 = "小心前面的地刺!", str11 = "小心前面的小刀!", str12 = "滑动屏幕开始游戏";
    Ref<Camera> gameCamera;
    Vector2 uisize;

    void Start() override;
    void LateUpdate() override;
    void OnDestroy() override;
    void InitLevel(int level, Ref<TextAsset> langtext);
    void FillProcess(float fillAmount) { green->fillAmount(fillAmount); }
    void ShowTipsText(int type);
    void CloseGuide(Glenthor::GameState state);
    void DoFontRectMove(float) {}
    void PowerPanelChange(float num);
    void ShowSpeedupCountDown(float time);

private:
    void ReadTexts(Ref<TextAsset> table);
    void ShowWeight(int kilograms);
    Vector2 OnCanvas(Vector3 world);
    static void Show(const Ref<Component>& part, bool on) { part->object->SetActive(on); }
    static Ref<Transform> Around(const Ref<Component>& part) { return part->transform->parent(); }

    RoutineHandle hiding_;
};

}
