#include "minigames/games/casual/fatormelix/Dialogs.h"
#include "engine/animation/tween.h"
#include "engine/draw/camera.h"
#include "engine/ui/input.h"
#include "minigames/games/casual/fatormelix/FaTormelixEnter.h"

DESCRIBE(tqFaTormelixEnter::DialogType) {
    VALUES(Pause, Complete)
    OTHER_NUMBERS
}
DESCRIBE(tqFaTormelixEnter::DialogShow) {
    VALUES(DONT_SHOW_IF_OTHERS_SHOWING, REPLACE_ALL, REPLACE_CURRENT, INACTIVE_CURRENT, OVER_CURRENT, SHOW_INACTIVE)
}
DESCRIBE(tqFaTormelixEnter::Dialog, engine::Component) {
    FIELDS(anim, overlay, onDialogOpened, onDialogClosed, enableAd, enableEscape, dialogType)
    STATE(isShowing)
    METHODS(Show, Close, Hide, IsShowing, CloseDialog, OnShown, OnClosed)
}
DESCRIBE(tqFaTormelixEnter::PauseDialog, tqFaTormelixEnter::Dialog) {
    FIELDS(music, sound)
    METHODS(MenuClick, GotoMenu, ContinueClick, ReplayClick, OnToggleChanged)
}
DESCRIBE(tqFaTormelixEnter::CompleteDialog, tqFaTormelixEnter::Dialog) {
    FIELDS(starsAnim, scoreAnim, scoreText, complete, fail, numStars, score, isWin)
}
DESCRIBE(tqFaTormelixEnter::DialogController, engine::Component) {
    using namespace tqFaTormelixEnter;
    STATIC_ALIAS(instance, Instance)
    FIELDS(baseDialogs)
    STATE(current, dialogs)
    METHODS(GetDialog, CloseCurrentDialog, CloseDialog)
    OVERLOAD(ShowDialog, void(DialogType, DialogShow))
    OVERLOAD(ShowDialog, void(Ref<Dialog>, DialogShow))
    OVERLOAD(IsDialogShowing, bool() const)
    OVERLOAD(IsDialogShowing, bool(DialogType) const)
}
DESCRIBE(tqFaTormelixEnter::Reward) { FIELDS(type, number, received) }
DESCRIBE(tqFaTormelixEnter::Achievement) { FIELDS(id, description, icon, isUnlocked, type, totalStep, currentStep, reward) }

