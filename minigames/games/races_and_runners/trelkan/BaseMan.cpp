#include "minigames/games/races_and_runners/trelkan/BaseMan.h"
#include "engine/animation/tween.h"
#include "engine/math/random.h"
#include "engine/ui/canvas.h"
#include "engine/ui/input.h"
#include "engine/ui/pointer.h"
#include "minigames/games/races_and_runners/trelkan/BasePart.h"
#include "minigames/games/races_and_runners/trelkan/BattleView.h"

using namespace engine;

DESCRIBE(Trelkan::Ball, Component) {
    FIELDS(isAI)
    STATE(isThrown, count)
    METHODS(Throw)
}
DESCRIBE(Trelkan::PlayerState) { VALUES(Stand, Jump_Up, Jump_Down, Flying, Resault) }
DESCRIBE(Trelkan::BaseMan, Component) {
    FIELDS(isAI, Jump_CostTime, Jump_Height, Ball_ShootForce, mBallRoot, BallPrefab, mAnimator, privotY)
    STATE(mPlayerState, curTrampoPos, mBall, mTrampoIndex, Trampolines, BaseParts)
    VIEWS(CurLevelEnter)
    METHODS(UpdateEvent, init, onFlyOver, startJump, JumpUp, JumpDown, AddBall, MoveToNext, onFlyToNextStep, Rsault, OnReSet, getCompNum,
            GetPartLengh)
}
DESCRIBE(Trelkan::Player, Trelkan::BaseMan) { METHODS(ShootBall) }
DESCRIBE(Trelkan::AIPlayer, Trelkan::BaseMan) {
    FIELDS(defTime)
    STATE(CanShoot, ShootPosY, lastShootTime)
    METHODS(ShootBall, getCurRate)
}

