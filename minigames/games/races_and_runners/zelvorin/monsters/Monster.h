#pragma once
#include "engine/animation/animator.h"
#include "engine/device/sound.h"
#include "engine/ui/graphic.h"
#include "minigames/games/races_and_runners/zelvorin/level/SceneControl.h"
#include "minigames/games/races_and_runners/zelvorin/level/SceneGen.h"

namespace ZelvorinEnter {

struct HPMessage {
    Color fillColor;
    float percent = 1;  // up to here
};

// A monster's bar.
class MonsterHP : public Component {
public:
    Ref<Image> hpImage;
    List<HPMessage> hPMessages;

    void UpdateMonsterHP(float percent);
    void OnEnable() override;
};

// How a dead monster is thrown away.
struct MonsterAttackFly {
    Vector3 BounceSpeed{0, 5, 10};
    float BounceGravity = 30;
    float BounceMaxPeriod = 1;  // seconds in the air,
    float CorpseTime = 0.5f;    // and on the ground
};

// Stands on the road and fights the hero. Its figures come from the table, times the level's factors.
class Monster : public Component {
public:
    int Index = 0;  // its row; 1 earns five times as much, and its bar shows from afar
    Ref<Animation> anim;
    Ref<AnimationClip> attackEndClip;  // follows every other one
    Ref<AnimationClip> beAttackClip, dieAnimationClip;
    MonsterBodyType monsterBodyType = MonsterBodyType::Normal;
    Ref<Transform> hitEffectTransform, DieEffectTransform;
    int hp = 3, totalHP = 0, attackPow = 0;
    bool isDie = false;
    Ref<AudioClip> dieClip;
    List<MonsterAttackFly> beAttackFly;
    bool isPlayAttackFly = true;  // else it sinks into the ground
    float downSpeed = 5, downTimes = 3;
    Ref<Transform> textTransform;  // where the damage is told
    Ref<SceneObject> hpGo, hpMode;
    Ref<Transform> hpPos;
    Ref<SceneObject> dieEffectGo;

    virtual void InitData();
    void SetHp();
    virtual void CutHp(int cutNum, Ref<SceneObject> hitEffect = {}, Ref<SceneObject> dieEffect = {});
    void BeAttack(int cutNumber, int soundId, Callback<void(bool)> cb);  // by hand; cb hears whether it died
    virtual void Die(Ref<SceneObject> dieEffect, Callback<void()> cb = {});
    void CrossFadeAnimation(const std::string& animName);
    void DestorySelf() { Destroy(object); }

    void OnEnable() override;
    void OnDisable() override;
    void Update() override;

protected:
    const MonsterInfo& Info() const;
    bool Fights() const;                         // alive, and the run is on
    float DistanceAhead() const;                 // of the hero
    bool IsNear(float z, float distance) const;  // is the hero there?
    void Hurt() const;                           // the hero
    void React();                                // to a hit

private:
    Routine Bounce(Callback<void()> cb);

    Callback<void(bool)> RevertPlayerStatueAction;  // of the present hit
};

// Places a monster of its kind.
class MonsterSpawner : public Component {
public:
    MonsterType type{};
    void OnEnable() override;
};

float AheadOfHero(const Component& what);                                 // without a hero it is far away
Ref<SceneObject> PlaceEffect(Ref<SceneObject> effect, Vector3 position);  // nothing for none; it goes with the run

}
