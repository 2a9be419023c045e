#include "minigames/games/races_and_runners/corventa/TrackPieces.h"
#include "engine/animation/animator.h"
#include "engine/draw/particles.h"

using namespace engine;

DESCRIBE(Corventa::RunnerTrigger, Component) {}
DESCRIBE(Corventa::EndTrigger, Corventa::RunnerTrigger) {}
DESCRIBE(Corventa::DeathTrigger, Corventa::RunnerTrigger) {}
DESCRIBE(Corventa::TurnAroundTrigger, Corventa::RunnerTrigger) {
    FIELDS(turnTYpe)
    STATE(audioSource)
}
DESCRIBE(Corventa::SlopeTrigger, Corventa::RunnerTrigger) {}
DESCRIBE(Corventa::WaterSnowTrigger, Corventa::RunnerTrigger) {}
DESCRIBE(Corventa::EndWaterSnowTrigger, Corventa::RunnerTrigger) {}
DESCRIBE(Corventa::BaseObstacle, Corventa::RunnerTrigger) { STATE(collider) }
DESCRIBE(Corventa::CommonObstacle, Corventa::BaseObstacle) {}
DESCRIBE(Corventa::Box, Corventa::RunnerTrigger) {}
DESCRIBE(Corventa::NosBottle, Corventa::BaseObstacle) {}
DESCRIBE(Corventa::GateColor, Corventa::BaseObstacle) {
    FIELDS(colorMaterial)
    STATE(audioSource)
}
DESCRIBE(Corventa::RotatingTottem, Component) {
    FIELDS(isLeftRight, moveDistance, time)
    STATE(beginPos)
}
DESCRIBE(Corventa::PushBox, Component) {
    STATE(_rigidbody, canMove, beginPos, beginRotation)
    METHODS(OnGameEnd)
}
DESCRIBE(Corventa::GateParticleTrigger, Corventa::RunnerTrigger) {}
DESCRIBE(Corventa::Road, Component) {}
DESCRIBE(Corventa::StandsPeopleComponent, Component) { STATE(pos) }
DESCRIBE(Corventa::Tips, Component) {}

namespace Corventa {

void RunnerTrigger::OnTriggerEnter(Ref<Collider> other) {
    if (auto runner = RunnerOf(other)) OnRunner(runner);
}

static void PlayEffects(const Ref<Transform>& root) {
    for (auto& effect : root->GetComponentsInChildren<ParticleSystem>()) effect->Play();
}

// ---- the race ------------------------------------------------------------------------------------------------------------------

static bool RaceOver() { return GameManager::Instance->State() == GameState::End; }  // both may arrive in one step

void EndTrigger::OnRunner(Ref<Player> runner) {
    if (RaceOver()) return;
    if (runner->IsReal()) CorventaEnter::Instance()->Success();
    else CorventaEnter::Instance()->Fail();
}
void DeathTrigger::OnRunner(Ref<Player> runner) {
    if (runner->IsReal() && !RaceOver()) CorventaEnter::Instance()->Fail();
}

void TurnAroundTrigger::OnRunner(Ref<Player> runner) {
    runner->OnTurnAround(turnTYpe);
    if (runner->IsReal() && audioSource) audioSource->Play();
}

void WaterSnowTrigger::OnRunner(Ref<Player> runner) {
    if (object->tag == TagsDefine::TagWater) {
        if (runner->IsReal()) runner->OnWaterEffect();
    } else if (object->tag == TagsDefine::TagSnow) {
        runner->IsUpSnow(runner->CheckCanSnow());
        if (runner->IsReal()) runner->OnSnowEffect();
    }
}
void EndWaterSnowTrigger::OnRunner(Ref<Player> runner) {
    if (object->tag == TagsDefine::TagWater) runner->DelWater();
    else if (object->tag == TagsDefine::TagSnow) {
        runner->IsUpSnow(false);
        runner->DelSnow();
    }
}

// ---- obstacles and gifts -------------------------------------------------------------------------------------------------------

void CommonObstacle::OnRunner(Ref<Player> runner) {
    if (RaceOver() || runner->IsInInvincible()) return;
    object->SetActive(false);
    runner->OnTriggerObstacle();
}

void Box::OnRunner(Ref<Player> runner) {
    if (RaceOver() || runner->IsInInvincible()) return;
    runner->OnTriggerObstacle();
    if (!transform) return;  // the host has closed the level
    auto animator = GetComponent<Animator>();
    animator->enabled(true);
    animator->Play("Explode");
    GetComponent<Collider>()->enabled(false);
    PlayEffects(transform);
}

void NosBottle::OnRunner(Ref<Player> runner) {
    object->SetActive(false);
    runner->OnTriggerNox();
}

void GateColor::Awake() {
    BaseObstacle::Awake();
    audioSource = GetComponent<AudioSource>();
}
void GateColor::OnRunner(Ref<Player> runner) {
    runner->OnTriggerGate(colorMaterial);
    if (runner->IsReal() && audioSource) audioSource->Play();
}

void RotatingTottem::Awake() {
    beginPos = transform->position();
    auto move =
        isLeftRight ? Tweens::MoveZ(transform, beginPos.z + moveDistance, time) : Tweens::MoveX(transform, beginPos.x + moveDistance, time);
    auto turn = Tweens::RotateTo(transform, transform->eulerAngles() + Vector3(0, 360, 0), time, TurnMode::FullTurns);
    for (auto& tween : {move, turn}) tween.SetEase(Ease::Linear).SetLoops(-1, LoopKind::Yoyo);
}

void PushBox::Awake() {
    _rigidbody = GetComponent<RigidBody>();
    beginPos = transform->position();
    beginRotation = transform->rotation();
    EventManager::Instance().AddListener(EventDefine::Defeat, Callback<void()>(this, &PushBox::OnGameEnd));
    EventManager::Instance().AddListener(EventDefine::Win, Callback<void()>(this, &PushBox::OnGameEnd));
}
void PushBox::OnDestroy() {
    EventManager::Instance().RemoveListener(EventDefine::Defeat, Callback<void()>(this, &PushBox::OnGameEnd));
    EventManager::Instance().RemoveListener(EventDefine::Win, Callback<void()>(this, &PushBox::OnGameEnd));
}
bool PushBox::IsNear(const Ref<SceneObject>& runner) const {
    return runner && Vector3::Distance(transform->position(), runner->transform->position()) <= 5;
}
void PushBox::LateUpdate() {
    if (canMove) return;
    transform->SetPlace(beginPos, beginRotation);
    auto game = GameManager::Instance;
    canMove = game->Runner() && (IsNear(game->Runner()) || IsNear(game->AiRunner()));
}
void PushBox::OnGameEnd() { _rigidbody->velocity({}); }

// ---- scenery -------------------------------------------------------------------------------------------------------------------

void GateParticleTrigger::OnRunner(Ref<Player>) { PlayEffects(transform->parent()); }

void Road::Awake() {
    for (auto& surface : GetComponentsInChildren<MeshRenderer>())
        if (auto material = surface->sharedMaterial(); material && material->name().find("Roads") != std::string::npos)
            surface->transform->position(surface->transform->position() * 1.0000002f);
}

void Tips::Awake() { object->SetActive(CorventaEnter::Instance()->Level < 4); }

}
