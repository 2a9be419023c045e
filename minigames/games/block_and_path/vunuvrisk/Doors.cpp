/*
 * Changes the stream of balls on its way through the maze. Numbered doors take balls, add copies
 * or let one of several pass, all through BallFac, which keeps the live list and announces changes
 * in number. A door marks a ball that may go on, so that meeting the same door again does nothing.
 * After taking balls, a door ends the level if none is alive. Gates work apart from this: they
 * count the balls waiting in their trigger and drop a chain once.
 */
#include "minigames/games/block_and_path/vunuvrisk/Doors.h"
#include "engine/math/random.h"
#include "minigames/kits/small/Carried.h"

using namespace engine;

static const auto& doorKinds = kits::CarryClass(engine::classOf<kits::EnumDoorType>, "VuNuvrisk.EnumDoorType");
DESCRIBE(VuNuvrisk::FunctionDoor, kits::NumberedDoor) {
    FIELDS(numTxt, meshRenderer)
    METHODS(UpdateNumTxt, UpdateMat, HideSelf)
}
DESCRIBE(VuNuvrisk::UnlockDoor, Component) {
    FIELDS(unlockNum, numTxt, chainTrigger, fxTime, delayTime)
    STATE(m_ballList)
    METHODS(UpdateNumtxt)
}
DESCRIBE(VuNuvrisk::FunctionFx, Component) {
    FIELDS(functionTxt, movePosY, moveTime, beginFadeTime, fadeTime)
    METHODS(SetAction)
}

