#pragma once
#include "engine/animation/tween.h"
#include "minigames/games/component_games/jessmor/JessmorLevel.h"
#include "minigames/kits/component/shell/ConfigMgr.h"
#include "minigames/kits/component/shell/ProgressMgr.h"

namespace engine {
class Image;
class Text;
}

// The managers: the flow, the settings with the table of levels, what builds a level, and the screen.
namespace DezoroRevo::Jessmor {

// Builds the level, runs it, and ends it.
class ProgressMgr : public trelm::ProgressMgr {
public:
    ProgressMgr() { framesBeforeRun = 3; }
    void FireFailRun() override;
    void SePhy2DCollisionMask() override;

private:
    void SetUpScene() override;
    Routine Load() override;
    Routine GenLevel() override;
    Routine InitLevel() override;
    Routine ShowLevel() override;
    Routine LeaveRun() override;
};

// How the ball behaves, and which parts each level has.
class ConfigMgr : public trelm::ConfigMgr {
public:
    float ballDrag1 = 0.5f, ballDrag2 = 1;  // anywhere; near a hole
    float ballFireForce = 200;
    float balMaxFire = 0.2f;  // the longest pull, in screen units
    float ballBounceForce = 10;
    int heartSize = 3;
    float ballGravity = 35, holeAreaGravity = 65, holeEdgeGravity = 400, holeEdgeAcc = 100;
    float levelPartHeight = 10;
    int maxLevel = 48;
    List<JessmorLevelConfig> levelConfigs;  // a level's number is its position
    List<Ref<TextAsset>> levelCfgTextArr;

    void Start() override;

private:
    void ReadLevels();
};

// Makes the level of a row of the table.
class JessmorLevelMgr : public TrelmMonoSingleton {
public:
    UDictionary<int, Ref<JessmorTrelmLevelPart>> levelParts;
    Ref<JessmorTrelmLevel> curLevelPrefab, curLevel;
    Ref<JessmorTrelmLevelPart> bgPartPrefab;  // lies below the last part

    void LoadLevel(int index);  // writes parts and colours into the template
    Routine GenLevel(int index);
    void OnDestroy() override;
};

// Chooses a level's colours.
class JessmorColorMgr : public TrelmMonoSingleton {
public:
    List<JessmorColorPair> colorPairs;

    JessmorColorPair GetColorPair(int index) const;  // below 1: any
    static Color ColorToEmission(Color color, float hueOffset);
};

// The mark of one part at the top of the screen; its image shows once the part is done.
class JessmorLevelPartSlotUI : public TrelmMono {
public:
    Ref<Image> img;
};

// The level's number and marks at the top of the screen, and the hint.
class UIMgr : public trelm::UIMgr {
public:
    List<Ref<JessmorLevelPartSlotUI>> slotUIs;
    Ref<Text> thisLevelIndexText, nextLevelIndexText;
    Ref<Text> popText;  // the hint

    void ShowUI(int thisLevelIndex, int nextLevelIndex, int maxPartIndex, int curPartIndex);
    void ShowInfo(const std::string& content, float duration, float fadeDuration);
    void Start() override;

private:
    Tween t;
};

}
