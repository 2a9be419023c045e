#include "minigames/games/aim_duel_arena/ophrinal/ConeOfSight.h"
#include "engine/draw/assets/mesh.h"
#include "engine/physics/physics.h"

using namespace engine;

DESCRIBE(Ophrinal::ConeOfSight, Component) {
    FIELDS(CloneMat, SightAngle, MaxDistance)
    STATE(m_aDepthBuffer, m_ConeOfSightMat)
    CONSTANTS(BUFFER_SIZE)
    METHODS(UpdateViewDepthBuffer)
}
DESCRIBE(Ophrinal::AlarmLight, Component) {
    STATE(FindTimeRamdom, isWarning)
    METHODS(WarnStrat, WarnStop)
}

namespace Ophrinal {

constexpr float EyeHeight = 0.5f;
constexpr float DrawnHeight = 0.28f;  // it lies below the floor, so that its rays meet who lies there

void ConeOfSight::Start() {
    m_aDepthBuffer.assign(BUFFER_SIZE, -1);
    m_ConeOfSightMat = GetComponent<Renderer>()->material();
    m_ConeOfSightMat->CopyPropertiesFromMaterial(CloneMat);
    auto square = New<Mesh>();  // as far as it reaches
    const float r = MaxDistance, h = DrawnHeight;
    square->vertices({{-r, h, -r}, {-r, h, r}, {r, h, r}, {r, h, -r}});
    square->uv({{0, 0}, {0, 1}, {1, 1}, {1, 0}});
    square->triangles({0, 1, 2, 0, 2, 3});
    GetComponent<MeshFilter>()->mesh(square);
}

// Whose body this bone is part of; none for the player's.
static Ref<SceneObject> HipsOf(Ref<Transform> bone) {
    while (bone && bone->name() != "mixamorig:Hips") bone = bone->parent();
    if (!bone || (bone->parent() && bone->parent()->name().find("Character") != std::string::npos)) return nullptr;
    return bone->object;
}

Ref<SceneObject> ConeOfSight::UpdateViewDepthBuffer() {
    static const int mask = LayerMask({"L12", "L13", "L15", "L14"});
    const Quaternion turn = Quaternion::AngleAxis(transform->eulerAngles().y, Vector3::up);
    const Vector3 eye = transform->position() + Vector3::up * EyeHeight;
    Ref<SceneObject> seen;
    for (int k = 0; k < BUFFER_SIZE; ++k) {
        const float angle = SightAngle * (0.5f - float(k) / BUFFER_SIZE) * DegToRad;
        const Vector3 way(std::cos(angle), 0, std::sin(angle));
        const auto hit = Physics::Raycast(eye, turn * way, MaxDistance, mask);
        static const std::string nobody;
        const std::string& name = hit ? hit.collider->name() : nobody;
        float& depth = m_aDepthBuffer[k] = -1;
        if (name == "Character") seen = hit.collider->object;
        else if (name.find("mixamorig") != name.npos) {
            if (auto hips = HipsOf(hit.collider->transform)) seen = hips;
        } else if (hit && name.find("Enemy") == name.npos) depth = hit.distance / MaxDistance;
    }
    m_ConeOfSightMat->SetFloat("_SightAngle", SightAngle);
    m_ConeOfSightMat->SetFloatArray("_SightDepthBuffer", m_aDepthBuffer);
    Color color = seen ? Color(1, 0, 0) : Color(1, 1, 1);
    color.a = CloneMat->color().a;
    m_ConeOfSightMat->color(color);
    return seen;
}

// ---- the alarm -----------------------------------------------------------------------------------------------------------------

Ref<ParticleSystem> AlarmLight::Flashes() const { return transform->Find("FX_AlarmLightSideValls")->GetComponent<ParticleSystem>(); }

void AlarmLight::Start() {
    isWarning = false;
    Listen(EventDefine::EenemyWarn_Over, &AlarmLight::WarnStop);
    Listen(EventDefine::EenemyWarn_Start, &AlarmLight::WarnStrat);
}

void AlarmLight::Update() {
    if (!isWarning) return;
    FindTimeRamdom += Time::frameTime();
    if (FindTimeRamdom <= 5) return;
    isWarning = false;
    EventManager::Instance().Broadcast(EventDefine::EenemyWarn_Over);
}

void AlarmLight::WarnStrat() {
    isWarning = true;
    FindTimeRamdom = 0;
    Flashes()->Play();
}

void AlarmLight::WarnStop() {
    isWarning = false;
    Flashes()->Stop();
}

}
