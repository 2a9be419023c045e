#pragma once
#include "engine/core/between-steps.h"
#include "engine/core/engine.h"
#include "engine/math/usable.h"
#include "engine/physics/contacts.h"
#include <random>

// What the worlds in 3D and 2D do alike: they keep books on colliders, bodies and joints, follow the scene, and tell it
// what a step has brought.
namespace engine {

struct Placement {
    Vector3 position;
    Quaternion rotation;
};

constexpr float LargestShape = 1e6f;

inline bool UsablePlace(const Transform& t) {
    auto& m = t.localToWorld();
    if (Within(LargestUsable, m.position()) && Within(LargestShape, m.column(0)) && Within(LargestShape, m.column(1)) &&
        Within(LargestShape, m.column(2)))
        return true;
    LogError(Format("the place or scale of \"{}\" is not finite, or too large", t.name()));
    return false;
}
bool UsableShape(const auto&... measures) { return Usable("a collider's size", measures * (LargestUsable / LargestShape)...); }

// What the books say of each; a world adds what its library needs.
struct Entry {
    bool on = false;
    bool stale = true;  // it has changed, and is to be built anew
    int queued = -1;    // its place among those that the next look at the scene goes through
};
template<class Body> struct ColliderEntry : Entry {
    Body* body = nullptr;
    int seat = -1;             // in the roster, while it is on
    int layer = 0;             // as of the last step
    Ears ears;                 // of its owner
    std::vector<int> ignored;  // the ids of older colliders that it passes through
};
template<class Collider> struct BodyEntry : Entry {
    std::vector<Collider*> colliders;
    int depth = 0;        // in the tree of objects
    bool placed = false;  // the solver knows where it is
    bool moving = false;  // in the last step
};
using JointEntry = Entry;

// Parts that have changed or whose objects have moved, each once.
template<class W, class Part> class Queue {
public:
    bool empty() const { return parts_.empty(); }
    void Add(Part& p) {
        if (int& place = W::Of(p).queued; place < 0) {
            place = int(parts_.size());
            parts_.push_back(&p);
        }
    }
    void Remove(Part& p) {
        if (int place = std::exchange(W::Of(p).queued, -1); place >= 0) parts_[size_t(place)] = nullptr;
    }
    // Into an order that is always the same, yet none: things that lie in a row would make the libraries' trees as deep as it is long.
    void Mix() {
        std::erase(parts_, nullptr);
        std::shuffle(parts_.begin(), parts_.end(), std::minstd_rand(1));
        for (size_t i = 0; i < parts_.size(); ++i) W::Of(*parts_[i]).queued = int(i);
    }
    template<class F> void Each(F f) {
        for (size_t i = 0; i < parts_.size(); ++i)  // f may add some
            if (parts_[i]) f(*parts_[i]);
    }
    void Clear() {
        Each([](Part& p) { W::Of(p).queued = -1; });
        parts_.clear();
    }

private:
    std::vector<Part*> parts_;  // none: it has been switched off
};

// W brings the library. It names `Record` (what a collision tells), `follower`, `collisions` and `triggers`, and has
//     Of(x)                       the entry of a collider, body or joint
//     Detach(x)                   takes one out of the solver, until the next look at the scene
//     Place, Read, Assemble       a body's object has moved; a collider has moved or changed; a body is stale
//     Connect, Refilter           ties a joint; a collider's layer or partners have changed
//     Solve, Arrive, Free         the step itself; where it has taken a body; whether the solver decides that
//     Touches, Describe, Overlaps, BreakJoints
template<class W, class Collider, class Body, class Joint> class World {
public:
    Roster<Collider> roster;
    std::vector<Body*> bodies;  // in a step parents before children
    std::vector<Joint*> joints;

    static W& the() {  // made when first needed, gone with the engine
        if (!instance_) instance_ = std::make_unique<W>();
        return *instance_;
    }
    struct Stages {
        AtStage end{Stage::Stopped, [] { instance_ = nullptr; }};
    };

    // ---- coming and going ------------------------------------------------------------------------------------------------------

    void Add(Collider& c) {
        auto& s = W::Of(c);
        if (std::exchange(s.on, true)) return;
        s.seat = roster.Add(c);
        s.layer = c.object->layer;
        triggerCount_ += c.isTrigger();
        c.transform->Follow(W::follower);
        Touch(c);
    }
    void Remove(Collider& c) {
        if (!std::exchange(W::Of(c).on, false)) return;
        Attach(c, nullptr);
        roster.Remove(std::exchange(W::Of(c).seat, -1));
        colliderQueue_.Remove(c);
        triggerCount_ -= c.isTrigger();
    }
    void Add(Body& r) {
        if (r.template GetComponent<Body>().get() != &r)
            return LogWarning(Format("\"{}\" has a rigid body already; the second one does nothing", r.name()));
        if (std::exchange(W::Of(r).on, true)) return;
        bodies.push_back(&r);
        unsorted_ = true;
        r.transform->Follow(W::follower);
        for (auto& c : r.template GetComponentsInChildren<Collider>())
            if (W::Of(*c).on && c->attachedBody().get() == &r) colliderQueue_.Add(*c);
        Untie(r);  // those that waited for it
        Touch(r);
    }
    void Remove(Body& r) {
        auto& s = W::Of(r);
        if (!std::exchange(s.on, false)) return;
        Untie(r);
        while (!s.colliders.empty()) Attach(*s.colliders.back(), nullptr);
        self().Detach(r);
        s.placed = s.moving = false;
        bodyQueue_.Remove(r);
        std::erase(bodies, &r);
    }
    void Add(Joint& j) {
        j.object->template NeedComponent<Body>();
        if (std::exchange(W::Of(j).on, true)) return;
        joints.push_back(&j);
        Touch(j);
    }
    void Remove(Joint& j) {
        if (!std::exchange(W::Of(j).on, false)) return;
        self().Detach(j);
        jointQueue_.Remove(j);
        std::erase(joints, &j);
    }

    // A collider, body or joint has changed: the next look at the scene builds it anew.
    static void Touch(Collider& c) { Touch(c, colliderQueue_); }
    static void Touch(Body& r) { Touch(r, bodyQueue_); }
    static void Touch(Joint& j) { Touch(j, jointQueue_); }
    // A joint lets go at once: the partner that it had may be gone by then.
    static void Loosen(Joint& j) {
        if (W::Of(j).on) the().Detach(j);
        Touch(j);
    }
    // Solid or a trigger: it leaves as the one and comes back as the other.
    static void Switch(Collider& c, bool& isTrigger, bool to) {
        if (isTrigger == to) return;
        bool on = W::Of(c).on;
        if (on) the().Remove(c);
        isTrigger = to;
        if (on) the().Add(c);
    }
    // The body has left the simulation for a while: as with a collider that is switched off, nobody hears an exit.
    static void EndContacts(Body& r) {
        for (auto* c : W::Of(r).colliders) the().roster.Renumber(W::Of(*c).seat);
    }
    static Ref<SceneObject> OwnerOf(const Collider& c) { return Ref(&Owner(c)); }
    static auto VelocityBefore(const Collider& c) {  // the present step
        auto* body = W::Of(c).body;
        return body ? W::Of(*body).before : decltype(body->velocity())();
    }

    // ---- who passes through whom: whole layers, and single pairs of colliders ------------------------------------------------------

    using Layers = std::array<uint32_t, 32>;  // for each layer a bit for those that it passes through
    static const Layers& ignoredLayers() { return layers_; }
    static void ignoredLayers(const Layers& v) {
        if (std::exchange(layers_, v) != v && instance_) instance_->roster.Each([](Collider& c) { instance_->Refilter(c); });
    }
    static bool Ignores(int a, int b) { return layers_[size_t(a & 31)] >> (b & 31) & 1; }
    static void Ignore(int a, int b, bool ignore) {
        for (int layer : {a, b})
            if (layer < 0 || layer > 31) throw Error(Format("there is no layer {}", layer));
        if (Ignores(a, b) == ignore) return;
        Layers v = layers_;
        v[size_t(a)] ^= 1u << b;
        if (a != b) v[size_t(b)] ^= 1u << a;
        ignoredLayers(v);
    }
    static void Ignore(const Ref<Collider>& a, const Ref<Collider>& b, bool ignore) {
        if (!a || !b) throw Error("two colliders are needed to ignore each other");
        auto [older, younger] = std::minmax(a, b);
        auto& ids = W::Of(*younger).ignored;
        std::erase(ids, older.id());
        if (ignore) ids.push_back(older.id());
        the().Refilter(*a);
        the().Refilter(*b);
    }
    static bool Meet(const Collider& a, const Collider& b) {
        if (a.instanceId() > b.instanceId()) return Meet(b, a);
        auto& ids = W::Of(b).ignored;
        return !Ignores(a.object->layer, b.object->layer) && std::find(ids.begin(), ids.end(), a.instanceId()) == ids.end();
    }

    // ---- keeping up with the scene -----------------------------------------------------------------------------------------------

    // Colliders and bodies stand where their objects do.
    W& Sync() {
        if (moves_ == Transform::moves && colliderQueue_.empty() && bodyQueue_.empty() && jointQueue_.empty()) return self();
        if (BetweenSteps::Hide()) {  // the true places count
            Sync();
            BetweenSteps::Show();
            return self();
        }
        colliderQueue_.Mix();
        bodyQueue_.Mix();
        QueueMoved();
        bodyQueue_.Each([&](Body& r) {
            auto& s = W::Of(r);
            if (s.placed && !Moved(r)) return;
            int depth = 0;
            for (auto t = r.transform->parent(); t; t = t->parent()) ++depth;
            unsorted_ |= std::exchange(s.depth, depth) != depth;
            s.placed = true;
            s.moving = false;
            self().Place(r);
        });
        colliderQueue_.Each([&](Collider& c) {
            auto nearest = c.attachedBody();
            Body* body = nearest && W::Of(*nearest).on ? nearest.get() : nullptr;
            if (body != W::Of(c).body) Attach(c, body);
            if (UsablePlace(*c.transform)) self().Read(c);
            else Attach(c, body);  // left out until it has a place again
        });
        auto noted = [](auto& part) { part.transform->TakeChanged(W::follower); };
        colliderQueue_.Each(noted);
        bodyQueue_.Each(noted);  // only now: an object may have several
        colliderQueue_.Clear();
        bodyQueue_.Each([&](Body& r) {
            if (W::Of(r).stale) self().Assemble(r);
            W::Of(r).stale = false;
        });
        bodyQueue_.Clear();
        jointQueue_.Each([&](Joint& j) { Tie(j); });
        jointQueue_.Clear();
        return self();
    }

    // ---- a step ------------------------------------------------------------------------------------------------------------------

    void Step(float step) {
        if (!Within(longestStep, step)) return LogError("the length of a physics step is not finite, or too large");
        if (step < shortestStep) return;
        if (bodies.empty() && triggerCount_ == 0 && touching_.empty()) return;
        roster.Each([&](Collider& c) {
            if (std::exchange(W::Of(c).layer, c.object->layer) != c.object->layer) self().Refilter(c);
        });
        ++steps_;
        Sync();
        SortBodies();
        self().Solve(step);
        for (auto* r : bodies)
            if (W::Of(*r).moving || Carried(*r)) {
                BetweenSteps::bodyGoes = W::Free(*r);
                Put(*r, self().Arrive(*r));
                BetweenSteps::bodyGoes = false;
                if (!r->interpolation) BetweenSteps::Forget(*r->transform);
            }

        // All is written down before anybody is told, since handlers change anything.
        auto collisions = CollisionNews();
        auto overlaps = TriggerNews();
        for (auto& e : overlaps) Deliver(e, W::triggers);
        for (auto& e : collisions) Deliver(e, W::collisions);
        self().BreakJoints(step);
    }

protected:
    bool Touched(const Contact& c) const { return std::binary_search(touching_.begin(), touching_.end(), c); }  // in the last step
    void Untie(Body& r) {
        for (auto* j : joints)
            if (j->object.get() == r.object.get() || j->connectedBody().get() == &r) Loosen(*j);
    }
    void Clear() {  // some objects may outlive the engine
        while (!joints.empty()) Remove(*joints.back());
        roster.Each([&](Collider& c) { Remove(c); });
        while (!bodies.empty()) Remove(*bodies.back());
    }

private:
    W& self() { return static_cast<W&>(*this); }
    static bool Moved(const Component& c) { return c.transform->Changed(W::follower); }
    static bool Carried(const Body& r) { return W::Free(r) && Moved(r); }  // off its own place, by a body above it
    static SceneObject& Owner(const Collider& c) { return W::Of(c).body ? *W::Of(c).body->object : *c.object; }

    template<class Part> static void Touch(Part& part, Queue<W, Part>& queue) {
        W::Of(part).stale = true;
        if (W::Of(part).on) queue.Add(part);
    }
    void QueueMoved() {
        moves_ = Transform::moves;
        for (auto& t : Transform::TakeMoved(W::follower)) {
            if (!t->Changed(W::follower)) continue;
            for (auto& part : t->object->components()) {
                auto* c = part.get();
                if (!c) continue;
                if (c->type().Is(classOf<Body>) && W::Of(*static_cast<Body*>(c)).on) bodyQueue_.Add(*static_cast<Body*>(c));
                if (c->type().Is(classOf<Collider>) && W::Of(*static_cast<Collider*>(c)).on) colliderQueue_.Add(*static_cast<Collider*>(c));
            }
        }
    }
    void SortBodies() {
        auto rank = [](Body* r) { return std::pair(W::Of(*r).depth, r->instanceId()); };
        if (std::exchange(unsorted_, false)) std::sort(bodies.begin(), bodies.end(), [&](Body* a, Body* b) { return rank(a) < rank(b); });
    }
    void Attach(Collider& c, Body* body) {
        auto& s = W::Of(c);
        self().Detach(c);
        if (s.body) std::erase(W::Of(*s.body).colliders, &c);
        s.body = body;
        if (body) W::Of(*body).colliders.push_back(&c);
        Touch(c);
    }
    void Tie(Joint& j) {
        self().Detach(j);
        W::Of(j).stale = false;
        auto own = j.template GetComponent<Body>(), other = j.connectedBody();
        if (!own || !W::Of(*own).on || own == other) return;
        if (other.object() && (!other || !W::Of(*other).on)) return;  // its partner is gone: it holds nothing
        self().Connect(j, *own, other.get());
    }
    // The object follows its body. That is no news to the body and its colliders.
    static void Put(Body& r, const Placement& at) {
        Vector3 before = r.transform->localPosition(), size = Vector3::one;
        for (auto t = r.transform->parent(); t; t = t->parent()) size = size * t->localScale();
        r.transform->SetPlace(at.position, at.rotation);
        if (size.x * size.y * size.z == 0) {  // where its parent is flat, all places are one: it keeps its own
            Vector3 local = r.transform->localPosition();
            for (int i = 0; i < 3; ++i)
                if (size[i] == 0) local[i] = before[i];
            r.transform->localPosition(local);
        }
        r.transform->TakeChanged(W::follower);
        for (auto* c : W::Of(r).colliders) c->transform->TakeChanged(W::follower);
    }

    // ---- telling -----------------------------------------------------------------------------------------------------------------

    template<class About> struct News {
        Phase phase;
        Contact contact;
        struct Side {
            Ref<SceneObject> to[2];
            About other;
        } sides[2] = {};
    };
    // The body's object hears a collision, or the collider's own without a body.
    auto CollisionNews() {
        std::vector<News<typename W::Record>> all;
        Follow(roster, touching_, self().Touches(), [&](Phase phase, const Contact& contact) {
            Collider* both[] = {&roster[contact.seatA], &roster[contact.seatB]};
            auto hears = [&](int i) { return W::Of(*both[i]).ears.Hear(Owner(*both[i]), W::collisions.At(phase), steps_); };
            if (!hears(0) && !hears(1)) return;
            all.push_back({phase, contact});
            for (int i : {0, 1}) {
                if (!hears(i)) continue;
                Collider &me = *both[i], &other = *both[!i];
                auto& [to, record] = all.back().sides[i];
                to[0] = OwnerOf(me);
                record.object = OwnerOf(other);
                record.transform = record.object->transform;
                record.collider = Ref(&other);
                record.body = Ref(W::Of(other).body);
                record.relativeVelocity = VelocityBefore(other) - VelocityBefore(me);
                if (phase != Phase::Exit) self().Describe(contact, me, record);
            }
        });
        return all;
    }
    // A collider's own object hears of triggers, and so does its body's.
    auto TriggerNews() {
        std::vector<News<Ref<Collider>>> all;
        auto now = triggerCount_ ? Sync().Overlaps() : std::vector<Contact>();
        Follow(roster, overlapping_, std::move(now), [&](Phase phase, const Contact& contact) {
            auto side = [](Collider& me, Collider& other) {
                auto owner = OwnerOf(me);
                return typename News<Ref<Collider>>::Side{{me.object, owner == me.object ? nullptr : owner}, Ref(&other)};
            };
            Collider &a = roster[contact.seatA], &b = roster[contact.seatB];
            all.push_back({phase, contact, {side(a, b), side(b, a)}});
        });
        return all;
    }
    // Dropped when an earlier handler has switched off or destroyed one of the two; but both sides hear it, whatever the first does.
    void Deliver(const auto& news, const auto& hooks) {
        auto& contact = news.contact;
        if (!contact.Valid(roster) || roster[contact.seatA].dying() || roster[contact.seatB].dying()) return;
        auto handler = hooks.handlers[int(news.phase)];
        for (auto& side : news.sides)
            for (auto& object : side.to) Tell(object, hooks.At(news.phase), [&](Component& c) { (c.*handler)(side.other); });
    }

    static constexpr float shortestStep = 1e-6f, longestStep = 1000;
    static inline std::unique_ptr<W> instance_;
    static inline Layers layers_{};  // outlive the world, as settings do
    static inline Queue<W, Collider> colliderQueue_;
    static inline Queue<W, Body> bodyQueue_;
    static inline Queue<W, Joint> jointQueue_;
    std::vector<Contact> touching_, overlapping_;  // as of the last step
    uint32_t steps_ = 0;
    uint32_t moves_ = 0;  // of transforms, when they were last looked at
    int triggerCount_ = 0;
    bool unsorted_ = false;  // the bodies
};

// Into a list that the caller sized: as many as fit, and how many those are.
template<class T> int Fill(List<T>& to, const List<T>& from) {
    int n = std::min(to.count(), from.count());
    std::copy_n(from.begin(), n, to.begin());
    return n;
}
template<class T> T First(const List<T>& all) { return all.empty() ? T() : all[0]; }

}
