/*
 * Finds the parts of a bike in its rider's hierarchy, builds its wheels from a stroke, and takes
 * it from the ground into the air and back. Bind comes first, as it fills the references that the
 * other methods use. Scribble builds one wheel under FR and MountWheels copies it to the other
 * three holders; from then on a wheel is reached as its holder's first child, so DropWheels has to
 * clear the old ones before the next Scribble. ClearRig removes the physics bodies, which is why
 * HoldPitch accepts a missing one.
 */
#include "minigames/games/races_and_runners/ferrocand/Bike.h"
#include "engine/animation/tween.h"
#include "engine/physics/joint.h"
#include "minigames/games/races_and_runners/ferrocand/Drawline.h"
#include "minigames/games/races_and_runners/ferrocand/GameDetermine.h"
#include "minigames/games/races_and_runners/ferrocand/LunTaiScr.h"
#include "minigames/games/races_and_runners/ferrocand/Props.h"

using namespace engine;

DESCRIBE(Ferrocand::Bike, Component) {
    STATE(Car, Front, Back, FR, BR, FL, BL, transPos, ry, carx, isTouchWall, isFly, clear, mankongzhi, lun1, lun2)
    METHODS(Onset, Staryouxi, Feixing, TingFeixing, SetFly, StopMove, ClearRig, BurntireFront, BurntireBack, GetSpeed, FlyStart, Resetires)
}

