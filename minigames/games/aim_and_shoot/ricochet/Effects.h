#pragma once
#include "engine/draw/sprite.h"
#include "minigames/kits/race/Buttons.h"
#include "minigames/kits/race/Effects.h"
#include "minigames/kits/race/Text2DOutline.h"
#include "minigames/kits/race/Tweenable.h"
#include "minigames/kits/race/Utilities.h"
#include "minigames/kits/starter/LevelEnter.h"

// Small components that level templates are built from. None takes part in the result.
namespace Pemoski {
using namespace engine;
using race::FXExplosion, race::FXUtils, race::TweenPosition, race::UIButton, race::VectorUtils;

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

class Text2DOutline : public race::Text2DOutline {
public:
    static std::string sOutlineShader;
};

}
