#pragma once
#include "framework/battle/stage/ActorNode.h"

namespace Dravo::Battle {

// A transform's local values.
struct TransformInfo {
    Vector3 localPosition;
    Quaternion localRotation;
    Vector3 localScale;

    static TransformInfo Of(const Transform& t) { return {t.localPosition(), t.localRotation(), t.localScale()}; }
    void ApplyTo(Transform& t) const {
        t.localPosition(localPosition);
        t.localRotation(localRotation);
        t.localScale(localScale);
    }
};

// A flight as it was written, and how it must be placed to span another way.
struct Flight {
    Vector3 sourcePoint, destPoint;
    Quaternion rotation;
    Vector3 scale;
    Matrix4 worldToLocal;
    std::optional<Vector3> stretched;  // 1 on each axis that follows the length; none: the scale becomes 1
    std::optional<Vector3> flipAxis;   // it is turned round about this, and anchored at its end
    bool rolls = true;                 // or it stays upright
    float around = 1;                  // the scale in the world of what the effect is put below

    void Below(const Ref<Transform>& parent) {
        if (parent) around = std::fabs(parent->worldScale().x);
    }

    // Position and rotation are in the world, the scale is local.
    TransformInfo Span(Vector3 from, Vector3 way, const std::string& effectName) const;
};

}
