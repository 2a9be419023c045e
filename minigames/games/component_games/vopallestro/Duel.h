#pragma once
#include "engine/animation/tween.h"
#include "engine/draw/camera.h"
#include "minigames/games/component_games/vopallestro/VoPallestroEnter.h"

// One duel, and the camera that keeps it in view.
namespace DezoroRevo::VoPallestro {

class PallestroBulletPool;
class PallestroPlayer;
class PallestroWeaponBase;

// Part of a level: its fighters, cubes, water and bullets. Won when all enemies are in the water, lost when the player is there first.
class VoPallestroTrelmLevel : public TrelmLevel {
public:
    Ref<PallestroPlayer> player;
    List<Ref<PallestroPlayer>> enemys, players;  // players: all fighters, the player first
    List<Ref<PallestroWeaponBase>> weapons;
    float bulletSpeedMul = 1, aiShootTime = 5;  // of the enemies
    int weaponType = 0;                         // the player's
    Ref<PallestroBulletPool> bulletPool;
    int BelongLevelIndex = 0;  // 0: the level being played
    bool gameEnd = false;

    void InitLevel();
    void UpdateCameraTarget();
    void GameStart();
    void GameWin() { End(true); }
    void GameFail() { End(false); }
    void CheckGameResult();  // at every death
    void Stop();             // nobody aims or wins any more
    void ToData() {}
    void FromData() {}
    void FromDataRuntime() {}

private:
    void ArmPlayer();
    void End(bool won);
    Routine EndSlowly(bool won);
};

// Keeps the living in view: it follows the player and backs off, and sees wider while anyone is outside. For new targets it starts
// from its first pose.
class UnitCameraAdjust : public Component {
public:
    enum class InsideResult { Out, In, Partial };

    List<Ref<Transform>> listTarget;
    Ref<Transform> player;
    Vector3 initPos, tempCenter, offset;  // the start pose; the targets' centre at the last move, and how far it has moved since
    Vector2 xRange{-10, 10}, yRange{-10, 10}, zRange{-10, 10};
    bool isInit = false;  // it follows
    float initfieldOfView = 60;
    Ref<Camera> m_cam;
    List<Plane> mPlanes;
    float playerWeight = 1;

    void SetTarget(const List<Ref<Transform>>& list, Ref<Transform> p);
    void Init();
    Vector3 GetCenterPosition() const;
    float GetMaxXDistance() const;
    InsideResult Inside(Vector3 center, float radius) const;
    void AdjustPosition();
    void AdjustFieldOfView();
    void Awake() override;
    void LateUpdate() override;

private:
    void Glide(Vector3 position, float seconds);
    void Widen(float fieldOfView, float seconds);
    Tween tween, tweenf;  // its place, its field of view
};

class CameraMgr : public trelm::CameraMgr {
public:
    Ref<UnitCameraAdjust> Framing() const { return mainCam ? mainCam->GetComponent<UnitCameraAdjust>() : nullptr; }
    void StopFraming();  // until there are new targets
};

}
