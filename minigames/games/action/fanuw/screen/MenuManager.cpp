/*
 * Leads through a level's screens and holds the fades, bars, star count and lessons they use.
 * MenuManager shows the start screen, starts the game, and at the end hides the field's UI, waits,
 * and reports the result to FaNuwEnter. Health and wave figures pass through it to UI_UI, which
 * keeps them as targets and lets its sliders glide there. The pause and the aiming guide both
 * change the one global time scale, so each has to give it back.
 */
#include "minigames/games/action/fanuw/screen/MenuManager.h"
#include "engine/draw/camera.h"
#include "minigames/games/action/fanuw/CrossbowController.h"
#include "minigames/games/action/fanuw/Enemy.h"
#include "minigames/games/action/fanuw/FaNuwEnter.h"
#include "minigames/games/action/fanuw/LevelEnemyManager.h"
#include "minigames/games/action/fanuw/TheFortrest.h"

using namespace engine;

DESCRIBE(tqFaNuwEnter::MMFade) { METHODS(FadeCanvasGroup, FadeImage, FadeText, FadeSpriteRenderer, FadeSprite, FadeTexture) }
// Show is listed a second time with the timer alone, because a default argument isn't part of a
// method's type. The sheet is then black.
DESCRIBE(tqFaNuwEnter::BlackScreenUI, Component) {
    STATICS(instance)
    FIELDS(canvas, image)
    METHODS(Hide, Show)
    METHOD(Show, [](Ref<Self> self, float timer) { self->Show(timer); })
}
DESCRIBE(tqFaNuwEnter::UI_UI, Component) {
    FIELDS(lerpSpeed, healthSlider, health, enemyWavePercentSlider, coinTxt, levelName)
    STATE(healthValue, enemyWaveValue)
    METHODS(UpdateHealthbar, UpdateEnemyWavePercent)
}
DESCRIBE(tqFaNuwEnter::Menu_Victory, Component) { FIELDS(Menu, Restart, Next, Star1, Star2, Star3) }
DESCRIBE(tqFaNuwEnter::MenuManager, tqFaNuwEnter::SoundSwitches) {
    STATICS(Instance)
    FIELDS(StartUI, UI, VictotyUI, FailUI, PauseUI, LoadingUI, healthBarObj, hireMeTutorial, upgradeMeTutorial, monsterGuide, guildMask,
           guildHand, guildText, tapOnScreenTutorial, levelTxt)
    STATE(isGuideIng, guildPos, uiControl, currentTimeScale)
    METHODS(UpdateHealthbar, UpdateEnemyWavePercent, Pause, Resume, showPause, hidePause, ISuccess, IGameOver, setVictoryUIActive,
            setFailUIActive, LoadHomeMenuScene, RestarLevel, LoadNextLevel, SetAutoShooting, ShowHireMeTutorial, ShowUpgradeMeTutorial,
            ShowWeaponTargetingGuild)
}

