#pragma once
#include "engine/draw/assets/mesh.h"
#include "minigames/games/app_shell_a/torvenik/PlayerControl.h"

namespace TorvenikEnter {

class AIEnemy;

// A fan of rays: what a guard sees, how far the hero strikes, or where a grenade hurts. A guard's and a grenade's are drawn, and walls
// cut them.
class MyEnemyVision : public Component {
public:
    int index = 0;                     // 2: a grenade's
    Ref<AIEnemy> aiEnemy;              // whose eyes it is,
    Ref<PlayerControl> playerControl;  // or whose reach
    Ref<Transform> target;             // it stands and turns with this
    float vision_angle = 30, vision_range = 3;
    int obstacle_mask = -1;       // what cuts the drawn fan
    int precision = 60;           // steps across
    float refresh_rate = 0;       // seconds
    bool testPlayerBool = false;  // the hero was in it at the last look

    void Init();
    void OnEnable() override;
    void OnDisable() override;
    void LateUpdate() override;

private:
    List<float> Angles() const;
    void Look();
    bool MeetsHero(const RaycastHit& seen) const;
    void Notice();
    void Strike(const RaycastHit& reached);
    void StrikeGuard(AIEnemy& guard);
    void Break(Ref<class OtherItem> target);
    Routine CanKillSoon();

    Ref<MeshFilter> mesh;
    List<Vector3> ways_;  // of its rays, as it looks ahead
    float timer = 0;
    bool isCanKill = true;  // false until a moment after the tutorial's first contact
};

// A breakable target: a board, a crate or a barrel.
class OtherItem : public Component {
public:
    int aiEnemyId = 0, enemyId = 0, reward = 0;
    bool beHitBool = true;
    Ref<Animation> anim;
    bool rotateBool = false;
    Ref<Transform> rotateObj;
    float rotateS = 10;  // degrees a second

    void Init(int kind);
    void XiangZiOpen();
    void TongPoSui() { anim->Play("TongPosui"); }
    void Update() override;
};

}
