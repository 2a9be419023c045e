/*
 * Runs a level between the host's calls and the player's taps. CourseEntry loads the template,
 * keeps its instance in gameObj, and passes reset, pause, resume and close on to the CourseManager
 * found there. The manager holds the state of the run and, at its end, broadcasts an event for
 * which the GameEndView banners listen. CourseView goes the other way: its buttons ask the manager
 * for the state and then call the entry. Until a level has arrived, Manager gives null, so the
 * entry's methods check for it.
 */
#include "minigames/kits/small/Course.h"
#include "engine/physics/physics.h"
#include "engine/ui/tweenanimation.h"

DESCRIBE(kits::CourseEntry, tq::GameEntry) { STATE(OldValue_ContactOffset, Level) }
DESCRIBE(kits::GameState) { VALUES(Idle, Playing, End) }
DESCRIBE(kits::CourseEvents) { CONSTANTS(Defeat, Win, Start, Reset) }
DESCRIBE(kits::CourseLayers) { CONSTANTS(LAYER_TERRAIN, LAYER_OBSTACLE, LAYERMASK_TERRAIN, LAYERMASK_OBSTACLE, LAYERMASK_GROUND) }
DESCRIBE(kits::CourseManager, starter::BaseEntity) {
    STATE(gameCamera, levelGo, uiGo, _state, timeScale)
    VIEWS(GameCamera, State)
    METHODS(OnReset, OnPause, OnResume, Success, Fail, Close, ShowGuide, DestroyGuide)
}
DESCRIBE(kits::CourseView, engine::Component) { METHODS(OnClickReset, OnClickGoBack) }
DESCRIBE(kits::GameEndView, engine::Component) {
    FIELDS(EndType)
    STATE(audioSource)
    METHODS(OnDefeat, OnWin, OnAnimationComplete)
}

