#pragma once
#include "minigames/games/aim_and_shoot/ithravel3d/Characters.h"

namespace Ithravel3D {

// A bomb's blast: once live, it kills whoever is in it.
class Ithravel3DBoom : public Component {
public:
    bool IsBoom = false;

    void OnTriggerStay2D(Ref<Collider2D> other) override;
};

// Stays put until the beam is first fired, and goes off when it touches somebody.
class Ithravel3DBomb : public Component {
public:
    Ref<ParticleSystem> m_particleSystem;
    Ref<SceneObject> BombObj;  // what is seen of it
    Ref<Ithravel3DBoom> m_Ithravel3DBoom;
    Ref<RigidBody2D> rb;
    bool isBomb = false, isFreezeNone = false;  // it has gone off; it is free

    void Start() override;
    void OnCollisionEnter2D(const Collision2D& hit) override;
    void RBFreezeNone();
    void Delay();
};

// Kills whoever falls in.
class Ithravel3DSpikes : public Component {
public:
    void OnTriggerEnter2D(Ref<Collider2D> other) override;
};

// Goes to and fro between the places of its first two children.
class Ithravel3DBrick : public Component {
public:
    bool m_IsHorizontallMove = false;
    Ref<Transform> m_Point01, m_Point02;

    void Start() override;
    void DoMoveLate();
};

// Takes along the pieces that lie on it.
class Ithravel3DBrickCDR : public Component {
public:
    bool IsNonFollow = false, IsMoveL12 = false;  // it takes nothing; characters too

    void OnCollisionStay2D(const Collision2D& hit) override;
    void OnCollisionExit2D(const Collision2D& hit) override;

private:
    bool Carries(const Collision2D& hit) const;
};

// A conveyor belt.
class Ithravel3DCSD : public Component {
public:
    Ref<Material> material;
    Ref<Transform> CSDTrs;  // drawn as running left
    float Force = 10;
    bool isLeft = false;

    void Start() override;
    void Update() override;
    void OnTriggerStay2D(Ref<Collider2D> other) override;
};

// Blows upwards and to one side.
class Ithravel3DFan : public Component {
public:
    int m_LayerMask = 0, UpPower = 0, LeftPower = 0, RightPower = 0;
    bool IsRight = false;

    void OnTriggerStay2D(Ref<Collider2D> other) override;
};

// Shows the bounce that its collider's material gives.
class Ithravel3DTrampoline : public Component {
public:
    Ref<Transform> TTransform;
    int m_LayerMask = 0;

    void OnCollisionExit2D(const Collision2D& hit) override;
};

// Bursts on the layers of its mask.
class Ithravel3DCannonBall : public Component {
public:
    int m_LayerMask = 0;
    Ref<ParticleSystem> m_ParticleSystem;

    void OnCollisionEnter2D(const Collision2D& hit) override;
    void GetParticleSystem(Ref<ParticleSystem> _ParticleSystem) { m_ParticleSystem = _ParticleSystem; }
};

// A cannon. Again and again it sends its one ball along a fixed path.
class Ithravel3DFort : public Component {
public:
    Ref<SceneObject> m_CannonBall, CloneBall;  // at the muzzle; its copy that flies
    List<Ref<Transform>> m_Transforms;
    Ref<ParticleSystem> m_FortParticle, m_BallParticle;
    float m_ExplodeTime = 1;  // of a flight
    float m_Time = 0;         // since the last shot

    void Start() override;
    void Update() override;

private:
    void Land();
};

// Shows what to do, until the beam is first fired.
class Ithravel3DShow : public Component {
public:
    void Start() override;
    void HideTheObj();
};

}
