#include "minigames/games/arena_battles/mandrove/AllyBehaviour.h"
#include "engine/animation/tween.h"
#include "minigames/games/arena_battles/mandrove/GameMgr.h"
#include "minigames/games/arena_battles/mandrove/MandroveEnter.h"
#include "minigames/kits/small/BezierUtils.h"

DESCRIBE(Mandrove::AllyState) { VALUES(Default, Organize, Die) }
DESCRIBE(Mandrove::CrateBehaviour, engine::Component) {
    STATE(mAllyState)
    ALIAS(AllyState, mAllyState)
}
DESCRIBE(Mandrove::AnimationBehaviour, engine::Component) { METHODS(PlayRun, PlayDieAnim, PlayFail, OnPlayDieAnimCompleteEvent) }
DESCRIBE(Mandrove::AllyBehaviour, engine::Component) {
    FIELDS(meshRenderer, skinnedMeshRenderer, skinnedMeshRenderer1, collider, mTrail)
    STATE(mRobot, mAllyState, mKillCount)
    ALIAS(Robot, mRobot)
    ALIAS(AllyState, mAllyState)
    ALIAS(KillCount, mKillCount)
    VIEWS(Rigidbody)
    METHODS(UpdateAllyData, DowithTrail, Die, OnSpawnFromPool, OnRecoverToPool)
}
DESCRIBE(Mandrove::AllyMoveBehaviour, engine::Component) {
    STATE(mCurMoveSpeed)
    METHODS(SetAble, GameStart, GameOver)
}
DESCRIBE(Mandrove::ArrowBehaviour, engine::Component) {
    FIELDS(mSpeed)
    STATICS(Instance)
    METHODS(ShootArrow, GetBezierPoint, RecycleArrow)
}

