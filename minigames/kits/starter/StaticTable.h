#pragma once
#include "minigames/kits/starter/CsvUtil.h"

namespace starter {

class IStatic {
public:
    virtual ~IStatic() = default;
    virtual void Parse() = 0;
};

// What every row begins with.
struct StaticItem {
    int m_selfIndex = 0;                           // its place in the table
    int m_id = 0;

    int SelfIndex() const { return m_selfIndex; }
    void SelfIndex(int v) { m_selfIndex = v; }
    int Id() const { return m_id; }
};

// The rows of one of a game's tables, by place and by id.
template<class Item> class StaticTable : public IStatic {
public:
    using Row = std::shared_ptr<Item>;
    List<Row> m_datas;
    std::map<int, Row> m_mapItem;
    int m_count = 0;

    explicit StaticTable(std::string_view bytes) : m_datas(CsvUtil::LoadObjects<Item>(bytes, CsvUtil::CreateConfig(true, 0, 4, 2))) {}

    void Parse() override {                        // once, before any question
        m_count = m_datas.count();
        for (int i = 0; i < m_count; ++i) {
            m_datas[i]->SelfIndex(i);
            if (!m_mapItem.emplace(m_datas[i]->Id(), m_datas[i]).second) throw Error(Format("two rows of a table have the id {}", m_datas[i]->Id()));
        }
    }
    int Count() const { return m_count; }
    Row Get(int index) const { return index >= 0 && index < m_count ? m_datas[index] : nullptr; }
    Row GetByKey(int key) const {
        auto i = m_mapItem.find(key);
        return i == m_mapItem.end() ? nullptr : i->second;
    }
};

}
