/*
 * Plays the sounds, visual effects and haptics that go with the balls. Ball sounds keep one source
 * for each kind and step through that kind's clips by an index that the caller holds. Effects are
 * told to follow a target or none, and a haptic starts only if Allowed agrees, after which
 * isVibrate blocks others until the stop is reported.
 */
#include "minigames/games/component_games/tromvikel/Feedback.h"
#include "engine/device/sound.h"
#include "minigames/kits/component/FpsMgr.h"

DESCRIBE(DezoroRevo::Tromvikel::BallSfxType) { VALUES(Hit, Add, Reduce) }
DESCRIBE(DezoroRevo::Tromvikel::TromvikSfxMgr, trelm::SfxMgr) {
    FIELDS(normalList, BallReduceList, BallAddList, BallHitList)
    STATE(currentSourceDict)
    METHODS(PlaySfxForAWhile, PlaySfx)
    METHOD(PlaySfx, [](engine::Ref<Self> self, const std::string& name) { return self->PlaySfx(name); })
    METHOD(PlayBallSfx, [](engine::Ref<Self> self, DezoroRevo::Tromvikel::BallSfxType type, int index) {
        self->PlayBallSfx(type, index);
        return index;
    })
}
DESCRIBE(DezoroRevo::Tromvikel::TromvikVfxMgr, trelm::VfxMgr) {
    using namespace engine;
    using Text = const std::string&;
    OVERLOAD(PlayVfxForAWhile, void(Text, float, Vector3, Quaternion))
    OVERLOAD(PlayVfxForAWhile, void(Text, Ref<Transform>, float, Vector3, Quaternion))
    OVERLOAD(PlayVfxForAWhile, void(Text, float, Vector3, Quaternion, bool, Ref<Transform>))
}
DESCRIBE(DezoroRevo::Tromvikel::SfxFollow, engine::Component) { FIELDS(target) }
DESCRIBE(DezoroRevo::Tromvikel::VibrationMgr, trelm::TrelmMonoSingleton) {
    STATE(isVibrate, isVersionSupported, meetsAdvancedRequirements)
    METHODS(Vibrate, Haptic)
}

namespace DezoroRevo::Tromvikel {

Ref<AudioSource> TromvikSfxMgr::PlaySfx(const std::string& soundName, bool isLoop) {
    const auto source = Play(normalList, soundName, isLoop);
    // A sound that plays once gives its source back after the length of its clip; a looping one is
    // left to the caller to stop.
    if (source && !isLoop) ReturnLater(*this, source->object, source->clip() ? source->clip()->length() : 0);
    return source;
}

void TromvikSfxMgr::PlayBallSfx(BallSfxType type, int& index) {
    if (!classOf<BallSfxType>.Ready().NameOf(int(type))) throw Error(Format("{} is no kind of sound", int(type)));
    if (!isInited) return;
    const auto& clips = type == BallSfxType::Hit ? BallHitList : type == BallSfxType::Add ? BallAddList : BallReduceList;
    if (clips.empty()) return;
    // A reference into the dictionary, so a source taken here is kept for later sounds of this
    // kind. A new hit cuts off the last hit, but not an add.
    auto& source = currentSourceDict[type];
    if (!source) source = TakeSource();
    if (!source) return;
    // With 3 clips an index of 5 plays clip 2 and hands back 0; a negative one starts at 0.
    index = std::max(index, 0) % clips.count();  // a series may go on in a shorter list
    source->clip(clips[index]);
    source->loop = false;
    source->Play();
    source->name(Format("as:{}", EnumName(type)));
    index = (index + 1) % clips.count();
}

void TromvikVfxMgr::PlayVfxForAWhile(Text vfxName, float duration, Vector3 pos, Quaternion qua, bool isFollow, Ref<Transform> parent) {
    Follow(Play(vfxName, duration, pos, qua, nullptr), isFollow ? parent : nullptr);
}
void TromvikVfxMgr::Follow(Ref<SceneObject> effect, Ref<Transform> target) {
    if (auto follow = effect ? effect->GetComponent<SfxFollow>() : nullptr) follow->target = target;
}

void VibrationMgr::Awake() {
    isVersionSupported = Haptics::Supported();
    meetsAdvancedRequirements = Haptics::Advanced();
}

bool VibrationMgr::Allowed() const {
    const auto meter = GetMgr<FpsMgr>();
    // With no FpsMgr the frame rate counts as high enough.
    return !(meter && meter->fps < 30) && !isVibrate && isVersionSupported;
}

void VibrationMgr::Begin() {
    isVibrate = true;
    Haptics::OnStopped([self = Ref(this)] {
        if (self) self->isVibrate = false;
    });
}

void VibrationMgr::Vibrate(float strengh, float frequency) {
    if (!Allowed()) return;
    Begin();
    Haptics::PlayEmphasis(strengh, frequency);
}

void VibrationMgr::Haptic(HapticType presetType) {
    if (!Allowed()) return;
    // Has to come before Begin: isVibrate would otherwise be set with no haptic whose end could
    // clear it.
    if (!meetsAdvancedRequirements) return LogError("this device not support haptic!");
    Begin();
    Haptics::PlayPreset(presetType);
}

}
