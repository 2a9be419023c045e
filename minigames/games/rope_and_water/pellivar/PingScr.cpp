/*
 * Keeps the contents of one bottle and draws them. Water and poison are amounts of which 100 fill
 * the bottle; tables for each shape turn them into the fill of the pictures and the place and size
 * of the surface. AddCaiLiao changes the amounts when a material drops in, and Iswin trims them
 * and notes the result. Drawing is a separate call: ShowWater glides to the new state,
 * ChuShowWater jumps to it. While a hardened block is shown, the surface stays where it is.
 */
#include "minigames/games/rope_and_water/pellivar/PingScr.h"
#include "engine/animation/tween.h"
#include "engine/ui/canvas.h"
#include "minigames/games/rope_and_water/pellivar/CjControle.h"
#include "minigames/games/rope_and_water/pellivar/CrowControl.h"
#include "minigames/games/rope_and_water/pellivar/DuoYuan.h"
#include "minigames/games/rope_and_water/pellivar/UIControls.h"

using namespace engine;

DESCRIBE(Pellivar::PingScr, Component) {
    FIELDS(jindu, pintype, imagejindu1, dujindu, imagejindu2, yuanmian, scened, pinss, duani, shuiani, xianshiui, yinkuai)
    STATE(isyin, isplay, isdao, iswin, isman, isgeng)
    METHODS(OnsetGuan, AddCaiLiao, ShowWater, ChuShowWater, GetPingDian, SetShui, ShowYingkuai, HideYingkuai, Neiyin, HideDu, HideShui)
    METHODS(GetShui, GetWin, GetYing, GetJindu, GetWhight, GetMaxHight, GetMianHight)
}
DESCRIBE(Pellivar::PingAaScr, Pellivar::PingScr) {}
DESCRIBE(Pellivar::PingBbScr, Pellivar::PingScr) {}

