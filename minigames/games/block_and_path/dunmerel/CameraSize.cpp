#include "minigames/games/block_and_path/dunmerel/CameraSize.h"
#include "engine/draw/camera.h"
#include "engine/draw/screen.h"

using namespace engine;

DESCRIBE(Dunmerel::IWindowChangeAction) { METHODS(WindowChangeStart, WindowChangeUpdate) }
DESCRIBE(Dunmerel::MultipleWindow, Component) {
    FIELDS(durationUpdate)
    STATE(currentWidth, currentHeight, beginUpdate, windows)
    STATIC_ALIAS(instance, Instance)
    METHODS(AddWindowChange)
}
DESCRIBE(Dunmerel::CameraSize, Component, Dunmerel::ISetUpWhenPlay, Dunmerel::IWindowChangeAction) {
    FIELDS(cameraObj, backGround, sizeCamera)
    STATE(aspect, sizeCameraInBoard10x12, originPosition, originBGPosition)
    METHODS(SetUp, Initialize, WindowChangeStart, WindowChangeUpdate)
}
DESCRIBE(Dunmerel::AdjustRectTransformForSafeArea, Component) {
    FIELDS(adjustForBannerAd, bannerHeightMobile, bannerHeightTable, ratio, ratioTablet, originOffSetMax, originOffSetMin,
           addOffSetMaxTablet, addOffSetMinTablet, addWidthScreenNormal, addHeightScreenNormal, addWidthScreenRatioLarge2,
           addHeightcreenRatioLarge2, addWidthScreenRatioTablet, addHeightcreenRatioTablet, cutouts)
    STATE(widthScreenSafe, heightScreenSafe, widthSafe, heightSafe, bannerHeight, offSetMax, offSetMin)
}

namespace Dunmerel {

void MultipleWindow::Awake() {
    WithInstance::Awake();
    currentWidth = Screen::width;
    currentHeight = Screen::height;
}
void MultipleWindow::Update() {
    auto tell = [this](void (IWindowChangeAction::*what)()) {
        for (auto& window : List(windows))
            if (auto listener = As<IWindowChangeAction>(window)) (listener.get()->*what)();
    };
    if (currentWidth != Screen::width || currentHeight != Screen::height) {
        currentWidth = Screen::width;
        currentHeight = Screen::height;
        tell(&IWindowChangeAction::WindowChangeStart);
        beginUpdate = Time::gameTime() + durationUpdate;
    }
    if (Time::gameTime() <= beginUpdate) tell(&IWindowChangeAction::WindowChangeUpdate);
}

void CameraSize::Start() {
    originPosition = transform->position();
    originBGPosition = backGround->transform->position();
    GameController::Instance->AddSetUpWhenPlay(this);
    MultipleWindow::Instance->AddWindowChange(this);
    Initialize();
}

void CameraSize::SetUp() {
    const bool small = GameController::isBoard8x8;
    transform->position(originPosition + (small ? Vector3::zero : Vector3(1, 0.7f, 0)));
    backGround->transform->position(originBGPosition + (small ? Vector3::zero : Vector3(0.3f, 0, 0)));
    sizeCameraInBoard10x12 = small ? 0 : 2;
    Initialize();
}

void CameraSize::Initialize() {
    aspect = std::round(100 * float(Screen::height) / float(Screen::width)) / 100;
    const float size = sizeCamera + (aspect <= 1.1f ? aspect + 2.5f : aspect <= 1.5f ? aspect - 0.5f : 0);
    cameraObj->orthographicSize = size * aspect + sizeCameraInBoard10x12;
}

// ---- the safe area -------------------------------------------------------------------------------------------------------------

void AdjustRectTransformForSafeArea::Start() {
    const Rect safe = Screen::safeArea();
    widthScreenSafe = heightScreenSafe = std::max(Screen::width, Screen::height) - int(std::max(safe.width, safe.height));
    FindInsets();
    LogInfo(Format("screen {} x {}, safe area {} x {}, margins {} and {}", Screen::width, Screen::height, safe.width, safe.height,
                   widthScreenSafe, heightScreenSafe));
    if (!adjustForBannerAd) bannerHeight = 0;
}

void AdjustRectTransformForSafeArea::FindInsets() {
    const float shape = float(std::max(Screen::width, Screen::height)) / float(std::min(Screen::width, Screen::height));
    widthSafe = float(widthScreenSafe);
    heightSafe = float(heightScreenSafe);
    offSetMax = originOffSetMax;
    offSetMin = originOffSetMin;
    if (shape <= ratioTablet) {
        bannerHeight = bannerHeightTable;
        widthSafe += addWidthScreenRatioTablet;
        heightSafe += addHeightcreenRatioTablet;
        offSetMax += addOffSetMaxTablet;
        offSetMin += addOffSetMinTablet;
    } else {
        bannerHeight = bannerHeightMobile;
        widthSafe += shape < 2 ? shape * addWidthScreenNormal : addWidthScreenRatioLarge2;
        heightSafe += shape < 2 ? shape * addHeightScreenNormal : addHeightcreenRatioLarge2;
    }
    for (auto& cutout : cutouts) {
        widthSafe += cutout.height;
        heightSafe += cutout.height;
    }
}

void AdjustRectTransformForSafeArea::Update() {
    auto rect = As<RectTransform>(transform);
    const float upper = -widthSafe / ratio, lower = heightSafe / ratio;
    if (Screen::width <= Screen::height) {
        rect->offsetMax({offSetMax.x, upper});
        rect->offsetMin({offSetMin.x, lower + bannerHeight});
    } else {
        rect->offsetMax({upper, offSetMax.y});
        rect->offsetMin({lower, offSetMin.y + bannerHeight});
    }
}

}
