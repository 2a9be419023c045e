/*
 * Holds the triggers that balls meet on their way down: doors that multiply or take them, cups
 * that gather them between stages, and the bucket that counts them towards the win. Each trigger
 * identifies a ball through BallOf; doors and bucket make or remove balls through BallFac, so its
 * list stays right. The stage and the outcome lie with LevelCtrl, which cups inform of their count
 * and which the doors and the bucket call on for defeat or victory.
 */
#include "minigames/games/rope_and_water/lumbrisk/Containers.h"
#include "engine/draw/particles.h"
#include "minigames/games/rope_and_water/lumbrisk/LevelCtrl.h"
#include "minigames/kits/small/Carried.h"

using namespace engine;

static const auto& doorKinds = kits::CarryClass(engine::classOf<kits::EnumDoorType>, "Lumbrisk.EnumDoorType");
DESCRIBE(Lumbrisk::FunctionDoor, kits::NumberedDoor) { FIELDS(multiplyFx, reduceFx, index) }
DESCRIBE(Lumbrisk::FillTrigger, Component) {
    FIELDS(meshRenderer, numTxt)
    STATE(m_count)
}
DESCRIBE(Lumbrisk::InContainerTrigger, Component) { FIELDS(index, bornTran) }
DESCRIBE(Lumbrisk::OutContainerTrigger, Component) {}
DESCRIBE(Lumbrisk::BallsLatchCtrl, Component) { FIELDS(index) }

