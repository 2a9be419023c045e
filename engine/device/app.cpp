#include "engine/device/app.h"
#include "engine/core/begins-anew.h"
#include "engine/data/codec.h"
#include "engine/data/preferences.h"
#include "engine/data/text.h"
#include <SDL.h>
#include <fstream>
#include <thread>
#include <unistd.h>

DESCRIBE(engine::Platform) { VALUES(Android, IPhone, Windows, Mac, Linux) }
DESCRIBE(engine::Reachability) { VALUES(None, Mobile, LocalArea) }
DESCRIBE(engine::BatteryState) { VALUES(Unknown, Charging, Discharging, NotCharging, Full) }
DESCRIBE(engine::Language) {
    VALUES(Afrikaans, Arabic, Basque, Belarusian, Bulgarian, Catalan, Chinese, Czech, Danish, Dutch, English, Estonian, Faroese, Finnish,
           French, German, Greek, Hebrew, Hungarian, Icelandic, Indonesian, Italian, Japanese, Korean, Latvian, Lithuanian)
    VALUES(Norwegian, Polish, Portuguese, Romanian, Russian, SerboCroatian, Slovak, Slovenian, Spanish, Swedish, Thai, Turkish, Ukrainian,
           Vietnamese, ChineseSimplified, ChineseTraditional, Unknown)
}

