#pragma once
#include "minigames/games/arena_battles/mandrove/Tables.h"
#include "minigames/kits/small/Entries.h"

// Mandrove: lead a ring of archers over an arena, gather free ones, and have the most when the time is up.
namespace Mandrove {

// The level that is played, and its row of the table.
class LevelMgr : public Object, public tq::Singleton<LevelMgr> {
public:
    int levelId = 0;
    LevelStatic::Row levelItem;  // none: there is no such level

    void Init(int id);
    LevelStatic::Row GetLevelInfo() const { return levelItem; }
    std::string GetLvPrefebPath() const { return "prefab/map.prefab"; }
};

// Loads root, screen, figures and arena in turn, and hands them to the game manager.
class MandroveEnter : public kits::StagedEntry, public tq::Singleton<MandroveEnter> {
public:
    Ref<SceneObject> mLvGameObj;  // the arena; what moves on it stands below it

    MandroveEnter() : StagedEntry(kits::cacheOf<BundleLoader>) { tellsEach = losesOnce = true; }
    void Finish() { Report(true, "Finish"); }

private:
    List<std::string> MoreStaticAssets() const override;
    List<std::string> InitDynamicResource() override;
    bool EnterGame() override;
    void EndPlay() override;
    void CleanGameObj() override;
};

}
