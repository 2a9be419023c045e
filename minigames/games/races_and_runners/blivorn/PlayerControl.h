#pragma once
#include "minigames/games/races_and_runners/blivorn/Racer.h"

namespace Blivorn {

// A stick anywhere on the screen: the direction from where the finger went down.
class InputMouse : public Component {
public:
    Vector3 mouseDown, direction;  // pixels; along the ground

    Vector3 GetDir() const { return direction; }
    void Update() override;
};

// The player's racer.
class PlayerControl : public Racer {
public:
    Ref<SceneObject> cinemation_start;  // the view that follows it
    Ref<InputMouse> inputMouse;
    bool isExit = true;  // on no track piece
    bool isOnGround = false;
    bool isStop = false;         // at another racer's piece
    float lastAudioUseNum = 0;   // its snow when it was last heard to be spent
    bool isShangPoDown = false;  // slides back down a slope
    bool isNoThis = false;       // has lost

    using Racer::CollectNum;
    void CollectNum(float v) override;
    bool IsInJiGuan() const { return isInJiGuan; }
    void IsInJiGuan(bool v);
    bool IsExit() const { return isExit; }
    void IsExit(bool v);
    void BeHit();
    void GameOverSuccess();
    void GameOver();
    void Attack_Start() {}
    void Attack_Doing() {}
    void Attack_End() {
        if (state != PlayerState::zhongDian) state = PlayerState::idle;
    }

    void Start() override;
    void Update() override;
    void FixedUpdate() override;
    void OnTriggerEnter(Ref<Collider> other) override;
    void OnTriggerExit(Ref<Collider> other) override;

private:
    void Enter(PlayerState s) override;
    void Leave(PlayerState s) override;
    void Run();
    void AlongPiece();
    void UpSlope();
    void RunOrStand() {
        if (state != PlayerState::zhongDian) state = dir.z != 0 ? PlayerState::run : PlayerState::idle;
    }
};

// On the rider's model: its animation tells the racer when it is up again.
class PlayerAni : public Component {
public:
    Ref<PlayerControl> player;
    void Start() override { player = GetComponentInParent<PlayerControl>(); }
    void OnAttackStart() { player->Attack_Start(); }
    void OnAttack() { player->Attack_Doing(); }
    void OnAttackEnd() { player->Attack_End(); }
};

// Sends its object along the path beside it.
class Player : public Component {
public:
    void Start() override;
};

}
