#include "minigames/games/races_and_runners/zelvorin/level/RoadTriggers.h"
#include "minigames/games/races_and_runners/zelvorin/ZelvorinEnter.h"
#include "minigames/games/races_and_runners/zelvorin/monsters/LaneMonsters.h"
#include "minigames/games/races_and_runners/zelvorin/monsters/Monster.h"
#include "minigames/games/races_and_runners/zelvorin/player/PlayerController.h"
#include "minigames/games/races_and_runners/zelvorin/ui/DynamicText.h"
#include "minigames/games/races_and_runners/zelvorin/ui/PlayWindow.h"

DESCRIBE(ZelvorinEnter::OnceTrigger, engine::Component) { STATE(isTrigger) }
DESCRIBE(ZelvorinEnter::SpringUpTrigger, engine::Component) { FIELDS(springUpSpeed, playerSpeedPercent) }
DESCRIBE(ZelvorinEnter::AccelerateTrigger, engine::Component) {}
DESCRIBE(ZelvorinEnter::EndClimbingTrigger, engine::Component) {}
DESCRIBE(ZelvorinEnter::PlayControlTrigger, engine::Component) {}
DESCRIBE(ZelvorinEnter::SetPlayerMinPos, engine::Component) { FIELDS(minPosTrans) }
DESCRIBE(ZelvorinEnter::BlockCollider::ColliderPos) { VALUES(Void, Front, FrontLeft, FrontRight, SideLeft, SideRight, Top, TopDown) }
DESCRIBE(ZelvorinEnter::BlockCollider, engine::Component) { FIELDS(colliderPos) }
DESCRIBE(ZelvorinEnter::GoldTrigger, engine::Component) {
    STATE(isTrigger)
    METHODS(Die)
}
DESCRIBE(ZelvorinEnter::Obstacle, engine::Component) {
    FIELDS(obstacleIndex, parentGo)
    METHODS(DestorySelf)
}
DESCRIBE(ZelvorinEnter::SpurtTrigger, engine::Component) { METHODS(Die) }
DESCRIBE(ZelvorinEnter::ReviveTrigger, engine::Component) {
    FIELDS(parentGo)
    METHODS(OnSetActive)
}
DESCRIBE(ZelvorinEnter::ScrollForwardTrigger, ZelvorinEnter::OnceTrigger) { FIELDS(Obstacle, FObstacle, rotatingSpeed, forwardSpeed) }
DESCRIBE(ZelvorinEnter::ObstacleTrigger, engine::Component) {}
DESCRIBE(ZelvorinEnter::BeachPlaneTrigger, engine::Component) { FIELDS(isCollision) }
DESCRIBE(ZelvorinEnter::CubeRaised, engine::Component) { FIELDS(DetectDistance) }
DESCRIBE(ZelvorinEnter::AddRankTrigger, ZelvorinEnter::OnceTrigger) {}
DESCRIBE(ZelvorinEnter::WarningTrigger, ZelvorinEnter::OnceTrigger) {}
DESCRIBE(ZelvorinEnter::CrossFinishLineTrigger, ZelvorinEnter::OnceTrigger) {}
DESCRIBE(ZelvorinEnter::EndGamePosTrigger, ZelvorinEnter::OnceTrigger) {}
DESCRIBE(ZelvorinEnter::AttackBossTrigger, ZelvorinEnter::OnceTrigger) { FIELDS(discAni, enterClip, endClip) }
DESCRIBE(ZelvorinEnter::RoadRotateTrigger, ZelvorinEnter::OnceTrigger) { FIELDS(towerTrans, rotateCenter, rotateAngle, rotateSpeed) }
DESCRIBE(ZelvorinEnter::ObstacleSpawner, engine::Component) {
    FIELDS(type)
    METHODS(SpawnerPrefab)
}
DESCRIBE(ZelvorinEnter::PropsSpawner, engine::Component) {
    FIELDS(type)
    METHODS(SpawnerPrefab)
}
DESCRIBE(ZelvorinEnter::Spawner, engine::Component) {
    FIELDS(prefab, isSpringUp, speed)
    METHODS(SpawnerPrefab)
}
DESCRIBE(ZelvorinEnter::GoldSpawner::AlignMode) { VALUES(Linear, HalfCircle, LeftFirst, RightFirst, Spiral) }
DESCRIBE(ZelvorinEnter::GoldSpawner, engine::Component) {
    FIELDS(GoldGroup, alignMode, LinearAlignLength, RotateAngle, goldPrefab, PlayerSpeedInEditor, localPosition)
    METHODS(GetPosition)
}
DESCRIBE(ZelvorinEnter::HamerAnimationCtr, engine::Component) { FIELDS(ani, playerSpeed) }

