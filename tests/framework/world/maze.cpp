#include "framework/world/maze/Maze.h"
#include "tests/framework/world/world.h"

using namespace Dravo::Game;

TEST(MazeSearch, ARouteIsAsLongAsABreadthFirstOne) {
    int routes = 0;
    for (int trial = 0; trial < 3000; ++trial) {
        const int width = Random::Range(1, 10), height = Random::Range(1, 10);
        Maze::Grid grid(width, List<int>(height)), steps(width, List<int>(height, -1));
        for (auto& column : grid)
            for (int& cell : column) cell = Random::Value() < 0.25f;
        auto Any = [&] { return Point::At(Random::Range(0, width), Random::Range(0, height)); };
        const auto start = Any(), goal = Any();

        List<Vector2Int> queue = {{start->X, start->Y}};
        steps[start->X][start->Y] = 0;
        for (size_t head = 0; head < queue.size(); ++head) {
            const auto [x, y] = queue[head];
            for (auto [u, v] : {std::pair(x - 1, y), {x + 1, y}, {x, y - 1}, {x, y + 1}})
                if (u >= 0 && u < width && v >= 0 && v < height && !grid[u][v] && steps[u][v] < 0) {
                    steps[u][v] = steps[x][y] + 1;
                    queue.Add({u, v});
                }
        }

        int length = 0;
        for (auto at = Maze::Over(std::make_shared<Maze::Grid>(grid))->FindPath(start, goal, true); at && at->ParentPoint;
             at = at->ParentPoint, ++length)
            ASSERT_TRUE(!grid[at->X][at->Y] && std::abs(at->X - at->ParentPoint->X) + std::abs(at->Y - at->ParentPoint->Y) == 1);
        ASSERT_EQ(length, std::max(steps[goal->X][goal->Y], 0)) << trial;
        routes += length > 0;
    }
    EXPECT_GT(routes, 1000);
}

TEST(MazeSearch, ALongRouteCanBeDropped) {
    auto goal = Point::At(0, 0);
    const std::weak_ptr<Point> start = goal;
    for (int x = 1; x < 200'000; ++x) {
        auto parent = std::exchange(goal, Point::At(x, 0));
        goal->ParentPoint = parent;
    }
    EXPECT_FALSE(start.expired());
    goal = nullptr;
    EXPECT_TRUE(start.expired());
}

TEST_F(WorldTest, ScriptsSearchAndReplaceItsSteps) {
    Run(R"lua(
        local Game = CS.Dravo.Game
        local function find(x, y) return Game.Maze.New {{0, 0}, {0, 0}}:FindPath(Game.Point.New(0, 0), Game.Point.New(x, y), true) end
        assert(find(0, 1).G == 14 and find(0, 1).H == 0 and not find(0, 0) and not find(5, 5))
        same(find(1, 1).ParentPoint.Y, 1)
        local maze = Game.Maze.New {{0, 0}}
        assert(not find(2 ^ 31 - 1, -2 ^ 31) and not maze:FindPath(Game.Point.New(2 ^ 31 - 1, -2 ^ 31), Game.Point.New(), true))
        Game.ListHelper.Add(maze.OpenList, 3, 4)
        same(Game.ListHelper.MinPoint(maze.OpenList).Y, 4)
        native.replace(Game.Maze, "CanReach(int, int)", function(_, x, y) return x ~= 0 or y ~= 1 end)
        same(find(1, 1).ParentPoint.Y, 0)
    )lua");
}

TEST_F(WorldTest, APieceStopsBeforeAnEventAndOnAnAutomaticOne) {
    Make(
        R"({"name": "Board", "Dravo.Game.GameManager": {"gridWidth": 1, "gridHeight": 4}, "Dravo.Game.PathFindingPlayer": {"Game": "@", "index": 7},
             "children": [{"name": "0_{}", "Dravo.Game.MapGrid": {}, "repeat": {"count": 4, "at": [0, 0, 2]}}]})");
    Run(R"lua(
        local board, player = Board:GetComponent(CS.Dravo.Game.GameManager), Board:GetComponent(CS.Dravo.Game.PathFindingPlayer)
        local function cell(y) return Board.transform:GetChild(y).object:GetComponent(CS.Dravo.Game.MapGrid) end
        local function go(from) player:GetPathRoute({x = 0.5, y = from}, {x = 0, y = 3}) end
        player.pathHandle = function(index, route, walked) hear(index, #route, #walked, route[1] and route[1].z or "none") end
        board:InitMazeArray()
        cell(2).ESid = 5
        go(0) go(1.5)
        cell(0).AutoSid[10] = 1
        go(0)
        board:SetReachable(0, 1, 1)
        go(0)
        same(cell(1).IsWall, 1)
        local maze = CS.Dravo.Game.Maze.New(board.mazeArray)
        board:SetReachable(0, 2, 1)
        assert(not maze:CanReach(0, 2))
        fails("index", board.SetReachable, board, 1, 0, 1)
        cell(2).onTouchItem = function(transform, event) hear(transform.name, event) end
        cell(2):OnTouched()
        cell(2).m_Selected = CS.SceneObject.New("Marker", nil).transform
        cell(2).enabled = false
        assert(not cell(2).m_Selected)
    )lua");
    EXPECT_EQ(Heard(), "7 4 2 0;7 2 2 4;7 4 1 0;7 0 0 none;0_2 5;");
    EXPECT_THAT(warnings, ElementsAre(HasSubstr("object pool not found, object name: Marker")));  // so it was handed to the pools
}

TEST_F(WorldTest, AnItemPulsesAndBlinksAndRaysFindTheTerrain) {
    Make(R"({"name": "Item", "scale": 2, "SpriteRenderer": {}, "Dravo.Game.GameItem": {"m_ScaleTransform": "@"}})");
    Make(R"({"name": "Land", "layer": "Terrain", "at": [100, 0, 100], "BoxCollider": {"size": [10, 2, 10]}})");
    Run(R"lua(
        local item, Rays = Item:GetComponent(CS.Dravo.Game.GameItem), CS.Dravo.Game.PhysicsUtility
        item:StartScaleEffect(0.25, 1.4, 0)
        item:SetSelected(true, 0.4, 0.5, 0)
        for _ = 1, 5 do
            hear(("%.1f %.0f"):format(Item.transform.localScale.x, item.m_Renderer.color.a * 255))
            frame()
        end
        item:SetSelected(false, 0, 0, 0)
        frame()
        same(item.m_Renderer.color.a, 1)

        near(Rays.ScreenPosToWorldPos(540, 960).y, 1)
        same(Rays.ScreenPosToWorldPos(0, 0), V(0, 0, 0))
        near(Rays.RaycastDist(V(100, 5, 100), V(0, -1, 0), 10, -1), 4)
        same(Rays.RaycastDist(V(100, 5, 100), V(0, -1, 0), 3, -1), -1)
        same(select(2, Rays.Raycast(V(100, 5, 100), V(0, -1, 0), 10, -1)).object, Land)
        assert(Rays.Linecast(V(100, 5, 100), V(100, 0, 100), -1) and not Rays.Linecast(V(100, 5, 100), V(100, 2, 100), -1))
    )lua");
    EXPECT_EQ(Heard(), "2.5 159;2.8 127;2.3 223;2.0 255;2.0 159;");
}
