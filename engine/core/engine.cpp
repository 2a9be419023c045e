#include "engine/core/begins-anew.h"
#include "engine/core/between-steps.h"
#include "engine/core/internals.h"
#include <chrono>
#include <thread>
#include <unistd.h>

namespace engine {

// ---- what domains hang in ------------------------------------------------------------------------------------------------------

static std::vector<void (*)()>& At(Stage stage) {
    static std::vector<void (*)()> all[int(Stage::Stopped) + 1];
    return all[int(stage)];
}
AtStage::AtStage(Stage stage, void (*run)()) { At(stage).push_back(run); }
static void RunStage(Stage stage) {
    auto& all = At(stage);
    for (size_t i = 0; i < all.size(); ++i) Guarded("the engine", [&] { all[i](); });  // what runs may hang in more
}

static std::vector<std::function<Setting::Restore()>>& Savers() {
    static std::vector<std::function<Setting::Restore()>> all;
    return all;
}
Setting::Setting(std::function<Restore()> save) { Savers().push_back(std::move(save)); }
Settings Settings::Save() {
    Settings s;
    for (auto& save : Savers()) s.restore_.push_back(save());
    return s;
}
void Settings::Restore() const {
    for (auto& r : restore_) r();
}

// ---- start and stop ------------------------------------------------------------------------------------------------------------

static Options options;
static bool running = false, temporary = false;
static std::atomic<bool> quits = false;
static Settings initial;  // as they were before anything ran

const Options& StartedWith() { return options; }
bool Running() { return running; }
void Quit() { quits = true; }
bool quitting() { return quits; }

void Start(const Options& o) {
    if (running) throw Error("the engine runs already");
    options = o;
    temporary = o.storage.empty();
    if (temporary) {
        std::string folder = (std::filesystem::temp_directory_path() / "storage-XXXXXX").string();
        if (!mkdtemp(folder.data())) throw Error("no temporary folder can be made");
        options.storage = folder;
    } else std::filesystem::create_directories(options.storage);
    running = true;
    quits = Internals::closed = false;
    initial = Settings::Save();
    Clock::the().Reset();
    Time::Drive(o.frameSeconds);
    Random::Seed(o.seed);
    auto& first = At(Stage::Started);
    for (size_t i = 0; i < first.size(); ++i) first[i]();  // an error ends the start
}
void Stop() {
    if (!running) return;
    quits = true;
    for (auto& c : FindAllComponents<Component>())  // while everything is still there
        if (c && c->Has(Hook::OnApplicationQuit) && c->activeAndEnabled()) Guarded(c->type().name, [&] { c->OnApplicationQuit(); });
    RunStage(Stage::Stopping);
    ClearRoutines();
    Internals::Clear();
    RunStage(Stage::Stopped);
    BeginsAnew::PutBack();
    initial.Restore();
    running = false;
    if (std::error_code error; temporary) std::filesystem::remove_all(options.storage, error);
}

// ---- a frame -------------------------------------------------------------------------------------------------------------------

static void StepPhysics() {
    auto& clock = Clock::the();
    clock.stepDebt = std::min(clock.stepDebt + Time::frameTime(), std::max(clock.MostMadeUp, double(clock.fixedStep)));
    while (clock.stepDebt + 1e-6 >= clock.fixedStep) {  // a step may change its own length
        clock.stepDebt -= clock.fixedStep;
        clock.inStep = true;
        BetweenSteps::StepBegins();
        Internals::StartPending();
        Internals::RunPass(Hook::FixedUpdate);
        RunStage(Stage::StepTweens);
        RunStage(Stage::Physics);
        StepRoutines(Wait::For::Step);
        BetweenSteps::StepEnds();
        clock.inStep = false;
    }
}

// Frames without a picture, and drivers that don't wait for the display, need it. Where a display sets the pace, which may be a little
// quicker, it is less patient; elsewhere it is exact, or play would run ahead of its music.
static void Pace() {
    using Clocks = std::chrono::steady_clock;
    static Clocks::time_point due;
    const auto& clock = Clock::the();
    auto length = std::chrono::duration_cast<Clocks::duration>(std::chrono::duration<double>(clock.patience * clock.ShortestFrame()));
    due = std::max(due + length, Clocks::now() - length);  // a late frame is not made up for
    std::this_thread::sleep_until(due);
}

static void RunFrame() {
    Clock::the().Advance();
    RunStage(Stage::Input);
    RunStage(Stage::BeforeSteps);
    StepPhysics();
    RunStage(Stage::AfterSteps);
    RunStage(Stage::Pointer);
    Internals::StartPending();
    Internals::RunPass(Hook::Update);
    RunStage(Stage::Updated);
    RunStage(Stage::Tweens);
    RunCalls();
    RunStage(Stage::Calls);
    StepRoutines(Wait::For::Frame);
    RunStage(Stage::Routines);
    RunStage(Stage::Timelines);
    RunStage(Stage::Animators);
    RunStage(Stage::Kinematics);
    BetweenSteps::Show();
    RunStage(Stage::BetweenSteps);
    Internals::RunPass(Hook::LateUpdate);
    RunStage(Stage::LateUpdated);
    RunStage(Stage::CameraBrain);
    Internals::DestroyMarked();  // nobody sees it beside what takes its place
    for (Stage s : {Stage::Layout, Stage::Particles, Stage::Visibility}) RunStage(s);
    if (!Time::framesToPicture()) RunStage(Stage::Drawing);
    StepRoutines(Wait::For::EndOfFrame);
    BetweenSteps::Hide();
    RunStage(Stage::EndOfFrame);
    Internals::EndOfFrame();
    Clock::the().realFrameTime = 0;
}

void Frame() {
    if (Time::driven() <= 0 || !options.headless) Pace();
    Clock::the().BeginPicture();
    do RunFrame();
    while (Time::framesToPicture());
}

void RunFor(double seconds, const std::function<bool()>& until) {
    double end = Clock::the().unscaledTime + seconds - 1e-6;
    while (!quits && Clock::the().unscaledTime < end && !(until && until())) Frame();
}

}
