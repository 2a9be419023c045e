#pragma once
#include "engine/core/list.h"
#include "engine/math/math.h"
#include <optional>

// Flat shapes as a PolygonCollider2D keeps them: closed paths, of which one inside another is a hole.
namespace engine {

using Outlines = List<List<Vector2>>;

float AreaOf(const Outlines& island);          // its rim first, then its holes
Outlines ConvexPieces(const Outlines& shape);  // counter-clockwise: what the solver makes of it, and what can be drawn as fans

// What a round tool leaves of an island when it goes along the strokes; a stroke of one point is a stamp. The islands that
// remain come largest first, without crumbs below leastArea. Nothing, when it takes nothing away.
std::optional<List<Outlines>> Carve(const Outlines& island, const List<List<Vector2>>& strokes, float radius, float leastArea = 0);

}
