#include "engine/physics/navigation.h"
#include "engine/core/engine.h"
#include "engine/physics/character.h"
#include "engine/physics/physics.h"
#include "engine/physics/ways.h"

DESCRIBE(engine::Navigation) {
    STATICS(cellSize, stepHeight, radius, mask)
    METHODS(SamplePosition, FindPath)
}
DESCRIBE(engine::NavMeshBuilder, engine::Component) { FIELDS(tracked, size) }
DESCRIBE(engine::NavAgent, engine::Component) {
    FIELDS(speed, stoppingDistance, baseOffset, angularSpeed)
    PROPERTIES(isStopped)
    VIEWS(destination, isOnNavMesh)
    METHODS(SetDestination, HasPathTo)
}

namespace engine {

float Navigation::cellSize = 0.5f, Navigation::stepHeight = 0.5f, Navigation::radius = 0.3f;
int Navigation::mask = Physics::DefaultMask;
static const Setting kept([] {
    return [c = Navigation::cellSize, s = Navigation::stepHeight, r = Navigation::radius, m = Navigation::mask] {
        Navigation::cellSize = c;
        Navigation::stepHeight = s;
        Navigation::radius = r;
        Navigation::mask = m;
    };
});

// ---- the ground ----------------------------------------------------------------------------------------------------------------

// Bodies, characters and agents come and go: they are neither ground nor in the way.
static bool Walks(const Collider& c) { return c.GetComponentInParent<NavAgent>() || c.GetComponentInParent<CharacterController>(); }
static bool Stands(const Collider& c) { return !c.attachedBody() && !Walks(c); }

static int effort = 0;  // of all searches: a look at the ground costs about as much as four steps from cell to cell

// The ground within reach above or under a point: the highest up to a step above it, or else the next.
static RaycastHit GroundAt(Vector3 at, float reach) {
    RaycastHit* ground = nullptr;
    auto hits = Physics::RaycastAll(at + Vector3::up * reach, Vector3::down, 2 * reach, Navigation::mask, Triggers::Ignore);
    for (auto& h : hits)
        if (Stands(*h.collider) && (!ground || ground->point.y > at.y + Navigation::stepHeight)) ground = &h;
    return ground ? std::move(*ground) : RaycastHit();
}
// Its height, when somebody can stand there.
static bool Ground(Vector3 at, float reach, float& height, float radius = Navigation::radius) {
    effort += 4;
    RaycastHit ground = GroundAt(at, reach);
    constexpr Vector3 aside(0.1f, 0, 0.1f);  // tiles may lie so far apart
    if (!ground && GroundAt(at - aside, reach)) ground = GroundAt(at + aside, reach);
    if (!ground || ground.normal.y < 0.7f) return false;
    Vector3 chest(at.x, ground.point.y + Navigation::stepHeight + radius, at.z);
    if (std::ranges::any_of(Physics::OverlapSphere(chest, radius, Navigation::mask, Triggers::Ignore), [](auto& c) { return Stands(*c); }))
        return false;
    height = ground.point.y;
    return true;
}

// The nearest ground, so far aside, though at most so many cells, and so far up or down: rather on the side from which one comes.
static bool NearestGround(Vector3 point, float aside, float reach, Vector3& nearest, std::optional<Vector3> from = {}) {
    constexpr float mostCells = 200;
    if (!(Navigation::cellSize > 0 && Navigation::stepHeight > 0 && aside >= 0)) return false;
    float best = Infinity;
    const int cells = CeilToInt(std::min(aside / Navigation::cellSize, mostCells));
    for (int ring = 0; ring <= cells && float(ring) * Navigation::cellSize <= best; ++ring)
        for (int x = -ring; x <= ring; ++x)
            for (int z = -ring; z <= ring; z += std::abs(x) == ring ? 1 : 2 * ring) {
                Vector3 p = point + Vector3(float(x), 0, float(z)) * Navigation::cellSize;
                if (Vector3::Distance(p, point) > std::min(best, aside) || !Ground(p, reach, p.y)) continue;
                if (float d = Vector3::Distance(p, point) + Vector3::Distance(p, from.value_or(p)) / 1000; d <= best) {
                    best = d;
                    nearest = p;
                }
            }
    return best < Infinity;
}
static constexpr float tallestPivot = 2;  // of a figure, above its feet

namespace {

// The ground in cells, numbered as searches come to them. Each is looked at once, until something changes there.
class GroundCells {
public:
    int changes = 0, clearings = 0;

