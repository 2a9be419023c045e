#include "framework/world/maze/Maze.h"

DESCRIBE(Dravo::Game::Point) {
    FIELDS(X, Y, ParentPoint, G, H, F)
    METHODS(CalcF)
}
DESCRIBE(Dravo::Game::MyPathNode) {
    FIELDS(X, Y, IsWall)
    METHODS(IsWalkable)
}
DESCRIBE(Dravo::Game::ListHelper) {
    using namespace Dravo::Game;
    OVERLOAD(Exists, bool(const Points&, const SharedRef<Point>&))
    OVERLOAD(Exists, bool(const Points&, int, int))
    METHODS(Get, Add, Remove, MinPoint)
}
DESCRIBE(Dravo::Game::Maze::Grid) {}
DESCRIBE(Dravo::Game::Maze) {
    FIELDS(MazeArray, OpenList, CloseList)
    CONSTANTS(STEP, OBLIQUE)
    METHOD(New, Self::Over)
    METHODS(FindPath, SurrroundPoints, CalcH, CalcG, NotFoundPoint, FoundPoint)
    OVERLOAD(CanReach, bool(int, int))
    OVERLOAD(CanReach, bool(engine::SharedRef<Dravo::Game::Point>, int, int, bool))
}

namespace Dravo::Game {

SharedRef<Point> Point::At(int x, int y) {
    auto point = std::make_shared<Point>();
    point->X = x;
    point->Y = y;
    return point;
}

// One by one: a long route would use up the stack.
Point::~Point() {
    for (auto next = std::move(ParentPoint); next.use_count() == 1;) next = std::exchange(next->ParentPoint, nullptr);
}

void Point::CalcF() {
    REPLACEABLE(CalcF);
    F = G + H;
}

bool MyPathNode::IsWalkable(const Value& unused) {
    REPLACEABLE(IsWalkable, unused);
    return !IsWall;
}

// ---- lists of points -----------------------------------------------------------------------------------------------------------

static Points::const_iterator FindCell(const Points& points, int x, int y) {
    return std::ranges::find_if(points, [&](auto& point) { return point->X == x && point->Y == y; });
}

bool ListHelper::Exists(const Points& points, const SharedRef<Point>& point) {
    REPLACEABLE_STATIC(Exists, points, point);
    return FindCell(points, point->X, point->Y) != points.end();
}

bool ListHelper::Exists(const Points& points, int x, int y) {
    REPLACEABLE_STATIC(Exists, points, x, y);
    return FindCell(points, x, y) != points.end();
}

SharedRef<Point> ListHelper::Get(const Points& points, const SharedRef<Point>& point) {
    REPLACEABLE_STATIC(Get, points, point);
    auto found = FindCell(points, point->X, point->Y);
    return found == points.end() ? nullptr : *found;
}

void ListHelper::Add(Points& points, int x, int y) {
    REPLACEABLE_STATIC(Add, points, x, y);
    points.Add(Point::At(x, y));
}

void ListHelper::Remove(Points& points, int x, int y) {
    REPLACEABLE_STATIC(Remove, points, x, y);
    if (auto found = FindCell(points, x, y); found != points.end()) points.erase(found);
}

SharedRef<Point> ListHelper::MinPoint(const Points& points) {
    REPLACEABLE_STATIC(MinPoint, points);
    return points.empty() ? nullptr : *std::ranges::min_element(points, {}, [](auto& point) { return point->F; });
}

// ---- the search ----------------------------------------------------------------------------------------------------------------

static int64_t StepsTo(const Point& point, int x, int y) { return std::abs(int64_t(point.X) - x) + std::abs(int64_t(point.Y) - y); }

SharedRef<Maze> Maze::Over(const SharedRef<Grid>& maze) {
    auto made = std::make_shared<Maze>();
    made->MazeArray = maze;
    return made;
}

SharedRef<Point> Maze::FindPath(SharedRef<Point> start, SharedRef<Point> end, bool IsIgnoreCorner) {
    REPLACEABLE(FindPath, start, end, IsIgnoreCorner);
    OpenList.Add(start);
    while (!OpenList.empty()) {
        const auto nearest = ListHelper::MinPoint(OpenList);
        ListHelper::Remove(OpenList, nearest->X, nearest->Y);
        CloseList.Add(nearest);
        for (auto& next : SurrroundPoints(nearest, IsIgnoreCorner))
            ListHelper::Exists(OpenList, next) ? FoundPoint(nearest, next) : NotFoundPoint(nearest, end, next);
        if (auto goal = ListHelper::Get(OpenList, end)) return goal;
    }
    return {};
}

Points Maze::SurrroundPoints(SharedRef<Point> point, bool IsIgnoreCorner) {
    REPLACEABLE(SurrroundPoints, point, IsIgnoreCorner);
    Points around;
    const int64_t X = point->X, Y = point->Y;  // a start may lie anywhere
    auto& grid = *MazeArray;
    for (int64_t x : {X - 1, X, X + 1})
        for (int64_t y : {Y - 1, Y, Y + 1})
            if (size_t(x) < grid.size() && size_t(y) < grid[x].size() && CanReach(point, int(x), int(y), IsIgnoreCorner))
                ListHelper::Add(around, int(x), int(y));
    return around;
}

bool Maze::CanReach(int x, int y) {
    REPLACEABLE(CanReach, x, y);
    return (*MazeArray)[x][y] == 0;
}

bool Maze::CanReach(SharedRef<Point> start, int x, int y, bool IsIgnoreCorner) {
    REPLACEABLE(CanReach, start, x, y, IsIgnoreCorner);
    return CanReach(x, y) && StepsTo(*start, x, y) == 1 && !ListHelper::Exists(CloseList, x, y);
}

int Maze::CalcH(SharedRef<Point> end, SharedRef<Point> point) {
    REPLACEABLE(CalcH, end, point);
    constexpr int64_t Farthest = 100'000'000;  // F must hold it too
    return STEP * int(std::min(StepsTo(*point, end->X, end->Y), Farthest));
}

int Maze::CalcG(SharedRef<Point> start, SharedRef<Point> point) {
    REPLACEABLE(CalcG, start, point);
    return (point->ParentPoint ? point->ParentPoint->G : 0) + OBLIQUE;
}

void Maze::NotFoundPoint(SharedRef<Point> tempStart, SharedRef<Point> end, SharedRef<Point> point) {
    REPLACEABLE(NotFoundPoint, tempStart, end, point);
    point->ParentPoint = tempStart;
    point->G = CalcG(tempStart, point);
    point->H = CalcH(end, point);
    point->CalcF();
    OpenList.Add(point);
}

void Maze::FoundPoint(SharedRef<Point> tempStart, SharedRef<Point> point) { REPLACEABLE(FoundPoint, tempStart, point); }

}
