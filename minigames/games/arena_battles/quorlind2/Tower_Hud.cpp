/*
 * Draws what floats over the units: life bars, flying damage numbers, round tips and one count
 * text. Calls such as FlyHp and UpdateRoundTip only pick a piece and set its goal or text;
 * LateUpdate then moves the pieces and turns them to the camera. Bars, numbers and tips are kept
 * in lists and used again: a free bar or tip has no target, a free number has used unset, and all
 * of them wait far outside the view. Awake must run first, as it measures the templates and fills
 * the lists.
 */
#include "minigames/games/arena_battles/quorlind2/Tower_Hud.h"
#include "engine/math/random.h"

using namespace engine;

DESCRIBE(Quorlind2::HpFlyAnimation) { FIELDS(DurationTime, ScaleCurve, OffsetXCurve, OffsetYCurve) }
DESCRIBE(Quorlind2::Tower_Hud, Component) {
    FIELDS(NeedHpFly, NeedHpBarEffect, HpBarRefreshTime, HpBar, HpBar_Role, HpBar_Boss, HpBarTextOffset, HpBar_RoleTextOffset,
           HpBar_BossTextOffset)
    FIELDS(BossHp_bossIconPosOffset, BossHp_widthOffset, Hp_bossIconPosOffset, Hp_widthOffset, RoundTip, HpFly, NumText)
    FIELDS(RoundTipOffset, BossRoundTipOffset, NumPosOffset)
    FIELDS(NormalHpFlyAnimations, CritHpFlyAnimations, SmallCritHpFlyAnimations, BigCritHpFlyAnimations)
    FIELDS(color0, color1, color2, color3, color4, color5, color6, color7, color8)
    STATICS(Instance)
    METHODS(FlyHp, Despawn, SetHpVisible, UpdateRoundTip, DespawnRoundTip, SetNumText, GetHudCanvas, GetHudCamera, ConvertToKMG)
}

