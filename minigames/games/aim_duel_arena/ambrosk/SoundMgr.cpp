/*
 * Plays single effects on one source and the sound of a pull on another, so that stopping the pull
 * leaves the effects alone. The sounds for the end of a game wait for the length of their clip
 * before they call back.
 */
#include "minigames/games/aim_duel_arena/ambrosk/SoundMgr.h"
#include "minigames/games/aim_duel_arena/ambrosk/AmbroskEnter.h"

DESCRIBE(Ambrosk::SoundMgr, engine::Component) {
    FIELDS(gameSuccess, gameFail, power, tower, weapon, throw01, throw1, throw2, throw3, die01, die1, die2, die3, damageList)
    FIELDS(mOneShotSource, mOneShotSourceDrag)
    STATE(_lastTime, _lastAdd)
    STATICS(Instance)
    METHODS(PlayGameSuccessEvent, PlayGameFailEvent, PlaySoundHitTower, PlaySoundHitWeapon, PlaySoundThrow, PlaySoundDie, PlaySoundDamage)
    METHODS(PlaySoundDrag, StopSoundDrag)
}

namespace Ambrosk {

void SoundMgr::Awake() {
    WithInstance::Awake();
    mOneShotSource->volume = AmbroskEnter::effectVolume;
}

Routine SoundMgr::PlayThen(Ref<AudioClip> clip, Callback<void()> completion) {
    mOneShotSource->PlayOnce(clip);
    co_await Seconds(clip->length());
    LogInfo("声音播放完毕，继续向下执行");
    completion.Try();
}

void SoundMgr::PlaySoundDamage(int) {
    if (!damageList.empty()) mOneShotSource->PlayOnce(damageList[Random::Range(0, damageList.count())]);
}

void SoundMgr::PlaySoundDrag(bool add) {
    // Sounds again only once the clip's length has passed and the pull has changed between growing
    // and shrinking.
    if (Time::gameTime() - _lastTime <= power->length() || add == _lastAdd) return;
    mOneShotSourceDrag->volume = AmbroskEnter::effectVolume;
    mOneShotSourceDrag->PlayOnce(power);
    _lastTime = float(Time::gameTime());
    _lastAdd = add;
}
void SoundMgr::StopSoundDrag() {
    mOneShotSourceDrag->Stop();
    // Lifts the wait for the clip, but _lastAdd stays as it was.
    _lastTime = 0;
}

}
