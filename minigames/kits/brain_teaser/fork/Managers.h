#pragma once
#include "engine/device/app.h"
#include "engine/draw/camera.h"
#include "engine/ui/package/stage.h"
#include "minigames/kits/brain_teaser/Managers.h"
#include "minigames/kits/brain_teaser/Utilities.h"

// The fork's managers, its events between threads, and its small tools.
namespace Kulvane::ZrCore {
using namespace engine;
using brainteaser::BaseManager, brainteaser::LoomManager, brainteaser::Runloop, brainteaser::RunloopObserver, brainteaser::Serialization;

class DebugManager : public BaseManager {
public:
    float updateInterval = 0.5f;  // nothing is drawn
};

class GameManager : public BaseManager {
public:
    void Start() override { App::onLowMemory.Add({this, &GameManager::OnLowMemory}); }
    void OnDestroy() override;
    void OnLowMemory() {}
};

class LevelManager : public BaseManager {
public:
    int currentMapID = 0;

    void AddLevel(int sceneIndex);  // beside the present scenes
    std::string GetSceneName() const;
};

// Takes what is no longer wanted out of sight, and destroys it.
class RecycleManager : public BaseManager {
public:
    Ref<Transform> recycleTrans;  // where it goes

    void Awake() override;
    void RecycleGO(const Ref<SceneObject>& object);
    void RecycleTran(const Ref<Transform>& transform) { RecycleGO(transform->object); }
};

// Plays what the game has loaded: "bgm…" is an mp3, all else a wav.
class SoundManager : public brainteaser::SoundManager {
protected:
    Ref<AudioClip> LoadClip(const std::string& name) override;
    void UnloadClip(const Ref<AudioClip>& clip) override;
};

// All managers by name, on one object that is made when first asked for.
class InstanceManager {
public:
    static InstanceManager& Instance();
    static Ref<LevelManager> Level() { return Instance().AddManager<LevelManager>("LevelManager"); }
    static Ref<GameManager> Game() { return Instance().AddManager<GameManager>("GameManager"); }
    static Ref<RecycleManager> Recycle() { return Instance().AddManager<RecycleManager>("RecycleManager"); }
    static Ref<DebugManager> Debug() { return Instance().AddManager<DebugManager>("DebugManager"); }
    static Ref<SoundManager> Sound() { return Instance().AddManager<SoundManager>("SoundManager"); }
    static void Destroy();  // with all of them

    template<class T> Ref<T> AddManager(const std::string& name) {
        auto& manager = managers_[name];
        if (!manager) manager = host_->AddComponent<T>();
        return As<T>(manager);
    }
    template<class T> Ref<T> GetManager(const std::string& name) const {
        auto found = managers_.find(name);
        return found == managers_.end() ? Ref<T>() : As<T>(found->second);
    }
    bool ContainManager(const std::string& name) const { return managers_.contains(name); }

private:
    Ref<SceneObject> host_;
    bool joined_ = false;  // the object was there before, and stays
    std::map<std::string, Ref<BaseManager>> managers_;
};

// Events that wait until their side takes them: fired from any thread, heard by described methods on the thread that processes them.
class Event {
public:
    using Arguments = List<Value>;

    static void clear();
    static void clearFiredEvents();
    static void pause() { paused_ = true; }  // the out side alone
    static void resume() { paused_ = false; }
    static bool isPause() { return paused_; }
    static bool hasRegisterOut(const std::string& event) { return out_.Has(event); }  // also after its last listener has gone
    static bool hasRegisterIn(const std::string& event) { return in_.Has(event); }
    static bool registerOut(const std::string& event, const Ref<Object>& who, const std::string& method) {
        return out_.Register(event, who, method);
    }
    static bool registerIn(const std::string& event, const Ref<Object>& who, const std::string& method) {
        return in_.Register(event, who, method);
    }
    static bool deregisterOut(const std::string& event, const Ref<Object>& who, const std::string& method) {
        return out_.Remove(event, who, method);
    }
    static bool deregisterIn(const std::string& event, const Ref<Object>& who, const std::string& method) {
        return in_.Remove(event, who, method);
    }
    static bool deregisterOut(const Ref<Object>& who) { return out_.Remove(who); }
    static bool deregisterIn(const Ref<Object>& who) { return in_.Remove(who); }
    static void fireOut(const std::string& event, const Arguments& arguments = {}) { out_.Fire(event, arguments); }
    static void fireIn(const std::string& event, const Arguments& arguments = {}) { in_.Fire(event, arguments); }
    static void fireAll(const std::string& event, const Arguments& arguments = {}) {
        fireOut(event, arguments);
        fireIn(event, arguments);
    }
    static void processOutEvents() { out_.Process("processOutEvents", &paused_); }
    static void processInEvents() { in_.Process("processInEvents", nullptr); }

private:
    struct Listener {
        Ref<Object> who;
        const Method* method;
    };
    struct Fired {
        std::shared_ptr<const Listener> listener;  // other threads may share it, but not count references
        Arguments arguments;
    };
    struct Side {
        std::mutex lock;
        std::map<std::string, std::vector<std::shared_ptr<const Listener>>> listeners;
        std::deque<Fired> fired, doing;

        bool Has(const std::string& event);
        bool Register(const std::string& event, const Ref<Object>& who, const std::string& method);
        bool Remove(const std::string& event, const Ref<Object>& who, const std::string& method);
        bool Remove(const Ref<Object>& who);
        void Fire(const std::string& event, const Arguments& arguments);
        void Process(const char* name, const std::atomic<bool>* paused);
    };
    static Side out_, in_;
    static std::atomic<bool> paused_;
};

// ---- tools -------------------------------------------------------------------------------------------------------------------------

enum class DEBUGLEVEL { DEBUG, INFO, WARNING, ERROR, NOLOG };

class Dbg {
public:
    static inline DEBUGLEVEL debugLevel = DEBUGLEVEL::DEBUG;

    static std::string getHead();  // the time in brackets
    static void INFO_MSG(const std::string&) {}
    static void DEBUG_MSG(const std::string& text);
    static void WARNING_MSG(const std::string& text);
    static void ERROR_MSG(const std::string& text);
};

class Profile {
public:
    explicit Profile(std::string name) : name_(std::move(name)) {}
    void start() { start_ = Time::wallMilliseconds(); }
    void end() const;  // tells of 100 ms and more, whole seconds aside

private:
    std::string name_;
    int64_t start_ = 0;
};

struct LogUtil {
    static void Log(const std::string& text) { LogInfo(text); }
    static void LogWarning(const std::string& text) { engine::LogWarning(text); }
    static void LogError(const std::string& text) { engine::LogError(text); }
};

class RandomCreator : public brainteaser::ShiftRandom {
public:
    static RandomCreator& Instance();
};

struct MemoryUtil {
    static void ClearMemory();
};

struct ParseUtil : brainteaser::Parse {
    template<class T> static T GetJsonValue(const Json& data, const std::string& key) {
        if (!data.Has(key)) throw Error("there is no " + key);
        return JsonValue<T>(data[key]);
    }
    // Where a point of the world is on a screen's element; none: on the root.
    static Vector2 World2UiPkgObjPoint(const Ref<Camera>& camera, Vector3 worldPoint, const Ref<package::Element>& target = {});
};

}
