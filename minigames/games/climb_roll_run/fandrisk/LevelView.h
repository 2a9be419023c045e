#pragma once
#include "engine/device/sound.h"
#include "engine/ui/graphic.h"
#include "minigames/games/climb_roll_run/fandrisk/GameManager.h"

namespace Fandrisk {

// The level's screen: title, lives, two lines of hints, a toast, and the buttons to start anew and to leave.
class LevelView : public Component {
public:
    Ref<Transform> _lifeGroups;
    bool canToast = false;  // once a run
    Ref<Transform> toastTra;
    Vector3 toastPos;
    Ref<Text> promptStr1, promptStr2;

    void Awake() override;
    void UpdateLife(int curLife, int maxLife);
    void OnClickReset();
    void OnClickGoBack();
    void Toast();
    void OnAnimationComplete();
    void OnHideToast();
    void OnReset() { canToast = true; }
};

// A banner at the end of the run.
class GameEndView : public Component {
public:
    Ref<AudioSource> audioSource;
    int EndType = 1;  // 1 defeat, 2 win

    void Awake() override;
    void OnDestroy() override;
    void OnDefeat();
    void OnWin();
    void OnAnimationComplete();

private:
    void Show(bool restart);
};

}
