#pragma once
#include "engine/draw/camera.h"
#include "minigames/games/aim_and_shoot/wendolich/Bird.h"
#include "minigames/games/aim_and_shoot/wendolich/MainPanel.h"
#include "minigames/games/aim_and_shoot/wendolich/Targets.h"

namespace Wendolich {

// Pans the camera by the panel's slider, and brings it back.
class CamDragger : public Component {
public:
    bool isActive = false;     // letting go returns the camera
    bool isClickDown = false;  // the slider is held

    void Start() override { OnEnable(); }  // the panel may have woken up after it
    void OnEnable() override;
    void OnDisable() override;
    void Update() override;
    void MoveCam(float v);
    void Active(bool active) { isActive = active; }

private:
    Routine CamBack();
};

// The hub of a level: it hands out the birds, shows the guides and decides the result.
class WendolichBehaviour : public MonoSingleton<WendolichBehaviour> {
public:
    enum class BulletType { bullet1, bullet2, bullet3 };
    static constexpr int MostBirds = 5;

    BulletType bulletType = BulletType::bullet1;
    int bulletCount = MostBirds;  // still to launch
    Ref<Transform> startPos;      // of the drag guide
    List<Ref<Dog>> dogs;          // the living
    List<Ref<Bird>> bird;         // templates, by type
    float beginWaitTime = 1, camLimitX = 0, camCancelFollowX = 3;
    bool isCamFollowLevel = false;  // the camera follows smoothly, and all the way
    Ref<DragFinger> dragFinger;     // this and the next: a template, from Start on its copy
    Ref<SpriteRenderer> trailObj;   // marks where the last bird was let go
    Ref<Stick> stick;
    List<Vector3> tipPos;  // where to pull to, by the birds that are spent
    bool isOpenTip = false;
    Ref<Transform> bulletTransform, toolTransform;  // parents of the birds; of effects and guides
    Ref<SceneObject> uiBanRight;                    // warns of pulling forward

    Ref<Bird> currentBird, lastBird;  // in the sling; launched last
    Ref<Camera> m_camera;
    Ref<CamDragger> camDragger;
    float camSize = 10;
    bool isShowGuildFinger = false, isUsingTip = false, isUsingClickTip = false;
    Event<> pause, cancelCamFollow;  // the result is out; the slider has moved

    void Start() override;
    void Update() override;
    void OnEnable() override { pause.Add({this, &WendolichBehaviour::HideGuildFinger}); }
    void OnDisable() override { pause.Remove({this, &WendolichBehaviour::HideGuildFinger}); }

    bool isSingleScreen() const { return camLimitX == 0; }
    static int GetLevelNum() { return WendolichEnter::Instance()->currentLevelId(); }
    void BirdFly();
    void NextBird();
    bool CheckFinish(bool isDogDie);
    bool CheckDogMove() const;
    void GameFinish();

    void BeginCamDrag();
    void StopCamera() const { Tweens::KillTarget(m_camera->transform); }
    Tween MoveCamera(float x, float seconds) const { return Tweens::MoveX(m_camera->transform, x, seconds); }
    void Zoom(float beyondBase) const { Tweens::OrthoSizeTo(m_camera, camSize + beyondBase, 0.5f); }
    Vector3 PointerSeenBy(Ref<Camera> camera) const;

    void SetLastTrail(Vector3 pos);
    void ShowGuildFinger();
    void HideGuildFinger();
    void HideGuideAnimation() { dragFinger->HideGuideAnimation(); }
    void ShowBanLeftShoot() { ShowBan(true); }
    void HideBanLeftShoot() { ShowBan(false); }
    void ShowGuildClickAnimation();
    void HideGuildClickAnimation();
    void ShowTips();
    void ClearTips();

private:
    void OnAwake() override;
    void LoadSling(bool canMove);
    void ShowBan(bool shown);
    void EndOpening();
    Routine Opening();
    Routine Settle();
    Routine Win();
    Routine CheckLoss();
    Routine ReturnCamera();

    Ref<WendolichLevelEnter> levelEnter_;
};

inline Ref<WendolichBehaviour> Level() { return WendolichBehaviour::Instance; }

}
