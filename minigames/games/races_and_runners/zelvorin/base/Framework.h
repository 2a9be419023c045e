#pragma once
#include "engine/data/text.h"
#include "minigames/kits/small/Instances.h"
#include "minigames/kits/starter/Singletons.h"

// What all of the lane runner uses. Its managers are plain objects that outlive a level, and load what is stored at each opening;
// components that others must reach have a static Instance.
namespace ZelvorinEnter {
using namespace engine;
using kits::WithInstance;
using starter::Singleton;

Ref<Transform> LevelRoot();  // none when no level stands

struct Layer {
    static constexpr int Player = 12, PlayerForward = 12, FireBall = 12, PlayerAttack = 12;
    static constexpr int Enemy = 14, Boss = 14, BLOCK = 14, Obstacle = 14, MonsterAI = 14, Wall = 14;
    static constexpr int ROAD = 9, SLOPE = 15;
    static constexpr int RoadLayer = 1 << ROAD, SlopeLayer = 1 << SLOPE, BlockLayer = 1 << BLOCK, WallLayer = 1 << Wall;
    static constexpr int MonsterAILayer = 1 << MonsterAI, RoadSlopeLayer = RoadLayer | SlopeLayer, StandLayer = RoadSlopeLayer | BlockLayer;
};

namespace Common {
std::string ConvertIntToString(int n);       // 12345 is "12.3k"
std::string ConvertLongToString(int64_t n);  // the same with further units
int GetHeightestLevelNumber(int gradeType);  // how often a gun of this grade can be levelled up
}

// ---- what happens each frame for those that are no components -----------------------------------------------------------------------

class IUpdate {
public:
    virtual ~IUpdate() = default;
    virtual void Update() = 0;
};

// Makes itself in the level, and goes with it: at each opening they register anew.
class UpdataMgr : public WithInstance<UpdataMgr> {
public:
    List<IUpdate*> lists;

    static void Rigist(IUpdate* u);  // one that is there twice is updated twice
    static void Remove(IUpdate* u);
    void Update() override;
};

// ---- events ---------------------------------------------------------------------------------------------------------------------------

// Screens and the level tell each other through these. Handlers are there while their object is enabled.
class ActionMgr : public Singleton<ActionMgr> {
public:
    Event<> OnChangeSkinRefreshAction;  // another skin is worn, or another kind shown
    Event<int> OnChangeGunAction;       // a gun is shown
    Event<> OnLevelUpAction;            // a gun has got better
    Event<int> OnBuyGunAction;          // a gun was bought
    Event<bool> OnSelectLevelAction;    // on the map; false when it opens
    Event<int> OnGunPageChangeAction;   // these two at each swipe of a page
    Event<int> OnSkinPageChangeAction;
    Event<> OnSignInRefreshAction;                // the day's reward was taken
    Event<> OnRefreshKeyImageAction;              // the box room was left
    Event<> OnMainLevelUpAction;                  // raised by nobody
    Callback<void()> OnSkinDlgGuideFinishAction;  // once, when the skins show another kind
    Event<> OnUpdateMonsterHpAction;              // the dice box broke: all monsters are well again
    Event<> OnPlayerCutHpAction;                  // the hero was hurt
    Event<> OnAttackBossStep_One_Action;          // the warning before the arena,
    Event<> OnAttackBossStep_Two_Action;          // the way into it,
    Event<> OnAttackBossStep_Three_Action;        // its boss wakes up,
    Event<> OnAttackBossStep_Four_Action;         // and is dead
    Event<> OnNewSkinDlgRefreshAction;            // a skin of the free plan is worn
};

}
