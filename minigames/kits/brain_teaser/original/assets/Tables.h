#pragma once
#include "engine/core/engine.h"
#include "engine/data/database.h"
#include <typeindex>

// The game's design tables: databases that are only read, one table in each.
namespace tqHalcyra::Plugins::Vorsane::VuCore {
using namespace engine;

// An open database, shared by all who name it. All are closed while the app is away, and opened again in place.
class SQLite {
public:
    static std::shared_ptr<SQLite> Create(const std::string& name);  // none: it isn't there, or is no database
    void Close();                                                    // for all who share it
    void Pause();
    void Resume();
    static void PauseAll();
    static void ResumAll();
    static void CloseAll();
    static void RemoveSingleDB(const std::string& name);  // it stays open, but the next Create opens the file anew

    Database data;

private:
    bool Init();
    std::string name_;
    bool paused_ = false;
};

// Reads rows of a table, and each row's columns one after the other: first the row's id, then the table's own.
class SQLiteStaticReader {
public:
    static std::shared_ptr<SQLiteStaticReader> Create(const std::string& database);
    bool Init(const std::string& database);
    void Close();

    bool OpenTable(const std::string& table);
    int GetTableRowCount();

    // These move to the first row that they find,
    bool ReadAtIndex(const std::string& table, int index);
    bool ReadByKey(const std::string& table, const std::string& column, const std::string& value);
    // and these wait for ReadNextRow.
    bool PreReadAtIndex(const std::string& table, int index, int more);  // that row and so many after it
    using ComboKey = std::vector<std::pair<std::string, std::string>>;   // columns and their values
    bool ReadByComboKey(const std::string& table, const ComboKey& key);
    void AddComboKey(const std::string& column, const std::string& value);
    void ClearComboKey() { comboKey_.clear(); }
    bool ReadByComboKeyEnd(const std::string& table) { return ReadByComboKey(table, std::exchange(comboKey_, {})); }

    bool ReadNextRow();
    int GetRow() { return column_ ? -1 : NextIntColumn(); }  // the id, before any column is read
    int NextIntColumn() { return int(NextLongColumn()); }
    int64_t NextLongColumn() { return Next() ? data_->data.Integer(column_++) : 0; }
    double NextDoubleColumn() { return Next() ? data_->data.Number(column_++) : 0; }
    std::string NextTextColumn() { return Next() ? data_->data.Text(column_++).value_or("") : ""; }
    int ColumnCount() const { return data_ ? data_->data.columnCount() : 0; }

private:
    bool Select(const std::string& table, const std::string& where, const std::vector<Database::Parameter>& values);
    bool Next() const { return data_ && column_ < columns_; }

    std::shared_ptr<SQLite> data_;
    std::string table_;
    int column_ = 0, columns_ = 0;
    ComboKey comboKey_;
};

// A table's class opens it when it is first asked for.
class IStatic {
public:
    virtual ~IStatic() = default;
    virtual void Parse() = 0;
};
class StaticPool {
public:
    template<class T> static T& Get() {
        auto& table = tables_[typeid(T)];
        if (!table.data) {
            auto made = std::make_unique<T>();
            made->Parse();
            table = {std::move(made), [](IStatic& old) {
                         T fresh;
                         fresh.Parse();
                         static_cast<T&>(old) = std::move(fresh);
                     }};
        }
        return static_cast<T&>(*table.data);
    }
    static void Renew();  // after an update: all read their files anew, and stay where they are
    static void destory() { tables_.clear(); }

private:
    struct Table {
        std::unique_ptr<IStatic> data;
        void (*renew)(IStatic&) = nullptr;
    };
    static inline std::map<std::type_index, Table> tables_;
};

}
