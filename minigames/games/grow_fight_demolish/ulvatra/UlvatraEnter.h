#pragma once
#include "engine/draw/camera.h"
#include "engine/ui/canvas.h"
#include "minigames/games/grow_fight_demolish/ulvatra/EventManager.h"
#include "minigames/kits/small/Entries.h"

namespace Ulvatra {

class Character;

// What the root asks of whoever opened it.
class IGameEnter {
public:
    virtual ~IGameEnter() = default;
    virtual void Load(const std::string& path, Callback<void(Ref<Object>)> callback) = 0;
    virtual void OnFailed() = 0;
    virtual void OnCompleted() = 0;
    virtual void BackToMainMenu() = 0;
};

// Owns the cameras, the event bus and the level, and tells the entry how a fight ends.
class UlvatraRoot : public Component {
public:
    Ref<Camera> sceneCamera, uiCamera;
    Ref<Canvas> uiCanvas;
    Ref<Template> hitSound, deathSound;
    bool waitForInput = false;  // the timeline waits for a drag
    bool failed = false, completed = false;
    int levelId = 0;
    Ref<SceneObject> levelNode;
    Ref<IGameEnter> gameEnter;

    static Ref<UlvatraRoot> instance() { return myself; }
    std::shared_ptr<IEventManager<EventName>> eventManager() const { return mEventManager; }

    void Awake() override { myself = this; }
    void Start() override;
    void OnDestroy() override {
        mEventManager->RemoveAllEvents();
        gameEnter = nullptr;
    }
    void LoadLevel(int id, Callback<void()> onCompleted);
    void Reset();
    void Pause();  // for good: the level counts as lost

private:
    void BuildLevel(Ref<Template> level);
    void OnRestart();
    void OnWaitForInput(Ref<Character>);
    void OnHideUIInput() { waitForInput = false; }
    void OnFailed();
    void OnCompleted();
    void BackToMainMenu();
    void OnSpawnHitSound() { Instantiate(hitSound, transform, true); }
    void OnSpawnDeathSound() { Instantiate(deathSound, transform, true); }

    static inline Ref<UlvatraRoot> myself;
    std::shared_ptr<IEventManager<EventName>> mEventManager = EventManagerBuilder::Build<EventName>();
    int attempt_ = 0;  // what an earlier one still loads is dropped
};

// The root's members for code inside the level; none without a root.
struct Global {
    static auto eventManager() { return UlvatraRoot::instance() ? UlvatraRoot::instance()->eventManager() : nullptr; }
    static Ref<Camera> sceneCamera() { return UlvatraRoot::instance() ? UlvatraRoot::instance()->sceneCamera : nullptr; }
    static Ref<Camera> uiCamera() { return UlvatraRoot::instance() ? UlvatraRoot::instance()->uiCamera : nullptr; }
    static Ref<Canvas> uiCanvas() { return UlvatraRoot::instance() ? UlvatraRoot::instance()->uiCanvas : nullptr; }

    template<class... A> static void Dispatch(EventName name, A... values) {
        if (auto bus = eventManager()) bus->DispatchEvent(name, values...);
    }
    template<class C, class... A> static void Listen(bool on, EventName name, C* listener, void (C::*method)(A...)) {
        if (auto bus = eventManager())
            on ? bus->AddEventListener(name, listener, method) : bus->RemoveEventListener(name, listener, method);
    }
};

// False for a reference that the template left empty; its owner is then reported and switched off.
bool Require(Component& owner, bool present, const char* what);

// A staged fight that stands still until the player drags a limb into the enemy.
class UlvatraEnter : public kits::LoggingEntry, public IGameEnter, public tq::Singleton<UlvatraEnter> {
public:
    static constexpr const char* rootPath = "dezororevo/ulvatra/prefab/ulvatraroot.prefab";
    Ref<UlvatraRoot> root;
    std::string lang_3087;               // the tutorial's text
    static inline std::string lang_tut;  // the same, from Open on

    UlvatraEnter() { tellsEach = true; }
    void Open(int levelId, tq::Loader loader, tq::Messager messager) override;
    void Reset() override;
    void Suspend() override;

    void Load(const std::string& path, Callback<void(Ref<Object>)> callback) override;
    void OnFailed() override { Fail(); }
    void OnCompleted() override { Report(true, "Finish"); }
    void BackToMainMenu() override { OnCompleted(); }

protected:
    void EndPlay() override;
};

class PersistAcrossScenes : public Component {
public:
    void Start() override { KeepAcrossScenes(object); }
};

}
