#pragma once
#include "minigames/games/board_and_chase/harlowics/Kit.h"
#include "minigames/kits/small/Entries.h"

// Fence the sheep off with a few stakes: when the last one is in, the wolves set out.
namespace HarlowicsMG {

struct Const {
    static constexpr float NodeR = 0.18f;  // how near to a cell's middle a tap must be, on each axis
    static constexpr int RowGridNum = 16;
    static constexpr const char* O_Wood = "ToolsWood";
};

// The level that is played, and its row of the table.
class LevelMgr : public Object, public tq::Singleton<LevelMgr> {
public:
    int levelId = 0;
    LevelStatic::Row levelItem;  // none: there is no such level

    void Init(int levelInde);
    LevelStatic::Row GetLevelInfo() const { return levelItem; }
    std::string GetLvPrefebPath() const { return "prefab/levelcomponents/" + levelItem->m_preferbName + ".prefab"; }
};

// Loads root, screen, stake and level in turn.
class HarlowicsMGEnter : public kits::StagedEntry, public tq::Singleton<HarlowicsMGEnter> {
public:
    Ref<SceneObject> mLvGameObj;  // the level, a child of the root

    HarlowicsMGEnter() : StagedEntry(kits::cacheOf<BundleLoader>) { tellsEach = true; }
    bool winOutlivesFail() const override { return true; }
    void Finish() { Report(true, "Finish"); }

private:
    List<std::string> MoreStaticAssets() const override { return {BundleLoader::PrefabPath(Const::O_Wood)}; }
    List<std::string> InitDynamicResource() override;
    bool EnterGame() override;
    void CleanGameObj() override;
};

}
