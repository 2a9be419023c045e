/*
 * Holds the settings with which this game joins the shared shell, and the shortcuts through which
 * it plays sounds, effects and haptics. Each shortcut asks the hub for its manager at the moment
 * of the call and stays silent if there is none, so callers needn't check.
 */
#include "minigames/games/component_games/vopallestro/VoPallestroEnter.h"
#include "engine/device/sound.h"
#include "engine/draw/particles.h"

DESCRIBE(DezoroRevo::VoPallestro::VoPallestroEnter, trelm::Enter) { VIEWS(Instance) }

namespace DezoroRevo::VoPallestro {

// These named settings must keep the order in which their struct declares them, or the code won't
// compile; a setting left out keeps its default.
Copy vopallestro(TrelmGame::Facts(), {.space = "DezoroRevo.VoPallestro",
                                      .carries = {{classOf<SfxMgr>, "UI.TrelmSfxMgr"}, {classOf<VfxMgr>, "SelvaVfxMgr"}},
                                      .underHubOnly = true,
                                      .publishesFrameRate = false,
                                      .warnsOfStrangers = false,
                                      .languages = {"zh", "en", "en", "en"},
                                      .caretIsComma = true,
                                      .soundGap = 0.03f,
                                      .pollsTaps = false,
                                      .project = "VoPallestro",
                                      .hiddenShaders = false});

void PlaySound(const std::string& name, float seconds, float pitch) {
    if (auto sounds = TrelmGame::GetMgr<SfxMgr>()) sounds->PlaySfxForAWhile(name, seconds, pitch);
}
void PlayEffect(const std::string& name, float seconds, Vector3 position, Quaternion rotation) {
    if (auto effects = TrelmGame::GetMgr<VfxMgr>()) effects->PlayVfxForAWhile(name, seconds, position, rotation);
}
void Thud() {
    if (auto haptics = TrelmGame::GetMgr<VibrationMgr>()) haptics->PlayPreset(HapticType::SoftImpact);
}

}
