#pragma once
#include "minigames/games/arena_battles/oskavel/CameraController.h"
#include "minigames/games/arena_battles/oskavel/Tiles.h"
#include <set>

namespace Oskavel {

class SoliderEntity;

inline std::string Written(Vector3 v) { return Format("({:.1f}, {:.1f}, {:.1f})", v.x, v.y, v.z); }  // for the log

// A raft, the player's or another: what it is made of, how it moves and how it ends. Its fights are in RaftFight.cpp, what the
// camera sees of it in CameraController.cpp.
class PlayerManager : public CameraController::IFocusTarget {
public:
    ECampType mECampType = ECampType::None;
    float mMoveSpeed = 0;
    Color mTeamColor;
    float mAtkRatio = 1;
    int mAddToolNum = 0;                    // what it has picked up
    List<Ref<SoliderEntity>> mSoliderList;  // the first one takes the damage
    Ref<PlayerManager> mAtkTargetPlayer;    // the raft that it fights
    Vector3 mLastChangeDir;                 // where it moved in the last step; zero: it stood

    int PlayerID() const;  // a number of four digits, for the screen
    Ref<TileManager> TileMgr() const { return mTileManager; }
    Ref<RigidBody> Rigid() const { return mRigidbody; }
    float AtkVal() const { return Strength().attack; }
    float HpVal() const { return Strength().health; }
    bool IsDead() const { return HpVal() <= 0; }
    bool MoveEnable() const { return mMoveEnable; }
    void MoveEnable(bool v);

    void InitPlayer(float speed, float atkRatio, Color teamColor, ECampType eCampType);
    void InitSolider(int normalSoliderCount, int strongSoliderCount, int fireSoliderCount);
    void AddOneSoliderFromRandom(Ref<SoliderEntity> soliderEntity);
    void AddOneSoliderFromWater(Ref<SoliderEntity> soliderEntity, Ref<TileEntity> fromTile);
    Ref<TileEntity> GetTileWithFreePos() const;
    bool CanAddTile() const;
    bool CanAddSolider() const;
    void Move(Vector2 dir, float speedRatio);
    void PlaySinkAni();
    void PlayDecomposition();
    void OnRecycleEvent();
    static int GetPlayerID();
    static void ForgetNumbers() { mPlayerIDDict.clear(); }
    // Three, one after the other, where its tiles are now. `by` outlives them; they move with `around`.
    void PlayExplosions(Ref<Component> by, Ref<Transform> around) const;

    // the fight
    bool CheckMoveDir(Vector3 selfAdjustDir, Ref<TileEntity> selfHitTile, Ref<TileEntity> targetHitTile,
                      Ref<PlayerManager> targetPlayerMgr);
    void SetAtkTarget(Ref<PlayerManager> target);
    void StartAtkTarget();
    void DealAtkDamage(float val);
    void ClearAtkTarget();

    // the camera
    void SetFocusPosDirty() { mIsFocusDirty = true; }
    Vector3 GetFocusTargetPos() override;
    float GetFocusTargetDis() override { return mFocusDis; }

    void Awake() override;
    void FixedUpdate() override;
    void LateUpdate() override;
    void OnCollisionEnter(const Collision& collision) override;

private:
    struct Sum {
        float attack = 0, health = 0;
    };
    Sum Strength() const;
    List<Vector3> ExplosionPlaces() const;  // three, on its tiles, in the world
    Vector3 PushDirection(Ref<PlayerManager> other, Vector3 normal) const;
    void LoseFirstSolider();
    Vector3 FallPlace(Vector3 from) const;

    Ref<TileManager> mTileManager;
    Ref<RigidBody> mRigidbody;
    mutable std::optional<int> mPlayerID;  // drawn when first asked for
    bool mMoveEnable = false;
    Vector3 mLastLocalPosition;
    static std::set<int> mPlayerIDDict;  // numbers in use

    // Something that glides from one value to another while its progress is between 0 and 1.
    template<class T> struct Glide {
        T start{}, target{};
        float progress = -1, speed = 1;
        bool running() const { return progress >= 0 && progress <= 1; }
        void Begin(T from, T to, float itsSpeed = 1) { *this = {from, to, 0, itsSpeed}; }
    };
    void PlanFocus();
    Vector3 IdleDrift();
    Vector3 Centre() const;

    Glide<Vector3> mOffsetGlide;  // what the camera looks at, from the raft's place
    Glide<float> mDisGlide;       // how far it is
    Vector3 mFocusOffset;
    float mFocusDis = 0;
    bool mIsFocusDirty = false;
    int mFocusBattleStep = 0;                   // 1: a fight has just been set; 2: from its second frame on
    Vector3 mCurFreeOffset, mTargetFreeOffset;  // of the drift while it stands
    float mFreeElpased = 0;                     // -1: it doesn't drift
};

}
