/*
 * Flies a crow to the chosen button and on to its bottle, and lets the material that it drops
 * sink. Update drives both flights by isdong; between them timed calls run DeCai and JiXu, and
 * after the second one FangXia. FangXia hands the material to the scene, and MoveOver follows once
 * the crow has come to rest. From then on the material runs its own Update: it waits until it has
 * crossed the surface, and only then has its bottle redraw the water.
 */
#include "minigames/games/rope_and_water/pellivar/CrowControl.h"
#include "engine/animation/tween.h"
#include "engine/math/random.h"
#include "minigames/games/rope_and_water/pellivar/CjControle.h"
#include "minigames/games/rope_and_water/pellivar/DuoGuanPinScr.h"
#include "minigames/games/rope_and_water/pellivar/LevelData.h"
#include "minigames/games/rope_and_water/pellivar/PingScr.h"
#include "minigames/games/rope_and_water/pellivar/UIControls.h"

using namespace engine;

DESCRIBE(Pellivar::CaiLiao, Component) {
    FIELDS(numtype, zhiliang, shu)
    STATE(rushui, isxiao, ispeng, xiaozhiy, fan, pinscr, duopinscr, liuping)
    METHODS(OnsetType, GetLiang, Gettypenum, RuShui, Pengzhang, XiaoSan, PanRushu)
}
DESCRIBE(Pellivar::CrowControl, Component) {
    FIELDS(isleft, speednum, zuiba, ispalyer, sanjiao, huangguang)
    STATE(qidian, tiaodian, mubiao, endpos, isdong, num, typenum, jiadewu, ani, iskun)
    METHODS(StarMove, PlayKun, JieKun, GetKun, Caozuo, NoCaozuo, OnOver, GetObg, DeCai, JiXu, PopObg, FangXia)
}

