#include "engine/core/log.h"
#include "engine/core/engine.h"
#include <atomic>
#include <charconv>
#include <cmath>
#include <mutex>
#include <vector>

namespace engine {

static std::recursive_mutex logMutex;
struct Listener {
    int id;
    LogListener hear;
    bool atOnce;
};
static std::vector<Listener> listeners;
static std::atomic<int> errors = 0;
static bool toOutput = true;
static std::atomic<bool> logEnabled = true;
static const Setting logKept([] { return [on = LogEnabled()] { LogEnabled(on); }; });

Error::~Error() = default;

// The listeners that run on this thread, each called by the one before: none hears itself.
struct Listening {
    int id;
    const Listening* before;
};
static thread_local const Listening* listening = nullptr;
static bool Listens(int id) {
    for (auto* l = listening; l; l = l->before)
        if (l->id == id) return true;
    return false;
}
static void Tell(const std::vector<Listener>& all, bool atOnce, LogLevel level, std::string_view text) {
    for (auto& one : all) {
        if (one.atOnce != atOnce || Listens(one.id)) continue;
        const Listening now{one.id, listening};
        listening = &now;
        Guarded("a listener of the log", [&] { one.hear(level, text); });
        listening = now.before;
    }
}

void Log(LogLevel level, std::string_view text) {
    static const char* const names[] = {"info", "warning", "error", "error"};
    if (level == LogLevel::Error) ++errors;
    if (!logEnabled) return;
    std::unique_lock lock(logMutex);
    if (toOutput) {  // each line begins with the level, those of a traceback too
        std::string out;
        for (size_t at = 0; at <= text.size();) {
            size_t end = std::min(text.find('\n', at), text.size());
            out.append(names[int(level)]).append(" ").append(text.substr(at, end - at)).append("\n");
            at = end + 1;
        }
        std::fwrite(out.data(), 1, out.size(), stdout);
        std::fflush(stdout);
    }
    const auto all = listeners;
    Tell(all, false, level, text);
    lock.unlock();
    Tell(all, true, level, text);
}
void LogError(std::string_view what, const std::exception& e) { LogError(Format("{}: {}", what, e.what())); }
int LoggedErrors() { return errors; }
bool LogEnabled() { return logEnabled; }
void LogEnabled(bool on) { logEnabled = on; }
void LogToOutput(bool on) {
    std::lock_guard lock(logMutex);
    toOutput = on;
}
int AddLogListener(LogListener listener, bool atOnce) {
    static int last = 0;
    std::lock_guard lock(logMutex);
    listeners.push_back({++last, std::move(listener), atOnce});
    return last;
}
void RemoveLogListener(int id) {
    std::lock_guard lock(logMutex);
    std::erase_if(listeners, [&](auto& l) { return l.id == id; });
}

// 0.1, 12000000, 1E+20
template<class T> static std::string Shortest(T v) {
    if (std::isnan(v)) return "NaN";
    if (std::isinf(v)) return v > 0 ? "Infinity" : "-Infinity";
    char text[64];
    T size = std::abs(v);
    bool plain = size == 0 || (size >= T(1e-5) && size < T(1e15));
    std::string out(text, std::to_chars(text, std::end(text), v, plain ? std::chars_format::fixed : std::chars_format::scientific).ptr);
    if (!plain) out[out.find('e')] = 'E';
    return out;
}

std::string FormatValues(std::string_view format, const FormatValue* values, size_t count) {
    std::string out;
    size_t next = 0;
    for (size_t i = 0; i < format.size(); ++i) {
        size_t end = format[i] == '{' ? format.find('}', i) : std::string_view::npos;
        if (end == std::string_view::npos || next == count) {
            out += format[i];
            continue;
        }
        std::string spec(format.substr(i + 1, end - i - 1));
        if (!spec.empty() && spec[0] != ':') {  // plain text in braces
            out += format[i];
            continue;
        }
        if (!spec.empty()) spec.erase(0, 1);
        auto& v = values[next++];
        const char letter = !spec.empty() && std::isalpha((unsigned char)spec.back()) ? spec.back() : 0;
        if (letter) spec.pop_back();
        auto print = [&](const char* kind, auto number) {
            char text[400];
            int n = std::snprintf(text, sizeof text, ("%" + spec + kind).c_str(), number);
            out.append(text, size_t(std::min(n, int(sizeof text) - 1)));
        };
        switch (v.kind) {
        case FormatValue::Text: out += v.text; break;
        case FormatValue::Bool: out += v.u ? "true" : "false"; break;
        case FormatValue::Signed: letter == 'f' ? print("f", double(v.i)) : print("lld", v.i); break;
        case FormatValue::Unsigned: letter == 'f' ? print("f", double(v.u)) : print(letter == 'x' ? "llx" : "llu", v.u); break;
        case FormatValue::Float:
        case FormatValue::Double:
            if (spec.find('.') != spec.npos) {
                print("f", v.f);
            } else {
                std::string shortest = v.kind == FormatValue::Float ? Shortest(float(v.f)) : Shortest(v.f);
                const bool zeros = spec[0] == '0';
                const int missing = std::atoi(spec.c_str()) - int(shortest.size());
                out += shortest.insert(zeros && v.f < 0, size_t(std::max(missing, 0)), zeros ? '0' : ' ');  // behind the sign
            }
            break;
        }
        i = end;
    }
    return out;
}

}
