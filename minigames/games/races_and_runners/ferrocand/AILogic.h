#pragma once
#include "minigames/games/races_and_runners/ferrocand/Bike.h"

namespace Ferrocand {

// The computer's bike: takes its wheels from a table, slow ones when it is well ahead, fast ones when it is well behind.
class AILogic : public Bike {
public:
    struct Tires {
        int TireID = 0;
        float fspeed = 0;     // speed class
        List<Vector3> Point;  // in the pad's units
    };
    static List<Tires> dataList;

    bool countdown = false;  // it has had wheels, frames are counted
    bool firstdraw = true;   // it hasn't yet
    bool startmove = false;  // it has wheels
    float swimPower = 0;     // the speed class of its wheels
    bool fastmode = false;   // hard
    bool Chasemode = false, Waitmode = false;
    int ftime = 0;         // frames since it changed wheels
    float changetime = 0;  // seconds until it changes them again

    void Awake() override;
    void Start() override;
    void Update() override;
    void Onset() override;
    void StopMove() override;
    void ClearRig() override;
    void SetFly(bool isfly) override;
    void StartsuperAI();
    void EndsuperAi() { fastmode = false; }
    void ChangeTire(int shape);
    void OnchangeTire();
    void Onfastmode();
    void OnDismode();
    void TireCreate(int count);
    void BurntireFront() override { BurnAxle(FR, FL); }
    void BurntireBack() override { BurnAxle(BR, BL); }
    float GetSpeed() const override { return swimPower; }

private:
    void BurnAxle(Ref<Transform> right, Ref<Transform> left);
};

}
