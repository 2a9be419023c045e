#pragma once
#include "engine/physics/physics2d.h"
#include "minigames/games/aim_duel_arena/zuvalle/Drop.h"

namespace Zuvalle {

// One of the balls of jelly that trail after a blob's head.
class Cell : public Component {
public:
    Ref<SpriteRenderer> mHeightSprite, mColorSprite;
    Ref<CircleCollider2D> mCircleCollider, mCircleTrigger;  // the body; what it can eat from
    Ref<RoleBehaviour> mRole;                               // whose it is; none once it was torn off
    Ref<RigidBody2D> mBody;
    Ref<Transform> mFollower;  // what it trails after
    int mScore = 0;            // its share of the blob's total

    Ref<RoleBehaviour> Owner() const { return mRole; }
    void Owner(Ref<RoleBehaviour> v) { mRole = v; }
    int Score() const { return mScore; }
    void Score(int v) { mScore = v; }
    float BodySize() const { return mCircleCollider->radius(); }
    Ref<Transform> Follower() const { return mFollower; }
    void Follower(Ref<Transform> v) { mFollower = v; }
    bool IsAlive() const;

    void Awake() override { mBody = GetComponent<RigidBody2D>(); }
    void OnTriggerEnter2D(Ref<Collider2D> other) override;
    void FollowTarget(Ref<Transform> target, float distance);
    void UpdateHeight(float height);
    void UpdateSize(Vector3 size) { transform->localScale(size); }
    void UpdateColor(Color color) { mColorSprite->color = color; }
    void UpdateEatRange(float eatRange) { mCircleTrigger->radius(eatRange); }
};

// A blob: this is its head. Its total score says how many cells it has, how large it is and how fast.
class RoleBehaviour : public Component {
public:
    static constexpr float NORMAL_HEIGHT = 0.1f;

    Ref<Transform> mHeadTrans;  // the face
    Ref<SpriteRenderer> mHeightSprite, mColorSprite;
    Ref<CircleCollider2D> mCircleTrigger, mCircleCollider;  // what it can eat from; the body
    List<Ref<Renderer>> mEyeBackRendererArr;                // these take the blob's colour
    Ref<RigidBody2D> mRigidbody;
    bool mCanBattle = false;
    float mBaseSpeed = 0, mNormalMoveSpeed = 0;
    float mBodyHeight = NORMAL_HEIGHT;
    Color mColor;
    std::string mPlayerName;
    bool mIsAlive = false;
    int mEatNum = 0;  // blobs that it has swallowed
    int mTotalScore = 1, mHeadScore = 1;
    int mMaxCellNum = 0;
    List<Ref<Cell>> mCellList;
    List<Ref<Drop>> mDropList;  // those that it pulls in

    const List<Ref<Cell>>& CellList() const { return mCellList; }
    Vector3 HeadDir() const { return -mHeadTrans->up(); }
    int HeadScore() const { return mHeadScore; }
    Color RoleColor() const { return mColor; }
    const std::string& PlayerName() const { return mPlayerName; }
    int TotalScore() const { return mTotalScore; }
    bool IsAlive() const { return mIsAlive; }
    float BodySize() const { return mCircleCollider->radius(); }
    float MoveSpeed() const { return mRigidbody->velocity().length(); }

    void Awake() override { mRigidbody = GetComponent<RigidBody2D>(); }
    void FixedUpdate() override;
    void LateUpdate() override;
    void OnTriggerEnter2D(Ref<Collider2D> other) override;

    void InitRole(const std::string& playerName, Color color, float initAngle);
    void StartBattle();
    void StopBattle();
    void AddCell(Vector3 position, int num);  // a drop has come in that is worth so much
    void AddSomeCell(int num);
    void DropCell(Ref<Cell> cell);
    void AddEaten();
    void BeEaten();
    void ClearRole();
    void AddDrop(Ref<Drop> drop) { mDropList.Add(drop); }
    void RemoveDrop(Ref<Drop> drop) { mDropList.Remove(drop); }

private:
    bool IsPlayer() const;
    void MakeCell(Vector3 position);
    void ShareScore();
    void Grow();
    void ShowHeight();
    void Stand();
};

// The one that the finger steers: away from where it came down.
class PlayerBehaviour : public RoleBehaviour {
public:
    void Update() override { DealTouchControl(); }
    void OnDisable() override { anchor_.reset(); }
    void DealTouchControl();
    bool IsOverGUI() const;

private:
    std::optional<Vector2> anchor_;  // of the touch, while there is one
};

}
