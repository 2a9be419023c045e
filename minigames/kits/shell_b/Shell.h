#pragma once
#include "minigames/kits/shell_b/Assets.h"
#include "minigames/kits/shell_b/Send.h"
#include "minigames/kits/shell_b/Windows.h"
#include "minigames/host/GameEntry.h"

// What four games have in common: phases with a screen each, managers that start together, a bus, pools, stored values. Each game
// has one Shell: see README.md.
namespace tessaly {

class Entry;
class Launch;

// A game's manager: one object that outlives the levels. The launcher calls Init when a level starts and Clear when it ends.
class Manager : public Object {
public:
    virtual void Init() {}
    virtual void Clear() {}  // its handlers on the bus go by themselves
};
template<class T, class Base = Manager> class Singleton : public Base, public tq::Singleton<T> {};

using Managers = std::vector<Ref<Manager> (*)()>;
template<class... T> Managers In() {  // In<BattleMgr, LevelMgr>()
    return {[]() -> Ref<Manager> { return T::Instance(); }...};
}

// Small values that outlive the app; every key begins with the game's prefix.
class LocalSave {
public:
    explicit LocalSave(std::string prefix) : ADD_KEY(std::move(prefix)) {}
    int GetInt(const std::string& key, int defaultValue = 0) const;
    float GetFloat(const std::string& key, float defaultValue = 0) const;
    std::string GetString(const std::string& key, const std::string& defaultValue = "") const;
    bool GetBool(const std::string& key, bool defaultValue = false) const { return GetInt(key, defaultValue) == 1; }
    bool HasKey(const std::string& key) const;
    void SetInt(const std::string& key, int value) const;
    void SetFloat(const std::string& key, float value) const;
    void SetString(const std::string& key, const std::string& value) const;
    void SetBool(const std::string& key, bool value) const { SetInt(key, value); }

private:
    const std::string ADD_KEY;
};

enum class GameState { None, Loading, Main, Battle, GameOver, Clear };

// The phase of the game. A switch closes the windows of the phase before and opens its own.
class GameStateMgr {
public:
    GameState curState = GameState::None, preState = GameState::None;

    explicit GameStateMgr(Shell& shell) : shell_(shell) {}
    void SwitchState(GameState state);
    void Clear() { curState = preState = GameState::None; }

private:
    Shell& shell_;
};

// What a switch to the phase that is on already does.
enum class SameState { Repeats, Tells, TellsWhich, Ignored };  // telling, it repeats too

// How a game's copy differs. The defaults are Ronfeldo's.
struct Differences {
    std::string space;            // "RonfeldoEnter": the namespace of all its classes
    Managers managers;            // in the order of their Init
    Managers clears = {};         // in the order of their Clear, if that is another
    std::string savePrefix = {};  // of its stored keys
    std::string greeting = {};    // logged at the start
    bool showsLoading = true;     // the first phase is Loading
    SameState sameState = SameState::Repeats;
    bool oneWindow = false;                                            // BattleWindow stays open in all phases, and there is no other
    bool laterWindows = false;                                         // the younger kind of windows: see Windows.h
    std::string folderOfMaterials = "Materials/", folderOfUI = "UI/";  // below Pool
    std::string refData = {};                                          // the path of a table, with {0} for its name
    bool reportsOnce = false;                                          // the first result of a level counts
    std::vector<kits::Carried> carries = {};                           // further classes of the kit that its content names
};

// One game's copy: its differences and all that is static in it.
class Shell : public Differences, public kits::Copies<Shell>, public Send {
public:
    Ref<Entry> entry;
    Ref<Launch> launch;  // none: no level is open
    Ref<UIRootTwoD> uiRoot;
    LocalSave save;
    LocalAssetMgr assets{*this};
    ObjectPool pool{*this};
    ParticleMgr particles{*this};
    WindowMgr windows{*this};
    GameStateMgr states{*this};

    explicit Shell(Differences differences);

    // Routines that no component owns; they end with the level, or by a Reset.
    RoutineHandle Coroutine(Routine routine);
    void StopCoroutineEx(const RoutineHandle& routine);
    void StopAllCoroutine();

    void HideHostsView();  // its "Directional Light" and "Main Camera", until the level ends
    void ShowHostsView();

    void Forget();  // what belongs to a level

private:
    List<Ref<SceneObject>> hiddenOfHost;
};

template<class T> Ref<T> WindowMgr::OpenWindow() { return As<T>(OpenWindow(ShortName(classOf<T>))); }
template<class T> void WindowMgr::CloseWindow() { CloseWindow(ShortName(classOf<T>)); }
template<class T> Ref<T> BaseWindowWrapper<T>::Instance() { return As<T>(Shell::Of(classOf<T>).windows.GetWindow(ShortName(classOf<T>))); }

}
