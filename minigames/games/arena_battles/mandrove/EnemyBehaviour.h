#pragma once
#include "minigames/games/arena_battles/mandrove/RobotBehaviour.h"
#include "minigames/kits/small/ArenaRival.h"

namespace Mandrove {

enum class EAIType { Simple = 1, Normal };  // of normal and of hard leaders; rows of the table

// Drives a leader of the computer's. Where its ring meets that of the leader it goes for, both shoot.
class EnemyBehaviour : public kits::ArenaRival {
public:
    EAIType mAIType = EAIType::Simple;
    float mFindWhitePr = 0;  // how likely it fetches a free archer, not a crate
    Ref<RobotBehaviour> mRobotBehaviour;

    void InitAI(EAIType type);
    void AddSpeed(float amount) { mCurMoveSpeed += amount; }
    void GetRandomDir() { Head(RandomDirection()); }
    void UpdateAllyRotation() { mRobotBehaviour->Face(mRandomMoveDir); }
    void UpdateMove();
    void CheckInRadius();
    void FixedUpdate() override { CheckInRadius(); }

private:
    bool Plays() const override;
    Ref<SceneObject> RandomDrop() const override;
    Ref<SceneObject> Drop(int id) const override;
    Ref<SceneObject> NearestRole() const override;
    Ref<SceneObject> Role(int id) const override;
    Ref<SceneObject> Prey() const override;
    bool IsPlayer(const Ref<SceneObject>& role) const override;
    float Reach(const Ref<SceneObject>& role) const override;
    Vector3 RandomDirection() const override { return {Random::Range(-1.f, 1.f), 0, Random::Range(-1.f, 1.f)}; }
    void Head(Vector3 direction) override;
    void Move() override { UpdateMove(); }
};

}
