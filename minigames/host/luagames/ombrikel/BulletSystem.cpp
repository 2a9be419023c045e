#include "minigames/host/luagames/ombrikel/BulletSystem.h"

DESCRIBE(tqombrikel::BulletSystem, engine::Component) {
    STATICS(Instance, ReturnObject)
    OVERLOAD(RegisterBullet, void(engine::Ref<engine::Transform>, float, float))
    OVERLOAD(RegisterBullet, void(engine::Ref<engine::Transform>, float, engine::Vector3))
    METHODS(UnregisterBullet, IsValidPosition, ClearAllBullet)
}

namespace tqombrikel {

Ref<BulletSystem> BulletSystem::Instance;
Callback<void(Ref<SceneObject>)> BulletSystem::ReturnObject;
static const AtStage stopped(Stage::Stopped, [] { BulletSystem::Instance = nullptr, BulletSystem::ReturnObject = {}; });

static void GiveBack(const Ref<SceneObject>& bullet) { BulletSystem::ReturnObject ? BulletSystem::ReturnObject(bullet) : Destroy(bullet); }

bool BulletSystem::IsValidPosition(Vector3 p) { return std::isfinite(p.x) && std::isfinite(p.y) && std::isfinite(p.z); }

void BulletSystem::RegisterBullet(Ref<Transform> bullet, float speed, float time) { Register(bullet, speed, bullet->forward(), time); }
void BulletSystem::RegisterBullet(Ref<Transform> bullet, float speed, Vector3 direction) { Register(bullet, speed, direction, -1); }
void BulletSystem::Register(const Ref<Transform>& bullet, float speed, Vector3 direction, float recycleTime) {
    auto there = index_.find(bullet);
    int slot = there != index_.end() ? there->second : !free_.empty() ? free_.front() : emptyIndex_;
    if (slot >= maxBullets) throw Error("there are too many bullets");
    if (there == index_.end()) {
        if (free_.empty()) ++emptyIndex_;
        else free_.pop_front();
        index_[bullet] = slot;
    }
    bullets_[size_t(slot)] = {bullet, bullet->position(), direction, speed, recycleTime};
}
void BulletSystem::UnregisterBullet(Ref<Transform> bullet) { if (auto i = index_.find(bullet); i != index_.end()) Free(i->second); }
void BulletSystem::Free(int slot) {
    index_.erase(std::exchange(bullets_[size_t(slot)].transform, nullptr));
    free_.push_back(slot);
}

JobHandle BulletSystem::Proxy::CreateJobHandle() {
    auto job = Jobs::ParallelFor(owner.emptyIndex_, 32, [bullets = owner.bullets_.data(), seconds = Time::frameTime()](int begin, int end) {
        for (auto* b = bullets + begin; b != bullets + end; ++b) b->position += b->forward * b->speed * seconds;
    });
    job.Wait();
    return job;
}

// A bullet's place is free before the bullet goes back: what hears of that may fire the next one.
void BulletSystem::PlaceBullets() {
    for (int i = 0; i < emptyIndex_; ++i) {
        auto& b = bullets_[size_t(i)];
        if (!b.transform) {                        // empty, or destroyed by somebody
            if (b.transform.object()) Free(i);
            continue;
        }
        if (b.recycleTime != -1 && b.recycleTime < Time::gameTime()) {
            auto object = b.transform->object;
            Free(i);
            GiveBack(object);
        } else if (IsValidPosition(b.position)) b.transform->position(b.position);
    }
}

void BulletSystem::ClearAllBullet(bool destoryFlag) {
    List<Ref<SceneObject>> live;
    for (auto& b : bullets_) if (b.transform) live.Add(b.transform->object);
    bullets_.assign(maxBullets, {});
    index_.clear(), free_.clear();
    emptyIndex_ = 0;
    if (!destoryFlag) for (auto& o : live) GiveBack(o);
}

void BulletSystem::Awake() {
    Instance = Ref(this);
    bullets_.assign(maxBullets, {});
}
void BulletSystem::Update() { JobHandleManger::Instance().ExecuteJob(&job_); }
void BulletSystem::OnDestroy() {
    JobHandleManger::Instance().RemoveJob(&job_);
    bullets_.clear(), index_.clear(), free_.clear();
    emptyIndex_ = 0;
}

}
