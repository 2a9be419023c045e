#include "minigames/games/rope_and_water/pellivar/CjControle.h"
#include "engine/math/random.h"
#include "minigames/games/rope_and_water/pellivar/CrowControl.h"
#include "minigames/games/rope_and_water/pellivar/DuoGuanPinScr.h"
#include "minigames/games/rope_and_water/pellivar/LevelData.h"
#include "minigames/games/rope_and_water/pellivar/PellivarEnter.h"
#include "minigames/games/rope_and_water/pellivar/PingScr.h"
#include "minigames/games/rope_and_water/pellivar/UIControls.h"

using namespace engine;

DESCRIBE(Pellivar::CjControle, Component) {
    FIELDS(water, myCrow, AiCrow, pinscr, ai_pinscr, duopinscr, duoai_pinscr)
    STATE(xu, ai_xu, rushuino)
    STATICS(plass)
    METHODS(GetPlayerPing, GetAIPing, GetAIDingPing, PlayerAddCaiLiao, AddCaiLiao, PlayclickOk, StarMove, AiClick, AiMove, AiStarMove,
            MoveOver)
    METHODS(StopCao, GoCao, Playwin, AIwin, GetYing, KunWuYa, KunJie, XiaoYingtrue, XiaoYingFlase, LiuTong, SuiAikou, Shua, ShuaAiClick)
    METHODS(OverGame, OeOver)
}

