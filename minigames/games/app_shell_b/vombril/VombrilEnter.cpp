#include "minigames/games/app_shell_b/vombril/VombrilEnter.h"
#include "minigames/games/app_shell_b/vombril/BattleMgr.h"
#include "minigames/games/app_shell_b/vombril/BulletMgr.h"
#include "minigames/games/app_shell_b/vombril/CameraMgr.h"
#include "minigames/games/app_shell_b/vombril/EnemyMgr.h"
#include "minigames/games/app_shell_b/vombril/PlayerMgr.h"

DESCRIBE(VombrilEnter::DrawType) { VALUES(None, Circle, Triangle, TriangleDown) }
DESCRIBE(VombrilEnter::EnemyWeaponType) { VALUES(None, BaseBall, Plunger, Gun, CrossBow, Shield, Cannon, DoubleAxe) }
DESCRIBE(VombrilEnter::BulletType) { VALUES(None, Gun, Arrow, Cannon) }
DESCRIBE(VombrilEnter::BonusType) { VALUES(None, Invulnerability, IncreasingGloves, RandomWeapon) }
DESCRIBE(VombrilEnter::ParticleType) { VALUES(None, Fx_hit, Fx_skill_1, Fx_skill_2, Fx_skill_3, Effect_Win, Smoke, Fx_cannon) }
DESCRIBE(VombrilEnter::VombrilEnter, tessaly::Entry) { VIEWS(Instance) }
DESCRIBE(VombrilEnter::CurrencyMgr, tessaly::BigCurrency) {}
DESCRIBE(VombrilEnter::Launch, tessaly::Launch) {}

namespace VombrilEnter {

Shell shell({.space = "VombrilEnter",
             .managers = In<LevelMgr, BattleMgr, CameraMgr, CurrencyMgr, EnemyMgr, PlayerMgr, BulletMgr>(),
             .showsLoading = false,
             .sameState = SameState::Tells,
             .folderOfMaterials = "Art/Materials/",
             .folderOfUI = "Prefab/UI/",
             .reportsOnce = true,
             .carries = {{classOf<AnimText>, "AnimText"},
                         {classOf<BigNumAnimText>, "BigNumAnimText"},
                         {classOf<RecycleParticle>, "RecycleParticle"}}});

void Launch::Update() {
    if (!isInit) return;
    PlayerMgr::Instance()->Update();
    if (BattleMgr::Instance()->state != BattleState::Game) return;
    EnemyMgr::Instance()->Update();
    BulletMgr::Instance()->Update();
    CameraMgr::Instance()->Update();
}
void Launch::LateUpdate() {  // the figures move in steps, their bars with what is seen of them
    if (!isInit) return;
    if (const auto& fighter = PlayerMgr::Instance()->view; fighter && fighter->State != RoleState::None) fighter->SetBloodHeigh();
    for (auto& enemy : EnemyMgr::Instance()->GetActiveEnemy()) enemy->SetBloodHeigh();
}
void Launch::FixedUpdate() {
    const auto state = BattleMgr::Instance()->state;
    if (!isInit || (state != BattleState::Game && state != BattleState::GameOver)) return;
    PlayerMgr::Instance()->FixedUpdate();
    EnemyMgr::Instance()->FixedUpdate();
    CameraMgr::Instance()->FixedUpdate();
}
void Launch::StartBattle() { BattleMgr::Instance()->StartBattle(); }
void Launch::EndPlay() { BattleMgr::Instance()->EndPlay(); }

}
