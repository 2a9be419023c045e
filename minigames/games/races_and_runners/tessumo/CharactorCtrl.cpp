/*
 * Gathers each car's parts, releases them as moving bodies when a race starts, and drives them. A
 * car collects its wheels and axles in Start, so the wheel groups must have filled their own lists
 * in Awake. After StartRace, the fixed steps hand the car's speed to its wheels, and a wheel on
 * the ground sets the velocity of its axle's body, which takes the welded frame along. The shared
 * flags isRunning and gameOver decide between driving and braking. With wheel colliders, motor
 * torque takes the place of that push.
 */
#include "minigames/games/races_and_runners/tessumo/CharactorCtrl.h"
#include "engine/ui/pointer.h"
#include "minigames/games/races_and_runners/tessumo/UIGame.h"

using namespace engine;

DESCRIBE(Tessumo::CharactorCtrl, Component) {
    FIELDS(moveSpeed, maxSpeed, chairPlayer, carType)
    STATE(carMode, carL, carR, chair, otherAxis, mat, wheels, wheelCols, axises, car, wheelModel)
    METHODS(StartRace)
}
DESCRIBE(Tessumo::PlayerCtrl, Tessumo::CharactorCtrl) { STATE(firstRun) }
DESCRIBE(Tessumo::EnemyCtrl, Tessumo::CharactorCtrl) {}
DESCRIBE(Tessumo::WheelMgr, Component) { STATE(wheels, axis, playerCtrl) }
DESCRIBE(Tessumo::WheelCtrl, Component) {
    STATICS(BREAK_DISTANCE)
    FIELDS(axis, stopTime, groundTime)
    STATE(carType, modelWheel, rig, isGround, speed, stopTimer, OriZ, stopCar, groundTimer, canCrash, wheelMgr, broken)
    METHODS(WheelMove)
}
DESCRIBE(Tessumo::WheelColCtrl, Component) {
    FIELDS(leftCol, rightCol, leftM, rightM, angle, angleSpeed)
    METHODS(WheelsControl_Update, WheelsControl_Brake)
}
DESCRIBE(Tessumo::CarCtrl, Component) {
    FIELDS(angle, angleSpeed, moveSpeed, rig, leftF, leftB, rightF, rightB, model_leftF, model_leftB, model_rightF, model_rightB)
}
DESCRIBE(Tessumo::ItemChild, Component) {
    FIELDS(carType)
    STATE(rig)
}

