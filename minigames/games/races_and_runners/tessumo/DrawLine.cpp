/*
 * Turns the player's strokes into the welded frame of the car. While isDrawing holds, Update takes
 * the pointer through Begin, Extend and End, which map pixels onto a plane through the car's left
 * side, pay ink through CarCount and keep samples and axle contacts for each stroke. StartRace
 * cuts the samples into capsule segments, one for each side, and destroys the strokes. The
 * segments then join themselves to what their triggers touch, which works only until GameManager
 * clears isDrawing.
 */
#include "minigames/games/races_and_runners/tessumo/DrawLine.h"
#include "engine/animation/tween.h"
#include "engine/draw/screen.h"
#include "engine/ui/pointer.h"
#include "minigames/games/races_and_runners/tessumo/CameraManager.h"
#include "minigames/games/races_and_runners/tessumo/CharactorCtrl.h"
#include "minigames/games/races_and_runners/tessumo/UIGame.h"

using namespace engine;

DESCRIBE(Tessumo::CarType) { VALUES(Player, Enemy) }
DESCRIBE(Tessumo::Line, Component) { STATE(posList, line) }
DESCRIBE(Tessumo::DrawLine, Component) {
    STATICS(CAR_ITEM_LENGTH, DIAMETER)
    FIELDS(lineWidth, material, carItem, lockTime)
    STATE(line, count, lineList, curMousePos, curLinePos, mouseDown, drawing, lineGo, item, carLParent, carRParent, DRAW_LOCK, lockTimer,
          MinLimit, MaxLimit)
    METHODS(StartRace)
}
DESCRIBE(Tessumo::CarItem, Component) {
    FIELDS(top, mid, bot, collider, trigger, triggerRadiusAdd, triggerLengthAdd, radius, length)
    VIEWS(Radius, Length)
}
DESCRIBE(Tessumo::BallCtrl, Component) {
    FIELDS(carType)
    STATE(rig, connectedRigs)
}
DESCRIBE(Tessumo::Axis, Component) {
    FIELDS(Main, WheelAxis, changeMR, changeMat, carType)
    STATE(connected, rig, connectedRigs, oriMat)
    METHODS(ConnectEffect, RecoverEffect)
}

