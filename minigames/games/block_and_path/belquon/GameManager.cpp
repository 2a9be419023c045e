/*
 * Runs a match through drawing, battle and result, and is where both carts, their arms and their
 * wheels meet. GameStart frees the bodies, welds the carts and judges the wheels, in that order;
 * from then on Update drives the player by the finger, while MoveEnemy picks the enemy's speeds by
 * timer. A crash has the wheels of its side judged again, and GameOver closes the match once and
 * reports it after a delay. The field state gates nearly everything: driving and the enemy's
 * choices go on only in Battle.
 */
#include "minigames/games/block_and_path/belquon/GameManager.h"
#include "engine/draw/camera.h"
#include "engine/math/random.h"
#include "engine/ui/input.h"
#include "minigames/games/block_and_path/belquon/BelquonEnter.h"
#include "minigames/games/block_and_path/belquon/Drawing.h"
#include "minigames/games/block_and_path/belquon/Riders.h"
#include "minigames/games/block_and_path/belquon/View.h"

using namespace engine;

DESCRIBE(Belquon::GameManager::GameState) { VALUES(Start, Battle, End) }
DESCRIBE(Belquon::GameManager, Component) {
    ORDER(Belquon::FirstOrder)
    STATICS(Instance)
    FIELDS(GameWInPar, Wall, itemParent, enemyController, ballPrefab, ball_Interval, line_Interval, LB, RB, suiPrefab, AllprefabsParent,
           DieCircle)
    STATE(state, isActive, isWin, gameStartEvent, gameStartEvent2, isCreatBall, armControllers, wheelsP, wheelsE, ispress, lastX, speed,
          isEnemyMove, timerTime, isOut)
    METHODS(ShowStartButton, GameStart, GameOver, StopOver, DrawCar, AddArm, AddWheel, IsSameSIde, RemoveNodeFromBallList, IgnreNode,
            IgnoreSui, SeparateNode, DisintegrateCar, DisintegrateCarByRole, LockRole, ShowDieCircle, MoveEnemy, JudgePos, JudgeDeath,
            BallCrash, GetIspress)
}

