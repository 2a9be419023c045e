#include "minigames/games/races_and_runners/ferrocand/GameDetermine.h"
#include "engine/animation/tween.h"
#include "minigames/games/races_and_runners/ferrocand/AILogic.h"
#include "minigames/games/races_and_runners/ferrocand/EndEffect.h"
#include "minigames/games/races_and_runners/ferrocand/Hud.h"
#include "minigames/games/races_and_runners/ferrocand/LunTaiScr.h"
#include "minigames/games/races_and_runners/ferrocand/Props.h"
#include "minigames/games/races_and_runners/ferrocand/TireCreate.h"
#include "minigames/games/races_and_runners/ferrocand/Zones.h"

using namespace engine;

DESCRIBE(Ferrocand::GameDetermine, Component) {
    STATE(endPos, player, Front, Back, Ai, AiFront, AiBack)
    STATICS(playeranim, Aianim)
}
DESCRIBE(Ferrocand::ReachEnd, Component) {
    FIELDS(Win, Lose)
    STATE(overtypea, overtype)
    STATICS(Aistop, paWin, paLose, aaWin, aaLose)
    METHODS(EngOver, PlayWin, PlayFloss, AIWin, AIFloss)
}
DESCRIBE(Ferrocand::CJManager, Component) {
    FIELDS(skyMatList, Tire_Cube, wangguan, icons, emoji, AiName, AiIcon, lightdd)
    STATE(playmode, aimode, endmode, iswanguang, gametype, shuilist, icelist, play_isrushui1, num_isrushui1, play_isrushui2, num_isrushui2,
          ai_isrushui1, ainum_isrushui1)
    METHODS(Star, Over)
}

