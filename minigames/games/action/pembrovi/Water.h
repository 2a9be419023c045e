#pragma once
#include "engine/data/jobs.h"
#include "engine/draw/assets/texture.h"
#include "engine/draw/camera.h"
#include "engine/draw/particles.h"
#include "engine/draw/sprite.h"

// Looks of water. Each of these acts by itself on the object that carries it.
namespace DezoroRevo::Pembrovi {
using namespace engine;

// A surface of heights on which drops make rings, as a texture for the object's material. Each frame's pass is computed beside
// the main thread.
class Water : public Component {
public:
    int m_texHeight = 512, m_texWidth = 512;
    Ref<Texture> m_waterTexture;
    Ref<Material> m_waterMatrial;
    float decrement = 0.025f;  // how much of each height a pass takes away
    Ref<Camera> m_waterCam;    // through which a finger falls on the water
    int time = 0;              // the last frame's length in milliseconds
    bool f = true;             // it moves

    List<float> waveA() const { return Grid(0); }  // the heights now, row after row; and those before
    List<float> waveB() const { return Grid(1); }
    List<Color> allColor() const;

    void Start() override;
    void Update() override;
    void OnDestroy() override;
    void PopWater();             // a drop in the middle
    void PopWater(Vector2 pos);  // in parts of the texture
    void ComputeWave();          // brings the last pass into the texture
    void ThreadWave();           // one pass

private:
    struct Surface;
    List<float> Grid(int which) const;
    SharedRef<Surface> surface_;  // from Start on
    Jobs::Handle pass_;           // nobody touches the surface until it has finished
};

// ---- waves over the whole picture ------------------------------------------------------------------------------------------------

class PostEffectBase : public Component {
public:
    Ref<Shader> shader;
    mutable Ref<Material> _material;

    Ref<Material> _Material() const;                            // made when first asked for
    static Ref<Material> GenerateMaterial(Ref<Shader> shader);  // none: the device can't
};

// One ring that starts where the finger last was.
class RingEffect : public PostEffectBase {
public:
    float distanceFactor, timeFactor = -30, totalFactor, waveWidth, waveSpeed = 0.3f, waveStartTime = 0;
    Vector4 startPos;

    void Awake() override;
    void Update() override;
    void OnRenderImage(Ref<RenderTexture> from, Ref<RenderTexture> to) override;

protected:
    RingEffect(float distance, float total, float width) : distanceFactor(distance), totalFactor(total), waveWidth(width) {}
    virtual Ref<Material> Drawn() = 0;
};
class RipperPostEffect : public RingEffect {
public:
    RipperPostEffect() : RingEffect(120, 20, 0.05f) {}
    void Start() override { waveStartTime = Time::gameTime(); }

protected:
    Ref<Material> Drawn() override { return PostEffectBase::_Material(); }
};
class WaterWaveEffect : public RingEffect {
public:
    Ref<Material> _Material;

    WaterWaveEffect() : RingEffect(60, 1, 0.3f) { startPos = {0.5f, 0.5f, 0, 0}; }

protected:
    Ref<Material> Drawn() override { return _Material; }
};

// ---- small ones ------------------------------------------------------------------------------------------------------------------

// The ring that a tap leaves. It goes when its shader's animation is over.
class Ripple : public Component {
public:
    Ref<SpriteRenderer> mSpriteRenderer;

    void Awake() override;
    void Start() override;
    void ShaderRecover(Ref<SceneObject> obj);
    void unenbaleTrigger() {}
};

// Shows one texture after the other, ten a second.
class Ef_WaterWave : public Component {
public:
    List<Ref<Texture>> textures;
    Ref<Material> _material;
    int index = 0;

    void Start() override;
    void ChangeTexture();
};

class RefreshRendererShader : public Component {};

// Takes an effect away when its last particle has gone.
class EffectEnd : public Component {
public:
    bool onlyDeactivate = false;

    void OnEnable() override;
    void OnDisable() override { CancelCalls("Look"); }
    void Look();
};

}
