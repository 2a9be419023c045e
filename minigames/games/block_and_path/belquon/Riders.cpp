/*
 * Contacts between the carts become damage or a rider's death here. Blades and cannonballs turn
 * the speed of the bodies into lost hit points through Damage, which spares the attacker's own
 * side, and a node that runs out of points bursts into splinters. The end wheel instead destroys
 * breakable nodes outright, whichever side they belong to. Each death looks up the winner, calls
 * Lose to end the match and take the cart apart, and then deals with the rider's body, the locked
 * cart, the winner's face and the camera. Contacts count during the battle, except for water,
 * which counts at any time.
 */
#include "minigames/games/block_and_path/belquon/Riders.h"
#include "engine/device/haptics.h"
#include "engine/draw/sprite.h"
#include "engine/physics/wheel.h"
#include "minigames/games/block_and_path/belquon/BelquonEnter.h"
#include "minigames/games/block_and_path/belquon/GameManager.h"
#include "minigames/games/block_and_path/belquon/View.h"

using namespace engine;

DESCRIBE(Belquon::RoleController, Belquon::BaseItem) { FIELDS(emoji, isEnemy) }
DESCRIBE(Belquon::WeaponController, Component) { STATE(_rigidbody) }
DESCRIBE(Belquon::CannonController, Component) {
    FIELDS(ballNode)
    METHODS(StartShoot, Shoot)
}
DESCRIBE(Belquon::BallController, Component) { STATE(_rigidbody, cannonParent) }
DESCRIBE(Belquon::EndWeaponController, Component) { STATE(_rigidbody) }
DESCRIBE(Belquon::EmojiBehaviour, Component) {}

