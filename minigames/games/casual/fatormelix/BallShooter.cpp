#include "minigames/games/casual/fatormelix/BallShooter.h"
#include "engine/draw/camera.h"
#include "engine/ui/input.h"
#include "minigames/games/casual/fatormelix/Dialogs.h"
#include "minigames/games/casual/fatormelix/Feedback.h"
#include "minigames/games/casual/fatormelix/MainController.h"

DESCRIBE(tqFaTormelixEnter::Slot) { FIELDS(transform, sphere) }
DESCRIBE(tqFaTormelixEnter::BallShooter, engine::Component) {
    STATIC_ALIAS(instance, Instance)
    FIELDS(uiEvent, slots)
    STATE(flyingBall, isCannonPointerDown, isReplacing, isExchanging, applyUpdate, currentDirection)
    METHODS(SetUp, SpawnBalls, UpdateBalls, ReplaceBall, ExchangeBalls, Shoot, CreateMultiColors, CreateBomb, CreateColor,
            OnCannonPointerDown, OnCannonPointerUp)
}
DESCRIBE(tqFaTormelixEnter::Item, engine::Component) { STATE(flyingSphere) }
DESCRIBE(tqFaTormelixEnter::ItemBomb, tqFaTormelixEnter::Item) {}
DESCRIBE(tqFaTormelixEnter::ItemMultiColor, tqFaTormelixEnter::Item) {}
DESCRIBE(tqFaTormelixEnter::ItemColor, tqFaTormelixEnter::Item) {}
DESCRIBE(tqFaTormelixEnter::ItemRainBomb, tqFaTormelixEnter::Item) {}
DESCRIBE(tqFaTormelixEnter::ItemBackward, tqFaTormelixEnter::Item) {}
DESCRIBE(tqFaTormelixEnter::ItemPause, tqFaTormelixEnter::Item) {}
DESCRIBE(tqFaTormelixEnter::ItemCoin, tqFaTormelixEnter::Item) {}
DESCRIBE(tqFaTormelixEnter::BoosterNumber, engine::Component) { FIELDS(boosterID) }
DESCRIBE(tqFaTormelixEnter::FooterBooster, engine::Component) {
    FIELDS(boosterID, boosterNumber)
    METHODS(OnClick)
}

