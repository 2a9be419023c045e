#include "minigames/games/races_and_runners/keltavo3d/Doors.h"
#include "engine/data/text.h"
#include "engine/draw/text-mesh.h"
#include "minigames/games/races_and_runners/keltavo3d/Keltavo3DEnter.h"

using namespace engine;

DESCRIBE(Keltavo3D::DoorTrigger, Component) {
    FIELDS(previewSprite, changedSprite, addNumText)
    METHODS(AddRange)
}
DESCRIBE(Keltavo3D::DualShotTrigger, Component) { FIELDS(previewSprite, changedSprite) }
DESCRIBE(Keltavo3D::PickupLabel, Component) {
    STATE(startPos)
    METHODS(Bob)
}
DESCRIBE(Keltavo3D::ThrowRangeController, Keltavo3D::PickupLabel) {}
DESCRIBE(Keltavo3D::ThrowRateController, Keltavo3D::PickupLabel) {}

namespace Keltavo3D {

void DoorTrigger::Start() {
    transform->Find("Canvas/Text")->GetComponent<Text>()->text(IsRate() ? Keltavo3DEnter::ThrowRateStr : Keltavo3DEnter::RangeStr);
}
int DoorTrigger::Number() const { return int(std::clamp<int64_t>(ToInteger(addNumText->text()).value_or(0), -1000, 1000)); }
int DoorTrigger::AddRange() {
    Light();
    return Number();
}

void DoorTrigger::OnTriggerEnter(Ref<Collider> other) {
    if (!IsRunner(other->object)) return;
    const auto runner = other->GetComponent<PlayerController>();
    const auto crowd = runner ? runner->peopleController : nullptr;
    if (crowd && crowd->singleEntry && crowd->IsPair()) return crowd->DataEscalation(Number(), runner->name(), object);
    const float number = float(AddRange());
    if (runner && IsRate()) runner->AddRate(RateStep * number);
    else if (runner) runner->AddRange(number);
    Effects()->PlayLevelUp(other->transform->position(), TrackOf(*this));
    Play(Taken);
}

void DualShotTrigger::Start() { transform->Find("text/Canvas/Text")->GetComponent<Text>()->text(Keltavo3DEnter::DualShotStr); }
void DualShotTrigger::OnTriggerEnter(Ref<Collider> other) {
    if (!IsRunner(other->object)) return;
    const auto runner = other->GetComponent<PlayerController>();
    const auto crowd = runner ? runner->peopleController : nullptr;
    if (crowd && crowd->singleEntry && runner->name() == PartnerName) return;
    previewSprite->sprite = changedSprite;
    if (!runner) return;
    runner->isDoubleForm = true;
    if (crowd) crowd->DualShotNotify();
    Effects()->PlayLevelUp(runner->transform->position(), TrackOf(*this));
    Play(Taken);
}

void PickupLabel::Begin(const std::string& text) {
    startPos = transform->localPosition();
    transform->child(0)->GetComponent<TextMesh>()->text = text;
}
void PickupLabel::Bob() {
    Tweens::LocalMoveTo(transform, {0, 1.537f, 0.299f}, 1).OnComplete([self = Ref(this)] {
        Tweens::LocalMoveTo(self->transform, self->startPos, 1);
    });
}
void ThrowRangeController::Start() { Begin(Keltavo3DEnter::RangeStr); }
void ThrowRateController::Start() { Begin(Keltavo3DEnter::ThrowRateStr); }

}
