/*
 * Gives a level its shared services: a delayed call, sounds and short particle effects. Sounds and
 * effects are asked for through single instances; PlaySound draws on a pool of sources that it
 * grows and trims itself, while Show copies an effect, plays it and has the copy destroyed.
 * TrackOf finds the parent that carries an effect along with the track.
 */
#include "minigames/games/races_and_runners/keltavo3d/Managers.h"
#include "engine/draw/particles.h"
#include "minigames/games/races_and_runners/keltavo3d/SlideController.h"

using namespace engine;

DESCRIBE(Keltavo3D::Waiting, Component) { METHODS(Delay) }
DESCRIBE(Keltavo3D::AudioManager, Component) {
    FIELDS(allClips, myAudioSource, allAudioSource)
    VIEWS(Instance)
    METHODS(PlaySound)
}
DESCRIBE(Keltavo3D::EffectManager, Component) {
    FIELDS(blueRopeBrokeParticle, yellowRopeBrokeParticle, levelUpParticle, explosionFireParticle)
    VIEWS(Instance)
    METHOD(PlayBlueRopeBroke, [](Ref<Self> self, float x, float y, float z, float scale, Ref<SceneObject> parent) {
        self->PlayBlueRopeBroke({x, y, z}, scale, parent);
    })
    METHOD(PlayYellowRopeBroke, [](Ref<Self> self, float x, float y, float z, float scale, Ref<SceneObject> parent) {
        self->PlayYellowRopeBroke({x, y, z}, scale, parent);
    })
    METHOD(PlayLevelUp, [](Ref<Self> self, float x, float y, float z, Ref<SceneObject> parent) { self->PlayLevelUp({x, y, z}, parent); })
    METHOD(PlayExplosionFire, [](Ref<Self> self, float x, float y, float z, float /*scale*/, Ref<SceneObject> parent) {
        self->PlayExplosionFire({x, y, z}, parent);
    })
}
// GetLevelChildNum rounds levels 1 to 48 up to a multiple of twelve: 13 gives (13 + 11) / 12 * 12
// = 24. Other numbers give 1.
DESCRIBE(Keltavo3D::CheckLevelNum, Component) {
    METHODS(GetLevelChildNum)
    VIEWS(Instance)
}

namespace Keltavo3D {

Routine Waiting::DelayCortinue(float time, Callback<void()> onEvent) {
    // Both arguments are taken by value, so the callback lives in the routine for as long as it
    // waits.
    co_await Seconds(time);
    onEvent();
}

// ---- sounds --------------------------------------------------------------------------------------------------------------------

void AudioManager::Start() {
    if (myAudioSource) return;
    AddSource();
    myAudioSource = AddSource();
}
Ref<AudioSource> AudioManager::AddSource() {
    allAudioSource.Add(object->AddComponent<AudioSource>());
    return allAudioSource.Last();
}

void AudioManager::PlaySound(int subScript, bool isLoop) {
    List<Ref<AudioSource>> idle;
    for (auto& source : allAudioSource)
        if (!source->isPlaying()) idle.Add(source);
    // Trims only when more than two are idle, and then keeps just idle[0]: of five, idle[1] to
    // idle[4] go. They are taken out of allAudioSource and not out of idle, so the count and the
    // indexes hold through the loop.
    for (int i = 1; idle.count() > 2 && i < idle.count(); ++i) {
        allAudioSource.Remove(idle[i]);
        Destroy(idle[i]);
    }
    // When every source is busy a new one is made, so no sound is cut short.
    const auto source = idle.empty() ? AddSource() : idle[0];
    source->clip(allClips[subScript]);
    source->loop = isLoop;
    source->Play();
}

// ---- effects -------------------------------------------------------------------------------------------------------------------

Ref<SceneObject> TrackOf(const Component& part) {
    const auto track = part.GetComponentInParent<SlideController>();
    return track ? track->object : nullptr;
}

void EffectManager::Show(Ref<Template> effect, Vector3 position, Ref<SceneObject> parent, std::optional<float> scale) {
    if (!parent) return;
    const auto shown = Instantiate(effect, position, {}, parent->transform);
    shown->SetActive(true);
    // Without a scale the copy keeps the size of its template.
    if (scale) shown->transform->localScale(Vector3::one * *scale);
    shown->GetComponent<ParticleSystem>()->Play();
    Destroy(shown, 2);
}
void EffectManager::PlayBlueRopeBroke(Vector3 position, float scale, Ref<SceneObject> parent) {
    Show(blueRopeBrokeParticle, position, parent, scale);
}
void EffectManager::PlayYellowRopeBroke(Vector3 position, float scale, Ref<SceneObject> parent) {
    Show(yellowRopeBrokeParticle, position, parent, scale);
}

}
