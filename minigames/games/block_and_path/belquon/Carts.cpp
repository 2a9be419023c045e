/*
 * Keeps the nodes of each side's cart, welds those that touch and drives the enemy's wheels.
 * Cart::Awake gathers the children, the player's cart then adds balls along each drawn stroke, and
 * at the start of battle ActiveNode hands the bodies to physics before CreateJoint welds them. A
 * weld is both a physical joint and an entry in the conList of the two nodes. Balls are built by
 * timers, and GameManager's isCreatBall counts those still to come.
 */
#include "minigames/games/block_and_path/belquon/Carts.h"
#include "engine/device/haptics.h"
#include "engine/math/polyline.h"
#include "minigames/games/block_and_path/belquon/Drawing.h"
#include "minigames/games/block_and_path/belquon/GameManager.h"
#include "minigames/games/block_and_path/belquon/Riders.h"
#include "minigames/games/block_and_path/belquon/View.h"

using namespace engine;

DESCRIBE(Belquon::Cart, Component) {
    ORDER(Belquon::FirstOrder + 1)  // arms and wheels ask whose they are
    STATE(ballList, joints, ArmControllers)
    METHODS(CreateJoint, ActiveNode, GetBallList, RemoveItem, AddArm)
}
DESCRIBE(Belquon::ItemParentBehaviour, Belquon::Cart) {
    ORDER(Belquon::FirstOrder + 1)
    STATE(FirstNum, isFirst)
    METHODS(CreateBall, Addtb, ClearAllOutLine)
}
DESCRIBE(Belquon::EnemyController, Belquon::Cart) {
    ORDER(Belquon::FirstOrder + 1)
    STATE(speed)
    METHODS(SetSpeed)
}

