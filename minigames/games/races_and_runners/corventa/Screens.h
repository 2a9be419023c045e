#pragma once
#include "engine/animation/tween.h"
#include "engine/ui/graphic.h"
#include "minigames/games/races_and_runners/corventa/GameManager.h"

namespace Corventa {

// The level's screen: its number, the speed, how far the player has come, and the buttons to start anew and to give up.
class LevelView : public kits::CourseView {
public:
    Ref<Text> levelText, speedText;
    Ref<RectTransform> progressBg, progress;
    Tween _tweener;        // the speed, counting
    float totalWidth = 0;  // of a full bar

    void Awake() override;
    void UpdateProgress(float progressNum);
    void OnUpdateSpeed(float oldSpeed, float speed, bool isUp);
    void OnReset();

private:
    void Fill(float width);
};

class GameEndView : public kits::GameEndView {};

}
