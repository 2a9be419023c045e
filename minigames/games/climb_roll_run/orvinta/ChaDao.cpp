#include "minigames/games/climb_roll_run/orvinta/ChaDao.h"
#include "engine/ui/pointer.h"
#include "minigames/games/climb_roll_run/orvinta/BallScr.h"
#include "minigames/games/climb_roll_run/orvinta/BanCiControl.h"
#include "minigames/games/climb_roll_run/orvinta/CameraControl.h"
#include "minigames/games/climb_roll_run/orvinta/DaoziScr.h"
#include "minigames/games/climb_roll_run/orvinta/Effects.h"
#include "minigames/games/climb_roll_run/orvinta/FirstManager.h"

using namespace engine;

DESCRIBE(Orvinta::KnifeThrower, Component) {
    FIELDS(_arrdao, _caoarr, chanum, tuonum, miaozhun, batime, batimezon, daojianju, banumzon, banum)
    METHODS(Getdao, ShowMiaoZhun, ShowCao, BaChuOnedao, BadaoOver)
}
DESCRIBE(Orvinta::EventClick, Component) {
    FIELDS(isdian, istinetimezon, istinetime)
    STATICS(iskaishi)
    METHODS(Kavro)
}
DESCRIBE(Orvinta::ChaDao, Orvinta::KnifeThrower) {
    FIELDS(isdianclick, chux)
    VIEWS(isclick)
    METHODS(OnsetChadao, gewage, Chayidao, HuanBa, BaChudao)
}

