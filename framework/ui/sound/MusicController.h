#pragma once
#include "engine/device/sound.h"
#include "engine/lua/lua.h"
#include "engine/ui/controls/controls.h"

namespace Dravo::Script {
using namespace engine;

// The main game's music, ambient sound, effects, voice and UI sounds: one source each. Every sound is a bundle of its own,
// which is given back when the sound is replaced. Loads may answer late and in any order: the latest wish is what plays.
class MusicController : public Component {
public:
    enum class eMusicState { isStoped, isBeginning, isPlaying, isStopping };

    static int PlayingID;  // the track on the music source; 0: none
    static bool autoPlay, loopPlay;
    static int uiSoundID;  // its bundle goes with the controller
    static Ref<AudioMixer> mixer;
    static Ref<AudioSource> AS;  // music
    static Ref<AudioSource> uiFxAudio, BGS, uiAudio, heroAudio;
    static std::string basePath, uiPath, heroPath;                     // in front of a sound's number
    static std::string audioFromt;                                     // behind it, but for ambient sounds
    static int recordeUIID, recordeFxID, recordeHEROID, recordeBGSID;  // what the other sources hold
    static eMusicState musicState;
    float curVolume = 0, smoothTime = 0.2f, tempVolume = 0;  // speed, time and volume of the fade
    static int nextMusicID;                                  // waits for the present track to fade out
    static Ref<AudioClip> nextMusic;
    static LuaFunction musicCallback;  // hears each new track's length

    static void SetBackgroundMusic(int _id, bool _auto, bool _loop, LuaFunction callback);
    static void PlayMusic(int _id, Ref<AudioClip> _clip);
    static void SetUISound(int _id);
    static void PlayFxAudio(int _id, bool _auto, bool _loop);
    static void PlayHeroAudio(int _id);
    static void StopHeroAudio();
    static void PlayBGSAudio(int _id);
    static void StopBGSAudio();

    void Start() override;
    void Update() override;
    void OnDestroy() override;
};

// Makes a UI element sound when it is tapped or appears.
class UISound : public Component {
public:
    enum class eMixerType { UI, SFX, CV };
    bool createAudioSource = false;  // one of its own, instead of the controller's
    int soundID = 300001;
    bool autoPlay = false, isLoop = false;
    eMixerType MixerType = eMixerType::UI;
    std::string loadABName;  // the bundle that it holds
    Ref<AudioSource> source;

    void Play();
    void PlayFxAudio();
    void Awake() override;
    void OnEnable() override;
    void OnPointerUp(PointerEvent& eventData) override;
    void OnDestroy() override;

private:
    void Route();
    bool routed_ = false;
    int asked_ = 0;  // only the last load's answer plays
};

}
