#pragma once
#include "engine/animation/animator.h"
#include "engine/draw/text-mesh.h"
#include "minigames/games/app_shell_b/stavimo/StavimoEnter.h"

namespace StavimoEnter {

// Somebody on a stack of tiles who waits for the player.
class EnemyMgr : public Component {
public:
    int BattleNum = 0;                  // as its text says; so many tiles
    Ref<Transform> addPosTF, putPosTF;  // where a tile is added, and what holds them

    void Start() override;
    void EnemyDownAnim();  // has lost the duel
    void AttackAnim();     // has won it
    void AttackAnimOver() { anim->SetBool("Attack", false); }
    void HideTextMesh() { textMesh->enabled(false); }

    // These follow later.
    void EnemyDown() { body->object->SetActive(false); }
    void PlayerAddTile();
    void SendPlayerDown() { shell.SendMsg(SendType::PlayerDown); }

private:
    Ref<TextMesh> textMesh;
    Ref<Transform> body;
    Ref<Animator> anim;
};

// Counts as one enemy down, for whoever can't beat them all.
class Chest : public Component {
public:
    int SupportBattleNum = 0;

    void OnTriggerEnter(Ref<Collider> other) override;
};

// Passes on the events of the figures' and the camera's clips.
class AnimEvenetProxy : public Component {
public:
    void OnBattle();
    void OnAnimOver();
    void OnCameraMoveEnd();
};

constexpr const char* Hips = "Root_M";  // of all figures

}
