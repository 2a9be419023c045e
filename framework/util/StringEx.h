#pragma once

#include "engine/core/describe.h"

#include <atomic>
#include <optional>
#include <string>
#include <string_view>

namespace Dravo::Base {
using namespace engine;

// The name of an enumeration's value, or its number: scripts may pass any.
template<class T> std::string EnumText(T value) {
    const char* name = EnumName(value);
    return name ? name : std::to_string(int64_t(value));
}

// Lines for the log with a time in front, and small helpers for texts.
class StringEx {
public:
    // Of the present frame, for other threads.
    static std::atomic<int> frameCount;
    static std::atomic<float> realtimeSinceStartup;

    // The values' texts joined by tabs. print shows the game time, the others the time since their first line.
    // Scripts call them on any value, `ob`, which isn't printed.
    static void print(const Value& ob, const List<Value>& args);
    static void printA(const Value& ob, const List<Value>& args);  // from other threads: handed to the main one
    static void PrintError(const Value& ob, const List<Value>& args);
    static void PrintThread(const Value& ob, const List<Value>& args);
    static void PrintEditor(const Value&, const List<Value>&) {}  // there is no editor
    static std::string GetLogStr(const List<Value>& args);
    template<class... A> static void print(const A&... a) { print(Value(), List<Value>{Value(a)...}); }
    template<class... A> static void PrintError(const A&... a) { PrintError(Value(), List<Value>{Value(a)...}); }
    template<class... A> static void PrintThread(const A&... a) { PrintThread(Value(), List<Value>{Value(a)...}); }

    static std::string Format(const std::string& format, const List<Value>& args);  // "{0} of {1}"
    static bool IsNullOrWhiteSpace(const std::string& str);
    static int ToInt(const std::string& str);  // 0 for what is no number
    static std::string Append(const std::string& a, const std::string& b, const std::string& c = "");
    static bool CEndsWith(const std::string& str, const std::string& value);

    static bool IsUTFBOM(const std::string& bytes);
    static bool IsUTF8Bytes(const std::string& data);                       // throws Error when it ends inside a character
    static std::optional<std::string> GetEncode(const std::string& bytes);  // "utf-8", "utf-16" or "utf-16BE", if it can be told
};

}
