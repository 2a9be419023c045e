#pragma once
#include "engine/draw/sprite.h"
#include "engine/ui/graphic.h"
#include "minigames/games/races_and_runners/keltavo3d/PeopleController.h"

// What changes the way the crowd throws.
namespace Keltavo3D {

// A door with a number, which lights up when somebody runs through. "door_throwrate" changes the pause between two cards, any other
// the range.
class DoorTrigger : public Component {
public:
    Ref<SpriteRenderer> previewSprite;
    Ref<Sprite> changedSprite;  // lit
    Ref<Text> addNumText;

    void Start() override;
    void OnTriggerEnter(Ref<Collider> other) override;
    int AddRange();
    void Light() { previewSprite->sprite = changedSprite; }

private:
    bool IsRate() const { return name() == "door_throwrate"; }
    int Number() const;
};

// The door that makes every throw two cards.
class DualShotTrigger : public Component {
public:
    Ref<SpriteRenderer> previewSprite;
    Ref<Sprite> changedSprite;

    void Start() override;
    void OnTriggerEnter(Ref<Collider> other) override;
};

// The label that bobs above a pickup. Its first child is the text.
class PickupLabel : public Component {
public:
    Vector3 startPos;

    void OnEnable() override { CallEvery("Bob", 0, 2); }
    void OnDisable() override { CancelCalls(); }
    void Bob();

protected:
    void Begin(const std::string& text);
};
class ThrowRangeController : public PickupLabel {
public:
    void Start() override;
};
class ThrowRateController : public PickupLabel {
public:
    void Start() override;
};

}
