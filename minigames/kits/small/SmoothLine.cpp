#include "minigames/kits/small/SmoothLine.h"
#include <array>

namespace kits {
using namespace engine;

List<Vector3> SmoothLine(const List<Vector3>& points, float segmentSize) {
    std::array<Curve, 3> axes;  // each coordinate over the number of the point
    for (int i = 0; i < points.count(); ++i) {
        axes[0].keys.push_back({float(i), points[i].x});
        axes[1].keys.push_back({float(i), points[i].y});
        axes[2].keys.push_back({float(i), points[i].z});
    }
    for (auto& axis : axes)
        for (int i = 0; i < points.count(); ++i) axis.SmoothTangents(i);

    List<Vector3> line;
    for (int i = 0; i < points.count(); ++i) {
        line.Add(points[i]);
        if (i + 1 == points.count()) break;
        const int steps = int(Vector3::Distance(points[i], points[i + 1]) / segmentSize);
        for (int j = 1; j < steps; ++j) {
            const float at = float(i) + float(j) / float(steps);
            line.Add({axes[0].Evaluate(at), axes[1].Evaluate(at), axes[2].Evaluate(at)});
        }
    }
    return line;
}

}
