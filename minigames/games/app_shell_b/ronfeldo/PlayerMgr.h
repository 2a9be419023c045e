#pragma once
#include "engine/animation/animator.h"
#include "minigames/games/app_shell_b/ronfeldo/Tower.h"

namespace RonfeldoEnter {

// A ball: flies along a curve to its target, then falls.
class BallItemView : public Component {
public:
    static constexpr float MOVE_DISTANCE = 120;  // a second
    static constexpr float HIT_FORCE = 10000;
    ItemViewState CurState = ItemViewState::None;

    void SetData(Vector3 start, Vector3 target, bool hit);  // hit: at a piece
    void Check();                                           // each frame: has it landed?
    void OnTryChanceOver() { isWait = false; }
    void ClearData();

private:
    void Arrived();

    Ref<RigidBody> rb;
    Vector3 direction;      // from start to target
    bool followed = false;  // by the camera
    bool isReset = false;   // its flight is over
    bool isWait = false;    // the end of its shot hasn't been told yet
    float waitTime = 0;     // since the flight
};

// The gun.
class PlayerItemView : public Component {
public:
    static constexpr float GUN_MUL = 0.2f;  // degrees a pixel
    Ref<Transform> rootTR, GunTR, BallTR;   // turns, nods, where the balls come out

    void Awake() override;
    void SetData();
    void SyncFocusPos() const;
    void SetRotation(Vector2 offset);
    void CtrlUp(bool isHit, Vector3 hitPos);  // fires
    void CheckBalls();
    void OnTryChanceOver();
    void ClearData();

private:
    void CreateBall(Vector3 targetPos, bool hit);

    List<Ref<BallItemView>> ballItemViewList;
};

// Passes the finger on to the gun, and ends the battle when the tower or the shots are at their end.
class PlayerMgr : public Singleton<PlayerMgr> {
public:
    static constexpr float CHECK_TIME = 4;

    void Init() override;
    void Clear() override;
    void StartBattle();
    void Update();  // while a battle runs
    float GetPassHeigh() const { return tower.GetHeigh(); }

private:
    void OnLevelCreateComplete(int level);
    void OnCtrlDown(Vector2 point);
    void OnCtrlDrag(Vector2 point);
    void OnCtrlUp();
    void OnCheckRayPiece(Vector2 point);
    void OnRemovePiece();
    void OnPieceExplosion(Vector3 point) { tower.PieceExplosion(point); }
    void OnShowShipAnim() { shipAnimator->SetTrigger("Show"); }
    void OnTryChanceOver() { playerItemView->OnTryChanceOver(); }
    void OnChanceOver();
    void OnResetCtrl() { isCtrl = true; }
    void OnRestartGame();
    void UpdateTower();
    void ResetFlags();
    Routine TellCleared();

    TowerItemView tower;
    Ref<PlayerItemView> playerItemView;
    Ref<Transform> ship;
    Ref<Animator> shipAnimator;
    Vector2 downPoint;             // where the finger was last
    bool isCtrl = true;            // the gun can be aimed
    float startTime = 0;           // of the battle
    bool isCtrlDown = false;       // it is being aimed
    bool isHit = false;            // there is a piece under the marker,
    Vector3 hitPos;                // here
    bool isCheckProgress = false;  // a ball has hit
    bool isChanceOver = false;
    float checkTime = 0;  // real seconds since the last shot
};

}
