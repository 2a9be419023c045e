#pragma once
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <variant>
#include <vector>

struct sqlite3;
struct sqlite3_stmt;

namespace engine {

// An SQLite file, opened for reading, with one statement at a time. Calls answer with SQLite's own result codes.
//
//     if (db.Open(path) == db.Ok && db.Prepare("select * from " + db.Name(table) + " where id = ?", {id}) == db.Ok)
//         while (db.Step() == db.Row) Use(db.Text(0));
class Database {
public:
    static constexpr int Ok = 0, Row = 100, Done = 101;
    using Parameter = std::variant<int64_t, std::string>;

    int Open(const std::string& path);
    void Close();
    explicit operator bool() const { return bool(connection_); }
    static std::string Name(const std::string& name);  // of a table or a column, quoted for a statement

    int Execute(const std::string& sql);                                                 // one without results
    int Prepare(const std::string& sql, const std::vector<Parameter>& parameters = {});  // ends the one before
    int Step();
    void Finish() { statement_ = nullptr; }

    // Of the current row; 0 or none where there is nothing.
    int columnCount() const;
    int64_t Integer(int column) const;
    double Number(int column) const;
    std::optional<std::string> Text(int column) const;

private:
    struct Release {
        void operator()(sqlite3*) const;
        void operator()(sqlite3_stmt*) const;
    };
    std::unique_ptr<sqlite3, Release> connection_;
    std::unique_ptr<sqlite3_stmt, Release> statement_;
};

}
