#include "engine/data/json.h"
#include "engine/core/log.h"
#include <algorithm>
#include <charconv>
#include <cmath>
#include <iterator>
#include <limits>
#include <nlohmann/json.hpp>
#include <utf8.h>

namespace engine {

namespace {

const Json none;

// Deep enough for every document that a person or a program writes on purpose; each level costs the reader's stack some bytes
// when the document is destroyed or written.
constexpr size_t deepest = 200;

// The library tells its events no line. It reads through this iterator, which notes how far it has come.
struct Reading {
    using iterator_category = std::forward_iterator_tag;
    using value_type = char;
    using difference_type = std::ptrdiff_t;
    using pointer = const char*;
    using reference = const char&;

    const char* at = nullptr;
    const char** furthest = nullptr;

    reference operator*() const { return *at; }
    Reading& operator++() {
        *furthest = ++at;
        return *this;
    }
    Reading operator++(int) {
        Reading old = *this;
        ++*this;
        return old;
    }
    bool operator==(const Reading& other) const { return at == other.at; }
};

class Builder : public nlohmann::json_sax<nlohmann::json> {
public:
    Builder(std::string_view text, std::string_view file) : furthest(text.data()), file(file), counted(text.data()) {}

    const char* furthest;
    Json root;

    bool null() override { return Put(nullptr); }
    bool boolean(bool value) override { return Put(value); }
    bool number_integer(number_integer_t value) override { return PutNumber(int64_t(value)); }
    bool number_unsigned(number_unsigned_t value) override { return PutNumber(value); }
    bool number_float(number_float_t value, const string_t&) override { return PutNumber(value); }
    bool string(string_t& value) override { return Put(std::move(value)); }
    bool binary(binary_t&) override { return false; }
    bool start_object(size_t) override { return Open(Json::object()); }
    bool start_array(size_t) override { return Open(Json::list()); }
    bool end_object() override { return Close(); }
    bool end_array() override { return Close(); }
    bool key(string_t& value) override {
        name = std::move(value);
        return true;
    }

    bool parse_error(size_t, const std::string&, const nlohmann::detail::exception& error) override {
        std::string_view text = error.what();  // "[json.exception.parse_error.101] parse error at line 1, column 2: …"
        for (auto mark : {std::string_view("] "), std::string_view(": ")})
            if (size_t at = text.find(mark); at != text.npos && (mark != ": " || text.starts_with("parse error at")))
                text.remove_prefix(at + 2);
        Fail(Line(true), text);
    }

private:
    std::string_view file;
    const char* counted;
    int lines = 1;
    std::string name;
    struct Level {
        Json value;
        std::string name;
    };
    std::vector<Level> open;

    // A number ends where the character behind it has been read, which may be a line's end.
    int Line(bool readOneMore = false) {
        const char* end = furthest;
        if (readOneMore && end > counted && end[-1] == '\n') --end;
        lines += int(std::count(counted, end, '\n'));
        counted = end;
        return lines;
    }

    [[noreturn]] void Fail(int line, std::string_view text) { throw Error(Format("{}:{}: {}", file, line, text)); }

    bool PutNumber(Json value) { return Put(std::move(value), true); }

    bool Put(Json value, bool readOneMore = false) {
        value.line = Line(readOneMore);
        return Place(std::move(value), std::move(name));
    }

    bool Place(Json value, std::string name) {
        if (open.empty()) root = std::move(value);
        else if (open.back().value.isList()) open.back().value.Add(std::move(value));
        else open.back().value.Append(std::move(name), std::move(value));
        return true;
    }

    bool Open(Json value) {
        value.line = Line();
        if (open.size() == deepest) Fail(value.line, "nested too deeply");
        open.push_back({std::move(value), std::move(name)});
        return true;
    }

