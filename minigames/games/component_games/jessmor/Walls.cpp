/*
 * Decides what happens when the ball meets a wall or a ramp. A wall prepares its colours and
 * feedbacks a few frames after it starts; on a hit it flashes, corrects the ball's direction and
 * then, by its type, kicks the ball or takes a life. Hits on child boxes arrive through relays and
 * run the same handler. A ramp merely sets the ball's state and its permission to rise.
 */
#include "minigames/games/component_games/jessmor/Walls.h"
#include "minigames/games/component_games/jessmor/Feedback.h"
#include "minigames/games/component_games/jessmor/ProgressMgr.h"

DESCRIBE(DezoroRevo::Jessmor::WallType2) { VALUES(Normal, Bounce, Death) }
DESCRIBE(DezoroRevo::Jessmor::JessmorLevel_Wall, trelm::TrelmMono) { FIELDS(follow, wallType) }
DESCRIBE(DezoroRevo::Jessmor::JessmorLevel_Up, trelm::TrelmMono) { FIELDS(tri, tri2) }
DESCRIBE(DezoroRevo::Jessmor::JessmorLevel_Frag, trelm::TrelmMono) {}
DESCRIBE(DezoroRevo::Jessmor::JessmorLevel_SteepHill, trelm::TrelmMono) {}

