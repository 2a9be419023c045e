/*
 * Parses the text of the level table into typed rows, and copies these into the level objects that
 * a battle works with. ReadLevels finds the cells by position and throws at the first bad row, so
 * a caller gets a complete table or none. LevelsOf builds a separate config for each row, in table
 * order. StaticPool can hold such a table under its class, which lets code that only knows the
 * type fetch it.
 */
#include "minigames/games/arena_battles/quorlind2/LevelStatic.h"
#include "engine/data/text.h"
#include "minigames/games/arena_battles/quorlind2/Quorlind2Enter.h"

using namespace engine;

DESCRIBE(Quorlind2::LevelStaticItem, starter::StaticItem) {
    FIELDS(m_gold, m_gem, m_monsterCount, m_moveSpeed, m_monsterList, m_boss, m_skill1usecount, m_skill2usecount)
    VIEWS(Gold, Gem, MonsterCount, MoveSpeed, MonsterList, Boss, Skill1usecount, Skill2usecount)
}
DESCRIBE(Quorlind2::GlobalConfigStaticItem, starter::StaticItem) {
    FIELDS(m_value, m_value2, m_desc, m_desc2)
    VIEWS(Value, Value2, Desc, Desc2)
}
DESCRIBE(Quorlind2::Tower_LevelConfig) {
    FIELDS(ID, Lv, Gold, Gem, MonsterCount, MoveSpeed, MonsterList, Boss, Skill1ID, Skill2ID, Skill1IDUseCount, Skill2IDUseCount)
}

namespace Quorlind2 {

std::shared_ptr<StaticPool> StaticPool::m_s_instance;
// Makes the pool on first request. After destory the next call starts an empty one, while a caller
// that still holds the old pointer keeps the old tables alive.
std::shared_ptr<StaticPool> StaticPool::GetInstance() {
    if (!m_s_instance) m_s_instance = std::make_shared<StaticPool>();
    return m_s_instance;
}

std::shared_ptr<LevelStatic> ReadLevels(const std::string& csv) {
    // A "\r\n" ending becomes two breaks; the empty line between them is dropped below, as its
    // first cell is empty.
    const auto lines = Split(Replace(csv, "\r", "\n"), "\n");
    starter::CsvUtil::Rows<LevelStaticItem> rows;
    for (int i = 1; i < lines.count(); ++i) {
        const auto cells = Split(lines[i], ",");
        if (cells[0].empty()) continue;
        // Cells 0 to 8 are read, hence nine; further ones are ignored.
        if (cells.count() < 9) throw Error(Format("the level \"{}\" has {} cells instead of 9", lines[i], cells.count()));
        auto number = [&](int at) {
            // A number beyond int, such as 3000000000, is refused here instead of wrapping round.
            if (auto n = ToInteger(cells[at]); n && std::in_range<int>(*n)) return int(*n);
            throw Error(Format("the level \"{}\" has the cell \"{}\" instead of a number", lines[i], cells[at]));
        };
        auto row = std::make_shared<LevelStaticItem>();
        row->m_id = number(0);
        row->m_gold = number(1);
        row->m_gem = number(2);
        row->m_monsterCount = number(3);
        // An empty speed passes and becomes 0, whereas a word in its place throws.
        if (!cells[4].empty() && !ToNumber(cells[4])) throw Error(Format("the level \"{}\" has no speed", lines[i]));
        row->m_moveSpeed = Quorlind2Enter::StringConvertFloat(cells[4]);
        row->m_monsterList = cells[5];
        row->m_boss = cells[6];
        row->m_skill1usecount = number(7);
        row->m_skill2usecount = number(8);
        rows.Add(row);
    }
    return std::make_shared<LevelStatic>(rows);
}

List<SharedRef<Tower_LevelConfig>> LevelsOf(LevelStatic& table) {
    List<SharedRef<Tower_LevelConfig>> levels;
    for (int i = 0; i < table.Count(); ++i) {
        const auto& row = *table.Get(i);
        // The id serves twice: row 7 is shown as level 7 and has monsters of level 7. The table
        // has no skill ids, so Skill1ID and Skill2ID keep their defaults, 1 and 2.
        levels.Add(std::make_shared<Tower_LevelConfig>(Tower_LevelConfig{.ID = row.Id(),
                                                                         .Lv = row.Id(),
                                                                         .Gold = row.Gold(),
                                                                         .Gem = row.Gem(),
                                                                         .MonsterCount = row.MonsterCount(),
                                                                         .MoveSpeed = row.MoveSpeed(),
                                                                         .MonsterList = Split(row.MonsterList(), ","),
                                                                         .Boss = row.Boss(),
                                                                         .Skill1IDUseCount = row.Skill1usecount(),
                                                                         .Skill2IDUseCount = row.Skill2usecount()}));
    }
    return levels;
}

}