namespace tqFaTormelixEnter {

constexpr float FadeSeconds = 0.25f;
constexpr float StarsDelay = 0.7f, ScoreDelay = 0.4f, ScoreInterval = 0.03f;
constexpr int ScoreSteps = 52;

// ---- a dialog --------------------------------------------------------------------------------------------------------------------

void Dialog::Awake() {
    if (!anim) anim = GetComponent<Animator>();
}

void Dialog::Start() {
    if (auto canvas = GetComponent<Canvas>()) canvas->worldCamera(Camera::main());
}

void Dialog::Update() {
    if (isShowing && enableEscape && Input::KeyDown(Key::Escape)) CloseDialog();
}

void Dialog::Fade(float alpha) {
    if (overlay) Tweens::FadeTo(overlay, alpha, FadeSeconds).SetUnscaled();
}

void Dialog::Show() {
    object->SetActive(true);
    isShowing = true;
    if (anim) anim->SetTrigger("show");
    else OnShown();
    onDialogOpened(Ref(this));
    if (overlay) overlay->alpha(0);
    Fade(1);
}
void Dialog::OnShown() {
    if (enableAd) askForAdverts.Try();
}

void Dialog::Close() {
    if (!std::exchange(isShowing, false)) return;
    Fade(0);
    if (anim) anim->SetTrigger("close");
    else OnClosed();
}
void Dialog::OnClosed() {
    onDialogClosed(Ref(this));
    Destroy(object);
}

void Dialog::Hide() {
    isShowing = false;
    object->SetActive(false);
}

void Dialog::CloseDialog() {
    PlayButtonSound();
    Close();
}

void PauseDialog::Start() {
    Dialog::Start();
    if (Music::Instance) music->SetWithoutNotify(Music::Instance->IsEnabled());
    if (Sound::Instance) sound->SetWithoutNotify(Sound::Instance->IsEnabled());
    if (isShowing) FaTormelixEnter::Instance()->StopTime();  // not when it was closed at once
}

void PauseDialog::Leave() {
    FaTormelixEnter::Instance()->GoOn();
    if (Music::Instance) Music::Instance->SetEnabled(music->isOn(), true);
    if (Sound::Instance) Sound::Instance->SetEnabled(sound->isOn());
}

void PauseDialog::MenuClick() {
    Leave();
    Close();
    FaTormelixEnter::Instance()->GiveUp();
}
void PauseDialog::ContinueClick() {
    Leave();
    FaTormelixEnter::Instance()->Resume();
}
void PauseDialog::ReplayClick() {
    Leave();
    PlayButtonSound();
    FaTormelixEnter::Instance()->Again();
}

void CompleteDialog::Start() {
    Dialog::Start();
    complete->SetActive(isWin);
    fail->SetActive(!isWin);
    if (isWin) StartRoutine(ShowStars());
    StartRoutine(CountUp());
}

Routine CompleteDialog::ShowStars() {
    static constexpr const char* Triggers[] = {"one", "two", "three"};
    co_await Seconds(StarsDelay);
    if (numStars >= 1 && numStars <= 3) starsAnim->SetTrigger(Triggers[numStars - 1]);
}

Routine CompleteDialog::CountUp() {
    co_await Seconds(ScoreDelay);
    for (int shown = 0; shown < score; co_await Seconds(ScoreInterval)) {
        shown = std::min(score, shown + std::max(1, score / ScoreSteps));
        scoreText->text(std::to_string(shown));
    }
    scoreAnim->SetTrigger("animate");
}

// ---- the open ones ---------------------------------------------------------------------------------------------------------------

Ref<Dialog> DialogController::GetDialog(DialogType type) {
    auto dialog = Instantiate(baseDialogs[int(type)], transform)->GetComponent<Dialog>();
    dialog->dialogType = type;
    return dialog;
}

void DialogController::ShowDialog(Ref<Dialog> dialog, DialogShow option) {
    if (current) {
        if (option == DialogShow::DONT_SHOW_IF_OTHERS_SHOWING) return Destroy(dialog->object);
        if (option == DialogShow::REPLACE_ALL)
            for (auto& open : std::exchange(dialogs, {})) open->Close();
        if (option == DialogShow::REPLACE_CURRENT) current->Close();
        if (option == DialogShow::INACTIVE_CURRENT) current->Hide();
    }
    current = dialog;
    if (option != DialogShow::SHOW_INACTIVE) {
        dialogs.Add(dialog);
        dialog->onDialogOpened.Add({this, &DialogController::OnOpened});
        dialog->onDialogClosed.Add({this, &DialogController::OnClosed});
    }
    dialog->Show();
}

void DialogController::OnClosed(Ref<Dialog> dialog) {
    dialogs.Remove(dialog);
    current = dialogs.empty() ? nullptr : dialogs.Last();
    if (current && !current->object->activeSelf()) ShowDialog(current, DialogShow::SHOW_INACTIVE);
}

bool DialogController::IsDialogShowing(DialogType type) const {
    return std::ranges::any_of(dialogs, [=](auto& open) { return open->dialogType == type && open->object->active(); });
}

void DialogController::CloseCurrentDialog() {
    if (current) current->Close();
}
void DialogController::CloseDialog(DialogType type) {
    for (auto& open : List(dialogs))
        if (open->dialogType == type) open->Close();
}

}
