#include "minigames/host/components/Switchers.h"
#include "engine/draw/picture.h"
#include "framework/update/tools/LogHelp.h"

DESCRIBE(tq::MiniGameBase::SpriteSwitcher, engine::Component) { FIELDS(image, sp, spriteList) METHODS(GetSpriteByIndex, GetSpriteByName, SwitchByIndex, SwitchByName) }
DESCRIBE(tq::MiniGameBase::SpriteRendererSwitcher, engine::Component) { FIELDS(image, spriteList) METHODS(GetSpriteByIndex, GetSpriteByName, SwitchByIndex, SwitchByName) }
DESCRIBE(tq::MiniGameBase::MaterialSwitcher, engine::Component) { FIELDS(renderers, materials) METHODS(SwitchByIndex, SwitchByName) }
DESCRIBE(tq::MiniGameBase::DezoroRevoTagObject) { FIELDS(Object, Tag) }
DESCRIBE(tq::MiniGameBase::DezoroRevoTag, engine::Component) { FIELDS(mObjects) }
DESCRIBE(tq::MiniGameBase::FXAA, engine::Component) { FIELDS(material, Sharpness, Threshold) }
DESCRIBE(tq::MiniGameBase::Log) { METHODS(Debug, Warning, Error) }

namespace tq::MiniGameBase {

void SpriteSwitcher::Awake() {
    if (!image) image = GetComponent<Image>();
    if (!sp) sp = GetComponent<SpriteRenderer>();
}
void SpriteSwitcher::SwitchByIndex(int index) {
    if (image) image->sprite(GetSpriteByIndex(index));
    if (sp) sp->sprite = GetSpriteByIndex(index);
}
void SpriteSwitcher::SwitchByName(const std::string& name) {
    if (image) image->sprite(GetSpriteByName(name));
    if (sp) sp->sprite = GetSpriteByName(name);
}
void SpriteRendererSwitcher::SwitchByIndex(int index) {
    auto sprite = GetSpriteByIndex(index);
    image->sprite = sprite;
}
void SpriteRendererSwitcher::SwitchByName(const std::string& name) {
    auto sprite = GetSpriteByName(name);
    image->sprite = sprite;
}

void DezoroRevoTag::Awake() {
    for (auto& o : mObjects) {
        if (auto scene = As<SceneObject>(o.Object)) scene->tag = o.Tag;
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
