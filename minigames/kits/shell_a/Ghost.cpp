#include "minigames/kits/shell_a/Ghost.h"
#include "engine/draw/immediate.h"

DESCRIBE(shella::GhostEffect, engine::Component) {
    FIELDS(m_GhostMaterial)
    METHODS(CreateGhostEffectObject, CleanUp)
}
DESCRIBE(shella::Ghost, engine::Component) {
    FIELDS(createTime, fresnelStrength, fresnelColorStrength, alpha, fadeoutTime, mainTexStrength)
}

namespace shella {

void Ghost::Update() {
    if (!Slides()) time = 0;
    else if (++time >= createTime) {
        time = 0;
        GetComponent<GhostEffect>()->CreateGhostEffectObject(Color(1, 1, 1), fresnelStrength, fresnelColorStrength, alpha, fadeoutTime,
                                                             mainTexStrength);
    }
}

void GhostEffect::OnEnable() {
    if (m_GhostMaterial) return;
    LogError(Format("[GhostEffect](OnEnable) ghostMaterial is null:[{}]", name()));
    enabled(false);
}

void GhostEffect::CreateGhostEffectObject(Color color, float fresnelStrength, float fresnelColorStrength, float alpha, float fadeoutTime,
                                          float mainTexStrength) {
    GhostObject ghost{.color = color,
                      .fresnelStrength = fresnelStrength,
                      .originFresnelColorStrength = fresnelColorStrength,
                      .originAlpha = alpha,
                      .originMainTexStrength = mainTexStrength,
                      .totalTime = fadeoutTime,
                      .remainingTime = fadeoutTime};
    const bool textured = mainTexStrength > 0;
    List<CombineInstance> bent;
    if (!textured || Copy::Of(*this).bendingGhosts)
        for (auto& figure : GetComponentsInChildren<SkinnedMeshRenderer>()) {
            if (!figure->sharedMesh) {
                LogError("[GhostEffect]CreateGhostShadowObj mesh null!");
                continue;
            }
            auto pose = New<Mesh>();
            figure->BakeMesh(pose);
            const Matrix4 place = Matrix4::TRS(figure->transform->position(), figure->transform->rotation(), Vector3::one);
            if (textured) ghost.meshInfoList.Add({pose, place, figure->sharedMaterial()});
            else bent.Add({pose, 0, place});
        }
    if (!bent.empty()) {
        auto whole = New<Mesh>();
        whole->name("Ghost");
        whole->CombineMeshes(bent);
        ghost.meshInfoList.Add({whole, Matrix4(), {}});
    }
    for (auto& part : GetComponentsInChildren<MeshFilter>()) {
        auto renderer = part->GetComponent<MeshRenderer>();
        if (part->sharedMesh)
            ghost.meshInfoList.Add({part->sharedMesh, part->transform->localToWorld(), renderer ? renderer->sharedMaterial() : nullptr});
    }
    m_GhostShadowList.Add(std::move(ghost));
}

void GhostEffect::Update() {
    for (auto& ghost : m_GhostShadowList) {
        ghost.remainingTime -= Time::frameTime();
        const float left = std::max(0.f, ghost.remainingTime / ghost.totalTime), texture = ghost.originMainTexStrength * left;
        PropertyBlock block;
        block.SetColor("_Color", ghost.color);
        block.SetFloat("_FresnelStrength", ghost.fresnelStrength);
        block.SetFloat("_FresnelColorStrength", ghost.originFresnelColorStrength * left);
        block.SetFloat("_Alpha", ghost.originAlpha * left);
        if (texture > 0) block.SetFloat("_MainTexStrength", texture);
        for (auto& part : ghost.meshInfoList) {
            block.textures.clear();
            if (auto picture = texture > 0 && part.material ? part.material->GetTexture("_MainTex") : nullptr)
                block.SetTexture("_MainTex", picture);
            DrawMesh(part.mesh, part.matrix, m_GhostMaterial, object->layer, block);
        }
    }
    std::erase_if(m_GhostShadowList, [](auto& ghost) { return !(ghost.remainingTime > 0); });
}

}
