#include "minigames/kits/shell_a/Money.h"
#include "engine/core/engine.h"

DESCRIBE(shella::CoinShare, engine::Component) {}

namespace shella {

void Balance::Show(double stored, Ref<Text> text) {
    count_.Kill();
    shown_ = stored;
    text->text(Format("{}", int64_t(stored)));
}

void Balance::CountTo(double stored, Ref<Text> text) {
    if (shown_ == stored) return Show(stored, text);
    count_.Kill();
    count_ = Tweens::Value([from = float(shown_)] { return from; },
                           [this, text](float now) {
                               shown_ = now;
                               text->text(Format("{}", FloorToInt(now)));
                           },
                           float(stored), 0.4f, text)
                 .OnComplete([this, stored, text] { Show(stored, text); });
}

void CoinFlight::Send(Ref<Transform> coin, int i, int count, Ref<Transform> icon, Look look, Callback<void()> pay,
                      Callback<void()> arrived) {
    constexpr float RingTime = 0.33f;
    const Vector3 goal = {icon->position().x, icon->position().y, -1};
    const auto share = coin->object->NeedComponent<CoinShare>();
    share->pay = pay;
    Tweens::Sequence().Append(Tweens::ScaleTo(coin, look.size, look.growth)).Append(Tweens::ScaleTo(coin, look.size, look.growth));
    Tweens::RotateTo(coin, {0, 180, 0}, Random::Range(0.25f, 0.35f)).SetLoops(-1);
    const float angle = 2 * Pi * float(i) / float(count);
    const Vector3 out = coin->position() + Vector3(look.ring * std::sin(angle), look.ring * std::cos(angle), 0);
    Tweens::Sequence()
        .Append(Tweens::MoveTo(coin, out, RingTime))
        .Append(Tweens::MoveTo(coin, goal, Random::Range(look.shortest, look.longest)).SetEase(Ease::InSine))
        .AppendCallback([pulses = pulses_, coin, icon, share, arrived] {
            Pulse(pulses, icon);
            Tweens::KillTarget(coin);
            share->Pay();
            arrived();
        })
        .SetUnscaled()
        .SetTarget(coin);
}

void CoinFlight::Pulse(const std::shared_ptr<bool>& pulses, Ref<Transform> icon) {
    if (!icon || std::exchange(*pulses, true)) return;
    Tweens::Sequence()
        .Append(Tweens::ScaleTo(icon, 1.5f, 0.1f))
        .Append(Tweens::ScaleTo(icon, 1, 0.1f))
        .OnKill([pulses] { *pulses = false; })
        .SetTarget(icon);
}

}