namespace engine {
namespace {

// What a game is told; a phone by default, whatever the tests run on.
struct State {
    Platform platform = Platform::Android;
    std::string version = "1.0.0", packageId = "org.example.game", productName = "Mini-games", model = "Linux PC";
    std::string persistent, package, data, opened;
    bool neverSleep = false;
    std::optional<Language> language;
    std::optional<int> memoryMegabytes;
    Reachability reachability = Reachability::LocalArea;
    std::string clipboard;
    bool focused = true;
} state;

std::string Plain(std::string folder) {
    while (folder.size() > 1 && folder.back() == '/') folder.pop_back();
    return folder;
}

const AtStage started(Stage::Started, [] {
    state = {};
    App::persistentPath(StartedWith().storage.string());
});

// The first line of a file that begins with a word, behind its colon.
std::string ReadLine(const char* path, std::string_view word) {
    std::ifstream in(path);
    for (std::string line; std::getline(in, line);)
        if (size_t colon = line.find(':'); line.starts_with(word) && colon != line.npos)
            return line.substr(line.find_first_not_of(" \t", colon + 1));
    return "";
}

}

namespace App {

Event<> onLowMemory, onLeft;
static const BeginsAnew listeners(onLowMemory, onLeft);
Platform platform() { return state.platform; }
void platform(Platform p) { state.platform = p; }
const std::string& version() { return state.version; }
const std::string& packageId() { return state.packageId; }
const std::string& productName() { return state.productName; }
void Describe(const std::string& version, const std::string& packageId, const std::string& productName) {
    state.version = version;
    state.packageId = packageId;
    state.productName = productName;
}
const std::string& persistentPath() { return state.persistent; }
void persistentPath(const std::string& folder) {
    state.persistent = Plain(folder);
    std::filesystem::create_directories(state.persistent);
}
const std::string& packagePath() { return state.package; }
void packagePath(const std::string& folder) { state.package = Plain(folder); }
const std::string& dataPath() { return state.data; }
void dataPath(const std::string& path) { state.data = Plain(path); }

static void Tell(Hook hook, const std::function<void(Component&)>& call) {
    for (auto& c : FindAllComponents<Component>())
        if (c && c->Has(hook) && c->activeAndEnabled()) Guarded(c->type().name, [&] { call(*c); });
}
static void KeepAwake() {  // only who has the window in front watches it
    if (!StartedWith().headless) (state.neverSleep && state.focused) ? SDL_DisableScreenSaver() : SDL_EnableScreenSaver();
}
void Focus(bool on) {
    if (std::exchange(state.focused, on) == on) return;
    KeepAwake();
    Tell(Hook::OnApplicationFocus, [&](Component& c) { c.OnApplicationFocus(on); });
}
void Pause(bool paused) {
    auto pause = [&] { Tell(Hook::OnApplicationPause, [&](Component& c) { c.OnApplicationPause(paused); }); };
    if (!paused) pause();
    Focus(!paused);
    if (!paused) return;
    pause();
    Guarded("onLeft", onLeft);
    Preferences::Flush();
}
void OpenAddress(const std::string& address) {
    state.opened = address;
    if (!StartedWith().headless && SDL_OpenURL(address.c_str())) LogWarning(Format("{} can't be opened: {}", address, SDL_GetError()));
}
const std::string& openedAddress() { return state.opened; }
bool neverSleep() { return state.neverSleep; }
void neverSleep(bool on) {
    state.neverSleep = on;
    KeepAwake();
}
static const Setting kept([] { return [on = neverSleep()] { neverSleep(on); }; });

}

namespace Device {

Language language() {
    if (state.language) return *state.language;
    static const std::map<std::string, Language> codes = {
        {"af", Language::Afrikaans},  {"ar", Language::Arabic},        {"eu", Language::Basque},
        {"be", Language::Belarusian}, {"bg", Language::Bulgarian},     {"ca", Language::Catalan},
        {"cs", Language::Czech},      {"da", Language::Danish},        {"nl", Language::Dutch},
        {"en", Language::English},    {"et", Language::Estonian},      {"fo", Language::Faroese},
        {"fi", Language::Finnish},    {"fr", Language::French},        {"de", Language::German},
        {"el", Language::Greek},      {"he", Language::Hebrew},        {"hu", Language::Hungarian},
        {"is", Language::Icelandic},  {"id", Language::Indonesian},    {"it", Language::Italian},
        {"ja", Language::Japanese},   {"ko", Language::Korean},        {"lv", Language::Latvian},
        {"lt", Language::Lithuanian}, {"nb", Language::Norwegian},     {"no", Language::Norwegian},
        {"pl", Language::Polish},     {"pt", Language::Portuguese},    {"ro", Language::Romanian},
        {"ru", Language::Russian},    {"sr", Language::SerboCroatian}, {"hr", Language::SerboCroatian},
        {"sk", Language::Slovak},     {"sl", Language::Slovenian},     {"es", Language::Spanish},
        {"sv", Language::Swedish},    {"th", Language::Thai},          {"tr", Language::Turkish},
        {"uk", Language::Ukrainian},  {"vi", Language::Vietnamese},    {"zh", Language::ChineseSimplified}};
    if (StartedWith().headless) return Language::English;  // the same run on every machine
    std::unique_ptr<SDL_Locale, decltype(&SDL_free)> locales(SDL_GetPreferredLocales(), SDL_free);
    if (!locales || !locales->language) return Language::English;
    const std::string name = locales->language, country = locales->country ? locales->country : "";  // iPhones call it "zh-Hant"
    if (name == "zh-Hant" || (name == "zh" && (country == "TW" || country == "HK" || country == "MO"))) return Language::ChineseTraditional;
    auto i = codes.find(name.substr(0, name.find('-')));
    return i == codes.end() ? Language::Unknown : i->second;
}
void language(Language l) { state.language = l; }

std::string model() { return state.model; }
void model(const std::string& name) { state.model = name; }
std::string osText() { return "Android OS 11 / API-30 (Linux)"; }
std::string id() {
    auto file = std::filesystem::path(App::persistentPath()) / "device-id";
    std::string id;
    if (std::ifstream(file) >> id) return id;
    static const std::string fresh = Replace(Guid(), "-", "");  // stays the same for this run, though the disk may be full
    std::ofstream(file) << fresh;
    return fresh;
}
int memoryMegabytes() { return state.memoryMegabytes.value_or(int(sysconf(_SC_PHYS_PAGES) * sysconf(_SC_PAGE_SIZE) >> 20)); }
void memoryMegabytes(int size) { state.memoryMegabytes = size; }
int processorCount() { return int(std::max(1u, std::thread::hardware_concurrency())); }
std::string processorText() {
    std::string text = ReadLine("/proc/cpuinfo", "model name");
    return text.empty() ? "unknown" : text;
}
Reachability reachability() { return state.reachability; }
void reachability(Reachability r) { state.reachability = r; }
static std::pair<float, BatteryState> Power() {
    int percent = -1;
    auto power = StartedWith().headless ? SDL_POWERSTATE_UNKNOWN : SDL_GetPowerInfo(nullptr, &percent);
    BatteryState s = power == SDL_POWERSTATE_CHARGING     ? BatteryState::Charging
                     : power == SDL_POWERSTATE_ON_BATTERY ? BatteryState::Discharging
                     : power == SDL_POWERSTATE_CHARGED    ? BatteryState::Full
                                                          : BatteryState::Unknown;
    return {percent < 0 ? -1 : percent / 100.f, s};
}
float battery() { return Power().first; }
BatteryState batteryState() { return Power().second; }
std::string clipboard() {
    if (StartedWith().headless) return state.clipboard;
    std::unique_ptr<char, decltype(&SDL_free)> text(SDL_GetClipboardText(), SDL_free);
    return text ? text.get() : "";
}
void clipboard(const std::string& text) {
    state.clipboard = text;
    if (!StartedWith().headless) SDL_SetClipboardText(text.c_str());
}

}
}
