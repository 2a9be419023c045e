/*
 * Plays the game's two effects through the level's music controller. Awake copies the clips from
 * the controller's UI list, and PlaySoundByType picks one by the value of its SoundType.
 */
#include "minigames/games/line_drawing/pomstevanew/SoundManager.h"
#include "minigames/host/components/Music.h"

DESCRIBE(PomstevaNew::SoundType) { VALUES(dajia, shua) }
DESCRIBE(PomstevaNew::SoundManager, kits::SoundPlayer) {
    VIEWS(Ins)
    METHODS(PlaySoundByType)
}

namespace PomstevaNew {

using tq::MiniGameBase::MusicController;

void SoundManager::Awake() {
    SoundByType::Awake();
    // The position in the list is the sound's number, so the controller's clips must start at 0:
    // dajia is the first and shua the second.
    clipCommonList.clear();
    if (!MusicController::Instance) return;
    for (auto& sound : MusicController::Instance->UI) {
        clipCommonList.Add(sound.audioClip);
        LogInfo(Value(sound.audioClip).text() + ":nmm");
    }
}

void SoundManager::PlaySoundByType(SoundType type, bool loop, Ref<Transform> trans, float) {
    SourceOf(trans);  // made where it is missing, though nothing plays there
    auto source = MusicController::Instance ? MusicController::Instance->UI_AS : nullptr;
    // Without a controller, or with too short a list, the call stays silent.
    if (source && int(type) < clipCommonList.count()) PlayOn(source, int(type), loop, source->volume);
}

}
