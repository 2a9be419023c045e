#pragma once
#include "minigames/games/component_games/vopallestro/Duel.h"
#include "minigames/kits/component/shell/ConfigMgr.h"
#include "minigames/kits/component/shell/ProgressMgr.h"

namespace engine {
class Text;
}

// The managers: the flow, the table of levels, what walks through a level's duels, and the screen.
namespace DezoroRevo::VoPallestro {

// Limbs and shields pass through each other. Layer 4 meets nothing: it holds the sheet that taps beside the fighters aim at.
constexpr int AimLayer = 4, BulletLayer = 13, RubbleLayer = 14, FighterLayer = 15;

// Builds the level, starts it, and ends it.
class ProgressMgr : public trelm::ProgressMgr {
public:
    ProgressMgr() { logsGraph = forceFails = true; }
    void SePhy2DCollisionMask() override;

private:
    Routine GenLevel() override;
    Routine InitLevel() override;
    Routine ShowLevel() override;
    Routine LeaveRun() override;
    void OnEnded(bool won) override;
};

// A row of the level table.
struct PallestroLevelConfig {
    int levelIndex = 0;
    List<int> fragmentIndex;            // its duels, in order
    int weaponID = 0;                   // the player's EWeaponType
    int shootSpeed = 0, shootTime = 0;  // of the enemies, in hundredths: bullet speed, seconds between shots
};

class ConfigMgr : public trelm::ConfigMgr {
public:
    Ref<TextAsset> levelCfgText;
    List<Ref<PallestroWeaponBase>> listWeapon;  // the player gets a copy of one
    List<PallestroLevelConfig> levelConfigs;

    PallestroLevelConfig Level(int index) const;  // all zero without a row
    void InitConfig() {}
    void GetAllLevels() {}
    void Start() override;

private:
    void ReadLevels();
};

// Makes all duels of a level at once, and shows them one after the other.
class TrelmLevelMgr : public LevelMgr<VoPallestroTrelmLevel> {
public:
    using Duel = Ref<VoPallestroTrelmLevel>;
    List<Duel> curLevelPrefabList, curLevelList;
    int curLevelPartIndex = 0;  // the next duel
    int curLevelIndex = 0;

    void LoadLevelList(int index);
    Routine GenLevelList(int index);
    void SetCurLevel();  // the next duel; after the last the level is won
    bool IsLast() const { return !curLevelList.empty() && curLevelPartIndex >= curLevelList.count(); }
    void LoadLevel(int index);  // these two take a single duel by its number
    Routine GenLevel(int index);

private:
    Duel Template(int index) const;
};

// The mark of one duel: red while it is played.
class PallestroLevelUIItem : public TrelmMono {
public:
    Ref<SceneObject> blue, red;

    void Mark(bool current) {
        blue->SetActive(!current);
        red->SetActive(current);
    }
};

// What the screen shows: the level's number, a mark for each duel, the hint, and how a duel ended.
class PallestroLevelUI : public TrelmMono {
public:
    List<Ref<PallestroLevelUIItem>> listItem, listCurItem;  // all marks, and those in use
    Ref<Text> levelText1, textWin, textFail, textTutorial;
    Ref<SceneObject> toturial;  // the hint

    void Show() { object->SetActive(true); }
    void Close() { object->SetActive(false); }
    void SyncLevelList(int count);
    void SyncCurLevelText(int levelNumber);
    void SyncCurLevelImage(int index);
    void ShowGameWin() { ShowResult(true, false); }
    void ShowGameFail() { ShowResult(false, true); }
    void InitGameResult();
    void InitTutorial();
    void ShowTutorial() { toturial->SetActive(true); }
    void CloseTutorial() { toturial->SetActive(false); }

private:
    void ShowResult(bool won, bool lost);
};

class UIMgr : public trelm::UIMgr {
public:
    Ref<PallestroLevelUI> levelUIPanel;

    Routine OnGameLoaded() { co_await NextFrame(); }
    Routine OnGameRun() { co_await NextFrame(); }
    void OnGameEndRun(bool) {}
};

}
