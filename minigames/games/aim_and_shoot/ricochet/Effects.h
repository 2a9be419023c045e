#pragma once
#include "engine/draw/particles.h"
#include "engine/draw/sprite.h"
#include "engine/physics/physics.h"
#include "engine/ui/pointer.h"
#include "minigames/kits/starter/LevelEnter.h"

// Small components that level templates are built from. None takes part in the result.
namespace Pemoski {
using namespace engine;

// Breaks its object: an effect takes its place. Where there are keys, they move its aim about.
class FXDieControl : public Component {
public:
    enum class ControlMode { Tank, Direct };

    Ref<Template> deadFxPrefab;
    Ref<RigidBody> m_rigidBody;
    ControlMode m_controlMode = ControlMode::Tank;
    float m_currentV = 0, m_currentH = 0, m_interpolation = 10;
    Vector3 m_currentDirection;

    void Die();
    void OnCollisionEnter(const Collision& c) override;
    void FixedUpdate() override;
};

class FXETRotation : public Component {
public:
    enum class spaceEnum { Local, World };
    Vector3 rotateVector;  // degrees a second
    spaceEnum rotateSpace = spaceEnum::Local;
    void Update() override { transform->Rotate(rotateVector * Time::frameTime(), rotateSpace == spaceEnum::World); }
};

// Pushes the bodies around it.
class FXExplosion : public Component {
public:
    int layerMask = -1;
    bool explodeOnStart = false;
    Vector3 offset;
    float radius = 5;
    Vector2 forceRange{500, 1000};
    float upward = 1;

    void Start() override {
        if (explodeOnStart) Explode();
    }
    void Explode();
};

// Switches objects and effects on and off together, by hand or after a time.
class FXUtils : public Component {
public:
    List<Ref<SceneObject>> gameObjects;
    List<Ref<ParticleSystem>> particleSystems;
    bool isPlaying = true;
    bool enableAutoDestroy = false, enableAutoEnable = false;
    float autoDestroyTime = 0, autoDestroyDelay = 0, autoDestroyTimer = 0, autoEnableTime = 0, autoEnableTimer = 0;

    bool IsPlaying() const { return isPlaying; }
    void IsPlaying(bool v);
    void Destroy();
    void PlayOnce();
    void Update() override;
};

// A button without looks of its own.
class UIButton : public Component {
public:
    Event<> PointerEnter, PointerExit, PointerDown, PointerUp, PointerClick, PointerClickDouble, PointerMove;
    std::string eventName;  // goes out on the game's event bus with each click

    void OnPointerEnter(PointerEvent&) override { PointerEnter(); }
    void OnPointerExit(PointerEvent&) override { PointerExit(); }
    void OnPointerDown(PointerEvent&) override { PointerDown(); }
    void OnPointerUp(PointerEvent&) override { PointerUp(); }
    void OnPointerClick(PointerEvent& e) override;
    void Update() override;  // the arrow keys, while it is selected
};

struct Events {
    static constexpr const char *GAME_STATE_CHANGED = "game_state_changed", *INPUT_POINTER_DOWN = "input_pointer_down",
                                *INPUT_POINTER_UP = "input_pointer_up", *INPUT_POINTER_MOVE = "input_pointer_move",
                                *UI_OPTIONS_OPEN = "ui_options_open", *UI_OPTIONS_CLOSE = "ui_options_close",
                                *UI_BUTTON_PAUSE = "ui_button_pause", *UI_BUTTON_SWITCH_AUDIO = "ui_button_switch_audio",
                                *UI_BUTTON_SWITCH_HAPTIC = "ui_button_switch_haptic",
                                *UI_BUTTON_SELECTOR_QUALITY = "ui_button_selector_quality";
    static std::map<std::string, Event<>> bus;  // the game itself listens to none
};

// The settings of a rope in the flat world. Its links, joints and bodies are objects of the template.
class Rope : public Component {
public:
    enum class SegmentSelectionMode { RoundRobin, Random };
    enum class LineOverflowMode { Round, Shrink, Extend };

    List<Ref<SpriteRenderer>> SegmentsPrefabs;
    SegmentSelectionMode SegmentsMode = SegmentSelectionMode::RoundRobin;
    LineOverflowMode OverflowMode = LineOverflowMode::Round;
    bool useBendLimit = true;
    int bendLimit = 45;
    bool HangFirstSegment = false, HangLastSegment = false;
    Vector2 FirstSegmentConnectionAnchor, LastSegmentConnectionAnchor;
    bool BreakableJoints = false;
    float BreakForce = 100, overlapFactor = 0;
    List<Vector3> nodes{{-3, 0, 0}, {3, 0, 0}};
    bool EnablePhysics = true;
};

// A list of level buttons.
class LevelEnter : public starter::LevelEnter {};

// Flat vectors by length and direction; angles in radians unless named otherwise. The setters change what they are given.
struct VectorUtils {
    static float GetRad(Vector2 v) { return std::atan2(v.y, v.x); }
    static float GetDeg(Vector2 v) { return GetRad(v) * 57.29578f; }
    static Vector2 ClampMag(Vector2& v, float mag) { return SetMag(v, Clamp(v.length(), 0.f, mag)); }
    static Vector2 SetMag(Vector2& v, float mag) { return SetRadMag(v, GetRad(v), mag); }
    static Vector2 SetRad(Vector2& v, float rad) { return SetRadMag(v, rad, v.length()); }
    static Vector2 SetDeg(Vector2& v, float deg) { return SetRad(v, deg * 0.017453292f); }
    static Vector2 SetRadMag(Vector2& v, float rad, float mag) { return v = Vector2(std::cos(rad), std::sin(rad)) * mag; }
    static float Random(Vector2 range);
    static int Random(int from, int to);  // both included
    static float PercentOf(Vector2 range, float value) { return (value - range.x) / (range.y - range.x); }
    static float PercentBy(Vector2 range, float percent) { return range.x + (range.y - range.x) * percent; }
};

}
