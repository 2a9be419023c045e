#pragma once
#include "minigames/games/races_and_runners/zelvorin/base/SavedData.h"

// The road: laid piece by piece, each when the hero reaches the one before.
namespace ZelvorinEnter {

enum class MonsterType { idle, move, shoot };
enum class ObstacleType { tall, up, down };
enum class PropType { accelerate, springUp };

template<class Type> struct Spawned {
    Type type{};
    Ref<SceneObject> prefab;
};
using SpawnerStruct = Spawned<MonsterType>;
using ObstacleStruct = Spawned<ObstacleType>;
using PropStruct = Spawned<PropType>;

class SceneGen : public WithInstance<SceneGen> {
public:
    static constexpr float LaneWidth = 4;
    static inline List<Vector3> listLane;  // where the lanes are, from the left
    static int NearestLane(float x);
    float Gravity = 45;
    List<Ref<Transform>> listLaneTransform;
    List<SpawnerStruct> spawnerStruct;  // what the spawners of a piece place
    List<ObstacleStruct> obstacleStructs;
    List<PropStruct> propStructs;
    Ref<SceneObject> endLessGo;  // the template of the road
    Ref<Transform> dynamicRoot;  // what comes into being during a run
    List<Ref<SceneObject>> bossPrefabs, bossMapPrefabs;
    Ref<SceneObject> fireBallPrefab, shockWavePrefab, brokenEffectPrefab, goldPrefab, monsterBeAttackEffect;
    float roadLength = 1;
    List<Vector3> roadRevivePos;

    void GenerateEndLessRoadClip(int stageId);
    void CleanUpDynamicRoot();
    RoadType GetRoadType() const { return _roadType; }
    template<class Type> Ref<SceneObject> Prefab(const List<Spawned<Type>>& all, Type type) const {
        for (auto& one : all)
            if (one.type == type) return one.prefab;
        throw Error(Format("nothing to place for {}", EnumName(type)));
    }

    void Awake() override;
    void Start() override;
    void OnApplicationQuit() override;

private:
    RoadType _roadType = RoadType::Guide;
    Ref<SceneObject> curRoadGo;
};

bool IsFireBall(const Ref<Collider>& other);  // the hero's: it has the hero's layer, too
bool IsHero(const Ref<Collider>& other);
float GroundBelow(Vector3 at);  // its height; 10 lower where there is none

enum class RoadItemType { Normal = 0, Middle = 5, Hight = 10, Guide = 1000 };

class EndLessRoadClip : public WithInstance<EndLessRoadClip> {
public:
    static constexpr const char* Key_GuideStr = "Key_Zelvoring_4_0_GuideStr";
    bool isPassGuide = false;
    Ref<Transform> firstRoadPos;
    List<Ref<SceneObject>> roadItemList;  // the templates; a stage's row names them by their place here

    void InitData(const StageInfo& info);
    void CreateRoadItem(Ref<Transform> createTrans, bool isPassGuide);
    void PassGuide();
    float LengthOf(const StageInfo& stage) const;  // of its pieces

private:
    void CreateGameObject(Ref<Transform> trans, int id);

    StageInfo _stageInfo;
    int curRoadNumber = 0;  // pieces so far
};

// A piece of road; asks for the next one when the hero comes.
class RoadItem : public Component {
public:
    RoadItemType roadItemType = RoadItemType::Normal;
    Ref<Transform> createTransform;  // its far end
    bool isTrigger = false;

    void OnTriggerEnter(Ref<Collider> other) override;
};

}
