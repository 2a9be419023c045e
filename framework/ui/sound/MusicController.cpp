/*
 * Plays music, ambient sound, effects, voice and UI sounds from numbered bundles, and lets UI
 * elements sound through these channels or a source of their own. A request goes through its
 * channel's Wishes, which loads the bundle and drops answers that came too late; the callback then
 * releases the old bundle, records the new number and plays. Music takes a longer way: a new track
 * waits in nextMusic while Update fades the old one out, then PlayMusic installs it and Update
 * fades it in. The state is static, so Start must have created the sources before anything can be
 * heard.
 */
#include "framework/ui/sound/MusicController.h"

#include "engine/core/begins-anew.h"
#include "framework/assets/AssetLoader.h"
#include "framework/ui/sound/SoundEngine.h"

using namespace engine;
using Dravo::Base::AssetLoader;

DESCRIBE(Dravo::Script::MusicController::eMusicState) { VALUES(isStoped, isBeginning, isPlaying, isStopping) }
DESCRIBE(Dravo::Script::MusicController, Component) {
    STATICS(PlayingID, autoPlay, loopPlay, uiSoundID, mixer, AS, uiFxAudio, BGS, uiAudio, heroAudio, basePath, uiPath, heroPath, audioFromt)
    STATICS(recordeUIID, recordeFxID, recordeHEROID, recordeBGSID, musicState, nextMusicID, nextMusic, musicCallback)
    FIELDS(curVolume, smoothTime, tempVolume)
    METHODS(SetBackgroundMusic, PlayMusic, SetUISound, PlayFxAudio, PlayHeroAudio, StopHeroAudio, PlayBGSAudio, StopBGSAudio)
    STATIC_ALIAS(BasePath, basePath)
    STATIC_ALIAS(UiPath, uiPath)
    STATIC_ALIAS(HeroPath, heroPath)
}
DESCRIBE(Dravo::Script::UISound::eMixerType) { VALUES(UI, SFX, CV) }
DESCRIBE(Dravo::Script::UISound, Component) {
    FIELDS(createAudioSource, soundID, autoPlay, isLoop, MixerType)
    STATE(loadABName, source)
    METHODS(Play, PlayFxAudio, OnPointerUp)
}