    Vector3 operator[](int cell) const { return cells_[size_t(cell)].place; }
    int Under(Vector3 p) {  // the cell in which a point of the ground lies
        p = Middle(p);
        Ground(p, Navigation::stepHeight, p.y);
        return Number(p);
    }
    bool known(int cell) const { return cells_[size_t(cell)].looked; }
    const List<int>& Beside(int cell) {
        if (!known(cell)) LookRound(cell);
        return cells_[size_t(cell)].beside;
    }
    void OfferNeighbours(WaySearch& search, int cell, Vector3 goal) {
        Vector3 at = (*this)[cell];
        for (int next : Beside(cell)) {
            Vector3 to = cells_[size_t(next)].place;
            search.Offer(next, Vector3(to.x - at.x, 0, to.z - at.z).length(), Vector3::Distance(to, goal));
        }
    }
    // The point's own cell may have no ground in its middle.
    bool IsBeside(int cell, Vector3 p) const {
        Vector3 way = p - (*this)[cell];
        return std::fabs(way.y) <= Navigation::stepHeight && std::hypot(way.x, way.z) <= Navigation::cellSize;
    }

    // Before a search.
    void Refresh() {
        std::array now{Navigation::cellSize, Navigation::stepHeight, Navigation::radius, float(Navigation::mask)};
        if (std::exchange(settings_, now) != now || cells_.size() > 100'000) Clear();
    }
    void Forget(const Bounds& changed) {  // the cells keep their numbers, by which those around still know them
        ++changes;
        if (cells_.empty()) return;
        float aside = Navigation::radius + Navigation::cellSize, above = 2 * (Navigation::stepHeight + Navigation::radius);
        Vector3 room(aside, above, aside), low = Scaled(changed.min() - room), high = Scaled(changed.max() + room),
                                           size = high - low + Vector3::one;
        if (!(size.x * size.y * size.z < float(ground_.size()))) {
            const Bounds within{(low + high) / 2, high - low};
            for (auto& cell : cells_) cell.looked &= !within.Contains(Scaled(cell.place));
            std::erase_if(ground_, [&](auto& step) { return within.Contains(PlaceOf(step.first)); });
            return;
        }
        for (float x = low.x; x <= high.x; ++x)
            for (float y = low.y; y <= high.y; ++y)
                for (float z = low.z; z <= high.z; ++z) {
                    auto key = Key({x, y, z});
                    ground_.erase(key);
                    for (auto [cell, end] = numbers_.equal_range(key); cell != end; ++cell) cells_[size_t(cell->second)].looked = false;
                }
    }
    void Clear() {
        cells_.clear();
        numbers_.clear();
        ground_.clear();
        ++clearings;
    }

private:
    int Number(Vector3 p) {
        p = Middle(p);
        const auto key = Key(Scaled(p));
        for (auto [cell, end] = numbers_.equal_range(key); cell != end; ++cell)
            if ((*this)[cell->second].y == p.y) return cell->second;
        cells_.push_back({p});
        return numbers_.emplace(key, int(cells_.size()) - 1)->second;
    }
    void LookRound(int cell) {
        Vector3 at = (*this)[cell];
        List<int> beside;
        for (float x : {-1.f, 0.f, 1.f})
            for (float z : {-1.f, 0.f, 1.f}) {
                Vector3 p = at + Vector3(x, 0, z) * Navigation::cellSize;
                const auto key = Key(Scaled(p));
                auto [step, end] = ground_.equal_range(key);
                while (step != end && step->second.from != at.y) ++step;
                if (step == end) step = ground_.emplace(key, Step{at.y, Ground(p, Navigation::stepHeight, p.y) ? Number(p) : -1});
                if (step->second.to >= 0) beside.Add(step->second.to);
            }
        cells_[size_t(cell)].beside = beside;
        cells_[size_t(cell)].looked = true;
    }
    static Vector3 Middle(Vector3 p) {
        constexpr float grain = 1 / 1024.f;  // equal heights are only nearly so, seen from different ones
        auto snap = [](float v, float size) { return std::round(v / size) * size; };
        return {snap(p.x, Navigation::cellSize), snap(p.y, grain), snap(p.z, Navigation::cellSize)};
    }
    static Vector3 Scaled(Vector3 p) {  // with the height in steps, since one may walk under a bridge and over it
        return {std::round(p.x / Navigation::cellSize), std::round(p.y / Navigation::stepHeight), std::round(p.z / Navigation::cellSize)};
    }
    static uint64_t Key(Vector3 scaled) {
        auto part = [](float v) { return uint64_t(int64_t(v)) & 0x1fffff; };
        return part(scaled.x) << 42 | part(scaled.z) << 21 | part(scaled.y);
    }
    static Vector3 PlaceOf(uint64_t key) {  // scaled, too
        auto part = [&](int above) { return float(int64_t(key << above) >> 43); };
        return {part(1), part(43), part(22)};
    }
    struct Cell {
        Vector3 place;
        List<int> beside;  // to where one can step
        bool looked = false;
    };
    struct Step {
        float from;  // the height
        int to;      // the cell, or -1
    };
    std::vector<Cell> cells_;
    std::unordered_multimap<uint64_t, int> numbers_;
    std::unordered_multimap<uint64_t, Step> ground_;  // what steps to there land on
    std::array<float, 4> settings_{};
} cells;
std::deque<Ref<NavAgent>> waiting;  // for their turn to search
int frame = -1, before = 0;         // of the last turn, and the effort before that frame
const AtStage end(Stage::Stopped, [] {
    cells.Clear();
    waiting.clear();
    frame = -1;
});

// Whether one can go straight from a place to others.
class Sight {
public:
    explicit Sight(Vector3 from) : from_(from) {}
    bool Free(Vector3 to) {
        float length = Vector3::Distance(from_, to), height = blockedHeight_;
        // What was in the way to the last one mostly is in the way to the next one, too.
        if (blocked_ > 0 && blocked_ < length && !Stand(to, blocked_ / length, height)) return false;
        int steps = CeilToInt(length / (Navigation::cellSize / 2));
        height = from_.y;
        for (int i = 1; i <= steps; ++i) {
            float share = float(i) / float(steps), before = height;
            if (Stand(to, share, height)) continue;
            blocked_ = share * length;
            blockedHeight_ = before;
            return false;
        }
        return std::fabs(height - to.y) <= Navigation::stepHeight;  // and not under it or above
    }

private:
    bool Stand(Vector3 to, float share, float& height) const {
        Vector3 p = Vector3::Lerp(from_, to, share);
        return Ground({p.x, height, p.z}, Navigation::stepHeight, height);
    }
    Vector3 from_;
    float blocked_ = 0, blockedHeight_ = 0;  // how far away, and where one stood before it
};

}

void Navigation::Forget(const Collider& c, const Bounds& where) {
    if (!Walks(c)) cells.Forget(where);
}

bool Navigation::SamplePosition(Vector3 point, float maxDistance, Vector3& nearest) {
    constexpr float highest = 1000;  // a ray from farther up would be inexact
    Vector3 found;
    if (!NearestGround(point, maxDistance, std::min(maxDistance, highest), found) || Vector3::Distance(found, point) > maxDistance)
        return false;
    nearest = found;
    return true;
}

// One search for a way, which can rest at any time.
class Navigation::Search {
public:
    const Vector3 from, to;
    const int changes = cells.changes;
    List<Vector3> way;     // its corners, once it is over
    bool arrives = false;  // else it ends as near as one can come
    bool shut = false;     // the goal is, or has no ground: none arrives
    Search(Vector3 from, Vector3 to) : from(from), to(to) {}

