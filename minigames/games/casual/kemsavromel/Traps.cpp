#include "minigames/games/casual/kemsavromel/Traps.h"
#include "engine/animation/tween.h"
#include "engine/math/random.h"

using namespace engine;

DESCRIBE(KemSavromel::Script::GameCore::Collision::Runner::xianjing::xianjingbase, KemSavromel::CrowdPiece) {
    METHODS(xianjingChufa, xianjingBack)
}
DESCRIBE(KemSavromel::Script::GameCore::Collision::Runner::xianjing::dicixianjing, KemSavromel::xianjingbase) {}
DESCRIBE(KemSavromel::Script::GameCore::Collision::Runner::xianjing::duanqiaoxianjing, KemSavromel::xianjingbase) {
    FIELDS(qian, hou, buttonText)
    STATE(buseful)
}
DESCRIBE(KemSavromel::Script::GameCore::Collision::Runner::xianjingTrigger, KemSavromel::CrowdPiece) {
    FIELDS(xianjing, time, Button, buttonText)
}
DESCRIBE(KemSavromel::Script::GameCore::Collision::Runner::youtong, KemSavromel::CrowdPiece) {
    FIELDS(num, radius, baoZha, baoZhaAudio)
    METHODS(BaoZha)
}
DESCRIBE(KemSavromel::Script::GameCore::Collision::Runner::DamageActor, KemSavromel::CrowdPiece) {}
DESCRIBE(KemSavromel::Script::GameCore::Collision::bianjie, KemSavromel::CrowdPiece) {}
DESCRIBE(KemSavromel::Script::GameCore::Collision::ChangeGameMode, Component) {
    FIELDS(Root, bGameOver)
    ALIAS(friend, friend_)
}
DESCRIBE(KemSavromel::Script::GameCore::Collision::Crowd::CollisionGameOver, Component) {}
DESCRIBE(KemSavromel::Script::GameCore::Collision::Crowd::MoveDoor, Component) {
    FIELDS(LeftPos, RightPos)
    STATE(_alpha, _direction)
}
DESCRIBE(KemSavromel::Script::GameCore::Collision::Crowd::CustomScene::CustomRotate, Component) { FIELDS(Speed) }
DESCRIBE(KemSavromel::Script::GameCore::Collision::Crowd::SplitGroup, Component) {
    STATE(HasSplitActors)
    METHODS(Clear)
}
DESCRIBE(KemSavromel::Script::GameCore::Collision::Crowd::ToSplit, KemSavromel::CrowdPiece) { FIELDS(SplitNum, text, SplitGroup) }
DESCRIBE(KemSavromel::Script::GameCore::Level::EnemyHome, Component) { FIELDS(EnemyNum, text) }
DESCRIBE(KemSavromel::Script::GameCore::Level::Spawnfz, Component) { FIELDS(fz, percent) }

