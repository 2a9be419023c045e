/*
 * Draws water in several independent ways: a simulated surface of heights, a ring spread over the
 * whole picture, and small components for tap ripples, texture sequences and finished particle
 * effects. The surface is computed by a background job; Update brings a finished pass into the
 * texture, adds a drop if the water was hit, then starts the next pass. Whatever reads or changes
 * the surface waits for that job first. The ring effects share one drawing routine and differ in
 * their numbers and in where their material comes from.
 */
#include "minigames/games/action/pembrovi/Water.h"
#include "engine/draw/output/picture.h"
#include "engine/draw/screen.h"
#include "engine/math/usable.h"
#include "engine/physics/physics.h"
#include "engine/ui/input.h"

using namespace engine;

DESCRIBE(DezoroRevo::Pembrovi::Water, Component) {
    FIELDS(m_texHeight, m_texWidth, decrement, m_waterCam)
    STATE(m_waterTexture, m_waterMatrial, time, f)
    VIEWS(waveA, waveB, allColor)
    OVERLOAD(PopWater, void())
    OVERLOAD(PopWater, void(Vector2))
    METHODS(ComputeWave, ThreadWave)
}
DESCRIBE(DezoroRevo::Pembrovi::PostEffectBase, Component) {
    FIELDS(shader)
    STATE(_material)
    VIEWS(_Material)
    METHODS(GenerateMaterial)
}
DESCRIBE(DezoroRevo::Pembrovi::RingEffect, DezoroRevo::Pembrovi::PostEffectBase) {
    FIELDS(distanceFactor, timeFactor, totalFactor, waveWidth, waveSpeed)
    STATE(waveStartTime, startPos)
}
DESCRIBE(DezoroRevo::Pembrovi::RipperPostEffect, DezoroRevo::Pembrovi::RingEffect) {}
// Here _Material is a field to be assigned. It hides the base's method of that name, so no
// material is built from the shader.
DESCRIBE(DezoroRevo::Pembrovi::WaterWaveEffect, DezoroRevo::Pembrovi::RingEffect) { FIELDS(_Material) }
DESCRIBE(DezoroRevo::Pembrovi::Ripple, Component) {
    STATE(mSpriteRenderer)
    METHODS(ShaderRecover, unenbaleTrigger)
}
DESCRIBE(DezoroRevo::Pembrovi::Ef_WaterWave, Component) {
    FIELDS(textures)
    STATE(_material, index)
    METHODS(ChangeTexture)
}
DESCRIBE(DezoroRevo::Pembrovi::RefreshRendererShader, Component) {}
DESCRIBE(DezoroRevo::Pembrovi::EffectEnd, Component) {
    FIELDS(onlyDeactivate)
    METHODS(Look)
}

namespace DezoroRevo::Pembrovi {

// ---- the surface -----------------------------------------------------------------------------------------------------------------

struct Water::Surface {
    int width, height;
    // Keep now declared ahead of before: members are built in this order, and before starts as a
    // copy of now.
    List<float> now, before;
    List<Color> colors;

