/*
 * Runs what surrounds the play: the tutorial steps, the opening card, the moving pointers, the
 * camera's fit, the background and the spout. Components that others look up enter themselves in
 * Game() in Awake and use it from Start on, so the level's number has to be set before they are
 * created. The tutorial halts the play through Game() and lets it go on after its last step.
 * Delayed steps are started by name through CallLater; the other motion is worked out frame by
 * frame in Update.
 */
#include "minigames/games/rope_and_water/pellivar/Hints.h"
#include "engine/core/clock.h"
#include "engine/math/random.h"
#include "engine/math/usable.h"
#include "engine/ui/canvas.h"
#include "engine/ui/pointer.h"
#include "minigames/games/rope_and_water/pellivar/CjControle.h"

using namespace engine;

DESCRIBE(Pellivar::TishiScr, Component) {
    FIELDS(tishixin, sanjiao, jixuimg, laishi)
    STATE(xunum)
    METHODS(OnsetShow, OnShow, ShouTia, ShouTib, ShouTic, ShwoTi, Onhide)
}
DESCRIBE(Pellivar::TishibScr, Component) {
    FIELDS(tiss, rules)
    METHODS(Onshow)
}
DESCRIBE(Pellivar::FourAni, Component) { FIELDS(ani1, ani2) }
DESCRIBE(Pellivar::ScalingAni, Component) { STATE(yzhi, isdong, shang) }
DESCRIBE(Pellivar::ShouZhiScr, Component) {}
DESCRIBE(Pellivar::LeveUIScr, Component) { FIELDS(tex) }
DESCRIBE(Pellivar::UiCamer, Component) {
    STATE(camerui)
    METHODS(Fit)
}
DESCRIBE(Pellivar::BgScr, Component) {
    FIELDS(bgimg, bgs)
    METHODS(ShouBg)
}
DESCRIBE(Pellivar::BgScra, Component) { FIELDS(bgs) }
DESCRIBE(Pellivar::ChanWater, Component) {
    FIELDS(waterNum)
    STATE(waterNum2, ischu)
    METHODS(OnChanWater, ChuShui)
}

