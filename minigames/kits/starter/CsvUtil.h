#pragma once
#include "engine/core/describe.h"
#include <filesystem>
#include <ostream>

// Reads comma-separated tables into described records: the column point_rank_min fills the member m_pointRankMin, whatever
// its case, and the same way in every country. Games use it through StaticTable.h.
namespace starter {
using namespace engine;

struct CsvConfig {
    bool strict = true;          // a line too short for a column is worth a warning
    int fieldLineNum = 0;        // the header's line
    int dataStartLineNum = 4;    // where the rows begin; the lines between are notes
    int dataStartColumnNum = 2;  // the first column that is read
};

// Whatever can't be read or written throws Error.
class CsvUtil {
public:
    template<class T> using Rows = List<std::shared_ptr<T>>;
    using Path = std::filesystem::path;

    static CsvConfig CreateConfig(bool strict, int fieldLineNum, int startLineNum, int startColumnNum) {
        return {strict, fieldLineNum, startLineNum, startColumnNum};
    }

    // A table, from its bytes or its file.
    template<class T> static Rows<T> LoadObjects(std::string_view datas, const CsvConfig& config) {
        Rows<T> rows;
        for (auto& row : ReadRows(datas, config, typeOf<T>)) rows.Add(std::static_pointer_cast<T>(row));
        return rows;
    }
    template<class T> static Rows<T> LoadObjects(const std::same_as<Path> auto& filename, const CsvConfig& config) {
        return LoadObjects<T>(ReadAll(filename), config);
    }

    // One record, from lines of "member,value".
    template<class T> static void LoadObject(std::string_view datas, T& destObject) { ReadMembers(datas, classOf<T>, &destObject); }
    template<class T> static void LoadObject(const std::same_as<Path> auto& filename, T& destObject) {
        LoadObject(ReadAll(filename), destObject);
    }

    // The other way, to a stream or a file. The header holds the members' own names.
    template<class T> static void SaveObject(const T& obj, auto&& to) { Write(MemberLines(classOf<T>, &obj), to); }
    template<class T> static void SaveObjects(const Rows<T>& objs, auto&& to) {
        Write(TableText(classOf<T>, {objs.begin(), objs.end()}), to);
    }

    static List<std::string> EnumerateCsvLine(std::string_view line);

private:
    static List<std::shared_ptr<void>> ReadRows(std::string_view datas, const CsvConfig& config, const Type& row);
    static void ReadMembers(std::string_view datas, Class& c, void* destObject);
    static std::string MemberLines(Class& c, const void* obj);
    static std::string TableText(Class& c, const List<std::shared_ptr<void>>& objs);
    static std::string ReadAll(const Path& filename);
    static void Write(const std::string& text, std::ostream& w) { w << text; }
    static void Write(const std::string& text, const Path& filename);  // with a byte-order mark
};

}
