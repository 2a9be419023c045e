#pragma once
#include "engine/math/math.h"
#include <algorithm>

namespace engine {

// A line through points, with the way up to each of them. Indices may lie between two points. It needs at least one.
struct Polyline {
    std::vector<Vector3> points;
    std::vector<float> way;

    void Add(Vector3 p) {
        way.push_back(points.empty() ? 0 : way.back() + Vector3::Distance(points.back(), p));
        points.push_back(p);
    }
    float length() const { return way.back(); }
    int last() const { return int(points.size()) - 1; }

    float IndexAt(float distance) const {
        if (distance >= length()) return float(last());
        size_t i = std::lower_bound(way.begin(), way.end(), distance) - way.begin();
        return i ? float(i - 1) + InverseLerp(way[i - 1], way[i], distance) : 0;
    }
    Vector3 At(float distance) const { return Between(points, IndexAt(distance)); }

    // Of any values that are kept beside the points.
    template<class T> static T Between(const std::vector<T>& values, float index) {
        if (!(index > 0)) return values.front();
        if (index >= float(values.size() - 1)) return values.back();
        size_t i = size_t(index);
        return values[i] + (values[i + 1] - values[i]) * (index - float(i));
    }
};

}
