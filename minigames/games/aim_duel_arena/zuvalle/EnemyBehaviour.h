#pragma once
#include "minigames/games/aim_duel_arena/zuvalle/RoleBehaviour.h"
#include "minigames/kits/small/ArenaRival.h"

namespace Zuvalle {

// One of the computer's blobs. It chases whoever comes near, however large that one is.
class EnemyBehaviour : public RoleBehaviour, public kits::ArenaMind {
public:
    GameDefine::EAIType mAIType = GameDefine::EAIType::Simple;
    float mMinCloseToEnemyMoveTime = 0, mMaxCloseToEnemyMoveTime = 0;

    void InitAI(GameDefine::EAIType type);
    void Update() override;

private:
    bool Plays() const override { return mCanBattle && mIsAlive; }
    Vector3 Here() const override { return transform->position(); }
    Ref<SceneObject> RandomDrop() const override;
    Ref<SceneObject> Drop(int id) const override;
    Ref<SceneObject> NearestRole() const override;
    Ref<SceneObject> Role(int id) const override;
    bool IsPlayer(const Ref<SceneObject>& role) const override;
    void Move() override;
    Vector3 RandomDirection() const override { return KitExtension::ToVector3(Random::InsideUnitCircle().normalized()); }
    Vector3 WayOut() const override;
    float ApproachTime() const override { return Random::Range(mMinCloseToEnemyMoveTime, mMaxCloseToEnemyMoveTime); }
    void OnPlan() override;

    bool planning_ = false;  // it does nothing else in this frame
};

}
