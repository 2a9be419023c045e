#pragma once
#include "engine/physics/physics.h"
#include "engine/ui/graphic.h"
#include "minigames/games/line_drawing/meridole/MeridoleEnter.h"

namespace Meridole {

constexpr float countTime = 6;  // seconds, in every level

struct GameData {
    // 0, 1: one of two single figures on level ground; 2, 3: the pair on a slope, down or up the screen
    static int newlevel(int levelId);
};

// The referee, on the couple: what touches it loses the level, and the end of the countdown wins it.
class GameDetermine : public Part {
public:
    Ref<Transform> transPlayer;  // the figure of this level, one of three children
    int nnum = 0;                // its variant

    void Start() override;
    void Update() override;
    void OnCollisionEnter(const Collision&) override;
    void Playerlct();  // to the end of the path

protected:
    virtual void Lose();
};

// One of the pair: it falls by itself.
class Couplayer : public Part {
public:
    void OnCollisionEnter(const Collision&) override;
};

// Seconds left, shown once the attackers are on their way.
class CountDown : public Part {
public:
    Ref<Image> CountImage;
    Ref<Text> texTimer;
    float fSecond = countTime, fCount = countTime;  // at first, now
    bool canCount = true;                           // has not begun

    static bool CountOver() { return MeridoleLevelEnter::Ins() && MeridoleLevelEnter::Ins()->CountOver; }  // for scripts
    void Start() override;
    void Update() override;
    void TimeCount();

protected:
    virtual void Begin();
    virtual void Show(bool shown);
};

}
