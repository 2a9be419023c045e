/*
 * Runs one track with its chain. Paths turns the nodes into a curve and a distance along it into a
 * place; SpawnWaves feeds balls in at the start as room appears. Update moves the heads, lets the
 * others follow, merges segments that meet, and only then shows the result. `spheres` runs from
 * front to rear and holds joining balls too, while the links split it into segments. A ball that
 * joins or a part that rolls back leads to OnListSpheresChanged, a burst there to ArrangeSpheres,
 * and the next roll back may burst again. Insert and OnSphereDestroyed keep the lists and colour
 * counts in step.
 */
#include "minigames/games/casual/fatormelix/SphereController.h"
#include "engine/data/text.h"
#include "engine/math/random.h"
#include "engine/math/usable.h"
#include "minigames/games/casual/fatormelix/BallShooter.h"
#include "minigames/games/casual/fatormelix/Feedback.h"
#include "minigames/games/casual/fatormelix/MainController.h"
#include <sstream>

DESCRIBE(tqFaTormelixEnter::TrackNodes, engine::Component) { FIELDS(nodes, lines) }
DESCRIBE(tqFaTormelixEnter::Paths, engine::Component) {
    STATIC_ALIAS(instance, Instance)
    STATE(waypoints)
}
DESCRIBE(tqFaTormelixEnter::MonoUtils, engine::Component) {
    STATIC_ALIAS(instance, Instance)
    FIELDS(spheres, sphereMaterials, sphereColors, pusher, multiColor, bomb, hidden, black, sphereExplosions, colorExplosions,
           otherSphereExplosion, bombExplosion, hiddenExplosion, rainBomb, trace, coinMoveTarget, smokeHoleTemplate, ballShadow, iceCover,
           iceCoverSprites, breakIceFx, scoreMoveTarget, bonusText, items)
}
DESCRIBE(tqFaTormelixEnter::SphereType) { FIELDS(type, number) }
DESCRIBE(tqFaTormelixEnter::SphereController, engine::Component) {
    STATE(spheres, index, smokeHole, listPushers, listMultiColors, defaultSpeed, leaderBeginSpeed, completeSpawning)
    STATICS(lastSphere, sameSpheres, currentTypes, attacks, beginDelayTime)
    OVERLOAD(Spawn, engine::Ref<tqFaTormelixEnter::Sphere>(Self::Type))
    OVERLOAD(Spawn, engine::Ref<tqFaTormelixEnter::Sphere>(bool, Self::Type))
    METHODS(Insert, OnListSpheresChanged, ExplodeBalls, OnBombTouchSphere, ChangeSphereType, ArrangeSpheres, Reverse, DoReverse, Stop,
            StopAll, Resume, BeginBackwarding, EndBackwarding, DistanceToLast, GetPosition, CheckSmoke)
}

