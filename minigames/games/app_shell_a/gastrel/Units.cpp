#include "minigames/games/app_shell_a/gastrel/Units.h"
#include "engine/animation/animator.h"
#include "engine/animation/tween.h"
#include "engine/draw/text-mesh.h"
#include "minigames/games/app_shell_a/gastrel/PlayerControl.h"
#include "minigames/games/app_shell_a/gastrel/meta/MainLayer.h"

DESCRIBE(GastrelEnter::DimianItem, shella::Pooled_BehaviorUnit) { STATE(isGetInAvator, isInBridge, index) }
DESCRIBE(GastrelEnter::LineStraight, shella::Pooled_BehaviorUnit) {
    FIELDS(text, meshs)
    STATE(index)
}
DESCRIBE(GastrelEnter::AddScore, shella::Pooled_BehaviorUnit) { FIELDS(anim) }
DESCRIBE(GastrelEnter::EfItem, shella::Pooled_BehaviorUnit) {}
DESCRIBE(GastrelEnter::DimianPool, shella::BaseBehavior) {
    FIELDS(itemTemplate)
    STATICS(instance)
    METHODS(RestoreAll)
}
DESCRIBE(GastrelEnter::LineStraightPool, shella::BaseBehavior) {
    FIELDS(itemTemplate)
    STATICS(instance)
    METHODS(RestoreAll)
}
DESCRIBE(GastrelEnter::AddScorePool, shella::BaseBehavior) {
    FIELDS(itemTemplate)
    STATICS(instance)
    METHODS(RestoreAll)
}
DESCRIBE(GastrelEnter::EfPool, shella::BaseBehavior) {
    FIELDS(itemTemplate, size, time1)
    STATICS(instance)
    METHODS(RestoreAll)
}

namespace GastrelEnter {

// ---- tiles and straights ---------------------------------------------------------------------------------------------------------

Ref<DimianItem> DimianPool::CreateItem(int id, Ref<Transform> target, Vector3 localPosition) {
    auto tile = Take(id, target, localPosition);
    tile->isGetInAvator = tile->isInBridge = false;
    tile->index = id;
    return tile;
}

Routine DimianItem::CreateItem() {
    co_await EndOfFrame();
    if (!isGetInAvator) PlayerControl::instance->AddDimian(this);
}

void LineStraight::Init(int number) {
    index = number;
    text->text = number == 0 ? "1.0x" : Format("{}x", float(number) * 0.1f + 1);
    for (auto& mesh : meshs) mesh->material()->color(Color(1, 1 - 0.1f * float(number), 0));
    for (auto& hole : GetComponentsInChildren<CubeHoleNEW>(true)) hole->Reset();
    for (auto& trigger : GetComponentsInChildren<ConfettiTrigger>(true)) trigger->Reset();
}

// ---- on the screen ---------------------------------------------------------------------------------------------------------------

void AddScore::Init() {
    anim->Play();
    StartRoutine(OutTime());
}

Routine AddScore::OutTime() {
    co_await Seconds(0.5);
    AddScorePool::instance->Remove(this);
}

// They burst out in a ring, and then fly to the counter one after the other.
void EfPool::CreateUI(int id, Vector3 startPos, Ref<Transform> endPos, int count, float num, Callback<void()> ac) {
    constexpr float RingSize = 0.2f, RingTime = 0.33f;
    const Vector3 goal = {endPos->position().x, endPos->position().y, -1};
    for (int i = 0; i < count; ++i) {
        auto coin = Take(id, transform, startPos);
        const auto t = coin->transform;
        Tweens::Sequence().Append(Tweens::ScaleTo(t, size, time1)).Append(Tweens::ScaleTo(t, size, time1));
        Tweens::RotateTo(t, {0, 180, 0}, Random::Range(0.25f, 0.35f)).SetLoops(-1);
        const float angle = 2 * Pi * float(i) / float(count);
        const Vector3 out = t->position() + Vector3(RingSize * std::sin(angle), RingSize * std::cos(angle), 0);
        Tweens::Sequence()
            .Append(Tweens::MoveTo(t, out, RingTime))
            .Append(Tweens::MoveTo(t, goal, Random::Range(0.55f, 1.05f)).SetEase(Ease::InSine))
            .AppendCallback([self = Ref(this), coin, endPos, share = double(num) / count, ac] { self->Arrive(coin, endPos, share, ac); })
            .SetUnscaled()
            .SetTarget(t);
    }
}

void EfPool::Arrive(Ref<EfItem> coin, Ref<Transform> endPos, double share, Callback<void()> ac) {
    if (!std::exchange(isScaleCoin, true))
        Tweens::Sequence()
            .Append(Tweens::ScaleTo(endPos, 1.5f, 0.1f))
            .Append(Tweens::ScaleTo(endPos, 1, 0.1f))
            .AppendCallback([self = Ref(this)] { self->isScaleCoin = false; })
            .SetTarget(transform);
    AppData::instance().moneyNum += share;
    TopMoney::instance->RefreshMoney();
    if (ac) {
        ac();
        LogInfo("回调...");
    }
    Tweens::KillTarget(coin->transform);
    Remove(coin);
}

}
