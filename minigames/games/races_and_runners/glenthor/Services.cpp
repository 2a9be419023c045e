#include "minigames/games/races_and_runners/glenthor/Services.h"
#include "minigames/games/races_and_runners/glenthor/GlenthorEnter.h"
#include "minigames/kits/small/Carried.h"

using namespace engine;

DESCRIBE(Glenthor::DeviceInfo) { METHODS(CurrentDevice) }
DESCRIBE(Glenthor::EventCenter) {
    STATICS(GetStickAction, CurrentLengthBroadcast, SpeedUpAction)
    METHODS(GetStick, CurrentLengthBroadcastAction, SpeedUp)
}
DESCRIBE(Glenthor::MyMusicController, tq::MiniGameBase::MusicController) {
    STATICS(Instance)
    METHODS(PlaySound, StopAllSound)
}

namespace Glenthor {

static const auto& deviceType = kits::CarryClass(classOf<DeviceInfo::DeviceType>, "Glenthor.DeviceInfo.DeviceType");

Ref<AudioSource> MyMusicController::MusicSource() {
    const auto source = transform->parent()->GetComponent<AudioSource>();
    source->playOnEnable = false;
    source->volume = GlenthorEnter::bgmVolume;
    return source;
}

void MyMusicController::PlaySound(const std::string& name, bool play, bool loop) {
    if (GlenthorEnter::Instance()->isEnd) return;
    const auto found = std::ranges::find_if(FX, [&](auto& item) { return item.Name == name && item.audioClip; });
    if (found == FX.end()) return LogError("FX -- " + name + " == null");
    const auto source = FX_AS[int(found - FX.begin())];
    source->loop = loop;
    source->volume = GlenthorEnter::effectVolume;
    if (play) source->Play();
    else source->Stop();
}

void MyMusicController::StopAllSound() {
    for (auto& source : FX_AS) source->Stop();
}

}
