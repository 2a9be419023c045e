#pragma once
#include "engine/animation/tween.h"
#include "engine/ui/controls/controls.h"
#include "minigames/games/board_and_chase/roquenlow/RoQuenlowEnter.h"

namespace RoQuenlow {

// The panel: the flip button, and the hint that a countdown makes ready.
class UIManager : public kits::GlommetMonoSingleton<UIManager, Kit> {
public:
    Ref<Canvas> canvas;
    Ref<Camera> UICamera;
    Ref<CanvasScaler> canvasScaler;
    Ref<Button> flipBtn, tipButton;
    Event<> OnFlipEvent;
    Ref<Image> tip, childImg;  // the hint's window, and its picture
    Ref<Text> timeText;
    List<Ref<Sprite>> sprites;           // the solutions, one a level
    Ref<Sprite> lightSprite, nowSprite;  // of the hint button when it is ready; this level's solution
    Tween tweener;                       // the countdown
    bool isend = false;
    Ref<LevelEnter> levelEnter;

    void Start() override;
    void OnDestroy() override;
    void EndGame();
    void OnTipClick();
    void OnCloseClick();
    void ChangeImg() { childImg->sprite(nowSprite); }
    void StopCount() { tweener.Kill(); }

private:
    void OfferHint();
    void PinCaption();
};

}
