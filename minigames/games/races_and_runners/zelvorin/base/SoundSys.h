#pragma once
#include "engine/device/sound.h"
#include "minigames/games/races_and_runners/zelvorin/base/Framework.h"

// Sounds, the switches for them, and the platform's services.
namespace ZelvorinEnter {

// clang-format off
enum class SoundType {
    BigJumpStart = 1, BigJumpEnd, Die, BossWarning, Result_Victory, Button, Result_Failure, GoldEffect, OpenBox, AddSpeed, ShootGold, EatGold,
    BrokenObcastle, AwardTip, Attack_00, Attack_01, Attack_02, Attack_03, Attack_04, Hit_01, Hit_02, Hit_03, Hit_04, ThrowDice, GetDiceEffect,
    SliderLiftOrRight, SliderBack, BoxExplosion, PlayerBeAttack, BossAttackOn
};
// clang-format on

struct AudioClipStruct {
    Ref<AudioClip> clip;
    float volume = 1, blend = 0;
};

// Three switches, on when the app starts.
class SoundManager : public Singleton<SoundManager> {
public:
    bool isBgMusicOpen = true, isSoundEffectOpen = true, isVibrateOpen = true;

    void InitData();  // as stored
    void SetBgMusicStatus() { Flip("Key_BGMusicStatus", isBgMusicOpen); }
    void SetSoundEffectStatus() { Flip("Key_SoundEffectStatus", isSoundEffectOpen); }
    void SetVibrateStatus() { Flip("Key_VibrateStatus", isVibrateOpen); }
    bool GetCurBgMusicState() const { return isBgMusicOpen; }
    bool GetCurVoiceState() const { return isSoundEffectOpen; }
    bool GetCurVibrateState() const { return isVibrateOpen; }

private:
    static void Flip(const char* key, bool& on);
};

// Plays a clip through the first free source. There is no music.
class SoundSys : public WithInstance<SoundSys> {
public:
    AudioClipStruct BigJumpStartClip, BigJumpEndClip, DieClip, bossWarningClip, resultVictoryClip, buttonClip, resultFailureClip,
        goldEffectClip, openBoxClip, addSpeedClip, shootGoldClip, brokenObstacleClips, awardTipClips, attackClips_00, attackClips_01,
        attackClips_02, attackClips_03, attackClips_04, hintClips_01, hintClips_02, hintClips_03, hintClips_04, throwDiceClips,
        getDiceEffectClips, sliderLiftOrRightClips, sliderBackClips, boxExplosionClips, playerBeAttackClips, bossAttackOnClips;
    List<AudioClipStruct> eatGoldClips;  // one for each gold piece in quick succession
    bool isOppenState = true;
    Ref<AudioSource> _hitAudioSource;  // sounds for as long as hits follow each other
    float intervalsCd = 0.2f;

    void PlaySoundHit();
    void PlaySoundByType(SoundType type, float pitch = 1);
    void PlaySoundTone(int index, float pitch = 1);  // of eatGoldClips
    void PlaySound(Ref<AudioClip> clip, float volume = 1, float pitch = 1, float blend = 0);
    void refresh() { isOppenState = SoundManager::Instance().GetCurVoiceState(); }

    void OnEnable() override { refresh(); }
    void Update() override;

private:
    List<Ref<AudioSource>> listAudioSource;
    float intervals = 0;  // until the held sound ends
};
void Play(SoundType type);  // nothing when no level stands

class VibrateSys : public Component {
public:
    void PlayVibrate() {}  // this game never vibrates
};

// A button's own sound.
class UIPlaySound : public Component {
public:
    Ref<AudioClip> m_audioClip;
    float volume = 1, pitch = 1;

    bool canPlay() const;
    void Start() override;
    void OnClick();
};

// ---- the platform ----------------------------------------------------------------------------------------------------------------------

enum class AdType { BANNER, VIDEO, SPLASH, INTERSTITIAL };

// A service for adverts and statistics. None is installed.
class IBaseSDK {
public:
    virtual ~IBaseSDK() = default;
    virtual void HideAd(AdType adType) = 0;
    virtual void DoVibration(int time) = 0;
    virtual void DoShare(const std::string& msgs) = 0;
};

// Adverts are never shown, so their callbacks never come; statistics go nowhere.
class SDKControl : public WithInstance<SDKControl> {
public:
    std::shared_ptr<IBaseSDK> baseSDK;
    Callback<void(bool)> adCallBack;

    static void ShowAd(AdType, const std::string& /*adId*/, Callback<void(bool)> = {}) {}
    static void DoStatistics(const std::string& /*id*/, const std::string& /*eventName*/, const std::string& /*key*/ = "default") {}
    static void DoStartLevel(const std::string&) {}
    static void DoFinishLevel(const std::string&) {}
    static void DoFailLevel(const std::string&) {}
    void HideAd(AdType adType);
    void DoVibration(int time);
    void DoShare(const std::string& msgs);
    void OnAdCallBack(const std::string& isSuccess);  // from the platform, to the object of this name
};

}
