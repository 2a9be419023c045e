/*
 * Runs a board from waiting to cut, and builds the solid piece inside it. Colour tweens write to
 * two members, which Update copies to the material while m_isChange is set. They live in m_twList
 * and are replaced at each change of state, while the tweens of the cut have a list of their own
 * and run on. CreateLine has to come before UpdatePoint, SetStepLineStatus and SetCommon, which
 * use the line directly. Relief turns the same targetIndexList into a mesh.
 */
#include "minigames/games/block_and_path/wisperlo/StepCtrl.h"
#include "engine/draw/assets/mesh.h"
#include "engine/physics/outlines.h"
#include "engine/physics/physics.h"
#include "minigames/games/block_and_path/wisperlo/SawCtrl.h"

using namespace engine;

DESCRIBE(Wisperlo::StepCtrl, Component) {
    FIELDS(targetIndexList, m_fadeTime)
    METHODS(SetStepLineStatus, UpdatePoint, SetChangeStatus, SetCommon, SetCommonStatus, StartSaw, DisappearFx, KillTweens)
}
DESCRIBE(Wisperlo::Relief, Component) { FIELDS(depth, inset) }

namespace Wisperlo {

constexpr float WaitingDepth = 0.9f;  // so that the piece stands out
constexpr Vector3 LinePlace(-7, 7, -2.01f), EffectPlace(-7, 7, -0.5f);
constexpr float FadedThickness = 2;
constexpr const char *Paint = "_Color", *Glow = "_Emission";

void StepCtrl::Awake() {
    m_toCutMeshRenderer = transform->Find("ToCut")->GetComponentInChildren<MeshRenderer>();
    // Colours and scales are read before Start begins to change them; later states return to these
    // values.
    m_initColor = Wood()->GetColor(Paint);
    m_initEmissionColor = Wood()->GetColor(Glow);
    m_insideTran = transform->Find("Inside");
    // Kinematic, so that forces leave the piece alone and only the tweens move it.
    if (auto body = m_insideTran->GetComponentInChildren<RigidBody>()) body->isKinematic(true);
    m_initScale = m_toCutMeshRenderer->transform->localScale();
    m_initInsideScale = m_insideTran->localScale();
    m_toCutMeshRenderer->transform->localScale({m_initScale.x, m_initScale.y, m_initScale.z * WaitingDepth});
}

void StepCtrl::OnDestroy() {
    KillTweens();
    m_twOtherList.Kill();
    // The line hangs on the board's parent, so it wouldn't go with the board.
    if (line_) Destroy(line_->object);
}

// ---- the player's ring ---------------------------------------------------------------------------------------------------------

void StepCtrl::CreateLine() {
    if (line_) return;
    line_ = Instantiate(GameMgr::Instance()->stepLinePrefab, transform->parent())->NeedComponent<ShapePolyline>();
    line_->transform->localPosition(LinePlace);
    SetStepLineStatus(false);
}

void StepCtrl::SetStepLineStatus(bool shown) { line_->object->SetActive(shown); }

void StepCtrl::UpdatePoint(int index, Vector3 pos) {
    // New points are appended whatever their index, so they have to arrive in order from 0.
    if (index < line_->count()) line_->SetPointPosition(index, pos);
    else line_->AddPoint(pos);
}

// ---- colours -------------------------------------------------------------------------------------------------------------------

Tween StepCtrl::Change(Color StepCtrl::*colour, Color from, Color to, float seconds) {
    // Set at once, so that Update can't show an old colour before the tween's first step.
    this->*colour = from;
    auto tween =
        Tweens::Value([from] { return from; }, [self = Ref(this), colour](Color c) { (*self).*colour = c; }, to, seconds, Ref(this))
            .SetEase(Ease::Linear);
    m_twList.Add(tween);
    return tween;
}

void StepCtrl::SetChangeStatus() {
    KillTweens();
    m_isChange = true;
    auto game = GameMgr::Instance();
    // Swings to the main colour and back without end; a full swing takes twice changeTime.
    Change(&StepCtrl::m_changeColor, m_initColor, game->mainColor, game->changeTime).SetLoops(-1, LoopKind::Yoyo);
    Change(&StepCtrl::m_changeEmissionColor, m_initEmissionColor, game->emissionColor, game->changeTime).SetLoops(-1, LoopKind::Yoyo);
}

void StepCtrl::SetCommon() {
    KillTweens();
    m_isChange = true;
    auto common = GameMgr::Instance()->commonMat;
    // Starts from the colour the wood has now, so there is no jump when the waiting swing is
    // broken off halfway.
    Change(&StepCtrl::m_changeColor, Wood()->GetColor(Paint), common->GetColor(Paint), m_fadeTime);
    Change(&StepCtrl::m_changeEmissionColor, Wood()->GetColor(Glow), common->GetColor(Glow), m_fadeTime);
    m_toCutMeshRenderer->transform->localScale(m_initScale);

    // Here left runs from 1 to 0. A line of thickness 1 is 1.5 thick and half transparent at 0.5,
    // and 2 thick when it vanishes. The first thickness is captured because the line's own changes
    // meanwhile.
    auto fade = [line = line_, thickness = line_->thickness](float left) {
        line->thickness = Lerp(FadedThickness, thickness, left);
        for (int i = 0; i < line->count(); ++i) line->SetPointColor(i, Color(1, 1, 1, left));
    };
    m_twList.Add(Tweens::Value([] { return 1.f; }, fade, 0.f, m_fadeTime, line_).SetEase(Ease::Linear).OnComplete([line = line_] {
        line->object->SetActive(false);
    }));
}

void StepCtrl::SetCommonStatus() {
    // Without this, Update would write the last tweened colours over the ones restored below.
    m_isChange = false;
    KillTweens();
    Wood()->SetColor(Paint, m_initColor);
    Wood()->SetColor(Glow, m_initEmissionColor);
}

void StepCtrl::Update() {
    if (!m_isChange) return;
    Wood()->SetColor(Paint, m_changeColor);
    Wood()->SetColor(Glow, m_changeEmissionColor);
}

// ---- the cut -------------------------------------------------------------------------------------------------------------------

void StepCtrl::DisappearFx() {
    auto effect = Instantiate(GameMgr::Instance()->disappearFxObj, transform);
    effect->transform->localPosition(EffectPlace);
}

void StepCtrl::StartSaw() {
    auto wood = m_toCutMeshRenderer->transform;
    // Back from the waiting depth to the full one, in case SetCommon hasn't done it.
    wood->localScale(m_initScale);
    m_twOtherList.Add(
        Tweens::ScaleZ(wood, 0, GameMgr::Instance()->sawTime).SetEase(Ease::Linear).OnComplete({this, &StepCtrl::ComeForward}));
}

void StepCtrl::ComeForward() {
    m_toCutMeshRenderer->object->SetActive(false);
    auto game = GameMgr::Instance();
    // Grows only after the move has ended, and from the stored scale, so the result doesn't depend
    // on the current one.
    auto grow = [self = Ref(this), game] {
        const Vector3 size = self->m_initInsideScale * game->insideBigScale;
        self->m_twOtherList.Add(Tweens::ScaleTo(self->m_insideTran, size, game->insideScaleTime).SetEase(game->scaleLine));
    };
    m_twOtherList.Add(Tweens::MoveZ(m_insideTran, m_insideTran->position().z - game->insideMoveValue, game->insideMoveTime)
                          .SetEase(Ease::Linear)
                          .OnComplete(grow));
}

// ---- the piece -----------------------------------------------------------------------------------------------------------------

static void AddSolid(Mesh& solid, const Outlines& shape, float depth) {
    // Starts from what the mesh already holds, so the parts of a carved outline add up.
    auto vertices = solid.vertices();
    auto triangles = solid.triangles();
    auto add = [&](const List<Vector3>& corners) {  // a convex face, clockwise
        // A fan around the first corner: four corners after 8 vertices give 8, 9, 10 and 8, 10,
        // 11. The triangles must come before the vertices are added, because the count is their
        // base.
        for (int i = 2; i < corners.count(); ++i) triangles.AddRange({vertices.count(), vertices.count() + i - 1, vertices.count() + i});
        vertices.AddRange(corners);
    };
    const Vector3 back(0, 0, depth / 2), front = -back;
    auto rim = shape[0];
    float turn = 0;  // its sign tells the direction of the rim
    for (int i = 0; i < rim.count(); ++i) {
        const Vector2 a = rim[i], b = rim[(i + 1) % rim.count()];
        // Sums to twice the signed area: the unit square gives 2 counterclockwise and -2
        // clockwise. The side faces below need the counterclockwise order to look outwards.
        turn += a.x * b.y - a.y * b.x;
    }
    if (turn < 0) std::ranges::reverse(rim);
    for (int i = 0; i < rim.count(); ++i) {
        const Vector3 a = rim[i], b = rim[(i + 1) % rim.count()];
        add({b + front, b + back, a + back, a + front});
    }
    for (auto& piece : ConvexPieces(shape)) {
        List<Vector3> face;
        for (auto corner : piece) face.Add(Vector3(corner) + back);
        add(face);
        // Moves the face from the back to the front, with depth 4 from z 2 to z -2; reversing it
        // then makes it look the other way.
        for (auto& corner : face) corner += front * 2;
        std::ranges::reverse(face);
        add(face);
    }
    solid.vertices(std::move(vertices));
    solid.triangles(std::move(triangles));
}

// Before the outline of a board that is turned takes the place of its own.
void Relief::Awake() {
    List<Vector2> rim;
    // Reads the places from SawCtrl, whose Init must have filled pointList by now.
    for (int place : GetComponentInParent<StepCtrl>()->targetIndexList) rim.Add(SawCtrl::Instance()->pointList[place]->localPosition());
    List<Outlines> parts{Outlines{rim}};
    if (inset > 0) {
        // Repeating the first point closes the path, so the carving goes all the way round. If
        // Carve gives no result, the full outline stays.
        rim.Add(Vector2(rim[0]));
        parts = Carve(parts[0], {rim}, inset).value_or(parts);
    }
    auto solid = GetComponent<MeshFilter>()->sharedMesh = New<Mesh>();
    for (auto& part : parts) AddSolid(*solid, part, depth);
    solid->RecalculateNormals();
}

}
