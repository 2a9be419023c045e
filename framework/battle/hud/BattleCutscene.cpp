#include "framework/battle/hud/BattleCutscene.h"
#include "engine/animation/tween.h"
#include "engine/core/clock.h"
#include "framework/battle/player/BattlePlayer.h"
#include "framework/battle/stage/BattleComponentHub.h"
#include "framework/battle/stage/BattleInput.h"
#include "framework/core/GameSchemeProxy.h"
#include "framework/core/Routines.h"
#include "framework/ui/text/LocalizationText.h"
#include "framework/ui/text/SpritePools.h"

DESCRIBE(Dravo::Battle::BattleCutscene, engine::Component) {
    STATE(player, signaled, isPlaying)
    METHODS(Play, IsPlaying, Stop, CaptureInput, ReleaseInput, LocalizeText)
}
DESCRIBE(Dravo::Battle::BattleCutsceneDialog::Shot) { FIELDS(fadeIn, fadeOut, scripts, selection) }
DESCRIBE(Dravo::Battle::BattleCutsceneDialog, Dravo::Battle::BattleCutscene) {
    FIELDS(report, textSpeed, autoNext, nextButton, shotList)
    METHODS(CheckInput, Signal, OnClick, OnSelect)
    ROUTINES(PlayWork, PlayShot, PlayAnimation, ShowTextOneByOne, WaitForAutoNext, WaitForSelection)
}
DESCRIBE(Dravo::Battle::BattleCutsceneNarration::AnimationStyle) {
    VALUES(FadeIn, Flow, Type)
    OTHER_NUMBERS
}
DESCRIBE(Dravo::Battle::BattleCutsceneNarration::Script) { FIELDS(style, txt, needClick) }
DESCRIBE(Dravo::Battle::BattleCutsceneNarration::Shot) { FIELDS(scripts) }
DESCRIBE(Dravo::Battle::BattleCutsceneNarration, Dravo::Battle::BattleCutscene) {
    FIELDS(report, posy, alpha, textSpeed, autoNext, waitTime, shotList)
    STATE(timeElapsed)
    METHODS(Skip, CheckInput, Signal, OnClick)
    ROUTINES(PlayWork, PlayShot, PlayAnimation, ShowTextOneByOne)
}
DESCRIBE(Dravo::Battle::BattleCutsceneCartoon, Dravo::Battle::BattleCutscene) {
    FIELDS(waitTime, fadeInTime, fadeOutTime, startAlpha, endAlpha, image, nextImage, zh_texs, en_texs)
    STATE(curIndex, cg)
    METHODS(CheckInput, ShowNext)
    ROUTINES(PlayWork, ShowImage)
}