namespace Quorlind2 {

static constexpr Vector3 Away{0, 9999999, 0};  // where free pieces wait
static constexpr Vector3 Shown{0.01f, 0.01f, 1};

// Divides by 1000 until the value is below 1000 or T is reached, then rounds. 1234567 with one
// decimal place takes two divisions and gives 1.2 with the unit M. Values below 1000 come back
// unrounded with an empty unit, and the sign is kept.
double Tower_Hud::ConvertToKMG(double data, std::string& unit, int decimalPlaces) {
    static const char* const units[] = {"", "K", "M", "G", "T"};
    int i = 0;
    for (double size = std::abs(data); i < 4 && size >= 1000; size /= 1000) ++i;
    unit = units[i];
    const double places = std::pow(10, Clamp(decimalPlaces, 0, 15));
    return i == 0 ? data : std::nearbyint(data / std::pow(1000, i) * places) / places;
}
static std::string Short(double value) {
    std::string unit;
    return Format("{}", Tower_Hud::ConvertToKMG(value, unit, 1)) + unit;
}

// ---- making ----------------------------------------------------------------------------------------------------------------------

Ref<Transform> Tower_Hud::Make(const Ref<SceneObject>& original, bool behind) {
    auto piece = Instantiate(original, transform)->transform;
    if (behind) piece->SetFirst();
    piece->position(Away);
    return piece;
}
// Takes the label out of its piece and hangs it on the HUD itself. From then on it no longer
// follows the piece, so whoever moves, scales or frees a piece must do the same to its label.
Ref<Text> Tower_Hud::Lift(const Ref<Transform>& piece) {
    auto label = piece->Find("lbl_value");
    label->SetParent(transform);
    return label->GetComponent<Text>();
}

void Tower_Hud::Awake() {
    constexpr int Cached = 50;  // bars, and numbers
    WithInstance::Awake();
    m_camera = object->GetComponent<Canvas>()->worldCamera();
    // Measured before the first createHud, which reads m_sizes. Later changes of width start from
    // these values and not from a bar that has been altered already.
    for (int style : {Normal, Role, Boss}) {
        const auto original = (style == Normal ? HpBar : style == Role ? HpBar_Role : HpBar_Boss)->transform;
        const auto size = As<RectTransform>(original->Find("img_value_bg"))->sizeDelta();
        const auto mark = As<RectTransform>(original->Find("img_boss"));
        m_sizes[style] = {size.x, size.y, As<RectTransform>(original->Find("img_value"))->anchoredPosition(),
                          mark ? mark->anchoredPosition() : Vector2()};
    }
    for (int i = 0; i < Cached; ++i) createHud(Normal);
    createHud(Role);
    createHud(Boss);
    if (NumText) (m_numText = Make(NumText, false)->GetComponent<Text>())->object->SetActive(false);
    if (NeedHpFly)
        for (int i = 0; i < Cached; ++i) m_hpFlyList.push_back({Make(HpFly, false)->GetComponent<Text>()});
}

void Tower_Hud::createHud(int style) {
    const auto piece = Make(style == Normal ? HpBar : style == Role ? HpBar_Role : HpBar_Boss, true);
    HpBarData bar{.style = style, .bar = As<RectTransform>(piece)};
    bar.background = As<RectTransform>(piece->Find("img_value_bg"));
    bar.value = As<RectTransform>(piece->Find("img_value"));
    bar.height = m_sizes[style].height;
    bar.full = m_sizes[style].width;
    // The mark is optional; without one, mark and markGroup stay empty and later steps pass over
    // them.
    if (auto mark = piece->Find("img_boss")) {
        bar.mark = As<RectTransform>(mark);
        bar.markGroup = mark->GetComponent<CanvasGroup>();
    }
    bar.label = Lift(piece);
    m_hpBarList.push_back(bar);
}

// A boss's mark takes room from the bar. Role bars have none.
void Tower_Hud::ChangeWidthByBarStyle(HpBarData& bar, int barStyle) {
    // Free bars are used again, so a bar may still have the layout of its last owner; both cases,
    // marked and unmarked, are therefore set in full. With a width of 100 and 20 taken, the value
    // starts 20 further along and full becomes 80. The offsets are added to the template's places,
    // so repeated calls don't add up.
    if (!bar.mark || bar.style == Role) return;
    const auto& size = m_sizes[bar.style];
    const bool marked = barStyle == 2, boss = bar.style == Boss;
    const float aside = marked ? (boss ? BossHp_bossIconPosOffset : Hp_bossIconPosOffset) : 0;
    const float taken = marked ? (boss ? BossHp_widthOffset : Hp_widthOffset) : 0;
    bar.mark->anchoredPosition(size.mark + Vector2(aside, 0));
    bar.value->anchoredPosition(size.value + Vector2(taken, 0));
    bar.full = size.width - taken;
    bar.value->sizeDelta({bar.full, bar.value->sizeDelta().y});
}

// ---- a hit -----------------------------------------------------------------------------------------------------------------------

void Tower_Hud::FlyHp(Ref<Transform> target, int hp, int maxHp, int damage, int isCrit, int barStyle, int style, int colorIndex,
                      int languageID) {
    constexpr double LeastGap = 0.1;
    constexpr float ShrinkTime = 0.2f, BackgroundDelay = 0.05f;
    if (!target) return;
    style = Clamp(style, 0, 2);
    // Comes before the tests for the bar, so a number flies even where no bar is shown. A damage
    // of 0 flies only with a languageID other than 0.
    if ((damage != 0 || languageID != 0) && NeedHpFly) FlyNumber(target, damage, isCrit, style, colorIndex);
    if (barStyle == 0 || damage >= maxHp) return;  // who loses a whole life at once shows no bar

    auto* found = BarOf(target, style);
    auto& bar = found ? *found : addHpBar(target, style, barStyle);
    // 30 of 120 life is a share of 0.25, which on a bar 80 wide makes a goal of 20. Life below 0
    // counts as 0, and a maxHp of 0 must not be divided by.
    const float share = maxHp > 0 ? std::max(0.f, float(hp) / float(maxHp)) : 0;
    const double now = Time::playTime();
    // Hits that come less than 0.1 seconds after the last one shown leave bar and label as they
    // are. A share of 0 always passes, since the bar is only released once its goal is 0; a new
    // bar passes too, as its time is -1.
    if (share != 0 && NeedHpBarEffect && bar.time >= 0 && now - bar.time < LeastGap) return;
    bar.time = now;
    bar.goal = share * bar.full;
    // The background waits a little and then follows the value, which leaves the lost part in view
    // for a moment. A wait that is still running is not started over.
    if (bar.delay <= 0) bar.delay = BackgroundDelay;
    // The step for one pass of MoveBars, fixed here from the present frame time. From 80 to 20
    // with frames of 0.02 seconds it is 60 * 0.02 / 0.2 = 6, so ten passes; a long
    // HpBarRefreshTime makes the shrinking slower.
    bar.step = std::abs(bar.value->sizeDelta().x - bar.goal) * Time::frameTime() / ShrinkTime;
    if (!NeedHpBarEffect) {
        for (auto& rect : {bar.value, bar.background}) rect->sizeDelta({bar.goal, bar.height});
        // Without the effect MoveBars doesn't release bars, so an empty one has to go here.
        if (bar.goal == 0) return Release(bar);
    }
    if (bar.label) bar.label->text(Short(std::max(0, hp)));
    if (bar.markGroup) bar.markGroup->alpha = barStyle == 2 ? 1 : 0;
}

void Tower_Hud::FlyNumber(Ref<Transform> target, int damage, int isCrit, int style, int colorIndex) {
    const Color colors[] = {color0, color1, color2, color3, color4, color5, color6, color7, color8};
    // Turned into a double first, because the lowest int has no positive counterpart.
    const double amount = std::abs(double(damage));
    // Damage above 0 is a loss and healing comes in below 0: 12345 shows as -12.3K, -500 as +500.
    // Amounts under 10000 are written out in full.
    std::string text = damage == 0 ? "" : (damage > 0 ? "-" : "+") + (amount >= 10000 ? Short(amount) : Format("{}", amount));
    if (isCrit > 0) text = "!" + text;
    const bool red = isCrit > 0 || (colorIndex == 0 && style == 1);

    auto& number = getHpFly();
    number.text->text(text);
    // Healing that is not critical is green whatever the index says. Criticals take color1, as
    // does index 0 with style 1; other indexes are clamped to the nine colours.
    number.text->color(damage < 0 && isCrit <= 0 ? Color(0, 1, 0) : colors[red ? 1 : Clamp(colorIndex, 0, 8)]);
    number.text->transform->position(target->position());
    number.text->transform->localScale(Shown);
    number.used = true;
    number.time = 0;
    // The flight is reckoned from this place, so the number doesn't follow a target that walks on
    // or disappears.
    number.start = target->position();
    const auto& motions = isCrit == 1   ? CritHpFlyAnimations
                          : isCrit == 2 ? SmallCritHpFlyAnimations
                          : isCrit == 3 ? BigCritHpFlyAnimations
                                        : NormalHpFlyAnimations;
    // One of the motions for this kind of hit by chance; an empty list falls back to the default
    // motion.
    number.animation = motions.empty() ? HpFlyAnimation() : motions[Random::Range(0, motions.count())];
}

// The number returned is not yet marked as used. The caller must do that, or the next hit gets the
// same one.
Tower_Hud::HpFlyData& Tower_Hud::getHpFly() {
    for (auto& number : m_hpFlyList)
        if (!number.used) return number;
    m_hpFlyList.push_back({Make(HpFly, false)->GetComponent<Text>()});
    return m_hpFlyList.back();
}

// ---- bars ------------------------------------------------------------------------------------------------------------------------

void Tower_Hud::HpBarData::Scale(Vector3 size) const {
    bar->localScale(size);
    if (label) label->transform->localScale(size);
}

// A style below 0 matches every style. Free bars have no target, so a null target is refused
// rather than matched with one of them.
Tower_Hud::HpBarData* Tower_Hud::BarOf(const Ref<Transform>& target, int style) {
    for (auto& bar : m_hpBarList)
        if (target && bar.target == target && (style < 0 || bar.style == style)) return &bar;
    return nullptr;
}

Tower_Hud::HpBarData& Tower_Hud::addHpBar(Ref<Transform> target, int style, int barStyle) {
    // Only a bar of the same style will do, as each style is built from its own template.
    auto free = std::ranges::find_if(m_hpBarList, [&](auto& bar) { return !bar.target && bar.style == style; });
    if (free == m_hpBarList.end()) {
        createHud(style);
        free = m_hpBarList.end() - 1;
    }
    // Has to come before the sizes are set, because it may change full. The bar then starts at
    // full width, so the first hit is seen to shrink it.
    ChangeWidthByBarStyle(*free, barStyle);
    for (auto& rect : {free->value, free->background}) rect->sizeDelta({free->full, free->height});
    free->Scale(Shown);  // who had it before may have been hidden
    free->target = target;
    free->time = -1;
    return *free;
}

// Clearing the target is what makes the bar free for addHpBar. The delay is cleared too, so that
// the next owner's first hit starts its own wait.
void Tower_Hud::Release(HpBarData& bar) {
    bar.target = nullptr;
    bar.delay = 0;
    bar.bar->position(Away);
    if (bar.label) bar.label->transform->position(Away);
}
void Tower_Hud::Despawn(Ref<Transform> target) {
    if (auto* bar = BarOf(target)) Release(*bar);
}
void Tower_Hud::SetHpVisible(Ref<Transform> target, bool isShow) {
    auto* bar = BarOf(target);
    // Hidden by a scale of zero: the bar keeps its target and goes on following and shrinking
    // unseen.
    if (bar) bar->Scale(isShow ? Shown : Vector3());
}

// Goes one step towards the goal and returns true only if the width was there before the call. A
// step may pass the goal, and the next call then sets it exactly: width 22, goal 20 and step 6
// give 16, then 20. Growth, as after healing, happens in one go.
bool Tower_Hud::Shrink(const Ref<RectTransform>& rect, const HpBarData& bar) const {
    const float width = rect->sizeDelta().x;
    if (width == bar.goal) return true;
    rect->sizeDelta({width > bar.goal ? width - bar.step : bar.goal, bar.height});
    return false;
}

void Tower_Hud::MoveBars() {
    // Time is gathered until HpBarRefreshTime is reached, so between passes the bars neither
    // follow nor shrink.
    if ((m_currentTime += Time::frameTime()) < HpBarRefreshTime) return;
    m_currentTime = 0;
    const auto facing = m_camera->transform->rotation();
    for (auto& bar : m_hpBarList) {
        if (!bar.target) continue;
        const Vector3 at = bar.target->position();
        bar.bar->SetPlace(at, facing);
        if (bar.label)
            bar.label->transform->SetPlace(at + (bar.style == Normal ? HpBarTextOffset
                                                 : bar.style == Role ? HpBar_RoleTextOffset
                                                                     : HpBar_BossTextOffset),
                                           facing);
        if (!NeedHpBarEffect) continue;
        Shrink(bar.value, bar);
        // The order matters: the wait runs out first, then the background shrinks, and only when
        // it has arrived at a goal of 0 is the bar freed. Releasing it earlier would cut off the
        // end of the effect.
        if ((bar.delay -= Time::frameTime()) <= 0 && Shrink(bar.background, bar) && bar.goal == 0) Release(bar);
    }
}

// ---- after each frame ------------------------------------------------------------------------------------------------------------

void Tower_Hud::LateUpdate() {
    MoveNumbers();
    MoveBars();
    const auto facing = m_camera->transform->rotation();
    for (auto& tip : m_roundTipList) {
        if (!tip.target) continue;
        const Vector3 at = tip.target->position() + (tip.style == 2 ? BossRoundTipOffset : RoundTipOffset);
        tip.label->transform->rotation(facing);
        if (tip.style == 1) continue;
        tip.tip->SetPlace(at, facing);
        tip.label->transform->position(at);
    }
    if (m_numText && m_numTarget && m_numText->object->activeSelf())
        m_numText->transform->SetPlace(m_numTarget->position() + NumPosOffset, facing);
}

void Tower_Hud::MoveNumbers() {
    for (auto& number : m_hpFlyList) {
        if (!number.used) continue;
        const auto place = number.text->transform;
        const float t = (number.time += Time::frameTime()) / number.animation.DurationTime;
        // Written as a negation so that a DurationTime of 0, where 0 / 0 is not a number, ends the
        // flight as well.
        if (!(t <= 1)) {
            number.used = false;
            place->position(Away);
            continue;
        }
        place->rotation(m_camera->transform->rotation());
        place->localScale(Shown * number.animation.ScaleCurve.Evaluate(t));
        // The second curve moves the number along z, not in height; y stays as it was set at the
        // hit.
        place->position({number.start.x + number.animation.OffsetXCurve.Evaluate(t), place->position().y,
                         number.start.z + number.animation.OffsetYCurve.Evaluate(t)});
    }
}

// ---- round tips and the count ----------------------------------------------------------------------------------------------------

void Tower_Hud::UpdateRoundTip(Ref<Transform> target, int value, int style) {
    // With a target it finds that target's tip, with none a free one, in both cases of the same
    // style.
    auto find = [&](const Ref<Transform>& of) {
        return std::ranges::find_if(m_roundTipList, [&](auto& tip) { return tip.style == style && (of ? tip.target == of : !tip.target); });
    };
    // The target's own tip comes first, so a new value replaces the old one; then a free tip, and
    // a new piece only if there is neither.
    auto tip = find(target);
    if (tip == m_roundTipList.end()) tip = find({});
    if (tip == m_roundTipList.end()) {
        const auto piece = Make(RoundTip, true);
        m_roundTipList.push_back({style, piece, Lift(piece), {}});
        tip = m_roundTipList.end() - 1;
    }
    tip->target = target;
    tip->label->text(std::to_string(value));
    // The last round is shown in red, others in white.
    tip->label->color(value == 1 ? Color(1, 0, 0) : Color(1, 1, 1));
}
void Tower_Hud::DespawnRoundTip(Ref<Transform> target) {
    for (auto& tip : m_roundTipList) {
        // A free tip has no target either, so a null target must not match. One call frees one
        // tip.
        if (!target || tip.target != target) continue;
        tip.target = nullptr;
        tip.tip->position(Away);
        tip.label->transform->position(Away);
        return;
    }
}

void Tower_Hud::SetNumText(Ref<Transform> target, int num) {
    // Kept even when the text is hidden, since LateUpdate follows this target as soon as the text
    // is active.
    m_numTarget = target;
    if (!m_numText) return;
    m_numText->object->SetActive(num >= 1);
    if (num < 1 || !target) return;
    m_numText->text(Format("x{}", num));
    // Placed at once, so the text doesn't show up at its old place before the next LateUpdate.
    m_numText->transform->SetPlace(target->position() + NumPosOffset, m_camera->transform->rotation());
}

}
