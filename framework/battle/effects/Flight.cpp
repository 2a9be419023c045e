#include "framework/battle/effects/Flight.h"

DESCRIBE(Dravo::Battle::TransformInfo) { FIELDS(localPosition, localRotation, localScale) }

namespace Dravo::Battle {

TransformInfo Flight::Span(Vector3 from, Vector3 way, const std::string& effectName) const {
    const Vector3 written = destPoint - sourcePoint;
    const float length = (scale * worldToLocal.MultiplyVector(written)).length() * around;  // unstretched
    float ratio = 1;
    if (written.length() > 0) ratio = length > 0 ? way.length() / length : 1;
    else LogError("StretchFlyingEffect:" + effectName + ",请检查 sourcePoint, destPoint. 未正确初始化");
    const Vector3 size = stretched ? scale * (Vector3::one + *stretched * (ratio - 1)) : Vector3::one;

    Quaternion turn = Quaternion::FromToRotation(written, way);
    if (flipAxis) turn = turn * Quaternion::AngleAxis(180, *flipAxis);
    turn = turn * rotation;
    if (!rolls) turn = Quaternion::Euler(turn.eulerAngles() * Vector3(1, 1, 0));
    const Vector3 anchor = worldToLocal.MultiplyPoint3x4(flipAxis ? destPoint : sourcePoint);
    return {from - turn * (size * anchor) * around, turn, size};
}

}
