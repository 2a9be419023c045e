#include "minigames/host/components/SmallHelpers.h"
#include "engine/draw/output/picture.h"
#include "framework/util/log/LogHelp.h"

DESCRIBE(tq::MiniGameBase::DezoroRevoTagObject) { FIELDS(Object, Tag) }
DESCRIBE(tq::MiniGameBase::DezoroRevoTag, engine::Component) { FIELDS(mObjects) }
DESCRIBE(tq::MiniGameBase::FXAA, engine::Component) { FIELDS(material, Sharpness, Threshold) }
DESCRIBE(tq::MiniGameBase::Log) { METHODS(Debug, Warning, Error) }

namespace tq::MiniGameBase {

void DezoroRevoTag::Awake() {
    for (auto& entry : mObjects) {
        if (auto tagged = As<SceneObject>(entry.Object)) tagged->tag = entry.Tag;
        else LogWarning(Format("{}: only scene objects have tags", name()));
    }
    Destroy(Ref(this));
}

void FXAA::OnRenderImage(Ref<RenderTexture> from, Ref<RenderTexture> to) {
    if (!material) return Blit(from, to);
    material->SetFloat("_Sharpness", Sharpness);
    material->SetFloat("_Threshold", Threshold);
    Blit(from, to, material);
}

void Log::Debug(const std::string& message) { LogHelp::Instance()->Log(message); }

}
