#pragma once
#include "minigames/games/casual/kemsavromel/Player.h"

namespace KemSavromel {

class xianjingbase : public CrowdPiece {
public:
    virtual void xianjingChufa() {}  // springs
    virtual void xianjingBack() {}
};

// A switch on the floor: its trap is sprung while the crowd stands on it, and a little longer.
class xianjingTrigger : public CrowdPiece {
public:
    Ref<xianjingbase> xianjing;
    float time = 1;
    Ref<SceneObject> Button;
    Ref<TextMesh> buttonText;
    void Start() override;

protected:
    void Enter(Player&) override;
    void Leave(Player&) override;
};

// Spikes that come out of the floor; enemies die on them.
class dicixianjing : public xianjingbase {
public:
    void xianjingChufa() override;
    void xianjingBack() override;

protected:
    void Enter(ActorBase& actor) override;
};

// A bridge whose planks fold away under enemies.
class duanqiaoxianjing : public xianjingbase {
public:
    Ref<Transform> qian, hou;  // front, back
    bool buseful = false;      // open
    Ref<TextMesh> buttonText;
    void Start() override;
    void xianjingChufa() override { Fold(90, true); }
    void xianjingBack() override { Fold(0, false); }
    void OnTriggerStay(Ref<Collider> c) override;

protected:
    void Enter(ActorBase& actor) override;

private:
    void Fold(float angle, bool open);
};

// A barrel that bullets blow up, with all around it.
class youtong : public CrowdPiece {
public:
    int num = 1;  // hits that it takes
    float radius = 5;
    Ref<Template> baoZha;
    Ref<AudioClip> baoZhaAudio;
    void Start() override;
    void OnTriggerEnter(Ref<Collider> c) override;
    void BaoZha();
};

// Kills members of the crowd.
class DamageActor : public CrowdPiece {
protected:
    void Enter(ActorBase& actor) override;
};

// The side of the road: the crowd can't be steered further.
class bianjie : public CrowdPiece {
protected:
    void Enter(Player& crowd) override { Side(crowd) = false; }
    void Leave(Player& crowd) override { Side(crowd) = true; }

private:
    bool& Side(Player& crowd) const;
};

// Slides to and fro, a second each way.
class MoveDoor : public Component {
public:
    Ref<Transform> LeftPos, RightPos;
    float _alpha = 0, _direction = 1;
    void Start() override;
    void Update() override;
};

class CustomRotate : public Component {
public:
    Vector3 Speed;
    void Update() override { transform->Rotate(Speed * Time::frameTime()); }
};

// Makes several out of each member that passes, once in a group.
class SplitGroup : public Component {
public:
    List<Ref<ActorBase>> HasSplitActors;
    void Clear(Ref<ActorBase> actor) { HasSplitActors.Remove(actor); }
};
class ToSplit : public CrowdPiece {
public:
    int SplitNum = 1;
    Ref<TextMesh> text;
    Ref<KemSavromel::SplitGroup> SplitGroup;
    void Start() override;

protected:
    void Enter(ActorBase& actor) override;
};

// A base that falls when enough members have run into it.
class EnemyHome : public Component {
public:
    int EnemyNum = 1;
    Ref<TextMesh> text;
    void Awake() override;
    void OnCollisionEnter(const Collision& c) override;
};

// Scenery beside the road, by chance.
class Spawnfz : public Component {
public:
    Ref<Template> fz;
    float percent = 0.3f;
    void Awake() override;
};

class CollisionGameOver : public Component {};
class ChangeGameMode : public Component {
public:
    Ref<SceneObject> Root, friend_;
    bool bGameOver = false;
};

}

namespace KemSavromel::Script::GameCore {
namespace Level {
using KemSavromel::EnemyHome, KemSavromel::Spawnfz;
}
namespace Collision {
using KemSavromel::bianjie, KemSavromel::ChangeGameMode;
namespace Runner {
using KemSavromel::xianjingTrigger, KemSavromel::youtong, KemSavromel::DamageActor;
namespace xianjing {
using KemSavromel::xianjingbase, KemSavromel::dicixianjing, KemSavromel::duanqiaoxianjing;
}
}
namespace Crowd {
using KemSavromel::MoveDoor, KemSavromel::ToSplit, KemSavromel::SplitGroup, KemSavromel::CollisionGameOver;
namespace CustomScene {
using KemSavromel::CustomRotate;
}
}
}
}
