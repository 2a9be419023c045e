#pragma once
#include "minigames/games/climb_roll_run/orvinta/MyGameManager.h"

namespace Orvinta {

class BallScr;
class DaoziScr;

// What the two throwers share. Knife i belongs to slot i; the knife for slot `chanum` waits to be thrown, those below it stick.
class KnifeThrower : public Component {
public:
    List<Ref<DaoziScr>> _arrdao;
    List<Ref<SceneObject>> _caoarr;  // a groove for each slot, shown when it is filled
    int chanum = 0;
    int tuonum = 0;                   // colour of the next knife
    Ref<SceneObject> miaozhun;        // aim marker
    float batime = 0, batimezon = 1;  // the clock of pulling out
    float daojianju = 0.5f;
    int banumzon = 4, banum = 4;  // knives that a mistake costs, less one; those left

    virtual void Getdao() = 0;  // makes the knife for slot chanum
    void ShowMiaoZhun();
    void ShowCao();
    virtual void BaChuOnedao();    // pulls one out
    virtual void BadaoOver() = 0;  // throws again

protected:
    int Slots() const;
    bool Full() const { return chanum >= Slots(); }
    void MakeGrooves(const Ref<SceneObject>& groove);
    void AddKnife(const Ref<SceneObject>& knife, float x, bool player);
    // The knife for the next slot comes up, unless the throw before it was blocked. False: the pole is full.
    bool NextKnife(bool blocked);
    void PullOut(float pace);  // in each frame after a mistake
};

// The screen under the finger: while it is down, a knife flies every tenth of a second.
class EventClick : public Component {
public:
    static bool iskaishi;  // throwing is allowed
    bool isdian = false;
    float istinetimezon = 1, istinetime = 1;

    void OnPointerDown(PointerEvent&) override;
    void OnPointerUp(PointerEvent&) override { isdian = false; }
    void Update() override;
    void Kavro();
};

// The player's thrower. A knife under the ball becomes its next step; one at its height stabs it and costs a life; one that
// meets a red sting breaks. Both mistakes cost knives.
class ChaDao : public KnifeThrower {
public:
    bool isdianclick = true;  // false while knives are pulled out
    float chux = 3.3f;        // where new knives wait

    bool isclick() const { return isdianclick; }
    void isclick(bool v) { isdianclick = v; }

    void Awake() override;
    void Start() override;
    void Update() override;
    void Getdao() override;
    void OnsetChadao();  // the game throws the first knife
    void gewage();
    void Chayidao();
    void HuanBa();
    void BaChudao();
    void BaChuOnedao() override;
    void BadaoOver() override;

private:
    void ThrowUnderBall(Ref<DaoziScr> knife);
    void Stab(Ref<DaoziScr> knife);
    void Arrived(float height);
    void Broke(int slot, float height);
    void Spark(Ref<SceneObject> spark, float height);
};

}