namespace Dravo::Script {

int MusicController::PlayingID = 0, MusicController::uiSoundID = 0, MusicController::nextMusicID = 0;
int MusicController::recordeUIID = 0, MusicController::recordeFxID = 0;
int MusicController::recordeHEROID = 0, MusicController::recordeBGSID = 0;
bool MusicController::autoPlay = true, MusicController::loopPlay = true;
Ref<AudioMixer> MusicController::mixer;
Ref<AudioSource> MusicController::AS, MusicController::uiFxAudio, MusicController::BGS, MusicController::uiAudio,
    MusicController::heroAudio;
std::string MusicController::basePath = "art/sound/bgm/", MusicController::uiPath = "art/sound/ui/";
std::string MusicController::heroPath = "art/sound/hero/", MusicController::audioFromt = ".mp3";
MusicController::eMusicState MusicController::musicState = eMusicState::isStoped;
Ref<AudioClip> MusicController::nextMusic;
LuaFunction MusicController::musicCallback;
static const BeginsAnew sounds(MusicController::PlayingID, MusicController::uiSoundID, MusicController::nextMusicID,
                               MusicController::recordeUIID, MusicController::recordeFxID, MusicController::recordeHEROID,
                               MusicController::recordeBGSID, MusicController::autoPlay, MusicController::loopPlay, MusicController::mixer,
                               MusicController::basePath, MusicController::uiPath, MusicController::heroPath, MusicController::audioFromt,
                               MusicController::musicState, MusicController::nextMusic, MusicController::musicCallback);

// ---- loading -------------------------------------------------------------------------------------------------------------------

namespace {

using Mc = MusicController;

// Number 12 gives "art/sound/bgm/12.mp3" with the default paths. Loading and releasing both build
// the name from the number, so changing a path while a bundle is held would release a different
// name.
std::string MusicBundle(int id) { return Mc::basePath + std::to_string(id) + Mc::audioFromt; }
std::string UiBundle(int id) { return Mc::uiPath + std::to_string(id) + Mc::audioFromt; }
std::string HeroBundle(int id) { return Mc::heroPath + std::to_string(id) + Mc::audioFromt; }
std::string AmbientBundle(int id) { return Mc::basePath + std::to_string(id) + ".ogg"; }
void Release(const std::string& bundle) { AssetLoader::UnloadAssetBundle(bundle, false); }
// An answer that holds no AudioClip becomes an empty reference, so the callers need to test for
// null alone.
Ref<AudioClip> ClipOf(const Value& asset) {
    auto* clip = asset.If<Ref<AudioClip>>();
    return clip ? *clip : Ref<AudioClip>();
}

// The wishes of one channel, numbered. An answer that a later wish has overtaken only gives its bundle back.
struct Wishes {
    // last numbers the newest request; settled is the highest number that was installed or given
    // up.
    int last = 0, settled = 0;
    void Supersede() { settled = last; }  // whatever is under way is no longer wanted
    void Load(const std::string& bundle, std::function<void(Ref<AudioClip>)> install) {
        int mine = ++last;
        AssetLoader::LoadAssetAsync(bundle, "", [this, mine, bundle, install = std::move(install)](Value asset) {
            // Say requests 1 and 2 are under way. If 2 answers first, settled becomes 2 and the
            // late 1 is released here. If 1 answers first it is installed, and 2 replaces it
            // afterwards.
            if (mine <= settled) return Release(bundle);
            settled = mine;
            install(ClipOf(asset));
        });
    }
};
Wishes music, ui, effect, voice, ambient;
int musicReferences = 0;  // taken on the bundle of PlayingID
bool installing = false;  // the track for PlayMusic is one loaded here, not a script's own

// An empty clip still replaces the old one, so a failed load leaves the source without a sound
// rather than with the previous one.
void PlayOn(const Ref<AudioSource>& source, const Ref<AudioClip>& clip) {
    if (!source) return;
    source->clip(clip);
    if (clip) source->Play();
}
// The flag tells PlayMusic that this call brings a reference from a load. PlayMusic clears it when
// it reads it; clearing it again here covers a call that ended before that point.
void Install(int id, const Ref<AudioClip>& clip) {
    installing = true;
    Guarded("PlayMusic", [&] { Mc::PlayMusic(id, clip); });
    installing = false;
}
// The bundle's name comes from PlayingID, so this has to run before PlayingID changes.
void ReleaseMusic() {
    for (; musicReferences > 0; --musicReferences) Release(MusicBundle(Mc::PlayingID));
}

}

// Gives up the loads still under way, so that an answer arriving after the stop releases its
// bundle and installs nothing.
static const AtStage stopped(Stage::Stopped, [] {
    for (auto* w : {&music, &ui, &effect, &voice, &ambient}) w->Supersede();
});

// ---- music ---------------------------------------------------------------------------------------------------------------------

void MusicController::SetBackgroundMusic(int _id, bool _auto, bool _loop, LuaFunction callback) {
    REPLACEABLE_STATIC(SetBackgroundMusic, _id, _auto, _loop, callback);
    autoPlay = _auto;
    loopPlay = _loop;
    musicCallback = callback;
    // The source takes the new settings at once, so the loop setting also holds for the old track
    // until it has faded out.
    if (AS) {
        AS->playOnEnable = autoPlay;
        AS->loop = loopPlay;
    }
    music.Load(MusicBundle(_id), [_id](Ref<AudioClip> clip) {
        if (!AS) return Release(MusicBundle(_id));  // the controller has gone
        // With nothing playing there is nothing to fade out. A track that is still waiting is
        // given back by PlayMusic.
        if (!AS->isPlaying()) return Install(_id, clip);
        // Only one track can wait. If track 3 waits while 2 fades and 4 arrives, 3 is released
        // here, 4 takes its place and the fade goes on.
        if (musicState == eMusicState::isStopping) Release(MusicBundle(nextMusicID));
        nextMusicID = _id;
        nextMusic = clip;
        musicState = eMusicState::isStopping;
    });
}

// Each load brings one reference on the track's bundle. A script's own clip brings one too, however often it is installed.
void MusicController::PlayMusic(int _id, Ref<AudioClip> _clip) {
    REPLACEABLE_STATIC(PlayMusic, _id, _clip);
    bool loadedHere = std::exchange(installing, false);
    // A track from a script overrides loads under way. One loaded here must not do so, since a
    // newer request may already be on its way.
    if (!loadedHere) music.Supersede();
    if (musicState == eMusicState::isStopping) Release(MusicBundle(nextMusicID));  // its turn won't come
    if (PlayingID != _id) ReleaseMusic();
    PlayingID = _id;
    // Track 7 loaded twice in a row brings the count to 2; the change to track 8 releases bundle 7
    // twice, and the count starts again at 1. Number 0 from a script takes no reference.
    if (loadedHere || (_id && !musicReferences)) ++musicReferences;
    if (AS) AS->clip(_clip);
    // Calls a copy, because the function may itself ask for other music and so overwrite
    // musicCallback while it runs.
    if (_clip && musicCallback) Guarded("musicCallback", [&] { LuaFunction(musicCallback).Call({_clip->length()}); });
    musicState = eMusicState::isBeginning;
    if (autoPlay && AS && _clip) AS->Play();
}

// Carries the fades. curVolume is the speed that SmoothDamp keeps between frames, so it must not
// be reset here.
void MusicController::Update() {
    REPLACEABLE(Update);
    if (musicState == eMusicState::isStopping) {
        tempVolume = SmoothDamp(tempVolume, 0, curVolume, smoothTime, Time::frameTime());
        // SmoothDamp nears its target ever more slowly, so the last hundredth is skipped, here and
        // at the upper end.
        if (tempVolume <= 0.01f) {
            tempVolume = 0;
            // Must come before Install: in the state isStopping, PlayMusic would release the
            // bundle of the very track it is about to play.
            musicState = eMusicState::isStoped;
            Install(nextMusicID, nextMusic);
        }
    } else if (musicState == eMusicState::isBeginning) {
        tempVolume = SmoothDamp(tempVolume, 1, curVolume, smoothTime, Time::frameTime());
        if (tempVolume >= 0.99f) {
            tempVolume = 1;
            musicState = eMusicState::isPlaying;
        }
    } else return;
    if (AS) AS->volume = tempVolume;
}

// ---- the other channels --------------------------------------------------------------------------------------------------------

void MusicController::SetUISound(int _id) {
    REPLACEABLE_STATIC(SetUISound, _id);
    // The same sound again is replayed from the clip at hand, which takes no further reference.
    // Superseding keeps a pending load of another sound from cutting in afterwards.
    if (_id == recordeUIID && uiAudio && uiAudio->clip()) {
        ui.Supersede();
        return uiAudio->Play();
    }
    ui.Load(UiBundle(_id), [_id](Ref<AudioClip> clip) {
        // The number is set to 0 together with the release, so if the source is missing and the
        // method leaves below, no released bundle stays on record.
        if (recordeUIID) Release(UiBundle(std::exchange(recordeUIID, 0)));
        if (!uiAudio) return Release(UiBundle(_id));
        recordeUIID = _id;
        PlayOn(uiAudio, clip);
    });
}
void MusicController::PlayFxAudio(int _id, bool _auto, bool _loop) {
    REPLACEABLE_STATIC(PlayFxAudio, _id, _auto, _loop);
    effect.Load(UiBundle(_id), [=](Ref<AudioClip> clip) {
        // This also holds when the same number is asked for again: the new load brought its own
        // reference, the old one goes, and one remains.
        if (recordeFxID) Release(UiBundle(recordeFxID));
        recordeFxID = _id;
        if (uiFxAudio) {
            uiFxAudio->playOnEnable = _auto;
            uiFxAudio->loop = _loop;
        }
        PlayOn(uiFxAudio, clip);
    });
}
void MusicController::PlayHeroAudio(int _id) {
    REPLACEABLE_STATIC(PlayHeroAudio, _id);
    voice.Load(HeroBundle(_id), [_id](Ref<AudioClip> clip) {
        if (recordeHEROID) Release(HeroBundle(recordeHEROID));
        recordeHEROID = _id;
        PlayOn(heroAudio, clip);
    });
}
void MusicController::StopHeroAudio() {
    REPLACEABLE_STATIC(StopHeroAudio);
    // Comes first in effect: without it a voice still loading would start after the stop.
    voice.Supersede();
    if (heroAudio) heroAudio->Stop();
    if (recordeHEROID) Release(HeroBundle(std::exchange(recordeHEROID, 0)));
}
void MusicController::PlayBGSAudio(int _id) {
    REPLACEABLE_STATIC(PlayBGSAudio, _id);
    if (!_id) return;
    // Unlike a UI sound, an ambient sound already held isn't started again. Asking for it just
    // cancels a pending change to another one.
    if (_id == recordeBGSID && BGS && BGS->clip()) return ambient.Supersede();
    ambient.Load(AmbientBundle(_id), [_id](Ref<AudioClip> clip) {
        if (recordeBGSID) Release(AmbientBundle(recordeBGSID));
        recordeBGSID = _id;
        PlayOn(BGS, clip);
    });
}
void MusicController::StopBGSAudio() {
    REPLACEABLE_STATIC(StopBGSAudio);
    ambient.Supersede();
    if (BGS) BGS->Stop();
    // With the number back at 0, a later request for the same ambient sound loads it again instead
    // of counting as already there.
    if (recordeBGSID) Release(AmbientBundle(std::exchange(recordeBGSID, 0)));
}

// ---- life ----------------------------------------------------------------------------------------------------------------------

static Ref<AudioMixerGroup> Group(const char* path) {
    // Without a mixer or a match the group is empty, and the source is left without a mixer group.
    auto groups = Mc::mixer ? Mc::mixer->FindGroups(path) : List<Ref<AudioMixerGroup>>();
    return groups.empty() ? Ref<AudioMixerGroup>() : groups[0];
}

void MusicController::Start() {
    REPLACEABLE(Start);
    uiAudio = object->AddComponent<AudioSource>();
    AS = object->AddComponent<AudioSource>();
    AS->volume = tempVolume;  // else the first track begins with a bang, before it fades in
    AS->playOnEnable = autoPlay;
    AS->loop = loopPlay;
    BGS = object->AddComponent<AudioSource>();
    uiFxAudio = object->AddComponent<AudioSource>();
    heroAudio = object->AddComponent<AudioSource>();
    // Has to come before the groups, which are looked up in this mixer.
    if (SoundEngine::Instance) mixer = SoundEngine::Instance->mixer;
    uiAudio->group = Group("Master/UI");
    AS->group = Group("Master/BGM");
    uiFxAudio->group = Group("Master/SFX");
    heroAudio->group = Group("Master/SFX/CV");
    BGS->group = Group("Master/SFX/BGS");
    BGS->loop = true;
    KeepAcrossScenes(object);
}
void MusicController::OnDestroy() {
    REPLACEABLE(OnDestroy);
    // A waiting track was loaded but not yet counted in musicReferences, so ReleaseMusic below
    // would miss it.
    if (musicState == eMusicState::isStopping) Release(MusicBundle(nextMusicID));
    musicState = eMusicState::isStoped;
    nextMusic = {};
    ReleaseMusic();
    PlayingID = 0;
    if (uiSoundID) Release(UiBundle(std::exchange(uiSoundID, 0)));
}

// ---- sounds of UI elements -----------------------------------------------------------------------------------------------------

constexpr int DefaultUISound = 300001;

void UISound::Awake() {
    REPLACEABLE(Awake);
    // A number of 0 set on the element means the default here, while Play takes a 0 set later as
    // silence.
    if (!soundID) soundID = DefaultUISound;
    if (!createAudioSource) return;
    source = object->NeedComponent<AudioSource>();
    source->loop = isLoop;
    source->playOnEnable = autoPlay;
    Route();
}
void UISound::Route() {  // the mixer may come later than this element
    // routed_ is set only once both source and mixer exist, so until then each PlayFxAudio tries
    // again.
    if (routed_ || !source || !Mc::mixer) return;
    routed_ = true;
    source->group = Group(MixerType == eMixerType::UI ? "Master/UI" : MixerType == eMixerType::SFX ? "Master/SFX" : "Master/SFX/CV");
}
void UISound::OnEnable() {
    REPLACEABLE(OnEnable);
    if (autoPlay) Play();
}
void UISound::OnPointerUp(PointerEvent& eventData) {  // a toggle flips after this: it sounds when it goes on
    REPLACEABLE(OnPointerUp, eventData);
    auto toggle = GetComponent<Toggle>();
    if (!toggle || !toggle->isOn()) Play();
}
// An element with its own source plays there; the others share the controller's channels, where a
// later sound replaces an earlier one.
void UISound::Play() {
    REPLACEABLE(Play);
    if (!soundID) return;
    if (createAudioSource) PlayFxAudio();
    else if (MixerType == eMixerType::UI) MusicController::SetUISound(soundID);
    else if (MixerType == eMixerType::SFX) MusicController::PlayFxAudio(soundID, autoPlay, isLoop);
    else if (MixerType == eMixerType::CV) MusicController::PlayHeroAudio(soundID);
}
void UISound::PlayFxAudio() {
    REPLACEABLE(PlayFxAudio);
    if (!soundID) return;
    Route();
    // Releases the previous load's bundle at once, even if its answer is still to come. The answer
    // itself therefore has nothing to give back.
    if (!loadABName.empty()) Release(loadABName);
    loadABName = UiBundle(soundID);
    // After two quick taps asked_ is 2; the answer to the first load carries 1 and is ignored.
    // self is tested because the element may be gone by then.
    AssetLoader::LoadAssetAsync(loadABName, "", [self = Ref(this), mine = ++asked_](Value asset) {
        if (self && mine == self->asked_) PlayOn(self->source, ClipOf(asset));
    });
}
void UISound::OnDestroy() {
    REPLACEABLE(OnDestroy);
    if (!loadABName.empty()) Release(std::exchange(loadABName, {}));
}

}
