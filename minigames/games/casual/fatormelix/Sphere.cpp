/*
 * Carries a ball from the cannon through its flight into a chain and out again. Fly starts the
 * flight, Update moves the shot until it touches a ball, and StartJoining then hands it to that
 * ball's controller, which calls Join each frame until EndJoining links it to its neighbours. In a
 * chain `way` is the truth, and Place derives the position on screen from it. Whatever cuts a link
 * must first give the new head its movement. Each begin told to GameState needs its end, so
 * MyDestroy closes a flight or a joining that is still open.
 */
#include "minigames/games/casual/fatormelix/Sphere.h"
#include "engine/animation/tween.h"
#include "engine/draw/renderer.h"
#include "minigames/games/casual/fatormelix/BallShooter.h"
#include "minigames/games/casual/fatormelix/Feedback.h"
#include "minigames/games/casual/fatormelix/MainController.h"
#include "minigames/games/casual/fatormelix/ProtectedPreferences.h"
#include "minigames/games/casual/fatormelix/SphereController.h"

using namespace engine;
using tqFaTormelixEnterGremvalo::Utils;

DESCRIBE(tqFaTormelixEnter::Sphere::Type) {
    VALUES(Sphere1, Sphere2, Sphere3, Sphere4, Sphere5, Pusher, MultiColor, Bomb, Trace, Color, Hidden, Black)
    OTHER_NUMBERS  // -1: any colour
}
DESCRIBE(tqFaTormelixEnter::Sphere::Status) { VALUES(Preparing, Joining, Moving, Flying, Exploding, Destroyed) }
DESCRIBE(tqFaTormelixEnter::Sphere, engine::Component) {
    CONSTANTS(RADIUS, FLYING_SPEED, REVERSE_SPEED, BACKWARD_SPEED, PUSH_SPEED, REPLACE_SPEED, JOIN_TIME)
    FIELDS(rotateAxis, velocity, beginJointTime, pushing, needBackwarding, isFallingHole, touchedPusher, speedBeforeBackwarding, shadow,
           iceCover, status, type, speed, trail, pathIndex, flyingDirection, jointLeader, jointFollower, controller, willExplode,
           colorIndex, hiddenType, iceLayer, onDestroyed, leader, follower, direction)
    METHODS(Init, GetTheSames, GetTheSamesOfMultiColor, GetAroundSpheres, GetDistanceToBegin, GetDistanceToEnd, Fly, OnEndFlying, BreakIce,
            Explode, MyDestroy)
    METHOD(GetPosition, [](Ref<Self> ball, Ref<Self> marker, int side, float distance, int& pathIndex) {
        return ball->controller->GetPosition(marker->transform->position(), marker->pathIndex, side, distance, pathIndex);
    })
}
DESCRIBE(tqFaTormelixEnter::Pusher, tqFaTormelixEnter::Sphere) {}
DESCRIBE(tqFaTormelixEnter::Trace, tqFaTormelixEnter::Sphere) {}
DESCRIBE(tqFaTormelixEnterGremvalo::Utils) {
    STATICS(onBoosterNumberChanged)
    METHODS(IsNormalBall, IsSpecialBall, GetBoosterNumber, SetBoosterNumber, ChangeBoosterNumber)
}

