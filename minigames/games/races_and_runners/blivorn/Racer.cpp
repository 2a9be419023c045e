#include "minigames/games/races_and_runners/blivorn/Racer.h"
#include "minigames/games/races_and_runners/blivorn/EnemyControl.h"
#include "minigames/games/races_and_runners/blivorn/GiveItem.h"
#include "minigames/games/races_and_runners/blivorn/PlayerControl.h"
#include "minigames/kits/small/Carried.h"

using namespace engine;

DESCRIBE(Blivorn::PlayerState) { VALUES(idle, run, fall, stop, louti, huadao, yanJiang, beHitDown, gangGan, shangPo, zhongDian) }
DESCRIBE(Blivorn::Racer, Component) {
    FIELDS(color, Speed, snowball, playerRotate, playerPre, characterRenderer, ani, particle, cinemation_gameOver, collectMaxNeedTime,
           maxCollectNum, startSnowNum, snowRotateSpeed)
    STATE(startSnowPos, item, moveItemLenth, isInJiGuan, isInHuaDao, collectNum, agent, state, lastState, dir, isFirstRun, CurrentGround,
          sizeGround, newMaterial, h, s, v, currentColor, timer_renderer, n, currentYRotation, lastTime)
    VIEWS(CollectNum)
    METHODS(SetPlayerState, GetCurrentItem)
}
DESCRIBE(Blivorn::SnowBall, Component) { STATE(owner) }

namespace Blivorn {

static const auto& enemyState = kits::CarryClass(classOf<PlayerState>, "Blivorn.EnemyState");

void Racer::OnEnable() {
    startSnowPos = snowball->localPosition();
    CollectNum(startSnowNum);
}
void Racer::Start() {
    agent = GetComponent<NavAgent>();
    for (auto& body : GetComponentsInChildren<RigidBody>()) body->isKinematic(true);
    if (!snowRotateSpeed) snowRotateSpeed = 90;
    newMaterial = characterRenderer->material();
    newMaterial->color().ToHSV(h, s, v);
}

// ---- the snowball ---------------------------------------------------------------------------------------------------------------

void Racer::CollectNum(float v) {
    collectNum = std::max(v, 0.f);
    if (v > 0.1f) {
        shrinking_.Kill();
        snowball->localScale(Vector3::one * (v * 0.2f + 1));
    } else if (!shrinking_) shrinking_ = Tweens::ScaleTo(snowball, 0, 0.3f);
    if (state != PlayerState::yanJiang) snowball->localPosition(startSnowPos * snowball->localScale().x);
}
void Racer::Gather() {
    if (maxCollectNum - collectNum > 0.01f)
        CollectNum(collectNum + (maxCollectNum - startSnowNum) * Time::fixedStep() / collectMaxNeedTime);
}

void SnowBall::OnTriggerEnter(Ref<Collider> other) {
    const auto& tag = other->object->tag;
    if (!owner || (tag != AllTarget::player && tag != AllTarget::enemy)) return;
    auto with = other->GetComponentInParent<Racer>();
    if (!with || with == owner) return;
    bool player = As<PlayerControl>(owner) || As<PlayerControl>(with);
    auto loser = owner->snowball->localScale().x > with->snowball->localScale().x ? with : owner;
    if (auto p = As<PlayerControl>(loser)) p->BeHit();
    else As<EnemyControl>(loser)->BeHit(player);
}

// ---- looks ----------------------------------------------------------------------------------------------------------------------

void Racer::Blink(bool on, float low) {
    if (on && (timer_renderer += Time::frameTime()) > 0.31f) {
        timer_renderer = 0;
        bool up = n++ % 2;
        Ref self(this);
        currentColor = up ? low : 100;
        if (low < 100)
            Tweens::Value([self] { return self->currentColor; }, [self](float c) { self->currentColor = c; }, up ? 100.f : low, 0.3f, self);
    }
    newMaterial->color(Color::FromHSV(h, on ? currentColor / 100 : s, v));
}
void Racer::Turn() {
    Vector3 ahead = playerRotate->forward();
    float a = dir == Vector3::zero ? 0 : Vector3::Angle(ahead, dir), most = Clamp01(a / 90) * Time::fixedStep() * 2000;
    bool left = Vector3::Dot(transform->up(), Vector3::Cross(ahead, dir)) < 0;
    currentYRotation = std::fmod(currentYRotation + std::min(a, most) * (left ? -1 : 1), 360.f);
    playerRotate->localEulerAngles({0, currentYRotation, 0});
}
void Racer::RideBall() {
    float size = snowball->localScale().y;
    snowball->localPosition({snowball->localPosition().x, size * 0.5f, 0});
    playerPre->localPosition(Vector3::up * size);
}

// Ahead, then round to the camera.
void Racer::Celebrate(float ahead, Callback<void()> arrived, Callback<void()> done) {
    Ref self(this);
    Tweens::Sequence()
        .Append(Tweens::MoveZ(transform, transform->position().z + ahead, 1))
        .AppendCallback([self, arrived] {
            self->snowball->SetParent(self->transform->parent());
            self->cinemation_gameOver->SetActive(true);
            self->ani->SetBool("isRun", false);
            arrived.Try();
        })
        .Append(Tweens::LocalRotateTo(playerRotate, Vector3(0, 180, 0), 1))
        .AppendCallback([self, done] {
            self->ani->SetTrigger("success");
            done.Try();
        })
        .SetTarget(self);
}

// ---- moving ---------------------------------------------------------------------------------------------------------------------

bool Racer::Step(Vector3 way) {
    Vector3 to = transform->position() + way;
    auto floor = Physics::Raycast(to + Vector3::up, Vector3::down, 3, LayerMask({"L16"}), Triggers::Ignore);  // what carries racers
    if (floor) transform->position({to.x, floor.point.y, to.z});
    return bool(floor);
}
void Racer::Move(Vector3 way) {
    way *= Time::fixedStep() * Speed;
    way.y = 0;
    if (!Step(way) && !Step({way.x, 0, 0})) Step({0, 0, way.z});
}

void Racer::ChangeState() {
    if (lastState == state) return;
    Leave(lastState);
    Enter(state);
    lastState = state;
}
void Racer::Leave(PlayerState s) {
    if (s == PlayerState::idle) agent->enabled(true);
    if (s == PlayerState::run) Trail(false);
    if (s == PlayerState::beHitDown) ani->SetBool("BeHit", false);
    if (s == PlayerState::shangPo) ani->SetBool("isHuaXing", false);
    if (s == PlayerState::yanJiang) {
        ani->SetBool("isOnYanJiang", false);
        playerPre->localPosition({});
        snowball->localPosition(startSnowPos * snowball->localScale().x);
    }
}

float Racer::Built() const { return item ? item->Built() : 0; }

// What is missing underfoot takes its snow from the ball.
void Racer::Build() {
    if (!item || item->thisItemLenth <= 0 || moveItemLenth <= Built()) return;
    float spent = dir.z * Time::fixedStep() * Speed / item->thisItemLenth * item->needNum;
    CollectNum(collectNum - spent);
    item->CurrentRemainNum(item->currentRemainNum - spent);
}
void Racer::Advance() {
    Move(dir);
    moveItemLenth += dir.z * Time::fixedStep() * Speed;
    Turn();
}

}
