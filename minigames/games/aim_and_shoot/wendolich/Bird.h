#pragma once
#include "engine/device/sound.h"
#include "engine/draw/lines.h"
#include "engine/draw/sprite.h"
#include "engine/physics/joint2d.h"

namespace Wendolich {
using namespace engine;

// The sling. It draws its two bands, and those of the aim tip.
class Stick : public Component {
public:
    Ref<LineRenderer> lr_l, lr_r, lr_tipL, lr_tipR;
    Ref<SpriteRenderer> tipObj;                              // a bird's shadow, where to pull to
    Ref<Transform> ropeNode, ropeTipNode;                    // the pouches
    Ref<Transform> leftPos, rightPos, connectPos, startPos;  // the fork's ends; where the spring holds; where the pouch rests

    void Start() override;
    void ResetLine();
    void Line(Vector3 target) { Pull(ropeNode, lr_l, lr_r, target); }
    void TipLine(Vector3 target) { Pull(ropeTipNode, lr_tipL, lr_tipR, target); }

private:
    void Pull(Ref<Transform> pouch, Ref<LineRenderer> left, Ref<LineRenderer> right, Vector3 target);
    void DrawBands(Ref<Transform> pouch, Ref<LineRenderer> left, Ref<LineRenderer> right);
};

// Whatever sounds when it is hit, but not twice within a second.
class Struck : public Component {
public:
    bool isCollision = false;

    void CancelCollision() { isCollision = false; }

protected:
    bool Feels(const Collision2D& hit, float aboveSpeed);
    static void Freeze(Ref<RigidBody2D> body);
};

// Hangs on a spring in the sling. It is pulled back and let go; the spring alone gives it its speed.
class Bird : public Struck {
public:
    float MaxDist = 1.5f;  // the longest pull
    float smooth = 8;      // how fast the camera follows
    Ref<AudioClip> dragAudio, FlyAudio, blockBottomHitAudio;
    Ref<Template> dieObj;

    bool CanMove = false, IsClick = false, isDrag = false;  // may be dragged; is held; the drag has sounded
    bool isFly = false, flying = false;                     // launched; and has hit nothing yet
    bool isSkill = false, isCamFollow = true, isGetNextBird = false;
    float collSize = 0;  // its true radius: in the sling it is larger, for the finger
    Ref<SpringJoint2D> sp;
    Ref<RigidBody2D> rg;
    Ref<CircleCollider2D> coll;
    Ref<SpriteRenderer> sr;
    Ref<Stick> stick;

    void Awake() override;
    void OnEnable() override;
    void OnDisable() override;
    void Start() override;
    void Update() override;
    void LateUpdate() override;
    void OnMouseDown() override;
    void OnMouseDrag() override;
    void OnMouseUp() override;
    void OnCollisionEnter2D(const Collision2D& hit) override;
    void OnTriggerEnter2D(Ref<Collider2D> zone) override;

    virtual void ShowSkill();
    void Fly();
    void GetNextBird();
    void Die() { Vanish(dieObj, transform->parent()); }
    void OnPause();
    void OnCancelCamFollow() { isCamFollow &= !isFly; }

protected:
    virtual void OnFirstHit() {}
    void Vanish(Ref<Template> effect, Ref<Transform> parent);

private:
    bool Movable() const;
    void LeadCamera();
    Routine WaitToDie();
    Routine WaitToHint();
};

// A bird that a tap blows up.
class Bomb : public Bird {
public:
    float bombForce = 2, range = 2;
    Ref<AudioClip> boomAudio;
    Ref<Template> explodeObj;

    void ShowSkill() override;
    void Explode();

private:
    void OnFirstHit() override;
};

}
