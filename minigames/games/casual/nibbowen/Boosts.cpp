#include "minigames/games/casual/nibbowen/Boosts.h"
#include "engine/animation/tween.h"
#include "engine/core/begins-anew.h"
#include "engine/draw/camera.h"
#include "engine/math/random.h"
#include "minigames/games/casual/nibbowen/Ball.h"
#include "minigames/games/casual/nibbowen/GameEvent.h"
#include "minigames/games/casual/nibbowen/NibbowenEnter.h"
#include "minigames/games/casual/nibbowen/SoundBase.h"
#include "minigames/games/casual/nibbowen/creatorBall.h"
#include "minigames/games/casual/nibbowen/mainscript.h"

DESCRIBE(NibbowenEnter::BoostVariables) {
    STATICS(AimBoost, ExtraSwitchBallsBoost)
    METHODS(ResetBoosts)
}
DESCRIBE(NibbowenEnter::BoostType) { VALUES(ExtraSwitchBallsBoost, ColorBallBoost, AimBoost) }
DESCRIBE(NibbowenEnter::Boost, engine::Component) {
    FIELDS(boostType, check)
    METHODS(OnClickBoost, SetBoost, CheckBoost, DisableCheck)
}
DESCRIBE(NibbowenEnter::Lamp, engine::Component) {
    FIELDS(fillRect, colorLamp, powerup, light, lightningEffect, anim)
    METHODS(Fill, OnClick, ApplyPower)
}
DESCRIBE(NibbowenEnter::ProgressBarScript, engine::Component) {
    FIELDS(slider, maxWidth)
    STATICS(Instance)
}

namespace NibbowenEnter {

static const BeginsAnew boosts(BoostVariables::AimBoost, BoostVariables::ExtraSwitchBallsBoost);

static Ref<Ball> PlainShot() {  // the bubble in the catapult, if it has no gift yet
    auto ball = mainscript::Instance->lauchingBall;
    return ball && ball->powerUp == Powerups::NONE && !ball->colorBoost ? ball : nullptr;
}

// ---- boosts --------------------------------------------------------------------------------------------------------------------------

void Boost::SetBoost(BoostType type) {
    const auto status = GameEvent::GameStatus();
    auto main = mainscript::Instance;
    if ((status != GameState::Playing && status != GameState::PlayMenu) || check->activeSelf()) return;
    if (main->lauchingBall && main->lauchingBall->powerUp != Powerups::NONE) return;
    if (type == BoostType::ExtraSwitchBallsBoost) BoostVariables::ExtraSwitchBallsBoost = true;
    else if (type == BoostType::AimBoost) BoostVariables::AimBoost = true;
    else {
        auto ball = PlainShot();
        if (!ball) return;
        ball->TakeAnyColor();
        mainscript::OnThrew.Add({this, &Boost::DisableCheck});
    }
    Play(&SoundBase::click);
    check->SetActive(true);
}

void Boost::CheckBoost() {
    check->SetActive((boostType == BoostType::AimBoost && BoostVariables::AimBoost) ||
                     (boostType == BoostType::ExtraSwitchBallsBoost && BoostVariables::ExtraSwitchBallsBoost));
}
void Boost::DisableCheck() {
    mainscript::OnThrew.Remove({this, &Boost::DisableCheck});
    check->SetActive(false);
}
void Boost::OnDestroy() { mainscript::OnThrew.Remove({this, &Boost::DisableCheck}); }

// ---- lamps ---------------------------------------------------------------------------------------------------------------------------

void Lamp::Start() {
    if (colorLamp == ItemColor::random) LogError("lamp's color not defined");
    fillRect->fillAmount(0);
    object->SetActive(LevelData::powerups[int(powerup) - 1] != 0);
}
void Lamp::OnEnable() { Ball::OnDestroyAction.Add({this, &Lamp::Fill}); }
void Lamp::OnDisable() { Ball::OnDestroyAction.Remove({this, &Lamp::Fill}); }

void Lamp::Update() {
    if (Full() && Random::Range(0, 100) == 1) anim->SetTrigger("Play");
}

void Lamp::Fill(ItemColor color) {
    const auto status = GameEvent::GameStatus();
    if (color != colorLamp || Full() || (status != GameState::Playing && status != GameState::BlockedGame)) return;
    fillRect->fillAmount(float(++filled_) / BubblesToFill);
    if (!Full()) return;
    Play(&SoundBase::powerup_fill);
    anim->SetTrigger("Play");
    light->SetActive(true);
}

void Lamp::OnClick() {
    if (!Full() || GameEvent::GameStatus() != GameState::Playing || !PlainShot() || Tweens::IsTweening(fillRect->transform)) return;
    light->SetActive(false);
    SoundBase::Instance->PlaySoundsRandom(SoundBase::Instance->powerup_click);
    lightningEffect->SetActive(true);
    const Vector3 catapult = Camera::main()->WorldToScreenPoint(mainscript::Instance->boxCatapult->transform->position());
    Tweens::MoveTo(fillRect->transform, {catapult.x, catapult.y, 0}, 0.5f).OnComplete({this, &Lamp::ApplyPower});
}

// The shot may have gone meanwhile: then the next one gets it, or the lamp stays full.
void Lamp::ApplyPower() {
    fillRect->rectTransform()->anchoredPosition({0, 0});
    lightningEffect->SetActive(false);
    light->SetActive(!PlainShot());
    if (!PlainShot()) return;
    mainscript::Instance->SetPower(powerup);
    fillRect->fillAmount(0);
    filled_ = 0;
}

// ---- the score -----------------------------------------------------------------------------------------------------------------------

void ProgressBarScript::Start() {
    const float all = float(std::max(LevelData::star3, 1));
    for (auto [name, at] : {std::pair("Star1", LevelData::star1), std::pair("Star2", LevelData::star2)})
        As<RectTransform>(transform->Find(name))->anchoredPosition({maxWidth * (float(at) / all - 0.5f), 0});
}
void ProgressBarScript::Update() { slider->fillAmount(float(mainscript::Instance->getGameScore()) / 100); }

}
