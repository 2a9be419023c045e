#include "engine/draw/output/shadow-box.h"
#include "engine/draw/lighting.h"

namespace engine {

namespace {

// Calls `f` with the ends of a frustum's edges, each cut to the heights from `low` to `high`.
void EachCornerBetween(const Camera& camera, float near, float far, float low, float high, auto f) {
    auto Corner = [&](int i) { return camera.ViewportToWorldPoint({float(i & 1), float(i >> 1 & 1), i & 4 ? far : near}); };
    for (int i = 0; i < 8; ++i)
        for (int bit : {1, 2, 4}) {
            if (i & bit) continue;
            Vector3 a = Corner(i), b = Corner(i | bit);
            if (a.y > b.y) std::swap(a, b);
            if (b.y < low || a.y > high) continue;
            f(Vector3::Lerp(a, b, InverseLerp(a.y, b.y, low)));
            f(b.y <= high ? b : Vector3::Lerp(a, b, InverseLerp(a.y, b.y, high)));
        }
}

float HalfLengthAlong(const Bounds& b, Vector3 way) {
    return (std::fabs(way.x) * b.size.x + std::fabs(way.y) * b.size.y + std::fabs(way.z) * b.size.z) / 2;
}

}

std::optional<ShadowBox> ShadowBox::Around(const Camera& camera, const Bounds& receivers) {
    constexpr int PictureSizes[] = {1024, 1536, 2048, 2048};  // more would cost a phone a third of its frame
    constexpr float Overhead = 60;                            // things this far towards the sun still cast
    constexpr float Growth = 1.2f, TooLarge = 1.7f;
    auto sun = Light::Sun();
    if (!sun || sun->shadows == LightShadows::None || QualitySettings::shadows == ShadowQuality::Disable) return {};
    if (!(QualitySettings::shadowDistance > 0)) return {};

    ShadowBox box;
    box.strength = Clamp01(sun->shadowStrength);
    box.soft = sun->shadows == LightShadows::Soft && QualitySettings::shadows == ShadowQuality::All;
    box.size = PictureSizes[std::clamp(sun->shadowResolution < 0 ? int(QualitySettings::shadowResolution) : sun->shadowResolution, 0, 3)];

    // The distance counts from the nearest thing, so that a camera far above its board sees shadows too.
    Vector3 ahead = camera.transform->forward();
    float middle = Vector3::Dot(receivers.center - camera.transform->position(), ahead), depth = HalfLengthAlong(receivers, ahead);
    float near = std::max(camera.nearClipPlane, middle - depth);
    box.end = near + QualitySettings::shadowDistance;

    Quaternion turn = sun->transform->rotation(), toSun = turn.inverse();
    Vector3 low = Vector3::one * Infinity, high = -low, center;
    EachCornerBetween(camera, near, std::min(box.end, middle + depth), receivers.min().y, receivers.max().y, [&](Vector3 p) {
        low = Vector3::Min(low, toSun * p);
        high = Vector3::Max(high, toSun * p);
    });
    Vector3& half = camera.shadowHalf_;
    for (int axis = 0; axis < 3; ++axis) {
        Vector3 way;
        way[axis] = 1;
        way = turn * way;
        float at = Vector3::Dot(receivers.center, way), reach = HalfLengthAlong(receivers, way);
        float from = std::max(low[axis], at - reach) - (axis == 2 ? Overhead : 0), to = std::min(high[axis], at + reach);
        if (!(from <= to)) return {};
        // Sizes change in steps, back only when far too large, and places by whole pixels: edges don't crawl while the camera moves.
        const float least = (to - from) / 2 + 0.5f;
        if (half[axis] < least || half[axis] > least * TooLarge)
            half[axis] = std::pow(Growth, std::ceil(std::log(least) / std::log(Growth)));
        float texel = 2 * half[axis] / float(box.size);
        center[axis] = std::round((from + to) / 2 / texel) * texel;
        if (axis < 2) box.texel = std::max(box.texel, texel);
        for (float side : {1.f, -1.f}) {
            Plane& plane = box.planes.emplace_back();
            plane.normal = way * side;
            plane.distance = half[axis] - center[axis] * side;
        }
    }
    box.view = Matrix4::TRS(turn * center, turn, half).inverse();
    return box;
}

}
