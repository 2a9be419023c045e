/*
 * Works out and draws the bottles with two tubes on a chamber. AddCaiLiao starts a material's fall
 * and changes the amounts at once; OnsetZhi then spreads water and poison anew and notes a full or
 * overflowing tube. The pictures follow later, when the material crosses the surface and calls
 * ChuShowWater, while OnsetGuan and Neiyin draw without delay through ChuShow. Both ways of
 * drawing pass through ShowBlock, whose React lets the derived bottle answer to hard poison. That
 * state is kept in isyin until HideYingkuai clears it.
 */
#include "minigames/games/rope_and_water/pellivar/DuoGuanPinScr.h"
#include "engine/animation/tween.h"
#include "minigames/games/rope_and_water/pellivar/CjControle.h"
#include "minigames/games/rope_and_water/pellivar/CrowControl.h"
#include "minigames/games/rope_and_water/pellivar/UIControls.h"

using namespace engine;

DESCRIBE(Pellivar::TubeBottle, Component) {
    FIELDS(pintype, jindu, jindu1, jindu2, dujindu0, dujindu1, dujindu2)
    FIELDS(image_shui0, image_du0, image_shui1, image_du1, image_shui2, image_du2, maxliang, hengwei2, pinss1, pinss2, dangqianxu, scened)
    FIELDS(duani, shuiani, duani1, yuan0, yuan1, yuan2, yingkuai0, yingkuai1, yingkuai2, yuan3, image_du3, yingkuai3, xianshiui1,
           xianshiui2)
    STATE(overtype, isyin, isman, isplay)
    METHODS(OnsetGuan, AddCaiLiao, ChuShowWater, GetPingDian, ShowYingkuai, HideYingkuai, Neiyin, HideShui, HideDu, GetYing, GetWin)
}
DESCRIBE(Pellivar::DuoGuanPinScr, Pellivar::TubeBottle) { METHODS(GetYingplay, GetYingAi) }
DESCRIBE(Pellivar::LiuTongPing, Pellivar::TubeBottle) {}
DESCRIBE(Pellivar::LiuTongKong, Component) {}

