#include "engine/animation/reach.h"
#include "engine/animation/solvers.h"

namespace engine {

Ref<Transform> LimbRoot(Ref<Transform> end) { return end && end->parent() ? end->parent()->parent() : nullptr; }

void Bends::Note(const List<Ref<Transform>>& bones, const std::function<void()>& change) {
    size_t first = bends_.size();
    for (auto& bone : bones) bends_.Add({.bone = bone, .positionBefore = bone->localPosition(), .rotationBefore = bone->localRotation()});
    change();
    for (auto& bend : std::span(bends_).subspan(first)) {
        bend.positionAfter = bend.bone->localPosition();
        bend.rotationAfter = bend.bone->localRotation();
    }
}

void Bends::Shift(Ref<Transform> bone, Vector3 by) {
    Note({bone}, [&] { bone->Translate(by, true); });
}

void Bends::Turn(Ref<Transform> bone, Quaternion to) {
    Note({bone}, [&] { bone->rotation(to); });
}

void Bends::Reach(Ref<Transform> end, Vector3 goal, float weight) {
    auto upper = LimbRoot(end);
    if (!upper || weight <= 0) return;
    auto lower = end->parent();
    Note({upper, lower}, [&] { SolveLimb(upper, lower, end, goal, lower->position(), weight); });
}

void Bends::TakeBack() {
    while (!bends_.empty()) {
        auto bend = bends_.Take(bends_.count() - 1);
        if (!bend.bone) continue;
        if (bend.bone->localPosition() == bend.positionAfter) bend.bone->localPosition(bend.positionBefore);
        if (bend.bone->localRotation() == bend.rotationAfter) bend.bone->localRotation(bend.rotationBefore);
    }
}

}
