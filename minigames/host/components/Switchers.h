#pragma once
#include "engine/draw/renderer.h"
#include "engine/draw/sprite.h"
#include "engine/ui/graphic.h"
#include "minigames/host/components/AssetList.h"

// Components that show one of their list, by its place or its name.
namespace tq::MiniGameBase {

// In an image and in a sprite renderer, whichever its object has. A sprite that isn't there clears them.
class SpriteSwitcher : public Component {
public:
    Ref<Image> image;
    Ref<SpriteRenderer> sp;
    List<Ref<Sprite>> spriteList;
    AssetsByName<Sprite> spriteDic;

    Ref<Sprite> GetSpriteByIndex(int index) { return AssetAt(spriteList, index); }
    Ref<Sprite> GetSpriteByName(const std::string& name) { return AssetNamed(spriteList, spriteDic, name, "Sprite"); }
    void SwitchByIndex(int index);
    void SwitchByName(const std::string& name);
    void Awake() override;
};

class SpriteRendererSwitcher : public Component {
public:
    Ref<SpriteRenderer> image;  // none: that of its object
    List<Ref<Sprite>> spriteList;
    AssetsByName<Sprite> spriteDic;

    Ref<Sprite> GetSpriteByIndex(int index) { return AssetAt(spriteList, index); }
    Ref<Sprite> GetSpriteByName(const std::string& name) { return AssetNamed(spriteList, spriteDic, name, "Sprite"); }
    void SwitchByIndex(int index) { Show(GetSpriteByIndex(index)); }
    void SwitchByName(const std::string& name) { Show(GetSpriteByName(name)); }

private:
    void Show(Ref<Sprite> sprite);
};

// A material that isn't there changes nothing.
class MaterialSwitcher : public Component {
public:
    List<Ref<Renderer>> renderers;
    List<Ref<Material>> materials;
    AssetsByName<Material> materialDic;

    void SwitchByIndex(int index) { Show(AssetAt(materials, index)); }
    void SwitchByName(const std::string& name) { Show(AssetNamed(materials, materialDic, name, "Sprite")); }

private:
    void Show(Ref<Material> material);
};

}
