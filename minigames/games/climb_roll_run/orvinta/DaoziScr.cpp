/*
 * Moves a knife from waiting to stuck to pulled out, supplies the level's knives and sparks, and
 * keeps the icons of the player's lives. Onset has to run before Charu and Bachu, because it sets
 * the two places between which they fly. The colour is no property of the knife: it lives in the
 * thrower of its pole, so successive knives continue one sequence.
 */
#include "minigames/games/climb_roll_run/orvinta/DaoziScr.h"
#include "engine/animation/tween.h"
#include "engine/math/random.h"
#include "minigames/games/climb_roll_run/orvinta/AIControl.h"
#include "minigames/games/climb_roll_run/orvinta/BallScr.h"
#include "minigames/games/climb_roll_run/orvinta/ChaDao.h"

using namespace engine;

DESCRIBE(Orvinta::DaoziScr, Component) {
    FIELDS(_qidian, _end, _mubiao, dong, speed, matesrss, daocai, isani, rospeed, royzhi, _isplay, tuowei)
    METHODS(Onset, Charu, Bachu, ChuOver, TanDong)
}
DESCRIBE(Orvinta::PrefabsScr, Component) {
    FIELDS(levenum, tiankonghe, ballobj, chacao, chacaoai, daomo, daoposui, huaeff1, huaeff2, huohuaeff1, huohuaeff2, tuoweiArr, daotye1,
           daotye2)
    METHODS(getdao, getdaoai, GetdaoSui, Geteff1, Geteff2)
}
DESCRIBE(Orvinta::BallNumber, Component) {
    FIELDS(qiuimg, qiuzu)
    METHODS(GetBall, ZhaPoBall)
}

namespace Orvinta {

void DaoziScr::Awake() { tuowei = transform->Find("Knife_Trail")->GetComponent<TrailRenderer>(); }
void DaoziScr::Start() { daocai->GetComponent<Renderer>()->sharedMaterial(matesrss[0]); }
void DaoziScr::Update() {
    if (!dong) transform->Rotate({rospeed, 0, 0});
}

void DaoziScr::Onset(float zhix, int zhiy, bool ispaly) {
    // Slots are half a unit apart and the quarter centres the knife in its slot: slot 5 spans 2.5
    // to 3 and its knife waits at 2.75.
    _qidian = {zhix, 0.5f * float(zhiy) + 0.25f, 0};
    transform->position(_qidian);
    _isplay = ispaly;
    rospeed = ispaly ? 1 : -1;
    royzhi = ispaly ? 0 : 180;
    if (!ispaly) transform->eulerAngles({0, 180, 0});
    // Measured from the position just set, so a player's knife waiting at x 3.3 sticks at 0.8,
    // while the AI's moves the other way.
    _mubiao = transform->position() + Vector3(ispaly ? -2.5f : 2.5f, 0, 0);
}

void DaoziScr::Charu(Callback<void()> panduan) {
    int& colour = _isplay ? Game()->chayidao->tuonum : Game()->aichayidao->tuonum;
    auto ball = _isplay ? Game()->qiuqiu->ball : Game()->qiuqiuai->ball;
    // The reference writes back to the thrower, so the next knife goes on from here. Colours run
    // from 0 to 6 and 6 wraps to 0, so matesrss and tuoweiArr need seven entries each.
    colour = ball->chahca < 1 ? 0 : (colour + 1) % 7;  // each strong bounce in a row brings another colour
    tuowei->sharedMaterial(Game()->_prefabs->tuoweiArr[colour]);
    daocai->GetComponent<Renderer>()->sharedMaterial(matesrss[colour]);
    transform->eulerAngles({_isplay ? -10.f : 10.f, royzhi, 0});
    _end = _mubiao;
    // Stops the idle spin in Update, which would otherwise turn the knife out of the tilt just
    // set.
    dong = true;
    Tweens::MoveTo(transform, _end, 0.1f).OnComplete(std::move(panduan));
}

// The knife stays marked as thrown on its way back, so it doesn't spin; ChuOver clears the mark on
// arrival and hides the object without destroying it.
void DaoziScr::Bachu() {
    _end = _qidian;
    Tweens::MoveTo(transform, _end, 0.1f).OnComplete(Callback<void()>(this, &DaoziScr::ChuOver));
}
void DaoziScr::ChuOver() {
    dong = false;
    object->SetActive(false);
}
void DaoziScr::TanDong() { isani->Play("jump"); }

// ---- templates -----------------------------------------------------------------------------------------------------------------

void PrefabsScr::Awake() {
    Game()->_prefabs = Ref(this);
    daotye1 = Random::Range(0, 6);
    daotye2 = Random::Range(0, 6);
    // On a tie the player's knife moves on to the next of six: 5 and 5 become 0 and 5.
    if (daotye1 == daotye2) daotye1 = (daotye2 + 1) % 6;
}

// A spark is free once it is inactive, so nobody has to hand it back. The pool grows only when all
// its sparks are showing.
Ref<SceneObject> PrefabsScr::FreeOne(List<Ref<SceneObject>>& pool, Ref<SceneObject> of) {
    for (auto& spark : pool) {
        if (spark->activeSelf()) continue;
        spark->SetActive(true);
        return spark;
    }
    pool.push_back(Instantiate(of, transform));
    return pool.Last();
}

// ---- lives ---------------------------------------------------------------------------------------------------------------------

void BallNumber::Awake() {
    Game()->zhapo = Ref(this);
    // Set in Awake because Start reads it to lay out the icons.
    Game()->qiuNum = LevelData::Getdata().AttackNum;
}
void BallNumber::Start() {
    qiuzu = {qiuimg};
    Vector3 first = qiuimg->transform->localPosition();
    // The original icon is the first life, and each copy stands 40 further left: three lives give
    // offsets 0, -40 and -80.
    for (int i = 1; i < Game()->qiuNum; ++i) {
        qiuzu.push_back(Instantiate(qiuimg, qiuimg->transform->parent()));
        qiuzu.Last()->transform->localPosition({first.x - 40 * float(i), first.y, first.z});
    }
}
void BallNumber::ZhaPoBall() {
    if (qiuzu.empty()) return;  // the thrower goes on after the last life
    // The leftmost icon goes first. Only its first child is hidden, so the rest of the icon stays
    // on the screen.
    qiuzu.Last()->transform->child(0)->object->SetActive(false);
    qiuzu.pop_back();
}

}
