/*
 * Makes, paints, watches and destroys the small balls, and lets big ones burst into them. New
 * balls come from Born and door copies from FunctionDoorBornBall; both end in BallFac's ballList,
 * and Count then raises the total and publishes UPDATE_BALL_NUM. A ball's colour is an index into
 * matList, which PlayBurst uses too, so bursts match their ball. A big ball waits for
 * BIG_BALL_EXPLODE, swells, hands its balls to the factory over several frames, and then publishes
 * TEAR_ROPE_EVENT.
 */
#include "minigames/games/rope_and_water/lumbrisk/Balls.h"
#include "engine/draw/particles.h"
#include "engine/math/random.h"
#include "engine/math/usable.h"

using namespace engine;

DESCRIBE(Lumbrisk::BallTrigger, kits::DoorBall) {
    FIELDS(circleCollider2D, trailRenderer, ashCtrl, selfColorIndex)
    STATE(isExplosion, isInContainer)
    METHODS(SetMaterial, SetColor, SetColliderRadius, SetBlackBall, AddFunctionObj, RemoveFunctionObj, IsContainsFunctionObj)
}
DESCRIBE(Lumbrisk::BallFac, Component) {
    FIELDS(scaleList, matList, ballPrefab, checkMoveDis)
    STATE(ballList, totalBallNum)
    VIEWS(Instance)
    METHODS(BeginBornBall, BigBallBornBall, FunctionDoorBornBall, ReleaseBall, ClearAllBall, BallsHaveMove, RandomEuler, RandomPosZ)
    METHOD(HideBall, [](Ref<Self> fac, Ref<SceneObject> go) { fac->ReleaseBall(go); })
}
DESCRIBE(Lumbrisk::BallSpawner, Component) {
    // Given by signature, as the bare name would be ambiguous between the two overloads.
    OVERLOAD(StartBornBall, void(int))
    OVERLOAD(StartBornBall, void(int, Ref<Transform>))
}
DESCRIBE(Lumbrisk::BigBallCtrl, Component) {
    FIELDS(bigScale, bigTime, colliderScale)
    STATE(bornBallNum, isNeedExplode)
    METHODS(BigBallExplode, SetColliderStatus, SetFailTip)
}
DESCRIBE(Lumbrisk::AshCtrl, Component) { FIELDS(initScale, scaleTime, delayTime, scaleVal, actionTime) }

