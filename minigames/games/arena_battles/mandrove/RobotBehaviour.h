#pragma once
#include "engine/draw/assets/material.h"
#include "minigames/games/arena_battles/mandrove/AllyBehaviour.h"
#include "minigames/kits/small/Instances.h"

namespace Mandrove {

// A leader: the middle of a ring of archers. It lives as long as it has any.
class RobotBehaviour : public Component {
public:
    Ref<SceneObject> mCrown;  // stays hidden, as the crown shows on the leader's tag
    bool isFirst = false;     // wears it
    int mColorIndex = 0;      // in the palette
    int mTeamId = 0;          // its object's id
    bool mIsPlayer = false;
    bool mIsAtk = false;  // its archers leave crates alone
    float mAtkTime = 0;   // until that ends
    std::string mName;
    std::string mPrefabName;  // of its archers
    int mlevel = 0;
    bool mIsAlive = true;
    List<Ref<AllyBehaviour>> mAllyList;  // in the order of the ring
    bool mAddBuff = false;               // it is faster for a while

    void Awake() override { mCrown->SetActive(false); }
    void FixedUpdate() override;
    void LateUpdate() override;

    void AddAlly(Ref<AllyBehaviour> ally, int index = -1);  // -1: at the end
    void RemoveAlly(Ref<AllyBehaviour> ally);
    int GetAllyIndex(Ref<AllyBehaviour> ally) const { return mAllyList.IndexOf(ally); }
    float GetRadius() const;
    void DrawCircleShape();
    void Face(Vector3 direction);  // turns the archers, not the ring
    void SetTrail();
    void SetCrownActive(bool active) { isFirst = active; }
    void ShootArrow(Ref<AllyBehaviour> target);

    // The speed pickup: taken, over, and the next one.
    void AddBuff();
    void RemoveBuff();
    void BuildBuff();

private:
    void AddSpeed(float amount);
};

// Steers a leader.
class RoleBehaviour : public Component {
public:
    float mMoveSpeed = 0;
    Ref<RobotBehaviour> mRobotBehaviour;
    Vector3 mLastDir{0, 1, 0};  // on the screen

    void Awake() override { mRobotBehaviour = object->NeedComponent<RobotBehaviour>(); }
    void InitRole(float speed) { mMoveSpeed = speed; }
    void AddSpeed(float amount) { mMoveSpeed += amount; }
    void UpdateMoveDir(float x, float y, float z);  // one frame in that direction of the screen
    void MoveWithOldDir() { UpdateMoveDir(mLastDir.x, mLastDir.y, mLastDir.z); }
};

// By the finger: away from where it came down. The leader never stops.
class MoveBehaviour : public RoleBehaviour {
public:
    Vector2 mTouchPos;  // where it came down
    bool mIsTouching = false;

    void Update() override;
    bool IsOverGUI() const;
};

// The colours of leaders and archers.
class TeamBehaviour : public kits::WithInstance<TeamBehaviour> {
public:
    Ref<Material> mArrowMat, mDefaultMat, mPlayerMat;  // the player's arrows, free archers, the player
    List<Ref<Material>> mMats, mArmMats, mHatMats;     // for each of the computer's colours

    int GetSkinIndex() const { return Random::Range(0, mMats.count()); }
    Color GetColorByIndex(int index, int level) const { return (level == Const::LEVEL_0 ? mPlayerMat : mMats[index])->color(); }
    Color GetArrorColorByIndex(int index, int level) const {
        return level == Const::LEVEL_0 ? mArrowMat->color() : GetColorByIndex(index, level);
    }
    Ref<Material> GetArmMatByIndex(int index) const { return mArmMats[index]; }
    Color GetHatColorByIndex(int index) const { return mHatMats[index]->color(); }
};

// A pickup that makes a leader faster for a while.
class BuffBehaviour : public Component {
public:
    bool mPicked = false;

    void Update() override;
    void LateUpdate() override;
    void OnTriggerEnter(Ref<Collider> other) override { Touch(other); }
    void OnTriggerStay(Ref<Collider> other) override { Touch(other); }

private:
    void Touch(Ref<Collider> other);
};

}
