#include "minigames/games/casual/nibbowen/Ball.h"
#include "engine/animation/tween.h"
#include "engine/draw/particles.h"
#include "engine/draw/sorting-group.h"
#include "engine/draw/text-mesh.h"
#include "engine/math/random.h"
#include "minigames/games/casual/nibbowen/Boosts.h"
#include "minigames/games/casual/nibbowen/GameEvent.h"
#include "minigames/games/casual/nibbowen/NibbowenEnter.h"
#include "minigames/games/casual/nibbowen/SoundBase.h"
#include "minigames/games/casual/nibbowen/creatorBall.h"
#include "minigames/games/casual/nibbowen/mainscript.h"

DESCRIBE(NibbowenEnter::Ball, engine::Component) {
    FIELDS(picture, score, disableBasicExplosion)
    STATE(itemKind, rb, square, newBall, setTarget, falling, destroyStarted, targetBall, touchTheBorder, powerUp, executed, colorBoost,
          scoreCombo)
    STATICS(OnDestroyAction)
    VIEWS(isTarget)
    METHODS(SetKind, bounceToCatapult, StartBall, StopBall, connectNearBalls, checkNearestColor, destroy, StartFall, ExecutePowerup,
            ExecutPowerupsAround)
}
DESCRIBE(NibbowenEnter::ColorManager, engine::Component) {}
DESCRIBE(NibbowenEnter::bouncer, engine::Component) {}
DESCRIBE(NibbowenEnter::Pot, engine::Component) {}
DESCRIBE(NibbowenEnter::Cub, engine::Component) {
    FIELDS(shadow, parachute, anim, randomPos)
    STATE(targetPos)
}

