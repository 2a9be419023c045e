#include "minigames/games/app_shell_b/vombril/GestureRecognizer.h"

DESCRIBE(VombrilEnter::GestureRecognizer::Pattern) { FIELDS(id, points) }
DESCRIBE(VombrilEnter::GestureRecognizer, engine::Component) { FIELDS(patterns) }

namespace VombrilEnter {

constexpr int SAMPLES = 48;
constexpr float SLIMMEST = 0.4f;  // a narrower line keeps its shape: a bent stroke is no circle
using Samples = std::array<Vector2, SAMPLES>;

// So many points at equal distances along the line.
static Samples Resample(const GestureRecognizer::Line& line) {
    float length = 0;
    for (int i = 1; i < line.count(); ++i) length += Vector2::Distance(line[i - 1], line[i]);
    Samples samples;
    samples.fill(line.Last());
    float passed = 0;
    size_t next = 0;
    for (int i = 1; i < line.count(); ++i) {
        const float step = Vector2::Distance(line[i - 1], line[i]);
        for (float at; next < SAMPLES && (at = length * float(next) / SAMPLES) <= passed + step; ++next)
            samples[next] = Vector2::Lerp(line[i - 1], line[i], step > 0 ? (at - passed) / step : 0);
        passed += step;
    }
    return samples;
}

// The line in a square of size 1 round its middle; none: it has no size.
static std::optional<Samples> Normalize(GestureRecognizer::Line line) {
    if (line.empty()) return {};
    Vector2 low = line[0], high = line[0];
    for (const Vector2 p : line) {
        low = {std::min(low.x, p.x), std::min(low.y, p.y)};
        high = {std::max(high.x, p.x), std::max(high.y, p.y)};
    }
    Vector2 size = high - low;
    const float longer = std::max(size.x, size.y);
    if (!(longer > 0) || !std::isfinite(longer)) return {};
    if (std::min(size.x, size.y) < longer * SLIMMEST) size = {longer, longer};
    for (Vector2& p : line) p = (p - (low + high) / 2) * Vector2(1 / size.x, 1 / size.y);
    return Resample(line);
}

// Its first round: a quick finger runs on past the start, or round once more.
static GestureRecognizer::Line Closed(const GestureRecognizer::Line& line) {
    constexpr float Near = 0.25f;  // of the way to its farthest point
    const auto off = [&](int i) { return Vector2::Distance(line[i], line[0]); };
    const int count = line.count();
    float farthest = 0;
    for (int i = 0; i < count; ++i) farthest = std::max(farthest, off(i));
    int i = 0, end = count;
    while (i < count && off(i) < farthest / 2) ++i;
    float nearest = farthest * Near;
    for (; i < count && (end == count || off(i) < farthest / 2); ++i)  // until it leaves the start again
        if (off(i) < nearest) {
            nearest = off(i);
            end = i + 1;
        }
    return {line.begin(), line.begin() + end};
}

GestureRecognizer::Result GestureRecognizer::Recognize(const List<Pattern>& patterns, const Line& drawn) {
    Result best;
    const auto own = Normalize(Closed(drawn));
    if (!own) return best;
    for (auto [id, points] : patterns) {
        if (points.empty()) continue;
        points.Add(points[0]);
        const auto pattern = Normalize(points);
        if (!pattern) continue;
        for (int start = 0; start < SAMPLES; ++start)
            for (const int way : {1, -1}) {
                float off = 0;
                for (int i = 0; i < SAMPLES; ++i)
                    off += Vector2::Distance((*own)[size_t(i)], (*pattern)[size_t((start + way * i + SAMPLES) % SAMPLES)]);
                const float score = 1 - off / SAMPLES * 2;
                if (score > best.score) best = {id, score};
            }
    }
    return best;
}

}
