/*
 * Runs the main menu: the home screen with its panels and coin texts, the level map, the scrolling
 * background and a gift button. The parts share the player's progress through GlobalValue. When a
 * Level button starts, it reads the passed levels and stars from there, and the button of the next
 * level to play turns the map to its world. Pressing a button only notes the level in
 * levelPlaying. The map keeps its target position apart from the block's real one, so that a turn
 * cut short can be completed later.
 */
#include "minigames/games/action/fanuw/screen/MainMenuHomeScene.h"
#include "engine/device/app.h"
#include "engine/draw/camera.h"
#include "minigames/games/action/fanuw/LevelEnemyManager.h"
#include "minigames/games/action/fanuw/screen/MenuManager.h"

using namespace engine;

DESCRIBE(tqFaNuwEnter::MainMenuHomeScene, tqFaNuwEnter::SoundSwitches) {
    STATICS(Instance)
    FIELDS(MapUI, ShopUI, Loading, Settings, facebookLink, twitterLink, coinTxt)
    METHODS(OpenMap, OpenShop, Setting, Facebook, Twitter, ExitGame, Tutorial, ResetData, LoadScene)
    METHOD(LoadScene, [](Ref<Self> self, const std::string&) { self->LoadScene(); })
}
DESCRIBE(tqFaNuwEnter::MapControllerUI, Component) {
    FIELDS(BlockLevel, howManyBlocks, step, worldTxt, music)
    STATE(newPosX, currentPos, allowPressButton)
    METHODS(SetCurrentWorld, Next, Pre, SetMapPosition, SetWorldNumber, UnlockAllLevels)
}
DESCRIBE(tqFaNuwEnter::Level, Component) {
    FIELDS(world, level, numberTxt, imgLock, imgOpen, imgPass, starGroup, star1, star2, star3)
    METHODS(Play)
    METHOD(Play, [](Ref<Self> self, const std::string&) { self->Play(); })
}
DESCRIBE(tqFaNuwEnter::ResetData, Component) {
    STATE(soundManager)
    METHODS(Reset, ResetGame)
}
DESCRIBE(tqFaNuwEnter::Follow) { VALUES(FixedUpdate, Update) }
DESCRIBE(tqFaNuwEnter::BackGroundControllerX, Component) {
    FIELDS(autoScrolling, autoScrollingSpeed, timeBase, Background, Midground, Forceground, speedBG, speedMG, speedFG)
    STATE(target, startPosX, x)
}
DESCRIBE(tqFaNuwEnter::GiftVideoAd, Component) {
    FIELDS(button)
    STATE(allowShow)
    METHODS(WatchVideoAd, AllowShow, AdsManager_AdResult)
}