namespace KemSavromel {

static constexpr int StepHere = 300066;  // the text on switches

void xianjingTrigger::Start() {
    CrowdPiece::Start();
    if (buttonText) buttonText->text = TextOf(StepHere);
}
void xianjingTrigger::Enter(Player&) {
    xianjing->xianjingChufa();
    Tweens::LocalMoveZ(Button->transform, -0.1f, 0.1f);
}
void xianjingTrigger::Leave(Player&) {
    Tweens::LocalMoveZ(Button->transform, 0, 0.1f);
    StartRoutine(kem::FunctionLibrary::WaitSecondToDo({xianjing, &xianjingbase::xianjingBack}, time));
}

void dicixianjing::xianjingChufa() { Tweens::LocalMoveY(transform, 0, 0.2f); }
void dicixianjing::xianjingBack() { Tweens::LocalMoveY(transform, -1, 0.2f); }
void dicixianjing::Enter(ActorBase& actor) {
    if (actor.ActorType == ActorType::EnemyActor) actor.Dead();
}

void duanqiaoxianjing::Start() {
    CrowdPiece::Start();
    if (buttonText) buttonText->text = TextOf(StepHere);
}
void duanqiaoxianjing::Fold(float angle, bool open) {
    Tweens::LocalRotateTo(qian, {angle, 0, 0}, 0.3f);
    Tweens::LocalRotateTo(hou, {-angle, 0, 0}, 0.3f);
    buseful = open;
}
void duanqiaoxianjing::Enter(ActorBase& actor) {
    if (!buseful || actor.ActorType != ActorType::EnemyActor) return;
    actor.Dead();
    actor.body->constraints(Freeze::RotationX | Freeze::RotationZ);
    actor.body->useGravity(true);
}
void duanqiaoxianjing::OnTriggerStay(Ref<Collider> c) {  // those who stood on it when it opened
    if (auto actor = ActorOf(c); actor && actor->bLive) Enter(*actor.operator->());
}

void youtong::Start() {
    Vector3 p = transform->position();
    transform->position({p.x, -1, p.z});
}
void youtong::OnTriggerEnter(Ref<Collider> c) {
    if (!c->object->GetComponent<BulletBase>() || --num != 0) return;
    BaoZha();
    object->SetActive(false);
}
void youtong::BaoZha() {
    auto blast = Instantiate(baoZha, transform->position(), transform->rotation(), Run()->transform);
    Tweens::ScaleTo(blast->transform, {2, 2, 2}, 0.5f);
    Destroy(blast, 0.5f);
    if (baoZhaAudio) PlaySound(baoZhaAudio, baoZhaAudio->length() / 2);
    for (auto& near : Physics::OverlapSphere(transform->position(), radius))
        if (auto actor = ActorOf(near)) actor->Dead();
}

void DamageActor::Enter(ActorBase& actor) {
    if (actor.ActorType == ActorType::PlayerActor) actor.Dead();
}

bool& bianjie::Side(Player& crowd) const {
    auto t = crowd.transform;
    return Vector3::Dot(t->right(), transform->position() - t->position()) > 0 ? crowd.canMoveRight : crowd.canMoveLeft;
}

void MoveDoor::Start() { _alpha = Random::Value(); }
void MoveDoor::Update() {
    _alpha += Time::frameTime() * _direction;
    if (_alpha < 0) _direction = 1;
    if (_alpha > 1) _direction = -1;
    transform->position(Vector3::Lerp(LeftPos->position(), RightPos->position(), _alpha));
}

void ToSplit::Start() {
    CrowdPiece::Start();
    text->text = "X" + std::to_string(SplitNum);
}
void ToSplit::Enter(ActorBase& actor) {
    auto& done = SplitGroup->HasSplitActors;
    if (actor.ActorType != ActorType::PlayerActor || done.Contains(Ref(&actor))) return;
    done.Add(Ref(&actor));
    actor.DestroyEvent.Add({SplitGroup, &KemSavromel::SplitGroup::Clear});
    const int before = done.count();
    actor.Split(SplitNum - 1, done);
    auto crowd = Crowd();
    for (int i = before; crowd && i < done.count(); ++i) {
        done[i]->transform->SetParent(crowd->transform);
        crowd->AddActorToFormation(done[i]);
    }
}

void EnemyHome::Awake() { object->layer = LayerByName(LayerName::EnemyHome); }
void EnemyHome::OnCollisionEnter(const Collision& c) {
    auto actor = c.object->GetComponent<ActorBase>();
    if (!IsMember(actor) || !actor->bLive || EnemyNum <= 0) return;
    --EnemyNum;
    text->text = std::to_string(EnemyNum);
    if (EnemyNum == 0) Destroy(object);
    if (Crowd()) Crowd()->RemoveActor(actor);
    Destroy(actor->object);
}

void Spawnfz::Awake() {
    for (float side : {20.f, -20.f}) {
        if (Random::Value() >= percent) continue;
        Vector3 place = transform->position() + transform->up() * ((Random::Value() - 0.5f) * 10) + transform->right() * side;
        Instantiate(fz, place, Quaternion::identity, transform);
    }
}

}
