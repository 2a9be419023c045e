/*
 * Breaks a building into loose pieces and decides when enough has fallen. BuilderBroken::Start
 * makes the meshes into pieces and links neighbours. Rope contacts break a piece at once, while
 * grinding and falling groups put pieces in a queue that BuilderBroken::Update empties in batches.
 * Both ways end in Debris::CompleteBreak, which raises Builder::completeNumber. That number moves
 * the progress bar, starts the win, and tells the remaining pieces to look at their neighbours
 * again.
 */
#include "minigames/games/grow_fight_demolish/castrevo/BuilderBroken.h"

DESCRIBE(Castrevo::BuilderBroken, engine::Component) {
    FIELDS(builder, breakInterTime, destroyForceRope, destroyForceGround, destroyForceDebris, planeName)
    STATE(childrenDebris, myRigidbody, hookController)
    VIEWS(fragmentNumber)
}
DESCRIBE(Castrevo::Builder, engine::Component) {
    FIELDS(builderBroken)
    STATE(completeNumber)
}
DESCRIBE(Castrevo::Debris, engine::Component) {
    FIELDS(builder, calculateNearList)
    STATE(nearList, hadRegisterBreak, hadBreak, dieType)
}
DESCRIBE(Castrevo::BigDebris, engine::Component) {
    FIELDS(nearDebris)
    STATE(SelfDebris, hadBreak)
}

