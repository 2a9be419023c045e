/*
 * Opens the game, loads its level and carries the run's state through failure, restart and win.
 * The entry instantiates the root and hands itself over as gameEnter, through which the root loads
 * assets and reports results. The root reads the level list, picks the rows for its id and builds
 * the level from the path found there. Loads finish later, so each callback first checks that its
 * attempt is still the current one. Other parts talk to the root by events, which it starts
 * hearing in its Start.
 */
#include "minigames/games/grow_fight_demolish/ulvatra/UlvatraEnter.h"
#include "framework/core/GameSchemeProxy.h"
#include "minigames/games/grow_fight_demolish/ulvatra/CSVReader.h"
#include "minigames/games/grow_fight_demolish/ulvatra/LevelController.h"

using namespace engine;

DESCRIBE(Ulvatra::EventName) {
    VALUES(MainMenu, LevelLoaded, Restart, Replay, WaitForInput, ShowUIInput, HideUIInput, HitCharacter, SpawnParticle, Failed, Completed,
           ShowTutorial, HideTutorial, SpawnHitSound, SpawnDeathSound)
}
DESCRIBE(Ulvatra::UlvatraEnter, kits::LoggingEntry) {
    STATE(root, lang_3087)
    STATICS(lang_tut)
    VIEWS(Instance)
    METHODS(OnFailed, OnCompleted, BackToMainMenu)
}
DESCRIBE(Ulvatra::UlvatraRoot, Component) {
    FIELDS(sceneCamera, uiCamera, uiCanvas, hitSound, deathSound)
    STATE(waitForInput, failed, completed, levelId, levelNode)
    VIEWS(instance)
    METHODS(LoadLevel, Reset, Pause)
}
DESCRIBE(Ulvatra::PersistAcrossScenes, Component) {}

