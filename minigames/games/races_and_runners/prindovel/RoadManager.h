#pragma once
#include "minigames/games/races_and_runners/prindovel/Props.h"

// The road: bent pieces of one look, laid end to end while the runner goes on.
namespace Prindovel {

// A piece with what lies on it.
class BaseRoad : public Component {
public:
    int id = 0;
    RoadType roadType{};
    float length = 0;
    bool isTrigger = false, isRelease = false;
    bool isUsed = false;  // it is part of the road
    Vector3 targetPos;
    List<Ref<Transform>> points;  // along its middle
    List<Ref<BaseObstacle>> obstacles;
    List<Ref<BaseProp>> props;

    void Update() override;
    void Reset();  // fills it with the level's rows
    void Release();
    void CheckPos(Vector3 playerPos);  // released once the runner has left it behind
};

// The gate at the road's end.
class RoadEnd : public Component {
public:
    Ref<SceneObject> overPoint;    // where the runner's last glide ends
    Ref<SceneObject> overShouSuo;  // shown on arrival
    bool isTrigger = false;

    void OnTriggerEnter(Ref<Collider> other) override;
    void Reset();
};

struct RoadInfo {
    RoadType type{};
    int id = 0;  // 0: fit for the start
    float length = 0;
    Ref<SceneObject> roadObj;
};

class RoadManager : public MonoSingleton<RoadManager> {
public:
    static constexpr float OVERT_DIS = 20;  // from the last row to the gate
    static constexpr int MAX_ROAD = 3;
    static constexpr float Start = -50;

    float roadDis = Start;                                            // where the next piece begins
    std::map<RoadType, std::map<int, List<Ref<BaseRoad>>>> roadPool;  // put back, for the next ones
    List<RoadInfo> roadInfos;
    Ref<SceneObject> roadEnd;
    List<Ref<BaseRoad>> showingRoadList;  // oldest first
    float roadOverDis = 0;                // the level's last row
    bool isStart = false;

    void Update() override;
    void InitRoad();
    void SetStart();
    void ResetStart();
    void ResetStart1();
    bool CheckIsReset() const { return isReset_; }
    Ref<BaseRoad> Get(int id);  // −1: any
    void Put(Ref<BaseRoad> road);
    void RemoveBaseRoad(Ref<BaseRoad> road) { showingRoadList.Remove(road); }
    void ReleaseAll();
    float GetRoadOverDis() const { return roadOverDis; }
    float GetCenter(float x, float y, float z) const;  // the middle's x at this z
    float GetPlayerCenter() const;

private:
    bool isReset_ = false;  // just begun again
};

}
