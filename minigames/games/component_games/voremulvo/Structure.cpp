/*
 * Gives the structure its physics, and also runs the ball box and the ropes. A bar takes its two
 * ends from Join or, if placed beforehand, from its transforms in Start. In each physics step it
 * is laid between its ends and pushes them until their distance is close to sLength; then it locks
 * and springs take over. OnFixed is a later and separate step that makes points and bars static. A
 * rope is a chain of hinged links from A to B with a line drawn through them.
 */
#include "minigames/games/component_games/voremulvo/Structure.h"
#include "engine/animation/tween.h"
#include "engine/draw/screen.h"
#include "engine/math/usable.h"
#include "minigames/games/component_games/voremulvo/Level.h"

DESCRIBE(DezoroRevo::VoRemulvo::EPointType) { VALUES(Normal, Finish, Prop) }
DESCRIBE(DezoroRevo::VoRemulvo::VoRemulvoPoint, trelm::TrelmMono) {
    FIELDS(rig2D, type, isActive, normalSprite, blackSprite, isMainPoint)
    STATE(listConLines, listConPoints, isConnected, isFixed)
    METHODS(SetNormal, SetBlack, OnFixed)
}
DESCRIBE(DezoroRevo::VoRemulvo::VoRemulvoLine, trelm::TrelmMono) {
    FIELDS(startPos, endtPos, sLength, force, capCol2d, shapesLine, blackLine)
    STATE(m_startPoint, m_endPoint, isStatic, rigA, rigB, joint2ds, isFixed)
    METHODS(UpdateLine, UpdateNode, UpdateLineRenderer, OnFixed)
}
DESCRIBE(DezoroRevo::VoRemulvo::VoRemulvoPointBox, trelm::TrelmMono) {
    FIELDS(sp)
    STATE(isWarning)
    METHODS(SetFade, ResetFade, Warning, StopeWarning, ColorChange)
}
DESCRIBE(DezoroRevo::VoRemulvo::VoRemulvoHpoint, trelm::TrelmMono) { FIELDS(sp) }
DESCRIBE(DezoroRevo::VoRemulvo::Direction) { VALUES(AB, BA) }
DESCRIBE(DezoroRevo::VoRemulvo::VoRemulvoRope, trelm::TrelmMono) {
    FIELDS(A, B, precision, HPoint, order, _direction)
    STATE(pointNum, points, _lineRenderer, isBreak, paths)
    METHODS(CreatPoint, UpdateLineRenderer, RopeBreak)
}

