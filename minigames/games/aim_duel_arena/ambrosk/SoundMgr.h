/*
 * Holds the clips, the two sources and the state that limits the sound of a pull. Most calls play
 * one clip straight away, chosen by voice where there are several; the two for the end of a game
 * start a routine and take an optional callback.
 */
#pragma once
#include "engine/device/sound.h"
#include "minigames/kits/small/Instances.h"

namespace Ambrosk {
using namespace engine;

// The game's sounds. A voice is 0 for the player, else the opponent's id.
class SoundMgr : public kits::WithInstance<SoundMgr> {
public:
    Ref<AudioClip> gameSuccess, gameFail, power, tower, weapon;
    Ref<AudioClip> throw01, throw1, throw2, throw3, die01, die1, die2, die3;
    List<Ref<AudioClip>> damageList;
    Ref<AudioSource> mOneShotSource, mOneShotSourceDrag;
    float _lastTime = 0;    // of the last sound of a pull,
    bool _lastAdd = false;  // and whether that grew

    void Awake() override;

    void PlayGameSuccessEvent(Callback<void()> completion = {}) { StartRoutine(PlayThen(gameSuccess, completion)); }
    void PlayGameFailEvent(Callback<void()> completion = {}) { StartRoutine(PlayThen(gameFail, completion)); }
    void PlaySoundHitTower() { mOneShotSource->PlayOnce(tower); }
    void PlaySoundHitWeapon() { mOneShotSource->PlayOnce(weapon); }
    // Any id other than 0, 1 and 2 gets throw3; PlaySoundDie falls back on die3 in the same way.
    void PlaySoundThrow(int id) { mOneShotSource->PlayOnce(id == 0 ? throw01 : id == 1 ? throw1 : id == 2 ? throw2 : throw3); }
    void PlaySoundDie(int id) { mOneShotSource->PlayOnce(id == 0 ? die01 : id == 1 ? die1 : id == 2 ? die2 : die3); }
    void PlaySoundDamage(int id);
    void PlaySoundDrag(bool add);
    void StopSoundDrag();

private:
    // Both arguments are taken by value, since the routine outlives the call that started it.
    Routine PlayThen(Ref<AudioClip> clip, Callback<void()> completion);
};

}
