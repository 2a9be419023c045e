#include "minigames/host/luagames/LooseComponents.h"

DESCRIBE(Panel, engine::Component) {
    FIELDS(Vic, Fal)
    METHODS(Victory, Failed)
}
DESCRIBE(SlowmoToggler, engine::Component) { METHODS(Slowmo) }
DESCRIBE(DeadCollider, engine::Component) {}
DESCRIBE(LoadExamples, engine::Component) { METHODS(LoadExample) }
DESCRIBE(Ball, engine::Component) {}

void Panel::Show(bool won) {
    Vic->SetActive(won);
    Fal->SetActive(!won);
}

void DeadCollider::Update() {
    transform->localPosition({});
    transform->rotation({});
}
