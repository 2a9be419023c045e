#include "minigames/host/luagames/ombrikel/HeightFog.h"
#include "engine/core/begins-anew.h"
#include "engine/draw/assets/material.h"

DESCRIBE(tqombrikel::FogMode) { VALUES(Multiple, Additive) }
DESCRIBE(tqombrikel::FogData) { FIELDS(FOG_PARAMS) }
DESCRIBE(tqombrikel::FogShaderParams) { STATICS(FOG_PARAMS) }
DESCRIBE(tqombrikel::EngineHeightFog, engine::Component) {
    FIELDS(m_fogData)
    STATICS(Instance)
    METHODS(EnableFog)
}
DESCRIBE(tqombrikel::EnableDepthBuffer, engine::Component) { FIELDS(m_camera) }

namespace tqombrikel {

Ref<EngineHeightFog> EngineHeightFog::Instance;
static const BeginsAnew theFog(EngineHeightFog::Instance);

void EngineHeightFog::EnableFog(bool enable) {
    m_fogData._FogEnabled = enable;
    Shader::Globals().SetFloat("_FogEnabled", enable);
}

void EngineHeightFog::Publish(Ref<Camera>) {
    auto& to = Shader::Globals();
    to.SetFloat("_FogEnabled", m_fogData._FogEnabled);
    if (!m_fogData._FogEnabled) return;
    for (auto& f : classOf<FogData>.Ready().fields) {
        const void* v = f.Address(&m_fogData);
        if (f.type == &typeOf<float>) to.SetFloat(f.name, *static_cast<const float*>(v));
        else if (f.type == &typeOf<Color>) to.SetColor(f.name, *static_cast<const Color*>(v));
    }
    to.SetVector("_NoiseSpeed", {m_fogData._NoiseSpeed.x, m_fogData._NoiseSpeed.y, 0, 0});
    to.SetFloat("_FogMode", float(m_fogData._FogMode));
}

void EnableDepthBuffer::Start() {
    if (!m_camera) m_camera = GetComponent<Camera>();
    if (m_camera && !m_camera->depthTextureMode) m_camera->depthTextureMode = 1;
}

}
