/*
 * Turns the drag of a finger over the pad into a line, and on release into the thinned points of a
 * wheel. Pressing starts the line, dragging extends it, and lifting the finger fills linesPoint
 * and raises clearline and canCount for the rest of the game. Update runs alongside: it plays the
 * scratching sound, clears the line when TireCreate asks for it, and cuts it to one point once
 * EndEffect stops the drawing.
 */
#include "minigames/games/races_and_runners/ferrocand/Drawline.h"
#include "minigames/games/races_and_runners/ferrocand/EndEffect.h"
#include "minigames/games/races_and_runners/ferrocand/GameDetermine.h"
#include "minigames/games/races_and_runners/ferrocand/Hud.h"
#include "minigames/games/races_and_runners/ferrocand/SoundManager.h"
#include "minigames/games/races_and_runners/ferrocand/TireCreate.h"

using namespace engine;

DESCRIBE(Ferrocand::Drawline, Component) {
    FIELDS(UI_camera)
    STATE(vecdrawPos, lastPos, rect, outbound, corner, inshiwei, isyin, isjishi)
    ALIAS(LineRenderer, line)
    STATICS(linesPoint, touchout, clearline, ondraw, fpoint)
}

namespace Ferrocand {

List<Vector3> Drawline::linesPoint;
float Drawline::fpoint = 0;
bool Drawline::touchout = false, Drawline::clearline = false, Drawline::ondraw = false;

constexpr int MostPoints = 250;      // beyond them the line stops growing
constexpr float FinePoints = 1;      // between two points of the line, in the world
constexpr float ThinnedPoints = 30;  // between two points of a wheel, in the pad's units

void Drawline::Start() {
    line = GetComponent<LineRenderer>();
    rect = As<RectTransform>(transform);
    ClearLine();
    lastPos = {};
    touchout = clearline = ondraw = outbound = EndEffect::stopdraw = false;
    // The corners are read once and OnDrag clamps to them, so the pad has to stay in place.
    rect->WorldCorners(corner);
}

void Drawline::ClearLine() {
    line->positions = {Vector3()};
    linesPoint.clear();
}

void Drawline::Update() {
    Vector2 finger = Input::pointerPosition();
    if (ondraw) Scratch(finger);
    if (Game()->cjkongzhiqi->gametype != 0) StopScratching();
    vecdrawPos = OnPad(finger);
    // The request is used up here, so one reset clears one line and not the next.
    if (std::exchange(TireCreate::resetlines, false)) ClearLine();
    if (CountDown::CountOver)
        for (int hint : {0, 1}) transform->child(hint)->object->SetActive(false);
    if (EndEffect::stopdraw) line->positionCount(1);
}

// In bursts, for as long as the finger moves.
void Drawline::Scratch(Vector2 finger) {
    // The clock gains 6 a second, so a burst ends after about a sixth of a second. The next one
    // needs the finger more than 3 away from where the last began.
    isjishi += Time::frameTime() * 6;
    if (isyin) {
        if (isjishi > 1) StopScratching();
    } else if (Vector2::Distance(finger, inshiwei) > 3) {
        isjishi = 0;
        inshiwei = finger;
        isyin = true;
        PlaySound(SoundType::DrawLine, Ref(this), true);
    }
}
void Drawline::StopScratching() {
    if (std::exchange(isyin, false)) StopSound(Ref(this));
}

Vector3 Drawline::OnPad(Vector2 screenPoint) const {
    Vector3 p;
    UiGeometry::ScreenToWorldPoint(rect, screenPoint, UI_camera, p);
    return p;
}

void Drawline::OnPointerDown(PointerEvent& event) {
    if (EndEffect::stopdraw) return;
    vecdrawPos = OnPad(event.position);
    ondraw = true;
    line->positions = {transform->InverseTransformPoint(vecdrawPos)};
    inshiwei = event.position;
}

// A finger beyond the pad draws along its border.
void Drawline::OnDrag(PointerEvent& event) {
    if (EndEffect::stopdraw) return;
    vecdrawPos = OnPad(event.position);
    vecdrawPos.x = Clamp(vecdrawPos.x, corner[0].x, corner[2].x);
    vecdrawPos.y = Clamp(vecdrawPos.y, corner[0].y, corner[2].y);
    // Distances are compared in world units, while the line stores the pad's local ones. The count
    // is tested before adding, so a line can reach 251 points.
    if (!ondraw || Vector3::Distance(vecdrawPos, lastPos) <= FinePoints || line->positionCount() > MostPoints) return;
    line->positions.Add(transform->InverseTransformPoint(vecdrawPos));
    lastPos = vecdrawPos;
}

void Drawline::OnPointerExit(PointerEvent&) {
    outbound = true;
    lastPos = vecdrawPos;
}
void Drawline::OnPointerEnter(PointerEvent&) { outbound = false; }

void Drawline::OnPointerUp(PointerEvent&) {
    StopScratching();
    if (!std::exchange(ondraw, false) || EndEffect::stopdraw) return;
    // A tap or a tiny stroke is thrown away, which also guarantees Thin a first, a middle and a
    // last point.
    if (line->positionCount() < 3) return ClearLine();
    Thin();
    clearline = true;
    if (CountDown::firstdraw) transform->child(0)->object->SetActive(true);
    CountDown::canCount = true;
}

void Drawline::Thin() {
    auto& drawn = line->positions;
    linesPoint = {drawn[0]};
    // Distance is measured from the last point kept, not from the neighbour. Points at 0, 20, 35,
    // 50 and 60 along a line leave 0 and 35; 60 is then added below, although only 25 away, so
    // that the stroke keeps its end.
    for (int i = 1; i < drawn.count() - 1; ++i)
        if (Vector3::Distance(drawn[i], linesPoint.Last()) >= ThinnedPoints) linesPoint.Add(drawn[i]);
    if (!(linesPoint.Last() == drawn.Last())) linesPoint.Add(drawn.Last());
    fpoint = float(linesPoint.count());
}

}
