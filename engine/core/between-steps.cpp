#include "engine/core/between-steps.h"
#include "engine/core/begins-anew.h"

namespace engine {

namespace {
struct LocalPlace {
    Vector3 position;
    Quaternion rotation;
};
struct StepMove {
    Ref<Transform> moved;
    LocalPlace from, to;  // by the last step
    LocalPlace at, seen;  // in this frame
    Vector3 way, before;  // of the last step and of the one before
    bool turns = false, mayLeap = false;
};
}
static std::vector<StepMove> stepMoves;
static bool shown = false;
static const BeginsAnew noMoves(stepMoves, shown);

static LocalPlace PlaceOf(const Transform& t) { return {t.localPosition(), t.localRotation()}; }
// Who writes back what he has read rounds it.
static bool Near(float a, float b) { return std::abs(a - b) < 1e-3f; }
// == takes slow turns for none.
static bool Same(Quaternion a, Quaternion b) { return a.x == b.x && a.y == b.y && a.z == b.z && a.w == b.w; }

void BetweenSteps::StepBegins() {
    for (auto& m : stepMoves) {
        if (!m.moved) continue;
        m.from = PlaceOf(*m.moved);
        // What others move, too, begins anew.
        for (int i = 0; i < 3; ++i) m.before[i] = Near(m.from.position[i], m.to.position[i]) ? m.way[i] : 0;
        m.turns = Same(m.from.rotation, m.to.rotation);
    }
}
void BetweenSteps::Note(Transform& t) {
    if (!Time::inFixedStep()) return;
    t.mayLeap_ |= !bodyGoes;
    if (!std::exchange(t.stepped_, true)) stepMoves.push_back({.moved = Ref(&t), .from = PlaceOf(t)});
}
void BetweenSteps::Forget(Transform& t) {
    t.mayLeap_ = false;
    if (std::exchange(t.stepped_, false)) std::erase_if(stepMoves, [&](auto& m) { return m.moved.get() == &t; });
}
void BetweenSteps::StepEnds() {
    std::erase_if(stepMoves, [](StepMove& m) {
        if (!m.moved) return true;
        m.to = PlaceOf(*m.moved);
        m.way = m.to.position - m.from.position;
        const bool turned = !Same(m.from.rotation, m.to.rotation);
        m.mayLeap = std::exchange(m.moved->mayLeap_, false);
        m.turns = turned && (!m.mayLeap || (m.turns && Quaternion::Angle(m.from.rotation, m.to.rotation) < 45));  // else it flips
        m.moved->stepped_ = turned || m.way.lengthSquared() > 0;
        return !m.moved->stepped_;
    });
}

void BetweenSteps::Show() {
    const float share = std::max(Time::stepShare(), 1e-3f);  // never quite where they came from, see Hide
    for (auto& m : stepMoves) {
        if (!m.moved) continue;
        m.at = m.seen = PlaceOf(*m.moved);
        for (int i = 0; i < 3; ++i) {
            const bool goesOn = !m.mayLeap || std::abs(m.way[i]) < 3 * std::abs(m.before[i]);  // else it leaps
            if (goesOn && Near(m.at.position[i], m.to.position[i])) m.seen.position[i] = Lerp(m.from.position[i], m.at.position[i], share);
        }
        if (m.turns && Same(m.at.rotation, m.to.rotation)) m.seen.rotation = Quaternion::Slerp(m.from.rotation, m.to.rotation, share);
        Put(*m.moved, m.seen.position, m.seen.rotation);
    }
    shown = true;
}
bool BetweenSteps::Hide() {
    if (!std::exchange(shown, false)) return false;
    for (auto& m : stepMoves) {
        if (!m.moved) continue;
        LocalPlace now = PlaceOf(*m.moved);  // what a late hook has moved stays there
        for (int i = 0; i < 3; ++i) {
            const float seen = m.seen.position[i], offSeen = std::abs(now.position[i] - seen);
            const bool held = std::abs(now.position[i] - m.from.position[i]) < offSeen;  // put back to where it was before the step
            if (seen != m.at.position[i] && Near(now.position[i], seen) && !held) now.position[i] = m.at.position[i];
        }
        const bool heldTurn = Same(now.rotation, m.from.rotation) && !Same(m.seen.rotation, m.from.rotation);
        if (!Same(m.seen.rotation, m.at.rotation) && now.rotation == m.seen.rotation && !heldTurn) now.rotation = m.at.rotation;
        Put(*m.moved, now.position, now.rotation);
    }
    return true;
}
void BetweenSteps::Put(Transform& t, Vector3 position, Quaternion rotation) {
    t.localPosition_ = position;
    t.localRotation_ = rotation;
    Outdate(t);
}
void BetweenSteps::Outdate(Transform& t) {
    if (std::exchange(t.stale_, true)) return;
    for (auto& c : t.children_) Outdate(*c);
}

}
