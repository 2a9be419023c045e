#pragma once
#include "engine/ui/graphic.h"
#include "minigames/games/action/yorbinth/GameManager.h"

namespace Yorbinth {

// The aim: it lies on the weapon, points along the swipe, and its bar grows with it. A lesson's finger can lead it too.
class TouchRotateUI : public Listener {
public:
    static constexpr float minDis = 60, maxDis = 260;  // pixels of a swipe that count

    Ref<RectTransform> rectTransform, childRectTrans;  // itself and its bar
    Vector2 startPos, direction{0, 1};
    float dis = 0;         // how strong the throw is
    bool isGuide = false;  // follows the lesson's finger
    Ref<RectTransform> finger;

    void Awake() override;
    void LateUpdate() override;

    void StartThrowWeapon();
    void DuringThrowWeapon();
    void FinishThrowWeapon();
    void GameOver();
    void ShowGuide(Vector2 point, Ref<RectTransform> finger);
    bool RectZ() const;  // points along the lesson's arrow, within 5 degrees

private:
    void PointAlong(Vector2 swipe);
    Vector2 pressed_;  // where the finger came down
};

// Shows how to play: a finger that makes the swipe, and a line of text.
class GuidePanel : public Component {
public:
    Ref<TouchRotateUI> touchRotateUI;
    Ref<RectTransform> finger;
    Ref<Text> contenttext;
    int step = 0;  // 0 the first press is awaited, 1 its release, 2 the next press, 3 nothing more

    void Awake() override;
    void Start() override;
    void Update() override;
    void OnDestroy() override;

    void StartGuide();
    void ToGuidTwo();
    void HideGuid();

private:
    void WatchHeight();
    Tween fingerSq;
    float timeNum = 0;  // since the weapon's height was last looked at
};

// The level's number, the enemies or the boss's health, and the lessons' arrow and spotlight.
class GamePanel : public Listener {
public:
    Ref<Text> lvText;
    Ref<Transform> normalLevelBg, bossLevelBg;  // their first children are copied, one for each enemy or part of the health
    Ref<GuidePanel> guidePanel;
    Ref<RectTransform> qzArrow, mask, qzDing;  // the arrow, the spotlight, and what stands at the arrow's tip
    int currentNum = 0, maxNum = 0;            // the next one to change, and how many there are

    void Awake() override;
    void Start() override;

    void Init(int level, bool isBosslevel, int maxEnemyNum);
    void UpdateEnemyNum();
    void UpdateBossHealth();
    void OpenGuide();
    void ReStratGuide() { OpenGuide(); }
    void ShowArrow();
    void ShowArrowTwo();
    Vector2 WorldToUguiInRect(Vector3 worldPos) const;  // from the canvas's middle

private:
    bool boss_ = false;
};

}
