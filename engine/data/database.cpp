#include "engine/data/database.h"
#include "engine/data/text.h"

#include <sqlite3.h>

namespace engine {

void Database::Release::operator()(sqlite3* connection) const { sqlite3_close_v2(connection); }
void Database::Release::operator()(sqlite3_stmt* statement) const { sqlite3_finalize(statement); }

int Database::Open(const std::string& path) {
    Close();
    if (path.empty()) return SQLITE_CANTOPEN;  // it would be a temporary database
    sqlite3* opened = nullptr;
    const int code = sqlite3_open_v2(path.c_str(), &opened, SQLITE_OPEN_READONLY, nullptr);
    connection_.reset(opened);
    if (code != Ok) Close();
    return code;
}
void Database::Close() {
    statement_ = nullptr;
    connection_ = nullptr;
}

// Not in double quotes: there an unknown name would pass for a text.
std::string Database::Name(const std::string& name) { return "`" + Replace(name, "`", "``") + "`"; }

int Database::Execute(const std::string& sql) {
    return connection_ ? sqlite3_exec(connection_.get(), sql.c_str(), nullptr, nullptr, nullptr) : SQLITE_MISUSE;
}

int Database::Prepare(const std::string& sql, const std::vector<Parameter>& parameters) {
    Finish();
    if (!connection_) return SQLITE_MISUSE;
    sqlite3_stmt* made = nullptr;
    int code = sqlite3_prepare_v2(connection_.get(), sql.c_str(), -1, &made, nullptr);
    statement_.reset(made);
    for (int i = 0; code == Ok && i < std::ssize(parameters); ++i)
        if (auto* text = std::get_if<std::string>(&parameters[i]))
            code = sqlite3_bind_text64(made, i + 1, text->data(), text->size(), SQLITE_TRANSIENT, SQLITE_UTF8);
        else code = sqlite3_bind_int64(made, i + 1, std::get<int64_t>(parameters[i]));
    if (code != Ok) Finish();
    return code;
}
int Database::Step() { return statement_ ? sqlite3_step(statement_.get()) : SQLITE_MISUSE; }

int Database::columnCount() const { return sqlite3_column_count(statement_.get()); }
int64_t Database::Integer(int column) const { return sqlite3_column_int64(statement_.get(), column); }
double Database::Number(int column) const { return sqlite3_column_double(statement_.get(), column); }
std::optional<std::string> Database::Text(int column) const {
    auto* text = reinterpret_cast<const char*>(sqlite3_column_text(statement_.get(), column));
    if (!text) return {};
    return std::string(text, size_t(sqlite3_column_bytes(statement_.get(), column)));
}

}
