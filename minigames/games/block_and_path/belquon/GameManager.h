#pragma once
#include "engine/draw/particles.h"
#include "minigames/games/block_and_path/belquon/Carts.h"
#include "minigames/kits/small/Delays.h"
#include "minigames/kits/small/Instances.h"

namespace Belquon {
using kits::LTimer;

constexpr int FirstOrder = -10;  // the level's managers wake up first, then the carts, then what stands on them
constexpr auto Water = "tag1", Ground = "tag2";

// The referee: starts the battle, drives the player's cart, decides for the enemy's, and ends the match with a rider's death.
class GameManager : public kits::WithInstance<GameManager> {
public:
    enum class GameState { Start, Battle, End };  // in Start the player draws

    GameState state = GameState::Start;
    bool isActive = false;  // the battle has begun
    bool isWin = false;
    RoutineHandle endCoroutine;  // the next step of the end
    Event<> gameStartEvent;      // the player drives for the first time
    Event<> gameStartEvent2;     // the start button
    List<Ref<ParticleSystem>> GameWInPar;
    Ref<SceneObject> Wall;  // behind the drawing

    Ref<ItemParentBehaviour> itemParent;
    Ref<EnemyController> enemyController;
    Ref<Template> ballPrefab;
    float ball_Interval = 0.18f;  // between balls, in the world
    float line_Interval = 0.02f;  // of a finger's way: a unit of ink, on the canvas
    int isCreatBall = 0;          // balls that are still to appear
    List<Ref<ArmController>> armControllers;
    List<Ref<WheelController>> wheelsP, wheelsE;

    bool ispress = false;
    float lastX = 0;           // where the driving finger went down
    float speed = 0;           // of the player: −1 to 1
    Ref<SceneObject> LB, RB;   // the ends of the arena, on the screen's left and right: z falls from left to right
    bool isEnemyMove = false;  // the enemy has begun to drive
    float timerTime = 0;       // until it thinks again
    bool isOut = false;        // it was told to come back into the arena

    Ref<Template> suiPrefab;  // splinters
    Ref<Transform> AllprefabsParent;
    Ref<SceneObject> DieCircle;

    void Awake() override;
    void Start() override;
    void Update() override;

    void ShowStartButton();
    void GameStart();
    void GameOver(Ref<RoleController> role);
    void StopOver();

    void DrawCar(int lineIndex, Ref<LineController> line, Callback<void()> action);
    void AddArm(Ref<ArmController> arm);
    void AddWheel(Ref<WheelController> wheel);
    bool IsSameSIde(Ref<SceneObject> a, Ref<SceneObject> b) const { return IsPlayers(a) == IsPlayers(b); }
    void RemoveNodeFromBallList(Ref<SceneObject> node);
    void IgnreNode(Ref<Collider> collider);  // it meets every node again
    void IgnoreSui(Ref<SceneObject> fragments);
    void SeparateNode(Ref<SceneObject> node);
    void DisintegrateCar(const List<Ref<SceneObject>>& nodes);
    void DisintegrateCarByRole(Ref<RoleController> role);
    void LockRole(Ref<RoleController> role);  // its cart stands still
    void ShowDieCircle(Ref<RoleController> role);

    void MoveEnemy();
    void JudgePos(float z);
    void JudgeDeath(const List<Ref<WheelController>>& wheels);  // which of one side still drive
    void BallCrash(int layer);
    bool GetIspress() const { return ispress; }

    bool IsPlayers(Ref<SceneObject> node) const { return itemParent->ballList.IndexOf(node) >= 0; }
    Cart& Opponent(bool isEnemy) const { return isEnemy ? static_cast<Cart&>(*itemParent) : *enemyController; }

private:
    void Drive();
    void PushWheels();
    bool InArena(float z) const { return z > RB->transform->position().z && z < LB->transform->position().z; }
};

}