namespace Pellivar {

constexpr float Full = 100, LeastWater = 30;

// ---- shapes ----------------------------------------------------------------------------------------------------------------------

float PingScr::GetJindu(float n) const {
    // Turns an amount into the filled part of the picture, in straight pieces because the bottle's
    // width changes with height. For shape 0, 60 gives 0.4 + 0.01 * 10 = 0.5, and 100 gives 0.9.
    // An unknown shape gives 0. Negative amounts stay negative, so callers raise the water's part
    // to 0.
    switch (pintype) {
    case 0: return std::min(n < 50 ? 0.008f * n : n < 80 ? 0.4f + 0.01f * (n - 50) : 0.7f + 0.01f * (n - 80), 0.9f);
    case 1: return std::min(n < 50 ? 0.009f * n : n < 70 ? 0.45f + 0.0125f * (n - 50) : 0.7f + 0.01f * (n - 70), 1.f);
    case 2: return std::min(0.0095f * n, 1.f);
    case 3: return std::min(n < 50 ? 0.007f * n : 0.35f + 0.0124f * (n - 50), 0.97f);
    case 4: return std::min(n < 50 ? 0.01f * n : 0.5f + 0.0096f * (n - 50), 0.98f);
    case 5: return std::min(n < 30 ? 0.25f * n / 30 : 0.25f + 0.72f * (n - 30) / 70, 0.97f);
    case 9: return std::min(n < 30 ? 0.25f * n / 30 : 0.25f + 0.01f * (n - 30), 0.95f);
    case 12: return std::min(n < 90 ? 0.01f * n : 0.8f + 0.185f * (1 - (100 - n) / 98.5f), 0.985f);
    case 13: return std::min(n < 90 ? 0.01f * n : 0.8f + 0.182f * (1 - (100 - n) / 98.2f), 0.982f);
    default: return 0;
    }
}

// clang-format off
float PingScr::GetWhight(float f) const {
    // Keyed by shape, then by fill from GetJindu, not by amount. For shape 0 a fill of 0.5 has
    // passed the bound 0.48 but not 0.58, so the width is 180. Bounds must rise within a row,
    // because StepAt keeps the last one reached.
    static const std::map<int, List<Step<float>>> widths{
        {0, {{0, 160}, {0.41f, 170}, {0.48f, 180}, {0.58f, 190}, {0.63f, 200}, {0.68f, 210}, {0.73f, 215}, {0.78f, 225}, {0.83f, 235},
              {0.88f, 243}}},
        {1, {{0, 165}, {0.15f, 175}, {0.25f, 186}, {0.35f, 193}, {0.45f, 185}, {0.5f, 170}, {0.54f, 155}, {0.59f, 135}, {0.64f, 120},
              {0.69f, 100}, {0.75f, 85}, {0.9f, 105}, {0.95f, 117}}},
        {2, {{0, 116}, {0.12f, 150}, {0.18f, 165}, {0.24f, 180}, {0.28f, 190}, {0.33f, 202}, {0.38f, 214}, {0.43f, 222}, {0.52f, 230},
              {0.77f, 222}, {0.82f, 215}, {0.89f, 205}, {0.92f, 200}}},
        {3, {{0, 128}, {0.1f, 160}, {0.15f, 180}, {0.2f, 195}, {0.35f, 184}, {0.4f, 160}, {0.45f, 115}, {0.48f, 80}, {0.51f, 58},
              {0.55f, 64}, {0.65f, 74}, {0.75f, 78}, {0.85f, 90}, {0.95f, 97}}},
        {4, {{0, 102.5f}, {0.38f, 105}, {0.48f, 110}, {0.62f, 115}, {0.82f, 120}, {0.91f, 130}, {0.94f, 140}}},
        {5, {{0, 45}, {0.33f, 50}, {0.38f, 52}, {0.43f, 55}, {0.48f, 60}, {0.58f, 65}, {0.63f, 70}, {0.68f, 75}, {0.72f, 80}, {0.82f, 85},
              {0.92f, 90}}},
        {9, {{0, 100}}},
        {12, {{0, 184}, {0.03f, 217}, {0.06f, 230}, {0.08f, 240}, {0.41f, 230}, {0.43f, 216}, {0.46f, 196}, {0.48f, 182}, {0.51f, 177},
              {0.53f, 182}, {0.56f, 194}, {0.58f, 206}, {0.61f, 214}, {0.63f, 218}, {0.66f, 213}, {0.68f, 203}, {0.71f, 192}, {0.73f, 183},
              {0.76f, 170}, {0.78f, 154}, {0.81f, 120}, {0.83f, 90}, {0.86f, 74}, {0.88f, 72}, {0.94f, 92}}},
        {13, {{0, 166}, {0.03f, 195}, {0.06f, 208}, {0.11f, 204}, {0.16f, 200}, {0.21f, 198}, {0.23f, 196}, {0.29f, 192}, {0.36f, 190},
              {0.41f, 188}, {0.58f, 171}, {0.61f, 167}, {0.63f, 186}, {0.66f, 206}, {0.68f, 210}, {0.71f, 200}, {0.73f, 178}, {0.76f, 156},
              {0.78f, 130}, {0.81f, 110}, {0.83f, 88}, {0.86f, 76}, {0.91f, 97}}},
    };
    return StepAt(widths, pintype, f);
}
// clang-format on

struct Surface {
    // highest limits the surface's local height; aspect is the ellipse's height divided by its
    // width. Shape 2 at a fill of 0.05 is 116 wide and 116 * 0.275 = 31.9 high.
    float highest = 0, aspect = 0;
};
static Surface SurfaceOf(int pintype) {
    switch (pintype) {
    case 0: return {298, 0.2231133f};
    case 1: return {558, 0.2030457f};
    case 2: return {412, 0.275f};
    case 3: return {393.5f, 0.2877698f};
    case 4: return {527, 0.1088367f};
    case 5: return {328.5f, 0.2f};
    case 9: return {328.5f, 0.3f};
    case 12: return {628.8f, 0.25f};
    case 13: return {631, 0.2371134f};
    default: return {};
    }
}
float PingScr::GetMaxHight() const { return SurfaceOf(pintype).highest; }
float PingScr::GetMianHight() const { return SurfaceOf(pintype).aspect; }

// Just the height follows the fill; x and z stay as the scene has them.
Vector3 PingScr::SurfaceAt(float fill) const {
    Vector3 now = yuanmian->localPosition();
    return {now.x, std::min(fill * imagejindu1->rectTransform()->rect().height, GetMaxHight()), now.z};
}
Vector2 PingScr::SurfaceSize(float fill) const { return Vector2(1, GetMianHight()) * GetWhight(fill); }

// ---- amounts ---------------------------------------------------------------------------------------------------------------------

void PingScr::Start() {
    HideDu();
    HideShui();
    yinkuai->fillAmount(0);
    // A bottle turned upside down passes −1 to each material's RuShui.
    if (transform->eulerAngles().z > 100) isdao = -1;
}

// Level 1 starts with 92.5 whatever the caller gives. The change by 0 is there to raise the water
// to the least amount, and the first picture appears without a glide.
void PingScr::OnsetGuan(float jindu1, float dujindu1, bool player) {
    jindu = Game()->leveNum == 1 ? 92.5f : jindu1;
    dujindu = dujindu1;
    isplay = player;
    OnsetJindu(0);
    ChuShowWater();
}

// Water never falls below 30 here: 35 with a change of −10 becomes 30. The upper limit is left to
// Iswin.
void PingScr::OnsetJindu(float delta) {
    jindu = std::max(jindu + delta, LeastWater);
    LogInfo(Format("水剩余00：{:g}", jindu));
}

// Sets iswin from a total of 100 on, and isman just above it; 2 means that poison is in the
// bottle, 1 that it is water alone. With water 60 and poison 45, both become 2 and the poison is
// cut to 40, so a second call finds exactly 100 and changes nothing. Below 100 both keep their
// values.
void PingScr::Iswin() {
    dujindu = std::max(dujindu, 0.f);
    const float total = jindu + dujindu;
    if (total >= Full) iswin = dujindu > 0 ? 2 : 1;
    if (total <= Full) return;
    isman = dujindu > 0 ? 2 : 1;
    if (dujindu > 0) dujindu = std::max(0.f, Full - jindu);
    else jindu = Full;
}

void PingScr::SetShui(float jindu1) {
    jindu = jindu1;
    Iswin();
}

// What a material does depends on whether the bottle holds poison. Type 0 raises water but leaves
// poisoned contents as they are, type 1 raises whichever is on top, and the others lower it. With
// water 60 and poison 20, a sponge of 25 brings the poison to −5, which Iswin makes 0. The
// pictures change later, in ShowWater.
void PingScr::AddCaiLiao(Ref<CaiLiao> cai) {
    cai->transform->SetParent(scened);
    cai->transform->localScale(Vector3::one);
    if (pintype != 0) Tweens::MoveTo(cai->transform, {GetPingDian().x, cai->transform->position().y, cai->transform->position().z}, 0.1f);
    // Read before the amounts change, so the material meets the surface where it is drawn now.
    const float amount = cai->GetLiang(), surface = yuanmian->position().y;
    cai->RuShui(float(isdao), surface, Ref(this), {}, {});
    switch (cai->Gettypenum()) {
    case 0:
        if (dujindu > 0) cai->XiaoSan(surface);
        else OnsetJindu(amount);
        break;
    case 1:
        if (dujindu > 0) {
            dujindu += amount;
            Iswin();
        } else OnsetJindu(amount);
        break;
    default:
        if (dujindu > 0) {
            dujindu -= amount;
            Iswin();
            ShowYingkuai();
            cai->XiaoSan(surface);
        } else {
            cai->Pengzhang(surface);
            OnsetJindu(-amount);
        }
    }
    // LiuTong's answer makes the next ShowWater draw both bottles. Iswin follows because the
    // changes of water above have not been checked yet.
    isgeng = Game()->cjcontrol->LiuTong();
    Iswin();
}

// ---- what is seen ----------------------------------------------------------------------------------------------------------------

void PingScr::ShowNumber() {
    if (isplay) Game()->uikongzhi->ShowJind1(jindu + dujindu, Full, xianshiui);
    else Game()->uikongzhi->ShowJind2(jindu + dujindu, Full, xianshiui, true);
}

// isman picks the effect, and with 0 nothing is shown. HideDu and HideShui are called by name, so
// a new name has to be changed in the string too.
void PingScr::Overflow() {
    if (isman == 2) {
        LogInfo("满毒啦--------------------");
        duani->object->SetActive(true);
        CallLater("HideDu", 1.5f);
    } else if (isman == 1) {
        shuiani->object->SetActive(true);
        LogInfo("满水啦--------------------");
        CallLater("HideShui", 1.5f);
    }
}

void PingScr::ShowWater() {
    // The flag is cleared before the calls, since one of them may come back to this same bottle
    // and would otherwise never end.
    if (std::exchange(isgeng, false)) {
        Game()->cjcontrol->pinscr->ShowWater();
        Game()->cjcontrol->ai_pinscr->ShowWater();
        return;
    }
    constexpr float Seconds = 0.5f;
    auto colour = yuanmian->GetComponent<Image>();
    const bool poison = dujindu > 0;
    // The poison's picture reaches up to the total, not just its own share. For shape 0, water 60
    // and poison 20 give 0.5 and GetJindu(80) = 0.7; converting them apart would add up to 0.66.
    const float water = std::max(GetJindu(jindu), 0.f), fill = poison ? GetJindu(jindu + dujindu) : water;
    ShowNumber();
    Tweens::FillTo(imagejindu1, water, Seconds);
    // isman can be left from an earlier drop, so it has to match what the bottle holds now.
    if (isman == (poison ? 2 : 1)) Overflow();
    colour->color(poison ? Game()->duyuan : Game()->wateryuan);
    // poison is the value from the start of the glide, iswin the one at its end. A bottle that has
    // become a clean win meanwhile gets the water's colour.
    Tweens::FillTo(imagejindu2, poison ? fill : 0, Seconds).SetTarget(this).OnComplete([=, this] {
        if (poison && iswin == 1) colour->color(Game()->wateryuan);
    });
    // The fills glide on, but the surface keeps its height and takes the block's colour. KunWuYa
    // is called for this side; Neiyin makes the matching call to KunJie.
    if (isyin) {
        Game()->cjcontrol->KunWuYa(isplay);
        colour->color(Game()->yingyuan);
        return;
    }
    auto rect = As<RectTransform>(yuanmian);
    Tweens::LocalMoveTo(yuanmian, SurfaceAt(fill), Seconds);
    Tweens::Value([=] { return rect->sizeDelta(); }, [=](Vector2 size) { rect->sizeDelta(size); }, SurfaceSize(fill), Seconds, rect);
}

// Draws the same state as ShowWater at once, for the start and for the end of a block. It doesn't
// look at isyin, and shows an overflow just for poison.
void PingScr::ChuShowWater() {
    const bool poison = dujindu > 0;
    const float water = std::max(GetJindu(jindu), 0.f), fill = poison ? GetJindu(jindu + dujindu) : water;
    ShowNumber();
    imagejindu1->fillAmount(water);
    if (poison && isman == 2) Overflow();
    imagejindu2->fillAmount(poison ? fill : 0);
    yuanmian->GetComponent<Image>()->color(poison && iswin != 1 ? Game()->duyuan : Game()->wateryuan);
    yuanmian->localPosition(SurfaceAt(fill));
    As<RectTransform>(yuanmian)->sizeDelta(SurfaceSize(fill));
}

void PingScr::ShowYingkuai() {
    isyin = true;
    // Takes the fill that is still on screen, so the block is as high as the poison was before the
    // sponge lowered it.
    yinkuai->fillAmount(imagejindu2->fillAmount());
}
// isyin ends at once, so ShowWater moves the surface again, while the block stays visible for
// another 1.2 seconds until Neiyin.
void PingScr::HideYingkuai() {
    isyin = false;
    CallLater("Neiyin", 1.2f);
}
void PingScr::Neiyin() {
    yinkuai->fillAmount(0);
    // Puts the surface at the height it did not follow while the block was there.
    ChuShowWater();
    Game()->cjcontrol->KunJie(isplay);
}

}
