#pragma once
#include "minigames/games/component_games/tromvikel/TromvikelEnter.h"
#include "minigames/kits/component/shell/Managers.h"

// What a hit sounds, looks and feels like.
namespace DezoroRevo::Tromvikel {

enum class BallSfxType { Hit, Add, Reduce };

class TromvikSfxMgr : public SfxMgr {
public:
    Clips normalList;                                               // for PlaySfx; `dict` is for timed sounds
    List<Ref<AudioClip>> BallReduceList, BallAddList, BallHitList;  // a quick series goes through the clips
    UDictionary<BallSfxType, Ref<AudioSource>> currentSourceDict;   // each series keeps its own

    void PlaySfxForAWhile(const std::string& soundName, float duration) { SfxMgr::PlaySfxForAWhile(soundName, duration); }
    Ref<AudioSource> PlaySfx(const std::string& soundName, bool isLoop = true);
    void PlayBallSfx(BallSfxType type, int& index);  // moves the index on to the next clip
};

class TromvikVfxMgr : public VfxMgr {
public:
    using Text = const std::string&;
    void PlayVfxForAWhile(Text vfxName, float duration, Vector3 pos, Quaternion qua) {
        PlayVfxForAWhile(vfxName, transform, duration, pos, qua);
    }
    void PlayVfxForAWhile(Text vfxName, Ref<Transform> parent, float duration, Vector3 pos, Quaternion qua) {
        Follow(Play(vfxName, duration, pos, qua, parent), {});
    }
    void PlayVfxForAWhile(Text vfxName, float duration, Vector3 pos, Quaternion qua, bool isFollow, Ref<Transform> parent);

private:
    static void Follow(Ref<SceneObject> effect, Ref<Transform> target);  // none: not that of its last use either
};

// Keeps an effect where its target is.
class SfxFollow : public Component {
public:
    Ref<Transform> target;
    void LateUpdate() override {
        if (target) transform->position(target->position());
    }
};

// Haptics, one at a time, and none while the frame rate is low.
class VibrationMgr : public TrelmMonoSingleton {
public:
    bool isVibrate = false;  // one is being felt
    bool isVersionSupported = false, meetsAdvancedRequirements = false;

    void Vibrate(float strengh, float frequency);
    void Haptic(HapticType presetType);
    void Awake() override;

private:
    bool Allowed() const;
    void Begin();
};

}
