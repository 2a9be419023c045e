#pragma once
#include "engine/core/asset.h"
#include "engine/core/describe.h"
#include "engine/core/engine.h"

// The contract between the main game and every mini-game. The host is a script: it takes a game's entry object, opens a
// level with a loader and a messager, polls the state, and closes it.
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
// From Open to Close, or to the next Open, is one session. Answers to a session that has ended never reach the game, and
// the engine's settings, time scale among them, are put back when it ends: a game changes them without saving anything.
class GameEntry : public Object, public IFGame, public IFTinyNet {
public:
    int levelId = 0;
    Messager messager;
    Loader loader;     // these three are the host's, bound to this session
    Setter NetSetter;  // absent without a store
    Getter NetGetter;
    std::string gameType = "25";  // the key of this game's stored text
    Ref<SceneObject> gameObj;     // the root of the level
    GAME_STATE state = GAME_STATE::NONE;

    void Open(int levelId, Loader loader, Messager messager) override;  // a new session, LOADING; loads nothing itself
    GAME_STATE State() override { return state; }
    void Reset() override;  // TearDown, then Open with the values of the last one
    void Pause() override { state = GAME_STATE::PAUSE; }
    void Resume() override { state = GAME_STATE::PLAYING; }
    void Fail() override { Finish(false); }
    void Close() override;  // TearDown, settings back, then "Close" as the last act; once an Open
    virtual void Suspend();
    void SetupNetAPI(Setter setter, Getter getter) override;

    // Where the template of a level lies: whoever lists the levels looks which of them the content has. "": no levels.
    virtual std::string LevelPath(int levelId) const;

    static void LetGoOfHosts();  // when the engine stops

protected:
    // Destroys what the level built. Runs for Close and Reset, while the level's settings still hold.
    virtual void TearDown();

    // Puts a copy of the template in the place of the level before, if one still stands, and goes to PLAYING. Does nothing when
    // the level failed while it was loading.
    void BuildLevel(Ref<Template> level);

    // FINISH, and "Finish" with [won, value]; nothing when the level has ended already. The host may close the level inside
    // the message: test each Ref afterwards.
    void Finish(bool won, int value = 51);
    void FinishAgain(bool won);                  // the same, for games that tell it at every call
    bool finished() const { return finished_; }  // since Open, or since BuildLevel
    void Send(const std::string& name, List<Value> values) {
        if (messager) messager(name, Value(std::move(values)));
    }

    // Ends the session without a word: for games that order Close in a way of their own. False: there was none.
    bool EndSession();
    bool open() const { return session_ != nullptr; }

    // Asks for one asset. A missing one, or one of another kind, is logged with its path and f never runs.
    template<class T> void Load(const std::string& path, std::function<void(Ref<T>)> f);
    void LoadTemplate(const std::string& path, std::function<void(Ref<Template>)> f) { Load<Template>(path, std::move(f)); }

    // The stored text of this game; "" when there is none, or no store. What is no valid JSON counts as nothing stored.
    void ReadStore(std::function<void(const std::string& json)> f);
    void WriteStore(const std::string& json) { NetSetter.Try(gameType, json, {}); }  // a failure is logged

    // For games whose Pause stops time. GoOn puts back the scale that held before, once; a session's end does it too.
    void StopTime();
    void GoOn();

private:
    struct Session;
    struct Host {
        Loader loader;
        Setter setter;
        Getter getter;
    };
    void BindHost();

    Host host_;                         // as it was handed over
    std::shared_ptr<Session> session_;  // the answers that it waits for hold it only weakly
    bool finished_ = false;             // "Finish" has been sent for this level
};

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