namespace ZelvorinEnter {

static PlayerController& Hero() { return *PlayerController::Instance; }

// ---- ways to move ----------------------------------------------------------------------------------------------------------------------

void SpringUpTrigger::OnTriggerEnter(Ref<Collider> other) {
    if (other->object->tag == "Player") {
        constexpr float BigJump = 30;
        SceneControl::Instance->playerSpeedPercent = playerSpeedPercent;
        Hero().Jump(springUpSpeed, springUpSpeed < BigJump);
        if (springUpSpeed >= BigJump) Play(SoundType::BigJumpStart);
    } else if (auto monster = other->object->GetComponent<AbstractMonsterAI>()) monster->Jump(springUpSpeed);
}

void AccelerateTrigger::OnTriggerEnter(Ref<Collider> other) {
    if (IsHero(other)) {
        Hero().StartSpurt();
        Play(SoundType::AddSpeed);
    } else if (auto monster = other->object->GetComponent<AbstractMonsterAI>()) monster->StartSpurt();
}

void EndClimbingTrigger::OnTriggerEnter(Ref<Collider> other) {
    if (IsHero(other)) Hero().EndClimbing();
}
void PlayControlTrigger::OnTriggerEnter(Ref<Collider> other) {
    if (IsHero(other)) Hero().bControllable = true;
}
void SetPlayerMinPos::OnTriggerEnter(Ref<Collider> other) {
    if (IsHero(other)) Hero().SetBackOffMinPos((minPosTrans ? minPosTrans : transform)->position());
}
void BlockCollider::OnTriggerEnter(Ref<Collider> other) {
    if (IsHero(other) && (colliderPos == ColliderPos::SideLeft || colliderPos == ColliderPos::SideRight)) Hero().HitBlockSide();
}

// ---- gold and obstacles ----------------------------------------------------------------------------------------------------------------

void GoldTrigger::OnTriggerEnter(Ref<Collider> other) {
    if (isTrigger || !(IsHero(other) || IsFireBall(other))) return;
    isTrigger = true;
    Die();
}
void GoldTrigger::Die() {
    auto& scene = *SceneControl::Instance;
    scene.AddKillNum(MonsterBodyType::Gold, 2);
    Hero().PlayEatGoldEffect();
    scene.AddEatGoldComboNumber();
    if (SoundSys::Instance) SoundSys::Instance->PlaySoundTone(scene.soundComboNumber);
    Destroy(object);
}

void Obstacle::OnTriggerEnter(Ref<Collider> other) {
    if (!IsHero(other) || Hero().IsSuperManOrSpurt()) return;
    LogInfo("受伤");
    SceneControl::Instance->GameOver(false, false);
    if (parentGo) Hero().RevertPlayerState(parentGo->transform->position());
}

void SpurtTrigger::OnTriggerEnter(Ref<Collider> other) {
    const bool front = IsHero(other) && other->object->name().find("BodyColliderForward") != std::string::npos;
    if ((front && Hero().IsSuperManOrSpurt()) || IsFireBall(other)) Die();
}
void SpurtTrigger::Die() {
    if (auto monster = GetComponent<Monster>()) return monster->Die({});
    PlaceEffect(SceneGen::Instance->brokenEffectPrefab, transform->position() + Vector3(0, 0.5f, 0));
    Play(SoundType::BrokenObcastle);
    Destroy(object);
}

void ReviveTrigger::OnEnable() {
    isTrigger = false;
    if (!parentGo) parentGo = object;
}
void ReviveTrigger::Update() {
    if (isTrigger || !PlayerController::Instance || Hero().IsSuperManOrSpurt()) return;
    const float ahead = transform->position().z - Hero().transform->position().z;
    if (ahead <= 0 || ahead >= 40) return;
    isTrigger = true;
    Hero().AddDestroyObstacleAction({this, &ReviveTrigger::OnSetActive});
}
void ReviveTrigger::OnDestroy() {
    if (PlayerController::Instance) Hero().SpendDestroyObstacleAction({this, &ReviveTrigger::OnSetActive});
}

void ScrollForwardTrigger::Update() {
    if (!isTrigger || PlayWindow::Paused()) return;
    if (Obstacle) Obstacle->Rotate({-rotatingSpeed * Time::frameTime(), 0, 0});
    if (FObstacle) FObstacle->Translate({0, 0, -forwardSpeed * Time::frameTime()}, true);
}

void CubeRaised::Update() {
    if (!PlayerController::Instance) return;
    const Vector3 at = transform->position();
    if (isMove) transform->position({at.x, 2, at.z});
    else isMove = at.z - Hero().transform->position().z <= DetectDistance;
}

// ---- signs and ends --------------------------------------------------------------------------------------------------------------------

void AddRankTrigger::Act() { ShowDynamicTextMgr::Instance->ShowRankHint(Fill("FLOOR {0}", SceneControl::Instance->CurRank())); }
void WarningTrigger::Act() {
    Play(SoundType::BossWarning);
    ActionMgr::Instance().OnAttackBossStep_One_Action();
}
void CrossFinishLineTrigger::Act() {
    SceneControl::Instance->CrossFinishLine();
    Destroy(object);
}

void EndGamePosTrigger::Act() {
    ZelvorinEnter::Instance()->WinIsSure();
    LogInfo("游戏结束");
    Hero().SwitchEndGame(false);
    StartRoutine(close());
}
Routine EndGamePosTrigger::close() {
    co_await Seconds(3);
    Launch::Instance->OnWin();
}

void AttackBossTrigger::OnEnable() {
    ActionMgr::Instance().OnAttackBossStep_Two_Action.Add({this, &AttackBossTrigger::Enter});
    ActionMgr::Instance().OnAttackBossStep_Four_Action.Add({this, &AttackBossTrigger::End});
}
void AttackBossTrigger::OnDisable() {
    ActionMgr::Instance().OnAttackBossStep_Two_Action.Remove({this, &AttackBossTrigger::Enter});
    ActionMgr::Instance().OnAttackBossStep_Four_Action.Remove({this, &AttackBossTrigger::End});
}
void AttackBossTrigger::PlayOnDisc(Ref<AnimationClip> clip) {
    if (discAni && clip) discAni->Play(clip->name());
}

void RoadRotateTrigger::Act() {
    isRotate = true;
    curTime = 0;
    const Quaternion turn = Quaternion::Euler({0, rotateAngle, 0});
    const Vector3 pivot = rotateCenter->position();
    goal = pivot + turn * (towerTrans->position() - pivot);
    goalTurn = turn * towerTrans->rotation();
}
void RoadRotateTrigger::Update() {
    if (!isRotate) return;
    curTime += Time::frameTime();
    towerTrans->RotateAround(rotateCenter->position(), Vector3::up, rotateSpeed * Time::frameTime());
    if (curTime < rotateAngle / rotateSpeed) return;
    isRotate = false;
    towerTrans->SetPlace(goal, goalTurn);
}

// ---- what places things ----------------------------------------------------------------------------------------------------------------

static Ref<SceneObject> PlaceBelow(Ref<SceneObject> prefab, Ref<Transform> parent) {
    auto placed = Instantiate(prefab, parent);
    placed->transform->localPosition(Vector3::zero);
    return placed;
}
void ObstacleSpawner::SpawnerPrefab() { PlaceBelow(SceneGen::Instance->Prefab(SceneGen::Instance->obstacleStructs, type), transform); }
void PropsSpawner::SpawnerPrefab() { PlaceBelow(SceneGen::Instance->Prefab(SceneGen::Instance->propStructs, type), transform); }
void Spawner::SpawnerPrefab() {
    for (auto& child : List(transform->children())) Destroy(child->object);
    auto placed = PlaceBelow(prefab, transform);
    if (isSpringUp) placed->GetComponentInChildren<SpringUpTrigger>()->springUpSpeed = speed;
}

void GoldSpawner::Start() {
    const auto gold = SceneGen::Instance->goldPrefab ? SceneGen::Instance->goldPrefab : goldPrefab;
    if (!gold || GoldGroup < 1) return;
    for (auto& place : GenerateGoldPositions(alignMode, GetPosition(), GoldGroup, LinearAlignLength, RotateAngle, PlayerSpeedInEditor)) {
        auto piece = Instantiate(gold, transform);
        piece->transform->position(place);
        piece->SetActive(true);
    }
}

List<Vector3> GoldSpawner::GenerateGoldPositions(AlignMode mode, Vector3 p, int n, float length, float angle, float speed) {
    constexpr float ChangeLaneTime = 0.2f, JumpTime = 0.8f, SpiralRadius = 5, PointsATurn = 25;
    if (n < 2) return {p};
    const float rise = std::sin(angle * DegToRad), ahead = std::cos(angle * DegToRad);
    List<Vector3> points;
    for (int i = 0; i < n; ++i) {
        const float share = float(i) / float(n - 1);
        switch (mode) {
        case AlignMode::Linear: points.Add(p + Vector3(0, rise, ahead) * (length * share)); break;
        case AlignMode::HalfCircle: {  // as the hero jumps
            const float along = 2 * share - 1, height = 0.08f * SceneGen::Instance->Gravity;
            points.Add(p + Vector3(0, height * (1 - along * along), speed * JumpTime / 2 * along));
            break;
        }
        case AlignMode::LeftFirst:
        case AlignMode::RightFirst: {
            const float first = mode == AlignMode::LeftFirst ? -SceneGen::LaneWidth / 2 : SceneGen::LaneWidth / 2;
            const float along = length * (share - 0.5f), crossing = Clamp01(along / (speed * ChangeLaneTime) + 0.5f);
            points.Add(p + Vector3(first * (1 - 2 * crossing), 0, along));
            break;
        }
        case AlignMode::Spiral: {
            const float d = length * float(i) / float(n), turn = 2 * Pi * std::round(float(n) / PointsATurn) * d / length;
            points.Add(p + Vector3(SpiralRadius * std::cos(turn), d * rise + SpiralRadius * std::sin(turn), d * ahead));
            break;
        }
        }
    }
    return points;
}

Routine HamerAnimationCtr::Swing() {
    if (!ani || !ani->clip) co_return;
    const std::string clip = ani->clip->name();
    const float length = ani->clip->length, way = length * playerSpeed;
    ani->Stop();
    co_await Seconds(way > 0 ? length * std::fmod(transform->position().z, way) / way : 0);
    ani->Play(clip);
}

}
