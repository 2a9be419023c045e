#pragma once
#include "engine/draw/particles.h"
#include "engine/physics/physics.h"

namespace GollimarGame {
using namespace engine;

// Explodes when the lasso or a figure touches it.
class BombView : public Component {
public:
    using CallbackHit = Callback<void()>;
    List<Ref<ParticleSystem>> _particles;      // the first is the explosion
    List<Ref<SceneObject>> _invisibleObjects;  // the first is the body, which goes
    float _InvolvementRadius = 0;              // of the blast
    CallbackHit callbackHit;                   // a figure has touched it; called once
    bool _IsBoom = true;                       // armed

    bool IsBoom() const { return _IsBoom; }
    void OnCollisionEnter(const Collision& other) override;
    void Boom();
    void OnHitPlayer();
};

// Lies loose. The lasso sets it off once it has been dragged against the player figure.
class SimpleTrapView : public Component {
public:
    using CallbackHit = Callback<void()>;
    List<Ref<ParticleSystem>> _particles;  // the first is the explosion
    CallbackHit callbackHit;               // it has struck the player figure; called once
    bool IsHit = true;                     // armed

    void OnCollisionEnter(const Collision& other) override;
    void Hit();
    void OnHitPlayer();
};

// Must not be caught. A cutter also cuts the lasso.
class PinView : public Component {
public:
    bool _IsCutter = false, _NeedCheckInvolved = false;
    bool _needCutRope = false;  // makes a cutter blunt

    bool IsCutter() const { return _IsCutter && !_needCutRope; }
    bool NeedCheckInvolved() const { return _NeedCheckInvolved; }
    bool NeedCutRope() const { return _needCutRope; }
    void Cutter() { _needCutRope = false; }
    bool CheckInvolvedRope(const List<Vector3>& /*ropePath*/) const { return false; }
};

}
