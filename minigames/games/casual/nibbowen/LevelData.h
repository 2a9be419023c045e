#pragma once
#include "engine/core/asset.h"
#include "engine/draw/sprite.h"

// What a level is made of: the kinds of bubbles, the file that places them, and the cubs to be freed.
namespace NibbowenEnter {
using namespace engine;

enum class ItemColor { BLUE = 1, GREEN, RED, VIOLET, YELLOW, ORANGE, random, Unbreakable };  // random: any of the level's
enum class ItemTypes { Simple, Rotation, Cub, Extra, Breakable };  // Extra: no colour; Breakable: turns into another
enum class Powerups { NONE, FIRE, GROW, WATER, TRIPLE };
enum class ApplyingTemplateTypes { Replace, Apply, Behind };  // the overlay hides the bubble, or lies above or below it
enum class TargetType { Top, Round, RescuePets };             // only the last one has rules

// A kind of bubble.
struct ItemKind {
    Ref<Sprite> sprite;
    ItemColor color = ItemColor::random;
    ItemTypes itemType = ItemTypes::Simple;
    Powerups powerUp = Powerups::NONE;
    Ref<Template> overlayTemplate;  // its tag, if it has one, becomes the bubble's: "light", "cloud", "black_hole"
    ApplyingTemplateTypes applyingTemplate = ApplyingTemplateTypes::Apply;
    Ref<Template> onDestroyEffect;
    int appearBallAfterDestroyNum = 0;  // what a breakable one turns into; 0: nothing

    ItemKind GetNextBallAfterDestroy() const;
    bool Groups() const { return itemType == ItemTypes::Simple || itemType == ItemTypes::Cub; }  // bursts with others of its colour
    bool HasColor() const { return Groups() && color < ItemColor::random; }
};

// The catalogue: level files name kinds by their place in it. Entry 0 is the empty cell.
class LevelEditorBase : public Component {
public:
    static inline Ref<LevelEditorBase> THIS;
    List<ItemKind> items;
    bool showPopupScores = true;
    int CapOfLife = 5, TotalTimeForRestLifeMin = 15, TotalTimeForRestLifeSec = 60;  // the time until a life comes back
    int CostIfRefill = 12, FirstGems = 20, ExtraFailedMoves = 5, ExtraFailedSecs = 30;

    void Awake() override { THIS = Ref(this); }
    ItemKind Find(ItemTypes type, ItemColor color, Powerups powerUp = Powerups::NONE) const;  // the first one
};

// How many cubs there are, and how many are free.
class Target {
public:
    int target_count = 0, total_target_count = 0;

    virtual ~Target() = default;
    virtual void AddTargetCount(int inc) { target_count += inc; }
    virtual bool CheckTargetComplete() const { return total_target_count <= target_count; }
};
class CubTarget : public Target {};

struct TargetManager {
    TargetType targetType = TargetType::RescuePets;
    std::shared_ptr<Target> target;  // none for a kind without rules

    TargetManager() = default;
    explicit TargetManager(TargetType type);
};

// The level that plays, as its file tells it.
class LevelData {
public:
    static constexpr int Columns = 11, Rows = 70;
    static inline List<int> map;  // a place in the catalogue for each cell, row by row from the top
    static inline List<ItemColor> colorsDict;
    static inline std::shared_ptr<TargetManager> targetManager;
    static inline int colors = 0, star1 = 0, star2 = 0, star3 = 0, maxCols = Columns, maxRows = Rows;
    static inline List<int> powerups = {0, 0, 0, 0};  // which lamps the level offers

    static float LimitAmount() { return limitAmount; }  // shots left
    static void LimitAmount(float v) { limitAmount = std::max(v, 0.f); }

    static bool LoadDataFromLocal(int level);  // false, with an error, for one that can't be played
    static bool ProcessGameDataFromString(const std::string& text);

    static TargetType GetTarget() { return targetManager ? targetManager->targetType : TargetType::RescuePets; }
    static TargetType GetTargetOnLevel(int level);  // without touching the one that plays
    static void SetTarget(TargetType type) { targetManager = std::make_shared<TargetManager>(type); }
    static bool IsTargetCubs() { return targetManager && targetManager->targetType == TargetType::RescuePets; }
    static void AddTargetCount(int inc);
    static void SetTotalTargetCount(int n);
    static int GetTargetCount();
    static int GetTotalTargetCount();
    static bool AllFree() { return GetTotalTargetCount() <= GetTargetCount(); }
    static bool CheckTargetComplete();  // all are free, and the score is worth a star

private:
    static void ChooseColors();
    static inline float limitAmount = 40;
};

}
