/*
 * Declares the game to the shell through one table of settings and gives its other code two short
 * calls for sounds. Both end in the SfxMgr, where TakeSource sets the volume.
 */
#include "minigames/games/component_games/voskitteron/VoSkitteronEnter.h"
#include "engine/device/sound.h"
#include "minigames/kits/component/Refer.h"

DESCRIBE(DezoroRevo::VoSkitteron::VoSkitteronEnter, trelm::Enter) { VIEWS(Instance) }
DESCRIBE(DezoroRevo::VoSkitteron::TrelmSfxMgr, trelm::SfxMgr) { STATICS(effectVolume) }

namespace DezoroRevo::VoSkitteron {

// Designated initialisers have to follow the order in which the fields are declared, so a new
// setting must go in its proper place.
Copy voskitteron(TrelmGame::Facts(), {.space = "DezoroRevo.VoSkitteron",
                                      .carries = {{classOf<VfxMgr>, "VfxMgr"}, {classOf<TrelmReferCollection>, "SarnTrelmReferCollection"}},
                                      .underHubOnly = true,
                                      .restoresFrameRate = false,
                                      .publishesFrameRate = false,
                                      .warnsOfStrangers = false,
                                      .languages = {"zh", "en", "en", "en"},
                                      .caretIsComma = true,
                                      .languageCsvIsText = true,
                                      .hapticGap = 0.15f,
                                      .project = "Sample",
                                      .hiddenShaders = false,
                                      .tellsOfMissingPaths = false});

Ref<AudioSource> TrelmSfxMgr::TakeSource() {
    const auto source = SfxMgr::TakeSource();
    // Set whenever a source is taken, so a changed effectVolume is heard from the next sound on.
    if (source) source->volume = effectVolume;
    return source;
}

void PlaySound(const std::string& name) {
    // Without a sound manager the game goes on silently.
    if (auto sounds = TrelmGame::GetMgr<SfxMgr>()) sounds->PlaySfxForAWhile(name, 2);
}
// Range leaves out its upper end, hence the + 1: ("Mining", 1, 3) gives "Mining 1" to "Mining 3".
void PlayOneOf(const std::string& name, int first, int last) { PlaySound(Format("{} {}", name, Random::Range(first, last + 1))); }

}
