#include "minigames/games/climb_roll_run/orvinta/AIControl.h"
#include "engine/math/random.h"
#include "minigames/games/climb_roll_run/orvinta/BallScr.h"
#include "minigames/games/climb_roll_run/orvinta/BanCiControl.h"
#include "minigames/games/climb_roll_run/orvinta/DaoziScr.h"
#include "minigames/games/climb_roll_run/orvinta/FirstManager.h"

using namespace engine;

DESCRIBE(Orvinta::AIControl, Component) {
    FIELDS(nandu, isdian, istinetimezon, istinetime, kavromax, kavronum, kavroRandown, istime, isjilutimezon, isjilutime, isjiluRandown,
           isgameover)
    STATICS(isAIcombo)
    METHODS(PanKavro, Kavro, IszhaBall, StarGame, PeiZhiKavro, GameOver, RandowmKavro, KavroOver)
}
DESCRIBE(Orvinta::AIChaDao, Orvinta::KnifeThrower) {
    FIELDS(isclick, chux)
    METHODS(OnsetChadao, DangQianY, Chayidao, BaChudao)
}

namespace Orvinta {

bool AIControl::isAIcombo = false;

void AIControl::Awake() { Game()->aikongzhi = Ref(this); }
void AIControl::Start() { nandu = LevelData::Getdata().nandu; }

// ---- bursts and pauses ---------------------------------------------------------------------------------------------------------

void AIControl::Burst(int throws) {
    kavronum = 0;
    istime = false;
    kavroRandown = throws - 1;
    isdian = true;
}
void AIControl::RandowmKavro() { Burst(Random::Range(0, kavromax) + 1); }

void AIControl::Update() {
    PanKavro();
    if (istime && (isjilutime += 2 * Time::frameTime()) > isjiluRandown) RandowmKavro();
}
void AIControl::PanKavro() {
    if (!isdian || (istinetime += 10 * Time::frameTime()) <= istinetimezon) return;
    istinetime = 0;
    Kavro();
}
void AIControl::Kavro() {
    auto thrower = Game()->aichayidao;
    if (!thrower->isclick) return;
    if (!IszhaBall()) {
        ++kavronum;
        thrower->Chayidao();
        if (isgameover || kavroRandown >= kavronum) return;  // that throw may have ended the game
    }
    KavroOver();
}
void AIControl::KavroOver() {
    isjilutime = 0;
    isjiluRandown = Random::Range(1.f, isjilutimezon);
    isdian = false;
    istime = true;
}
bool AIControl::IszhaBall() const {
    return nandu != 0 && Game()->qiuqiuai->transform->position().y - Game()->aichayidao->DangQianY() < 0.6f;
}

void AIControl::StarGame() {
    if (Game()->onemanager->isgame) return;  // the host ended the level before the first touch
    isgameover = false;
    RandowmKavro();
}
void AIControl::PeiZhiKavro() {
    if (!isgameover) Burst(LevelData::Getdata().ailianshe);
}
void AIControl::GameOver() {
    isdian = istime = false;
    isgameover = true;
}

// ---- the thrower ---------------------------------------------------------------------------------------------------------------

void AIChaDao::Awake() {
    Game()->aichayidao = Ref(this);
    object->SetActive(false);  // until its ball starts
}
void AIChaDao::Start() {
    MakeGrooves(Game()->_prefabs->chacaoai);
    Getdao();
}
void AIChaDao::Getdao() { AddKnife(Game()->_prefabs->getdaoai(), chux, false); }
void AIChaDao::OnsetChadao() { CallLater("Chayidao", 0.1f); }
float AIChaDao::DangQianY() const { return _arrdao[chanum]->transform->position().y; }

void AIChaDao::Chayidao() {
    if (Full()) return LogInfo("游戏完成，结束啦");
    auto knife = _arrdao[chanum];
    float height = knife->transform->position().y;
    auto ball = Game()->qiuqiuai;
    Vector3 b = ball->transform->position();
    if (b.y - height <= 0.2f) {
        ball->ball->BeiZha(-0.65f, b.y, b.z);
        knife->Charu({});
        BaChudao();
        ++chanum;
        return;
    }
    bool blocked = Game()->kongzhiqi->cicontrol_ai->Getistui(height);
    knife->Charu([self = Ref(this), slot = chanum, height, blocked] { self->Arrived(slot, height, blocked); });
    ++chanum;
    if (!NextKnife(blocked)) {
        LogInfo("AI胜利，结束啦");
        Game()->onemanager->GameOver(false);
    }
}

void AIChaDao::Arrived(int slot, float height, bool blocked) {
    auto ball = Game()->qiuqiuai->ball;
    if (!blocked) ball->Liancha(ball->Liancha() + 1);
    Game()->kongzhiqi->cicontrol_ai->Zhaci(height);
    if (blocked) {
        _arrdao[slot]->object->SetActive(false);
        BaChudao();
    }
    ShowMiaoZhun();
}

// ---- pulling out ---------------------------------------------------------------------------------------------------------------

void AIChaDao::BaChudao() {
    batime = 0;
    isclick = false;
    banum = banumzon;
}
void AIChaDao::Update() {
    if (!isclick) PullOut(5);
}
void AIChaDao::BaChuOnedao() {
    if (chanum < 2) LogInfo("刀全部拔完了------------------");
    KnifeThrower::BaChuOnedao();
}
void AIChaDao::BadaoOver() {
    isclick = true;
    NextKnife(false);  // there is none yet when the very first one stabbed the ball
    Game()->qiuqiuai->ball->HuiFu();
}

}
