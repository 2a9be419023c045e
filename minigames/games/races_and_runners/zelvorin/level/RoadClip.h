#pragma once
#include "minigames/games/races_and_runners/zelvorin/level/SceneGen.h"

// A road in one piece. The levels are laid piece by piece instead.
namespace ZelvorinEnter {

class RoadClip : public Component {
public:
    Ref<Transform> endPosTf;  // its local z is the road's length
    Ref<SceneObject> environmentPrefab;
    List<Vector3> revivePos;
    void Start() override;
};

// What such a road was put together from: a stretch of it, and the places for obstacles.
class RootList : public Component {
public:
    List<Ref<Transform>> listPos;
};
class RoadClipNode : public Component {
public:
    float nodeLength = 0;
    Ref<Transform> obstacleRoot;
    List<Ref<SceneObject>> obstacleList;
    List<Ref<RootList>> listRootPoss;
    int formationIndex = 0;
};

class RoadClipListConfig : public DataAsset {
public:
    List<Ref<SceneObject>> roadClipList;

    Ref<SceneObject> GetRoadClip(const std::string& name) const;  // a copy
    int GetRoadNum() const { return roadClipList.count(); }
};

// Puts such a road in place of the one before, at once or by letting the old one sink and the new one rise.
class RoadChanger : public Component {
public:
    Ref<RoadClipListConfig> roadListConfig;
    Ref<RoadClip> curRoadClip;
    float changeRoadTime = 1, roadRelativePos_Y = 50;

    void GenerateRoadClip(int stageId);
    void GenerateSpecialRoadClip(RoadType type, int index);
    void PlaceRoadClip(Ref<SceneObject> clip);
    Routine RoadClipAnimation(Ref<SceneObject> clip);
    Routine RoadClipAnimation_Enter(Ref<SceneObject> clip);

private:
    void Take(Ref<SceneObject> clip, Vector3 at);
    Routine Approach(float y);
};

}
