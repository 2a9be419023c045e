#pragma once
#include "engine/core/scene.h"

// When a contact begins and ends, and who can hear of it; in 3D as in 2D.
namespace engine {

// The colliders that are switched on. Each has a number that was never used before, so that a contact can name them
// safely. With a new number a collider's contacts end without a word and start afresh.
template<class C> struct Roster {
    struct Seat {
        C* collider;  // none: free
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
    void Remove(int seat) {
        seats[seat].collider = nullptr;
        free.push_back(seat);
    }
    void Renumber(int seat) { seats[seat].number = ++last; }
    C& operator[](int seat) const { return *seats[seat].collider; }
    template<class F> void Each(F f) const {
        for (auto& seat : seats)
            if (seat.collider) f(*seat.collider);
    }
};

// Two colliders that touch or overlap after a step, the older one first.
struct Contact {
    uint32_t a, b;  // their numbers
    int seatA, seatB;
    const void* solver;  // the library's own record, valid until something changes

    template<class C> Contact(const Roster<C>& all, int seat1, int seat2, const void* solver = nullptr)
        : a(all.seats[seat1].number), b(all.seats[seat2].number), seatA(seat1), seatB(seat2), solver(solver) {
        if (a > b) {
            std::swap(a, b);
            std::swap(seatA, seatB);
        }
    }
    uint64_t key() const { return uint64_t(a) << 32 | b; }
    bool operator<(const Contact& o) const { return key() < o.key(); }
    bool operator==(const Contact& o) const { return key() == o.key(); }
    template<class C> bool Valid(const Roster<C>& all) const {
        auto &x = all.seats[seatA], &y = all.seats[seatB];
        return x.collider && x.number == a && y.collider && y.number == b;
    }
};

enum class Phase { Enter, Stay, Exit };

// Compares the contacts of the last step with those of this one and keeps the latter. One whose collider is gone or
// switched off ends without a word.
template<class C, class F> void Follow(const Roster<C>& all, std::vector<Contact>& before, std::vector<Contact> now, F tell) {
    std::sort(now.begin(), now.end());
    now.erase(std::unique(now.begin(), now.end()), now.end());
    auto old = before.begin();
    auto end = [&] {
        old->solver = nullptr;
        if (old->Valid(all)) tell(Phase::Exit, *old);
        ++old;
    };
    for (auto& c : now) {
        while (old != before.end() && *old < c) end();
        bool same = old != before.end() && *old == c;
        tell(same ? Phase::Stay : Phase::Enter, c);
        if (same) ++old;
    }
    while (old != before.end()) end();
    before = std::move(now);
}

// The three hooks of a component for one kind of contact.
template<class Argument> struct ContactHooks {
    Hook enter;  // …Stay and …Exit follow it
    void (Component::*handlers[3])(Argument);
    Hook At(Phase phase) const { return Hook(int(enter) + int(phase)); }
};

// Which hooks the components of an object have. Asked once a step for each collider, as a heap has many contacts.
struct Ears {
    uint64_t hooks = 0;
    uint32_t step = 0;
    bool Hear(const SceneObject& o, Hook hook, uint32_t now) {
        if (std::exchange(step, now) != now) {
            hooks = 0;
            for (auto& c : o.components()) hooks |= c.get()->type().hooks;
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

}
