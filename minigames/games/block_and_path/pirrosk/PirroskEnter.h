#pragma once
#include "engine/device/sound.h"
#include "engine/draw/assets/material.h"
#include "engine/draw/assets/texture.h"
#include "engine/draw/camera.h"
#include "engine/draw/sprite.h"
#include "minigames/games/block_and_path/pirrosk/MapFile.h"
#include "minigames/kits/small/Entries.h"

// Pirrosk: clear a grid of boards that slide along their arrows, in an order in which none gets stuck.
namespace Pirrosk {

// The level that is played, and its row of the table.
class LevelMgr : public Object, public tq::Singleton<LevelMgr> {
public:
    int levelId = 0;
    LevelStatic::Row levelItem;  // none: there is no such level

    void Init(int id);
    Ref<LevelMap> GetMap() const;  // none, too
};

// Loads the scene and its screen, then builds the level from its map.
class PirroskEnter : public kits::StagedEntry, public tq::Singleton<PirroskEnter> {
public:
    static inline float bgmVolume = 1, SEVolume = 1;  // of music and effects

    PirroskEnter() : StagedEntry(kits::cacheOf<BundleLoader>) { tellsEach = losesOnce = true; }
    void Finish() { Report(true, "Finish"); }

private:
    List<std::string> InitDynamicResource() override;
    bool EnterGame() override;
    void EndPlay() override;
    void CleanGameObj() override;
};

}
