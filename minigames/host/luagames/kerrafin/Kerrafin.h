#pragma once
#include "engine/animation/animator.h"

// The slap runner: its scripts call these.
namespace tq::Kerrafin {
using namespace engine;

class PlayerAniCtrl : public Component {
public:
    Ref<Animator> m_Animator;
    Ref<Transform> rightHandObj, leftHandObj;  // what the hands reach for
    bool ikActive_RightHand = false, ikActive_LeftHand = false;

    void PlayCtrl(bool sprint, Ref<Transform> target);  // a slap towards the target's side
    void PlaySlip(Ref<Transform> target);               // the nearer hand reaches for it
    void PlayRightHand(Ref<Transform> target);
    void PlayLeftHand(Ref<Transform> target);
    void PlayRightHandEnd();  // the clips call these three
    void PlayLeftHandEnd();
    void PlayHansEnd();

    void Start() override { m_Animator = GetComponent<Animator>(); }
    void FixedUpdate() override;  // two slaps at nearly the same time become one with both hands

private:
    void Reach(Ref<Transform> hand, Ref<Transform> target, bool PlayerAniCtrl::*active);
    bool isSprint = false, isHitLeft = false, isHitRight = false, isPlayTwoHand = false;
    float hitLeftTime = 0, hitRightTime = 0;
};

class BossCtrl : public Component {
public:
    void AddForceToBoss();
    // The velocity of an arc that rises so far above its end.
    Vector3 findInitialVelocity(Vector3 start, Vector3 end, float maxHeightOffset, float rangeOffset) const;
};

class BladeRoadMove : public Component {
public:
    float EndPosiotn = 0;  // local x of one end of the swing
    float frequency = 2;   // seconds each way
    void Start() override;
};

// Puts a copy of the template under its object.
class LoadPrefab : public Component {
public:
    Ref<SceneObject> m_ObjPre;
    void Start() override;
};

enum class PersonType { Man, Woman, PoliceMan, PoliceWoMan, White, Player, Other };
enum class PersonAction { stand, walking, run, other };
class PersonTypeData : public Component {
public:
    PersonType personType = PersonType::Man;
    PersonAction personAction = PersonAction::stand;
};

}
