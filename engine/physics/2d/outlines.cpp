#include "engine/physics/outlines.h"
#include "engine/physics/2d/box2d.h"
#include <clipper.hpp>

namespace engine {

static constexpr float gridsPerUnit = 10000;  // the library counts in whole numbers

static ClipperLib::Paths OnGrid(const Outlines& paths) {
    ClipperLib::Paths made;
    for (auto& path : paths) {
        made.emplace_back();
        for (auto p : path) made.back().emplace_back(std::llround(p.x * gridsPerUnit), std::llround(p.y * gridsPerUnit));
    }
    return made;
}
static List<Vector2> OffGrid(const ClipperLib::Path& path) {
    List<Vector2> made;
    for (auto& p : path) made.Add(Vector2(float(p.X), float(p.Y)) / gridsPerUnit);
    return made;
}

float AreaOf(const Outlines& island) {
    double sum = 0, sign = 1;
    for (auto& path : OnGrid(island)) sum += std::exchange(sign, -1) * std::fabs(ClipperLib::Area(path));
    return float(sum / gridsPerUnit / gridsPerUnit);
}

Outlines ConvexPieces(const Outlines& shape) {
    const Frame2D asItIs;
    Shapes2D shapes{asItIs, {}};
    shapes.Outlines(shape);
    Outlines pieces;
    for (auto& made : shapes.made) {
        auto& polygon = static_cast<b2PolygonShape&>(*made);
        std::transform(polygon.m_vertices, polygon.m_vertices + polygon.m_count, std::back_inserter(pieces.emplace_back()), FromBox2D);
    }
    return pieces;
}

std::optional<List<Outlines>> Carve(const Outlines& island, const List<List<Vector2>>& strokes, float radius, float leastArea) {
    using namespace ClipperLib;
    constexpr float roundness = 0.04f;  // how far the tool's edge may be from a circle, in radii
    constexpr float noticed = 2e-4f;    // less area than this is rounding
    ClipperOffset tool(2, radius * roundness * gridsPerUnit);
    tool.AddPaths(OnGrid(strokes), jtRound, etOpenRound);
    Paths cut;
    tool.Execute(cut, radius * gridsPerUnit);

    Clipper clipper(ioStrictlySimple);  // what hangs together in a single point comes apart
    clipper.AddPaths(OnGrid(island), ptSubject, true);
    clipper.AddPaths(cut, ptClip, true);
    PolyTree rest;
    clipper.Execute(ctDifference, rest, pftEvenOdd, pftNonZero);

    List<Outlines> islands;
    float left = 0;
    for (auto* rim = rest.GetFirst(); rim; rim = rim->GetNext()) {
        if (rim->IsHole()) continue;
        Outlines one{OffGrid(rim->Contour)};
        for (auto* hole : rim->Childs) one.Add(OffGrid(hole->Contour));
        float area = AreaOf(one);
        left += area;
        if (area >= leastArea) islands.Add(std::move(one));
    }
    if (left > AreaOf(island) - noticed) return std::nullopt;
    std::ranges::stable_sort(islands, std::greater(), AreaOf);
    return islands;
}

}
