// Each game by itself in the headless player: how much faster than real time its touch files play, their longest frame, and the memory.
#include "minigames/host/Games.h"
#include <benchmark/benchmark.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

using namespace engine;

struct Played {
    bool ended = false;                                                                         // with the result that the file expects
    double gameSeconds = 0, processorSeconds = 0, longestFrame = 0, startSeconds = 0, MiB = 0;  // the frame in ms
};

static Played Play(const std::string& game, const std::filesystem::path& touches) {
    const auto player = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "player";
    const std::string level = std::to_string(std::atoi(touches.filename().c_str()));
    FILE* output = std::tmpfile();
    const pid_t process = fork();
    if (process == 0) {
        dup2(fileno(output), STDOUT_FILENO);
        execl(player.c_str(), "player", "--headless", "--game", game.c_str(), "--level", level.c_str(), "--touches", touches.c_str(),
              nullptr);
        _exit(1);
    }
    int status = 1;
    rusage used{};
    wait4(process, &status, 0, &used);
    auto seconds = [](timeval t) { return double(t.tv_sec) + double(t.tv_usec) / 1e6; };
    Played played{.ended = status == 0, .MiB = double(used.ru_maxrss) / 1024};
    std::rewind(output);
    for (char line[256]; std::fgets(line, sizeof line, output);)
        std::sscanf(line, "info played %lf s in %lf s of the processor, the longest frame in %lf ms", &played.gameSeconds,
                    &played.processorSeconds, &played.longestFrame);
    std::fclose(output);
    played.startSeconds = seconds(used.ru_utime) + seconds(used.ru_stime) - played.processorSeconds;
    return played;
}

static void Game(benchmark::State& state, const std::string& game) {
    const auto folder = FolderSource("tests/touches/" + game);
    double gameSeconds = 0, playSeconds = 0, longestStart = 0, longestFrame = 0, most = 0;
    for (auto _ : state)
        for (auto& file : folder->Files("")) {
            const Played played = Play(game, folder->Place(file));
            if (!played.ended || played.processorSeconds == 0) return state.SkipWithError((file + " doesn't bring its result").c_str());
            gameSeconds += played.gameSeconds;
            playSeconds += played.processorSeconds;
            longestFrame = std::max(longestFrame, played.longestFrame);
            longestStart = std::max(longestStart, played.startSeconds);
            most = std::max(most, played.MiB);
        }
    state.counters["times real time (least 20)"] = gameSeconds / playSeconds;
    state.counters["longest frame, ms (limit 5)"] = longestFrame;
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
