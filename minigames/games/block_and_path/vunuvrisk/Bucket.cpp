/*
 * Counts the balls that reach the bucket and ends the level from there. Each new arrival raises a
 * count that never falls, while a separate list follows the balls lying inside; the count decides
 * a win, the list a loss. When the list outgrows fillNum, the fill trigger asks over the event
 * manager, the drain hands its oldest ball back to BallFac, and a second event lets the fill
 * trigger forget that ball. Once m_isOver is set, neither outcome can be declared again here,
 * though splashes, shakes and draining go on.
 */
#include "minigames/games/block_and_path/vunuvrisk/Bucket.h"
#include "engine/draw/particles.h"

using namespace engine;

DESCRIBE(VuNuvrisk::FillTrigger, Component) {
    FIELDS(fillNum, numTxt, WaveDurTime, WaveRangeValue, WaveTimes)
    STATE(m_count, m_ballList)
    METHODS(RemoveBall, FailCallback, ShakeBucket, PlayFailFx)
}
DESCRIBE(VuNuvrisk::DestroyTrigger, Component) {
    STATE(m_ballList)
    METHODS(DestroyBall)
}

namespace VuNuvrisk {

constexpr Vector3 EffectPlace(0, 0.8f, 0);
constexpr float SplashScale = 0.7f;

// Holds the event and handler pairs once for both adding and removing, so that OnDestroy takes
// away just what Start added.
void FillTrigger::Listen(auto change) {
    change(MainEventDefine::REMOVE_BALL_EVENT, MainCtxEvtManager::ObjHandler(this, &FillTrigger::RemoveBall));
    change(MainEventDefine::GAME_RESUT_EVENT, MainCtxEvtManager::ObjHandler(this, &FillTrigger::FailCallback));
    change(MainEventDefine::UPDATE_BALL_NUM, MainCtxEvtManager::Handler(this, &FillTrigger::FailWithoutOthers));
}

void FillTrigger::Start() {
    Listen([](auto name, auto handler) { MainCtxEvtManager::AddEvtListener(name, handler); });
    numTxt->fontSize = GameMgr::Instance()->counterTxtFontSize;
    // Every shake swings around this angle and ends on it, so it has to be read before the first
    // shake.
    m_origineRot = transform->parent()->localEulerAngles();
    UpdateNumTxt();
}

void FillTrigger::OnDestroy() {
    Listen([](auto name, auto handler) { MainCtxEvtManager::RemoveEvtListener(name, handler); });
}

void FillTrigger::UpdateNumTxt() { numTxt->text = Format("{}/{}", m_count, GameMgr::Instance()->curLevelTargetNum); }

void FillTrigger::OnTriggerEnter(Ref<Collider> other) {
    auto ball = BallOf(other);
    if (!ball) return;
    // A ball can touch the trigger again while it lies here; only its first entry counts.
    if (!m_ballList.Contains(ball)) {
        m_ballList.Add(ball);
        ++m_count;
        UpdateNumTxt();
        if (m_count >= GameMgr::Instance()->curLevelTargetNum && !m_isOver) {
            // m_isOver must be set before the loss check below. With a target of 30 and just 30
            // balls alive, all in the bucket, that check would otherwise turn the win into a loss.
            End(true);
            MainCtxEvtManager::PubEvt(MainEventDefine::GAME_RESUT_EVENT, 1);
        }
        FailWithoutOthers();
    }
    // Asks for one ball per arrival: with fillNum 40, the 41st brings the list back to 40. If the
    // drain has none to give, the list stays too long until a later arrival asks again.
    if (m_ballList.count() > fillNum) MainCtxEvtManager::PubEvt(MainEventDefine::DESTROY_BALL_EVENT);
    ShakeBucket();
    Splash();
}

// All that are left lie here, and they are too few. It is also asked when a door has taken the last ball outside.
void FillTrigger::FailWithoutOthers() {
    // An empty bucket is no loss here; when no ball is left at all, the door that took the last
    // one ends the level.
    if (m_isOver || m_ballList.empty() || m_ballList.count() != BallFac::Instance()->ballList.count()) return;
    End(false);
    PlayFailFx();
}

void FillTrigger::End(bool won) {
    m_isOver = true;
    VuNuvriskEnter::Instance()->EndSoon(won, Ref(this));
}

// Answers the 0 that a door publishes. A loss found by the bucket itself isn't published, so
// FailWithoutOthers starts the effect directly.
void FillTrigger::FailCallback(Value data) {
    if (data.number() == 0) PlayFailFx();
}

void FillTrigger::RemoveBall(Value ball) {
    // Compares scene objects, because the event carries the ball's object and not its BallTrigger.
    // m_count stays, so a drained ball still counts towards the target.
    std::erase_if(m_ballList, [gone = ball.If<Ref<SceneObject>>()](auto& b) { return gone && b->object == *gone; });
}

// ---- effects -------------------------------------------------------------------------------------------------------------------

void FillTrigger::PutEffect(Ref<Template> effect, float scale) {
    m_fx = Instantiate(effect, transform->parent());
    m_fx->transform->localPosition(EffectPlace);
    m_fx->transform->localScale(Vector3::one * scale);
}

void FillTrigger::Splash() {
    if (!m_fx)
        return VuNuvriskEnter::Instance()->LoadPrefab("bucketfx", [self = Ref(this)](Ref<Template> effect) {
            // More balls may arrive before the prefab does, each asking for it; the second look at
            // m_fx keeps a single splash.
            if (self && !self->m_fx) self->PutEffect(effect, SplashScale);
        });
    // Switching the object off and on and restarting its particles plays the same splash anew for
    // each ball, without another copy.
    m_fx->SetActive(false);
    m_fx->SetActive(true);
    for (auto& particles : m_fx->GetComponentsInChildren<ParticleSystem>()) {
        particles->Stop();
        particles->Play();
    }
}

void FillTrigger::PlayFailFx() {
    VuNuvriskEnter::Instance()->LoadPrefab("fx_grenade_explosive_smoke_01", [self = Ref(this)](Ref<Template> effect) {
        if (!self) return;
        self->PutEffect(effect, 1);
        SoundMgr::Instance()->PlayAudio(LostSound);
    });
}

void FillTrigger::ShakeBucket() {
    // A shake that is under way isn't restarted, so a stream of balls can't hold the bucket at the
    // start of its swing.
    if (!std::exchange(m_isAction, true)) StartRoutine(BucketShake(WaveDurTime, WaveRangeValue, WaveTimes));
}

Routine FillTrigger::BucketShake(float duration, float magnitude, int times) {
    auto bucket = transform->parent();
    const float period = duration / times;
    for (float t = 0; t < duration; t += Time::frameTime()) {
        // A sine that dies away in a straight line. With 0.5 seconds, 2 times and 4 degrees, a
        // period is 0.25 seconds; at 0.0625 the sine is 1 and the swing 4 * 0.875 = 3.5 degrees.
        const float swing = std::sin(std::fmod(t, period) / period * 2 * Pi) * magnitude * (1 - t / duration);
        bucket->localEulerAngles(m_origineRot + Vector3(0, 0, swing));
        co_await NextFrame();
    }
    // The last frame seldom lands on zero swing, so the rest angle is set outright.
    bucket->localEulerAngles(m_origineRot);
    m_isAction = false;
}

// ---- the drain -----------------------------------------------------------------------------------------------------------------

void DestroyTrigger::Start() {
    MainCtxEvtManager::AddEvtListener(MainEventDefine::DESTROY_BALL_EVENT, MainCtxEvtManager::Handler(this, &DestroyTrigger::DestroyBall));
}

void DestroyTrigger::OnDestroy() {
    MainCtxEvtManager::RemoveEvtListener(MainEventDefine::DESTROY_BALL_EVENT,
                                         MainCtxEvtManager::Handler(this, &DestroyTrigger::DestroyBall));
}

void DestroyTrigger::OnTriggerEnter(Ref<Collider> other) {
    if (auto ball = BallOf(other); ball && !m_ballList.Contains(ball)) m_ballList.Add(ball);
}

void DestroyTrigger::DestroyBall() {
    if (m_ballList.empty()) return;
    auto ball = m_ballList.Take(0);
    // The ball leaves BallFac's live list before the bucket hears of it. HideBall leaves
    // totalBallNum alone, so draining doesn't lower the number on the screen.
    BallFac::Instance()->HideBall(ball);
    MainCtxEvtManager::PubEvt(MainEventDefine::REMOVE_BALL_EVENT, ball->object);
}

}
