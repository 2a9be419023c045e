#pragma once
#include "engine/animation/tween.h"
#include "minigames/games/app_shell_a/quistam/RunLayer.h"

namespace QuistamEnter {

struct TransInfo {
    List<Ref<Transform>> pos;
};
struct Lock {
    List<Ref<SceneObject>> locks;
};
struct BtnInfo {
    List<Ref<UIItem>> Infos;
};

// A piece's button, for scripts that make their own.
class BuildBtnInfo : public Component {
public:
    int buildIndex = 0, buildPrice = 0;
    Ref<Text> buildText;
    Ref<Image> buildSlider;
    Ref<Button> buildBtn;
};

// The base: floors, their pieces, which stay hidden until they are built, and the locks of those that aren't open yet.
class SceneControl : public MonoSingleton<SceneControl> {
public:
    Ref<Transform> All;  // floors, and below them their pieces
    List<TransInfo> Things;
    List<Lock> allLocks;
    List<Ref<SceneObject>> sceneLock;  // what covers a locked floor
    void GetPos();
    void OnEnable() override;
};

// The screen over it: a button on each piece and lock. A drag leads from floor to floor.
class ScenePack : public MonoSingleton<ScenePack, Panel> {
public:
    Ref<Button> CloseLookBtn, LockAllBtn, LookBtn;
    Ref<SceneObject> AdKeyBtn, AdGetBtn, DiaGetBtn;
    Ref<Text> HammerText, KeyText;
    Ref<Camera> sceneCamera, camera_Scene;        // of the base, and to look round freely
    Ref<Camera> modelCamera, camera0, ui_Camera;  // off meanwhile
    List<Ref<Transform>> parents;                 // of each floor's buttons
    List<BtnInfo> btnInfos;
    int _sceneIndex = 0;  // the floor
    bool isSlide = true, isLook = false;
    List<Ref<UIItem>> lockBtnList;
    float xDeg = -282, yDeg = 0, xSpeed = 100, ySpeed = 100;

    void BtnClick(Ref<SceneObject> obj);
    void Show(int index);
    void Refresh(int index);
    void Create(int index);
    void hide(int index);
    void SetUIItemPos(Vector3 worldPosition, Ref<RectTransform> rect);
    void FreshNum();
    void TakeLook() { Look(true); }
    void CloseLook() { Look(false); }
    void Hide(Callback<void()> callback);
    static float ClampAngle(float angle, float min, float max);
    void OnEnable() override;
    void OnDisable() override;
    void Update() override;

private:
    void Look(bool on);
    void Build(Ref<UIItem> button);
    void Unlock(Ref<UIItem> button);
    void OpenFloor(int floor, bool atOnce);
    void OfferAll();
    void ClearLocks();
    Routine LockAll(int floor);
    Tween coinSeq;
    bool slid_ = false;  // a finger moves the view
};

// Held down, it lets the player look round the base.
class BtnPressed : public Component {
public:
    void OnPointerDown(PointerEvent& event) override;
    void OnPointerUp(PointerEvent& event) override;
};

}
