#include "minigames/games/board_and_chase/chase/ChessManager.h"
#include "minigames/games/board_and_chase/chase/Lostrava.h"
#include "minigames/games/board_and_chase/chase/Panels.h"
#include "minigames/games/board_and_chase/chase/RoTrovadinEnter.h"
#include "minigames/games/board_and_chase/chase/Scenery.h"
#include "minigames/games/board_and_chase/chase/TrafficLight.h"
#include "minigames/kits/small/Carried.h"

// Content may call each class by its own game's name: what the chases share, and what a copy takes from the first game.
#define CARRIED(T) kits::CarryClass(engine::classOf<T>, game + "." #T);

namespace RoTrovadin {
using namespace Chase;

static const bool carried = [] {
    for (const std::string game : {"RoTrovadin", "pexrotrovadinnew"}) {
        CARRIED(PointManager)
        CARRIED(AIController)
        CARRIED(E_PointType)
    }
    const std::string game = "pexrotrovadinnew";
    CARRIED(LevelEnter)
    CARRIED(GameManager)
    CARRIED(LevelController)
    CARRIED(GameDataDemo)
    CARRIED(ChessManager)
    CARRIED(MovePoint)
    CARRIED(PoliceManager)
    CARRIED(PlayerController)
    CARRIED(ObstacleController)
    CARRIED(ELight_State)
    CARRIED(Guide)
    CARRIED(TipPanel)
    CARRIED(GamePanel)
    CARRIED(Interactive)
    CARRIED(MusicManager)
    CARRIED(SpriteManager)
    CARRIED(CameraManager)
    CARRIED(UIAdapter)
    return true;
}();

}

namespace Lostrava {
using namespace Chase;

static const bool carried = [] {
    for (const std::string game : {"Lostrava", "PexLostrava"}) {
        CARRIED(PointManager)
        CARRIED(AIController)
        CARRIED(E_PointType)
        CARRIED(MovePoint)
        CARRIED(PoliceManager)
    }
    const std::string game = "PexLostrava";
    CARRIED(LevelEnter)
    CARRIED(GamePanel)
    CARRIED(GameManager)
    CARRIED(PlayerController)
    CARRIED(MusicManager)
    return true;
}();

}
