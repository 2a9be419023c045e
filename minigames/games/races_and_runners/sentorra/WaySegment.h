#pragma once
#include "minigames/games/races_and_runners/sentorra/RingPicUp.h"
#include "minigames/games/races_and_runners/sentorra/SentorraGameManager.h"

namespace SentorraMiniGame {

class ChangeColor;
class Destination;
class DestinationBefore;
class LastPointLine;

// A platform that slides from side to side and rests at each end.
class MoveWay : public Component {
public:
    float maxOffset = 15, moveSpeed = 10, waitTime = 2;
    bool isRight = false;  // goes towards −x
    bool isMove = true;

    void FixedUpdate() override;
    void Init(float xPos);
    void SetIsRight(bool val);

private:
    Routine Rest();
};

// A piece of the track. Its ring groups and colour gates take their colours from its list, each the one of its own place.
class WaySegment : public Component {
public:
    List<Ref<CircleParent>> circleParents;  // all below it, unless the template names them
    List<Ref<ChangeColor>> changeColors;
    List<Ref<MoveWay>> moveWays;  // as circleParents
    bool isSelect = false;        // keeps the order of the colours
    ColorList colorEnum;
    bool isFullWay = true;  // as long as the manager says, times the scale of its floor
    float waySize = 0;
    float groundHeight = 0;  // the next segment lies so much higher
    float moveWayOffset = 2;
    int moveChangeCount = 100;  // after so many platforms the next ones stand back towards the first
    Ref<SceneObject> way;       // the floor
    Ref<WaySegment> nextWaySegment;
    Ref<MeshRenderer> whiteMeshRanderer;  // the part of the floor that a wall colours
    Ref<Destination> destination;
    Ref<DestinationBefore> destinationBefore;
    Ref<LastPointLine> lastPointLine;

    void Awake() override;

    void Init(ColorList materialsColorEnums);               // a copy of these, partly shuffled
    ColorList Init(MaterialsColorEnum materialsColorEnum);  // its own, shuffled until another colour than this comes first
    ColorList Init();
    void SetFirstColor(MaterialsColorEnum colorEnum);  // gives it to one of the groups, if none has it
    void SetColorEnum(ColorList materialsColors) { colorEnum = std::move(materialsColors); }
    void ChangeMesh(Ref<Mesh> mesh);

    float GetWaySize() const { return waySize; }
    float GetGroundHeight() const { return groundHeight; }
    int GetCircleParentCount() const { return circleParents.count(); }
    int GetCircleCount() const;
    int GetChangeDoorCount() const { return changeColors.count(); }
    List<Ref<ChangeColor>> GetDoor() const { return changeColors; }
    Ref<RingPicUp> GetFirstRingPicUp() const;  // of the runner's colour

    void SetDesitionColor(float SColor, bool isLast);
    void SetLastHeightCircleCountDesitonBefore(int circleCount, bool isLast);
    float SetLastHeight(float height);
    void SetWayZ(float z) { way->transform->localScale({1, 1, z}); }
    void SetNextWaySegment(Ref<WaySegment> waySegment) { nextWaySegment = waySegment; }

private:
    ColorList Colored();
    void PlacePlatforms();
};

// Puts its object somewhere else at each run.
class RandomPos : public Component {
public:
    bool isRandomX = true, isRandomV3 = false, isRandomY = false, isRandomZ = false;
    List<float> randomLocPosX;
    List<Vector3> randomLocPos;
    Vector2 yRange, zRange;  // x is the upper bound

    void Start() override;
};

// Marks a piece of ground.
class WayGound : public Component {};

}
