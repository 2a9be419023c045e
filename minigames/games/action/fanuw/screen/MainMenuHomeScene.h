#pragma once
#include "engine/ui/controls/controls.h"
#include "minigames/games/action/fanuw/GameManager.h"
#include "minigames/games/action/fanuw/screen/SoundManager.h"

// The game's main menu. The host opens levels without it.
namespace tqFaNuwEnter {

class MainMenuHomeScene : public kits::WithInstance<MainMenuHomeScene, SoundSwitches> {
public:
    Ref<SceneObject> MapUI, ShopUI, Loading, Settings;
    std::string facebookLink, twitterLink;  // an empty one opens nothing
    List<Ref<Text>> coinTxt;

    void Awake() override;
    void Start() override { StartRoutine(Begin()); }
    void Update() override;
    void OpenMap(bool open);
    void OpenShop(bool open);
    void Setting(bool open);
    void Facebook() { Visit(facebookLink); }
    void Twitter() { Visit(twitterLink); }
    void ExitGame();
    void Tutorial() { SoundManager::Click(); }
    void ResetData();
    void LoadScene();

private:
    void Visit(const std::string& address);
    Routine Begin();
    Routine SwitchMap(bool open);
};

// The map: a block of level buttons for each world, side by side. It shows one of them.
class MapControllerUI : public Component {
public:
    Ref<RectTransform> BlockLevel;
    int howManyBlocks = 3;
    float step = 720, newPosX = 0;  // a block's width; where BlockLevel stands
    Ref<Text> worldTxt;
    int currentPos = 0;
    Ref<AudioClip> music;
    bool allowPressButton = true;

    void OnEnable() override;
    void OnDisable() override;
    void SetCurrentWorld(int world);
    void Next() { Turn(1); }
    void Pre() { Turn(-1); }
    void SetMapPosition();
    void SetWorldNumber();
    void UnlockAllLevels();

private:
    float Last() const { return -step * float(howManyBlocks - 1); }
    void Turn(int by);
    Routine TurnTo(int by);
};

// A level's button on the map.
class Level : public Component {
public:
    int world = 1, level = 1;
    Ref<Text> numberTxt;
    Ref<SceneObject> imgLock, imgOpen, imgPass, starGroup, star1, star2, star3;

    void Start() override;
    void Play();
};

// Starts the player's progress anew.
class ResetData : public Component {
public:
    Ref<SoundManager> soundManager;

    void Start() override { soundManager = FindComponent<SoundManager>(); }
    void Reset();
    void ResetGame() { soundManager->ClickBut(); }
};

enum class Follow { FixedUpdate, Update };

// Three layers that scroll at different speeds.
class BackGroundControllerX : public Component {
public:
    bool autoScrolling = true;
    float autoScrollingSpeed = 1;
    Follow timeBase = Follow::FixedUpdate;
    Ref<Renderer> Background, Midground, Forceground;
    float speedBG = 0.1f, speedMG = 0.2f, speedFG = 0.3f;
    Ref<Transform> target;  // the camera, which moves them unless they scroll by themselves
    float startPosX = 0, x = 0;

    void Start() override;
    void FixedUpdate() override;
    void Update() override;

private:
    void Scroll(float seconds);
};

// A gift for watching an advert. No service stands behind it.
class GiftVideoAd : public Component {
public:
    Ref<SceneObject> button;
    bool allowShow = true;

    void Update() override { button->SetActive(allowShow); }
    void WatchVideoAd();
    void AllowShow() { allowShow = true; }
    void AdsManager_AdResult(bool isSuccess, int rewarded);
};

}
