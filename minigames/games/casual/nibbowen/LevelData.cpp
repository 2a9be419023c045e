/*
 * Reads a level's text into the statics of LevelData and counts the cubs that are freed.
 * LoadDataFromLocal finds the text by level number and ProcessGameDataFromString parses it line by
 * line: keyword lines set single numbers, the others are rows of the field. Rows name kinds by
 * their index in LevelEditorBase::items, so the catalogue must be awake first. Each level that is
 * read to its end gets a new TargetManager, whose Target does the counting. The statics fill up
 * during the reading, so after a false return they can hold part of a refused level.
 */
#include "minigames/games/casual/nibbowen/LevelData.h"
#include "engine/data/text.h"
#include "engine/math/random.h"
#include "minigames/games/casual/nibbowen/NibbowenEnter.h"
#include "minigames/games/casual/nibbowen/mainscript.h"

DESCRIBE(NibbowenEnter::ItemColor) { VALUES(BLUE, GREEN, RED, VIOLET, YELLOW, ORANGE, random, Unbreakable) }
DESCRIBE(NibbowenEnter::ItemTypes) { VALUES(Simple, Rotation, Cub, Extra, Breakable) }
DESCRIBE(NibbowenEnter::Powerups) { VALUES(NONE, FIRE, GROW, WATER, TRIPLE) }
DESCRIBE(NibbowenEnter::ApplyingTemplateTypes) { VALUES(Replace, Apply, Behind) }
DESCRIBE(NibbowenEnter::TargetType) { VALUES(Top, Round, RescuePets) }
DESCRIBE(NibbowenEnter::ItemKind) {
    FIELDS(sprite, color, itemType, powerUp, overlayTemplate, applyingTemplate, onDestroyEffect, appearBallAfterDestroyNum)
    METHODS(GetNextBallAfterDestroy)
}
DESCRIBE(NibbowenEnter::LevelEditorBase, engine::Component) {
    FIELDS(items, showPopupScores, CapOfLife, TotalTimeForRestLifeMin, TotalTimeForRestLifeSec, CostIfRefill, FirstGems, ExtraFailedMoves,
           ExtraFailedSecs)
    STATICS(THIS)
}
DESCRIBE(NibbowenEnter::LevelData) {
    STATICS(map, colorsDict, colors, star1, star2, star3, maxCols, maxRows, powerups)
    VIEWS(LimitAmount)
    METHODS(LoadDataFromLocal, ProcessGameDataFromString, GetTarget, GetTargetOnLevel, IsTargetCubs, SetTarget, AddTargetCount,
            SetTotalTargetCount, GetTargetCount, GetTotalTargetCount, CheckTargetComplete)
}

