#include "engine/animation/clip.h"
#include "engine/animation/animator.h"
#include "engine/core/clock.h"
#include "engine/core/content.h"
#include "engine/data/text.h"

DESCRIBE(engine::ClipEvent) { FIELDS(time, function, text, number, real, object, clip) }
DESCRIBE(engine::AnimationClip, engine::Asset) {
    FIELDS(length, loop, events)
    METHODS(AddEvent, Sample)
}

namespace engine {

// ---- reading -----------------------------------------------------------------------------------------------------------------

[[noreturn]] static void Wrong(const Json& at, const std::string& file, const std::string& what) {
    throw Error(Format("{}:{}: {}", file, at.line, what));
}

// A key may name its slopes, before and behind it.
static Curve ReadCurve(const Json& keys, const std::string& file) {
    Curve c;
    for (auto& k : keys.items()) {
        if (!k[0].isNumber() || !k[1].isNumber()) Wrong(k, file, "a key of a curve is [seconds, value]");
        if (!c.keys.empty() && k[0].number() <= c.keys.back().time) Wrong(k, file, "the keys of a curve go by time");
        c.keys.push_back({float(k[0].number()), float(k[1].number()), float(k[2].number(NAN)), float(k[3].number(NAN))});
    }
    if (c.keys.empty()) Wrong(keys, file, "a curve is a list of keys");
    return c;
}

// The other slopes lead on through the keys, never beyond them. A move rests where it turns, and at both ends of its clip, unless that
// loops: then the end goes on into the beginning.
static void Smooth(Curve& curve, bool loops) {
    auto& keys = curve.keys;
    const int last = int(keys.size()) - 1;
    auto leg = [&](int i) { return (keys[i + 1].value - keys[i].value) / (keys[i + 1].time - keys[i].time); };
    auto through = [](float before, float after) { return before * after > 0 ? 2 * before * after / (before + after) : 0; };
    for (int i = 0; i <= last; ++i) {
        float slope = 0;
        if (i > 0 && i < last) slope = through(leg(i - 1), leg(i));
        else if (loops && last > 0 && keys[0].time <= 0) slope = through(leg(last - 1), leg(0));
        for (float* tangent : {&keys[i].inTangent, &keys[i].outTangent})
            if (std::isnan(*tangent)) *tangent = slope;
    }
}

// The moves of the clip that it uses, stretched to its own length; and its events, unless it has some of its own.
static void Borrow(AnimationClip& clip, const Json& json, const std::string& file) {
    auto used = Load<AnimationClip>(json["use"].text());
    if (!used) Wrong(json["use"], file, "no clip " + json["use"].text());
    clip.length = float(json["length"].number(used->length));
    clip.loop = used->loop;
    clip.tracks = used->tracks;
    if (const std::string prefix = json["prefix"].text(); !prefix.empty())
        for (auto& track : clip.tracks)
            if (!track.path.empty()) track.path = prefix + Replace(track.path, "/", "/" + prefix);
    const float stretch = clip.length > 0 && used->length > 0 ? clip.length / used->length : 1;
    for (auto& track : clip.tracks)
        for (auto& curve : track.parts)
            for (auto& key : curve.keys) {
                key.time *= stretch;
                key.inTangent /= stretch;
                key.outTangent /= stretch;
            }
    if (json.Has("events")) return;
    clip.events = used->events;
    for (auto& event : clip.events) event.time *= stretch;
}

Ref<AnimationClip> AnimationClip::From(const Json& json, const std::string& file) {
    auto clip = New<AnimationClip>();
    clip->path = file;
    if (json.isNumber()) {
        clip->length = float(json.number());
        return clip;
    }
    if (!json.isObject()) Wrong(json, file, "a clip is an object, or just its length");
    if (json.Has("use")) Borrow(*clip, json, file);
    for (auto& [key, value] : json.members()) {
        if (key == "length") clip->length = float(value.number(1));
        else if (key == "use" || key == "prefix") continue;
        else if (key == "loop") clip->loop = value.boolean();
        else if (key == "name") clip->name(value.text());
        else if (key == "events")
            for (auto& e : value.items()) {
                if (!e[0].isNumber() || !e[1].isText()) Wrong(e, file, "an event is [seconds, \"Method\"], with a text or number behind");
                clip->AddEvent({.time = float(e[0].number()),
                                .function = e[1].text(),
                                .text = e[2].text(),
                                .number = int(e[2].integer()),
                                .real = float(e[2].number()),
                                .object = {},
                                .clip = {}});
            }
        else if (key == "curves")
            for (auto& [target, curves] : value.members()) {
                size_t blank = target.rfind(' ');
                AnimationClip::Track track{blank == target.npos ? "" : target.substr(0, blank), target.substr(blank + 1), {}, curves.line};
                if (auto& [x, y, z, w] = track.parts; curves.isList()) {  // a number means what it does in a template
                    (track.member == "rotation" ? z : x) = ReadCurve(curves, file);
                    if (track.member == "scale") y = z = x;
                } else
                    for (auto& [part, keys] : curves.members()) {
                        size_t i = std::string_view("xyzwrgba").find(part);
                        if (part.size() != 1 || i == std::string_view::npos)
                            Wrong(keys, file, Format("\"{}\" is none of x y z w r g b a", part));
                        track.parts[i % 4] = ReadCurve(keys, file);
                    }
                clip->tracks.Add(std::move(track));
            }
        else Wrong(value, file, Format("a clip has no \"{}\"", key));
    }
    if (!json.Has("length") && !json.Has("use"))  // as long as its curves, then
        for (auto& track : clip->tracks)
            for (auto& curve : track.parts) clip->length = std::max(clip->length, curve.length());
    for (auto& track : clip->tracks)
        for (auto& curve : track.parts) Smooth(curve, clip->loop && Time::Due(clip->length, curve.length()));
    return clip;
}

static const Importer clips({".anim"}, classOf<AnimationClip>, [](const std::string& bytes, const std::string& path) -> Ref<Object> {
    auto clip = AnimationClip::From(Json::Parse(bytes, path), path);
    if (clip->name().empty()) clip->name(std::filesystem::path(path).stem().string());
    return clip;
});

// ---- events ------------------------------------------------------------------------------------------------------------------

void AnimationClip::AddEvent(ClipEvent event) {
    event.clip = nullptr;  // said when it fires: kept here it would hold its own clip for ever
    auto after = std::upper_bound(events.begin(), events.end(), event.time, [](float t, const ClipEvent& e) { return t < e.time; });
    events.insert(after, std::move(event));
}

static Value ArgumentOf(const ClipEvent& e, const Type& wanted) {
    switch (wanted.kind) {
    case Kind::Text: return e.text;
    case Kind::Float:
    case Kind::Double: return e.real;
    case Kind::Object: return e.object;
    case Kind::Record: return e;
    default: return e.number;
    }
}

void Fire(const Ref<SceneObject>& object, const List<ClipEvent>& events) {
    for (auto& e : events) {
        if (!object) return;
        for (auto& c : List<Ref<Component>>(object->components()))
            if (auto* m = c ? c->type().FindMethod(e.function) : nullptr; m && m->signature->count < 2)
                Guarded(Format("{}.{} of \"{}\", called by a clip", c->type().name, e.function, c->name()),
                        [&] { CallMethod(*c, *m, m->signature->count ? ArgumentOf(e, *m->signature->parameters[0]) : Value()); });
    }
}

// What lies between two places, both in runs. What begins a run is passed when that is entered, not when the one before it ends.
static List<ClipEvent> Passed(const Ref<AnimationClip>& clip, double from, double to, bool fresh) {
    List<ClipEvent> passed;
    if (!clip || clip->events.empty() || (from == to && !fresh)) return passed;
    const bool back = to < from;
    const double length = clip->length, near = length > 0 ? Time::Nearly / length : 0;
    auto pass = [&](double a, double b, bool whole) {  // in one run
        for (int i = 0, n = clip->events.count(); i < n; ++i) {
            auto& e = clip->events[back ? n - 1 - i : i];
            const double at = length > 0 ? std::min(e.time / length, 1.) : 0;  // one behind the end lies at the end
            const double gone = back ? a - at : at - a, left = back ? at - b : b - at;
            if (!(whole ? gone >= -near : gone > near) || left < -near) continue;
            passed.Add(e);
            passed.back().clip = clip;
        }
    };
    if (!clip->loop) {
        if (from < 1 || to < 1) pass(std::min(from, 1.), std::min(to, 1.), fresh);
    } else if (back)
        for (double run = std::ceil(from) - 1;; --run, fresh = true) {
            pass(std::min(from - run, 1.), std::max(to - run, 0.), fresh || from - run == 1);
            if (run <= to) break;
        }
    else
        for (double run = std::floor(from);; ++run, fresh = true) {
            pass(std::max(from - run, 0.), std::min(to - run, 1.), fresh || (from == run && run > 0));
            if (run + 1 >= to) break;
        }
    return passed;
}

static double LengthOf(const Ref<AnimationClip>& clip) { return clip ? clip->length : 1; }

List<ClipEvent> Playhead::Move(const Ref<AnimationClip>& clip, double seconds) {
    if (seconds == 0 || !std::isfinite(seconds)) return {};
    const double length = LengthOf(clip);
    return MoveTo(clip, runs + (length > 0 ? seconds / length : std::copysign(1, seconds)));
}
List<ClipEvent> Playhead::MoveTo(const Ref<AnimationClip>& clip, double to) {
    // The end of a run is reached exactly; but never again by what has just left it, however slowly.
    const double whole = std::round(to), near = Time::Nearly / std::max(LengthOf(clip), Time::Nearly);
    if (std::abs(to - whole) < near && std::abs(runs - whole) >= near) to = whole;
    return Passed(clip, std::exchange(runs, to), to, std::exchange(fresh, false));
}
float Playhead::Seconds(const AnimationClip& clip) const {
    return float((clip.loop ? runs - std::floor(runs) : std::clamp(runs, 0., 1.)) * clip.length);
}

// ---- poses -------------------------------------------------------------------------------------------------------------------

// What is on or off holds from key to key.
static bool On(const Curve& curve, float seconds) {
    bool on = false;
    for (auto& key : curve.keys)
        if (&key == &curve.keys.front() || Time::Due(key.time, seconds)) on = key.value > 0.5f;
    return on;
}

using Parts = std::array<Curve, 4>;
template<class T> static bool Pose(Component& c, const Field& f, const Parts& parts, float seconds) {
    if (f.type != &typeOf<T>) return false;
    T all{};
    void* arguments[] = {&all, nullptr};
    if (f.get) f.get->Call(&c, nullptr, &all);
    else all = *static_cast<T*>(f.Address(&c));
    const T before = all;
    if constexpr (std::is_same_v<T, bool>) all = On(parts[0], seconds);
    else if constexpr (std::is_arithmetic_v<T>) all = T(parts[0].Evaluate(seconds));
    else
        for (size_t i = 0; i < sizeof(T) / sizeof(float); ++i)
            if (!parts[i].keys.empty()) reinterpret_cast<float*>(&all)[i] = parts[i].Evaluate(seconds);
    if (f.set) f.set->Call(&c, arguments, nullptr);
    else if (!f.get) *static_cast<T*>(f.Address(&c)) = all;
    if (!(all == before))
        if (auto* told = c.type().FindMethod("OnDidApplyAnimationProperties", 0)) Guarded(told->name, [&] { CallMethod(c, *told); });
    return true;
}

static void PoseMember(SceneObject& o, const std::string& member, const Parts& parts, float seconds) {
    for (bool view : {false, true})  // a picture's alpha is a view of its colour: that of a CanvasGroup beside it comes first
        for (auto& c : o.components()) {
            auto* f = c->type().FindField(member);
            if (view && !f && member == "alpha" && (f = c->type().FindField("color"))) {
                Pose<Color>(*c, *f, {Curve(), Curve(), Curve(), parts[0]}, seconds);
                return;
            }
            if (f && view == bool(f->flags & Field::View) &&
                (Pose<float>(*c, *f, parts, seconds) || Pose<Color>(*c, *f, parts, seconds) || Pose<Vector3>(*c, *f, parts, seconds) ||
                 Pose<Vector2>(*c, *f, parts, seconds) || Pose<Vector4>(*c, *f, parts, seconds) || Pose<bool>(*c, *f, parts, seconds) ||
                 Pose<int>(*c, *f, parts, seconds)))
                return;
        }
}

void CheckCurves(const Ref<SceneObject>& object, const AnimationClip& clip) {
    for (auto& [path, member, parts, line] : clip.tracks) {
        auto fail = [&](const std::string& what) { throw Error(Format("{}:{}: {}", clip.path, line, what)); };
        std::vector<std::string> known;
        auto t = path.empty() ? object->transform : object->transform->Find(path);
        if (!t) {
            auto list = [&](auto& list, const Transform& from, const std::string& above) -> void {
                for (auto& child : from.children()) {
                    known.push_back(above + child->name());
                    list(list, *child, above + child->name() + "/");
                }
            };
            list(list, *object->transform, "");
            fail(Format("a curve moves {}, which is not below {}{}", path, object->name(), Known(path, known)));
        }
        known = {"position", "rotation", "scale", "active"};
        for (auto& c : t->object->components()) {
            if (c->type().FindField("color")) known.push_back("alpha");
            for (auto* k = &c->type(); k; k = k->base)
                for (auto& f : k->fields)
                    for (auto* type : {&typeOf<float>, &typeOf<Color>, &typeOf<Vector2>, &typeOf<Vector3>, &typeOf<Vector4>, &typeOf<bool>,
                                       &typeOf<int>})
                        if (f.type == type) known.push_back(f.name);
        }
        if (!std::ranges::count(known, member)) fail(Format("{} has no {} for a curve to move{}", t->name(), member, Known(member, known)));
    }
}
static const TemplateCheck curvesFit([](const Ref<Template>& root) {
    for (auto& animator : root->GetComponentsInChildren<Animator>(true))
        for (auto& clip : animator->Clips()) CheckCurves(animator->object, *clip);
    for (auto& animation : root->GetComponentsInChildren<Animation>(true))
        for (auto& clip : animation->clips)
            if (clip) CheckCurves(animation->object, *clip);
});

void AnimationClip::Blend(const Ref<SceneObject>& object, float seconds, float weight, const Ref<AnimationClip>& next) const {
    if (weight <= 0) return;
    for (auto& [path, member, parts, line] : tracks) {
        if (!object) return;
        auto t = path.empty() ? object->transform : object->transform->Find(path);
        if (!t) continue;
        auto with = [&](Vector3 all) {
            for (int i = 0; i < 3; ++i)
                if (!parts[i].keys.empty()) all[i] = parts[i].Evaluate(seconds);
            return all;
        };
        auto mix = [&](Vector3 now) { return weight >= 1 ? with(now) : Vector3::Lerp(now, with(now), weight); };
        if (member == "position") t->localPosition(mix(t->localPosition()));
        else if (member == "rotation") t->localRotation(Quaternion::Slerp(t->localRotation(), Quaternion::Euler(with({})), weight));
        else if (member == "scale") t->localScale(mix(t->localScale()));
        else if (next && std::ranges::any_of(next->tracks, [&](auto& other) { return other.path == path && other.member == member; }))
            continue;
        else if (member == "active") t->object->SetActive(On(parts[0], seconds));
        else Guarded(t->name(), [&] { PoseMember(*t->object, member, parts, seconds); });
    }
}

}