namespace NibbowenEnter {

constexpr float LeastSpeed = 15, MostSpeed = 20;
constexpr float LeastRise = 1.5f, Rise = 1.7f;  // a flat shot would never arrive
constexpr float Radius = 0.3f;                  // of what flies or falls
constexpr float FarthestCell = 3;               // where a shot looks for one
constexpr float BoxSeconds = 0.3f, FallSeconds = 2;
constexpr float LowestHeight = -7;
constexpr int OverlaySteps = 20;

// ---- its looks -----------------------------------------------------------------------------------------------------------------------

void Ball::SetKind(ItemKind kind) {
    auto grid = creatorBall::Instance;
    if (kind.itemType == ItemTypes::Simple && kind.color == ItemColor::random) kind = grid->GetItemKindByColor(grid->GetRandomColor());
    if (itemKind.onDestroyEffect) ShowEffect(itemKind.onDestroyEffect);
    itemKind = kind;
    picture->sprite = kind.sprite;
    picture->enabled(!kind.overlayTemplate || kind.applyingTemplate != ApplyingTemplateTypes::Replace);
    Destroy(std::exchange(overlay_, nullptr));
    object->tag = kind.itemType == ItemTypes::Rotation ? "centerball" : "Ball";
    if (!kind.overlayTemplate) return;
    if (!kind.overlayTemplate->tag.empty()) object->tag = kind.overlayTemplate->tag;
    overlay_ = Instantiate(kind.overlayTemplate, transform);
    const int steps = kind.applyingTemplate == ApplyingTemplateTypes::Behind ? -OverlaySteps : OverlaySteps;
    for (auto& part : overlay_->GetComponentsInChildren<Renderer>(true)) part->sortingOrder += picture->sortingOrder + steps;
}

void Ball::TakeAnyColor() {
    colorBoost = true;
    if (auto rainbow = mainscript::Instance->rainbow) overlay_ = Instantiate(rainbow, transform);
}

Ref<SceneObject> Ball::ShowEffect(Ref<Template> effect) const {
    auto shown = Instantiate(effect, transform->position(), Quaternion::identity);
    NibbowenEnter::Instance()->InsertTempPool(shown);
    return shown;
}

Color Ball::PictureColor() const {
    auto texture = picture->sprite ? picture->sprite->texture : nullptr;
    return texture ? texture->GetPixel(texture->width() / 2, texture->height() / 2) : Color();
}

void Ball::PopupScore(int value) {
    mainscript::score += value;
    if (!LevelEditorBase::THIS->showPopupScores) return;
    auto main = mainscript::Instance;
    auto text = Instantiate(main->popupScore, transform->position(), Quaternion::identity, main->CanvasScore)->GetComponent<TextMesh>();
    text->text = std::to_string(value);
    text->color = Color::Lerp(PictureColor(), Color::white, 0.5f);
    Destroy(text->object, 1);
}

// ---- a shot --------------------------------------------------------------------------------------------------------------------------

void Ball::bounceToCatapult(Vector3 position, bool ready) {
    newBall = false;
    Tweens::MoveTo(transform, position, BoxSeconds).SetEase(Ease::Linear).OnComplete([self = Ref(this), ready] {
        self->newBall = ready;
        Square::waitForAnim = false;
    });
}

void Ball::StartBall(Vector3 worldPos, Ref<Ball> targetBall_, bool touchTheBorder_, bool loseMove) {
    if (setTarget || square) return;
    targetBall = targetBall_;
    touchTheBorder = touchTheBorder_;
    if (targetBall && !touchTheBorder) worldPos = targetBall->transform->position();
    setTarget = true;
    newBall = false;
    Tweens::KillTarget(transform);
    rb = object->NeedComponent<RigidBody2D>();
    rb->gravityScale(0);
    rb->velocity(Vector2(worldPos - transform->position()).normalized() * LeastSpeed);
    mainscript::Instance->Follow(Ref(this), loseMove);
}

void Ball::FixedUpdate() {
    if (setTarget) Fly();
    else if (falling && transform->position().y < LowestHeight) destroy(true);
}

void Ball::Fly() {
    auto main = mainscript::Instance;
    Vector3 at = transform->position();
    Vector2 way = rb->velocity();
    if (way.y > 0 && way.y < LeastRise) way.y = Rise;
    if (const float inside = std::clamp(at.x, main->leftBorder, main->rightBorder); (inside - at.x) * way.x < 0) {
        at.x = inside;
        transform->position(at);
        way.x = -way.x;
        if (touchTheBorder && targetBall) way = targetBall->transform->position() - at;
    }
    const float speed = way.length();
    if (speed > 0) rb->velocity(way * (Clamp(speed, LeastSpeed, MostSpeed) / speed));

    if (at.y < main->bottomBorder) return main->DestroySingle(object, 0);
    for (auto& hit : Physics2D::OverlapCircleAll(at, Radius, Bubbles)) {
        auto met = hit->GetComponent<Ball>();
        if (met->object->tag == "black_hole") {
            Play(&SoundBase::black_hole);
            return main->DestroySingle(object, 0.1f);
        }
        if (!targetBall || met == targetBall) return StopBall(true, met->transform);
    }
    if (at.y + Radius >= creatorBall::Instance->TopBorder->position().y) StopBall(true, {});
}

void Ball::StopBall(bool pulltoMesh, Ref<Transform> otherBall) {
    if (!setTarget) return;
    setTarget = false;
    rb->velocity({});
    Destroy(std::exchange(rb, nullptr));
    if (pulltoMesh) StartRoutine(PullToMesh(otherBall ? otherBall->GetComponent<Ball>() : nullptr));
}

// Into the highest of the free cells that are near: of those beside the bubble that it met, and of the top row.
Routine Ball::PullToMesh(Ref<Ball> beside) {
    auto grid = creatorBall::Instance;
    if (beside && beside->square) grid->EnableGridCollidersAroundSquare(beside->square);
    Ref<Square> best;
    for (float reach = 0.1f; !best && reach < FarthestCell; reach += reach < 0.2f ? 0.1f : 0.2f) {
        co_await NextStep();
        for (auto& hit : Physics2D::OverlapCircleAll(transform->position(), reach, Cells)) {
            auto cell = hit->GetComponent<Square>();
            if (!cell->busy && (!best || cell->row <= best->row)) best = cell;
        }
    }
    if (!best) {
        destroy(true);
        co_return;
    }
    transform->SetParent(grid->Meshes);
    transform->position(best->transform->position());
    GetComponent<BoxCollider2D>()->enabled(true);
    object->layer = LayerByName("L12");
    enabled(false);
    best->Busy(Ref(this));
    for (auto& near : connectNearBalls()) {
        Tweens::KillTarget(near->picture->transform, true);
        Tweens::PunchPosition(near->picture->transform, (near->transform->position() - transform->position()) * 0.15f, 0.3f, 4, 0.3f);
    }
    AfterStopBall();
}

void Ball::AfterStopBall() {
    checkNearestColor();
    FindLight();
    ExecutPowerupsAround();
    if (itemKind.itemType == ItemTypes::Simple)
        for (auto& near : connectNearBalls())
            if (near->itemKind.itemType == ItemTypes::Breakable && !near->Crack()) near->destroy(true);
}

// ---- groups --------------------------------------------------------------------------------------------------------------------------

List<Ref<Ball>> Ball::connectNearBalls() const {
    List<Ref<Ball>> near;
    if (!square) return near;
    for (auto& cell : creatorBall::Instance->GetSquaresAround(square, 1))
        if (cell->busy && cell->busy.object() != this) near.Add(cell->busy);
    return near;
}

void Ball::checkNearestColor(Callback<void()> callback) {
    auto main = mainscript::Instance;
    List<Ref<Ball>> group = {Ref(this)};
    for (int i = 0; i < group.count(); ++i) {
        const Ref<Ball> one = group[i];
        for (auto& near : one->connectNearBalls())
            if (near->itemKind.Groups() && (one->colorBoost || near->itemKind.color == one->itemKind.color) && !group.Contains(near))
                group.Add(near);
    }
    main->countOfPreparedToDestroy = group.count();
    if (group.count() < (colorBoost ? 2 : 3)) {
        main->ComboCount(0);
        if (std::exchange(colorBoost, false)) Destroy(std::exchange(overlay_, nullptr));  // it stays as a bubble of its own colour
        return callback.Try();
    }
    main->ComboCount(main->ComboCount() + 1);
    main->destroyBallsArray(group, 0.00001f, false, callback);
}

// Lightning takes its whole row along; a cloud clears up.
void Ball::FindLight() {
    auto main = mainscript::Instance;
    for (auto& near : connectNearBalls()) {
        if (near->object->tag == "light") {
            main->DestroySingle(near->object, 0.1f);
            main->DestroySingle(object, 0.1f);
        } else if (near->object->tag == "cloud") near->SetKind({});
    }
}

bool Ball::Crack() {
    if (itemKind.appearBallAfterDestroyNum == 0) return false;
    SetKind(itemKind.GetNextBallAfterDestroy());
    return true;
}

// ---- the end of a bubble ---------------------------------------------------------------------------------------------------------------

void Ball::LeaveSquare() {
    if (square && square->busy.object() == this) square->busy = nullptr;
}

void Ball::destroy(bool destroyAnyway, List<Powerups> disablePower, Callback<void()> callback) {
    if (destroyStarted) return callback.Try();
    if (!destroyAnyway && (itemKind.color == ItemColor::Unbreakable || (itemKind.itemType == ItemTypes::Breakable && Crack())))
        return callback.Try();
    destroyStarted = true;
    LeaveSquare();
    if (isTarget()) {
        FlyToTarget();
        return callback.Try();
    }
    OnDestroyAction(itemKind.color);
    if (auto explosion = mainscript::Instance->bubbleexplosion; explosion && !disableBasicExplosion)
        ShowEffect(explosion)->GetComponent<ParticleSystem>()->startColor = PictureColor();
    if (itemKind.onDestroyEffect && !(falling && itemKind.appearBallAfterDestroyNum > 0)) ShowEffect(itemKind.onDestroyEffect);
    PopupScore(scoreCombo * score);
    if (disablePower.Contains(powerUp)) callback.Try();
    else ExecutePowerup(callback);
    Destroy(object);
}

void Ball::StartFall() {
    if (falling || destroyStarted || !square) return;
    if (isTarget()) return destroy(true);
    falling = true;
    object->tag = "Destroy";
    LeaveSquare();
    mainscript::Instance->destroyingBalls.Add(Ref(this));
    NibbowenEnter::Instance()->InsertTempPool(object);
    object->layer = 0;
    enabled(true);
    GetComponent<BoxCollider2D>()->enabled(false);
    auto body = object->AddComponent<CircleCollider2D>();
    body->radius(Radius);
    rb = object->NeedComponent<RigidBody2D>();
    rb->gravityScale(1);
    rb->freezeRotation(true);
    rb->velocity({float(Random::Range(-2, 2)), 0});
}

void Ball::FlyToTarget() {
    auto main = mainscript::Instance;
    main->destroyingBalls.Add(Ref(this));
    ShowEffect(main->cubTemplate);
    if (!LevelData::AllFree()) LevelData::AddTargetCount(1);
    NibbowenEnter::Instance()->InsertTempPool(object);
    GetComponent<BoxCollider2D>()->enabled(false);
    picture->enabled(false);  // the cub in it flies on
    const Vector3 to = main->OnScreenInWorld(main->Target_Icon);
    Tweens::MoveX(transform, to.x, 0.5f).SetEase(Ease::InQuad);
    Tweens::MoveY(transform, to.y, 0.5f).SetEase(Ease::OutQuad);
    Destroy(object, 0.6f);
}

void Pot::OnTriggerEnter2D(Ref<Collider2D> other) {
    auto ball = other->GetComponent<Ball>();
    if (!ball || !ball->falling) return;
    SoundBase::Instance->PlayLimitSound(SoundBase::Instance->bubble_cannon);
    ball->powerUp = Powerups::NONE;
    ball->destroy(true);
}

// ---- powers --------------------------------------------------------------------------------------------------------------------------

void Ball::ExecutePowerup(Callback<void()> callback) {
    auto main = mainscript::Instance;
    if (!square || std::exchange(executed, true)) return callback.Try();
    switch (powerUp) {
    case Powerups::FIRE: return main->DestroyAround(Ref(this), 2, callback);
    case Powerups::TRIPLE: return main->DestroyAround(Ref(this), 1, callback);
    case Powerups::GROW: return main->GrowEffectPub(Ref(this), callback);
    case Powerups::WATER: return main->DestroyLine(Ref(this), true, callback);
    default: callback.Try();
    }
}

void Ball::ExecutPowerupsAround(Callback<void()> callback) {
    for (auto& near : connectNearBalls())
        if (near->powerUp != Powerups::NONE) near->ExecutePowerup();
    ExecutePowerup(callback);
}

// ---- a freed cub ---------------------------------------------------------------------------------------------------------------------

void Cub::Start() {
    Play(&SoundBase::pops);
    SoundBase::Instance->PlaySoundsRandom(SoundBase::Instance->baby);
    targetPos = {Random::Range(randomPos[0].x, randomPos[1].x), Random::Range(randomPos[0].y, randomPos[1].y), 0};
    GetComponent<SortingGroup>()->sortingOrder = int(10 * targetPos.x + std::abs(10 * targetPos.y)) + 2;
    shadow->SetActive(false);
    Tweens::MoveTo(transform, targetPos, FallSeconds).SetEase(Ease::InOutSine).OnComplete({this, &Cub::Land});
}

void Cub::Land() {
    parachute->SetActive(false);
    shadow->SetActive(true);
    anim->SetTrigger("idle");
}

}
