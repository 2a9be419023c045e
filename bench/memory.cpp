// Resident memory of each mini-game: what 200 openings of a level leave behind.
#include "app/memory.h"
#include "minigames/host/NativeHost.h"
#include <benchmark/benchmark.h>

using namespace engine;

static void Reopen(benchmark::State& state, const std::string& game) {
    Start({.headless = true, .frameSeconds = 1 / 60.});
    tq::StandInForMainGame();
    const int level = tq::MiniGames::Levels(game)[0];
    double afterTenth = 0;
    int openings = 0;
    for (auto _ : state) {
        tq::NativeHost(game, level).RunFor(0.5);
        Frame();
        if (++openings == 10) afterTenth = ResidentMiB();
    }
    state.counters["MiB more (limit 1)"] = ResidentMiB() - afterTenth;
    Stop();
}

int main(int count, char** words) {
    benchmark::Initialize(&count, words);
    LogToOutput(false);
    AddAssetSource(FolderSource("content"));
    for (auto& game : tq::MiniGames::Names())
        benchmark::RegisterBenchmark(("Reopen/" + game).c_str(), Reopen, game)->Iterations(200)->Unit(benchmark::kMillisecond);
    benchmark::RunSpecifiedBenchmarks();
}