namespace Belquon {

using Sound = AudioManager::AudioType;

// ---- the match -------------------------------------------------------------------------------------------------------------------

void GameManager::Awake() {
    WithInstance::Awake();
    // One finger both draws and drives, and a second would disturb its position.
    Input::multiTouch(false);
}

void GameManager::Start() {
    auto portrait = CameraController::Instance->transform->parent()->Find("RawImageCamera");
    if (!portrait) return;
    auto camera = portrait->GetComponent<Camera>();
    camera->clearFlags = ClearFlags::SolidColor;
    camera->backgroundColor = Color::white;
}

void GameManager::ShowStartButton() { UIManager::Instance->ShowStartButton(); }

// The order matters. The last stroke is closed first, bodies are freed before they are welded, and
// wheels are judged after the welding, which makes the links between nodes. Listeners of
// gameStartEvent2 still find the state at Start.
void GameManager::GameStart() {
    UIManager::Instance->HideBackground();
    DrawLineManager::Instance->EndDrawLine();
    Wall->SetActive(false);
    itemParent->ActiveNode();
    itemParent->ClearAllOutLine();
    enemyController->ActiveNode();
    isActive = true;

    auto camera = CameraController::Instance;
    auto rider = itemParent->rider;
    camera->ChangeTarget(rider->object);
    camera->ChangePosition(camera->offset.x, camera->offset.y, itemParent->transform->position().z - rider->transform->position().z, true);
    // Only the camera waits for this; the battle begins below without a pause.
    LTimer::CreateTimer(this, 0.8f, [camera] {
        camera->ChangePosition(-9.74f, 3.14f, 0, true);
        camera->ChangeRotation(15, 90, 0);
        camera->Change();
        camera->ChangeSpeed(20, 5);
    });
    gameStartEvent2();
    camera->camera()->cullingMask = LayerMask({"L12", "L13", "L14", "L15", "L16"});
    DrawLineManager::Instance->ClearAllLine();

    // The list holds the arms of both sides, so none of them hit each other. Each pair is taken
    // once: three arms make three calls.
    for (int i = 0; i < armControllers.count(); ++i)
        for (int k = 0; k < i; ++k)
            Physics::IgnoreCollision(armControllers[i]->GetComponent<Collider>(), armControllers[k]->GetComponent<Collider>());
    itemParent->CreateJoint();
    enemyController->CreateJoint();
    state = GameState::Battle;
    for (auto& one : {rider, enemyController->rider}) one->GetComponent<Animator>()->enabled(true);
    JudgeDeath(wheelsP);
    JudgeDeath(wheelsE);
}

// The rider passed in is the loser, so an enemy means a win. The first to fall decides, and later
// calls return at once, even if the other rider falls during the wait.
void GameManager::GameOver(Ref<RoleController> role) {
    if (std::exchange(state, GameState::End) == GameState::End) return;
    if (role->isEnemy) BelquonEnter::Instance()->WinIsSure();
    UIManager::Instance->HideGuild();  // of a player who never drove
    constexpr float Watched = 1.5f;    // twice
    // Two waits of 1.5 seconds follow each other: sound and cheers come after the first, the
    // report after the second. The handle is overwritten by the second, so StopOver cancels
    // whichever is running.
    endCoroutine = LTimer::CreateTimer(this, Watched, [self = Ref(this), won = role->isEnemy] {
        StopAudio(Sound::engine);
        self->isWin = won;
        if (won)
            for (auto& cheer : self->GameWInPar) cheer->Play();
        PlayAudio(won ? Sound::Win : Sound::Lose);
        self->endCoroutine = LTimer::CreateTimer(self, Watched, [won] {
            auto entry = BelquonEnter::Instance();
            won ? entry->Win() : entry->Fail();
        });
    });
}

void GameManager::StopOver() {
    // Before End there is no result waiting and the handle has not been set.
    if (state == GameState::End) StopRoutine(endCoroutine);
}

// ---- the carts -------------------------------------------------------------------------------------------------------------------

void GameManager::DrawCar(int lineIndex, Ref<LineController> line, Callback<void()> action) {
    itemParent->CreateBall(lineIndex, {line->GetVec()}, action);
}

// The arm is entered twice: here, so that GameStart can part it from other arms, and with its
// cart, so that Weld can part it from the nodes. It needs both riders, which Cart::Awake finds.
void GameManager::AddArm(Ref<ArmController> arm) {
    armControllers.Add(arm);
    (IsPlayers(arm->object) ? static_cast<Cart&>(*itemParent) : *enemyController).AddArm(arm);
    for (auto& rider : {itemParent->rider, enemyController->rider})
        Physics::IgnoreCollision(arm->GetComponent<Collider>(), rider->GetComponent<Collider>());
}

// The two lists decide which wheels are judged together, and HoldsTogether reads the player's.
void GameManager::AddWheel(Ref<WheelController> wheel) {
    (wheel->transform->parent()->GetComponent<ItemParentBehaviour>() ? wheelsP : wheelsE).Add(wheel);
}

// Update and the driving code use the nodes in the lists without a check, so a node has to be
// taken out before it is gone.
void GameManager::RemoveNodeFromBallList(Ref<SceneObject> node) {
    if (IsPlayers(node)) itemParent->RemoveItem(node);
    else enemyController->RemoveItem(node);
}

// Passes false, so it makes the collider meet the nodes of both carts again and undoes what Weld
// switched off. Nodes that are gone or have no collider are skipped.
void GameManager::IgnreNode(Ref<Collider> collider) {
    auto own = collider->object->GetComponent<Collider>();
    for (auto* nodes : {&itemParent->ballList, &enemyController->ballList})
        for (auto& node : *nodes)
            if (auto other = node ? node->GetComponent<Collider>() : nullptr; own && other && own != other)
                Physics::IgnoreCollision(own, other, false);
}

void GameManager::IgnoreSui(Ref<SceneObject> fragments) {
    for (auto& piece : fragments->transform->children())
        if (auto collider = piece->GetComponent<Collider>()) IgnreNode(collider);
}

void GameManager::SeparateNode(Ref<SceneObject> node) {
    DisintegrateCar({node});
    auto body = node->GetComponent<RigidBody>();
    auto parent = node->transform->parent();
    // The node's own joints are gone by now. One that hangs on its parent is held by a joint over
    // there, which names this node's body.
    if (!parent) return;
    for (auto& joint : parent->GetComponents<ConfigurableJoint>())
        if (joint->connectedBody() == body) Destroy(joint);
}

// A weld sits on one of the two nodes it joins, so going through a whole cart's list finds it
// without looking at the other end.
void GameManager::DisintegrateCar(const List<Ref<SceneObject>>& nodes) {
    for (auto& node : nodes)
        if (node)
            for (auto& joint : node->GetComponents<ConfigurableJoint>()) Destroy(joint);
}

void GameManager::DisintegrateCarByRole(Ref<RoleController> role) {
    // The side is told by the list and not by the role, so this must run while the rider is still
    // in it; an enemy already removed would count as the player's.
    const bool enemys = enemyController->ballList.IndexOf(role->object) >= 0;
    DisintegrateCar(enemys ? enemyController->ballList : itemParent->ballList);
}

void GameManager::LockRole(Ref<RoleController> role) {
    for (auto& body : role->transform->parent()->GetComponentsInChildren<RigidBody>()) body->constraints(Freeze::All);
}

// ---- driving ---------------------------------------------------------------------------------------------------------------------

void GameManager::Update() {
    if (!isActive || state != GameState::Battle) return;
    for (auto* nodes : {&itemParent->ballList, &enemyController->ballList})
        for (auto& node : *nodes) node->GetComponent<RigidBody>()->AddForce(Physics::gravity() / -10);
    Drive();
    PushWheels();
}

void GameManager::Drive() {
    constexpr float Slack = 10, FullSpeed = 200;  // pixels
    const float x = Input::pointerPosition().x;
    if (Input::ButtonDown() && !IsPointerOverUI()) {
        ispress = true;
        lastX = x;
        PlayAudio(Sound::engine, true);
    }
    // The way is measured from where the press began, not from the last frame. 100 pixels to the
    // right give -0.5, and from 200 on the speed stays at -1. Within 10 pixels of the start the
    // former speed is kept.
    if (const float way = x - lastX; ispress && std::abs(way) > Slack) {
        speed = Clamp(-way / FullSpeed, -1.f, 1.f);
        // The enemy waits for the player's first real drag. After that MoveEnemy keeps itself
        // going, so it is started here only once.
        if (!std::exchange(isEnemyMove, true)) {
            MoveEnemy();
            UIManager::Instance->HideGuild();
            gameStartEvent();
        }
    }
    if (Input::ButtonUp()) {
        ispress = false;
        speed = 0;
        StopAudio(Sound::engine);
    }
}

// Beyond the left end of the arena the whole cart goes slowly.
void GameManager::PushWheels() {
    constexpr float Most = 7, Slow = 3;
    // The left end is the one with the larger z.
    const float end = LB->transform->position().z + 1;
    List<Ref<RigidBody>> driven;
    bool outside = false;
    for (auto& node : itemParent->ballList) {
        auto wheel = node->GetComponent<WheelController>();
        if (!wheel || wheel->isDeath) continue;
        wheel->Drive(speed, Most);
        driven.Add(wheel->_rigidbody);
        outside |= wheel->transform->position().z > end;
    }
    if (!outside) return;
    // One wheel beyond the end slows them all, so the cart isn't pulled askew. Only the way
    // outward is limited: 6 becomes 3, while -5, on the way back, stays.
    for (auto& body : driven) {
        const auto v = body->velocity();
        body->velocity({v.x, v.y, std::min(v.z, Slow)});
    }
}

// Chooses a speed and sets the timer for the next choice. Outside Battle it stops the enemy and
// sets none, which ends the chain.
void GameManager::MoveEnemy() {
    timerTime = Random::Range(1.f, 4.f);
    if (state != GameState::Battle) return enemyController->SetSpeed(0);
    const float enemy = enemyController->rider->transform->position().z, player = itemParent->rider->transform->position().z;
    float target;
    // Outside the arena chance has no say: the enemy is sent back from whichever end it crossed
    // and looked at again after 0.3 seconds.
    if (!InArena(enemy)) {
        timerTime = 0.3f;
        target = enemy <= RB->transform->position().z ? 0.9f : -0.9f;
    } else if (player <= enemy) target = Random::Range(0, 2) == 0 ? 0 : -0.2f;
    else {
        const int chance = Random::Range(0, 10);
        // 0 and 1 stand still, 2 to 5 go at 0.8, and the rest go at -0.5.
        target = chance <= 1 ? 0 : chance <= 5 ? 0.8f : -0.5f;
    }
    enemyController->SetSpeed(target);
    LTimer::CreateTimer(this, timerTime, {this, &GameManager::MoveEnemy});
}

// The argument isn't used; the position is read from the rider. isOut lets the enemy react once
// each time it leaves, and coming back in arms it again.
void GameManager::JudgePos(float) {
    if (state != GameState::Battle || InArena(enemyController->rider->transform->position().z)) {
        isOut = false;
        return;
    }
    if (std::exchange(isOut, true)) return;
    // Must come before MoveEnemy, which changes timerTime: the running timer is named by the time
    // it was started with. Left running, it would start a second chain of choices.
    LTimer::StopTimer(this, timerTime, {this, &GameManager::MoveEnemy});
    MoveEnemy();
}

// Decides which wheels of one side still turn. If any wheel passes its own test, those live and
// the others die. If none does, the wheels of the largest connected group are kept instead. Wheels
// that are gone or dying have no part in it.
void GameManager::JudgeDeath(const List<Ref<WheelController>>& all) {
    List<Ref<WheelController>> wheels, linked;
    for (auto& wheel : all) {
        if (!wheel || wheel->dying()) continue;
        wheels.Add(wheel);
        if (wheel->JudgeDeath()) linked.Add(wheel);
    }
    if (!linked.empty()) {
        for (auto& wheel : wheels) wheel->SetDeath(linked.IndexOf(wheel) < 0);
        return;
    }
    List<Ref<BaseNode>> largest;
    for (auto& wheel : wheels) {
        auto group = wheel->GetAllItemNum();
        wheel->SetDeath(true);
        // On a tie the group found first stays: of 5, 3 and 5 nodes the first wins.
        if (group.count() > largest.count()) largest = group;
    }
    // A wheel on its own is a group of one and stays dead.
    if (largest.count() < 2) return;
    for (auto& node : largest)
        if (auto wheel = node->GetComponent<WheelController>()) wheel->SetDeath(false);
}

// L15 stands for the enemy's side and L16 for the player's. A crash on another layer changes
// nothing.
void GameManager::BallCrash(int layer) {
    if (layer == LayerByName("L15")) JudgeDeath(wheelsE);
    if (layer == LayerByName("L16")) JudgeDeath(wheelsP);
}

}
