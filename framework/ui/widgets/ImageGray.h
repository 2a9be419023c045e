#pragma once
#include "engine/draw/particles.h"
#include "engine/ui/graphic.h"

// How UI and effect objects are drawn: grey, in order, in size.
namespace Dravo::UI {
using namespace engine;

class ImageGray : public Component {
public:
    Ref<Material> grayMaterial, normalMaterial;
    Ref<Image> image;
    Ref<RawImage> rawImage;
    Ref<MeshRenderer> meshRenderer;
    Ref<SkinnedMeshRenderer> skinnedMeshRenderer;
    Ref<Renderer> renderer;
    Ref<SpriteRenderer> spriteRenderer;

    void SetEnable(bool enable);          // true: grey. The picture, or else the raw one
    bool SetMeshGrayEnable(bool enable);  // false: no such renderer
    bool SetSkinnedMeshGrayEnable(bool enable);
    bool SetRendererGrayEnable(bool enable);
    bool SetSpriteRendererGrayEnable(bool enable);
    void SetSpriteGrayEnable(bool enable);

private:
    template<class T> bool SetGray(Ref<T>& cached, bool enable);
};

// One sorting order for all renderers below, or one added to each one's own.
class ParticalOrder : public Component {
public:
    int order = 0;
    std::map<Ref<Renderer>, int> m_originalOrder;  // as first seen
    bool useIncrement = false;

    void SetOrder(int nOrder);
    void SetUseIncrement(bool bValue);
    void ApplyOrder();
    void CopiedFrom(const Component& other) override;
};

}

// Effects made for 9:16 keep their proportions on narrower screens.
class UIParticleScale : public engine::Component {
public:
    struct ScaleData {
        engine::Ref<engine::Transform> transform;
        engine::Vector3 beginScale{1, 1, 1};
    };
    engine::List<ScaleData> scaleDatas;
    void Awake() override;
    void Start() override;
};
