/*
 * Registers the game's hub under its space name with the classes it carries, and gives the other
 * code short calls for sounds and effects that go through that hub's managers.
 */
#include "minigames/games/component_games/jessmor/JessmorEnter.h"
#include "engine/device/sound.h"
#include "engine/draw/particles.h"
#include "minigames/kits/component/ImageEffects.h"
#include "minigames/kits/component/Refer.h"
#include "minigames/kits/component/shell/Managers.h"

DESCRIBE(DezoroRevo::Jessmor::JessmorEnter, trelm::Enter) { VIEWS(Instance) }

namespace DezoroRevo::Jessmor {

// Two classes are listed twice, under a CSceneObject and a CGameObject name; both entries are
// needed for both names to lead to the same class.
Copy jessmor(TrelmGame::Facts(), {.space = "DezoroRevo.Jessmor",
                                  .carries = {{classOf<SfxMgr>, "UI.JessmorSfxMgr"},
                                              {classOf<VfxMgr>, "JessmorVfxMgr"},
                                              {classOf<TrelmLoadMgr>, "TrelmLoadMgr"},
                                              {classOf<FastBloom>, "FastBloom"},
                                              {classOf<CSceneObjectPingPong>, "CSceneObjectPingPong"},
                                              {classOf<CSceneObjectPingPong>, "CGameObjectPingPong"},
                                              {classOf<CSceneObjectRotate>, "CSceneObjectRotate"},
                                              {classOf<CSceneObjectRotate>, "CGameObjectRotate"}}});

// The manager is fetched from the hub at each call, so callers hold no reference to it.
void PlaySound(const std::string& name) { TrelmGame::GetMgr<SfxMgr>()->PlaySfxForAWhile(name, 2); }
void PlayEffect(const std::string& name, Vector3 position) { TrelmGame::GetMgr<VfxMgr>()->PlayVfxForAWhile(name, 1, position); }

}
