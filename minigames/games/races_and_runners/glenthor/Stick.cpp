#include "minigames/games/races_and_runners/glenthor/Stick.h"
#include "minigames/games/races_and_runners/glenthor/GlenthorManager.h"

using namespace engine;

DESCRIBE(Glenthor::StickType) { VALUES(Left, Right) }
DESCRIBE(Glenthor::Stick, Component) {
    FIELDS(stickType, otherSiderStick, leftCuttingStick, rightCuttingStick, leftHightLight, rightHightLight, cutEffect)
    METHODS(StickLong, CreateStickBeCut, StickDoScale, StickHightLightDoScale, StickHightLightBlink)
    OVERLOAD(StickShort, void(float))
}

namespace Glenthor {

constexpr float Spare = 0.2f;  // a half ends so much short of the saw

void Stick::Start() {
    pivot()->localScale(Vector3::one);
    cutEffect->SetActive(false);
}

void Stick::Length(float x) { pivot()->localScale({x, pivot()->localScale().y, pivot()->localScale().z}); }

void Stick::StickLong(float add) {
    Settle();
    const float longer = length() + add;
    Tweens::ScaleX(pivot(), longer, 0.1f);
    StickHightLightDoScale(longer, 0.2f);
}

void Stick::StickShort(float x) {
    Settle();
    Length(std::max(x, 0.f));
    BlinkBoth(0.05f);
}

void Stick::StickShort(const Collision& collision) {
    Settle();
    const Vector3 saw = collision.contacts[0].point;
    const float at = pivot()->parent()->InverseTransformPoint(saw).x, from = pivot()->localPosition().x, old = length();
    const float left = std::fabs(at < from ? from - (at + Spare) : at - Spare - from);
    CreateStickBeCut(saw, std::fabs(old - left));
    Length(left);
    BlinkBoth(0.1f);
    cutEffect->transform->position(saw);
    cutEffect->SetActive(true);
    M_Kit::NewDelay(this, 0.5f, [sparks = cutEffect] { sparks->SetActive(false); });
}

void Stick::CreateStickBeCut(Vector3 position, float length) {
    const auto piece = Instantiate(stickType == StickType::Right ? rightCuttingStick : leftCuttingStick, position, pivot()->rotation(),
                                   GlenthorManager::Instance()->transform);
    piece->transform->localScale({length, pivot()->localScale().y, pivot()->localScale().z});
    Destroy(piece, 10);
}

void Stick::StickDoScale(float x) {
    Settle();
    Tweens::ScaleX(pivot(), x, 0.15f);
}

// ---- the bars that light up ----------------------------------------------------------------------------------------------------

Vector3 Stick::BarScale(float x) const { return {x, pivot()->localScale().y + 0.005f, pivot()->localScale().z + 0.005f}; }

void Stick::StickHightLightDoScale(float x, float time) {
    const auto bar = stickType == StickType::Right ? rightHightLight : leftHightLight;
    bar->object->SetActive(true);
    Tweens::ScaleTo(bar, BarScale(x), time).OnComplete([bar, none = BarScale(0)] {
        bar->localScale(none);
        bar->object->SetActive(false);
    });
}

void Stick::StickHightLightBlink(float leftX, float rightX, float time) {
    for (auto& [bar, x] : {std::pair(leftHightLight, leftX), {rightHightLight, rightX}}) {
        bar->object->SetActive(true);
        bar->localScale(BarScale(x));
        M_Kit::NewDelay(this, time, [bar = bar, none = BarScale(0)] {
            bar->localScale(none);
            bar->object->SetActive(false);
        });
    }
}

void Stick::BlinkBoth(float time) {
    const float own = length(), other = otherSiderStick->length();
    const bool right = stickType == StickType::Right;
    StickHightLightBlink(right ? other : own, right ? own : other, time);
}

}
