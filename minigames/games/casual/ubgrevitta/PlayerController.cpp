#include "minigames/games/casual/ubgrevitta/PlayerController.h"
#include "engine/ui/input.h"
#include "engine/ui/pointer.h"

DESCRIBE(UbGrevitta::SceneTriggerType) { VALUES(Brick, Prop, Obstacles, Water, VictoryPlatform) }
DESCRIBE(UbGrevitta::BrickState) { VALUES(None, PickUp, Place) }
DESCRIBE(UbGrevitta::PropType) { VALUES(Flying, SpeedUp) }
DESCRIBE(UbGrevitta::SceneTrigger, engine::Component) {
    FIELDS(type)
    ALIAS(SceneTriggerType, type)
}
DESCRIBE(UbGrevitta::BrickController, UbGrevitta::SceneTrigger) {
    STATE(sceneRoot, m_Collider, selfQuaternion, CacheQuaternion)
    ALIAS(BrickState, state)
    METHODS(PickUp, Place, SetRotation, BrickUpdate)
}
DESCRIBE(UbGrevitta::PropElement, UbGrevitta::SceneTrigger) {
    FIELDS(propType)
    ALIAS(PropType, propType)
    VIEWS(Enable)
}
DESCRIBE(UbGrevitta::VictoryPlatformTrigger, UbGrevitta::SceneTrigger) {
    FIELDS(validPlatform)
    ALIAS(Valid, validPlatform)
}
DESCRIBE(UbGrevitta::SoundFxGroup, engine::Component) {
    STATE(childParticleSystems, m_AudioSource)
    VIEWS(Enable)
}
DESCRIBE(UbGrevitta::PropBuff, UbGrevitta::SoundFxGroup) {
    FIELDS(propType)
    STATE(Timer, IsValid, playerController)
    ALIAS(PropType, propType)
    METHODS(AddTime)
}
DESCRIBE(UbGrevitta::PropBuffController, engine::Component) {
    STATE(Props)
    METHODS(GetPropBuff, HavePropBuff)
}
DESCRIBE(UbGrevitta::SoundController, engine::Component) { METHODS(Play, PlayGetBrick, PlayPlaceBrick, PlayWin) }
DESCRIBE(UbGrevitta::PlayerFxController, engine::Component) {
    STATE(particleSystems)
    METHODS(Play, PlayGetRock, PlayPlayerWin, PlayTheWater)
}
DESCRIBE(UbGrevitta::PlayerController, engine::Component) {
    FIELDS(MoveSpeed, m_PlayerRayMask)
    STATE(mouseCache, LockMove, bricks, m_rigidbody, playerCollider, skinTransform, RockPosition, rayTransform, skinAnimator,
          soundFxGroupPao, propBuffeController, soundController, fxController, sceneEnter)
    METHODS(AddBrick, PlayerDead, BuffStart, BuffEnd, ChangePaoState)
}

