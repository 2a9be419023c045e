#pragma once
#include "engine/animation/animator.h"
#include "engine/draw/particles.h"
#include "engine/draw/renderer.h"
#include "engine/draw/text-mesh.h"
#include "minigames/games/races_and_runners/midrevanto/App.h"

namespace MiDrevanto {

// What has a level: the hero, monsters, obstacles, props.
class BaseUnit : public Component {
public:
    int _type = 0, _level = 0;
    int _shownLvTxt = 0;        // the number on its label
    bool scrollLvTxt = false;   // which counts towards the level: the hero's
    float _increasedValue = 0;  // what the hero gains by it, or loses; for a wall board the length of the run, plus 1.5

    int mType() const { return _type; }
    void mType(int v) { _type = v; }
    int mLevel() const { return _level; }
    void mLevel(int v);
    int shownLvTxt() const { return _shownLvTxt; }
    void shownLvTxt(int v);
    float mIncreasedValue() const { return _increasedValue; }
    void mIncreasedValue(float v) { _increasedValue = v; }
    RoutineHandle delay(float sec, Callback<void()> cb) { return StartRoutine(After(sec, std::move(cb))); }
};

enum MonsterType { Small, Middle, SmallFinal, MiddleFinal };
constexpr bool IsMiddle(int monsterType) { return monsterType == Middle || monsterType == MiddleFinal; }

// A monster beside the track, or the boss. Beaten, it flies off.
class Monster : public BaseUnit {
public:
    Ref<Animator> animator;         // of a monster; the boss's is that of the figure shown
    List<Ref<Material>> materials;  // small of level 1, other small, middle, beaten
    Ref<SceneObject> shadowGo;
    bool enableCollision = false;  // the boss waits to be met
    bool _enable = false;          // not beaten yet
    bool finalMonster = false;     // whoever loses to it is out
    bool flying = false;
    float xRand = 0, yRand = 1, zRand = 1;  // the speeds of its flight
    float flyDir = 0;
    Vector3 flyTo, scaleTo;

    bool enable() const { return _enable; }
    void enable(bool v) { _enable = v; }

    void Update() override;
    void Init(int lv, int increasedNum, int type);
    void ComparePower(int playerLevel);  // colours its label
    void ShowLevel(bool on);
    void PlayAnimator(float diffX);  // flies off, away from the hero

    void PlayFlyAnimator();  // the boss
    void PlayIdle();
    void PlayAttack(bool low);
    void RecoverSpeed();
    void PlayAttack1();
    void PlayDie();
    void PlayHit();
    void StopHit();
    void PlayBossHit();
    void OnRetry();

private:
    bool IsBoss() const { return name() == "MonsterBoss"; }
    Ref<Animator> Figure() const { return object->GetComponentInChildren<Animator>(); }
    void Paint(int material);
    void Settle();
};
inline Ref<Monster> Boss() { return On<Monster>(App::boss); }

// The flashes of a hit.
class HitEffectManager : public Component {
public:
    Ref<Transform> recycledNodesRoot, originalHit, originalHit1, originalAttack1;
    ObjectPool poolHit, poolHit1, poolAttack1;

    void Awake() override;
    void Init() { ClearAll(); }
    void ClearAll();
    void GenHitEffect(Vector3 position) { Flash(poolHit, "HitEffect", position); }
    void GenHitEffect1(Vector3 position) { Flash(poolHit1, "HitEffect1", position); }
    void GenAttack1Effect(Vector3 position) { Flash(poolAttack1, "Attack1Effect", position)->localEulerAngles({0, 180, 0}); }
    RoutineHandle delay(float sec, Callback<void()> cb) { return StartRoutine(After(sec, std::move(cb))); }

private:
    Ref<Transform> Flash(ObjectPool& pool, const char* name, Vector3 position);
};

// A number that rises from the boss when he is hit.
class HurtTxt : public Component {
public:
    float lifetime = 1, base_X = 0;

    void Update() override;
    void toast(int value);
};

// The finish line's flags, which swing open.
class Ending : public Component {
public:
    Ref<Transform> leftFlag, rightFlag;
    Ref<ParticleSystem> leftEffect, rightEffect;
    bool flagAni = false;

    void Update() override;
    void Init();
    void PlayAni();
};

}