namespace Tessumo {

// ---- cars -----------------------------------------------------------------------------------------------------------------------

void CharactorCtrl::Awake() {
    car = transform->Find("Car");
    wheelModel = car->Find("WheelModel");
    carL = car->Find("CarL");
    carR = car->Find("CarR");
    chair = transform->Find("Chair");
    otherAxis = transform->Find("OtherAxis");
}

// Relies on carMode, which GameManager sets in its Awake. The material goes by the object's name
// but the wheels' side by carType, so an enemy car needs both set.
void CharactorCtrl::Init() {
    auto race = GameManager::instance;
    mat = name() == "Enemy" ? race->enemyMat : race->charactorMat;
    auto paint = [this](Ref<Transform> part) {
        if (auto r = part->GetComponent<MeshRenderer>()) r->sharedMaterial(mat);
    };
    wheels.clear();
    axises.clear();
    wheelCols.clear();
    for (auto& group : wheelModel->children()) {
        if (auto all = group->GetComponent<WheelMgr>()) {
            wheels.AddRange(all->wheels);
            axises.Add(all->axis);
            paint(all->axis);
        }
        if (auto pair = group->GetComponent<WheelColCtrl>()) {
            wheelCols.Add(pair);
            axises.Add(pair->transform);
        }
    }
    for (auto& w : wheels) {
        w->carType = carType;
        w->transform->parent()->object->SetActive(!carMode);
    }
    for (auto& pair : wheelCols) pair->object->SetActive(carMode);
    for (auto& part : chair->children()) {
        axises.Add(part);
        if (auto axle = part->Find("Axis")) {
            axises.Add(axle);
            paint(axle);
        }
    }
    axises.AddRange(otherAxis->children());
    // Left and right segments are handled in pairs, and the loop ends with the shorter side: with
    // 5 and 4 children, the fifth is left as it is. Segments that DrawLine adds later don't pass
    // through here.
    for (int k = 0; k < carL->childCount() && k < carR->childCount(); ++k)
        for (auto& side : {carL, carR}) {
            auto segment = side->child(k)->child(0);
            paint(segment);
            if (auto weld = segment->GetComponent<BallCtrl>()) weld->carType = carType;
            if (carType == CarType::Enemy && race->carMesh) segment->GetComponent<MeshFilter>()->sharedMesh = race->carMesh;
        }
}

// Hands a part over to gravity and forces. A part without a collider or a body is passed over.
static void Free(Ref<Transform> part, bool solid) {
    if (auto c = part->GetComponent<Collider>(); c && solid) c->isTrigger(false);
    if (auto body = part->GetComponent<RigidBody>()) {
        body->useGravity(true);
        body->isKinematic(false);
    }
}
// The welds must exist by now, or the released parts would fall away from each other. Segments and
// wheels also become solid, while axles and seat parts keep their colliders as they are.
void CharactorCtrl::StartRace() {
    for (auto& side : {carL, carR})
        for (auto& segment : side->children()) Free(segment->child(0), true);
    for (auto& w : wheels) Free(w->transform, true);
    for (auto& part : axises) {
        Free(part, false);
        if (auto axle = part->GetComponent<Axis>(); axle && carType == CarType::Player) axle->RecoverEffect();
    }
}
void CharactorCtrl::Drive() {
    for (auto& w : wheels) w->WheelMove(moveSpeed, maxSpeed);
}

void PlayerCtrl::FixedUpdate() {
    if (!GameManager::instance->isRunning || !Input::ButtonHeld()) return;
    if (IsPointerOverUI()) return;
    // A finger held since the countdown gives no new press, so the first driven step plays both
    // sounds without asking for one.
    if (std::exchange(firstRun, false)) {
        AudioManager::Play("Tires");
        AudioManager::Play("SpeedBoost");
    } else if (Input::ButtonDown()) AudioManager::Play("SpeedBoost");
    if (!carMode) Drive();
}
void EnemyCtrl::FixedUpdate() {
    if (!GameManager::instance->isRunning) return;
    if (!carMode) return Drive();
    for (auto& pair : wheelCols) pair->WheelsControl_Update(moveSpeed);
}

// ---- wheels ---------------------------------------------------------------------------------------------------------------------

void WheelMgr::Awake() {
    playerCtrl = GetComponentInParent<CharactorCtrl>();
    // A child without a WheelCtrl is taken for the axle; of several, the last would stay.
    for (auto& child : transform->children())
        if (auto wheel = child->GetComponent<WheelCtrl>()) wheels.Add(wheel);
        else axis = child;
}

void WheelCtrl::Awake() {
    wheelMgr = GetComponentInParent<WheelMgr>();
    // Wheels under one parent share this body, so each of them sets the velocity of the same axle.
    rig = transform->parent()->Find("Axis")->GetComponent<RigidBody>();
    modelWheel = transform->child(0);
}
// The limit is the axle's starting distance from the car's origin plus 2 units of play: 1.5 gives
// 3.5.
void WheelCtrl::Start() {
    if (wheelMgr && wheelMgr->playerCtrl)
        BREAK_DISTANCE = Vector3::Distance(wheelMgr->playerCtrl->transform->position(), rig->transform->position()) + 2;
}

// Speeds up toward moveSpeed from at least half of it: with moveSpeed 10 and a step of 0.02 s, the
// first call gives 5 + 5 * 0.02 = 5.1. In the air the speed still grows, but the body is left
// alone.
void WheelCtrl::WheelMove(float moveSpeed, float maxSpeed) {
    if (axis->connectedRigs.empty() || broken) return;
    speed = Lerp(std::max(speed, moveSpeed * 0.5f), moveSpeed, Time::fixedStep());
    if (!isGround) return;
    float rise = rig->velocity().y;
    // Each tagged hit adds half the speed upward. For the enemy it also raises this call's limit
    // by half, so two hits make it 2.25 times as high.
    for (auto& ahead : Physics::RaycastAll(transform->position() + Vector3::down * 0.1f, Vector3::forward, 1.2f)) {
        if (ahead.object->tag != "tag1") continue;
        rise += speed * 0.5f;  // a step or a ramp
        if (carType == CarType::Enemy) maxSpeed *= 1.5f;
    }
    // The whole vector is shortened, so its direction stays: speed 8 and rise 6 under a limit of 5
    // become 4 forward and 3 up. Sideways motion is dropped.
    rig->velocity(Vector3::ClampLength({0, rise, speed}, maxSpeed));
}

void WheelCtrl::FixedUpdate() {
    if (GameManager::instance->isRunning && !broken) {
        // Letting go lowers only the stored speed and the model's spin; the body rolls on by
        // itself.
        if (carType == CarType::Player && !Input::ButtonHeld()) speed = Lerp(speed, 0, Time::fixedStep());
        modelWheel->Rotate({0, 0, speed * Time::fixedStep() * 2});
    }
    auto driver = wheelMgr ? wheelMgr->playerCtrl : nullptr;
    // Nothing here clears broken, so a wheel that comes back into range still has no drive.
    if (driver && Vector3::Distance(rig->transform->position(), driver->chairPlayer->position()) > BREAK_DISTANCE) broken = true;
}

void WheelCtrl::Update() {
    groundTimer += Time::frameTime();
    if (!isGround && groundTimer > groundTime) canCrash = true;
    auto race = GameManager::instance;
    Vector3 v = rig->velocity();
    // gameOver is asked for too, because isRunning is also false in the countdown and in a pause,
    // when the car must not brake.
    if (race->isRunning || !race->gameOver || v.z <= 0.01f) return;
    // The speed of the first braking frame is kept so that the fade is even: from 6, with a
    // stopTime of 1.2, 3 is left after 0.6 s.
    if (!std::exchange(stopCar, true)) OriZ = v.z;
    stopTimer += Time::frameTime();
    rig->velocity({v.x, v.y, Lerp(OriZ, 0, stopTimer / stopTime)});
}

void WheelCtrl::OnCollisionEnter(const Collision& c) {
    if (c.object->tag != "tag1" || carType != CarType::Player || !canCrash) return;
    AudioManager::Play("CarCrash");
    canCrash = false;
    groundTimer = 0;
}
void WheelCtrl::OnCollisionStay(const Collision& c) {
    if (c.object->tag != "tag1") return;
    isGround = true;
    groundTimer = 0;
}
void WheelCtrl::OnCollisionExit(const Collision& c) {
    // If the wheel still touches another tagged piece, the next OnCollisionStay sets the flag
    // again.
    if (c.object->tag == "tag1") isGround = false;
}

// ---- on wheel colliders ---------------------------------------------------------------------------------------------------------

static void Follow(Ref<Transform> model, Ref<WheelCollider> wheel) {
    Vector3 at;
    Quaternion turn;
    wheel->GetWorldPose(at, turn);
    model->SetPlace(at, turn);
}
void WheelColCtrl::Update() {
    Follow(leftM, leftCol);
    Follow(rightM, rightCol);
}
void CarCtrl::Update() {
    // While the frame is being drawn, a held finger must not drive.
    bool drives = Input::ButtonHeld() && !Input::ButtonUp() && !GameManager::instance->isDrawing;
    leftF->steerAngle = rightF->steerAngle = angle;
    for (auto& w : {leftF, leftB, rightF, rightB}) w->motorTorque = drives ? moveSpeed : 0;
    Follow(model_leftF, leftF);
    Follow(model_leftB, leftB);
    Follow(model_rightF, rightF);
    Follow(model_rightB, rightB);
}

}
