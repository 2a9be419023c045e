/*
 * Keeps a volume in decibels and a mute flag for each channel group and passes them on to the
 * mixer. The lists are static and indexed by the group's number, so they can be set while no
 * engine exists. Awake publishes the engine and makes sure of a mixer, then Start writes the whole
 * stored state into it. Later changes go through Write at once.
 */
#include "framework/ui/sound/SoundEngine.h"
#include "engine/core/begins-anew.h"

#include "framework/ui/sound/BattleAudio.h"

using namespace engine;

DESCRIBE(Dravo::Script::ChannelGroup) {
    VALUES(Master, UI, SFX, BGM)
    OTHER_NUMBERS
}
DESCRIBE(Dravo::Script::SoundEngine, Component) {
    STATICS(Instance, volumeProperty, volumes, muted)
    FIELDS(mixer)
    METHODS(SetVolume, GetVolume, SetMute, GetMute, SetFloat, SyncProperty)
}

namespace Dravo::Script {

constexpr float Silence = -80, Loudest = 20;

Ref<SoundEngine> SoundEngine::Instance;
List<std::string> SoundEngine::volumeProperty = {"VolumeMaster", "VolumeUI", "VolumeSFX", "VolumeBGM"};
List<float> SoundEngine::volumes = {0, 0, 0, 0};
List<bool> SoundEngine::muted = {false, false, false, false};
static const BeginsAnew channels(SoundEngine::volumeProperty, SoundEngine::volumes, SoundEngine::muted);

// An enum variable can hold other numbers too; this guards the indexing of the four-element lists.
static bool Known(ChannelGroup group) { return int(group) >= 0 && int(group) < 4; }
static void Write(int group, float decibels) {
    auto& engine = SoundEngine::Instance;
    // Without an engine or mixer the write is dropped; the value stays in the lists for
    // SyncProperty.
    if (engine && engine->mixer) engine->mixer->SetFloat(SoundEngine::volumeProperty[group], decibels);
}

void SoundEngine::Awake() {
    REPLACEABLE(Awake);
    Instance = Ref(this);
    // A mixer assigned beforehand is kept.
    if (!mixer) mixer = AudioMixer::Standard();
    Battle::BattleAudio::Initialize(mixer);
}
void SoundEngine::Start() {
    REPLACEABLE(Start);
    SyncProperty();
}
void SoundEngine::OnDestroy() {
    REPLACEABLE(OnDestroy);
    Instance = {};
}

void SoundEngine::SetVolume(ChannelGroup group, float volume) {
    REPLACEABLE_STATIC(SetVolume, group, volume);
    if (!Known(group)) return;
    volumes[int(group)] = volume;
    // The list keeps the value as given, only the mixer's is limited: 30 is stored as 30 but
    // written as 20, or as -80 while muted.
    Write(int(group), muted[int(group)] ? Silence : Clamp(volume, Silence, Loudest));
}
float SoundEngine::GetVolume(ChannelGroup group) {
    REPLACEABLE_STATIC(GetVolume, group);
    return Known(group) ? volumes[int(group)] : 1;
}
void SoundEngine::SetMute(ChannelGroup group, bool mute) {
    REPLACEABLE_STATIC(SetMute, group, mute);
    if (!Known(group)) return;
    muted[int(group)] = mute;
    if (!Instance) return;
    float decibels = mute ? Silence : volumes[int(group)];  // as it was set, not limited
    Write(int(group), decibels);
    LogInfo(Format("Set {} to {}dB", volumeProperty[int(group)], decibels));
}
bool SoundEngine::GetMute(ChannelGroup group) {
    REPLACEABLE_STATIC(GetMute, group);
    return Known(group) && muted[int(group)];
}
void SoundEngine::SetFloat(const std::string& group, const std::string& name, float value) {
    REPLACEABLE_STATIC(SetFloat, group, name, value);
    // The parameter is written only if the mixer finds the group.
    if (Instance && Instance->mixer && !Instance->mixer->FindGroups(group).empty()) Instance->mixer->SetFloat(name, value);
}
void SoundEngine::SyncProperty() {
    REPLACEABLE(SyncProperty);
    for (int i = 0; i < 4; ++i) Write(i, muted[i] ? Silence : volumes[i]);
}

}
