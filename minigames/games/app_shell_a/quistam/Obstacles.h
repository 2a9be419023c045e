#pragma once
#include "minigames/games/app_shell_a/quistam/Enemies.h"

namespace QuistamEnter {

// Also the number of its template: drum, small oil drum, balloon, arrow trap, weight on a lock, and the doors of two shops.
enum class ObsType { drum, xiaoyoutong, qiqiu, jiantou, zhongwu, End_gun, End_skin };

// Where something stands on a road; somebody may ride on it.
class ObsChoose : public Component {
public:
    ObsType obsType{};
    Ref<Transform> peoplePos;
};

// Something that a bullet sets off, or a shop's door.
class ObsItem : public Unit {
public:
    ObsType obsType{};
    Ref<Transform> jiantou, hongse;  // a trap's arrow, and its red button
    Ref<RigidBody> zhongwu;          // what hangs on a lock
    Ref<Animation> endAnima;         // a door
    bool isShoot = false;            // the arrow flies
    float _speed = 5;
    Vector3 _hitPos;  // where it will hit

    void Info(Ref<Transform> peoplePos);
    void Boom();
    void OpenDoor();
    void SetOff();  // the trap
    void Drop();    // the weight
    void Update() override;
};

// On a trap's arrow ("jiantou") and on a weight ("zhongwu2").
class ObsTrigger : public Component {
public:
    Ref<ObsItem> obs;
    void Start() override { obs = GetComponentInParent<ObsItem>(); }
    void OnTriggerEnter(Ref<Collider> other) override;
    void OnCollisionEnter(const Collision& hit) override;
};

class ObsPool : public MonoSingleton<ObsPool> {
public:
    List<Ref<SceneObject>> obsList;
    List<Ref<ObsItem>> createObsList;
    Ref<ObsItem> CreateOne(Ref<Transform> target, Vector3 scale, int index, Ref<Transform> peoplePos);
    void DesObjAll() { RestoreEach(createObsList); }
};

// ---- what a hit does, whatever has hit -------------------------------------------------------------------------------------------

void Fall(const EnemyItem& who, int corpse, Vector3 push);  // the corpse flies off in his place
void Wound(EnemyItem& who);                                 // by one hit point
void Kill(Ref<EnemyItem> who, int corpse, Vector3 push);    // with a sound when nobody is left
void PraiseHit(Ref<Transform> head);
void HostageDied(Vector3 push, Vector3 at);

}
