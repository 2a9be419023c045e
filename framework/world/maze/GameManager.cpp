#include "framework/world/maze/GameManager.h"
#include "framework/world/maze/MapGrid.h"

DESCRIBE(Dravo::Game::GameManager, engine::Component) {
    FIELDS(gridWidth, gridHeight)
    STATE(mazeArray)
    METHODS(InitMazeArray, SetReachable)
}
DESCRIBE(Dravo::Game::PathFindingPlayer, engine::Component) {
    FIELDS(Game, index)
    STATE(pathHandle)
    ALIAS(iType, index)
    METHODS(GetPathRoute, CheckEvents)
}

namespace Dravo::Game {

static Ref<MapGrid> CellAt(int x, int y) {
    const std::string name = Format("{}_{}", x, y);
    auto object = Find(name);
    auto cell = object ? object->GetComponent<MapGrid>() : nullptr;
    if (!cell) throw Error("the board has no cell " + name);
    return cell;
}

void GameManager::Start() { REPLACEABLE(Start); }

void GameManager::InitMazeArray() {
    REPLACEABLE(InitMazeArray);
    constexpr int LongestSide = 4096;
    if (std::min(gridWidth, gridHeight) < 0 || std::max(gridWidth, gridHeight) > LongestSide)
        throw Error(Format("a board can't be {} by {}", gridWidth, gridHeight));
    mazeArray = std::make_shared<Maze::Grid>(size_t(gridWidth), List<int>(size_t(gridHeight)));
}

void GameManager::SetReachable(int x, int y, int canReach) {
    REPLACEABLE(SetReachable, x, y, canReach);
    (*mazeArray)[x][y] = canReach;
    CellAt(x, y)->isWall = canReach;
}

void PathFindingPlayer::GetPathRoute(Vector2 srcPos, Vector2 desPos) {
    REPLACEABLE(GetPathRoute, srcPos, desPos);
    auto Nearest = [](Vector2 place) { return Point::At(RoundToInt(place.x), RoundToInt(place.y)); };
    Points pathArr;
    for (auto at = Maze::Over(Game->mazeArray)->FindPath(Nearest(srcPos), Nearest(desPos), true); at; at = at->ParentPoint) pathArr.Add(at);
    std::ranges::reverse(pathArr);
    List<Vector3> positions;
    for (auto& point : pathArr) positions.Add(CellAt(point->X, point->Y)->transform->position());
    pathHandle.Try(index, positions, CheckEvents(pathArr));
}

List<Vector2> PathFindingPlayer::CheckEvents(const Points& pathArr) {
    REPLACEABLE(CheckEvents, pathArr);
    List<Vector2> walked;
    for (auto& point : pathArr) {
        auto cell = CellAt(point->X, point->Y);
        if (cell->eventSid && !walked.empty()) break;
        walked.Add({float(point->X), float(point->Y)});
        if (std::ranges::any_of(cell->autoEventSid, std::identity())) break;
    }
    return walked;
}

}
