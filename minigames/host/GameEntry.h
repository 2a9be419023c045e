#pragma once
#include "engine/core/asset.h"
#include "engine/core/describe.h"
#include "engine/core/engine.h"

// The contract between the main game and every mini-game. The host is a script: it takes a game's entry object, opens a
// level with a loader and a messager, polls the state, and closes it before it opens another game.
namespace tq {
using namespace engine;

enum class GAME_STATE : int32_t {
    NONE,     // nothing open, or closed
    LOADING,  // assets are still arriving
    PLAYING,
    PAUSE,
    FINISH,   // ended, won or lost; "Finish" has been sent
    SUSPEND,  // only by an entry's own Suspend()
};

// What the host hands over. A loader may answer at once, later or with none; the values of a message are a List<Value>, or
// none; the setter's reply gets "0" when the text was stored, the getter's the text, or "" when there is none.
using Loader = Callback<void(std::string path, Callback<void(Ref<Object>)> reply)>;
using Messager = Callback<void(std::string name, Value values)>;
using Setter = Callback<void(std::string key, std::string value, Callback<void(std::string)> reply)>;
using Getter = Callback<void(std::string key, Callback<void(std::string)> reply)>;

class IFGame {
public:
    virtual ~IFGame() = default;
    virtual void Open(int levelId, Loader loader, Messager messager) = 0;
    virtual GAME_STATE State() = 0;
    virtual void Reset() = 0;  // the same level again
    virtual void Pause() = 0;
    virtual void Resume() = 0;
    virtual void Fail() = 0;  // ends the level as lost
    virtual void Close() = 0;
};

class IFTinyNet {
public:
    virtual ~IFTinyNet() = default;
    virtual void SetupNetAPI(Setter setter, Getter getter) = 0;
};

// The base of every entry object. A game builds its level in the answers to loader, and overrides what it does otherwise:
//
//     void OrvintaEnter::Open(int levelId, Loader loader, Messager messager) {
//         GameEntry::Open(levelId, loader, messager);
//         LoadTemplate("dezororevo/orvinta/prefab/minigame.prefab", [this](Ref<Template> t) {
//             BuildLevel(t);
//         });
//     }
//
// From Open to Close, or to the next Open, is one session. Answers to a session that has ended never reach the game, nor do
// assets for a level that was failed while it loaded; and the engine's settings, time scale among them, are put back when it
// ends: a game changes them without saving anything.
class GameEntry : public Object, public IFGame, public IFTinyNet {
public:
    int levelId = 0;
    Messager messager;
    Loader loader;     // these three are the host's, bound to this session
    Setter NetSetter;  // absent without a store; a failure is logged
    Getter NetGetter;
    std::string gameType = "25";  // the key of this game's stored text
    Ref<SceneObject> gameObj;     // the root of the level
    bool lastWon = false;         // the result that was told last

    // TearDown of the level before, if it wasn't closed; a new session, LOADING. Loads nothing itself.
    void Open(int levelId, Loader loader, Messager messager) override;
    GAME_STATE State() override { return state; }
    void Reset() override;  // TearDown, then Open with the values of the last one
    void Pause() override {
        if (open()) state = GAME_STATE::PAUSE;
    }
    void Resume() override {
        if (open()) state = GAME_STATE::PLAYING;
    }
    void Fail() override;
    void Close() override;  // TearDown, settings back, then "Close" as the last act; once an Open
    virtual void Suspend();
    void SetupNetAPI(Setter setter, Getter getter) override;

    // ---- the course of a run ----

    bool open() const { return session_ != nullptr; }
    bool finished() const { return run_.finished; }  // "Finish" has been sent for this run
    bool stands() const;                             // the level plays, or has played: it can begin anew without loading

    // For levels that are put together in steps: PLAYING from the last one on, LOADING until then, or for good where there is
    // nothing to play. BuildLevel says the first by itself. A run that has its result keeps it.
    void Plays();
    void StillLoads();
    void NoSuchLevel();  // the one error for a level id without a row; the game then stays in LOADING

    // PLAYING, and the results before count no more. Open and BuildLevel begin a run by themselves; a restart in place calls this.
    void BeginRun();

    // From the last blow on a win is only celebrated yet. Until "Finish" has told it, whoever would lose it tells it instead, and the
    // celebration's end then says no more.
    void WinIsSure() {
        if (!finished()) run_.decided = true;
    }
    bool winIsSure() const { return run_.decided == true && !finished(); }
    bool TellSureWin();  // false: there is none
    void Lose();         // the game's own word where a loss may come after the last blow; Fail is the host's

    // For the game's own buttons. Whoever goes back is in the menu at once; GiveUp is for games that count it as a loss.
    void Again();
    void Back();
    void GiveUp();
    bool leaving() const { return run_.leaving; }