namespace Pellivar {

// ---- materials -----------------------------------------------------------------------------------------------------------------

void CaiLiao::OnsetType(int sdhue, int count) {
    // By kind, in bottle units. GetLiang multiplies this by shu, so two stones count 2 × 7.5 = 15.
    // An unknown kind keeps the zhiliang that it had.
    constexpr float Amounts[] = {7.5f, 2.5f, 5};
    numtype = sdhue;
    shu = count;
    if (sdhue >= 0 && sdhue < 3) zhiliang = Amounts[sdhue];
}

// Starts the fall towards the height yzhi; a flag of −1 turns gravity round and the material
// rises. XiaoSan and Pengzhang replace that height, so they have to come after this call.
void CaiLiao::RuShui(float flag, float yzhi, Ref<PingScr> pin1, Ref<DuoGuanPinScr> pin2, Ref<LiuTongPing> pin3) {
    transform->SetFirst();
    auto body = GetComponent<RigidBody2D>();
    body->simulated(true);
    body->gravityScale(flag * 100);
    body->velocity({Random::Range(-60.f, 60.f), 0});  // else they pile up in a column
    pinscr = pin1;
    duopinscr = pin2;
    liuping = pin3;
    xiaozhiy = yzhi;
    fan = flag;
    rushui = 1;
    Tweens::ScaleTo(transform, {transform->localScale().x * 0.6f, 0.6f, 1}, 1);
    CallLater("PanRushu", 2.6f);
}
void CaiLiao::PanRushu() {
    // Still 1 after 2.6 seconds: Update has not seen it cross the surface, so it counts as stuck.
    if (rushui == 1) ++Game()->cjcontrol->rushuino;
}

void CaiLiao::Pengzhang(float zhi) {
    xiaozhiy = zhi;
    ispeng = 1;
}
void CaiLiao::XiaoSan(float zhi) {
    xiaozhiy = zhi;
    isxiao = 1;
}

void CaiLiao::Update() {
    const float height = transform->position().y;
    // With fan 1 and a surface at 2 it waits at 2.1 and acts at 1.9; with fan −1 it is the other
    // way round. Setting rushui to 2 makes this happen once and keeps PanRushu from counting it.
    if (rushui != 1 || (fan > 0 ? height >= xiaozhiy : height <= xiaozhiy)) return;
    rushui = 2;
    if (pinscr) pinscr->ShowWater();
    if (duopinscr) duopinscr->ChuShowWater();
    if (liuping) liuping->ChuShowWater();
    if (isxiao == 1) {
        isxiao = 2;
        Tweens::ScaleTo(transform, 0, 0.3f).OnComplete([o = object] { o->SetActive(false); });
        PlaySound("7");
    } else if (ispeng == 1) {
        ispeng = 2;
        PlaySound("6");
        Tweens::ScaleTo(transform, {1.1f, 1.1f, 1}, 0.9f);
    } else PlaySound("5");
}

// ---- the crow ------------------------------------------------------------------------------------------------------------------

void CrowControl::Awake() {
    ani = transform->child(0)->GetComponent<Armature>();
    ani->Play("wuya_00");
    transform->SetParent(transform->parent()->parent());  // in front of the bottles
    huangguang->object->SetActive(false);
}

void CrowControl::StarMove(float x, float y, float z) {
    auto scene = Game()->cjcontrol;
    ani->Play("wuya_01");
    qidian = transform->position();
    // Asked for at take-off and kept for the second flight. The bend lies 300 outwards and 200
    // below the start.
    endpos = ispalyer ? scene->GetPlayerPing() : scene->GetAIPing();
    tiaodian = qidian + Vector3(isleft ? -300 : 300, -200, 0);
    mubiao = {x, y + 70, z};
    isdong = 1;
    num = 0;
}

void CrowControl::PlayKun() {
    if (iskun) return;
    PlaySound("4");
    ani->Play("wuya_05", 1);
    iskun = true;
}
void CrowControl::JieKun() {
    if (!iskun) return;
    iskun = false;
    PlaySound("8");
    ani->Play("wuya_00");
}

// Along the curve between a place and the button.
void CrowControl::Fly(Vector3 from) {
    // A quadratic curve: at num 0.5 the start and the button weigh 0.25 each and the bend 0.5. The
    // second flight runs it backwards, num falling from 1 to 0, with the mouth of the bottle in
    // place of the start.
    const float left = 1 - num;
    transform->position(from * (left * left) + tiaodian * (2 * left * num) + mubiao * (num * num));
}

void CrowControl::Update() {
    const float step = Time::frameTime() * speednum;
    if (isdong == 1) {
        num += step;
        Fly(qidian);
        if (num > 1) {
            num = 1;
            GetObg();
        }
        return;
    }
    if (isdong == 2) {
        num -= step;
        Fly(endpos);
    }
    // In state 3 as well, so that the material stays at the beak until FangXia lets go.
    if (isdong >= 2 && jiadewu) jiadewu->transform->position(zuiba->position());
    if (isdong == 2 && num < 0) {
        num = 0;
        transform->position(endpos);
        PopObg();
    }
}

void CrowControl::GetObg() {
    isdong = 0;
    ani->Play("wuya_02");
    // DeCai has to come before JiXu, so that the material hangs at the beak when the crow leaves.
    CallLater("DeCai", 0.25f);
    CallLater("JiXu", 0.4f);
}

void CrowControl::DeCai() {
    auto hud = Game()->uikongzhi;
    int count = 0;
    // Without a button count stays 0 and typenum is that of the last flight: the crow then carries
    // a material that changes nothing.
    if (auto button = Game()->dianjikuai) {
        button->AniPlay();
        Vector2 offer = button->ReturnType();
        typenum = int(offer.x);
        count = int(offer.y);
    }
    PlaySound("3");
    auto material = Instantiate((typenum == 0 ? hud->shitou : typenum == 1 ? hud->luosi : hud->haimian)->object);
    jiadewu = material->GetComponent<CaiLiao>();
    // Once two materials are stuck, a count of 0 makes GetLiang return 0, so later drops change no
    // amounts.
    jiadewu->OnsetType(typenum, Game()->cjcontrol->rushuino < 2 ? count : 0);
    material->transform->SetParent(transform);
    material->transform->SetFirst();
    material->transform->position(zuiba->position());
    material->transform->localScale(Vector3::one);
    auto body = material->GetComponent<RigidBody2D>();
    body->gravityScale(0);
    body->simulated(false);  // on its way it pushes nothing
    material->SetActive(true);
}

void CrowControl::JiXu() {
    ani->Play("wuya_03");
    isdong = 2;
}

void CrowControl::PopObg() {
    isdong = 3;
    ani->Play("wuya_04", 1);
    CallLater("FangXia", 0.5f);
}

void CrowControl::FangXia() {
    auto scene = Game()->cjcontrol;
    isdong = 0;
    auto dropped = std::exchange(jiadewu, nullptr);
    if (ispalyer) scene->PlayerAddCaiLiao(dropped);
    else scene->AddCaiLiao(dropped);

    // It makes room for the other one.
    const Vector3 here = transform->position();
    if (Vector2::Distance(scene->myCrow->transform->position(), scene->AiCrow->transform->position()) < 200) {
        ani->Play("wuya_01");
        return HopTo(here + Vector3(isleft ? -100 : 100, 0, 0), 0.4f);
    }
    ani->Play("wuya_00");
    if (LevelData::Getdata().typenum != 3) return scene->MoveOver();
    HopTo(here + Vector3(150, isleft ? 20 : -160, 0), 0.2f);
}

void CrowControl::HopTo(Vector3 place, float seconds) {
    // The turn goes on only after the hop. A crow that is stunned by then keeps that pose.
    Tweens::MoveTo(transform, place, seconds).SetTarget(this).OnComplete([this] {
        Game()->cjcontrol->MoveOver();
        if (!iskun) ani->Play("wuya_00");
    });
}

}
