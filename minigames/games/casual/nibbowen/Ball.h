#pragma once
#include "engine/animation/animator.h"
#include "engine/physics/physics2d.h"
#include "minigames/games/casual/nibbowen/LevelData.h"

namespace NibbowenEnter {

class Square;

// A bubble. It waits in the launcher, flies, hangs in the field (then this component is off), and bursts or falls.
class Ball : public Component {
public:
    ItemKind itemKind;
    Ref<SpriteRenderer> picture;
    Ref<RigidBody2D> rb;     // while it flies or falls
    Ref<Square> square;      // its cell in the field
    bool newBall = false;    // lies in the catapult, ready
    bool setTarget = false;  // flies
    bool falling = false, destroyStarted = false;
    Ref<Ball> targetBall;         // the only one that a shot stops at
    bool touchTheBorder = false;  // by way of a wall
    Powerups powerUp = Powerups::NONE;
    bool executed = false;    // its power has been set off
    bool colorBoost = false;  // the rainbow: any colour fits
    bool disableBasicExplosion = false;
    int score = 10, scoreCombo = 1;

    static inline Event<ItemColor> OnDestroyAction;  // a bubble has burst

    void SetKind(ItemKind kind);  // a simple kind of any colour gets one of the level's
    void TakeAnyColor();          // becomes the rainbow
    Color PictureColor() const;
    Ref<SceneObject> ShowEffect(Ref<Template> effect) const;  // where it is
    bool isTarget() const { return itemKind.itemType == ItemTypes::Cub; }

    void bounceToCatapult(Vector3 position, bool ready);  // or, not ready, to another box
    void StartBall(Vector3 worldPos, Ref<Ball> targetBall_, bool touchTheBorder_, bool loseMove);
    void StopBall(bool pulltoMesh, Ref<Transform> otherBall);  // comes to rest beside it, or at the top
    void FixedUpdate() override;

    List<Ref<Ball>> connectNearBalls() const;
    void checkNearestColor(Callback<void()> callback = {});  // bursts its group, if that is large enough
    void destroy(bool destroyAnyway, List<Powerups> disablePower = {}, Callback<void()> callback = {});
    void StartFall();
    void ExecutePowerup(Callback<void()> callback = {});
    void ExecutPowerupsAround(Callback<void()> callback = {});

private:
    void Fly();
    Routine PullToMesh(Ref<Ball> beside);
    void AfterStopBall();
    void FindLight();
    bool Crack();  // a breakable one turns into the next; false: it has none
    void LeaveSquare();
    void FlyToTarget();
    void PopupScore(int value);

    Ref<SceneObject> overlay_;
};

// A bubble may carry these two, but does their work itself.
class ColorManager : public Component {};
class bouncer : public Component {};

// Lies below the field and catches what falls.
class Pot : public Component {
public:
    void OnTriggerEnter2D(Ref<Collider2D> other) override;
};

// A freed cub: it floats down on its parachute and joins the others beside the launcher.
class Cub : public Component {
public:
    Ref<SceneObject> shadow, parachute;
    Ref<Animator> anim;
    List<Vector2> randomPos = {{0.9f, -3.5f}, {3.08f, -2.7f}};  // it lands between these corners
    Vector3 targetPos;

    void Start() override;
    void Land();
};

}
