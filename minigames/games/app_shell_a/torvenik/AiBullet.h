#pragma once
#include "minigames/games/app_shell_a/torvenik/MyEnemyVision.h"

namespace TorvenikEnter {

// Something that a guard shoots, throws or drops at the hero.
class AiBullet : public shella::Pooled_BehaviorUnit {
public:
    enum { Blank, Bullet, Shell, Grenade, Bullet4, Bomb };  // the kinds, by their templates
    int index = 0;
    Ref<Collider> box;    // a bullet's, which counts after half a second
    Ref<Transform> mesh;  // a grenade's body
    Ref<RigidBody> rig;
    Ref<Transform> range;  // marks where it will hurt
    Ref<MyEnemyVision> myEnemyVision;
    float atk = 10;

    void Init(int _index, Vector3 _bulletEnd, float _atk, int _explodeTime, bool _front);
    void Blast(bool _atkBool);
    void LateUpdate() override;
    void OnTriggerEnter(Ref<Collider> other) override;

protected:
    void OnUpdate() override;

private:
    Routine EnableBox();
    void Fly();
    void Burn();
    void Drop();

    bool moveBool = false;                   // a bullet in flight
    int timeNum = 0;                         // frames of it
    Vector3 endV3;                           // its aim
    Vector3 endPoint;                        // of a grenade that is thrown straight
    int explodeTime = 0, explodeTimeGo = 0;  // frames of the fuse
    bool front = false;
};

// The flight of a shell or a bomb to its target.
class Parabola : public Component {
public:
    Ref<AiBullet> aiBullet;
    float speed = 10, verticalSpeed = 0;

    void Init(Vector3 _target);
    void Update() override;
    void OnTriggerEnter(Ref<Collider> other) override;

private:
    void Explode(Vector3 at);

    Vector3 target, moveDirection;
    float angleSpeed = 0, angle = 0, time = 0;
    bool moveBool = false;
};

class AiBulletPool : public LevelPool<AiBulletPool> {
public:
    Vector3 explosionPos;  // the push that the next grenade gets

    void SetImpulse(Ref<Transform> hand, float up) { explosionPos = {hand->position().x, up, hand->position().z}; }
    Ref<SceneObject> CreateBullet(int index, Ref<Transform> startObj, Vector3 _bulletEnd, float _atk, int _explodeTime = 0,
                                  bool _front = false);
};

}
