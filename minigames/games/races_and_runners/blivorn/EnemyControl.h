#pragma once
#include "minigames/games/races_and_runners/blivorn/Racer.h"

namespace Blivorn {

// A computer's racer: wanders over the snow until its ball is big enough, then builds its next piece, section by section.
class EnemyControl : public Racer {
public:
    List<Vector3> giveItemPoint;  // where its pieces begin, the nearest first
    int giveItemIndex = -1;       // the next one
    Vector3 groundCenter;
    float thisTimeCollectNum = 0;  // the snow that it wants before it builds
    float timer_changeDir = 0;
    bool Cd_BeHit = false;  // was hit, and can't be hit again yet

    void SetToGivePoint(Vector3 point);
    void BeHit(bool isPlayer);
    void GameOver();
    void GameOver_thisWin();
    void Attack_Start() {}
    void Attack_Doing() {}
    void Attack_End();

    void Start() override;
    void Update() override;
    void FixedUpdate() override;
    void OnTriggerEnter(Ref<Collider> other) override;

private:
    void Enter(PlayerState s) override;
    void Wander();
    void AlongPiece();
};

// On the rider's model: its animation tells the racer when it is up again.
class EnemyAniCon : public Component {
public:
    Ref<EnemyControl> enemy;
    void Start() override { enemy = GetComponentInParent<EnemyControl>(); }
    void OnAttackStart() {}
    void OnAttack() {}
    void OnAttackEnd() {
        if (enemy) enemy->Attack_End();
    }
};

class NavmeshCreat : public Component {
public:
    Ref<Component> surface;
};

}
