#include "minigames/kits/small/Entries.h"
#include "engine/draw/lighting.h"

DESCRIBE(kits::LoggingEntry, tq::GameEntry) { ALIAS(mIsSuccess, lastWon) }
DESCRIBE(kits::WorldEntry, kits::LoggingEntry) { METHODS(Success) }
DESCRIBE(kits::StagedEntry, kits::LoggingEntry) { STATE(mLvUIObj) }

namespace kits {

void LoggingEntry::Reset() {
    LogInfo("Reset");
    GameEntry::Reset();
}
void LoggingEntry::Pause() {
    LogInfo("Pause");
    GameEntry::Pause();
}
void LoggingEntry::Resume() {
    LogInfo("Resume");
    GameEntry::Resume();
}
void LoggingEntry::Close() {
    if (open()) LogInfo("Close");
    GameEntry::Close();
}

void LoggingEntry::Suspend() {
    GameEntry::Suspend();
    if (suspendTells && open()) messager.Try("Finish", FinishValues(*suspendTells));  // the run may go on to its own result
}

bool LoggingEntry::Renew() {
    if (!stands()) {
        if (finished()) LoggingEntry::Reset();
        return false;
    }
    LogInfo("Reset");
    BeginRun();
    return true;
}

void LoggingEntry::LoadAssets(std::function<void(const Assets&)> onComplete, const List<std::string>& paths) {
    auto assets = std::make_shared<Assets>();
    auto missing = std::make_shared<int>(paths.count());
    for (auto& path : paths)
        Load<Object>(path, [=](Ref<Object> asset) {
            (*assets)[path] = asset;
            if (--*missing == 0) onComplete(*assets);
        });
}

// ---- with a world ----------------------------------------------------------------------------------------------------------------

constexpr float WorldShadowDistance = 80;

void WorldEntry::Open(int level, tq::Loader load, tq::Messager report) {
    LoggingEntry::Open(level, std::move(load), std::move(report));
    QualitySettings::shadowDistance = WorldShadowDistance;
    auto paths = Paths();
    LoadAssets(
        [this, root = paths[0]](const Assets& assets) {
            BuildLevel(As<Template>(assets.at(root)));
            if (!gameObj) return;
            Furnish(assets);
            World()->InitBattle(levelId);
        },
        paths);
}

Ref<IWorld> WorldEntry::World() const { return gameObj ? gameObj->GetComponentInChildren<IWorld>() : nullptr; }

void WorldEntry::Reset() {
    if (!RefusesReset() && Renew()) World()->ResetBattle();
}

void WorldEntry::EndPlay() {
    if (auto world = World(); world && !world->IsOver()) world->OnQuit();
}

// ---- in stages -------------------------------------------------------------------------------------------------------------------

constexpr const char* RootTemplate = "Prefab/GameRoot.prefab";
constexpr const char* ScreenTemplate = "Prefab/UI.prefab";

void LoadInTurn(tq::Loader loader, AssetCache cache, List<std::string> names, std::function<void()> done) {
    if (names.empty()) return done();
    auto name = names.Take(0);
    loader(cache.FullPath(name), [=](Ref<Object> asset) {
        cache.AddLoadedObject(name, asset);
        LoadInTurn(loader, cache, names, done);
    });
}

void StagedEntry::Open(int level, tq::Loader load, tq::Messager report) {
    LoggingEntry::Open(level, std::move(load), std::move(report));
    LoadTexts();
    List<std::string> names{RootTemplate, ScreenTemplate};
    names.AddRange(MoreStaticAssets());
    LoadInTurn(loader, cache_, names, [this] {
        if (!InitStaictAsset()) return;
        LoadInTurn(loader, cache_, InitDynamicResource(), [this] {
            if (!EnterGame()) return;
            mLvUIObj->SetActive(true);
            Plays();
        });
    });
}

Ref<Template> StagedEntry::Cached(const std::string& name) const {
    auto cached = As<Template>(cache_.LoadObject(cache_.FullPath(name)));
    if (!cached) LogError("no such asset: " + cache_.FullPath(name));
    return cached;
}

bool StagedEntry::InitStaictAsset() {
    auto root = Cached(RootTemplate), screen = Cached(ScreenTemplate);
    if (!root || !screen) return false;
    gameObj = Instantiate(root);
    KeepAcrossScenes(gameObj);
    mLvUIObj = Instantiate(screen, gameObj->transform);
    mLvUIObj->SetActive(false);  // awake, but it must not start before the game is built
    return true;
}

void StagedEntry::TearDown() {
    cache_.Clear();
    CleanGameObj();
    DestroyNow(std::exchange(mLvUIObj, nullptr));
    GameEntry::TearDown();
}

}
