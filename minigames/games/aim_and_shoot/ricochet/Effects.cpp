#include "minigames/games/aim_and_shoot/ricochet/Effects.h"
#include "engine/draw/camera.h"
#include "minigames/games/aim_and_shoot/ricochet/LevelGameController.h"

using namespace engine;

DESCRIBE(Pemoski::FXDieControl::ControlMode) { VALUES(Tank, Direct) }
DESCRIBE(Pemoski::FXDieControl, Component) {
    FIELDS(deadFxPrefab, m_rigidBody, m_controlMode, m_interpolation)
    STATE(m_currentV, m_currentH, m_currentDirection)
    METHODS(Die)
}
DESCRIBE(Pemoski::FXETRotation::spaceEnum) { VALUES(Local, World) }
DESCRIBE(Pemoski::FXETRotation, Component) { FIELDS(rotateVector, rotateSpace) }
DESCRIBE(Pemoski::Rope::SegmentSelectionMode) { VALUES(RoundRobin, Random) }
DESCRIBE(Pemoski::Rope::LineOverflowMode) { VALUES(Round, Shrink, Extend) }
DESCRIBE(Pemoski::Rope, Component) {
    FIELDS(SegmentsPrefabs, SegmentsMode, OverflowMode, useBendLimit, bendLimit, HangFirstSegment, HangLastSegment,
           FirstSegmentConnectionAnchor, LastSegmentConnectionAnchor, BreakableJoints, BreakForce, overlapFactor, nodes, EnablePhysics)
}
DESCRIBE(Pemoski::LevelEnter, starter::LevelEnter) {}
DESCRIBE(Pemoski::Text2DOutline, race::Text2DOutline) { STATICS(sOutlineShader) }

namespace Pemoski {

static const bool carried =
    (race::Carry("Pemoski", {&classOf<race::Tweenable>, &classOf<TweenPosition>, &classOf<FXExplosion>, &classOf<FXUtils>,
                             &classOf<UIButton>, &classOf<race::Events>, &classOf<race::VectorUtils>}),
     true);

std::string Text2DOutline::sOutlineShader = "DezoroRevo/Obrenvik/Shader/OutlineText";

void FXDieControl::Die() {
    auto effect = Instantiate(deadFxPrefab, GetComponentInParent<LevelGameController>()->effectArea)->transform;
    effect->localScale(transform->localScale());
    effect->SetPlace(transform->position(), transform->rotation());
    engine::Destroy(object);
}
void FXDieControl::OnCollisionEnter(const Collision& c) {
    if (LayerName(c.object->layer) == "Weapon") Die();
}

void FXDieControl::FixedUpdate() {
    float share = Time::frameTime() * m_interpolation;
    m_currentV = Lerp(m_currentV, Input::Axis("Vertical"), share);
    m_currentH = Lerp(m_currentH, Input::Axis("Horizontal"), share);
    if (m_controlMode != ControlMode::Tank && m_controlMode != ControlMode::Direct) LogError("Unsupported state");
    auto camera = m_controlMode == ControlMode::Direct ? Camera::main() : Ref<Camera>();
    if (!camera) return;
    Vector3 way = camera->transform->forward() * m_currentV + camera->transform->right() * m_currentH;
    way = Vector3(way.x, 0, way.z).normalized() * way.length();
    if (way == Vector3::zero) return;
    m_currentDirection = Vector3::Slerp(m_currentDirection, way, share);
    transform->rotation(Quaternion::LookRotation(m_currentDirection));
}

}
