// What a frame asks of a phone's graphics card, in the dearest second of each game's first win, of the menu, the battle and the crowd.
// These numbers are the same on every machine, so they have limits, and the exit status is 1 when one is broken.
#define main PlayerMain
#include "app/player.cpp"
#undef main
#include <GLES3/gl3.h>
#include <benchmark/benchmark.h>
#include <dlfcn.h>
#include <sys/wait.h>

static constexpr double MostDraws = 200, MostTriangles = 200e3, MostMB = 100, MostPrograms = 2;
// Those that may write more to memory. Where the graphics card merges samples by itself, all stay below the limit but the first two.
static const std::map<std::string, std::string> exceptions{
    {"Silvanok", "a glow that six steps blur at full size"},
    {"Jessmor", "bloom, and shadows in corners, which need the depths"},
    {"Pembrovi", "a ring that bends the whole picture"},
    {"Quistam", "two portraits with shadows of their own"},
    {"Belquon", "a portrait with shadows of its own"},
    {"Zelvorin", "a portrait with shadows of its own"},
    {"Zuvalle", "two pictures of the liquid"},
};

// ---- a graphics card that counts instead of drawing ------------------------------------------------------------------------------

// It draws a picture tile by tile, as those of phones do: what a picture holds is fetched from memory when something is drawn into it,
// unless it is cleared first, and written back when the next picture's turn comes, unless nobody wants it any more.
namespace card {

struct Frame {
    double draws = 0, triangles = 0, MB = 0, programs = 0;
};
static Frame now;

struct Surface {
    double MB = 0;
    bool holds = false;    // something that the next who draws there needs
    bool changed = false;  // by the pass that goes on
};
static std::map<std::pair<GLint, GLint>, Surface> surfaces;  // by kind and name
static GLint drawnInto = -1;

template<class F> static F* Real(F*, const char* name) { return reinterpret_cast<F*>(dlsym(RTLD_NEXT, name)); }
#define REAL(function, ...) card::Real(&function, #function)(__VA_ARGS__)

static GLint Get(GLenum what) {
    GLint v = 0;
    glGetIntegerv(what, &v);
    return v;
}

static Surface* Of(GLenum target, GLenum point) {
    GLint kind = 0, name = 0;
    glGetFramebufferAttachmentParameteriv(target, point, GL_FRAMEBUFFER_ATTACHMENT_OBJECT_TYPE, &kind);
    if (!kind) return nullptr;
    glGetFramebufferAttachmentParameteriv(target, point, GL_FRAMEBUFFER_ATTACHMENT_OBJECT_NAME, &name);
    return &surfaces[{kind, name}];
}

static void EndPass() {
    for (auto& [key, s] : surfaces)
        if (std::exchange(s.changed, false)) {
            now.MB += s.MB;
            s.holds = true;
        }
    drawnInto = -1;
}
static void DrawInto(bool color, bool depths, bool cleared) {
    if (const GLint frame = Get(GL_DRAW_FRAMEBUFFER_BINDING); frame != drawnInto) {
        EndPass();
        drawnInto = frame;
    }
    for (auto [wanted, point] : {std::pair(color, GL_COLOR_ATTACHMENT0), {depths, GL_DEPTH_ATTACHMENT}})
        if (Surface* s = wanted ? Of(GL_DRAW_FRAMEBUFFER, point) : nullptr; s && !std::exchange(s->changed, true))
            if (s->holds && !cleared) now.MB += s->MB;
}
static void Draw(GLsizei corners, GLsizei times = 1) {
    DrawInto(true, glIsEnabled(GL_DEPTH_TEST) || glIsEnabled(GL_STENCIL_TEST), false);
    ++now.draws;
    now.triangles += double(corners) / 3 * times;
}
static void Made(GLint kind, GLint name, GLsizei width, GLsizei height, GLsizei samples, GLenum format) {
    surfaces[{kind, name}] = {double(width) * height * samples * (format == GL_DEPTH_COMPONENT16 ? 2 : 4) / 1e6};
}

}

