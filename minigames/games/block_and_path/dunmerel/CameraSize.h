#pragma once
#include "minigames/games/block_and_path/dunmerel/DunmerelEnter.h"

namespace Dunmerel {

class IWindowChangeAction {
public:
    virtual ~IWindowChangeAction() = default;
    virtual void WindowChangeStart() = 0;
    virtual void WindowChangeUpdate() = 0;
};

// Tells when the screen's size changes, and each frame for a while after.
class MultipleWindow : public kits::WithInstance<MultipleWindow> {
public:
    int currentWidth = 0, currentHeight = 0;
    float beginUpdate = -1, durationUpdate = 1;  // told until then; for so long
    List<Ref<Component>> windows;

    void Awake() override;
    void Update() override;
    void AddWindowChange(Ref<Component> listener) { windows.Add(listener); }
};

// On the camera: keeps the whole board in view on any screen.
class CameraSize : public Component, public ISetUpWhenPlay, public IWindowChangeAction {
public:
    Ref<Camera> cameraObj;
    Ref<SceneObject> backGround;
    float sizeCamera = 1;  // half the width that is seen

    float aspect = 1, sizeCameraInBoard10x12 = 0;
    Vector3 originPosition, originBGPosition;

    void Start() override;
    void SetUp() override;
    void Initialize();
    void WindowChangeStart() override { Initialize(); }
    void WindowChangeUpdate() override {}
};

// Keeps a rectangle of the screen clear of notches and of a banner.
class AdjustRectTransformForSafeArea : public Component {
public:
    bool adjustForBannerAd = false;
    float bannerHeightMobile = 0, bannerHeightTable = 0;
    float ratio = 1;        // pixels a unit of the canvas
    float ratioTablet = 0;  // screens no longer than this are tablets
    Vector2 originOffSetMax, originOffSetMin, addOffSetMaxTablet, addOffSetMinTablet;
    float addWidthScreenNormal = 0, addHeightScreenNormal = 0, addWidthScreenRatioLarge2 = 0, addHeightcreenRatioLarge2 = 0,
          addWidthScreenRatioTablet = 0, addHeightcreenRatioTablet = 0;
    List<Rect> cutouts;

    int widthScreenSafe = 0, heightScreenSafe = 0;
    float widthSafe = 0, heightSafe = 0, bannerHeight = 0;
    Vector2 offSetMax, offSetMin;

    void Start() override;
    void Update() override;

private:
    void FindInsets();
};

}
