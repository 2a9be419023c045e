#include "minigames/kits/shell_a/Ghost.h"
#include "engine/draw/assets/coarse-mesh.h"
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
    List<CombineInstance> plain;  // these become one mesh
    auto Add = [&](Ref<Mesh> mesh, const Matrix4& place, Ref<Material> material) {
        if (textured && material && material->GetTexture("_MainTex")) ghost.meshInfoList.Add({mesh, place, material});
        else plain.Add({mesh, 0, place});
    };
    if (!textured || Copy::Of(*this).bendingGhosts)
        for (auto& figure : GetComponentsInChildren<SkinnedMeshRenderer>()) {
            if (!figure->sharedMesh) {
                LogError("[GhostEffect]CreateGhostShadowObj mesh null!");
                continue;
            }
            auto pose = New<Mesh>();
            figure->BakeMesh(pose);
            Add(pose, Matrix4::TRS(figure->transform->position(), figure->transform->rotation(), Vector3::one), figure->sharedMaterial());
        }
    for (auto& part : GetComponentsInChildren<MeshFilter>()) {
        if (!part->sharedMesh) continue;
        const auto coarser = CoarserThan(*part->sharedMesh);  // nobody looks at a ghost for long
        auto renderer = part->GetComponent<MeshRenderer>();
        Add(coarser.empty() ? part->sharedMesh : coarser.back().mesh, part->transform->localToWorld(),
            renderer ? renderer->sharedMaterial() : nullptr);
    }
    if (!plain.empty()) {
        auto whole = spare_.empty() ? New<Mesh>() : spare_.Take(spare_.count() - 1);
        whole->name("Ghost");
        whole->CombineMeshes(plain);
        ghost.meshInfoList.Add({whole, Matrix4(), {}});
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
    std::erase_if(m_GhostShadowList, [this](auto& ghost) {
        if (ghost.remainingTime > 0) return false;
        if (auto& last = ghost.meshInfoList; !last.empty() && last.Last().mesh->name() == "Ghost") spare_.Add(last.Last().mesh);
        return true;
    });
}

}
