/*
 * Turns comma-separated text into rows of fields and back, converting from and to a named
 * encoding. Read passes the lines that aren't empty to ParseLine, and Write joins what
 * GetCSVFormatLine makes of each row. Failed conversions and bad quoting throw.
 */
#include "minigames/games/grow_fight_demolish/castrevo/CSVManager.h"
#include "engine/core/log.h"
#include "engine/data/encoding.h"
#include "engine/data/text.h"
#include <fstream>

namespace Castrevo {

List<CSVManager::Row> CSVManager::Read(const std::filesystem::path& filePath, const std::string& encoding) {
    std::ifstream file(filePath, std::ios::binary);
    auto text = FromEncoding(std::string(std::istreambuf_iterator<char>(file), {}), encoding);
    if (!file || !text) throw Error(Format("{} can't be read as {}", filePath.string(), encoding));
    List<Row> rows;
    for (auto& line : Split(WithoutByteOrderMark(*text), "\r\n"))
        if (!line.empty()) rows.Add(ParseLine(line));
    return rows;
}

void CSVManager::Write(const std::filesystem::path& filePath, const std::string& encoding, const List<Row>& rows) {
    std::string text;
    for (auto& row : rows) text += GetCSVFormatLine(row);
    auto bytes = ToEncoding(text, encoding);
    if (!bytes || !(std::ofstream(filePath, std::ios::binary) << *bytes << std::flush))
        throw Error(Format("{} can't be written as {}", filePath.string(), encoding));
}

void CSVManager::Debug(const List<Row>& rows) {
    for (auto& row : rows)
        for (auto& field : row) LogWarning(field);
}

std::string CSVManager::GetCSVFormat(const std::string& field) {
    // Only a comma brings quotes, and then the quotes inside are doubled: a,"b becomes "a,""b".
    return field.find(',') == field.npos ? field : '"' + Replace(field, "\"", "\"\"") + '"';
}

std::string CSVManager::GetCSVFormatLine(const Row& fields) {
    // The first field stands outside the loop because it has no comma before it, so a row needs at
    // least one field.
    std::string line = GetCSVFormat(fields[0]);
    for (int i = 1; i < fields.count(); ++i) line += ',' + GetCSVFormat(fields[i]);
    return line + "\r\n";
}

CSVManager::Row CSVManager::ParseLine(std::string_view line) {
    if (line.empty()) return {"", ""};
    Row fields{""};
    bool atStart = true, quoted = false, goesOn = false;
    auto nextField = [&] {
        fields.Add("");
        atStart = true;
        quoted = false;
    };
    for (size_t i = 0; i < line.size(); ++i) {
        const char c = line[i];
        const bool last = i + 1 == line.size();
        // A quote opens a quoted field only as its first character. Inside one, a quote looks at
        // the next character: a comma ends the field, a second quote adds one, anything else
        // throws. So a,"b""c" gives a and b"c.
        if (std::exchange(atStart, false) && c == '"') quoted = true;
        else if (!quoted && c == _csvSeparator) nextField();
        else if (!quoted || c != '"') {
            fields.Last() += c;
            goesOn = quoted && last;
        } else if (last) break;
        else if (line[++i] == _csvSeparator) nextField();
        else if (line[i] == '"') fields.Last() += c;
        else throw Error("格式错误，错误的双引号转义");
    }
    if (_trimColumns)
        for (auto& field : fields) field = std::string(Trim(field));
    // The line ended inside quotes, so its line break belongs to the field. It is added after
    // trimming, which would take it away.
    if (goesOn) fields.Last() += "\r\n";
    return fields;
}

}
