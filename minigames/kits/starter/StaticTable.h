#pragma once
#include "minigames/kits/starter/CsvUtil.h"

// A game's tables. It says what a row holds, and takes the rest from here:
//
//     struct LevelStaticItem : starter::StaticItem {
//         COLUMN(int, m_winPoint, WinPoint)                   filled from the column win_point, read as WinPoint()
//     };
//     using LevelStatic = starter::StaticTable<LevelStaticItem>;
//     DESCRIBE(Dunmerel::LevelStaticItem, starter::StaticItem) { FIELDS(m_winPoint) }
namespace starter {

#define COLUMN(Type, member, Property) \
    Type member{};                     \
    const Type& Property() const { return member; }

class IStatic {
public:
    virtual ~IStatic() = default;
    virtual void Parse() = 0;
};

// What every row begins with.
struct StaticItem {
    COLUMN(int, m_selfIndex, SelfIndex)  // its place in the table
    COLUMN(int, m_id, Id)

    void SelfIndex(int v) { m_selfIndex = v; }
};

// The rows of one of a game's tables, by place and by id.
template<class Item> class StaticTable : public IStatic {
public:
    using Row = SharedRef<Item>;  // none: there is no such row

    explicit StaticTable(std::string_view bytes) : m_datas(CsvUtil::LoadObjects<Item>(bytes, CsvUtil::CreateConfig(true, 0, 4, 2))) {}
    explicit StaticTable(CsvUtil::Rows<Item> rows) : m_datas(std::move(rows)) {}  // of a table in a format of its own

    void Parse() override {  // once, before any question
        m_count = m_datas.count();
        for (int i = 0; i < m_count; ++i) {
            auto& row = m_datas[i];
            row->SelfIndex(i);
            if (!m_mapItem.emplace(row->Id(), row).second) throw Error(Format("two rows of a table have the id {}", row->Id()));
        }
    }
    int Count() const { return m_count; }
    Row Get(int index) const { return index >= 0 && index < m_count ? m_datas[index] : nullptr; }
    Row GetByKey(int key) const { return m_mapItem.contains(key) ? m_mapItem.at(key) : nullptr; }

private:
    CsvUtil::Rows<Item> m_datas;
    std::map<int, Row> m_mapItem;
    int m_count = 0;
};

}