namespace VuNuvrisk {

// ---- numbered doors ------------------------------------------------------------------------------------------------------------

void FunctionDoor::Start() {
    NumberedDoor::Start();
    m_collider = GetComponent<Collider>();
    numTxt->fontSize = GameMgr::Instance()->doorTxtFontSize;
    UpdateNumTxt();
    UpdateMat();
}

void FunctionDoor::UpdateNumTxt() {
    if (doorType != EnumDoorType::kAdd) numTxt->text = Number();
}

void FunctionDoor::UpdateMat() {
    if (doorType == EnumDoorType::kReduce || doorType == EnumDoorType::kDivision) meshRenderer->sharedMaterial(GameMgr::Instance()->redMat);
    if (doorType != EnumDoorType::kMultiply) return;
    // With functionNum 3 this looks for Multi_X3; when no material bears the name, the door keeps
    // the one it has.
    for (auto& material : GameMgr::Instance()->multiplyMatList)
        if (material->name() == Format("Multi_X{}", functionNum)) meshRenderer->sharedMaterial(material);
}

// Switches off the parts and not the object, so that the last label, a child of the door, can
// still rise and fade.
void FunctionDoor::HideSelf() {
    m_collider->enabled(false);
    numTxt->object->SetActive(false);
    meshRenderer->enabled(false);
}

void FunctionDoor::OnTriggerEnter(Ref<Collider> other) {
    auto ball = BallOf(other);
    // Passes over balls already marked by this door, and any contact that still comes in after
    // HideSelf.
    if (!ball || ball->IsContainDoor(transform) || !m_collider->enabled()) return;
    if (doorType == EnumDoorType::kReduce) Reduce(ball);
    if (doorType == EnumDoorType::kMultiply) Multiply(ball);
    if (doorType == EnumDoorType::kDivision) Divide(ball);
    PopLabel();
    SoundMgr::Instance()->PlayAudio(DoorSound);
}

// Each ball costs one from m_reduceNum: at 3, the third ball brings it to 0 and the door vanishes.
void FunctionDoor::Reduce(Ref<BallTrigger> ball) {
    BallFac::Instance()->ReleaseBall(ball);
    --m_reduceNum;
    PlayFunctionFx("-1");
    if (m_reduceNum < 1) HideSelf();
    else UpdateNumTxt();
    FailWithoutBalls();
}

void FunctionDoor::Multiply(Ref<BallTrigger> ball) {
    // The mark must come before the copies, since they take over this ball's doorList; without it
    // each copy would be multiplied here again. With functionNum 3, two copies join the ball that
    // came.
    ball->AddFunctionDoor(transform);
    BallFac::Instance()->FunctionDoorBornBall(ball->sphereCollider->ClosestPointOnBounds(transform->position()), functionNum - 1, ball);
}

void FunctionDoor::Divide(Ref<BallTrigger> ball) {
    --m_reduceNum;
    PlayFunctionFx(Number());
    // From m_reduceNum 4, three balls are released at 3, 2 and 1; the fourth reaches 0, sets the
    // number back to functionNum and goes on, marked.
    if (m_reduceNum < 1) {
        m_reduceNum = functionNum;
        ball->AddFunctionDoor(transform);
    } else BallFac::Instance()->ReleaseBall(ball);
    FailWithoutBalls();
}

void FunctionDoor::FailWithoutBalls() {
    // Covers only the case of no ball alive. If the rest lie in the bucket, the bucket finds the
    // loss itself through UPDATE_BALL_NUM.
    if (!BallFac::Instance()->ballList.empty()) return;
    // The 0 makes the bucket play its smoke; that handler doesn't end the level, so EndSoon is
    // called here.
    MainCtxEvtManager::PubEvt(MainEventDefine::GAME_RESUT_EVENT, 0);
    VuNuvriskEnter::Instance()->EndSoon(false, Ref(this));
}

void FunctionDoor::PlayFunctionFx(const std::string& text) {
    auto label = Instantiate(GameMgr::Instance()->funtionFx, transform);
    // A random shift to the side keeps the labels of balls in quick succession from covering each
    // other.
    label->transform->localPosition({Random::Range(-0.5f, 0.5f), 0, -0.75f});
    label->transform->localEulerAngles(Vector3::zero);
    // Comes after the placing, because SetAction reckons the rise from the label's present height.
    label->GetComponent<FunctionFx>()->SetAction(text);
}

void FunctionFx::SetAction(const std::string& str) {
    functionTxt->text = str;
    Tweens::LocalMoveY(transform, transform->localPosition().y + movePosY, moveTime);
    auto fade = [label = functionTxt](float alpha) { label->color.a = label->outline.a = alpha; };
    // With the default values the fade begins at 1 second and takes 0.5, so it ends with the 1.5
    // second rise. The label then destroys itself.
    Tweens::Value([] { return 1.f; }, fade, 0.f, fadeTime, functionTxt).SetDelay(beginFadeTime).SetUnscaled().OnComplete([gone = object] {
        Destroy(gone);
    });
}

// ---- gates ---------------------------------------------------------------------------------------------------------------------

void UnlockDoor::OnTriggerEnter(Ref<Collider> other) {
    auto ball = BallOf(other);
    if (!ball) return;
    if (!m_ballList.Contains(ball)) m_ballList.Add(ball);
    UpdateNumtxt();
}

void UnlockDoor::OnTriggerExit(Ref<Collider> other) {
    auto ball = BallOf(other);
    if (!ball) return;
    m_ballList.Remove(ball);
    UpdateNumtxt();
}

// Shows waiting and needed, such as 3/100, in white for none, red for too few and green for
// enough.
void UnlockDoor::UpdateNumtxt() {
    numTxt->text = Format("{}/{}", m_ballList.count(), unlockNum);
    const bool enough = m_ballList.count() >= unlockNum;
    Blink(m_ballList.empty() ? Color::white : enough ? Color::green : Color::red);
    // The exchange stands last so that the lock is set only when enough balls wait. It is never
    // undone: balls that leave during the delay don't stop the fall. An empty gate never opens,
    // even with unlockNum 0.
    if (m_ballList.empty() || !enough || std::exchange(m_isLock, true)) return;
    auto fall = [chain = chainTrigger] { chain->SetActive(false); };
    Tweens::DelayedCall(delayTime, fall, true).SetTarget(chainTrigger);
}

void UnlockDoor::Blink(Color color) {
    // The same colour leaves the timer running; otherwise steady arrivals would keep setting it
    // back and the label wouldn't blink.
    if (color == blink_) return;
    numTxt->color = blink_ = color;
    m_curTime = 0;
}

void UnlockDoor::Update() {
    // The time is added inside the condition, and only while the label blinks. Each time it
    // exceeds fxTime, the label changes between white and blink_.
    if (blink_ == Color::white || (m_curTime += Time::frameTime()) <= fxTime) return;
    numTxt->color = numTxt->color == blink_ ? Color::white : blink_;
    m_curTime = 0;
}

}
