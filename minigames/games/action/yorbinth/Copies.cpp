/*
 * Enters the game's classes and enums under further names during static initialization: the
 * initializer of copied passes each classOf to CarryClass twice, once for each prefix. Gear, for
 * instance, goes in as PexYorbinth.Gear and pexyorbinthnew.Gear. The list is kept by hand, so a
 * new class gets no such names here until it has a line of its own.
 */
#include "minigames/games/action/yorbinth/EnemyBossBase.h"
#include "minigames/games/action/yorbinth/GamePanel.h"
#include "minigames/games/action/yorbinth/PlayerController.h"
#include "minigames/games/action/yorbinth/Props.h"
#include "minigames/games/action/yorbinth/WeaponCtrl.h"
#include "minigames/kits/small/Carried.h"

namespace Yorbinth {

// The other two editions know the classes by names of their own, too.
#define COPIED(T) kits::CarryClass(classOf<T>, copy + "." #T);
static const bool copied = [] {
    // copy must be a std::string, not a plain literal, for the macro's + to join it to the name.
    // The macro refers to it by that very name and brings its own semicolon.
    for (const std::string copy : {"PexYorbinth", "pexyorbinthnew"}) {
        COPIED(LevelEnter)
        COPIED(ListOfLevel)
        COPIED(PhyLayerCtrl)
        COPIED(AudioManager)
        COPIED(GameManager)
        COPIED(ColliderTag)
        COPIED(CamFollow)
        COPIED(PlayerInput)
        COPIED(PlayerIKCtrl)
        COPIED(PlayerController)
        COPIED(WeaponCtrl)
        COPIED(TouchRotateUI)
        COPIED(GuidePanel)
        COPIED(GamePanel)
        COPIED(EnemyWeaponPosTag)
        COPIED(EnemyWeaponTag)
        COPIED(EnemyReferenceList)
        COPIED(EnemyManager)
        COPIED(AnimationEvent)
        COPIED(EnemyStateMachine)
        COPIED(EnemyBase)
        COPIED(EnemyBossBase)
        COPIED(EnemyBossStateMachine)
        COPIED(EnemyKnife)
        COPIED(EnemyBoomerang)
        COPIED(EnemyBomb)
        COPIED(EnemyMissile)
        COPIED(EnemySpecialWeapon)
        COPIED(EnemySword)
        COPIED(EnemyShield)
        COPIED(Bomb)
        COPIED(Powder)
        COPIED(Crashed)
        COPIED(Gear)
        COPIED(AirBox)
        COPIED(Paotai)
        COPIED(EnemyType)
        COPIED(EnemyWeaponType)
        COPIED(PosTag)
        COPIED(EnemyState)
        COPIED(EnemyBossState)
        COPIED(MyEventType)
        COPIED(PropBase)
        COPIED(EnemyWeaponBase)
        COPIED(GameDataDemo)
    }
    return true;
}();

}
