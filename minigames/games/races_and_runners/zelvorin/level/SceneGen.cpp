#include "minigames/games/races_and_runners/zelvorin/level/SceneGen.h"
#include "engine/data/preferences.h"
#include "engine/math/random.h"
#include "engine/physics/physics.h"
#include "minigames/games/races_and_runners/zelvorin/base/Stores.h"

DESCRIBE(ZelvorinEnter::MonsterType) { VALUES(idle, move, shoot) }
DESCRIBE(ZelvorinEnter::ObstacleType) { VALUES(tall, up, down) }
DESCRIBE(ZelvorinEnter::PropType) { VALUES(accelerate, springUp) }
DESCRIBE(ZelvorinEnter::SpawnerStruct) { FIELDS(type, prefab) }
DESCRIBE(ZelvorinEnter::ObstacleStruct) { FIELDS(type, prefab) }
DESCRIBE(ZelvorinEnter::PropStruct) { FIELDS(type, prefab) }
DESCRIBE(ZelvorinEnter::SceneGen, engine::Component) {
    FIELDS(Gravity, listLaneTransform, spawnerStruct, obstacleStructs, propStructs, endLessGo, dynamicRoot, bossPrefabs, bossMapPrefabs)
    FIELDS(fireBallPrefab, shockWavePrefab, brokenEffectPrefab, goldPrefab, monsterBeAttackEffect, roadLength, roadRevivePos)
    STATICS(Instance)
    METHODS(GenerateEndLessRoadClip, CleanUpDynamicRoot)
}
DESCRIBE(ZelvorinEnter::EndLessRoadClip, engine::Component) {
    FIELDS(firstRoadPos, roadItemList)
    STATE(isPassGuide)
    STATICS(Instance)
    METHODS(CreateRoadItem, PassGuide)
}
DESCRIBE(ZelvorinEnter::RoadItemType) { VALUES(Normal, Middle, Hight, Guide) }
DESCRIBE(ZelvorinEnter::RoadItem, engine::Component) {
    FIELDS(roadItemType, createTransform)
    STATE(isTrigger)
}

namespace ZelvorinEnter {

void SceneGen::Awake() {
    WithInstance::Awake();
    listLane.clear();
    for (auto& lane : listLaneTransform) listLane.Add(lane->position());
}
int SceneGen::NearestLane(float x) {
    int nearest = 0;
    for (int i = 1; i < listLane.count(); ++i)
        if (std::abs(listLane[i].x - x) < std::abs(listLane[nearest].x - x)) nearest = i;
    return nearest;
}
void SceneGen::Start() { GenerateEndLessRoadClip(GameMgr::Instance().ReturnInfoId()); }
void SceneGen::OnApplicationQuit() { GoldEarningMgr::Instance().SetLastTime(); }

void SceneGen::GenerateEndLessRoadClip(int stageId) {
    if (curRoadGo) Destroy(curRoadGo);
    curRoadGo = Instantiate(endLessGo, transform);
    curRoadGo->transform->localPosition(Vector3::zero);
    curRoadGo->SetActive(true);
    const StageInfo& stage = Tables()->stageConfig->Row(stageId);
    _roadType = stage.roadType;
    roadLength = std::max(curRoadGo->GetComponent<EndLessRoadClip>()->LengthOf(stage), 1.f);
    curRoadGo->GetComponent<EndLessRoadClip>()->InitData(stage);
}

void SceneGen::CleanUpDynamicRoot() {
    for (auto& child : List(dynamicRoot->children())) Destroy(child->object);
}

bool IsFireBall(const Ref<Collider>& other) {
    return other->object->layer == Layer::FireBall && other->object->name().find("Buff_FireBall") != std::string::npos;
}
bool IsHero(const Ref<Collider>& other) { return other->object->layer == Layer::Player && !IsFireBall(other); }

// What lies on the road comes first.
float GroundBelow(Vector3 at) {
    if (auto block = Physics::Raycast(at + Vector3(0, 0.6f, 0), Vector3::down, 1, Layer::BlockLayer, Triggers::Ignore))
        return block.point.y;
    if (auto road = Physics::Raycast(at + Vector3(0, 3.6f, 0), Vector3::down, 10, Layer::RoadSlopeLayer, Triggers::Ignore))
        return road.point.y;
    return at.y - 10;
}

void EndLessRoadClip::InitData(const StageInfo& info) {
    _stageInfo = info;
    curRoadNumber = 0;
    isPassGuide = Preferences::GetInt(Key_GuideStr) == 0;
    LogInfo(Format("isPassGuide{}", isPassGuide ? "True" : "False"));
    CreateRoadItem(firstRoadPos, isPassGuide);
}

float EndLessRoadClip::LengthOf(const StageInfo& stage) const {
    float length = 0;
    for (int id : stage.levelItemId) length += roadItemList[id]->GetComponent<RoadItem>()->createTransform->localPosition().z;
    return length;
}

void EndLessRoadClip::CreateRoadItem(Ref<Transform> createTrans, bool passGuide) {
    const int n = curRoadNumber++, choice = roadItemList.count() - 1;  // the last one is never drawn
    if (_stageInfo.roadType != RoadType::EndLess) {
        LogInfo(Format("具体关卡{},{}", curRoadNumber, _stageInfo.levelItemId.count()));
        if (n < _stageInfo.levelItemId.count()) CreateGameObject(createTrans, _stageInfo.levelItemId[n]);
    } else if (n == 0 && !passGuide) {
        for (int id = 0; id < choice; ++id)
            if (roadItemList[id]->GetComponent<RoadItem>()->roadItemType == RoadItemType::Guide) return CreateGameObject(createTrans, id);
    } else if (choice > 0) CreateGameObject(createTrans, Random::Range(0, choice));
}

void EndLessRoadClip::CreateGameObject(Ref<Transform> trans, int id) {
    LogInfo(Format("道路id == {}", id));
    auto item = Instantiate(roadItemList[id], transform);
    LogInfo("道路name== " + item->name());
    item->transform->position(trans->position());
    item->SetActive(true);
}

void EndLessRoadClip::PassGuide() {
    isPassGuide = true;
    Preferences::SetInt(Key_GuideStr, 1);
}

void RoadItem::OnTriggerEnter(Ref<Collider> other) {
    if (isTrigger || !IsHero(other)) return;
    isTrigger = true;
    EndLessRoadClip::Instance->CreateRoadItem(createTransform, true);
}

}
