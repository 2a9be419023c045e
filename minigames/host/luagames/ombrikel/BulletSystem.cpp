#include "minigames/host/luagames/ombrikel/BulletSystem.h"
#include "engine/core/begins-anew.h"

DESCRIBE(tqombrikel::BulletSystem, engine::Component) {
    STATICS(Instance, ReturnObject)
    OVERLOAD(RegisterBullet, void(Ref<Transform>, float, double))
    OVERLOAD(RegisterBullet, void(Ref<Transform>, float, Vector3))
    METHODS(UnregisterBullet, IsValidPosition, ClearAllBullet)
}

namespace tqombrikel {

Ref<BulletSystem> BulletSystem::Instance;
Callback<void(Ref<SceneObject>, bool)> BulletSystem::ReturnObject;
static const BeginsAnew theBullets(BulletSystem::Instance, BulletSystem::ReturnObject);

static void GiveBack(const Ref<SceneObject>& bullet) {
    if (!bullet) return;
    if (BulletSystem::ReturnObject) BulletSystem::ReturnObject(bullet, true);
    else Destroy(bullet);
}

bool BulletSystem::IsValidPosition(Vector3 p) const { return std::isfinite(p.x) && std::isfinite(p.y) && std::isfinite(p.z); }

void BulletSystem::RegisterBullet(Ref<Transform> bullet, float speed, double time) {
    Register({bullet, bullet->position(), bullet->forward(), speed, time});
}

void BulletSystem::RegisterBullet(Ref<Transform> bullet, float speed, Vector3 direction) {
    Register({bullet, bullet->position(), direction, speed, never});
}

void BulletSystem::Register(Bullet bullet) {
    int slot = slots_.Take(bullet.transform);
    if (slot < 0) throw Error("there are too many bullets");
    _activeBullets[slot] = std::move(bullet);
}

void BulletSystem::UnregisterBullet(Ref<Transform> bullet) {
    if (int slot = slots_.Free(bullet); slot >= 0) _activeBullets[slot] = {};
}

void BulletSystem::ClearAllBullet(bool destoryFlag) {
    List<Ref<SceneObject>> live;
    for (auto& bullet : _activeBullets)
        if (bullet.transform && !destoryFlag) live.Add(bullet.transform->object);
    _activeBullets.fill({});
    slots_ = Slots(maxBullets);
    for (auto& object : live) GiveBack(object);
}

JobHandle BulletSystem::Move() {
    auto job = Jobs::ParallelFor(slots_.used(), 32, [this, seconds = Time::frameTime()](int begin, int end) {
        for (auto& bullet : std::span(_activeBullets).subspan(begin, end - begin))
            bullet.position += bullet.forward * bullet.speed * seconds;
    });
    job.Wait();  // so that scripts may register bullets at any time
    return job;
}

void BulletSystem::PlaceBullets() {
    for (int i = 0; i < slots_.used(); ++i) {
        auto& bullet = _activeBullets[i];
        auto flying = bullet.transform;
        if (!flying.object()) continue;
        if (!flying || (bullet.recycleTime != never && bullet.recycleTime < Time::appTime())) {  // destroyed by somebody, or spent
            UnregisterBullet(flying);  // first: what hears of its return may fire the next one
            GiveBack(flying->object);
        } else if (IsValidPosition(bullet.position)) {
            flying->position(bullet.position);
        }
    }
}

void BulletSystem::OnDestroy() {
    m_movementJob.DisposeData();
    ClearAllBullet(true);
}

}
