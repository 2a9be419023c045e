#pragma once
#include "engine/core/list.h"
#include <map>
#include <memory>
#include <optional>

// The designers' tables: cells between commas, without quoting. Header lines hold a word in braces; "{name}" marks the one that
// names the columns, and a name may repeat.
class CSVParser {
public:
    using Texts = engine::List<std::string>;

    // One line.
    struct RecordData {
        int idx = 0;                              // its number, from 1
        std::map<std::string, std::string> data;  // the columns whose name occurs once
        std::map<std::string, Texts> multiData;   // the others

        bool AddColValue(int colIdx, const std::string& value, const Texts& colName);
        std::string ToString(const Texts& colNameSet) const;
        // Empty where there is none.
        std::string operator[](const std::string& key) const;
        std::string operator()(const std::string& key, int index) const;
    };
    using Record = std::shared_ptr<RecordData>;

    struct RecordFile {
        int bias = 0;  // the number of the last header line
        Texts colName;
        engine::List<Record> parsedData;  // header lines too

        Record GetRecord(int rowIdx) const;  // from 0, after the header
        engine::List<Record> GetRecord(const std::string& column, const std::string& colValue) const;
        int MaxRecord() const { return parsedData.count() - bias; }
        void ClearRecord(bool bClearHeader);
        bool ParseColName(const std::string& line, const std::string& match);
    };

    // None, with an error in the log, when there is nothing to read.
    static std::shared_ptr<RecordFile> Load(const std::string& filePath, const std::string& encodingName);
    static std::shared_ptr<RecordFile> LoadFileData(const std::string& strFileData);
    static bool Save(const std::string& filePath, const RecordFile& recordFile, const std::string& encodingName);
};
