#include "minigames/games/app_shell_b/ronfeldo/Tower.h"
#include "minigames/games/app_shell_b/ronfeldo/BattleMgr.h"
#include "minigames/kits/shell_b/Tables.h"

DESCRIBE(RonfeldoEnter::ColliderProxy, engine::Component) {}
DESCRIBE(RonfeldoEnter::PieceItemView, engine::Component) {}

namespace RonfeldoEnter {

void ColliderProxy::OnCollisionEnter(const Collision& other) { EnterAction.Try(other.object); }

// ---- a piece -------------------------------------------------------------------------------------------------------------------

void PieceItemView::SetData(float passHeigh, float power) {
    CurState = ItemViewState::Use;
    overHeigh = passHeigh;
    powerMul = power;
    const auto body = transform->child(0)->object;
    body->layer = LayerByName("L12");
    body->NeedComponent<ColliderProxy>()->EnterAction = {this, &PieceItemView::OnEnterActionEvent};
    mr = body->GetComponent<MeshRenderer>();
    matNormal = mr->sharedMaterial();
    matChoose = shell.assets.Load_Material("PieceChoose");
    rb = body->GetComponent<RigidBody>();
    rb->isKinematic(false);
}

void PieceItemView::OnEnterActionEvent(Ref<SceneObject> obj) {
    if (obj->tag == "Ball") HitBy(obj);
    else if (obj->tag == "Ground" && !std::exchange(isDrop, true)) shell.particles.CreateParticle(ParticleType::Drop_Water, Place());
}

void PieceItemView::HitBy(Ref<SceneObject> ball) {
    const Vector3 at = ball->transform->position();
    shell.particles.CreateParticle(ParticleType::Hit, at);
    shell.SendMsg(SendType::PieceExplosion, at);
    if (rb->object->tag == "Glass") {  // the ball flies on
        shell.particles.CreateParticle(ParticleType::Glass, Place());
        object->SetActive(false);
    } else if (rb->object->tag == "TNT") {
        object->SetActive(false);
        Boom();
        ball->SetActive(false);
    } else {
        ball->SetActive(false);
        const Vector3 force = (at - transform->position()).normalized() * (HIT_FORCE * powerMul);
        LogWarning(Format("力道结果    dir=({:.1f}, {:.1f}, {:.1f})", force.x, force.y, force.z));
        rb->AddForce(force);
    }
    shell.SendMsg(SendType::RemovePiece);
    shell.Coroutine(LevelMgr::Instance()->EndShot(4, true));
    Time::timeScale(2);
}

void PieceItemView::Boom() {
    constexpr float Force = 2000, Radius = 30;
    const Vector3 at = Place();
    shell.particles.CreateParticle(ParticleType::Explosion, at);
    for (auto& collider : Physics::OverlapSphere(at, Radius))
        if (auto body = collider->attachedBody()) body->AddExplosionForce(Force, at, Radius);
}
void PieceItemView::Explosion(Vector3 pos) { rb->AddExplosionForce(powerMul * 500, pos, 40); }

void PieceItemView::Check() {
    const Vector3 p = Place();
    if (std::abs(p.z) > 350 || std::abs(p.x) > 250 || p.y > 250) object->SetActive(false);
}
bool PieceItemView::IsPass() const { return !object->activeSelf() || Place().y < overHeigh; }
bool PieceItemView::IsStatic() const { return !object->activeSelf() || rb->velocity().length() < 0.03f; }
void PieceItemView::SetMat(bool chosen) { mr->sharedMaterial(chosen ? matChoose : matNormal); }

// ---- the tower -----------------------------------------------------------------------------------------------------------------

void TowerItemView::SetData(Ref<SceneObject> level, int number) {
    ItemGO = level;
    ItemGO->transform->position({0, 2.7f, -186.4f});
    row = RefTable<RefChance>::GetRef(number + 1000);
    pieces.clear();
    for (auto& child : ItemGO->transform->children()) {
        if (child->childCount() == 0 || !child->child(0)->GetComponent<RigidBody>()) continue;  // scenery
        pieces.Add(child->object->AddComponent<PieceItemView>());
        pieces.Last()->SetData(GetHeigh(), row ? row->PowerMul : 1);
    }
    ItemGO->SetActive(true);
}

List<Ref<PieceItemView>> TowerItemView::InUse() const {
    auto valid = pieces;
    std::erase_if(valid, [](auto& piece) { return piece->CurState != ItemViewState::Use; });
    return valid;
}
void TowerItemView::Update() {
    for (auto& piece : pieces) piece->Check();
}
void TowerItemView::GetProgress() {
    const auto valid = InUse();
    for (auto& piece : valid)
        if (piece->IsPass()) piece->CurState = ItemViewState::Pass;
    const float ratio = valid.empty() ? 0 : 1 - float(InUse().count()) / float(valid.count());  // of those that still stood
    if (ratio == 1) shell.SendMsg(SendType::GameOver, true);
    shell.SendMsg(SendType::LevelProgressChange, ratio);
}
bool TowerItemView::IsPieceStatic() const {
    return std::ranges::all_of(InUse(), [](auto& piece) { return piece->IsStatic(); });
}
void TowerItemView::SetPieceState(bool isKinematic) {
    for (auto& piece : InUse()) piece->rb->isKinematic(isKinematic);
}
void TowerItemView::PieceExplosion(Vector3 pos) {
    for (auto& piece : InUse()) piece->Explosion(pos);
}
void TowerItemView::SetPieceMat(Ref<SceneObject> chosen) {
    if (BattleMgr::Instance()->state != BattleState::Game) return;
    for (auto& piece : pieces) piece->SetMat(piece->rb->object == chosen);
}
void TowerItemView::ClearData() {
    DestroyNow(ItemGO);
    *this = {};
}

}
