#pragma once
#include "engine/animation/animator.h"
#include "engine/animation/tween.h"
#include "engine/device/sound.h"
#include "engine/physics/physics.h"
#include "engine/ui/controls/controls.h"
#include "engine/ui/graphic.h"
#include "engine/ui/pointer.h"
#include "minigames/games/casual/kemyamblor/KemYamblorEnter.h"

namespace KemYamblor::KemYamblor {

class TaiTanCollider;
class TaiTanController;

constexpr float WideView = 80, ZoomSeconds = 0.3f;  // the cameras' field of view without a scope

// The screen as a touch pad: dragging turns the camera. Its events are wired to the guns.
class TouchController : public Component {
public:
    Ref<Camera> camera;
    Ref<LevelEnter> gCtrl;
    Event<> JJAim;   // pressed
    Event<> JJFire;  // released
    Event<> JQFire;  // each frame in between
    bool onFire = false;
    float fireTime = 0;  // of the last press or drag

    void Start() override;
    void Update() override;
    void OnPointerDown(PointerEvent&) override;
    void OnDrag(PointerEvent& event) override;
    void OnPointerUp(PointerEvent&) override;
};

// What lies over the view: crosshair, damage, and a marker for hits that the giant felt.
class PlayingUIManage : public kits::WithInstance<PlayingUIManage> {
public:
    Ref<LevelEnter> LevelManage;
    Ref<SceneObject> Aim;  // shown while the scope is open; a crosshair for each kind of gun
    List<Ref<Sprite>> MinzhongSprites;
    Ref<Image> MinZhongIcon;  // these two by kind: head, arm, leg
    int lastint = -1;         // the kind shown last
    Ref<Text> HarmText, HarmAdd;
    Ref<Button> ReStartBtn, ReturnListBtn;

    void Start() override;
    void OnSelectAim(int type);
    void OnOpenAim(float viewValue);
    void OnCloseAim();
    void OnMingzhong(int type);

private:
    void Zoom(float view);
};

// A gun. Its shot hits at once where the middle of the screen points; the bullet that flies there is for what has no health.
class GunController : public Component {
public:
    int AimType = 0;         // its crosshair; 2 doesn't kick
    bool finishes = false;   // the last giant's death is shown in slow motion
    float beijinValue = 40;  // the scope's field of view
    float zidanHarm = 10;
    float speed = 0.05f;               // seconds between shots
    float time = 0;                    // of the last one
    int ziDanNumber = 30, danJia = 0;  // the magazine holds, and has
    int harmLevel = 1212;              // multiplies the damage, as the giants' health grows with the level
    bool killAll = false;              // the last bullet flies
    Ref<Template> huoyan, zidan, zidanTimeObject;
    Ref<Transform> qiangkou;  // the muzzle
    Ref<AudioSource> audio;
    Ref<Camera> camera;
    Ref<Transform> gameObjectRoot;
    Ref<PlayingUIManage> uiManage;
    Ref<LevelEnter> lvManage;

    void Start() override;
    void OnDisable() override;
    void JJAirShow();  // opens the scope
    void OnFire();
    void FillMagazine() { danJia = ziDanNumber; }

private:
    float Harm() const { return zidanHarm * lvManage->HarmAddNumber * float(harmLevel); }
    void Shoot();
    void Shake();
    bool Finisher(const TaiTanController& giant, float harm) const;
    void Reload();

    Ref<Animation> clips_;
};

// The last bullet, with a camera that watches it on its way.
class zidanTime : public Component {
public:
    Ref<Transform> cam, zidan;
    float zidanSpeed = 0.05f;  // in tenths of a unit a frame
    Ref<TaiTanController> tt;

    void Start() override;
    void Update() override;
    void LetGo();   // the camera stays behind
    void Arrive();  // the giant dies
};

// A bullet is gone at its first contact.
class ZiDanTool : public Component {
public:
    void Start() override { Destroy(object, 4); }
    void OnCollisionEnter(const Collision&) override { Destroy(object); }
};

}
