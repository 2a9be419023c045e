#include "minigames/games/casual/kemsavromel/Player.h"
#include "engine/animation/tween.h"
#include "engine/math/random.h"
#include "engine/ui/input.h"

using namespace engine;

DESCRIBE(KemSavromel::Script::Player::Player, Component) {
    STATE(PlayerTemplate, _years, BeLedActors, _attackState, AttackSpeed, bTouched, canMoveLeft, canMoveRight, SpeedX, SpeedZ, bCanMove,
          bHorizontal, StartYears, HuaGui, _Direction, lastpos)
    VIEWS(Years, AttackState)
    METHODS(AddPeople, SubPeople, SpawnActor, AddActorToFormation, RemoveActor, ChangePlayerTemplate)
}
DESCRIBE(KemSavromel::CrowdPiece, Component) {}
DESCRIBE(KemSavromel::Script::GameCore::Collision::Runner::DoorType) {
    VALUES(AddPeople, SubPeople, MultiplyPeoPle, DividePeoPle, AddDay, SubDay, AddWeek, SubWeek, AddMonth, SubMonth, AddYear, SubYear,
           MultiplyYear, DivideYear)
}
DESCRIBE(KemSavromel::Script::GameCore::Collision::Runner::CollisionDoor, KemSavromel::CrowdPiece) {
    FIELDS(DoorType, DeltaNum, Numtext, text, OutNumtext, Outtext, RedDoor, GreenDoor, Root, FriendDoor, bActive)
    METHODS(Init)
}
DESCRIBE(KemSavromel::Script::GameCore::Collision::Runner::UpGrade, KemSavromel::CrowdPiece) { FIELDS(upGradeText) }
DESCRIBE(KemSavromel::Script::GameCore::Collision::Runner::qiujiuxiaoren, KemSavromel::CrowdPiece) {}
DESCRIBE(KemSavromel::Script::GameCore::Collision::Runner::Turn, KemSavromel::CrowdPiece) { FIELDS(OutForward, time) }
DESCRIBE(KemSavromel::Script::GameCore::Collision::Runner::EndTrigger, KemSavromel::CrowdPiece) { FIELDS(endPosition, jianju) }
DESCRIBE(KemSavromel::Script::GameCore::Collision::Runner::ChangeEnemyState, KemSavromel::CrowdPiece) {
    FIELDS(Enemies, StartState, StartClip, TargetState, TargetClip, bEnd)
}
DESCRIBE(KemSavromel::Script::GameCore::Collision::Runner::CrowdPoint, KemSavromel::CrowdPiece) {
    FIELDS(Enemies)
    METHODS(RemoveActor)
}
DESCRIBE(KemSavromel::Script::GameCore::Collision::Runner::EndEnemyMove, KemSavromel::CrowdPiece) {
    FIELDS(MidPos, LeftPos, RightPos, liangbianshijian)
    METHODS(RandomMove)
}

