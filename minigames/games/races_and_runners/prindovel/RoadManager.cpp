#include "minigames/games/races_and_runners/prindovel/RoadManager.h"
#include "engine/physics/physics.h"
#include "minigames/games/races_and_runners/prindovel/GamePlayer.h"
#include "minigames/games/races_and_runners/prindovel/Services.h"

using namespace engine;

DESCRIBE(Prindovel::BaseRoad, Component) {
    FIELDS(id, roadType, length, points)
    STATE(isTrigger, isRelease, isUsed, targetPos, obstacles, props)
    METHODS(Reset, Release, CheckPos)
}
DESCRIBE(Prindovel::RoadEnd, Component) {
    FIELDS(overPoint, overShouSuo)
    STATE(isTrigger)
    METHODS(Reset)
}
DESCRIBE(Prindovel::RoadInfo) { FIELDS(type, id, length, roadObj) }
DESCRIBE(Prindovel::RoadManager, Component) {
    FIELDS(roadInfos, roadEnd)
    STATE(roadDis, roadPool, showingRoadList, roadOverDis, isStart)
    CONSTANTS(OVERT_DIS, MAX_ROAD)
    VIEWS(Instance)
    METHODS(InitRoad, SetStart, ResetStart, ResetStart1, CheckIsReset, Get, Put, RemoveBaseRoad, ReleaseAll, GetRoadOverDis, GetCenter,
            GetPlayerCenter)
}

namespace Prindovel {

// ---- a piece -------------------------------------------------------------------------------------------------------------------

void BaseRoad::Reset() {
    constexpr float FirstLane = -3.5f;
    isTrigger = isRelease = false;
    isUsed = true;
    targetPos = transform->position();
    for (int i = 0; float(i) < length; ++i) {
        const float z = targetPos.z + float(i);
        const auto row = LevelManager::Instance()->GetCells(GameData::levelIndex, z);
        if (row.empty()) continue;
        const float left = RoadManager::Instance()->GetCenter(0, 0, z) + FirstLane;
        for (int lane = 0; lane < row.count(); ++lane) {
            const float x = left + float(lane);
            if (GoodsOf(row[lane]) == GoodsType::Prop) {
                if (auto prop = PropManager::Instance()->Get(row[lane], x, 0, z)) props.Add(prop);
            } else if (GoodsOf(row[lane]) == GoodsType::Obstacle) {
                if (auto obstacle = ObstacleManager::Instance()->Get(x, 0, z)) obstacles.Add(obstacle);
            }
        }
    }
}

void BaseRoad::Release() {
    isUsed = false;
    for (auto& obstacle : std::exchange(obstacles, {}))
        if (obstacle) DestroyNow(obstacle->object);
    for (auto& prop : std::exchange(props, {}))
        if (prop) DestroyNow(prop->object);
    Destroy(object);
}

void BaseRoad::CheckPos(Vector3 playerPos) {
    constexpr float Behind = 50;
    if (!isUsed || playerPos.z <= targetPos.z + length + Behind) return;
    Release();
    RoadManager::Instance()->RemoveBaseRoad(Ref(this));
}
void BaseRoad::Update() { CheckPos(GamePlayer::Instance()->targetPos); }

// ---- the gate ------------------------------------------------------------------------------------------------------------------

void RoadEnd::OnTriggerEnter(Ref<Collider> other) {
    if (isTrigger || other->object->tag != TagDefine::PLAYER_TAG) return;
    isTrigger = true;
    overShouSuo->SetActive(true);
    GamePlayer::Instance()->PassGame(overPoint->transform);
}
void RoadEnd::Reset() {
    isTrigger = false;
    overShouSuo->SetActive(false);
}

// ---- the road ------------------------------------------------------------------------------------------------------------------

void RoadManager::Update() {
    if (isStart && showingRoadList.count() < MAX_ROAD) Get(-1);
}

void RoadManager::InitRoad() { roadOverDis = LevelManager::Instance()->GetPropOver(GameData::levelIndex); }
void RoadManager::SetStart() {
    isStart = true;
    for (int i = 0; i < MAX_ROAD; ++i) Get(0);
}
void RoadManager::ResetStart() {
    showingRoadList.clear();
    isReset_ = true;
    CallLater("ResetStart1", 0.3f);
    for (int i = 0; i < MAX_ROAD; ++i) Get(0);
}
void RoadManager::ResetStart1() {
    isStart = true;
    isReset_ = false;
}

Ref<BaseRoad> RoadManager::Get(int id) {
    List<RoadInfo> fitting;
    for (auto& info : roadInfos)
        if (info.type == GameData::roadType && (id == -1 || info.id == id)) fitting.Add(info);
    const auto* info = ListExtension::Random(fitting);
    if (!info) {
        LogInfo(Format("roadInfo == null:{}", EnumName(GameData::roadType)));
        return {};
    }
    auto road = TakeSpare(roadPool[info->type][info->id]);
    if (!road) road = Instantiate(info->roadObj, Aside, {}, transform)->GetComponent<BaseRoad>();
    showingRoadList.Add(road);
    road->id = info->id;
    road->roadType = info->type;
    road->length = info->length;
    road->transform->localPosition({0, 0, roadDis});
    road->object->SetActive(true);
    road->Reset();

    roadDis += info->length;
    if (const float end = roadOverDis + OVERT_DIS; roadDis >= end) {
        roadEnd->transform->position({GetCenter(0, 0, end), 0, end});
        roadEnd->SetActive(true);
        roadEnd->GetComponent<RoadEnd>()->Reset();
    }
    return road;
}

void RoadManager::Put(Ref<BaseRoad> road) {
    road->transform->localPosition(Aside);
    RemoveBaseRoad(road);
    roadPool[road->roadType][road->id].Add(road);
}

void RoadManager::ReleaseAll() {
    roadDis = Start;
    for (auto roads = std::exchange(showingRoadList, {}); !roads.empty(); roads.pop_back()) roads.Last()->Release();
    roadEnd->transform->position(Aside);
    isStart = false;
}

float RoadManager::GetCenter(float, float, float z) const {
    std::optional<Vector3> before, after;
    for (auto& road : showingRoadList)
        for (auto& point : road->points) {
            const Vector3 p = point->position();
            if (p.z < z ? !before || p.z > before->z : !after || p.z < after->z) (p.z < z ? before : after) = p;
        }
    if (!before || !after) return 0;
    return before->x + (after->x - before->x) * (z - before->z) / (after->z - before->z);
}
float RoadManager::GetPlayerCenter() const {
    const Vector3 p = GamePlayer::Instance()->transform->position();
    return GetCenter(p.x, p.y, p.z);
}

}
