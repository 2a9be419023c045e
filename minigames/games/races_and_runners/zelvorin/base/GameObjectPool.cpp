/*
 * Lends out copies of templates and takes them back, so that bullets and effects needn't be made
 * anew each time. Waiting copies lie switched off in one queue per template name; FetchObject
 * takes the oldest or makes a new one, and Return or RecyclingByTimer brings it back.
 */
#include "minigames/games/races_and_runners/zelvorin/base/GameObjectPool.h"
#include "engine/draw/particles.h"

DESCRIBE(ZelvorinEnter::PoolObject, engine::Component) {
    STATE(prefabName)
    METHODS(Return)
}
DESCRIBE(ZelvorinEnter::RecyclingByTimer, engine::Component) { FIELDS(dieTime) }
DESCRIBE(ZelvorinEnter::GameObjectPoolSys, engine::Component) {
    FIELDS(bulletRoot, effectRoot, shellRoot)
    STATICS(Instance)
}

namespace ZelvorinEnter {

Ref<PoolObject> GameObjectPool::Copy(Ref<SceneObject> prefab, Ref<Transform> root) {
    auto copy = Instantiate(prefab, root ? root : LevelRoot())->NeedComponent<PoolObject>();
    // The way back to the queue. Templates with the same name share one.
    copy->prefabName = prefab->name();
    return copy;
}

// Fills the queue up to initNum: with three waiting and five wanted, it makes two.
void GameObjectPool::InitPrefabs(Ref<SceneObject> prefab, int initNum, Ref<Transform> root) {
    auto& queue = dictQueueObject[prefab->name()];
    while (int(queue.size()) < initNum) {
        queue.push_back(Copy(prefab, root));
        queue.back()->object->SetActive(false);
    }
}

Ref<SceneObject> GameObjectPool::FetchObject(Ref<SceneObject> prefab, Vector3 position, Quaternion rotation) {
    // Creates the queue if there is none, so that ReturnObject finds it later.
    auto& queue = dictQueueObject[prefab->name()];
    Ref<PoolObject> taken;
    while (!taken && !queue.empty()) {  // those of a level that is gone are left out
        taken = queue.front();
        queue.pop_front();
    }
    if (!taken) taken = Copy(prefab, {});
    taken->transform->SetPlace(position, rotation);
    // The last user may have changed the scale. Place and scale are set before the object is
    // switched on.
    taken->transform->localScale(prefab->transform->localScale());
    taken->object->SetActive(true);
    return taken->object;
}

Ref<SceneObject> GameObjectPool::FetchParticleSystem(Ref<SceneObject> prefab, Vector3 position, Quaternion rotation) {
    auto taken = FetchObject(prefab, position, rotation);
    for (auto& particles : taken->GetComponentsInChildren<ParticleSystem>()) particles->Play(false);
    return taken;
}

bool GameObjectPool::ReturnObject(Ref<PoolObject> poolObj) {
    const auto queue = dictQueueObject.find(poolObj->prefabName);
    if (queue == dictQueueObject.end()) {
        Destroy(poolObj->object);
        return false;
    }
    poolObj->object->SetActive(false);
    // Returned twice, it is still queued once; otherwise two callers would get the same object.
    if (!std::ranges::count(queue->second, poolObj)) queue->second.push_back(poolObj);
    return true;
}

void GameObjectPool::RemoveAllQueues() {
    for (auto& [name, queue] : dictQueueObject)
        for (auto& copy : queue)
            if (copy) Destroy(copy->object);
    dictQueueObject.clear();
}

void PoolObject::Return() { GameObjectPool::Instance().ReturnObject(this); }

void RecyclingByTimer::Update() {
    if (!isStartTimer) return;
    // Checked before the time is added: with dieTime 1 and frames of 0.25, the fifth Update
    // returns it.
    if (_curTime >= dieTime) {
        isStartTimer = false;
        return GetComponent<PoolObject>()->Return();
    }
    _curTime += Time::frameTime();
}

}
