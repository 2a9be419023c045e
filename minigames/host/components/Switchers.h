#pragma once
#include "engine/draw/renderer.h"
#include "engine/draw/sprite.h"
#include "engine/ui/graphic.h"

// Small components that levels hang on their objects.
namespace tq::MiniGameBase {
using namespace engine;

// A list of assets by place and by name; of two with one name the first wins.
template<class T> class AssetChoice {
public:
    Ref<T> ByIndex(const List<Ref<T>>& list, int index) const {
        if (index >= 0 && index < list.count()) return list[index];
        LogError(Format("索引值不正确: {}", index));
        return {};
    }
    Ref<T> ByName(const List<Ref<T>>& list, std::map<std::string, Ref<T>>& dictionary, const std::string& name) const {
        if (dictionary.empty()) for (auto& a : list) if (a) dictionary.emplace(a->name(), a);
        if (auto i = dictionary.find(name); i != dictionary.end()) return i->second;
        LogError("找不到对应名字的Sprite: " + name);
        return {};
    }
};

class SpriteSwitcher : public Component, protected AssetChoice<Sprite> {
public:
    Ref<Image> image;
    Ref<SpriteRenderer> sp;
    List<Ref<Sprite>> spriteList;
    std::map<std::string, Ref<Sprite>> spriteDic;

    Ref<Sprite> GetSpriteByIndex(int index) { return ByIndex(spriteList, index); }
    Ref<Sprite> GetSpriteByName(const std::string& name) { return ByName(spriteList, spriteDic, name); }
    void SwitchByIndex(int index);
    void SwitchByName(const std::string& name);
    void Awake() override;
};

class SpriteRendererSwitcher : public Component, protected AssetChoice<Sprite> {
public:
    Ref<SpriteRenderer> image;
    List<Ref<Sprite>> spriteList;
    std::map<std::string, Ref<Sprite>> spriteDic;

    Ref<Sprite> GetSpriteByIndex(int index) { return Check(), ByIndex(spriteList, index); }
    Ref<Sprite> GetSpriteByName(const std::string& name) { return Check(), ByName(spriteList, spriteDic, name); }
    void SwitchByIndex(int index);
    void SwitchByName(const std::string& name);

private:
    void Check() { if (!image) image = GetComponent<SpriteRenderer>(); }
};

class MaterialSwitcher : public Component, protected AssetChoice<Material> {
public:
    List<Ref<Renderer>> renderers;
    List<Ref<Material>> materials;
    std::map<std::string, Ref<Material>> materialDic;

    void SwitchByIndex(int index) { Switch(ByIndex(materials, index)); }
    void SwitchByName(const std::string& name) { Switch(ByName(materials, materialDic, name)); }

private:
    void Switch(const Ref<Material>& m) { if (m) for (auto& r : renderers) if (r) r->material(m); }
};

struct DezoroRevoTagObject {
    Ref<engine::Object> Object;
    std::string Tag;
};
// Gives objects their tags, then goes.
class DezoroRevoTag : public Component {
public:
    List<DezoroRevoTagObject> mObjects;
    void Awake() override;
};

// Smooths the edges of what a camera draws.
class FXAA : public Component {
public:
    Ref<Material> material;
    float Sharpness = 4, Threshold = 0.2f;
    void OnRenderImage(Ref<RenderTexture> from, Ref<RenderTexture> to) override;
};

struct Log {
    static void Debug(const std::string& message);
    static void Warning(const std::string& message) { LogWarning(message); }
    static void Error(const std::string& message) { LogError(message); }
};

}
