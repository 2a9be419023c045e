#pragma once
#include "minigames/games/grow_fight_demolish/eblorn/EblornEnter.h"
#include "engine/animation/tween.h"
#include "engine/device/sound.h"
#include "engine/draw/camera.h"

namespace Eblorn {

// Goes up and down after the head when that leaves a window of the screen.
class CameraManager : public kits::WithInstance<CameraManager> {
public:
    Ref<Camera> UICamera, MainCamera;
    Vector2 XscreenLimit, YscreenLimit;  // the window's edges, in parts of the screen
    Ref<SceneObject> player;             // the head
    Tween tween;

    void Awake() override;
    void Update() override;
};

// The sounds, by the names of its children.
class AudioManager : public kits::WithInstance<AudioManager> {
public:
    std::map<std::string, Ref<AudioSource>> acDict;

    void Awake() override;
    void PlayEffectAC(const std::string& clip, bool ifBreak);  // ifBreak: from its start, also when it is playing
    void StopEffectAC(const std::string& clip) { acDict[clip]->Stop(); }
};

// The effects, by the names of its children.
class FXManager : public kits::WithInstance<FXManager> {
public:
    std::map<std::string, Ref<ParticleSystem>> particles;

    void Awake() override;
    void PlayFX(const std::string& effect, Vector3 position, float destroyTime);
};

// A sweeping finger or a tip, until the first press.
class FingerGuide : public Component {
public:
    Ref<Transform> extendTrans;  // where the tip on the extending arm stands
    Ref<Transform> finger;
    Ref<Text> text;
    bool guiding = false;
    Tween tween;

    void Awake() override;
    void Update() override;
    void FingerMove(Ref<Transform> start);
    void ExtendTip(Ref<Transform> extend);

private:
    Vector3 Over(Ref<Transform> thing) const;  // the place on the screen's plane
};

}
