#pragma once
#include "engine/animation/animator.h"
#include "engine/physics/physics.h"
#include "minigames/games/climb_roll_run/orvinta/MyGameManager.h"

namespace Orvinta {

// A ball of either pole: lands on the top knife, rests for 0.2 s, bounces. A landing soon after a clean throw is graded from
// 1 to 4, the sooner the better, and makes the next bounce a strong one.
class BallScr : public Component {
public:
    Ref<RigidBody> rig;
    bool istan = false;  // rests on a knife
    float istinetimezon = 1, istinetime = 0;
    bool iszha = false;    // burst
    bool qiutype = false;  // which of the two looks
    Ref<SceneObject> ball1, ball2, zhappp, doubleeff, douBaoff;
    Ref<Animator> isani;                      // of the look in use
    int chadengji = 0;                        // grade of the last landing
    float zhux = 1.5f;                        // beside its pole; the AI's is negative
    float chadaotimezon = 1, chadaotime = 0;  // since the last clean throw, two units a second
    int chahca = 0;                           // strong bounces in a row
    bool isflag = false;                      // has landed once
    int iancha = -1;                          // clean throws since the last landing

    int Liancha() const { return iancha; }
    void Liancha(int v);

    void Awake() override;
    void Start() override;
    void FixedUpdate() override;
    void Update() override;
    void OnTriggerEnter(Ref<Collider> other) override;
    void Onset(float chuzhi);
    void TanShe();                                       // the bounce
    void BeiZha(float end_x, float end_y, float end_z);  // a knife bursts it
    void HuiFu();
    void Hidebaozha();

private:
    void BouncePlayers();
    void BounceAIs();
    void Launch(float speed, bool strong);
    int Grade();
};

// Which side a ball is on; added by the spot where it starts.
class PlayerBallScr : public Component {
public:
    Ref<BallScr> ball;
    float zhux = 1.5f;
    void Start() override;
};
class AIBallScr : public Component {
public:
    Ref<BallScr> ball;
    float zhux = -1.5f;
    void Start() override;
};

// Where a ball starts.
class ChanBall : public Component {
public:
    bool isplay = false;  // the player's
    void Start() override;
};

// The labels of the four grades.
class ComboScr : public Component {
public:
    float isspeed = 0, istinetimezon = 1, istinetime = 0;
    bool isdon = false;  // a label stands
    bool isani = false;  // one shows or grows

    void Start() override;
    void Update() override;
    void ShowCombo(int dengji);

private:
    void Show(int grade);
};

}