namespace Castrevo {

constexpr float NeighbourDistance = 1.2f, SettlingTime = 0.1f, WinDelay = 5, CrashPause = 2, EffectLife = 10;
constexpr float PressingStretch = 1.01f, GrindingStretch = 1.05f, PressingDistance = 0.8f;

template<class T> static int BrokenAmong(const List<Ref<T>>& all) {
    return int(std::ranges::count_if(all, [](auto& each) { return each->hadBreak; }));
}

void MakeSolid(Ref<SceneObject> piece, bool convex) {
    if (!piece->GetComponent<Collider>()) piece->AddComponent<MeshCollider>()->convex(convex);
    piece->NeedComponent<RopeCollider>();
}

// ---- the building --------------------------------------------------------------------------------------------------------------------

void BuilderBroken::Start() {
    hookController = Root()->GetComponentInChildren<HookController>();
    // The level's force must be set before this runs, because it becomes the lower limit here. The
    // limit in use starts at three times that and loses 1 per second: 0.5 starts at 1.5 and is
    // back at 0.5 after one second.
    minDestroyForceGround = destroyForceGround;
    destroyForceGround *= 3;
    for (auto& filter : GetComponentsInChildren<MeshFilter>()) {
        if (!filter->sharedMesh) continue;
        filter->object->layer = DebrisLayer;
        MakeSolid(filter->object, true);
        // A piece that brings its own Debris stays out of childrenDebris, so grinding passes it
        // by; the rope, its neighbours or its group can still break it.
        if (filter->GetComponent<Debris>()) continue;
        childrenDebris.Add(filter->object->AddComponent<Debris>());
        childrenDebris.Last()->builder = builder;
    }
    // The groups collect their pieces here, so this has to come after the loop that adds the
    // missing Debris.
    for (auto& group : GetComponentsInChildren<BigDebris>()) group->Init();
    auto pieces = GetComponentsInChildren<Debris>();
    for (auto& piece : pieces) {
        // The entry stays when the piece breaks, so the size of this map remains the total that
        // progress and the win are measured against.
        hadAddForce[piece] = 0;
        for (auto& other : pieces)
            if (other != piece && !other->hadBreak && other->calculateNearList &&
                Vector3::Distance(other->transform->position(), piece->transform->position()) < NeighbourDistance)
                piece->nearList.Add(other);
    }
    Root()->GetComponentInChildren<RopeSolver>()->onCollision.Add({this, &BuilderBroken::OnRopeCollider});
    myRigidbody = GetComponent<RigidBody>();
    myRigidbody->isKinematic(false);
    myRigidbody->constraints(Freeze::None);
}

void BuilderBroken::Update() {
    const float step = Time::frameTime();
    if ((currentbreakTime += step) >= breakInterTime) {
        currentbreakTime = 0;
        // The batch grows with the building: 600 pieces give 20 at a time, while 90 would give 3
        // and are raised to 10.
        for (int breakNumberOnce = Clamp(fragmentNumber() / 30, 10, 1000); breakNumberOnce-- && !willBreakDebris.empty();) {
            willBreakDebris.front()->CompleteBreak();
            willBreakDebris.pop_front();
        }
    }
    // This is true in one frame only, when the settling time is passed. Repeating it would freeze
    // the building again after LetSink had freed its height.
    if (time <= SettlingTime && (time += step) > SettlingTime) myRigidbody->constraints(Freeze::All);
    destroyForceGround = std::max(destroyForceGround - step, minDestroyForceGround);
}

bool BuilderBroken::Strained(float stretch) const {
    auto game = GameManager::Instance();
    return InState(GameState::MoveCar) && game->dragTime >= game->startBreakTime && hookController->GetTheStretchOfTheRope() > stretch;
}

void BuilderBroken::OnRopeCollider(Ref<RopeSolver>, const List<RopeContact>& contacts) {
    if (transform->childCount() == 0 || !Strained(PressingStretch)) return;
    for (auto& c : contacts) {
        if (c.distance >= PressingDistance || c.normalImpulse < destroyForceRope || c.collider->object == object) continue;
        auto piece = c.collider->GetComponent<Debris>();
        // Impulses add up over contacts and frames. With a force of 0.2 the piece needs more than
        // 2 in all, so contacts of 0.6 break it at the fourth, with 2.4.
        if (!piece || (hadAddForce[piece] += c.normalImpulse) <= 10 * destroyForceRope) continue;
        piece->force = c.normal * (-(1 - c.distance) * c.normalImpulse * 1000);
        piece->CompleteBreak();
        LetSink();
    }
}

void BuilderBroken::OnCollisionStay(const Collision& c) {
    // Until two pieces have broken off, the building can rest on the ground without being ground
    // down by its own weight.
    if (builder->completeNumber < 2 || c.contacts.empty()) return;
    const bool ground = c.object->name() == planeName;
    if (c.impulse.length() <= (ground ? destroyForceGround : destroyForceDebris) || !Strained(GrindingStretch)) return;
    // Break only queues the piece. Calling CompleteBreak here would remove it from childrenDebris
    // while the loop is running over that list.
    for (auto& piece : childrenDebris) {
        float distance = Vector3::Distance(piece->transform->position(), c.contacts[0].point);
        if (distance < 1 && piece->object != object)
            piece->Break(c.impulse * ((1 - distance) / 10), ground ? Debris::ByGround : Debris::ByFragment);
    }
    LetSink();
}

void Builder::Update() {
    audioInterTime += Time::frameTime();
    const int all = builderBroken->fragmentNumber();
    if (all == 0) return;  // the building hasn't started yet
    // The division drops the half: with 9 pieces the win starts at the fifth.
    if (completeNumber > all / 2 && !GameManager::Instance()->hadStartGoSuccess) StartRoutine(GoSuccess());
    UIManager::Instance()->buildDestroyProgressBar->UpdateProgressBar(float(completeNumber) / float(all));
}

Routine Builder::GoSuccess() {
    // Set before the first wait, because Update runs each frame and would start this routine
    // again.
    GameManager::Instance()->hadStartGoSuccess = true;
    CastrevoEnter::Instance()->WinIsSure();
    co_await Seconds(WinDelay);
    if (CastrevoEnter::Instance()->State() != tq::GAME_STATE::FINISH) GameManager::Instance()->GameOver(true);
}

// ---- its pieces ----------------------------------------------------------------------------------------------------------------------

void Debris::Break(Vector3 push, Cause breakType) {
    constexpr const char* causes[] = {"绳子", "地面", "钩头", "自杀", "碎片"};
    // Cause starts at 1, hence the subtraction: ByGround is 2 and takes entry 1.
    dieType = causes[breakType - ByRope];
    force = push;
    // A piece enters the queue once, but a later call still replaces its force and cause until it
    // breaks off.
    if (!std::exchange(hadRegisterBreak, true)) builder->builderBroken->RegisterWillBreakDebris(this);
}

Routine Debris::DelayBreak(Vector3 push) {
    co_await Seconds(1);
    Break(push, ByItself);
}

void Debris::CompleteBreak() {
    // A piece can be queued and also be hit by the rope, so the second call must not count it
    // again.
    if (std::exchange(hadBreak, true)) return;
    // Pieces hanging below this one go back to the building, or they would be carried off with it.
    for (auto& piece : GetComponentsInChildren<Debris>()) piece->transform->SetParent(builder->transform);
    builder->builderBroken->childrenDebris.Remove(this);
    GameManager::Instance()->CreatBreakEffect([&](Ref<SceneObject> effect) {
        effect->transform->position(transform->position());
        PaintBreakEffect(effect, this);
        Destroy(effect, EffectLife);
    });
    ++builder->completeNumber;
    if (builder->audioInterTime > CrashPause) {
        builder->audioInterTime = 0;
        Root()->BuildBreakAudio->Play();
    }

    // It leaves the building before it gets a body of its own, so it no longer moves with the
    // building's body.
    transform->SetParent(Root()->transform);
    auto body = object->AddComponent<RigidBody>();
    body->maxDepenetrationVelocity(2);
    body->drag(3);
    body->angularDrag(3);
    body->mass(1);
    body->AddForce(force * 100);
}

void Debris::Update() {
    // The neighbours are counted again only when the building's number of broken pieces has
    // changed since the last look.
    if (hadRegisterBreak || hadBreak || std::exchange(counted_, builder->completeNumber) == builder->completeNumber) return;
    const int broken = BrokenAmong(nearList);
    // More than half must have gone: 3 of 5, and also 3 of 4. A piece without neighbours returns
    // here, which also keeps broken above zero for the division below.
    if (broken * 2 <= nearList.count()) return;
    force = {};
    for (auto& other : nearList)
        if (other->hadBreak) force += other->GetComponent<RigidBody>()->velocity() / float(broken);
    CompleteBreak();
    DelayBreaking = true;
}

void BigDebris::Init() {
    hadInit = true;
    SelfDebris = GetComponentsInChildren<Debris>();
}

void BigDebris::Update() {
    if (!hadInit || hadBreak) return;
    const int pieces = SelfDebris.count();
    // Half is rounded down, so 2 of 5 pieces are enough. A single piece needs its own case, since
    // 1 / 2 is 0 and the group would go at once.
    if (BrokenAmong(SelfDebris) >= (pieces == 1 ? 1 : pieces / 2) || BrokenAmong(nearDebris) > nearDebris.count() / 2) BigDebrisBreak();
}

void BigDebris::BigDebrisBreak() {
    hadBreak = true;
    for (auto& piece : std::exchange(SelfDebris, {})) piece->Break({}, Debris::ByItself);
}

}
