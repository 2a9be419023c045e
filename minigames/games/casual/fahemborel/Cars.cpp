/*
 * Turns the finger's drag into lines on the ground and drives cars along them, then handles
 * crashes, coins and parking. In LateUpdate a car looks at what the finger touches: its start
 * marker begins a line, ground extends it, and its end marker closes it. When the finger lifts,
 * each car that isn't thrown by a crash follows its path from point to point, one tween starting
 * the next. The flags car1move, othermove and reachedEnd decide which car may be drawn, and a
 * pending AfterBlast call marks a crashed one. Parking spots add to a count in the GameManager
 * that they share.
 */
#include "minigames/games/casual/fahemborel/Cars.h"
#include "engine/ui/input.h"
#include "minigames/games/casual/fahemborel/FaHemborelEnter.h"
#include "minigames/games/casual/fahemborel/Panels.h"

DESCRIBE(FaHemborel::DrawnPath, engine::Component) {
    FIELDS(lineRenderer, startWidth, endWidth, threshold, mindistance)
    STATE(cam, linePoints, path, lastPos, mouseWorld, lineCount, i, hit)
}
DESCRIBE(FaHemborel::Car, FaHemborel::DrawnPath) {
    FIELDS(car1, car2, car3, car4)
    STATE(mycar, car1startpos, startrotation, reachedEnd, othermove, ui)
    ALIAS(lineRenderer1, lineRenderer)
    METHODS(movecar1, nextpos, myreset, AfterBlast)
}
DESCRIBE(FaHemborel::Car1, FaHemborel::Car) {
    ALIAS(car1pos, path)
    ALIAS(car1move, car1move)
    ALIAS(Car2, car2)
    ALIAS(Car3, car3)
    ALIAS(Car4, car4)
}
DESCRIBE(FaHemborel::Car2, FaHemborel::Car) {
    ALIAS(car2pos, path)
    ALIAS(car2move, car1move)
}
DESCRIBE(FaHemborel::Car3, FaHemborel::Car) {
    ALIAS(car2pos, path)
    ALIAS(car3move, car1move)
}
DESCRIBE(FaHemborel::Car4, FaHemborel::Car) {
    ALIAS(car2pos, path)
    ALIAS(car3move, car1move)
}
DESCRIBE(FaHemborel::FinishPoint, engine::Component) { STATE(checklevelComplete, Gm, totalcars, Black, color) }
DESCRIBE(FaHemborel::Obstacle, engine::Component) {
    STATE(starpos)
    METHODS(resetmyobstacleposition)
}
DESCRIBE(FaHemborel::COINS, engine::Component) { STATE(UI, GM, colldied) }
DESCRIBE(FaHemborel::PositionMarker, engine::Component) { FIELDS(thisCar, thisLineRenderer) }
DESCRIBE(FaHemborel::palyer, FaHemborel::DrawnPath) {
    FIELDS(carStartPosition, positionMark)
    STATE(myTransfrom)
    ALIAS(carPos, path)
    ALIAS(minDistance, mindistance)
    ALIAS(posCount, i)
    METHODS(CarPositionChecker, nextpos, ResettingMyPosition)
}

