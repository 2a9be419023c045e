/*
 * Runs the cubes that bullets break, the water and the shark. Relays on the colliders report hits
 * and falls: a bullet sends a bomb straight to its blast and takes a brick through a cracked look
 * first, while the water kills a fighter and calls the shark to the spot. Each cube swaps
 * ready-made looks and guards each stage with a flag that is set once and not taken back. The
 * shark has one swim at a time, and each patrol leg starts the next when it ends.
 */
#include "minigames/games/component_games/vopallestro/Cubes.h"
#include "minigames/games/component_games/vopallestro/Fighter.h"
#include "minigames/games/component_games/vopallestro/Weapons.h"

DESCRIBE(DezoroRevo::VoPallestro::CubeType) { VALUES(None, Normal, Bomb, Brick, Bounce) }
DESCRIBE(DezoroRevo::VoPallestro::ECubeType) { VALUES(Null, Normal) }
DESCRIBE(DezoroRevo::VoPallestro::PallestroCubeBase, trelm::TrelmMono) { FIELDS(type) }
DESCRIBE(DezoroRevo::VoPallestro::PallestroCubeBomb, trelm::TrelmMono) {
    FIELDS(IntactCube, breakCube, boomRange, boomForce, boomForcePlayer, col)
    STATE(isBreak)
    METHODS(BreakCube, Boom)
}
DESCRIBE(DezoroRevo::VoPallestro::PallestroCubeBrick, trelm::TrelmMono) {
    FIELDS(IntactCube, preBreakCube, breakCube, breakForce, col, col1)
    STATE(isBreak, isPreBreak)
    METHODS(PreBreakCube, BreakCube, CubeChip)
}
DESCRIBE(DezoroRevo::VoPallestro::PallestroCubeBounce, trelm::TrelmMono) {}
DESCRIBE(DezoroRevo::VoPallestro::PallestroPlatform, trelm::TrelmMono) { FIELDS(type) }
DESCRIBE(DezoroRevo::VoPallestro::PallestroPatrol, trelm::TrelmMono) {
    FIELDS(speed, areaRadius, areaCenter)
    STATE(isPatrol, isMoveToPlayer)
    METHODS(AreaPatrol, MoveToPlayer)
}
DESCRIBE(DezoroRevo::VoPallestro::PallestroWater, trelm::TrelmMono) { FIELDS(trigger, shark) }

