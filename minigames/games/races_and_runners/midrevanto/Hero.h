#pragma once
#include "minigames/games/races_and_runners/midrevanto/CameraBox.h"
#include "minigames/games/races_and_runners/midrevanto/Pages.h"
#include "minigames/games/races_and_runners/midrevanto/Spawners.h"

namespace MiDrevanto {

// The hero. He runs by himself, and the finger moves him sideways. Hero.cpp moves him, HeroContacts.cpp has what he runs into,
// HeroBoss.cpp the finish line and the fight behind it.
class Hero : public BaseUnit {
public:
    // His parts: four weapons, of which two are sabres; four pieces of armour; what glows.
    Ref<Animator> animator;
    Ref<Transform> effects, shadow;
    List<Ref<SceneObject>> sabers, equips, lightSaberHolo;
    Ref<SceneObject> lightningEffect1, lightningEffect2, lightningEffect3;
    List<Ref<Material>> materials;             // of his body; the second is that of a beaten hero
    List<Ref<Renderer>> skinnedMeshRenderers;  // the five parts of his body
    Ref<Transform> models, levelTxt, crush;    // "Models", "Level", "Crush"

    Vector3 _pos{0, 0, 3.5f};    // where he is; his object follows
    Vector3 _eulerAngles;        // of his figure; only its roll and y change
    Vector3 _moveTo, _rotateTo;  // the last ones
    bool _onFloor = true;        // there is land below him
    bool hasBorder = true;
    float leftBorder = 0, rightBorder = 0;
    bool sliding = false;              // on a beam
    bool _gameStarted = false;         // he has been moved
    float backTime = 0, jumpTime = 0;  // seconds left of being thrown back, of rising
    bool isJumpDown = true;            // the jump may be played
    int currentAnimator = 0;
    float t = 0;  // how far a turn of the camera is

    bool _forceRunning = false;  // on a wall: no finger and no gravity moves him
    bool _jumpingLeft = false, _jumpingRight = false, isOnLeftWall = false, isOnRightWall = false;
    float disRunOnWall = 0, disRunOnWallTarget = 0;

    int equipLevel = 0, _oldMLevel = 0;
    float _reduceLvDuring = 0, _addLvDuring = 0;  // seconds left of the labels
    bool lightSaber = false, lightning = false, _enableShield = false;

    bool ending = false, endingBack = false;    // behind the finish line; the camera comes back from the fight
    bool battleBoss = false, fighting = false;  // has met the boss; the finger taps
    float hitTime = 0;                          // seconds left of a tap's blow
    bool _hitFromR = true;
    float flyingCountDown = 0;  // seconds until the boss's blow sends him flying
    bool flying = false;        // knocked out
    float flyDir = 0;
    Vector3 flyTo, scaleTo;

    float shakeDuration = 0.3f, shakeAmount = 0.3f;
    bool shaking = false;
    Vector3 originalPosition;  // the camera's, before the shake

    Vector3 pos() const { return _pos; }
    void pos(Vector3 v);
    Vector3 eulerAngles() const { return _eulerAngles; }
    void eulerAngles(Vector3 v) { _eulerAngles = v; }
    bool forceRunning() const { return _forceRunning; }
    void forceRunning(bool v) { _forceRunning = v; }

    void Awake() override;
    void Update() override;
    void Init(int lv);
    void OnRetry();
    void EndRun();  // he stays where he is
    void Move(float x, float y, float z);
    void Rotate(float x, float y, float z) { _eulerAngles += Vector3(x, y, z); }
    void PlayAnimator(int id);

    void OnTriggerEnter(Ref<Collider> other) override;
    int Power() const { return lightSaber || lightning ? int(std::min<int64_t>(2LL * _level, INT32_MAX)) : _level; }
    void ComparePowerAll();
    void RefreshLvTxt();
    void ShowAddLevel(int value);
    void ShowReduceLevel(int value);
    void HideAddLevel();
    void HideReduceLevel();
    void RefreshEquips(bool init);
    void DisableShield();
    void ResetCrushEffect();
    void SlowMotion(float speed, float during, bool isMiddleMonster);
    void ForceOnMonsterMiddle();

    void HitBoss();
    void TimeOut();
    void Shake();

private:
    enum class By { Obstacle, Monster, Boss };
    void KnockOut(By what, float dir);
    void Fly(float dt);
    void FinishRun();  // and tells the host
    void Run(float dt);
    void JumpOntoWall(float dt);
    void LeaveWall(float dt);
    void EaseCamera(float dt);
    void RestoreBody();
    void MoveChangeLabels(float dt);

    void Touch(const Ref<Obstacle>& obstacle);
    void Take(const Ref<Prop>& prop);
    void Meet(const Ref<Monster>& monster);
    void Beat(const Ref<Monster>& monster, bool slowly, bool strikes, bool flashes);
    void RunOntoWall(const Ref<Prop>& board, bool left);
    void PassFinish();
    void MeetBoss(const Ref<Monster>& boss);
    void StartFight();
    void LandAfterBoss();
    void BossFlies();
    void Cheer();
    Routine ShakeCamera();

    const char* ByWeapon(const char* withLightning, const char* withSaber, const char* without) const {
        return lightning ? withLightning : lightSaber ? withSaber : without;
    }
    Ref<SceneObject> Effect(const std::string& name) const { return effects->Find(name)->object; }
    Ref<ParticleSystem> ChargeEffect() const {
        return Effect(ByWeapon("PlayerAttack22", "PlayerAttack21", "PlayerAttack2"))->GetComponentInChildren<ParticleSystem>();
    }
    std::string BossBlow(const char* part) const {
        return Format("Player_{}QTEAttack_{}", ByWeapon("Lightning_", "LightSaber_", ""), part);
    }
    void PlayEffect(const std::string& name) const {
        const auto particles = Effect(name)->GetComponentInChildren<ParticleSystem>();
        particles->Stop();  // or the last one goes on
        particles->Play();
    }
    void HideFlips();
    void ShowWeapons(bool plain, bool sabres);
    void ShowGlow(bool ofSabres, bool ofLightning);

    RoutineHandle slowDelay_;
    Quaternion cameraRotation_;  // from which the camera turns
};

// The area in front of the hero in which a charge crushes all monsters at its end.
class Crush : public Component {
public:
    float duration = 0, countdown = 0;
    List<Ref<Monster>> list;  // those in it

    void ClearList() { list.clear(); }
    void CrushAll();
    void Update() override;
    void OnTriggerEnter(Ref<Collider> other) override;
    void OnTriggerExit(Ref<Collider> other) override;
};

// On the hero's collider, a child of his.
class HeroCollider : public Component {
public:
    Ref<Hero> m_hero;

    void OnTriggerEnter(Ref<Collider> other) override;
};

// The finger: it steers, and in the boss fight it strikes.
class KeyBoard : public Component {
public:
    bool touched = false;
    float oldX = 0;

    void Update() override;
};

}
