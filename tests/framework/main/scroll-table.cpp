#include "framework/core/LuaEnvironment.h"
#include "framework/main/components/ScrollRectTable.h"
#include "engine/ui/tweenanimation.h"
#include "tests/engine/ui/screen.h"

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
        content->anchorMin({0, 1});
        content->anchorMax({0, 1});
        content->pivot({0, 1});
        content->anchoredPosition({});
        view->content = content;
        table = content->object->AddComponent<Table>();
        table->tileItem = Make("Tile", {}, {100, 50}, content)->object->AddComponent<ScrollRectItem>();
        table->renderPerFrames = 1000;
        table->onItemRender = lua->globals().Get<LuaFunction>("Fill");
    }
    void Rows(int count) {
        table->data(lua->Run("local t = {} for i = 1, " + std::to_string(count) + " do t[i] = {name = 'r' .. i} end return t", "rows")[0]
                        .If<LuaTable>()[0]);
    }
    // What a player sees: the name in each place.
    std::map<std::pair<int, int>, std::string> Shown() {
        std::map<std::pair<int, int>, std::string> all;
        for (auto& t : table->repositionTileList) {
            Vector2 p = t->transform->localPosition();
            if (p.x < -5000) continue;
            EXPECT_TRUE(all.emplace(std::pair(int(p.x), int(p.y)), t->data.text()).second) << "two tiles in one place";
        }
        return all;
    }
    int Filled() { return int(lua->globals().Get(std::string("filled")).number()); }
};

TEST_F(ScrollTableTest, LaysOutAGrid) {
    table->columns = 3;
    table->padding = {10, 5};
    table->pageSize = 12;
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
    table->Scroll(100, false);  // a jump beyond the page turns their order round
    EXPECT_EQ(table->GetIndex(tiles[4]), 100);
    EXPECT_EQ(table->GetIndex(tiles[0]), 104);
}

TEST_F(ScrollTableTest, TilesThatAreStillToFlyInArriveInTheirNewPlaces) {
    auto flight = table->tileItem->object->AddComponent<TweenAnimation>();
    flight->end = {0, 900, 0};
    flight->from = true;
    flight->delay = 0.3f;
    flight->duration = 0.1f;
    Rows(200);
    RunFor(0.1);
    table->moveContainer->anchoredPosition({-200, 0});
    RunFor(0.25);
    table->moveContainer->anchoredPosition({-400, 0});  // while they fly
    RunFor(1);
    EXPECT_EQ((Shown()[{650, -25}]), "r7");
    EXPECT_EQ((Shown()[{850, -25}]), "r9");
    table->moveContainer->anchoredPosition({-800, 0});
    RunFor(0.1);
    for (auto& tile : table->repositionTileList) tile->GetComponent<TweenAnimation>()->Restart();
    RunFor(1);
    EXPECT_EQ((Shown()[{1250, -25}]), "r13");
}

