#pragma once
#include "engine/animation/animator.h"
#include "engine/device/sound.h"
#include "engine/draw/particles.h"
#include "engine/physics/physics2d.h"

namespace Ithravel3D {
using namespace engine;

constexpr const char *EnemyTag = "tag1", *HostageTag = "tag2", *DeadlyTag = "tag3";
constexpr int CharacterLayer = 12, PieceLayer = 13, MissileLayer = 14;

// What enemies and hostages share: how they are hit, and how they look afterwards.
class Character : public Component {
public:
    Ref<ParticleSystem> m_ParticleSystem;        // the hit
    List<Ref<SceneObject>> m_Faces;              // alive, dead, and a hostage's saved
    List<Ref<Renderer>> m_SkinnedMeshRenderers;  // they turn gray
    Ref<PolygonCollider2D> outline;              // of the living
    Ref<BoxCollider2D> m_BoxCollider2D;          // of the dead
    Ref<Animator> m_Animator;
    Ref<AudioSource> m_AudioSource;
    bool isDead = false;

    void Start() override;
    void OnCollisionEnter2D(const Collision2D& hit) override;
    virtual void Dead(Vector3 _Pos, bool _isMove) = 0;  // _isMove: on spikes

protected:
    virtual bool Crushed(float height, float size) const = 0;  // by a thing of that size, at that height of its own
    void ShowDeath(Vector3 place);
    void ShowFace(int face);
};

// The level is won when none is left, and lost when one gets out of sight.
class Ithravel3DEnemy : public Character {
public:
    void Start() override;
    void Update() override;
    void Dead(Vector3 _Pos, bool _isMove) override;
    void DelaySetTrigger();

private:
    bool Crushed(float height, float size) const override;
};

// Her death loses the level; once that is decided, nothing harms her.
class Ithravel3DHostage : public Character {
public:
    Ref<SceneObject> m_HelpObj;  // her cry for help
    Ref<Renderer> m_DressSMRenderer;

    void Start() override;
    void Dead(Vector3 _Pos, bool _isMove) override;
    void SetGameEnd();
    void HideHelpObj() { m_HelpObj->SetActive(false); }

private:
    bool Crushed(float height, float size) const override { return height > 0.1f && (height > 1.1f || size > 0.7f); }
};

}