    Surface(int w, int h) : width(w), height(h), now(size_t(w * h)), before(now), colors(size_t(w * h), Color::clear) {}
    size_t At(int i, int j) const { return size_t(j * width + i); }
    void Pass(float decrement);
};

// The new heights take the place of the older ones. The colours lean on rows that are new above and old below.
void Water::Surface::Pass(float decrement) {
    constexpr float Still = 0.0001f;
    const float* a = now.data();
    float* b = before.data();
    // The outermost cells are left out because they lack neighbours on one side. Passes don't
    // change them, so waves meet a fixed edge.
    for (int i = 1; i < width - 1; ++i)
        for (int j = 1; j < height - 1; ++j) {
            const size_t here = At(i, j), left = here - 1, right = here + 1, below = here - size_t(width), above = here + size_t(width);
            // Twice the average of the eight neighbours, less this cell's own height one pass
            // earlier, which makes waves travel. A single drop of 1 in still water gives each
            // neighbour 0.25. b[here] is read before it is overwritten, so two grids are enough.
            const float v =
                (a[left] + a[right] + a[below] + a[above] + a[below - 1] + a[below + 1] + a[above - 1] + a[above + 1]) * 0.25f - b[here];
            // Tiny heights become 0 so that the water comes to rest. The clamp to -1..1 also keeps
            // the colours below within 0..1.
            b[here] = std::fabs(v) < Still ? 0 : Clamp(v, -1.f, 1.f);
            // Red and green hold the slope across and along, with 0.5 for level. A difference of 1
            // gives 0.75.
            colors[here] = {(b[left] - b[right]) * 0.25f + 0.5f, (b[below] - b[above]) * 0.25f + 0.5f, 0, 1};
            b[here] -= b[here] * decrement;
        }
    std::swap(now, before);
}

void Water::Start() {
    constexpr int Largest = 2048;
    const int width = std::max(Bounded(m_texWidth, Largest), 1), height = std::max(Bounded(m_texHeight, Largest), 1);
    m_waterTexture = Texture::Create(width, height);
    m_waterMatrial = GetComponent<MeshRenderer>()->material();
    LogInfo("m_waterMatrial==" + m_waterMatrial->name());
    // Same size as the texture, because ComputeWave hands over all the colours at once.
    surface_ = std::make_shared<Surface>(width, height);
    m_waterMatrial->SetTexture("_WaterUV", m_waterTexture);
}

void Water::Update() {
    // Asked once and used twice: if the pass ends later in this frame, the next one still waits
    // until its result has been shown.
    const bool ready = pass_.finished();  // a slow pass takes some frames
    if (ready) ComputeWave();
    if (Input::ButtonDown() && m_waterCam && Physics::Raycast(m_waterCam->ScreenPointToRay(Input::pointerPosition()))) {
        LogInfo("我点击了！！！！");
        PopWater();
    }
    time = int(Time::frameTime() * 1000);
    // Starts after the click was handled, so a new drop is part of this pass. The job gets its own
    // hold on the surface and a copy of decrement, and doesn't touch the component.
    if (ready && f) pass_ = Jobs::Run([surface = surface_, fade = decrement] { surface->Pass(fade); });
}
void Water::OnDestroy() {
    f = false;
    pass_.Wait();
}

void Water::ComputeWave() {
    pass_.Wait();
    m_waterTexture->SetPixels(surface_->colors);
    m_waterTexture->Apply();
}
void Water::ThreadWave() {
    pass_.Wait();
    surface_->Pass(decrement);
}

void Water::PopWater() {
    pass_.Wait();
    for (int i = -1; i <= 1; ++i)
        for (int j = -1; j <= 1; ++j) surface_->now[surface_->At(surface_->width / 2 + i, surface_->height / 2 + j)] = 1;
}
void Water::PopWater(Vector2 pos) {
    pass_.Wait();
    // Written as a negated range so that NaN is refused too. 1 itself is out, as it would fall one
    // cell past the end.
    if (!(pos.x >= 0 && pos.x < 1 && pos.y >= 0 && pos.y < 1)) return;
    surface_->now[surface_->At(int(pos.x * float(surface_->width)), int(pos.y * float(surface_->height)))] = 1;
}

List<float> Water::Grid(int which) const {
    // Returns a copy, so the caller may keep it while later passes run.
    pass_.Wait();
    return which == 0 ? surface_->now : surface_->before;
}
List<Color> Water::allColor() const {
    pass_.Wait();
    return surface_->colors;
}

// ---- waves over the whole picture ------------------------------------------------------------------------------------------------

Ref<Material> PostEffectBase::_Material() const {
    // Made once and kept. When the shader is missing or unsupported the result is null, and each
    // call tries again.
    if (!_material) _material = GenerateMaterial(shader);
    return _material;
}
Ref<Material> PostEffectBase::GenerateMaterial(Ref<Shader> shader) {
    return shader && shader->isSupported ? Material::Create(shader) : nullptr;
}

void RingEffect::Awake() {
    const auto small = RenderTexture::GetTemporary(1, 1);
    Blit(Texture::White(), small, Drawn());  // builds its program, for which play would stop at the first ring
    RenderTexture::ReleaseTemporary(small);
}
void RingEffect::Update() {
    if (!Input::ButtonHeld()) return;
    const Vector2 finger = Input::pointerPosition();
    // Stored as parts of the screen. Holding the finger down resets place and time each frame, so
    // the ring only grows after release.
    startPos = {finger.x / float(Screen::width), finger.y / float(Screen::height), 0, 0};
    waveStartTime = Time::gameTime();
}
void RingEffect::OnRenderImage(Ref<RenderTexture> from, Ref<RenderTexture> to) {
    auto material = Drawn();
    const float way = (Time::gameTime() - waveStartTime) * waveSpeed;
    // The farthest a ring has to go is the picture's diagonal, in units of its height, plus its
    // own width. At 16:9, with a width of 0.05 and a speed of 0.3, that takes about 7 seconds.
    if (!material || way > waveWidth + Vector2(Screen::aspect(), 1).length()) return;  // it has left the picture
    material->SetFloat("_distanceFactor", distanceFactor);
    material->SetFloat("_timeFactor", timeFactor);
    material->SetFloat("_totalFactor", totalFactor);
    material->SetFloat("_waveWidth", waveWidth);
    material->SetFloat("_curWaveDis", way);
    material->SetVector("_startPos", startPos);
    Blit(from, to, material);
}

// ---- small ones ------------------------------------------------------------------------------------------------------------------

void Ripple::Awake() {
    mSpriteRenderer = GetComponent<SpriteRenderer>();
    ShaderRecover(object);
}
void Ripple::ShaderRecover(Ref<SceneObject> obj) {
    // Sets each shader anew by looking it up by name. Renderers without a material are skipped,
    // since there is no name to look up.
    for (auto& renderer : obj->GetComponentsInChildren<Renderer>())
        if (renderer->sharedMaterial()) renderer->material()->shader(Shader::Find(renderer->material()->shaderName()));
}
void Ripple::Start() {
    auto material = mSpriteRenderer->material();
    material->SetFloat("_StartTime", Time::gameTime());
    const float seconds = material->GetFloat("_AnimationTime");
    // The lifetime is shortened by the share in _StartWidth: 2 seconds with 0.25 leave 1.5.
    Destroy(object, seconds - seconds * material->GetFloat("_StartWidth"));
}

void Ef_WaterWave::Start() {
    _material = GetComponent<MeshRenderer>()->material();
    CallEvery("ChangeTexture", 0, 0.1f);
}
void Ef_WaterWave::ChangeTexture() {
    // Needs at least one texture, for the lookup as well as for the remainder. With three, the
    // index runs 0, 1, 2, 0.
    _material->mainTexture(textures[size_t(index)]);
    index = (index + 1) % textures.count();
}

// Begins anew at each enabling, which suits effects that are only deactivated and used again. An
// effect may outlast its last particle by up to half a second.
void EffectEnd::OnEnable() { CallEvery("Look", 0.5f, 0.5f); }
void EffectEnd::Look() {
    if (GetComponent<ParticleSystem>()->IsAlive()) return;
    if (onlyDeactivate) object->SetActive(false);
    else Destroy(object);
}

}
