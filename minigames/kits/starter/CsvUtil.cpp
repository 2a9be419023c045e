#include "minigames/kits/starter/CsvUtil.h"
#include "engine/data/text.h"
#include <charconv>
#include <fstream>

namespace starter {

// ---- text --------------------------------------------------------------------------------------------------------------------

static bool IsSpace(char32_t c) {
    return (c >= 9 && c <= 13) || c == ' ' || c == 0x85 || c == 0xa0 || c == 0x1680 || (c >= 0x2000 && c <= 0x200a) || c == 0x2028 || c == 0x2029 ||
           c == 0x202f || c == 0x205f || c == 0x3000;
}
// The character at i, and how many bytes it has; the text is valid UTF-8.
static std::pair<char32_t, size_t> At(std::string_view s, size_t i) {
    auto c = static_cast<unsigned char>(s[i]);
    size_t length = c < 0x80 ? 1 : c < 0xe0 ? 2 : c < 0xf0 ? 3 : 4;
    char32_t v = length == 1 ? c : c & (0x7f >> length);
    for (size_t k = 1; k < length && i + k < s.size(); ++k) v = v << 6 | (s[i + k] & 0x3f);
    return {v, std::min(length, s.size() - i)};
}
std::string CsvUtil::RemoveSpaces(std::string_view s) {
    std::string kept;
    for (size_t i = 0; i < s.size();) {
        auto [c, length] = At(s, i);
        if (!IsSpace(c)) kept += s.substr(i, length);
        i += length;
    }
    return kept;
}
static std::string_view TrimSpaces(std::string_view s) {
    size_t first = s.size(), last = 0;
    for (size_t i = 0; i < s.size();) {
        auto [c, length] = At(s, i);
        if (!IsSpace(c)) first = std::min(first, i), last = i + length;
        i += length;
    }
    return first < last ? s.substr(first, last - first) : std::string_view();
}

// By its byte-order mark; UTF-8 without one.
static std::string Decode(std::string_view bytes) {
    auto starts = [&](std::string_view mark) { return bytes.starts_with(mark); };
    auto units = [&](size_t skip, size_t size, bool bigEndian) {
        std::u16string text;
        for (size_t i = skip; i + size <= bytes.size(); i += size) {
            char32_t v = 0;
            for (size_t k = 0; k < size; ++k) v |= char32_t(static_cast<unsigned char>(bytes[i + k])) << 8 * (bigEndian ? size - 1 - k : k);
            if (v >= 0x10000 && v < 0x110000) text += char16_t(0xd7c0 + (v >> 10)), text += char16_t(0xdc00 | (v & 0x3ff));
            else text += v < 0x10000 ? char16_t(v) : u'\ufffd';
        }
        return FromUtf16(text);
    };
    using namespace std::string_view_literals;
    if (starts("\xef\xbb\xbf")) return ValidUtf8(bytes.substr(3));
    if (starts("\xff\xfe\0\0"sv)) return units(4, 4, false);
    if (starts("\0\0\xfe\xff"sv)) return units(4, 4, true);
    if (starts("\xff\xfe")) return units(2, 2, false);
    if (starts("\xfe\xff")) return units(2, 2, true);
    return ValidUtf8(bytes);
}

static std::vector<std::string_view> Lines(std::string_view text) {
    std::vector<std::string_view> lines;
    while (!text.empty()) {
        size_t end = std::min(text.find_first_of("\r\n"), text.size());
        lines.push_back(text.substr(0, end));
        text.remove_prefix(std::min(end + (text.substr(end, 2) == "\r\n" ? 2 : 1), text.size()));
    }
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

std::vector<std::string> CsvUtil::EnumerateCsvLine(std::string_view line) {
    std::vector<std::string> cells;
    for (size_t i = 0; i < line.size();) {
        size_t end;
        if (line[i] == ',' || line[i] == '\r' || line[i] == '\n') {
            cells.emplace_back();
            ++i;
            continue;
        }
        if (size_t close = line[i] == '"' ? ClosingQuote(line, i) : line.npos; close != line.npos) {
            cells.emplace_back(line.substr(i + 1, close - i - 1));
            end = close + 1;
        } else {
            end = std::min(line.find_first_of(",\r\n", i), line.size());
            cells.emplace_back(line.substr(i, end - i));
        }
        i = end < line.size() && line[end] == ',' ? end + 1 : end;
    }
    return cells;
}

// Letters follow the same rules in every country.
std::string CsvUtil::ConvertFieldName(std::string_view source) {
    auto parts = Split(source, "_");
    std::string name = "m_" + (parts.empty() ? "" : parts[0]);
    for (int i = 1; i < parts.count(); ++i) {
        if (parts[i].empty()) throw Error(Format("the column {} has nothing behind an underscore", source));
        if (parts[i] == "array") name += "Text";
        else name += Upper(parts[i].substr(0, 1)) + parts[i].substr(1);
    }
    return name;
}

CsvUtil::Columns CsvUtil::ParseHeader(std::string_view header, const CsvConfig& config) {
    Columns columns;
    auto cells = EnumerateCsvLine(header);
    for (int i = std::max(config.dataStartColumnNum, 0); i < int(cells.size()); ++i) {
        auto cell = TrimSpaces(cells[size_t(i)]);
        if (cell.starts_with('#')) continue;       // a note
        auto name = ConvertFieldName(RemoveSpaces(cell));
        auto there = std::find_if(columns.begin(), columns.end(), [&](auto& c) { return c.first == name; });
        if (there == columns.end()) columns.emplace_back(name, i);
        else there->second = i;
    }
    return columns;
}

// ---- cells into members --------------------------------------------------------------------------------------------------------

[[noreturn]] static void Unfit(const std::string& text, const char* what) { throw Error(Format("\"{}\" is no {}", text, what)); }

static int ToInt(const std::string& text) {
    std::string_view s = TrimSpaces(text);
    size_t hex = s.starts_with('#') ? 1 : s.starts_with("0x") || s.starts_with("0X") || s.starts_with("&h") || s.starts_with("&H") ? 2 : 0;
    s.remove_prefix(hex ? hex : s.size() > 1 && s[0] == '+' && s[1] != '-');
    uint32_t bits = 0;
    int value = 0;
    auto end = hex ? std::from_chars(s.data(), s.data() + s.size(), bits, 16) : std::from_chars(s.data(), s.data() + s.size(), value);
    if (s.empty() || end.ec != std::errc() || end.ptr != s.data() + s.size()) Unfit(text, "whole number");
    return hex ? int(bits) : value;
}
static double ToFloat(const std::string& text, bool single) {
    std::string_view s = TrimSpaces(text), digits = s;
    if (s.starts_with('+')) digits = s = s.substr(1);
    else if (s.starts_with('-')) digits = s.substr(1);
    double value = 0;
    float narrow = 0;
    auto end = single ? std::from_chars(s.data(), s.data() + s.size(), narrow) : std::from_chars(s.data(), s.data() + s.size(), value);
    if (digits.empty() || !(std::isdigit(static_cast<unsigned char>(digits[0])) || digits[0] == '.') || end.ec != std::errc() || end.ptr != s.data() + s.size())
        Unfit(text, "number");
    return single ? narrow : value;
}
static int64_t ToEnum(const std::string& text, const Type& t) {
    int64_t value = 0;
    for (auto& part : Split(text, ",")) {
        std::string name = Lower(TrimSpaces(part));
        auto& names = t.cls->Ready().values;
        auto found = std::find_if(names.begin(), names.end(), [&](auto& v) { return Lower(v.name) == name; });
        value |= found == names.end() ? ToInt(part) : found->value;
    }
    return value;
}

void CsvUtil::ParseString(const std::string& s, const Type& t, void* to) {
    switch (t.kind) {
    case Kind::Text: *static_cast<std::string*>(to) = s; return;
    case Kind::Int32: *static_cast<int*>(to) = ToInt(s); return;
    case Kind::Float: *static_cast<float*>(to) = float(ToFloat(s, true)); return;
    case Kind::Double: *static_cast<double*>(to) = ToFloat(s, false); return;
    case Kind::Bool: {
        std::string word = Lower(TrimSpaces(s));
        if (word != "true" && word != "false") Unfit(s, "truth value");
        *static_cast<bool*>(to) = word == "true";
        return;
    }
    case Kind::Enum: {
        int64_t v = ToEnum(s, t);
        std::memcpy(to, &v, t.size);
        return;
    }
    default: throw Error(Format("a member of this type can't be read from \"{}\"", s));
    }
}

static const Field* FindMember(Class& c, const std::string& lowerName, bool property) {
    for (auto* k = &c.Ready(); k; k = k->base)
        for (auto& f : k->fields) if (bool(f.get) == property && (!property || f.set) && Lower(f.name) == lowerName) return &f;
    return nullptr;
}

bool CsvUtil::SetField(std::string_view fieldName, const std::string& val, Class& c, void* destObject) {
    std::string name = Lower(fieldName);
    auto* property = FindMember(c, name, true);
    auto* field = FindMember(c, name, false);
    if (property) {
        auto& t = *property->type;
        alignas(16) char value[sizeof(std::string)] = {};
        void* arguments[] = {value, nullptr};
        if (t.size > sizeof value) throw Error(Format("{} can't be read from a table", property->name));
        if (t.make) t.make(value);
        ParseString(val, t, value);
        property->set->Call(destObject, arguments, nullptr);
        if (t.drop) t.drop(value);
    }
    if (field) ParseString(val, *field->type, field->Address(destObject));
    return property || field;
}

bool CsvUtil::ParseLineToObject(std::string_view line, const Columns& fieldDefs, Class& c, void* destObject, const CsvConfig& config) {
    auto cells = EnumerateCsvLine(line);
    bool any = false;
    for (auto& [name, column] : fieldDefs) {
        if (column < int(cells.size())) any |= SetField(name, cells[size_t(column)], c, destObject);
        else if (config.strict) LogWarning(Format("CsvUtil: error parsing line '{}': not enough fields", line));
    }
    return any;
}

// ---- tables --------------------------------------------------------------------------------------------------------------------

std::vector<std::shared_ptr<void>> CsvUtil::Read(std::string_view datas, const CsvConfig& config, Class& c, std::shared_ptr<void> (*make)()) {
    std::string text = Decode(datas);
    auto lines = Lines(text);
    std::vector<std::shared_ptr<void>> rows;
    if (config.fieldLineNum < 0 || config.fieldLineNum >= config.dataStartLineNum) return rows;
    if (config.fieldLineNum >= int(lines.size())) throw Error("this table has no header");
    auto columns = ParseHeader(lines[size_t(config.fieldLineNum)], config);
    for (size_t i = size_t(config.dataStartLineNum); i < lines.size(); ++i) {
        auto row = make();
        if (ParseLineToObject(lines[i], columns, c, row.get(), config)) rows.push_back(std::move(row));
    }
    return rows;
}

void CsvUtil::ReadObject(std::string_view datas, Class& c, void* destObject) {
    std::string text = Decode(datas);
    for (auto line : Lines(text)) {
        if (line.starts_with('#')) continue;
        auto cells = EnumerateCsvLine(line);
        if (cells.size() < 2) LogWarning(Format("CsvUtil: ignoring line '{}': not enough fields", line));
        else SetField(RemoveSpaces(cells[0]), cells[1], c, destObject);
    }
}

static std::vector<const Field*> PublicFields(Class& c) {
    std::vector<const Field*> all;
    if (c.Ready().base) all = PublicFields(*c.base);
    for (auto& f : c.fields) if (!f.get) all.push_back(&f);
    return all;
}
static std::string ValueText(const Field& f, const void* obj) {
    std::string text = Value(*f.type, f.Address(const_cast<void*>(obj))).text();
    if (f.type->kind == Kind::Text) text = *static_cast<const std::string*>(f.Address(const_cast<void*>(obj)));
    return text.find_first_of(",;\n") == text.npos ? text : '"' + text + '"';
}

std::string CsvUtil::WriteObject(Class& c, const void* obj) {
    std::string text;
    for (auto* f : PublicFields(c)) text += (text.empty() ? "" : "\n") + std::string(f->name) + "," + ValueText(*f, obj);
    return text;
}
std::string CsvUtil::WriteObjects(Class& c, const std::vector<const void*>& objs) {
    auto fields = PublicFields(c);
    std::string text;
    for (size_t i = 0; i < fields.size(); ++i) text += (i ? "," : "") + std::string(fields[i]->name);
    for (auto* o : objs) {
        text += '\n';
        for (size_t i = 0; i < fields.size(); ++i) text += (i ? "," : "") + ValueText(*fields[i], o);
    }
    return text + (objs.empty() ? "\n" : "");
}

std::string CsvUtil::ReadAll(const std::filesystem::path& file) {
    std::ifstream in(file, std::ios::binary);
    if (!in) throw Error(Format("{} can't be read", file.string()));
    return {std::istreambuf_iterator<char>(in), {}};
}
void CsvUtil::SaveFile(const std::filesystem::path& file, const std::string& text) {
    std::ofstream out(file, std::ios::binary | std::ios::trunc);
    if (!(out << "\xef\xbb\xbf" << text)) throw Error(Format("{} can't be written", file.string()));
}

}
