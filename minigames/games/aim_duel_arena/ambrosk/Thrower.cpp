/*
 * Runs a fighter from aiming to death, together with its tower, power gauge and body parts. Aiming
 * turns the hip and stores the power. Throw records that aim as a plan and starts the animation,
 * whose event launches the javelin; ResetAnimByLayer then hands out the next one or starts a
 * reload. A body part that is hit reports to its Thrower, which charges the Tower, and a fallen
 * tower makes the fighter die. A copy marked isImage stands behind and takes on the same aim.
 */
#include "minigames/games/aim_duel_arena/ambrosk/Thrower.h"
#include "minigames/games/aim_duel_arena/ambrosk/AmbroskEnter.h"
#include "minigames/games/aim_duel_arena/ambrosk/EnemyBehaviour.h"
#include "minigames/games/aim_duel_arena/ambrosk/SoundMgr.h"
#include "minigames/games/aim_duel_arena/ambrosk/UIPanel.h"

DESCRIBE(Ambrosk::Tower, engine::Component) {
    FIELDS(isPlayer, _thrower, _throwerPos)
    STATE(_lastHp, _mMaxHp, _isOver)
    METHODS(Hit)
}
DESCRIBE(Ambrosk::PowerBar, engine::Component) {
    FIELDS(mask, _minValue, _maxValue)
    STATE(_value)
    PROPERTIES(Value)
    METHODS(SetValue, FadeIn, FadeOut)
}
DESCRIBE(Ambrosk::RagdollPart, Ambrosk::DamageableSurface) { STATE(hitPoints, _owner) }
DESCRIBE(Ambrosk::Thrower, engine::Component) {
    FIELDS(mProPoint, mPHPoint, mRigidbody, javelinPrefab, javelinAttachPoint, hip2, powerBar, tower, head, headTopPoint, headBottomPoint)
    FIELDS(bodyTopPoint, bodyBottomPoint, topPoint, bottomPoint, xue, mOntologyImage, isImage, startP, lineRenderer, previewLineSegments)
    FIELDS(previewLineSegmentLength, previewLineColor, mPointObjArray)
    STATE(_alive, _throwCD, _readyToThrow, _aiming, _lastViewAngle, _throwPower, isFanBoll, _startY, _animator, _javelinToThrow,
          _javelinNum)
    VIEWS(ReadyToThrow, JavelinToThrow)
    METHODS(StartAiming, FinishAiming, SetPowerValue, SetViewAngle2, ChangeViewAngle, UpdatePreviewLine, ShowPreviewLine, HidePreviewLine)
    METHODS(Throw, Die, OnGotDamage, AnimEventPlayThrowSound, AnimEventThrow, AnimEventThrowEnd, ResetAnimByLayer, AnimEventDie)
}

