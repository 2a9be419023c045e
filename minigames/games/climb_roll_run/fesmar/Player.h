#pragma once
#include "engine/draw/particles.h"
#include "engine/physics/physics.h"
#include "minigames/games/climb_roll_run/fesmar/FesmarEnter.h"

namespace Fesmar {

// Braced; charging; giving charge back; in the air; reaching for the walls; just off an iron plate.
enum class AnimatorState { None, Down, Up, Jump, Pause, Slider };
// What was touched: the first value of the event "FootTrigger".
enum class TriggerType { None, Wall, Ice, ParallelBars, Iron, Thorn, Wood, ParallelBarsEnd, ParallelBarsExit, Torus, Score, Ball };
// The tags of the figure's colliders.
constexpr std::string_view CatcherTag = "tag23", BodyTag = "tag24", AnkleTag = "tag25";

// The figure: it charges, jumps and grabs as the finger says, and answers what the tower's pieces report.
class Player : public Component {
public:
    Ref<Collider> leftCollider, rightCollider;  // catch the walls, on only during a grab; it faces us, so its left is the right wall's
    Ref<Animator> anim;
    Ref<RigidBody> rigid;
    Ref<Material> deadMat;
    Ref<SceneObject> smokeEffect, powerEffect;  // at full charge
    Ref<ParticleSystem> powerDashEffect;        // the trail of a jump
    Ref<SceneObject> leftIronEffect, rightIronEffect, leftParallelEffect, rightParallelEffect;
    std::string backAnimName = "back", downAnimName = "catch", downEndAnimName = "catch2", putAnimName = "drop";
    std::string fallAnimName = "droping", shakeAnimName = "shake", parallelAnimName = "shuanggang", jumpAnimName = "jump";
    int currentDrapIndex = 1;  // which of the two ways to fall and to catch
    AnimatorState animState = AnimatorState::None;
    float downProgress = 0, addProgress = 0.1f, addCameraSize = 1;  // the charge; what a step adds to it, and to the field of view
    float normalJumpForce = 15, parallelJumpForce = 10, minVelocity = -8;
    float drapTime = 0.32f;                                           // how long the present grab takes to reach the walls
    bool operateFlag = true, overFlag = false;                        // presses count; it has won or died
    bool IronFlag = false, shuanggangFlag = false, isSlider = false;  // it is on iron, on the bars, on a moving wall
    Ref<Transform> parallel, shuanggang;                              // bars being ridden; bars that go with the next jump

    void Start() override;
    void Update() override;
    void PullDown();
    void PullUp();
    void PointerUp();
    void PointerDown();
    void MoveUp();
    void ContinueFall();
    void FallEnd();
    Value FootTrigger(List<Value> args);
    Value SliderTrigger(List<Value> args);

private:
    bool Charging() const { return animState == AnimatorState::Down || animState == AnimatorState::Up; }
    bool CanCharge() const { return !IronFlag && !overFlag && animState != AnimatorState::Jump && animState != AnimatorState::Pause; }
    bool Shows(const std::string& state) const { return anim->CurrentState().IsName(state); }
    std::string Variant(const std::string& state) const { return state + std::to_string(currentDrapIndex); }
    void Animate(const std::string& state);
    void HoldPose(const std::string& state, float at);
    void PlayFall();
    void Charge(float steps);
    void Hang();
    void EndDash();
    void Catchers(bool on);
    void Sparks(Ref<SceneObject>& left, Ref<SceneObject>& right, Ref<Template> effect);

    void Board(bool moving, Ref<Transform> bars);
    void Ride();
    void LeaveBars(Ref<Transform> bars, float endZ);
    void Slide(Ref<Transform> plate, const std::string& phase);
    void LeaveIron();
    void Die();
};

// The touch area: each small move down or up is a step of the charge.
class TouchControl : public Component {
public:
    Ref<Player> players;
    Vector2 startPos;    // of the last step
    float minValue = 2;  // pixels

    void Awake() override;
    void OnPointerDown(PointerEvent& event) override;
    void OnBeginDrag(PointerEvent& event) override;
    void OnDrag(PointerEvent& event) override;
    void OnPointerUp(PointerEvent&) override;

private:
    Value TakePlayer(List<Value>);
};

}
