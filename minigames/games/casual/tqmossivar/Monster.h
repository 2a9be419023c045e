#pragma once
#include "engine/animation/animator.h"
#include "engine/device/sound.h"
#include "engine/ui/pointer.h"
#include "minigames/games/casual/tqmossivar/GetScore.h"

namespace TQMossivar {

// The boss. It falls from the sky, and walks towards the player from the first attack on: ten seconds, then all is decided.
// Its first child is the figure; that one's first child is what weapons aim at, its fourth the bar of its life.
class Monster : public Component {
public:
    List<Ref<Material>> monsterSkinList;  // one for each look
    Ref<Renderer> bossSkin;
    List<Ref<AudioSource>> musicList;  // won, lost, its attack, its landing

    Ref<Transform> _Monster;
    float fMaxlife = 0, fCurrentlife = 0;
    int nweaponcount = 0;  // kinds of weapons that are left
    bool batk = false;     // it can be attacked
    bool bossmove = false;
    float ftime = 0;                         // that it has walked
    bool bossdead = false, btemp = false;    // and that has been noticed
    bool bonhurt = false;                    // flinches soon, or has lately
    float fhurtime = 0;                      // frames since
    bool bnoweapon = false;                  // will walk as there is nothing to throw
    bool bwinlose = false, bfinish = false;  // decided; reported
    int ndelaytime = 0;                      // frames since the decision

    void Awake() override { Game()->monster = Ref(this); }
    void Start() override;
    void Update() override;
    void StageChange();  // comes
    void CanAttack() { batk = true; }
    void MonsterLifeBar(float value, int count);  // so many weapons of that damage hit
    void NoWeaponGo();
    void BossBtn();
    void BossCtn();
    void OnGameDetermind();
    void CameraDown();

private:
    void Landed();
    void Report();
    void Play(int music);
    void Show(const char* what, bool on = true) { _Monster->GetComponent<Animator>()->SetBool(what, on); }
};

// Throws the weapons of one kind while it is held. The kind is its parent's tag; the parent's second child covers an empty one.
class WeaponAtk : public Component {
public:
    bool bOndrag = false;        // held
    int ntime = 0;               // frames since the last volley
    int nbullet = 0, nmult = 0;  // weapons left, and in a volley
    bool btemp = false;          // both are known
    bool brunout = false;
    int nlevel = 99;  // the kind, once it is known

    void Update() override;
    void OnPointerDown(PointerEvent&) override { OnAtkBtnDown(); }
    void OnPointerUp(PointerEvent&) override { OnAtkBtnUp(); }
    void OnAtkBtnDown();
    void OnAtkBtnUp();
    void ThrowOut();
    void AllOut();
    int NumCount(const std::string& tag);  // how many of that kind were swallowed; it becomes this button's
    static int AtkMultplying(int count);   // so many fly in a volley
    static int AtkDamage(int kind);        // of one; a number that is no kind stands for itself
    void ShowCount(int count);

private:
    void TakeSupply();
    void Throw(int count);
};

// The weapons in the air. A child for each kind holds its model: the weapon, the flash of the strike, and a trail.
class Throweapon : public Component {
public:
    void Awake() override { Game()->throweapon = Ref(this); }
    void ThrowBullet(int kind, int count);
    static float RandomPath();  // from −0.5 to 0.5
};

}