extern "C" {
void glTexStorage2D(GLenum target, GLsizei levels, GLenum format, GLsizei width, GLsizei height) {
    REAL(glTexStorage2D, target, levels, format, width, height);
    card::Made(GL_TEXTURE, card::Get(GL_TEXTURE_BINDING_2D), width, height, 1, format);
}
void glRenderbufferStorageMultisample(GLenum target, GLsizei samples, GLenum format, GLsizei width, GLsizei height) {
    REAL(glRenderbufferStorageMultisample, target, samples, format, width, height);
    card::Made(GL_RENDERBUFFER, card::Get(GL_RENDERBUFFER_BINDING), width, height, samples, format);
}
void glBufferData(GLenum target, GLsizeiptr size, const void* data, GLenum usage) {
    REAL(glBufferData, target, size, data, usage);
    if (usage == GL_STREAM_DRAW) card::now.MB += double(size) / 1e6;
}
void glClear(GLbitfield what) { card::DrawInto(what & GL_COLOR_BUFFER_BIT, what & GL_DEPTH_BUFFER_BIT, !glIsEnabled(GL_SCISSOR_TEST)); }
void glInvalidateFramebuffer(GLenum target, GLsizei count, const GLenum* points) {
    for (GLsizei i = 0; i < count; ++i)
        if (auto* s = card::Of(target, points[i] == GL_DEPTH_STENCIL_ATTACHMENT ? GL_DEPTH_ATTACHMENT : points[i]))
            s->holds = s->changed = false;
}
void glBlitFramebuffer(GLint, GLint, GLint, GLint, GLint, GLint, GLint, GLint, GLbitfield what, GLenum) {
    card::EndPass();
    const GLenum point = what & GL_COLOR_BUFFER_BIT ? GL_COLOR_ATTACHMENT0 : GL_DEPTH_ATTACHMENT;
    auto *from = card::Of(GL_READ_FRAMEBUFFER, point), *to = card::Of(GL_DRAW_FRAMEBUFFER, point);
    card::now.MB += from->MB + to->MB;
    to->holds = true;
}
void glLinkProgram(GLuint program) {
    REAL(glLinkProgram, program);
    ++card::now.programs;
}
void glDrawArrays(GLenum, GLint, GLsizei corners) { card::Draw(corners); }
void glDrawElements(GLenum, GLsizei corners, GLenum, const void*) { card::Draw(corners); }
void glDrawElementsInstanced(GLenum, GLsizei corners, GLenum, const void*, GLsizei times) { card::Draw(corners, times); }
}

// ---- runs ------------------------------------------------------------------------------------------------------------------------

static std::vector<card::Frame> frames;
static const AtStage seeing(Stage::Started, [] { ShowPictures(Pictures::OffScreen); });
static const AtStage counted(Stage::EndOfFrame, [] {
    card::EndPass();
    if (card::now.draws) card::now.MB += 2 * Screen::width * Screen::height * 4 / 1e6;  // a window's picture is a copy
    frames.push_back(std::exchange(card::now, {}));
});

// The highest average of a second.
static double Dearest(double card::Frame::*part) {
    constexpr size_t Second = 60;
    double sum = 0, most = 0;
    for (size_t i = 0; i < frames.size(); ++i) {
        sum += frames[i].*part;
        if (i >= Second) sum -= frames[i - Second].*part;
        if (i + 1 >= Second) most = std::max(most, sum / Second);
    }
    return most;
}

// Each holds up a picture that moves, unlike one built while the last still stands or for the first.
static double ProgramsInPlay() {
    double sum = 0;
    for (size_t i = 1; i < frames.size(); ++i)
        if (frames[i - 1].draws && frames[i].draws) sum += frames[i].programs;
    return sum;
}

static bool holds = true;

static void Count(benchmark::State& state, const std::string& name, std::vector<std::string> options) {
    FILE* results = std::tmpfile();
    const pid_t process = fork();
    if (process == 0) {
        if (!std::freopen("/dev/null", "w", stdout)) _exit(1);
        options.insert(options.begin(), {"player", "--headless"});
        std::vector<char*> words;
        for (auto& option : options) words.push_back(option.data());
        const int status = PlayerMain(int(words.size()), words.data());
        using F = card::Frame;
        std::fprintf(results, "%f %f %f %f", Dearest(&F::draws), Dearest(&F::triangles), Dearest(&F::MB), ProgramsInPlay());
        std::fflush(results);
        _exit(status);
    }
    int status = 1;
    waitpid(process, &status, 0);
    std::rewind(results);
    card::Frame most;
    if (status != 0 || std::fscanf(results, "%lf %lf %lf %lf", &most.draws, &most.triangles, &most.MB, &most.programs) != 4) {
        state.SkipWithError("it doesn't play");
        holds = false;
    }
    std::fclose(results);
    for (auto _ : state) {}
    state.counters["draws (limit 200)"] = most.draws;
    state.counters["triangles (limit 200k)"] = most.triangles;
    state.counters["MB (limit 100)"] = most.MB;
    state.counters["programs in play (limit 2)"] = most.programs;
    const auto exception = exceptions.find(name);
    if (exception != exceptions.end()) state.SetLabel(exception->second);
    if (most.draws <= MostDraws && most.triangles <= MostTriangles && most.programs <= MostPrograms &&
        (most.MB <= MostMB || exception != exceptions.end()))
        return;
    state.SetLabel("over a limit");
    holds = false;
}

int main(int count, char** words) {
    benchmark::Initialize(&count, words);
    AddAssetSource(FolderSource("content"));
    auto Add = [](const std::string& name, std::vector<std::string> options) {
        benchmark::RegisterBenchmark(name.c_str(), Count, name, std::move(options))->Iterations(1);
    };
    Add("the menu", {"--touches", "bench/menu-touches.txt"});
    Add("the battle", {"--touches", "tests/app/battle-touches.txt"});
    Add("the crowd", {"--touches", "tests/app/world-touches.txt"});
    for (auto& game : tq::MiniGames::Names()) {
        const auto folder = FolderSource("tests/touches/" + game);
        std::map<int, std::string> wins;  // by level
        for (auto& file : folder->Files(""))
            if (file.find("-win") != file.npos) wins.emplace(std::atoi(file.c_str()), folder->Place(file));
        Add(game, {"--game", game, "--level", std::to_string(wins.begin()->first), "--touches", wins.begin()->second});
    }
    benchmark::RunSpecifiedBenchmarks();
    return holds ? 0 : 1;
}