namespace tqFaNuwEnter {

// ---- fades -----------------------------------------------------------------------------------------------------------------------

// Calls `show` with the eased share of the way, from 0 to 1.
template<class T> static Routine Fade(Ref<T> target, float duration, std::function<void(T&, float)> show) {
    // The target is tested again after each wait, as it may be destroyed in between. With a
    // duration of 0.2 and frames of 0.05 seconds, t takes the values 0, 0.25, 0.5 and 0.75.
    for (float t = 0; t < 1 && target; t += Time::frameTime() / duration) {
        show(*target, SmoothStep(0, 1, t));
        co_await NextFrame();
    }
    // The loop ends before it shows 1, so this step lands exactly on the final value, however long
    // the frames were.
    if (target) show(*target, 1);
}
// Here color.a is the alpha to reach: from 0 towards 0.8, half the way gives 0.4. Red, green and
// blue are the final ones from the first step.
static Color WithAlpha(Color color, float from, float share) {
    color.a = Lerp(from, color.a, share);
    return color;
}

Routine MMFade::FadeCanvasGroup(Ref<CanvasGroup> target, float duration, float targetAlpha) {
    // This is a plain function that returns a routine, so the starting alpha is read at the call,
    // not at the first step. A null target gives 0, and Fade then does nothing.
    const float from = target ? target->alpha : 0;
    // Captures by value, because the routine outlives this call and its locals.
    return Fade<CanvasGroup>(target, duration, [=](auto& group, float share) { group.alpha = Lerp(from, targetAlpha, share); });
}
Routine MMFade::FadeImage(Ref<Image> target, float duration, Color color) {
    const float from = target ? target->alpha() : 0;
    return Fade<Image>(target, duration, [=](auto& image, float share) { image.color(WithAlpha(color, from, share)); });
}
Routine MMFade::FadeText(Ref<Text> target, float duration, Color color) {
    const float from = target ? target->alpha() : 0;
    return Fade<Text>(target, duration, [=](auto& text, float share) { text.color(WithAlpha(color, from, share)); });
}
Routine MMFade::FadeSpriteRenderer(Ref<SpriteRenderer> target, float duration, Color color) {
    const float from = target ? target->color.a : 0;
    return Fade<SpriteRenderer>(target, duration, [=](auto& sprite, float share) { sprite.color = WithAlpha(color, from, share); });
}
Routine MMFade::FadeSprite(Ref<Renderer> target, float duration, Color color) {
    const float from = target ? target->material()->color().a : 0;
    return Fade<Renderer>(target, duration,
                          [=](auto& renderer, float share) { renderer.material()->color(WithAlpha(color, from, share)); });
}
Routine MMFade::FadeTexture(Ref<Material> target, float duration, Color color) {
    // Keeps the whole starting colour, since here all channels are blended and not just alpha.
    const Color from = target ? target->color() : color;
    return Fade<Material>(target, duration, [=](auto& material, float share) { material.color(Color::Lerp(from, color, share)); });
}

Ref<BlackScreenUI> BlackScreenUI::instance;
void BlackScreenUI::Awake() {
    instance = this;
    canvas = GetComponent<CanvasGroup>();
    image = GetComponent<Image>();
}
void BlackScreenUI::Show(float timer, Color _color) {
    image->color(_color);
    // Must come before FadeCanvasGroup, which reads the alpha at once as its starting point.
    canvas->alpha = 0;
    StartRoutine(MMFade::FadeCanvasGroup(canvas, timer, 1));
}
// Starts from a full sheet whatever its alpha was, and keeps the colour that it last had.
void BlackScreenUI::Hide(float timer) {
    canvas->alpha = 1;
    StartRoutine(MMFade::FadeCanvasGroup(canvas, timer, 0));
}

// ---- what the level shows --------------------------------------------------------------------------------------------------------

void UI_UI::Start() {
    // Matches the initial healthValue of 1, so the bar doesn't drift before the first report.
    healthSlider->value(1);
    enemyWavePercentSlider->value(0);
    if (levelName) levelName->text(Format("Level {}", GlobalValue::levelPlaying));
}
void UI_UI::Update() {
    // The share is of the distance left: at a lerpSpeed of 2 and a frame of 0.02 seconds, a bar
    // covers 4% of it. So it moves fast at first and slows down near its target.
    const float share = lerpSpeed * Time::frameTime();
    healthSlider->value(Lerp(healthSlider->value(), healthValue, share));
    enemyWavePercentSlider->value(Lerp(enemyWavePercentSlider->value(), enemyWaveValue, share));
    coinTxt->text(std::to_string(GlobalValue::SavedCoins()));
}
void UI_UI::UpdateHealthbar(float currentHealth, float maxHealth) {
    // The bar is held between 0 and 1, while the text shows the figures as given, cut to whole
    // numbers: 99.7 of 300 reads 99/300.
    healthValue = Clamp01(currentHealth / maxHealth);
    health->text(Format("{}/{}", int(currentHealth), int(maxHealth)));
}

void Menu_Victory::Awake() {
    for (auto& part : {Menu, Restart, Next, Star1, Star2, Star3}) part->SetActive(false);
}
Routine Menu_Victory::CountStars() {
    auto sounds = SoundManager::Instance;
    SoundManager::PlaySfx(sounds->soundVictoryPanel);
    const Ref<SceneObject> stars[] = {Star1, Star2, Star3};
    const Ref<AudioClip> clips[] = {sounds->soundStar1, sounds->soundStar2, sounds->soundStar3};
    // Shares of health that must be exceeded, not just reached. A wall with 200 of 300 has 0.67
    // and earns two stars; at exactly 240 it has 0.8 and still earns two. At 0 it earns none.
    constexpr float least[] = {0, 0.5f, 0.8f};
    // A reference, so each star counted below is written straight to the GameManager.
    int& got = GameManager::Instance->levelStarGot;
    const auto walls = FindAllComponents<TheFortrest>();
    for (auto& wall : walls)
        for (int i = 0; i < 3 && wall->currentHealth / wall->maxHealth > least[i]; ++i) {
            // The wait stands inside the loop, so the stars appear one after another, and the
            // wall's health is read anew for each.
            co_await Seconds(0.6f);
            stars[i]->SetActive(true);
            SoundManager::PlaySfx(clips[i]);
            got = i + 1;
        }
    // Stored only after the last star has appeared; the map's Level buttons read it from there.
    GlobalValue::LevelStar(GlobalValue::levelPlaying, got);
    co_await Seconds(0.5f);
    Menu->SetActive(true);
    Restart->SetActive(true);
    // There is no next level after the final one, nor without a GameLevelSetup to tell.
    Next->SetActive(GameLevelSetup::Instance && !GameLevelSetup::Instance->isFinalLevel());
}

// ---- from the start screen to the result -------------------------------------------------------------------------------------------

void MenuManager::Awake() {
    WithInstance::Awake();
    for (auto& screen : {StartUI, VictotyUI, FailUI, PauseUI, LoadingUI, hireMeTutorial, upgradeMeTutorial}) screen->SetActive(false);
    tapOnScreenTutorial->SetActive(true);
    levelTxt->text(Format("Level {}", GlobalValue::levelPlaying));
    uiControl = GetComponentInChildren<UI_UI>(true);
}
void MenuManager::Start() { StartRoutine(Begin()); }

Routine MenuManager::Begin() {
    RefreshSwitches();
    StartUI->SetActive(true);
    UI->SetActive(false);
    co_await Seconds(1);
    StartUI->SetActive(false);
    UI->SetActive(true);
    uiControl->Update();  // its first turn comes a frame later, and until then it would show no coins
    // Play begins only now, after the start screen has had its second and the bars are visible.
    GameManager::Instance->StartGame();
    co_await Seconds(5);
    // Does no harm if ShowHireMeTutorial has hidden the hint already.
    tapOnScreenTutorial->SetActive(false);
}

// A level that the host has failed hides this object, and ends without it.
void MenuManager::ISuccess() {
    if (object->active()) StartRoutine(Win());
}
void MenuManager::IGameOver() {
    if (object->active()) StartRoutine(Lose());
}
Routine MenuManager::Win() {
    UI->SetActive(false);
    // Leaves the field in view for a moment before the host is told. Lose does the same with its
    // two sounds.
    co_await Seconds(1.5f);
    FaNuwEnter::Instance()->Finish();
}
Routine MenuManager::Lose() {
    LogInfo("结束");
    UI->SetActive(false);
    SoundManager::PlaySfx(SoundManager::Instance->soundFail);
    co_await Seconds(2);
    SoundManager::PlaySfx(SoundManager::Instance->soundScreams);
    FaNuwEnter::Instance()->Fail();
}

// Only asks the host. Time and the pause screen change in showPause.
void MenuManager::Pause() {
    SoundManager::PlaySfx(SoundManager::Instance->soundPause);
    FaNuwEnter::Instance()->Pause();
}
void MenuManager::Resume() { FaNuwEnter::Instance()->Resume(); }

void MenuManager::showPause() {
    const bool pauses = !PauseUI->activeSelf();  // also once the level has failed, and all screens are hidden
    // Saved only on the way into the pause. If a lesson had already stopped time, 0 is saved and
    // put back, so closing the pause doesn't start the game behind the lesson.
    if (pauses) currentTimeScale = Time::timeScale();
    Time::timeScale(pauses ? 0 : currentTimeScale);
    UI->SetActive(!pauses && GameManager::Instance->State == GameState::Playing);  // not over the end
    PauseUI->SetActive(pauses);
    SoundManager::PauseMusic(pauses);
}

void MenuManager::LoadHomeMenuScene() {
    SoundManager::Click();
    VictotyUI->SetActive(false);
    FailUI->SetActive(false);
    FaNuwEnter::Instance()->Back();
}
void MenuManager::RestarLevel() {
    SoundManager::Click();
    FaNuwEnter::Instance()->Again();
}
void MenuManager::LoadNextLevel() {
    SoundManager::Click();
    ++GlobalValue::levelPlaying;
}
void MenuManager::SetAutoShooting() {
    SoundManager::Click();
    CrossbowShootPointBtn::Instance->StopWorking();
}

// ---- lessons ---------------------------------------------------------------------------------------------------------------------

void MenuManager::ShowHireMeTutorial(bool show) {
    hireMeTutorial->SetActive(show);
    tapOnScreenTutorial->SetActive(false);  // one hand at a time
}
void MenuManager::ShowUpgradeMeTutorial(bool show) {
    upgradeMeTutorial->SetActive(show);
    SoundManager::Click();
}

void MenuManager::UpdateEnemyWavePercent(int currentSpawn, int maxValue) {
    uiControl->UpdateEnemyWavePercent(float(currentSpawn), float(maxValue));
    // Fires when the count equals the half exactly, as 5 of 10, so the caller has to report each
    // count and not skip past it.
    if (GlobalValue::levelPlaying == 1 && currentSpawn == RoundToInt(float(maxValue) * 0.5f)) StartRoutine(GuideAiming());
}

// The wait ends when something else clears isGuideIng. If there is no target, the first call
// leaves it false, and time runs on at once. The loop waits by frames because game time stands
// still.
Routine MenuManager::GuideAiming() {
    ShowWeaponTargetingGuild(true);
    Time::timeScale(0);
    while (isGuideIng) co_await NextFrame();
    ShowWeaponTargetingGuild(false);
    Time::timeScale(1);
}

void MenuManager::ShowWeaponTargetingGuild(bool show) {
    auto crossbow = CrossbowController::Instance;
    // Showing needs a target, which getTarget below relies on. Hiding a guide that is already
    // hidden stops here, so it makes no second click.
    if (show ? !crossbow->CheckTarget() : !monsterGuide->active()) return;  // its last target may have fallen
    isGuideIng = show;
    monsterGuide->SetActive(show);
    SoundManager::Click();
    if (!show) return;
    const Vector3 there = crossbow->getTarget()->transform->position();
    // The target's depth is replaced by 0, so only its x and y decide the place on the screen.
    guildPos = Camera::main()->WorldToScreenPoint({there.x, there.y, 0});
    guildMask->transform->position(guildPos);
    guildHand->transform->position(guildPos);
    // Set off by 100 on the screen so that the hand doesn't cover the words.
    guildText->transform->position(guildPos - Vector2(0, 100));
}

}
