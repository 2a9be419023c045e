#include "minigames/games/board_and_chase/roquenlow/UIManager.h"
#include "engine/draw/screen.h"

DESCRIBE(RoQuenlow::UIManager, engine::Component) {
    FIELDS(canvas, flipBtn, UICamera, canvasScaler, tipButton, tip, timeText, sprites, lightSprite)
    STATE(OnFlipEvent, childImg, nowSprite, isend, levelEnter)
    VIEWS(Instance)
    METHODS(EndGame, OnTipClick, OnCloseClick, ChangeImg, StopCount)
}

namespace RoQuenlow {

constexpr float WideScreen = 0.5622189f;
constexpr int LastEarlyLevel = 16;
constexpr float EarlyHintSeconds = 15, LateHintSeconds = 30;

void UIManager::Start() {
    auto entry = RoQuenlowEnter::Instance();
    flipBtn->onClick.Add([self = Ref(this)] { self->OnFlipEvent(); });
    if (float(Screen::width) / float(Screen::height) > WideScreen) {
        canvasScaler->match(1);
        Canvas::UpdateNow();
    }
    levelEnter = entry->levelEnter;
    childImg = tip->transform->Find("TipImage")->GetComponent<Image>();
    tipButton->onClick.Add({this, &UIManager::OnTipClick});
    tipButton->interactable(false);
    tip->GetComponent<Button>()->onClick.Add({this, &UIManager::OnCloseClick});

    float seconds = entry->levelId <= LastEarlyLevel ? EarlyHintSeconds : LateHintSeconds;
    auto show = [this](float left) { timeText->text(Format("{}s", int(left + 1))); };
    tweener = Tweens::Value([=] { return seconds - 1; }, show, 0.f, seconds, Ref(this));
    tweener.SetEase(Ease::Linear).OnComplete({this, &UIManager::OfferHint});
    Tweens::ScaleTo(transform, Vector3::one, 0.1f).OnUpdate({this, &UIManager::PinCaption});  // until the layout has settled
}

void UIManager::OnDestroy() {
    GlommetMonoSingleton::OnDestroy();
    OnFlipEvent.Clear();
    StopCount();
}

void UIManager::PinCaption() {
    auto caption = As<RectTransform>(levelEnter->levelName->transform->parent());
    auto game = GameManager::Instance();
    caption->anchoredPosition(GlommetToolKit::WorldToGUIPosition(levelEnter->levelPosNode->position(), game->mainCamera, game->uiCamera,
                                                                 As<RectTransform>(caption->parent())));
}

void UIManager::OfferHint() {
    nowSprite = sprites[RoQuenlowEnter::Instance()->levelId - 1];
    tipButton->GetComponent<Image>()->sprite(lightSprite);
    tipButton->interactable(true);
    ChangeImg();
    timeText->text("");
    timeText->transform->parent()->object->SetActive(false);
}

void UIManager::EndGame() {
    StopCount();
    tip->object->SetActive(false);
    isend = true;
}

void UIManager::OnTipClick() {
    if (isend) return;
    tip->object->SetActive(true);
    AudioManager::Instance()->PlayFX("anniu");
    ChangeImg();
}

void UIManager::OnCloseClick() {
    tip->object->SetActive(false);
    AudioManager::Instance()->PlayFX("anniu");
}

}
