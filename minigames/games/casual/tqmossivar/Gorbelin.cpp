#include "minigames/games/casual/tqmossivar/BlackHole.h"
#include "minigames/games/casual/tqmossivar/Canvasmanager.h"
#include "minigames/games/casual/tqmossivar/GetScore.h"
#include "minigames/games/casual/tqmossivar/Monster.h"
#include "minigames/games/casual/tqmossivar/PlayerMove.h"
#include "minigames/games/casual/tqmossivar/Rocker.h"
#include "minigames/games/casual/tqmossivar/TQMossivarEnter.h"
#include "minigames/kits/small/Carried.h"

namespace Gorbelin {
using namespace TQMossivar;

const Edition GorbelinEnter::edition{
    .folder = "gorbelin",
    .firstTimes = {20, 20, 23, 23, 25, 25, 25, 25, 25, 25, 30, 25},
    .hasLooks = false,
    .centersBattle = false,
    .popsRim = false,
    .growthsAStep = 1,
    .mostNumbers = INT_MAX,
    .rimAWeapon = 0,
    .bossHeight = 0.02f,
    .bossDrop = 1,
    .bossFall = 1,
    .emptyWait = 3,
    .fbgmVolume = 0,
};

// The names by which scripts and content of this game call the classes.
#define COPIED(T) kits::CarryClass(classOf<T>, "Gorbelin." #T);
static const bool copied = [] {
    kits::CarryClass(classOf<TQMossivarLevelEnter>, "Gorbelin.GorbelinLevelEnter");
    COPIED(BlackHole)
    COPIED(CameraChange)
    COPIED(Canvasmanager)
    COPIED(CountDown)
    COPIED(GameManager)
    COPIED(GetDown)
    COPIED(GetScore)
    COPIED(LevelData)
    COPIED(LevelManager)
    COPIED(LevelProgress)
    COPIED(LightPlus)
    COPIED(Monster)
    COPIED(PlayerMove)
    COPIED(ProgressBar)
    COPIED(Ring)
    COPIED(Rocker)
    COPIED(ScailingBtn)
    COPIED(SoundManager)
    COPIED(Throweapon)
    COPIED(WeaponAtk)
    COPIED(Weapons)
    return true;
}();
#undef COPIED

}
