#include "framework/ui/widgets/ImageGray.h"

#include "engine/draw/screen.h"

using namespace engine;

DESCRIBE(Dravo::UI::ImageGray, Component) {
    FIELDS(grayMaterial, normalMaterial)
    STATE(image, rawImage, meshRenderer, skinnedMeshRenderer, renderer, spriteRenderer)
    METHODS(SetEnable, SetMeshGrayEnable, SetSkinnedMeshGrayEnable, SetRendererGrayEnable, SetSpriteRendererGrayEnable, SetSpriteGrayEnable)
}
DESCRIBE(Dravo::UI::ParticalOrder, Component) {
    FIELDS(order, useIncrement)
    STATE(m_originalOrder)
    METHODS(SetOrder, SetUseIncrement, ApplyOrder)
}
DESCRIBE(UIParticleScale::ScaleData) { FIELDS(transform, beginScale) }
DESCRIBE(UIParticleScale, Component) { FIELDS(scaleDatas) }

namespace Dravo::UI {

void ImageGray::SetEnable(bool enable) {
    REPLACEABLE(SetEnable, enable);
    auto& material = enable ? grayMaterial : normalMaterial;
    image = GetComponent<Image>();
    if (image) return image->material(material);
    rawImage = GetComponent<RawImage>();
    if (rawImage) rawImage->material(material);
}
template<class T> bool ImageGray::SetGray(Ref<T>& cached, bool enable) {
    if (!cached) cached = GetComponent<T>();
    if (cached) cached->material(enable ? grayMaterial : normalMaterial);
    return bool(cached);
}
bool ImageGray::SetMeshGrayEnable(bool enable) {
    REPLACEABLE(SetMeshGrayEnable, enable);
    return SetGray(meshRenderer, enable);
}
bool ImageGray::SetSkinnedMeshGrayEnable(bool enable) {
    REPLACEABLE(SetSkinnedMeshGrayEnable, enable);
    return SetGray(skinnedMeshRenderer, enable);
}
bool ImageGray::SetRendererGrayEnable(bool enable) {
    REPLACEABLE(SetRendererGrayEnable, enable);
    return SetGray(renderer, enable);
}
bool ImageGray::SetSpriteRendererGrayEnable(bool enable) {
    REPLACEABLE(SetSpriteRendererGrayEnable, enable);
    return SetGray(spriteRenderer, enable);
}
void ImageGray::SetSpriteGrayEnable(bool enable) {
    REPLACEABLE(SetSpriteGrayEnable, enable);
    SetRendererGrayEnable(enable);
}

void ParticalOrder::SetOrder(int nOrder) {
    REPLACEABLE(SetOrder, nOrder);
    order = nOrder;
    ApplyOrder();
}
void ParticalOrder::SetUseIncrement(bool bValue) {
    REPLACEABLE(SetUseIncrement, bValue);
    useIncrement = bValue;
}
// The copy's renderers have the raised orders, too.
void ParticalOrder::CopiedFrom(const Component& other) {
    const auto& known = static_cast<const ParticalOrder&>(other).m_originalOrder;
    if (known.empty()) return;
    const auto theirs = other.GetComponentsInChildren<Renderer>(true), own = GetComponentsInChildren<Renderer>(true);
    for (int i = 0; i < std::min(own.count(), theirs.count()); ++i)
        if (auto order = known.find(theirs[i]); order != known.end()) m_originalOrder[own[i]] = order->second;
}
void ParticalOrder::ApplyOrder() {
    REPLACEABLE(ApplyOrder);
    for (auto& renderer : GetComponentsInChildren<Renderer>()) {
        int own = m_originalOrder.emplace(renderer, renderer->sortingOrder).first->second;
        renderer->sortingOrder = useIncrement ? order + own : order;
    }
}

}

void UIParticleScale::Awake() {
    REPLACEABLE(Awake);
    for (auto& particles : GetComponentsInChildren<ParticleSystem>(true)) {
        auto listed = [&](auto& data) { return data.transform == particles->transform; };  // in a copy, which may be scaled already
        if (std::none_of(scaleDatas.begin(), scaleDatas.end(), listed))
            scaleDatas.push_back({particles->transform, particles->transform->localScale()});
    }
}
void UIParticleScale::Start() {
    REPLACEABLE(Start);
    constexpr float MadeFor = 0.5625f;
    float share = std::min(Screen::aspect() / MadeFor, 1.f);
    for (auto& data : scaleDatas)
        if (data.transform) data.transform->localScale(data.beginScale * share);
}
