#include "minigames/host/GameEntry.h"
#include "engine/data/json.h"

DESCRIBE(tq::GAME_STATE) { VALUES(NONE, LOADING, PLAYING, PAUSE, FINISH, SUSPEND) }
DESCRIBE(tq::IFGame) { METHODS(Open, State, Reset, Pause, Resume, Fail, Close) }
DESCRIBE(tq::IFTinyNet) { METHODS(SetupNetAPI) }
DESCRIBE(tq::GameEntry, engine::Object) {
    STATE(levelId, gameType, gameObj, state, messager, NetSetter, NetGetter)
    METHODS(Open, State, Reset, Pause, Resume, Fail, Close, Suspend, SetupNetAPI)
}

namespace tq {

static std::map<const Class*, Ref<Object>> singletons;         // places stay
// The host's functions may hold the entry that holds them.
void GameEntry::LetGoOfHosts() {
    for (auto& [c, one] : singletons)
        if (auto game = As<GameEntry>(std::exchange(one, nullptr)))
            game->loader = game->hostLoader_ = {}, game->messager = {}, game->NetSetter = {}, game->NetGetter = {};
}
static const AtStage stopped(Stage::Stopped, GameEntry::LetGoOfHosts);
Ref<Object>& SingletonOf(Class& c) {
    auto& one = singletons[&c];
    if (!one) one = Ref(Make(c));
    return one;
}

// A closed level's memory isn't kept for late callbacks. It goes in the next frame, as its own code may have closed it.
static bool levelClosed = false;
static const AtStage tidy(Stage::Input, [] { if (std::exchange(levelClosed, false)) EmptyDeadObjects(); });

struct GameEntry::Session { bool built = false; };              // a level of its own stands, or has stood

void GameEntry::Open(int level, Loader load, Messager report) {
    EndSession();
    settings_ = Settings::Save();
    session_ = std::make_shared<Session>();
    finished_ = false;
    levelId = level, messager = std::move(report), hostLoader_ = std::move(load);
    loader = [ask = hostLoader_, session = std::weak_ptr(session_)](std::string path, Callback<void(Ref<Object>)> reply) {
        ask(path, [session, reply](Ref<Object> asset) { if (!session.expired()) reply.Try(asset); });
    };
    state = GAME_STATE::LOADING;
}

void GameEntry::Reset() {
    if (!hostLoader_) return;
    Guarded("closing a level", [&] { TearDown(); });
    Open(levelId, hostLoader_, messager);
}

void GameEntry::Close() {
    if (!session_) return;
    Guarded("closing a level", [&] { TearDown(); });
    EndSession();
    state = GAME_STATE::NONE;
    messager.Try("Close", {});
}

void GameEntry::Suspend() {
    LogInfo("Suspend");
    state = GAME_STATE::SUSPEND;
}

void GameEntry::TearDown() {
    DestroyNow(std::exchange(gameObj, nullptr));
}

bool GameEntry::EndSession() {
    if (!session_) return false;
    session_ = nullptr;
    levelClosed = true;
    timeScale_ = 0;
    settings_.Restore();
    return true;
}

void GameEntry::BuildLevel(Ref<Template> level) {
    if (!session_ || (finished_ && !session_->built)) return;  // failed while it was loading: "Finish" has been sent for it
    std::weak_ptr session = session_;
    session_->built = true;
    finished_ = false;
    DestroyNow(std::exchange(gameObj, nullptr));
    auto built = Instantiate(level);
    if (session.expired()) return DestroyNow(built);           // closed by what woke up in it
    gameObj = built;
    if (!finished_) state = GAME_STATE::PLAYING;
}

void GameEntry::Finish(bool won, int value) {
    if (!session_ || std::exchange(finished_, true)) return;
    state = GAME_STATE::FINISH;
    Send("Finish", {won, value});
}

void GameEntry::FinishAgain(bool won) {
    finished_ = true;
    state = GAME_STATE::FINISH;
    Send("Finish", {won, 51});
}

std::string GameEntry::LevelPath(int) const { return ""; }

void GameEntry::ReadStore(std::function<void(const std::string& json)> f) {
    if (!NetGetter) return f("");
    NetGetter(gameType, [f = std::move(f), type = gameType, session = std::weak_ptr(session_)](std::string text) {
        if (session.expired()) return;
        if (!text.empty()) try {
            Json::Parse(text);
        } catch (const Error& e) {
            LogWarning(Format("what is stored for game {} can't be read: {}", type, e.what()));
            text.clear();
        }
        f(text);
    });
}

void GameEntry::WriteStore(const std::string& json) {
    if (!NetSetter) return;
    NetSetter(gameType, json, [type = gameType](std::string reply) {
        if (reply != "0") LogWarning(Format("nothing was stored for game {}: \"{}\"", type, reply));
    });
}

void GameEntry::StopTime() {
    if (Time::timeScale() <= 0) return;
    timeScale_ = Time::timeScale();
    Time::timeScale(0);
}

void GameEntry::GoOn() {
    float before = std::exchange(timeScale_, 0.f);
    if (before > 0 && Time::timeScale() == 0) Time::timeScale(before);
}

}
