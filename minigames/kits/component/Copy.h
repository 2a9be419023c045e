#pragma once
#include "engine/core/engine.h"
#include "minigames/kits/small/Carried.h"
#include <set>

// The component framework: a hub with managers that start together. Each game carries a copy of it: see README.md.
namespace trelm {
using namespace engine;
using kits::Carried, kits::ShortName;

class DelegateMgr;
class TrelmGame;
class TrelmGamePath;
class TrelmMono;
class TrelmMonoSingleton;

template<class K, class V> using UDictionary = std::map<K, V>;  // content fills maps by itself

// How a copy differs from the kit's defaults.
struct Differences {
    std::string space;  // "DezoroRevo.Jessmor": all classes in it and below belong to this copy
    std::vector<Carried> carries;
    // The older generation: references load through the host and need an identity, a subscriber has one action an event, the
    // start is silent, unknown names are warned of. Of the shell it has only what it carries.
    bool old = false;
    bool underHubOnly = false;  // hub and managers are looked for only in the entry's own tree
    bool tellsOfMissingMgr = false;

    bool restoresFrameRate = true, publishesFrameRate = true;

    bool poolsWaitForTemplates = false;
    bool warnsOfStrangers = true;  // an object is returned that no pool handed out
    bool warnsOfIdleItems = true;  // an item is released that is not in use
    bool tellsOfSecondPool = false;
    bool poolsLendComponents = false;  // to scripts, where the template was named by one

    struct Languages {
        const char *simplified = "CHS", *traditional = "CHT", *english = "EN", *other = "CHS";
    } languages;
    bool caretIsComma = false;
    bool languageCsvIsText = false;  // TrelmLocalizeMgr's table is the file, not a reference to it

    const char* soundPool = "SarnSoundVfx";
    int soundPoolSize = 5;
    bool soundsNeedPrefab = true;       // else scripts may fill their pool
    float soundGap = 0, hapticGap = 0;  // least seconds between two timed sounds, two presets
    bool pollsTaps = true;

    std::string project = "Selvandro";  // in the defaults of its paths
    bool hiddenShaders = true, tellsOfMissingPaths = true;

    bool startsItself = false;  // its entry waits for no loader, brings no bus, and tells when all is ready
    bool ownLevel = false;      // TrelmLevel is a class of its own
};

// What a copy registers of its hub's class.
struct HubFacts {
    ClassFacts hub;
    Ref<TrelmGamePath> (*paths)();        // TrelmGamePath.Instance
    std::string (*gameName)() = nullptr;  // TrelmGamePath.GameNameStatic, where there is one
};

// One game's copy of the framework: its differences, its classes and all that is static in it.
class Copy : public Differences, public kits::Copies<Copy> {
public:
    Ref<TrelmGame> hub;
    bool IsInited = false;            // the start handshake is over
    Event<> onUpdate, onFixedUpdate;  // of the hub; an old copy's scripts know them as its statics

    Copy(const HubFacts& facts, Differences differences);
    std::string gameName() const { return space.substr(space.rfind('.') + 1); }
    bool Holds(const Object& object) const { return kits::InSpace(object.type(), space); }

    // The registry. A manager is found by its class or by a base of it.
    Ref<Component> GetMgr(const Class& c);
    template<class T> Ref<T> GetMgr() { return Ref<T>(static_cast<T*>(GetMgr(classOf<T>).get())); }
    void AddMgr(const Class& c, Ref<TrelmMonoSingleton> manager);
    Ref<Component> AddNumberedMgr(Class& c, Ref<TrelmMonoSingleton> manager);      // none: a new one under the hub
    Ref<Component> AddMgrByName(Ref<Component> manager, const std::string& name);  // the one that has the name
    bool RemoveMgr(const Class& c);
    Ref<Component> GetMgrByName(const std::string& name) const;
    Ref<Component> Singleton(Class& c);                              // found or made, without the registry
    List<Ref<TrelmMonoSingleton>> Managers(bool inactiveToo) const;  // all within reach, registered or not

    // The start handshake.
    void RegisterOnAsyncInited(const Callback<void()>& f);
    bool IsAllAysncInited() const;
    void SetInitBool(Ref<TrelmMonoSingleton> manager, bool inited);
    void SetInited();

    // Shortcuts to the bus and the pools.
    void SubAcion(Ref<TrelmMono> subscriber, const Callback<void()>& f, const std::string& key, Ref<Object> target = {});
    void UnSubAction(Ref<TrelmMono> subscriber, const Callback<void()>& f, const std::string& key, Ref<Object> target = {});
    void FireAction(const std::string& key, Ref<Object> target = {});
    void UnSubAll(Ref<TrelmMono> subscriber);
    void WarmPool(const std::string& poolName, Ref<Object> prefab, int size = 2);
    Ref<SceneObject> PoolObject(const std::string& poolName, Vector3 position, Quaternion rotation, Ref<Transform> parent = {});
    void ReturnObject(Ref<SceneObject> clone, bool returnToPool = true);
    Ref<Object> ForScripts(const std::string& poolName, Ref<SceneObject> clone);  // what they get of it

    bool ApplicationIsQuitting() const;
    bool Running() const;

private:
    friend class TrelmGame;
    friend class TrelmMonoSingleton;
    void Forget();
    Ref<DelegateMgr> Bus();

    List<Callback<void()>> onInited;
    std::map<const Class*, Ref<Component>> singletons_;
    std::set<const Class*> quitting_;  // one of this class was destroyed: no singleton is made again
};

}
