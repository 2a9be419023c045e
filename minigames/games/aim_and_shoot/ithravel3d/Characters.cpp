#include "minigames/games/aim_and_shoot/ithravel3d/Characters.h"
#include "engine/animation/tween.h"
#include "engine/device/haptics.h"
#include "minigames/games/aim_and_shoot/ithravel3d/GameManager.h"

using namespace engine;

DESCRIBE(Ithravel3D::Character, Component) {
    FIELDS(m_ParticleSystem, m_Faces, m_SkinnedMeshRenderers)
    STATE(isDead)
}
DESCRIBE(Ithravel3D::Ithravel3DEnemy, Ithravel3D::Character) { METHODS(DelaySetTrigger) }
DESCRIBE(Ithravel3D::Ithravel3DHostage, Ithravel3D::Character) { FIELDS(m_HelpObj, m_DressSMRenderer) }

namespace Ithravel3D {

void Character::Start() {
    outline = GetComponent<PolygonCollider2D>();
    m_BoxCollider2D = GetComponent<BoxCollider2D>();
    m_Animator = GetComponentInChildren<Animator>();
    m_AudioSource = GetComponent<AudioSource>();
    m_AudioSource->volume = Ithravel3DEnter::SEVolume;
    m_BoxCollider2D->enabled(false);
}

void Character::OnCollisionEnter2D(const Collision2D& hit) {
    if (isDead || hit.contacts.empty() || (hit.object->layer != PieceLayer && hit.object->layer != MissileLayer)) return;
    Vector3 point = hit.contacts[0].point;
    auto look = hit.object->GetComponentInChildren<MeshRenderer>();
    if (hit.collider->object->tag == DeadlyTag ||
        Crushed(transform->InverseTransformPoint(point).y, look ? look->bounds().size.length() : 0))
        Dead(point, false);
}

void Character::ShowDeath(Vector3 place) {
    m_BoxCollider2D->enabled(true);
    outline->enabled(false);
    m_ParticleSystem->transform->position(place);
    m_ParticleSystem->Play();
    Haptics::PlayPreset(HapticPreset::Selection);
    Sounds()->PlayOneShotSE(m_AudioSource, Sounds()->StoneSE);
    m_Animator->SetTrigger("Dead");
    ShowFace(1);
    for (auto& part : m_SkinnedMeshRenderers) part->material(Manager()->m_GrayMaterial);
}

void Character::ShowFace(int face) {
    m_Faces[0]->SetActive(false);
    m_Faces[face]->SetActive(true);
}

// ---- enemies -------------------------------------------------------------------------------------------------------------------

void Ithravel3DEnemy::Start() {
    Manager()->AddEnemy();
    Character::Start();
}

void Ithravel3DEnemy::Update() {
    Vector3 seen = Manager()->m_Camera->WorldToViewportPoint(transform->position());
    if (isDead || (seen.z > 0 && seen.y >= 0 && seen.y <= 1 && seen.x >= -0.04f && seen.x <= 1.04f)) return;
    isDead = true;
    Manager()->GameEnd(false, 0.3f);
}

bool Ithravel3DEnemy::Crushed(float height, float size) const {
    bool crushed = height > 0.2f && size > 0.6f && (size > 0.7f || height > 1.2f);
    if (crushed) LogInfo(Format("大小：{}", size));
    return crushed;
}

void Ithravel3DEnemy::Dead(Vector3 _Pos, bool) {
    if (std::exchange(isDead, true)) return;
    Vector3 at = transform->InverseTransformPoint(_Pos);
    LogInfo(Format("击中位置：({:.1f}, {:.1f}, {:.1f})", at.x, at.y, at.z));
    LogInfo("击中了敌人");
    Sounds()->PlayOneShotSE(m_AudioSource, Sounds()->BadGuySE);
    ShowDeath(_Pos);
    Manager()->KillEnemy();
}

void Ithravel3DEnemy::DelaySetTrigger() {
    GetComponent<RigidBody2D>()->bodyType(BodyType2D::Static);
    outline->isTrigger(true);
}

// ---- hostages ------------------------------------------------------------------------------------------------------------------

void Ithravel3DHostage::Start() {
    Character::Start();
    Manager()->HostagePC.Add(Ref(this));
    Manager()->AddEventListener("HideHelpObj", {this, &Ithravel3DHostage::HideHelpObj});
    m_HelpObj->transform->localScale(Vector3::one * 0.5f);
    Tweens::ScaleTo(m_HelpObj->transform, 0.3f, 1).SetLoops(-1, LoopKind::Yoyo);
    Sounds()->NowPlaySE(m_AudioSource, Sounds()->GirlSE);
}

void Ithravel3DHostage::Dead(Vector3 _Pos, bool _isMove) {
    if (Manager()->IsGameEnd || std::exchange(isDead, true)) return;
    if (_isMove) transform->Translate(Vector3::down * 0.5f, true);
    ShowDeath(_Pos);
    std::ranges::fill(m_DressSMRenderer->sharedMaterials, Manager()->m_GrayMaterial);
    Manager()->KillHostage();
}

void Ithravel3DHostage::SetGameEnd() {
    m_Animator->SetBool("IsVictory", true);
    ShowFace(2);
}

}
