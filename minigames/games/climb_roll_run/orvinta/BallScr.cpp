#include "minigames/games/climb_roll_run/orvinta/BallScr.h"
#include "engine/animation/tween.h"
#include "engine/math/random.h"
#include "engine/draw/particles.h"
#include "minigames/games/climb_roll_run/orvinta/AIControl.h"
#include "minigames/games/climb_roll_run/orvinta/CameraControl.h"
#include "minigames/games/climb_roll_run/orvinta/ChaDao.h"
#include "minigames/games/climb_roll_run/orvinta/DaoziScr.h"
#include "minigames/games/climb_roll_run/orvinta/Effects.h"
#include "minigames/games/climb_roll_run/orvinta/FirstManager.h"

using namespace engine;

DESCRIBE(Orvinta::BallScr, Component) {
    FIELDS(rig, istan, istinetimezon, istinetime, iszha, qiutype, ball1, ball2, zhappp, doubleeff, douBaoff, isani, chadengji, zhux,
           chadaotimezon, chadaotime, chahca, isflag, iancha)
    VIEWS(Liancha)
    METHODS(Onset, TanShe, BeiZha, HuiFu, Hidebaozha)
}
DESCRIBE(Orvinta::PlayerBallScr, Component) { FIELDS(ball, zhux) }
DESCRIBE(Orvinta::AIBallScr, Component) { FIELDS(ball, zhux) }
DESCRIBE(Orvinta::ChanBall, Component) { FIELDS(isplay) }
DESCRIBE(Orvinta::ComboScr, Component) {
    FIELDS(isspeed, istinetimezon, istinetime, isdon, isani)
    METHODS(ShowCombo)
}

