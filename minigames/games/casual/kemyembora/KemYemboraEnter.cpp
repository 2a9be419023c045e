/*
 * Loads a level's prefab, sets it up as the running level and plays its sounds by name. Open
 * stores the loaded template and builds from it; Reset builds from the same template again, so a
 * restart needs no second load. The level's root opens the main screen when it awakes.
 * AudioManager gives each sound a source of its own in Awake, and Play and Pause use that source,
 * so it must awake before a sound is asked for.
 */
#include "minigames/games/casual/kemyembora/KemYemboraEnter.h"
#include "engine/draw/lighting.h"
#include "engine/math/random.h"
#include "minigames/games/casual/kemyembora/Pipes.h"
#include "minigames/kits/small/Carried.h"

using namespace engine;

DESCRIBE(KemYembora::KemYemboraEnter, kits::LoggingEntry) {
    STATE(NowLevelGameobj)
    ALIAS(_levelObject, gameObj)
    ALIAS(NowId, levelId)
    VIEWS(Instance)
    METHODS(Finish)
}
DESCRIBE(KemYembora::EventManager) { METHODS(AddEvent, RemoveEvent, RemoveAllEvents, DispatchEvent) }
DESCRIBE(KemYembora::UIManager, kem::Screens) { VIEWS(Instance) }
DESCRIBE(KemYembora::Sound) { FIELDS(name, clip, volume, volumeVariance, pitch, pitchVariance, loop, source) }
DESCRIBE(KemYembora::AudioManager, Component) {
    FIELDS(sounds)
    VIEWS(Instance)
    METHODS(Play, Pause)
}
DESCRIBE(KemYembora::UI::UIMain, Component) { METHODS(ResetGame, BackHome) }
DESCRIBE(KemYembora::Script::GameCore::Level::KemYemboraLevel, kem::LevelBase) {
    FIELDS(Checker, Water, Shuidao)
    STATICS(Instance)
}

namespace KemYembora {

using tq::GAME_STATE;

static const auto& uiData = kits::CarryClass(classOf<kem::UIData>, "KemYembora.UIData");
static const auto& uiType = kits::CarryClass(classOf<kem::UIType>, "KemYembora.UIType");

Ref<SceneObject> Kit::Level() { return KemYemboraLevel::Instance ? KemYemboraLevel::Instance->object : nullptr; }

// ---- what the host asks --------------------------------------------------------------------------------------------------------

void KemYemboraEnter::Open(int level, tq::Loader load, tq::Messager report) {
    LoggingEntry::Open(level, std::move(load), std::move(report));
    // The former level's template is dropped before the new one is asked for.
    NowLevelGameobj = nullptr;
    LoadTemplate(Format("dezororevo/kemyembora/prefab/level/{}.prefab", level), [this](auto t) {
        NowLevelGameobj = t;
        BuildLevel();
    });
}

void KemYemboraEnter::BuildLevel() {
    GameEntry::BuildLevel(NowLevelGameobj);
    // Without a level object there is nothing to name, keep or light.
    if (!gameObj) return;
    gameObj->name(std::to_string(levelId));
    KeepAcrossScenes(gameObj);
    if (auto sun = gameObj->GetComponentInChildren<Light>()) sun->intensity = 1.6f;
}

void KemYemboraEnter::Reset() {
    if (Renew()) BuildLevel();
}

// ---- the level -----------------------------------------------------------------------------------------------------------------

void KemYemboraLevel::Awake() {
    kem::Level<KemYemboraLevel, Kit>::Awake();
    UIManager::Instance()->OpenUI(kem::UIType::UIMain);
}

void AudioManager::Awake() {
    for (auto& s : sounds) {
        s.source = object->AddComponent<AudioSource>();
        s.source->clip(s.clip);
        s.source->loop = s.loop;
    }
}

Ref<AudioSource> AudioManager::Varied(const std::string& name, bool pitchToo) {
    // If several sounds share a name, the first one counts.
    auto s = std::ranges::find(sounds, name, &Sound::name);
    if (s == sounds.end()) {
        LogWarning("Sound: " + name + " not found!");
        return nullptr;
    }
    // The variance is the full width of a band around the value: a volume of 0.75 with 0.1 becomes
    // 0.75 * 0.95 to 0.75 * 1.05, about 0.71 to 0.79.
    auto Vary = [](float value, float variance) { return value * (1 + Random::Range(-variance / 2, variance / 2)); };
    s->source->volume = Vary(s->volume, s->volumeVariance);
    if (pitchToo) s->source->pitch = Vary(s->pitch, s->pitchVariance);
    return s->source;
}
void AudioManager::Play(const std::string& name) {
    // "win" leaves the pitch of its source alone; other sounds get a new one each time.
    if (auto source = Varied(name, name != "win")) source->Play();
}
void AudioManager::Pause(const std::string& name) {
    // The lookup is the one that Play uses, so pausing also gives the source a new volume and
    // pitch.
    if (auto source = Varied(name, true)) source->Pause();
}

void PlaySound(const std::string& name) {
    if (auto sounds = FindComponent<AudioManager>()) sounds->Play(name);
}

}
