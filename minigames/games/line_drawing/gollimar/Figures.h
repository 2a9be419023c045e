#pragma once
#include "engine/animation/animator.h"
#include "engine/draw/renderer.h"
#include "engine/physics/rope.h"

namespace GollimarGame {
using namespace engine;

// The skin of a figure: it is animated until its bones are let go.
class PlayerView : public Component {
public:
    Ref<Material> boomMaterial;      // once it was blown up
    PhysicsMaterial physicMaterial;  // of the figure's capsule
    Ref<Animator> animator;

    void SetRigidbodies(bool enabled);
    void OnPull() { animator->Play("stand_pull"); }
    void OnCrazy() { animator->Play("crazy"); }
    void OnHapply() { animator->Play("happly"); }
    void Boom();
};

// A figure's place in the stage, where a skin replaces the placeholder. It gets a body when the lasso is thrown.
class FigureView : public Component {
public:
    Ref<SceneObject> _dummyObject;
    Ref<RopeBody> ropeRigidbody;  // through which the lasso pushes it
    Ref<RigidBody> rigidbody;
    Ref<PlayerView> playerView;  // absent until it is loaded

    void Awake() override;
    void Dress(Ref<Template> skin);
    virtual void PlayStart();
    void OnCrazy();
    void Boom(float explosionForce, Vector3 explosionPosition, float explosionRadius);
    virtual void Hit(float explosionForce, Vector3 explosionPosition, float explosionRadius) = 0;  // thrown, but not burnt

protected:
    FigureView() = default;
};

// The one that throws the lasso.
class PlayerPositionView : public FigureView {
public:
    void PlayStart() override;
    void OnPull();
    void OnHapply();
    void Hit(float explosionForce, Vector3 explosionPosition, float explosionRadius) override;
};

// One that is to be caught. It runs away when it can.
class OtherPositionView : public FigureView {
public:
    bool IsRun = false, IsDie = false;  // dead ones don't run
    Vector3 RunDirection;

    void Awake() override;
    void Update() override;
    void PlayStart() override;
    void OnRun();
    void OnCrazy();
    void Hit(float explosionForce, Vector3 explosionPosition, float explosionRadius) override;
    void StopAnimator();
};

// The root of a stage.
class StageView : public Component {
public:
    Ref<PlayerPositionView> GetPlayerPositionTransform() const { return GetComponentInChildren<PlayerPositionView>(); }
    List<Ref<OtherPositionView>> GetOtherPositionTransforms() const { return GetComponentsInChildren<OtherPositionView>(); }
    void Dress();
    void PlayStart();
    bool CheckPossibleClear(const List<Vector3>& /*linePath*/, bool /*isInvolvePin*/) const { return false; }
    void PlayEnd() {}
    void Dispose() {}
};

// Scenery that each location paints in its own way. The lasso must not catch on it.
class LocationChangeMaterialView : public Component {
public:
    Ref<Renderer> _Renderer;
    List<Ref<Material>> _Materials;

    void Awake() override;
};

}
