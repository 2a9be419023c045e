#pragma once
#include "minigames/games/grow_fight_demolish/eblorn/EblornEnter.h"
#include "engine/physics/rope.h"

namespace Eblorn {

class LimbsCtrl;
class LimbsTrigger;
class Prop;

// The figure. It hands the finger to a limb, makes a face to suit its longest limb, and tears.
class PlayerCtrl : public kits::WithInstance<PlayerCtrl> {
public:
    List<Ref<Rope>> ropes;
    Ref<Material> smile, normal, panic, win, fail;
    Color smileColor, normalColor, panicColor;
    Ref<SceneObject> head;
    Vector3 changeLength;  // the rope lengths at which it stops smiling, panics, and tears
    List<Ref<LimbsCtrl>> limbs;
    Ref<LimbsCtrl> ctrlingLimb;  // the dragged one

    void Update() override;
    void GameOver();  // freezes it
    List<Ref<LimbsCtrl>> AnchoredLimbs() const;

private:
    Ref<LimbsCtrl> LimbAt(Vector2 finger) const;
    void FollowFinger();
    void ShowFace(Ref<Material> face, Color color);
    Ref<Material> face_;
};

// A hand or foot: a ball that is anchored (kinematic), hangs on its rope, or is dragged.
class LimbsCtrl : public Component {
public:
    Ref<Material> oriLimb, lockLimb;  // its looks when it can be dragged, and when not
    bool isExtendZhuanzi = false;     // an extending arm, which hazards don't hurt
    Ref<RigidBody> rig;
    Ref<RopeAttachment> OPA;         // of its rope to it
    Ref<Prop> prop;                  // what it carries
    Vector3 oriScale, movePos;       // movePos: where the finger is
    float colRadius = 0, timer = 0;  // timer: ramps the speed up
    bool isDraging = false;

    bool CanDrag() const { return canDrag_; }
    void CanDrag(bool v);

    void Awake() override;
    void Update() override;
    void OnPointerDown();
    void OnDrag();
    void OnPointerUp();
    void PutDown();
    Vector3 RayCheckBoundary(Vector3 destination) const;

private:
    using Component::OnPointerDown, Component::OnDrag, Component::OnPointerUp;
    bool Obeys() const { return GameManager::Instance->gaming && canDrag_; }
    void AimAtFinger();
    Ref<LimbsTrigger> Sensor() const;
    bool canDrag_ = true;
};

// The sensor of a limb: it finds holds and props.
class LimbsTrigger : public Component {
public:
    bool isExtended = false;       // of an extending arm, which doesn't count as a hold of the figure
    bool isExtendZhuanzi = false;  // hazards don't hurt it
    Ref<LimbsCtrl> limb;
    Ref<PlayerCtrl> player;
    Ref<SceneObject> catchBoundary;  // the surface that it holds
    Vector3 boundaryOffset;          // from here to that

    void Awake() override;
    void Start() override;
    void Update() override;
    void OnTriggerEnter(Ref<Collider> other) override;
    void OnTriggerStay(Ref<Collider> other) override;
    void OnTriggerExit(Ref<Collider> other) override;
    void CheckBoundary();
    void CheckIK();  // the figure's last hold is locked
    void HoldProp(Ref<Prop> prop);

private:
    void Catch(Ref<Collider> surface);
    void NoteOffset();
};

// The two pass through each other for a while.
Routine IgnoreCollision(Ref<Collider> a, Ref<Collider> b, float resumeTime);

}
