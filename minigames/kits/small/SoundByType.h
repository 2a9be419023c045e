#pragma once
#include "engine/device/sound.h"
#include "minigames/kits/small/Instances.h"

namespace kits {

// Plays clips by their number, one at a time on each object that makes any.
class SoundPlayer : public Component {
public:
    List<Ref<AudioClip>> clipCommonList;  // by the game's SoundType
    std::map<std::string, Ref<AudioClip>> soundDic;
    Ref<AudioSource> audioSource;  // where the template names none: this object's own

    void Awake() override;
    void StopSound(Ref<Transform> trans = {});

protected:
    bool tellsOfMissingSource = true;  // StopSound, in the log

    virtual float Volume(float asked) const { return asked; }
    virtual Ref<AudioSource> DefaultSource() const { return audioSource; }
    Ref<AudioSource> SourceOf(Ref<Transform> trans) const;  // added where it is missing
    void PlayOn(Ref<AudioSource> source, int type, bool loop, float volume = 1);
};

template<class Self, class SoundType> class SoundByType : public WithIns<Self, SoundPlayer> {
public:
    void PlaySoundByType(SoundType type, bool loop = false, Ref<Transform> trans = {}, float volume = 1) {
        this->PlayOn(this->SourceOf(trans), int(type), loop, volume);
    }
};

}
