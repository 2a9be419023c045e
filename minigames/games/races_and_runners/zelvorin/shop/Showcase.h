#pragma once
#include "engine/draw/camera.h"
#include "engine/ui/graphic.h"
#include "minigames/games/races_and_runners/zelvorin/player/Avatar.h"

// Solid figures beside the road, which the screens show as pictures.
namespace ZelvorinEnter {

// Shows on a RawImage what a camera of the showcase sees. That one works only meanwhile.
class ShowcasePicture : public Component {
public:
    Ref<SceneObject> stage;  // holds the camera; switched on and off with the picture
    Event<> onShown;         // once all is there

    void OnEnable() override;
    void OnDisable() override;

private:
    Routine Tell();
    Ref<RenderTexture> texture_;
};

// A body that the hero can wear, below a place; its guns and trails are held in both hands.
Ref<AvatarControl> PlaceBody(Ref<SceneObject>& mode, Ref<Transform> parent, int bodyId);
void HoldGuns(Ref<SceneObject>& left, Ref<SceneObject>& right, Ref<AvatarControl> avatar, int gunId);
void HoldTrails(Ref<SceneObject>& left, Ref<SceneObject>& right, Ref<AvatarControl> avatar, int trailId);

// The figure of the skin screen, which changes with the skins, and that of the result.
class UIShowModeSys : public WithInstance<UIShowModeSys> {
public:
    Ref<Transform> mainModeTras, resultTransParent;
    Ref<SceneObject> playerMode, resultMode, gunModeL, gunModeR, trail_L, trail_R;
    Ref<AvatarControl> avatarContor;
    Ref<SceneObject> beforeMode;  // jumps out while the new one comes in,
    float totalTime = 1;          // which takes so long

    void SetSkinMode();
    void SetSinComponent(SkinType type);
    void ChangePlayAnimation(SkinType type);
    void PlayResultModeAnimation(bool isPassLevel);
    Ref<SceneObject> CreateBossSuitTrail(const SkinDataId& dataId, Ref<AvatarControl>& avatarCtr);

private:
    void SetPlayerModeComponent();
    void ChangeBody();

    Ref<SceneObject> resultTrail_L, resultTrail_R;
};

// A gun that floats on its stand.
class GunMoveAni : public Component {
public:
    Vector3 offsetVec, rotateVec, initialPos, targetPos, initialScaleVec, targetScaleVec;
    float scaleMultiple = 1, moveTime = 2, curTime = 0, corotinueTime = 0, totalTime = 0.5f;
    bool isChange = false, isRotate = false;

    void ChoseRotateMode(bool chosen);  // the chosen one is larger
    Routine LocalScaleContinue();       // grows to that size
    void Awake() override;
    void Update() override;
};

// The hall with all bodies and guns on stands, and the hero before them as it is dressed.
class ShowModeSys : public WithInstance<ShowModeSys> {
public:
    Ref<Transform> parentTrans, mainModeTras, lootParentTrans;
    List<Ref<Transform>> transformArray;  // the stands: no more than there are bodies, or guns
    List<Ref<SceneObject>> playmodeList, gunList;
    Ref<SceneObject> playerMode, gunModeL, gunModeR, trail_L, trail_R, lootPlayerMode;
    Ref<AvatarControl> avatarContor;

    void SetSinComponent(SkinType type, int index);
    void ShowStandControl(SkinType type);
    void ControlGunRotate(int indexId);
    void CreateModeWithLoots(SkinType type, int index);
    void Start() override;
    void OnEnable() override;

private:
    void SetGuns();
    void SetTrails();
};

}
