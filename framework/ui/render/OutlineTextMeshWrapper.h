#pragma once
#include "engine/core/asset.h"
#include "engine/draw/sprite.h"
#include "engine/draw/text-mesh.h"

namespace Dravo::Render {
using namespace engine;

// An outline for a text in the scene: four copies of it, shifted and one step behind.
class OutlineTextMeshWrapper : public Component {
public:
    static constexpr int TIMES = 4;
    static inline const std::string PREFIX = "@@@@@@", FMT = "@@@@@@{0}";  // the copies' names
    Color m_OutlineColor = Color::black;
    float m_ChildOffset = 0.01f;
    List<Ref<TextMesh>> m_AllTextMesh;  // the text itself, then the copies

    std::string text() const;
    void text(const std::string& v);
    Color color() const;
    void color(Color v);  // of the text alone
    Color outlineColor() const { return m_OutlineColor; }
    void outlineColor(Color v);

    void ReaddMesh(const List<Ref<TextMesh>>& meshSet);
    void OnValidate();  // puts the copies where they belong
    void Awake() override;
    void OnDestroy() override;

private:
    void FindMeshes();  // at its first use
    Ref<TextMesh> Main() const;
};

// Shader variants to be made ready before they are needed.
class ShaderVariantCollection : public DataAsset {
public:
    List<Ref<Shader>> shaders;
    bool isWarmedUp = false;
    void WarmUp() { isWarmedUp = true; }  // our shaders are few and always ready
};

class ShaderCollectionWarmUp : public Component {
public:
    static Ref<ShaderCollectionWarmUp> instance;  // the last one started
    List<Ref<ShaderVariantCollection>> m_ShaderVariantCollections;
    List<std::string> m_ExtraShaderNames;
    List<Ref<Shader>> m_Shaders;

    void Warmup(Callback<void()> callback);
    static Ref<Shader> Find(const std::string& shaderName);  // those held here first
    void Start() override;
};

}

namespace Render {

// Tells a sprite's material where in its texture the sprite lies.
class SpriteUVTranslate : public engine::Component {
public:
    engine::Ref<engine::SpriteRenderer> m_SpriteRenderer;
    std::string m_PropertyName = "_Rect";
    void SetData();
    void Start() override;
};

}
