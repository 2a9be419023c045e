#include "minigames/games/aim_duel_arena/ophrinal/AudioPlay.h"
#include "minigames/games/aim_duel_arena/ophrinal/OphrinalEnter.h"

using namespace engine;

DESCRIBE(Ophrinal::AudioPlay, Component) {
    FIELDS(AS_Foot, AS_Warn, AS_Electro, AS_Death, AS_Attack, AS_HitBullet, AS_MoneyPick, AS_Bgm, AS_UpGrade)
}

namespace Ophrinal {

void AudioPlay::OnDestroy() {
    if (auto& known = AudioManager::Instance().mAudioPlay; known.object() == this) known = nullptr;
}

Ref<AudioPlay> AudioManager::audioPlay() {
    auto& known = Instance().mAudioPlay;
    if (!known) known = LevelPart("Audio")->GetComponent<AudioPlay>();
    return known;
}

}