namespace DezoroRevo::VoRemulvo {

// An absolute difference from sLength, not a share of it.
constexpr float Tolerance = 0.01f;                 // of a bar's length
constexpr float StiffDrag = 200, SettledDrag = 1;  // of points whose bar is still pushing, and then

// ---- points ----------------------------------------------------------------------------------------------------------------------

void VoRemulvoPoint::Show(bool black) {
    if (normalSprite) normalSprite->SetActive(!black);
    if (blackSprite) blackSprite->SetActive(black);
}

void VoRemulvoPoint::OnFixed() {
    // Bars share their points, so a point may be asked more than once; the effect is played only
    // the first time.
    if (isFixed) return;
    SetBlack();
    rig2D->bodyType(BodyType2D::Static);
    PlayEffect("02_lianjiedian", 0.8f, transform->position(), Vector3(0.8f, 0.8f, 1));
    isFixed = true;
}

// ---- bars ------------------------------------------------------------------------------------------------------------------------

Quaternion Upwards(Vector3 direction) { return Quaternion::Euler({0, 0, Vector2::SignedAngle(Vector2::up, direction)}); }

// Neither end may be none. Start later reads the same values from the two transforms, so a joined
// bar is complete before its first turn. The order counts: the bar's own position is that of its
// start.
void VoRemulvoLine::Join(Ref<VoRemulvoPoint> start, Ref<VoRemulvoPoint> end) {
    startPos = start->transform;
    endtPos = end->transform;
    m_startPoint = start;
    m_endPoint = end;
    rigA = start->rig2D;
    rigB = end->rig2D;
    UpdateLineRenderer();  // its first turn may come after this frame's picture
}

void VoRemulvoLine::Start() {
    if (startPos && endtPos) {
        rigA = startPos->GetComponent<RigidBody2D>();
        rigB = endtPos->GetComponent<RigidBody2D>();
        m_startPoint = startPos->GetComponent<VoRemulvoPoint>();
        m_endPoint = endtPos->GetComponent<VoRemulvoPoint>();
    }
    // The bar's collider runs from one end to the other and so overlaps both points; without this
    // they would push each other away.
    for (auto& body : {rigA, rigB})
        if (auto collider = body ? body->GetComponent<Collider2D>() : nullptr) Physics2D::IgnoreCollision(capCol2d, collider);
    joint2ds = GetComponents<SpringJoint2D>();
    // The springs stay off while UpdateNode does the pushing, and get their bodies only in LockIn.
    // Gravity is off for the same time because UpdateLine sets the bar's place itself.
    for (auto& joint : joint2ds) joint->enabled(false);
    GetComponent<RigidBody2D>()->gravityScale(0);
    UpdateLine();
}

void VoRemulvoLine::FixedUpdate() {
    // isFixed and isStatic differ: isFixed means the length has settled and the springs hold the
    // bar, isStatic that it no longer moves at all.
    if (!isStatic) {
        UpdateLine();
        UpdateNode();
    }
}

void VoRemulvoLine::UpdateLine() {
    if (isFixed || !startPos || !endtPos) return;
    const float length = way().length();
    transform->SetPlace(startPos->position(), Upwards(way()));
    GetComponent<RigidBody2D>()->velocity({});  // it may be pressed against rock, and would fly off
    // The bar's origin is at its start, so the collider is shifted by half its length: for a
    // length of 2 it gets height 2 and offset 1. Its width is kept.
    capCol2d->size({capCol2d->size().x, length});
    capCol2d->offset({capCol2d->offset().x, length / 2});
}

void VoRemulvoLine::UpdateNode() {
    if (isFixed || !rigA || !rigB) return;
    const float length = way().length(), tooLong = length - sLength;
    // The root keeps small errors from fading out too early: an error of 1% of the length still
    // gives 10% of force. With sLength 2 and a length of 2.5 it is the root of 0.2, about 0.45 of
    // force; at length 1 or less, the full force. The lower bound avoids dividing by zero when
    // both ends coincide.
    const float push = force * std::sqrt(Clamp01(std::abs(tooLong) / std::max(length, 0.0001f)));
    // Too long draws the ends together, too short drives them apart; the second body gets the
    // opposite force.
    const Vector2 pull = way().normalized() * (tooLong > 0 ? push : tooLong < 0 ? -push : 0);
    rigA->AddForce(pull);
    rigB->AddForce(-pull);
    if (std::abs(tooLong) < Tolerance) LockIn();
    // This has to follow LockIn: once isFixed is set, UpdateNode returns early, so this is the
    // last step in which this bar can lower the drag.
    for (auto& body : {rigA, rigB}) body->drag(isFixed ? SettledDrag : StiffDrag);
}

// From here UpdateLine no longer places the bar, so it gets gravity and hangs on its two springs,
// the first tied to the start and the second to the end. With fewer than two springs it is locked
// without them.
void VoRemulvoLine::LockIn() {
    isFixed = true;
    GetComponent<RigidBody2D>()->gravityScale(1);
    if (joint2ds.count() < 2) return;
    joint2ds[0]->connectedBody(rigA);
    joint2ds[1]->connectedBody(rigB);
    for (auto& joint : joint2ds) joint->enabled(true);
}

// The bar is turned, but its line is drawn in the scene's directions.
void VoRemulvoLine::UpdateLineRenderer() {
    if (!startPos || !endtPos) return;
    shapesLine->start = startPos->position() - transform->position();
    shapesLine->end = endtPos->position() - transform->position();
    // Turning the line back by the bar's own angle cancels it: a bar at 30 degrees gets a line at
    // -30, so plain differences of positions can serve as its ends.
    shapesLine->transform->localEulerAngles({0, 0, -transform->localEulerAngles().z});
}

// A bar may be frozen before it has locked; it then keeps the length it has at that moment.
void VoRemulvoLine::OnFixed() {
    for (auto& joint : joint2ds) joint->enabled(false);
    GetComponent<RigidBody2D>()->bodyType(BodyType2D::Static);
    shapesLine->color = blackLine;
    isStatic = true;
}

// ---- the box ---------------------------------------------------------------------------------------------------------------------

void VoRemulvoPointBox::Start() {
    const auto level = GetMgr<TrelmLevelMgr>()->curLevel;
    const float wider = Screen::aspect() / UsualShape;
    const Vector3 place = transform->position();
    // Levels with an index below 3 scale x and y with the screen; later ones, or no level, keep x
    // and divide y. With wider at 1.5, (2, -3) becomes (3, -4.5) in the first case and (2, -2) in
    // the second.
    const bool first = level && level->levelIndex < 3;
    transform->position(first ? Vector3(place.x * wider, place.y * wider, place.z) : Vector3(place.x, place.y / wider, place.z));
}

void VoRemulvoPointBox::FadeTo(float alpha) {
    for (auto& sprite : GetComponentsInChildren<SpriteRenderer>()) Tweens::FadeTo(sprite, alpha, 0.5f);
}

void VoRemulvoPointBox::Warning() {
    if (std::exchange(isWarning, true)) return;
    ColorChange();
    // The method is called by its name, so renaming it means changing the text here and in
    // StopeWarning. One flash lasts 0.5 + 0.5 seconds, so a repeat each second joins up without a
    // gap.
    CallEvery("ColorChange", 1, 1);
}

void VoRemulvoPointBox::StopeWarning() {
    // Only further flashes are cancelled; one that is running still fades back to white.
    if (std::exchange(isWarning, false)) CancelCalls("ColorChange");
}

void VoRemulvoPointBox::ColorChange() {
    Tweens::Sequence().Append(Tweens::ColorTo(sp, Color::red, 0.5f)).Append(Tweens::ColorTo(sp, Color::white, 0.5f));
}

// ---- ropes -----------------------------------------------------------------------------------------------------------------------

void VoRemulvoRope::Start() {
    _lineRenderer = GetComponent<LineRenderer>();
    _lineRenderer->sortingOrder = order;
    CreatPoint();
}

void VoRemulvoRope::CreatPoint() {
    const Vector3 from = A->position(), way = B->position() - from;
    // The lower bound on precision avoids dividing by zero, and at least two points leave one link
    // besides B. A distance of 5 with precision 0.5 gives 10 points: nine new links and B itself.
    pointNum = Bounded(std::max(2, RoundToInt(Vector2(way).length() / std::max(precision, 0.01f))), 1000);
    points.clear();
    for (int i = 0; i < pointNum; ++i) {
        const bool last = i == pointNum - 1;
        const auto link = last ? B->object : Instantiate(HPoint, from + way * (float(i + 1) / float(pointNum)), transform->rotation());
        // Each link hangs on the one before it, the first on A. B is used as the last link, so it
        // too needs a hinge and a VoRemulvoHpoint, but it keeps its own parent.
        link->GetComponent<HingeJoint2D>()->connectedBody((i ? points[i - 1]->transform : A)->GetComponent<RigidBody2D>());
        if (!last) link->transform->SetParent(transform);
        if (auto sprite = link->GetComponent<VoRemulvoHpoint>()->sp) sprite->object->SetActive(false);
        points.Add(link);
    }
    paths.clear();
    for (auto& point : points) paths.Add(point->transform);
    // Only paths is turned round; points stays in order from A to B, as the drawn line needs it.
    if (_direction == Direction::BA) std::ranges::reverse(paths);
}

void VoRemulvoRope::UpdateLineRenderer() {
    if (isBreak || points.empty()) return;
    // A is not among the points, so the line has to begin with it.
    List<Vector3> line{A->position()};
    for (auto& point : points) line.Add(point->transform->position());
    line.Add(B->position());
    _lineRenderer->positions = line;
}

// The target is expected to be one of the links. Setting isBreak stops further updates of the
// line, which is hidden; the links' own sprites, switched off until now, appear in its place and
// fade out.
void VoRemulvoRope::RopeBreak(Ref<Transform> target) {
    isBreak = true;
    if (auto hinge = target->GetComponent<HingeJoint2D>()) hinge->enabled(false);
    target->object->SetActive(false);
    _lineRenderer->enabled(false);
    for (auto& point : points)
        if (auto sprite = point->GetComponent<VoRemulvoHpoint>()->sp) {
            sprite->object->SetActive(true);
            Tweens::FadeTo(sprite, 0, 0.75f);
        }
}

}
