#include "minigames/games/casual/kemyembora/Pipes.h"
#include "tests/minigames/games/GameTest.h"
#include <random>

using KemYemboraTest = GameTest;
using namespace KemYembora;

using Cell = std::pair<int, int>;
static Cell CellAt(Vector3 p) { return {RoundToInt(p.x), RoundToInt(p.z)}; }

// The pieces by their cells, and the neighbours that each one opens to.
static std::map<Cell, std::set<Cell>> Openings() {
    std::map<Cell, std::set<Cell>> all;
    for (auto& end : FindAllByTag("tag15")) {
        auto piece = end->transform->parent()->parent()->position();
        all[CellAt(piece)].insert(CellAt(piece + (end->transform->position() - piece) * 2));
    }
    return all;
}

TEST_F(KemYemboraTest, WaterReachesWhatAFloodFillReaches) {
    std::mt19937 random(7);
    std::string rows;
    for (int y = 0; y < 6; ++y) {
        rows += y ? "\", \"" : "";
        for (int x = 0; x < 6; ++x) rows += x == 2 && y == 3 ? '.' : "|L^>v<^v"[random() % 8];
    }
    auto level = ParseTemplate(
        R"({"KemYembora.Script.GameCore.Level.KemYemboraLevel": {"Checker": "@Trees", "Water": "dezororevo/kemyembora/prefab/water.mat"}, "children": [
        {"use": "dezororevo/kemyembora/prefab/scene"}, {"use": "dezororevo/kemyembora/prefab/board", "rows": [")" +
            rows + R"("]}, {"use": "dezororevo/kemyembora/prefab/source3", "at": [2, 0, -3]}]})",
        "test");
    tq::NativeHost host("KemYembora", 1, {.loader = [&](std::string, Callback<void(Ref<Object>)> reply) { reply(level); }});

    auto pipes = FindAllComponents<cuderotation>();
    size_t most = 0;
    for (int round = 0; round < 30; ++round) {
        host.RunFor(1.5);
        auto openings = Openings();
        std::set<Cell> expected, wet;
        std::vector<Cell> next{{2, -3}};
        while (!next.empty()) {
            auto cell = next.back();
            next.pop_back();
            if (!expected.insert(cell).second) continue;
            for (auto& to : openings[cell])
                if (openings[to].contains(cell)) next.push_back(to);
        }
        expected.erase({2, -3});
        for (auto& head : FindAllComponents<headofrays>())
            if (head->waterinthis) wet.insert(CellAt(head->transform->position()));
        ASSERT_EQ(wet, expected) << "round " << round;
        most = std::max(most, wet.size());
        for (int i = 0; i < 3; ++i) pipes[int(random() % pipes.size())]->Turn();
    }
    EXPECT_GT(most, 10u);
}