    bool Close() {
        Level done = std::move(open.back());
        open.pop_back();
        return Place(std::move(done.value), std::move(done.name));
    }
};

void WriteText(std::string& out, const std::string& text) {
    std::string mended;
    if (!utf8::is_valid(text)) utf8::replace_invalid(text.begin(), text.end(), std::back_inserter(mended));
    out += '"';
    for (char c : mended.empty() ? text : mended) {
        switch (c) {
        case '"': out += "\\\""; break;
        case '\\': out += "\\\\"; break;
        case '\n': out += "\\n"; break;
        case '\r': out += "\\r"; break;
        case '\t': out += "\\t"; break;
        case '\b': out += "\\b"; break;
        case '\f': out += "\\f"; break;
        default:
            if (uint8_t(c) >= 0x20) out += c;
            else (out += c < 0x10 ? "\\u000" : "\\u001") += "0123456789abcdef"[c & 15];
        }
    }
    out += '"';
}

void WriteNumber(std::string& out, auto value) {
    if constexpr (std::is_floating_point_v<decltype(value)>)
        if (!std::isfinite(value)) {
            out += "null";
            return;
        }
    char text[32];
    std::string_view written(text, size_t(std::to_chars(text, text + sizeof text, value).ptr - text));
    out += written;
    if (std::is_floating_point_v<decltype(value)> && written.find_first_of(".e") == written.npos) out += ".0";
}

void WriteValue(std::string& out, const Json& json, int indent, int level) {
    auto line = [&](int level) {
        if (indent) (out += '\n').append(size_t(indent * level), ' ');
    };
    if (json.isList() || json.isObject()) {
        bool list = json.isList();
        out += list ? '[' : '{';
        for (size_t i = 0; i < json.size(); ++i) {
            if (i) out += ',';
            line(level + 1);
            if (!list) {
                WriteText(out, json.members()[i].name);
                out += indent ? ": " : ":";
            }
            WriteValue(out, list ? json.items()[i] : json.members()[i].value, indent, level + 1);
        }
        if (json.size()) line(level);
        out += list ? ']' : '}';
    } else out += json.Write();
}

}

Json Json::Parse(std::string_view text, std::string_view file) {
    if (text.find_first_not_of(" \t\r\n") == text.npos) return {};
    Builder builder(text, file);
    Reading begin{text.data(), &builder.furthest}, end{text.data() + text.size(), &builder.furthest};
    nlohmann::json::sax_parse(begin, end, &builder, nlohmann::json::input_format_t::json, true, true);
    return std::move(builder.root);
}

std::string Json::Write(int indent) const {
    std::string out;
    switch (value.index()) {
    case 0: out = "null"; break;
    case 1: out = std::get<bool>(value) ? "true" : "false"; break;
    case 2: WriteNumber(out, std::get<int64_t>(value)); break;
    case 3: WriteNumber(out, std::get<double>(value)); break;
    case 4: WriteNumber(out, std::get<float>(value)); break;
    case 5: WriteText(out, std::get<std::string>(value)); break;
    case 8: WriteNumber(out, std::get<uint64_t>(value)); break;
    default: WriteValue(out, *this, indent, 0);
    }
    return out;
}

Json::Kind Json::kind() const {
    static constexpr Kind kinds[] = {Kind::Null, Kind::Bool, Kind::Number, Kind::Number, Kind::Number,
                                     Kind::Text, Kind::List, Kind::Object, Kind::Number};
    return kinds[value.index()];
}

bool Json::boolean(bool otherwise) const {
    auto* is = std::get_if<bool>(&value);
    return is ? *is : otherwise;
}

int64_t Json::integer(int64_t otherwise) const {
    if (auto* whole = std::get_if<int64_t>(&value)) return *whole;
    if (!isNumber()) return otherwise;
    double d = number();
    return d >= 0x1p63 ? std::numeric_limits<int64_t>::max() : d >= -0x1p63 ? int64_t(d) : std::numeric_limits<int64_t>::min();
}

uint64_t Json::natural() const {
    if (auto* large = std::get_if<uint64_t>(&value)) return *large;
    if (auto* whole = std::get_if<int64_t>(&value)) return uint64_t(std::max<int64_t>(*whole, 0));
    const double d = number();
    return d >= 0x1p64 ? std::numeric_limits<uint64_t>::max() : d >= 0x1p63 ? uint64_t(d) : uint64_t(std::max<int64_t>(integer(), 0));
}

double Json::number(double otherwise) const {
    if (auto* real = std::get_if<double>(&value)) return *real;
    if (auto* single = std::get_if<float>(&value)) return *single;
    if (auto* whole = std::get_if<int64_t>(&value)) return double(*whole);
    if (auto* large = std::get_if<uint64_t>(&value)) return double(*large);
    return otherwise;
}

const std::string& Json::text() const {
    static const std::string empty;
    auto* text = std::get_if<std::string>(&value);
    return text ? *text : empty;
}

std::string Json::text(std::string_view otherwise) const { return isText() ? text() : std::string(otherwise); }

const std::vector<Json>& Json::items() const {
    static const std::vector<Json> empty;
    auto* items = std::get_if<std::vector<Json>>(&value);
    return items ? *items : empty;
}

const std::vector<Json::Member>& Json::members() const {
    static const std::vector<Member> empty;
    auto* members = std::get_if<std::vector<Member>>(&value);
    return members ? *members : empty;
}

size_t Json::size() const { return items().size() + members().size(); }

const Json& Json::operator[](size_t index) const {
    auto& list = items();
    return index < list.size() ? list[index] : none;
}

const Json& Json::operator[](std::string_view name) const {
    auto& all = members();
    auto found = std::find_if(all.rbegin(), all.rend(), [&](const Member& member) { return member.name == name; });
    return found == all.rend() ? none : found->value;
}

bool Json::Has(std::string_view name) const { return &(*this)[name] != &none; }

Json& Json::Add(Json item) {
    if (!isList()) *this = list();
    std::get<std::vector<Json>>(value).push_back(std::move(item));
    return *this;
}

Json& Json::Set(std::string_view name, Json member) {
    if (Has(name)) {
        const_cast<Json&>((*this)[name]) = std::move(member);
        return *this;
    }
    return Append(std::string(name), std::move(member));
}

Json& Json::Remove(std::string_view name) {
    if (auto* all = std::get_if<std::vector<Member>>(&value)) std::erase_if(*all, [&](const Member& m) { return m.name == name; });
    return *this;
}

Json& Json::Append(std::string name, Json member) {
    if (!isObject()) *this = object();
    std::get<std::vector<Member>>(value).push_back({std::move(name), std::move(member)});
    return *this;
}

bool Json::operator==(const Json& other) const {
    if (isNumber() && other.isNumber() && value.index() != other.value.index()) return number() == other.number();
    return value == other.value;
}

}
