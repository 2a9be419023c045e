// Resident memory of each mini-game: what 200 openings of a level leave behind, and what the headless player needs.
#include "minigames/host/HostScripts.h"
#include "minigames/host/NativeHost.h"
#include <benchmark/benchmark.h>
#include <csignal>
#include <fstream>
#include <unistd.h>

using namespace engine;

// A line of a process's status, such as "VmRSS:".
static double MiB(const std::string& process, const std::string& what) {
    std::ifstream status("/proc/" + process + "/status");
    std::string word;
    while (status >> word && word != what) {}
    double kiB = 0;
    status >> kiB;
    return kiB / 1024;
}

static void Reopen(benchmark::State& state, const std::string& game) {
    auto content = FolderSource("content");
    LogToOutput(false);
    AddAssetSource(content);
    Start({.headless = true, .frameSeconds = 1 / 60.});
    tq::RunHostScripts();
    const int level = tq::LevelsOf(*tq::EntryOf(game)).at(0);
    double afterTenth = 0;
    int openings = 0;
    for (auto _ : state) {
        tq::NativeHost(game, level).RunFor(0.5);
        Frame();
        if (++openings == 10) afterTenth = MiB("self", "VmRSS:");
    }
    state.counters["MiB more (limit 1)"] = MiB("self", "VmRSS:") - afterTenth;
    Stop();
    RemoveAssetSource(content);
}

static void Player(benchmark::State& state, const std::string& game) {
    // It plays for ever, until it has been measured.
    auto player = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "player";
    auto* shell = popen(Format("{} --headless --game {} --seconds 1e9 >/dev/null & echo $!", player.string(), game).c_str(), "r");
    int process = 0;
    const bool started = std::fscanf(shell, "%d", &process) == 1;
    pclose(shell);
    if (!started) return state.SkipWithError("the player doesn't start");
    for (auto _ : state) sleep(1);
    const double most = MiB(std::to_string(process), "VmHWM:");
    kill(process, SIGTERM);
    if (most == 0) return state.SkipWithError("the player has ended");
    state.counters["MiB at most (limit 80)"] = most;
}

int main(int count, char** words) {
    benchmark::Initialize(&count, words);
    for (auto& [game, entry] : tq::Games()) {
        benchmark::RegisterBenchmark(("Reopen/" + game).c_str(), Reopen, game)->Iterations(200)->Unit(benchmark::kMillisecond);
        benchmark::RegisterBenchmark(("Player/" + game).c_str(), Player, game)->Iterations(1)->Unit(benchmark::kMillisecond);
    }
    benchmark::RunSpecifiedBenchmarks();
}
