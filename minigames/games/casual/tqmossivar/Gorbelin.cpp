/*
 * Sets up a second edition of the battle game that runs on the classes of TQMossivar.
 * GorbelinEnter supplies its own Edition, and the shared code reads the differences from there
 * instead of branching on the game. A static initializer also registers the shared classes under
 * names that begin with "Gorbelin.", so one C++ class answers to both games.
 */
#include "minigames/games/casual/tqmossivar/BlackHole.h"
#include "minigames/games/casual/tqmossivar/Canvasmanager.h"
#include "minigames/games/casual/tqmossivar/GetScore.h"
#include "minigames/games/casual/tqmossivar/Monster.h"
#include "minigames/games/casual/tqmossivar/PlayerMove.h"
#include "minigames/games/casual/tqmossivar/Rocker.h"
#include "minigames/games/casual/tqmossivar/TQMossivarEnter.h"
#include "minigames/kits/small/Carried.h"

DESCRIBE(Gorbelin::GorbelinGameData) { FIELDS(gold, score) }
DESCRIBE(Gorbelin::GorbelinEnter, TQMossivar::Entry) {
    STATE(originData)
    STATICS(fbgmVolume, feffectVolume)
    VIEWS(Instance)
}
DESCRIBE(Gorbelin::Gold, engine::Component) {}

namespace Gorbelin {
using namespace TQMossivar;

// With bossDrop 1 and bossFall 1 the boss starts 1 above its place and comes down in a second.
// growthsAStep 1 lets the camera step at every growth.
const Edition GorbelinEnter::edition{
    .folder = "gorbelin",
    .levels = LevelData::datalist,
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
    .fbgmVolume = fbgmVolume,
    .feffectVolume = feffectVolume,
};

// The names by which scripts and content of this game call the classes.
#define COPIED(T) kits::CarryClass(classOf<T>, "Gorbelin." #T);
static const bool copied = [] {
    // These three are spelled out because COPIED would write the C++ name as it stands, for
    // example "Gorbelin.Weapons::weaponlevel".
    kits::CarryClass(classOf<TQMossivarLevelEnter>, "Gorbelin.GorbelinLevelEnter");
    kits::CarryClass(classOf<Levels>, "Gorbelin.LevelData.Levels");
    kits::CarryClass(classOf<Weapons::weaponlevel>, "Gorbelin.Weapons.weaponlevel");
    COPIED(BlackHole)
    COPIED(CameraChange)
    COPIED(Canvasmanager)
    COPIED(CountDown)
    COPIED(GameManager)
    COPIED(GetDown)
    COPIED(GetScore)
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
    COPIED(SoundType)
    COPIED(Throweapon)
    COPIED(WeaponAtk)
    COPIED(Weapons)
    return true;
}();
#undef COPIED

}
