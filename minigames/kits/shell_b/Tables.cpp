#include "minigames/kits/shell_b/Tables.h"
#include "engine/data/text.h"

DESCRIBE(tessaly::RefUnits) { FIELDS(UnitsID, Part) }
DESCRIBE(tessaly::TaskType) { VALUES(Nothing, SignInDay, GradeNum, BestScore, GameTimes, ReliveTimes) }
DESCRIBE(tessaly::RefTask) { FIELDS(TaskId, TaskType, Condition) }
DESCRIBE(tessaly::RewardType) { VALUES(Coin, Item) }
DESCRIBE(tessaly::RefSign) { FIELDS(Day, RewardType, RewardNum) }
DESCRIBE(tessaly::UnLockType) { VALUES(None, Gold, Task) }
DESCRIBE(tessaly::RefShop) { FIELDS(ItemId, UnLockType, Param, Desc) }

namespace tessaly {

std::string D2TableMgr::AssetName(const Class& c) { return Lower(ShortName(c).substr(std::strlen("Ref"))); }

// Of the blanks that a spreadsheet leaves, too: full-width ones, and those that don't break.
static std::string_view Trimmed(std::string_view text) {
    for (size_t before = text.npos; before != text.size();) {
        before = text.size();
        text = Trim(text);
        for (std::string_view blank : {"\u3000", "\u00a0"}) {
            if (text.starts_with(blank)) text.remove_prefix(blank.size());
            if (text.ends_with(blank)) text.remove_suffix(blank.size());
        }
    }
    return text;
}
static List<std::string> CellsOf(const std::string& line) {
    auto cells = Split(line, "\t");
    for (auto& cell : cells) cell = std::string(Trimmed(cell));
    return cells;
}

List<D2TableMgr::Line> D2TableMgr::LoadTableByText(const std::string& tableName, const std::string& text, int fieldLine, int contentLine) {
    List<Line> table;
    List<std::string> columns;
    int number = 0;
    for (auto& line : Split(text, "\n")) {
        if (line.empty()) continue;
        ++number;
        if (Trimmed(line).empty()) continue;
        if (number == fieldLine) columns = CellsOf(line);
        if (number < contentLine) continue;
        if (columns.empty()) {
            LogError(Format("ParseTable fieldCnt null(fieldLine: {}), name: {}", fieldLine, tableName));
            break;
        }
        auto cells = CellsOf(line);
        if (cells.count() <= 1 && cells.count() < columns.count()) {
            LogError(Format("这是一个空行,表:{} , 行:{}", tableName, number));
            continue;
        }
        const std::string id = line.substr(0, line.find('\t'));
        if (std::ranges::any_of(table, [&](auto& known) { return known.id == id; })) {
            LogError(Format("two rows have the same key, table: {}, row: {}, line: {}", tableName, id, number));
            continue;
        }
        cells.resize(columns.size());
        auto& row = table.emplace_back(Line{id, {}});
        for (int i = 0; i < columns.count(); ++i) row.cells[columns[i]] = cells[i];
    }
    return table;
}

// ---- cells ---------------------------------------------------------------------------------------------------------------------

// None for a text that can't be read.
static Value ValueOf(const Type& type, const std::string& cell) {
    auto known = [](const auto& read) { return read ? Value(*read) : Value(); };
    switch (type.kind) {
    case Kind::Text: return cell;
    case Kind::Bool: return Lower(cell) == "true" ? Value(true) : Lower(cell) == "false" ? Value(false) : Value();
    case Kind::Float:
    case Kind::Double: return known(ToNumber(Replace(cell, ",", "")));
    case Kind::Enum:  // by its name in any case, or by its number
        for (auto& value : type.cls->Ready().values)
            if (Lower(value.name) == Lower(cell)) return value.value;
        [[fallthrough]];
    default: {
        const auto number = ToInteger(cell);
        const bool wraps = type.kind == Kind::Int32 && number && *number != int32_t(*number);
        return wraps ? Value() : known(number);
    }
    }
}

// What is empty or can't be read stays 0; of a number that can't, nothing is said.
void D2TableMgr::LoadByLine(void* row, Class& c, const Cells& cells, int line) {
    for (auto& field : c.Ready().fields) {
        const auto found = cells.find(field.name);
        const std::string cell = found == cells.end() ? "" : found->second;
        auto wrong = [&] { LogError(Format("表\"{}\"：第{}行第{}列数据填写错误: {}", c.name, line, field.name, cell)); };
        if (found == cells.end()) wrong();
        if (cell.empty()) continue;
        void* to = field.Address(row);
        const Type& type = *field.type;
        if (type.kind == Kind::List) {
            for (auto& part : Split(cell, ";")) {
                void* item = type.items->insert(to, type.items->size(to));
                const std::string text(Trimmed(part));
                if (text.empty()) continue;
                if (const auto value = ValueOf(*type.item, text)) Assign(item, *type.item, value);
                else {
                    LogError(Format("ParseValue type:{}, value:{}, failed: it can't be read", field.name, text));
                    wrong();
                }
            }
        } else if (const auto value = ValueOf(type, cell)) Assign(to, type, value);
        else if (type.kind == Kind::Bool) wrong();
        else if (type.kind == Kind::Enum)
            LogError(Format("字段名{}:填写错误 {}枚举不存在{}这个值, 将返回一个默认值", field.name, ShortName(*type.cls), cell));
    }
}

}
