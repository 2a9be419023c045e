/*
 * Binds the starter kit's templates to this game, with the empty-handed Kit type as the tag that
 * keeps its pool and event manager apart from other instantiations. Components meet through the
 * event names below, and level rows come from a table of five step columns.
 */
#pragma once
#include "minigames/kits/starter/Events.h"
#include "minigames/kits/starter/LevelEnter.h"
#include "minigames/kits/starter/PoolManager.h"
#include "minigames/kits/starter/Singletons.h"
#include "minigames/kits/starter/StaticTable.h"

// What this game takes from the starter kit.
namespace Wisperlo {
using namespace engine;
using starter::Singleton, starter::SingletonMonoBehavior, starter::SingletonMonoBehaviorNoDestroy;

struct Kit {
    template<class T> using PoolSingleton = SingletonMonoBehavior<T>;
};
template<class T> using ObjectPool = starter::TrackedPool<T>;
using PoolManager = starter::PoolManager<Kit>;
using MainCtxEvtManager = starter::MainCtxEvtManager<Kit>;
class LevelEnter : public starter::LevelEnter {};

// A publisher must send exactly the type noted beside a name: LevelView::ShowGuide, for one,
// dereferences the result of If<bool>() directly.
struct MainEventDefine {
    static constexpr const char* INIT_CONTROLLER_POINT = "initControllerPoint";  // with a list of points
    static constexpr const char* INIT_TARGET_POINT = "initTargetPoint";          // with those of this step
    static constexpr const char* GUIDE_STATE_EVENT = "guideStateEvent";          // with true or false
    static constexpr const char* SELECT_CELL_EVENT = "selectCellEvent";          // with the cell
};

struct LevelStaticItem : starter::StaticItem {
    COLUMN(std::string, m_mapId, MapId)
    COLUMN(std::string, m_step1, Step1)
    COLUMN(std::string, m_step2, Step2)
    COLUMN(std::string, m_step3, Step3)
    COLUMN(std::string, m_step4, Step4)
    COLUMN(std::string, m_step5, Step5)
};
using LevelStatic = starter::StaticTable<LevelStaticItem>;

}
