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

static List<std::string> CellsOf(const std::string& line) {
    auto cells = Split(line, "\t");
    for (auto& cell : cells) cell = std::string(Trim(cell));
    return cells;
}

List<D2TableMgr::Line> D2TableMgr::LoadTableByText(const std::string& tableName, const std::string& text, int fieldLine, int contentLine) {
    List<Line> table;
    List<std::string> columns;
    int number = 0;
    for (auto& line : Split(text, "\n")) {
        if (line.empty()) continue;
        ++number;
        if (Trim(line).empty()) continue;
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

// An enumeration's value by its name in any case, or by its number.
static std::optional<int64_t> EnumValueOf(Class& c, const std::string& cell) {
    for (auto& value : c.Ready().values)
        if (Lower(value.name) == Lower(cell)) return value.value;
    return ToInteger(cell);
}

// Nothing but a wrong truth value or enumeration's name is worth a line: other bad texts are 0.
static Value ValueOf(const Type& type, const std::string& column, const std::string& cell) {
    if (cell.empty()) return {};
    switch (type.kind) {
    case Kind::Text: return cell;
    case Kind::Bool:
        if (Lower(cell) == "true") return true;
        if (Lower(cell) != "false") LogError(Format("ParseValue type:Boolean, value:{}, failed: it is no truth value", cell));
        return false;
    case Kind::Float:
    case Kind::Double: return ToNumber(Replace(cell, ",", "")).value_or(0);
    case Kind::Enum: {
        const auto value = EnumValueOf(*type.cls, cell);
        if (!value) LogError(Format("字段名{}:填写错误 {}枚举不存在{}这个值, 将返回一个默认值", column, ShortName(*type.cls), cell));
        return value.value_or(0);
    }
    default: return ToInteger(cell).value_or(0);
    }
}

void D2TableMgr::LoadByLine(void* row, Class& c, const Cells& cells, int line) {
    for (auto& field : c.Ready().fields) {
        const auto cell = cells.find(field.name);
        if (cell == cells.end()) {
            LogError(Format("表\"{}\"：第{}行第{}列数据填写错误: ", c.name, line, field.name));
            continue;
        }
        void* to = field.Address(row);
        if (field.type->kind != Kind::List) {
            if (const auto value = ValueOf(*field.type, field.name, cell->second)) Assign(to, *field.type, value);
            continue;
        }
        if (cell->second.empty()) continue;
        for (auto& part : Split(cell->second, ";")) {
            void* item = field.type->items->insert(to, field.type->items->size(to));
            if (const auto value = ValueOf(*field.type->item, field.name, std::string(Trim(part)))) Assign(item, *field.type->item, value);
        }
    }
}

}
