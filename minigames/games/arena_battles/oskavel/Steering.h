#pragma once
#include "engine/ui/pointer.h"
#include "minigames/games/arena_battles/oskavel/PlayerManager.h"

namespace Oskavel {

// Steers a raft as long as it lives; then both leave the game.
class Helmsman : public Component {
public:
    Ref<PlayerManager> PlayerMgr() const { return raft_; }
    void Awake() override { raft_ = GetComponent<PlayerManager>(); }
    void OnRecycleEvent();

private:
    Ref<PlayerManager> raft_;
};

class SelfManager : public Helmsman {
public:
    void Update() override;  // by the joystick
};

class EnemyManager : public Helmsman {
public:
    float mSpeedRatio = 0, mMoveTime = 0;  // of the present heading
    Vector2 mMoveDir;
    float mCollisionTime = 0;  // how long it has touched its like

    void Update() override;  // by chance
    void OnCollisionStay(const Collision& collision) override;
};

// Appears under the finger.
class JoystickController : public Component {
public:
    Ref<CanvasGroup> joystickGroup;
    Ref<RectTransform> selfTrans, bgTrans, dirTrans;  // where it may be touched, the base, the knob
    float MoveRange = 100;

    bool IsDragging() const { return mIsDragging; }
    Vector2 MoveDir() const { return dirTrans->anchoredPosition().normalized(); }
    float MoveRatio() const { return dirTrans->anchoredPosition().length() / MoveRange; }
    void InitJoystick();

    void Start() override { InitJoystick(); }
    void OnPointerDown(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;
    void OnPointerUp(PointerEvent& event) override;

private:
    bool mIsDragging = false;
};

}