namespace UbGrevitta {

constexpr float TurnSpeed = 80;  // the share of its way that a brick turns in a second
constexpr float CarriedScale = 0.6f, PickUpSeconds = 0.1f, StackStep = 0.2f;
constexpr float BridgeHeight = 0.5f, LaidAhead = 0.4f;
constexpr float LeastDrag = 0.005f;  // pixels
constexpr float GroundDepth = 10;

static float Config(int id) { return TBMGameConfig::I()->GetDataById(id)->FloatParam; }

// ---- the runner ------------------------------------------------------------------------------------------------------------------

void PlayerController::Awake() {
    MoveSpeed = Config(TBMGameConfig::RunnerSpeed);
    m_rigidbody = GetComponent<RigidBody>();
    playerCollider = GetComponent<Collider>();
    fxController = GetComponent<PlayerFxController>();
    skinTransform = transform->Find("skin");
    skinAnimator = skinTransform->GetComponent<Animator>();
    RockPosition = skinTransform->Find("RockPosition");
    soundFxGroupPao = skinTransform->Find("Pao")->GetComponent<SoundFxGroup>();
    propBuffeController = skinTransform->Find("PlayerPropController")->GetComponent<PropBuffController>();
    rayTransform = transform->Find("Ray");
    soundController = transform->Find("Sounds")->GetComponent<SoundController>();
    sceneEnter = object->GetComponentInParent<SceneEnter>();
    playerCollider->enabled(false);
    mouseCache = Input::pointerPosition();  // of a finger that is down already
}

void PlayerController::FixedUpdate() {
    if (!LockMove) Steer();
    UpdateBricks();
    LookBelow();
}

void PlayerController::Steer() {
    if (Input::ButtonDown()) {
        mouseCache = Input::pointerPosition();
        onButton_ = IsPointerOverUI();
    }
    if (!Input::ButtonHeld() || onButton_) return ChangePaoState(false);
    if (!std::exchange(sceneEnter->data.PlayerStartMove, true)) {
        playerCollider->enabled(true);
        sceneEnter->page->HideGuide();
    }
    Move(Vector2(Input::pointerPosition()) - mouseCache);
}

void PlayerController::Move(Vector2 drag) {
    if (std::abs(drag.x) < LeastDrag && std::abs(drag.y) < LeastDrag) return ChangePaoState(false);
    float factor = propBuffeController->HavePropBuff(PropType::SpeedUp) ? Config(TBMGameConfig::SpeedUpFactor) : 1;
    Vector3 way = Vector3(drag.x, 0, drag.y).normalized();
    m_rigidbody->MovePosition(m_rigidbody->position() + way * (MoveSpeed * factor * Time::fixedStep()));
    skinTransform->forward(way);
    ChangePaoState(true);
}

void PlayerController::ChangePaoState(bool on) {
    soundFxGroupPao->Enable(on);
    skinAnimator->SetBool("ispao", on);
}

// Each brick turns as the one below stood a step ago, so the stack swings behind the runner.
void PlayerController::UpdateBricks() {
    skinAnimator->SetBool("isban", !bricks.empty());
    Vector3 place = RockPosition->position();
    Quaternion rotation = skinTransform->rotation();
    for (auto& brick : bricks) {
        brick->transform->position(place);
        brick->SetRotation(rotation);
        brick->BrickUpdate();
        place.y += StackStep;
        rotation = brick->CacheQuaternion;
    }
}

void PlayerController::LookBelow() {
    bool dropped = m_rigidbody->useGravity();
    if (dropped || propBuffeController->HavePropBuff(PropType::Flying)) return;
    auto ground = Physics::Raycast(rayTransform->position(), Vector3::down, GroundDepth, m_PlayerRayMask);
    if (!ground) return;
    const std::string& tag = ground.collider->object->tag;
    if (tag == "tag3") LogInfo("胜利台");
    if (tag != "tag1") return;
    if (bricks.empty()) return PlayerDead();
    Vector3 ahead = ground.point + skinTransform->forward() * LaidAhead;
    bricks.Take(0)->Place({ahead.x, BridgeHeight, ahead.z});
    sceneEnter->page->UpdateRouckCount(bricks.count());
    soundController->PlayPlaceBrick();
}

void PlayerController::OnTriggerEnter(Ref<Collider> other) {
    auto touched = other->GetComponent<SceneTrigger>();
    if (!touched || !sceneEnter->data.PlayerStartMove) return;
    switch (touched->type) {
    case SceneTriggerType::Brick:
        if (auto brick = As<BrickController>(touched); brick && brick->state == BrickState::None) AddBrick(brick);
        break;
    case SceneTriggerType::Prop:
        if (auto prop = As<PropElement>(touched)) {
            prop->Enable(false);
            if (auto buff = propBuffeController->GetPropBuff(prop->propType)) buff->AddTime(Config(int(prop->propType)), Ref(this));
        }
        break;
    case SceneTriggerType::Obstacles: PlayerDead(); break;
    case SceneTriggerType::Water:
        LogInfo("落水");
        fxController->PlayTheWater(transform->position() + Vector3::down * 0.5f);
        sceneEnter->GameFail();
        break;
    case SceneTriggerType::VictoryPlatform:
        if (auto goal = As<VictoryPlatformTrigger>(touched); goal && std::exchange(goal->validPlatform, false)) {
            StartRoutine(Victory());
            soundController->PlayWin();
        }
    }
}

void PlayerController::AddBrick(Ref<BrickController> brick) {
    bricks.Add(brick);
    brick->PickUp();
    fxController->PlayGetRock();
    soundController->PlayGetBrick();
    sceneEnter->page->UpdateRouckCount(bricks.count());
}

void PlayerController::PlayerDead() {
    LockMove = true;
    ChangePaoState(false);
    sceneEnter->camera->SetTarget({});
    m_rigidbody->isKinematic(false);
    m_rigidbody->useGravity(true);
    m_rigidbody->velocity({});  // straight down
}

void PlayerController::EndPlay() {
    StopAllRoutines();  // a win that isn't told yet
    LockMove = true;
    ChangePaoState(false);
    sceneEnter->data.PlayerStartMove = false;
}

Routine PlayerController::Victory() {
    sceneEnter->entry->WinIsSure();
    LockMove = true;
    ChangePaoState(false);
    fxController->PlayPlayerWin();
    co_await NextFrame();
    sceneEnter->GameFinish();
}

void PlayerController::BuffStart(PropType type) {
    if (type == PropType::Flying) skinAnimator->SetBool("fly", true);
}
void PlayerController::BuffEnd(PropType type) {
    if (type == PropType::Flying) skinAnimator->SetBool("fly", false);
}

// ---- bricks ----------------------------------------------------------------------------------------------------------------------

void BrickController::Awake() {
    sceneRoot = object->GetComponentInParent<SceneEnter>()->transform;
    m_Collider = GetComponent<Collider>();
    selfQuaternion = transform->rotation();
}

void BrickController::PickUp() {
    m_Collider->isTrigger(false);
    transform->SetParent(sceneRoot);
    state = BrickState::PickUp;
    transform->localScale({});
    pickUp = Tweens::ScaleTo(transform, CarriedScale, PickUpSeconds);
}

void BrickController::Place(Vector3 position) {
    pickUp.Kill();
    transform->SetParent(sceneRoot);
    state = BrickState::Place;
    transform->localScale(Vector3::one);
    transform->position(position);
}

void BrickController::SetRotation(Quaternion rotation) {
    CacheQuaternion = transform->rotation();
    selfQuaternion = rotation;
}
void BrickController::BrickUpdate() {
    transform->rotation(Quaternion::Lerp(transform->rotation(), selfQuaternion, Clamp01(Time::fixedStep() * TurnSpeed)));
}

// ---- props -----------------------------------------------------------------------------------------------------------------------

void PropBuff::AddTime(float time, Ref<PlayerController> runner) {
    Timer = time;
    playerController = runner;
    IsValid = true;
    Enable(true);
    runner->BuffStart(propType);
}

void PropBuff::Update() {
    if (!IsValid) return;
    Timer = std::max(Timer - Time::frameTime(), 0.f);
    if (propType == PropType::Flying) playerController->sceneEnter->page->SetFlyTimer(Timer);
    if (Timer > 0) return;
    IsValid = false;
    Enable(false);
    playerController->BuffEnd(propType);
}

void PropBuffController::Awake() {
    for (auto& buff : object->GetComponentsInChildren<PropBuff>(true)) Props[buff->propType] = buff;
}
Ref<PropBuff> PropBuffController::GetPropBuff(PropType type) const {
    auto found = Props.find(type);
    return found == Props.end() ? nullptr : found->second;
}
bool PropBuffController::HavePropBuff(PropType type) const {
    auto buff = GetPropBuff(type);
    return buff && buff->IsValid;
}

// ---- effects and sounds ----------------------------------------------------------------------------------------------------------

void SoundFxGroup::Awake() {
    childParticleSystems = object->GetComponentsInChildren<ParticleSystem>(true);
    m_AudioSource = object->GetComponentInChildren<AudioSource>(true);
}
void SoundFxGroup::OnEnable() {
    for (auto& particles : childParticleSystems) particles->Play(false);
    if (m_AudioSource) m_AudioSource->Play();
}
void SoundFxGroup::OnDisable() {
    for (auto& particles : childParticleSystems) particles->Stop(false);
    if (m_AudioSource) m_AudioSource->Stop();
}

void SoundController::Awake() {
    for (auto& child : transform->children())
        if (auto source = child->GetComponent<AudioSource>()) {
            auto& element = sounds[child->name()];
            element.sound = source;
            element.canUse.Add(source);
        }
}

void SoundController::Play(const std::string& name) {
    auto found = sounds.find(name);
    if (found == sounds.end()) return;
    auto& [sound, canUse, uses] = found->second;
    uses.Add(canUse.empty() ? Instantiate(sound, sound->transform->parent()) : canUse.Take(0));
    uses.Last()->Play();
}

void SoundController::FixedUpdate() {
    for (auto& [name, element] : sounds)
        for (int i = element.uses.count() - 1; i >= 0; --i) {
            auto source = element.uses[i];
            if (source->clip() && source->time() < source->clip()->length()) continue;
            element.uses.RemoveAt(i);
            element.canUse.Add(source);
        }
}

void PlayerFxController::Awake() {
    for (auto& child : transform->Find("FX")->children())
        if (auto particles = child->GetComponent<ParticleSystem>()) particleSystems.emplace(child->name(), particles);
}
void PlayerFxController::Play(const std::string& name) {
    if (auto found = particleSystems.find(name); found != particleSystems.end()) {
        found->second->Stop();  // or the last one goes on
        found->second->Play();
    }
}
void PlayerFxController::PlayTheWater(Vector3 position) {
    if (auto found = particleSystems.find("TheWater"); found != particleSystems.end()) {
        found->second->transform->SetParent(object->GetComponentInParent<SceneEnter>()->transform);
        found->second->transform->position(position);
    }
    Play("TheWater");
}

}
