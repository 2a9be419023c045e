#include "minigames/games/grow_fight_demolish/castrevo/HookController.h"
#include "minigames/games/grow_fight_demolish/castrevo/BuilderBroken.h"
#include "engine/data/text.h"
#include "engine/device/haptics.h"
#include "engine/ui/input.h"
#include <ranges>

DESCRIBE(Castrevo::HookController, engine::Component) {
    FIELDS(hook, hook2, inGroundEffect, horizontalRotateSpeed, verticalRotateSpeed, moveSpeed)
    STATE(mainRope, mainRopeCursor, ropeLength, overLength, isDown, buildDebris, OnBuild)
    METHODS(ChangeRopeLength, GetTheStretchOfTheRope, HookMoveOver)
}
DESCRIBE(Castrevo::CarController, engine::Component) {
    FIELDS(car, carReel, carriageWheel, carriageWheelRotaSpeed, smoke)
    STATE(isDown, carIsOpen)
    METHODS(StartTheCar, StopTheCar)
}

namespace Castrevo {

constexpr float SlowStart = 0.5f, SlowShare = 0.2f;                     // of each press in flight
constexpr float CountDownSpeed = 2, PayOutSpeed = 1.3f, WindSpeed = 2;  // units a second
constexpr float LowRope = 5, ReelSpeed = 200;
constexpr float TearingStretch = 1.15f, GreatestStretch = 1.18f, LongestPull = 15, PulseTime = 0.2f;
constexpr int MostTorn = 200;
constexpr float PullingZ = -4, RestingZ = -3.79f;  // of the car

// ---- the hook ------------------------------------------------------------------------------------------------------------------------

void HookController::ChangeRopeLength(float length) {
    mainRopeCursor->ChangeLength(std::max(mainRope->restLength() + length, 1.f));
    Root()->levelBehaviour->carController->carReel->Rotate({Sign(length) * Time::frameTime() * -ReelSpeed, 0, 0});
}

void HookController::Update() {
    if (buildDebris && buildDebris->position().y < -2) {
        buildDebris->position({buildDebris->position().x, 1, buildDebris->position().z});
        if (auto body = buildDebris->GetComponent<RigidBody>()) body->velocity({});
    }
    vibrateInterTime += Time::frameTime();
    flies_ = 0;
    if (InState(GameState::Over)) return;
    Vector2 pointer = Input::pointerPosition();
    if (PressedBesideUI()) OnPlayerMouseDown(pointer);
    if (isDown) OnPlayerMouseDowning(pointer);
    if (Input::ButtonUp()) OnPlayerMouseUp(pointer);
    if (InState(GameState::MoveCar) && isDown) Pull();
}

void HookController::LateUpdate() {
    if (InState(GameState::MoveHooking)) ShowRopeLeft();
}

void HookController::OnPlayerMouseDown(Vector2 pos) {
    isDown = true;
    downTime = float(Time::gameTime());
    lastMousePos = pos;
    UIManager::Instance()->HintMouseSlide->SetActive(false);
}

void HookController::OnPlayerMouseDowning(Vector2 pos) {
    Vector2 moved = pos - std::exchange(lastMousePos, pos);  // also while the camera comes, or the hook would start with a jerk
    if (!InState(GameState::MoveHooking)) return;
    if (auto sound = Root()->RopeMoveAudio; !sound->isPlaying()) sound->Play();
    UIManager::Instance()->HintMouseSlide->SetActive(false);
    Steer(moved * Time::frameTime());
    float speed = moveSpeed * (Time::gameTime() - downTime < SlowStart ? SlowShare : 1);
    if (PayOut()) flies_ = speed;
}
void HookController::FixedUpdate() {
    if (flies_ > 0 && InState(GameState::MoveHooking)) transform->Translate(Vector3::forward * (flies_ * Time::frameTime()));
}

void HookController::Steer(Vector2 moved) {
    transform->Rotate({0, moved.x * horizontalRotateSpeed, 0}, true);
    Vector3 angles = transform->localEulerAngles();
    angles.x = Clamp(DeltaAngle(0, angles.x) - moved.y * verticalRotateSpeed, -89.f, 89.f);
    transform->localEulerAngles(angles);
}

bool HookController::PayOut() {
    if (overLength <= 0) return true;
    overLength = Clamp(overLength - CountDownSpeed * Time::frameTime(), 0.f, ropeLength);
    ChangeRopeLength(PayOutSpeed * Time::frameTime());
    if (overLength > 0) return true;
    ChangeRopeLength(2);
    GetComponent<RigidBody>()->constraints(Freeze::None);
    return false;
}

void HookController::ShowRopeLeft() {
    auto screen = UIManager::Instance();
    auto text = screen->overLengthText;
    text->text(Fill("{0:0.0}m", overLength));
    text->color(overLength <= LowRope ? Color::red : Color::white);
    Vector3 beside = transform->position() + (transform->right() + transform->up()) * 0.3f;
    text->transform->localPosition(GlommetToolKit::WorldToGUIPosition(
        beside, Root()->gameCamera, screen->GetComponent<Canvas>()->worldCamera(), As<RectTransform>(text->transform->parent())));
}

void HookController::OnCollisionEnter(const Collision& c) {
    if (!InState(GameState::MoveHooking)) return;
    GetComponent<RigidBody>()->constraints(Freeze::All);
    auto box = GetComponent<BoxCollider>();
    box->isTrigger(true);
    box->size(Vector3::one * 0.5f);
    HookMoveOver();
    ChangeRopeLength(1);
    inGroundEffect->transform->SetParent(transform->parent());
    inGroundEffect->SetActive(true);
    inGroundEffect->transform->position(c.contacts[0].point);
    Haptics::PlayPreset(HapticPreset::Success);
    Root()->HookDownAudio->Play();
}

void HookController::HookMoveOver() {
    if (InState(GameState::MoveHooking)) GameManager::Instance()->ChangeGameState(GameState::MoveCar);
}

void HookController::OnTriggerStay(Ref<Collider> other) {
    if (!InState(GameState::MoveCar) || !other->GetComponent<Debris>()) return;
    GetComponent<RigidBody>()->isKinematic(true);
    OnBuild = other->object->layer == DebrisLayer;
    transform->SetParent(buildDebris = other->transform);
    for (auto& collider : GetComponentsInChildren<Collider>()) collider->enabled(false);
}

void HookController::Pull() {
    auto game = GameManager::Instance();
    if (GetTheStretchOfTheRope() < GreatestStretch) ChangeRopeLength(-WindSpeed * Time::frameTime());
    game->dragTime += Time::frameTime();
    if (game->dragTime >= LongestPull && !game->hadStartGoSuccess) return game->GameOver(false);
    if (vibrateInterTime > PulseTime) {
        vibrateInterTime = 0;
        Haptics::PlayPreset(HapticPreset::SoftImpact);
    }
    if (GetTheStretchOfTheRope() <= TearingStretch || !OnBuild) return;
    if (game->dragTime > game->startBreakTime / 2 && std::exchange(creatOneBreakEffect, false))
        game->CreatBreakEffect([&](Ref<SceneObject> effect) {
            effect->transform->position(transform->position());
            effect->transform->localScale(Vector3::one * 0.3f);
            PaintBreakEffect(effect, buildDebris);
        });
    if (game->dragTime > game->startBreakTime) TearAround();
}

void HookController::TearAround() {
    Vector3 here = transform->position();
    for (auto& collider : Physics::OverlapSphere(here, 1) | std::views::take(MostTorn)) {
        auto piece = collider->GetComponent<Debris>();
        if (!piece || piece->hadRegisterBreak || !collider->attachedBody() || piece->GetComponent<BuilderBroken>()) continue;
        piece->Break(Vector3::down * Clamp01(1 - Vector3::Distance(piece->transform->position(), here)), Debris::ByHook);
    }
}

// ---- the car -------------------------------------------------------------------------------------------------------------------------

void CarController::Start() {
    _animator = GetComponentInChildren<Animator>();
    GameManager::Instance()->onGameOver.Add([self = Ref(this)](bool) { self->StopTheCar(); });
}

void CarController::Update() {
    const bool pressed = PressedBesideUI(), released = Input::ButtonUp();
    isDown = (isDown || pressed) && !released;
    if (!InState(GameState::MoveCar)) return;
    const auto game = GameManager::Instance();
    UIManager::Instance()->HintMouseDownToDrag->SetActive(!isDown && !game->hadStartGoSuccess);
    if (pressed || (isDown && !carIsOpen)) StartTheCar();
    if (released) StopTheCar();
    if (!isDown) return;
    if (game->isTutorial()) {
        auto camera = Root()->gameCamera->transform, pose = Root()->dragCamera;
        float share = 0.1f * Time::frameTime();
        camera->SetPlace(Vector3::Lerp(camera->position(), pose->position(), share),
                         Quaternion::Lerp(camera->rotation(), pose->rotation(), share));
    }
    carReel->Rotate({ReelSpeed * Time::frameTime(), 0, 0});
    TurnWheels();
}

void CarController::TurnWheels() {
    for (auto& wheel : carriageWheel) wheel->Rotate({carriageWheelRotaSpeed * Time::frameTime(), 0, 0});
}

void CarController::ChangeGear(float cameraBack) {
    auto camera = Root()->gameCamera->transform;
    Tweens::KillTarget(transform);
    Tweens::KillTarget(camera);
    if (!GameManager::Instance()->isTutorial())
        Tweens::MoveTo(camera, Root()->dragCamera->position() - camera->forward() * cameraBack, 0.3f);
}

void CarController::StartTheCar() {
    carIsOpen = true;
    ChangeGear(0.5f);
    Tweens::MoveZ(transform, PullingZ, 1).SetEase(Ease::OutBack).OnComplete([animator = _animator] { animator->SetBool("Move", true); });
    for (auto& s : smoke) s->Play();
    Root()->CarMoveAudio->Play();
}

void CarController::StopTheCar() {
    carIsOpen = false;
    for (auto& s : smoke) s->Stop();
    Root()->CarMoveAudio->Stop();
    _animator->SetBool("Move", false);
    ChangeGear(0);
    Tweens::MoveZ(transform, RestingZ, 0.2f).OnUpdate({this, &CarController::TurnWheels});
}

}