namespace tqFaTormelixEnter {

constexpr int SamplesANode = 5;
constexpr float SecondHeadSpeed = 2;  // of a wave that follows another one
constexpr float TraceSeconds = 3, RollBackDelay = 0.3f;
constexpr int PusherScore = 10000, EndScore = 1000;
constexpr float EndBonusEvery = 2, EndBonusGap = 0.2f, EndBonusTail = 1.3f;  // units; seconds
constexpr float SmokeDelay = 2, SmokeInterval = 0.3f, SmokeNear = 2.5f;
constexpr int LongestWave = 1000;

// ---- the track -------------------------------------------------------------------------------------------------------------------

static Vector3 CatmullRom(const List<Vector3>& points, float share) {
    // Needs at least four points, of which the first and last only shape the curve. Five points
    // give two spans, so a share of 0.75 is 1.5 spans: i = 1 and t = 0.5, halfway between
    // points[2] and points[3].
    const float at = share * float(points.count() - 3);
    // A share of 1 would start a span past the end; held at the last one, it gives t = 1 there.
    const int i = std::min(int(at), points.count() - 4);
    const float t = at - float(i);
    const Vector3 a = points[i], b = points[i + 1], c = points[i + 2], d = points[i + 3];
    return (b * 2 + (c - a) * t + (a * 2 - b * 5 + c * 4 - d) * (t * t) + (b * 3 - a - c * 3 + d) * (t * t * t)) * 0.5f;
}

void Paths::Awake() {
    WithInstance::Awake();
    for (auto& track : GetComponents<TrackNodes>()) {
        List<Vector3> points = track->nodes, curve = points;
        if (points.count() > 1) {
            // The curve runs between inner points only, so each end gets one more, mirrored: nodes
            // at 0 and 1 put the extra one at -1. Without them the first and last stretch would be
            // missing.
            points.Insert(0, points[0] * 2 - points[1]);
            points.Add(points.Last() * 2 - points[points.count() - 2]);
            const int samples = SamplesANode * points.count();
            curve.clear();
            // Starts at 1, so the track begins one sample after its first node. Three nodes and
            // the two extra points make 25 samples.
            for (int k = 1; k <= samples; ++k) curve.Add(CatmullRom(points, float(k) / float(samples)));
        }
        List<float> ways{0};
        // The length up to each point, measured without depth. PlaceAt searches it, so it has to
        // stay ascending and as long as the curve.
        for (int i = 1; i < curve.count(); ++i) ways.Add(ways.Last() + Vector2::Distance(curve[i - 1], curve[i]));
        for (auto& line : track->lines) line->positions = curve;
        // Both lists grow together, and a track's number is its place in them, in the order of the
        // components.
        waypoints.Add(std::move(curve));
        ways_.Add(std::move(ways));
    }
}

Vector3 Paths::PlaceAt(int track, float way, int& pathIndex) const {
    const auto& points = waypoints[track];
    const auto& ways = ways_[track];
    // The last point at or before `way`, held so that a next one exists. With ways 0, 1 and 2.5, a
    // `way` of 1.6 gives index 1, and the place is (1.6 - 1) / 1.5 = 0.4 of the stretch after it.
    pathIndex = std::clamp(int(std::ranges::upper_bound(ways, way) - ways.begin()) - 1, 0, std::max(0, points.count() - 2));
    if (points.count() < 2) return points[0];
    const float from = ways[pathIndex], to = ways[pathIndex + 1];
    // Two points on the same spot would divide by zero, so the second one is taken.
    return Vector3::Lerp(points[pathIndex], points[pathIndex + 1], to > from ? (way - from) / (to - from) : 1);
}

Value SphereController::GetPosition(Vector3 marker, int pathMarker, int side, float distance, int& pathIndex) const {
    const Vector2 passed = Paths::Instance->waypoints[index][pathMarker];
    // Goes by the last point passed plus the straight rest to the marker. With that point at 4, a
    // marker 0.1 further, side -1 and distance 0.52 the result is 3.58. Off the track the answer
    // is empty and pathIndex stays as it was.
    const float way = Paths::Instance->WayOf(index, pathMarker) + Vector2::Distance(passed, marker) + float(side) * distance;
    if (way < 0 || way > Length()) return {};
    return PlaceAt(way, pathIndex);
}

Ref<Template> MonoUtils::ExplosionOf(Sphere::Type type) const {
    return int(type) < sphereExplosions.count() ? sphereExplosions[int(type)] : otherSphereExplosion;
}
Ref<Template> MonoUtils::ColorExplosion(int color) const { return color < colorExplosions.count() ? colorExplosions[color] : nullptr; }

// ---- making balls ----------------------------------------------------------------------------------------------------------------

// The same colour again by its weight, but not too often in a row.
int SphereController::GetNormalRandom() {
    constexpr int OtherWeight = 100, Others = 4;
    const int colors = std::max(1, MonoUtils::Instance->spheres.count());
    // Shifted so that draws below zero mean the same colour and each hundred from zero up means
    // another one. A sameBallCoef of 200 makes 600 numbers: a third of the draws repeat, and each
    // other offset gets a sixth.
    const int drawn = Random::Range(0, attacks->sameBallCoef + Others * OtherWeight) - attacks->sameBallCoef;
    int offset = drawn < 0 ? 0 : 1 + drawn / OtherWeight;
    sameSpheres = offset ? 1 : sameSpheres + 1;
    // A run that has become too long is broken by an offset of at least 1, which starts a new run
    // of one.
    if (sameSpheres > attacks->maxSameBalls) {
        sameSpheres = 1;
        offset = Random::Range(1, colors);
    }
    // The offset counts on from the last colour and wraps round: with five colours, 3 and an
    // offset of 4 give 2.
    return lastSphere = (lastSphere + offset) % colors;
}

void SphereController::Count(const Sphere& sphere, int change) {
    // A hidden ball counts as the colour it will show.
    const Type color = sphere.type == Type::Hidden ? sphere.hiddenType : sphere.type;
    if (!tqFaTormelixEnterGremvalo::Utils::IsNormalBall(color)) return;
    auto known = std::ranges::find(currentTypes, color, &SphereType::type);
    if (known == currentTypes.end()) known = currentTypes.insert(known, {color, 0});
    // Colours with no ball left are dropped, so that Spawn can draw any entry. Taking away an
    // unknown colour adds an entry and erases it at once.
    if ((known->number += change) <= 0) currentTypes.erase(known);
}

Ref<Sphere> SphereController::Spawn(Type type) {
    auto& pieces = *MonoUtils::Instance;
    // Each colour still on the tracks is equally likely, however many balls it has; twenty red and
    // one blue make it even.
    if (type == AnyColor)
        type = currentTypes.empty() ? Type(Random::Range(0, pieces.spheres.count()))
                                    : currentTypes[Random::Range(0, currentTypes.count())].type;
    const int color = type == Type::Color ? Random::Range(0, pieces.spheres.count()) : int(type);
    auto ball = Instantiate(type == Type::Color        ? pieces.sphereColors[color]
                            : type == Type::MultiColor ? pieces.multiColor
                            : type == Type::Bomb       ? pieces.bomb
                            : type == Type::Pusher     ? pieces.pusher
                            : type == Type::Hidden     ? pieces.hidden
                            : type == Type::Black      ? pieces.black
                                                       : pieces.spheres[color])
                    ->GetComponent<Sphere>();
    ball->type = type;
    if (type == Type::Color) ball->colorIndex = color;
    // Drawn by the same weights as open balls, so hidden ones carry on the current run of colours.
    if (type == Type::Hidden) ball->hiddenType = Type(GetNormalRandom());
    return ball;
}

Ref<Sphere> SphereController::Spawn(bool isLeader, Type type) {
    // Any colour means the weighted draw here, unlike in the other Spawn.
    auto ball = Spawn(type == AnyColor ? Type(GetNormalRandom()) : type);
    ball->transform->SetParent(transform);
    // Init puts the ball at the start, and Link needs that `way` to work out its slack.
    ball->Init(Ref(this));
    // Comes before Insert, while the last entry is still the ball ahead.
    if (!isLeader && !spheres.empty()) spheres.Last()->Link(ball);
    ball->status = Sphere::Status::Moving;
    Insert(ball, spheres.count());
    return ball;
}

// `at` must fit the order from front to rear, as bursting, meeting and the smoke all go by list
// neighbours.
void SphereController::Insert(Ref<Sphere> sphere, int at) {
    sphere->onDestroyed.Add({this, &SphereController::OnSphereDestroyed});
    spheres.Insert(at, sphere);
    if (sphere->type == Type::Pusher) listPushers.Add(sphere);
    if (sphere->type == Type::MultiColor) listMultiColors.Add(sphere);
    Count(*sphere, 1);
}

void SphereController::ChangeSphereType(Ref<Sphere> sphere, Type newType) {
    // Has to be taken off before Become overwrites the type it was counted under.
    Count(*sphere, -1);
    listMultiColors.Remove(sphere);
    sphere->Become(newType);
    Count(*sphere, 1);
}

// ---- waves -----------------------------------------------------------------------------------------------------------------------

void SphereController::Start() {
    // A track without waves or paths stays idle.
    if (!attacks || !Paths::Instance) return;
    defaultSpeed = attacks->speed;
    StartRoutine(SpawnWaves());
    // Called by its name as text, so renaming the method means changing this too.
    CallEvery("CheckSmoke", SmokeDelay, SmokeInterval);
}

Routine SphereController::SpawnWaves() {
    auto controller = MainController::Instance;
    auto trace = controller->Show(MonoUtils::Instance->trace[controller->numPaths - 1], {});
    trace->GetComponent<Trace>()->Init(Ref(this));
    co_await Seconds(TraceSeconds);

    for (int i = 0; i < attacks->attacks.count(); ++i) {
        const Attack wave = attacks->attacks[i];
        // The wave starts once the delay is over or GetTotalBalls gives zero, whichever is first.
        // It then waits on while an item pauses a track that has balls, and until the last ball is
        // OpenGap from the start, so that Feed gives the wave a head of its own.
        beginDelayTime = Time::gameTime();
        while (controller->GetTotalBalls() > 0 && Time::gameTime() - beginDelayTime <= wave.delay) co_await NextFrame();
        if (index == 1 && i == 0) co_await Seconds(Random::Range(4, 8));
        while (GameState::pauseByItem && !spheres.empty()) co_await NextFrame();
        while (GameState::IsBackwarding() || DistanceToLast() < Sphere::OpenGap) co_await Seconds(1);
        for (auto& code : CodesOf(wave))
            while (!Feed(code)) co_await NextFrame();
    }
    // Until this is set, an empty track is a pause between waves and not the end.
    completeSpawning = true;
}

List<std::string> SphereController::CodesOf(const Attack& wave) {
    List<std::string> codes;
    std::string code;
    if (Trim(wave.listBalls).empty()) {
        lastSphere = Random::Range(0, MonoUtils::Instance->spheres.count());
        // A negative number would become a huge size_t, so it is held at zero first.
        codes.insert(codes.end(), size_t(std::clamp(wave.numHidden, 0, LongestWave)), "h");
        codes.insert(codes.end(), size_t(std::clamp(wave.numBlack, 0, LongestWave)), "b");
        for (int i = 0; i < std::min(wave.numIce, LongestWave); ++i) codes.Add(Format("i{}", Random::Range(1, 4)));
        // The length includes the special balls: two hidden, one iced and a length of 10 leave
        // seven plain ones. If the special ones are more, they all stay.
        const int length = std::min(Random::Range(wave.ballFrom, wave.ballTo + 1), LongestWave);
        while (codes.count() < length) codes.Add("-");
        // Swaps each entry with one at or before it, which makes all orders equally likely.
        for (int i = codes.count() - 1; i > 0; --i) std::swap(codes[i], codes[Random::Range(0, i + 1)]);
    } else
        for (std::istringstream list(wave.listBalls); list >> code;) codes.Add(code);
    // Added after the shuffle, so that the pusher stays last.
    codes.Add("p");
    return codes;
}

bool SphereController::Feed(const std::string& code) {
    static constexpr std::string_view Signs = "12345hbp";
    static constexpr Type Types[] = {Type::Sphere1, Type::Sphere2, Type::Sphere3, Type::Sphere4,
                                     Type::Sphere5, Type::Hidden,  Type::Black,   Type::Pusher};
    // False means only that there is no room yet and the same code must be tried again.
    const float room = DistanceToLast();
    if (room < Sphere::Spacing) return false;
    // The sign's place in Signs is its place in Types, so both lists must keep the same order. A
    // "-" draws evenly from five colours; a code such as "i2" is left to the weighted draw.
    const size_t sign = Signs.find(code[0]);
    Type type = sign != Signs.npos ? Types[sign] : code.find('-') != code.npos ? Type(Random::Range(0, 5)) : AnyColor;
    // A second pusher in a row is dropped, but reported as done so that the wave goes on.
    if (type == Type::Pusher && !spheres.empty() && spheres.Last()->type == Type::Pusher) return true;

    // Both are read before Spawn, which changes the list.
    const bool first = spheres.empty(), head = room >= Sphere::OpenGap;
    auto ball = Spawn(head, type);
    if (head) ball->speed = first ? leaderBeginSpeed : SecondHeadSpeed;
    // Adding 1 turns "not found" into 0. In "3i2" the sign is at 1, so the digit at 2 is read and
    // the ball gets two layers.
    if (const size_t ice = code.find('i') + 1; ice && ice < code.size()) ball->SetIce(std::clamp(code[ice] - '0', 0, 3));
    if (MainController::Instance->lastShootTime < 0) BallShooter::Instance->UpdateBalls();  // its first two were drawn from all colours
    return true;
}

// An empty track gives a huge distance, so the first ball finds room and becomes a head.
float SphereController::DistanceToLast() const { return spheres.empty() ? 0x1p31f : spheres.Last()->GetDistanceToBegin(); }

// ---- movement --------------------------------------------------------------------------------------------------------------------

// The host may close the level when a ball falls or the last one goes.
void SphereController::Update() {
    const Ref<SphereController> self(this);
    // A copy, since joining and falling change the list. Going from the front gives each follower
    // its leader's new `way`, and balls destroyed on the way are passed over by their status.
    for (auto& ball : List(spheres)) {
        if (ball->status == Sphere::Status::Joining) ball->Join();
        else if (!ball->IsMoving()) continue;
        else if (ball->leader) ball->Follow();
        else MoveHead(ball);
        if (!self) return;
    }
    for (int i = spheres.count() - 1; i > 0; --i) {  // from the back, as one part may push the next into another one
        if (i >= spheres.count()) continue;          // some have burst
        auto rear = spheres[i], front = spheres[i - 1];
        if (!rear->leader && rear->IsMoving() && front->IsMoving() && front->way - rear->way <= Sphere::Spacing) Meet(rear, front);
    }
    for (auto& ball : spheres)
        if (ball->IsMoving()) {
            // Meeting may have shifted parts, so no linked ball is left closer than Spacing to its
            // leader; from the front, each one builds on the one before.
            if (ball->leader) ball->way = std::min(ball->way, ball->leader->way - Sphere::Spacing);
            ball->Place();
        }
    for (int i = listPushers.count() - 1; i >= 0; --i) {
        auto pusher = listPushers[i];
        const int at = spheres.IndexOf(pusher);
        // A pusher scores once nothing but other pushers is ahead of it. The loop runs backwards
        // because bursting takes it off this list.
        if (pusher->leader || (at > 0 && spheres[at - 1]->type != Type::Pusher)) continue;
        ScoreNumber::Instance->AddScore(PusherScore);
        pusher->Explode();
        if (!self) return;
    }
}

void SphereController::MoveHead(Ref<Sphere> head) {
    const float seconds = Time::frameTime();
    head->way += head->speed * float(head->direction) * seconds;
    // A part rolling back neither brakes nor can reach the hole.
    if (head->direction < 0) return;
    // Loses one unit of speed a second, so from 4 to a default of 1 takes 3 seconds. A slower part
    // isn't sped up, which keeps stopped ones waiting.
    if (!head->pushing && head->speed > defaultSpeed) head->speed = std::max(defaultSpeed, head->speed - seconds);
    if (head->way < Length()) return;
    // Set first, because MyDestroy reads it to count the ball as fallen. The next ball then
    // becomes the head.
    head->isFallingHole = true;
    head->MyDestroy();
}

// A segment's head has come up to the tail in front of it, or that one has rolled back to it. A pusher between them gives way.
void SphereController::Meet(Ref<Sphere> rear, Ref<Sphere> front) {
    if (front->type == Type::Pusher) {
        auto beyond = front->leader;
        front->Explode();
        if (!beyond) return;
        front = beyond;
    }
    auto head = front->Head();
    // Compared before CopyMovement makes both directions the same.
    const bool rolledBack = head->direction != rear->direction;
    const float overlap = rear->way + Sphere::Spacing - front->way;
    // The whole front part gives way, not the rear: with the rear at 3 and the front's tail at
    // 3.4, it moves on by 0.12.
    if (overlap > 0)
        for (auto ball = head; ball; ball = ball->follower) ball->way += overlap;
    front->Link(rear);
    // The front's head now drives both parts, so it goes on as the rear did; one that rolled back
    // turns round here.
    head->CopyMovement(*rear);
    if (!rolledBack) return;
    // Closes what Reverse began.
    GameState::EndReversing();
    OnListSpheresChanged(front->type == Type::MultiColor ? front : rear, 3);
}

// ---- bursting --------------------------------------------------------------------------------------------------------------------

void SphereController::OnListSpheresChanged(Ref<Sphere> sphere, int minForExploding) {
    ArrangeSpheres(false);
    auto bursts = [this](const Ref<Sphere>& ball, int least) {
        if (!GameState::IsNormal() || !ball->IsMoving()) return false;
        auto run = ball->type == Type::MultiColor ? ball->GetTheSamesOfMultiColor() : ball->GetTheSames();
        // Hidden balls next to each other share a type but not a known colour, so they don't burst
        // as a run.
        if (run.count() < least || run[0]->type == Type::Hidden) return false;
        ExplodeBalls(run);
        return true;
    };
    if (bursts(sphere, minForExploding) || sphere->type == Type::MultiColor) return;
    // The new ball may have completed three for a ball of any colour beside it. A copy, since a
    // burst takes balls off the list.
    const auto others = listMultiColors;
    for (int i = others.count() - 1; i >= 0; --i) bursts(others[i], 3);
}

void SphereController::ExplodeBalls(List<Ref<Sphere>> balls) {
    if (balls.empty()) return;
    const Ref<SphereController> self(this);
    auto disturb = [](const Ref<Sphere>& outermost, const Ref<Sphere>& beside) {
        if (outermost->iceLayer > 0 || !beside) return;
        beside->Reveal();
        beside->BreakIce();
    };
    // The balls just outside are uncovered and lose ice, unless the run's own end is iced and so
    // stays between them. Done first, as bursting clears the links.
    disturb(balls[0], balls[0]->leader);
    disturb(balls.Last(), balls.Last()->follower);
    // All are marked before the first one goes, so that none of them still passes for moving
    // meanwhile. With ice of 0, 1 and 0 the outer two burst and the middle one stays without ice.
    for (auto& ball : balls)
        if ((ball->willExplode = ball->iceLayer <= 0)) ball->status = Sphere::Status::Exploding;
    for (auto& ball : balls) ball->willExplode ? ball->Explode() : ball->BreakIce();

    if (!self) return;  // that was the last ball, and the host has closed the level
    // Comes after the bursts, when the colour counts no longer hold the balls that are gone.
    BallShooter::Instance->UpdateBalls();
    ArrangeSpheres(true);
    MainController::Instance->GiveCompliment(balls);
    MainController::Instance->SpawnRandomItem(balls);
    PlaySound(SoundType::Match);
}

// The first part that fits what lies behind its gap rolls back to it; others wait to be pushed.
void SphereController::ArrangeSpheres(bool isExploding) {
    for (int i = 0; i < spheres.count(); ++i) {
        auto tail = spheres[i];
        // Only a segment's last ball is of interest, since the gap lies behind it.
        if (tail->follower || tail->type == Type::Pusher || !tail->IsMoving()) continue;
        if (i + 1 < spheres.count()) {
            const Type behind = spheres[i + 1]->type;
            // Red before a gap with red behind it rolls back; with blue behind it, the part stops
            // until the rest comes up.
            if (behind == Type::Pusher || behind == Type::MultiColor || tail->type == Type::MultiColor || tail->type == behind)
                return Reverse(tail, isExploding);
        } else if (DistanceToLast() < Sphere::OpenGap) continue;
        // Without balls behind, a part still near the start keeps going, as its wave may not be
        // complete yet.
        Stop(tail->Head());
    }
}

void SphereController::Reverse(Ref<Sphere> tail, bool isExploding) {
    // Stays open until Meet closes it, or the timer below if there is nothing left to roll back.
    GameState::BeginReversing();
    if (!isExploding) return DoReverse(tail);
    Stop(tail->Head());
    Timer::Schedule(Ref(this), RollBackDelay, [self = Ref(this), tail] {
        // In the meantime the tail may have burst or got a follower, and then there is no gap to
        // close.
        if (tail && tail->IsMoving() && !tail->follower) self->DoReverse(tail);
        else GameState::EndReversing();
    });
}

void SphereController::DoReverse(Ref<Sphere> tail) {
    auto head = tail->Head();
    head->speed = Sphere::REVERSE_SPEED;
    head->direction = -1;
}

void SphereController::StopAll() {
    for (auto& ball : spheres) ball->speed = 0;
}

void SphereController::Resume() {
    // Only parts driven from behind run again, by a pusher or by balls still coming in; those in
    // front wait to be reached.
    for (auto& ball : spheres)
        if (!ball->follower && (ball->type == Type::Pusher || ball->GetDistanceToBegin() < Sphere::Spacing))
            ball->Head()->speed = defaultSpeed;
}

void SphereController::BeginBackwarding() {
    for (auto& ball : spheres) {
        if (ball->leader) continue;
        // The old speed travels with CopyMovement, so a ball that becomes a head meanwhile can be
        // restored too.
        ball->speedBeforeBackwarding = std::exchange(ball->speed, Sphere::BACKWARD_SPEED);
        ball->direction = -1;
    }
}

void SphereController::EndBackwarding() {
    for (auto& ball : spheres) {
        if (ball->leader || ball->direction > 0) continue;
        // A part that stood still before stands still again; the others get the default speed, not
        // their old one.
        ball->speed = ball->speedBeforeBackwarding == 0 ? 0 : defaultSpeed;
        ball->direction = 1;
    }
}

void SphereController::CheckSmoke() {
    // The first ball is the one nearest the hole. `smokeHole` remembers the smoke, so that there
    // is one at a time.
    const bool near = !spheres.empty() && spheres[0]->GetDistanceToEnd() < SmokeNear;
    if (near && !smokeHole)
        smokeHole = MainController::Instance->Show(MonoUtils::Instance->smokeHoleTemplate, PlaceAt(Length()) + Vector3(0, 0, -0.4f));
    else if (!near && smokeHole) Destroy(std::exchange(smokeHole, nullptr));
}

void SphereController::OnSphereDestroyed(Ref<Sphere> sphere) {
    spheres.Remove(sphere);
    listPushers.Remove(sphere);
    listMultiColors.Remove(sphere);
    // A ball that burst, fell or was lost while joining is counted off here, once each.
    Count(*sphere, -1);
    if (!spheres.empty() || !completeSpawning) return;
    // The last ball's `way` shows how far the chain had come.
    StartRoutine(GiveEndBonuses(sphere->way));
    MainController::Instance->OnCompletePath();
}

// For the part of the track that the chain has not reached.
Routine SphereController::GiveEndBonuses(float way) {
    List<Vector3> places;
    // With a `way` of 4.2 on a track of 11 the places are 6.2, 8.2 and 10.2, and the completion is
    // set to 1.3 + 3 * 0.2 = 1.9 seconds from now, after the last bonus. If the last ball went at
    // the very end, there are none.
    for (float at = std::max(0.f, way) + EndBonusEvery; at <= Length(); at += EndBonusEvery) places.Add(PlaceAt(at));
    MainController::Instance->SetCompleteTime(Time::gameTime() + EndBonusTail + EndBonusGap * float(places.count()));
    for (auto& place : places) {
        MainController::Instance->GiveCompliment(place, EndScore);
        co_await Seconds(EndBonusGap);
    }
}

}