namespace Belquon {

using Sound = AudioManager::AudioType;

static bool InBattle() { return GameManager::Instance->state == GameManager::GameState::Battle; }

// ---- damage ----------------------------------------------------------------------------------------------------------------------

static int Impact(Ref<RigidBody> a, Ref<RigidBody> b) {
    // A missing body counts as standing still, and the cap keeps the cast to int in range.
    // Fractions are dropped for each body: speeds of 2.7 and 3.2 give 10 * (2 + 3) = 50.
    auto whole = [](Ref<RigidBody> body) { return body ? int(std::min(body->velocity().length(), 1000.f)) : 0; };
    return 10 * (whole(a) + whole(b));
}

static void Burst(Ref<ItemBehaviour> node) {
    constexpr float ShrinkAfter = 5, Shrink = 1, GoneAfter = 7;
    auto game = GameManager::Instance;
    auto pieces = Instantiate(game->suiPrefab, node->transform->position(), node->transform->rotation(), game->AllprefabsParent);
    auto look = node->GetComponent<MeshRenderer>();
    for (auto& piece : pieces->transform->children()) {
        if (auto skin = piece->GetComponent<MeshRenderer>(); skin && look) {
            // A copy for each splinter, so that colouring it leaves the shared material alone. The
            // colour is the one from before the damage, not the whitened one that the node wears
            // by now.
            skin->material(look->sharedMaterial()->Copy());
            skin->material()->color(node->GetOClolor());
        }
        // Shrinking runs from second 5 to second 6, so it is over when the pieces are destroyed at
        // 7.
        Tweens::ScaleTo(piece, 0, Shrink).SetDelay(ShrinkAfter);
    }
    game->IgnoreSui(pieces);
    Destroy(pieces, GoneAfter);
    // Comes after the splinters have taken their place, material and colour from the node, since
    // it destroys the node.
    node->Death();
    PlayAudio(Sound::crash);
}

static void Damage(Ref<SceneObject> touched, Ref<SceneObject> attacker, Ref<RigidBody> body) {
    auto node = touched->GetComponent<ItemBehaviour>();
    // A node that is already dying may still be touched, and must not burst a second time.
    if (!node || node->dying() || GameManager::Instance->IsSameSIde(attacker, touched)) return;
    Haptics::PlayPreset(HapticPreset::Selection);
    // HP() has to be asked before the material is tinted below, as its first call stores the
    // original colour. An impact of 50 takes a fresh node from 100 to 50, and the tint is then 1 -
    // 50 / 100, half way to white.
    node->HP(node->HP() - Impact(body, node->GetComponent<RigidBody>()));
    if (auto look = node->GetComponent<MeshRenderer>())
        look->material()->color(Color::Lerp(node->GetOClolor(), Color::white, 1 - float(node->hp) / 100));
    if (node->hp < 1) Burst(node);
}

// ---- weapons ---------------------------------------------------------------------------------------------------------------------

static Ref<RoleController> RiderAbove(Ref<Collider> touched) {
    // A rider is found through a collider on one of its direct children. A collider at the root
    // has no parent and yields null.
    auto parent = touched->transform->parent();
    return parent ? parent->GetComponent<RoleController>() : nullptr;
}

void WeaponController::Awake() { _rigidbody = transform->parent()->GetComponent<RigidBody>(); }

void WeaponController::OnTriggerEnter(Ref<Collider> other) {
    if (!InBattle()) return;
    auto node = transform->parent()->object;
    Damage(other->object, node, _rigidbody);
    // The side is judged by the weapon's node, not by the weapon itself, because the ball lists
    // that IsSameSIde looks through hold nodes.
    if (auto rider = RiderAbove(other); rider && !GameManager::Instance->IsSameSIde(node, rider->object)) rider->DieByWeapon(this, other);
}

constexpr float Reload = 2, Shot = 1000, Recoil = -500;

void CannonController::Awake() { GameManager::Instance->gameStartEvent.Add({this, &CannonController::StartShoot}); }

void CannonController::OnDestroy() {
    // The GameManager may be gone already when the level is torn down.
    if (auto game = GameManager::Instance) game->gameStartEvent.Remove({this, &CannonController::StartShoot});
}

void CannonController::StartShoot() {
    // Leaves the event at its first call. A second call would start another chain of timers and
    // double the rate of fire.
    GameManager::Instance->gameStartEvent.Remove({this, &CannonController::StartShoot});
    LTimer::CreateTimer(this, Reload, {this, &CannonController::Shoot});
}

void CannonController::Shoot() {
    auto node = transform->parent();
    // Taking away the x part puts the ball on the plane x = 0: a muzzle at (0.3, 1, 4) fires from
    // (0, 1, 4).
    const auto from = transform->position() - Vector3::right * transform->position().x;
    auto shot = Instantiate(ballNode, from, transform->rotation(), node->parent())->GetComponent<BallController>();
    // Has to be set before the ball touches anything, as its owner decides which side it may hurt.
    shot->cannonParent = node->object;
    shot->_rigidbody->AddForce(transform->forward() * Shot);
    // The recoil pushes the cart's node backwards with half the force of the shot.
    node->GetComponent<RigidBody>()->AddForce(transform->forward() * Recoil);
    auto game = GameManager::Instance;
    auto own = shot->GetComponent<Collider>();
    // The ball starts inside its own cart's reach, so its collisions with each node of that cart
    // are switched off.
    for (auto& friendly : game->IsPlayers(node->object) ? game->itemParent->ballList : game->enemyController->ballList)
        if (auto collider = friendly->GetComponent<Collider>()) Physics::IgnoreCollision(own, collider);
    // Each shot sets the timer for the next one.
    LTimer::CreateTimer(this, Reload, {this, &CannonController::Shoot});
}

void BallController::Awake() { _rigidbody = GetComponent<RigidBody>(); }

void BallController::OnCollisionEnter(const Collision& hit) {
    constexpr int Harmless = 30;
    if (!InBattle() || GameManager::Instance->IsSameSIde(cannonParent, hit.object)) return;
    Damage(hit.object, cannonParent, _rigidbody);
    // The threshold is exclusive. Whole speeds that add up to 3 give 30 and do no harm, while 4
    // gives 40 and kills.
    if (auto rider = hit.object->GetComponent<RoleController>(); rider && Impact(_rigidbody, hit.body) > Harmless) rider->DieByBall();
}

void EndWeaponController::Awake() { _rigidbody = transform->parent()->GetComponent<RigidBody>(); }

void EndWeaponController::OnTriggerEnter(Ref<Collider> other) {
    if (!InBattle()) return;
    auto game = GameManager::Instance;
    if (other->object->GetComponent<ItemBehaviour>()) {
        Haptics::PlayPreset(HapticPreset::Selection);
        // Taken off the list before it is destroyed, so that the list keeps no node that is about
        // to vanish.
        game->RemoveNodeFromBallList(other->object);
        Destroy(other->object);
        PlayAudio(Sound::geardie1);
    }
    auto parent = other->transform->parent();
    if (!parent) return;
    if (auto rider = parent->GetComponent<RoleController>()) rider->DieByEndWheel(other);
    // Wheels and arms are not destroyed but separated from the cart, and it is the parent that
    // holds the node.
    if (parent->GetComponent<WheelCollider>() || parent->GetComponent<ArmController>()) game->SeparateNode(parent->object);
}

// ---- the riders' ends ------------------------------------------------------------------------------------------------------------

Ref<RoleController> RoleController::Winner() const { return GameManager::Instance->Opponent(isEnemy).rider; }

// Shared by the five deaths. The GameManager hears of the end first, then the loser's cart is
// taken apart.
void RoleController::Lose() {
    auto game = GameManager::Instance;
    game->GameOver(this);
    game->DisintegrateCarByRole(this);
}

void RoleController::DropJoints() {
    // Destroyed at once rather than later, so that the body is free when the caller goes on to
    // move or strip it.
    for (auto& joint : GetComponents<ConfigurableJoint>()) DestroyNow(joint);
}

void RoleController::ThrowSeat(bool asItIs) {
    auto seat = transform->Find("P_Chair (1)");
    if (!seat) return;
    // Moved up beside the rider, so that the seat doesn't follow whatever happens to the rider
    // afterwards. With a body of its own it then falls by itself.
    seat->SetParent(transform->parent());
    seat->object->AddComponent<RigidBody>();
    // A mesh collider on a moving body has to be convex.
    if (asItIs) seat->object->AddComponent<MeshCollider>()->convex(true);
    else seat->object->AddComponent<CapsuleCollider>();
}

void RoleController::ShowEmoji(int hiddenFace, float seconds) {
    constexpr float Size = 0.4f;
    if (!emoji) return;
    emoji->SetActive(true);
    // Hiding one of the two faces leaves the other to be seen, so 1 shows the first and 0 the
    // second.
    emoji->transform->child(hiddenFace)->object->SetActive(false);
    emoji->transform->localScale(Vector3::zero);
    Tweens::ScaleTo(emoji->transform, Size, seconds).SetEase(Ease::Linear);
}

static void LookAt(Ref<RoleController> winner) {
    auto camera = CameraController::Instance;
    camera->ChangeTarget(winner->object);
    camera->FocusTarget();
}

void RoleController::DieByWeapon(Ref<WeaponController> weapon, Ref<Collider> touched) {
    auto game = GameManager::Instance;
    auto winner = Winner();
    Haptics::PlayPreset(HapticPreset::Success);
    Lose();
    game->RemoveNodeFromBallList(object);
    GetComponent<Animator>()->Play("hurt");
    // Has to come before the rider is hung on the weapon. ThrowSeat puts the seat under the
    // rider's parent, which would be the weapon by then.
    ThrowSeat();
    DropJoints();
    DestroyNow(GetComponent<CapsuleCollider>());
    // Without joints, collider and body the rider no longer moves by physics and simply follows
    // the weapon as its child.
    DestroyNow(GetComponent<RigidBody>());
    transform->SetParent(weapon->transform);
    auto edge = weapon->GetComponent<BoxCollider>();
    // Both are in the weapon's own space: the rider hangs at the middle of the edge, 0.2 lower, or
    // below the origin if there is no box.
    transform->localPosition((edge ? edge->center() : Vector3::zero) - Vector3::up * 0.2f);
    transform->localEulerAngles({0, Facing(), 0});
    PlayAudio(Sound::kill);
    touched->object->SetActive(false);
    game->LockRole(winner);
    // Adds to the constraints that are already set instead of replacing them, and keeps the weapon
    // from turning with the rider on it.
    weapon->_rigidbody->constraints(weapon->_rigidbody->constraints() | Freeze::Rotation);
    ShowEmoji(1, 0.5f);
    LookAt(winner);
}

void RoleController::DieByBall() {
    auto game = GameManager::Instance;
    auto winner = Winner();
    Haptics::PlayPreset(HapticPreset::Success);
    Lose();
    game->RemoveNodeFromBallList(object);
    GetComponent<Animator>()->Play("hurt");
    // Unlike after a stab, the rider keeps its body and collider here, so physics carries it on
    // once the joints are gone.
    ThrowSeat(true);
    transform->localEulerAngles({0, Facing(), 0});
    DropJoints();
    PlayAudio(Sound::kill);
    game->LockRole(winner);
    winner->ShowEmoji(1, 0.5f);
    auto camera = CameraController::Instance;
    camera->ChangeTarget(winner->object, object);
    camera->FocusTarget();
}

void RoleController::DieByEndWheel(Ref<Collider> touched) {
    auto game = GameManager::Instance;
    auto winner = Winner();
    Haptics::PlayPreset(HapticPreset::Success);
    Lose();
    game->RemoveNodeFromBallList(object);
    DropJoints();
    PlayAudio(Sound::geardie2);
    touched->object->SetActive(false);
    BelquonEnter::Instance()->EndGameAction();
    // Here it is the loser's cart that is locked, while the other deaths lock the winner's.
    game->LockRole(this);
    winner->ShowEmoji(0, 1);
    LTimer::CreateTimer(game, 0.5f, [winner] { LookAt(winner); });
}

void RoleController::OnTriggerEnter(Ref<Collider> other) {
    // The tag is tested first, so a trigger of another kind doesn't use up the flag.
    if (other->object->tag == Water && !std::exchange(drowned, true)) DieInWater();  // each of its colliders tells
}

void RoleController::DieInWater() {
    auto game = GameManager::Instance;
    auto winner = Winner();
    // A rider can still drown after the match has ended, and the camera then stops following. The
    // state is read before Lose, so that it tells of an earlier end and not of this one.
    if (game->state == GameManager::GameState::End) CameraController::Instance->enabled(false);
    Lose();
    PlayAudio(Sound::waterfall);
    game->LockRole(winner);
    winner->ShowEmoji(0, 0.5f);
    LookAt(winner);
}

void RoleController::OnCollisionEnter(const Collision& hit) {
    if (hit.object->tag == Ground && InBattle()) DieOnGround();
}

void RoleController::DieOnGround() {
    auto game = GameManager::Instance;
    auto winner = Winner();
    Lose();
    game->ShowDieCircle(this);
    ThrowSeat();
    // Physics must let go of the body, or it would fight the tweens that move the rider below.
    GetComponent<RigidBody>()->isKinematic(true);
    GetComponent<Collider>()->enabled(false);
    transform->rotation(Quaternion::Euler({0, isEnemy ? 0.f : 180.f, 0}));
    const auto at = transform->position();
    constexpr float Lying = 0.1f, Bounce = 0.5f, Half = 0.5f;
    transform->position({at.x, Lying, at.z});
    // Two loops of half a second: up from 0.1 to 0.6, and back down to 0.1. The slide along x
    // touches another axis, so both can run together.
    Tweens::MoveY(transform, Lying + Bounce, Half).SetEase(Ease::OutQuad).SetLoops(2, LoopKind::Yoyo);
    const auto aside = transform->localPosition() + Vector3::right * -0.5f;
    Tweens::LocalMoveX(transform, aside.x, Half).SetEase(Ease::Linear);
    GetComponent<Animator>()->CrossFadeSeconds("dead", 0.3f);
    PlayAudio(Sound::Fallin);
    game->LockRole(winner);
    winner->ShowEmoji(0, 0.5f);
    // Waits for the whole bounce, twice 0.5 seconds, before the camera leaves for the winner.
    LTimer::CreateTimer(game, 1, [winner] {
        auto camera = CameraController::Instance;
        camera->ChangeTarget(winner->object);
        camera->FocusTarget(-4.87f, 1.57f, 0);
    });
}

// Two rings in the fallen rider's colour.
void GameManager::ShowDieCircle(Ref<RoleController> role) {
    constexpr float Spread = 3, Later = 0.5f;
    auto outer = DieCircle->GetComponent<SpriteRenderer>();
    auto inner = DieCircle->transform->child(0)->GetComponent<SpriteRenderer>();
    auto ring = DieCircle->transform;
    // Only z follows the rider; the ring keeps its own height and depth.
    ring->position({ring->position().x, ring->position().y, role->transform->position().z});
    // Relies on the rider's second child having a renderer.
    outer->color = inner->color = role->transform->child(1)->GetComponent<Renderer>()->material()->color();
    auto vanish = [ring] { ring->localScale(Vector3::zero); };
    Tweens::ScaleTo(ring, 2, Spread).SetEase(Ease::Linear).OnComplete(vanish);
    Tweens::FadeTo(outer, 0, Spread).SetEase(Ease::Linear);
    // The inner ring starts half a second later and would end at 3.5, but it is a child of the
    // outer one and disappears with it at 3.
    Tweens::ScaleTo(inner->transform, 0.7f, Spread).SetEase(Ease::Linear).SetDelay(Later).OnComplete(vanish);
    Tweens::FadeTo(inner, 0.5f, Spread).SetEase(Ease::Linear).SetDelay(Later);
}

void EmojiBehaviour::Update() {
    // Set in world space each frame, so the face stays upright and turned the same way however the
    // rider tilts.
    transform->SetPlace(transform->parent()->position() + Vector3(-0.216f, 0.798f, 0.747f), Quaternion::Euler({0, 90, 0}));
}

}
