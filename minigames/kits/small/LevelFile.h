#pragma once
#include "engine/data/record.h"
#include "minigames/kits/small/Entries.h"

// A level as a file, {"mLvInfo": [{"mName": "Wolf", "mPosition": {"x": 1, "y": 2, "z": 0}}, …]}, and one template for each name in it.
namespace kits {
using namespace engine;

// One piece of a level. A game whose file says more of it derives its own.
struct lvInfo {
    std::string mName;
    Vector3 mPosition, mRotation, mSacle = Vector3::one;

    lvInfo() = default;
    lvInfo(const std::string& name, Vector3 position, Vector3 rotation, Vector3 scale = Vector3::one);  // for tools that write levels

    // Files hold two decimals; further ones are cut off.
    static Vector3 formatV3(Vector3 position);
    static Vector3 formatV2(Vector3 position) { return formatV3({position.x, position.y, 0}); }
};

// On the level's root.
class LevelLoader : public Component {
public:
    std::string baseAssetPath;                      // where the templates lie
    std::map<std::string, Ref<Template>> assetMap;  // by name; none: it is missing
    bool isLoading = false;                         // all are asked for
    bool isBuilt = false;                           // its pieces stand: OnLoaded sets it

    void Update() override;

    // For a LevelFileEntry:
    virtual void StartLoad(int /*levelId*/) {}
    virtual void GameReSet() {}  // the same level again; its pieces stay
    virtual void GameFail() {}   // lost, perhaps by the host's word: ends the play, and reports nothing

protected:
    // A file that is missing or broken is logged, and leaves the game in LOADING.
    void LoadLevel(Ref<tq::GameEntry> entry, const std::string& path);
    virtual List<std::string> ReadFile(const Json& file, const JsonReading& how) = 0;  // each name in it once
    virtual std::string PathOf(const std::string& name) const;
    virtual void OnLoaded() = 0;  // in a frame after the last answer: places the pieces, and calls SetStatePlaying
    bool Complete() const;        // no piece is missing

    // Below the root, at the piece's position, and named like its template; turn and scale are the game's. None: it is missing.
    Ref<SceneObject> Place(const lvInfo& info);

private:
    List<std::string> names_;
};

// Content may have this beside the level's root, which does the loading.
class LoadManager : public Component {
public:
    std::string baseAssetPath;  // none: the root's
    void Awake() override;
};

// LvList is the game's `struct LvList { List<lvInfo> mLvInfo; };`, described.
template<class LvList> class LevelFile : public LevelLoader {
public:
    LvList mLvList;

private:
    List<std::string> ReadFile(const Json& file, const JsonReading& how) override {
        mLvList = FromJson<LvList>(file, how);
        List<std::string> names;
        for (auto& info : mLvList.mLvInfo)
            if (!names.Contains(info.mName)) names.Add(info.mName);
        return names;
    }
};

// Builds the level's root, which then loads and places its pieces. A win is worth 100, a loss 51.
class LevelFileEntry : public LoggingEntry {
public:
    void Open(int levelId, tq::Loader loader, tq::Messager messager) override;
    void Reset() override;               // loads nothing again
    void SetStatePlaying() { Plays(); }  // by a root that is LOADING until its pieces stand
    void Success() { Report(true, "Finish -Success"); }

protected:
    LevelFileEntry() { tellsEach = true; }
    void EndPlay() override;
    void LoadRoot(const std::string& path, bool playsAtOnce = false);  // else from SetStatePlaying on
    Ref<LevelLoader> Root() const { return root_; }
    List<Value> FinishValues(bool won) const override { return {won, won ? 100 : 51}; }

private:
    Ref<LevelLoader> root_;  // none: it is still being loaded, or was given up then
};

}
