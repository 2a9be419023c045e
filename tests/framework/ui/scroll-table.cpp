#include "framework/core/LuaEnvironment.h"
#include "framework/ui/text/ScrollRectTable.h"
#include "tests/engine/ui/screen.h"

#include <set>

using namespace engine;
using UI::UGUIExtend::ScrollRectItem;
using UI::UGUIExtend::ScrollRectTable;
using Table = ScrollRectTable;

// A view of 300 × 500 with a table of 100 × 50 tiles; each tile's text becomes its row.
struct ScrollTableTest : UiTest {
    Ref<ScrollRect> view;
    Ref<Table> table;
    LuaState* lua = nullptr;

    ScrollTableTest() {
        CreateObject("Lua")->AddComponent<Dravo::Script::LuaEnvironment>();
        lua = Dravo::Script::LuaEnvironment::LuaEnv();
        lua->Run("filled = 0  function Fill(tile, number, row) filled = filled + 1  tile.data = row.name end", "test");
        view = Make("View", {}, {300, 500})->object->AddComponent<ScrollRect>();
        view->movement = ScrollRect::Movement::Unrestricted;
        auto content = Make("Content", {}, {300, 500}, view->transform)->rectTransform();
        content->anchorMin({0, 1}), content->anchorMax({0, 1}), content->pivot({0, 1}), content->anchoredPosition({});
        view->content = content;
        table = content->object->AddComponent<Table>();
        table->tileItem = Make("Tile", {}, {100, 50}, content)->object->AddComponent<ScrollRectItem>();
        table->renderPerFrames = 1000;
        table->onItemRender = lua->globals().Get<LuaFunction>("Fill");
    }
    void Rows(int count) { table->data(lua->Run("local t = {} for i = 1, " + std::to_string(count) + " do t[i] = {name = 'r' .. i} end return t", "rows")[0].If<LuaTable>()[0]); }
    // What a player sees: the name in each place.
    std::map<std::pair<int, int>, std::string> Shown() {
        std::map<std::pair<int, int>, std::string> all;
        for (auto& t : table->repositionTileList) {
            Vector2 p = t->transform->localPosition();
            if (p.x > -5000) EXPECT_TRUE(all.emplace(std::pair(int(p.x), int(p.y)), t->data.text()).second) << "two tiles in one place";
        }
        return all;
    }
    int Filled() { return int(lua->globals().Get(std::string("filled")).number()); }
};

TEST_F(ScrollTableTest, LaysOutAGrid) {
    table->columns = 3, table->padding = {10, 5}, table->pageSize = 12;
    Rows(10);
    Frame();
    EXPECT_EQ(table->moveContainer->rect().size(), Vector2(340, 225));
    EXPECT_EQ(Shown().size(), 10u);
    EXPECT_EQ((Shown()[{170, -85}]), "r5");
}

TEST_F(ScrollTableTest, BindsOnlyTheRowsThatEnter) {
    table->direction = Table::Direction::Down;
    Rows(200);
    Frame();
    EXPECT_EQ(table->repositionTileList.count(), 5);
    auto tiles = table->repositionTileList;
    int before = Filled();
    table->moveContainer->anchoredPosition({-200, 0});
    Frame();
    EXPECT_EQ(Filled() - before, 2);
    EXPECT_EQ(table->GetIndex(tiles[1]), 5);
    EXPECT_EQ(table->GetIndex(tiles[0]), 6);
    EXPECT_EQ(table->GetIndex(tiles[2]), 2);
    table->Scroll(0, false);
    table->Scroll(100, false);                                 // a jump beyond the page turns their order round
    EXPECT_EQ(table->GetIndex(tiles[4]), 100);
    EXPECT_EQ(table->GetIndex(tiles[0]), 104);
}

TEST_F(ScrollTableTest, FillsAFewTilesAFrame) {
    table->renderPerFrames = 2.5f;
    Rows(5);
    Frame();
    EXPECT_EQ(Filled(), 3);
    Frame();
    EXPECT_EQ(Filled(), 5);
    table->renderPerFrames = 0.5f;
    table->Refresh(-1, -1);
    for (int i = 0; i < 4; ++i) Frame();
    EXPECT_EQ(Filled(), 7);
}

TEST_F(ScrollTableTest, EditsRows) {
    auto empty = CreateObject("Empty");
    table->emptyItem = empty;
    Frame();
    table->Refresh(-1, -1);
    EXPECT_TRUE(empty->activeSelf());
    Value row = lua->Run("return {name = 'new'}", "row")[0];
    EXPECT_EQ(table->InsertData(row, -1), 0);                  // makes the list
    table->Refresh(-1, -1);
    EXPECT_FALSE(empty->activeSelf());
    Rows(4);
    EXPECT_EQ(table->InsertData(row, -1), 4);
    EXPECT_EQ(table->RemoveDataAt(5), -1);
    EXPECT_EQ(table->RemoveDataAt(0), 0);
    EXPECT_EQ(table->recordCount, 4);
    table->Refresh(-1, -1);
    Frame();
    EXPECT_EQ((Shown()[{50, -25}]), "r2");
    table->data({});
    table->Refresh(-1, -1);
    Frame();
    EXPECT_TRUE(Shown().empty());
    EXPECT_TRUE(empty->activeSelf());
}

// Any order of scrolling, inserting, removing and refreshing shows the rows that belong there.
TEST_F(ScrollTableTest, ShowsWhatAPlainListWould) {
    table->columns = 2, table->pageSize = 24;
    Random::Seed(5);
    std::vector<std::string> model;
    auto lines = [&] { return int(model.size() + 1) / 2; };
    lua->Run("rows = {}  function Row(n) return {name = n} end", "test");
    table->data(lua->globals().Get<LuaTable>("rows"));
    auto makeRow = lua->globals().Get<LuaFunction>("Row");
    Frame();
    int named = 0, head = 0;
    for (int step = 0; step < 400; ++step) {
        int what = Random::Range(0, 4), count = int(model.size());
        if (what == 0 || count < 5) {
            int at = Random::Range(0, count + 1);
            std::string name = Format("n{}", ++named);
            at = table->InsertData(makeRow.Call({name})[0], at);
            model.insert(model.begin() + at, name);
        } else if (what == 1) {
            int at = Random::Range(0, count);
            table->RemoveDataAt(at);
            model.erase(model.begin() + at);
        } else if (what == 2) {
            head = Random::Range(0, lines());
            table->moveContainer->anchoredPosition({0, float(head) * 50 + 10});
            Frame();
            continue;
        }
        if (what == 3) head = 0, table->Refresh(-1, -1);
        else table->Refresh(0, -1);
        Frame();
        std::map<std::pair<int, int>, std::string> visible, shown;
        for (int i = head * 2; i < int(model.size()) && i < head * 2 + 20; ++i) visible[{i % 2 * 100 + 50, -(i / 2 * 50 + 25)}] = model[i];
        for (auto& [place, name] : Shown()) if (place.second < -head * 50 && place.second > -(head + 10) * 50) shown[place] = name;
        ASSERT_EQ(shown, visible) << "step " << step << " head " << head;
    }
}
