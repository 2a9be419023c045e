#pragma once
#include "minigames/host/GameEntry.h"

namespace PomstevaNew {
using namespace engine;

// Copies of one template. Those that were given back wait, inactive, to be handed out again: the oldest first.
class BaseGameObjectPool {
public:
    virtual ~BaseGameObjectPool() = default;
    virtual void Init(const std::string& poolName, Ref<Transform> trans);
    virtual Ref<SceneObject> Get(Vector3 position, float lifetime);  // 0: it stays until Remove; none below
    virtual void Remove(Ref<SceneObject> obj);
    virtual void Destroy() { m_queue.clear(); }
    Ref<SceneObject> prefab() const { return m_prefab; }
    void prefab(Ref<SceneObject> v) { m_prefab = v; }
    int maxCount() const { return m_maxCount; }
    void maxCount(int v) { m_maxCount = v; }

protected:
    List<Ref<SceneObject>> m_queue;
    int m_maxCount = 50;  // one more may wait
    Ref<SceneObject> m_prefab;
    Ref<Transform> m_trans;  // the parent of new copies
    std::string m_poolName;
};

// Its objects come back after three seconds. No level has any.
class CubePool : public BaseGameObjectPool {
public:
    Ref<SceneObject> Get(Vector3 position, float) override { return BaseGameObjectPool::Get(position, 3); }
};

// On each object that a pool has handed out: brings it back in time.
class GameObjectPoolInfo : public Component {
public:
    float lifetime = 0;  // seconds; 0: it doesn't come back by itself
    std::string poolName;

    void Awake() override { wait_ = lifetime; }
    void OnEnable() override;

private:
    Routine CountDown();
    float wait_ = 0;  // the first lifetime holds for good
};

// The pools of a level by their names.
class GameObjectPoolManager : public Object, public tq::Singleton<GameObjectPoolManager> {
public:
    template<class T> std::shared_ptr<T> CreatGameObjectPool(const std::string& poolName) {  // or the one that is there
        auto& pool = m_poolDic[poolName];
        if (!pool) {
            pool = std::make_shared<T>();
            pool->Init(poolName, MakeHolder(poolName));
        }
        auto asked = std::dynamic_pointer_cast<T>(pool);
        return asked ? asked : throw Error("the pool " + poolName + " is of another class");
    }
    Ref<SceneObject> GetGameObject(const std::string& poolName, Vector3 position, float lifeTime);  // none without such a pool
    void RemoveGameObject(const std::string& poolName, Ref<SceneObject> go);
    void Destroy();  // the pools, and all that waits in them

private:
    Ref<Transform> MakeHolder(const std::string& poolName);
    std::map<std::string, std::shared_ptr<BaseGameObjectPool>> m_poolDic;
    Ref<Transform> m_parentTrans;  // of the pools' own objects
};

}