    virtual bool manyFingers() const { return false; }      // else only the first one on the screen is seen
    virtual bool windowOpen() const { return false; }       // one of the game's own is, which hears the back key and closes
    virtual bool hasPauseScreen() const { return false; }   // Pause shows it, with all that a player may want then
    virtual bool winOutlivesFail() const { return false; }  // else the host's Fail takes back a sure one, too

    // ---- assets ----

    // Asks for one asset. A missing one, or one of another kind, is logged with its path and f never runs.
    template<class T> void Load(const std::string& path, std::function<void(Ref<T>)> f);
    void LoadTemplate(const std::string& path, std::function<void(Ref<Template>)> f) { Load<Template>(path, std::move(f)); }

    // ---- the session ----

    std::weak_ptr<void> session() const { return session_; }  // expires with it: take it before a call in which the host may act
    Callback<void()> InSession(Callback<void()> f) const;     // the same, but silent once it has ended: for timers and delayed calls
    void AtSessionEnd(Callback<void()> f);                    // last added, first run: for statics, listeners, objects without a parent

    // For games whose Pause stops time. GoOn puts back the scale that held before, once; a session's end does it too.
    void StopTime();
    void GoOn();

    // ---- "all" tweens and objects: those that came into being between Open and Close, so never the host's older ones ----

    void KillTweens(bool sparesTemplates = false) const;  // those that templates start, and nobody would start again
    bool Owns(const Ref<Object>& object) const;
    void DestroyAllWithTag(std::string_view tag) const;  // the active ones, at the end of the frame

    static void LetGoOfHosts();  // when the engine stops

protected:
    // Destroys what the level built. Runs for Close, Reset and an Open over it, while the level's settings still hold.
    virtual void TearDown();

    bool tellsEach = false;     // each result, also after the first of a run
    bool losesOnce = false;     // but no loss while the state is FINISH
    bool playsAtReset = false;  // PLAYING at once, while a Reset loads
    bool hearsAll = false;      // assets arrive also after a Fail
    std::string lostLine;       // into the log with each Fail

    // Puts a copy of the template in the place of one that this session has built before, and goes to PLAYING.
    void BuildLevel(Ref<Template> level);

    // The run is lost, perhaps by the host's word and at any time after Open: nothing of it may be won any more.
    virtual void EndPlay() {}

    // FINISH, and "Finish" with FinishValues; nothing when the run has its result already. The host may close the level inside the
    // message: save first, and test each Ref afterwards.
    void Report(bool won, const std::string& logLine = "", GAME_STATE then = GAME_STATE::FINISH);
    virtual List<Value> FinishValues(bool won) const { return {won, 51}; }  // the first boolean is the result
    void Send(const std::string& name, List<Value> values);
    void ShowState(GAME_STATE other) { state = other; }  // only where a game's contract has it otherwise
    bool failedLoading() const { return finished() && !stands(); }

    // Ends the session without a word: for games that order Close in a way of their own. False: there was none.
    bool EndSession();

private:
    friend engine::Description<GameEntry>;
    struct Session;
    struct Host {
        Loader loader;
        Setter setter;
        Getter getter;
    };
    struct Moment {  // how many of each had been made by then
        int objects = INT32_MAX;
        int64_t tweens = INT64_MAX;
        static Moment Now();
    };
    void BindHost();

    Host host_;                         // as it was handed over
    std::shared_ptr<Session> session_;  // the answers that it waits for hold it only weakly
    Moment opened_, closed_;
    GAME_STATE state = GAME_STATE::NONE;  // what the host sees, and scripts under this name; a Pause hides a FINISH
    struct {                              // Open, BuildLevel and BeginRun begin another
        bool finished = false, ending = false, leaving = false;
        std::optional<bool> decided;  // the result, from when it is sure until its celebration ends; false by the host's Fail
    } run_;
};

// A described record from its stored JSON. None for "", and with a warning for a damaged one.
bool ReadStoredRecord(void* record, const Type& type, const std::string& json);
template<class T> std::optional<T> StoredRecord(const std::string& json) {
    T record{};
    return ReadStoredRecord(&record, typeOf<T>, json) ? std::optional(std::move(record)) : std::nullopt;
}

// The one object of a class, made when first asked for and kept until the engine stops.
Ref<Object>& SingletonOf(Class& c);
template<class T> class Singleton {
public:
    static Ref<T> Instance() {
        static Ref<Object>& one = SingletonOf(classOf<T>);
        return Ref<T>(static_cast<T*>((one ? one : SingletonOf(classOf<T>)).object()));
    }
};

template<class T> void GameEntry::Load(const std::string& path, std::function<void(Ref<T>)> f) {
    loader(path, [path, f = std::move(f)](Ref<Object> asset) {
        if (auto a = As<T>(asset)) f(a);
        else LogError("no such asset: " + path);
    });
}

}