namespace Trelkan {

// ---- the ball ------------------------------------------------------------------------------------------------------------------

void Ball::Throw(Vector3 velocity) {
    if (!rig_) return;
    isThrown = true;
    rig_->isKinematic(false);
    rig_->interpolation = true;
    rig_->AddTorque({-1, 0, 0}, ForceMode::Impulse);
    rig_->velocity(velocity);
    count = 4;
    Destroy(object, 5);
}

void Ball::OnCollisionEnter(const Collision& hit) {
    if (!isThrown || isAI || count <= 0) return;
    const std::string other = hit.collider->name();
    auto is = [&](const char* word) { return other.find(word) != std::string::npos; };
    auto sounds = SoundManager::Instance;
    if (is("Backboard")) return sounds->PlayBall_Rim();
    if (is("StackBox")) return sounds->PlayBox_hit();
    if (is("BezierCurve")) return sounds->PlayBall_Post();
    --count;
    sounds->PlayBall_bouncing();
}

// ---- getting ready ---------------------------------------------------------------------------------------------------------------

// The course runs towards lower z.
template<class T> static List<Ref<T>> InOrder(const List<Ref<T>>& pieces, std::function<bool(Ref<T>)> mine) {
    List<Ref<T>> chosen;
    for (auto& piece : pieces)
        if (mine(piece)) chosen.Add(piece);
    std::ranges::stable_sort(chosen, std::greater(), [](auto& piece) { return piece->transform->position().z; });
    return chosen;
}

void BaseMan::init() {
    mTrampoIndex = 0;
    auto level = CurLevelEnter();
    Trampolines = InOrder<Trampoline>(level->GetComponentsInChildren<Trampoline>(), [&](auto t) { return t->isAI == isAI; });
    BaseParts =
        InOrder<BasePart>(level->GetComponentsInChildren<BasePart>(), [&](auto p) { return p->isBossHoopStand || p->isAI == isAI; });
    for (int i = 0; i < BaseParts.count(); ++i) BaseParts[i]->initIndex(i);
    StopBallsAhead();
    curTrampoPos = Trampolines[0]->transform->position();
    transform->position(curTrampoPos + privotY);
    mAnimator->Play("Fanggun");
    AddBall();
}

void BaseMan::StopBallsAhead() {
    for (int i = 0; i < Trampolines.count(); ++i) Trampolines[i]->setCanStopBall(i > mTrampoIndex);
}

void BaseMan::OnReSet() {
    mPlayerState = PlayerState::Stand;
    Tweens::KillTarget(transform);
    transform->eulerAngles({0, -180, 0});
    init();
}

// ---- bouncing ------------------------------------------------------------------------------------------------------------------

void BaseMan::startJump() {
    mPlayerState = PlayerState::Jump_Up;
    JumpUp();
}
void BaseMan::JumpUp() {
    mAnimator->Play("Jump", -1, 0);
    if (!isAI) SoundManager::Instance->PlayTrampoline();
    Tweens::MoveY(transform, curTrampoPos.y + privotY.y + Jump_Height, Jump_CostTime)
        .SetEase(Ease::OutCubic)
        .OnComplete({this, &BaseMan::JumpDown});
}
void BaseMan::JumpDown() {
    Tweens::MoveY(transform, curTrampoPos.y + privotY.y, Jump_CostTime).SetEase(Ease::InCubic).OnComplete([self = Ref(this)] {
        self->AddBall();
        self->JumpUp();
    });
}

void BaseMan::AddBall() {
    if (mBall) return;
    mBall = Instantiate(BallPrefab, mBallRoot->transform);
    mBall->transform->localPosition({});
    mBall->GetComponent<RigidBody>()->isKinematic(true);
}

void BaseMan::Throw() {
    mBall->transform->SetParent(CurLevelEnter()->transform);
    mBall->GetComponent<Ball>()->Throw(Ball_ShootForce);
    mBall = nullptr;
    mAnimator->Play("Shoot", -1, 0);
}

// ---- from trampoline to trampoline -----------------------------------------------------------------------------------------------

void BaseMan::MoveToNext(int index) {
    if (index != mTrampoIndex) return;
    if (++mTrampoIndex >= Trampolines.count()) return OnLastCleared();
    onFlyToNextStep(Trampolines[mTrampoIndex]->transform->position());
    OnFlight();
    StopBallsAhead();
}

void BaseMan::onFlyToNextStep(Vector3 targetPos) {
    curTrampoPos = targetPos;
    mPlayerState = PlayerState::Flying;
    Tweens::KillTarget(transform);
    Tweens::PathTo(transform, Bezier2Path(transform->position(), targetPos), 2.5f)
        .SetEase(Ease::Linear)
        .OnComplete({this, &BaseMan::onFlyOver});
    Tweens::RotateTo(transform, {transform->eulerAngles().x - 1080, 0, 0}, 2, TurnMode::LocalAdd);  // three backward flips
}

void BaseMan::onFlyOver() {
    transform->position(curTrampoPos + privotY);
    AddBall();
    startJump();
}

int BaseMan::getCompNum() const {
    int sum = 0;
    for (auto& part : BaseParts) sum += part->getCompNum();
    return sum;
}

void BaseMan::Rsault(bool isWin) {
    mPlayerState = PlayerState::Resault;
    Tweens::KillTarget(transform);
    if (mBall) Destroy(std::exchange(mBall, nullptr));
    mAnimator->Play(isWin ? "Victory" : "Lose");
}

// ---- the player ----------------------------------------------------------------------------------------------------------------

void Player::init() {
    BaseMan::init();
    auto camera = CurLevelEnter()->transform->Find("GameCamera");
    transform->Find("Canvas/Canvas")->GetComponent<Canvas>()->worldCamera(camera->GetComponent<Camera>());
    transform->Find("Canvas")->GetComponent<LookCamera>()->setTarget(camera);
}

void Player::UpdateEvent() {
    if (!Input::ButtonDown() || IsPointerOverUI()) return;
    auto level = CurLevelEnter();
    if (level->mGameState == GameState::Ready) level->firstShoot();
    else if (level->mGameState == GameState::Playing) ShootBall();
}

void Player::ShootBall() {
    if (mBall && mPlayerState != PlayerState::Flying) Throw();
}

// The AI still wins when it clears its own last station in this half second.
void Player::OnLastCleared() {
    mPlayerState = PlayerState::Resault;
    Tweens::DelayedCall(0.5f, [self = Ref(this)] { self->CurLevelEnter()->Settlement(self->isAI, false); }).SetTarget(transform);
}

void Player::OnFlight() {
    auto level = CurLevelEnter();
    level->mCameraFollow->isFollow = true;
    level->mBattleView->ShowProcess_Player(mTrampoIndex, true);
}

void Player::onFlyOver() {
    BaseMan::onFlyOver();
    auto camera = CurLevelEnter()->mCameraFollow;
    camera->LateUpdate();  // not as he was in the frame before
    camera->isFollow = false;
}

// ---- the AI --------------------------------------------------------------------------------------------------------------------

void AIPlayer::init() {
    BaseMan::init();
    CanShoot = false;
    curlevelSI = StaticPool::Get<LevelStatic>()->GetByKey(CurLevelEnter()->curLv);
    defTime = curlevelSI->m_aiShotInterval;
}
void AIPlayer::onFlyOver() {
    BaseMan::onFlyOver();
    CanShoot = false;
    defTime = curlevelSI->m_aiShotInterval;
}
void AIPlayer::OnLastCleared() { CurLevelEnter()->Settlement(isAI, false); }
void AIPlayer::OnFlight() { CurLevelEnter()->mBattleView->ShowProcess_Ai(mTrampoIndex, true); }

void AIPlayer::UpdateEvent() {
    if (mPlayerState != PlayerState::Jump_Up) return;
    if (!CanShoot && (lastShootTime += Time::frameTime()) > defTime) {
        CanShoot = true;
        lastShootTime = 0;
        ShootPosY = ChooseHeight();
    }
    if (CanShoot && mBall) ShootBall();
}

float AIPlayer::ChooseHeight() const {
    const bool scores = getCurRate() >= Random::Range(0, 100);
    const float low = curTrampoPos.y + privotY.y + 0.3f, high = low + Jump_Height;  // where the ball gets in a bounce
    LogInfo(Format("{} {}", high, low));

    // From here the ball falls through the middle of the goal.
    const Vector3 goal = BaseParts[mTrampoIndex]->getTigPos(), v = Ball_ShootForce;
    const float t = (goal.z - mBallRoot->transform->position().z) / v.z;
    const float ideal = goal.y - (v.y * t - 4.905f * t * t);
    if (scores) {
        if (ideal >= low && ideal <= high) return ideal;
        return As<StackedPart>(BaseParts[mTrampoIndex]) ? Random::Range(low, high) : Clamp(ideal, low, high);
    }
    const float up = Clamp(ideal + 1, low, high), down = Clamp(ideal - 1, low, high);
    return high - up > down - low ? Random::Range(up, high) : Random::Range(low, down);
}

void AIPlayer::ShootBall() {
    Vector3 from = mBall->transform->position();
    if (std::abs(from.y - ShootPosY) > 0.2f) return;
    from.y = ShootPosY;
    mBall->transform->position(from);
    Throw();
    CanShoot = false;
}

int AIPlayer::getCurRate() const {
    auto& row = *curlevelSI;
    const int rates[] = {row.m_aiFall4target, row.m_aiFall3target, row.m_aiFall2target, row.m_aiFall1target, row.m_aiDrawPlayer,
                         row.m_aiLead1target, row.m_aiLead2target, row.m_aiLead3target, row.m_aiLead4target};
    return rates[Clamp(getCompNum() - CurLevelEnter()->mPlayer->getCompNum(), -4, 4) + 4];
}

}
