#pragma once
#include "minigames/host/luagames/ombrikel/JobHandleManger.h"
#include "minigames/host/luagames/ombrikel/Slots.h"

namespace tqombrikel {

// Pairs every soldier with its nearest enemy and every enemy with its nearest soldier, each within a distance of its own, in
// jobs. The answers are those of the last job that was completed; a BulletSystem in the scene completes them.
class LookAtTargetSystem : public Component {
public:
    static Ref<LookAtTargetSystem> Instance;
    static int maxSize;  // places a side, read when the component wakes up; further units aren't seen
    static int workers;  // that a job is split among; 0: one a core

    void RegisterSoldier(Ref<Transform> soldier, float lockTargetDis) { soldiers_.Register(soldier, lockTargetDis); }
    void RegisterEnemy(Ref<Transform> enemy, float lockTargetDis) { enemies_.Register(enemy, lockTargetDis); }
    void UnregisterSoldier(Ref<Transform> soldier) { soldiers_.Unregister(soldier); }
    void UnregisterEnemey(Ref<Transform> enemy) { enemies_.Unregister(enemy); }
    Ref<Transform> GetSoldierTarget(Ref<Transform> soldier) const { return soldiers_.TargetOf(soldier); }
    Ref<Transform> GetEnemyTarget(Ref<Transform> enemy) const { return enemies_.TargetOf(enemy); }
    void ClearAllEntity();
    void UpdateSoldierPosition();  // nothing while a job reads them
    void UpdateEnemyPosition();

    void Awake() override;
    void Update() override;
    void OnDestroy() override;

private:
    // A place is held by one unit at a time. The number tells the units apart that have held it; 0: nobody.
    struct Unit {
        Ref<Transform> transform;
        float lockDistance = 100;
        int number = 0;
        Ref<Transform> target;
    };
    // What the job knows of that place. The main thread touches it only while no job is in flight.
    struct Seen {
        Vector3 position;
        float lockDistance = 100;
        int number = 0;
    };
    struct Side {
        Slots slots;
        List<Unit> units;
        List<Seen> seen;
        List<int> nearest;  // what the job found: apart from `seen`, which all workers keep in their caches
        int registrations = 0;

        void Clear(int size);
        void Register(const Ref<Transform>& unit, float lockDistance);
        void Unregister(const Ref<Transform>& unit);
        Ref<Transform> TargetOf(const Ref<Transform>& unit) const;
        void Refresh();
        int NearestTo(const Seen& seeker) const;
        void TakeTargets(const Side& others);
    };
    JobHandle FindNearest();
    void TakeTargets();

    Side soldiers_, enemies_;
    JobProxy _lookAtTargetJobProxy{*this, [this] { return FindNearest(); }, [this] { TakeTargets(); }};
};

}
