#include "minigames/games/aim_duel_arena/varrusk/LevelPieces.h"
#include "engine/animation/animator.h"
#include "engine/draw/text-mesh.h"
#include "minigames/games/aim_duel_arena/varrusk/Enemy.h"

using namespace engine;

DESCRIBE(Varrusk::FixedFollowCamera, kits::FollowCamera) { VIEWS(Ins) }
DESCRIBE(Varrusk::BoardType) { VALUES(None, Success, KillEnemiesAbove, Fail) }
DESCRIBE(Varrusk::Board, Component) {
    FIELDS(type, lastBoard, bounds, constAddForceY)
    STATE(halfWidths, cellTrans)
    METHODS(Init, ChangeBoardType)
}
DESCRIBE(Varrusk::AirDuct, Component) {}
DESCRIBE(Varrusk::Direction, Component) {
    FIELDS(BossFlag, HorizantalFlag)
    STATE(followX, leftX, rightX, leftAbsFlag, bossVerticalFlag)
}
DESCRIBE(Varrusk::Thorn, Component) {
    STATE(flag)
    METHODS(Arm)
}
DESCRIBE(Varrusk::Heart, Component) { STATE(destroyFlag) }
DESCRIBE(Varrusk::Explosion, Component) {
    STATE(deadFlag)
    METHODS(BoomExplosion)
}
DESCRIBE(Varrusk::WallClock, Component) {
    FIELDS(fallTrans, gan)
    STATE(breakFlag, initGan)
    METHODS(TriggerRope)
}

