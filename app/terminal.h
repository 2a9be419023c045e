#pragma once
#include "engine/data/text.h"
#include "framework/main/LuaManager.h"

// While it lives the terminal shows of the whole app's log what a person wants to read: errors, and unless these are all, what is
// said once the scripts run, without the framework's measurements and a game's fingers. The log file in the storage gets everything as
// before.
class QuietTerminal {
public:
    explicit QuietTerminal(bool errorsOnly) : errorsOnly(errorsOnly) { engine::LogToOutput(false); }
    QuietTerminal(const QuietTerminal&) = delete;
    ~QuietTerminal() {
        engine::RemoveLogListener(listener);
        engine::LogToOutput(true);
    }

private:
    bool Shows(engine::LogLevel level, std::string_view text) {
        auto& scripts = Dravo::Script::LuaManager::Instance;
        if (engine::OnMainThread() && scripts && scripts->luaEnv) scriptsRun = true;
        static constexpr const char* measurements[] = {"ABTrackEvent:",  "LogHelp:",       "cost time,", "ThreadCheckSum",
                                                       "Exist RockHttp", "Destroy finish", "Touches "};
        bool measures = std::ranges::any_of(measurements, [&](auto* mark) { return text.find(mark) != text.npos; });
        return level == engine::LogLevel::Error || (scriptsRun && !measures && !errorsOnly);
    }

    const bool errorsOnly;
    bool scriptsRun = false;  // listeners are called one at a time
    const int listener = engine::AddLogListener([this](engine::LogLevel level, std::string_view text) {
        if (!Shows(level, text)) return;
        static constexpr const char* names[] = {"info", "warning", "error", "info"};  // the last belongs to normal play
        for (auto& line : engine::Split(text, "\n")) std::printf("%s %s\n", names[int(level)], line.c_str());
        std::fflush(stdout);
    });
};
