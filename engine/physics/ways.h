#pragma once
#include "engine/core/scene.h"
#include <queue>

// Finding and walking a way, on the ground as on a graph.
namespace engine {

// The shortest ways from one place (A*). Places are small numbers; whoever searches knows where they lead.
class WaySearch {
public:
    enum class Ties { LowerNumber, EarlierFound };  // which of two equally promising places comes first
    explicit WaySearch(int start, Ties ties = Ties::LowerNumber) : ties_(ties) { Reach(start, 0, 0); }

    // Settles the most promising place and gives it; -1 when none is left. The caller offers its neighbours then.
    int Next() {
        for (; !open_.empty(); open_.pop())
            if (at_ = open_.top().place; !std::exchange(marks_[size_t(at_)].settled, true)) return at_;
        return -1;
    }
    // `rest`: no more than the way from there to the goal.
    void Offer(int place, float length, float rest = 0) { Reach(place, marks_[size_t(at_)].cost + length, rest); }

    List<int> WayTo(int place) const {  // from the start on
        List<int> way;
        for (; place >= 0; place = marks_[size_t(place)].from) way.Add(place);
        std::reverse(way.begin(), way.end());
        return way;
    }

private:
    struct Mark {
        float cost = Infinity;
        int from = -1;
        bool settled = false;
    };
    void Reach(int place, float cost, float rest) {
        if (size_t(place) >= marks_.size()) marks_.resize(size_t(place) + 1);
        auto& mark = marks_[size_t(place)];
        if (mark.settled || cost >= mark.cost) return;
        mark = {cost, at_};
        open_.push({cost + rest, ties_ == Ties::LowerNumber ? place : ++found_, place});
    }
    struct Entry {
        float length;
        int turn, place;
        auto operator<=>(const Entry&) const = default;
    };
    std::priority_queue<Entry, std::vector<Entry>, std::greater<>> open_;
    std::vector<Mark> marks_;
    const Ties ties_;
    int at_ = -1, found_ = 0;
};

// Goes so far along the way, whose passed corners are dropped, and turns about y by at most so many degrees to face it.
inline void WalkAlong(Transform& t, List<Vector3>& way, float length, float degrees, float stoppingDistance = 0) {
    Vector3 ahead;
    while (length > 0 && !way.empty()) {
        Vector3 at = t.position(), next = way[0];
        float left = Vector3::Distance(at, next) - (way.count() == 1 ? stoppingDistance : 0);
        if (left > 0) {
            t.position(Vector3::MoveTowards(at, next, std::min(length, left)));
            ahead = {next.x - at.x, 0, next.z - at.z};
        }
        if (left > length) break;
        length -= std::max(left, 0.f);
        way.RemoveAt(0);
    }
    if (degrees > 0 && ahead.lengthSquared() > 1e-8f)
        t.rotation(Quaternion::RotateTowards(t.rotation(), Quaternion::LookRotation(ahead), degrees));
}

}
