#pragma once
#include "engine/animation/animator.h"
#include "engine/physics/physics.h"
#include "engine/ui/pointer.h"
#include "minigames/games/app_shell_b/harvonet/HarvonetEnter.h"

namespace HarvonetEnter {

// The sheet that takes the finger: where it is dragged from the press, there the fighter walks.
class PressProxy : public Component {
public:
    static inline bool Pressing = false;  // he may walk
    static inline Vector3 moveOffset;     // the way of the drag on the screen, 1 long
    static inline float targetAngle = 0;  // where he turns to, in degrees; 0 is up the screen

    void Start() override;
    void Update() override;
    void OnPointerDown(PointerEvent&) override;
    void OnPointerUp(PointerEvent&) override;
    void HideGuide() {
        if (moveOffset != Vector3()) shell.SendMsg(SendType::ShowGuideRoot, false);  // not after a mere tap
    }

private:
    void OnTryPointDwon();
    void Press();

    Vector3 startPos;
    bool held = false;  // by a finger that came down here
};

// Passes on what its object's trigger meets.
class TriggerProxy : public Component {
public:
    Callback<void(Ref<Collider>)> triggerEnter, triggerStay;

    void OnTriggerEnter(Ref<Collider> other) override { triggerEnter.Try(other); }
    void OnTriggerStay(Ref<Collider> other) override { triggerStay.Try(other); }
};

enum class PlayerState { None, Idle, Move, UseSkill, Dead, Complete };

// The fighter.
class PlayerItemView : public Component {
public:
    static constexpr float SHOOT_WEAPON_CD = 0.5f;  // seconds that charge the blast
    static constexpr float SKILL_VALUE_MAX = 20;    // charges it too
    PlayerState State = PlayerState::None;
    Ref<Transform> cameraStartPos, CameraFinalPos;
    bool IsCanUseSkill = false;  // the blast is charged
    bool CanShootWeapon = true;

    void SetData();
    void PlayerMove();
    void PlayAnim(const std::string& trigger);
    void SkillTimer();  // each frame of a press with weapons
    void ClearSkillTimer();
    void AddSkillValue(float v);
    void UseSkill();
    void ShootEnemy(Ref<SceneObject> enemy);
    void Complete();
    void Die() { shell.SendMsg(SendType::ChangePlayerState, PlayerState::Dead); }
    void Clear();

private:
    bool CheckWall() const;
    bool CheckInBoard();
    void Fall();
    void OnContact(Ref<Collider> other);
    void OnStay(Ref<Collider> other);

    Ref<Animator> anim;
    Ref<RigidBody> rb;
    Ref<Transform> fx_energy;  // grows with the charge
    Tween turn;
    float shootWeaponTimer = 0, skillValue = 0;
    std::string animName = "Stand";  // the last trigger
};

class PlayerMgr : public Singleton<PlayerMgr> {
public:
    Ref<PlayerItemView> ItemView() const { return itemView; }  // none: he is dead

    void Init() override;
    void Clear() override { itemView = nullptr; }
    void StartBattle() { SwitchState(PlayerState::Idle); }
    void SwitchState(PlayerState state);
    void m_Update();

private:
    void OnCreatePlayer();
    void OnDestroyPlayer();
    void OnEnemyAttack();
    void OnShootEnemy(Ref<SceneObject> enemy);
    void OnClearSkillTimer();
    void OnPlayerWin();

    Ref<PlayerItemView> itemView;
};

}
