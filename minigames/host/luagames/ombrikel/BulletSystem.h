#pragma once
#include "minigames/host/luagames/ombrikel/JobHandleManger.h"
#include "minigames/host/luagames/ombrikel/Slots.h"

namespace tqombrikel {

// Flies the crowd battle's bullets, straight and at constant speed, and completes the jobs of the game after each frame's updates.
class BulletSystem : public Component {
public:
    static Ref<BulletSystem> Instance;
    static constexpr int maxBullets = 1000;
    // Gives a bullet back to the pool that it came from, which puts its own function here. Without one it is destroyed.
    static Callback<void(Ref<SceneObject> clone, bool returnToPool)> ReturnObject;

    void RegisterBullet(Ref<Transform> bullet, float speed, double time);        // ahead, until this game time
    void RegisterBullet(Ref<Transform> bullet, float speed, Vector3 direction);  // as given, until it is unregistered
    void UnregisterBullet(Ref<Transform> bullet);
    bool IsValidPosition(Vector3 position) const;
    void ClearAllBullet(bool destoryFlag);  // true: forgets them without giving them back

    void Awake() override { Instance = Ref(this); }
    void Update() override { m_movementJob.CreateJob(); }
    void LateUpdate() override { JobHandleManger::Instance().OnLateUpdate(); }
    void OnDestroy() override;

private:
    static constexpr float never = -1;
    struct Bullet {
        Ref<Transform> transform;
        Vector3 position, forward;
        float speed = 0;
        double recycleTime = never;
    };
    void Register(Bullet bullet);
    JobHandle Move();
    void PlaceBullets();

    Slots slots_{maxBullets};
    std::array<Bullet, maxBullets> _activeBullets;
    JobProxy m_movementJob{*this, [this] { return Move(); }, [this] { PlaceBullets(); }};
};

}
