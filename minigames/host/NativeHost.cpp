/*
 * Plays one level of a mini-game without the main game's scripts. The constructor prepares the
 * store and opens the entry; the game's messages then arrive in Hear, which notes result and
 * ending. Frame moves the finger, runs the engine and advances the clock that over() reads.
 */
#include "minigames/host/NativeHost.h"
#include "engine/ui/input.h"
#include "engine/ui/pointer.h"
#include "minigames/host/HostScripts.h"

namespace tq {

void StandInForMainGame() {
    KeepAcrossScenes(CreateObject("EventSystem")->AddComponent<EventSystem>()->object);
    RunHostScripts();
}

NativeHost::NativeHost(const std::string& game, int level, HostManners manners)
    : entry(MiniGames::Entry(game)), store(std::make_shared<std::map<std::string, std::string>>(std::move(manners.store))) {
    auto set = [store = store](std::string key, std::string value, Callback<void(std::string)> reply) {
        (*store)[key] = value;
        reply.Try("0");
    };
    // A key that was never set is answered with an empty string, and is in the store from then on.
    auto get = [store = store](std::string key, Callback<void(std::string)> reply) { reply.Try((*store)[key]); };
    auto hear = [this, act = manners.onMessage](std::string name, Value values) {
        Hear(name, values);
        act.Try(name);
    };
    MiniGames::Prepare(game, level, set, get, [&] { entry->Open(level, manners.loader ? manners.loader : LoadAtOnce, hear); });
}

void NativeHost::LoadAtOnce(std::string path, Callback<void(Ref<Object>)> reply) {
    if (ReadFile(path)) return reply.Try(LoadAsset(path, classOf<Object>));
    LogWarning("the content has no " + path);  // whether that is an error, the game says
    reply.Try(nullptr);
}

void NativeHost::Hear(const std::string& name, const Value& values) {
    messages.Add(values ? name + " " + values.text() : name);
    LogInfo(messages.Last());
    if (!endTime_ && (name == "Finish" || name == "Close")) endTime_ = time();
    if (name != "Finish") return;
    results.Add(messages.Last());
    auto* list = values.If<List<Value>>();
    if (results.count() > 1 || !list) return;
    resultTime = time();
    // The first boolean in the list decides, wherever it stands: [true, 51] is won, a list without
    // one is not.
    auto result = std::ranges::find_if(*list, [](auto& value) { return value.template If<bool>(); });
    won = result != list->end() && *result->If<bool>();
}

void NativeHost::Frame() {
    // Happens once: the clock goes back to 0, so touches are timed from the start of play and not
    // from Open.
    if (!plays_ && entry && !Input::guestLoads()) {
        plays_ = true;
        time_ = 0;
    }
    finger.awaits = !endTime_;
    if (plays_) finger.Move(time());
    const double before = Time::unscaledTime();
    engine::Frame();
    time_ += float(Time::unscaledTime() - before);
}

bool NativeHost::over() const {
    constexpr double LongestWait = 60, Afterglow = 2;  // for a result, and after it
    // A finger done at 5 s and an ending at 10 s give 12 s; with no ending it is 65 s.
    return time() >= (endTime_ ? std::max(finger.end(), *endTime_ + Afterglow) : finger.end() + LongestWait);
}

}
