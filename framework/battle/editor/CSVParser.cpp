/*
 * Turns CSV text into records keyed by column name, and writes them back. Both loaders cut the
 * text into lines for ParseLines, where lines marked with braces form the header: they supply the
 * column names and move bias, the index of the first data record. Header lines stay in parsedData
 * as records, so Save writes them out with the rest.
 */
#include "framework/battle/editor/CSVParser.h"
#include "engine/data/encoding.h"
#include "framework/core/FileEd.h"
#include <filesystem>
#include <fstream>

using namespace engine;

bool CSVParser::RecordData::AddColValue(int colIdx, const std::string& value, const Texts& colName) {
    if (colIdx >= colName.count()) {
        LogError(Format("添加第{}列失败，超出最大列:{}", colIdx, colName.count()));
        return false;
    }
    const std::string& name = colName[colIdx];
    // A name's first value sits in data until a second arrives, then moves to multiData ahead of
    // it. For columns id,tag,tag the row 1,a,b ends as data {id: 1} and multiData {tag: [a, b]}.
    if (auto first = data.extract(name)) multiData[name].Add(first.mapped());
    if (multiData.contains(name)) multiData[name].Add(value);
    else data[name] = value;
    return true;
}

std::string CSVParser::RecordData::ToString(const Texts& colNameSet) const {
    std::string line;
    std::map<std::string, int> seen;
    for (auto& name : colNameSet) {
        if (!seen.empty()) line += ',';
        const int index = seen[name]++;
        // The index counts how often this name has come up so far, so repeated columns take their
        // values in turn. A missing value leaves an empty cell: under id,tag,tag the row 1,a is
        // written as 1,a, with a comma at its end.
        line += index == 0 && data.contains(name) ? data.at(name) : (*this)(name, index);
    }
    return line;
}

// Gives "" for a column that holds several values in this record, as those have left data; ask for
// them with an index.
std::string CSVParser::RecordData::operator[](const std::string& key) const { return data.contains(key) ? data.at(key) : ""; }

std::string CSVParser::RecordData::operator()(const std::string& key, int index) const {
    return multiData.contains(key) && index >= 0 && index < multiData.at(key).count() ? multiData.at(key)[index] : "";
}

CSVParser::Record CSVParser::RecordFile::GetRecord(int rowIdx) const {
    if (rowIdx >= 0 && rowIdx < MaxRecord()) return parsedData[rowIdx + bias];
    LogError(Format("最大行数:{},行数越界:{}", MaxRecord(), rowIdx + 1));
    return nullptr;
}

List<CSVParser::Record> CSVParser::RecordFile::GetRecord(const std::string& column, const std::string& colValue) const {
    // Starts from all records, header lines included, and shares them with the file rather than
    // copying their contents.
    auto found = parsedData;
    std::erase_if(found, [&](auto& record) { return !record->data.contains(column) || record->data.at(column) != colValue; });
    return found;
}

void CSVParser::RecordFile::ClearRecord(bool bClearHeader) {
    // Has to precede the resize, which keeps the first bias records. The column names survive
    // either way.
    if (bClearHeader) bias = 0;
    parsedData.resize(bias);
}

bool CSVParser::RecordFile::ParseColName(const std::string& line, const std::string& match) {
    if (match.empty()) {
        LogError("格式错误，列名匹配失败");
        return false;
    }
    // Not an error: a line with another mark supplies no names but still counts as header, since
    // ParseLines has already moved bias past it.
    if (match.find("{name}") == match.npos) return false;
    auto names = Split(line, ",");
    names[0] = Replace(match, "{name}", "");
    colName.AddRange(names);
    return true;
}

// From the first opening brace to the last closing one, and on to the next comma; empty for a line of data.
static std::string HeaderMark(const std::string& line) {
    const size_t open = line.find('{'), close = line.rfind('}');
    if (open == line.npos || close == line.npos || close < open + 2) return "";
    return line.substr(open, line.find(',', close) - open);
}

static std::shared_ptr<CSVParser::RecordFile> ParseLines(const CSVParser::Texts& lines) {
    auto file = std::make_shared<CSVParser::RecordFile>();
    for (auto& line : lines) {
        auto record = std::make_shared<CSVParser::RecordData>();
        record->idx = file->parsedData.count() + 1;
        // The names must be known before the cells are added, as AddColValue files even the
        // header's own cells under them. For {name}id,tag the mark is {name}id and the first
        // column becomes id, while its cell keeps the mark for Save.
        if (const auto match = HeaderMark(line); !match.empty()) {
            file->bias = record->idx;
            file->ParseColName(line, match);
        }
        const auto cells = Split(line, ",");
        for (int i = 0; i < cells.count(); ++i) record->AddColValue(i, cells[i], file->colName);
        file->parsedData.Add(record);
    }
    return file;
}

static CSVParser::Texts LinesOf(std::string_view text) { return Split(Replace(WithoutByteOrderMark(text), "\r", ""), "\n"); }

// Tools that say GB2312 write letters that only its successor has.
static std::string Wider(const std::string& encoding) { return encoding == "GB2312" ? "GBK" : encoding; }

std::shared_ptr<CSVParser::RecordFile> CSVParser::Load(const std::string& filePath, const std::string& encodingName) {
    const std::string path = std::filesystem::absolute(filePath).lexically_normal();
    int size = 0;
    const auto bytes = Dravo::Common::FileEd::ReadAllBytes(path, size);
    if (!bytes) {
        LogError("文件不存在:" + path);
        return nullptr;
    }
    // Decoded before any splitting: in GBK the second byte of a letter can equal a brace, which
    // HeaderMark would take for a mark.
    const auto text = FromEncoding(std::string_view(*bytes).substr(0, size), Wider(encodingName));
    if (!text) {
        LogError(Format("{}: no encoding is called {}", path, encodingName));
        return nullptr;
    }
    auto lines = LinesOf(*text);
    if (!lines.empty() && lines.Last().empty()) lines.pop_back();  // what follows the last line's end
    return ParseLines(lines);
}

std::shared_ptr<CSVParser::RecordFile> CSVParser::LoadFileData(const std::string& strFileData) {
    if (strFileData.empty()) {
        LogError("文件内容为空");
        return nullptr;
    }
    auto lines = LinesOf(strFileData);
    // Drops every blank line, where Load drops just the last, so here idx may fall behind the
    // line's number in the text.
    std::erase(lines, "");
    return ParseLines(lines);
}

bool CSVParser::Save(const std::string& filePath, const RecordFile& recordFile, const std::string& encodingName) {
    std::string text;
    for (auto& record : recordFile.parsedData)
        text += (record == recordFile.parsedData[0] ? "" : "\r\n") + record->ToString(recordFile.colName);
    // Encoded before the file is opened, since opening empties it: text that can't be encoded
    // leaves the old file whole.
    const auto bytes = ToEncoding(text, Wider(encodingName));
    const char* failure = nullptr;
    if (!bytes) failure = "the text can't be written in this encoding";
    else if (!(std::ofstream(filePath, std::ios::binary) << *bytes << std::flush)) failure = "the file can't be written";
    if (failure) LogError(Format("保存:{}, 失败。{}", filePath, failure));
    else LogWarning("保存:" + filePath + ", 成功。");
    return !failure;
}
