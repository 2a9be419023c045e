/*
 * Binds the starter kit's templates to this game. Passing Kit as their argument makes the pool and
 * event managers types of this game's own, and the event names tie bucket, doors, maze and screen
 * together without direct calls.
 */
#pragma once
#include "minigames/kits/small/BallLevels.h"
#include "minigames/kits/starter/Events.h"
#include "minigames/kits/starter/LevelEnter.h"
#include "minigames/kits/starter/PoolManager.h"
#include "minigames/kits/starter/Singletons.h"

// What this game takes from the starter kit.
namespace VuNuvrisk {
using namespace engine;
using starter::Singleton, starter::SingletonMonoBehavior, starter::SingletonMonoBehaviorNoDestroy;

struct Kit {
    template<class T> using PoolSingleton = SingletonMonoBehavior<T>;
};
template<class T> using ObjectPool = starter::TrackedPool<T>;
using PoolManager = starter::PoolManager<Kit>;
using MainCtxEvtManager = starter::MainCtxEvtManager<Kit>;
class LevelEnter : public starter::LevelEnter {};

struct MainEventDefine {
    // The bucket asks with this one; the drain answers with REMOVE_BALL_EVENT if it holds a ball.
    static constexpr const char* DESTROY_BALL_EVENT = "destroyBallEvent";
    static constexpr const char* REMOVE_BALL_EVENT = "removeBallEvent";  // with the ball
    static constexpr const char* UPDATE_BALL_NUM = "updateBallNum";
    // 1 is a win, published by the bucket; 0 is a loss, published by a door that leaves no ball
    // alive.
    static constexpr const char* GAME_RESUT_EVENT = "gameResultEvent";  // with a number
};

struct LevelStaticItem : kits::BallLevelItem {};
using LevelStatic = starter::StaticTable<LevelStaticItem>;

}
