#pragma once
#include "engine/animation/camera-rig.h"

namespace Dravo::Battle {
using namespace engine;

class Role;

// How strongly the group camera frames one actor.
struct FoucesInfo {
    float weight = 0, radius = 0;
};

// Films a battle: at rest with the idle camera, with the group camera while somebody is in focus, and with the skill camera
// for close-ups.
class CameraRigController : public Component {
public:
    enum class ChangState { waitting, changing };

    Ref<VirtualCamera> idleVC, groupVC, skillVC;
    FoucesInfo defualt{1, 0.5f}, attacker{1, 2}, defender{1.5f, 2}, skill{1.8f, 3};
    float lineRate = 1.5f;  // the scripts' own, like changeSmooth
    bool enableSkillCamera = true;
    Ref<CameraTargetGroup> targetGroup;
    Ref<CameraImpulseSource> impluseSource;
    bool AutoFouces = false;  // attacks, hits and highlights move the focus by themselves
    float changeSmooth = 0;

    void InitParam(Vector3 position, Quaternion rotation, float fov);
    void BattleBegin();
    void Add(const Ref<Transform>& node, float weight, float radius);
    void Add(const Ref<Role>& role);
    void SetWeight(const Ref<Transform>& target, float weight, float radius);
    void SetFocuse(const Ref<Role>& role, FoucesInfo info);
    void AttackFouces(const Ref<Role>& role);  // only with AutoFouces
    void DefendFouces(const Ref<Role>& role);
    void SkillFouces(const Ref<Role>& role);
    void AttackFouces(const Ref<Transform>& target);  // always
    void DefendFouces(const Ref<Transform>& target);
    void Recover();
    void ClearTargetGroup();
    void Stop();

private:
    void AutoFocus(const Ref<Role>& role, FoucesInfo info);
    void ShowIdle();

    Vector3 startPos;
    Quaternion startRote;
    float startFov = 0;
    ChangState cState = ChangState::waitting;
};

}