namespace kits {

using tq::GAME_STATE;

// Constants of one file are initialised from top to bottom, so the layers must stay above the
// masks made from them. A layer with index 3 would give the mask 8.
const int CourseLayers::LAYER_TERRAIN = LayerByName("L12");
const int CourseLayers::LAYER_OBSTACLE = LayerByName("L14");
const int CourseLayers::LAYERMASK_TERRAIN = 1 << LAYER_TERRAIN;
const int CourseLayers::LAYERMASK_OBSTACLE = 1 << LAYER_OBSTACLE;
const int CourseLayers::LAYERMASK_GROUND = LAYERMASK_TERRAIN | LAYERMASK_OBSTACLE;

// ---- what the host asks --------------------------------------------------------------------------------------------------------

CourseEntry::CollisionItem::CollisionItem(int a, int b, bool ignore) : a(a), b(b), oldVal(Physics::GetIgnoreLayerCollision(a, b)) {
    Physics::IgnoreLayerCollision(a, b, ignore);
}
// Items have to be undone from the last to the first. If two of them set the same pair, the first
// remembers false and the second true, and only that order ends with false.
void CourseEntry::CollisionItem::Reset() const { Physics::IgnoreLayerCollision(a, b, oldVal); }

CourseEntry::CourseEntry() {
    tellsEach = true;
    lostLine = "Fail";
}

Ref<CourseManager> CourseEntry::Manager() const { return gameObj ? gameObj->GetComponent<CourseManager>() : nullptr; }

void CourseEntry::Open(int level, tq::Loader load, tq::Messager report) {
    GameEntry::Open(level, std::move(load), std::move(report));
    // Tells a Close that is still inside its message to the host that a new level has taken over.
    closing_ = false;
    try {
        NetGetter.Try(gameType, [](std::string) {});  // nothing is stored yet that these games would use
    } catch (const std::exception& e) {
        LogError(Format("获取失败，msg={}", e.what()));
    }
    OldValue_ContactOffset = Physics::defaultContactOffset();
    Physics::defaultContactOffset(0.001f);
    Level = level;
}

void CourseEntry::LoadGame(const std::string& path, std::function<void()> then) {
    LoadTemplate(path, [this, then = std::move(then)](auto game) {
        // Set before then runs, so that it can already reach the level through Manager.
        gameObj = Instantiate(game);
        then();
    });
}

void CourseEntry::Reset() {
    LogInfo("Reset");
    auto game = Manager();
    if (!game) return GameEntry::Reset();  // nothing stands yet
    BeginRun();
    for (auto& banner : game->GetComponentsInChildren<GameEndView>()) banner->OnAnimationComplete();  // of the run before
    game->OnReset();
}
void CourseEntry::Pause() {
    LogInfo("Pause");
    GameEntry::Pause();
    if (auto game = Manager()) game->OnPause();  // else the level that arrives would play in frozen time
}
void CourseEntry::Resume() {
    LogInfo("Resume");
    GameEntry::Resume();
    if (auto game = Manager()) game->OnResume();
}

void CourseEntry::EndPlay() {
    if (auto game = Manager()) game->Fail();
}

void CourseEntry::Close() {
    // The host may call Close again while it handles the message below; that call ends here.
    if (!open() || std::exchange(closing_, true)) return;
    LogInfo("Close");
    ShowState(GAME_STATE::NONE);
    messager.Try("Close", {});
    // The flag was set to true above, so false means that Open ran during the message. Going on
    // would clear gameObj and mIgnoreList under the new level.
    if (!std::exchange(closing_, false)) return;  // the host has opened the next level, which takes this one's place
    if (auto game = Manager()) game->Close();
    gameObj = nullptr;
    while (!mIgnoreList.empty()) mIgnoreList.Take(mIgnoreList.count() - 1).Reset();
    EndSession();
}

// ---- the run -------------------------------------------------------------------------------------------------------------------

void CourseManager::Awake() {
    // The level outlives a change of scene, so Close has to destroy it.
    KeepAcrossScenes(object);
    gameCamera = GetComponentInChildren<Camera>(true);
    uiGo = transform->Find("UI")->object;
}
void CourseManager::OnPause() {
    // A second pause finds the time at 0 and must not store that: a scale of 1.5 saved by the
    // first is still there for OnResume.
    if (Time::timeScale() <= 0) return;
    timeScale = Time::timeScale();
    Time::timeScale(0);
}
void CourseManager::OnResume() {
    // If the time is running again already, its scale is left as it is.
    if (timeScale > 0 && Time::timeScale() == 0) Time::timeScale(timeScale);
}
void CourseManager::End(int event) {
    // Set before the broadcast, so that listeners, and the buttons of CourseView, already find the
    // run ended.
    _state = GameState::End;
    Events().Broadcast(event);
}
void CourseManager::Close() {
    if (!_destroyed) DestroyNow(object);
}
void CourseManager::Guide(bool shown) {
    if (uiGo) uiGo->transform->Find("guide")->object->SetActive(shown);
}

// ---- screens -------------------------------------------------------------------------------------------------------------------

void CourseView::OnClickReset() {
    auto game = GetComponentInParent<CourseManager>();
    if (game->State() != GameState::End) game->Entry()->Again();
}
void CourseView::OnClickGoBack() {
    auto game = GetComponentInParent<CourseManager>();
    if (game->State() == GameState::End) return;
    // From here on a second tap on either button does nothing.
    game->State(GameState::End);
    game->Entry()->GiveUp();
}

void GameEndView::Awake() {
    events_ = &GetComponentInParent<CourseManager>()->Events();
    events_->AddListener(CourseEvents::Defeat, Callback<void()>(this, &GameEndView::OnDefeat));
    events_->AddListener(CourseEvents::Win, Callback<void()>(this, &GameEndView::OnWin));
    audioSource = GetComponent<AudioSource>();
    GetComponentInChildren<TweenAnimation>(true)->onComplete.Add(Callback<void()>(this, &GameEndView::OnAnimationComplete));
    // Hidden only once the listeners are in place; the broadcast then reaches the banner, and Show
    // brings it up.
    object->SetActive(false);
}
void GameEndView::OnDestroy() {
    if (!events_) return;
    if (auto animation = GetComponentInChildren<TweenAnimation>(true)) animation->Kill();
    events_->RemoveListener(CourseEvents::Defeat, Callback<void()>(this, &GameEndView::OnDefeat));
    events_->RemoveListener(CourseEvents::Win, Callback<void()>(this, &GameEndView::OnWin));
}
void GameEndView::OnDefeat() {
    // An EndType of 1 marks the banner of a defeat and 2 that of a win; with another value it
    // answers neither event.
    if (EndType == 1) Show(true);
}
void GameEndView::OnWin() {
    if (EndType == 2) Show(false);
}
void GameEndView::Show(bool restart) {
    object->SetActive(true);
    auto animation = GetComponentInChildren<TweenAnimation>(true);
    if (restart) animation->Restart();
    else animation->Play();
    audioSource->Play();
}
void GameEndView::OnAnimationComplete() {
    object->SetActive(false);
    GetComponentInChildren<TweenAnimation>(true)->Rewind();  // else the banner of a second win would never end
}

}