namespace Ulvatra {

constexpr const char* LevelList = "dezororevo/ulvatra/data/levels.txt";
// Columns count from zero, so a usable row has at least three cells.
constexpr int IdColumn = 0, PathColumn = 2, LevelWord = 7706;

// On a missing part this logs, disables the owner and returns false, so that the caller can leave
// at once.
bool Require(Component& owner, bool present, const char* what) {
    if (present) return true;
    LogError(Format("There is no {} on {}.", what, owner.name()));
    owner.enabled(false);
    return false;
}

// ---- the entry -----------------------------------------------------------------------------------------------------------------

void UlvatraEnter::Open(int level, tq::Loader load, tq::Messager report) {
    LoggingEntry::Open(level, std::move(load), std::move(report));
    // Set before the template loads, because the HUD copies it in its own Start.
    lang_tut = lang_3087;
    LoadTemplate(rootPath, [this](auto loaded) {
        gameObj = Instantiate(loaded);
        root = gameObj->GetComponent<UlvatraRoot>();
        if (!root) return Fail();
        // Must come before LoadLevel, which only logs and returns without a gameEnter.
        root->gameEnter = As<IGameEnter>(Ref(this));
        root->LoadLevel(levelId, [this] { Plays(); });
    });
}

void UlvatraEnter::Reset() {
    if (Renew()) root->Reset();
}

void UlvatraEnter::EndPlay() {
    // The root is still missing if play ends before its template has arrived.
    if (root) root->Pause();
}

void UlvatraEnter::Suspend() {
    LoggingEntry::Suspend();
    if (root) root->object->SetActive(false);
}

void UlvatraEnter::Load(const std::string& path, Callback<void(Ref<Object>)> callback) {
    if (!loader) LogError("loader is null.");
    else if (!callback) LogError("callback is null.");
    else GameEntry::Load<Object>(path, callback);
}

// ---- the root ------------------------------------------------------------------------------------------------------------------

void UlvatraRoot::Start() {
    if (!Require(*this, bool(sceneCamera), "SceneCamera") || !Require(*this, bool(uiCamera), "UICamera") ||
        !Require(*this, bool(uiCanvas), "[UICanvas"))
        return;
    using enum EventName;
    mEventManager->AddEventListener(Restart, this, &UlvatraRoot::OnRestart);
    // The unused parameter of OnWaitForInput is needed: the event carries a fighter, and a
    // listener of another form would not be called.
    mEventManager->AddEventListener(WaitForInput, this, &UlvatraRoot::OnWaitForInput);
    mEventManager->AddEventListener(HideUIInput, this, &UlvatraRoot::OnHideUIInput);
    mEventManager->AddEventListener(Failed, this, &UlvatraRoot::OnFailed);
    mEventManager->AddEventListener(Completed, this, &UlvatraRoot::OnCompleted);
    mEventManager->AddEventListener(MainMenu, this, &UlvatraRoot::BackToMainMenu);
    mEventManager->AddEventListener(SpawnHitSound, this, &UlvatraRoot::OnSpawnHitSound);
    mEventManager->AddEventListener(SpawnDeathSound, this, &UlvatraRoot::OnSpawnDeathSound);
}

void UlvatraRoot::LoadLevel(int id, Callback<void()> onCompleted) {
    levelId = id;
    if (!gameEnter) return LogError("Thie GameEnter is null.");
    // Suppose attempt 1 is still loading when a restart begins attempt 2: the first callback
    // compares 1 with 2 and stops, so the stale level is not built. The held reference covers a
    // root destroyed in the meantime.
    auto wanted = [self = Ref(this), attempt = ++attempt_] { return self && self->attempt_ == attempt; };
    gameEnter->Load(LevelList, [=, this](Ref<Object> asset) {
        if (!wanted()) return;
        auto list = As<TextAsset>(asset);
        if (!list) {
            LogError("Could not load the levels.csv");
            return gameEnter->OnFailed();
        }
        auto rows = CSVReader::ParseCSV(list->text);
        // Ids are compared as text, so for level 3 a cell "3" matches but "03" does not. Testing
        // the length first keeps short rows from being indexed past their end, and a header row
        // drops out unless its first cell is the id.
        std::erase_if(rows, [&](auto& row) { return row.count() <= PathColumn || row[IdColumn] != std::to_string(id); });
        if (rows.empty()) UlvatraEnter::Instance()->NoSuchLevel();
        for (auto& row : rows)
            gameEnter->Load(row[PathColumn], [=, this](Ref<Object> level) {
                // Asked again because the level's own load also takes time, during which a restart
                // may have come.
                if (!wanted() || !As<Template>(level)) return;
                BuildLevel(As<Template>(level));
                // A restart passes no callback; the first load passes the one that calls Plays.
                onCompleted.Try();
            });
    });
}

void UlvatraRoot::BuildLevel(Ref<Template> level) {
    levelNode = Instantiate(level, transform, true);
    const std::string word = Dravo::Common::GameSchemeProxy::Lang::Get(LevelWord).value_or("");
    // Sent once the level is instantiated. The text must be a std::string to match the HUD's
    // listener; the word "Level" with id 3 would give "Level 3".
    mEventManager->DispatchEvent(EventName::LevelLoaded, Format("{} {}", word, levelId));
}

void UlvatraRoot::Reset() {
    if (!completed) failed = false;  // also before Start, when nobody listens yet
    mEventManager->DispatchEvent(EventName::Restart);
}

void UlvatraRoot::Pause() {
    if (auto level = levelNode ? levelNode->GetComponent<LevelController>() : nullptr) level->Pause();
    Global::Dispatch(EventName::HideUIInput);
    // The timeline's clips check this flag before they act, so none can start a wait or win the
    // level until it is cleared.
    failed = true;
}

void UlvatraRoot::OnRestart() {
    if (completed) return;
    UlvatraEnter::Instance()->BeginRun();  // the HUD's button comes straight here
    waitForInput = failed = false;
    if (levelNode) levelNode->SetActive(false);  // or its timeline would play on until the frame's end
    Destroy(levelNode);
    // Loading raises the attempt count, which also drops any load left from the earlier run.
    if (levelId > 0) LoadLevel(levelId, {});
}

void UlvatraRoot::OnWaitForInput(Ref<Character>) { waitForInput = true; }

void UlvatraRoot::OnFailed() {
    failed = true;
    if (gameEnter) gameEnter->OnFailed();
}
void UlvatraRoot::OnCompleted() {
    // No method here clears this flag again, so a later Restart leaves the finished level
    // standing.
    completed = true;
    if (gameEnter) gameEnter->OnCompleted();
}
void UlvatraRoot::BackToMainMenu() {
    if (gameEnter) gameEnter->BackToMainMenu();
}

}