namespace Tessumo {

void Line::OnTriggerEnter(Ref<Collider> other) {
    if (other->name() == "Axis") LogInfo("Axis");
}

// ---- drawing --------------------------------------------------------------------------------------------------------------------

Vector3 DrawLine::PointAt(Vector2 pixel) const {
    // The view is along x, so the depth is the camera's distance from the plane in x: a camera at
    // 10 and a plane at -1 give 11. It must be positive, so the camera has to stand on the side of
    // greater x.
    float plane = carLParent->transform->position().x;
    float depth = CameraManager::instance->MainCamera()->transform->position().x - plane;
    Vector3 p = CameraManager::instance->main->ScreenToWorldPoint({pixel.x, pixel.y, depth});
    return {plane, p.y, p.z};
}

void DrawLine::Start() {
    auto car = GameManager::instance->charactor;
    carLParent = car->carL->object;
    carRParent = car->carR->object;
    item = carItem;
    constexpr Vector3 margin{0.05f, 0.05f, 0.05f};
    // The limits are taken once, from the screen's corners, so they hold for the camera and screen
    // size of this moment. Ground within 10 units below the car replaces the lower edge, which
    // keeps strokes just above it.
    MinLimit = PointAt({0, 0}) + margin;
    MaxLimit = PointAt({float(Screen::width), float(Screen::height)}) - margin;
    if (auto ground = Physics::Raycast(car->carL->position(), Vector3::down, 10, 1)) MinLimit.y = ground.point.y + 0.05f;
}

void DrawLine::Update() {
    auto race = GameManager::instance;
    if (!race->isDrawing) return;
    if ((lockTimer += Time::frameTime()) > lockTime) DRAW_LOCK = false;
    // A fast drag can take the ink below 0, hence the test for less than 1. A stroke that runs dry
    // gets no End, but it stays in lineList and its samples still become segments.
    if (!item || drawing || DRAW_LOCK || race->CarCount() < 1) return;
    if (Input::ButtonDown()) {
        if (IsPointerOverUI()) return;
        Begin();
    }
    if (mouseDown && Input::ButtonHeld()) Extend();
    if (mouseDown && Input::ButtonUp()) End();
}

// The visible line takes every point, in local space, since it hangs on the car. Only samples go
// into posList, in world space, and only they shape the frame.
void DrawLine::Append(Vector3 p, bool sample) {
    line->positionCount(++count);
    line->SetPosition(count - 1, line->transform->InverseTransformPoint(p));
    if (sample) lineList.Last()->posList.Add(p);
}

void DrawLine::Begin() {
    LogInfo("StartDraw");
    // A null line means that the stroke has not yet been inside the limits; Extend makes it at the
    // first point that is, and End discards the stroke if none came.
    line = nullptr;
    count = 0;
    mouseDown = true;
    lineGo = CreateObject("Line", GameManager::instance->charactor->transform);
    lineList.Add(lineGo->AddComponent<Line>());
    curMousePos = Vector2(PointAt(Input::pointerPosition()));
}

void DrawLine::Extend() {
    Vector3 p = PointAt(Input::pointerPosition());
    if (!line) {
        if (!Inside(p)) return;
        line = lineList.Last()->line = lineGo->AddComponent<LineRenderer>();
        line->sharedMaterial(material);
        line->startWidth = line->endWidth = lineWidth;
        line->useWorldSpace = false;
        Append(p, true);
        curLinePos = p;
    }
    // Axles come first, so one near the edge can be reached from outside the limits. After a
    // contact curLinePos stays, and the next distance still counts from the sample before it.
    if (ReachAxle(p) || !Inside(p)) return;
    Append(p, false);
    float d = Vector3::Distance(curLinePos, p);
    if (d <= DIAMETER) return;
    auto race = GameManager::instance;
    // Only whole steps of 0.5 are paid: a jump of 1.3 costs 2, and the odd 0.3 is free.
    race->CarCount(race->CarCount() - int(d / DIAMETER));
    lineList.Last()->posList.Add(p);
    curLinePos = p;
}

bool DrawLine::ReachAxle(Vector3 p) {
    for (auto& part : GameManager::instance->charactor->axises) {
        auto axle = part->GetComponent<Axis>();
        // Skipping connected axles makes each count once. The distance is taken in all three axes,
        // so an axle's offset from the drawing plane uses up part of the 0.3.
        if (!axle || axle->connected || Vector3::Distance(part->position(), p) >= 0.3f) continue;
        axle->ConnectEffect();
        Append(p, true);
        Vector3 at = part->position();
        // The piece starts at the axle's height and z but in the drawing plane: for p (1, 2, 3)
        // and an axle at (1.1, 2.2, 3.1), it starts at (1, 2.2, 3.1).
        lineList.Last()->axisList.Add({{p.x, at.y, at.z}, p});
        return true;
    }
    return false;
}

void DrawLine::End() {
    LogInfo("EndDraw");
    mouseDown = false;
    if (!line) {
        // Begin has already listed this stroke, so it must leave the list before its object is
        // destroyed.
        lineList.RemoveAt(lineList.count() - 1);
        Destroy(lineGo);
        return;
    }
    Vector3 p = PointAt(Input::pointerPosition());
    curMousePos = Vector2(p);
    if (Inside(p)) {
        Append(p, true);
        auto& points = lineList.Last()->posList;
        auto race = GameManager::instance;
        // The rest since the last sample costs 1, however short, unless it is 0.02 or less; so a
        // mere tap is free.
        if (points.count() > 1 && Vector3::Distance(p, points[points.count() - 2]) > 0.02f) race->CarCount(race->CarCount() - 1);
    }
    line = nullptr;
}

// Parts without an Axis don't hold this up.
bool DrawLine::Done() const {
    auto race = GameManager::instance;
    return race->CarCount() < 1 || std::ranges::all_of(race->charactor->axises, [](const Ref<Transform>& part) {
               auto axle = part->GetComponent<Axis>();
               return !axle || axle->connected;
           });
}

// ---- the frame ------------------------------------------------------------------------------------------------------------------

void DrawLine::StartRace() {
    // Keeps Update from starting or extending strokes while the list is being used.
    drawing = true;
    for (auto& stroke : lineList) {
        auto points = stroke->posList;
        if (points.empty()) continue;  // it never came into the picture
        Vector3 last = points[0];
        for (int j = 1; j < points.count(); ++j) {
            // The last point closes a segment, and testing for it first keeps j + 1 inside the
            // list. So does a turn sharper than about 78 degrees, where the dot product falls
            // below 0.2. On a straight line at 0, 0.2, 0.4 and 0.6, the pieces are 0 to 0.4 and
            // 0.4 to 0.6.
            bool corner = j + 1 == points.count() ||
                          Vector3::Dot((points[j] - points[j - 1]).normalized(), (points[j + 1] - points[j]).normalized()) < 0.2f;
            float length = Vector3::Distance(last, points[j]);
            if (!corner && length <= CAR_ITEM_LENGTH) continue;
            AddSegment(last, points[j] - last, length);
            last = points[j];
        }
        for (auto& [axle, point] : stroke->axisList) AddSegment(axle, point - axle, Vector3::Distance(axle, point) / DIAMETER);
    }
    drawing = false;
    for (auto& stroke : lineList) DestroyNow(stroke->object);
    lineList.clear();
}

// One on each side of the car.
void DrawLine::AddSegment(Vector3 from, Vector3 dir, float length) {
    // A tap can give two equal points, and a zero vector has no direction to turn to.
    Quaternion turn = dir == Vector3::zero ? Quaternion() : Quaternion::FromToRotation(Vector3::up, dir);
    auto left = Instantiate(item, from, turn);
    left->transform->SetParent(carLParent->transform);
    left->transform->child(0)->object->AddComponent<BallCtrl>();
    left->GetComponent<CarItem>()->Length(length);
    // The copy is made last, so it already has the weld component and the length. Setting its
    // local x to 0 then moves it into the right side's plane.
    auto right = Instantiate(left, from, turn)->transform;
    right->SetParent(carRParent->transform);
    Vector3 at = right->localPosition();
    right->localPosition({0, at.y, at.z});
}

void CarItem::Length(float v) {
    length = v;
    Vector3 size = mid->localScale();
    mid->localScale({size.x, v, size.z});
    top->localPosition({0, v, 0});
    // A capsule's height includes its round ends: length 0.4 and radius 0.1 give a centre at 0.2
    // and a height of 0.6.
    for (auto& c : {collider, trigger}) c->center({0, v / 2, 0});
    collider->height(v + 2 * radius);
    trigger->height(triggerLengthAdd + v + 2 * radius);
}
void CarItem::Radius(float v) {
    radius = v;
    for (auto& cap : {top, bot}) cap->localScale(Vector3::one * v);
    mid->localScale({v, mid->localScale().y, v});
    collider->radius(v);
    trigger->radius(triggerRadiusAdd + v);
    // The heights depend on the radius as well, so they must follow here or the ends would no
    // longer fit the length.
    collider->height(length + 2 * v);
    trigger->height(triggerLengthAdd + length + 2 * v);
}

// Holds the segment still while the welds are made; CharactorCtrl::StartRace lets it go.
void BallCtrl::Awake() {
    rig = object->NeedComponent<RigidBody>();
    rig->useGravity(false);
    rig->isKinematic(true);
}
void BallCtrl::Start() {
    // Joints and connectedRigs must start out empty together, as the list decides which bodies
    // still get a joint.
    for (auto& joint : GetComponents<Joint>()) DestroyNow(joint);
    connectedRigs.clear();
}
void BallCtrl::Update() {
    if (!rig) Awake();
}
void BallCtrl::OnTriggerEnter(Ref<Collider> other) {
    int layer = other->object->layer;
    // Contacts during the race weld nothing.
    if (!GameManager::instance->isDrawing || (layer != LayerByName("L13") && layer != LayerByName("L15"))) return;
    auto target = other->attachedBody();
    if (!target || target == rig || connectedRigs.Contains(target)) return;
    // This entry is what lets the axle's wheels drive: WheelMove does nothing while the list is
    // empty.
    if (auto axle = target->GetComponent<Axis>()) axle->connectedRigs.Add(rig);
    connectedRigs.Add(target);
    auto joint = object->AddComponent<ConfigurableJoint>();
    joint->connectedBody(target);
    // Only joints between segments get a breaking force here, the enemy's ten times as much: 500
    // becomes 5000.
    if (target->GetComponent<BallCtrl>()) joint->breakForce(GameManager::instance->breakForce * (carType == CarType::Enemy ? 10 : 1));
    using enum JointMotion;
    joint->xMotion(Locked);
    joint->yMotion(Locked);
    joint->zMotion(Locked);
    joint->angularXMotion(Locked);
    joint->angularYMotion(Locked);
    joint->angularZMotion(Locked);
    joint->projectionAngle = 5;
}
void BallCtrl::OnJointBreak(float) { AudioManager::Play("Break"); }

// ---- axles ----------------------------------------------------------------------------------------------------------------------

void Axis::Start() {
    // The first renderer's materials are later given back to all in changeMR, so these should
    // share one set.
    if (!changeMR.empty()) oriMat = changeMR[0]->sharedMaterials;
}
void Axis::ConnectEffect() {
    // From now on ReachAxle passes this axle over, so the effect isn't started twice by strokes.
    connected = true;
    AudioManager::Play("ConnectWheel");
    for (int i = 0; i < std::min(changeMR.count(), 2); ++i) changeMR[i]->material(changeMat);
    auto whole = transform->parent();
    Vector3 size = whole->localScale();
    Tweens::Sequence().Append(Tweens::ScaleTo(whole, size * 1.2f, 0.2f)).Append(Tweens::ScaleTo(whole, size, 0.2f));
}
void Axis::RecoverEffect() {
    for (auto& r : changeMR) r->materials(oriMat);
}

}
