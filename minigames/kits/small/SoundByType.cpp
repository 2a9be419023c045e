#include "minigames/kits/small/SoundByType.h"

DESCRIBE(kits::SoundPlayer, engine::Component) {
    FIELDS(clipCommonList, audioSource)
    STATE(soundDic)
    METHODS(StopSound)
}

namespace kits {

void SoundPlayer::Awake() {
    if (!audioSource) audioSource = object->NeedComponent<AudioSource>();
}

Ref<AudioSource> SoundPlayer::SourceOf(Ref<Transform> trans) const {
    return trans ? trans->object->NeedComponent<AudioSource>() : DefaultSource();
}

void SoundPlayer::PlayOn(Ref<AudioSource> source, int type, bool loop, float volume) {
    source->clip(clipCommonList[type]);
    source->volume = Volume(volume);
    source->loop = loop;
    source->Play();
}

void SoundPlayer::StopSound(Ref<Transform> trans) {
    if (auto source = trans ? trans->GetComponent<AudioSource>() : DefaultSource()) source->Stop();
    else if (tellsOfMissingSource) LogInfo("没有指定的组件");
}

}
