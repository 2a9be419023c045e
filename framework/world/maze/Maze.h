#pragma once
#include "engine/core/describe.h"

namespace Dravo::Game {
using namespace engine;

// A cell in a search. Two are the same cell when their coordinates are.
struct Point : std::enable_shared_from_this<Point> {
    int X = 0, Y = 0;
    SharedRef<Point> ParentPoint;  // from where it was reached
    int G = 0, H = 0, F = 0;       // cost so far, estimate of the rest, both

    static SharedRef<Point> At(int x, int y);
    ~Point();
    void CalcF();
};
using Points = List<SharedRef<Point>>;

// For scripts; the search doesn't use it.
struct MyPathNode : std::enable_shared_from_this<MyPathNode> {
    int X = 0, Y = 0;
    bool IsWall = false;
    bool IsWalkable(const Value& unused);
};

struct ListHelper {
    static bool Exists(const Points& points, const SharedRef<Point>& point);
    static bool Exists(const Points& points, int x, int y);
    static SharedRef<Point> Get(const Points& points, const SharedRef<Point>& point);
    static void Add(Points& points, int x, int y);
    static void Remove(Points& points, int x, int y);
    static SharedRef<Point> MinPoint(const Points& points);  // the first with the least F
};

// One search for a route over the four neighbours of each cell. Corners are never cut, whatever `IsIgnoreCorner` says.
class Maze : public std::enable_shared_from_this<Maze> {
public:
    using Grid = List<List<int>>;  // by x, then y; 0 is passable
    static constexpr int STEP = 10, OBLIQUE = 14;

    SharedRef<Grid> MazeArray;  // the board's own: what changes there counts here
    Points OpenList, CloseList;

    static SharedRef<Maze> Over(const SharedRef<Grid>& maze);

    // The goal with its chain of parents; none without a route, or when it is the start.
    SharedRef<Point> FindPath(SharedRef<Point> start, SharedRef<Point> end, bool IsIgnoreCorner);
    Points SurrroundPoints(SharedRef<Point> point, bool IsIgnoreCorner);
    bool CanReach(int x, int y);
    bool CanReach(SharedRef<Point> start, int x, int y, bool IsIgnoreCorner);
    int CalcH(SharedRef<Point> end, SharedRef<Point> point);
    int CalcG(SharedRef<Point> start, SharedRef<Point> point);
    void NotFoundPoint(SharedRef<Point> tempStart, SharedRef<Point> end, SharedRef<Point> point);
    void FoundPoint(SharedRef<Point> tempStart, SharedRef<Point> point);  // it keeps the parent that found it first
};

}