namespace DezoroRevo::VoPallestro {

// Looks for the bullet on the very object that was hit with, not on its parents.
static bool IsBullet(const Collision& hit) { return hit.collider && hit.collider->GetComponent<PallestroBullet>(); }

// Shows the next look of a cube where the last one has got to.
static void Replace(Ref<SceneObject> last, Ref<SceneObject> next) {
    // Without a next look the last one stays visible.
    if (!next) return;
    if (last) {
        // The last look may have been moved since the start, so the next one takes over its place
        // and rotation before it is shown.
        next->transform->SetPlace(last->transform->position(), last->transform->rotation());
        last->SetActive(false);
    }
    next->SetActive(true);
}

// ---- a bomb ----------------------------------------------------------------------------------------------------------------------

void PallestroCubeBomb::Start() {
    if (IntactCube) IntactCube->SetActive(true);
    if (breakCube) breakCube->SetActive(false);
    if (col) col->onCollideEnter.Add({this, &PallestroCubeBomb::OnHit});
}

void PallestroCubeBomb::OnHit(const Collision& hit) {
    if (IsBullet(hit)) BreakCube();
}

void PallestroCubeBomb::BreakCube() {
    // The flag is set before Boom runs, which ends chains: if two bombs reach each other, the
    // second one's blast finds the first already broken and returns here.
    if (std::exchange(isBreak, true)) return;
    Thud();
    Replace(IntactCube, breakCube);
    Boom();
}

// Whoever is found early is pushed again for each collider found after him.
void PallestroCubeBomb::Boom() {
    // Replace has only hidden the whole cube, so its place can still be read.
    const Vector3 centre = (IntactCube ? IntactCube->transform : transform)->position();
    auto push = [&](const Ref<RigidBody>& body, Vector3 place, float force) {
        // The direction is scaled to length 1, so the force is the same near the centre and at the
        // edge of boomRange.
        if (body) body->AddForce((place - centre).normalized() * force, ForceMode::Impulse);
    };
    List<Ref<PallestroPlayer>> fighters;
    List<Ref<RigidBody>> bodies;
    for (auto& collider : Physics::OverlapSphere(centre, boomRange)) {
        if (auto body = collider ? collider->GetComponent<RigidBody>() : nullptr) {
            const auto fighter = body->GetComponentInParent<PallestroPlayer>();
            // A fighter may have many bodies in range. He is listed once and pushed at the hips,
            // while loose bodies are pushed one by one.
            if (fighter && !fighters.Contains(fighter)) fighters.Add(fighter);
            if (!fighter && !bodies.Contains(body)) bodies.Add(body);
        }
        // These loops run for every collider, also for one without a body. Of five colliders, what
        // is found at the first gets five pushes, and what is found at the third gets three.
        for (auto& fighter : fighters) push(fighter->Hips(), fighter->Place(), boomForcePlayer);
        for (auto& body : bodies) {
            // The other bomb goes through its whole blast inside this call, before the push below.
            // On later rounds its flag makes the call return at once.
            if (auto other = body->GetComponentInParent<PallestroCubeBomb>(); other && other != this) other->BreakCube();
            push(body, body->transform->position(), boomForce);
        }
    }
    PlayEffect("EF_brescolavi_03_baozha", 3, centre);
    Thud();
    PlaySound("Explosion 19", 3);
}

// ---- a brick ---------------------------------------------------------------------------------------------------------------------

void PallestroCubeBrick::Start() {
    if (IntactCube) IntactCube->SetActive(true);
    for (auto& later : {preBreakCube, breakCube})
        if (later) later->SetActive(false);
    if (col) col->onCollideEnter.Add({this, &PallestroCubeBrick::OnHit});
    if (col1) col1->onCollideEnter.Add({this, &PallestroCubeBrick::OnHitAgain});
}

void PallestroCubeBrick::OnHit(const Collision& hit) {
    if (IsBullet(hit)) PreBreakCube();
}

void PallestroCubeBrick::OnHitAgain(const Collision& hit) {
    // The cracked look has its own collider relay, and its hits count only once the first stage
    // has been passed.
    if (IsBullet(hit) && isPreBreak) BreakCube();
}

void PallestroCubeBrick::PreBreakCube() {
    if (std::exchange(isPreBreak, true)) return;
    Thud();
    Replace(IntactCube, preBreakCube);
}

void PallestroCubeBrick::BreakCube() {
    if (std::exchange(isBreak, true)) return;
    PlaySound("Destroying Stone 3", 2);
    // Needed when BreakCube is called without PreBreakCube before it, as the whole look is then
    // still showing.
    if (IntactCube) IntactCube->SetActive(false);
    Replace(preBreakCube, breakCube);
    // The pieces are thrown only after Replace has put them in place and shown them.
    CubeChip();
}

void PallestroCubeBrick::CubeChip() {
    if (!breakCube) return;
    auto any = [&] { return Random::Range(-breakForce, breakForce); };
    for (auto& piece : breakCube->GetComponentsInChildren<RigidBody>()) {
        // Each axis has its own draw, from -40 to 40 at the default breakForce, so the pieces fly
        // in all directions.
        const float x = any(), y = any(), z = any();
        piece->AddForce({x, y, z}, ForceMode::Impulse);
    }
}

// ---- the water -------------------------------------------------------------------------------------------------------------------

void PallestroWater::Start() {
    if (trigger) trigger->onTriggerEnter.Add({this, &PallestroWater::OnEnter});
}

void PallestroWater::OnEnter(Ref<Collider> other) {
    if (!other) return;
    const Vector3 point = other->ClosestPoint(transform->position());
    if (auto fighter = other->GetComponentInParent<PallestroPlayer>()) {
        // Asked before Dead() is called, so a fighter who was dead already falls in without this
        // sound.
        if (!fighter->isDead) PlaySound("Cannon hitting water 4", 3, 1.5f);
        fighter->Dead();
        if (shark) shark->MoveToPlayer(point);
    }
    // Outside the branch above, so that anything with a collider makes a splash, not just
    // fighters.
    PlayEffect("EF_brescolavi_02_shuihua", 3, point);
}

// ---- the shark -------------------------------------------------------------------------------------------------------------------

// It turns for a second first. Its model swims backwards, so to speak: the head is at -z.
TweenSequence PallestroPatrol::SwimTo(Vector3 point, float secondsPerUnit) {
    const Vector3 from = transform->position();
    // The shark keeps its own height, whatever height the goal has.
    point.y = from.y;
    // At speed 2, a way of 6 units takes 3 seconds on patrol and 1.5 towards a victim, where
    // secondsPerUnit is 0.5. The lower limit keeps a speed of 0 from dividing by zero.
    const float seconds = Vector3::Distance(from, point) * secondsPerUnit / std::max(speed, 0.01f);
    // Looking from the goal back to the start points -z, the head, at the goal. If both are the
    // same there is no direction to look in, so the rotation is kept.
    const auto turned = point == from ? transform->rotation() : Quaternion::LookRotation(from - point);
    // Two swims at once would both move the same transform.
    swim.Kill();
    // The move is inserted at second 1, when the turn is over. Even a leg of no length therefore
    // takes a second, which keeps AreaPatrol from starting legs without pause.
    const auto way =
        Tweens::Sequence().Insert(0, Tweens::RotateTo(transform, turned, 1)).Insert(1, Tweens::MoveTo(transform, point, seconds));
    swim = way;
    return way;
}

void PallestroPatrol::AreaPatrol() {
    isPatrol = true;
    Vector3 goal = areaCenter ? areaCenter->position() : transform->position();
    // Both axes are drawn on their own, so a radius of 10 gives a square of 20 by 20 around the
    // centre.
    goal.x += Random::Range(-areaRadius, areaRadius);
    goal.z += Random::Range(-areaRadius, areaRadius);
    SwimTo(goal, 1).OnComplete([self = Ref(this)] {
        self->isPatrol = false;
        self->AreaPatrol();
    });
}

void PallestroPatrol::MoveToPlayer(Vector3 point) {
    // The flag stays set through the swim, the bite and the pause after it. Calls in that time are
    // dropped, not queued.
    if (std::exchange(isMoveToPlayer, true)) return;
    SwimTo(point, 0.5f).OnComplete({this, &PallestroPatrol::Bite});
}

void PallestroPatrol::Bite() {
    if (!activeAndEnabled()) return;
    PlayEffect("EF_brescolavi_04_xueji", 3, transform->position());
    StartRoutine(ResumeLater());
}

Routine PallestroPatrol::ResumeLater() {
    co_await Seconds(3);
    // From here on the next fall can call the shark away from its patrol again.
    isMoveToPlayer = false;
    AreaPatrol();
}

}
