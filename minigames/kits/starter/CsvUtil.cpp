#include "minigames/kits/starter/CsvUtil.h"
#include "engine/data/text.h"
#include <fstream>

namespace starter {

// ---- text --------------------------------------------------------------------------------------------------------------------

static constexpr std::u16string_view spaces =
    u"\t\n\v\f\r \u0085\u00a0\u1680\u2000\u2001\u2002\u2003\u2004\u2005\u2006\u2007\u2008\u2009\u200a\u2028\u2029\u202f\u205f\u3000";

static std::string RemoveSpaces(std::string_view strValue) {
    auto text = ToUtf16(strValue);
    std::erase_if(text, [](char16_t c) { return spaces.find(c) != spaces.npos; });
    return FromUtf16(text);
}

static std::string TrimSpaces(std::string_view strValue) {
    auto text = ToUtf16(strValue);
    text.erase(text.find_last_not_of(spaces) + 1);
    text.erase(0, text.find_first_not_of(spaces));
    return FromUtf16(text);
}

// From UTF-16 or UTF-32: units of 2 or 4 bytes.
static std::string FromUnits(std::string_view bytes, size_t size, bool bigEndian) {
    std::u16string text;
    for (; bytes.size() >= size; bytes.remove_prefix(size)) {
        char32_t c = 0;
        for (size_t i = 0; i < size; ++i) c = c << 8 | uint8_t(bytes[bigEndian ? i : size - 1 - i]);
        if (c < 0x10000) text += char16_t(c);
        else if (c < 0x110000) text += {char16_t(0xd7c0 + (c >> 10)), char16_t(0xdc00 | (c & 0x3ff))};
        else text += u'\ufffd';
    }
    if (!bytes.empty()) text += u'\ufffd';
    return FromUtf16(text);
}

// By its byte-order mark; UTF-8 without one.
static std::string Decode(std::string_view bytes) {
    using namespace std::string_view_literals;
    if (bytes.starts_with("\xef\xbb\xbf")) return ValidUtf8(bytes.substr(3));
    if (bytes.starts_with("\xff\xfe\0\0"sv)) return FromUnits(bytes.substr(4), 4, false);
    if (bytes.starts_with("\0\0\xfe\xff"sv)) return FromUnits(bytes.substr(4), 4, true);
    if (bytes.starts_with("\xff\xfe")) return FromUnits(bytes.substr(2), 2, false);
    if (bytes.starts_with("\xfe\xff")) return FromUnits(bytes.substr(2), 2, true);
    return ValidUtf8(bytes);
}

// A line break at the very end begins no further line.
static List<std::string> Lines(std::string_view bytes) {
    auto lines = Split(Replace(Replace(Decode(bytes), "\r\n", "\n"), "\r", "\n"), "\n");
    if (lines.Last().empty()) lines.pop_back();
    return lines;
}

// ---- one line ----------------------------------------------------------------------------------------------------------------

// Where the cell that opens at `open` closes, or npos. A doubled quote belongs to the cell, unless no other quote can close it.
static size_t ClosingQuote(std::string_view line, size_t open) {
    size_t i = open + 1, lastPair = line.npos;
    for (; i < line.size(); ++i) {
        if (line[i] != '"') continue;
        if (i + 1 >= line.size() || line[i + 1] != '"') return i > open + 1 ? i : line.npos;
        if (i > open + 1) lastPair = i;
        ++i;
    }
    return lastPair;
}

List<std::string> CsvUtil::EnumerateCsvLine(std::string_view line) {
    List<std::string> cells;
    for (size_t i = 0; i < line.size();) {
        size_t end = std::min(line.find_first_of(",\r\n", i), line.size());
        size_t close = line[i] == '"' ? ClosingQuote(line, i) : line.npos;
        if (close == line.npos) {
            cells.emplace_back(line.substr(i, end - i));
        } else {
            cells.emplace_back(line.substr(i + 1, close - i - 1));
            end = close + 1;
        }
        i = end == i || line.substr(end, 1) == "," ? end + 1 : end;
    }
    return cells;
}

// ---- a cell's value --------------------------------------------------------------------------------------------------------------

[[noreturn]] static void Unfit(const std::string& cell, const char* what) { throw Error(Format("\"{}\" is no {}", cell, what)); }

static int ToInt(const std::string& cell) {
    std::string text = Lower(TrimSpaces(cell));
    size_t mark = text.starts_with('#') ? 1 : text.starts_with("0x") || text.starts_with("&h") ? 2 : 0;
    std::optional<int> value = mark ? Spelt<uint32_t>(text.substr(mark), 16) : std::optional<uint32_t>(Spelt<int>(text));
    if (!value) Unfit(cell, "whole number");
    return *value;
}

static float ToFloat(const std::string& cell) {
    std::string text = TrimSpaces(cell);
    auto value = Spelt<float>(text);
    if (!value || !std::isfinite(*value)) Unfit(cell, "number");
    return *value;
}

static bool ToBool(const std::string& cell) {
    std::string word = Lower(TrimSpaces(cell));
    if (word != "true" && word != "false") Unfit(cell, "truth value");
    return word == "true";
}

// Names or numbers, joined bit by bit.
static int64_t ToEnum(const std::string& cell, Class& enumeration) {
    auto& known = enumeration.Ready().values;
    int64_t value = 0;
    for (auto& part : Split(cell, ",")) {
        auto named = std::ranges::find(known, Lower(TrimSpaces(part)), [](const EnumValue& v) { return Lower(v.name); });
        value |= named == known.end() ? ToInt(part) : named->value;
    }
    return value;
}

static Value ParseString(const std::string& strValue, const Type& t) {
    switch (t.kind) {
    case Kind::Text: return strValue;
    case Kind::Int32: return ToInt(strValue);
    case Kind::Float: return ToFloat(strValue);
    case Kind::Bool: return ToBool(strValue);
    case Kind::Enum: return ToEnum(strValue, *t.cls);
    default: throw Error(Format("a member of this type can't be read from \"{}\"", strValue));
    }
}

// ---- columns and members ---------------------------------------------------------------------------------------------------------

// The members of a class in the order of their declaration, those of its bases first.
static List<const Field*> MembersOf(Class& c) {
    auto all = c.base ? MembersOf(*c.base) : List<const Field*>();
    for (auto& member : c.Ready().fields) all.Add(&member);
    return all;
}

// What a name sets: the first property and the first field that bear it, whatever their case.
static List<const Field*> MembersNamed(Class& c, std::string_view name) {
    List<const Field*> found;
    auto all = MembersOf(c);
    for (bool property : {true, false}) {
        auto first = std::ranges::find_if(all, [&](const Field* m) {
            return (property ? bool(m->set) : !m->get) && !(m->flags & Field::Static) && Lower(m->name) == Lower(name);
        });
        if (first != all.end()) found.Add(*first);
    }
    return found;
}

static bool SetField(const List<const Field*>& members, const std::string& val, void* destObject) {
    for (auto* member : members) {
        auto forSetter = member->set ? MakeShared(*member->type) : nullptr;
        void* to = forSetter ? forSetter.get() : member->Address(destObject);
        Assign(to, *member->type, ParseString(val, *member->type));
        if (forSetter) member->set->Call(destObject, &to, nullptr);
    }
    return !members.empty();
}

static std::string ConvertFieldName(std::string_view source) {
    auto parts = Split(source, "_");
    std::string name = "m_" + parts.Take(0);
    for (auto& part : parts) {
        if (part.empty()) throw Error(Format("the column {} has nothing behind an underscore", source));
        name += part == "array" ? "Text" : Upper(part.substr(0, 1)) + part.substr(1);
    }
    return name;
}

namespace {
struct Column {
    std::string name;  // as its member would be called
    int number;
    List<const Field*> members;  // looked up once a table
};
}

// In the order in which the names first come up; of two columns of one name the later one counts.
static List<Column> ParseHeader(std::string_view header, const CsvConfig& config, Class& row) {
    List<Column> columns;
    auto cells = CsvUtil::EnumerateCsvLine(header);
    for (int i = std::max(config.dataStartColumnNum, 0); i < cells.count(); ++i) {
        auto cell = RemoveSpaces(cells[i]);
        if (cell.starts_with('#')) continue;  // a note
        auto name = ConvertFieldName(cell);
        auto known = std::ranges::find(columns, name, &Column::name);
        if (known == columns.end()) columns.Add({name, i, MembersNamed(row, name)});
        else known->number = i;
    }
    return columns;
}

// False: no member was set.
static bool ParseLineToObject(std::string_view line, const List<Column>& fieldDefs, void* destObject, const CsvConfig& config) {
    auto cells = CsvUtil::EnumerateCsvLine(line);
    bool any = false;
    for (auto& column : fieldDefs) {
        if (column.number < cells.count()) any |= SetField(column.members, cells[column.number], destObject);
        else if (config.strict) LogWarning(Format("CsvUtil: error parsing line '{}': not enough fields", line));
    }
    return any;
}

// ---- reading ---------------------------------------------------------------------------------------------------------------------

List<std::shared_ptr<void>> CsvUtil::ReadRows(std::string_view datas, const CsvConfig& config, const Type& row) {
    if (config.fieldLineNum < 0 || config.fieldLineNum >= config.dataStartLineNum) return {};
    auto lines = Lines(datas);
    if (config.fieldLineNum >= lines.count()) throw Error("this table has no header");
    auto columns = ParseHeader(lines[config.fieldLineNum], config, *row.cls);
    List<std::shared_ptr<void>> rows;
    int i = config.dataStartLineNum;
    try {
        for (; i < lines.count(); ++i)
            if (auto made = MakeShared(row); ParseLineToObject(lines[i], columns, made.get(), config)) rows.Add(made);
    } catch (const Error& e) {
        throw Error(Format("line {}: {}", i + 1, e.what()));
    }
    return rows;
}

void CsvUtil::ReadMembers(std::string_view datas, Class& c, void* destObject) {
    for (auto& line : Lines(datas)) {
        if (line.starts_with('#')) continue;
        auto cells = EnumerateCsvLine(line);
        if (cells.count() < 2) LogWarning(Format("CsvUtil: ignoring line '{}': not enough fields", line));
        else SetField(MembersNamed(c, RemoveSpaces(cells[0])), cells[1], destObject);
    }
}

std::string CsvUtil::ReadAll(const Path& filename) {
    std::ifstream in(filename, std::ios::binary);
    if (!in) throw Error(Format("{} can't be read", filename.string()));
    return {std::istreambuf_iterator<char>(in), {}};
}

// ---- writing ---------------------------------------------------------------------------------------------------------------------

static constexpr const char* quotedChars = ",;\n";

static std::string ValueText(const Field& field, const void* obj) {
    std::string text = Value(*field.type, field.Address(const_cast<void*>(obj))).text();
    return text.find_first_of(quotedChars) == text.npos ? text : '"' + text + '"';
}

// One text for each field of the class; properties are left out.
static std::string JoinFields(Class& c, const char* between, const std::function<std::string(const Field&)>& textOf) {
    std::string text;
    int count = 0;
    for (auto* member : MembersOf(c))
        if (!member->get) text += (count++ ? between : "") + textOf(*member);
    return text;
}

std::string CsvUtil::MemberLines(Class& c, const void* obj) {
    return JoinFields(c, "\n", [&](const Field& field) { return Format("{},{}", field.name, ValueText(field, obj)); });
}

std::string CsvUtil::TableText(Class& c, const List<std::shared_ptr<void>>& objs) {
    std::string text = JoinFields(c, ",", &Field::name) + "\n";
    for (int i = 0; i < objs.count(); ++i)
        text += (i ? "\n" : "") + JoinFields(c, ",", [&](const Field& field) { return ValueText(field, objs[i].get()); });
    return text;
}

void CsvUtil::Write(const std::string& text, const Path& filename) {
    std::ofstream out(filename, std::ios::binary | std::ios::trunc);
    if (!(out << "\xef\xbb\xbf" << text << std::flush)) throw Error(Format("{} can't be written", filename.string()));
}

}
