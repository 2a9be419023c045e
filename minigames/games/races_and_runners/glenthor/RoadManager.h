#pragma once
#include "engine/animation/spline.h"
#include "engine/animation/tween.h"
#include "engine/draw/particles.h"
#include "minigames/games/races_and_runners/glenthor/Services.h"

// The course: roads of tiles that break behind the runner, the path above them, and what stands on them.
namespace Glenthor {

class PlayerController;
class MidFowllow;
class Prop;
class Magma;
class PropStick;
class Stone;
class SpeedRocket;

// Sixteen levels share a skin; the last one of a list serves all further levels.
template<class T> T OfSkin(const List<T>& all, int level) { return all.empty() ? T() : all[std::min((level - 1) / 16, all.count() - 1)]; }

// A stretch of the course. Its first child is scenery, the others are its tiles, each with an "End".
class Road : public Component {
public:
    Vector2 xRange;                             // how far to the sides a runner may go
    bool ParticipatingRouteCalculation = true;  // the path leads over it

    Ref<Transform> EndPoint() const { return transform->children().Last()->Find("End"); }
};

// Breaks tile by tile: each is swapped for a shattered copy, whose pieces drop away.
class BrokenRoad : public Road {
public:
    float _dis = 2, _timer = 0.05f;         // how far behind the runner it breaks; between two pieces
    Ref<SceneObject> poSuiObj;              // the copy of a tile
    List<Ref<SceneObject>> brokenroadList;  // one for each tile
    Ref<PlayerController> playerController;
    Ref<MidFowllow> midFowllow;
    int childIndex = 1;                     // the next tile to break
    List<float> distanceFromGameStartList;  // where each tile begins on the path

    void InitList();
    void LateUpdate() override;

private:
    void Break(Ref<Transform> tile, Ref<SceneObject> shards);
};

// The last stretch: whoever is alive half a second after reaching it has won.
class EndPoint : public Road {
public:
    Ref<ParticleSystem> lh;  // fireworks
    bool triggered = false;

    void Start() override { xRange = {-3, 3}; }
    void OnCollisionEnter(const Collision& collision) override;
};

// The root of the course.
class RoadManager : public MonoSingleton<RoadManager> {
public:
    List<Ref<BrokenRoad>> roadArray;
    float currentDis = 0;  // how far behind the runner the roads break; ahead of him when negative
    Ref<PlayerController> playerController;
    Ref<SplinePath> splineComputer;
    Tween tw;
    Ref<Transform> propParent;
    List<Ref<Prop>> propList;
    List<Ref<Material>> roadMatList;  // by skin
    float epslion = 0.01f;            // the least distance of two points of the path

    void Awake() override;
    void Update() override;
    Ref<SplinePath> SplineComputer() const { return splineComputer; }
    void InitAllRoadSkinAndBrokenRoad(int level);
    void ResetAllProp();
    void ChangeBrokenSpeed(float distance);
    void ChangeBrokenSpeed(float distance, float time);
    void RemoveAllPropUpperThanRoad(Vector3 position);
    void RemoveAllPropbehindRoad(Vector3 position);

    // For levels without a path of their own:
    void CreateSplineComputer();
    void SetDistanceFromStart(const List<Vector3>& points);
    static Vector3 ZreoY(Vector3 p) { return {p.x, 0, p.z}; }
};

// A level's table of props.
class LevelPropInfo : public MonoSingleton<LevelPropInfo> {
public:
    List<Ref<Magma>> magmaPrefab;  // by skin
    Ref<PropStick> propStickPrefab;
    List<Ref<Stone>> stonePrefab;  // by skin
    Ref<SpeedRocket> speedRocketPrefab;
    List<Vector3> posList;
    List<Quaternion> rotationList;  // where one is missing, the road's turn is all that counts
    List<int> countList;            // lava, poles, stones, rockets

    Ref<Transform> propParent() const { return transform->Find("Prop"); }
    void InitPropPos(int level);
};

}
