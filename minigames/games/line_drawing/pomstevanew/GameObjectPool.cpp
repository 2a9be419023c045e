/*
 * Keeps copies of templates for reuse, in pools that are found by name. Get takes a waiting copy
 * or makes one, labels it with its pool's name and switches it on; a copy with a lifetime then
 * counts down and returns through the manager to Remove. The manager creates a parent object for
 * the pools when the first one is made.
 */
#include "minigames/games/line_drawing/pomstevanew/GameObjectPool.h"

DESCRIBE(PomstevaNew::BaseGameObjectPool) {
    PROPERTIES(prefab, maxCount)
    METHODS(Get, Remove, Destroy)
}
DESCRIBE(PomstevaNew::GameObjectPoolInfo, engine::Component) { FIELDS(lifetime, poolName) }
DESCRIBE(PomstevaNew::GameObjectPoolManager, engine::Object) {
    VIEWS(Instance)
    METHODS(GetGameObject, RemoveGameObject, Destroy)
}

namespace PomstevaNew {

void BaseGameObjectPool::Init(const std::string& poolName, Ref<Transform> trans) {
    m_poolName = poolName;
    m_trans = trans;
}

Ref<SceneObject> BaseGameObjectPool::Get(Vector3 position, float lifetime) {
    if (lifetime < 0) {
        LogError(Format("Error:lifetime为{}", lifetime));
        return {};
    }
    // A reference to a destroyed object tests as empty, so the loop drops such entries until it
    // finds a live copy or the queue runs out.
    Ref<SceneObject> obj;
    while (!obj && !m_queue.empty()) obj = m_queue.Take(0);  // one may have gone with the level's objects
    if (!obj) {
        obj = Instantiate(m_prefab, m_trans);
        // Switched off until lifetime and poolName are set, because OnEnable decides by the
        // lifetime whether to count down.
        obj->SetActive(false);
    }
    auto info = obj->NeedComponent<GameObjectPoolInfo>();
    info->poolName = m_poolName;
    if (lifetime > 0) info->lifetime = lifetime;
    obj->transform->position(position);
    obj->SetActive(true);
    return obj;
}

void BaseGameObjectPool::Remove(Ref<SceneObject> obj) {
    // An object queued twice would be handed out to two users at once.
    if (m_queue.Contains(obj)) return;
    // With a maximum of 50, the 51st object is still queued, and the next one is destroyed.
    if (m_maxCount < m_queue.count()) return engine::Destroy(obj);
    m_queue.Add(obj);
    obj->SetActive(false);
}

void GameObjectPoolInfo::OnEnable() {
    if (lifetime > 0) StartRoutine(CountDown());
}
Routine GameObjectPoolInfo::CountDown() {
    co_await Seconds(wait_);
    GameObjectPoolManager::Instance()->RemoveGameObject(poolName, object);
}

Ref<SceneObject> GameObjectPoolManager::GetGameObject(const std::string& poolName, Vector3 position, float lifeTime) {
    return m_poolDic.contains(poolName) ? m_poolDic[poolName]->Get(position, lifeTime) : nullptr;
}
void GameObjectPoolManager::RemoveGameObject(const std::string& poolName, Ref<SceneObject> go) {
    if (m_poolDic.contains(poolName)) m_poolDic[poolName]->Remove(go);
}
void GameObjectPoolManager::Destroy() {
    m_poolDic.clear();
    // Takes along the pools' holders and whatever is still parented below them; copies that were
    // moved to another parent are not reached.
    if (m_parentTrans) DestroyNow(m_parentTrans->object);
}

Ref<Transform> GameObjectPoolManager::MakeHolder(const std::string& poolName) {
    if (!m_parentTrans) m_parentTrans = CreateObject("GameObjectPoolManager")->transform;
    return CreateObject(poolName, m_parentTrans)->transform;
}

}
