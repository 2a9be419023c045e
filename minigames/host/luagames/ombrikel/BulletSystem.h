#pragma once
#include "minigames/host/luagames/ombrikel/JobHandleManger.h"

namespace tqombrikel {

// Flies the crowd battle's bullets, straight and at constant speed, and completes the jobs of the game after each frame's updates.
class BulletSystem : public Component {
public:
    static Ref<BulletSystem> Instance;
    static constexpr int maxBullets = 1000;
    static Callback<void(Ref<SceneObject>)> ReturnObject;      // gives a bullet back to its pool; none: it is destroyed

    void RegisterBullet(Ref<Transform> bullet, float speed, float time);           // ahead, until this game time
    void RegisterBullet(Ref<Transform> bullet, float speed, Vector3 direction);    // as given, until it is unregistered
    void UnregisterBullet(Ref<Transform> bullet);
    static bool IsValidPosition(Vector3 position);
    void ClearAllBullet(bool destoryFlag);         // true: forgets them without giving them back

    void Awake() override;
    void Update() override;
    void LateUpdate() override { JobHandleManger::Instance().OnLateUpdate(); }
    void OnEnable() override { listens_ = true; }
    void OnDisable() override { listens_ = false; }
    void OnDestroy() override;

private:
    struct Bullet {
        Ref<Transform> transform;
        Vector3 position, forward;
        float speed = 0, recycleTime = -1;
    };
    struct Proxy : JobHandleManger::IJobProxy {
        BulletSystem& owner;
        explicit Proxy(BulletSystem& o) : owner(o) {}
        JobHandle CreateJobHandle() override;
        void OnJobCompleted() override { if (owner.listens_) owner.PlaceBullets(); }
    };
    void Register(const Ref<Transform>& bullet, float speed, Vector3 direction, float recycleTime);
    void PlaceBullets();
    void Free(int slot);

    std::vector<Bullet> bullets_;
    int emptyIndex_ = 0;                           // the next place never handed out
    std::deque<int> free_;
    std::map<Ref<Transform>, int> index_;
    Proxy job_{*this};
    bool listens_ = false;
};

}