namespace Varrusk {

constexpr float Blast = 8;  // how far a barrel reaches

static bool IsGun(const Ref<Collider>& c) { return c->object->tag == GunCore; }
static bool IsCore(const Ref<Collider>& c) { return IsGun(c) && c->name() == "centerCube"; }

void FixedFollowCamera::Start() {
    FollowCamera::Start();
    offset = Vector3::up;
}

// ---- boards --------------------------------------------------------------------------------------------------------------------

void Board::Start() {
    cellTrans = transform->child(2);
    halfWidths = 0.6f * cellTrans->localScale().x;
    Init();
}

void Board::Init() {
    const struct {
        std::string text;
        Color color;
    } looks[] = {{"", Color::white},
                 {VarruskEnter::SuccessTitle, {0.072f, 0.566f, 0.0914f}},
                 {VarruskEnter::KillEnemiesAboveTitle, {0.2f, 0.73f, 0.83f}},
                 {VarruskEnter::FailTitle, {0.83f, 0.11f, 0}}};
    auto& look = looks[Clamp(int(type), 0, 3)];
    GetComponentInChildren<TextMesh>()->text = look.text;
    GetComponentInChildren<MeshRenderer>()->material()->color(look.color);
}

void Board::Update() {
    auto gun = Root()->Gun;
    if (!gun || type == BoardType::None) return;
    Vector3 way = gun->transform->position() - cellTrans->position();
    if (std::abs(way.y) >= 2 || std::abs(way.x) > halfWidths) return;
    if (type == BoardType::Fail) return Root()->GameFail();
    if (type == BoardType::Success) return Root()->GameSuccess();
    auto body = gun->GetComponent<RigidBody>();
    float speed = body->velocity().y, push = speed <= constAddForceY ? constAddForceY - speed : constAddForceY;
    body->AddForce({0, push * bounds * Force() * 5, 0}, ForceMode::Impulse);
    PlaySound(SoundType::Rebound, transform);
}

void Board::ChangeBoardType() {
    if (lastBoard) {
        type = BoardType::Success;
        Init();
    } else {
        Root()->RemoveBoard(Ref(this));
        Destroy(object);
    }
}

// ---- wind and camera -----------------------------------------------------------------------------------------------------------

void AirDuct::Start() {
    auto wind = Instantiate(Root()->windEffect, transform->child(0))->transform;
    wind->localScale(Vector3::one * 0.5f);
    wind->localPosition({-0.006f, 0, 0});
    wind->localEulerAngles({90, 0, 0});
}

void AirDuct::OnTriggerEnter(Ref<Collider> other) {
    if (IsCore(other)) other->attachedBody()->AddForce(transform->right() * 30 * Force() * 5, ForceMode::Impulse);
}

void Direction::Start() {
    leftX = transform->Find("leftCenter")->position().x;
    rightX = transform->Find("rightCenter")->position().x;
}

void Direction::OnTriggerEnter(Ref<Collider> other) {
    if (!IsCore(other)) return;
    Root()->RemoveDirction();
    auto eye = FixedFollowCamera::Ins();
    float at = eye->transform->position().x, gun = other->transform->parent()->position().x, middle = transform->position().x;
    if (!BossFlag) {
        if (std::abs(at - leftX) < std::abs(at - rightX)) leftX = std::min(leftX, at);
        else rightX = std::max(rightX, at);
    } else if (HorizantalFlag) {
        leftAbsFlag = leftX < middle ? gun >= middle : gun > middle;
        followX = true;
    }
    eye->freazeX = false;
}

void Direction::OnTriggerExit(Ref<Collider> other) {
    if (!IsCore(other) || (BossFlag && HorizantalFlag)) return;
    if (BossFlag) {
        FixedFollowCamera::Ins()->freazeX = false;
        bossVerticalFlag = other->transform->parent()->position().y >= transform->position().y;
        if (!bossVerticalFlag) return;
    }
    followX = true;
}

void Direction::LateUpdate() {
    if (!followX) return;
    float at = FixedFollowCamera::Ins()->transform->position().x;
    bool stays = BossFlag ? (leftAbsFlag || bossVerticalFlag) && std::abs(at - leftX) < 0.03f : at > rightX || at < leftX;
    if (!stays) return;
    followX = leftAbsFlag = bossVerticalFlag = false;
    FixedFollowCamera::Ins()->freazeX = true;
}

// ---- thorns and hearts ---------------------------------------------------------------------------------------------------------

void Thorn::OnTriggerEnter(Ref<Collider> other) {
    if (!flag || !IsGun(other)) return;
    flag = false;
    EventMgr::ExecuteEvent("TriggerGun", {-1});
    CallLater("Arm", 1);
}

void Heart::OnTriggerEnter(Ref<Collider> other) {
    if (destroyFlag || !IsGun(other)) return;
    EventMgr::ExecuteEvent("TriggerGun", {1});
    LogInfo("加血******显示加血效果");
    Destroy(object);
    destroyFlag = true;
}

// ---- barrels and clocks --------------------------------------------------------------------------------------------------------

void Explosion::Start() {
    auto glow = Instantiate(Root()->explosionPutEffect, transform->child(0))->transform;
    glow->localScale(Vector3::one);
    glow->localPosition({0, 0.48f, 0.035f});
}

void Explosion::BoomExplosion() {
    if (std::exchange(deadFlag, true)) return;
    EventMgr::ExecuteEvent("AimOver");
    Vector3 centre = transform->position();
    for (auto& enemy : Root()->GetAroundEnemy(centre, Blast)) {
        if (auto body = enemy->GetComponent<RigidBody>()) body->AddExplosionForce(Force() * 500, centre, Blast);
        enemy->GetComponent<Enemy>()->OnExplosion();
    }
    Root()->ExplosionEffect(centre);
    PlaySound(SoundType::Explosion, transform);
    transform->localScale(Vector3::zero);
    GetComponent<Collider>()->enabled(false);
    transform->child(0)->object->SetActive(false);
    Destroy(object, 2);
}

void WallClock::TriggerRope(Vector3 triggerPos) {
    if (std::exchange(breakFlag, true)) return;
    if (auto swing = GetComponent<Animator>()) swing->enabled(false);
    EventMgr::ExecuteEvent("AimOver");
    auto body = gan->GetComponent<RigidBody>();
    body->isKinematic(false);
    body->constraints(Freeze::None);
    gan->object->tag = CutRod;

    Vector3 at = gan->position(), size = gan->localScale();
    float cut = std::abs(at.y - triggerPos.y);
    initGan = Instantiate(gan->object, {at.x, triggerPos.y, at.z}, gan->rotation(), transform)->transform;
    initGan->localScale({size.x, cut + size.y, size.z});
    gan->localScale({size.x, -cut, size.z});
    CancelCalls();
    fallTrans->object->NeedComponent<RigidBody>();
    for (Ref<Object> piece : List<Ref<Object>>{initGan->object, gan->object, Ref(this)}) Destroy(piece, 1.5f);
}

}