namespace KemSavromel {

static KemSavromelEnter& Entry() { return *KemSavromelEnter::Instance().operator->(); }

static Vector3 OnRing(float ring, float degrees) { return Vector3(std::sin(degrees * DegToRad), 0, std::cos(degrees * DegToRad)) * ring; }

// ---- the crowd -----------------------------------------------------------------------------------------------------------------

void Player::Awake() {
    auto run = Run();
    run->MainPlayer = Ref(this);
    PlayerTemplate = Instantiate(run->Actor, Vector3(0, -10000, 0), Quaternion::identity, run->transform);
    PlayerTemplate->GetComponent<RigidBody>()->useGravity(false);
    HuaGui = CreateObject("HuaGui", run->transform);
    SpawnActor();
    Years(StartYears);
    AttackState(KemSavromel::AttackState::Idle);
    auto body = object->AddComponent<RigidBody>();
    body->constraints(Freeze::Position | Freeze::RotationX | Freeze::RotationZ);
    auto capsule = object->AddComponent<CapsuleCollider>();
    capsule->height(2);
    capsule->isTrigger(true);
    transform->SetParent(HuaGui->transform);
}

void Player::OnDestroy() {
    Tweens::KillTarget(transform);
    if (HuaGui) Tweens::KillTarget(HuaGui->transform);
}

void Player::SpawnActor() {
    if (!Run() || Run()->levelState == kem::LevelState::End || !PlayerTemplate) return;
    auto actor = Instantiate(PlayerTemplate, transform)->GetComponent<ActorBase>();
    if (!actor) return;
    actor->body->useGravity(true);
    AddActorToFormation(actor);
}

void Player::AddActorToFormation(Ref<ActorBase> actor) {
    actor->movementComponent->target = nullptr;
    actor->ActorType = ActorType::PlayerActor;
    actor->CanFire = true;
    const int n = BeLedActors.count();
    int ring = 0;
    while (3 * ring * (ring + 1) < n) ++ring;
    const int slot = n - 1 - 3 * ring * (ring - 1);
    actor->transform->localPosition(ring ? OnRing(float(ring), float(slot) * 60 / float(ring)) : Vector3::zero);
    BeLedActors.Add(actor);
    actor->object->layer = LayerByName(LayerName::PlayerActor);
}

void Player::RemoveActor(Ref<ActorBase> actor) {
    if (!BeLedActors.Remove(actor) || !BeLedActors.empty()) return;  // a splitter's copy is no member
    actor->Dead();
    Entry().Lose();
}

void Player::SubPeople(int n) {
    if (n >= BeLedActors.count()) return LoseAll();
    while (n-- > 0) Destroy(BeLedActors.Take(0)->object);
}

void Player::LoseAll() {
    for (auto& actor : List<Ref<ActorBase>>(BeLedActors))
        if (actor) actor->Dead();
    Entry().Lose();
}

void Player::AttackState(KemSavromel::AttackState state) {
    _attackState = state;
    for (auto& actor : BeLedActors) actor->ChangeState(state);
}

void Player::Years(float v) {
    auto run = Run();
    auto& tiers = *run->AvatarData;
    if (auto clip = run->UpLevelAudio; clip && tiers.GetAvatar(int(_years)).MaxLevel < tiers.GetAvatar(int(v)).MaxLevel)
        PlaySound(clip, clip->length() / 2);
    _years = v;
    ChangePlayerTemplate();
    EventManager::DispatchEvent("YearsChanged", v);
    if (v < 0) LoseAll();
}

// Members that are still slim take a new place, on rings of their own: the first one has five places.
void Player::ChangePlayerTemplate() {
    auto& tier = Run()->AvatarData->GetAvatar(int(std::min(_years, 7500.f)));
    int c = 0, ring = 0;
    for (auto& actor : BeLedActors) {
        actor->ChangeAvatar(tier);
        if (actor->capsule->radius() < 0.5f) {
            if (c == 0) {
                actor->transform->localPosition(Vector3::zero);
                c = 2;
                ring = 1;
            } else {
                int d = c++ - 3 * ring * (ring + 1);
                actor->transform->localPosition(OnRing(float(ring), float(6 * ring + d) * 60 / float(ring)));
                if (d == 0) ++ring;
            }
        }
        actor->capsule->radius(0.5f);
    }
    PlayerTemplate->GetComponent<ActorBase>()->ChangeAvatar(tier);
}

void Player::Update() {
    Steer();
    if (!Run() || !bCanMove || Run()->levelState != kem::LevelState::Start) return;
    auto way = HuaGui->transform;
    way->position(way->position() + way->forward() * (SpeedZ * Time::frameTime()));
}

void Player::Steer() {
    if (Input::ButtonDown() && !kem::FunctionLibrary::IsPointerOverUi()) bTouched = true;
    if (Input::ButtonHeld() && bTouched && bHorizontal) {
        const Vector3 finger(Input::pointerPosition());
        if (lastpos != Vector3::zero) {
            float step = (finger.x - lastpos.x) * SpeedX * Time::frameTime();
            if (step > 0 ? !canMoveRight : !canMoveLeft) step = 0;
            _Direction = {step, 0, 0};
            Vector3 place = transform->localPosition() + _Direction;
            if (std::abs(place.x) > 5) place = {place.x < 0 ? -5.f : 5.f, 0, 0};
            transform->localPosition(place);
        }
        lastpos = finger;
    }
    if (!Input::ButtonUp()) return;
    bTouched = false;
    _Direction = lastpos = Vector3::zero;
}

// ---- what the crowd runs into --------------------------------------------------------------------------------------------------

void CrowdPiece::Start() {
    if (auto c = GetComponent<Collider>()) c->isTrigger(true);
}
void CrowdPiece::OnTriggerEnter(Ref<Collider> c) {
    if (auto crowd = c->object->GetComponent<Player>()) Enter(*crowd.operator->());
    else if (auto actor = ActorOf(c); actor && actor->bLive) Enter(*actor.operator->());
}
void CrowdPiece::OnTriggerExit(Ref<Collider> c) {
    if (auto crowd = c->object->GetComponent<Player>()) Leave(*crowd.operator->());
}

void CollisionDoor::Start() {
    CrowdPiece::Start();
    using enum KemSavromel::DoorType;
    const int kind = int(DoorType);
    const bool multiplies = DoorType == MultiplyPeoPle || DoorType == MultiplyYear,
               divides = DoorType == DividePeoPle || DoorType == DivideYear;
    if ((multiplies || divides) && DeltaNum == 1) DeltaNum = 2;
    const bool red = kind % 2;
    const int word = DoorType <= DividePeoPle ? 300060 : std::min(300061 + (kind - int(AddDay)) / 2, 300064);
    Numtext->text = (multiplies ? "x" : divides ? "÷" : red ? "-" : "+") + std::to_string(DeltaNum);
    text->text = TextOf(word);
    (red ? GreenDoor : RedDoor)->SetActive(false);
    if (Outtext) Outtext->text = text->text;
    if (OutNumtext) OutNumtext->text = Numtext->text;
}

void CollisionDoor::Enter(Player& crowd) {
    if (!bActive) return;
    if (FriendDoor) FriendDoor->bActive = false;
    Root->SetActive(false);
    const int count = crowd.BeLedActors.count(), n = DeltaNum;
    const float years = crowd.Years(), by = float(n);
    switch (DoorType) {
        using enum KemSavromel::DoorType;
    case AddPeople: return crowd.AddPeople(n);
    case SubPeople: return crowd.SubPeople(n);
    case MultiplyPeoPle: return crowd.AddPeople(count * (n - 1));
    case DividePeoPle:
        if (n) crowd.SubPeople(count * (n - 1) / n);
        break;
    case AddDay: return crowd.Years(years + by / 365);
    case SubDay: return crowd.Years(years - by / 365);
    case AddWeek: return crowd.Years(years + by / 52);
    case SubWeek: return crowd.Years(years - by / 52);
    case AddMonth: return crowd.Years(years + by / 12);
    case SubMonth: return crowd.Years(years - by / 12);
    case AddYear: return crowd.Years(years + by);
    case SubYear: return crowd.Years(years - by);
    case MultiplyYear: return crowd.Years(years * by);
    case DivideYear:
        if (n) crowd.Years(years / by);
        break;
    }
}

void UpGrade::Start() {
    CrowdPiece::Start();
    upGradeText->text = TextOf(300067);
}
void UpGrade::Enter(Player& crowd) {
    crowd.AttackSpeed *= 3;
    for (auto& actor : crowd.BeLedActors) actor->AvatarActor->GetComponent<Animator>()->SetFloat("Speed", crowd.AttackSpeed);
}

void qiujiuxiaoren::Start() {
    CrowdPiece::Start();
    Vector3 p = transform->position();
    transform->position({p.x, -1, p.z});
}
void qiujiuxiaoren::Enter(ActorBase& actor) {
    if (actor.ActorType != ActorType::PlayerActor || !Crowd()) return;
    object->SetActive(false);
    Crowd()->AddPeople(1);
}

void Turn::Enter(Player& crowd) {
    if (!crowd.bCanMove) return;  // the bend leads it through here again
    crowd.bCanMove = false;
    auto way = crowd.HuaGui->transform;
    const Vector3 a = Quaternion::LookRotation(OutForward->forward()).eulerAngles(), from = way->position(), at = transform->position();
    Tweens::RotateTo(way, a, time).SetEase(Ease::Linear);
    Tweens::PathTo(way, {from, {at.x, from.y, at.z}, OutForward->position()}, time, {.kind = PathKind::CatmullRom})
        .SetEase(Ease::Linear)
        .OnComplete([crowd = Ref(&crowd), a] {
            if (!crowd) return;
            crowd->bCanMove = true;
            crowd->HuaGui->transform->eulerAngles(a);
        });
}

static Routine AttackSoon(Ref<ActorBase> actor) {
    co_await Seconds(1);
    actor->ChangeState(AttackState::Attack);
}

void EndTrigger::Enter(Player& crowd) {
    crowd.bCanMove = crowd.bHorizontal = false;
    Tweens::MoveTo(crowd.HuaGui->transform, endPosition->position(), 1);
    UIManager::Instance()->CloseUI(kem::UIType::UIHeadBar);
    for (int i = 0; i < crowd.BeLedActors.count(); ++i) {
        auto actor = crowd.BeLedActors[i];
        const int c = i % 12, column = c % 2 ? -(c + 1) / 2 : c / 2;  // 0, -1, 1, -2, …
        actor->capsule->isTrigger(true);
        actor->body->useGravity(false);
        actor->body->isKinematic(true);  // or what drove it to the others would push it out of its row
        Tweens::MoveTo(
            actor->transform,
            endPosition->position() + endPosition->right() * (jianju * float(column)) + endPosition->forward() * (jianju * float(i / 12)),
            1);
        actor->StartRoutine(AttackSoon(actor));
    }
}

// ---- groups of enemies ---------------------------------------------------------------------------------------------------------

void ChangeEnemyState::Start() {
    CrowdPiece::Start();
    StartRoutine(Prepare());
}
Routine ChangeEnemyState::Prepare() {
    co_await Seconds(0.1f);
    Order(StartState, StartClip);
}
void ChangeEnemyState::Order(AttackState state, const Ref<AnimationClip>& clip) {
    for (auto& enemy : Enemies) {
        if (!enemy || !enemy->bLive) continue;
        enemy->ChangeState(state);
        enemy->animationComponent->PlayAnimation(clip);
    }
}
void ChangeEnemyState::Enter(Player&) { Order(TargetState, TargetClip); }
void ChangeEnemyState::FixedUpdate() {
    if (!bEnd || !Run() || Run()->levelState != kem::LevelState::Start) return;
    std::erase_if(Enemies, [](auto& enemy) { return !enemy; });
    if (std::ranges::none_of(Enemies, [](auto& enemy) { return enemy->bLive; })) Entry().WinIsSure();  // the fallen lie there for a while
    if (Enemies.empty()) Entry().Success();  // also when a button has told the win already
}

void CrowdPoint::Enter(Player& crowd) {
    for (auto& enemy : Enemies)
        if (enemy) enemy->movementComponent->target = crowd.transform;
    crowd.bCanMove = false;
}
void CrowdPoint::OnTriggerStay(Ref<Collider> c) {
    auto crowd = c->object->GetComponent<Player>();
    if (!crowd) return;
    crowd->bCanMove = std::ranges::none_of(Enemies, [](auto& enemy) { return bool(enemy); });
    if (crowd->bCanMove) Enemies.clear();
}
void CrowdPoint::RemoveActor(Ref<ActorBase> actor) {
    Enemies.Remove(actor);
    if (Enemies.empty() && Crowd()) Crowd()->bCanMove = true;
}

void EndEnemyMove::Enter(ActorBase& actor) {
    if (actor.ActorType != ActorType::EnemyActor) return;
    actor.bUseMovement = false;
    StartRoutine(Arrive(Ref(&actor)));
}
Routine EndEnemyMove::Arrive(Ref<ActorBase> actor) {
    for (auto& goal : {transform, MidPos}) {
        const float time = (goal->position() - actor->transform->position()).lengthSquared() / 20;
        Tweens::MoveTo(actor->transform, goal->position(), time).SetEase(Ease::Linear);
        co_await Seconds(time);
        if (!actor || !actor->bLive) co_return;
    }
    RandomMove(actor, Random::Value() > 0.5f, liangbianshijian / 2);
}
Routine EndEnemyMove::Patrol(Ref<ActorBase> actor, bool right, float time) {
    for (; actor && actor->bLive; right = !right, time = liangbianshijian) {
        auto t = actor->transform;
        t->rotation(Quaternion::LookRotation(MidPos->right() * (right ? 1.f : -1.f)));
        actor->bUseMovement = false;
        Tweens::MoveTo(t, (right ? RightPos : LeftPos)->position(), time).SetEase(Ease::Linear);
        co_await Seconds(time);
    }
}

}
