// Each game by itself in the headless player: how much faster than real time its touch files play, and in what memory.
#include "minigames/host/Games.h"
#include <benchmark/benchmark.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

using namespace engine;

struct Played {
    double gameSeconds = 0;  // 0: it went wrong
    double processorSeconds = 0, MiB = 0;
};

static Played Play(const std::string& game, const std::filesystem::path& touches, bool onlyStart) {
    const auto player = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "player";
    const std::string level = std::to_string(std::atoi(touches.filename().c_str()));
    FILE* output = std::tmpfile();
    const pid_t process = fork();
    if (process == 0) {
        dup2(fileno(output), STDOUT_FILENO);
        execl(player.c_str(), "player", "--headless", "--game", game.c_str(), "--level", level.c_str(), "--touches", touches.c_str(),
              onlyStart ? "--seconds" : nullptr, "0.01", nullptr);
        _exit(1);
    }
    int status = 1;
    rusage used{};
    wait4(process, &status, 0, &used);
    auto seconds = [](timeval t) { return double(t.tv_sec) + double(t.tv_usec) / 1e6; };
    Played played{0, seconds(used.ru_utime) + seconds(used.ru_stime), double(used.ru_maxrss) / 1024};
    std::rewind(output);
    for (char line[256]; status == 0 && std::fgets(line, sizeof line, output);)
        std::sscanf(line, "info result after %*f s of %lf", &played.gameSeconds);
    std::fclose(output);
    return played;
}

static void Game(benchmark::State& state, const std::string& game) {
    const auto folder = FolderSource("tests/touches/" + game);
    double gameSeconds = 0, playSeconds = 0, longestStart = 0, most = 0;
    for (auto _ : state)
        for (auto& file : folder->Files("")) {
            const double start = Play(game, folder->Place(file), true).processorSeconds;  // it would outweigh a short level
            const Played played = Play(game, folder->Place(file), false);
            if (played.gameSeconds == 0) return state.SkipWithError((file + " doesn't bring its result").c_str());
            gameSeconds += played.gameSeconds;
            playSeconds += played.processorSeconds - start;
            longestStart = std::max(longestStart, start);
            most = std::max(most, played.MiB);
        }
    state.counters["times real time (least 20)"] = gameSeconds / std::max(playSeconds, 1e-3);
    state.counters["start, s"] = longestStart;
    state.counters["MiB (limit 100)"] = most;
}

int main(int count, char** words) {
    benchmark::Initialize(&count, words);
    AddAssetSource(FolderSource("content"));
    for (auto& game : tq::MiniGames::Names())
        benchmark::RegisterBenchmark(game.c_str(), Game, game)->Iterations(1)->Unit(benchmark::kMillisecond);
    benchmark::RunSpecifiedBenchmarks();
}
