#include "minigames/games/races_and_runners/zelvorin/level/Scenery.h"
#include "engine/math/random.h"
#include "minigames/games/races_and_runners/zelvorin/player/PlayerController.h"

DESCRIBE(ZelvorinEnter::SceneryItem, engine::Component) {
    FIELDS(sceneryLength)
    METHODS(InitData)
}
DESCRIBE(ZelvorinEnter::SceneryCtrl, engine::Component) {
    FIELDS(itemList)
    STATICS(Instance)
    METHODS(ResetSceneryItemData)
}
DESCRIBE(ZelvorinEnter::SceneBackGround, engine::Component) { FIELDS(planeTrans, sceneFogMat, heightFogStart, heightFogEnd, smoothes) }
DESCRIBE(ZelvorinEnter::BgPlaneControl, engine::Component) {
    FIELDS(mapList, mapStep)
    STATE(currentId)
    STATICS(Instance)
    METHODS(InitData)
}
DESCRIBE(ZelvorinEnter::ScenerySys, engine::Component) {
    FIELDS(isMove, parentTrans, scenery_d_trans, maxLength, secenryMoveSpeed, sceneryList, sceneryNumber)
    STATICS(Instance)
    METHODS(CreateScenery, StarMoveOnStartGameClick, StopMoveOnResultContinueClick, RevertScenery, SceneryChangeAni)
}
DESCRIBE(ZelvorinEnter::Scenery, engine::Component) {
    FIELDS(root_01, root_02, root_03)
    STATE(listMeshRenderer_01, listMeshRenderer_02, listMeshRenderer_03)
    METHODS(InitListMeshRenderer, ReplaceMaterial)
}
DESCRIBE(ZelvorinEnter::SceneryRoot, engine::Component) { FIELDS(listScenery) }
DESCRIBE(ZelvorinEnter::SceneryAddMove, engine::Component) { FIELDS(stepN) }
DESCRIBE(ZelvorinEnter::SceneBoxMove, engine::Component) { FIELDS(totalTime) }

namespace ZelvorinEnter {

static Vector3 HeroPosition() { return PlayerController::Instance ? PlayerController::Instance->transform->position() : Vector3(); }

void SceneryItem::InitData() {
    transform->position(startPos);
    offsetLength = HeroPosition().z - startPos.z;
}
void SceneryItem::Update() {
    if (HeroPosition().z - transform->position().z - offsetLength > sceneryLength) transform->Translate({0, 0, sceneryLength}, true);
}

void SceneryCtrl::ResetSceneryItemData() {
    for (auto& item : itemList) item->InitData();
}

void SceneBackGround::Start() {
    if (auto renderer = planeTrans && !sceneFogMat ? planeTrans->GetComponent<Renderer>() : nullptr) sceneFogMat = renderer->material();
}
void SceneBackGround::Update() {
    const float y = HeroPosition().y;
    if (planeTrans && Time::frameTime() > 0) {
        Vector3 place = planeTrans->position();
        place.y = SmoothDamp(place.y, y - 100, velcityY, smoothes, Time::frameTime());
        planeTrans->position(place);
    }
    if (!sceneFogMat) return;
    sceneFogMat->SetFloat("_HeightFogStart", heightFogStart + y);
    sceneFogMat->SetFloat("_HeightFogEnd", heightFogEnd + y);
}

void BgPlaneControl::InitData() {
    for (int i = 0; i < mapList.count(); ++i) mapList[i]->position({0, 0, mapStep * float(i)});
}
void BgPlaneControl::SetMapPosition(int id) {
    if (!mapList.empty()) mapList[id % mapList.count()]->Translate({0, 0, mapStep}, true);
}
void BgPlaneControl::Update() {
    if (PlayerController::Instance && HeroPosition().z > mapStep * float(currentId) + 5000) SetMapPosition(currentId++);
}

void ScenerySys::Start() {
    if (scenery_d_trans) scenery_d_pos1 = scenery_d_trans->position();
    CreateScenery();
}
void ScenerySys::CreateScenery() {
    for (int i = 0; i < sceneryList.count(); ++i) sceneryList[i]->localPosition({0, 0, maxLength * float(i)});
    moveId = 0;
}
void ScenerySys::RevertScenery() {
    parentTrans->localPosition(Vector3::zero);
    curMoveLength = 0;
    CreateScenery();
}
void ScenerySys::StarMoveOnStartGameClick() {
    isMove = true;
    RevertScenery();
}
void ScenerySys::Update() {
    if (!isMove || sceneryList.empty()) return;
    if (curMoveLength >= maxLength) {
        curMoveLength -= maxLength;
        if (moveId >= sceneryNumber) moveId = 0;
        auto segment = sceneryList[moveId++ % sceneryList.count()];
        segment->localPosition(segment->localPosition() + Vector3(0, 0, maxLength * float(sceneryNumber)));
    }
    const float step = secenryMoveSpeed * Time::frameTime();
    curMoveLength += step;
    parentTrans->Translate({0, 0, -step});
}

Routine ScenerySys::Approach(Vector3 band, Vector3 rest, float seconds, float depth) {
    co_await NextFrame();
    const bool down = band.y < 0;
    for (float curTime = 0; down ? parentTrans->localPosition().y > 1 - depth : parentTrans->localPosition().y < -1;) {
        curTime += Time::frameTime();
        const float share = Clamp01(curTime / seconds);
        parentTrans->localPosition(Vector3::Lerp(parentTrans->localPosition(), band, share));
        if (scenery_d_trans) scenery_d_trans->position(Vector3::Lerp(scenery_d_trans->position(), rest, share));
        co_await NextFrame();
    }
    parentTrans->localPosition(band);
    if (scenery_d_trans && !down) scenery_d_trans->position(rest);
}
Routine ScenerySys::SinkAndRise(float depth, float seconds) {
    co_await NextFrame();
    co_await Approach({0, -depth, 0}, scenery_d_pos1 - Vector3(0, depth, 0), seconds, depth);
    co_await Seconds(0.15);
    co_await Approach({}, scenery_d_pos1, seconds, depth);
}

void Scenery::InitListMeshRenderer() {
    for (auto [root, list] : {std::pair(root_01, &listMeshRenderer_01), {root_02, &listMeshRenderer_02}, {root_03, &listMeshRenderer_03}})
        for (auto& child : root->children())
            if (auto renderer = child->GetComponent<Renderer>()) list->Add(renderer);
}
void Scenery::ReplaceMaterial(Ref<Material> first, Ref<Material> second, Ref<Material> third) {
    for (auto& renderer : listMeshRenderer_01) renderer->sharedMaterial(first);
    for (auto& renderer : listMeshRenderer_02) renderer->sharedMaterial(second);
    for (auto& renderer : listMeshRenderer_03) renderer->sharedMaterial(third);
}

void SceneryAddMove::Start() {
    for (int i = std::max(stepN, 1); i <= transform->childCount(); i += std::max(stepN, 1))
        transform->child(i - 1)->object->AddComponent<SceneBoxMove>()->totalTime = Random::Range(1.f, 3.f);
}
void SceneBoxMove::Start() {
    moveDistance = Random::Range(10.f, 20.f);
    curTime = Random::Range(0.f, totalTime);
}
void SceneBoxMove::Update() {
    if ((curTime += Time::frameTime()) >= totalTime) {
        curTime -= totalTime;
        isReturn = !isReturn;
    }
    transform->Translate({0, (isReturn ? moveDistance : -moveDistance) * Time::frameTime(), 0});
}

}
