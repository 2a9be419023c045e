#pragma once

#include "engine/core/describe.h"

#include <atomic>
#include <string>
#include <string_view>

namespace Dravo::Base {
using namespace engine;

// Lines for the log with a time in front, and small helpers for texts.
class StringEx {
public:
    // Of the present frame, for other threads.
    static std::atomic<int> frameCount;
    static std::atomic<float> realtimeSinceStartup;

    // The values' texts joined by tabs. print shows the game time, the others the time since their first line.
    static void print(const List<Value>& args);
    static void printA(const List<Value>& args);             // from other threads: handed to the main one
    static void PrintError(const List<Value>& args);
    static void PrintThread(const List<Value>& args);
    static void PrintEditor(const List<Value>&) {}           // there is no editor
    static std::string GetLogStr(const List<Value>& args);
    template<class... A> requires (sizeof...(A) > 0) static void print(const A&... a) { print(List<Value>{Value(a)...}); }
    template<class... A> requires (sizeof...(A) > 0) static void PrintError(const A&... a) { PrintError(List<Value>{Value(a)...}); }
    template<class... A> requires (sizeof...(A) > 0) static void PrintThread(const A&... a) { PrintThread(List<Value>{Value(a)...}); }

    static std::string Format(const std::string& format, const List<Value>& args);            // "{0} of {1}"
    static bool IsNullOrWhiteSpace(std::string_view str);
    static int ToInt(std::string_view str);                  // 0 for what is no number
    static std::string Append(const std::string& a, const std::string& b) { return a + b; }
    static bool CEndsWith(std::string_view str, std::string_view value) { return !value.empty() && str.ends_with(value); }

    static bool IsUTFBOM(std::string_view bytes) { return bytes.starts_with("\xef\xbb\xbf"); }
    static bool IsUTF8Bytes(std::string_view data);          // throws Error when it ends inside a character
    static std::string GetEncode(std::string_view bytes);    // "utf-8", "utf-16", "utf-16BE", or "" when it can't be told
};

}
