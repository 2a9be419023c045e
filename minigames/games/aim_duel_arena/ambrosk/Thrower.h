#pragma once
#include "engine/animation/animator.h"
#include "engine/draw/lines.h"
#include "engine/draw/particles.h"
#include "minigames/games/aim_duel_arena/ambrosk/Bow.h"
#include "minigames/games/aim_duel_arena/ambrosk/GameMgr.h"

namespace Ambrosk {

// A side's tower, with that side's hit points.
class Tower : public Component {
public:
    bool isPlayer = false;
    Ref<Thrower> _thrower;
    Ref<Transform> _throwerPos;  // where its fighter stands
    float _lastHp = 100, _mMaxHp = 100;
    bool _isOver = false;

    void Start() override;
    bool Hit(float hp);  // true once it has fallen; the host may close the level inside
};

// The gauge beside a fighter. Its fill hangs from the mask and hides behind the tower until there is power to show.
class PowerBar : public Component {
public:
    Ref<SpriteMask> mask;
    float _value = 0, _minValue = -1.7f, _maxValue = 0;  // the mask's height

    float Value() const { return _value; }
    void Value(float v) { SetValue(v); }
    void SetValue(float value);  // up to MAX_POWER_VAL
    void FadeIn() { object->SetActive(true); }
    void FadeOut() { object->SetActive(false); }
};

// A part of a fighter that can be hit.
class RagdollPart : public DamageableSurface {
public:
    float hitPoints = 50;
    Ref<Thrower> _owner;

    void Awake() override;
    void OnDamage(Vector3 point, Vector3 velocity, Ref<Collider2D> projectileCollider, Ref<Collider2D> thisCollider,
                  Vector3 normal) override;
};

// A fighter: aims by turning its upper body, throws, has new javelins after three, and falls with its tower's hit points.
// Behind the camera stands a copy of it that takes every aim but no animation: from there throws are reckoned.
class Thrower : public Component {
public:
    static constexpr const char *ThrowAnimName = "Throw", *HitBodyAnimName = "HitBody", *HitHeadAnimName = "HitHead", *DieAnimName = "Die";

    Ref<Transform> mProPoint, mPHPoint;  // for the reload ring, for the points lost
    Ref<RigidBody2D> mRigidbody;         // the one that falls
    Ref<SceneObject> javelinPrefab;
    Ref<Transform> javelinAttachPoint;  // the hand
    Ref<Transform> hip2;                // the upper body
    Ref<PowerBar> powerBar;
    Ref<Tower> tower;
    Ref<RigidBody2D> head;
    Ref<Transform> headTopPoint, headBottomPoint, bodyTopPoint, bodyBottomPoint, topPoint, bottomPoint;  // what the opponent aims at
    Ref<ParticleSystem> xue;                                                                             // blood
    Ref<Thrower> mOntologyImage;                                                                         // the copy
    bool isImage = false;                                                                                // this is one
    Ref<Transform> startP;  // where javelins start, if not from the hand
    Ref<LineRenderer> lineRenderer;
    int previewLineSegments = 30;
    float previewLineSegmentLength = 0.5f;
    Color previewLineColor = Color::white;
    List<Ref<SceneObject>> mPointObjArray;  // the dots of the way that a throw would take

    bool _alive = true;
    bool _throwCD = false;  // no javelins, until the reload has ended
    bool _readyToThrow = false, _aiming = false;
    float _lastViewAngle = 0, _throwPower = 0;
    float _nextAngle = 0, _nextPower = 0;  // of a pull that was let go during a throw
    bool isFanBoll = false;                // it aims backwards
    float _startY = 0;                     // the way it faces
    Ref<Animator> _animator;
    Ref<Bow> _javelinToThrow;
    int _javelinNum = Const::MAX_JAVELIN_NUM;

    void Awake() override;
    void Start() override;

    void StartAiming();
    void FinishAiming();
    void SetPowerValue(float power);
    void SetViewAngle2(float angle, float power, bool isFan);
    bool ChangeViewAngle(float power, bool add, float v);  // a step of the opponent's aim; false at either end
    void UpdatePreviewLine(bool isFan, float angle);
    void ShowPreviewLine();
    void HidePreviewLine();
    void Throw();  // during a throw: speeds it up, and another one follows
    void Die();
    void OnGotDamage(Vector3 point, Vector3 velocity, Ref<RagdollPart> part, Ref<Collider2D> collider);
    bool ReadyToThrow() const { return _readyToThrow; }
    Ref<Bow> JavelinToThrow() const { return _javelinToThrow; }
    Ref<Bow> AimedJavelin() const { return mOntologyImage ? mOntologyImage->_javelinToThrow : _javelinToThrow; }

    // Called by the clips.
    void AnimEventPlayThrowSound();
    void AnimEventThrow();
    void AnimEventThrowEnd() {}
    void ResetAnimByLayer();
    void AnimEventDie();

private:
    struct Plan {
        float power, angle;
        Vector3 position, right;
        bool isFan;
    };
    List<Plan> _throws;  // begun, and not yet out of the hand

    void MakeJavelin();
    Routine Reload();
    Routine PlanNext();
};

}
