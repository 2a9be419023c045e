#include "framework/ui/render/OutlineTextMeshWrapper.h"

using namespace engine;

DESCRIBE(Dravo::Render::OutlineTextMeshWrapper, Component) {
    CONSTANTS(TIMES, PREFIX, FMT)
    FIELDS(m_OutlineColor, m_ChildOffset, m_AllTextMesh)
    VIEWS(text, color, outlineColor)
    METHODS(ReaddMesh, OnValidate)
}
DESCRIBE(Dravo::Render::ShaderVariantCollection, DataAsset) {
    FIELDS(shaders)
    METHODS(WarmUp)
}
DESCRIBE(Dravo::Render::ShaderCollectionWarmUp, Component) {
    STATICS(instance)
    FIELDS(m_ShaderVariantCollections, m_ExtraShaderNames, m_Shaders)
    METHODS(Warmup, Find)
}
DESCRIBE(Render::SpriteUVTranslate, Component) {
    FIELDS(m_SpriteRenderer, m_PropertyName)
    METHODS(SetData)
}

namespace Dravo::Render {

// ---- outlined text -------------------------------------------------------------------------------------------------------------

void OutlineTextMeshWrapper::Awake() {
    REPLACEABLE(Awake);
    FindMeshes();
}
void OutlineTextMeshWrapper::FindMeshes() {
    if (m_AllTextMesh.empty()) ReaddMesh(GetComponentsInChildren<TextMesh>(!object->active()));
}
Ref<TextMesh> OutlineTextMeshWrapper::Main() const {
    return m_AllTextMesh.empty() && object ? GetComponent<TextMesh>() : m_AllTextMesh.empty() ? nullptr : m_AllTextMesh[0];
}
void OutlineTextMeshWrapper::ReaddMesh(const List<Ref<TextMesh>>& meshSet) {
    REPLACEABLE(ReaddMesh, meshSet);
    auto own = GetComponent<TextMesh>();
    m_AllTextMesh = meshSet;
    std::erase_if(m_AllTextMesh, [](auto& m) { return !m || !m->name().starts_with(PREFIX); });
    if (!own) return;
    m_AllTextMesh.Insert(0, own);
    for (int i = 1; i < meshSet.count(); ++i)
        if (meshSet[i]) meshSet[i]->sortingOrder = own->sortingOrder - 1;
}
void OutlineTextMeshWrapper::OnValidate() {
    REPLACEABLE(OnValidate);
    for (int k = 1; k < m_AllTextMesh.count(); ++k) {
        if (!m_AllTextMesh[k]) continue;
        int j = k - 1;
        float d = m_ChildOffset;
        m_AllTextMesh[k]->transform->localPosition({j & 1 ? d : -d, j & 2 ? d : -d, 0.001f});
        m_AllTextMesh[k]->color = m_OutlineColor;
    }
}
void OutlineTextMeshWrapper::OnDestroy() { REPLACEABLE(OnDestroy); }

std::string OutlineTextMeshWrapper::text() const { return Main() ? Main()->text : ""; }
void OutlineTextMeshWrapper::text(const std::string& v) {
    REPLACEABLE(text, v);
    FindMeshes();
    for (auto& mesh : m_AllTextMesh)
        if (mesh) mesh->text = v;
}
Color OutlineTextMeshWrapper::color() const { return Main() ? Main()->color : Color(); }
void OutlineTextMeshWrapper::color(Color v) {
    REPLACEABLE(color, v);
    if (auto mesh = Main()) mesh->color = v;
}
void OutlineTextMeshWrapper::outlineColor(Color v) {
    REPLACEABLE(outlineColor, v);
    m_OutlineColor = v;
    FindMeshes();
    OnValidate();
}

// ---- shaders -------------------------------------------------------------------------------------------------------------------

Ref<ShaderCollectionWarmUp> ShaderCollectionWarmUp::instance;

void ShaderCollectionWarmUp::Start() {
    REPLACEABLE(Start);
    instance = Ref(this);
    Warmup({});
}
void ShaderCollectionWarmUp::Warmup(Callback<void()> callback) {
    REPLACEABLE(Warmup, callback);
    for (auto& collection : m_ShaderVariantCollections)
        if (collection) collection->WarmUp();
    callback.Try();
}
Ref<Shader> ShaderCollectionWarmUp::Find(const std::string& shaderName) {
    REPLACEABLE_STATIC(Find, shaderName);
    if (instance)
        for (auto& shader : instance->m_Shaders)
            if (shader && shader->name() == shaderName) return shader;
    return Shader::Find(shaderName);
}

}

namespace Render {

void SpriteUVTranslate::Start() {
    REPLACEABLE(Start);
    SetData();
}
void SpriteUVTranslate::SetData() {
    REPLACEABLE(SetData);
    if (!m_SpriteRenderer) m_SpriteRenderer = GetComponent<SpriteRenderer>();
    auto sprite = m_SpriteRenderer ? m_SpriteRenderer->sprite : Ref<Sprite>();
    if (!sprite || !sprite->texture) return;
    Rect r = sprite->textureRect();
    float w = float(sprite->texture->width()), h = float(sprite->texture->height());
    PropertyBlock block;
    m_SpriteRenderer->GetPropertyBlock(block);
    block.SetVector(m_PropertyName, {r.x / w, r.y / h, r.width / w, r.height / h});
    m_SpriteRenderer->SetPropertyBlock(block);
}

}
