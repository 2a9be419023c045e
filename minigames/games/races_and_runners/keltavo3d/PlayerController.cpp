/*
 * Moves, arms and kills the runners, and handles what their cards hit. A runner throws from a pool
 * of cards until isGameOver is set; things he collides with, and things a card enters, are told
 * apart by object name, so renaming a scene object changes what it does. Gains in range and rate
 * go to the whole crowd through PeopleController. A death takes the runner out of the crowd before
 * the crowd counts who is left. ReachedEvent stops the track, brings the crowd to its end point
 * and sets isCount3, after which LateUpdate reports the win.
 */
#include "minigames/games/races_and_runners/keltavo3d/PlayerController.h"
#include "minigames/games/races_and_runners/keltavo3d/Keltavo3DEnter.h"
#include "minigames/games/races_and_runners/keltavo3d/LevelData.h"
#include "minigames/games/races_and_runners/keltavo3d/PeopleController.h"
#include "minigames/games/races_and_runners/keltavo3d/SlideController.h"

using namespace engine;

DESCRIBE(Keltavo3D::PlayerController, Keltavo3D::Waiting) {
    FIELDS(animator, isDoubleForm, forwardDistance, startDistance, minDistance, throwRate, isMoveTarget, distanceX, doublePeople,
           targetPoint, colliders, stagePlay)
    STATE(myCapsuleCollider, card, cardGroup, isGameOver, isDeath, splineController, slideController, peopleController, levelUpParticle,
          testLevelEnter, initPos, _timer, isNeedSalva, initCard)
    STATICS(isVictory, isCount3)
    VIEWS(GetAnimator, GetMinDistance)
    METHODS(ShootCards, PlayerDeath, ReachedEvent, PlayLevelUpEffect, LimitPos)
}
DESCRIBE(Keltavo3D::CardTrigger, Component) { FIELDS(rotateSpeed) }
DESCRIBE(Keltavo3D::CardController, Component) {}

