#include "minigames/games/races_and_runners/zelvorin/level/RoadClip.h"

DESCRIBE(ZelvorinEnter::RoadClip, engine::Component) { FIELDS(endPosTf, environmentPrefab, revivePos) }
DESCRIBE(ZelvorinEnter::RootList, engine::Component) { FIELDS(listPos) }
DESCRIBE(ZelvorinEnter::RoadClipNode, engine::Component) { FIELDS(nodeLength, obstacleRoot, obstacleList, listRootPoss, formationIndex) }
DESCRIBE(ZelvorinEnter::RoadClipListConfig, engine::DataAsset) {
    FIELDS(roadClipList)
    METHODS(GetRoadClip, GetRoadNum)
}
DESCRIBE(ZelvorinEnter::RoadChanger, engine::Component) {
    FIELDS(roadListConfig, changeRoadTime, roadRelativePos_Y)
    STATE(curRoadClip)
    METHODS(GenerateRoadClip, GenerateSpecialRoadClip, PlaceRoadClip)
}

namespace ZelvorinEnter {

void RoadClip::Start() {
    if (environmentPrefab) Instantiate(environmentPrefab, Vector3(0, -67.6f, 0), Quaternion(), LevelRoot());
}

Ref<SceneObject> RoadClipListConfig::GetRoadClip(const std::string& name) const {
    for (size_t i = roadClipList.size(); i-- > 0;)
        if (roadClipList[i] && roadClipList[i]->name() == name) return Instantiate(roadClipList[i], LevelRoot());
    LogError("Cannot find image with name " + name);
    return {};
}

void RoadChanger::GenerateRoadClip(int stageId) {
    if (auto clip = roadListConfig->GetRoadClip(Tables()->stageConfig->Row(stageId).roadName)) PlaceRoadClip(clip);
}
void RoadChanger::GenerateSpecialRoadClip(RoadType type, int index) {
    const auto* stage = Tables()->stageConfig->GetSpecialRoadInfo(type, index);
    if (auto clip = stage ? roadListConfig->GetRoadClip(stage->roadName) : nullptr) PlaceRoadClip(clip);
}

void RoadChanger::Take(Ref<SceneObject> clip, Vector3 at) {
    clip->transform->SetParent(transform, false);
    clip->transform->localPosition(at);
    clip->transform->localRotation({});
    clip->transform->localScale(Vector3::one);
    clip->SetActive(true);
    curRoadClip = clip->GetComponent<RoadClip>();
    SceneGen::Instance->roadLength = curRoadClip->endPosTf->localPosition().z;
    SceneGen::Instance->roadRevivePos = curRoadClip->revivePos;
}
void RoadChanger::PlaceRoadClip(Ref<SceneObject> clip) {
    if (curRoadClip) Destroy(curRoadClip->object);
    Take(clip, Vector3::zero);
}

// Faster and faster, until it is within 1 of the height.
Routine RoadChanger::Approach(float y) {
    auto road = curRoadClip->transform;
    for (float curTime = 0; std::abs(road->localPosition().y - y) > 1;) {
        curTime += Time::frameTime();
        road->localPosition(Vector3::Lerp(road->localPosition(), {0, y, 0}, Clamp01(curTime / changeRoadTime)));
        co_await NextFrame();
    }
}
Routine RoadChanger::RoadClipAnimation(Ref<SceneObject> clip) {
    if (curRoadClip) {
        co_await NextFrame();
        co_await Approach(-roadRelativePos_Y);
        Destroy(curRoadClip->object);
    }
    co_await RoadClipAnimation_Enter(clip);
}
Routine RoadChanger::RoadClipAnimation_Enter(Ref<SceneObject> clip) {
    Take(clip, {0, -roadRelativePos_Y, 0});
    co_await Seconds(0.3);
    co_await Approach(0);
    curRoadClip->transform->localPosition(Vector3::zero);
}

}
