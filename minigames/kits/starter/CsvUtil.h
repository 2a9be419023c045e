#pragma once
#include "engine/core/describe.h"
#include <filesystem>

// Reads comma-separated tables into described records: the column point_rank_min fills the member m_pointRankMin, whatever
// its case. A game keeps its own rows and takes the rest from here:
//
//     struct LevelStaticItem : StaticItem { int m_winPoint = 0; };
//     using LevelStatic = StaticTable<LevelStaticItem>;             StaticTable.h
namespace starter {
using namespace engine;

struct CsvConfig {
    bool strict = true;                            // a line too short for a column is worth a warning
    int fieldLineNum = 0;                          // the header's line
    int dataStartLineNum = 4;                      // where the rows begin; the lines between are notes
    int dataStartColumnNum = 2;                    // the first column that is read
};

class CsvUtil {
public:
    using Columns = std::vector<std::pair<std::string, int>>;  // member and column, as first named

    static CsvConfig CreateConfig(bool strict, int fieldLineNum, int startLineNum, int startColumnNum) {
        return {strict, fieldLineNum, startLineNum, startColumnNum};
    }

    // From the bytes of a table. Throws Error for a cell that its member can't take.
    template<class T> static List<std::shared_ptr<T>> LoadObjects(std::string_view datas, const CsvConfig& config = {}) {
        List<std::shared_ptr<T>> rows;
        for (auto& r : Read(datas, config, classOf<T>, [] { return std::static_pointer_cast<void>(std::make_shared<T>()); })) rows.Add(std::static_pointer_cast<T>(r));
        return rows;
    }
    template<class T> static List<std::shared_ptr<T>> LoadObjectsOf(const std::filesystem::path& file, const CsvConfig& config = {}) {
        return LoadObjects<T>(ReadAll(file), config);
    }
    // Lines of "member,value" into one record, and back.
    template<class T> static void LoadObject(std::string_view datas, T& destObject) { ReadObject(datas, classOf<T>, &destObject); }
    template<class T> static std::string SaveObject(const T& obj) { return WriteObject(classOf<T>, &obj); }
    template<class T> static std::string SaveObjects(const List<std::shared_ptr<T>>& objs) {
        std::vector<const void*> all;
        for (auto& o : objs) all.push_back(o.get());
        return WriteObjects(classOf<T>, all);
    }
    static void SaveFile(const std::filesystem::path& file, const std::string& text);          // with a byte-order mark

    static std::vector<std::string> EnumerateCsvLine(std::string_view line);
    static std::string RemoveSpaces(std::string_view strValue);
    static std::string ConvertFieldName(std::string_view source);
    static Columns ParseHeader(std::string_view header, const CsvConfig& config);
    static bool ParseLineToObject(std::string_view line, const Columns& fieldDefs, Class& c, void* destObject, const CsvConfig& config);
    static bool SetField(std::string_view fieldName, const std::string& val, Class& c, void* destObject);
    static void ParseString(const std::string& strValue, const Type& t, void* to);

private:
    static std::vector<std::shared_ptr<void>> Read(std::string_view datas, const CsvConfig& config, Class& c, std::shared_ptr<void> (*make)());
    static void ReadObject(std::string_view datas, Class& c, void* destObject);
    static std::string WriteObject(Class& c, const void* obj);
    static std::string WriteObjects(Class& c, const std::vector<const void*>& objs);
    static std::string ReadAll(const std::filesystem::path& file);
};

}