    // Goes on for about so much effort. True: it is over.
    bool Go(int most) {
        const int begun = effort;
        cells.Refresh();
        if (clearings_ != cells.clearings && !Begin()) return true;
        while (effort - begun < most) {
            const int cell = looked_++ < (shut ? std::min(nearer_ + mostInVain, mostCells) : mostCells) ? search_->Next() : -1;
            arrives = cell >= 0 && cells.IsBeside(cell, goal_);
            if (arrives || cell < 0) {
                TakeCorners(arrives ? cell : nearest_);
                return true;
            }
            if (const float left = Vector3::Distance(cells[cell], goal_); left < left_) {
                left_ = left;
                nearest_ = cell;
                nearer_ = looked_;
            }
            Offer(*search_, cell, goal_);
            if (!back_) continue;
            const int other = back_->Next();
            shut = other < 0;
            if (shut || cells.IsBeside(other, start_)) back_.reset();
            else Offer(*back_, other, start_);
        }
        return false;
    }

private:
    static constexpr int mostCells = 40000, mostInVain = 1000;  // the latter without coming nearer

    bool Begin() {  // false: that was all
        clearings_ = cells.clearings;
        if (!NearestGround(from, 1, tallestPivot, start_)) return false;
        shut = !NearestGround(to, 1, tallestPivot, goal_, from);
        if (shut) goal_ = to;
        arrives = !shut && Sight(start_).Free(goal_);
        if (arrives) {
            way.Add(goal_);
            return false;
        }
        // A second search comes from the goal: when that is shut in, it shows long before the first has been everywhere.
        constexpr auto ties = WaySearch::Ties::EarlierFound;  // the cells' numbers depend on the searches before
        search_.emplace(nearest_ = cells.Under(start_), ties);
        back_.reset();
        if (!shut) back_.emplace(cells.Under(goal_), ties);
        left_ = Infinity;
        looked_ = nearer_ = 0;
        return true;
    }
    static void Offer(WaySearch& search, int cell, Vector3 goal) {
        ++effort;
        cells.OfferNeighbours(search, cell, goal);
    }
    // From each place straight to the last one that can be reached so.
    void TakeCorners(int last) {
        List<Vector3> all;
        for (int passed : search_->WayTo(last)) all.Add(cells[passed]);
        all[0] = start_;
        if (arrives) all.Add(goal_);
        for (int i = 0; i < all.count() - 1;) {
            int next = all.count() - 1;
            for (Sight sight(all[i]); next > i + 1 && !sight.Free(all[next]);) --next;
            way.Add(all[i = next]);
        }
        if (way.empty()) way.Add(start_);  // a door may have shut on it
    }

