#include "minigames/kits/component/Copy.h"
#include "minigames/kits/component/DelegateMgr.h"
#include "minigames/kits/component/FpsMgr.h"
#include "minigames/kits/component/Fsm.h"
#include "minigames/kits/component/Relays.h"
#include "minigames/kits/component/TrelmPoolMgr.h"
#include "minigames/kits/component/shell/Boot.h"
#include "minigames/kits/component/shell/ConfigMgr.h"
#include "minigames/kits/component/shell/Helpers.h"
#include "minigames/kits/component/shell/Localize.h"
#include "minigames/kits/component/shell/Managers.h"
#include "minigames/kits/component/shell/Tutorial.h"

namespace trelm {

// ---- the copies and their classes ------------------------------------------------------------------------------------------------

Copy::Copy(const HubFacts& facts, Differences differences) : Differences(std::move(differences)) {
    static const AtStage stopped(Stage::Stopped, [] {
        for (Copy* copy : All()) copy->Forget();
    });
    RegisterClass(facts.hub, (space + ".Sorvil.TrelmGame").c_str());

#define CARRY(place, T) Carry({classOf<T>, place #T});
#define CARRY_RELAY(T, ...) CARRY("Sorvil.MonoFunc.", T)
    // clang-format off
    CARRY("", MathfHelper) CARRY("", RandomHelper)
    CARRY("Refer.", TrelmReferObject)
    CARRY("Sorvil.", DelegateMgr) CARRY("Sorvil.", TrelmPoolMgr) CARRY("Sorvil.", FpsMgr) CARRY("Sorvil.Fsm.", TrelmFsmSo)
    CARRY("Sorvil.Fsm.", TrelmFsmState) CARRY("Sorvil.Fsm.", TrelmFsmTransition)
    CARRY_RELAY(TrelmFunc_Drag) CARRY_RELAY(TrelmFunc_PointerClick) CARRY_RELAY(TrelmFunc_PointerMove)
    TRELM_PHYSICS_RELAYS(CARRY_RELAY)
    if (old) Carry({classOf<TrelmReferRecordsSo>, "Refer.TrelmReferSo"});
    else {
        CARRY("Sorvil.", TrelmReferCollection) CARRY("Refer.", TrelmReferSo)
        CARRY("", TrelmGameEntry) CARRY("", TrelmGameEntryGenFromPrefab) CARRY("", TrelmGamePath)
        CARRY("", PlayerData) CARRY("", TrelmLocalizer) CARRY("", VibrationMgr) CARRY("", HapticType) CARRY("", InputMgr)
        CARRY("Tutorial.", TutorialMgr) CARRY("Tutorial.", Tutorial) CARRY("Tutorial.", TutorialSo) CARRY("Tutorial.", TutorialStep)
        CARRY("Tutorial.", TutorialActonTpe) CARRY("Tutorial.", ETutorialModule)
        CARRY("Tutorial.", TutorialModule_Arrow) CARRY("Tutorial.", TutorialModule_Highlighter) CARRY("Tutorial.", TutorialModule_Popup)
    }
    // clang-format on
    if (!startsItself) CARRY("Sorvil.", EncryptHelper)
    if (!old && !ownLevel) CARRY("", TrelmLevel)
    if (!old) Carry({languageCsvIsText ? classOf<TextLocalizeMgr> : classOf<TrelmLocalizeMgr>, "TrelmLocalizeMgr"});
#undef CARRY_RELAY
#undef CARRY
    for (auto& carried : carries) Carry(carried);
    auto holdsTheHubs = [](Ref<TrelmGamePath>) {};  // whatever is set
    if (auto paths = classes_.find(&classOf<TrelmGamePath>); paths != classes_.end()) {
        MakeProperty<TrelmGamePath>(*paths->second, "Instance", Field::View, facts.paths, +holdsTheHubs, 0);
        if (facts.gameName) MakeProperty<TrelmGamePath>(*paths->second, "GameNameStatic", Field::View, facts.gameName, facts.gameName, 0L);
        if (facts.gameName) MakeProperty<TrelmGamePath>(*paths->second, "instance", Field::View, facts.paths, facts.paths, 0L);
    }
}

// Scripts ask any manager's class for its one object: the copies call it by one of these names.
static Ref<Component> SingletonOf(Class& c) { return Copy::Of(c).Singleton(c); }
static const AtStage described(Stage::Started, [] {
    static bool done = false;
    if (std::exchange(done, true)) return;
    for (Class* c : AllClasses())
        if (c->Is(classOf<TrelmMonoSingleton>) && Copy::FindCopy(*c))
            for (auto* name : {"Instance", "_Instance"}) kits::AddInstance<SingletonOf>(*c, name);
});

void Copy::Forget() {
    hub = nullptr;
    IsInited = false;
    onInited.clear();
    onUpdate.Clear();
    onFixedUpdate.Clear();
    singletons_.clear();
    quitting_.clear();
}

bool Copy::ApplicationIsQuitting() const { return hub && hub->_applicationIsQuitting; }
bool Copy::Running() const { return hub && hub->running; }

// ---- the registry ----------------------------------------------------------------------------------------------------------------

List<Ref<TrelmMonoSingleton>> Copy::Managers(bool inactiveToo) const {
    if (underHubOnly && !hub) return {};
    auto all =
        underHubOnly ? hub->GetComponentsInChildren<TrelmMonoSingleton>(inactiveToo) : FindAllComponents<TrelmMonoSingleton>(inactiveToo);
    std::erase_if(all, [&](auto& manager) { return !Holds(*manager) || manager->dying(); });
    return all;
}

Ref<Component> Copy::GetMgr(const Class& c) {
    if (!hub) return {};
    for (auto& registered : hub->mgrDict)
        if (registered.manager->type().Is(c)) return registered.manager;
    for (auto& manager : Managers(true))
        if (manager->type().Is(c)) {
            AddMgr(manager->type(), manager);
            return manager;
        }
    if (tellsOfMissingMgr) LogError(Format("mgr not exist : {}", c.name));
    return {};
}

void Copy::AddMgr(const Class& c, Ref<TrelmMonoSingleton> manager) {
    const bool known = hub->Registered(ShortName(c));
    if (hub->debugMgr && !old) LogInfo(Format(known ? "mgr exist : {}" : "add mgr : {}", c.name));
    if (known) return;
    if (manager->needAysncInit()) hub->initDict[manager.id()] = manager->isAsyncInited;
    hub->mgrDict.Add({ShortName(c), manager});
}

Ref<Component> Copy::AddNumberedMgr(Class& kit, Ref<TrelmMonoSingleton> manager) {
    Class& c = Own(kit);
    if (auto known = hub->Registered(ShortName(c))) {
        if (manager) LogWarning(Format("mgr exist : {}", c.name));
        else if (hub->debugMgr && !old) LogInfo(Format("mgr exist : {}", c.name));
        if (!known->manager->type().Is(kit)) throw Error(Format("the manager {} is no {}", known->name, c.name));
        return known->manager;
    }
    if (!manager) manager = As<TrelmMonoSingleton>(CreateObject("", hub->transform)->AddComponent(c));
    AddMgr(c, manager);
    manager->name(Format("{}:{}", hub->mgrDict.count(), ShortName(c)));
    return manager;
}

Ref<Component> Copy::AddMgrByName(Ref<Component> manager, const std::string& name) {
    if (auto known = hub->Registered(name)) {
        LogWarning("mgr exist : " + name);
        return known->manager;
    }
    if (hub->debugMgr) LogInfo("add mgr : " + name);
    if (auto waited = As<TrelmMonoSingleton>(manager); waited && waited->needAysncInit())
        hub->initDict[manager.id()] = waited->isAsyncInited;
    manager->name(Format("{}:{}", hub->mgrDict.count() + 1, name));
    hub->mgrDict.Add({name, manager});
    return manager;
}

bool Copy::RemoveMgr(const Class& c) {
    auto& all = hub->mgrDict;
    auto found = std::ranges::find_if(all, [&](auto& registered) { return registered.manager->type().Is(c); });
    if (found == all.end()) return false;
    Destroy(found->manager->object);
    all.erase(found);
    return true;
}

Ref<Component> Copy::GetMgrByName(const std::string& name) const {
    if (!hub) return {};
    if (auto found = hub->Registered(name)) return found->manager;
    if (old) LogWarning("mgr not exist : " + name);
    return {};
}

Ref<Component> Copy::Singleton(Class& kit) {
    Class& c = Own(kit);
    if (quitting_.contains(&c) || (underHubOnly && !hub)) return {};
    if (auto known = singletons_[&c]) return known;
    for (auto& manager : Managers(false))
        if (manager->type().Is(c)) return singletons_[&c] = manager;
    auto made = CreateObject(Format("(singleton) {}", c.name))->AddComponent(c);
    KeepAcrossScenes(made->object);
    return singletons_[&c] = made;
}

// ---- the start handshake ---------------------------------------------------------------------------------------------------------

void Copy::RegisterOnAsyncInited(const Callback<void()>& f) {
    if (IsInited) f.Try();
    else onInited.Add(f);
}

bool Copy::IsAllAysncInited() const {
    return std::ranges::all_of(hub->initDict, [](auto& entry) { return entry.second; });
}

void Copy::SetInitBool(Ref<TrelmMonoSingleton> manager, bool inited) {
    if (hub && hub->initDict.contains(manager.id())) hub->initDict[manager.id()] = inited;
}

void Copy::SetInited() {
    if (std::exchange(IsInited, true)) return;
    for (auto& f : std::exchange(onInited, {})) Guarded("the start of " + space, [&] { f.Try(); });
    if (startsItself) LogInfo("mgr inited");
}

// ---- shortcuts -------------------------------------------------------------------------------------------------------------------

Ref<DelegateMgr> Copy::Bus() {
    if (!hub) return {};
    if (!std::exchange(hub->triedGetDelegateMgr, true)) hub->delegateMgr = GetMgr<DelegateMgr>();
    if (!hub->delegateMgr) LogWarning("no delegate Mgr ,Tried");
    return hub->delegateMgr;
}

void Copy::SubAcion(Ref<TrelmMono> subscriber, const Callback<void()>& f, const std::string& key, Ref<Object> target) {
    if (auto bus = Bus()) bus->SubAcion(subscriber, f, key, target);
}
void Copy::UnSubAction(Ref<TrelmMono> subscriber, const Callback<void()>& f, const std::string& key, Ref<Object> target) {
    if (auto bus = Bus()) bus->UnSubAction(subscriber, f, key, target);
}
void Copy::FireAction(const std::string& key, Ref<Object> target) {
    if (auto bus = Bus()) bus->FireAction(key, target);
}
void Copy::UnSubAll(Ref<TrelmMono> subscriber) {
    if (auto bus = Bus()) bus->UnSubAll(subscriber);
}

void Copy::WarmPool(const std::string& poolName, Ref<Object> prefab, int size) {
    if (ApplicationIsQuitting()) return;
    if (auto pools = GetMgr<TrelmPoolMgr>()) pools->warmPool(poolName, prefab, size);
}
Ref<SceneObject> Copy::PoolObject(const std::string& poolName, Vector3 position, Quaternion rotation, Ref<Transform> parent) {
    auto pools = GetMgr<TrelmPoolMgr>();
    return pools ? pools->spawnObject(poolName, position, rotation, parent) : nullptr;
}
Ref<Object> Copy::ForScripts(const std::string& poolName, Ref<SceneObject> clone) {
    const Class* component = clone && poolsLendComponents ? GetMgr<TrelmPoolMgr>()->ComponentOf(poolName) : nullptr;
    return component ? Ref<Object>(clone->GetComponent(*component)) : clone;
}
void Copy::ReturnObject(Ref<SceneObject> clone, bool returnToPool) {
    if (ApplicationIsQuitting() || !(clone || old)) return;
    if (auto pools = GetMgr<TrelmPoolMgr>()) pools->releaseObject(clone, returnToPool);
}

}