namespace Lumbrisk {

// The dying() test keeps two triggers that meet a ball in the same frame from both acting on it
// once the first has released it.
Ref<BallTrigger> BallOf(const Ref<Component>& part) {
    return !part->object->dying() && part->object->name() == BallTrigger::Name ? part->GetComponent<BallTrigger>() : nullptr;
}

int BallLayers() { return LayerMask({"L12", "L13"}); }

void PlayBurst(Ref<SceneObject> burst, int color) {
    for (auto& particles : burst->GetComponentsInChildren<ParticleSystem>()) {
        particles->startColor = BallFac::Instance()->matList[color]->color();
        particles->Stop();
        particles->Play();
    }
}

// ---- a ball --------------------------------------------------------------------------------------------------------------------

constexpr float TrailEndAlpha = 0.5f, TrailStretch = 1.5f;

// The prefab's widths suit a ball of scale 1: at scale 0.5 a width of 0.2 becomes 0.1. A copy made
// by a door takes over the scaled width, and a second pass would leave it 0.05.
void BallTrigger::Start() {
    if (!doorList.empty()) return;  // a copy, whose trail is right already
    const float size = transform->localScale().x;
    trailRenderer->startWidth *= size;
    trailRenderer->endWidth *= size;
    trailRenderer->time *= TrailStretch;
}

// Contact between balls passes the bomb mark on and stays silent. The mark is or-ed in, so an
// unmarked ball cannot clear it.
void BallTrigger::OnCollisionEnter2D(const Collision2D& hit) {
    if (auto ball = hit.object->GetComponent<BallTrigger>()) {
        ball->isExplosion |= isExplosion;
        return;
    }
    if (m_recordList.Contains(hit.object)) return;
    m_recordList.Add(hit.object);
    // Born takes the scale unchanged from scaleList, so an exact search finds it: the second entry
    // gives HitSound + 1. A scale that is not in the list gives no sound.
    const int size = BallFac::Instance()->scaleList.IndexOf(transform->localScale().x);
    if (size >= 0 && size < 3) SoundMgr::Instance()->PlayAudio(HitSound + size);
}

void BallTrigger::SetMaterial(Ref<Material> mat, int colorIndex) {
    meshRenderer->sharedMaterial(mat);
    SetTrail(mat->color());
    selfColorIndex = colorIndex;
}

// Writes through material(), not into the shared one: SetMaterial hands out matList's own entries,
// which other balls wear and PlayBurst reads.
void BallTrigger::SetColor(Color color, int colorIndex) {
    meshRenderer->material()->color(color);
    SetTrail(color);
    selfColorIndex = colorIndex;
}

void BallTrigger::SetTrail(Color color) {
    trailRenderer->startColor(color);
    trailRenderer->endColor({color.r, color.g, color.b, TrailEndAlpha});
}

// The collider goes first, so the burning ball no longer pushes others. Enabling ashCtrl runs its
// OnEnable, whose animation ends by destroying the object.
void BallTrigger::SetBlackBall() {
    circleCollider2D->enabled(false);
    trailRenderer->enabled(false);
    meshRenderer->material()->color(Color::black);
    ashCtrl->enabled(true);
}

// Keeps the side and changes the distance: z of -0.6 with depth 0.2 becomes -0.2. A z of exactly 0
// counts as behind.
void BallTrigger::MoveToDepth(float depth) {
    auto place = transform->position();
    place.z = place.z < 0 ? -depth : depth;
    transform->position(place);
}

void BallTrigger::AddFunctionObj(Ref<SceneObject> obj) {
    if (!m_triggerObjList.Contains(obj)) m_triggerObjList.Add(obj);
}

// The full size is read before the ball is shrunk. With the defaults, a ball of 0.4 drops to 0.2,
// grows back to 0.4 in 0.1 s, waits 0.1 s, jumps to scaleVal and shrinks to nothing in 2 s.
void AshCtrl::OnEnable() {
    const Vector3 size = Vector3::one * transform->localScale().x;
    transform->localScale(transform->localScale() * initScale);
    m_tween = Tweens::Sequence()
                  .Append(Tweens::ScaleTo(transform, size, scaleTime))
                  .AppendInterval(delayTime)
                  .AppendCallback([self = Ref(this)] { self->transform->localScale(Vector3::one * self->scaleVal); })
                  .Append(Tweens::ScaleTo(transform, Vector3::zero, actionTime))
                  .OnComplete([gone = object] { Destroy(gone); });
}

// ---- the factory ---------------------------------------------------------------------------------------------------------------

constexpr int MostAtOnce = 1000;
constexpr float Spread = 0.25f, Height = 1, Depth = 0.2f;  // where a stage's balls begin
constexpr float BurstSpread = 0.1f, BurstDepth = 0.6f;     // and those out of a big one
constexpr float BurstForce = 5000;

Vector3 BallFac::RandomEuler() { return {Random::Range(0.f, 360.f), Random::Range(0.f, 360.f), Random::Range(0.f, 360.f)}; }
Vector3 BallFac::RandomPosZ() { return {0, 0, Random::Range(-Spread, Spread)}; }

// The parity of number picks side and layer together: even is in front on L12, odd behind on L13.
// Callers pass their loop index, which splits a batch in halves.
Ref<BallTrigger> BallFac::Born(Vector3 place, int number, float depth) {
    const bool front = number % 2 == 0;
    auto object = Instantiate(ballPrefab, place + Vector3(0, 0, front ? -depth : depth), Quaternion::identity, transform);
    // BallOf knows a ball by this name; without it doors, cups and the bucket would ignore the
    // ball.
    object->name(BallTrigger::Name);
    object->layer = LayerByName(front ? "L12" : "L13");
    object->transform->localScale(Vector3::one * scaleList[Random::Range(0, scaleList.count())]);
    auto ball = object->GetComponent<BallTrigger>();
    // Only its look: the circle of a body that is turned out of its plane would be smaller.
    ball->meshRenderer->transform->localEulerAngles(RandomEuler());
    const int color = Random::Range(0, matList.count());
    ball->SetMaterial(matList[color], color);
    // BallsHaveMove compares with this. Left at 0, it would report a move at the first look for a
    // ball that was born elsewhere and lies still.
    ball->checkedHeight = place.y;
    ballList.Add(ball);
    return ball;
}

// Scatters the balls up to 1 above the point and 0.25 to either side, with the tighter collider
// radius that balls have in cups.
void BallFac::BeginBornBall(Ref<Transform> tran, int cnt) {
    for (int i = 0; i < Bounded(cnt, MostAtOnce); ++i) {
        const float y = Random::Range(0.f, Height), x = Random::Range(-Spread, Spread);
        Born(tran->position() + Vector3(x, y), i, Depth)->SetColliderRadius(GameMgr::Instance()->inContainerRadius);
    }
    Count(cnt);
}

void BallFac::BigBallBornBall(int cnt, Vector3 point) {
    for (int i = 0; i < Bounded(cnt, MostAtOnce); ++i) {
        const float y = Random::Range(-BurstSpread, BurstSpread), x = Random::Range(-BurstSpread, BurstSpread);
        auto ball = Born(point + Vector3(x, y), i, BurstDepth);
        const float angle = Random::Range(0.f, 2 * Pi);
        // Cosine and sine give a direction of length 1, so the push is equally strong whatever the
        // angle. It acts at the burst's centre, not the ball's, and so can set the ball spinning
        // as well.
        ball->GetComponent<RigidBody2D>()->AddForceAtPosition(Vector2(std::cos(angle), std::sin(angle)) * BurstForce, point);
    }
    Count(cnt);
}

// The passing ball itself stays, so cnt is the number of extra ones. Copies take over its doors,
// or the door they appear in would multiply them again.
void BallFac::FunctionDoorBornBall(int cnt, Ref<BallTrigger> functionBall, Ref<Template> fx) {
    for (int i = 0; i < Bounded(cnt, MostAtOnce); ++i) {
        auto ball = Instantiate(functionBall, transform);
        ball->name(BallTrigger::Name);
        ball->transform->position(functionBall->transform->position());
        ball->AddParentDoor(functionBall->doorList);
        ball->checkedHeight = functionBall->checkedHeight;
        ballList.Add(ball);
        PlayBurst(Instantiate(fx, ball->transform), ball->selfColorIndex);
    }
    Count(cnt);
}

// The ball leaves the list at once, ahead of the destruction, because FunctionDoor::Reduce tests
// right afterwards whether the list is empty. totalBallNum stays, as it counts balls made.
void BallFac::ReleaseBall(Ref<SceneObject> go) {
    std::erase_if(ballList, [&](auto& ball) { return ball->object == go; });
    Destroy(go);
}

void BallFac::ClearAllBall() {
    for (auto& ball : std::exchange(ballList, {})) Destroy(ball->object);
    totalBallNum = 0;
    onLooseBar = false;
}

constexpr float LeastMoveOnLooseBar = 0.1f;

// Looks at height alone, so rolling sideways is no move. With checkMoveDis at 0.01, a fall from 2
// to 1.985 counts, but not while onLooseBar raises the limit to 0.1.
bool BallFac::BallsHaveMove() {
    const float least = onLooseBar ? LeastMoveOnLooseBar : checkMoveDis;
    bool moves = false;
    for (auto& ball : ballList) {
        const float height = ball->transform->position().y;
        moves |= !ball->isInContainer && std::fabs(height - ball->checkedHeight) > least;
        // Stored for balls in cups too, and the loop does not stop at the first mover; otherwise
        // the next call would compare with heights older than the last look.
        ball->checkedHeight = height;
    }
    return moves;
}

// Adds first, so that a listener who reads totalBallNum finds the new total.
void BallFac::Count(int more) {
    totalBallNum += more;
    MainCtxEvtManager::PubEvt(MainEventDefine::UPDATE_BALL_NUM, {});
}

// ---- big balls -----------------------------------------------------------------------------------------------------------------

constexpr float FlashTime = 0.25f;

// Shows color at once and again at 0.5 s, usual at 0.25 s and 0.75 s, so it ends on usual. paint
// does not colour by itself but returns the callback that does.
Tween Flash(Ref<Renderer> renderer, Color color, Color usual) {
    auto paint = [material = renderer->material()](Color c) { return [=] { material->color(c); }; };
    paint(color)();
    return Tweens::Sequence()
        .AppendInterval(FlashTime)
        .AppendCallback(paint(usual))
        .AppendInterval(FlashTime)
        .AppendCallback(paint(color))
        .AppendInterval(FlashTime)
        .AppendCallback(paint(usual))
        .SetUnscaled()
        .SetTarget(renderer);
}

void BigBallCtrl::OnEnable() {
    m_initColor = GetComponent<MeshRenderer>()->material()->color();
    Solid(false);
    Hear(true, MainEventDefine::BIG_BALL_EXPLODE, {this, &BigBallCtrl::BigBallExplode});
}

void BigBallCtrl::Solid(bool on) {
    GetComponent<CircleCollider2D>()->enabled(on);
    GetComponent<RopeCollider>()->enabled(on);
}

// Kills a flash that still runs, so two do not mix. The way back leads to m_initColor, since the
// present colour may be the red of that flash.
void BigBallCtrl::SetFailTip() {
    m_flash.Kill();
    m_flash = Flash(GetComponent<MeshRenderer>(), Color::red, m_initColor);
}

// The event reaches each active big ball, but just those marked by isNeedExplode swell. Update
// starts to let balls out when the swelling is complete.
void BigBallCtrl::BigBallExplode(Value) {
    if (!isNeedExplode) return;
    GetComponent<CircleCollider2D>()->radius(colliderScale);
    Tweens::ScaleTo(transform, bigScale, bigTime).OnComplete([self = Ref(this)] { self->m_isBorn = true; });
}

// Spreads the birth over frames: 50 balls come as 20, 20 and 10. With bornBallNum at 0 it finishes
// in the first frame. The ropes are told to tear after the last ball is out.
void BigBallCtrl::Update() {
    if (!m_isBorn) return;
    const int now = std::min(m_everyNum, bornBallNum - m_count);
    BallFac::Instance()->BigBallBornBall(now, transform->position());
    m_count += now;
    if (m_count < bornBallNum) return;
    m_isBorn = false;
    object->SetActive(false);
    MainCtxEvtManager::PubEvt(MainEventDefine::TEAR_ROPE_EVENT, {});
    SoundMgr::Instance()->PlayAudio(BurstSound);
}

}
