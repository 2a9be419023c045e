#ifndef ENGINE_CORE_LOG_H
#define ENGINE_CORE_LOG_H
#include <cstdio>
#include <functional>
#include <stdexcept>
#include <string>
#include <string_view>

namespace engine {

// What a caller did wrong or can't get. Whoever calls a hook, callback, routine or script logs it and goes on.
struct Error : std::runtime_error {
    using std::runtime_error::runtime_error;
    ~Error() override;
};

// An ordinary error reads like any other, but belongs to normal play: it counts neither for the exit status nor in tests.
enum class LogLevel { Info, Warning, Error, OrdinaryError };

void Log(LogLevel level, std::string_view text);  // from any thread
inline void LogInfo(std::string_view text) { Log(LogLevel::Info, text); }
inline void LogWarning(std::string_view text) { Log(LogLevel::Warning, text); }
inline void LogError(std::string_view text) { Log(LogLevel::Error, text); }
inline void LogOrdinaryError(std::string_view text) { Log(LogLevel::OrdinaryError, text); }
void LogError(std::string_view what, const std::exception& e);  // "what: its text"
int LoggedErrors();                                             // since the start

// Hears every entry, on the thread that logs it; what it logs itself goes to the other places only. Threads take turns, unless it hears
// them `atOnce`: only then may it wait for another thread, as scripts do.
using LogListener = std::function<void(LogLevel, std::string_view text)>;
int AddLogListener(LogListener listener, bool atOnce = false);
void RemoveLogListener(int id);
void LogToOutput(bool on);  // standard output, on at first
bool LogEnabled();
void LogEnabled(bool on);  // off: nothing is shown or heard, but errors still count. One of the Settings

// Runs f; an error ends it alone and is logged behind `what`.
template<class F> bool Guarded(std::string_view what, F&& f) {
    try {
        f();
        return true;
    } catch (const std::exception& e) {
        LogError(what, e);
        return false;
    }
}

// Format("{} of {}", 3, name): each {} takes the next value; {:.2f} and the like follow printf. A plain {} prints a number by the
// fewest digits that read back equal.
struct FormatValue {
    enum { Text, Bool, Signed, Unsigned, Float, Double } kind;
    std::string_view text;
    union {
        long long i;
        unsigned long long u;
        double f;
    };

    FormatValue(std::string_view t) : kind(Text), text(t), i(0) {}
    FormatValue(const std::string& t) : kind(Text), text(t), i(0) {}
    FormatValue(const char* t) : kind(Text), text(t), i(0) {}
    FormatValue(const char& c) : kind(Text), text(&c, 1), i(0) {}
    FormatValue(bool b) : kind(Bool), u(b) {}
    template<class T>
    requires std::is_arithmetic_v<T> || std::is_enum_v<T> FormatValue(T v) {
        if constexpr (std::is_floating_point_v<T>) {
            kind = sizeof v == 4 ? Float : Double;
            f = v;
        } else if constexpr (std::is_unsigned_v<T>) {
            kind = Unsigned;
            u = v;
        } else {
            kind = Signed;
            i = static_cast<long long>(v);
        }
    }
};
std::string FormatValues(std::string_view format, const FormatValue* values, size_t count);
template<class... A> std::string Format(std::string_view format, const A&... a) {
    const FormatValue values[] = {FormatValue(a)..., FormatValue(0)};
    return FormatValues(format, values, sizeof...(A));
}

}

#endif
