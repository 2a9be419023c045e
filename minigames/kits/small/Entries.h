#pragma once
#include "minigames/host/GameEntry.h"

// Bases for entries that go the same way in several games.
namespace kits {
using namespace engine;

// Writes the name of each of the host's requests to the log.
class LoggingEntry : public tq::GameEntry {
public:
    void Reset() override;
    void Pause() override;
    void Resume() override;
    void Close() override;
    void Suspend() override;

protected:
    std::optional<bool> suspendTells;  // the result that a Suspend reports

    LoggingEntry() { lostLine = "Fail"; }

    bool Renew();  // begins a Reset that loads nothing. False: there is nothing to be set up anew

    // Asks for all at once. A missing one is logged, and onComplete never runs.
    using Assets = std::map<std::string, Ref<Object>>;
    void LoadAssets(std::function<void(const Assets&)> onComplete, const List<std::string>& paths);
};

// ---- a world that is Ready, in Battle or Over, and is set up again without loading ---------------------------------------------

class IWorld {
public:
    virtual ~IWorld() = default;
    virtual void InitBattle(int levelId) = 0;
    virtual void ResetBattle() = 0;
    virtual void OnQuit() = 0;  // ends the play
    virtual bool IsOver() const = 0;
};

class WorldEntry : public LoggingEntry {
public:
    void Open(int levelId, tq::Loader loader, tq::Messager messager) override;
    void Reset() override;
    void Success() { Report(true, "Success"); }

protected:
    void EndPlay() override;
    virtual List<std::string> Paths() const = 0;  // the root's template first; a component below it is the IWorld
    virtual void Furnish(const Assets&) {}        // gameObj stands, InitBattle follows
    virtual bool RefusesReset() const { return finished() && lastWon; }
    Ref<IWorld> World() const;
};

// ---- loading in two stages, into a game's cache --------------------------------------------------------------------------------

struct AssetCache {
    std::string (*FullPath)(const std::string& name);
    void (*AddLoadedObject)(const std::string& name, Ref<Object> asset);
    Ref<Object> (*LoadObject)(const std::string& fullPath);
    void (*Clear)();
};
template<class Loader> constexpr AssetCache cacheOf{Loader::FullPath, Loader::AddLoadedObject, Loader::LoadObject, Loader::Clear};

// One request at a time; what is missing is cached as none. With an entry's loader the chain ends with its session.
void LoadInTurn(tq::Loader loader, AssetCache cache, List<std::string> names, std::function<void()> done);

// Loads the fixed assets, builds the root and the screen, loads what the level adds, and enters the game.
class StagedEntry : public LoggingEntry {
public:
    Ref<SceneObject> mLvUIObj;  // a child of gameObj

    void Open(int levelId, tq::Loader loader, tq::Messager messager) override;

protected:
    explicit StagedEntry(AssetCache cache) : cache_(cache) { playsAtReset = true; }

    virtual void LoadTexts() {}                                        // before all else
    virtual List<std::string> MoreStaticAssets() const { return {}; }  // after "Prefab/GameRoot.prefab" and "Prefab/UI.prefab"
    virtual List<std::string> InitDynamicResource() = 0;               // looks the level up; what is to be loaded for it
    virtual bool EnterGame() = 0;                                      // false: there is nothing to play
    virtual void CleanGameObj() {}                                     // before the objects go; also when none were built
    void TearDown() override;
    Ref<Template> Cached(const std::string& name) const;  // a missing one is logged

private:
    bool InitStaictAsset();

    AssetCache cache_;
};

}