namespace Ferrocand {

// ---- the referee ---------------------------------------------------------------------------------------------------------------

Ref<Animator> GameDetermine::playeranim, GameDetermine::Aianim;

void GameDetermine::Start() {
    auto scene = Game()->cjkongzhiqi;
    endPos = scene->endmode->transform;
    player = scene->playmode->transform;
    Ai = scene->aimode->transform;
    for (auto [rider, place] : {std::pair(player, 1), {Ai, 2}}) {
        rider->position(transform->child(place)->position());
        rider->SetParent(transform);
        rider->object->SetActive(true);
    }
    Game()->wanjia = player;
    Game()->ai = Ai;
    Front = player->child(2);
    Back = player->child(3);
    AiFront = Ai->child(2);
    AiBack = Ai->child(3);
    playeranim = player->child(1)->child(3)->GetComponent<Animator>();
    Aianim = Ai->child(1)->child(3)->GetComponent<Animator>();
    for (auto& rider : {playeranim, Aianim})
        for (auto* mood : {"Start", "Dash", "Win", "Lose"}) rider->SetBool(mood, false);
    Game()->changjcaozuo->Onset();
    if (Game()->aicaozuo) Game()->aicaozuo->Onset();
}

// The bikes turn in steps, and would shake if frames levelled them.
void GameDetermine::FixedUpdate() {
    const Vector3 straight{0, player->localEulerAngles().y, player->localEulerAngles().z};
    for (Ref<Bike> bike : {Ref<Bike>(Game()->changjcaozuo), Ref<Bike>(Game()->aicaozuo)}) {
        if (!bike || !bike->Car || bike->isTouchWall || !bike->clear) continue;
        auto level = Quaternion::Euler(straight), turn = bike->Car->rotation();
        if (Quaternion::Angle(turn, level) > 0.1f) bike->Car->rotation(Quaternion::Slerp(turn, level, 0.235f));
    }
    for (auto& axle : {Front, Back, AiFront, AiBack}) {
        Vector3 turn = axle->eulerAngles();
        if (std::fabs(DeltaAngle(turn.y, 270)) > 1) axle->eulerAngles({0, -90, turn.z});
    }
}
void GameDetermine::Update() {
    if (CountDown::CountOver)
        for (auto& rider : {playeranim, Aianim}) rider->SetBool("Start", true);
    if (std::exchange(ReachEnd::paWin, false)) playeranim->SetBool("Win", true);
    else if (std::exchange(ReachEnd::paLose, false)) playeranim->SetBool("Lose", true);
    if (std::exchange(ReachEnd::aaWin, false)) Aianim->SetBool("Win", true);
    else if (std::exchange(ReachEnd::aaLose, false)) Aianim->SetBool("Lose", true);
}

// ---- the banners ---------------------------------------------------------------------------------------------------------------

bool ReachEnd::Aistop = false, ReachEnd::paWin = false, ReachEnd::paLose = false, ReachEnd::aaWin = false, ReachEnd::aaLose = false;

void ReachEnd::Awake() { Game()->EndKongzhi = Ref(this); }
void ReachEnd::Start() {
    for (int i : {2, 3}) Lose->child(i)->object->SetActive(false);
    for (int i : {1, 2}) Win->child(i)->object->SetActive(false);
    Aistop = paWin = paLose = aaWin = aaLose = false;
}

void ReachEnd::OnCollisionEnter(const Collision& collision) {
    auto ai = Game()->aicaozuo;
    const bool won = overtypea == 1;
    const float p = Game()->wanjia->child(2)->position().z, a = Game()->ai->child(2)->position().z, wall = transform->position().z;
    auto at = [wall](float z) { return std::fabs(z - wall) < 0.6f; };
    if (overtype == 0) {
        if (collision.body) collision.body->velocity({});
        if (won) ai&& p <= a ? AIFloss() : PlayWin();
        else p > a ? PlayFloss() : AIWin();
    } else if (overtype == 1 && ai && at(a)) {
        won ? AIFloss() : AIWin();
    } else if (overtype == 2 && ai && at(p)) {
        won ? PlayWin() : PlayFloss();
    }
}

// Over the player's lane, or the computer's. The winner's slides in; the loser's drops and swings out.
void ReachEnd::Show(Ref<Transform> banner, bool players) {
    banner->localPosition({65, players ? 39 : -25.5f, 80});
    auto reveal = [banner](int first) {
        for (int i = first; i < first + 3; ++i) banner->child(i)->object->SetActive(true);
    };
    if (banner == Win) {
        Tweens::LocalMoveTo(banner->child(0), {}, 1).SetEase(Ease::Linear).OnComplete([reveal] { reveal(1); });
    } else {
        Tweens::LocalMoveTo(banner->child(0), {0, -0.06f, 0}, 1);
        Tweens::ScaleTo(banner->child(1), 1, 0.5f).SetEase(Ease::InOutElastic).OnComplete([reveal] { reveal(2); });
    }
}
void ReachEnd::StopPlayer() {
    if (overtype == 0) overtype = 1;
    EndEffect::stopdraw = true;
    TireCreate::startmove = false;
    Game()->changjcaozuo->StopMove();
}
void ReachEnd::StopComputer() {
    if (overtype == 0) overtype = 2;
    if (Game()->aicaozuo) Game()->aicaozuo->StopMove();
}

void ReachEnd::PlayWin() {
    StopPlayer();
    Show(Win, true);
    paWin = true;
}
void ReachEnd::PlayFloss() {
    StopPlayer();
    Show(Lose, true);
    paLose = true;
}
void ReachEnd::AIWin() {
    StopComputer();
    Show(Win, false);
    aaWin = true;
}
void ReachEnd::AIFloss() {
    StopComputer();
    Show(Lose, false);
    aaLose = true;
}

// ---- the scene -----------------------------------------------------------------------------------------------------------------

void CJManager::Awake() {
    Game()->cjkongzhiqi = Ref(this);
    gametype = 0;
    lightdd->shadows = LightShadows::None;
}

void CJManager::Crown(bool players) {
    auto player = Game()->changjcaozuo->mankongzhi;
    auto ai = Game()->aicaozuo ? Game()->aicaozuo->mankongzhi : nullptr;
    auto from = players ? ai : player, to = players ? player : ai;
    if (from) from->OnHideWangGuan();
    if (to) to->OnsetWangGuan();
}
void CJManager::Star() { Crown(true); }
void CJManager::Over(bool flag) { Crown(flag); }

void CJManager::Wade(Ref<LunTaiScr> axle, bool& wet, int& zone, WaterQuery enters, WaterQuery leaves) {
    if (wet) {
        if (!(*shuilist[zone].*leaves)()) return;
        wet = false;
        return axle->ChuShui();
    }
    for (int i = 0; i < shuilist.count() && !wet; ++i) {
        if (!(*shuilist[i].*enters)()) continue;
        zone = i;
        wet = true;
        axle->RuShui(shuilist[i]->yzhi);
    }
}
void CJManager::Slide(Ref<LunTaiScr> axle, IceQuery on) {
    if (icelist.empty()) return;
    if (std::ranges::any_of(icelist, [on](auto& zone) { return (*zone.*on)(); })) axle->RuIce();
    else axle->ChuIce();
}

void CJManager::Update() {
    auto player = Game()->changjcaozuo;
    auto ai = Game()->aicaozuo;
    if (Game()->PlayerRides()) {
        Wade(player->lun1, play_isrushui1, num_isrushui1, &ShuimianScr::Wanjia1RuShui, &ShuimianScr::Wanjia1ChuShui);
        Wade(player->lun2, play_isrushui2, num_isrushui2, &ShuimianScr::Wanjia2RuShui, &ShuimianScr::Wanjia2ChuShui);
        Slide(player->lun1, &IceScr::Wanjia1RuShui);
        Slide(player->lun2, &IceScr::Wanjia2RuShui);
    }
    if (Game()->aiover || !CountDown::CountOver) return;
    if (!ai) return player->mankongzhi->OnsetWangGuan();
    if (gametype == 0) {  // the leader wears the crown
        float ahead = player->Car->position().z - ai->Car->position().z;
        if (iswanguang ? ahead < -0.3f : ahead > 0.3f) {
            iswanguang = !iswanguang;
            Crown(iswanguang);
        }
    }
    Wade(ai->lun1, ai_isrushui1, ainum_isrushui1, &ShuimianScr::AI1RuShui, &ShuimianScr::AI1ChuShui);
    auto water = std::ranges::find_if(shuilist, [](auto& zone) { return zone->AI2RuShui(); });
    if (water != shuilist.end()) ai->lun2->RuShui((*water)->yzhi);
    else if (!shuilist.empty()) ai->lun2->ChuShui();
    Slide(ai->lun1, &IceScr::AI1RuShui);
    Slide(ai->lun2, &IceScr::AI2RuShui);
}

}
