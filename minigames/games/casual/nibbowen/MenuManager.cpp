/*
 * Opens and closes the windows over the game, handles their buttons and the back key, and fills in
 * hints and counters. Status changes reach MenuManager through GameEvent::OnStatus, and closing
 * some of the windows sends a new status back. A pause ends in two steps: BeforeClosing sets
 * WaitAfterClose, and GameEvent resumes play a second later. PreTutorial sets
 * mainscript::StopControl for as long as it is open. Counters read the shared game data anew in
 * each frame.
 */
#include "minigames/games/casual/nibbowen/MenuManager.h"
#include "engine/animation/tween.h"
#include "engine/data/preferences.h"
#include "engine/ui/input.h"
#include "minigames/games/casual/nibbowen/InitScript.h"
#include "minigames/games/casual/nibbowen/NibbowenEnter.h"
#include "minigames/games/casual/nibbowen/SoundBase.h"
#include "minigames/games/casual/nibbowen/mainscript.h"

DESCRIBE(NibbowenEnter::MenuManager, engine::Component) {
    FIELDS(MenuPause, PrePlayBanner)
    STATICS(Instance, OnMenuLeadboard)
    METHODS(OnStatusChanged, Reset)
}
DESCRIBE(NibbowenEnter::AnimationManager, engine::Component) {
    METHODS(CloseMenu, Pause, PlaySoundButton, SoundOff, MusicOff, LoseLifeAndGoMap, GoToMap, ShowSettings, Info, Quit, Share)
}
DESCRIBE(NibbowenEnter::BackButton, engine::Component) { METHODS(Leave, Again) }
DESCRIBE(NibbowenEnter::AudioSettingsUI, engine::Component) {
    FIELDS(SoundOn, MusicOn)
    METHODS(Show)
}
DESCRIBE(NibbowenEnter::Tutorial, engine::Component) { FIELDS(label, picture, labels, pictures) }
DESCRIBE(NibbowenEnter::PreTutorial, engine::Component) { METHODS(Close) }
DESCRIBE(NibbowenEnter::Counter, engine::Component) { STATE(label) }
DESCRIBE(NibbowenEnter::TargetIcon, engine::Component) {
    FIELDS(targets)
    METHODS(SetIcon)
}

