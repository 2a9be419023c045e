#include "minigames/kits/brain_teaser/original/assets/Tables.h"
#include "minigames/kits/brain_teaser/original/assets/Resources.h"

namespace tqHalcyra::Plugins::Vorsane::VuCore {

static std::map<std::string, std::shared_ptr<SQLite>> databases;  // by name
static List<std::shared_ptr<SQLite>> openDatabases;

static const AtStage tablesStopped(Stage::Stopped, [] {
    SQLite::CloseAll();
    StaticPool::destory();
});

std::shared_ptr<SQLite> SQLite::Create(const std::string& name) {
    if (auto known = databases.find(name); known != databases.end()) return known->second;
    auto made = std::make_shared<SQLite>();
    made->name_ = name;
    if (!made->Init()) return {};
    openDatabases.Add(made);
    return databases[name] = made;
}
bool SQLite::Init() {
    const std::string path = FileUtils.FullPathForFilename(name_);
    if (path.empty()) return false;
    const bool opened = data.Open(path) == Database::Ok;
    if (!opened) LogWarning("SQLite can not open " + name_);
    return opened;
}

void SQLite::Close() {
    data.Close();
    std::erase_if(databases, [&](auto& each) { return each.second.get() == this; });
    std::erase_if(openDatabases, [&](auto& each) { return each.get() == this; });
}
void SQLite::Pause() {
    data.Close();
    paused_ = true;
}
void SQLite::Resume() {
    if (std::exchange(paused_, false)) Init();
}
void SQLite::PauseAll() {
    for (auto& each : openDatabases) each->Pause();
}
void SQLite::ResumAll() {
    for (auto& each : openDatabases) each->Resume();
}
void SQLite::CloseAll() {
    for (auto& each : std::exchange(openDatabases, {})) each->data.Close();
    databases.clear();
}
void SQLite::RemoveSingleDB(const std::string& name) { databases.erase(name); }

void StaticPool::Renew() {
    SQLite::PauseAll();
    SQLite::ResumAll();
    for (auto& [type, table] : tables_)
        if (table.data) Guarded(type.name(), [&] { table.renew(*table.data); });
}

// ---- reading -----------------------------------------------------------------------------------------------------------------------

std::shared_ptr<SQLiteStaticReader> SQLiteStaticReader::Create(const std::string& database) {
    auto made = std::make_shared<SQLiteStaticReader>();
    made->Init(database);
    return made;
}
bool SQLiteStaticReader::Init(const std::string& database) {
    data_ = SQLite::Create(database);
    return data_ != nullptr;
}
void SQLiteStaticReader::Close() {
    if (auto data = std::exchange(data_, nullptr)) data->Close();
}

bool SQLiteStaticReader::OpenTable(const std::string& table) {
    if (!data_) return false;
    data_->data.Finish();
    columns_ = 0;
    table_ = table;
    return true;
}

bool SQLiteStaticReader::Select(const std::string& table, const std::string& where, const std::vector<Database::Parameter>& values) {
    column_ = columns_ = 0;
    if (!data_ || data_->data.Prepare("select rowid, * from " + Database::Name(table) + where, values) != Database::Ok) return false;
    columns_ = data_->data.columnCount();
    return true;
}
int SQLiteStaticReader::GetTableRowCount() {
    if (!data_ || data_->data.Prepare("select count(*) from " + Database::Name(table_)) != Database::Ok) return 0;
    columns_ = 1;
    return ReadNextRow() ? NextIntColumn() : 0;
}
bool SQLiteStaticReader::ReadAtIndex(const std::string& table, int index) {
    return Select(table, " where rowid = ?", {index + int64_t(1)}) && ReadNextRow();
}
bool SQLiteStaticReader::PreReadAtIndex(const std::string& table, int index, int more) {
    const int64_t first = index + int64_t(1);
    return Select(table, " where rowid between ? and ?", {first, first + more});
}
bool SQLiteStaticReader::ReadByKey(const std::string& table, const std::string& column, const std::string& value) {
    return ReadByComboKey(table, {{column, value}}) && ReadNextRow();
}
bool SQLiteStaticReader::ReadByComboKey(const std::string& table, const ComboKey& key) {
    std::string where;
    std::vector<Database::Parameter> values;
    for (auto& [column, value] : key) {
        where += (where.empty() ? " where " : " and ") + Database::Name(column) + " = ?";
        values.push_back(value);
    }
    if (!key.empty()) return Select(table, where, values);
    column_ = columns_ = 0;
    if (data_) data_->data.Finish();  // else the last selection would go on
    return false;
}
void SQLiteStaticReader::AddComboKey(const std::string& column, const std::string& value) {
    auto known = std::ranges::find(comboKey_, column, &ComboKey::value_type::first);
    if (known != comboKey_.end()) known->second = value;
    else comboKey_.emplace_back(column, value);
}

bool SQLiteStaticReader::ReadNextRow() {
    column_ = 0;
    return data_ && data_->data.Step() == Database::Row;
}

}