namespace Mandrove {

static bool InBattle() { return GameMgr::Instance()->CurGameState == EGameState::Battle; }

Quaternion Facing(Vector3 direction) { return Quaternion::Euler(0, std::atan2(direction.x, direction.z) * RadToDeg, 0); }

Vector3 WithinWalls(Vector3 place, Vector3 step, float radius) {
    auto cut = [&](float at, float by) {
        const bool blocked = by > 0 ? at + by + radius >= Const::MapRadiusWalk : at + by - radius <= -Const::MapRadiusWalk;
        return blocked ? 0 : by;
    };
    return {cut(place.x, step.x), step.y, cut(place.z, step.z)};
}

// ---- poses -----------------------------------------------------------------------------------------------------------------------

void AnimationBehaviour::Play(const std::string& pose) {
    auto animator = GetComponent<Animator>();
    for (auto other : {"Run", "Die", "Fail"}) animator->SetBool(other, other == pose);
}

void AnimationBehaviour::Update() { GetComponent<Animator>()->SetBool("Battle", InBattle()); }  // before and after it they stand

void AnimationBehaviour::PlayDieAnim(Callback<void()> completion) {
    fallen_ = completion;
    Play("Die");
}

// ---- an archer's looks -----------------------------------------------------------------------------------------------------------

static void Paint(const Ref<Renderer>& renderer, int slot, Color color) {
    if (renderer && slot < renderer->sharedMaterials.count()) renderer->materials()[slot]->color(color);
}

void AllyBehaviour::PaintPlain() {
    for (auto& part : {meshRenderer, skinnedMeshRenderer, skinnedMeshRenderer1})
        Paint(part, 0, TeamBehaviour::Instance->mDefaultMat->color());
}

void AllyBehaviour::UpdateAllyData(int index, int level) {
    auto palette = TeamBehaviour::Instance;
    const Color color = palette->GetColorByIndex(index, level);
    Paint(meshRenderer, 0, color);
    Paint(skinnedMeshRenderer, 0, color);
    if (level == Const::LEVEL_1 && skinnedMeshRenderer1) skinnedMeshRenderer1->material(palette->GetArmMatByIndex(index));
    if (level != Const::LEVEL_2) return;
    Paint(skinnedMeshRenderer, 1, color);
    for (int slot : {0, 2}) Paint(skinnedMeshRenderer1, slot, palette->GetHatColorByIndex(index));
}

void AllyBehaviour::Awake() {
    Rigidbody()->constraints(Freeze::Rotation);
    object->NeedComponent<AnimationBehaviour>();
    collider->enabled(true);
    mAllyState = AllyState::Default;
}

void AllyBehaviour::OnSpawnFromPool() {
    AllyBehaviour::Awake();
    mKillCount = 0;
    PaintPlain();
}

void AllyBehaviour::OnRecoverToPool() {
    mRobot = nullptr;
    mKillCount = 0;
    PaintPlain();
    Tweens::KillTarget(transform);
    DowithTrail(false);
}

// ---- what it touches ---------------------------------------------------------------------------------------------------------------

void AllyBehaviour::Touch(Ref<Collider> other) {
    if (mAllyState == AllyState::Die || !mRobot) return;
    if (auto crate = other->GetComponent<CrateBehaviour>()) {
        if (!InBattle() || mRobot->mIsAtk) return;
        const Vector3 place = crate->transform->position();
        GameMgr::Instance()->RecycleCrate(crate);
        mRobot->AddAlly(GameMgr::Instance()->BuildAlly(mRobot->mPrefabName, place), mRobot->GetAllyIndex(Ref(this)));
    } else if (auto archer = other->GetComponent<AllyBehaviour>()) {
        if (archer->mAllyState == AllyState::Default) Recruit(archer);
        else Fight(archer);
    }
}

// The new one comes before it in the ring.
void AllyBehaviour::Recruit(Ref<AllyBehaviour> other) {
    if (!InBattle()) return;
    const Vector3 place = other->transform->position();
    GameMgr::Instance()->RemoveEmptyAlly(other);
    const auto& kind = mRobot->mPrefabName;
    if (kind == Const::O_Ally_1 || kind == Const::O_Ally_2 || kind == Const::O_Ally_3) {
        PrefabPoolManager::Instance->Recycle(other->object);
        other = GameMgr::Instance()->BuildAlly(kind, place);
    } else if (auto wandering = other->GetComponent<AllyMoveBehaviour>()) wandering->SetAble(false);
    mRobot->AddAlly(other, mRobot->GetAllyIndex(Ref(this)));
}

void AllyBehaviour::Fight(Ref<AllyBehaviour> other) {
    if (!other->mRobot || other->mRobot->mTeamId == mRobot->mTeamId || !Fell(other)) return;
    collider->enabled(false);
    Fall(other);
}

void AllyBehaviour::Die(Ref<AllyBehaviour> other) {
    if (InBattle() && Fell(other)) Fall(other);
}

bool AllyBehaviour::Fell(Ref<AllyBehaviour> other) {
    if (other->mKillCount >= 1) {
        LogWarning("已经杀死过人了, return");
        return false;
    }
    ++other->mKillCount;
    mRobot->ShootArrow(other);
    return true;
}

void AllyBehaviour::Fall(Ref<AllyBehaviour> other) {
    const Vector3 crateOffset = other->transform->position().normalized();
    const bool ofPlayer = mRobot->mIsPlayer;  // who may be gone when it lies on the ground
    mAllyState = AllyState::Die;
    mRobot->RemoveAlly(Ref(this));
    GetComponent<AnimationBehaviour>()->PlayDieAnim([self = Ref(this), ofPlayer, crateOffset] {
        ArrowBehaviour::Instance->RecycleArrow(self->object.id());
        if (ofPlayer) GameMgr::Instance()->BuildEmptyAlly();
        else GameMgr::Instance()->BuildCrate(self->transform->position() + crateOffset);
        self->mRobot = nullptr;
        PrefabPoolManager::Instance->Recycle(self->object);
    });
}

// ---- a free one ------------------------------------------------------------------------------------------------------------------

constexpr float LeastMove = 0.1f, PatienceWhenStuck = 1, ArcherRadius = 1;

void AllyMoveBehaviour::GameStart() {
    auto archer = GetComponent<AllyBehaviour>();
    mCurMoveSpeed = GlobalConfig::GetAiSpeed();
    SetAble(true);
    archer->Rigidbody()->isKinematic(false);
    archer->collider->isTrigger(false);
    _randomMoveTime = mStuckTime = 0;
    _randomTime = Random::Range(Const::LEVEL_COMMON_MOVE_TIME, Const::LEVEL_COMMON_MOVE_TIME1);
    NewDirection();
}

void AllyMoveBehaviour::GameOver() {
    SetAble(false);
    GetComponent<AllyBehaviour>()->Rigidbody()->isKinematic(true);
}

void AllyMoveBehaviour::NewDirection() {
    mRandomMoveDir = {Random::Range(-1.f, 1.f), 0, Random::Range(-1.f, 1.f)};
    transform->rotation(Facing(mRandomMoveDir));
}

void AllyMoveBehaviour::Update() {
    if (!InBattle()) return;
    const float frame = Time::frameTime();
    const Vector3 place = transform->position();
    if (Vector3::Distance(place, mLastPos) >= LeastMove) {
        mStuckTime = 0;
        mLastPos = place;
    } else if ((mStuckTime += frame) > PatienceWhenStuck) {
        mStuckTime = 0;
        return NewDirection();
    }
    if ((_randomMoveTime += frame) >= _randomTime) {
        _randomMoveTime = 0;
        NewDirection();
        _randomTime = Random::Range(Const::LEVEL_COMMON_MOVE_TIME, Const::LEVEL_COMMON_MOVE_TIME1);
    }
    transform->position(place + WithinWalls(place, mRandomMoveDir.normalized() * frame * mCurMoveSpeed, ArcherRadius));
}

// ---- arrows ----------------------------------------------------------------------------------------------------------------------

Vector3 ArrowBehaviour::GetBezierPoint(float t, Vector3 start, Vector3 control, Vector3 end) const {
    return kits::BezierUtils::CalculateCubicBezierPoint(t, start, control, end);
}

void ArrowBehaviour::ShootArrow(int allyId, Vector3 start, Vector3 end, Color color) {
    auto arrow = PrefabPoolManager::Instance->Get(BundleLoader::PrefabFullPath(Const::O_Arrow));
    arrow->transform->position(start);
    arrow->transform->SetParent(MandroveEnter::Instance()->mLvGameObj->transform);
    arrow->GetComponentInChildren<MeshRenderer>()->material()->color(color);
    const Vector3 control = (start + end) / 2 + Vector3(0, 0.5f, 0);
    List<Vector3> path;
    for (int i = 1; i <= Const::Arrow_Path_Num; ++i) path.Add(GetBezierPoint(float(i) / Const::Arrow_Path_Num, start, control, end));
    Tweens::PathTo(arrow->transform, path, Vector3::Distance(start, end) / mSpeed, {.lookAhead = 0}).SetEase(Ease::Linear);
    _dictionary[allyId].Add(arrow);
}

void ArrowBehaviour::RecycleArrow(int allyId) {
    auto arrows = _dictionary.extract(allyId);
    if (!arrows) return;
    for (auto& arrow : arrows.mapped()) {
        Tweens::KillTarget(arrow->transform);
        PrefabPoolManager::Instance->Recycle(arrow);
    }
}

}
