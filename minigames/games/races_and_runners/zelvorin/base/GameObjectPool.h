#pragma once
#include "minigames/games/races_and_runners/zelvorin/base/Framework.h"

// Copies of templates that wait to be used again. They stand in the level, and go with it.
namespace ZelvorinEnter {

class PoolObject : public Component {
public:
    std::string prefabName;
    void Return();
};

class GameObjectPool : public Singleton<GameObjectPool> {
public:
    void InitPrefabs(Ref<SceneObject> prefab, int initNum, Ref<Transform> root);
    Ref<SceneObject> FetchObject(Ref<SceneObject> prefab, Vector3 position = {}, Quaternion rotation = {});
    Ref<SceneObject> FetchParticleSystem(Ref<SceneObject> prefab, Vector3 position = {}, Quaternion rotation = {});
    bool ReturnObject(Ref<PoolObject> poolObj);  // false: there is no queue for it, and it is destroyed
    void RemoveAllQueues();

private:
    Ref<PoolObject> Copy(Ref<SceneObject> prefab, Ref<Transform> root);

    std::map<std::string, std::deque<Ref<PoolObject>>> dictQueueObject;
};

// Gives its object back after a while.
class RecyclingByTimer : public Component {
public:
    float dieTime = 1;
    void OnEnable() override {
        isStartTimer = true;
        _curTime = 0;
    }
    void Update() override;

private:
    float _curTime = 0;
    bool isStartTimer = false;
};

class GameObjectPoolSys : public WithInstance<GameObjectPoolSys> {
public:
    Ref<Transform> bulletRoot, effectRoot, shellRoot;
};

}
