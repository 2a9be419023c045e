#include "minigames/games/aim_and_shoot/ithravel3d/Laser.h"
#include "engine/ui/input.h"
#include "minigames/games/aim_and_shoot/ithravel3d/GameManager.h"

using namespace engine;

DESCRIBE(Ithravel3D::Ithravel3DPlayer, Component) {
    ORDER(-2)  // stamps, then carving, then who is out of play
    FIELDS(m_FireParticle, m_PlayerAnimator, m_camera, m_Materials, m_Hand01, m_Hand02)
    STATE(m_StartPos)
}
DESCRIBE(Ithravel3D::Ithravel3DCutMesh, Component) { METHODS(Push) }
DESCRIBE(Ithravel3D::Ithravel3DPoolManager, Component) {
    FIELDS(m_CutMesh)
    VIEWS(Ins)
}

namespace Ithravel3D {

constexpr float StampSpacing = 0.01f, BeamReach = 999;

void Ithravel3DPlayer::Start() {
    if (!m_camera) m_camera = Manager()->m_Camera;
    m_FireParticle->SetActive(false);
    for (auto hand : {m_Hand01, m_Hand02}) hand->material(m_Materials[Ithravel3DEnter::Instance()->environment()]);
}

void Ithravel3DPlayer::FixedUpdate() {
    auto game = Manager();
    bool over = game->IsClickObj(Input::pointerPosition(), game->GameUIBKImg), held = Input::ButtonHeld();
    if (Input::ButtonDown()) aims_ = over;
    bool fires = over && held && aims_ && !game->IsGameEnd;
    m_FireParticle->SetActive(fires);
    if (over || game->IsGameEnd) m_PlayerAnimator->SetBool("isFire", fires);
    if (game->IsGameEnd) return;
    if (!fires) return Sounds()->StopRaySE(game->m_AudioSource);
    auto hit = UnderFinger();
    if (!hit) return;
    if (Input::ButtonDown()) m_StartPos = hit.point;
    Sounds()->PlayRaySE(game->m_AudioSource);
    game->EventTrigger("HideHelpObj");
    game->EventTrigger("RBFreezeNone");
    Burn(hit.point);
}

void Ithravel3DPlayer::LateUpdate() {  // steps alone would move the beam unevenly under an even finger
    if (!m_FireParticle->activeSelf()) return;
    if (const auto hit = UnderFinger()) PointAt(hit.point);
}

RaycastHit Ithravel3DPlayer::UnderFinger() const {
    return Physics::Raycast(m_camera->ScreenPointToRay(Input::pointerPosition()), BeamReach);
}

void Ithravel3DPlayer::PointAt(Vector3 point) {
    transform->LookAt(point);
    m_FireParticle->transform->localScale({1, 1, Vector3::Distance(transform->position(), point)});
}

void Ithravel3DPlayer::Burn(Vector3 point) {
    PointAt(point);
    Vector3 from = std::exchange(m_StartPos, point);
    int count = from == Vector3::zero ? 0 : int(Vector3::Distance(from, point) / StampSpacing);
    for (int i = 0; i < count; ++i)
        Ithravel3DPoolManager::Ins()->GetObj()->transform->position(Vector3::Lerp(from, point, float(i) / float(count)));
}

void Ithravel3DCutMesh::Push() { Ithravel3DPoolManager::Ins()->PushObj(object); }

Ref<SceneObject> Ithravel3DPoolManager::GetObj() {
    auto stamp = m_PoolList.empty() ? Instantiate(m_CutMesh, transform) : m_PoolList.Take(0);
    stamp->name(m_CutMesh->name());
    stamp->SetActive(true);
    hot.Add(stamp);
    return stamp;
}

void Ithravel3DPoolManager::PushObj(Ref<SceneObject> _Obj) {
    _Obj->SetActive(false);
    _Obj->transform->position({100, 100, 100});
    hot.Remove(_Obj);
    m_PoolList.Add(_Obj);
}

List<List<Vector2>> Ithravel3DPoolManager::Strokes() const {
    List<List<Vector2>> strokes;
    for (auto& stamp : hot) {
        Vector2 place = stamp->transform->position();
        if (strokes.empty() || Vector2::Distance(strokes.back().back(), place) > radius()) strokes.emplace_back();
        auto& stroke = strokes.back();
        // A corner in each stamp would only make the outlines long.
        if (stroke.count() > 1 && Vector2::Distance(stroke[stroke.count() - 2], place) < radius()) stroke.pop_back();
        stroke.Add(place);
    }
    return strokes;
}

}
