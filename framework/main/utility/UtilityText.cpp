#include "engine/core/begins-anew.h"
#include "engine/core/clock.h"
#include "engine/data/codec.h"
#include "engine/data/text.h"
#include "framework/core/LuaEnvironment.h"
#include "framework/main/utility/Utility.h"

DESCRIBE(engine::List<engine::Value>) {}

namespace Dravo::Script {

uint64_t Utility::nNext = 1;
static const BeginsAnew numbers(Utility::nNext);

static const std::string& Given(const Utility::MaybeText& text) {
    if (!text) throw Error("a text expected, not nil");
    return *text;
}

uint32_t Utility::BKDRHash(const MaybeText& strToHash) {
    REPLACEABLE_STATIC(BKDRHash, strToHash);
    uint32_t h = 0;
    for (char16_t c : ToUtf16(Given(strToHash))) h = (h * 131 + c) % 32749;
    return h;
}

std::string Utility::Md5(const MaybeText& val) {
    REPLACEABLE_STATIC(Md5, val);
    return Hex(engine::Md5(Given(val)));
}

static std::string Encoded(const std::string& text, const std::string& encoding) {
    if (encoding == "utf-8") return text;
    if (encoding != "utf-16" && encoding != "utf-16be" && encoding != "ascii") throw Error("unknown encoding " + encoding);
    std::string bytes;
    for (char16_t c : ToUtf16(text)) {
        if (encoding == "utf-16") bytes += {char(c), char(c >> 8)};
        else if (encoding == "utf-16be") bytes += {char(c >> 8), char(c)};
        else bytes += c < 128 ? char(c) : '?';
    }
    return bytes;
}

std::string Utility::SHA1(const MaybeText& content) {
    REPLACEABLE_STATIC(SHA1, content);
    return SHA1(content, "utf-8");
}

std::string Utility::SHA1(const MaybeText& content, const std::string& encode) {
    REPLACEABLE_STATIC(SHA1, content, encode);
    try {
        return Hex(Sha1(Encoded(Given(content), Lower(encode))), true);
    } catch (const std::exception& e) {
        throw Error(std::string("SHA1加密出错：") + e.what());
    }
}

std::string Utility::NewGUID() {
    REPLACEABLE_STATIC(NewGUID);
    return Guid();
}

double Utility::GetNowMiliseconds() {
    REPLACEABLE_STATIC(GetNowMiliseconds);
    return double(Time::wallMilliseconds());
}

void Utility::SetSeed(uint64_t seed) {
    REPLACEABLE_STATIC(SetSeed, seed);
    nNext = seed;
}

double Utility::GenerateNum() {
    REPLACEABLE_STATIC(GenerateNum);
    nNext = nNext * 214013 + 2531011;
    return double(nNext >> 16 & 32767);
}

LuaTable Utility::IntToBiteArray(int64_t num) {
    REPLACEABLE_STATIC(IntToBiteArray, num);
    auto* lua = LuaEnvironment::LuaEnv();
    if (!lua) throw Error("there is no Lua state any more");
    auto table = lua->NewTable();
    for (int k = 0; k < 32; ++k) table.Set(k, int(num >> k & 1));
    return table;
}

Color Utility::HexToColor(const std::string& hex) {
    REPLACEABLE_STATIC(HexToColor, hex);
    if (hex.size() < 8) throw Error("a colour has eight hexadecimal digits, not \"" + hex + "\"");
    const auto parts = FromHex(hex.substr(0, 8));
    auto part = [&](size_t i) { return float(uint8_t(parts[i])) / 255; };
    return {part(0), part(1), part(2), part(3)};
}

int Utility::GetStringByteLen(const MaybeText& str) {
    REPLACEABLE_STATIC(GetStringByteLen, str);
    return int(Given(str).size());
}

std::string Utility::LimitString(int maxLength, const MaybeText& str) {
    REPLACEABLE_STATIC(LimitString, maxLength, str);
    if (maxLength < 0) throw Error("LimitString: a text can't be shorter than empty");
    const std::string& text = Given(str);
    size_t n = std::min(text.size(), size_t(maxLength));
    while (n > 0 && (text[n] & 0xc0) == 0x80) --n;  // whole characters, an emoji too
    return text.substr(0, n);
}

// Numbers between dots; where one version ends first, the longer one is higher.
bool Utility::VersionIsHigher(const std::string& left, const std::string& right) {
    REPLACEABLE_STATIC(VersionIsHigher, left, right);
    auto parts = [](const std::string& version) {
        auto all = Split(version, ".");
        std::erase(all, "");
        return all;
    };
    auto number = [](const std::string& part) {
        auto n = ToInteger(part);
        if (!n || *n != int32_t(*n)) throw Error("\"" + part + "\" is no part of a version");
        return *n;
    };
    const auto l = parts(left), r = parts(right);
    for (size_t i = 0; i < std::min(l.size(), r.size()); ++i) {
        const auto a = number(l[i]), b = number(r[i]);
        if (a != b) return a > b;
    }
    return l.size() > r.size();
}

// What is made of two units, like an emoji, comes whole at the place of the first; at that of the second there is nothing.
static std::string Characters(std::u16string_view text, size_t from, size_t count) {
    auto second = [&](size_t at) { return at < text.size() && (text[at] & 0xfc00) == 0xdc00; };
    const size_t end = count && second(from + count) ? from + count + 1 : from + count;
    if (count && second(from)) ++from;
    return FromUtf16(text.substr(from, end - from));
}

Utility::MaybeText Utility::GetCharInString(const MaybeText& str, int index) {
    REPLACEABLE_STATIC(GetCharInString, str, index);
    return GetSubString(str, index, 1);
}

Utility::MaybeText Utility::GetSubString(const MaybeText& str, int index, int count) {
    REPLACEABLE_STATIC(GetSubString, str, index, count);
    if (index < 1 || count < 0) throw Error(Format("no {} characters from position {}", count, index));
    const auto text = ToUtf16(Given(str));
    if (int64_t(index) + count - 1 > int64_t(text.size())) return {};
    return Characters(text, size_t(index - 1), size_t(count));
}

List<std::string> Utility::GetCharArray(const MaybeText& str) {
    REPLACEABLE_STATIC(GetCharArray, str);
    List<std::string> all;
    const auto text = ToUtf16(Given(str));
    for (size_t i = 0; i < text.size(); ++i) all.Add(Characters(text, i, 1));
    return all;
}

template<class T> static Value ListOf(int size) { return List<T>(size_t(size)); }
// Shared, as only these reach scripts as native ones: a table would not keep what is none at the end.
static Value ListOfAny(int size) { return std::make_shared<List<Value>>(size_t(size)); }

Value Utility::CreateInstance(const Value& t, int size) {
    REPLACEABLE_STATIC(CreateInstance, t, size);
    if (size < 0) throw Error("CreateInstance: a list can't be shorter than empty");
    static const std::map<std::string, Value (*)(int)> plain = {
        {"bool", ListOf<bool>},     {"byte", ListOf<uint8_t>},       {"int", ListOf<int>},
        {"uint", ListOf<uint32_t>}, {"long", ListOf<int64_t>},       {"float", ListOf<float>},
        {"double", ListOf<double>}, {"string", ListOf<std::string>}, {"object", ListOfAny}};
    static const std::map<const Class*, Value (*)(int)> records = {{&classOf<Vector2>, ListOf<Vector2>},
                                                                   {&classOf<Vector3>, ListOf<Vector3>},
                                                                   {&classOf<Vector4>, ListOf<Vector4>},
                                                                   {&classOf<Quaternion>, ListOf<Quaternion>},
                                                                   {&classOf<Color>, ListOf<Color>}};
    if (auto* name = t.If<std::string>())
        if (auto found = plain.find(*name); found != plain.end()) return found->second(size);
    if (auto* c = t.If<const Class*>(); c && *c) {
        if (auto found = records.find(*c); found != records.end()) return found->second(size);
        if ((*c)->isObject) return List<Ref<Object>>(size_t(size));
        if (!(*c)->values.empty()) return ListOf<int>(size);
        if (auto* record = (*c)->record; record && record->copy) {
            List<Value> list;
            while (list.count() < size) list.Add(Value(*record, MakeShared(*record)));
            return list;
        }
    }
    throw Error("CreateInstance: there are no lists of " + t.text());
}

}