namespace Pellivar {

// ---- hints -----------------------------------------------------------------------------------------------------------------------

void TishiScr::OnsetShow() {
    transform->SetLast();
    OnShow(Game()->leveNum <= 3);
}
// The three parts become siblings of this object, behind it in the order of children, so that they
// are drawn over it. Onhide therefore has to switch them off one by one.
void TishiScr::OnShow(bool flag) {
    if (!flag) return object->SetActive(false);
    for (auto& part : {tishixin->transform, sanjiao, jixuimg}) {
        part->SetParent(transform->parent());
        part->SetLast();
        part->object->SetActive(true);
    }
    xunum = 0;
    object->SetActive(true);
    Game()->StopCao();
    constexpr const char* FirstSteps[] = {"ShouTia", "ShouTib", "ShouTic"};
    CallLater(FirstSteps[Clamp(Game()->leveNum, 1, 3) - 1], 0.2f);
}
// The delayed call from OnShow counts as the first step, each touch as one more. In level 3 that
// call makes xunum 1, the first touch makes it 2, and the second touch finds 2 and hides the hint.
// The cap keeps the counter from overflowing.
void TishiScr::ShwoTi() {
    constexpr int Steps[] = {6, 1, 2};
    const int level = Game()->leveNum;
    if (level < 1 || level > 3) return;
    if (xunum == Steps[level - 1]) Onhide();
    xunum = std::min(xunum, 1000) + 1;
}
void TishiScr::Onhide() {
    for (auto& part : {tishixin->transform, sanjiao, jixuimg}) part->object->SetActive(false);
    object->SetActive(false);
    if (Game()->zhuantai == 0) Game()->Gogame();  // else the rival is still at it
}

void TishibScr::Awake() { Game()->tiscr = Ref(this); }
void TishibScr::Start() {
    for (auto& card : tiss) card->object->SetActive(false);
    if (rules) rules->SetActive(Game()->leveNum <= 3);
    if (Game()->leveNum < 6) CallLater("Onshow", 0.15f);
    else object->SetActive(false);
}
// Levels count from 1 and cards from 0. Start lets levels up to 5 through, so tiss needs five
// cards.
void TishibScr::Onshow() {
    transform->SetLast();
    tiss[Game()->leveNum - 1]->object->SetActive(true);
}

void TishibScr::OnPointerDown(PointerEvent& touch) {
    // Hidden before the raycast, so that this finds what lies under the card and not the card
    // itself.
    object->SetActive(false);
    List<RaycastResult> below;
    EventSystem::current()->RaycastAll(touch, below);
    if (!below.empty()) touch.pointerClick = HandlerOf(below[0].object, PointerHook::Click);
}

void FourAni::OnEnable() {
    ani1->speed = 1;
    ani1->Play("tishi4");
    ani2->speed = 0;
}
// ani2 is also tested while ani1 still plays, so its time must be below 1 again after a restart,
// or the pair would start anew in every frame.
void FourAni::Update() {
    if (ani1->speed == 1 && ani1->CurrentState().normalizedTime >= 1) {
        ani1->speed = 0;
        ani2->speed = 1;
        ani2->Play("tishi5");
    } else if (ani2->CurrentState().normalizedTime >= 1) {
        for (bool active : {false, true})
            for (auto& a : {ani2, ani1}) a->object->SetActive(active);
        OnEnable();
    }
}

void ScalingAni::Awake() { yzhi = transform->localPosition().y; }
// Moves 100 units a second over a range of 50, so one way takes about half a second. The scale
// shrinks by 0.2 a second on the way up, from 0.5 to about 0.4. Setting it to 0.5 at the bottom
// keeps rounding from adding up.
void ScalingAni::Update() {
    if (!isdong) return;
    const float way = Time::frameTime() * float(shang);
    Vector3 place = transform->localPosition() + Vector3(0, way * 100, 0),
            size = transform->localScale() - Vector3(way * 0.2f, way * 0.2f, 0);
    if (place.y > yzhi + 50) shang = -1;
    else if (place.y < yzhi) {
        size = Vector3::one * 0.5f;
        shang = 1;
    }
    transform->localPosition(place);
    transform->localScale(size);
}

void ShouZhiScr::Start() {
    if (Game()->leveNum != 5) object->SetActive(false);
}
void LeveUIScr::Start() { tex->text(std::to_string(Game()->leveNum)); }

// ---- camera and background -------------------------------------------------------------------------------------------------------

void UiCamer::Start() {
    camerui = GetComponent<Camera>();
    CallLater("Fit", 0.1f);
}
// A canvas scale of 0.5 doubles the camera's size. Each call divides again, so it may run just
// once.
void UiCamer::Fit() {
    const float scale = transform->parent()->child(0)->localScale().x;
    if (scale > 0) camerui->orthographicSize /= scale;
}

void BgScr::Awake() { Game()->bgscr = Ref(this); }
void BgScr::Start() {
    // Keeps the ratio of 749 to 1624: a screen 1498 wide gives 1498 by 3248, a narrower one than
    // 749 gives 749 by 1624.
    const float width = std::max(Game()->pinScale.x, 749.f);
    As<RectTransform>(transform)->sizeDelta({width, width / 749 * 1624});
}
// The shared pictures go behind those already in bgs, and the index counts over both.
void BgScr::ShouBg() {
    bgs.AddRange(Game()->bgscrzu->bgs);
    bgimg->sprite(bgs[Game()->leveNum == 4 ? 0 : Random::Range(0, 7)]);
}
void BgScra::Awake() { Game()->bgscrzu = Ref(this); }
void BgScra::Start() { Game()->bgscr->ShouBg(); }

// ---- the spout -------------------------------------------------------------------------------------------------------------------

constexpr int FramesADrop = 8;

void ChanWater::Awake() { waterNum2 = Bounded(waterNum) * FramesADrop; }
// With 20 drops the counter starts at 160, and a drop falls at 152, 144 and so on down to 0. It
// counts frames, not seconds.
void ChanWater::Update() {
    if (!ischu) return;
    if (waterNum2 < 1) ischu = false;
    else if (--waterNum2 % FramesADrop == 0) ChuShui();
}
void ChanWater::ChuShui() {
    auto drop = Instantiate(Game()->cjcontrol->water->object, transform);
    drop->transform->localPosition({});
    drop->SetActive(true);
}

}
