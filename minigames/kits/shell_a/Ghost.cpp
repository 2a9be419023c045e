#include "minigames/kits/shell_a/Ghost.h"
#include "engine/draw/immediate.h"

DESCRIBE(shella::GhostEffect, engine::Component) { FIELDS(m_GhostMaterial) }
DESCRIBE(shella::Ghost, engine::Component) { FIELDS(createTime, alpha, fadeoutTime) }

namespace shella {

void Ghost::Update() {
    if (!Slides()) time = 0;
    else if (++time >= createTime) {
        time = 0;
        GetComponent<GhostEffect>()->CreateGhostEffectObject(Color(1, 1, 1), alpha, fadeoutTime);
    }
}

void GhostEffect::OnEnable() {
    if (m_GhostMaterial) return;
    LogError(Format("[GhostEffect](OnEnable) ghostMaterial is null:[{}]", name()));
    enabled(false);
}

void GhostEffect::CreateGhostEffectObject(Color color, float alpha, float fadeoutTime) {
    GhostObject ghost{.color = color, .originAlpha = alpha, .totalTime = fadeoutTime, .remainingTime = fadeoutTime};
    for (auto& part : GetComponentsInChildren<MeshFilter>())
        if (part->sharedMesh) ghost.meshInfoList.Add({part->sharedMesh, part->transform->localToWorld()});
    m_GhostShadowList.Add(ghost);
}

void GhostEffect::Update() {
    for (auto& ghost : m_GhostShadowList) {
        ghost.remainingTime -= Time::frameTime();
        PropertyBlock block;
        block.SetColor("_Color", ghost.color);
        block.SetFloat("_Alpha", ghost.originAlpha * std::max(ghost.remainingTime / ghost.totalTime, 0.f));
        for (auto& part : ghost.meshInfoList) DrawMesh(part.mesh, part.matrix, m_GhostMaterial, object->layer, block);
    }
    std::erase_if(m_GhostShadowList, [](auto& ghost) { return ghost.remainingTime <= 0; });
}

}
