/*
 * Joins the game to its shell and gives the levels a few free functions for sounds, effects and
 * pooling. The constant vosarnovel names the shell classes that the game carries and sets its
 * switches; TrelmGame is the hub made from it, and the functions here find their managers through
 * that hub. They look a manager up at the moment of the call and do nothing if there is none, so
 * callers need no checks of their own.
 */
#include "minigames/games/component_games/vosarnovel/VoSarnovelEnter.h"
#include "engine/device/sound.h"
#include "minigames/games/component_games/vosarnovel/Level.h"
#include "minigames/kits/component/shell/Boot.h"
#include "minigames/kits/component/shell/Tutorial.h"

DESCRIBE(DezoroRevo::VoSarnovel::VoSarnovelEnter, trelm::Enter) { VIEWS(Instance) }
DESCRIBE(DezoroRevo::VoSarnovel::SarnSfxMgr, trelm::SfxMgr) {
    STATICS(effectVolume, bgmVolume)
    METHOD(PlaySfxForAWhile,
           [](engine::Ref<Self> self, const std::string& name, float duration) { return self->PlaySfxForAWhile(name, duration); })
}

namespace DezoroRevo::VoSarnovel {

// SfxMgr is absent from the carried classes, because the game describes its own subclass of it
// above. VfxMgr has no such subclass here and is carried under another name.
Copy vosarnovel(TrelmGame::Facts(), {.space = "DezoroRevo.VoSarnovel",
                                     .carries = {{classOf<TrelmGameEntry>, "SarnGameEntry"},
                                                 {classOf<TrelmGameEntryGenFromPrefab>, "SarnGameEntryGenFromPrefab"},
                                                 {classOf<TrelmReferCollection>, "SarnTrelmReferCollection"},
                                                 {classOf<TrelmDontDestroyOnLoad>, "Refer.TrelmDontDestroyOnLoad"},
                                                 {classOf<TrelmLoadMgr>, "TrelmLoadMgr"},
                                                 {classOf<GameConfig>, "GameConfig"},
                                                 {classOf<VfxMgr>, "SarnVfxMgr"},
                                                 {classOf<VibrationMgr>, "UI.VibrationMgr"},
                                                 {classOf<TutorialModule_Popup>, "Tutorial.TutorialModule_Popup"},
                                                 {classOf<TutorialModule_Highlighter>, "Tutorial.TutorialModule_Highlighter"}},
                                     .old = true,
                                     .restoresFrameRate = false,
                                     .publishesFrameRate = false,
                                     .warnsOfStrangers = false,
                                     .warnsOfIdleItems = false});

// The level's id picks the file: 12 leads to dezororevo/vosarnovel/prefab/level/12.prefab. The
// level manager is looked up inside the callback, when the template has come, and without one the
// template is not kept here.
void VoSarnovelEnter::Furnish() {
    LoadTemplate(Format("dezororevo/vosarnovel/prefab/level/{}.prefab", levelId), [](Ref<Template> level) {
        if (auto levels = TrelmGame::GetMgr<SarnLevelMgr>()) levels->curLevelPrefab = level->GetComponent<SarnLevel>();
    });
}

// The volume is read as a source is taken, so a change of effectVolume reaches a source at its
// next taking.
Ref<AudioSource> SarnSfxMgr::TakeSource() {
    const auto source = SfxMgr::TakeSource();
    if (source) source->volume = effectVolume;
    return source;
}

void PlaySound(const std::string& name, float seconds) {
    auto sounds = TrelmGame::GetMgr<SfxMgr>();
    if (sounds && sounds->activeAndEnabled()) sounds->PlaySfxForAWhile(name, seconds);  // not while a level closes under its cars
}
void PlayEffect(const std::string& name, float seconds, Vector3 position, Quaternion rotation) {
    if (auto effects = TrelmGame::GetMgr<VfxMgr>()) effects->PlayVfxForAWhile(name, seconds, position, rotation);
}
void PlayBreaking(Vector3 position) { PlayEffect("CartoonyFightAction2", 1, position, Quaternion::Euler({0, 90, -90})); }

// With the hub gone or dying the clone is left as it is, neither pooled nor given up by this call.
void ReturnToPool(Ref<SceneObject> clone, bool returnToPool) {
    if (auto hub = TrelmGame::Instance(); hub && !hub->dying()) TrelmGame::ReturnObject(clone, returnToPool);
}

}