namespace Belquon {

// The level's first child must be the rider. Children keep their order in ballList, and later
// balls are added behind them.
void Cart::Awake() {
    for (auto& child : transform->children()) ballList.Add(child->object);
    rider = transform->child(0)->GetComponent<RoleController>();
}

void Cart::ActiveNode() {
    for (auto& node : ballList) {
        auto body = node->GetComponent<RigidBody>();
        body->isKinematic(false);
        if (choosy) body->collisionDetectionMode(CollisionDetectionMode::ContinuousSpeculative);
    }
}

// ---- welding ---------------------------------------------------------------------------------------------------------------------

constexpr float Reach = 1.1f;      // a node is welded to what its shape, grown by this, touches
constexpr float Stiffness = 2000;  // the solver takes its time over joints with springs, so that long carts don't sag

// Only the x scale is read, so nodes are taken to be scaled evenly. The result can hold the node's
// own collider, which Weld skips; a node without one of these three shapes has no neighbours.
static List<Ref<Collider>> Neighbours(const SceneObject& node) {
    auto t = node.transform;
    const float s = t->localScale().x * Reach;
    if (auto capsule = node.GetComponent<CapsuleCollider>()) {
        // The capsule lies along the node's x axis. With height 2, radius 0.5 and scale 1, the
        // ends are 1.1 from the middle and the radius is 0.55. The absolute value keeps a mirrored
        // node from giving a negative size.
        const auto middle = t->TransformPoint(capsule->center()), half = t->right() * (capsule->height() * 0.5f * std::abs(s));
        return Physics::OverlapCapsule(middle - half, middle + half, capsule->radius() * std::abs(s));
    }
    if (auto sphere = node.GetComponent<SphereCollider>()) return Physics::OverlapSphere(t->position(), sphere->radius() * s);
    if (auto box = node.GetComponent<BoxCollider>())
        return Physics::OverlapBox(t->position(), box->bounds().size * (0.25f * s), t->rotation());
    return {};
}

// An arm must be free, whichever side it is on. The player's cart also turns away items that don't
// join, while a node that is no item, such as the rider may be, passes.
static bool CanBeWelded(const SceneObject& node, bool choosy) {
    auto arm = node.GetComponent<ArmController>();
    auto item = node.GetComponent<BaseItem>();
    return (!arm || arm->IsFree) && (!choosy || !item || item->Joins());
}

static bool IsTied(const SceneObject& node, Ref<RigidBody> to) {
    return std::ranges::any_of(node.GetComponents<ConfigurableJoint>(), [&](auto& joint) { return joint->connectedBody() == to; });
}

void Cart::CreateJoint() {
    // The loop walks a copy, so it stays valid if a node leaves ballList on the way.
    for (auto& node : List<Ref<SceneObject>>(ballList)) {
        auto item = node->GetComponent<BaseItem>();
        if (choosy && item && !item->Joins()) CutLoose(node);
        Weld(node);
    }
}

// Joints are looked for on the whole cart, because a joint sits on one body only and may name this
// node as the other. They go at once, since the Weld calls that follow read the joints again. Then
// the node collides with the carts once more.
void Cart::CutLoose(Ref<SceneObject> node) {
    auto body = node->GetComponent<RigidBody>();
    for (auto& joint : GetComponentsInChildren<ConfigurableJoint>(true))
        if (joint->object == node || joint->connectedBody() == body) DestroyNow(joint);
    GameManager::Instance->IgnreNode(node->GetComponent<Collider>());
}

void Cart::Weld(Ref<SceneObject> node) {
    auto own = node->GetComponent<Collider>();
    auto body = node->GetComponent<RigidBody>();
    auto links = node->GetComponent<BaseNode>();
    List<Ref<RigidBody>> passed;  // it no longer meets these
    if (CanBeWelded(*node, choosy))
        for (auto& touched : Neighbours(*node)) {
            auto other = touched->object;
            auto partner = other->GetComponent<RigidBody>();
            auto partnerLinks = other->GetComponent<BaseNode>();
            // Partners must have a sphere collider. A box or capsule is therefore tied to a ball
            // in its own turn, and two boxes that touch are not welded to each other.
            if (other == node || !partner || !partnerLinks || !other->GetComponent<SphereCollider>()) continue;
            // If A already holds a joint to B, B's turn leaves A out.
            if (!CanBeWelded(*other, choosy) || IsTied(*other, body)) continue;
            auto joint = node->AddComponent<ConfigurableJoint>();
            joint->connectedBody(partner);
            joint->xMotion(JointMotion::Locked);
            joint->yMotion(JointMotion::Locked);
            joint->zMotion(JointMotion::Locked);
            joint->angularXMotion(JointMotion::Locked);
            joint->angularYMotion(JointMotion::Locked);
            joint->angularZMotion(JointMotion::Locked);
            joint->enablePreprocessing = false;
            joint->angularXDrive({.spring = Stiffness, .damper = Stiffness});
            joints.Add(joint);
            passed.Add(partner);
            // The joint is on one node, but the link is entered on both, so that a walk over the
            // links can start from either end.
            links->conList.Add(partnerLinks);
            partnerLinks->conList.Add(links);
        }
    // Also done for nodes that were not welded: arms swing on joints of their own and would
    // otherwise knock against the cart that carries them.
    for (auto& arm : ArmControllers) passed.Add(arm->GetComponent<RigidBody>());
    for (auto& other : passed)
        if (other != body) Physics::IgnoreCollision(own, other->GetComponent<Collider>());
}

// ---- the player's ----------------------------------------------------------------------------------------------------------------

constexpr float BallEvery = 0.02f;                       // seconds
constexpr float SeatHeight = 0.32f, SeatRadius = 0.25f;  // no ball goes where the rider sits

void ItemParentBehaviour::Awake() {
    Cart::Awake();
    // Taken before any stroke is built, so the level's own nodes are the first FirstNum in the
    // list.
    FirstNum = ballList.count();
    for (auto& node : ballList)
        if (auto item = node->GetComponent<BaseItem>()) item->SetNodeColor(Color::white);
}

void ItemParentBehaviour::CreateBall(int lineIndex, const List<List<Vector3>>& lines, Callback<void()> action) {
    if (lines.empty() || lines[0].empty()) return;
    PlayAudio(AudioManager::AudioType::buble, true);
    auto game = GameManager::Instance;
    // The floor keeps an interval of zero from making the loop below endless.
    const float interval = std::max(game->ball_Interval, 0.01f);
    int n = 0;
    for (auto& line : lines) {
        Polyline way;
        for (auto& point : line) way.Add(point);
        // A way of length 1 with interval 0.3 gets balls at 0, 0.3, 0.6 and 0.9, and the last is
        // known because 0.9 + 0.3 is past the end. A single point has no length and gets none.
        for (int ball = 0; !line.empty() && ball * interval < way.length(); ++ball) {
            const float t = ball * interval;
            ++game->isCreatBall;
            Addtb(n++, lineIndex, way.At(t), t + interval >= way.length(), action);
        }
    }
    // Without a last ball no timer would clear the line, so it is done here; the action does not
    // run then.
    if (n == 0) DrawLineManager::Instance->ClearLine(lineIndex);
}

void ItemParentBehaviour::Addtb(int index, int lineIndex, Vector3 position, bool isEnd, Callback<void()> action) {
    // Index 50 comes after one second, so the chain grows from the start of the stroke to its end.
    LTimer::CreateTimer(this, float(index) * BallEvery, [self = Ref(this), lineIndex, position, isEnd, action] {
        auto game = GameManager::Instance;
        // A ball that would sit in the rider's seat is left out, but it still counts down and can
        // still be the last. Otherwise a stroke that ends there would keep its line, and the
        // action would never come.
        if (Vector3::Distance(position, self->rider->transform->position() + Vector3::up * SeatHeight) > SeatRadius) {
            self->ballList.Add(Instantiate(game->ballPrefab, position, Quaternion::identity, self->transform));
            Haptics::PlayPreset(HapticPreset::Selection);
        }
        game->isCreatBall = std::max(game->isCreatBall - 1, 0);
        if (!isEnd) return;
        DrawLineManager::Instance->ClearLine(lineIndex);
        if (std::exchange(self->isFirst, false)) action.Try();
        else UIManager::Instance->PointAtStart();
    });
}

// A cart without wheels passes the first test, since all_of is true for an empty list.
bool ItemParentBehaviour::HoldsTogether() const {
    return std::ranges::all_of(GameManager::Instance->wheelsP, [](auto& wheel) { return wheel->Joins(); }) &&
           std::ranges::any_of(Neighbours(*rider->object), [](const Ref<Collider>& c) { return bool(c->GetComponent<ItemBehaviour>()); });
}

void ItemParentBehaviour::ClearAllOutLine() {
    // RemoveItem may have made the list shorter than FirstNum.
    for (int i = 0; i < std::min(FirstNum, ballList.count()); ++i)
        if (auto item = ballList[i]->GetComponent<BaseItem>()) item->HideHighLight();
}

// ---- the enemy's -----------------------------------------------------------------------------------------------------------------

void EnemyController::SetSpeed(float target) {
    auto self = Ref(this);
    // Runs evenly from the present speed, so a change from -0.5 to 0.8 passes through 0 instead of
    // jumping.
    Tweens::Value([self] { return self->speed; }, [self](float v) { self->speed = v; }, target, 0.5f, self).SetEase(Ease::Linear);
}

// The position is checked in each physics step, so an enemy that leaves the arena is turned
// without waiting for its next timed choice.
void EnemyController::FixedUpdate() {
    constexpr float Most = 6;
    for (auto& node : ballList)
        if (auto wheel = node->GetComponent<WheelController>(); wheel && !wheel->isDeath) wheel->Drive(speed, Most);
    GameManager::Instance->JudgePos(rider->transform->position().z);
}

}
