#pragma once
#include "minigames/host/luagames/ombrikel/JobHandleManger.h"

namespace tqombrikel {

// Pairs every soldier with its nearest enemy and every enemy with its nearest soldier, each within a distance of its own, in
// jobs. The answers are those of the last job that was completed; a BulletSystem in the scene completes them.
class LookAtTargetSystem : public Component {
public:
    static Ref<LookAtTargetSystem> Instance;
    static int maxSize;                            // places a side, read when the component wakes up
    static int workers;                            // that a job is split among; 0: one a core

    void RegisterSoldier(Ref<Transform> soldier, float lockTargetDis) { soldiers_.Register(soldier, lockTargetDis); }
    void RegisterEnemy(Ref<Transform> enemy, float lockTargetDis) { enemies_.Register(enemy, lockTargetDis); }
    void UnregisterSoldier(Ref<Transform> soldier) { soldiers_.Unregister(soldier); }
    void UnregisterEnemey(Ref<Transform> enemy) { enemies_.Unregister(enemy); }
    Ref<Transform> GetSoldierTarget(Ref<Transform> soldier) const { return soldiers_.Target(soldier); }
    Ref<Transform> GetEnemyTarget(Ref<Transform> enemy) const { return enemies_.Target(enemy); }
    void ClearAllEntity();
    bool Ready() const { return JobHandleManger::Instance().Finished(&proxy_); }   // the job in flight has its answers
    void UpdateSoldierPosition() { if (!InFlight()) soldiers_.Refresh(); }
    void UpdateEnemyPosition() { if (!InFlight()) enemies_.Refresh(); }

    void Awake() override;
    void OnEnable() override { listens_ = true; }
    void OnDisable() override { listens_ = false; }
    void Update() override;
    void OnDestroy() override;

private:
    // A place is held by one unit at a time. Its number tells the units apart that have held it.
    struct Slot {
        Ref<Transform> unit;
        float lockDistance = 100;
        int number = 0;
        Ref<Transform> target{};
    };
    // What the job reads and writes, and the main thread only while none is in flight.
    struct Seen {
        Vector3 position;
        float lockDistance = 100;
        int number = 0;                            // 0: nobody was here
        int nearest = -1;
    };
    struct Side {
        std::vector<Slot> slots;
        std::vector<Seen> seen;
        int emptyIndex = 0, registered = 0;        // the next place never handed out
        std::deque<int> free;                      // the one freed first goes first
        std::map<Ref<Transform>, int> index;

        void Clear(size_t size);
        void Register(const Ref<Transform>& unit, float lockDistance);
        void Unregister(const Ref<Transform>& unit);
        void Refresh();
        Ref<Transform> Target(const Ref<Transform>& unit) const;
        void FindNearest(const Side& others, int begin, int end);
        void TakeTargets(const Side& others);
    };
    struct Proxy : JobHandleManger::IJobProxy {
        LookAtTargetSystem& owner;
        explicit Proxy(LookAtTargetSystem& o) : owner(o) {}
        JobHandle CreateJobHandle() override;
        void OnJobCompleted() override;
    };
    bool InFlight() const { return JobHandleManger::Instance().InFlight(&proxy_); }

    Side soldiers_, enemies_;
    Proxy proxy_{*this};
    bool listens_ = false;
};

}
