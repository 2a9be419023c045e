#pragma once
#include "engine/core/scene.h"
#include <set>

// What the worlds in 3D and 2D share: who hears of a contact, and when it begins and ends.
namespace engine {

// The colliders that are switched on. Each has a number that was never used before, so that a contact can name them
// safely. A collider that turns from solid into a trigger, or back, gets a new one: its contacts start afresh.
template<class C> struct Roster {
    struct Seat {
        C* collider;                                               // none: free
        uint32_t number;
    };
    std::vector<Seat> seats;
    std::vector<int> free;
    uint32_t last = 0;

    int Add(C& c) {
        int seat = free.empty() ? int(seats.size()) : free.back();
        if (free.empty()) seats.emplace_back();
        else free.pop_back();
        seats[seat] = {&c, ++last};
        return seat;
    }
    void Remove(int seat) { seats[seat].collider = nullptr, free.push_back(seat); }
    void Renumber(int seat) { seats[seat].number = ++last; }
};

// Who passes through whom: whole layers, and single pairs of colliders.
class Partings {
public:
    std::array<uint32_t, 32> layers{};                             // for each layer a bit for those that it passes through

    bool Apart(int a, int b) const { return layers[size_t(a & 31)] >> (b & 31) & 1; }
    template<class C> bool Apart(const C& a, const C& b) const { return !pairs_.empty() && pairs_.count(InOrder(a, b)); }
    bool Part(int a, int b, bool apart) {                          // false: they were so already
        for (int l : {a, b}) if (l < 0 || l > 31) throw Error(Format("there is no layer {}", l));
        if (Apart(a, b) == apart) return false;
        layers[size_t(a)] ^= 1u << b;
        if (a != b) layers[size_t(b)] ^= 1u << a;
        return true;
    }
    template<class C> bool Part(const Ref<C>& a, const Ref<C>& b, bool apart) {
        if (!a || !b) throw Error("two colliders are needed to ignore each other");
        return apart ? pairs_.insert(InOrder(*a, *b)).second : pairs_.erase(InOrder(*a, *b)) > 0;
    }
    void ForgetPairs() { pairs_.clear(); }

private:
    template<class C> static std::pair<int, int> InOrder(const C& a, const C& b) { return std::minmax(a.instanceId(), b.instanceId()); }
    std::set<std::pair<int, int>> pairs_;                          // ids, the lower one first
};

// Two colliders that touch or overlap after a step, the older one first.
struct Contact {
    uint32_t a, b;                                                 // their numbers
    int seatA, seatB;
    const void* solver;                                            // the library's own record, valid until something changes

