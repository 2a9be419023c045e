/*
 * Defines the one Copy object that stands for this game and that its hub and its entry class take
 * as their template argument. It pairs shared classes with the names that they carry here, and
 * sets the switches in which this game may differ from others built on the same kit.
 */
#include "minigames/games/component_games/tromvikel/TromvikelEnter.h"
#include "minigames/kits/component/shell/Boot.h"
#include "minigames/kits/component/shell/ConfigMgr.h"
#include "minigames/kits/component/shell/Managers.h"

DESCRIBE(DezoroRevo::Tromvikel::TromvikelEnter, trelm::Enter) { VIEWS(Instance) }

namespace DezoroRevo::Tromvikel {

// The fields are set by name, which C++ allows only in the order of their declaration; a field
// that is left out keeps its default.
Copy tromvikel(TrelmGame::Facts(), {.space = "DezoroRevo.Tromvikel",
                                    .carries = {{classOf<TrelmGameEntry>, "TromvikelGameEntry"},
                                                {classOf<TrelmGameEntryGenFromPrefab>, "TromvikelGameEntryGenFromPrefab"},
                                                {classOf<TrelmDontDestroyOnLoad>, "TromvikelDonDestroy"},
                                                {classOf<TrelmLoadMgr>, "TrelmLoadMgr"},
                                                {classOf<GameConfig>, "GameConfig"}},
                                    .old = true,
                                    .tellsOfMissingMgr = true,
                                    .publishesFrameRate = false,
                                    .poolsWaitForTemplates = true,
                                    .tellsOfSecondPool = true,
                                    .soundPool = "TromvikVfx",
                                    .soundPoolSize = 10});

}
