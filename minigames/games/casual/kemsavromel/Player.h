#pragma once
#include "engine/draw/text-mesh.h"
#include "minigames/games/casual/kemsavromel/Actors.h"

namespace KemSavromel {

// The crowd: members in rings around a point that a finger moves sideways, on a carrier that runs ahead.
class Player : public Component {
public:
    Ref<SceneObject> PlayerTemplate;  // each new member is its copy
    float _years = 0;
    List<Ref<ActorBase>> BeLedActors;  // the members
    KemSavromel::AttackState _attackState = KemSavromel::AttackState::Idle;
    float AttackSpeed = 1;
    bool bTouched = false;                         // a finger steers
    bool canMoveLeft = true, canMoveRight = true;  // no boundary there
    float SpeedX = 0.8f, SpeedZ = 11.5f;
    bool bCanMove = true, bHorizontal = true;  // ahead; sideways
    float StartYears = 0;
    Ref<SceneObject> HuaGui;  // the carrier
    Vector3 _Direction, lastpos;

    float Years() const { return _years; }
    void Years(float v);  // the look follows the age; below 0 the run is lost
    KemSavromel::AttackState AttackState() const { return _attackState; }
    void AttackState(KemSavromel::AttackState state);

    void Awake() override;
    void Update() override;
    void OnDestroy() override;
    void AddPeople(int n) {
        for (n = Bounded(n, MostAtOnce); n > 0; --n) SpawnActor();
    }
    void SubPeople(int n);
    void SpawnActor();
    void AddActorToFormation(Ref<ActorBase> actor);
    void RemoveActor(Ref<ActorBase> actor);
    void ChangePlayerTemplate();

private:
    void Steer();
    void LoseAll();
};

// ---- what the crowd runs into --------------------------------------------------------------------------------------------------

class CrowdPiece : public Component {
public:
    void Start() override;
    void OnTriggerEnter(Ref<Collider> c) override;
    void OnTriggerExit(Ref<Collider> c) override;

protected:
    virtual void Enter(Player&) {}
    virtual void Leave(Player&) {}
    virtual void Enter(ActorBase&) {}  // one of the crowd or an enemy
};

enum class DoorType {
    AddPeople,
    SubPeople,
    MultiplyPeoPle,
    DividePeoPle,
    AddDay,
    SubDay,
    AddWeek,
    SubWeek,
    AddMonth,
    SubMonth,
    AddYear,
    SubYear,
    MultiplyYear,
    DivideYear
};

// A gate: changes how many there are, or how old.
class CollisionDoor : public CrowdPiece {
public:
    KemSavromel::DoorType DoorType = KemSavromel::DoorType::AddPeople;
    int DeltaNum = 1;
    Ref<TextMesh> Numtext, text, OutNumtext, Outtext;
    Ref<SceneObject> RedDoor, GreenDoor, Root;
    Ref<CollisionDoor> FriendDoor;  // only one of the two works
    bool bActive = true;

    void Init(KemSavromel::DoorType type, int n) {
        DoorType = type;
        DeltaNum = n;
    }
    void Start() override;

protected:
    void Enter(Player& crowd) override;
};

// Triples the pace of the attacks.
class UpGrade : public CrowdPiece {
public:
    Ref<TextMesh> upGradeText;
    void Start() override;

protected:
    void Enter(Player& crowd) override;
};

// Someone who joins whoever touches them.
class qiujiuxiaoren : public CrowdPiece {
public:
    void Start() override;

protected:
    void Enter(ActorBase& actor) override;
};

// Carries the crowd around a bend.
class Turn : public CrowdPiece {
public:
    Ref<Transform> OutForward;
    float time = 2;

protected:
    void Enter(Player& crowd) override;
};

// The finish: the crowd stops in rows of twelve for the last fight.
class EndTrigger : public CrowdPiece {
public:
    Ref<Transform> endPosition;
    float jianju = 1;

protected:
    void Enter(Player& crowd) override;
};

// ---- groups of enemies ---------------------------------------------------------------------------------------------------------

// Wakes its enemies when the crowd comes. Who beats those of the last one wins.
class ChangeEnemyState : public CrowdPiece {
public:
    List<Ref<ActorBase>> Enemies;
    AttackState StartState = AttackState::Idle, TargetState = AttackState::MoveAttack;
    Ref<AnimationClip> StartClip, TargetClip;
    bool bEnd = false;

    void Start() override;
    void FixedUpdate() override;

protected:
    void Enter(Player& crowd) override;

private:
    Routine Prepare();
    void Order(AttackState state, const Ref<AnimationClip>& clip);
};

// Holds the crowd up until its enemies are gone.
class CrowdPoint : public CrowdPiece {
public:
    List<Ref<ActorBase>> Enemies;

    void OnTriggerStay(Ref<Collider> c) override;
    void RemoveActor(Ref<ActorBase> actor);

protected:
    void Enter(Player& crowd) override;
};

// Enemies that come here patrol between two points.
class EndEnemyMove : public CrowdPiece {
public:
    Ref<Transform> MidPos, LeftPos, RightPos;
    float liangbianshijian = 2;  // seconds from end to end

    void RandomMove(Ref<ActorBase> actor, bool right, float time) { StartRoutine(Patrol(actor, right, time)); }

protected:
    void Enter(ActorBase& actor) override;

private:
    Routine Arrive(Ref<ActorBase> actor);
    Routine Patrol(Ref<ActorBase> actor, bool right, float time);
};

}

namespace KemSavromel::Script {
namespace Player {
using KemSavromel::Player;
}
namespace GameCore::Collision::Runner {
using KemSavromel::DoorType, KemSavromel::CollisionDoor, KemSavromel::UpGrade, KemSavromel::qiujiuxiaoren, KemSavromel::Turn,
    KemSavromel::EndTrigger, KemSavromel::ChangeEnemyState, KemSavromel::CrowdPoint, KemSavromel::EndEnemyMove;
}
}
