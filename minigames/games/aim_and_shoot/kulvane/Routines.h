#pragma once
#include "minigames/games/aim_and_shoot/kulvane/Roles.h"

// What enemies do by themselves: a list of routines, one after the other and from the start again.
namespace Kulvane::ZrGame {

class BattleAI {
public:
    virtual ~BattleAI() = default;
    bool IsDone() const { return done_; }
    const Ref<SceneObject>& GetTarget() const { return target_; }

    virtual void Step(float seconds) { elapsed_ += seconds; }
    virtual void Reset() {
        elapsed_ = 0;
        done_ = false;
    }
    virtual void StartWithTarget(const Ref<SceneObject>& target);
    virtual void ToBeHitted() {}

protected:
    void Play(const char* animation) const {
        if (role_) role_->PlayAni(animation, false);
    }
    Vector3 Home() const;  // where its battle file puts it
    const Ref<Transform>& place() const { return target_->transform; }

    bool done_ = false;
    float elapsed_ = 0;
    Ref<SceneObject> target_;
    Ref<BattleRoleBehaviour> role_;  // none on a prop
};

// Runs them on its object.
class BattleAIBehaviour : public Component {
public:
    void ParseAIData(const std::string& json);
    void SetRepeat(bool repeat) { repeat_ = repeat; }
    void SetRun(bool run) { runs_ = run; }
    void AddBattleAI(const SharedRef<BattleAI>& routine);
    SharedRef<BattleAI> GetActiveAI() const { return index_ < routines_.size() ? routines_[index_] : SharedRef<BattleAI>(); }
    bool CheckIsDone();  // the present one is: on to the next
    void Update() override;

private:
    std::vector<SharedRef<BattleAI>> routines_;
    size_t index_ = 0;
    bool repeat_ = false, runs_ = false;  // it runs once its object has shown itself
};

// ---- the routines' settings, as their files have them --------------------------------------------------------------------------------

enum class AIType { Dodge, Flash, Move, Start, Delay, JumpTree };
struct BattleAIItem {
    int uId = 0;
    AIType aiType = AIType::Dodge;
    std::string aiJson;  // a document in a text
};
struct BattleAIData {
    List<BattleAIItem> aiItems;
};

enum class DodgeType { None, Left, Right, Random };
struct DodgeAIData {
    float standTime = 0, dodgeTime = 0, leftRightTime = 0;
    DodgeType dodgeType = DodgeType::None;
};
struct FlashAIData {
    Vector3 center;
    List<Vector3> flashVecList;  // from its place
    float spaceTime = 0, runTime = 0;
    std::string hideEffect, showEffect;
};
struct MoveAIData {
    Vector3 center;
    List<Vector3> moveList;  // from its place
    float spaceTime = 0, runTime = 0;
    int easeType = 0;
};
struct StartAIData {};
struct DelayAIData {
    float delay = 0;
};
struct TreeAIData {
    float jumpTime = 0, treeTime = 0;
    std::string showEffect;
};

}