namespace Keltavo3D {

void PlayerController::Awake() {
    // isVictory and isCount3 are static, shared by all runners; without this reset a new level
    // would start with the values of the last one.
    isCount3 = isVictory = isDoubleForm = false;
    myCapsuleCollider = GetComponent<CapsuleCollider>();
    card = transform->Find("Card")->object;
    splineController = GetComponentInParent<SplineController>();
    slideController = GetComponentInParent<SlideController>();
    peopleController = GetComponentInParent<PeopleController>();
    testLevelEnter = GetComponentInParent<Keltavo3DLevelEnter>();
    if (const auto door = transform->Find("BlueDoor")) levelUpParticle = door->GetComponent<ParticleSystem>();
    initPos = transform->localPosition();
    // The distance at the start sets the speed of cards for the whole run. ThrowCard divides by
    // it, so it must not be zero.
    startDistance = forwardDistance;
    for (auto& other : colliders) Physics::IgnoreCollision(myCapsuleCollider, other);
}

void PlayerController::Update() {
    // Pins him to distanceX sideways. Whatever slides him across has to switch isMoveTarget off
    // first, or this overwrites the slide each frame.
    if (isMoveTarget) {
        const Vector3 place = transform->localPosition();
        transform->localPosition({distanceX, place.y, place.z});
    }
    const auto entry = Keltavo3DEnter::Instance();
    // Goes on only when the host has ended the game without an arrival. It then repeats each
    // frame, which does no harm, as each step sets the same state again.
    if (!entry->finished() || entry->isFinish) return;  // those who have arrived dance on
    slideController->enabled(false);
    slideController->Path()->Pause();
    arrival_.Kill();
    for (auto& runner : slideController->target->GetComponent<PeopleController>()->Members()) {
        for (auto* flag : {"Fly", "Run", "Death", "Dance"}) runner->animator->SetBool(flag, false);
        runner->isGameOver = true;
    }
}

void PlayerController::LateUpdate() {
    // The timer runs only while isCount3 is set. Each runner of a pair counts for himself, but the
    // first to pass 3 s clears the shared flag, so OnWin is called once.
    if (!isCount3 || (_timer += Time::frameTime()) <= 3) return;
    _timer = 0;
    isCount3 = false;
    testLevelEnter->OnWin();
}

// ---- what he runs into ---------------------------------------------------------------------------------------------------------

void PlayerController::AddRange(float by) {
    // Gains have no upper limit, while a loss stops at minDistance: at 5 with a minimum of 4, a
    // loss of 3 leaves 4.
    forwardDistance = by < 0 ? std::max(minDistance, forwardDistance + by) : forwardDistance + by;
    if (peopleController) peopleController->Notify(forwardDistance);
}
void PlayerController::AddRate(float by) {
    throwRate = Clamp(throwRate + by, LeastRate, MostRate);
    if (peopleController) peopleController->ThrowRateNotify(throwRate);
}

void PlayerController::OnCollisionEnter(const Collision& collision) {
    const auto other = collision.object;
    const std::string& what = other->name();
    if (what == "Rope_air01") {
        // With the collider off, the rope is cut only once, also when a second runner follows.
        other->GetComponent<BoxCollider>()->enabled(false);
        other->GetComponent<Animator>()->enabled(true);
        Effects()->PlayBlueRopeBroke(other->transform->position(), 1, TrackOf(*other->transform));
        Play(Cut);
    } else if (what == "SingleEntryEnter" || what == "SingleEntryExit") {
        other->SetActive(false);
        if (!peopleController) return;
        peopleController->singleEntry = what == "SingleEntryEnter";
        peopleController->DataClear();  // one of a pair may have missed the doors
    } else if (what == "Boom") {
        Effects()->PlayExplosionFire(other->transform->position(), TrackOf(*this));
        Play(Blast);
        // The bomb is hidden after 0.3 s, while the fire, a child of the track, burns out its two
        // seconds.
        Delay(0.3f, [other] { other->SetActive(false); });
        PlayerDeath();
    } else if (what.starts_with("obstacleRope_01_") || what == "spikeBall_01" || what == "traps" || what == "WoodenThorn_01") {
        PlayerDeath();
    } else if (what == "ThrowRate" || what == "ThrowRange") {
        Play(Taken);
        // Hidden at the first touch, so the other runner of a pair cannot take it again; he gets
        // the gain through the crowd anyway.
        other->SetActive(false);
        if (what == "ThrowRate") AddRate(RateStep);
        else AddRange(1);
    }
}

void PlayerController::PlayerDeath() {
    isMoveTarget = false;
    // isGameOver ends the throwing loop, and isDeath tells delayed calls that are still to come to
    // leave him alone.
    isDeath = isGameOver = true;
    if (name() == HeroName) animator->SetBool("Run", false);
    // Calls off a rescue that LateUpdate has not yet acted on; it would pull him back into the
    // crowd.
    if (const auto rescued = GetComponent<SalvaorController>()) rescued->isSalva = false;
    animator->SetBool("Death", true);
    myCapsuleCollider->enabled(false);
    Tweens::KillTarget(transform);  // he lies where he fell, also if he was on the way to his place
    // Looked up before he changes parents, since afterwards the crowd is no longer above him. A
    // runner outside a crowd stops here and is not counted.
    const auto crowd = GetComponentInParent<PeopleController>();
    if (!crowd) return;
    // Has to come before DeathHandle, which tells the cases apart by the children left in the
    // crowd.
    transform->SetParent(slideController->transform);
    crowd->DeathHandle(Ref(this));
}

void PlayerController::LimitPos(Ref<Transform> collision, List<float> offsetX_Single, List<float> offsetX_Double) {
    collision->object->SetActive(false);
    const auto limit = doublePeople->GetComponent<PosLimit>();
    const int count = doublePeople->childCount();
    // Two children are the camera and one runner, three the camera and a pair. Whichever list is
    // chosen must hold at least two numbers.
    if (!limit || count < 2 || count > 3) return;
    const auto& offsets = count == 2 ? offsetX_Single : offsetX_Double;
    limit->Set(offsets[0], offsets[1]);
}

// ---- the end of the path -------------------------------------------------------------------------------------------------------

void PlayerController::ReachedEvent() {
    if (Keltavo3DEnter::Instance()->finished()) return;
    // Tells Update that this is an arrival, so that it does not stop the dance when the host has
    // finished.
    Keltavo3DEnter::Instance()->isFinish = true;
    Keltavo3DEnter::Instance()->WinIsSure();
    stagePlay->LightShake();
    const auto crowd = doublePeople->GetComponent<PeopleController>();
    for (auto& runner : crowd->Members()) runner->isGameOver = true;
    slideController->enabled(false);
    splineController->enabled(false);
    arrival_ = Tweens::MoveTo(doublePeople, targetPoint->position(), 1).SetEase(Ease::Linear).SetId("TargetPoint").OnComplete([crowd] {
        // The members are asked for again when the move ends, so the list is that of this moment
        // and not of the arrival.
        for (auto& runner : crowd->Members())
            Tweens::RotateTo(runner->transform, runner->transform->eulerAngles() + Vector3(0, 180, 0), 0.4f)
                .OnComplete([animator = runner->animator] {
                    animator->SetBool("Run", false);
                    animator->SetBool("Dance", true);
                });
    });
    // The camera is a child of the crowd, so these are places relative to it, and they hold while
    // the crowd is still moving.
    if (const auto camera = doublePeople->Find(CameraName)) {
        Tweens::LocalMoveTo(camera, {0, 14.01f, -16.35f}, 4).SetEase(Ease::Linear).SetId("EndCamera");
        Tweens::LocalRotateTo(camera, {40.151f, 0, 0}, 4).SetEase(Ease::Linear).SetId("EndCamera");
    }
    Play(Arrived);
    isCount3 = true;
}

// ---- throwing ------------------------------------------------------------------------------------------------------------------

Routine PlayerController::FlyToForward() {
    while (!isGameOver) {
        ThrowCard();
        // A higher rate shortens the pause: 0.05 gives 0.1375 s. The rate has to stay below
        // 0.1875, or no pause is left; AddRate is where it is bounded.
        co_await Seconds(0.1875f - throwRate);
    }
}

void PlayerController::ThrowCard() {
    // A card that has ended its flight is inactive and is used again, so the group grows only when
    // all its cards are in the air.
    const auto idle = std::ranges::find_if(cardGroup, [](auto& c) { return !c->active(); });
    const auto thrown = idle == cardGroup.end() ? Instantiate(card, transform) : *idle;
    if (idle == cardGroup.end()) cardGroup.Add(thrown);
    const Vector3 from = card->transform->position();
    thrown->transform->position(from);
    thrown->transform->child(0)->object->SetActive(!isDoubleForm);
    thrown->transform->child(1)->object->SetActive(isDoubleForm);
    thrown->SetActive(true);
    // Aims at the point one unit ahead of the runner's middle, not straight on from the hand.
    // Facing along z from the origin, with the card at (0.5, 1, 0), this gives (-0.5, -1, 1), and
    // with y cleared a level flight along (-0.5, 0, 1).
    Vector3 ahead = transform->position() + transform->forward() - from;
    ahead.y = 0;
    // The time grows with the distance, so a longer range does not make cards faster. With a
    // startDistance of 6, a range of 9 takes 9 * 0.6 / 6 = 0.9 s, which is 10 units a second, the
    // same as for a range of 6.
    Tweens::MoveTo(thrown->transform, from + ahead.normalized() * forwardDistance, forwardDistance * 0.6f / startDistance)
        .OnComplete([thrown] { thrown->SetActive(false); });
    Play(Thrown);
}

void CardTrigger::Start() {
    // rotateSpeed holds an angle that keeps growing: each loop goes on where the last one ended,
    // adding 180 every 0.15 s.
    Tweens::Value([this] { return rotateSpeed; }, [this](float angle) { rotateSpeed = angle; }, 180.f, 0.15f, Ref<Object>(this))
        .SetLoops(-1, LoopKind::Incremental);
}

// ---- what a card cuts ----------------------------------------------------------------------------------------------------------

void CardTrigger::OnTriggerEnter(Ref<Collider> other) {
    const std::string& what = other->name();
    if (what == "ColumnRope_01") {
        if (const auto column = other->GetComponent<RopePeopleController>()) {
            column->MoveToTargetLocation();
            Play(Cut);
        }
    } else if (what == "rope_money01") {
        ReleaseRope(other);
        Drop(other->transform->Find("yida"), 0.34f);
    } else if (what == "rope_FourObstacle") {
        static const std::map<std::string, float> heights{
            {"Boom", 1.03f}, {"spikeBall_01", 1.073f}, {"WoodenThorn_01", 1.55f}, {"traps", 0.257f}};
        ReleaseRope(other);
        // Walks over a copy, because Drop gives children a new parent and so changes the list.
        // Children without a height in the table stay on the rope and rise with it.
        for (auto& hung : List(other->transform->children())) {
            const auto height = heights.find(hung->name());
            if (!hung->object->active() || height == heights.end()) continue;
            Drop(hung, height->second);
            if (hung->name() == "traps") Tweens::RotateTo(hung, {-49.726f, 180, 0}, 0.25f);
        }
    } else if (what == "Box_Money (1)") {
        if (const auto box = other->GetComponent<BoxController>()) {
            box->GetNeedHideObj();
            Play(Cut);
        }
    } else if (what.starts_with("obstacleRope_01_")) {
        // Ropes of this name kill a runner who collides with them. With this collider off, a later
        // card does not cut the rope again.
        other->enabled(false);
        other->GetComponent<Animator>()->enabled(true);
        const Vector3 place = other->transform->position();
        if (what.ends_with("yellow")) Effects()->PlayYellowRopeBroke(place, 1, TrackOf(*this));
        else Effects()->PlayBlueRopeBroke(place, 1, TrackOf(*this));
        Play(Cut);
    }
}

void CardTrigger::ReleaseRope(Ref<Collider> rope) {
    Play(Cut);
    Effects()->PlayYellowRopeBroke(rope->transform->position(), 0.6f, TrackOf(*this));
    rope->enabled(false);
    // The rope is drawn up with everything still hanging on it, so what is to fall must be passed
    // to Drop, which takes it off.
    Tweens::LocalMoveY(rope->transform, 10, 3);
}

void CardTrigger::Drop(Ref<Transform> hung, float height) {
    // Moved to the track first; as a child of the rope it would be carried upwards.
    if (const auto track = TrackOf(*this)) hung->SetParent(track->transform);
    hung->GetComponent<BoxCollider>()->enabled(true);
    // The height is measured in the world and not from the parent, so it holds wherever the track
    // stands.
    Tweens::MoveY(hung, height, 0.25f);
}

}