TEST_F(ScrollTableTest, GoesWhereAScriptPutsIt) {
    table->columns = 1;
    Rows(200);
    table->ScrollTo(50);
    Frame();
    const auto early = Shown();
    EXPECT_EQ(early.size(), 5u);
    table->Refresh(-1, -1);
    view->velocity({0, 5000});
    table->ScrollTo(50);  // ends a fling
    RunFor(0.1);
    EXPECT_EQ(Shown(), early);
    view->velocity({0, 5000});
    table->Refresh(-1, -1);
    RunFor(0.1);
    EXPECT_EQ((Shown()[{50, -25}]), "r1");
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

TEST_F(ScrollTableTest, ManyRefreshesFillEachTileOnce) {
    table->renderPerFrames = 1;
    Rows(100);
    Frame();
    for (int i = 0; i < 50; ++i) table->Refresh(0, -1);
    table->moveContainer->anchoredPosition({-300, 0});
    for (int i = 0; i < 6; ++i) Frame();
    EXPECT_EQ((Shown()[{750, -25}]), "r8");
    EXPECT_EQ(Shown().size(), 5u);
}

TEST_F(ScrollTableTest, EditsRows) {
    auto empty = CreateObject("Empty");
    table->emptyItem = empty;
    Frame();
    table->Refresh(-1, -1);
    EXPECT_TRUE(empty->activeSelf());
    Value row = lua->Run("return {name = 'new'}", "row")[0];
    EXPECT_EQ(table->InsertData(row, -1), 0);  // makes the list
    table->Refresh(-1, -1);
    EXPECT_FALSE(empty->activeSelf());
    Rows(4);
    EXPECT_EQ(table->InsertData(row, -1), 4);
    EXPECT_EQ(table->RemoveDataAt(5), -1);
    EXPECT_EQ(table->RemoveDataAt(0), 0);
    EXPECT_EQ(table->recordCount(), 4);
    table->Refresh(-1, -1);
    Frame();
    EXPECT_EQ((Shown()[{50, -25}]), "r2");
    table->data({});
    table->Refresh(-1, -1);
    Frame();
    EXPECT_TRUE(Shown().empty());
    EXPECT_TRUE(empty->activeSelf());
}

TEST_F(ScrollTableTest, ACopyBeginsAnew) {
    table->columns = 1;
    Rows(50);
    table->ScrollTo(20);
    Frame();
    table = Instantiate(view->object, canvas->transform)->GetComponentInChildren<Table>();
    EXPECT_EQ(table->moveContainer->anchoredPosition(), Vector2());
    Rows(2);
    Frame();
    EXPECT_EQ(Shown().size(), 2u);
    EXPECT_EQ(table->transform->childCount(), 6);  // the template and a page
}

struct Layout {
    Table::Direction direction;
    int columns;
    Table::ANIM_TYPE anim;
    float renderPerFrames;
};
struct ScrollModelTest : ScrollTableTest, testing::WithParamInterface<Layout> {};
INSTANTIATE_TEST_SUITE_P(, ScrollModelTest,
                         testing::Values(Layout{Table::Direction::Down, 2, Table::ANIM_TYPE::none, 1000},
                                         Layout{Table::Direction::Down, 3, Table::ANIM_TYPE::rightToLeft, 4},
                                         Layout{Table::Direction::Up, 1, Table::ANIM_TYPE::downToUp, 2},
                                         Layout{Table::Direction::Right, 2, Table::ANIM_TYPE::scale, 3},
                                         Layout{Table::Direction::Down, 0, Table::ANIM_TYPE::LeftToRight, 1}));

// After any order of scrolling, inserting, removing and refreshing the tiles show the rows of the page, each in its place, and no other.
TEST_P(ScrollModelTest, ShowsWhatAPlainListWould) {
    auto [direction, columns, anim, renderPerFrames] = GetParam();
    const int across = std::max(columns, 1);
    table->direction = direction;
    table->columns = columns;
    table->anim = anim;
    table->renderPerFrames = renderPerFrames;
    table->pageSize = 6 * across;
    const bool sideways = columns == 0 || direction == Table::Direction::Right;
    const Vector2 line = sideways ? Vector2(100, 0) : Vector2(0, direction == Table::Direction::Up ? 50 : -50);
    const Vector2 beside = sideways ? Vector2(0, -50) : Vector2(100, 0), first{50, direction == Table::Direction::Up ? 25.f : -25.f};

    List<std::string> model;
    int top = 0;  // the first line in view
    auto scrollTo = [&](int to) {
        top = Clamp(to, 0, std::max(model.count() - 1, 0) / across);
        table->moveContainer->anchoredPosition(line * -(float(top) + 0.2f));
    };
    Frame();
    Random::Seed(5);
    for (int step = 0; step < 500; ++step) {
        int what = step ? Random::Range(0, 7) : 6;
        if (what < 2) {
            scrollTo(what ? top + Random::Range(-3, 4) : Random::Range(0, 60));
        } else if (what == 2) {
            std::string name = Format("new{}", step);
            auto row = lua->NewTable();
            row.Set("name", name);
            model.Insert(table->InsertData(row, Random::Range(-1, model.count() + 2)), name);
            table->Refresh(0, -1);
        } else if (what == 3) {
            for (int n = Random::Range(1, 5); n && !model.empty(); --n)
                model.RemoveAt(table->RemoveDataAt(Random::Range(0, model.count())));
            table->Refresh(0, -1);
            scrollTo(top);  // as the view does when its content shrinks
        } else if (what == 4) {
            table->Refresh(table->repositionTileList[Random::Range(0, table->pageSize)]);
        } else {
            if (what == 6) {
                model.resize(size_t(Random::Range(0, 120)));
                for (int i = 0; i < model.count(); ++i) model[i] = Format("r{}", i + 1);
                Rows(model.count());
            }
            table->Refresh(-1, -1);
            scrollTo(Random::Range(0, 2) * top);  // or back to where it was
        }
        Frame();
        if (Random::Range(0, 3)) continue;  // the next change comes while tiles wait or move
        while (!table->preRenderList.empty()) Frame();
        RunFor(0.25);

        std::map<std::pair<int, int>, std::string> page;
        for (int i = top * across; i < std::min(model.count(), top * across + table->pageSize); ++i) {
            Vector2 at = first + line * float(i / across) + beside * float(i % across);
            page[{int(at.x), int(at.y)}] = model[i];
        }
        ASSERT_EQ(Shown(), page) << "step " << step << ", line " << top;
    }
    EXPECT_EQ(table->repositionTileList.count(), table->pageSize);
}
