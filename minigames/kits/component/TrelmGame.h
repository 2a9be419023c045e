#pragma once
#include "minigames/kits/component/Copy.h"

namespace engine {
class Camera;
}

namespace trelm {

// For ORDER: hooks of lower numbers run first.
struct EScriptsOrder {
    static constexpr int TestScene = -9999, GizmoHelper = -100, Init = -50, MonoSingleton = -40, Default = 0;
};

// The base of a game's components. It knows its copy, and leaves the bus when it is destroyed.
class TrelmMono : public Component {
public:
    bool isEventSuber = false;

    int GetSuberId() const { return instanceId(); }
    virtual void SyncName() { name(ShortName(type())); }
    void OnDestroy() override;

    Copy& copy() const { return *(copy_ ? copy_ : copy_ = &Copy::Of(*this)); }
    Ref<TrelmGame> hub() const;
    template<class T> Ref<T> GetMgr() const { return copy().GetMgr<T>(); }
    void WhenGameInited(Callback<void()> f);  // the hub's RegisterOnAsyncInited, but only while this component lives

private:
    mutable Copy* copy_ = nullptr;
};

// A component that becomes ready some time after its start.
class TrelmMonoAsync : public TrelmMono {
public:
    bool isAsyncInited = false;

    virtual void SetAysncInitBool(bool inited);
    void RegisterOnAsyncInited(const Callback<void()>& f);

protected:
    virtual bool Ready() const { return isAsyncInited; }

private:
    Event<> onAsyncInited;
};

// The base of every manager. The game's start waits for those that need it.
class TrelmMonoSingleton : public TrelmMonoAsync {
public:
    List<Ref<Object>> refers;

    virtual bool needAysncInit() const { return false; }
    void SetAysncInitBool(bool inited) override;
    void SetGameObjectName() { SyncName(); }
    void OnDestroy() override;
    void OnApplicationQuit() override;

protected:
    bool Ready() const override { return isAsyncInited || !needAysncInit(); }
    bool Replaced() const;  // the next scene's hub has come already: what this one would tidy is that scene's
};

// The hub on a game's root: the registry of its managers, and where host and game meet.
class TrelmGame : public TrelmMono {
public:
    std::string Language;
    int levelIndex = 0;
    Callback<void()> onClose, onFail, onPause, onReset, onResume, onWin, onPlay, onUpdate, onFixedUpdate;
    Callback<void()> onLuaStateNone, onLuaStateLoading, onLuaStatePlaying, onLuaStatePause, onLuaStateFinish;
    bool running = false;
    Ref<trelm::TrelmGamePath> TrelmGamePath;
    bool _applicationIsQuitting = false, isHideInspector = false, debugMgr = false, asyncInited = false;
    Ref<Camera> _mainCam, uiCam;

    void SetAsInstance();
    Ref<Camera> mainCam() const;  // the engine's, until one is set
    void mainCam(Ref<Camera> v);
    Ref<trelm::TrelmGamePath> Paths() const;  // logs when there are none
    bool isAysncInit() const { return false; }
    Ref<Component> GetMgrByName2(const std::string& name) const;
    void ForceLose();
    static void DestroyTrelm(Ref<SceneObject> object) { Destroy(object); }

    void Update() override {
        onUpdate.Try();
        copy().onUpdate();
    }
    void FixedUpdate() override {
        onFixedUpdate.Try();
        copy().onFixedUpdate();
    }
    void OnDestroy() override;

private:
    friend class Copy;
    struct Registration {
        std::string name;  // of its class, without the namespace, unless it was given one
        Ref<Component> manager;
    };
    const Registration* Registered(std::string_view name) const;

