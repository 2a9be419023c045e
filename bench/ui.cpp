// What a still screen costs, and a long list.
#include "bench/measure.h"
#include "engine/draw/output/canvas-batch.h"
#include "engine/ui/controls/controls.h"
#include "framework/core/LuaEnvironment.h"
#include "framework/main/components/ScrollRectTable.h"

using namespace engine;

// Returns the mean time of a frame, with the callback's work before it included. Screen500 uses it
// to compare a screen at rest with one whose widgets all change, ScrollTable to compare a short
// list with a long one. Both keep the least of several rounds, and both build their scene and let
// go of it between Start and Stop.
static double Frames(int count, const std::function<void(int)>& before) {
    return TimeOf([&] {
               for (int i = 0; i < count; ++i) {
                   before(i);
                   Frame();
               }
           }) /
           count;
}

// 500 widgets, half buttons and half texts; the frame up to finished meshes, without drawing them.
static void Screen500(benchmark::State& state) {
    LogToOutput(false);
    Start({.headless = true, .storage = {}, .frameSeconds = 1 / 60.});
    CreateObject("EventSystem")->AddComponent<EventSystem>();
    auto canvas = CreateObject("Canvas")->AddComponent<Canvas>();
    canvas->object->AddComponent<UiRaycaster>();
    List<Ref<Graphic>> all;
    for (int i = 0; i < 500; ++i) {
        auto o = CreateObject("Widget", canvas->transform);
        // Odd numbers become images and even ones texts, 250 of each. The cast in the next line
        // yields null for an image, which then gets the button.
        all.push_back(i % 2 ? Ref<Graphic>(o->AddComponent<Image>()) : Ref<Graphic>(o->AddComponent<Text>()));
        if (auto t = As<Text>(all.Last())) t->text("widget number " + std::to_string(i));
        else o->AddComponent<Button>();
    }
    double still = 1e9, moving = 1e9, painted = 1e9;
    for (auto _ : state)
        for (int round = 0; round < 10; ++round) {
            still = std::min(still, Frames(20, [](int) {}));
            moving = std::min(moving, Frames(20, [&](int i) {
                                  // The red runs through 0, 1/7 up to 6/7, so it differs from one
                                  // frame to the next and no widget can keep its old colour.
                                  for (auto& g : all) g->color(Color(float(i % 7) / 7, 0, 0));
                              }));
            // The first painting takes in what the last colour change left behind; the timed one
            // then meets a screen on which nothing has changed.
            CanvasBatches batches;
            PaintCanvases(batches);
            batches.clear();
            painted = std::min(painted, TimeOf([&] { PaintCanvases(batches); }));
        }
    state.counters["still, s"] = still;
    state.counters["all change, s"] = moving;
    state.counters["still, painted, s"] = painted;
    state.counters["still / all change"] = still / moving;  // at most 0.05
    Stop();
}
BENCHMARK(Screen500)->Iterations(1);

static void ScrollTable(benchmark::State& state) {
    LogToOutput(false);
    double cost[2] = {1e9, 1e9};
    for (auto _ : state)
        for (int round = 0; round < 6; ++round) {
            // Each round starts a new engine, so neither length of list inherits objects or Lua
            // memory from the other.
            Start({.headless = true, .storage = {}, .frameSeconds = 1 / 60.});
            CreateObject("Lua")->AddComponent<Dravo::Script::LuaEnvironment>();
            auto* lua = Dravo::Script::LuaEnvironment::LuaEnv();
            auto canvas = CreateObject("Canvas")->AddComponent<Canvas>();
            auto view = CreateObject("View", canvas->transform)->AddComponent<ScrollRect>();
            auto content = view->content = CreateObject("Content", view->transform)->AddComponent<RectTransform>();
            // Without limits the view does not pull back the position that the benchmark sets by
            // hand.
            view->movement = ScrollRect::Movement::Unrestricted;
            auto table = content->object->AddComponent<UI::UGUIExtend::ScrollRectTable>();
            table->tileItem = CreateObject("Tile", content)->AddComponent<Image>()->object->AddComponent<UI::UGUIExtend::ScrollRectItem>();
            table->columns = 1;
            table->pageSize = 12;
            // The least a row can do: the script stores one number of the row in its tile.
            table->onItemRender = *lua->Run("return function(tile, number, row) tile.fdata = row.n end", "fill")[0].If<LuaFunction>();
            // Even rounds take the short list and odd ones the long, three of each, and the same
            // parity picks the entry of the costs.
            int rows = round % 2 ? 100000 : 100;
            auto data = lua->Run("local t = {} for i = 1, " + std::to_string(rows) + " do t[i] = {n = i} end return t", "rows");
            table->data(*data[0].If<LuaTable>());
            // The table takes in its data in this frame, outside the measured time, so that
            // scrolling alone is compared.
            Frame();
            // A row a frame, to and fro over the last hundred.
            auto scroll = [&](int i) { content->anchoredPosition({0, float(rows - 100 + std::abs(i % 160 - 80)) * 100}); };
            // abs(i % 160 - 80) falls from 80 to 0 and climbs back, ten times in 1,600 frames.
            // With 100 rows the position runs between 0 and 8,000, with 100,000 between 9,990,000
            // and 9,998,000, so both lists do the same scrolling.
            cost[round % 2] = std::min(cost[round % 2], Frames(1600, scroll));
            Stop();
        }
    state.counters["100 rows, s"] = cost[0];
    state.counters["100,000 rows, s"] = cost[1];
    state.counters["ratio"] = cost[1] / cost[0];  // near 1
}
BENCHMARK(ScrollTable)->Iterations(1);
