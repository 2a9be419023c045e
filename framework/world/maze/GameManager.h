#pragma once
#include "engine/core/scene.h"
#include "framework/world/maze/Maze.h"

namespace Dravo::Game {

// The board. The object of each cell is named "x_y" and has a MapGrid.
class GameManager : public Component {
public:
    SharedRef<Maze::Grid> mazeArray;
    int gridWidth = 0, gridHeight = 0;

    void InitMazeArray();
    void SetReachable(int x, int y, int canReach);  // as in the array, 0 makes it passable
    void Start() override;
};

// Finds a piece's route and tells a script: all of it in the world, and the cells that it walks before an event stops it.
class PathFindingPlayer : public Component {
public:
    using PathHandle = Callback<void(int index, List<Vector3> positions, List<Vector2> realPositions)>;

    Ref<GameManager> Game;
    PathHandle pathHandle;
    int index = 0;

    void GetPathRoute(Vector2 srcPos, Vector2 desPos);
    List<Vector2> CheckEvents(const Points& pathArr);
};

}
