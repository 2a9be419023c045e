#pragma once
#include "engine/core/scene.h"

namespace engine {

// What a solver did to some bones. It is taken back before the next pose, or it would add up where no curve moves them.
class Bends {
public:
    void Shift(Ref<Transform> bone, Vector3 by);
    void Turn(Ref<Transform> bone, Quaternion to);
    void Reach(Ref<Transform> end, Vector3 goal, float weight = 1);  // a hand or foot, by the two joints above it
    void TakeBack();                                                 // but not from a bone that somebody has moved since

private:
    struct Bend {
        Ref<Transform> bone;
        Vector3 positionBefore, positionAfter;
        Quaternion rotationBefore, rotationAfter;
    };
    void Note(const List<Ref<Transform>>& bones, const std::function<void()>& change);

    List<Bend> bends_;
};

Ref<Transform> LimbRoot(Ref<Transform> end);  // the shoulder of a hand, the thigh of a foot; none when the chain is too short

}
