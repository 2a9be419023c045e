#pragma once
#include "engine/core/asset.h"
#include "engine/core/scene.h"

// One flat stereo mix. Playing, position and length follow the unscaled frame clock and are the same without a sound device.
namespace engine {

struct Recording;

// Ogg Vorbis, WAV, or a few notes, in a ".sound" file or under the name of a recording: {"notes": [[440, 0.1], [0, 0.1], [660, 0.2]],
// "wave": "square", "volume": 0.5}. "beep:440" or "beep:440,0.3" is a short note without a file.
class AudioClip : public Asset {
public:
    std::shared_ptr<const Recording> recording;
    float length() const;  // seconds

    static Ref<AudioClip> Beep(const std::string& name, float hertz, float seconds);
};

class AudioMixer;

class AudioMixerGroup : public Object {
public:
    std::string path;  // "Master/SFX/Battle"
    Ref<AudioMixerGroup> parent;
    float decibels = 0;  // −80 and below is silence
    float gain() const;  // with those above it
};

// {"groups": ["Master", "Master/BGM"], "volumes": {"VolumeMaster": "Master", "VolumeBGM": "Master/BGM"}}
class AudioMixer : public Asset {
public:
    List<Ref<AudioMixerGroup>> groups;
    std::map<std::string, Ref<AudioMixerGroup>> volumes;

    List<Ref<AudioMixerGroup>> FindGroups(const std::string& path) const;  // the group itself, then those below
    bool SetFloat(const std::string& name, float decibels);                // false: no such name
    bool GetFloat(const std::string& name, float& decibels) const;
    static Ref<AudioMixer> Standard();  // Master with BGM, SFX (CV, BGS, Battle) and UI; content names its groups "mixer:Master/SFX"
};

class AudioSource : public Component {
public:
    float volume = 1, pitch = 1, spatialBlend = 0;
    bool loop = false, mute = false;  // muted sound goes on unheard
    bool playOnEnable = true;
    Ref<AudioMixerGroup> group;  // none: straight out, but a guest's follow the volumes of music and effects

    Ref<AudioClip> clip() const { return main_.clip; }
    void clip(Ref<AudioClip> c);  // does not play it

    void Play();  // from the start; after Pause from there, stopped with a time set from there
    int PlayOnce(Ref<AudioClip> clip, float scale = 1, float from = 0);  // on top of the rest; its number, for StopOnce
    void StopOnce(int number);
    void Stop();
    void Pause();
    void UnPause();
    bool isPlaying() const;  // the clip or anything played once; false when paused
    float time() const;      // at the clip's length after its end
    void time(float seconds);

    void OnEnable() override;
    void OnDisable() override;

private:
    struct Voice {
        Ref<AudioClip> clip;
        float scale = 1;
        double at = 0;   // seconds
        int number = 0;  // another one for each beginning that is heard
        double begun = 0;
    };
    enum class Status : uint8_t { Stopped, Playing, Paused, Ended };
    Voice main_;
    Status status_ = Status::Stopped;
    List<Voice> once_;
    bool held_ = false;  // what plays once stands still too
    friend struct Mixer;
};

class AudioListener : public Component {};  // where it stands makes no difference

namespace Audio {
// From an object that removes itself.
void PlayAt(Ref<AudioClip> clip, Vector3 position, float volume = 1, Ref<AudioMixerGroup> group = {});
void volume(float v);  // of everything
float volume();
void pause(bool on);  // everything stands still
bool pause();

bool OpenDevice();  // false: none there, the game goes on unheard
void CloseDevice();
void OffScreen(bool off);              // the device is silent, and the absence doesn't count
void Record(const std::string& path);  // writes what is heard to a WAV file, until Record("")
}

}
