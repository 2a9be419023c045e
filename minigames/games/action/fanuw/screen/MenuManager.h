#pragma once
#include "engine/draw/sprite.h"
#include "engine/ui/controls/controls.h"
#include "minigames/games/action/fanuw/GameManager.h"
#include "minigames/games/action/fanuw/screen/SoundManager.h"

namespace tqFaNuwEnter {

class HealthBarEnemyNew;

// Fades for StartRoutine. All but FadeTexture take the colour at once and let its alpha follow.
class MMFade {
public:
    static Routine FadeCanvasGroup(Ref<CanvasGroup> target, float duration, float targetAlpha);
    static Routine FadeImage(Ref<Image> target, float duration, Color color);
    static Routine FadeText(Ref<Text> target, float duration, Color color);
    static Routine FadeSpriteRenderer(Ref<SpriteRenderer> target, float duration, Color color);
    static Routine FadeSprite(Ref<Renderer> target, float duration, Color color);
    static Routine FadeTexture(Ref<Material> target, float duration, Color color);
};

// A sheet over the whole screen that comes and goes.
class BlackScreenUI : public Component {
public:
    static Ref<BlackScreenUI> instance;
    Ref<CanvasGroup> canvas;
    Ref<Image> image;

    void Awake() override;
    void Show(float timer, Color _color = Color::black);
    void Hide(float timer);
};

// The bars and the coins at the top of the screen.
class UI_UI : public Component {
public:
    float lerpSpeed = 2;
    Ref<Slider> healthSlider;
    Ref<Text> health;
    float healthValue = 1;
    Ref<Slider> enemyWavePercentSlider;
    float enemyWaveValue = 0;
    Ref<Text> coinTxt, levelName;

    void Start() override;
    void Update() override;
    void UpdateHealthbar(float currentHealth, float maxHealth);
    void UpdateEnemyWavePercent(float currentSpawn, float maxValue) { enemyWaveValue = Clamp01(currentSpawn / maxValue); }
};

// Counts the stars of a won level by the health of its wall.
class Menu_Victory : public Component {
public:
    Ref<SceneObject> Menu, Restart, Next, Star1, Star2, Star3;

    void Awake() override;
    void Start() override { StartRoutine(CountStars()); }

private:
    Routine CountStars();
};

// Leads through the screens of a level, from the start screen to the result, and stops time for pause and guide.
class MenuManager : public kits::WithInstance<MenuManager, SoundSwitches>, public IListener {
public:
    Ref<SceneObject> StartUI, UI, VictotyUI, FailUI, PauseUI, LoadingUI;
    Ref<HealthBarEnemyNew> healthBarObj;  // what each enemy gets a copy of
    Ref<SceneObject> hireMeTutorial, upgradeMeTutorial;
    Ref<SceneObject> monsterGuide, guildMask, guildHand, guildText;  // shows the first level's player how to aim
    bool isGuideIng = false;                                         // waits for a tap at guildPos, a place on the screen
    Vector2 guildPos;
    Ref<SceneObject> tapOnScreenTutorial;
    Ref<Text> levelTxt;
    Ref<UI_UI> uiControl;
    float currentTimeScale = 0;  // before the pause; a lesson may have stopped time already

    void Awake() override;
    void Start() override;
    void OnDisable() override { Time::timeScale(1); }
    void ISuccess() override;
    void IGameOver() override;

    void UpdateHealthbar(float currentHealth, float maxHealth) { uiControl->UpdateHealthbar(currentHealth, maxHealth); }
    void UpdateEnemyWavePercent(int currentSpawn, int maxValue);
    void Pause();
    void Resume();
    void showPause();  // or hides it again
    void hidePause() {}
    void setVictoryUIActive(bool active) { VictotyUI->SetActive(active); }
    void setFailUIActive(bool active) { FailUI->SetActive(active); }
    void LoadHomeMenuScene();
    void RestarLevel();
    void LoadNextLevel();
    void SetAutoShooting();
    void ShowHireMeTutorial(bool show);
    void ShowUpgradeMeTutorial(bool show);
    void ShowWeaponTargetingGuild(bool show);

private:
    Routine Begin();
    Routine GuideAiming();
    Routine Win();
    Routine Lose();
};

}
