#include "engine/ui/hints.h"
#include "engine/core/clock.h"
#include "engine/ui/graphic.h"
#include "engine/ui/input.h"

namespace engine {

DESCRIBE(FadesAtTouch, Component) { FIELDS(after) }
DESCRIBE(TextStrip, Component) {}

void FadesAtTouch::ReturnAll() {
    for (auto& hint : FindAllComponents<FadesAtTouch>()) hint->OnEnable();
}

void FadesAtTouch::Update() {
    constexpr float FadeSeconds = 0.4f;
    if (sinceTouch_ >= 0) sinceTouch_ += Time::frameTime();
    else if (Input::ButtonDown()) sinceTouch_ = 0;
    group_->alpha = sinceTouch_ < after ? 1 : Clamp01(1 - (sinceTouch_ - after) / FadeSeconds);
}

void TextStrip::LateUpdate() {
    auto strip = GetComponent<Graphic>();
    auto text = GetComponentInParent<Text>();
    if (!strip || !text) return;
    bool empty = text->text().find_first_not_of(" \n") == std::string::npos;
    strip->CrossFadeAlpha(empty || !text->enabled() ? 0 : text->alpha() * text->renderedAlpha(), 0, true);
}

}