namespace Lumbrisk {

// ---- numbered doors ------------------------------------------------------------------------------------------------------------

constexpr float SecondBurst = 0.2f, HideDelay = 0.2f;
constexpr float OpenAlpha = 0.25f;

// Finds the parts here because Start already writes to the label, and Awake runs before it.
void FunctionDoor::Awake() {
    m_collider2D = GetComponentInChildren<Collider2D>();
    m_planeMeshRenderer = transform->Find("Multiplier/Plane")->GetComponent<MeshRenderer>();
    m_numTxt = GetComponentInChildren<TextMesh>();
}

void FunctionDoor::Start() {
    NumberedDoor::Start();
    m_numTxt->fontSize = GameMgr::Instance()->doorTxtFontSize;
    UpdateNumTxt();
}

// A kAdd door keeps the text it has. A kReduce door that has nothing left to take shows 0 and
// opens, even straight from Start.
void FunctionDoor::UpdateNumTxt() {
    if (doorType == EnumDoorType::kAdd) return;
    m_numTxt->text = Number();
    if (doorType != EnumDoorType::kReduce || m_reduceNum > 0) return;
    m_numTxt->text = "0";
    HideSelf();
}

void FunctionDoor::HideSelf() {
    m_collider2D->enabled(false);
    auto fade = [text = m_numTxt, pane = m_planeMeshRenderer->material()] {
        text->object->SetActive(false);
        auto color = pane->GetColor("_TintColor");
        color.a = OpenAlpha;
        pane->SetColor("_TintColor", color);
    };
    Tweens::DelayedCall(HideDelay, fade, true).SetTarget(Ref(this));
}

void FunctionDoor::OnTriggerEnter2D(Ref<Collider2D> other) {
    auto ball = BallOf(other);
    // The collider is asked again because several balls can enter in one physics step: if the
    // first uses up the door, the rest must pass unharmed. IsContainDoor stops a ball from being
    // multiplied twice by the same door.
    if (!ball || ball->IsContainDoor(transform) || !m_collider2D->enabled()) return;
    PopLabel();
    if (doorType == EnumDoorType::kReduce) Reduce(ball);
    if (doorType != EnumDoorType::kMultiply) return;
    // Must come before the copying, since the copies receive this ball's doorList and would
    // otherwise set off the door themselves.
    ball->AddFunctionDoor(transform);
    // One less, as the ball itself goes on: a door of 3 adds 2 copies.
    BallFac::Instance()->FunctionDoorBornBall(functionNum - 1, ball, multiplyFx);
}

// Place and colour are copied first, because the second burst plays 0.2 s later, when the ball is
// gone.
void FunctionDoor::Reduce(Ref<BallTrigger> ball) {
    const Vector3 place = ball->transform->position();
    const int color = ball->selfColorIndex;
    Burst(multiplyFx, place, color);
    Tweens::DelayedCall(
        SecondBurst, [=, self = Ref(this)] { self->Burst(self->reduceFx, place, color); }, true)
        .SetTarget(Ref(this));
    BallFac::Instance()->ReleaseBall(ball->object);
    --m_reduceNum;
    UpdateNumTxt();
    // ReleaseBall has already taken this ball off the list, so an empty list means it was the last
    // one and the level is lost.
    if (BallFac::Instance()->ballList.empty()) LevelCtrl::Instance()->Lose();
}

void FunctionDoor::Burst(Ref<Template> fx, Vector3 place, int color) {
    auto burst = Instantiate(fx, transform);
    burst->transform->position(place);
    PlayBurst(burst, color);
}

// ---- the bucket ----------------------------------------------------------------------------------------------------------------

constexpr float ResultDelay = 2;

void FillTrigger::Start() { ShowCount(); }

// With 15 of 60 the fill is 0.25. The max keeps a target of 0 from dividing by zero.
void FillTrigger::ShowCount() {
    const int target = GameMgr::Instance()->curLevelTargetNum;
    numTxt->text = Format("{}/{}", m_count, target);
    meshRenderer->material()->SetFloat("_FillAmount", m_count ? float(m_count) / float(std::max(target, 1)) : 0);
}

void FillTrigger::OnTriggerEnter2D(Ref<Collider2D> other) {
    auto ball = BallOf(other);
    if (!ball) return;
    SoundMgr::Instance()->PlayAudio(BucketSound);
    BallFac::Instance()->ReleaseBall(ball->object);
    ++m_count;
    ShowCount();
    // Decide() is asked only once the target is reached, and the win goes ahead only if it returns
    // true.
    if (m_count < GameMgr::Instance()->curLevelTargetNum || !LevelCtrl::Instance()->Decide()) return;
    LumbriskEnter::Instance()->WinIsSure();
    if (auto stars = Find("StarParticles")) {
        stars->GetComponent<ParticleSystem>()->Stop();
        stars->GetComponent<ParticleSystem>()->Play();
    }
    SoundMgr::Instance()->PlayAudio(WonSound);
    Tweens::DelayedCall(ResultDelay, {this, &FillTrigger::Win}, true).SetTarget(Ref(this));
}

void FillTrigger::Win() {
    GameMgr::Instance()->isAgain = true;
    LumbriskEnter::Instance()->Success();
}

// ---- cups ----------------------------------------------------------------------------------------------------------------------

constexpr float DepthInside = 0.2f, DepthOutside = 0.6f;

void InContainerTrigger::OnTriggerEnter2D(Ref<Collider2D> other) {
    auto ball = BallOf(other);
    // A ball counts once per cup: one that bounces out and in again is still listed.
    if (!ball || m_ballList.Contains(ball->object)) return;
    m_ballList.Add(ball->object);
    Tell();
    ball->MoveToDepth(DepthInside);
    ball->SetColliderRadius(GameMgr::Instance()->inContainerRadius);
    ball->isInContainer = true;
}

// The event reaches all cups. Remove succeeds just where the ball was listed, so the others do not
// report.
void InContainerTrigger::BombBallCallback(Value ball) {
    if (auto gone = ball.If<Ref<SceneObject>>(); gone && m_ballList.Remove(*gone)) Tell();
}

// Only the cup right below the stage in play reports, for instance index 1 while LevelIndex() is
// 0. Otherwise cups further down would overwrite inContainerNum with their own counts.
void InContainerTrigger::Tell() const {
    auto level = LevelCtrl::Instance();
    if (index == level->LevelIndex() + 1) level->inContainerNum = m_ballList.count();
}

// Undoes what the cup did: a ball at z -0.2 goes back to -0.6, gets the wider radius, and counts
// again for BallsHaveMove.
void OutContainerTrigger::OnTriggerExit2D(Ref<Collider2D> other) {
    auto ball = BallOf(other);
    if (!ball) return;
    ball->MoveToDepth(DepthOutside);
    ball->SetColliderRadius(GameMgr::Instance()->outContainerRadius);
    ball->isInContainer = false;
}

// All active latches hear the event, and the stage number it carries picks the one that opens.
void BallsLatchCtrl::BallLatchHide(Value stage) {
    if (int(stage.number()) != index) return;
    object->SetActive(false);
    LevelCtrl::Instance()->isActionCheck = true;
}

}
