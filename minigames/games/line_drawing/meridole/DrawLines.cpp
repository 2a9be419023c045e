#include "minigames/games/line_drawing/meridole/DrawLines.h"
#include "engine/ui/input.h"
#include "engine/ui/pointer.h"
#include "minigames/kits/small/Stroke.h"

using namespace engine;

DESCRIBE(Meridole::DrawLines, Component) {
    ORDER(-1)  // the others act on what the finger has done
    FIELDS(m_maincamera, m_Line, m_target)
    STATE(nClick, checkCount, ntime, onDraw, bOnsound, lastPos, MovePos)
    METHODS(CheckPosition)
}

namespace Meridole {

constexpr float Thickness = 0.07f, Height = 0.025f;  // of a wall; where its middle is
constexpr float ShortestBox = 0.05f;
constexpr float NearBlock = 40;  // pixels

void DrawLines::Start() { cross = transform->Find("cross"); }

RaycastHit DrawLines::Pointed(int layer) const {
    return Physics::Raycast(m_maincamera->ScreenPointToRay(Input::pointerPosition()), 1500, 1 << layer);
}

void DrawLines::Update() {
    if (root->over()) {
        if (std::exchange(root->isdown, false)) StopDrawing();
        return;
    }
    if (Input::ButtonDown()) Press();
    if (Input::ButtonUp()) Release();
    if (root->isdown) Draw();
}

void DrawLines::Press() {
    checkCount = 0;
    if (IsPointerOverUI()) return;
    if (auto forbidden = Pointed(Layer::NoDrawing)) return Block(forbidden.point);
    auto ground = Pointed(Layer::Ground);
    if (!ground) return;
    lastPos = ground.point;
    root->isdown = true;
    LogInfo(Format("{}nClick", ++nClick));
}

// ---- a stroke grows --------------------------------------------------------------------------------------------------------------

void DrawLines::Draw() {
    if (!std::exchange(onDraw, true)) CreateObject("drawlines", m_Line)->tag = "tag20";
    auto ground = Pointed(Layer::Ground);
    const Vector3 way = lastPos - ground.point;
    const float length = way.length();
    if (!ground || length < ShortestBox) return;
    PlayDrawing();
    checkCount += CheckPosition(ground.point);
    const float yaw = std::atan2(way.x, way.z) * RadToDeg;
    AddBox(ground.point, yaw, {Thickness, length, Thickness}, length / 2);
    if (ry) {  // fills the corner
        const float half = DeltaAngle(*ry, yaw) / 2, angle = std::fabs(half) * DegToRad;
        AddBox(lastPos, *ry + half, {Thickness * std::cos(angle), Thickness * std::sin(angle), Thickness}, 0);
    }
    ry = yaw;
    lastPos = ground.point;
}

void DrawLines::AddBox(Vector3 at, float yaw, Vector3 size, float ahead) {
    auto box = Instantiate(m_target, m_Line->children().Last())->transform;
    box->position({at.x, Height, at.z});
    box->localEulerAngles({0, yaw, 0});
    box->child(0)->localScale(size);
    box->child(0)->localPosition({0, 0, ahead});
}

bool DrawLines::CheckPosition(Vector3 pos) const {
    return std::ranges::any_of(transform->Find("Monster")->children(), [&](auto& attacker) {
        const Vector3 off = attacker->position() - pos;
        return std::fabs(off.x) < 0.05f && std::fabs(off.z) < 0.05f;
    });
}

// ---- and becomes a wall ----------------------------------------------------------------------------------------------------------

void DrawLines::Release() {
    const bool drew = onDraw;
    root->isdown = root->CantDraw = onDraw = bOnsound = false;
    cross->object->SetActive(false);
    StopDrawing();
    auto& strokes = m_Line->children();
    if (kits::GivesWay()) return drew ? DestroyNow(strokes.Last()->object) : void();
    for (auto& stroke : strokes) {
        Harden(stroke);
        MakeBody(strokes.Last()->object);
    }
}

Ref<RigidBody> DrawLines::Sliding(Ref<SceneObject> stroke, float mass) {
    auto body = stroke->NeedComponent<RigidBody>();
    body->useGravity(false);
    body->mass(mass);
    body->constraints(Freeze::PositionY | Freeze::RotationX | Freeze::RotationZ);
    ++root->nDrawtime;
    return body;
}

// Walls that are drawn over the attackers weigh little.
void DrawLines::MakeBody(Ref<SceneObject> stroke) {
    const float mass = checkCount > 15 ? 0.5f : checkCount > 5 ? 1 : 5;
    Sliding(stroke, mass)->collisionDetectionMode(CollisionDetectionMode::ContinuousDynamic);
    LogWarning(Format("交叉数量******{}", checkCount));
    LogWarning(Format("{}ndraw*****{}********{}", root->nDrawtime, stroke->transform->childCount(), mass));
}

// ---- where nothing may be drawn --------------------------------------------------------------------------------------------------

void DrawLines::Block(Vector3 at) {
    root->CantDraw = true;
    root->isdown = false;
    ntime = 0;
    cross->position(at);
    cross->object->SetActive(true);
}

void DrawLines::FixedUpdate() {
    if (!Input::ButtonHeld() || !onDraw || root->CantDraw || root->over()) return;
    auto forbidden = Pointed(Layer::NoDrawing);
    if (!forbidden) return;
    MovePos = Input::pointerPosition();
    Block(forbidden.point);
}

// A blocked stroke goes on when the finger comes back to where it was blocked.
void DrawLines::LateUpdate() {
    if (!root->CantDraw || root->over()) return;
    crossblink();
    StopDrawing();
    const Vector3 finger = Input::pointerPosition(), off = finger - MovePos;
    if (finger == MovePos || (!Pointed(Layer::Around) && !Pointed(Layer::Ground))) return;
    const bool forbidden(Pointed(Layer::NoDrawing));
    cross->object->SetActive(forbidden);
    if (forbidden || !onDraw || std::fabs(off.x) > NearBlock || std::fabs(off.y) > NearBlock) return;
    root->CantDraw = false;
    root->isdown = true;
    bOnsound = false;
    PlayDrawing();
}

void DrawLines::crossblink() {
    if (++ntime >= 60) cross->object->SetActive(ntime > 120);
    if (ntime > 120) ntime = 0;
}

// ---- its sound -------------------------------------------------------------------------------------------------------------------

void DrawLines::PlayDrawing() {
    if (!std::exchange(bOnsound, true)) SoundManager::Ins()->PlaySoundByType(SoundType::DrawLine, true);
}
void DrawLines::StopDrawing() {  // and not the sound of the outcome
    if (auto sounds = SoundManager::Ins(); sounds->audioSource->loop) sounds->StopSound();
}

}