    Vector3 start_, goal_;
    std::optional<WaySearch> search_, back_;
    int looked_ = 0, clearings_ = -1;
    int nearest_ = -1, nearer_ = 0;  // the cell nearest to the goal, and how many had been looked at when it was found
    float left_ = Infinity;          // from there to the goal
};

bool Navigation::FindPath(Vector3 from, Vector3 to, List<Vector3>& points) {
    Search search(from, to);
    while (!search.Go(100) && !search.shut) {}
    points = search.arrives ? search.way : List<Vector3>();
    return search.arrives;
}

void NavMeshBuilder::Update() {
    constexpr int MostLooks = 30, MostSteps = 1000;  // in a frame
    constexpr size_t MostCells = 50'000;
    constexpr float Moved = 5;
    const Vector3 at = (tracked ? tracked : transform)->position();
    Physics::SyncTransforms();
    cells.Refresh();
    const bool done = next_ == reached_.size(), changed = changes_ != cells.changes || Vector3::Distance(at, middle_) > Moved;
    if (clearings_ != cells.clearings || (done && changed)) {
        Vector3 start;
        reached_.clear();
        seen_.clear();
        next_ = 0;
        clearings_ = cells.clearings;
        changes_ = cells.changes;
        middle_ = at;
        if (NearestGround(at, 1, tallestPivot, start)) reached_.push_back(cells.Under(start));
    }
    const Bounds box(middle_, size);
    for (int looks = 0, steps = 0; next_ < reached_.size() && looks < MostLooks && steps < MostSteps; ++steps) {
        const int cell = reached_[next_++];
        looks += !cells.known(cell);
        for (int beside : cells.Beside(cell)) {
            if (size_t(beside) >= seen_.size()) seen_.resize(size_t(beside) + 1000);
            if (seen_[size_t(beside)] || reached_.size() >= MostCells || !box.Contains(cells[beside])) continue;
            seen_[size_t(beside)] = true;
            reached_.push_back(beside);
        }
    }
}

// ---- the agent -----------------------------------------------------------------------------------------------------------------

void NavAgent::SetDestination(Vector3 point) {
    if (wanted_ == point && (search_ || inVain_ || !way_.empty())) return;
    destination_ = wanted_ = point;
    searching_ = true;
}
bool NavAgent::isOnNavMesh() const {
    Vector3 nearest;
    return NearestGround(transform->position() - Vector3::up * baseOffset, Navigation::stepHeight, tallestPivot, nearest);
}
bool NavAgent::HasPathTo(Vector3 point) const {
    List<Vector3> way;
    return Navigation::FindPath(transform->position() - Vector3::up * baseOffset, point, way);
}

bool NavAgent::Search(int most) {
    Physics::SyncTransforms();
    const Vector3 here = transform->position() - Vector3::up * baseOffset;
    auto near = [](Vector3 a, Vector3 b) { return Vector3::Distance(a, b) < Navigation::cellSize; };
    if (!search_) {
        if (!std::exchange(searching_, false)) return true;
        nextSearch_ = Time::appTime() + 0.2;
        if (inVain_ && inVain_->changes == cells.changes && near(inVain_->from, here) && near(inVain_->to, wanted_))
            return true;  // it would be again
        search_ = std::make_shared<Navigation::Search>(here, wanted_);
    }
    if (!search_->Go(most)) return false;
    const auto search = std::exchange(search_, nullptr);
    way_ = search->way;
    inVain_.reset();
    if (!search->arrives) inVain_ = {search->from, search->to, search->changes};
    if (way_.empty()) return true;
    if (!near(here, search->from) && !Sight(here).Free(way_[0])) way_.Insert(0, search->from);  // it has gone on meanwhile
    for (auto& corner : way_) corner.y += baseOffset;
    destination_ = way_.Last();
    return true;
}
// Many are sent anew every frame, and the way round a wall takes a while: they search one after the other, in each frame for a moment.
void NavAgent::SearchInTurn() {
    constexpr int MostInFrame = 15'000;
    if (std::exchange(frame, Time::frameCount()) != Time::frameCount()) before = effort;
    for (int left; !waiting.empty() && (left = MostInFrame - (effort - before)) > 0; waiting.pop_front()) {
        const auto agent = waiting.front();
        if (!agent) continue;
        if (agent->activeAndEnabled() && !agent->Search(left)) return;
        agent->waits_ = false;
    }
}
// For the next half second. A slim figure touches no corner that it rounds, and who is in something itself goes on.
bool NavAgent::FreeAhead() const {
    const Vector3 here = transform->position(), next = Vector3::MoveTowards(here, way_[0], speed / 2);
    const int steps = CeilToInt(std::min(100.f, Vector3::Distance(here, next) / Navigation::radius));
    float height = here.y - baseOffset;  // of the ground: each call of Ground sets it anew, for the next step
    for (int i = 0; i <= steps; ++i) {
        const Vector3 p = Vector3::Lerp(here, next, float(i) / float(std::max(steps, 1)));
        if (!Ground({p.x, height, p.z}, Navigation::stepHeight, height, Navigation::radius / 2)) return i == 0;
    }
    return next != way_[0] || std::fabs(height + baseOffset - next.y) < 0.1f;  // else that corner was on a lift
}
void NavAgent::Update() {
    const Vector3 here = transform->position();
    const double now = Time::appTime();
    if (Vector3::Distance(here, std::exchange(left_, here)) > Navigation::cellSize) {  // somebody has put it there
        searching_ |= search_ || inVain_ || !way_.empty();
        search_ = nullptr;
        way_.clear();
        nextSearch_ = 0;
    } else if (way_.empty()) {
        searching_ |= inVain_ && Time::Due(nextSearch_ + 1, now);  // a door may have opened
    } else if (!searching_ && Time::Due(nextSearch_, now)) {       // or shut
        Physics::SyncTransforms();
        searching_ = !FreeAhead();
        if (searching_) {
            way_.clear();
            inVain_.reset();  // it needs a way again, also from here
        } else nextSearch_ = now + 0.2;
    }
    if (searching_ && !waits_ && Time::Due(nextSearch_, now)) {
        waits_ = true;
        waiting.emplace_back(this);
    }
    SearchInTurn();
    if (stopped_ || way_.empty()) return;
    const float step = speed * Time::frameTime();
    WalkAlong(*transform, way_, step, angularSpeed * Time::frameTime(), stoppingDistance);
    Vector3 at = transform->position();
    if (at != here && (way_.empty() || Vector3::Distance(at, way_.Last()) < stoppingDistance + step))
        nextSearch_ = 0;  // whom it follows may have gone on
    at.y -= baseOffset;
    if (auto ground = GroundAt(at, Navigation::stepHeight)) transform->position({at.x, ground.point.y + baseOffset, at.z});
    left_ = transform->position();
}

}