    List<Registration> mgrDict;    // in the order of registration
    std::map<int, bool> initDict;  // by the manager's id: has it finished its start?
    Ref<DelegateMgr> delegateMgr;
    bool triedGetDelegateMgr = false;
};

// A game's own hub class, with the static calls that its code and scripts use.
template<Copy& own> class HubOf : public TrelmGame {
public:
    using Text = const std::string&;
    using Action = const Callback<void()>&;
    static HubFacts Facts() {
        return {FactsOf<HubOf, TrelmGame>(), [] { return own.hub->Paths(); }};
    }

    static Ref<TrelmGame> Instance() { return own.hub; }
    static bool IsInited() { return own.IsInited; }
    static bool Running() { return own.Running(); }
    static bool ApplicationIsQuitting() { return own.ApplicationIsQuitting(); }
    static bool DebugMgr() { return own.hub->debugMgr; }
    static bool IsHideInspector() { return own.hub->isHideInspector; }

    template<class T> static Ref<T> GetMgr() { return own.GetMgr<T>(); }
    template<class T> static Ref<T> AddMgr(Ref<T> manager = {}) { return As<T>(own.AddNumberedMgr(classOf<T>, manager)); }
    template<class T> static bool RemoveMgr() { return own.RemoveMgr(classOf<T>); }
    template<class T> static Ref<T> Singleton() { return As<T>(own.Singleton(classOf<T>)); }
    static Ref<Component> GetMgrByName(Text name) { return own.GetMgrByName(name); }

    static void RegisterOnAsyncInited(Action f) { own.RegisterOnAsyncInited(f); }
    static bool IsAllAysncInited() { return own.IsAllAysncInited(); }
    static void SetInitBool(Ref<TrelmMonoSingleton> manager, bool inited) { own.SetInitBool(manager, inited); }
    static void SetInited() { own.SetInited(); }

    static void SubAcion(Ref<TrelmMono> who, Action f, Text key, Ref<Object> target = {}) { own.SubAcion(who, f, key, target); }
    static void UnSubAction(Ref<TrelmMono> who, Action f, Text key, Ref<Object> target = {}) { own.UnSubAction(who, f, key, target); }
    static void FireAction(Text key, Ref<Object> target = {}) { own.FireAction(key, target); }
    static void UnSubAll(Ref<TrelmMono> who) { own.UnSubAll(who); }

    static void WarmPool(Text pool, Ref<Object> prefab, int size = 2) { own.WarmPool(pool, prefab, size); }
    static Ref<SceneObject> PoolObject(Text pool, Ref<Transform> parent = {}) { return own.PoolObject(pool, {}, {}, parent); }
    static Ref<SceneObject> PoolObject(Text pool, Vector3 position, Quaternion rotation, Ref<Transform> parent = {}) {
        return own.PoolObject(pool, position, rotation, parent);
    }
    static void ReturnObject(Ref<SceneObject> clone, bool returnToPool = true) { own.ReturnObject(clone, returnToPool); }
};

}

template<trelm::Copy& own> struct engine::Description<trelm::HubOf<own>> {
    using Self = trelm::HubOf<own>;
    using Text = const std::string&;
    using Action = const Callback<void()>&;
    using Mono = Ref<trelm::TrelmMono>;
    static Ref<Object> Spawn(Text pool, Vector3 position, Quaternion rotation, Ref<Transform> parent) {
        return own.ForScripts(pool, own.PoolObject(pool, position, rotation, parent));
    }
    static void Fill(Class& c) {
        VIEWS(Instance, IsInited, Running, ApplicationIsQuitting, DebugMgr, IsHideInspector)
        GETTER(IsHideExtras, Self::IsHideInspector)
        GETTER(IsHideVestrel, Self::IsHideInspector)
        METHODS(GetMgrByName, RegisterOnAsyncInited, IsAllAysncInited, SetInitBool, SetInited)
        METHODS(SubAcion, UnSubAction, FireAction, UnSubAll, WarmPool, ReturnObject)
        METHOD(AddMgr,
               [](const Class* type, Ref<trelm::TrelmMonoSingleton> manager) { own.AddMgr(type ? *type : manager->type(), manager); })
        METHOD(SubAcion, [](Mono who, Action f, Text key) { own.SubAcion(who, f, key); })
        METHOD(UnSubAction, [](Mono who, Action f, Text key) { own.UnSubAction(who, f, key); })
        METHOD(FireAction, [](Text key) { own.FireAction(key); })
        METHOD(WarmPool, [](Text pool, Ref<Object> prefab) { own.WarmPool(pool, prefab); })
        METHOD(PoolObject, [](Text pool) { return Spawn(pool, {}, {}, {}); })
        METHOD(PoolObject, [](Text pool, Ref<Transform> parent) { return Spawn(pool, {}, {}, parent); })
        METHOD(PoolObject, [](Text pool, Vector3 position, Quaternion rotation) { return Spawn(pool, position, rotation, {}); })
        METHOD(PoolObject, Spawn)
        METHOD(ReturnObject, [](Ref<SceneObject> clone) { own.ReturnObject(clone); })
        if (!own.old) return;
        auto shared = [](const char* name, Event<>& e) {
            return Field{name, &typeOf<Event<>>, reinterpret_cast<uintptr_t>(&e), Field::Static};
        };
        static const Field events[] = {shared("onUpdate", own.onUpdate), shared("onFixedUpdate", own.onFixedUpdate)};
        AddFields(c, events, std::size(events));
    }
};
