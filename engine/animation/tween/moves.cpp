#include "engine/animation/tween/watch.h"
#include "engine/math/polyline.h"
#include "engine/math/random.h"
#include "engine/math/usable.h"
#include "engine/draw/assets/material.h"

namespace engine::Tweens {
namespace {

using Get = Vector3 (Transform::*)() const;
using Set = void (Transform::*)(Vector3);

Tween Move(Ref<Transform> t, Get get, Set set, Vector3 end, float seconds) {
    return Value([=] { return (t.get()->*get)(); }, [=](Vector3 v) { (t.get()->*set)(v); }, end, seconds, t);
}
Tween MoveAxis(Ref<Transform> t, Get get, Set set, int axis, float end, float seconds) {
    return Value([=] { return (t.get()->*get)()[axis]; },
                 [=](float v) {
                     Vector3 all = (t.get()->*get)();
                     all[axis] = v;
                     (t.get()->*set)(all);
                 },
                 end, seconds, t);
}
constexpr Get world = &Transform::position, local = &Transform::localPosition, scale = &Transform::localScale;
constexpr Set setWorld = &Transform::position, setLocal = &Transform::localPosition, setScale = &Transform::localScale;

// From 0 to 1; `watch.begins` sees how things stand when it really starts.
Tween Way(Ref<Transform> t, float seconds, std::function<void(float)> at, Watch watch) {
    return Watched(Value([] { return 0.f; }, std::move(at), 1.f, seconds, t), std::move(watch));
}

using GetTurn = Quaternion (Transform::*)() const;
using SetTurn = void (Transform::*)(Quaternion);
// The shorter way round, and past its ends, since an ease may leave 0 to 1.
Quaternion Between(Quaternion from, Quaternion to, float share) {
    float degrees;
    Vector3 axis;
    (to * from.inverse()).ToAngleAxis(degrees, axis);
    if (degrees > 180) degrees -= 360;
    return Quaternion::AngleAxis(degrees * share, axis) * from;
}
Tween Turn(Ref<Transform> t, GetTurn get, SetTurn set, float seconds, std::function<Quaternion(Quaternion start, bool relative)> end) {
    auto way = std::make_shared<std::pair<Quaternion, Quaternion>>();
    auto begins = [=](bool relative) {
        way->first = (t.get()->*get)();
        way->second = end(way->first, relative);
    };
    auto at = [=](float share) { (t.get()->*set)(share == 1 ? way->second : Between(way->first, way->second, share)); };
    return Way(t, seconds, at, {.begins = begins});
}
Tween TurnTo(Ref<Transform> t, GetTurn get, SetTurn set, Quaternion end, float seconds) {
    return Turn(t, get, set, seconds, [=](Quaternion start, bool relative) { return relative ? end * start : end; });
}
Tween TurnEuler(Ref<Transform> t, GetTurn get, SetTurn set, Vector3 euler, float seconds, TurnMode mode) {
    if (mode == TurnMode::LocalAdd) {
        auto start = std::make_shared<Quaternion>();
        return Value(
            [=] {
                *start = (t.get()->*get)();
                return Vector3();
            },
            [=](Vector3 v) { (t.get()->*set)(*start * Quaternion::Euler(v)); }, euler, seconds, t);
    }
    auto relative = std::make_shared<bool>();
    auto turning = Value(
        t, [=] { return ToNumbers((t.get()->*get)().eulerAngles()); },
        [=](const Numbers& n) { (t.get()->*set)(Quaternion::Euler(FromNumbers<Vector3>(n))); }, ToNumbers(euler), seconds,
        [=](Numbers& start, Numbers& end) {
            if (mode == TurnMode::FullTurns || *relative) return;
            // The same rotation reads as two triples of angles: start from the nearer one, and go the shorter way about each axis.
            Vector3 s = FromNumbers<Vector3>(start), e = FromNumbers<Vector3>(end), other(180 - s.x, s.y + 180, s.z + 180);
            auto far = [&](Vector3 v) {
                return std::abs(DeltaAngle(v.x, e.x)) + std::abs(DeltaAngle(v.y, e.y)) + std::abs(DeltaAngle(v.z, e.z));
            };
            if (far(other) < far(s) - 0.01f) s = other;
            for (int i = 0; i < 3; ++i) start.v[i] = end.v[i] - DeltaAngle(s[i], e[i]);
        });
    return Watched(turning, {.begins = [=](bool on) { *relative = on; }});
}
constexpr GetTurn turn = &Transform::rotation, localTurn = &Transform::localRotation;
constexpr SetTurn setTurn = &Transform::rotation, setLocalTurn = &Transform::localRotation;

Tween Jump(Ref<Transform> t, Get get, Set set, Vector3 end, float power, int jumps, float seconds) {
    auto way = std::make_shared<std::pair<Vector3, Vector3>>();
    auto begins = [=](bool relative) {
        way->first = (t.get()->*get)();
        way->second = relative ? way->first + end : end;
    };
    auto at = [=](float share) {
        float hop = share * std::max(jumps, 1);
        hop -= std::floor(hop);
        Vector3 v = share == 1 ? way->second : Vector3::LerpUnclamped(way->first, way->second, share);
        v.y += power * 4 * hop * (1 - hop);
        (t.get()->*set)(v);
    };
    return Way(t, seconds, at, {.begins = begins}).SetEase(Ease::Linear);
}

// Passes offsets, one after the other, and comes to rest again, also when it is cut short. They are laid over whatever else moves
// it meanwhile.
Tween Swing(Ref<Transform> t, Get get, Set set, std::function<List<Vector3>()> offsets, float seconds) {
    struct Plan {
        Vector3 rest, shown;
        List<Vector3> offsets;
    };
    auto plan = std::make_shared<Plan>();
    auto begins = [=](bool) {
        Vector3 now = (t.get()->*get)();
        *plan = {now, now, offsets()};
    };
    auto lay = [=](Vector3 offset) {
        plan->rest += (t.get()->*get)() - plan->shown;
        (t.get()->*set)(plan->shown = plan->rest + offset);
    };
    auto at = [=](float share) {
        float at = share * plan->offsets.count();
        int i = std::min(int(at), plan->offsets.count() - 1);
        lay(share == 1 ? Vector3() : Vector3::Lerp(i ? plan->offsets[i - 1] : Vector3(), plan->offsets[i], at - i));
    };
    return Way(t, seconds, at, {.begins = begins, .cutShort = [=] { lay({}); }}).SetEase(Ease::Linear);
}
Tween Shake(Ref<Transform> t, Get get, Set set, float seconds, Vector3 strength, int vibrato, float randomness, bool fadeOut) {
    if (!Usable("the strength of a shake", strength, randomness)) {
        strength = {};
        randomness = 0;
    }
    return Swing(
        t, get, set,
        [=] {
            List<Vector3> offsets;
            int count = std::max(2, int(vibrato * seconds));
            float angle = Random::Range(0.f, 360.f);
            for (int i = 0; i < count - 1; ++i) {
                angle += 180 + Random::Range(-randomness, randomness);  // across, and a little aside
                Vector3 way = Quaternion::Euler(0, Random::Range(-randomness, randomness), angle) * Vector3::right;
                offsets.Add(way * strength * (fadeOut ? 1 - float(i) / count : 1));
            }
            offsets.Add({});
            return offsets;
        },
        seconds);
}
Tween Punch(Ref<Transform> t, Get get, Set set, Vector3 amount, float seconds, int vibrato, float elasticity) {
    if (!Usable("the strength of a punch", amount, elasticity)) {
        amount = {};
        elasticity = 0;
    }
    return Swing(
        t, get, set,
        [=] {
            List<Vector3> offsets;
            int count = std::max(2, int(vibrato * seconds));
            for (int i = 0; i < count - 1; ++i) offsets.Add(amount * (i % 2 ? -elasticity : 1) * (1 - float(i) / count));
            offsets.Add({});
            return offsets;
        },
        seconds);
}

// The line that a tween runs along.
struct Path : Polyline {
    std::vector<float> waypoints;
    int behind = 0;  // so many waypoints lie before the mover
    bool back = false;
    float last = 0;  // how far the mover had come,
    int faces = 1;   // and whether on (1) or back (−1)

