#pragma once
#include "engine/device/sound.h"
#include "minigames/games/aim_duel_arena/ophrinal/Kit.h"

namespace Ophrinal {

// The game's sounds, on the level's object "Audio".
class AudioPlay : public Component {
public:
    Ref<AudioSource> AS_Foot, AS_Warn, AS_Electro, AS_Death, AS_Attack, AS_HitBullet, AS_MoneyPick, AS_Bgm, AS_UpGrade;

    void OnDestroy() override;
};

class AudioManager : public Singleton<AudioManager> {
public:
    Ref<AudioPlay> mAudioPlay;

    static Ref<AudioPlay> audioPlay();
};

}
