#include "framework/util/StringEx.h"

#include "engine/core/clock.h"
#include "engine/data/jobs.h"

#include <bit>
#include <charconv>
#include <chrono>

namespace Dravo::Base {

std::atomic<int> StringEx::frameCount = 0;
std::atomic<float> StringEx::realtimeSinceStartup = 0;

static double SinceFirstLine() {
    static const auto first = std::chrono::steady_clock::now();
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - first).count();
}

std::string StringEx::GetLogStr(const List<Value>& args) {
    std::string line;
    for (const Value& value : args) {
        if (&value != &args.front()) line += '\t';
        line += value ? value.text() : "null";
    }
    return line;
}
void StringEx::print(const List<Value>& args) { LogInfo(engine::Format("{}:{}", Time::gameTime(), GetLogStr(args))); }
void StringEx::printA(const List<Value>& args) { MainThread::Post([args] { print(args); }); }
void StringEx::PrintError(const List<Value>& args) { LogError(engine::Format("{}:{}", SinceFirstLine(), GetLogStr(args))); }
void StringEx::PrintThread(const List<Value>& args) { LogInfo(engine::Format("{}:{}", SinceFirstLine(), GetLogStr(args))); }

std::string StringEx::Format(const std::string& format, const List<Value>& args) {
    std::string out;
    for (size_t i = 0; i < format.size(); ++i) {
        size_t number = 0;
        const char* end = format.data() + format.size();
        if (format[i] == '{') {
            auto [after, error] = std::from_chars(format.data() + i + 1, end, number);
            if (error == std::errc() && after != end && *after == '}') {
                if (args[number]) out += args[number].text();
                i = after - format.data();
                continue;
            }
        }
        out += format[i];
        if ((format[i] == '{' || format[i] == '}') && i + 1 < format.size() && format[i + 1] == format[i]) ++i;       // doubled: itself
    }
    return out;
}

bool StringEx::IsNullOrWhiteSpace(std::string_view str) { return str.find_first_not_of(" \t\r\n\v\f") == std::string_view::npos; }

int StringEx::ToInt(std::string_view str) {
    str = str.substr(std::min(str.find_first_not_of(" \t\r\n"), str.size()));
    str = str.substr(0, str.find_last_not_of(" \t\r\n") + 1);
    if (str.starts_with('+')) str.remove_prefix(1);
    int number = 0;
    auto [end, error] = std::from_chars(str.data(), str.data() + str.size(), number);
    return error == std::errc() && end == str.data() + str.size() ? number : 0;
}

bool StringEx::IsUTF8Bytes(std::string_view data) {
    int rest = 0;                              // bytes that still belong to the character
    for (unsigned char byte : data) {
        const int ones = std::countl_one(byte);
        if (rest > 0) {
            if (ones != 1) return false;
            --rest;
        } else if (ones == 1 || ones > 6) return false;
        else if (ones) rest = ones - 1;
    }
    if (rest) throw Error("非预期的byte格式");
    return true;
}

std::string StringEx::GetEncode(std::string_view bytes) {
    if (IsUTF8Bytes(bytes) || IsUTFBOM(bytes)) return "utf-8";
    if (bytes.starts_with("\xff\xfe\x41")) return "utf-16";
    if (bytes.starts_with(std::string_view("\xfe\xff\0", 3))) return "utf-16BE";
    return "";
}

}

// Scripts call these on any value, which isn't looked at.
DESCRIBE(Dravo::Base::StringEx) {
    using C = Dravo::Base::StringEx;
    using Values = engine::List<engine::Value>;
    METHOD(print, [](const engine::Value&, const Values& args) { C::print(args); })
    METHOD(printA, [](const engine::Value&, const Values& args) { C::printA(args); })
    METHOD(PrintError, [](const engine::Value&, const Values& args) { C::PrintError(args); })
    METHOD(PrintThread, [](const engine::Value&, const Values& args) { C::PrintThread(args); })
    METHOD(PrintEditor, [](const engine::Value&, const Values& args) { C::PrintEditor(args); })
    METHODS(GetLogStr, Format, Append)
    METHOD(IsNullOrWhiteSpace, [](const std::string& s) { return C::IsNullOrWhiteSpace(s); })
    METHOD(ToInt, [](const std::string& s) { return C::ToInt(s); })
    METHOD(CEndsWith, [](const std::string& s, const std::string& value) { return C::CEndsWith(s, value); })
    METHOD(IsUTFBOM, [](const std::string& s) { return C::IsUTFBOM(s); })
    METHOD(IsUTF8Bytes, [](const std::string& s) { return C::IsUTF8Bytes(s); })
    METHOD(GetEncode, [](const std::string& s) { return C::GetEncode(s); })
    auto frame = +[] { return C::frameCount.load(); };
    auto time = +[] { return C::realtimeSinceStartup.load(); };
    engine::MakeProperty<Self>(c, "frameCount", 0, frame, frame, 0);
    engine::MakeProperty<Self>(c, "realtimeSinceStartup", 0, time, time, 0);
}
