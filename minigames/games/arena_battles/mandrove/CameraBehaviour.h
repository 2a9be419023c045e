#pragma once
#include "engine/draw/camera.h"
#include "minigames/games/arena_battles/mandrove/RobotBehaviour.h"

namespace Mandrove {

// Follows the player. It draws back as the ring grows, and sees wider the more archers there are.
class CameraBehaviour : public kits::WithInstance<CameraBehaviour> {
public:
    Ref<Camera> mCamera;
    int mFieldSpeed = 5;                       // degrees a second; also units a second, for the offset
    int mMinFieldVal = 60, mMaxFieldVal = 70;  // degrees
    List<int> mCount2FieldList;                // pairs: so many archers, so many degrees
    std::map<int, int> mCount2FieldMap;
    int mFieldSpeed2 = 10;  // of the offset now
    Ref<RobotBehaviour> mFollowRobot;
    Vector3 mOldFollowVec, mCurFollowVec, mTargetFollowVec;  // offsets from the leader: the first, now, and the one to come
    float mCurFieldVal = 0;
    int mTargetFieldVal = -1;  // -1: none

    void Awake() override;
    void LateUpdate() override;
    void SetFollow(Ref<RobotBehaviour> robot);
    void CancelFollow() { mFollowRobot = nullptr; }
    void SetTargetField(int value);
    void SetOffVector();
    Vector2 GetScreenPoint(Vector3 place) const;  // mirrored at the lower left corner for what lies behind
    Vector2 PointTowards(Vector3 place) const;    // mirrored at the middle of the screen: where to look for it

private:
    void ChooseField();
    int _count = 0;  // archers in the frame before
};

// Gives the arena the look that the level's row asks for.
class MapBehaviour : public Component {
public:
    Ref<SceneObject> mMapGround;
    List<Ref<SceneObject>> mWallList;
    List<Ref<Texture>> mTextures;        // by look: of the ground,
    List<Color> mGroundColors, mColors;  // its tint, and the walls'

    void Start() override;
};

// Logs each press; for developers.
class ClickScript : public Component {
public:
    void Update() override;
};

}
