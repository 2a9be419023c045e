#include "minigames/games/line_drawing/meridole/MonsterMove.h"
#include "engine/draw/renderer.h"

using namespace engine;

DESCRIBE(Meridole::GSDir) { VALUES(None, Up, Down, Left, Right) }
DESCRIBE(Meridole::MonsterMove, Component) {
    FIELDS(index, speed, force, gostraight, bFire, GoDir)
    STATE(RB, Anim, Temp, bonfire)
    VIEWS(canMove)
}
DESCRIBE(Meridole::GetPath, Component) {
    ORDER(-1)  // the attackers look at it when they start
    VIEWS(wayPoint)
}
DESCRIBE(Meridole::playerpos, Component) { METHODS(transPos) }
DESCRIBE(Meridole::WallMove, Component) { FIELDS(Type) }
DESCRIBE(Meridole::InfinityWater, Component) {
    FIELDS(faucet, Wall, Ftimes)
    STATE(ftime, btemp)
}
DESCRIBE(Meridole::MonsterClear, Component) {}

namespace Meridole {

constexpr float Arrived = 0.35f, NearCouple = 1;
constexpr float PushesPerSecond = 60;  // of the full force, whatever the screen's rate

static Vector3 Along(GSDir direction) {
    static constexpr Vector3 ways[] = {{}, {0, 0, 1}, {0, 0, -1}, {-1, 0, 0}, {1, 0, 0}};
    return ways[int(direction)];
}

// ---- attackers -------------------------------------------------------------------------------------------------------------------

void MonsterMove::Start() {
    RB = GetComponent<RigidBody>();
    Anim = GetComponent<Animator>();
    Run(false);
    Aim();
}

void MonsterMove::Run(bool runs) {
    if (!Anim) return;
    Anim->SetBool("Run", runs);
    Anim->SetBool("Stand", !runs);
}

void MonsterMove::FixedUpdate() {
    if (!RB) return;
    if (root->over()) {
        Run(false);
        Destroy(RB);
    }
    if (!root->canMove()) return;
    if (!std::exchange(going_, true)) SetOff();
    if (bFire) OnFire();
    else if (gostraight) StraightMove();
    else Moving(1);
}

void MonsterMove::SetOff() {
    Run(true);
    RB->useGravity(true);
}

void MonsterMove::Aim() { Temp = (root->wayPoint[index]->position() - transform->position()).normalized(); }

void MonsterMove::Go(Vector3 way, float share, ForceMode mode) {
    const float seconds = Time::frameTime();
    transform->position(transform->position() + way * (speed * share * seconds));
    RB->AddForce(way * (force * (mode == ForceMode::Force ? share : 1) * PushesPerSecond * seconds), mode);
    transform->forward(way);
}

void MonsterMove::Moving(float share) {
    const Vector3 way{Temp.x, 0, Temp.z};
    Go(way, share);
    if (Vector3::Distance(transform->position(), root->wayPoint[index]->position()) < Arrived) {
        index = std::min(index + 1, root->wayPoint.count() - 1);
        Aim();
    }
    const Vector3 now = RB->velocity();
    if (std::fabs(now.x) > std::fabs(Temp.x) || std::fabs(now.z) > std::fabs(Temp.z)) RB->velocity({Temp.x, 0, Temp.z});
}

void MonsterMove::StraightMove() {
    const Vector3 left = root->wayPoint.Last()->position() - transform->position();
    if (std::fabs(left.x) <= NearCouple && std::fabs(left.z) <= NearCouple) return Moving(0.5f);
    Aim();
    if (GoDir == GSDir::None) return;
    Go(Along(GoDir), 0.5f);
    if (RB->velocity().z >= 1) RB->velocity(Along(GoDir));
}

void MonsterMove::OnFire() {
    if (!bonfire && GoDir != GSDir::None) Go(Along(GoDir), 0.5f, ForceMode::Impulse);
}

void MonsterMove::OnCollisionEnter(const Collision&) {
    if (!bFire) Aim();
    if (root->canMove()) Hit();
}

// Its first child is the effect. Balls burst.
void MonsterMove::Hit() {
    bonfire = true;
    transform->child(0)->object->SetActive(true);
    if (object->tag != "tag2") return;
    GetComponent<MeshRenderer>()->enabled(false);
    GetComponent<SphereCollider>()->enabled(false);
}

// ---- the path --------------------------------------------------------------------------------------------------------------------

void GetPath::Start() {
    root->wayPoint = transform->children();
    root->GetComponentInChildren<playerpos>()->transPos();
}

void playerpos::transPos() { transform->children().Last()->position(root->wayPoint.Last()->position()); }

// ---- other pieces ----------------------------------------------------------------------------------------------------------------

void WallMove::Update() {
    if (root->canMove()) transform->position(transform->position() + Along(Type) * Time::frameTime());
}

void InfinityWater::FixedUpdate() {
    btemp = btemp || root->canMove();
    if (!btemp || ++ftime <= Ftimes) return;
    ftime = 0;
    Wall->object->SetActive(false);
    Instantiate(faucet, transform)->transform->localPosition({});
}

void MonsterClear::OnCollisionEnter(const Collision& hit) {
    if (hit.object->tag == "tag1") Destroy(hit.object);
}

}