namespace Dravo::Battle {

// Where the letter that begins there ends.
static size_t AfterLetter(const std::string& text, size_t at) {
    do ++at;
    while (at < text.size() && (text[at] & 0xC0) == 0x80);
    return at;
}

static void ReportLine(const Ref<Text>& text) {
    if (auto key = text->GetComponent<UI::LocalizationText>()) BattleEvent::Raise(BattleEvent::OnBattleDialog, key->TextKey);
}

void BattleCutscene::Awake() {
    REPLACEABLE(Awake);
    LocalizeText();
}
void BattleCutscene::LocalizeText() {
    REPLACEABLE(LocalizeText);
    Common::GameSchemeProxy::LangUtil::TranslateGameObject(object);
    Common::GameSchemeProxy::LangUtil::SetFontSize(object);
}
void BattleCutscene::Play() { REPLACEABLE(Play); }
void BattleCutscene::Stop() { REPLACEABLE(Stop); }
bool BattleCutscene::IsPlaying() {
    REPLACEABLE(IsPlaying);
    return false;
}
void BattleCutscene::CaptureInput(Ref<BattleInput> input) {
    REPLACEABLE(CaptureInput, input);
    input->enabled(false);
}
void BattleCutscene::ReleaseInput(Ref<BattleInput> input) {
    REPLACEABLE(ReleaseInput, input);
    input->enabled(true);
}

bool BattleCutscene::TakeSignal(bool reset) { return reset ? std::exchange(signaled, false) : signaled; }

Routine BattleCutscene::Animate(Ref<AnimationClip> clip) {
    for (float t = 0; t < clip->length; t += Time::frameTime()) {
        clip->Sample(object, t);
        co_await NextFrame();
    }
}

// Until the time is up, or `over` says so.
template<class F> static Routine WaitAtMost(float seconds, F over) {
    for (float passed = 0; passed < seconds && !over(); passed += Time::frameTime()) co_await NextFrame();
}

// ---- dialog --------------------------------------------------------------------------------------------------------------------

void BattleCutsceneDialog::Play() {
    REPLACEABLE(Play);
    if (!isPlaying) StartRoutine(PlayWork());
}
bool BattleCutsceneDialog::IsPlaying() {
    REPLACEABLE(IsPlaying);
    return isPlaying;
}
void BattleCutsceneDialog::Stop() {
    REPLACEABLE(Stop);
    StopAllRoutines();
    StopListening();
    isPlaying = false;
}
void BattleCutsceneDialog::CaptureInput(Ref<BattleInput> input) {
    REPLACEABLE(CaptureInput, input);
    input->RegisterOnClickHandler({this, &BattleCutsceneDialog::OnClick});
}
void BattleCutsceneDialog::ReleaseInput(Ref<BattleInput> input) {
    REPLACEABLE(ReleaseInput, input);
    input->DeregisterOnClickHandler({this, &BattleCutsceneDialog::OnClick});
}
void BattleCutsceneDialog::StopListening() {
    if (const auto input = std::exchange(listeningTo, nullptr)) input->DeregisterOnClickHandler({this, &BattleCutsceneDialog::OnClick});
}
bool BattleCutsceneDialog::CheckInput(bool reset) {
    REPLACEABLE(CheckInput, reset);
    return TakeSignal(reset);
}
void BattleCutsceneDialog::Signal() {
    REPLACEABLE(Signal);
    signaled = true;
}
bool BattleCutsceneDialog::OnClick(Vector2 point) {
    REPLACEABLE(OnClick, point);
    Signal();
    return true;
}
void BattleCutsceneDialog::OnSelect() {
    REPLACEABLE(OnSelect);
    Signal();
}

Routine BattleCutsceneDialog::PlayWork() {
    REPLACEABLE_ROUTINE(PlayWork);
    isPlaying = true;
    listeningTo = player && player->hub ? player->hub->input : nullptr;
    if (listeningTo) listeningTo->RegisterOnClickHandler({this, &BattleCutsceneDialog::OnClick});
    for (int i = 0; i < shotList.count(); ++i) co_await PlayShot(shotList[i]);
    StopListening();
    isPlaying = false;
}

Routine BattleCutsceneDialog::PlayShot(Shot shot) {
    REPLACEABLE_ROUTINE(PlayShot, shot);
    if (shot.scripts.empty()) {
        if (const auto fade = shot.fadeIn ? shot.fadeIn : shot.fadeOut) co_await PlayAnimation(fade);
        co_return;
    }
    if (shot.fadeIn) StartRoutine(PlayAnimation(shot.fadeIn));
    for (int i = 0; i < shot.scripts.count(); ++i) {
        const auto line = shot.scripts[i];
        if (!line) continue;
        line->object->SetActive(true);
        co_await ShowTextOneByOne(line);
        if (i < shot.selection.count() && shot.selection[i]) co_await WaitForSelection(shot.selection[i]);
        else co_await WaitForAutoNext();
        if (nextButton) nextButton->object->SetActive(false);
        line->object->SetActive(false);
    }
    if (shot.fadeOut) StartRoutine(PlayAnimation(shot.fadeOut));
}

Routine BattleCutsceneDialog::PlayAnimation(Ref<AnimationClip> clip) {
    REPLACEABLE_ROUTINE(PlayAnimation, clip);
    co_await Animate(clip);
}

Routine BattleCutsceneDialog::ShowTextOneByOne(Ref<Text> text) {
    REPLACEABLE_ROUTINE(ShowTextOneByOne, text);
    if (report) ReportLine(text);
    const std::string whole = text->text();
    text->text("");
    for (size_t shown = 0; shown < whole.size() && !CheckInput(true);) {
        co_await WaitAtMost(textSpeed, [this] { return CheckInput(false); });
        text->text(whole.substr(0, shown = AfterLetter(whole, shown)));
    }
    text->text(whole);
    co_await WaitAtMost(textSpeed, [this] { return CheckInput(true); });
    if (nextButton) nextButton->object->SetActive(true);
}

Routine BattleCutsceneDialog::WaitForAutoNext() {
    REPLACEABLE_ROUTINE(WaitForAutoNext);
    co_await WaitAtMost(autoNext, [this] { return CheckInput(true); });
}

Routine BattleCutsceneDialog::WaitForSelection(Ref<SceneObject> selection) {
    REPLACEABLE_ROUTINE(WaitForSelection, selection);
    selection->SetActive(true);
    while (!CheckInput(true)) co_await NextFrame();
    selection->SetActive(false);
}

// ---- narration -----------------------------------------------------------------------------------------------------------------

void BattleCutsceneNarration::Play() {
    REPLACEABLE(Play);
    if (!isPlaying) StartRoutine(PlayWork());
}
bool BattleCutsceneNarration::IsPlaying() {
    REPLACEABLE(IsPlaying);
    return isPlaying;
}
void BattleCutsceneNarration::Skip() {
    REPLACEABLE(Skip);
    StopAllRoutines();
    isPlaying = false;
}
void BattleCutsceneNarration::CaptureInput(Ref<BattleInput> input) {
    REPLACEABLE(CaptureInput, input);
    input->RegisterOnClickHandler({this, &BattleCutsceneNarration::OnClick});
}
void BattleCutsceneNarration::ReleaseInput(Ref<BattleInput> input) {
    REPLACEABLE(ReleaseInput, input);
    input->DeregisterOnClickHandler({this, &BattleCutsceneNarration::OnClick});
}
bool BattleCutsceneNarration::CheckInput(bool reset) {
    REPLACEABLE(CheckInput, reset);
    return TakeSignal(reset);
}
void BattleCutsceneNarration::Signal() {
    REPLACEABLE(Signal);
    signaled = true;
}
bool BattleCutsceneNarration::OnClick(Vector2 point) {
    REPLACEABLE(OnClick, point);
    Signal();
    return true;
}

Routine BattleCutsceneNarration::PlayWork() {
    REPLACEABLE_ROUTINE(PlayWork);
    isPlaying = true;
    for (int i = 0; i < shotList.count(); ++i) co_await PlayShot(shotList[i]);
    for (timeElapsed = 0; timeElapsed < waitTime; timeElapsed += Time::frameTime()) co_await NextFrame();
    isPlaying = false;
}

Routine BattleCutsceneNarration::PlayShot(Shot shot) {
    REPLACEABLE_ROUTINE(PlayShot, shot);
    std::erase_if(shot.scripts, [](const Script& script) { return !script.txt; });
    for (auto& script : shot.scripts) script.txt->color({1, 1, 1, 0});
    for (auto& script : shot.scripts) co_await ShowTextOneByOne(script);
}

Routine BattleCutsceneNarration::PlayAnimation(Ref<AnimationClip> clip) {
    REPLACEABLE_ROUTINE(PlayAnimation, clip);
    co_await Animate(clip);
}

Routine BattleCutsceneNarration::ShowTextOneByOne(Script script) {
    REPLACEABLE_ROUTINE(ShowTextOneByOne, script);
    const auto text = script.txt;
    const auto style = AnimationStyle(int(script.style) & -int(script.style));
    CheckInput(true);
    if (report) ReportLine(text);
    text->color(Color::white);
    const bool flows = style == AnimationStyle::Flow;
    if (flows && (posy.keys.empty() || alpha.keys.empty())) co_return;

    if (flows || (style == AnimationStyle::FadeIn && !alpha.keys.empty())) {
        for (timeElapsed = 0; timeElapsed <= std::max(posy.length(), alpha.length()); timeElapsed += Time::frameTime()) {
            text->alpha(alpha.Evaluate(timeElapsed));
            if (flows) text->rectTransform()->anchoredPosition({text->rectTransform()->anchoredPosition().x, posy.Evaluate(timeElapsed)});
            co_await NextFrame();
        }
    } else if (style == AnimationStyle::Type) {
        const std::string whole = text->text();
        text->text("");
        for (size_t shown = 0; shown < whole.size();) {
            co_await WaitAtMost(textSpeed, [] { return false; });
            text->text(whole.substr(0, shown = AfterLetter(whole, shown)));
        }
    }
    if (!script.needClick) co_return;
    for (timeElapsed = 0; !CheckInput(true) && timeElapsed < autoNext; timeElapsed += Time::frameTime()) co_await NextFrame();
}

// ---- cartoon -------------------------------------------------------------------------------------------------------------------

static bool InChinese() { return Common::GameSchemeProxy::Lang::GetUseLang() == "zh"; }

void BattleCutsceneCartoon::Play() {
    REPLACEABLE(Play);
    if (!isPlaying) StartRoutine(PlayWork());
}
bool BattleCutsceneCartoon::IsPlaying() {
    REPLACEABLE(IsPlaying);
    return isPlaying;
}
void BattleCutsceneCartoon::Stop() {
    REPLACEABLE(Stop);
    StopAllRoutines();
    isPlaying = false;
}
bool BattleCutsceneCartoon::CheckInput(bool reset) {
    REPLACEABLE(CheckInput, reset);
    return TakeSignal(reset);
}

Routine BattleCutsceneCartoon::PlayWork() {
    REPLACEABLE_ROUTINE(PlayWork);
    isPlaying = true;
    cg = image ? image->GetComponent<CanvasGroup>() : nullptr;
    if (nextImage) nextImage->Switch(InChinese() ? 0 : 1);
    for (int i = 0; i < zh_texs.count(); ++i) {
        if (cg) {
            cg->alpha = startAlpha;
            Tweens::FadeTo(cg, 1, fadeInTime);
        }
        co_await ShowImage();
        if (!cg || curIndex < zh_texs.count()) continue;
        Tweens::FadeTo(cg, endAlpha, fadeOutTime);
        co_await Seconds(fadeOutTime);
    }
    isPlaying = false;
}

Routine BattleCutsceneCartoon::ShowImage() {
    REPLACEABLE_ROUTINE(ShowImage);
    if (image && curIndex >= 0 && curIndex < std::min(zh_texs.count(), en_texs.count())) {
        image->texture((InChinese() ? zh_texs : en_texs)[curIndex]);
        for (float passed = 0; passed < waitTime; passed += Time::frameTime()) {
            if (CheckInput(true)) co_return;  // whoever asked has moved on already
            co_await NextFrame();
        }
    }
    ++curIndex;
}

void BattleCutsceneCartoon::ShowNext() {
    REPLACEABLE(ShowNext);
    if (++curIndex < zh_texs.count()) {
        signaled = true;
        return;
    }
    if (cg) Tweens::FadeTo(cg, endAlpha, fadeOutTime);
    CallLater("Stop", fadeOutTime);
}

}
