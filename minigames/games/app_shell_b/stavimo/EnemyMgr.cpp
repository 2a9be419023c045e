#include "minigames/games/app_shell_b/stavimo/EnemyMgr.h"
#include "engine/data/text.h"
#include "minigames/games/app_shell_b/stavimo/CameraMgr.h"
#include "minigames/games/app_shell_b/stavimo/LevelMgr.h"
#include "minigames/games/app_shell_b/stavimo/PlayerMgr.h"
#include "minigames/kits/shell_b/Tools.h"

DESCRIBE(StavimoEnter::EnemyMgr, engine::Component) {
    STATE(BattleNum)
    METHODS(EnemyDown, PlayerAddTile, SendPlayerDown)
}
DESCRIBE(StavimoEnter::Chest, engine::Component) { FIELDS(SupportBattleNum) }
DESCRIBE(StavimoEnter::AnimEvenetProxy, engine::Component) { METHODS(OnBattle, OnAnimOver, OnCameraMoveEnd) }

namespace StavimoEnter {

void EnemyMgr::Start() {
    textMesh = GetComponentInChildren<TextMesh>();
    anim = GetComponentInChildren<Animator>();
    body = transform->Find("charModel");
    addPosTF = transform->Find("AddTilePos");
    putPosTF = transform->Find("PutTilePos");
    BattleNum = int(ToInteger(textMesh->text).value_or(0));
    TileMgr::Instance()->InitTile(BattleNum, addPosTF, putPosTF, transform);
    ToolMgr::SetDoll(object, anim, false, Hips);
}

void EnemyMgr::EnemyDownAnim() {
    constexpr float Force = 15500;
    ToolMgr::SetDoll(object, anim, true, Hips,
                     FlatWay(PlayerMgr::Instance()->Player->transform->position(), transform->position()) * Force);
    body->SetParent(LevelMgr::Instance()->curLevel->transform);
    CallLater("EnemyDown", 1.8f);
    CallLater("PlayerAddTile", 0.5f);
}
void EnemyMgr::PlayerAddTile() {
    shell.SendMsg(SendType::MeetEnemy, Ref(this));
    shell.SendMsg(SendType::AddEnemyDown);
    shell.SendMsg(SendType::AddEnemyTile);
}

void EnemyMgr::AttackAnim() {
    anim->SetBool("Attack", true);
    CallLater("SendPlayerDown", 0.2f);
}

void Chest::OnTriggerEnter(Ref<Collider> other) {
    const auto body = other->attachedBody();  // the player's, even if a tile of its stack comes first
    if (body && body->object->tag == "Player") {
        shell.particles.CreateParticle(ParticleType::Chest, transform->position());
        shell.SendMsg(SendType::AddEnemyDown, SupportBattleNum);
    }
    DestroyNow(object);
}

void AnimEvenetProxy::OnBattle() {
    if (object->tag == "Player") PlayerMgr::Instance()->Battle();
}
void AnimEvenetProxy::OnAnimOver() {
    if (object->tag == "Player") PlayerMgr::Instance()->OnAttackAnimOver();
    else if (const auto enemy = GetComponentInParent<EnemyMgr>()) enemy->AttackAnimOver();
}
void AnimEvenetProxy::OnCameraMoveEnd() { CameraMgr::Instance()->ResetVec(); }

}