namespace Orvinta {

// ---- both throwers -------------------------------------------------------------------------------------------------------------

int KnifeThrower::Slots() const { return Game()->changezi->slots(); }

void KnifeThrower::MakeGrooves(const Ref<SceneObject>& groove) {
    for (int i = 0; i < Slots(); ++i) {
        _caoarr.push_back(Instantiate(groove, transform));
        _caoarr.Last()->transform->position({0, 0.5f * float(i), 0});
    }
}
void KnifeThrower::AddKnife(const Ref<SceneObject>& knife, float x, bool player) {
    auto k = Instantiate(knife, transform)->GetComponent<DaoziScr>();
    k->Onset(x, chanum, player);
    _arrdao.push_back(k);
}
bool KnifeThrower::NextKnife(bool blocked) {
    if (chanum >= _arrdao.count()) {
        if (_arrdao.count() >= Slots()) return false;
        Getdao();
    }
    _arrdao[chanum]->object->SetActive(!blocked);
    return true;
}
void KnifeThrower::ShowMiaoZhun() {
    miaozhun->transform->position({0, 0.5f * float(chanum), 0});
    if (chanum == Slots()) miaozhun->SetActive(false);
    ShowCao();
}
void KnifeThrower::ShowCao() {
    for (int i = 0; i < _caoarr.count(); ++i) _caoarr[i]->SetActive(i < chanum);
}

void KnifeThrower::PullOut(float pace) {
    if ((batime += pace * Time::frameTime()) <= batimezon) return;
    if (banum < 0) return BadaoOver();
    BaChuOnedao();
    batime = 0;
    --banum;
}
void KnifeThrower::BaChuOnedao() {
    if (chanum < 2) return BadaoOver();
    _arrdao[--chanum]->Bachu();
    ShowMiaoZhun();
}

// ---- the finger ----------------------------------------------------------------------------------------------------------------

bool EventClick::iskaishi = false;

void EventClick::OnPointerDown(PointerEvent&) {
    if (!iskaishi) return;
    isdian = true;
    istinetime = 2;  // the first knife flies at once
    Game()->camer->Onstar();
}
void EventClick::Update() {
    if (!isdian || Game()->onemanager->isgame || (istinetime += 10 * Time::frameTime()) <= istinetimezon) return;
    istinetime = 0;
    Kavro();
}
void EventClick::Kavro() { Game()->chayidao->Chayidao(); }

// ---- the player's thrower ------------------------------------------------------------------------------------------------------

void ChaDao::Awake() {
    Game()->chayidao = Ref(this);
    EventClick::iskaishi = false;
}
void ChaDao::Start() {
    MakeGrooves(Game()->_prefabs->chacao);
    Getdao();
}
void ChaDao::Getdao() { AddKnife(Game()->_prefabs->getdao(), chux, true); }

void ChaDao::OnsetChadao() {
    CallLater("Chayidao", 0.1f);
    CallLater("gewage", 0.2f);
}
void ChaDao::gewage() { EventClick::iskaishi = true; }

void ChaDao::Chayidao() {
    if (!isdianclick) return;
    if (Full()) return LogInfo("游戏完成，结束啦");
    if (chanum >= _arrdao.count()) {
        LogInfo("这次扎的序号-00--------------这里超出啦---------------------------------------------------------------------------");
        --chanum;
    }
    auto knife = _arrdao[chanum];
    if (Game()->qiuqiu->transform->position().y - knife->transform->position().y > 0.3f) ThrowUnderBall(knife);
    else Stab(knife);
}

void ChaDao::ThrowUnderBall(Ref<DaoziScr> knife) {
    float height = knife->transform->position().y;
    int slot = chanum;
    Game()->camer->UpHeight(height);
    bool blocked = Game()->kongzhiqi->cicontrol->Getistui(height);
    Ref self(this);
    Callback<void()> arrived;
    if (blocked) {
        isdianclick = false;
        batime = -1000;  // waits for the knife to break
        arrived = [=] { self->Broke(slot, height); };
    } else {
        auto ball = Game()->qiuqiu->ball;
        ball->Liancha(ball->Liancha() + 1);
        arrived = [=] { self->Arrived(height); };
    }
    PlaySound(SoundType::charu, transform);
    knife->Charu(arrived);
    ++chanum;
    if (!NextKnife(blocked)) {
        LogInfo("游戏完成，结束啦");
        Game()->onemanager->GameOver(true);
    }
}

void ChaDao::Stab(Ref<DaoziScr> knife) {
    HuanBa();
    Vector3 ball = Game()->qiuqiu->transform->position();
    Game()->qiuqiu->ball->BeiZha(0.65f, ball.y, ball.z);
    PlaySound(SoundType::charu, transform);
    knife->Charu({});
    ++chanum;
    bool alive = Game()->zhapo->GetBall();
    Game()->zhapo->ZhaPoBall();
    if (!alive) Game()->onemanager->GameOver(false);
}

void ChaDao::Arrived(float height) {
    Game()->kongzhiqi->cicontrol->Zhaci(height);
    ShowMiaoZhun();
    auto store = Game()->_prefabs;
    Spark(Game()->qiuqiu->ball->Liancha() > 2 ? store->Geteff2() : store->Geteff1(), height);
}

void ChaDao::Broke(int slot, float height) {
    Game()->kongzhiqi->cicontrol->Zhaci(height);
    auto knife = _arrdao[slot];
    knife->object->SetActive(false);
    auto pieces = Game()->_prefabs->GetdaoSui();
    pieces->transform->SetParent(transform);
    pieces->SetActive(true);
    pieces->transform->position(knife->transform->position());
    ShowMiaoZhun();
    HuanBa();
    Spark(Game()->_prefabs->Geteff2(), height);
    PlaySound(SoundType::chaban, transform);
    pieces->GetComponent<DaoEff>()->OnShow(knife->GetComponent<Renderer>()->sharedMaterial());
}
void ChaDao::Spark(Ref<SceneObject> spark, float height) { spark->transform->position({0.6f, height, 0}); }

// ---- pulling out ---------------------------------------------------------------------------------------------------------------

void ChaDao::HuanBa() {
    isdianclick = false;
    batime = -1000;
    LogInfo("缓动拔刀--------------------------------");
    CallLater("BaChudao", 1);
}
void ChaDao::BaChudao() {
    LogInfo("开始拔刀=------------------");
    batime = 0;
    banum = banumzon;
}
void ChaDao::Update() {
    if (!isdianclick) PullOut(6);
}
void ChaDao::BaChuOnedao() {
    if (chanum >= 2) PlaySound(SoundType::badao, transform);
    KnifeThrower::BaChuOnedao();
}
void ChaDao::BadaoOver() {
    if (isdianclick) return;
    LogInfo("刀全部拔完了------------------");
    isdianclick = true;
    NextKnife(false);  // there is none yet when the very first one stabbed the ball
    Game()->camer->UpHeight(_arrdao[chanum]->transform->position().y);
    Game()->qiuqiu->ball->HuiFu();
}

}
