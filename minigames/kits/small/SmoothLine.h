#pragma once
#include "engine/core/list.h"
#include "engine/math/math.h"

namespace kits {

// A stroke's points, and between those that lie far apart as many more, on a smooth curve, as make steps of about that length.
// What is smooth already stays as it is, so that a growing stroke can go through it again and again.
engine::List<engine::Vector3> SmoothLine(const engine::List<engine::Vector3>& points, float segmentSize);

}
