#pragma once
#include "engine/animation/animator.h"
#include "engine/physics/physics.h"
#include "minigames/games/arena_battles/oskavel/Tiles.h"

namespace Oskavel {

class SoliderMove;

// A soldier: of a raft's crew, or free in the water until a raft touches it.
class SoliderEntity : public Component {
public:
    Ref<Collider> hitCollider;  // for picking it up
    ESoliderType eSoliderType = ESoliderType::Normal;
    Ref<Renderer> bodyRenderer, headRenderer, hatRenderer, bagRenderer;  // in the raft's colour; the last two may be absent
    Ref<SoliderEntity> mAtkTargetSoliderEntity;
    float mHpVal = 0, mAtkVal = 0;
    bool mIsFalling = false;  // into the water
    ECampType mECampType = ECampType::None;

    Ref<SoliderMove> Move() const;
    Ref<Animator> Ani() const { return GetComponent<Animator>(); }
    Color SoliderColor() const;
    void SoliderColor(Color v);

    void InitSolider(ECampType eCampType);  // with full health
    bool SubHp(float val);                  // false: it is dead
    void TriggerOnBoat() { Ani()->SetTrigger("OnBoat"); }
    void TriggerInWater() { Ani()->SetTrigger("DisBoat"); }
    void PlayFallToWater(Vector3 endPos);
    void StartAtk(Ref<SoliderEntity> soliderEntity);  // once it stands
    void ToAtk();
    void UpdateAtkTarget(Ref<SoliderEntity> soliderEntity);
    void StopAtk();
    void OnRecycleEvent();

    void OnTriggerEnter(Ref<Collider> other) override;

private:
    void FaceTarget();
};

// Walks a soldier about its raft: to a free spot on its tile, or now and then on another one.
class SoliderMove : public Component {
public:
    float mMoveSpeed = 1.5f;
    Ref<TileEntity> mTakeupTileEntity;       // its tile
    std::optional<EPosType> mTakeupPosType;  // its spot there
    bool mIsMoving = false, mIsSaunter = false;

    bool IsMoving() const { return mIsMoving; }
    Ref<Animator> Ani() const { return GetComponent<Animator>(); }
    Ref<SoliderEntity> Entity() const { return GetComponent<SoliderEntity>(); }
    Ref<TileManager> TileMgr() const { return GetComponentInParent<TileManager>(); }

    void SetEnableMove(bool isEnable);  // idle wandering; a walk under way is finished
    void ClearTakeup();
    void MoveTo(Vector3 pos, bool isReset);
    void RandomTakeupPos();
    void RandomChangeTile();
    void ChangeTakeupTile(Ref<TileEntity> fromTile, std::optional<EPosType> ePosType = {});

    void Update() override;

private:
    Vector3 OnDeck(Vector3 world) const;
    float NewWait() const;
    void ReleaseSpot();

    Vector3 mStartPos, mTargetPos;  // of the present stretch
    float mMoveElpase = 0, mMoveElpaseSpeed = 0;
    bool mIsRoting = false;
    Quaternion mStartRot, mTargetRot;
    float mRotElpase = 0;
    List<Vector3> mTargetPosList;  // stretches to come
    float mSaunterWaitTime = 0;
};

// Stands on the flame of a fire soldier's gun, which sounds while it can be seen.
class FireGun : public Component {
public:
    bool mIsFire = false;

    void OnEnable() override;
    void OnDisable() override { Quench(); }
    void OnDestroy() override { Quench(); }

private:
    void Quench();
};

}