namespace NibbowenEnter {

// ---- kinds -------------------------------------------------------------------------------------------------------------------------

ItemKind ItemKind::GetNextBallAfterDestroy() const { return LevelEditorBase::THIS->items[appearBallAfterDestroyNum]; }

// Entries without a sprite are passed over. A kind that isn't found throws, so callers get no
// empty result to check for.
ItemKind LevelEditorBase::Find(ItemTypes type, ItemColor color, Powerups powerUp) const {
    for (auto& kind : items)
        if (kind.sprite && kind.itemType == type && kind.color == color && kind.powerUp == powerUp) return kind;
    throw Error(Format("the catalogue has no such bubble: {} {} {}", EnumName(type), EnumName(color), EnumName(powerUp)));
}

// ---- cubs --------------------------------------------------------------------------------------------------------------------------

TargetManager::TargetManager(TargetType type) : targetType(type) {
    // Other types leave target null, and ProcessGameDataFromString then returns false.
    if (type == TargetType::RescuePets) target = std::make_shared<CubTarget>();
    else LogError("Please add some cubs to the level!");
}

// Without a target this hands out a fresh one that nobody keeps: counts read as 0 and writes to it
// are lost, so callers need no null check.
static std::shared_ptr<Target> Cubs() {
    return LevelData::targetManager && LevelData::targetManager->target ? LevelData::targetManager->target : std::make_shared<Target>();
}
void LevelData::AddTargetCount(int inc) { Cubs()->AddTargetCount(inc); }
void LevelData::SetTotalTargetCount(int n) { Cubs()->total_target_count = n; }
int LevelData::GetTargetCount() { return Cubs()->target_count; }
int LevelData::GetTotalTargetCount() { return Cubs()->total_target_count; }
bool LevelData::CheckTargetComplete() { return Cubs()->CheckTargetComplete() && mainscript::Instance->stars > 0; }

// ---- the file ----------------------------------------------------------------------------------------------------------------------

bool LevelData::LoadDataFromLocal(int level) {
    LogInfo(Format("LoadLevel  -----------------  currentLevel:{}", level));
    auto& texts = NibbowenEnter::Instance()->levelStringDic;
    auto text = texts.find(level);
    if (text == texts.end()) {
        NibbowenEnter::Instance()->NoSuchLevel();
        return false;
    }
    return ProcessGameDataFromString(text->second);
}

// The first MODE line with a number wins. An unknown level, or one without such a line, gets the
// type of the level that plays.
TargetType LevelData::GetTargetOnLevel(int level) {
    constexpr std::string_view Mode = "MODE ";
    auto& texts = NibbowenEnter::Instance()->levelStringDic;
    if (auto text = texts.find(level); text != texts.end())
        for (auto& line : Split(text->second, "\n"))
            if (line.starts_with(Mode))
                if (auto mode = ToInteger(Trim(line.substr(Mode.size())))) return TargetType(*mode);
    return GetTarget();
}

bool LevelData::ProcessGameDataFromString(const std::string& text) {
    // A file without MODE keeps −1, which gets no target and is refused near the end; one without
    // LIMIT gets 40 shots.
    int mode = -1, limitKind = 0, limit = 40, number = 0, row = 0, cubs = 0;
    map.assign(Columns * Rows, 0);
    colorsDict.clear();
    powerups = {0, 0, 0, 0};
    colors = star1 = star2 = star3 = 0;
    maxCols = Columns;
    maxRows = Rows;
    // The pointers go to the elements of powerups, so the list is replaced above and must not be
    // resized while the table is in use.
    const std::pair<std::string_view, List<int*>> keywords[] = {
        {"MODE ", {&mode}},
        {"SIZE ", {&maxCols, &maxRows}},
        {"LIMIT ", {&limitKind, &limit}},
        {"COLOR LIMIT ", {&colors}},
        {"STARS ", {&star1, &star2, &star3}},
        {"POWERUPS ", {&powerups[0], &powerups[1], &powerups[2], &powerups[3]}},
    };
    auto Refuse = [&](const std::string& why) {
        LogError(Format("level {}, line {}: {}", NibbowenEnter::Instance()->levelId, number, why));
        return false;
    };

    for (auto& whole : Split(text, "\n")) {
        ++number;
        std::string_view line = Trim(whole);
        if (line.empty()) continue;
        // The space at the end of each keyword matters: a bare MODE has none after the trimming,
        // counts as a row and is refused as no number.
        auto keyword = std::ranges::find_if(keywords, [&](auto& k) { return line.starts_with(k.first); });
        const bool isRow = keyword == std::end(keywords);
        List<int> values;
        for (auto& part : Split(isRow ? line : line.substr(keyword->first.size()), isRow ? " " : "/")) {
            auto value = ToInteger(part);
            if (!value || !std::in_range<int>(*value)) return Refuse("\"" + part + "\" is no number");
            values.Add(int(*value));
        }
        if (!isRow) {
            if (values.size() != keyword->second.size()) return Refuse(Format("{} numbers are wanted", keyword->second.count()));
            for (int i = 0; i < values.count(); ++i) *keyword->second[i] = values[i];
            continue;
        }
        if (row == Rows || values.count() > Columns) return Refuse(Format("a field has {} columns and {} rows", Columns, Rows));
        // A row may be short: the cells to its right keep the 0 from assign, which is the empty
        // cell.
        for (int column = 0; column < values.count(); ++column) {
            const int v = values[column];
            if (v < 0 || v >= LevelEditorBase::THIS->items.count()) return Refuse(Format("there is no bubble {}", v));
            const ItemKind& kind = LevelEditorBase::THIS->items[v];
            cubs += kind.itemType == ItemTypes::Cub;
            if (kind.HasColor() && !colorsDict.Contains(kind.color)) colorsDict.Add(kind.color);
            map[column + Columns * row] = v;
        }
        ++row;
    }
    // SIZE may leave empty rows below the field but can't cut off rows that were given: with 12
    // rows read, 12 to 70 pass.
    if (maxCols != Columns || maxRows < row || maxRows > Rows) return Refuse(Format("a field of {}/{} can't be played", maxCols, maxRows));
    SetTarget(TargetType(mode));
    if (!targetManager->target) return false;
    // Has to follow SetTarget, which brings a new Target with a total of 0.
    SetTotalTargetCount(cubs);
    LimitAmount(float(limit));
    if (colorsDict.empty()) ChooseColors();
    return true;
}

// For a field without a fixed colour.
void LevelData::ChooseColors() {
    List<ItemColor> others = {ItemColor::BLUE, ItemColor::GREEN, ItemColor::VIOLET};
    colorsDict = {ItemColor::YELLOW, ItemColor::RED};
    // Take removes the colour it returns, so none comes twice. colors = 4 adds two of the three, 0
    // to 2 leaves yellow and red, and 6 ends at five colours.
    for (int i = 2; i < colors && !others.empty(); ++i) colorsDict.Add(others.Take(Random::Range(0, others.count())));
}

}
