#pragma once
#include "engine/draw/renderer.h"

// Lines of plain colour in their object's space. They face the camera, and their thickness is scaled with the object.
namespace engine {

class ShapeLine : public Renderer {
public:
    Vector3 start, end{1, 0, 0};
    Color color;
    float thickness = 0.125f;

    Bounds localBounds() const override;
    void Draw(DrawList&) override;
};

class ShapePolyline : public Renderer {
public:
    struct Point {
        Vector3 position;
        Color color;
    };
    List<Point> points;
    Color color;  // over the points' own
    float thickness = 0.125f;
    bool closed = false;

    int count() const { return points.count(); }
    void AddPoint(Vector3 position, Color c = Color::white) { points.Add({position, c}); }
    void SetPointPosition(int i, Vector3 position) { points[i].position = position; }
    void SetPointColor(int i, Color c) { points[i].color = c; }
    void ClearPoints() { points.clear(); }

    Bounds localBounds() const override;
    void Draw(DrawList&) override;
};

}
