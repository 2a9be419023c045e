#pragma once
#include "engine/animation/animator.h"
#include "engine/draw/camera.h"
#include "engine/draw/renderer.h"
#include "engine/physics/physics.h"
#include "minigames/kits/small/Instances.h"

namespace Ithravel3D {
using namespace engine;

// The player's hands. They point the beam at the finger, and lay stamps along its way.
class Ithravel3DPlayer : public Component {
public:
    Ref<SceneObject> m_FireParticle;  // the beam, 1 long
    Ref<Animator> m_PlayerAnimator;
    Ref<Camera> m_camera;             // absent: the level's
    List<Ref<Material>> m_Materials;  // of the hands, by environment
    Ref<Renderer> m_Hand01, m_Hand02;
    Vector3 m_StartPos;  // where the beam was last; zero: nowhere yet

    void Start() override;
    void FixedUpdate() override;
    void LateUpdate() override;

private:
    RaycastHit UnderFinger() const;
    void PointAt(Vector3 point);
    void Burn(Vector3 point);
    bool aims_ = false;  // the finger was put down beside the buttons
};

// A stamp. For a moment it melts what lies within its width.
class Ithravel3DCutMesh : public Component {
public:
    void OnEnable() override { CallLater("Push", 0.05f); }
    void Push();
};

// Keeps the stamps.
class Ithravel3DPoolManager : public kits::WithIns<Ithravel3DPoolManager> {
public:
    Ref<Template> m_CutMesh;
    List<Ref<SceneObject>> m_PoolList;  // idle
    List<Ref<SceneObject>> hot;         // at work, in the order in which they were laid

    Ref<SceneObject> GetObj();
    void PushObj(Ref<SceneObject> _Obj);
    float radius() const { return m_CutMesh->transform->localScale().x / 2; }
    List<List<Vector2>> Strokes() const;  // the lines on which the hot ones lie
};

}
