#pragma once
#include "engine/ui/graphic.h"
#include "minigames/games/app_shell_a/quistam/Enemies.h"

namespace QuistamEnter {

// Blood, fire, smoke or dust.
class EffectItem : public Unit {
public:
    float _t = 0;
    int index = 0;
    void Info(int number) {
        _t = 0;
        index = number;
    }
    void restore() override;
    void Update() override;
};

// By number: 0 blood, 1 explosion, 2 muzzle fire, 3 its flash, 4 its smoke, 5 a reload, 6 dust, 7 a small explosion, 8 a hit on a wall.
class EffectPool : public MonoSingleton<EffectPool> {
public:
    List<Ref<SceneObject>> effectList;
    List<Ref<EffectItem>> createEffectList;
    Ref<EffectItem> CreateOne(Ref<Transform> target, Vector3 direction, int index);
    Ref<EffectItem> CreateOne(Vector3 position, int index);
    void MuzzleFire(Ref<Transform> muzzle);  // of the player's gun
    void DesObjAll() { RestoreEach(createEffectList); }
};

// The shoot button. One tap costs one bullet, whatever the gun makes of it: a shot, a fan, or a burst.
class ButtonPressed : public Component {
public:
    bool isShoot = true;  // ready
    bool isShootLianfa = false;
    float _t = 0;
    int shootNum = 0;  // bullets of the burst so far

    void Shoot();
    void btnBack() {}
    void OnPointerDown(PointerEvent& event) override;
    void Update() override;

private:
    void Fire(Vector3 euler);
};

// A light that pulses at random places.
class LevelShake : public Component {
public:
    Ref<Image> shake;
    float x1 = 0, x2 = 0, y1 = 0, y2 = 0;
    bool isRandom = false, isChange = true;  // a new place is due; it grows
    float X = 0, Y = 0, T = 0;
    void OnEnable() override;
    void Update() override;

private:
    void Move();
    void Show(float alpha, float scale);
};

// On who has fallen: takes him away after three seconds of the run.
class DeathDes : public Component {
public:
    float t = 0;
    void OnEnable() override { t = 0; }
    void Update() override;
};

class DestroyParticle : public Component {
public:
    void Start() override { Destroy(object, 1.5f); }
};

// Kept for scripts: nothing is left to do.
class RestoreAll : public MonoSingleton<RestoreAll> {
public:
    void RestoreAllObj() {}
};

// A ring that spins.
class Aperture : public Component {
public:
    void Update() override { transform->Rotate({0, 0, 200 * Time::frameTime()}); }
};

}
