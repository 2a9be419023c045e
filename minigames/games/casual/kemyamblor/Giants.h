#pragma once
#include "engine/animation/animator.h"
#include "engine/device/sound.h"
#include "engine/physics/physics.h"
#include "engine/ui/graphic.h"
#include "minigames/games/casual/kemyamblor/Shooting.h"
#include "minigames/kits/small/MeshShatter.h"

namespace KemYamblor::KemYamblor {

enum class TTStateEnum { Default, Walk, Die };

class PeoPleController;

// A giant: grows out of the ground, goes to one little person after the other, and kills it.
class TaiTanController : public Component {
public:
    float BloodVolume = 100;                  // what its health is computed from, then the most it can have
    float defultBV = 100, bloodVolume = 100;  // the most, and now
    float kjBV = -1;                          // armour, which takes the damage first; below 0: none
    TTStateEnum StartEnum = TTStateEnum::Default;
    float moveSpeed = 15;  // units a second, by its gait
    Ref<Animator> animator;
    Ref<AudioSource> audio;
    Ref<Template> penjian;         // splash of a hit
    Ref<Image> bloodVolumeSlider;  // the bar is its grandparent
    List<Ref<SphereCollider>> taitanPenZhuang;
    int userLevel = 0;
    Ref<PlayingUIManage> uiManage;
    Ref<LevelEnter> lvManage;
    Ref<Transform> peoples;
    Ref<PeoPleController> target;

    bool dead() const { return StartEnum == TTStateEnum::Die; }
    void Start() override;
    void Update() override;
    void OnCollider(Ref<SceneObject> childObj, Ref<SceneObject> target);
    void OnDie();

private:
    void ShowHealth();
    void Move();
    void BreakArmour();
    void React(const std::string& part);
};

// A part of a giant that can be hit.
class TaiTanCollider : public Component {
public:
    Ref<TaiTanController> taiTan;

    void Start() override;
    void OnCollisionEnter(const Collision& c) override;
};

// A giant's health bar: always turned to the player.
class TaiTanXueTiao : public Component {
public:
    Ref<Transform> Player;
    bool ChangeScale = false;  // looks equally large from everywhere
    float ScaleRatio = 1;

    void Update() override;
};

// An arrow at the edge of the screen, while this object is out of view.
class OffScreenMarker : public Component {
public:
    Ref<Template> arrow;

    void LateUpdate() override;
    void OnDisable() override;

private:
    Ref<SceneObject> shown_;
};

// One of the town's people: runs about or cowers, and dies by what a giant, a shot or a wreck does.
class PeoPleController : public Component {
public:
    Ref<SceneObject> help;  // its call for help
    Ref<Animation> animation;
    Vector3 pos;  // around which it runs
    float speed = 1;
    bool isDie = false;
    Tween moveAnim;

    void Start() override;
    void Update() override;
    void OnCollisionEnter(const Collision& c) override;
    void Die();
    void Cheer();  // at a win

private:
    void Walk();
};

// A building, whole until a giant or a bullet strikes it.
class JianZhuController : public Component {
public:
    bool bCanShatter = true;
    Ref<kits::MeshShatter> shatterTool;

    void Awake() override;
    void Start() override;
    void OnCollisionEnter(const Collision& c) override;
};

// A balloon that rises after a while. Who shoots it does more damage from then on.
class HarmAddQiQiu : public Component {
public:
    Ref<Template> texiao;
    Tween w1, w2;  // it swells, it rises

    void OnEnable() override;
    void OnDisable() override;
    void OnCollisionEnter(const Collision& c) override;
};

}
