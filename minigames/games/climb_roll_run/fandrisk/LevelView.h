#pragma once
#include "engine/ui/graphic.h"
#include "minigames/games/climb_roll_run/fandrisk/GameManager.h"

namespace Fandrisk {

// The level's screen: title, lives, two lines of hints, a toast, and the buttons to start anew and to leave.
class LevelView : public kits::CourseView {
public:
    Ref<Transform> _lifeGroups;
    bool canToast = false;  // once a run
    Ref<Transform> toastTra;
    Vector3 toastPos;
    Ref<Text> promptStr1, promptStr2;

    void Awake() override;
    void UpdateLife(int curLife, int maxLife);
    void Toast();
    void OnAnimationComplete();
    void OnHideToast();
    void OnReset();
};

class GameEndView : public kits::GameEndView {};

}
