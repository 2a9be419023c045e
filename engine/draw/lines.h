#pragma once
#include "engine/draw/renderer.h"
#include "engine/math/gradient.h"

namespace engine {

// A ribbon that faces the camera. Points are kept as given: games read their routes back out of it.
class LineRenderer : public Renderer {
public:
    List<Vector3> positions{{0, 0, 0}, {0, 0, 1}};
    float startWidth = 1, endWidth = 1, widthMultiplier = 1;
    Gradient colorGradient;
    bool useWorldSpace = true, loop = false;

    int positionCount() const { return int(positions.size()); }
    void positionCount(int count);  // keeps the old points
    Vector3 GetPosition(int i) const { return positions[i]; }
    void SetPosition(int i, Vector3 p) { positions[i] = p; }
    int GetPositions(List<Vector3>& out) const;  // copies at most out's length; how many
    void SetPositions(const List<Vector3>& p);   // at most positionCount
    Color startColor() const { return colorGradient.Evaluate(0); }
    void startColor(Color c);
    Color endColor() const { return colorGradient.Evaluate(1); }
    void endColor(Color c);

    Bounds bounds() const override;
    Bounds localBounds() const override;
    void Draw(DrawList&) override;
};

// The way that an object went in the last `time` seconds.
class TrailRenderer : public Renderer {
public:
    float time = 5, minVertexDistance = 0.1f;
    float startWidth = 1, endWidth = 1, widthMultiplier = 1;
    Gradient colorGradient;
    bool emitting = true, autodestruct = false;

    int positionCount() const { return int(points_.size()); }
    Vector3 GetPosition(int i) const { return points_[i].place; }
    void Clear() { points_.clear(); }
    Color startColor() const { return colorGradient.Evaluate(0); }
    void startColor(Color c);
    Color endColor() const { return colorGradient.Evaluate(1); }
    void endColor(Color c);

    void Advance(float seconds);  // once a frame, after all updates
    void OnEnable() override;
    void OnDisable() override;
    Bounds bounds() const override;
    void Draw(DrawList&) override;

private:
    struct Point {
        Vector3 place;
        float age;
    };
    List<Point> points_;  // oldest first
};

}