namespace Orvinta {

void BallScr::Awake() {
    isani = (qiutype ? ball1 : ball2)->GetComponent<Animator>();
    (qiutype ? ball2 : ball1)->SetActive(false);
    isani->speed = 0.5f;
    doubleeff->SetActive(false);
    zhappp->SetActive(false);
    Physics::gravity({0, -22, 0});
}
void BallScr::Start() { Hidebaozha(); }
void BallScr::Hidebaozha() { douBaoff->SetActive(false); }

void BallScr::Onset(float chuzhi) {
    transform->position({chuzhi, 2, 0});
    zhux = chuzhi;
    if (chuzhi < 0) transform->eulerAngles({0, 180, 0});
}

// In slow frames, as after loading, the ball would be stabbed by the first knife or fall past it: it waits until that one sticks.
void BallScr::FixedUpdate() {
    constexpr float lowest = 1;
    if (isflag || transform->position().y > lowest) return;
    auto first = zhux > 0 ? Game()->chayidao->_arrdao[0] : Game()->aichayidao->_arrdao[0];
    if (first->transform->position() == first->_mubiao) return;
    transform->position({zhux, lowest, 0});
    rig->velocity({});
}

void BallScr::Update() {
    if (istan && (istinetime += 5 * Time::frameTime()) > istinetimezon) {
        istan = false;
        istinetime = 0;
        rig->useGravity(true);
        TanShe();
    }
    chadaotime += 2 * Time::frameTime();
}

// ---- landing -------------------------------------------------------------------------------------------------------------------

void BallScr::OnTriggerEnter(Ref<Collider> other) {
    auto knife = other->object->GetComponent<DaoziScr>();
    if (iszha || !knife || istan) return;
    knife->TanDong();
    rig->velocity({});
    rig->useGravity(false);
    istan = true;
    isani->Play("jump");
    chadengji = Grade();
}

void BallScr::Liancha(int v) {
    iancha = v;
    chadaotime = 0;
}

int BallScr::Grade() {
    bool first = !std::exchange(isflag, true);
    if (first || chadaotime > chadaotimezon) return 0;
    int quarter = int(4 * chadaotime / chadaotimezon);
    chadaotime = 0;
    iancha = 0;
    return std::max(4 - quarter, 1);
}

// ---- bouncing ------------------------------------------------------------------------------------------------------------------

void BallScr::TanShe() {
    if (zhux > 0) BouncePlayers();
    else BounceAIs();
    iancha = 0;
}

void BallScr::Launch(float speed, bool strong) {
    rig->velocity({0, strong ? speed + 2 * float(chahca) : speed, 0});
    doubleeff->SetActive(strong);
    chahca = strong ? chahca + 1 : 0;
}

void BallScr::BouncePlayers() {
    static constexpr Color bursts[] = {{0.6156f, 0.945f, 0.1294f}, {0, 0.9019f, 1}, {1, 0.8098f, 0.1568f}, {1, 0.2274f, 0.0705f}};
    auto first = Game()->onemanager;
    if (!chadengji) {
        if (!first->isgame) PlaySound(SoundType::tanqi, transform);  // it bounces on behind the result
        first->SetTiankong(Game()->kongzhiqi->tiankonghe);
        return Launch(28, false);
    }
    Game()->_comboscr->ShowCombo(chadengji);
    Game()->camer->Fangda();
    PlaySound(SoundType::qiangtan, transform);
    first->SetTiankongQiang(Game()->kongzhiqi->tiankonghe);
    Launch(43, true);
    douBaoff->SetActive(true);
    auto outer = douBaoff->transform->child(0), inner = outer->child(0)->child(0);
    for (auto& t : {outer, inner}) {
        auto particles = t->GetComponent<ParticleSystem>();
        particles->startColor = particles->startColor2 = bursts[chadengji - 1];
    }
    CallLater("Hidebaozha", 1);
}

void BallScr::BounceAIs() {
    auto ai = Game()->aikongzhi;
    bool strong = AIControl::isAIcombo;
    Launch(strong ? 35 : 25, strong);
    if (strong) ai->PeiZhiKavro();
    AIControl::isAIcombo = Random::Range(0, 100) < LevelData::Getdata().shuanbeilv && !ai->isgameover;
}

// ---- bursting ------------------------------------------------------------------------------------------------------------------

void BallScr::BeiZha(float end_x, float end_y, float end_z) {
    if (zhux > 0) PlaySound(SoundType::zhaqiu, transform);
    doubleeff->SetActive(false);
    istan = false;
    rig->velocity({});
    rig->useGravity(false);
    transform->position({end_x, end_y, end_z});
    iszha = true;
    isani->speed = 1;
    isani->Play("break");
    isani->object->SetActive(false);
    zhappp->SetActive(true);
}

void BallScr::HuiFu() {
    istan = false;
    rig->velocity({});
    rig->useGravity(true);
    transform->position({zhux, transform->position().y + 2, 0});
    iszha = false;
    isani->speed = 0.5f;
    zhappp->SetActive(false);
    isani->object->SetActive(true);
}

// ---- the two sides -------------------------------------------------------------------------------------------------------------

void PlayerBallScr::Start() {
    ball = GetComponent<BallScr>();
    ball->Onset(zhux);
}
void AIBallScr::Start() {
    ball = GetComponent<BallScr>();
    ball->Onset(zhux);
}

void ChanBall::Start() {
    auto ball = Instantiate(Game()->_prefabs->ballobj, transform->parent());
    ball->SetActive(true);
    ball->transform->position(transform->position());
    if (isplay) {
        Game()->qiuqiu = ball->AddComponent<PlayerBallScr>();
        Game()->chayidao->OnsetChadao();
    } else {
        Game()->qiuqiuai = ball->AddComponent<AIBallScr>();
        Game()->aichayidao->object->SetActive(true);
        Game()->aichayidao->OnsetChadao();
    }
}

// ---- labels --------------------------------------------------------------------------------------------------------------------

void ComboScr::Start() {
    Game()->_comboscr = Ref(this);
    Show(0);
}
void ComboScr::Show(int grade) {
    for (int i = 0; i < transform->childCount(); ++i) transform->child(i)->object->SetActive(i + 1 == grade);
}
void ComboScr::ShowCombo(int dengji) {
    if (std::exchange(isani, true)) return;
    Show(dengji);
    transform->localScale(Vector3::one * 0.5f);
    Tweens::ScaleTo(transform, 1.3f, 0.3f).OnComplete([self = Ref(this)] { self->isdon = true; });
}
void ComboScr::Update() {
    if (!isdon || (istinetime += 1.1f * Time::frameTime()) <= istinetimezon) return;
    istinetime = 0;
    isdon = isani = false;
    Show(0);
}

}
