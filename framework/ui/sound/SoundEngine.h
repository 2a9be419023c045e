#pragma once
#include "engine/device/sound.h"

namespace Dravo::Script {
using namespace engine;

enum class ChannelGroup { Master, UI, SFX, BGM };

// Owns the mixer. Volumes and mutes are kept for the whole run, also while no engine is there.
class SoundEngine : public Component {
public:
    static Ref<SoundEngine> Instance;
    Ref<AudioMixer> mixer;
    static List<std::string> volumeProperty;  // a parameter of the mixer for each group
    static List<float> volumes;               // decibels, as they were set
    static List<bool> muted;

    static void SetVolume(ChannelGroup group, float volume);
    static float GetVolume(ChannelGroup group);  // 1 for no such group
    static void SetMute(ChannelGroup group, bool mute);
    static bool GetMute(ChannelGroup group);
    static void SetFloat(const std::string& group, const std::string& name, float value);
    void SyncProperty();

    void Awake() override;
    void Start() override;
    void OnDestroy() override;
};

}
