#pragma once
#include "engine/core/scene.h"
#include "engine/data/jobs.h"

using namespace engine;

class EntityManager;

// Where a system stands among the others. A constraint that names an absent system is passed over.
struct RunAfterAttribute {
    const Class* Dependency = nullptr;
};
struct RunBeforeAttribute {
    const Class* Target = nullptr;
};

// One step of the world's frame.
class SystemBase : public Object {
public:
    virtual RunAfterAttribute RunAfter() const { return {}; }
    virtual List<RunBeforeAttribute> RunBefore() const { return {}; }

    virtual void Dispose() {}
    virtual void OnSystemStart() {}
    virtual void OnSystemEnable() {}
    virtual void OnSystemDisable() {}
    virtual Jobs::Handle ScheduleUpdate(Jobs::Handle /*dependsOn*/) { return {}; }  // gives what later systems wait for
    virtual void OnSystemDestroy() {}
    virtual bool needsView() const { return true; }  // else it has its turn without a main camera in perspective, too

    Ref<EntityManager> GetEntityManager() const;

protected:
    SystemBase() = default;
};

// Owns the entities, and runs its systems in the order of their constraints after all other updates of a frame.
class World : public Component {
public:
    static Ref<World> Instance;
    static int workerCount;  // a setting and not the machine's, as the lists of the point clouds depend on the batches

    Ref<EntityManager> entityManager;
    List<Ref<SystemBase>> systemBases;

    Ref<SystemBase> GetOrCreateSystem(const Class* type);  // none for what is no system
    template<class T> Ref<T> GetOrCreateSystem() { return As<T>(GetOrCreateSystem(&classOf<T>)); }
    Ref<SystemBase> FindSystem(const Class& type) const;
    Ref<SystemBase> AddSystem(Ref<SystemBase> system);
    void RemoveSystem(Ref<SystemBase> system);

    // A loop in pieces of `batch`, which has ended when this returns.
    static void InBatches(int count, int batch, const std::function<void(int begin, int end)>& piece);

    void Step();  // when the cameras stand where they will see it from

    void Awake() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnDestroy() override;

private:
    Ref<SystemBase> CreateSystemInternal(const Class& type);
    void SortSystemsByDependency();
    void EachSystem(const std::function<void(SystemBase&)>& f);
};

// The sync point before all other updates of a frame: ends the jobs of the last one, and tells those who wait for their results.
class LuaBarrierSystem : public Component {
public:
    static Ref<LuaBarrierSystem> Instance;

    List<Jobs::Handle> jobHandles;
    List<Callback<void()>> jobFeedbackes;

    void AddJobHandle(Jobs::Handle handle) { jobHandles.Add(std::move(handle)); }
    void AddFeedback(Callback<void()> callback) { jobFeedbackes.Add(std::move(callback)); }
    void SyncPointCall();

    void OnEnable() override { Instance = Ref(this); }
    void Update() override { SyncPointCall(); }
    void OnDisable() override;
};
