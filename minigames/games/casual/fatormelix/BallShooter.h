#pragma once
#include "engine/ui/graphic.h"
#include "engine/ui/pointer.h"
#include "minigames/games/casual/fatormelix/SphereController.h"

namespace tqFaTormelixEnter {

struct Slot {
    Ref<Transform> transform;
    Ref<Sphere> sphere;
};

// The cannon, on a base that turns towards each shot. It holds the ball to shoot and the next one; a touch on it swaps them.
class BallShooter : public kits::WithInstance<BallShooter> {
public:
    Ref<Sphere> flyingBall;  // shot last
    bool isCannonPointerDown = false;
    bool isReplacing = false, isExchanging = false;  // the second ball moves up; the two change places
    Callback<void()> applyUpdate;                    // a refill that waits for that
    Ref<EventTrigger> uiEvent;                       // the cannon under the finger
    List<Slot> slots;                                // to shoot, next
    Vector3 currentDirection = Vector3::up;

    void Start() override;
    void Update() override;

    void SetUp(Ref<Attacks> attacks);
    void SpawnBalls(Sphere::Type type, int number);  // with a type, other balls give way to such
    void UpdateBalls();
    void ReplaceBall();
    void ExchangeBalls();
    void Shoot(Vector3 touchPoint);
    void CreateMultiColors() { Refill(Sphere::Type::MultiColor, 2); }
    void CreateBomb() { Refill(Sphere::Type::Bomb, 1); }
    void CreateColor() { Refill(Sphere::Type::Color, 1); }
    void OnCannonPointerDown();
    void OnCannonPointerUp() { isCannonPointerDown = false; }

private:
    bool Moving() const { return isReplacing || isExchanging; }
    void Refill(Sphere::Type type, int number);
    void MoveTo(int slot, Ref<Sphere> ball);
};

// A pick-up that an explosion may leave. A plain ball that is shot at it is used up, and changes the cannon or wins a booster; a
// special one wins the booster and flies on.
class Item : public Component {
public:
    using Change = void (BallShooter::*)();

    Ref<Sphere> flyingSphere;  // that took it

    void Start() override;
    void Update() override;

protected:
    explicit Item(int booster = -1, Change change = nullptr) : booster_(booster), change_(change) {}
    virtual void DoTask();

private:
    int booster_;
    Change change_;
};
// clang-format off
struct ItemBomb : Item { ItemBomb() : Item(1, &BallShooter::CreateBomb) {} };
struct ItemMultiColor : Item { ItemMultiColor() : Item(2, &BallShooter::CreateMultiColors) {} };
struct ItemColor : Item { ItemColor() : Item(3, &BallShooter::CreateColor) {} };
struct ItemRainBomb : Item { ItemRainBomb() : Item(0) {} };
struct ItemBackward : Item { ItemBackward() : Item(4) {} };
struct ItemPause : Item { void DoTask() override; };
struct ItemCoin : Item { void DoTask() override; };
// clang-format on

// How many are left.
class BoosterNumber : public Component {
public:
    int boosterID = 0;

    void Start() override;
    void OnDestroy() override;

private:
    void OnNumberChanged(int booster);
};

// The button of a booster: 0 bombs from the sky, 1 bomb, 2 balls of any colour, 3 colour changer, 4 drives the chains back.
class FooterBooster : public Component {
public:
    int boosterID = 0;
    Ref<BoosterNumber> boosterNumber;

    void OnClick();
};

}