namespace FaHemborel {

constexpr float Speed = 5, TurnSeconds = 0.1f;
constexpr float LineHeight = 0.15f;  // above the ground
constexpr float BackSeconds = 0.01f, TurnBackSeconds = 0.1f;

// ---- drawing and driving ---------------------------------------------------------------------------------------------------------

void DrawnPath::Start() { cam = Camera::main(); }

// Without a held button or a camera the hit is empty, and mouseWorld keeps its last value. The
// lift of 0.15 goes into the line and the path alike.
bool DrawnPath::Touched() {
    hit = Input::ButtonHeld() && cam ? Physics::Raycast(cam->ScreenPointToRay(Input::pointerPosition())) : RaycastHit();
    if (hit) mouseWorld = hit.point + Vector3::up * LineHeight;
    return bool(hit);
}

void DrawnPath::Sample(float step) {
    lastPos = mouseWorld;
    linePoints.Add(mouseWorld);
    // The step is measured from the last sample, not from the last point of the path. With
    // mindistance 0.5, steps of 0.1 extend only the line, however many there are.
    if (step > mindistance) path.Add(mouseWorld);
    ShowLine();
}

void DrawnPath::ShowLine() {
    lineRenderer->startWidth = startWidth;
    lineRenderer->endWidth = endWidth;
    lineRenderer->positionCount(linePoints.count());
    // Writes only the points that the renderer lacks. After an erased line of 20 points lineCount
    // is still 20, so the first new sample writes nothing and sets it to 1; the second writes
    // index 1, and index 0 remains the start.
    for (int k = lineCount; k < linePoints.count(); ++k) lineRenderer->SetPosition(k, linePoints[k]);
    lineCount = linePoints.count();
}

// The count stays: the new line's first point is then the start, as no older one is written over it.
void DrawnPath::Erase(Vector3 start) {
    i = 0;
    path.clear();
    linePoints.clear();
    lineRenderer->positions = {start, start};
}

void DrawnPath::Drive(Ref<Transform> car) {
    // Covers an empty path, so a car without a line stays where it is when the finger lifts.
    if (i >= path.count()) return;
    drive_.Kill();  // a tap on the way lets all cars drive again
    Tweens::LookAtTo(car, path[i], TurnSeconds);
    drive_ = Tweens::LocalMoveTo(car, path[i], Speed).SetSpeedBased().SetEase(Ease::Linear).OnComplete([self = Ref(this), car] {
        self->DriveOn(car);
    });
}

// The index stops at the last point: with three points it goes 0, 1, 2 and stays at 2. If the line
// is extended later, the next Drive goes on from there instead of from the beginning.
void DrawnPath::DriveOn(Ref<Transform> car) {
    if (i + 1 >= path.count()) return;
    ++i;
    Drive(car);
}

// ---- a car -----------------------------------------------------------------------------------------------------------------------

void Car::Start() {
    DrawnPath::Start();
    ui = FindComponent<IngameUi>();
    mycar = transform;
    lastPos = car1startpos = mycar->position();
    startrotation = mycar->localEulerAngles();
    LogInfo(Value(startrotation).text());
}

List<Ref<Car>> Car::Others() const {
    List<Ref<Car>> others;
    for (auto& car : {car1, car2, car3, car4})
        if (car && car.object() != this) others.Add(car);
    return others;
}

void Car::LateUpdate() {
    // Each car sees the same release in its own LateUpdate, which is how they all start together.
    // Clearing othermove lets any of them be drawn next.
    if (Input::ButtonUp()) {
        movecar1();
        car1move = false;
        for (auto& car : Others()) car->othermove = false;
    }
    if (!Touched() || othermove) return;
    const std::string& tag = hit.collider->object->tag;
    if (tag == start_) BeginLine();
    else if (tag == "Ground") DrawTo(mouseWorld);
    else if (tag == end_ && car1move && reachedEnd) {
        // The marker's own place is not sampled, so the path ends at the last point taken on the
        // ground.
        reachedEnd = false;
        lastPos = car1startpos;
        if (number_ > 1) LogInfo("Endpos");
    }
}

// Runs again on each frame that the finger rests on the marker. The path is empty after the first
// time, so the way back is not started anew.
void Car::BeginLine() {
    Recover();
    reachedEnd = car1move = true;
    // The other cars return to their starts but keep their lines, unless they had crashed, and
    // drive them again at the release.
    for (auto& car : Others()) car->myreset();
    if (!path.empty()) {
        Tweens::KillTarget(mycar);
        Tweens::LocalRotateTo(mycar, startrotation, TurnBackSeconds);
        Tweens::MoveTo(mycar, car1startpos, BackSeconds);
        Erase(car1startpos);
    }
    lastPos = car1startpos;
}

// While the car is being drawn, a place must be farther than threshold from the last sample and
// have a clear way to it. Otherwise the finger can only pick up a line that already has points,
// near its end.
void Car::DrawTo(Vector3 place) {
    if (car1move && reachedEnd) {
        float step = Vector3::Distance(lastPos, place);
        if (std::isfinite(step) && step > threshold && WayIsClear()) Sample(step);
        return;
    }
    if (linePoints.empty()) return;
    float gap = Vector3::Distance(place, linePoints.Last());
    if (number_ > 1) LogInfo(gap > 2 * startWidth ? Format("Vector3.Distance {}", gap) : "Add Point " + Value(place).text());
    // With startWidth 1, a touch up to 2 units from the end picks the line up, and one farther
    // away is ignored.
    if (gap > 2 * startWidth) return;
    // This point joins only the line, not the path. It is not shown until the next Sample, whose
    // ShowLine catches up from lineCount.
    linePoints.Add(place);  // an open line goes on from its end
    car1move = true;
    lastPos = place;
}

// Looks straight down at seven places that split the step into eighths, the middle first; for a
// step of 4 units they are 0.5 apart. Nothing below, or a tag other than ground and this car's own
// markers, blocks the step, so another car's marker does too.
bool Car::WayIsClear() const {
    for (float share : {0.5f, 0.25f, 0.75f, 0.125f, 0.375f, 0.625f, 0.875f}) {
        Vector3 from = Vector3::Lerp(mouseWorld, lastPos, share);
        from.y = 0.5f;
        auto below = Physics::Raycast(from, Vector3::down);
        if (!below) return false;
        const std::string& tag = below.collider->object->tag;
        if (tag != "Ground" && tag != start_ && tag != end_) return false;
    }
    return true;
}

// The tweens must end before the car is placed, or they would pull it away again. The path stays,
// and index 0 makes the next drive begin at its first point.
void Car::GoToStart() {
    i = 0;
    Tweens::KillTarget(mycar);
    mycar->SetPlace(car1startpos, Quaternion::Euler(startrotation));
}

// Recover comes first, as it erases the line of a crashed car; any other car keeps its own.
// othermove then makes this car ignore the finger until it lifts.
void Car::myreset() {
    Recover();
    GoToStart();
    car1move = false;
    othermove = true;
    if (number_ == 4) LogInfo("car3reset");
}

// ---- what a car meets ------------------------------------------------------------------------------------------------------------

static void Throw(Ref<RigidBody> body, float force, Vector3 from, float radius) {
    if (!body) return;
    // A parked body has its place and turn frozen after AfterBlast, so it must be freed before a
    // force can move it.
    body->constraints(Freeze::None);
    body->AddExplosionForce(force, from, radius);
}

// A car that is already thrown takes no second crash. Parking spots carry the tag of their car, so
// they are told apart by their FinishPoint. Cars with "Truck" in their name pass obstacles without
// a crash.
void Car::OnCollisionEnter(const Collision& contact) {
    if (Thrown()) return;
    const std::string& tag = contact.object->tag;
    if (tag.find("car") != std::string::npos && !contact.object->GetComponent<FinishPoint>()) {
        Throw(contact.body, 200, {0, 0, 1}, 50);
        Crash(2);
    } else if (tag == "Obstacles" && name().find("Truck") == std::string::npos) Crash(number_ == 1 ? 0.5f : 2);
}

void Car::Crash(float seconds) {
    Throw(GetComponent<RigidBody>(), 10, {0, 1, 0}, 5);
    FaHemborelEnter::FaHemborelEnter::Instance()->KillTweens();
    if (auto audio = AudioManager::Instance()) audio->PlayLevelFail();
    // While this call is pending, Thrown() is true, and movecar1 doesn't drive the car.
    CallLater("AfterBlast", seconds);
}

// A crashed car is drawn anew at once: else the new line would be erased in the middle.
void Car::Recover() {
    if (!Thrown()) return;
    CancelCalls("AfterBlast");
    AfterBlast();
}

// Undoes the crash: the car is put back, loses its speed and spin, and is frozen again. Its line
// is erased too, so it has to be drawn anew.
void Car::AfterBlast() {
    GoToStart();
    auto body = GetComponent<RigidBody>();
    body->velocity({});
    body->angularVelocity({});
    body->constraints(Freeze::Position | Freeze::Rotation);
    Erase(car1startpos);
    if (auto obstacle = FindComponent<Obstacle>()) obstacle->resetmyobstacleposition();
}

void Car::OnTriggerEnter(Ref<Collider> other) {
    auto coin = other->object;
    if (coin->tag != "Coin" || coin->GetComponent<COINS>()) return;  // one on its way to the counter counts no more
    // The new component marks the coin as taken and flies it to the counter; the coin goes after
    // two seconds even if it doesn't arrive.
    coin->AddComponent<COINS>();
    Destroy(coin, 2);
    ui->AddCoin();
}

void Obstacle::resetmyobstacleposition() {
    transform->SetPlace(starpos, Quaternion::identity);
    if (auto body = GetComponent<RigidBody>()) {
        body->velocity({});
        body->angularVelocity({});
    }
}

// ---- parking spots ---------------------------------------------------------------------------------------------------------------

constexpr Color Free(0.1603774f, 0.1490299f, 0.1490299f, 1);

// The renderer needs at least two materials, as both are taken by index.
void FinishPoint::Start() {
    Gm = FindComponent<GameManager>();
    totalcars = FindAllByTag("car").count();
    const auto materials = GetComponent<Renderer>()->materials();
    color = materials[0];
    Black = materials[1];
}

// This is called again and again while the car stands there, so the flag lets it count once: the
// shared count goes from 0 to 1, stays, and returns to 0 when the car leaves.
void FinishPoint::OnTriggerStay(Ref<Collider> other) {
    if (!checklevelComplete && other->object->tag == object->tag) Count(true);
}
void FinishPoint::OnTriggerExit(Ref<Collider> other) {
    if (checklevelComplete && other->object->tag == object->tag) Count(false);
}

void FinishPoint::Count(bool parked) {
    checklevelComplete = parked;
    Gm->count += parked ? 1 : -1;
    if (parked) LogInfo(std::to_string(Gm->count));
    Black->color(parked ? color->color() : Free);
}

// ---- coins -----------------------------------------------------------------------------------------------------------------------

void COINS::Start() {
    UI = FindComponent<IngameUi>();
    GM = FindComponent<GameManager>();
}

// The counter's place on the screen is turned into a world place 5 units deep at each step, so the
// coin follows a moving camera. Dividing by 1.05 halves its size in about 14 steps.
void COINS::FixedUpdate() {
    constexpr float Depth = 5, FlySpeed = 10, Shrink = 1.05f;
    if (!UI || !GM || !GM->cam) return;
    Vector3 counter = UI->coinspos->position();
    counter.z = Depth;
    transform->localScale(transform->localScale() / Shrink);
    transform->position(
        Vector3::MoveTowards(transform->position(), Camera::main()->ScreenToWorldPoint(counter), FlySpeed * Time::frameTime()));
}

// Adds to the manager's coins when this one meets something tagged "Coin"; ui->AddCoin() was
// already called when the car took it.
void COINS::OnTriggerEnter(Ref<Collider> other) {
    if (other->object->tag != "Coin" || !GM) return;
    LogInfo(std::to_string(++GM->coins));
    colldied = true;
    Destroy(object, 1);
}

// ---- the simpler way -------------------------------------------------------------------------------------------------------------

void palyer::LateUpdate() {
    if (!Touched()) return;
    const std::string& tag = hit.collider->object->tag;
    if (tag == "Car1Pos") {
        positionMark = hit.collider->GetComponent<PositionMarker>();
        // A marker without the component leaves positionMark empty, so the ground takes no samples
        // until a proper marker is touched.
        if (!positionMark) return;
        myTransfrom = positionMark->thisCar;
        lineRenderer = positionMark->thisLineRenderer;
        LogInfo(Format("{}::{}", hit.collider->name(), myTransfrom->name()));
        if (path.empty()) return;
        FaHemborelEnter::FaHemborelEnter::Instance()->KillTweens();
        Tweens::RotateTo(myTransfrom, Vector3(), TurnBackSeconds);
        Tweens::MoveTo(myTransfrom, carStartPosition, BackSeconds);
        // The renderer was switched above, so this clears the line of the car just touched.
        // lastPos is not reset and still holds the last sample.
        Erase(carStartPosition);
    } else if (float step = Vector3::Distance(lastPos, mouseWorld); tag == "Ground" && positionMark && step > threshold) Sample(step);
}

void palyer::ResettingMyPosition() {
    // Also keeps myTransfrom from being used before a marker has set it, as the path only grows
    // after that.
    if (path.empty()) return;
    FaHemborelEnter::FaHemborelEnter::Instance()->KillTweens();
    i = 0;
    myTransfrom->SetPlace(carStartPosition, Quaternion::identity);
}

}