    Vector3 At(float share) const { return Polyline::At(share * length()); }
    void Tell(float gone, const Callback<void(int)>& onWaypoint) {
        while (!back && behind < int(waypoints.size()) && waypoints[behind] <= gone + 1e-4f) onWaypoint.Try(behind++);
        while (back && behind > 0 && waypoints[behind - 1] >= gone - 1e-4f) onWaypoint.Try(--behind);
    }
};
Path MakePath(std::vector<Vector3> through, const PathOptions& o) {
    Path path;
    if (o.closed && !(through.back() == through.front())) through.push_back(through.front());
    for (; through.size() > 2 && through[1] == through[0]; through.erase(through.begin())) path.waypoints.push_back(0);  // it stands there
    path.Add(through[0]);
    const int last = int(through.size()) - 1;
    auto point = [&](int i) { return through[size_t(o.closed ? (i + last) % last : Clamp(i, 0, last))]; };
    for (int i = 0; i < last; ++i) {
        Vector3 a = point(i - 1), b = point(i), c = point(i + 1), d = point(i + 2);
        int pieces = o.kind == PathKind::Linear ? 1 : std::max(o.resolution, 1);
        for (int k = 1; k < pieces; ++k) {
            float t = float(k) / pieces;
            path.Add((b * 2 + (c - a) * t + (a * 2 - b * 5 + c * 4 - d) * (t * t) + (b * 3 - a - c * 3 + d) * (t * t * t)) * 0.5f);
        }
        path.Add(c);
        path.waypoints.push_back(path.way.back());
    }
    return path;
}

}

Tween MoveTo(Ref<Transform> t, Vector3 v, float s) { return Move(t, world, setWorld, v, s); }
Tween MoveX(Ref<Transform> t, float v, float s) { return MoveAxis(t, world, setWorld, 0, v, s); }
Tween MoveY(Ref<Transform> t, float v, float s) { return MoveAxis(t, world, setWorld, 1, v, s); }
Tween MoveZ(Ref<Transform> t, float v, float s) { return MoveAxis(t, world, setWorld, 2, v, s); }
Tween LocalMoveTo(Ref<Transform> t, Vector3 v, float s) { return Move(t, local, setLocal, v, s); }
Tween LocalMoveX(Ref<Transform> t, float v, float s) { return MoveAxis(t, local, setLocal, 0, v, s); }
Tween LocalMoveY(Ref<Transform> t, float v, float s) { return MoveAxis(t, local, setLocal, 1, v, s); }
Tween LocalMoveZ(Ref<Transform> t, float v, float s) { return MoveAxis(t, local, setLocal, 2, v, s); }
Tween ScaleTo(Ref<Transform> t, Vector3 v, float s) { return Move(t, scale, setScale, v, s); }
Tween ScaleTo(Ref<Transform> t, float v, float s) { return Move(t, scale, setScale, {v, v, v}, s); }
Tween ScaleX(Ref<Transform> t, float v, float s) { return MoveAxis(t, scale, setScale, 0, v, s); }
Tween ScaleY(Ref<Transform> t, float v, float s) { return MoveAxis(t, scale, setScale, 1, v, s); }
Tween ScaleZ(Ref<Transform> t, float v, float s) { return MoveAxis(t, scale, setScale, 2, v, s); }

Tween RotateTo(Ref<Transform> t, Vector3 v, float s, TurnMode m) { return TurnEuler(t, turn, setTurn, v, s, m); }
Tween RotateTo(Ref<Transform> t, Quaternion q, float s) { return TurnTo(t, turn, setTurn, q, s); }
Tween LocalRotateTo(Ref<Transform> t, Vector3 v, float s, TurnMode m) { return TurnEuler(t, localTurn, setLocalTurn, v, s, m); }
Tween LocalRotateTo(Ref<Transform> t, Quaternion q, float s) { return TurnTo(t, localTurn, setLocalTurn, q, s); }
Tween LookAtTo(Ref<Transform> t, Vector3 point, float s) {
    return Turn(t, turn, setTurn, s, [t, point](Quaternion start, bool) {
        Vector3 way = point - t->position();
        return way.lengthSquared() > 0 ? Quaternion::LookRotation(way) : start;
    });
}

Tween JumpTo(Ref<Transform> t, Vector3 v, float power, int jumps, float s) { return Jump(t, world, setWorld, v, power, jumps, s); }
Tween LocalJumpTo(Ref<Transform> t, Vector3 v, float power, int jumps, float s) { return Jump(t, local, setLocal, v, power, jumps, s); }
Tween ShakePosition(Ref<Transform> t, float s, Vector3 v, int vibrato, float r, bool f) {
    return Shake(t, local, setLocal, s, v, vibrato, r, f);
}
Tween ShakeScale(Ref<Transform> t, float s, Vector3 v, int vibrato, float r, bool f) {
    return Shake(t, scale, setScale, s, v, vibrato, r, f);
}
Tween PunchPosition(Ref<Transform> t, Vector3 v, float s, int vibrato, float e) { return Punch(t, local, setLocal, v, s, vibrato, e); }
Tween PunchScale(Ref<Transform> t, Vector3 v, float s, int vibrato, float e) { return Punch(t, scale, setScale, v, s, vibrato, e); }

Tween PathTo(Ref<Transform> t, const List<Vector3>& points, float seconds, PathOptions o) {
    auto path = std::make_shared<Path>();
    Get get = o.local ? local : world;
    Set set = o.local ? setLocal : setWorld;
    auto begins = [=](bool relative) {
        std::vector<Vector3> through{(t.get()->*get)()};
        for (Vector3 point : points) through.push_back(relative ? through[0] + point : point);
        *path = MakePath(through, o);
    };
    auto loopBegins = [=](int loop, bool back) {
        if (loop) path->Tell(path->back ? 0 : INFINITY, o.onWaypoint);  // the rest of the loop before
        path->back = back;
        path->behind = back ? int(path->waypoints.size()) - 1 : 0;
        path->last = back ? path->way.back() : 0;
    };
    // What moves is the way gone, so that it can be given a speed.
    auto measure = [=](Numbers&, Numbers& end) { end.v[0] = path->way.back(); };
    auto go = [=](const Numbers& gone) {
        const float way = Clamp(float(gone.v[0]), 0.f, path->way.back());  // an ease may swing beyond
        const float share = path->way.back() > 0 ? way / path->way.back() : 1;
        Vector3 at = path->At(share);
        (t.get()->*set)(at);
        if (const float step = way - std::exchange(path->last, way); step != 0) path->faces = step > 0 ? 1 : -1;
        if (o.lookAhead >= 0) {
            float to = share + std::max(o.lookAhead, 0.001f) * float(path->faces);
            if (o.closed) to -= std::floor(to);
            const Vector3 ahead = path->At(to) - at;
            if (ahead.lengthSquared() > 1e-8f) (t.get()->*(o.local ? setLocalTurn : setTurn))(Quaternion::LookRotation(ahead));
        }
        path->Tell(way, o.onWaypoint);
    };
    return Watched(Value(
                       t, [] { return Numbers(); }, go, {}, seconds, measure),
                   {begins, loopBegins});
}

Tween MaterialTo(Ref<Material> m, const std::string& property, float value, float s) {
    return Value([=] { return m->GetFloat(property); }, [=](float v) { m->SetFloat(property, v); }, value, s, m);
}
Tween MaterialTo(Ref<Material> m, const std::string& property, Color color, float s) {
    return Value([=] { return m->GetColor(property); }, [=](Color v) { m->SetColor(property, v); }, color, s, m);
}
Tween TilingTo(Ref<Material> m, Vector2 tiling, float s, const std::string& texture) {
    return Value([=] { return m->GetTextureScale(texture); }, [=](Vector2 v) { m->SetTextureScale(texture, v); }, tiling, s, m);
}

}