namespace tqFaNuwEnter {

// ---- the home screen -------------------------------------------------------------------------------------------------------------

void MainMenuHomeScene::Awake() {
    // This override hides the base class's Awake, so it has to be called by hand.
    WithInstance::Awake();
    for (auto& panel : {Loading, MapUI, Settings, ShopUI})
        if (panel) panel->SetActive(false);
}
Routine MainMenuHomeScene::Begin() {
    RefreshSwitches();
    // Reads the flag and clears it in one step, so the opening sound plays only the first time the
    // menu starts.
    if (!std::exchange(GlobalValue::isFirstOpenMainMenu, false)) co_return;
    auto sounds = SoundManager::Instance;
    SoundManager::PauseMusic(true);
    SoundManager::PlaySfx(sounds->beginSoundInMainMenu);
    // Music returns after 80% of the clip: a clip of 5 seconds holds it back for 4. Without a clip
    // there is no wait.
    co_await Seconds(0.8 * (sounds->beginSoundInMainMenu ? sounds->beginSoundInMainMenu->length() : 0));
    SoundManager::PauseMusic(false);
    SoundManager::PlayMusic(sounds->musicsGame);
}
void MainMenuHomeScene::Update() {
    RefreshSwitches();
    for (auto& text : coinTxt) text->text(std::to_string(GlobalValue::SavedCoins()));
}

void MainMenuHomeScene::OpenMap(bool open) {
    SoundManager::Click();
    StartRoutine(SwitchMap(open));
}
Routine MainMenuHomeScene::SwitchMap(bool open) {
    co_await NextFrame();
    BlackScreenUI::instance->Show(0.2f);
    MapUI->SetActive(open);
    BlackScreenUI::instance->Hide(0.2f);
}
void MainMenuHomeScene::OpenShop(bool open) {
    SoundManager::Click();
    ShopUI->SetActive(open);
}
void MainMenuHomeScene::Setting(bool open) {
    SoundManager::Click();
    Settings->SetActive(open);
}
void MainMenuHomeScene::Visit(const std::string& address) {
    SoundManager::Click();
    if (!address.empty()) App::OpenAddress(address);
}
void MainMenuHomeScene::ExitGame() {
    SoundManager::Click();
    Quit();
}
void MainMenuHomeScene::ResetData() {
    if (auto mode = GameMode::Instance) mode->ResetDATA();
}
void MainMenuHomeScene::LoadScene() {
    if (Loading) Loading->SetActive(true);
}

// ---- the map ---------------------------------------------------------------------------------------------------------------------

void MapControllerUI::OnEnable() {
    SoundManager::PlayMusic(music);
    LogWarning("ON ENALBE");
    // TurnTo clears allowPressButton only while it waits, so false here means that the wait was
    // cut off. newPosX and currentPos already hold the new block by then, and applying them
    // completes the turn.
    if (!std::exchange(allowPressButton, true)) {
        SetMapPosition();
        SetWorldNumber();
    }  // it was closed while it turned
}
void MapControllerUI::OnDisable() {
    // The sound manager may be gone already when the scene is torn down.
    if (auto sounds = SoundManager::Instance) SoundManager::PlayMusic(sounds->musicsGame);
}

// Counts from the block now shown, so the world comes out right only while the map still stands at
// the first. With a step of 720, world 3 gives currentPos 2 and newPosX -1440.
void MapControllerUI::SetCurrentWorld(int world) {
    currentPos += world - 1;
    newPosX = Clamp(newPosX - step * float(world - 1), Last(), 0.f);
    SetMapPosition();
    SetWorldNumber();
}
void MapControllerUI::SetMapPosition() { BlockLevel->anchoredPosition({newPosX, BlockLevel->anchoredPosition().y}); }
void MapControllerUI::SetWorldNumber() { worldTxt->text(Format("{}/{}", currentPos + 1, howManyBlocks)); }

void MapControllerUI::Turn(int by) {
    if (allowPressButton) StartRoutine(TurnTo(by));
}
Routine MapControllerUI::TurnTo(int by) {
    SoundManager::Click();
    // At either end the button only clicks. The exact comparison works because Clamp returns the
    // bound itself. This comes before the lock, or the early return would leave the buttons dead.
    if (newPosX == (by > 0 ? Last() : 0)) co_return;
    allowPressButton = false;
    // Both values change before the wait, since OnEnable relies on them if the map is closed
    // during it.
    currentPos += by;
    newPosX = Clamp(newPosX - step * float(by), Last(), 0.f);
    BlackScreenUI::instance->Show(0.15f);
    // The block jumps only once the sheet covers the screen.
    co_await Seconds(0.15f);
    SetMapPosition();
    BlackScreenUI::instance->Hide(0.15f);
    SetWorldNumber();
    allowPressButton = true;
}

void MapControllerUI::UnlockAllLevels() {
    GlobalValue::LevelPass(GlobalValue::LevelPass() + 1000);
    SoundManager::Click();
}

void Level::Start() {
    // The map may hold more buttons than there are levels: with 30 levels, button 31 hides itself.
    // Without a GameLevelSetup they all stay.
    if (auto levels = GameLevelSetup::Instance; levels && level > levels->getTotalLevels()) return object->SetActive(false);
    numberTxt->text(std::to_string(level));
    const int stars = GlobalValue::LevelStar(level);
    star1->SetActive(stars >= 1);
    star2->SetActive(stars >= 2);
    star3->SetActive(stars >= 3);
    // With 4 levels passed, level 5 gets imgOpen and the others get imgPass with their stars. No
    // button is locked.
    const bool isNext = level == GlobalValue::LevelPass() + 1;
    imgLock->SetActive(false);
    imgOpen->SetActive(isNext);
    imgPass->SetActive(!isNext);
    starGroup->SetActive(!isNext);
    // Only the next level's button moves the map, because SetCurrentWorld adds to the position it
    // finds.
    if (auto map = FindComponent<MapControllerUI>(); map && isNext) map->SetCurrentWorld(world);
    if (auto button = GetComponent<Button>()) button->interactable(true);
}
void Level::Play() {
    GlobalValue::levelPlaying = level;
    SoundManager::Click();
}

// ---- the rest --------------------------------------------------------------------------------------------------------------------

void ResetData::Reset() {
    soundManager->ClickBut();
    GlobalValue::isNewGame(false);
    GlobalValue::LevelPass(0);
}

void BackGroundControllerX::Start() {
    target = Camera::main()->transform;
    startPosX = target->position().x;
}
void BackGroundControllerX::FixedUpdate() {
    // Both updates run, and timeBase lets just one of them scroll; otherwise x would advance
    // twice.
    if (timeBase == Follow::FixedUpdate) Scroll(Time::fixedStep());
}
void BackGroundControllerX::Update() {
    if (timeBase == Follow::Update) Scroll(Time::frameTime());
}
void BackGroundControllerX::Scroll(float seconds) {
    // Scrolling by itself, x adds up over time. Following the camera, it is the distance from the
    // start, and the seconds don't matter.
    x = autoScrolling ? x + seconds * autoScrollingSpeed : target->position().x - startPosX;
    auto move = [this](Ref<Renderer> layer, float speed) {
        if (!layer) return;
        auto material = layer->material();
        // Keeps the offset within one texture width: an x of 25 at speed 0.1 gives 2.5, which
        // becomes 0.5. Going left, -2.5 becomes -0.5.
        material->mainTextureOffset({std::fmod(x * speed, 1.f), material->mainTextureOffset().y});
    };
    move(Background, speedBG);
    move(Midground, speedMG);
    move(Forceground, speedFG);
}

void GiftVideoAd::WatchVideoAd() {
    SoundManager::Click();
    // Update hides the button while this is false, and the delayed AllowShow, called by its name,
    // brings it back.
    allowShow = false;
    CallLater("AllowShow", 2);
}
void GiftVideoAd::AdsManager_AdResult(bool isSuccess, int rewarded) {
    if (!isSuccess) return;
    GlobalValue::SavedCoins(GlobalValue::SavedCoins() + rewarded);
    SoundManager::PlaySfx(SoundManager::Instance->soundPurchased);
}

}
