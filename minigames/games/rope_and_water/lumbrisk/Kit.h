#pragma once
#include "minigames/kits/small/BallLevels.h"
#include "minigames/kits/starter/Events.h"
#include "minigames/kits/starter/LevelEnter.h"
#include "minigames/kits/starter/PoolManager.h"
#include "minigames/kits/starter/Singletons.h"

// What this game takes from the starter kit.
namespace Lumbrisk {
using namespace engine;
using starter::CsvUtil, starter::SingletonMonoBehavior, starter::SingletonMonoBehaviorNoDestroy, starter::SingletonGameObject;
using starter::SingletonMonoBehaviorAutoCreate, starter::SingletonMonoBehaviorAutoCreateNoDestroy;

struct Kit {
    template<class T> using PoolSingleton = SingletonMonoBehaviorAutoCreateNoDestroy<T>;
};
template<class T> using ObjectPool = starter::TrackedPool<T>;
using PoolManager = starter::PoolManager<Kit>;
using MainCtxEvtManager = starter::MainCtxEvtManager<Kit>;
class LevelEnter : public starter::LevelEnter {};

struct LevelStaticItem : kits::BallLevelItem {
    COLUMN(int, m_levelLayer, LevelLayer)
};
using LevelStatic = starter::StaticTable<LevelStaticItem>;

struct MainEventDefine {
    static constexpr const char* UPDATE_BALL_NUM = "updateBallNum";
    static constexpr const char* GAME_RESULT_EVENT = "gameResultEvent";
    static constexpr const char* BALL_LATCH_HIDE = "ballLatchHide";  // with a number
    static constexpr const char* COLLISION_OBSTACLE_EVENT = "collisionObstacleEvent";
    static constexpr const char* BIG_BALL_EXPLODE = "bigBallExplode";
    static constexpr const char* TEAR_ROPE_EVENT = "tearRopeEvent";
    static constexpr const char* BOMB_BALL_EVENT = "bombBallEvent";  // with the ball that a bomb takes
};

// Begins or ends to listen.
inline void Hear(bool on, const char* event, MainCtxEvtManager::ObjHandler handler) {
    on ? MainCtxEvtManager::AddEvtListener(event, handler) : MainCtxEvtManager::RemoveEvtListener(event, handler);
}

// Loads a scene and says when it is there.
class GameUtil : public SingletonMonoBehaviorAutoCreateNoDestroy<GameUtil> {
public:
    Callback<void()> m_loadSceneCallback;

    void LoadScene(const std::string& name, Callback<void()> callback = {});

private:
    void LoadSceneCallback(Ref<Scene> scene);
};

}
