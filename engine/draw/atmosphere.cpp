#include "engine/core/asset.h"
#include "engine/data/text.h"
#include "engine/draw/lighting.h"
#include "engine/draw/sprite.h"
#include "engine/math/color.h"

namespace engine {

// A level's ambient light, sky and fog, as content gives them. The one switched on last holds; after all, what was before.
// What scripts make of it, such as a night, is still there after another has covered it. Switched on anew it is as content says.
class Atmosphere : public Component {
public:
    Color ambient = Color::clear, ground = Color::clear, sky = Color::clear, horizon = Color::clear,
          fog = Color::clear;  // clear: as it was
    float fogStart = 0, fogEnd = 0;

    void OnEnable() override {
        if (active.empty()) before.emplace(Changed());
        else active.Last()->left_.emplace(Changed());
        left_.reset();
        active.Add(Ref(this));
        Apply();
    }
    void OnDisable() override {
        if (!before) return;
        const bool held = active.Last() == Ref(this);
        active.Remove(Ref(this));
        if (!held) return;
        Changed() = *before;
        if (active.empty()) before.reset();
        else active.Last()->Apply();
    }
    void OnFieldSet() {  // a script has changed one of its members
        left_.reset();
        if (!active.empty() && active.Last() == Ref(this)) Apply();
    }

private:
    using R = RenderSettings;
    template<class... T> using Tied = std::tuple<T&...>;
    template<template<class...> class Of> using Settings = Of<AmbientMode, Color, Color, Ref<Material>, bool, FogMode, Color, float, float>;
    static Settings<Tied> Changed() {
        return {R::ambientMode, R::ambientLight, R::ambientGroundColor, R::skybox,        R::fog,
                R::fogMode,     R::fogColor,     R::fogStartDistance,   R::fogEndDistance};
    }
    static inline List<Ref<Atmosphere>> active;
    static inline std::optional<Settings<std::tuple>> before;
    std::optional<Settings<std::tuple>> left_;  // when another covered it

    void Apply() const {
        Changed() = left_ ? *left_ : *before;
        if (left_) return;
        if (ambient.a) R::ambientLight = ambient;
        if (ground.a) {
            R::ambientMode = AmbientMode::Trilight;
            R::ambientGroundColor = ground;
        }
        const Color low = horizon.a ? horizon : sky;
        if (sky.a) {
            R::skybox = Material::Plain(sky, "Sky");
            ShaderValues values;
            values.SetColor("_GroundColor", low);
            R::skybox->values(values);
        }
        if (fogEnd <= 0) return;
        R::fog = true;
        R::fogMode = FogMode::Linear;
        R::fogStartDistance = fogStart;
        R::fogEndDistance = fogEnd;
        if (fog.a || low.a) R::fogColor = fog.a ? fog : low;
    }
};

DESCRIBE(Atmosphere, Component) {
    FIELDS(ambient, ground, sky, horizon, fog, fogStart, fogEnd)
    METHODS(OnFieldSet)
}

// "gradient:#1f6fe0,white": from the top down. One that ends as it began can be repeated, for water and belts that move.
static Ref<Texture> GradientTexture(const std::string& names) {
    constexpr int height = 128;
    List<Color> colors;
    for (auto& name : Split(names, ","))
        if (!ParseColor(name, colors.emplace_back())) throw Error("no colour: " + name);
    if (colors.size() < 2) throw Error("a gradient has two colours or more");
    auto texture = Texture::Create(1, height);
    if (colors[0] == colors.Last()) texture->wrapMode = WrapMode::Repeat;
    for (int y = 0; y < height; ++y) {
        const float way = float(y * (colors.count() - 1)) / (height - 1);
        const int from = std::min(int(way), colors.count() - 2);
        texture->SetPixel(0, height - 1 - y, Color::Lerp(colors[from], colors[from + 1], way - float(from)));
    }
    return texture;
}
static const BuiltIn gradientTextures("gradient", classOf<Texture>,
                                      [](const std::string& names) -> Ref<Object> { return GradientTexture(names); });
static const BuiltIn gradientSprites("gradient", classOf<Sprite>, [](const std::string& names) -> Ref<Object> {
    auto texture = GradientTexture(names);
    return Sprite::Create(texture, {0, 0, 1, float(texture->height())}, {0.5f, 0.5f});
});
static const BuiltIn gradientMaterials("gradient", classOf<Material>, [](const std::string& names) -> Ref<Object> {
    auto texture = GradientTexture(names);
    const bool opaque = texture->GetPixel(0, 0).a == 1 && texture->GetPixel(0, texture->height() - 1).a == 1;
    auto material = Material::Plain(Color::white, opaque ? "Unlit" : "Unlit/Transparent");
    material->mainTexture(texture);
    return material;
});

}