namespace tqFaTormelixEnter {

using tqFaTormelixEnterGremvalo::Utils;
using BallType = Sphere::Type;

constexpr float ChangeSeconds = 0.2f;
constexpr float ItemSeconds = 10, TakenSeconds = 0.1f, ItemRadius = 0.4f;

// ---- the cannon ------------------------------------------------------------------------------------------------------------------

void BallShooter::Start() {
    uiEvent->Add(PointerHook::Down, [self = Ref(this)](auto) { self->OnCannonPointerDown(); });
    uiEvent->Add(PointerHook::Up, [self = Ref(this)](auto) { self->OnCannonPointerUp(); });
    SpawnBalls(SphereController::AnyColor, slots.count());
}

void BallShooter::SetUp(Ref<Attacks> attacks) {
    if (attacks->cannonPosition) transform->parent()->position(attacks->cannonPosition->position());
}

void BallShooter::SpawnBalls(BallType type, int number) {
    for (auto& slot : slots) {
        if (number-- <= 0) return;
        if (slot.sphere && type != SphereController::AnyColor && slot.sphere->type != type) DestroyNow(slot.sphere->object);
        if (slot.sphere) continue;
        slot.sphere = SphereController::Spawn(type);
        slot.sphere->status = Sphere::Status::Preparing;
        slot.sphere->object->tag = "Sphere";
        slot.sphere->transform->SetParent(transform->parent());
        slot.sphere->transform->position(slot.transform->position());
    }
}

// Drops the balls whose colour is gone.
void BallShooter::UpdateBalls() {
    if (Moving()) {
        if (!applyUpdate) applyUpdate = {this, &BallShooter::UpdateBalls};
        return;
    }
    for (auto& slot : slots)
        if (slot.sphere && !Utils::IsSpecialBall(slot.sphere->type) &&
            std::ranges::find(SphereController::currentTypes, slot.sphere->type, &SphereType::type) == SphereController::currentTypes.end())
            DestroyNow(slot.sphere->object);
    SpawnBalls(SphereController::AnyColor, slots.count());
}

// In the next frame in which no ball changes its place. It may stand in for an update that waited.
void BallShooter::Refill(BallType type, int number) {
    applyUpdate = [self = Ref(this), type, number] {
        self->SpawnBalls(type, number);
        self->UpdateBalls();
    };
}

void BallShooter::Update() {
    if (applyUpdate && !Moving()) std::exchange(applyUpdate, {})();
    if (Input::ButtonHeld() && !isCannonPointerDown && !UIHasPress() && !IsPointerOverUI() &&
        !DialogController::Instance->IsDialogShowing() && MainController::Instance->status == MainController::Status::Playing &&
        GameState::IsNormal() && Camera::main()) {
        Vector3 touched = Camera::main()->ScreenToWorldPoint(Input::pointerPosition());
        touched.z = 0;
        Shoot(touched);
    }
}

void BallShooter::Shoot(Vector3 touchPoint) {
    auto& ready = slots[0].sphere;
    auto base = transform->parent();
    const Vector3 way = Vector2(touchPoint) - Vector2(base->position());
    if (!ready || Moving() || way == Vector3::zero) return;
    currentDirection = way.normalized();
    base->up(currentDirection);
    flyingBall = std::exchange(ready, nullptr);
    flyingBall->flyingDirection = currentDirection;
    if (flyingBall->trail) flyingBall->trail->SetActive(true);
    if (flyingBall->type == BallType::Bomb && flyingBall->transform->childCount()) {
        auto effect = flyingBall->transform->child(0)->object;
        effect->SetActive(false);
        effect->SetActive(true);
    }
    flyingBall->Fly();
    ReplaceBall();
    MainController::Instance->OnCannonShoot();
    PlaySound(SoundType::Shoot);
}

void BallShooter::MoveTo(int slot, Ref<Sphere> ball) {
    Tweens::LocalMoveTo(ball->transform, transform->parent()->InverseTransformPoint(slots[slot].transform->position()), ChangeSeconds);
}

void BallShooter::ReplaceBall() {
    if (!slots[1].sphere) return;
    isReplacing = true;
    MoveTo(0, slots[1].sphere);
    Timer::Schedule(Ref(this), ChangeSeconds, [self = Ref(this)] {
        self->slots[0].sphere = std::exchange(self->slots[1].sphere, nullptr);
        self->isReplacing = false;
        self->SpawnBalls(SphereController::AnyColor, self->slots.count());
    });
}

void BallShooter::ExchangeBalls() {
    if (Moving() || !slots[0].sphere || !slots[1].sphere) return;
    isExchanging = true;
    MoveTo(1, slots[0].sphere);
    MoveTo(0, slots[1].sphere);
    Timer::Schedule(Ref(this), ChangeSeconds, [self = Ref(this)] {
        std::swap(self->slots[0].sphere, self->slots[1].sphere);
        self->isExchanging = false;
    });
}

void BallShooter::OnCannonPointerDown() {
    isCannonPointerDown = true;
    if (!activeAndEnabled()) return;  // the level is lost
    ExchangeBalls();
    GuideController::Instance->Done(GuideType::SwitchBalls);
}

// ---- items -----------------------------------------------------------------------------------------------------------------------

void Item::Start() { Destroy(object, ItemSeconds); }

void Item::Update() {
    auto ball = BallShooter::Instance->flyingBall;
    if (flyingSphere || !ball || ball->status != Sphere::Status::Flying ||
        Vector2::Distance(ball->transform->position(), transform->position()) > ItemRadius + Sphere::RADIUS)
        return;
    flyingSphere = ball;
    DoTask();
    Destroy(object, TakenSeconds);
}

void Item::DoTask() {
    const bool plain = Utils::IsNormalBall(flyingSphere->type);
    if (plain) flyingSphere->MyDestroy();
    if (plain && change_) (*BallShooter::Instance.*change_)();
    else MainController::Instance->GiveBonusBooster(transform->position(), booster_);
}
void ItemPause::DoTask() {
    flyingSphere->MyDestroy();
    MainController::Instance->PauseByItem();
}
void ItemCoin::DoTask() {  // any ball flies on
    GetComponent<SpawnAndMove>()->Fly(transform->position(), MonoUtils::Instance->coinMoveTarget->position());
}

// ---- boosters --------------------------------------------------------------------------------------------------------------------

void BoosterNumber::Start() {
    Utils::onBoosterNumberChanged.Add({this, &BoosterNumber::OnNumberChanged});
    OnNumberChanged(boosterID);
}
void BoosterNumber::OnDestroy() { Utils::onBoosterNumberChanged.Remove({this, &BoosterNumber::OnNumberChanged}); }
void BoosterNumber::OnNumberChanged(int booster) {
    if (booster == boosterID) GetComponent<Text>()->text(std::to_string(Utils::GetBoosterNumber(boosterID)));
}

void FooterBooster::OnClick() {
    auto controller = MainController::Instance;
    auto cannon = BallShooter::Instance;
    if (controller->status != MainController::Status::Playing || !cannon->activeAndEnabled() || Utils::GetBoosterNumber(boosterID) < 1)
        return;
    if (boosterID == 0 || boosterID == 4) {
        if (!GameState::IsNormal() || (boosterID == 0 && controller->RainTargets().count() < 2)) return;
        Utils::ChangeBoosterNumber(boosterID, -1);
        return boosterID == 0 ? controller->RainBombs() : controller->Backward();
    }
    static constexpr std::pair<BallType, Item::Change> Changes[] = {{BallType::Bomb, &BallShooter::CreateBomb},
                                                                    {BallType::MultiColor, &BallShooter::CreateMultiColors},
                                                                    {BallType::Color, &BallShooter::CreateColor}};
    auto& ready = cannon->slots[0].sphere;
    if (boosterID < 1 || boosterID > 3 || !ready || cannon->applyUpdate) return;
    const auto& [kind, change] = Changes[boosterID - 1];
    if (ready->type == kind) return;
    Utils::ChangeBoosterNumber(boosterID, -1);
    (*cannon.*change)();
}

}