namespace tqFaTormelixEnter {

constexpr float ShrinkSeconds = 0.4f, TrailSeconds = 2, BreakIceSeconds = 1, PaintSeconds = 3;
constexpr float NoJoiningNear = 0.65f;   // the track's first point
constexpr float ClearlyNearer = 1.5f;    // which side of a ball a shot joins
constexpr float IdleSpin = 60;           // degrees a second, in the cannon
constexpr Vector2 PlayArea{4.7f, 8.2f};  // half of it. The next shot waits for one that misses, so it is no matter of the screen

void Sphere::Awake() {
    body_ = transform->Find("Body");
    auto pieces = MonoUtils::Instance;
    if (pieces && pieces->ballShadow && type != Type::Trace) shadow = Instantiate(pieces->ballShadow, transform);
}

// ---- its place in the chain ------------------------------------------------------------------------------------------------------

Ref<Sphere> Sphere::Head() {
    Ref<Sphere> head(this);
    while (head->leader) head = head->leader;
    return head;
}

// A follower's own values go stale while its head leads, so they are taken over at the moment when
// a ball becomes a head or two segments merge.
void Sphere::CopyMovement(const Sphere& from) {
    speed = from.speed;
    direction = from.direction;
    pushing = from.pushing;
    speedBeforeBackwarding = from.speedBeforeBackwarding;
}

// The gap still left is kept as slack, so that linking doesn't make the rear ball jump: with ways
// 5 and 4.2 it is 5 - 4.2 - 0.52 = 0.28, which Follow closes in 0.08 seconds. Overlapping balls
// get no slack. Links to former neighbours stay as they are, so the caller has to cut them first.
void Sphere::Link(Ref<Sphere> behind) {
    follower = behind;
    behind->leader = Ref(this);
    behind->slack_ = std::max(0.f, way - behind->way - Spacing);
}

// Needs the leader's `way` of this same frame, which the controller provides by going through its
// balls from front to back.
void Sphere::Follow() {
    slack_ = MoveTowards(slack_, 0, PUSH_SPEED * Time::frameTime());
    way = leader->way - Spacing - slack_;
}

// `aside_` is how far off its place the ball was when it joined. It shrinks to zero, so that the
// ball slides into line while the chain moves on.
void Sphere::Place() {
    aside_ = Vector3::MoveTowards(aside_, {}, PUSH_SPEED * Time::frameTime());
    const Vector3 place = controller->PlaceAt(way, pathIndex) + aside_, before = transform->position();
    transform->position(place);
    Turn(place - before);
}

// The axis is at right angles to the step and just as long, so length / RADIUS is the angle of
// rolling without slipping: a step of 0.26 turns the ball by one radian. A ball that stands still
// has no axis and is left alone.
void Sphere::Turn(Vector3 step) {
    rotateAxis = {step.y, -step.x, 0};
    if (!body_ || type == Type::Bomb || rotateAxis == Vector3::zero) return;
    body_->rotation(Quaternion::AngleAxis(rotateAxis.length() / RADIUS * RadToDeg, rotateAxis) * body_->rotation());
}

void Sphere::Init(Ref<SphereController> track) {
    controller = track;
    object->tag = "Sphere";
    way = 0;
    transform->position(track->PlaceAt(way, pathIndex));
}

// The first is a straight line to the start, the second runs along the track, so on a curved track
// they don't add up to its length.
float Sphere::GetDistanceToBegin() const { return Vector2::Distance(transform->position(), controller->PlaceAt(0)); }
float Sphere::GetDistanceToEnd() const { return controller->Length() - way; }

// From one ball on, as long as they are of its colour. A script may have linked them in a ring.
static List<Ref<Sphere>> RunFrom(Ref<Sphere> ball, Ref<Sphere> Sphere::*side) {
    List<Ref<Sphere>> run;
    // The colour is read once, from the first ball, and the run is listed in walking order, so its
    // last entry is the far end.
    for (const auto type = ball->type; ball && ball->type == type && !run.Contains(ball); ball = (*ball).*side) run.Add(ball);
    return run;
}

// Walks to the front end of the run and from there back, so the list goes from front to rear.
// ExplodeBalls relies on that order to find the neighbours outside.
List<Ref<Sphere>> Sphere::GetTheSames() { return RunFrom(RunFrom(Ref(this), &Sphere::leader).Last(), &Sphere::follower); }

// A ball of any colour takes the runs on both sides with it, or else the longer of one side's run and its two next balls.
List<Ref<Sphere>> Sphere::GetTheSamesOfMultiColor() {
    auto counts = [](const Ref<Sphere>& ball) { return ball && ball->type != Type::Hidden && ball->type != Type::Pusher; };
    auto runTo = [&](Ref<Sphere> Sphere::*side) { return counts(this->*side) ? RunFrom(this->*side, side) : List<Ref<Sphere>>(); };
    auto ahead = runTo(&Sphere::leader), behind = runTo(&Sphere::follower);
    // Single balls of two different colours on either side already make three with this one. If
    // nothing behind counts and ahead there is one red, then one blue, the blue is added here and
    // it is three again.
    if (ahead.count() == 1 && behind.empty() && counts(leader->leader)) ahead.Add(leader->leader);
    if (behind.count() == 1 && ahead.empty() && counts(follower->follower)) behind.Add(follower->follower);
    // Runs are listed outwards from this ball, so the front one is turned round to give the same
    // order as GetTheSames.
    std::ranges::reverse(ahead);
    ahead.Add(Ref(this));
    ahead.AddRange(behind);
    return ahead;
}

List<Ref<Sphere>> Sphere::GetAroundSpheres(int radius) {
    List<Ref<Sphere>> around{Ref(this)};
    for (int i = 0; i < radius && around[0]->leader; ++i) around.Insert(0, around[0]->leader);
    for (int i = 0; i < radius && around.Last()->follower && around.Last()->follower->type != Type::Pusher; ++i)
        around.Add(around.Last()->follower);
    return around;
}

// ---- flight ----------------------------------------------------------------------------------------------------------------------

void Sphere::Fly() {
    status = Status::Flying;
    flies_ = true;
    GameState::BeginFlying();
    transform->SetParent(MainController::Instance->uiTransform);
    if (type == Type::Bomb) transform->Translate(Vector3::back, true);
    // Without this the first step would be measured from a stale point, and the shot could touch
    // balls that it hasn't passed.
    flownFrom_ = transform->position();
}

void Sphere::OnEndFlying() {
    // The flag makes a second call harmless: a ball that has joined and bursts later isn't counted
    // out of the air twice.
    if (std::exchange(flies_, false)) GameState::EndFlying();
}

void Sphere::Update() {
    if (status == Status::Preparing && body_) body_->Rotate({0, IdleSpin * Time::frameTime(), 0}, true);
    if (flies_) MoveInFlight();
}

// A shot flies straight and touches the first ball on its way. A bomb from the sky is moved by its tween, high above all but its target.
void Sphere::MoveInFlight() {
    transform->Translate(flyingDirection * FLYING_SPEED * Time::frameTime(), true);
    // The whole step is tested and not just its end, since at 60 frames a second a shot covers
    // about 0.27 a frame, more than a ball's radius.
    const Vector2 from = std::exchange(flownFrom_, transform->position()), step = Vector2(flownFrom_) - from;
    Turn(step);
    const bool falls = flyingDirection == Vector3::zero;
    if (falls && transform->position().z < -RADIUS) return;
    Ref<Sphere> first;
    float least = Infinity;
    touchedPusher = nullptr;
    for (auto& track : MainController::Instance->sphereControllers)
        for (auto& ball : track->spheres) {
            // `share` is the part of the step at which the shot comes nearest to the ball. For a
            // ball 0.5 straight ahead and a step of 0.27 it is 1.85, cut to 1; 0.23 is left, less
            // than Spacing, so the ball is touched. The floor under the divisor serves a bomb that
            // hasn't moved.
            const Vector2 way = Vector2(ball->transform->position()) - from;
            const float share = Clamp01(Vector2::Dot(way, step) / std::max(step.lengthSquared(), 1e-6f));
            if (!ball->IsMoving() || (way - step * share).length() > Spacing) continue;
            // A pusher doesn't stop the shot. It is only noted for FindNeighbours, where it gives
            // way even if there is room.
            if (ball->type == Type::Pusher) touchedPusher = ball;
            else if (share < least && ball != touched_) {
                first = ball;
                least = share;
            }
        }
    if (first) Touch(first);
    else if (!falls && (std::abs(flownFrom_.x) > PlayArea.x || std::abs(flownFrom_.y) > PlayArea.y)) MyDestroy();
}

void Sphere::Touch(Ref<Sphere> ball) {
    // A shot that isn't let into the chain flies on, and without this note it would break this
    // ball's ice again in the next frame.
    touched_ = ball;
    if (ball->GetDistanceToBegin() < NoJoiningNear) return MyDestroy();
    controller = ball->controller;
    ball->BreakIce();
    if (type == Type::Bomb) {
        MainController::Instance->Show(MonoUtils::Instance->bombExplosion, ball->transform->position());
        PlaySound(SoundType::Explosion);
        MyDestroy();
        controller->OnBombTouchSphere(ball);
    } else if (type == Type::Color) {
        for (auto& painted : ball->GetAroundSpheres(2)) {
            controller->ChangeSphereType(painted, Type(colorIndex));
            painted->ShowOn(MonoUtils::Instance->ColorExplosion(colorIndex), PaintSeconds);
        }
        PlaySound(SoundType::ChangeColor);
        MyDestroy();
        // A painted ball at the edge of a gap may now match the one across it, which calls the
        // front part back.
        controller->ArrangeSpheres(false);
    } else if (GameState::IsOnlyFlying()) StartJoining(ball);
}

// ---- joining the chain -----------------------------------------------------------------------------------------------------------

void Sphere::StartJoining(Ref<Sphere> ball) {
    PlaySound(SoundType::Hit);
    const Vector2 here = transform->position();
    auto off = [&](int side) {  // how far that side of the ball is, and how far from the flight's direction
        const Vector2 to = Vector2(controller->PlaceAt(ball->way + side * Spacing)) - here;
        return std::pair(to.lengthSquared(), Vector2::Angle(flyingDirection, to));
    };
    const auto [ahead, aheadAngle] = off(1);
    const auto [behind, behindAngle] = off(-1);
    // The side with the nearer slot wins, unless it is less than 1.5 times nearer and the flight
    // points more than 1.5 times better at the other. Squared distances of 0.2 ahead and 0.25
    // behind don't settle it, as 0.25 / 1.5 = 0.17; with angles of 40 and 20 degrees the shot then
    // goes behind, as 20 < 40 / 1.5.
    const bool inFront = ahead < behind ? ahead <= behind / ClearlyNearer || behindAngle >= aheadAngle / ClearlyNearer
                                        : behind > ahead / ClearlyNearer && aheadAngle < behindAngle / ClearlyNearer;
    jointLeader = inFront ? ball->leader : ball;
    jointFollower = inFront ? ball : ball->follower;
    OnEndFlying();
    status = Status::Joining;
    GameState::BeginJoining();
    beginJointTime = Time::gameTime();
    velocity = {};
    // The list runs from front to rear: beside a ball at index 4 the new one takes 4 in front of
    // it or 5 behind it. It stays unlinked until EndJoining.
    controller->Insert(Ref(this), controller->spheres.IndexOf(ball) + !inFront);
    if (jointLeader) PushLeader();
    FindNeighbours();
}

// The part ahead runs on to open a gap.
void Sphere::PushLeader() {
    // The part behind the cut copies the movement before the push is added, or it would run along
    // and no gap would open. In a chain of speed 1 the front part goes at 4.5, and the 0.52 still
    // missing for OpenGap takes about 0.15 seconds.
    auto head = jointLeader->Head();
    if (auto behind = std::exchange(jointLeader->follower, nullptr)) {
        behind->CopyMovement(*head);
        behind->leader = nullptr;
    }
    head->speed += PUSH_SPEED;
    // Keeps MoveHead from braking the part, so that EndJoining can take off the same amount that
    // was added.
    head->pushing = true;
}

// What doesn't leave it room becomes its neighbour too. A pusher ahead gives way.
void Sphere::FindNeighbours() {
    // Asked again in each Join, because the parts on both sides keep moving and a gap may close
    // meanwhile.
    auto& chain = controller->spheres;
    const int i = chain.IndexOf(Ref(this));
    if (!jointLeader && jointFollower && i > 0) {
        Ref<Sphere> ahead = chain[i - 1];
        if (ahead != touchedPusher && ahead->way - jointFollower->way >= OpenGap) return;
        if (ahead->type == Type::Pusher) {
            // Read before the pusher bursts, as that clears its links.
            Ref<Sphere> beyond = ahead->leader;
            ahead->Explode();
            ahead = beyond;
        }
        if ((jointLeader = ahead)) PushLeader();
    } else if (!jointFollower && jointLeader && i + 1 < chain.count() && jointLeader->way - chain[i + 1]->way < OpenGap)
        jointFollower = chain[i + 1];
}

void Sphere::Join() {
    if (jointLeader && !jointLeader->IsMoving()) jointLeader = nullptr;  // it fell into the hole
    if (jointFollower && !jointFollower->IsMoving()) jointFollower = nullptr;
    FindNeighbours();
    if (!jointLeader && !jointFollower) return MyDestroy();
    // The follower is the better guide, since the leader is running away to open the gap.
    way = jointFollower ? jointFollower->way + Spacing : jointLeader->way - RADIUS;
    // It isn't marked as fallen, so it doesn't count as a ball lost in the hole.
    if (way > controller->Length()) return MyDestroy();

    const Vector3 place = transform->position();
    transform->position(Vector3::SmoothDamp(place, controller->PlaceAt(way, pathIndex), velocity, JOIN_TIME, Time::frameTime()));
    Turn(transform->position() - place);
    // Between two neighbours the width of the gap decides, however long that takes; with one
    // neighbour the 0.06 seconds of the glide are enough.
    if (jointLeader && jointFollower ? jointLeader->way - jointFollower->way >= OpenGap : Time::gameTime() - beginJointTime > JOIN_TIME)
        EndJoining();
}

void Sphere::EndJoining() {
    const Ref<Sphere> self(this), behind = std::exchange(jointFollower, nullptr), ahead = std::exchange(jointLeader, nullptr);
    // Set before linking, so that Link finds no slack here.
    if (!behind) way = ahead->way - Spacing;
    if (ahead) {
        ahead->Link(self);
        auto head = Head();
        // Takes the push off again, but a part that had stood still must not hold up a moving one:
        // 3.5 - 3.5 = 0 becomes 1 if the rear runs at 1.
        head->speed = std::max(head->speed - PUSH_SPEED, behind ? behind->speed : 0);
        head->pushing = false;
    } else CopyMovement(*behind);
    if (behind) Link(behind);
    // Must come before OnListSpheresChanged, which passes over balls that aren't moving.
    status = Status::Moving;
    GameState::EndJoining();
    transform->SetParent(controller->transform);
    aside_ = transform->position() - controller->PlaceAt(way);
    controller->OnListSpheresChanged(self, 3);
}

void Sphere::ShowOn(Ref<Template> effect, float seconds) {
    if (effect) Destroy(Instantiate(effect, transform), seconds);
}

// Changes type and look alone. A ball in a chain is counted by colour, so a repaint has to go
// through ChangeSphereType. Types beyond the list of materials keep their template's look.
void Sphere::Become(Type newType) {
    type = newType;
    const int color = int(newType);
    auto& materials = MonoUtils::Instance->sphereMaterials;
    if (body_ && color < materials.count()) body_->GetComponent<Renderer>()->sharedMaterial(materials[color]);
}

// Needs no recount, because Count books a hidden ball under its real colour from the start.
void Sphere::Reveal() {
    if (type != Type::Hidden) return;
    Become(hiddenType);
    ShowOn(MonoUtils::Instance->hiddenExplosion, PaintSeconds);
}

void Sphere::SetIce(int layers) {
    iceLayer = layers;
    auto& sprites = MonoUtils::Instance->iceCoverSprites;
    if (layers <= 0) return Destroy(std::exchange(iceCover, nullptr));
    if (!iceCover) iceCover = Instantiate(MonoUtils::Instance->iceCover, transform);
    // More layers than sprites show the last sprite: 3 layers with two sprites take index 1.
    iceCover->GetComponentInChildren<SpriteRenderer>()->sprite = sprites[std::min(layers, sprites.count()) - 1];
}

void Sphere::BreakIce() {
    if (iceLayer <= 0) return;
    SetIce(iceLayer - 1);
    auto& effects = MonoUtils::Instance->breakIceFx;
    // The layers left pick the effect, so going from 3 to 2 shows effect 2.
    if (iceLayer < effects.count()) ShowOn(effects[iceLayer], BreakIceSeconds);
}

void Sphere::Explode() {
    MainController::Instance->Show(MonoUtils::Instance->ExplosionOf(type), transform->position());
    MyDestroy();
}

// The host may close the level inside the last two calls.
void Sphere::MyDestroy() {
    if (status == Status::Destroyed) return;
    OnEndFlying();
    if (std::exchange(status, Status::Destroyed) == Status::Joining) GameState::EndJoining();
    // Moved to the ball's parent, or the trail would shrink and go with the ball.
    if (trail && trail->activeSelf()) {
        trail->transform->SetParent(transform->parent());
        Destroy(trail, TrailSeconds);
    }
    Tweens::KillTarget(transform);
    Tweens::ScaleTo(transform, 0.f, ShrinkSeconds).OnComplete([o = object] { Destroy(o); });

    if (follower) {
        // Has to happen while this ball is still linked, since Head walks through its leader.
        follower->CopyMovement(*Head());  // it goes on by itself
        follower->leader = nullptr;
    }
    if (leader) leader->follower = nullptr;
    leader = follower = nullptr;

    const Ref<Sphere> self(this);
    if (isFallingHole && type != Type::Pusher && type != Type::Trace) MainController::Instance->IncreaseFallingHole();
    // `way` and `type` are still as they were, and the track reads both for its counts and end
    // bonus.
    if (self) onDestroyed(self);
}

// ---- pusher and trace ------------------------------------------------------------------------------------------------------------

void Pusher::Turn(Vector3) {
    const auto head = Head();
    // The slope between two points a radius before and behind serves in place of the step, so the
    // cart faces along the track even when it stands still.
    const Vector3 ahead = controller->PlaceAt(way + RADIUS) - controller->PlaceAt(way - RADIUS);
    transform->eulerAngles({0, 0, std::atan2(ahead.y, ahead.x) * RadToDeg});
    const float pace = controller->defaultSpeed > 0 ? head->speed / controller->defaultSpeed : 0;
    // The old direction is kept for comparison, so that a trigger is set only when the direction
    // changes and not in each frame.
    const int turned = std::exchange(shown_, head->direction);
    if (wheels_.empty())
        for (auto* name : {"Wheel1", "Wheel2"})
            if (auto wheel = transform->Find(name)) wheels_.Add(wheel->GetComponent<Animator>());
    for (auto& wheel : wheels_) {
        wheel->speed = pace;
        if (turned != shown_) wheel->SetTrigger(shown_ > 0 ? "forward" : "backward");
    }
}

// SpawnWaves puts the trace into no chain, so it has to move itself. It waits until Init has given
// it a track.
void Trace::Update() {
    if (!controller || !IsMoving()) return;
    way += speed * Time::frameTime();
    Place();
    if (way >= controller->Length()) MyDestroy();
}

}

namespace tqFaTormelixEnterGremvalo {

using tqFaTormelixEnter::ProtectedPreferences;

// Stored counts are found by this text; another wording would lose them.
static std::string CountOf(int boosterID) { return Format("booster_{}_number", boosterID); }

bool Utils::IsSpecialBall(Type type) {
    return type == Type::MultiColor || type == Type::Bomb || type == Type::Color || type == Type::Hidden;
}
// A booster without a stored number counts as 2, so a first change by 1 stores 3.
int Utils::GetBoosterNumber(int boosterID) { return int(ProtectedPreferences::Get(CountOf(boosterID), 2).integer()); }
void Utils::SetBoosterNumber(int boosterID, int value) {
    ProtectedPreferences::Set(CountOf(boosterID), value);
    // Told after storing, so that a listener who asks for the number gets the new one.
    onBoosterNumberChanged(boosterID);
}

}