namespace Ambrosk {

constexpr int BaseLayer = 0, UpperBodyLayer = 1;
constexpr float ImageDepth = 100;  // how far the copy stands behind
constexpr float PreviewWidth = 0.05f, LeastStep = 0.25f, DotTurn = 20;
constexpr float BodyHitPoints = 50;  // a hit of another size counts as one of the head on the screen
constexpr Vector3 BloodScale{0.09f, 0.09f, 0.03f};

// The opponent's voice comes from the level's row, so LevelMgr::Init must have found one.
static int VoiceOf(bool isPlayer) { return isPlayer ? 0 : LevelMgr::Instance()->GetLevelInfo()->m_opponent; }

// ---- tower, gauge, body parts ----------------------------------------------------------------------------------------------------

void Tower::Start() {
    auto level = LevelMgr::Instance();
    auto row = level->GetLevelInfo();
    _lastHp = _mMaxHp = float(isPlayer ? row->m_hp1 : row->m_hp2);
    // Level 1 keeps the height that the tower already has.
    if (level->levelId != 1) {
        const Vector3 p = transform->position();
        transform->position({p.x, isPlayer ? row->m_height1 : row->m_height2, p.z});
    }
    UIPanel::Instance->ResetHp(_lastHp, isPlayer);
}

bool Tower::Hit(float hp) {
    // Remembered first, so that the sound of falling plays once. With 100 points, a hit of 60
    // leaves 40 and returns false; a second one leaves 0 and returns true.
    const bool hadFallen = _isOver;
    _lastHp = std::max(_lastHp - hp, 0.f);
    _isOver = hadFallen || _lastHp <= 0;
    UIPanel::Instance->UpdateHp(_lastHp, isPlayer);
    if (!hadFallen) _isOver ? SoundMgr::Instance->PlaySoundDie(VoiceOf(isPlayer)) : SoundMgr::Instance->PlaySoundDamage(VoiceOf(isPlayer));
    if (_lastHp > 0) return _isOver;
    GameMgr::Instance()->CheckGameResult(!isPlayer);
    return true;
}

void PowerBar::SetValue(float value) {
    // Half of MAX_POWER_VAL, 6, puts the mask midway between its two ends.
    _value = Lerp(_minValue, _maxValue, value / Const::MAX_POWER_VAL);
    const Vector3 p = mask->transform->localPosition();
    mask->transform->localPosition({p.x, _value, p.z});
}

void RagdollPart::Awake() {
    _owner = GetComponentInParent<Thrower>();
    auto table = GlobalMgr::Instance();
    // The object's name decides: a part called "head" takes the points for the head, any other
    // those for the body.
    hitPoints = float(name() == Const::NANME_PLAYER_HEAD ? table->GetHitByHead() : table->GetHitByBody());
}
void RagdollPart::OnDamage(Vector3 point, Vector3 velocity, Ref<Collider2D>, Ref<Collider2D> thisCollider, Vector3) {
    _owner->OnGotDamage(point, velocity, Ref(this), thisCollider);
}

// ---- a fighter -------------------------------------------------------------------------------------------------------------------

void Thrower::Awake() {
    _animator = GetComponent<Animator>();
    MakeJavelin();
}

void Thrower::Start() {
    xue->transform->localScale(BloodScale);
    // SetViewAngle2 returns to this turn whenever the throw is not a fan one.
    _startY = transform->eulerAngles().y;
    transform->position(tower->_throwerPos->position());
    auto bodies = GetComponentsInChildren<RigidBody2D>(true);
    // The copy is only looked at: no animation, no collisions, no physics. Returning here also
    // keeps it from being registered as mPlayer.
    if (isImage) {
        _animator->enabled(false);
        transform->Translate({0, 0, -ImageDepth}, true);
        for (auto& shape : GetComponentsInChildren<Collider2D>(true)) shape->enabled(false);
        for (auto& body : bodies) body->isKinematic(true);
        return;
    }
    for (auto& body : bodies) body->collisionDetectionMode(CollisionDetectionMode::Discrete);
    if (tower->isPlayer) GameMgr::Instance()->mPlayer = Ref(this);
    if (!lineRenderer) return;
    lineRenderer->positionCount(previewLineSegments + 1);
    lineRenderer->startWidth = lineRenderer->endWidth = PreviewWidth;
    lineRenderer->startColor(previewLineColor);
    lineRenderer->endColor(previewLineColor);
}

void Thrower::MakeJavelin() {
    // With a javelin in hand or a dead fighter nothing happens, so the end of a throw and the end
    // of a reload can both call this.
    if (!_alive || _javelinToThrow) return;
    auto javelin = Instantiate(javelinPrefab, javelinAttachPoint);
    javelin->transform->localPosition({});
    _javelinToThrow = javelin->GetComponent<Bow>();
    _readyToThrow = true;
}

void Thrower::StartAiming() {
    _aiming = true;
    powerBar->FadeIn();
    powerBar->SetValue(0);
}
void Thrower::FinishAiming() {
    _aiming = false;
    powerBar->FadeOut();
}
void Thrower::SetPowerValue(float power) {
    if (!_alive || !_aiming) return;
    _throwPower = power;
    powerBar->SetValue(power);
}

void Thrower::SetViewAngle2(float angle, float power, bool isFan) {
    isFanBoll = isFan;
    // A fan angle is mirrored about the upright before it is limited: 70 becomes 110. Without a
    // fan, 10 is raised to 55.
    _lastViewAngle = Clamp(isFan ? 180 - angle : angle, Const::MIN_ANGLE_VAL, Const::MAX_ANGLE_VAL);
    // Stored here as well because SetPowerValue ignores the value when no pull is under way, as
    // can be the case for a queued throw.
    _throwPower = power;
    SetPowerValue(power);
    transform->eulerAngles({0, isFan ? 0 : _startY, 0});
    const Vector3 turn = hip2->localEulerAngles();
    hip2->localEulerAngles({turn.x, turn.y, _lastViewAngle});
    // The angle is already mirrored, so the copy gets false; true would mirror it back.
    if (mOntologyImage) mOntologyImage->SetViewAngle2(_lastViewAngle, power, false);
}

bool Thrower::ChangeViewAngle(float power, bool add, float v) {
    // The result tells whether the angle is still strictly within its limits: from 159, a step of
    // 2 up gives 161, which is applied as 160 and returns false.
    const float angle = Clamp(_lastViewAngle, Const::MIN_ANGLE_VAL, Const::MAX_ANGLE_VAL) + (add ? v : -v);
    SetViewAngle2(angle, power, false);
    return angle > Const::MIN_ANGLE_VAL && angle < Const::MAX_ANGLE_VAL;
}

// ---- the preview -----------------------------------------------------------------------------------------------------------------

void Thrower::UpdatePreviewLine(bool isFan, float angle) {
    if (!mOntologyImage || _throwCD) return;
    // The step grows with the power: 6 of 12 gives 0.4, while 1 would give 0.07 and is raised to
    // 0.25.
    previewLineSegmentLength = Clamp(_throwPower / Const::MAX_POWER_VAL * Const::LINE_DIS, LeastStep, Const::LINE_DIS);
    auto javelin = AimedJavelin();
    const Vector2 start(javelin->transform->position()), velocity = Vector2(javelin->transform->right()) * _throwPower;
    const float tip = javelin->pointCollider->transform->position().x;
    const Vector2 gravity = Physics2D::gravity();
    int dot = 0;
    for (int j = 0; j <= previewLineSegments && dot < mPointObjArray.count(); ++j) {
        // Turns the distance along the straight path into flight time; gravity then bends the
        // point down. At speed 6 and a step of 0.4, point 3 lies at 0.2 seconds.
        const float t = previewLineSegmentLength * float(j) / velocity.length();
        const Vector2 p = start + velocity * t + gravity * (t * t / 2);
        // Points that are not to the right of the tip use up no dot, which is why dot and j count
        // apart.
        if (!(p.x > tip)) continue;  // nor what is no number, without power
        auto& shown = mPointObjArray[dot++];
        shown->transform->SetPlace({p.x, p.y, 0}, Quaternion::AngleAxis(angle - DotTurn, Vector3::forward));
        shown->SetActive(!isFan);
    }
}
void Thrower::ShowPreviewLine() {
    if (lineRenderer && _javelinToThrow && _readyToThrow) lineRenderer->enabled(true);
}
void Thrower::HidePreviewLine() {
    if (lineRenderer) lineRenderer->enabled(false);
    for (auto& dot : mPointObjArray) dot->SetActive(false);
}

// ---- a throw ---------------------------------------------------------------------------------------------------------------------

void Thrower::Throw() {
    if (!_alive || _throwCD) return;
    if (!_javelinToThrow || !_readyToThrow) {
        // A throw asked for while the last one still plays is queued: the animation speeds up, and
        // ResetAnimByLayer throws with the aim kept here. A later request replaces it, and during
        // any other animation the request is dropped.
        if (!_animator->CurrentState(BaseLayer).IsName(ThrowAnimName)) return;
        _animator->speed = Const::THROW_ANIM_SPEED;
        _nextAngle = _lastViewAngle;
        _nextPower = _throwPower;
        return;
    }
    _animator->SetLayerWeight(UpperBodyLayer, 0);
    auto aimed = AimedJavelin()->transform;
    // The aim is copied now, since a new pull may change it before AnimEventThrow launches the
    // javelin.
    _throws.Add({_throwPower, _lastViewAngle, aimed->position(), aimed->right(), isFanBoll});
    _animator->Play(ThrowAnimName, BaseLayer, 0);
    _readyToThrow = false;
    UIPanel::Instance->UpdateJavelinInfo(--_javelinNum, tower->isPlayer);
    if (_javelinNum > 0) return;
    // Set with the last javelin, this blocks throws and the preview until Reload clears it.
    _throwCD = true;
    HidePreviewLine();
}

void Thrower::AnimEventPlayThrowSound() { SoundMgr::Instance->PlaySoundThrow(VoiceOf(tower->isPlayer)); }

void Thrower::AnimEventThrow() {
    if (!_javelinToThrow || _throws.empty()) return;
    // Plans leave in the order in which they were made.
    const Plan plan = _throws.Take(0);
    // Emptying the hand is what allows MakeJavelin to supply the next javelin.
    auto javelin = std::exchange(_javelinToThrow, nullptr);
    // Under the game's root the javelin no longer moves with the hand that held it.
    javelin->transform->SetParent(AmbroskEnter::Instance()->gameObj->transform);
    javelin->owner = Ref(this);
    if (mOntologyImage) {
        javelin->transform->position(startP ? startP->position() : Vector3(plan.position.x, plan.position.y, 0));
        javelin->RotateTowardsVelocity(plan.right);
    } else LogError("Cal Error");
    LogWarning(Format("力量:{}---------{}", plan.power, Time::gameTime()));
    javelin->Throw(plan.angle, plan.power, plan.isFan);
}

void Thrower::ResetAnimByLayer() {
    if (_javelinNum > 0) MakeJavelin();
    else {
        _throwCD = true;
        HidePreviewLine();
        UIPanel::Instance->ShowPro(tower->isPlayer, mProPoint->position());
        StartRoutine(Reload());
    }
    _animator->SetLayerWeight(UpperBodyLayer, 1);
    if (GetComponent<EnemyBehaviour>()) StartRoutine(PlanNext());
    // The raised speed doubles as the mark of a queued throw; at normal speed there is none and
    // the work ends here.
    if (std::abs(_animator->speed - Const::THROW_ANIM_SPEED) >= 0.1f) return;
    _animator->speed = 1;
    // Undoes the mirroring, because SetViewAngle2 will apply it again: a stored 110 goes in as 70
    // and comes out as 110.
    const float angle = isFanBoll ? 180 - _lastViewAngle : _lastViewAngle, power = _throwPower;
    const bool fan = isFanBoll;
    SetViewAngle2(_nextAngle, _nextPower, false);
    Throw();
    // The queued throw has overwritten the aim, so a player who is already pulling again gets
    // theirs back.
    if (_aiming) SetViewAngle2(angle, power, fan);  // of the pull under way
}

Routine Thrower::Reload() {
    co_await Seconds(Const::RECOVER_JAVELIN_TIME);
    _javelinNum = Const::MAX_JAVELIN_NUM;
    UIPanel::Instance->UpdateJavelinInfo(_javelinNum, tower->isPlayer);
    // Must be cleared after the refill and before anyone can throw, as Throw refuses while it is
    // set.
    _throwCD = false;
    MakeJavelin();
}
Routine Thrower::PlanNext() {
    co_await Seconds(0.1f);
    GetComponent<EnemyBehaviour>()->StartNext();
}

// ---- hits ------------------------------------------------------------------------------------------------------------------------

void Thrower::OnGotDamage(Vector3, Vector3, Ref<RagdollPart> part, Ref<Collider2D>) {
    // Tower::Hit may end the game and destroy this fighter; the reference shows whether it still
    // exists before any member is touched.
    Ref<Thrower> alive(this);
    const Vector2 place(GameMgr::Instance()->GetScreenPoint(mPHPoint->position()));
    if (std::abs(part->hitPoints - BodyHitPoints) < 0.1f) UIPanel::Instance->PlayAddAnim(place);
    else UIPanel::Instance->PlayPhHeadAnim(place);
    const bool fallen = tower->Hit(part->hitPoints);
    if (!alive) return;  // the host has closed the level
    if (fallen) return Die();
    // Between Throw and AnimEventThrow a hit animation would replace the throw, and its event
    // would not launch the javelin.
    if (_javelinToThrow && !_readyToThrow) return;
    const float played = _animator->CurrentState(BaseLayer).normalizedTime;
    // An animation past its first tenth is left to play on; the damage has been counted already.
    if (played >= 0.1f)
        return LogWarning(Format("当前有动画了 return{}------------{} {}", played, tower->isPlayer ? "True" : "False", Time::gameTime()));
    _animator->Play(part->object == head->object ? HitHeadAnimName : HitBodyAnimName, BaseLayer, 0);
}

void Thrower::Die() {
    if (!_alive) return;
    HidePreviewLine();
    FinishAiming();
    // From here on MakeJavelin, Throw and SetPowerValue do nothing, so a reload that ends later
    // hands out no javelin.
    _alive = false;
    _animator->speed = Const::DIE_ANIM_SPEED;
    _animator->Play(DieAnimName, BaseLayer, 0);
    _animator->SetLayerWeight(UpperBodyLayer, 0);
}

void Thrower::AnimEventDie() {
    for (auto& shape : GetComponentsInChildren<PolygonCollider2D>(true)) shape->enabled(false);
    for (auto& body : GetComponentsInChildren<RigidBody2D>(true)) body->isKinematic(true);
    // Comes after the loop, which would otherwise make this body kinematic again if it is among
    // those found; a kinematic body would not react to the push.
    mRigidbody->bodyType(BodyType2D::Dynamic);
    mRigidbody->AddForce(Vector2(transform->right()) * Const::DIE_POWER, ForceMode::Impulse);
}

}