    template<class C> Contact(const Roster<C>& all, int seat1, int seat2, const void* solver = nullptr)
        : a(all.seats[seat1].number), b(all.seats[seat2].number), seatA(seat1), seatB(seat2), solver(solver) {
        if (a > b) std::swap(a, b), std::swap(seatA, seatB);
    }
    uint64_t key() const { return uint64_t(a) << 32 | b; }
    template<class C> bool Valid(const Roster<C>& all) const {
        auto &x = all.seats[seatA], &y = all.seats[seatB];
        return x.collider && x.number == a && y.collider && y.number == b;
    }
};

enum class Phase { Enter, Stay, Exit };

// Compares the contacts of the last step with those of this one and keeps the latter. One whose collider is gone or
// switched off ends without a word.
template<class C, class F> void Follow(const Roster<C>& all, std::vector<Contact>& before, std::vector<Contact> now, F tell) {
    std::sort(now.begin(), now.end(), [](auto& x, auto& y) { return x.key() < y.key(); });
    now.erase(std::unique(now.begin(), now.end(), [](auto& x, auto& y) { return x.key() == y.key(); }), now.end());
    auto old = before.begin();
    auto end = [&] { if (old->Valid(all)) tell(Phase::Exit, *old); ++old; };
    for (auto& c : now) {
        while (old != before.end() && old->key() < c.key()) end();
        bool same = old != before.end() && old->key() == c.key();
        tell(same ? Phase::Stay : Phase::Enter, c);
        if (same) ++old;
    }
    while (old != before.end()) end();
    before = std::move(now);
}

constexpr Hook At(Phase phase, Hook enter) { return Hook(int(enter) + int(phase)); }   // …Enter, …Stay and …Exit follow each other

// Which hooks the components of an object have. Asked once a step for each collider, as a heap has many contacts.
struct Ears {
    uint64_t hooks = 0;
    uint32_t step = 0;
    bool Hear(const Ref<SceneObject>& o, Hook hook, uint32_t now) {
        if (step != now) {
            step = now, hooks = 0;
            for (auto& c : o->components()) hooks |= c.get()->type().hooks;
        }
        return hooks >> int(hook) & 1;
    }
};
// Calls f for each component that has the hook, whatever the earlier ones did to the object.
template<class F> void Tell(const Ref<SceneObject>& o, Hook hook, F f) {
    if (!o || !o->active()) return;
    for (auto& c : List<Ref<Component>>(o->components())) {
        if (!c || !c->Has(hook)) continue;
        try {
            f(*c);
        } catch (const std::exception& e) {
            LogError(Format("a contact of \"{}\" with {}: {}", c->name(), c->type().name, e.what()));
        }
    }
}

// The hooks of a component for one kind of contact, in the order of the phases.
template<class A> using Handlers = void (Component::*[3])(A);

// Events are gathered first, since handlers change anything. One whose colliders an earlier handler has switched off is
// dropped; but both sides of an event hear it, whatever the first one does.
template<class Record, class W> void TellCollisions(W& w, std::vector<Contact> now, Hook enter, const Handlers<const Record&>& handlers) {
    struct Told { Phase phase; Contact contact; Ref<SceneObject> to[2]; Record record[2]; };
    std::vector<Told> events;
    Follow(w.roster, w.touching, std::move(now), [&](Phase phase, Contact c) {
        if (phase == Phase::Exit) c.solver = nullptr;              // it may be gone
        auto &x = *w.roster.seats[c.seatA].collider, &y = *w.roster.seats[c.seatB].collider;
        auto a = W::OwnerOf(x), b = W::OwnerOf(y);
        bool first = W::Of(x).ears.Hear(a, At(phase, enter), w.steps), second = W::Of(y).ears.Hear(b, At(phase, enter), w.steps);
        if (!first && !second) return;
        auto& e = events.emplace_back(Told{phase, c, {}, {}});
        if (first) e.to[0] = a, e.record[0] = w.Describe(c, false);
        if (second) e.to[1] = b, e.record[1] = w.Describe(c, true);
    });
    for (auto& e : events) {
        if (!e.contact.Valid(w.roster)) continue;
        for (int i : {0, 1}) Tell(e.to[i], At(e.phase, enter), [&](Component& c) { (c.*handlers[int(e.phase)])(e.record[i]); });
    }
}

// A collider's own object hears of triggers, and so does its body's.
template<class C, class W> void TellTriggers(W& w, std::vector<Contact> now, Hook enter, const Handlers<Ref<C>>& handlers) {
    struct Told { Phase phase; Contact contact; Ref<C> sides[2]; Ref<SceneObject> owners[2]; };
    std::vector<Told> events;
    Follow(w.roster, w.overlapping, std::move(now), [&](Phase phase, const Contact& c) {
        C *a = w.roster.seats[c.seatA].collider, *b = w.roster.seats[c.seatB].collider;
        events.push_back({phase, c, {Ref(a), Ref(b)}, {W::OwnerOf(*a), W::OwnerOf(*b)}});
    });
    for (auto& e : events) {
        if (!e.contact.Valid(w.roster)) continue;
        for (int i : {0, 1}) {
            auto tell = [&](Component& c) { (c.*handlers[int(e.phase)])(e.sides[!i]); };
            auto own = e.sides[i].get()->object;
            Tell(own, At(e.phase, enter), tell);
            if (!(e.owners[i] == own)) Tell(e.owners[i], At(e.phase, enter), tell);
        }
    }
}

}
