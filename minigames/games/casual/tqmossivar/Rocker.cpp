/*
 * Reads the pointer once a frame and turns it into steps of the hole. Update places the base at
 * the first touch and the knob under the finger, then HoleSpeed decides for each axis whether to
 * step. Step moves the hole and the pattern inside it but leaves the mesh to its callers, so a
 * diagonal move cuts the ground only once.
 */
#include "minigames/games/casual/tqmossivar/Rocker.h"
#include "engine/ui/input.h"
#include "engine/ui/pointer.h"
#include "minigames/games/casual/tqmossivar/BlackHole.h"
#include "minigames/games/casual/tqmossivar/Canvasmanager.h"
#include "minigames/games/casual/tqmossivar/PlayerMove.h"

using namespace engine;

DESCRIBE(TQMossivar::Rocker, Component) {
    FIELDS(UI_camera)
    STATE(vecPos, StartPos, OnClick, bOnMove, fradius, vecoffset)
    STATICS(bfinish)
    METHODS(HoleSpeed, HoleMoveCW, HoleMoveLW)
}

namespace TQMossivar {

void Rocker::Start() {
    // The flag is static and keeps its value from the last level; left set, it would refuse every
    // touch.
    bfinish = false;
    rocker = transform->child(0);
    const Vector3 low = Game()->canvasmanager->Leftdown->position(), high = Game()->canvasmanager->Rightup->position();
    // The screen's width over its height, times 20, given corners on opposite sides of zero: ±9 by
    // ±16 makes 11.25.
    fradius = (std::fabs(low.x) + std::fabs(high.x)) / (std::fabs(low.y) + std::fabs(high.y)) * 20;
    Input::multiTouch(false);
    auto hole = Game()->blackHole;
    hole->ChangeMap();
    hole->ChangeMaterial();
    // Read after the material has changed, because Step writes the whole offset and would
    // otherwise make the pattern jump.
    vecoffset = hole->transhole->material()->mainTextureOffset();
    Show(false);
}

void Rocker::Show(bool on) {
    OnClick = on;
    GetComponent<Image>()->enabled(on);
    rocker->GetComponent<Image>()->enabled(on);
}

void Rocker::Update() {
    if (Game()->canvasmanager->GuideActive()) return;
    // Once the time is up the knob rests on the base and input is no longer read.
    if (Game()->countDown->fcountime <= 0) return rocker->position(transform->position());
    const bool pressed = Input::ButtonDown() && !IsPointerOverUI();
    bOnMove = bOnMove || pressed;
    if (!bOnMove) return;
    UiGeometry::ScreenToWorldPoint(As<RectTransform>(transform), Input::pointerPosition(), UI_camera, vecPos);
    if (pressed) {
        if (bfinish) return;
        LogInfo("鼠标按下,生成摇杆");
        StartPos = vecPos;
        transform->position(StartPos);
        Show(true);
        Game()->playerMove->PlayerStartMove();
    }
    if (Input::ButtonHeld() && OnClick) {
        const Vector3 way = vecPos - StartPos;
        // With a reach of 10 and the finger 25 away the share is 0.4, which leaves the knob 10
        // from the base. The small minimum avoids a division by zero.
        const float share = std::min(1.f, fradius / std::max(way.length(), 0.0001f));
        rocker->position({StartPos.x + way.x * share, StartPos.y + way.y * share, rocker->position().z});
        HoleSpeed(vecPos);
    }
    if (Input::ButtonUp()) {
        Show(false);
        rocker->position(transform->position());
    }
}

// Beyond the knob's reach the base creeps after the finger.
void Rocker::HoleSpeed(Vector3 point) {
    constexpr float Speed = 1.2f, Creep = 0.3f;
    bool moved = false;
    for (int axis : {0, 1}) {
        const float gap = point[axis] - StartPos[axis];
        // A twentieth of the reach is a dead zone, tested for each axis alone.
        if (std::fabs(gap) <= fradius / 20) continue;
        Step(axis, gap, Speed);
        moved = true;
        if (std::fabs(gap) <= fradius) continue;
        StartPos[axis] += Creep * Sign(gap);
        transform->position(StartPos);
    }
    if (moved) Game()->blackHole->CreateMesh();
}

void Rocker::HoleMoveCW(Vector3 point, float speed) { Move(0, point, speed); }
void Rocker::HoleMoveLW(Vector3 point, float speed) { Move(1, point, speed); }
void Rocker::Move(int axis, Vector3 point, float speed) {
    Step(axis, point[axis] - StartPos[axis], speed);
    Game()->blackHole->CreateMesh();
}

void Rocker::Step(int axis, float gap, float speed) {
    // HoleSpeed never passes 0, but HoleMoveCW and HoleMoveLW may.
    if (gap == 0) return;
    auto hole = Game()->blackHole;
    // Only the sign of the gap counts: a finger farther away doesn't make the hole faster.
    const float step = speed * Game()->playerMove->fmultspeed * Sign(gap);
    const Vector3 p = hole->transform->position() + (axis ? Vector3::forward : Vector3::right) * (0.0024f * step);
    // reach.y limits z, as the ground has no y of its own here.
    hole->transform->position({Clamp(p.x, -hole->reach.x, hole->reach.x), p.y, Clamp(p.z, -hole->reach.y, hole->reach.y)});
    vecoffset[axis] += 0.012f * step;
    hole->transhole->material()->mainTextureOffset(vecoffset);
}

}
