#include "engine/draw/shapes.h"
#include "engine/draw/output/draw-list.h"

namespace engine {

DESCRIBE(ShapeLine, Renderer) { FIELDS(start, end, color, thickness) }
DESCRIBE(ShapePolyline::Point) { FIELDS(position, color) }
DESCRIBE(ShapePolyline, Renderer) {
    FIELDS(points, color, thickness, closed)
    VIEWS(count)
    METHODS(AddPoint, SetPointPosition, SetPointColor, ClearPoints)
}

Bounds ShapeLine::localBounds() const { return BoundsAround({start, end}, thickness); }

void ShapeLine::Draw(DrawList& list) {
    float width = thickness * transform->worldScale().x;
    list.AddRibbon(list.ItemOf(*this), {{transform->TransformPoint(start), color, width}, {transform->TransformPoint(end), color, width}});
}

Bounds ShapePolyline::localBounds() const {
    List<Vector3> places;
    for (auto& p : points) places.push_back(p.position);
    return BoundsAround(places, thickness);
}

void ShapePolyline::Draw(DrawList& list) {
    List<DrawList::Joint> joints;
    for (auto& p : points)
        joints.push_back({transform->TransformPoint(p.position), p.color * color, thickness * transform->worldScale().x});
    list.AddRibbon(list.ItemOf(*this), joints, closed);
}

}
