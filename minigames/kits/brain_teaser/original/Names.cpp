/*
 * Gives the framework's classes a second, longer name at program start, before main runs. The
 * whole work is done by the initializer of one static bool, whose value serves only to make it
 * run. The headers above are needed because each class is named as a C++ type.
 */
#include "minigames/kits/brain_teaser/original/Input.h"
#include "minigames/kits/brain_teaser/original/LevelManager.h"
#include "minigames/kits/brain_teaser/original/Managers.h"
#include "minigames/kits/brain_teaser/original/Update.h"
#include "minigames/kits/brain_teaser/original/assets/Pools.h"
#include "minigames/kits/brain_teaser/original/assets/Records.h"
#include "minigames/kits/brain_teaser/original/assets/Resources.h"
#include "minigames/kits/brain_teaser/original/tools/Behaviours.h"
#include "minigames/kits/small/Carried.h"

// Content and scripts also call the classes by the part of the framework that they belong to.
namespace tqHalcyra::Plugins::Vorsane::VuCore {

static const bool named = [] {
// Both parts are turned into text: OF(Pool, PrefabInfo) registers
// "tqHalcyra.Plugins.Vorsane.VuCore.Pool.PrefabInfo". The part needn't exist in C++, but the class
// must be visible here under just that name.
#define OF(part, T) kits::CarryClass(classOf<T>, "tqHalcyra.Plugins.Vorsane.VuCore." #part "." #T);
    OF(Manager, GameManager)
    OF(Manager, DebugManager)
    OF(Manager, InputManager)
    OF(Manager, LevelManager)
    OF(Manager, LoomManager)
    OF(Manager, LuaManager)
    OF(Manager, RecycleManager)
    OF(Manager, Runloop)
    OF(Manager, SoundManager)
    OF(Manager, UrlManager)
    OF(Update, DownloadByStepManager)
    OF(Update, DownloadView)
    OF(Pool, PrefabInfo)
    OF(Pool, PrefabPoolManager)
    OF(Lightmap, PrefabLightmapData)
    OF(ResourceManager, LanguageType)
    OF(ResourceManager, Localization)
    OF(Animator, AnimatorEffectByEvent)
    OF(Animator, AnimatorHelper)
    OF(Animator, SingleInAnimator)
    OF(Animator, StateSMB)
    OF(Behaviour, DontDestroy)
    OF(Behaviour, FollowBehaviour)
    OF(Behaviour, LookAtBehaviour)
    OF(Behaviour, PhysicController)
    OF(Behaviour, ScrollBehaviour)
    OF(Behaviour, TransformHelper)
#undef OF
    return true;
}();

}
