#include "minigames/host/GameEntry.h"
#include "engine/animation/tween-span.h"
#include "engine/core/begins-anew.h"
#include "engine/data/preferences.h"
#include "engine/data/record.h"
#include "engine/draw/output/picture.h"
#include "engine/ui/hints.h"
#include "engine/ui/input.h"
#include "minigames/host/AssetsInTurn.h"
#include "minigames/host/Games.h"

DESCRIBE(tq::GAME_STATE) { VALUES(NONE, LOADING, PLAYING, PAUSE, FINISH, SUSPEND) }
DESCRIBE(tq::IFGame) { METHODS(Open, State, Reset, Pause, Resume, Fail, Close) }
DESCRIBE(tq::IFTinyNet) { METHODS(SetupNetAPI) }
DESCRIBE(tq::GameEntry, engine::Object) {
    STATE(levelId, gameType, gameObj, state, messager, NetSetter, NetGetter)
    VIEWS(finished, winIsSure, leaving, windowOpen, hasPauseScreen)
    METHODS(Open, State, Reset, Pause, Resume, Fail, Close, Suspend, SetupNetAPI, Again, Back)
}

namespace tq {

// ---- the one object of each class ------------------------------------------------------------------------------------------------

static std::map<const Class*, Ref<Object>> singletons;  // places stay: callers keep references to them

Ref<Object>& SingletonOf(Class& c) {
    auto& one = singletons[&c];
    if (!one) one = Ref(Make(c));
    return one;
}

// The host's functions may hold the entry that holds them.
void GameEntry::LetGoOfHosts() {
    for (auto& [c, one] : singletons) {
        auto game = As<GameEntry>(std::exchange(one, nullptr));
        if (!game) continue;
        game->messager = {};
        game->session_ = nullptr;
        game->host_ = {};
        game->BindHost();
    }
}
static const AtStage stopped(Stage::Stopped, GameEntry::LetGoOfHosts);

// ---- sessions --------------------------------------------------------------------------------------------------------------------

struct GameEntry::Session {
    Settings before = Settings::Save();
    float timeScale = 0;  // before StopTime; 0: time runs
    bool stands = false;  // the level plays, or has played
    bool down = false;    // and is torn down
    std::vector<Callback<void()>> atEnd;

    std::shared_ptr<AssetsInTurn> assets = std::make_shared<AssetsInTurn>();  // that it has asked for before it could be seen