namespace Pellivar {

static bool Tubes() { return Game()->isduoguan == 2 || Game()->isduoguan >= 4; }
static bool Shared() { return Game()->isduoguan >= 4; }

void CjControle::Awake() { Game()->cjcontrol = Ref(this); }

void CjControle::Start() {
    const Levels& l = LevelData::Getdata();
    auto single = [&] { pinscr->OnsetGuan(float(l.water_num), float(l.poison_num), true); };
    auto tubes = [](auto& bottle, int water1, int poison1, int water2, int poison2, bool player) {
        bottle->OnsetGuan(float(water1), float(poison1), float(water2), float(poison2), player);
    };
    switch (Game()->isduoguan) {
    case 0: single(); break;
    case 1:
    case 3:
        single();
        ai_pinscr->OnsetGuan(float(l.water_num1), float(l.poison_num1), false);
        LiuTong();
        pinscr->ShowWater();
        ai_pinscr->ShowWater();
        break;
    case 2:
        tubes(duopinscr, l.water_num, l.poison_num, l.water_num1, l.poison_num1, true);
        tubes(duoai_pinscr, l.water_num2, l.poison_num2, l.water_num3, l.poison_num3, false);
        break;
    case 4: tubes(duopinscr, l.water_num1, l.poison_num1, l.water_num, l.poison_num, true); break;
    case 5: tubes(duopinscr, l.water_num, l.poison_num, l.water_num1, l.poison_num1, true); break;
    }
    Game()->uikongzhi->Shangyi();
    PlayclickOk();
    ai_xu = Random::Range(0, 2);
}

// ---- where the crows drop --------------------------------------------------------------------------------------------------------

Vector3 CjControle::GetPlayerPing() {
    if (!Tubes()) return pinscr->GetPingDian();
    return duopinscr->GetPingDian(Shared() ? Game()->isduoguan == 4 : xu);
}
Vector3 CjControle::GetAIPing() {
    if (!Tubes()) return ai_pinscr->GetPingDian();
    return duoai_pinscr->GetPingDian(Shared() ? Game()->isduoguan == 5 : ai_xu);
}
Vector3 CjControle::GetAIDingPing() { return Game()->isduoguan == 2 ? duoai_pinscr->GetPingDian(-1) : GetAIPing(); }

void CjControle::PlayerAddCaiLiao(Ref<CaiLiao> jiadewu) {
    if (Tubes()) duopinscr->AddCaiLiao(jiadewu, true);
    else pinscr->AddCaiLiao(jiadewu);
}
void CjControle::AddCaiLiao(Ref<CaiLiao> jiadewu) {
    if (Tubes()) duoai_pinscr->AddCaiLiao(jiadewu, false);
    else ai_pinscr->AddCaiLiao(jiadewu);
}

// ---- turns -----------------------------------------------------------------------------------------------------------------------

void CjControle::Mark(bool player, bool computer) {
    player ? myCrow->Caozuo() : myCrow->NoCaozuo();
    computer ? AiCrow->Caozuo() : AiCrow->NoCaozuo();
}
void CjControle::StopCao() { Mark(false, false); }
void CjControle::GoCao() { Mark(true, false); }

void CjControle::PlayclickOk() {
    Game()->zhuantai = 0;
    Game()->uikongzhi->Playercaozuo();
    GoCao();
    Game()->uikongzhi->ShuaLiang();
}
void CjControle::StarMove(float x, float y, float z) {
    Game()->uikongzhi->Huibtn();
    myCrow->StarMove(x, y, z);
    Game()->uikongzhi->ShuaHui();
}

// The computer takes any button.
void CjControle::AiMove() {
    Game()->zhuantai = 1;
    Game()->uikongzhi->AIcaozuo();
    auto& buttons = Game()->annius;
    buttons[Random::Range(0, buttons.count())]->AiOnClick();
    Mark(false, true);
}
void CjControle::AiStarMove(float x, float y, float z) { AiCrow->StarMove(x, y, z); }

int CjControle::Playwin() const {
    if (!Tubes()) return pinscr->iswin;
    const int code = duopinscr->isman;
    return Shared() && (code == 3) != (Game()->isduoguan == 5) ? 0 : code;
}
int CjControle::AIwin() const {
    if (!Tubes()) return ai_pinscr->iswin;
    const int code = duoai_pinscr->isman;
    return Shared() && (code == 3) != (Game()->isduoguan == 4) ? 0 : code;
}

// The side that has just dropped is looked at first.
bool CjControle::Decided(bool playerFirst) {
    if (rushuino >= 2) return false;
    for (bool player : {playerFirst, !playerFirst})
        if (int code = player ? Playwin() : AIwin()) {
            Game()->OverGame((code == 1) == player);
            return true;
        }
    return false;
}

// A stunned crow misses its turns until the other side's hardened poison, or its own, is cleared.
void CjControle::MoveOver() {
    const int turn = Game()->zhuantai;
    if (turn == 3) {
        if (Decided(false)) return;
        if (myCrow->iskun && !GetYing(false)) AiClick();
        else {
            if (myCrow->iskun) KunJie(true);
            PlayclickOk();
        }
        if (GetYing(true)) CallLater("XiaoYingtrue", 0.5f);
    } else if (turn == 2) {
        Game()->uikongzhi->Liangbtn();
        if (Decided(true)) return;
        if (AiCrow->iskun && !GetYing(true)) PlayclickOk();
        else {
            if (AiCrow->iskun) KunJie(false);
            AiClick();
        }
        if (GetYing(false)) CallLater("XiaoYingFlase", 0.5f);
    }
}

// ---- hardened poison -------------------------------------------------------------------------------------------------------------

bool CjControle::GetYing(bool isplaya) const {
    switch (Game()->isduoguan) {
    case 2: return (isplaya ? duopinscr : duoai_pinscr)->GetYing();
    case 4: return isplaya ? duopinscr->GetYingplay() : duoai_pinscr->GetYingAi();
    case 5: return isplaya ? duoai_pinscr->GetYingAi() : duopinscr->GetYingplay();
    default: return (isplaya ? pinscr : ai_pinscr)->isyin;
    }
}

void CjControle::KunWuYa(bool isplay) { (isplay ? myCrow : AiCrow)->PlayKun(); }
void CjControle::KunJie(bool isplay) {
    (isplay ? myCrow : AiCrow)->JieKun();
    if (isplay) Game()->uikongzhi->JieDing();
}

void CjControle::Clear(bool player) {
    if (Shared()) plass = player;
    if (Tubes()) (player ? duopinscr : duoai_pinscr)->HideYingkuai();
    else (player ? pinscr : ai_pinscr)->HideYingkuai();
    LiuTong();
}

// The water of two bottles with a pipe between them. Hardened poison blocks it.
bool CjControle::LiuTong() {
    if (Game()->isduoguan != 3 || pinscr->isyin || ai_pinscr->isyin) return false;
    const float mean = (pinscr->jindu + ai_pinscr->jindu) / 2;
    pinscr->SetShui(mean);
    ai_pinscr->SetShui(mean);
    return true;
}

void CjControle::SuiAikou(bool issui) { ai_xu = issui ? !ai_xu : Random::Range(0, 2); }

// ---- the refresh button and the end ----------------------------------------------------------------------------------------------

void CjControle::Shua() {
    if (AiCrow->iskun) CallLater("XiaoYingFlase", 1);
}
void CjControle::ShuaAiClick() {
    if (AiCrow->iskun) return;
    Game()->zhuantai = 1;  // from now on: a quick tap must not send the player's crow too
    Game()->uikongzhi->ShuaHui();
    AiClick();
}

void CjControle::OeOver() {
    auto level = Game()->enterleve;
    if (Game()->iswin) level->Winover();
    else level->Failover();
}

}
