#include "minigames/host/components/Switchers.h"

DESCRIBE(tq::MiniGameBase::SpriteSwitcher, engine::Component) {
    FIELDS(image, sp, spriteList)
    METHODS(GetSpriteByIndex, GetSpriteByName, SwitchByIndex, SwitchByName)
}
DESCRIBE(tq::MiniGameBase::SpriteRendererSwitcher, engine::Component) {
    FIELDS(image, spriteList)
    METHODS(GetSpriteByIndex, GetSpriteByName, SwitchByIndex, SwitchByName)
}
DESCRIBE(tq::MiniGameBase::MaterialSwitcher, engine::Component) {
    FIELDS(renderers, materials)
    METHODS(SwitchByIndex, SwitchByName)
}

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

void SpriteRendererSwitcher::Show(Ref<Sprite> sprite) {
    if (!image) image = GetComponent<SpriteRenderer>();
    image->sprite = sprite;
}

void MaterialSwitcher::Show(Ref<Material> material) {
    if (!material) return;
    for (auto& renderer : renderers)
        if (renderer) renderer->material(material);
}

}
