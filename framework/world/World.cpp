#include "framework/world/World.h"
#include "engine/core/begins-anew.h"
#include "engine/core/players.h"
#include "engine/draw/camera.h"
#include "framework/world/EntityManager.h"

DESCRIBE(SystemBase, Object) {
    METHODS(Dispose, OnSystemStart, OnSystemEnable, OnSystemDisable, ScheduleUpdate, OnSystemDestroy, GetEntityManager)
}
DESCRIBE(World, Component) {
    STATICS(Instance, workerCount)
    STATE(entityManager, systemBases)
    OVERLOAD(GetOrCreateSystem, Ref<SystemBase>(const Class*))
    METHODS(AddSystem, RemoveSystem)
}
DESCRIBE(LuaBarrierSystem, Component) {
    STATICS(Instance)
    STATE(jobHandles, jobFeedbackes)
    METHODS(AddJobHandle, AddFeedback, SyncPointCall)
    ORDER(-1000)
}

Ref<World> World::Instance;
int World::workerCount = 8;
Ref<LuaBarrierSystem> LuaBarrierSystem::Instance;
static const BeginsAnew workers(World::workerCount);

Ref<EntityManager> SystemBase::GetEntityManager() const { return World::Instance->entityManager; }

// ---- the list of systems -------------------------------------------------------------------------------------------------------

Ref<SystemBase> World::FindSystem(const Class& type) const {
    auto found = std::ranges::find_if(systemBases, [&](auto& system) { return system && &system->type() == &type; });
    return found == systemBases.end() ? nullptr : *found;
}

Ref<SystemBase> World::GetOrCreateSystem(const Class* type) {
    if (!type) return {};
    auto system = FindSystem(*type);
    return system ? system : CreateSystemInternal(*type);
}

Ref<SystemBase> World::CreateSystemInternal(const Class& type) {
    if (!type.Is(classOf<SystemBase>) || !type.make) return {};
    return AddSystem(static_cast<SystemBase*>(Make(const_cast<Class&>(type))));
}

Ref<SystemBase> World::AddSystem(Ref<SystemBase> system) {
    if (!system) throw Error("AddSystem needs a system");
    systemBases.Add(system);
    SortSystemsByDependency();
    system->OnSystemEnable();
    return system;
}

void World::RemoveSystem(Ref<SystemBase> system) {
    if (!system) return;
    system->OnSystemDisable();
    system->OnSystemDestroy();
    systemBases.Remove(system);
}

void World::SortSystemsByDependency() {
    struct Node {
        List<const Class*> successors;
        int waitsFor = 0;
    };
    std::map<const Class*, Node> nodes;
    List<const Class*> types;
    for (auto& system : systemBases)
        if (nodes.try_emplace(&system->type()).second) types.Add(&system->type());
    auto Link = [&](const Class* first, const Class* then) {
        if (nodes.contains(first) && nodes.contains(then)) {
            nodes[first].successors.Add(then);
            ++nodes[then].waitsFor;
        }
    };
    for (auto& system : systemBases) {
        Link(system->RunAfter().Dependency, &system->type());
        for (auto [target] : system->RunBefore()) Link(&system->type(), target);
    }

    std::erase_if(types, [&](auto* type) { return nodes[type].waitsFor; });  // from here on the queue
    List<Ref<SystemBase>> sorted;
    for (size_t head = 0; head < types.size(); ++head) {
        sorted.Add(FindSystem(*types[head]));
        for (auto* next : nodes[types[head]].successors)
            if (--nodes[next].waitsFor == 0) types.Add(next);
    }
    if (sorted.size() == systemBases.size()) systemBases = std::move(sorted);
    else LogError("Circular dependency detected in system group!");
}

// Systems call scripts, which may remove any of them.
void World::EachSystem(const std::function<void(SystemBase&)>& f) {
    for (auto& system : List<Ref<SystemBase>>(systemBases))
        if (system && systemBases.Contains(system)) Guarded(system->type().name, [&] { f(*system); });
}

// ---- frames --------------------------------------------------------------------------------------------------------------------

void World::Awake() {
    Instance = Ref(this);
    entityManager = New<EntityManager>();
}

static Players<World> worlds;
static const AtStage stepping(Stage::Layout, [] { worlds.Each([](World& world) { world.Step(); }); });

void World::OnEnable() {
    worlds.Add(this);
    EachSystem(&SystemBase::OnSystemEnable);
}
void World::OnDisable() {
    worlds.Remove(this);
    EachSystem(&SystemBase::OnSystemDisable);
}

void World::OnDestroy() {
    EachSystem(&SystemBase::OnSystemDestroy);
    if (entityManager) entityManager->Dispose();
    if (Instance == this) Instance = nullptr;
}

void World::Step() {
    auto camera = Camera::main();
    const bool view = camera && !camera->orthographic;
    Jobs::Handle last;
    EachSystem([&](SystemBase& system) {
        if (view || !system.needsView()) last = system.ScheduleUpdate(last);
    });
    if (!LuaBarrierSystem::Instance) entityManager->CompleteJobs();
}

void World::InBatches(int count, int batch, const std::function<void(int, int)>& piece) {
    if (workerCount > 1 && count > batch) return Jobs::ParallelFor(count, batch, piece, workerCount - 1).Wait();  // the caller is one
    for (int begin = 0; begin < count; begin += batch) piece(begin, std::min(begin + batch, count));
}

void LuaBarrierSystem::SyncPointCall() {
    for (auto& handle : std::exchange(jobHandles, {})) handle.Wait();
    for (auto& feedback : std::exchange(jobFeedbackes, {})) Guarded("a feedback of the sync point", [&] { feedback.Try(); });
}

void LuaBarrierSystem::OnDisable() {
    SyncPointCall();
    if (Instance == this) Instance = nullptr;
}
