#include "minigames/games/line_drawing/cressaly/DrawController.h"
#include "minigames/games/line_drawing/cressaly/InGameUI.h"
#include "minigames/games/line_drawing/cressaly/PlayerController.h"
#include "minigames/games/line_drawing/cressaly/SoundManager.h"
#include "minigames/kits/small/Carried.h"

namespace Cressaly {

// The content of the other two games calls the classes by names of its own.
#define COPIED(T) kits::CarryClass(classOf<T>, copy + "." #T);
static const bool copied = [] {
    for (const std::string copy : {"PexCressaly", "VuVantorius"}) {
        COPIED(WorldManager)
        COPIED(Destination)
        COPIED(DrawController)
        COPIED(LineSmoother)
        COPIED(PlayerController)
        COPIED(HandleBehaviour)
        COPIED(RoleBehaviour)
        COPIED(DamageObstacle)
        COPIED(MoveTo)
        COPIED(MoveYoyo)
        COPIED(RotateForever)
        COPIED(RotateYoyo)
        COPIED(SoundManager)
        COPIED(InGameUI)
        COPIED(CameraAdapter)
        COPIED(PrefabPoolManager)
        COPIED(EGameState)
        COPIED(EFaceType)
        COPIED(EFxHitType)
        COPIED(ERoleType)
    }
    kits::CarryClass(classOf<LevelBehaviour>, "PexCressaly.LevelBehaviour");
    return true;
}();

}