namespace Ferrocand {

void Bike::Bind(Ref<Transform> rider, bool isPlayer) {
    // The order of children is a contract with the scene: body, front axle and back axle are
    // children 1 to 3, and on each axle the right holder comes before the left.
    Car = rider->child(1);
    Front = rider->child(2);
    Back = rider->child(3);
    FR = Front->child(0);
    FL = Front->child(1);
    BR = Back->child(0);
    BL = Back->child(1);
    mankongzhi = Car->child(3)->GetComponent<ManNode>();
    for (auto& part : {Car, Front, Back}) part->GetComponent<RigidBody>()->drag(2);
    carx = Car->position().x;
    lun1 = Front->object->AddComponent<LunTaiScr>();
    lun2 = Back->object->AddComponent<LunTaiScr>();
    for (auto& axle : {lun1, lun2}) axle->Onset(isPlayer);
}

void Bike::Staryouxi() {
    for (auto& axle : {lun1, lun2}) axle->Stargame();
}
void Bike::StopMove() {
    for (auto& axle : {lun1, lun2}) axle->Overgame();
}
void Bike::ClearRig() {
    for (auto& part : {Front, Back, Car}) part->GetComponent<RigidBody>()->velocity({});
    // A joint depends on the rigid body beside it, so the joints go first.
    for (auto& axle : {Front, Back}) DestroyNow(axle->GetComponent<ConfigurableJoint>());
    for (auto& part : {Front, Back, Car}) DestroyNow(part->GetComponent<RigidBody>());
}

void Bike::HoldLane() {
    if (isFly) {
        // In the air the wheels are turned by hand, with the axle's limit of angular velocity used
        // as degrees per call.
        float turn = Front->GetComponent<RigidBody>()->maxAngularVelocity();
        for (auto& holder : {FR, FL, BR, BL}) holder->child(0)->Rotate({0, 0, -turn});
        return;
    }
    Vector3 p = Car->position(), turn = Car->localEulerAngles();
    // Sideways drift is undone by returning to the x noted in Bind. The pitch, turn.x, is kept, so
    // the body can still follow slopes.
    if (p.x != carx) Car->position({carx, p.y, p.z});
    if (turn.y != 0 || turn.z != 0) Car->localEulerAngles({turn.x, 0, 0});
}

// ---- in the air ----------------------------------------------------------------------------------------------------------------

void Bike::Feixing() {
    for (auto& axle : {lun1, lun2}) axle->ShowFlyEff();
}
void Bike::TingFeixing() {
    for (auto& axle : {lun1, lun2}) axle->HidFlyeEff();
}
void Bike::FlyStart() {
    for (auto& axle : {Front, Back}) axle->localEulerAngles({0, -90, 0});
}

// Lays the wheels flat beside the bike, or puts them upright again.
void Bike::SetFly(bool isfly) {
    // Asking for the state it is already in does nothing, so no tween or push is started twice.
    if (std::exchange(isFly, isfly) == isfly) return;
    if (isfly) {
        // The body is levelled before its pitch is locked; the other way round it would be locked
        // at the angle of take-off.
        Tweens::LocalRotateTo(Car, Vector3(), 0.3f).OnComplete([self = Ref(this)] {
            self->HoldPitch(true);
            self->Tilt(-0.011f, 0.0008f, {-90, 0, 0}, {90, 0, 0}, 0.5f);
        });
    } else {
        Car->GetComponent<RigidBody>()->AddForce(Car->forward() * 15);
        Tilt(-0.0097f, -0.00042f, {}, {}, 0.2f);
        HoldPitch(false);
    }
}
void Bike::HoldPitch(bool held) {
    auto body = Car ? Car->GetComponent<RigidBody>() : Ref<RigidBody>();
    if (!body) return;  // frozen at the finish
    auto turns = held ? Freeze::Rotation : Freeze::RotationY | Freeze::RotationZ;
    // The position bits stay as they were. When not held, only the pitch is left to physics.
    body->constraints((body->constraints() & Freeze::Position) | turns);
}
void Bike::Tilt(float right, float left, Vector3 rightTurn, Vector3 leftTurn, float seconds) {
    for (auto& holder : {FR, BR, BL, FL}) {
        bool isRight = holder == FR || holder == BR;
        Tweens::LocalMoveZ(holder, isRight ? right : left, seconds);
        auto turn = Tweens::LocalRotateTo(holder, isRight ? rightTurn : leftTurn, seconds);
        // The four turns take equally long, so one of them is enough to call Resetires, which
        // undoes the spin that HoldLane gave the wheels inside their holders.
        if (holder == FL) turn.OnComplete({this, &Bike::Resetires});
    }
}

// ---- wheels --------------------------------------------------------------------------------------------------------------------

void Bike::Resetires() {
    for (auto& holder : {FR, FL, BR, BL})
        if (holder->childCount() > 0) holder->child(0)->localEulerAngles({});
}
void Bike::DropWheels() {
    for (auto& holder : {FR, BR, FL, BL})
        if (holder->childCount() > 0) DestroyNow(holder->child(0)->object);
}

// A chain of sticks, one for each segment of the stroke, with a filler at each bend.
Ref<Transform> Bike::Scribble(int points, float fillerHeight) {
    auto wheel = CreateObject("temp", FR)->transform;
    auto place = [&](Vector3 at, float turn) {
        auto piece = Instantiate(Game()->cjkongzhiqi->Tire_Cube)->transform;
        piece->SetParent(wheel);
        piece->localPosition(at / Piece);
        piece->localEulerAngles({0, 0, turn});
        return piece;
    };
    for (int i = 0; i + 1 < points; ++i) {
        Vector3 a = transPos[i], b = transPos[i + 1], way = a - b;
        // Equal points have no direction, so they make no piece.
        if (a == b) continue;
        float turn = Repeat(std::atan2(way.y, way.x) * RadToDeg, 360);
        bool bends = i > 0 && !((a - transPos[i - 1]).normalized() == (b - a).normalized());
        if (bends) {  // a stick looks the same from both ends: the smaller angle between the two is meant
            // From 100 to 0 degrees, turn becomes 180, and the filler stands at 140 with a half
            // angle of 40 instead of at 50 with 50. From 0 to 300, ry becomes 360, which gives 330
            // and 30.
            if (turn == 0 && ry >= 90 && ry <= 270) turn = 180;
            else if (turn >= 90 && ry == 0) ry = turn <= 270 ? 180 : 360;
            auto bend = place(a, (turn + ry) / 2);
            float half = std::fabs(turn - ry) / 2 * DegToRad;
            auto filler = bend->child(1);
            bend->child(0)->object->SetActive(false);
            filler->object->SetActive(true);
            filler->localPosition({});
            // Between turns of 30 and 90 degrees half is 30, so the filler is 0.577 wide and, with
            // a fillerHeight of 0.6, 0.3 high. Half angles beyond 90 have a negative cosine, hence
            // fabs.
            filler->localScale({std::fabs(2 * std::cos(half) / 3), std::fabs(fillerHeight * std::sin(half)), 0.5566667f});
        }
        // The stick is placed at the middle of its segment; 384 units give it a length scale of
        // 0.1.
        place((a + b) / 2, turn)->child(0)->localScale({0.04f, way.length() / Stick, 0.04f});
        ry = turn;
    }
    return wheel;
}

// The other three are copies of the first, without what its pieces never show: there are hundreds.
void Bike::MountWheels(Ref<Transform> wheel, float speedClass) {
    // Hidden parts go before the copying, so no copy carries them. The inner loop walks a copied
    // list because destroying parts changes the children. Afterwards a bend's filler is its
    // child(0), no longer child(1).
    for (auto& piece : wheel->children())
        for (auto& part : List<Ref<Transform>>(piece->children()))
            if (!part->object->activeSelf()) DestroyNow(part->object);
    for (auto& holder : {BR, FL, BL}) Instantiate(wheel->object, holder);
    Resetires();
    lun1->Onsettui(true);
    lun2->Onsettui(false);
    for (auto& axle : {lun1, lun2}) axle->SetSpeed(speedClass);
}

void Bike::Burn(Ref<Transform> right, Ref<Transform> left, int kept) {
    for (auto& holder : {right, left}) {
        auto wheel = holder->child(0);
        // Pieces lie in the order of the stroke, so its end is what burns. Counting down keeps the
        // indices of the remaining pieces valid.
        for (int i = wheel->childCount() - 1; i >= kept; --i) DestroyNow(wheel->child(i)->object);
    }
}

}