namespace DezoroRevo::Jessmor {

// Indexed by WallType2, so the rows must stay in the order Normal, Bounce, Death.
static const struct WallLook {
    Color color, emission, flash;
} WallLooks[] = {{{0.88f, 0.88f, 0.88f}, {0.23f, 0.23f, 0.23f}, {0, 0.54f, 0.88f}},
                 {{0.15f, 0.84f, 0.10f}, {0.12f, 0.40f, 0.16f}, {0.89f, 0.39f, 0}},
                 {{0.84f, 0.10f, 0.10f}, {0.53f, 0.07f, 0.07f}, {0.61f, 0, 0.76f}}};

Routine JessmorLevel_Wall::SetUp() {
    for (int frame = 0; frame < 3; ++frame) co_await NextFrame();
    meshRenderer = GetComponent<MeshRenderer>();
    feelPlayer = object->NeedComponent<FeedbackPlayer>();
    flicker = GetComponent<FlickerFeedback>();
    // A FlickerFeedback that is already there keeps its duration and octave; its colour is still
    // replaced below for a known type.
    if (!flicker) {
        flicker = object->AddComponent<FlickerFeedback>();
        flicker->duration = 0.7f;
        flicker->octave = 0.15f;
    }
    if (!GetComponent<ScaleFeedback>()) {
        const auto mmfScale = object->AddComponent<ScaleFeedback>();
        mmfScale->axes = Vector3::up;
        mmfScale->curve = {{{0, 0, 0, 0}, {1, 1, 3, 3}}};  // cubic
        mmfScale->remapZero = 0.3f;
        mmfScale->remapOne = 0;
    }
    for (auto& relay : GetComponentsInChildren<TrelmFunc_OnCollideEnter>())
        relay->onCollideEnter.Add({this, &JessmorLevel_Wall::OnCollisionEnter});

    const auto material = meshRenderer->material();
    // The cast turns a negative number into a huge one, so this one test covers both ends. An
    // unknown type leaves the material as it is.
    if (size_t(wallType) < std::size(WallLooks)) {  // a script may set any number
        const WallLook& look = WallLooks[int(wallType)];
        material->color(look.color);
        material->SetColor("_EmissionColor", look.emission);
        flicker->color = look.flash;
    }
    // Read after the look is applied, so a flash returns to the glow of this type.
    restingGlow_ = material->GetColor("_EmissionColor");
    feelPlayer->Initialization();
}

// A Death wall has no colour flash and returns true even before SetUp is done, so it can hurt from
// the start.
bool JessmorLevel_Wall::Flash() {
    s.Kill();
    if (wallType != WallType2::Death) {
        if (!flicker || !feelPlayer) {
            LogInfo("Jessmor flicker or feelPlayer is null");
            return false;
        }
        auto thereAndBack = [material = meshRenderer->material(), this](const char* property, Color there, Color back) {
            return Tweens::Sequence()
                .Append(Tweens::MaterialTo(material, property, there, 0.2f))
                .Append(Tweens::MaterialTo(material, property, back, 0.7f))
                .SetTarget(object);
        };
        // Two sequences on one property would fight. The way back aims at the stored resting
        // colours, not the current ones, so a hit in mid-flash still ends at rest.
        s2.Kill();
        s = thereAndBack("_Color", flicker->color, flicker->initialColor);
        s2 = thereAndBack("_EmissionColor", JessmorColorMgr::ColorToEmission(flicker->color, 0), restingGlow_);
        flicker->active = false;
    }
    if (feelPlayer) feelPlayer->PlayFeedbacks();
    return true;
}

// Whatever the solver made of it, the ball leaves as a mirror would send it.
static void FixDirection(JessmorLevel_Ball& ball, Vector3 normal) {
    // The solver has already changed the body's velocity, hence last frame's. With (3,0,4) before
    // and normal (0,0,-1), the mirror gives (3,0,-4); a current (0,0,2) points against it and
    // becomes (1.2,0,-1.6), its speed kept.
    const Vector3 mirrored = Vector3::Reflect(ball.lastFrameVelocity, normal), now = ball.rb->velocity();
    if (Vector3::Dot(mirrored, now) >= 0) return;
    ball.rb->velocity(mirrored.normalized() * now.length());
    LogInfo("wrong collide");
}

void JessmorLevel_Wall::OnCollisionEnter(const Collision& collision) {
    if (collision.object->tag != "Player") return;
    PlaySound("ball_strike");
    const auto ball = BallOf(collision.object);
    // Flash runs before the contacts are tested, so a hit without contacts still flashes but does
    // nothing to the ball.
    if (!ball || !Flash() || collision.contacts.empty()) return;
    const ContactPoint& contact = collision.contacts[0];
    // Must come before Bounce, which takes its direction from the corrected velocity.
    FixDirection(*ball, contact.normal);
    if (wallType == WallType2::Bounce) ball->Bounce(ball->rb->velocity().normalized());
    if (follow) ball->SetState(BallState::AlongWall);
    if (wallType == WallType2::Death) return Hurt(*ball);
    PlayEffect("MINI_xiaoqiu_pengzhuang", contact.point);
    PlayPreset(*this, wallType == WallType2::Bounce ? HapticType::SoftImpact : HapticType::LightImpact);
}

void JessmorLevel_Wall::Hurt(JessmorLevel_Ball& ball) const {
    if (ball.lifeCount < 1 || ball.failed || ball.passed) return;
    if (!ball.fired) return;  // another wall has sent it back in this very step
    PlayPreset(*this, HapticType::RigidImpact);
    // The last life is lost without this sound.
    if (ball.lifeCount > 1) PlaySound("Wall_Not_Collision");
    ball.FailOnce();
}

void JessmorLevel_Up::Start() {
    auto lift = [](BallState state) {
        // The handler outlives the call to lift, so it holds its own copy of state.
        return [state](Ref<Collider> other) {
            // The collider may sit on a child, so the ball is looked up on the object that owns
            // the body.
            const auto body = other->attachedBody();
            if (auto ball = body ? BallOf(body->object) : nullptr) {
                ball->canUp = true;
                ball->SetState(state);
            }
        };
    };
    tri->onTriggerEnter.Add(lift(BallState::OnRamp));
    tri2->onTriggerExit.Add(lift(BallState::Normal));
}

void JessmorLevel_Up::OnCollisionStay(const Collision& collision) {
    if (auto ball = BallOf(collision.object)) ball->canUp = true;
}

}
