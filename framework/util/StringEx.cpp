#include "framework/util/StringEx.h"

#include "engine/core/engine.h"
#include "engine/data/jobs.h"
#include "engine/data/text.h"

#include <bit>

namespace Dravo::Base {

std::atomic<int> StringEx::frameCount = 0;
std::atomic<float> StringEx::realtimeSinceStartup = 0;

// The game's clock is the main thread's; the others print this copy.
static std::atomic<float> gameTime = 0;
static const AtStage noteTime(Stage::Input, [] { gameTime = Time::appTime(); });

static double SinceFirstLine() {
    static const int64_t first = Time::wallMilliseconds();
    return double(Time::wallMilliseconds() - first) / 1000;
}

std::string StringEx::GetLogStr(const List<Value>& args) {
    REPLACEABLE_STATIC(GetLogStr, args);
    std::string line;
    for (const Value& value : args) {
        if (&value != &args.front()) line += '\t';
        line += value ? value.text() : "null";
    }
    return line;
}

void StringEx::print(const Value& ob, const List<Value>& args) {
    REPLACEABLE_STATIC(print, ob, args);
    LogInfo(engine::Format("{}:{}", OnMainThread() ? float(Time::appTime()) : gameTime.load(), GetLogStr(args)));
}

void StringEx::printA(const Value& ob, const List<Value>& args) {
    REPLACEABLE_STATIC(printA, ob, args);
    MainThread::Post([ob, args] { print(ob, args); });
}

void StringEx::PrintError(const Value& ob, const List<Value>& args) {
    REPLACEABLE_STATIC(PrintError, ob, args);
    LogError(engine::Format("{}:{}", SinceFirstLine(), GetLogStr(args)));
}

void StringEx::PrintThread(const Value& ob, const List<Value>& args) {
    REPLACEABLE_STATIC(PrintThread, ob, args);
    LogInfo(engine::Format("{}:{}", SinceFirstLine(), GetLogStr(args)));
}

static FormatValue ToFormat(const Value& value, std::string& text) {
    switch (value ? value.type()->kind : Kind::None) {
    case Kind::None: return "";
    case Kind::Bool: return *static_cast<const bool*>(value.data());
    case Kind::Float: return *static_cast<const float*>(value.data());
    case Kind::Double: return *static_cast<const double*>(value.data());
    case Kind::Int8:
    case Kind::Int16:
    case Kind::Int32:
    case Kind::UInt8:
    case Kind::UInt16:
    case Kind::UInt32: return int64_t(value.number());
    case Kind::Int64: return *static_cast<const int64_t*>(value.data());
    case Kind::UInt64: return *static_cast<const uint64_t*>(value.data());
    default: return text = value.text();
    }
}

std::string StringEx::Format(const std::string& format, const List<Value>& args) {
    REPLACEABLE_STATIC(Format, format, args);
    if (args.empty()) return format;
    std::vector<std::string> texts(args.size());
    std::vector<FormatValue> values;
    for (size_t i = 0; i < args.size(); ++i) values.push_back(ToFormat(args[i], texts[i]));
    return FillValues(format, values.data(), values.size());
}

bool StringEx::IsNullOrWhiteSpace(const std::string& str) {
    REPLACEABLE_STATIC(IsNullOrWhiteSpace, str);
    constexpr std::u16string_view blanks = u" \t\n\v\f\r\x85\xa0\u1680\u2028\u2029\u202f\u205f\u3000";
    return std::ranges::all_of(ToUtf16(str), [&](char16_t c) { return (c >= 0x2000 && c <= 0x200a) || blanks.find(c) != blanks.npos; });
}

std::string StringEx::Append(const std::string& a, const std::string& b, const std::string& c) {
    REPLACEABLE_STATIC(Append, a, b, c);
    return a + b + c;
}

bool StringEx::CEndsWith(const std::string& str, const std::string& value) {
    REPLACEABLE_STATIC(CEndsWith, str, value);
    return !value.empty() && str.ends_with(value);
}

int StringEx::ToInt(const std::string& str) {
    REPLACEABLE_STATIC(ToInt, str);
    auto number = ToInteger(str);
    return number && *number == int(*number) ? int(*number) : 0;
}

bool StringEx::IsUTFBOM(const std::string& bytes) {
    REPLACEABLE_STATIC(IsUTFBOM, bytes);
    return bytes.starts_with("\xef\xbb\xbf");
}

bool StringEx::IsUTF8Bytes(const std::string& data) {
    REPLACEABLE_STATIC(IsUTF8Bytes, data);
    int rest = 0;  // bytes that still belong to the character
    for (unsigned char byte : data) {
        const int ones = std::countl_one(byte);
        if (rest > 0) {
            if (ones != 1) return false;
            --rest;
        } else {
            if (ones == 1 || ones > 6) return false;
            rest = std::max(ones - 1, 0);
        }
    }
    if (rest) throw Error("非预期的byte格式");
    return true;
}

std::optional<std::string> StringEx::GetEncode(const std::string& bytes) {
    REPLACEABLE_STATIC(GetEncode, bytes);
    if (IsUTF8Bytes(bytes) || IsUTFBOM(bytes)) return "utf-8";
    if (bytes.starts_with("\xff\xfe\x41")) return "utf-16";
    if (bytes.starts_with(std::string_view("\xfe\xff\0", 3))) return "utf-16BE";
    return {};
}

}

// Scripts call these on any value, which isn't looked at.
DESCRIBE(Dravo::Base::StringEx) {
    using C = Dravo::Base::StringEx;
    using Print = void(const engine::Value&, const engine::List<engine::Value>&);
    METHOD(print, static_cast<Print*>(C::print))
    METHOD(PrintError, static_cast<Print*>(C::PrintError))
    METHOD(PrintThread, static_cast<Print*>(C::PrintThread))
    METHODS(printA, PrintEditor)
    METHODS(GetLogStr, Format, Append, IsNullOrWhiteSpace, ToInt, CEndsWith, IsUTFBOM, IsUTF8Bytes, GetEncode)
    GETTER(frameCount, [] { return C::frameCount.load(); })
    GETTER(realtimeSinceStartup, [] { return C::realtimeSinceStartup.load(); })
}
