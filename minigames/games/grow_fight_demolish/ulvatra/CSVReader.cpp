#include "minigames/games/grow_fight_demolish/ulvatra/CSVReader.h"
#include "engine/data/text.h"

namespace Ulvatra {
using namespace engine;

static bool IsWhiteSpace(char16_t c) {
    constexpr std::u16string_view Others = u" \t\n\r\f\v\x85\xa0\x1680\x2028\x2029\x202f\x205f\x3000";
    return (c >= 0x2000 && c <= 0x200a) || Others.find(c) != Others.npos;
}

List<List<std::string>> CSVReader::ParseCSV(std::string_view bytes) {
    enum class ParsingMode { None, OutQuote, InQuote };
    using enum ParsingMode;
    const std::u16string text = ToUtf16(WithoutByteOrderMark(bytes));
    List<List<std::string>> rows;
    List<std::string> row;
    std::u16string cell;
    auto mode = OutQuote;
    bool rowStart = false;
    auto endCell = [&] {
        row.Add(FromUtf16(cell));
        cell.clear();
    };
    auto endRow = [&] {
        endCell();
        rows.Add(std::exchange(row, {}));
        rowStart = true;
    };

    for (size_t i = 0; i < text.size(); ++i) {
        const char16_t c = text[i];
        if (rowStart && IsWhiteSpace(c)) continue;  // also the line feed after a carriage return
        rowStart = false;
        const bool last = i + 1 == text.size();
        if (mode == InQuote) {
            if (c != '"') cell += c;
            else if (!last && text[i + 1] == '"') cell += text[++i];
            else mode = OutQuote;
        } else if (last && IsWhiteSpace(c) && row.empty() && cell.empty()) return rows;
        else if (c == '"' && !last) mode = InQuote;
        else if (c == ',') endCell();
        else if (c == '\r' || c == '\n') endRow();
        else cell += c;
    }
    if (!text.empty() && !rowStart) endRow();
    return rows;
}

}