namespace NibbowenEnter {

// ---- windows -------------------------------------------------------------------------------------------------------------------------

void MenuManager::Awake() {
    Instance = Ref(this);
    // GameEvent looks for its banners by name below this object, so this must have run before its
    // Reset or a banner is used.
    GameEvent::canvasRoot = transform;
    GameEvent::OnStatus.Add({this, &MenuManager::OnStatusChanged});
}
// OnStatus is static and outlives this component; a handler left in it would be called on a
// destroyed object.
void MenuManager::OnDestroy() { GameEvent::OnStatus.Remove({this, &MenuManager::OnStatusChanged}); }

void MenuManager::OnStatusChanged(GameState status) {
    if (status == GameState::PrePlayBanner) PrePlayBanner->SetActive(true);
    if (status == GameState::PlayMenu) OnMenuLeadboard();
    if (status == GameState::WaitAfterClose) return;  // the pause is closing by itself
    MenuPause->SetActive(false);                      // also then: else it would go on closing
    // Off and then on makes OnEnable run even for a window that was still closing.
    MenuPause->SetActive(status == GameState::Pause);
}
void MenuManager::Reset() {
    MenuPause->SetActive(false);
    PrePlayBanner->SetActive(false);
}

void AnimationManager::OnEnable() {
    auto panel = transform->child(0);
    // Also drops the shrinking that CloseMenu may have begun, whose OnComplete would hide the
    // window again.
    Tweens::KillTarget(panel);
    panel->localScale({0.6f, 0.6f, 1});
    Tweens::ScaleTo(panel, 1, 0.25f).SetEase(Ease::OutBack).SetUnscaled();
}

void AnimationManager::BeforeClosing() {
    Play(&SoundBase::click);
    if (name() == "PreFailedBanner") GameEvent::GameStatus(GameState::GameOver);
    if (GameEvent::GameStatus() == GameState::Pause) {
        // MenuManager leaves the window alone at this status, so that CloseMenu can let it shrink;
        // GameEvent starts its wait of one second here.
        GameEvent::GameStatus(GameState::WaitAfterClose);
        NibbowenEnter::Instance()->GameEntry::Resume();  // for the host: the next press of the back key pauses again
    }
    Play(&SoundBase::swish, 1);
}
void AnimationManager::CloseMenu() {
    BeforeClosing();
    Tweens::ScaleTo(transform->child(0), 0, 0.2f).SetEase(Ease::InBack).SetUnscaled().OnComplete([o = object] { o->SetActive(false); });
}

void AnimationManager::Pause() { NibbowenEnter::Instance()->Pause(); }
void AnimationManager::PlaySoundButton() { Play(&SoundBase::click); }

void AnimationManager::SoundOff(Ref<SceneObject> button) {
    // The comparison gives 1 for 0, and 0 for anything else. It is stored first because UseVolumes
    // and Show read the preferences.
    Preferences::SetInt("Sound", Preferences::GetInt("Sound") == 0);
    InitScript::UseVolumes();
    button->GetComponentInParent<AudioSettingsUI>()->Show();
}
void AnimationManager::MusicOff(Ref<SceneObject> button) {
    Preferences::SetFloat("Music", Preferences::GetFloat("Music") == 0 ? 1.f : 0.f);
    InitScript::UseVolumes();
    button->GetComponentInParent<AudioSettingsUI>()->Show();
}
void AudioSettingsUI::Show() {
    SoundOn->SetActive(Preferences::GetInt("Sound") != 0);
    MusicOn->SetActive(Preferences::GetFloat("Music") != 0);
}

void AnimationManager::LoseLifeAndGoMap() {
    if (InitScript::Instance->GetLife() > 0) InitScript::Instance->SpendLife(1);
}

Ref<AnimationManager> BackButton::OpenWindow() const {
    // From the last child back, as later children are drawn in front.
    for (int i = transform->childCount(); --i >= 0;)
        if (auto manager = transform->child(i)->GetComponent<AnimationManager>(); manager && manager->object->active()) return manager;
    return {};
}

void BackButton::Leave() { NibbowenEnter::Instance()->Back(); }
void BackButton::Again() { NibbowenEnter::Instance()->Again(); }

void BackButton::Update() {
    const auto window = OpenWindow();
    // Brought up to date before any return: a window that has appeared just now must count as not
    // open in the frame before.
    const bool wasOpen = std::exchange(isOpen_, bool(window));
    if (!Input::KeyDown(Key::Escape)) return;
    if (!window && (NibbowenEnter::Instance()->finished() || GameEvent::IsEnding())) return;  // the host shows its result first
    if (!window) return Leave();
    if (!wasOpen) return;  // the host has heard the key first, and has paused
    // Close also sends Tutorial, which starts play; hiding the window alone would leave the status
    // as it is.
    if (auto hint = window->GetComponent<PreTutorial>()) return hint->Close();
    window->BeforeClosing();
    window->object->SetActive(false);
}

// ---- hints ---------------------------------------------------------------------------------------------------------------------------

// Which hint a level begins with; −1: none.
static int HintOf(int level) {
    // These levels come before the ranges below: 26 gives 11, while 25 gives 12. Level 5 gives 4,
    // and 9 or 16 gives none.
    static const std::map<int, int> single = {{11, 8}, {15, 9}, {17, 10}, {26, 11}};
    if (auto hint = single.find(level); hint != single.end()) return hint->second;
    return level > 17 ? 12 : level >= 1 && level <= 8 ? level - 1 : -1;
}

void Tutorial::OnEnable() {
    const int hint = HintOf(NibbowenEnter::Instance()->levelId);
    // Without a hint play begins at once; otherwise the status waits for PreTutorial::Close.
    if (hint < 0) {
        GameEvent::GameStatus(GameState::Playing);
        return object->SetActive(false);
    }
    // HintOf goes up to 12, so labels and pictures need 13 entries each.
    label->text(labels[hint]);
    picture->sprite(pictures[hint]);
}

void PreTutorial::OnEnable() { mainscript::StopControl = true; }
void PreTutorial::OnDisable() { mainscript::StopControl = false; }
void PreTutorial::Close() {
    Play(&SoundBase::click);
    // Hidden first, so that OnDisable gives the controls back before Playing is announced.
    object->SetActive(false);
    GameEvent::GameStatus(GameState::Tutorial);
}

// ---- counters ------------------------------------------------------------------------------------------------------------------------

void TargetIcon::SetIcon() {
    // The index is the number of the TargetType: RescuePets is 2, so targets[2] shows and the
    // others hide.
    for (int i = 0; i < targets.count(); ++i)
        if (targets[i]) targets[i]->SetActive(i == int(LevelData::GetTarget()));
}

void Counter::Awake() {
    static const std::map<std::string_view, std::string (*)()> texts = {
        {"Moves", [] { return Format("{:.0f}", LevelData::LimitAmount()); }},
        {"Scores", [] { return std::to_string(mainscript::score); }},
        {"Score", [] { return std::to_string(mainscript::score); }},
        {"Level", [] { return std::to_string(Preferences::GetInt("OpenLevel")); }},
        {"Target", [] { return Format("{}/{}", LevelData::GetTargetCount(), LevelData::GetTotalTargetCount()); }},
        {"Lifes", [] { return std::to_string(InitScript::Instance->GetLife()); }},
        {"Gems", [] { return std::to_string(InitScript::Gems); }},
        {"PriceRefill", [] { return std::to_string(LevelEditorBase::THIS->CostIfRefill); }},
        {"FailedExtraMoves", [] { return Format("+{}", LevelEditorBase::THIS->ExtraFailedMoves); }},
    };
    label = GetComponent<Text>();
    if (auto own = texts.find(name()); own != texts.end()) text_ = own->second;
    countsMoves_ = name() == "Moves";
}

void Counter::Update() {
    if (text_) label->text(text_());
    // The warning is for 5 shots or fewer, and holds off during BlockedGame or a menu.
    if (!countsMoves_ || LevelData::LimitAmount() > 5 || GameEvent::GameStatus() != GameState::Playing) return;
    label->color({1, 0.3f, 0.37f});
    // A running tween also holds back the sound, which would otherwise start in each frame.
    if (Tweens::IsTweening(transform)) return;
    Tweens::PunchScale(transform, Vector3(0.3f, 0.3f, 0), 1.5f, 2);
    Play(&SoundBase::alert);
}

}
