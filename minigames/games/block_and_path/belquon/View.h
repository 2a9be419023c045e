#pragma once
#include "engine/animation/tween.h"
#include "engine/device/sound.h"
#include "engine/draw/camera.h"
#include "engine/draw/renderer.h"
#include "engine/ui/controls/controls.h"
#include "minigames/kits/small/Instances.h"

// What the player sees and hears of a match.
namespace Belquon {
using namespace engine;

// Stands before the drawing, then keeps both riders in view, and ends with the winner.
class CameraController : public kits::WithInstance<CameraController> {
public:
    Ref<SceneObject> target1, target2;
    Vector3 offset;           // from the first
    Vector3 rot{0, 90, 0};    // where it turns to
    Vector3 targetpos, dOff;  // dOff: the usual offset
    bool isChange = false;    // keeps both in view
    float speed = 1;
    bool isend = false;  // glides to the first
    Tween tweener;       // of the speed

    void Awake() override;
    void Update() override;
    void ChangeTarget(Ref<SceneObject> node) {
        target1 = node;
        offset = dOff;
    }
    void ChangeTarget(Ref<SceneObject> node, Ref<SceneObject> node2) {
        target1 = node;
        target2 = node2;
    }
    void Change() { isChange = true; }
    void ChangePosition(float x, float y, float z, bool asDefault);
    void ChangeRotation(float x, float y, float z) { rot = {x, y, z}; }
    void ChangeSpeed(float newSpeed, float time);
    void FocusTarget();
    void FocusTarget(float x, float y, float z);
    Ref<Camera> camera() const { return GetComponent<Camera>(); }
};

class UIManager : public kits::WithInstance<UIManager> {
public:
    Ref<Camera> UICamera;
    Ref<Button> startButton;
    Ref<Image> background, inkImg;  // while drawing; the gauge
    Ref<Image> EnemyImg;            // shows whom to beat
    Ref<Image> GuideF, GuideC;      // a finger, and a ring round the button
    Ref<Text> GuideT;
    Vector3 fvec, buttonOscale;  // where the finger and how large the button was
    Ref<CanvasScaler> canvasScaler;
    Ref<Camera> portraitCamera;  // looks at the enemy for its image

    void Start() override;
    void ShowStartButton();
    void PointAtStart();  // once the cart won't fall apart
    void HideBackground();
    void HideGuild();
    void ChangeInkFillAmount(float amount) { inkImg->fillAmount(amount); }
    bool IsPad() const;

private:
    void Clicked();
};

class AudioManager : public kits::WithInstance<AudioManager> {
public:
    enum class AudioType { bo, buble, click, engine, crash, kill, waterfall, Fallin, Lose, Win, draw, gear, geardie1, geardie2 };
    List<Ref<AudioSource>> audioSources;  // by their type

    void Start() override;
    void PlayAudio(AudioType type, bool loop = false);
    void StopAudio(AudioType type);
};
inline void PlayAudio(AudioManager::AudioType type, bool loop = false) { AudioManager::Instance->PlayAudio(type, loop); }
inline void StopAudio(AudioManager::AudioType type) {
    if (auto sounds = AudioManager::Instance) sounds->StopAudio(type);
}

// The first level's hand, which draws a cart until the player does.
class Level1Guide : public Component {
public:
    List<Ref<SceneObject>> targetArr;  // the way, of three places
    Ref<Image> hand;
    Ref<SceneObject> guideLine;

    void Start() override;
    void OnDestroy() override;
    void HideGuide();
    Vector3 WorldToScreenPoint(Vector3 point) const;  // on the canvas
    Vector3 ScreenPointToUIPoint(Ref<RectTransform> rect, Vector2 screenPoint) const;

private:
    void ShowGuide();
};

class WaterBehaviour : public Component {
public:
    Ref<MeshRenderer> meshRenderer;
    Ref<Material> material;

    void Start() override;
    void Update() override;
};

}
