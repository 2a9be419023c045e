#pragma once
#include "engine/draw/camera.h"
#include "minigames/games/races_and_runners/prindovel/LevelData.h"

// What lies on the road.
namespace Prindovel {

class GamePlayer;

// Shows a thing when the runner comes near, and switches it off once passed. Its first children are the visible parts.
class Sight : public Component {
public:
    float _delayTime = 0.1f;

    void Update() override;
    void CheckShow();
    void CheckHide() { _isCheckHide = true; }

protected:
    explicit Sight(int parts = 1) : parts_(parts) {}

private:
    void Show(bool on);
    const int parts_;
    bool _isCheckShow = false, _isCheckHide = false;
    float _curTime = 0;
};
class BoxProp1 : public Sight {};
class Obs1 : public Sight {
public:
    Obs1() : Sight(2) {}
};

// ---- props ---------------------------------------------------------------------------------------------------------------------

class BaseProp : public Component {
public:
    PropType type{};
    bool isTrigger = false;  // already touched
    bool isMiss = false;     // can't be touched any more
    Vector3 targetPos;       // where it was put

    void OnTriggerEnter(Ref<Collider> other) override;
    virtual void Reset();
    virtual void OnTriggerByGamePlayer(Ref<GamePlayer>) {}
};

// Hit, it counts, bursts, and sends a spark to the energy bar.
class BoxProp : public BaseProp {
public:
    Ref<Camera> _fxCamera;

    void OnTriggerByGamePlayer(Ref<GamePlayer> player) override;

private:
    Routine Hit(Ref<GamePlayer> player);
};

class DiamondProp : public BaseProp {
public:
    void OnTriggerByGamePlayer(Ref<GamePlayer> player) override;
};

struct PropInfo {
    PropType type{};
    Ref<SceneObject> propObj;
};

class PropManager : public MonoSingleton<PropManager> {
public:
    List<PropInfo> propInfos;
    std::map<PropType, List<Ref<BaseProp>>> propPool;  // put back, for the next ones

    void Init() override;
    Ref<BaseProp> Get(int goods, float x, float y, float z) { return GetOfType(PropType(goods % 1000), x, y, z); }
    Ref<BaseProp> GetOfType(PropType type, float x, float y, float z);  // none without a template
    void Put(Ref<BaseProp> prop);
    static bool IsProp(int /*id*/) { return false; }
};

// ---- obstacles -----------------------------------------------------------------------------------------------------------------

// Ends the run, unless the storm blows it away.
class BaseObstacle : public Component {
public:
    int id = 0;
    bool isTrigger = false;

    void OnTriggerEnter(Ref<Collider> other) override;
    void Reset() { isTrigger = false; }
};

struct ObstacleInfo {
    int id = 0;
    Ref<SceneObject> obstacleObj;
};

class ObstacleManager : public MonoSingleton<ObstacleManager> {
public:
    List<ObstacleInfo> obstacleInfos;
    std::map<int, List<Ref<BaseObstacle>>> obstaclePool;

    void Init() override;
    Ref<BaseObstacle> Get(float x, float y, float z);  // any kind
    void Put(Ref<BaseObstacle> obstacle);
};

constexpr Vector3 Aside{500, 0, 0};  // where things wait out of sight

struct ListExtension {
    template<class T> static const T* Random(const List<T>& list) {
        return list.empty() ? nullptr : &list[engine::Random::Range(0, list.count())];
    }
};
template<class T> Ref<T> TakeSpare(List<Ref<T>>& pool) { return pool.empty() ? Ref<T>() : pool.Take(0); }

}
