#pragma once
#include "engine/core/scene.h"
#include "engine/math/polyline.h"

namespace engine {

class Mesh;

enum class SplineType { CatmullRom, BSpline, Bezier, Linear };  // Bezier: its handles are those of CatmullRom
enum class SplineSampleMode { Default, Uniform, Optimized };
enum class SplineSpace { World, Local };

struct SplinePoint {
    Vector3 position;
    Vector3 normal = Vector3::up;
    float size = 1;
    Color color;
};

// A place on a spline, in the world.
struct SplineSample {
    float percent = 0;
    Vector3 position, forward = Vector3::forward, up = Vector3::up;
    float size = 1;
    Quaternion rotation() const { return Quaternion::LookRotation(forward, up); }
};

// A curve through control points, which moves with its object. A percent runs from 0 to 1 and gives each stretch between two
// points the same share; distances are measured along the curve, in the world.
class SplinePath : public Component {
public:
    SplineSampleMode sampleMode = SplineSampleMode::Default;  // only kept: all modes give the same curve
    bool autoUpdate = true;                                   // its meshes follow a change in the same frame

    SplineType splineType() const { return type_; }
    void splineType(SplineType v) {
        type_ = v;
        Rebuild();
    }
    bool isClosed() const { return closed_; }
    void isClosed(bool v) {
        closed_ = v;
        Rebuild();
    }
    void Close() { isClosed(true); }
    void Open() { isClosed(false); }
    float knotParametrization() const { return knots_; }  // 0 uniform, 0.5 centripetal, 1 chordal
    void knotParametrization(float v) {
        knots_ = Clamp01(v);
        Rebuild();
    }

    const List<SplinePoint>& points() const { return points_; }  // local
    void points(List<SplinePoint> v) { SetPoints(std::move(v), SplineSpace::Local); }
    List<Vector3> positions() const;  // the same, when nothing else of them matters
    void positions(const List<Vector3>& v);
    List<SplinePoint> GetPoints(SplineSpace space = SplineSpace::World) const;
    void SetPoints(List<SplinePoint> points, SplineSpace space = SplineSpace::World);
    void Rebuild() { ++version_; }  // it is sampled anew before the next read
    int version() const { return version_; }

    float PointPercent(int point) const;
    float Length(float from = 0, float to = 1) const;
    float PercentAt(float distance) const;
    SplineSample Evaluate(float percent) const;

private:
    // The curve in short straight pieces; scaled, but neither turned nor moved.
    struct Samples {
        Polyline line;
        std::vector<Vector3> forwards, ups;
        std::vector<float> sizes;
        Vector3 scale;
        int version = -1;
    };
    const Samples& Sampled() const;
    int Stretches() const { return std::max(points_.count() - !closed_, 0); }

    List<SplinePoint> points_;
    SplineType type_ = SplineType::CatmullRom;
    bool closed_ = false;
    float knots_ = 0;
    int version_ = 0;
    mutable Samples samples_;
};

// How a follower sits on its sample.
struct SplineMotion {
    Vector2 offset;  // sideways and up
    Vector3 rotationOffset;
    bool applyRotationX = true, applyRotationY = true, applyRotationZ = true;  // off: that angle is left to others
};

// Carries its object along a spline; round and round a closed one.
class SplineFollower : public Component {
public:
    Ref<SplinePath> spline;
    float followSpeed = 1;  // units a second
    SplineMotion motion;
    Event<> onEndReached;

    float distance() const { return distance_; }
    void SetDistance(float distance);  // places the object at once
    const SplineSample& result() const { return result_; }

    void Update() override;

private:
    float distance_ = 0;
    SplineSample result_;
};

// Repeats a mesh along the spline of its object, bent so that its z follows the curve. The object's filter and mesh collider get it.
class SplineMesh : public Component {
public:
    Ref<Mesh> mesh;  // none: a box
    Vector3 offset, scale = Vector3::one;
    bool autoCount = true;  // as many as fit
    int count = 1;

    void Rebuild();

    void Awake() override;
    void Start() override { Rebuild(); }
    void LateUpdate() override;

private:
    Ref<SplinePath> spline_;
    int builtFrom_ = -1;  // the spline's version
};

}
