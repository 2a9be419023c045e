/*
 * Looks up five groups by path in the mixer given to Initialize and keeps them in statics for
 * others to use.
 */
#include "framework/ui/sound/BattleAudio.h"
#include "engine/core/begins-anew.h"

using namespace engine;

DESCRIBE(Dravo::Battle::BattleAudio) {
    STATICS(master, bgm, sfx, ui, battle)
    METHODS(Initialize)
}

namespace Dravo::Battle {

Ref<AudioMixerGroup> BattleAudio::master, BattleAudio::bgm, BattleAudio::sfx, BattleAudio::ui, BattleAudio::battle;
static const BeginsAnew groups(BattleAudio::master, BattleAudio::bgm, BattleAudio::sfx, BattleAudio::ui, BattleAudio::battle);

void BattleAudio::Initialize(Ref<AudioMixer> mixer) {
    REPLACEABLE_STATIC(Initialize, mixer);
    // Without a mixer or a match the result is an empty reference, so calling Initialize with null
    // empties the five groups.
    auto first = [&](const char* path) {
        auto groups = mixer ? mixer->FindGroups(path) : List<Ref<AudioMixerGroup>>();
        return groups.empty() ? Ref<AudioMixerGroup>() : groups[0];
    };
    master = first("Master");
    bgm = first("Master/BGM");
    sfx = first("Master/SFX");
    ui = first("Master/UI");
    battle = first("Master/SFX/Battle");
}

}
