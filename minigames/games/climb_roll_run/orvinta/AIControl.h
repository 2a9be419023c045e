#pragma once
#include "minigames/games/climb_roll_run/orvinta/ChaDao.h"

namespace Orvinta {

// The opponent: throws knives in bursts, with pauses between them, and a long burst at each strong bounce of its ball.
class AIControl : public Component {
public:
    int nandu = 0;        // 1: holds a throw that would stab its own ball
    bool isdian = false;  // a burst runs
    float istinetimezon = 1, istinetime = 1;
    int kavromax = 4, kavronum = 0, kavroRandown = 1;  // longest burst; throws of this one; allowed, less one
    bool istime = false;                               // a pause runs
    float isjilutimezon = 7, isjilutime = 0, isjiluRandown = 0;
    static bool isAIcombo;   // the next bounce of its ball is a strong one
    bool isgameover = true;  // until the player's first touch

    void Awake() override;
    void Start() override;
    void Update() override;
    void PanKavro();
    void Kavro();
    bool IszhaBall() const;
    void StarGame();
    void PeiZhiKavro();
    void GameOver();
    void RandowmKavro();
    void KavroOver();

private:
    void Burst(int throws);
};

// The AI's thrower. No lives: a stab costs it knives.
class AIChaDao : public KnifeThrower {
public:
    bool isclick = true;  // false while knives are pulled out
    float chux = -3.3f;

    void Awake() override;
    void Start() override;
    void Update() override;
    void Getdao() override;
    void OnsetChadao();
    float DangQianY() const;
    void Chayidao();
    void BaChudao();
    void BaChuOnedao() override;
    void BadaoOver() override;

private:
    void Arrived(int slot, float height, bool blocked);
};

}