namespace Pellivar {

void TubeBottle::Awake() {
    // The chamber starts full. OnsetGuan doesn't set it, so it has to come after this.
    jindu = maxliang.x;
    duani->object->SetActive(false);
    shuiani->object->SetActive(false);
    for (auto& block : {yingkuai0, yingkuai1, yingkuai2, yingkuai3}) block->fillAmount(0);
    for (Ref<SurfaceGauge> gauge : {Ref<SurfaceGauge>(yuan0), Ref<SurfaceGauge>(yuan1), Ref<SurfaceGauge>(yuan2), Ref<SurfaceGauge>(yuan3)})
        gauge->Onset(pintype);
}

void TubeBottle::OnsetGuan(float water1, float poison1, float water2, float poison2, bool ispl) {
    jindu1 = water1;
    dujindu1 = poison1;
    jindu2 = water2;
    dujindu2 = poison2;
    isplay = ispl;
    OnsetZhi();
    ChuShow();
}

// ---- amounts ---------------------------------------------------------------------------------------------------------------------

// Water and poison find their places.
void TubeBottle::OnsetZhi() {
    // Too little water is made up in the chamber: with a least of 20 and 15 left in all, jindu
    // becomes 20. The −Infinity of LiuTongPing switches this off.
    if (jindu + jindu1 + jindu2 < LeastWater()) jindu = LeastWater();
    const float chamber = maxliang.x, water = jindu + jindu1 + jindu2, poison = dujindu0 + dujindu1 + dujindu2;
    const bool shortage = jindu < chamber || water < chamber;
    // Poison changes its place only when the chamber was short of water or still is. With a
    // chamber of 60, water 50 and poison 20, 10 of the poison fill the chamber and 5 go into each
    // tube.
    if (shortage) {
        dujindu0 = Clamp(poison, 0.f, std::max(chamber - water, 0.f));
        dujindu1 = dujindu2 = (poison - dujindu0) / 2;
    }
    // Only the sum of the water counts, so a tube that a sponge took below zero is made up from
    // the rest: 60, −5 and 5 give a chamber of 60 and two empty tubes.
    jindu = std::min(water, chamber);
    jindu1 = jindu2 = (water - jindu) / 2;

    // Has to see the amounts before the cut below: with maxliang.z 30, water at 32 must count as
    // running over before it is set back to 30. The cut holds for tube 1 too, as its water stands
    // no higher than the rim of tube 2.
    PanMan();
    Over();
    jindu1 = std::min(jindu1, maxliang.z);
    jindu2 = std::min(jindu2, maxliang.z);

    auto hud = Game()->uikongzhi;
    if (isplay) {
        hud->ShowJind1(Held(1), maxliang.y, xianshiui1);
        hud->ShowJind2(Held(2), maxliang.z, xianshiui2, false);
    } else {
        hud->ShowJind3(Held(1), maxliang.y, xianshiui1);
        hud->ShowJind4(Held(2), maxliang.z, xianshiui2);
    }
}

void TubeBottle::PanMan() {
    // At the rim a tube is full, and only above it does it run over. The later tests win: poison
    // at the top of tube 1 replaces what tube 2 has set, while a tube 1 without poison decides
    // nothing.
    const int second = dujindu2 > 0 ? 2 : 1;
    if (Held(2) > maxliang.z) overtype = second;
    if (Held(2) >= maxliang.z) isman = second;
    if (dujindu1 <= 0) return;
    if (Held(1) > maxliang.y) {
        overtype = 3;
        PoisonOver();
    }
    if (Held(1) >= maxliang.y) isman = 3;
}

void TubeBottle::Over() {
    if (overtype == 1) {
        shuiani->object->SetActive(true);
        CallLater("HideShui", 1.5f);
    } else if (overtype > 1) {
        (overtype == 2 ? duani : duani1)->object->SetActive(true);
        CallLater("HideDu", 1.5f);
    }
}
void TubeBottle::HideDu() {
    duani->object->SetActive(false);
    duani1->object->SetActive(false);
}

Vector3 TubeBottle::GetPingDian(int xu) {
    // Asking for a mouth also chooses the tube that AddCaiLiao uses next; −1 keeps the last
    // choice. In shape 7, xu 0 means tube 2.
    if (xu != -1) dangqianxu = xu;
    return (FirstTube() ? pinss1 : pinss2)->position();
}

void TubeBottle::AddCaiLiao(Ref<CaiLiao> cai, bool ispaly) {
    constexpr float Middle = 2;  // a height where every tube has a part
    const float amount = cai->GetLiang();
    cai->transform->SetParent(scened);
    const Vector3 at = cai->transform->position();
    const Vector3 mouth = ispaly ? Game()->cjcontrol->GetPlayerPing() : Game()->cjcontrol->GetAIDingPing();
    if (pintype != 0) Tweens::MoveTo(cai->transform, {mouth.x, at.y, at.z}, 0.1f);

    const bool first = FirstTube();
    float &water = first ? jindu1 : jindu2, &poison = first ? dujindu1 : dujindu2;
    const float surface = (first ? yuan1->yuana : yuan2->yuana)->position().y;
    // It falls to the surface in its tube, or to that of the chamber if the tube is empty. This
    // comes before XiaoSan and Pengzhang, whose heights replace this one.
    Take(cai, water + poison > 0 ? surface : yuan0->yuana->position().y);

    float& reached = poison > 0 ? poison : dujindu0;  // the poison that it meets
    if (cai->Gettypenum() == 0) {
        // Poison dissolves a stone, whether it is in the tube or in the chamber below. No amount
        // changes, so there is nothing to spread.
        if (reached > 0) return cai->XiaoSan(Middle);
        water += amount;
    } else if (cai->Gettypenum() == 1) {
        // A screw feeds the poison that it meets: one turns 10 into 12.5.
        if (reached > 0) reached += amount;
        else water += amount;
    } else if (poison > 0) {
        // Before the subtraction, because ShowYingkuai asks Held(1) whether the upper part of the
        // tube hardens too.
        if (first) ShowYingkuai(2, cai);
        poison = std::max(0.f, poison - amount);
        if (!first) {
            OnsetZhi();
            return ShowYingkuai(3, cai);
        }
    } else if (water > 0) {
        cai->Pengzhang(surface);
        // May go below zero; OnsetZhi then takes what is missing from the other amounts.
        water -= amount;
    } else if (dujindu0 > 0) {
        ShowYingkuai(1, cai);
        // Replaces the height that ShowYingkuai has just set, so the sponge sinks to Middle before
        // it dissolves.
        cai->XiaoSan(Middle);
        dujindu0 = std::max(0.f, dujindu0 - amount);
    } else jindu -= amount;
    OnsetZhi();
}

// ---- hard poison -----------------------------------------------------------------------------------------------------------------

void TubeBottle::ShowYingkuai(int num, Ref<CaiLiao> cai) {
    isyin = num;
    auto harden = [&](Ref<Image> block, Ref<Image> poison, const SurfaceGauge& gauge) {
        // Copies the picture and not the amount: the picture still shows the poison as it was
        // before this drop.
        block->fillAmount(poison->fillAmount());
        cai->XiaoSan(gauge.yuana->position().y);
    };
    if (num == 1) harden(yingkuai0, image_du0, *yuan0);
    if (num == 2) {
        harden(yingkuai1, image_du1, *yuan1);
        if (Held(1) > 0) harden(yingkuai3, image_du3, *yuan3);
    }
    if (num == 3) harden(yingkuai2, image_du2, *yuan2);
}
void TubeBottle::HideYingkuai() {
    // The bottle counts as free at once, while the blocks stay in sight until Neiyin. Its redraw
    // needs the 0 as well: only then do the surfaces of the hard poison move again.
    isyin = 0;
    CallLater("Neiyin", 1.2f);
}
void TubeBottle::Neiyin() {
    for (auto& block : {yingkuai0, yingkuai1, yingkuai2, yingkuai3}) block->fillAmount(0);
    ChuShow();
    Recover();
}
void TubeBottle::Recover() { Game()->cjcontrol->KunJie(isplay); }
void TubeBottle::FixTube() const {
    if (isplay) Game()->uikongzhi->OnDingzhu();
}

bool DuoGuanPinScr::GetYingplay() const {
    LogInfo(Format("------3333：{}", isyin));
    return isyin == 1 || isyin == 3;
}
void DuoGuanPinScr::Take(Ref<CaiLiao> cai, float line) {
    // RuShui shrinks the width relative to the present scale, so it has to start from 1 to end at
    // 0.6 like the height.
    cai->transform->localScale(Vector3::one);
    cai->RuShui(1, line, {}, Ref(this), {});
}
void DuoGuanPinScr::React() {
    auto scene = Game()->cjcontrol;
    if (isyin == 1 || (isyin != 0 && pintype == 10)) {
        // With isduoguan 4, hard poison in tube 2 (isyin 3) stuns the player's crow and that in
        // other places the computer's; with 5 it is the other way round.
        const bool player = (isyin == 3) == (Game()->isduoguan == 4);
        scene->KunWuYa(player);
        stunned = player ? scene->myCrow : scene->AiCrow;
    } else if (isyin != 0) FixTube();
    else if (!isplay) scene->SuiAikou(false);
}
void DuoGuanPinScr::Recover() {
    // From 4 on both sides share the bottle, so isplay can't tell whose crow recovers and plass
    // does. JieKun does nothing for a crow that is already awake.
    Game()->cjcontrol->KunJie(Game()->isduoguan >= 4 ? CjControle::plass : isplay);
    if (auto crow = std::exchange(stunned, nullptr)) crow->JieKun();  // the other side's: nobody else would wake it
}
void DuoGuanPinScr::FixTube() const {
    if (isplay) TubeBottle::FixTube();
    else Game()->cjcontrol->SuiAikou(true);
}

void LiuTongPing::Take(Ref<CaiLiao> cai, float line) { cai->RuShui(1, line, {}, {}, Ref(this)); }
void LiuTongPing::React() {
    if (isyin == 1) Game()->cjcontrol->KunWuYa(isplay);
    else if (isyin != 0) FixTube();
}

// ---- what is seen ----------------------------------------------------------------------------------------------------------------

constexpr float Quick = 0.01f, Slow = 0.5f;

// At once.
void TubeBottle::ChuShow() {
    const float tube = maxliang.z, top = Top();
    image_du3->fillAmount(top);
    if (top > 0) yuan3->Showset(top, false, Slow);
    image_shui0->fillAmount(jindu / maxliang.x);
    // Filled to the sum, as it lies behind the water: 50 of water and 10 of poison in a chamber of
    // 60 give 50/60 and 60/60, and the poison shows as the strip between.
    image_du0->fillAmount((jindu + dujindu0) / maxliang.x);
    ShowChamber(Quick);
    ShowBlock();
    image_shui1->fillAmount(jindu1 / tube);
    image_du1->fillAmount(Held(1) / tube);
    if (ChamberCovered()) yuan0->Hideyuan();
    ShowTubes(Quick);
    // After ShowTubes, which may have switched yuan1 on: above the height of tube 2 the surface is
    // that of yuan3.
    if (Held(1) > tube) yuan1->Hideyuan();
    else if (isyin != 3) yuan3->Hideyuan();
    image_shui2->fillAmount(jindu2 / tube);
    image_du2->fillAmount(Held(2) / tube);
    Cap();
}

// Flowing.
void TubeBottle::ChuShowWater() {
    const float tube = maxliang.z, top = Top();
    Tweens::FillTo(image_shui0, jindu / maxliang.x, Slow);
    Tweens::FillTo(image_du0, (jindu + dujindu0) / maxliang.x, Slow);
    ShowChamber(Slow);
    ShowBlock();
    ShowTubes(Slow);

    const bool wasHigh = image_du3->fillAmount() > 0;
    // Cap may have left it short of the upper part; it starts from full so that no gap shows where
    // the two pictures meet.
    if (wasHigh) image_du1->fillAmount(1);
    Tweens::FillTo(image_du1, Held(1) / tube, Slow).SetEase(wasHigh ? Ease::OutSine : Ease::Linear);
    Tweens::FillTo(image_du3, top, Slow).SetEase(Ease::Linear);
    if (ChamberCovered()) yuan0->Hideyuan();
    if (top > 0) {
        yuan3->Showset(top, false, Slow);
        yuan1->Hideyuan();
    } else yuan3->Hideyuan();

    Tweens::FillTo(image_shui1, jindu1 / tube, Slow);
    Tweens::FillTo(image_du2, Held(2) / tube, Slow);
    // Capped only when the flow has ended, as the running tweens would overwrite it.
    Tweens::FillTo(image_shui2, jindu2 / tube, Slow).SetTarget(this).OnComplete({this, &TubeBottle::Cap});
}

// With tube 1 holding 50 and tube 2 holding 40, 45 in tube 1 gives 5 / 10 = 0.5, and 40 or less
// gives 0. maxliang.y has to be greater than maxliang.z.
float TubeBottle::Top() const { return std::max(0.f, (Held(1) - maxliang.z) / (maxliang.y - maxliang.z)); }
// Anything in tube 1 hides the surface of the chamber. Hard poison in the chamber is the
// exception: neither this nor ShowChamber touches yuan0 then.
bool TubeBottle::ChamberCovered() const { return (jindu1 > 0 || dujindu1 > 0) && isyin != 1; }

void TubeBottle::ShowChamber(float seconds) {
    if (jindu1 <= 0 && dujindu1 <= 0 && isyin != 1) yuan0->Showset((jindu + std::max(dujindu0, 0.f)) / maxliang.x, dujindu0 <= 0, seconds);
}

void TubeBottle::ShowBlock() {
    auto harden = [](const SurfaceGauge& gauge) { gauge.yuana->GetComponent<Image>()->color(Game()->yingyuan); };
    if (isyin == 1) harden(*yuan0);
    if (isyin == 2) harden(*yuan1);
    if (isyin == 3) {
        harden(*yuan2);
        harden(*yuan3);
    }
    // As this comes with the redraw, a crow is stunned when the material reaches the surface and
    // not when it is let go.
    React();
}

// The surfaces in the tubes, which have one as long as the chamber is full. That of hard poison stays as it is.
void TubeBottle::ShowTubes(float seconds) {
    const bool full = Approximately((jindu + dujindu0) / maxliang.x, 1);
    auto show = [&](SurfaceGauge& gauge, float water, float poison) {
        if (!full) return gauge.Hideyuan();
        // Poison that is only in the chamber colours the surfaces in the tubes too.
        gauge.Showset((water + std::max(poison, 0.f)) / maxliang.z, poison <= 0 && dujindu0 <= 0, seconds);
    };
    if (isyin != 2) show(*yuan1, jindu1, dujindu1);
    if (isyin != 3) show(*yuan2, jindu2, dujindu2);
}

void TubeBottle::Cap() {
    auto cap = [this](Ref<Image> image) { image->fillAmount(std::min(image->fillAmount(), hengwei2)); };
    // Only when it ends exactly at the seam; any higher, and it has to stay full to meet
    // image_du3. The cap only lowers: with hengwei2 0.97 a fill of 1 becomes 0.97 and one of 0.5
    // stays.
    if (Held(1) == maxliang.z) cap(image_du1);
    for (auto& image : {image_shui1, image_shui2, image_du2}) cap(image);
}

}