    // Who asks again and again would never be seen: after a second of play nobody waits for more.
    double playsSince = Infinity;
    bool hasAll() const { return MiniGames::LevelIsSeen() || Time::playTime() > playsSince + 1; }
};

// The app holds a level in its pause, and we one that plays already but still lacks assets: it would go on unseen.
static bool paused = false, incomplete = false;
static std::function<bool()> isIncomplete = [] { return false; };
static const BeginsAnew nobodyRests(paused, incomplete);
static void HoldWhere(bool& reason, bool on) {
    reason = on && Guest::present();
    Guest::Hold(paused || incomplete);
}
void MiniGames::Hold(bool on) { HoldWhere(paused, on); }

// What has come for a game that the app holds.
static std::vector<std::function<void()>> late;
static const AtStage handOver(Stage::Input, [] {
    if (!paused)
        for (auto& answer : std::exchange(late, {})) Guarded("a late answer", answer);
    if (incomplete != isIncomplete()) HoldWhere(incomplete, !incomplete);
});

// The same reply, but silent once the session has ended. `state` is the entry's.
template<class Answer>
static Callback<void(Answer)> During(const std::weak_ptr<void>& session, const GAME_STATE& state, Callback<void(Answer)> reply) {
    return [session, &state, reply](Answer answer) {
        auto give = [=, &state] {
            if (session.expired()) return;
            const bool woken = incomplete;
            if (state == GAME_STATE::LOADING || woken) Guest::BeginTime();  // the level may play from now on
            HoldWhere(incomplete, false);
            reply.Try(answer);
            if (woken && !session.expired()) HoldWhere(incomplete, isIncomplete());
        };
        if (paused) late.push_back(give);
        else give();
    };
}

// Meanwhile the last picture stays. Who waits for long wants to see what the app says to that.
static int loadingFrames = 0;
static const BeginsAnew nothingLoads(loadingFrames);
static const AtStage beforeDrawing(Stage::Visibility, [] {
    constexpr int Patience = 30;
    if (Input::guestLoads()) {
        if (++loadingFrames <= Patience) KeepPicture();
    } else if (std::exchange(loadingFrames, 0)) KeepPicture();
});

void GameEntry::BindHost() {
    using Reply = Callback<void(std::string)>;
    std::weak_ptr<void> session = session_;
    loader = {};
    NetGetter = {};
    NetSetter = {};
    if (host_.loader)
        loader = [this, load = host_.loader, session](std::string path, Callback<void(Ref<Object>)> reply) {
            auto hear = [=, this](Ref<Object> asset) {
                if (!session.expired() && (!failedLoading() || hearsAll)) reply.Try(asset);
            };
            if (session.expired() || session_->hasAll()) return load(path, During<Ref<Object>>(session, state, hear));
            auto inTurn = [=, this, place = session_->assets->Ask()](Ref<Object> asset) {
                const auto assets = session_->assets;  // an answer may end the session
                assets->Come(place, [=] { hear(asset); });
            };
            load(path, During<Ref<Object>>(session, state, inTurn));
        };
    if (host_.getter)
        NetGetter = [this, get = host_.getter, session](std::string key, Reply reply) { get(key, During(session, state, reply)); };
    if (host_.setter)
        NetSetter = [this, set = host_.setter, session](std::string key, std::string value, Reply reply) {
            set(key, value, [key, reply = During(session, state, reply)](std::string outcome) {
                if (outcome != "0") LogWarning(Format("nothing was stored for game {}: \"{}\"", key, outcome));
                reply(outcome);
            });
        };
}

// A closed level's memory isn't kept for late callbacks. It goes in the next frame, as its own code may have closed it.
static bool levelClosed = false;
static const AtStage tidy(Stage::Input, [] {
    if (std::exchange(levelClosed, false)) EmptyDeadObjects();
});

bool GameEntry::EndSession() {
    if (!session_) return false;
    Guest::Leave();
    paused = incomplete = false;
    auto ended = std::move(*std::exchange(session_, nullptr));
    closed_ = Moment::Now();
    for (auto f = ended.atEnd.rbegin(); f != ended.atEnd.rend(); ++f) Guarded("closing a level", *f);
    ended.before.Restore();
    levelClosed = true;
    return true;
}

Callback<void()> GameEntry::InSession(Callback<void()> f) const {
    return [session = session(), f] {
        if (!session.expired()) f.Try();
    };
}

void GameEntry::AtSessionEnd(Callback<void()> f) {
    if (session_) session_->atEnd.push_back(std::move(f));
    else f();
}

// ---- what came into being since Open ---------------------------------------------------------------------------------------------

GameEntry::Moment GameEntry::Moment::Now() { return {New<Asset>()->instanceId(), Tweens::Made()}; }

void GameEntry::KillTweens(bool sparesTemplates) const { Tweens::Span{opened_.tweens, closed_.tweens, sparesTemplates}.Kill(); }

bool GameEntry::Owns(const Ref<Object>& object) const { return object.id() > opened_.objects && object.id() < closed_.objects; }

void GameEntry::DestroyAllWithTag(std::string_view tag) const {
    for (auto& object : FindAllByTag(tag))
        if (Owns(object)) Destroy(object);
}

// ---- the contract ----------------------------------------------------------------------------------------------------------------

void GameEntry::SetupNetAPI(Setter setter, Getter getter) {
    host_.setter = std::move(setter);
    host_.getter = std::move(getter);
    BindHost();
}

void GameEntry::Open(int level, Loader load, Messager report) {
    if (session_ && !session_->down) Guarded("closing a level", [&] { TearDown(); });  // else its result would count for the new one
    if (!EndSession()) opened_ = Moment::Now();                                        // else what that has left is still the game's
    Guest::Enter();
    KeepPicture();
    closed_ = {};
    session_ = std::make_shared<Session>();
    Input::multiTouch(manyFingers());
    // A script may let go of an entry whose level is open.
    Input::guestLoads = [this, open = session()] {
        return !open.expired() && (State() == GAME_STATE::LOADING || session_->assets->busy());
    };
    isIncomplete = [this, open = session()] { return !open.expired() && state == GAME_STATE::PLAYING && session_->assets->lacking(); };
    run_ = {};
    levelId = level;
    messager = std::move(report);
    host_.loader = std::move(load);
    BindHost();
    state = GAME_STATE::LOADING;
}

void GameEntry::Reset() {
    if (!host_.loader) return;
    const bool wasOpen = open();
    std::weak_ptr session = session_;
    Guarded("closing a level", [&] { TearDown(); });
    if (wasOpen && session.expired()) return;  // closed by one of the level's last hooks: the host has heard so
    if (session_) session_->down = true;
    Open(levelId, host_.loader, messager);
    if (playsAtReset && state == GAME_STATE::LOADING) state = GAME_STATE::PLAYING;
}

void GameEntry::Close() {
    if (!session_) return;
    std::weak_ptr session = session_;
    Guarded("closing a level", [&] { TearDown(); });
    if (session.expired()) return;  // one of the level's last hooks has closed it
    EndSession();
    state = GAME_STATE::NONE;
    messager.Try("Close", {});
}

void GameEntry::Fail() {
    if (losesOnce && state == GAME_STATE::FINISH) return;
    if (winIsSure() && !winOutlivesFail()) run_.decided = false;
    Report(false, lostLine);
}

void GameEntry::Suspend() {
    LogInfo("Suspend");
    if (open()) state = GAME_STATE::SUSPEND;
}

// ---- the course of a run ---------------------------------------------------------------------------------------------------------

bool GameEntry::stands() const { return session_ && session_->stands; }

void GameEntry::Plays() {
    if (!session_ || finished()) return;
    session_->stands = true;
    session_->playsSince = Time::playTime();
    state = GAME_STATE::PLAYING;
}

void GameEntry::StillLoads() {
    if (!session_ || finished()) return;
    session_->stands = false;
    session_->playsSince = Infinity;
    state = GAME_STATE::LOADING;
}

void GameEntry::NoSuchLevel() {
    LogError(Format("no such level: {}", levelId));
    StillLoads();
}

void GameEntry::BeginRun() {
    if (state != GAME_STATE::LOADING) KeepPicture();
    run_ = {};
    Plays();
    FadesAtTouch::ReturnAll();
}

void GameEntry::BuildLevel(Ref<Template> level) {
    if (!session_ || failedLoading()) return;
    std::weak_ptr session = session_;
    session_->stands = true;
    run_ = {};
    DestroyNow(std::exchange(gameObj, nullptr));
    auto built = Instantiate(level);
    if (session.expired()) return DestroyNow(built);  // closed by what woke up in it
    gameObj = built;
    Plays();
}

void GameEntry::TearDown() { DestroyNow(std::exchange(gameObj, nullptr)); }

void GameEntry::Report(bool won, const std::string& logLine, GAME_STATE then) {
    const bool told = finished() && (run_.decided.has_value() || !tellsEach);  // decided early: the celebration's end says no more
    if (!session_ || run_.ending || told) return;
    if (!logLine.empty()) LogInfo(logLine);
    const bool result = run_.decided.value_or(won);
    if (won) run_.decided.reset();  // the celebration has ended
    run_.ending = true;
    if (!result) Guarded("ending a run", [&] { EndPlay(); });
    if (!session_ || !std::exchange(run_.ending, false)) return;  // closed, or begun anew
    auto values = FinishValues(result);
    state = then;
    Preferences::FlushSoon();  // no crash takes back what was won
    Send("Finish", std::move(values));
}

void GameEntry::Send(const std::string& name, List<Value> values) {
    if (!open()) return;  // "Close" is the last that a host hears
    if (name == "Finish") {
        run_.finished = true;
        for (auto& value : values)
            if (auto* result = value.If<bool>()) {
                lastWon = *result;
                break;
            }
    }
    messager.Try(name, Value(std::move(values)));
}

bool GameEntry::TellSureWin() {
    if (!session_ || !winIsSure()) return false;
    Report(false);
    return true;
}

void GameEntry::Lose() {
    if (!TellSureWin()) Fail();
}
void GameEntry::Again() {
    if (!TellSureWin() && !(finished() && lastWon)) Reset();  // the host leads on from a win
}
void GameEntry::Back() {
    run_.leaving = true;
    if (!TellSureWin()) Close();
}
void GameEntry::GiveUp() {
    run_.leaving = true;
    Lose();
}

// ---- the store -------------------------------------------------------------------------------------------------------------------

bool ReadStoredRecord(void* record, const Type& type, const std::string& json) {
    if (json.empty()) return false;
    try {
        const Json read = Json::Parse(json);
        if (type.kind == Kind::Record && !read.isObject()) throw Error("it is no object");
        JsonReading().Value(record, type, read);
        return true;
    } catch (const Error& e) {
        LogWarning(Format("a stored record can't be read: {}", e.what()));
        Preferences::SetText(Format("{}.broken", type.cls ? type.cls->name : "map"), json);  // the game will save over it
        return false;
    }
}

void GameEntry::StopTime() {
    if (!session_ || Time::timeScale() <= 0) return;  // without a session nobody would let it run again
    session_->timeScale = Time::timeScale();
    Time::timeScale(0);
}

void GameEntry::GoOn() {
    float before = session_ ? std::exchange(session_->timeScale, 0.f) : 0;
    if (before > 0 && Time::timeScale() == 0) Time::timeScale(before);
}

}
