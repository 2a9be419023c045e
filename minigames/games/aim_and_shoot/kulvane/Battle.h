#pragma once
#include "minigames/games/aim_and_shoot/kulvane/Aim.h"

// The battle: who stands in it, and what comes of each shot.
namespace Kulvane::ZrGame {

enum class BattleLayer { BattleBackground = 12, BattleGround, BattleRole, BattleBarrel, BattleFloor };

struct BattleConst {
    static constexpr float CameraAngleX = 60, CameraAngleY = 30;  // how far the aim turns the camera, in degrees
    static constexpr float CamareSmoothFactor = 0.5f;
    static constexpr Vector3 CameraFrontOffset{0.21f, 4.47f, 0.6f}, CameraBackOffset{0.21f, 4.47f, -7.5f};
    static constexpr Vector3 CameraOffset{-0.21f, 3.402f, -16.51f};
    static constexpr float AimPerStatusTime = 0.8f, AimResetTime = 0.28f;
    static constexpr float AimStartField = 60, AimEndField = 40;
    static constexpr float BulletSpeedRatio = 14;
    // For scripts alone.
    static constexpr float One_Ring = 0.3f, Two_Ring = 0.8f, Three_Ring = 1.3f, Four_Ring = 1.3f;
    static constexpr Vector3 WeaponOffset{0.3f, 1.539f, -14.006f};
    static constexpr double Pi = 3.14159265;
};
struct BattleFactory {};

// On the battle's root: places a level's objects, fires for each released aim, and tells one listener of all that happens.
class BattleManagerBehaviour : public Component {
public:
    static inline const std::string BulletCountEventName = "BulletCountEventName", ShotOnceEventName = "ShotOnceEventName",
                                    BattleResultEventName = "BattleResultEventName", BattleHeadShotEventName = "BattleHeadShotEventName",
                                    BattleDestroyObjEventName = "BattleDestroyObjEventName",
                                    BattlePassLevelEventName = "BattlePassLevelEventName", BattleTouchBegin = "BattleTouchBegin",
                                    BattleUpdate = "BattleUpdate";
    using Listener = Callback<void(std::string event, Value value)>;

    float MapSize = 35;  // free for scripts

    void InitInfo(const Ref<package::Panel>& aimTips, const Listener& listener);
    void InitLuaInfo(const Ref<package::Panel>& aimTips);
    void StartBattle(int levelId);
    void StopBattle();
    void Lose();
    void ClearBattle();
    void ClearAllTargets();
    bool IsInBattle() const { return inBattle_; }
    void ReliveBattle() { inBattle_ = canAim_ = true; }
    void PauseBattle();
    void ResumeBattle();

    void SetWaveTargetData(int levelId, List<TargetItem> targets);
    void ClearWaveTargetData();
    void UpdateCurWave();
    void UpdateWeapon();
    void OnUpdateSceneRes() {}

    void DealTouchEvent(int fingerId, Vector2 position, TouchPhase phase);
    void OnShootEvent(Vector2 aim, int level);
    void OnShoot(Vector2 aim, int level);
    void OnDestroyObject(const Ref<Transform>& what);  // a role has died or a prop is broken
    List<Ref<Transform>> GetAllObjectsInMap(const std::string& path) const;
    void PassLevel();
    void PlaySlowMotion();
    Vector2 GetFirstTargetHeadPos() const;
    void CallEvent(const std::string& name, const Value& value = {}) const { listener_.Try(name, value); }

    void Awake() override;
    void Update() override;
    void LateUpdate() override;
    void OnDestroy() override;

private:
    void PlaceObject(TargetItem& item);
    void CancelPending();
    void ShootNow();
    void CheckBullets();
    void Win();
    void OnPassed() { CallEvent(BattlePassLevelEventName); }
    List<Ref<BattleObjectBehaviour>> Behaviours() const;

    bool inBattle_ = false, canAim_ = false;
    Ref<AimManager> aim_;
    Ref<Transform> weapon_, fixed_;  // fixed: what hero, camera and all objects stand on
    Ref<Camera> camera_;
    Ref<BattlePassLevelBehaviour> passLevel_;
    Ref<BattleRoleBehaviour> hero_;
    Listener listener_;
    Vector3 fixedOffset_;                    // of the present stand
    List<Ref<Transform>> placed_;            // all objects of the level
    List<Ref<Transform>> targets_;           // those that still have to go
    std::map<int, List<TargetItem>> waves_;  // by level
    int level_ = 0;
    std::pair<Vector2, int> released_;  // a shot that is on its way out
};

}
