#include "framework/ui/widgets/DynamicGameObjectLoader.h"
#include "framework/ui/widgets/GRaycaster.h"
#include "late-loader.h"

using namespace engine;
using Dravo::UI::DynamicGameObjectLoader;

TEST_F(LateLoaderTest, ScriptsStartWhatTakesTime) {
    auto loader = CreateObject("Holder")->AddComponent<DynamicGameObjectLoader>();
    loader->abnames = {"a"}, loader->delayLoadTime = 0.1f;
    lua->globals().Set("loader", loader);
    lua->Run("task = loader:DelayLoadAssetBundle()", "test");
    RunFor(0.2);
    EXPECT_EQ(Waiting(), 0);
    lua->Run("loader:StartRoutine(task)", "test");
    RunFor(0.2);
    EXPECT_EQ(Waiting(), 1);
    EXPECT_THROW(lua->Run("loader:StartRoutine(task)", "test"), Error);            // it can't start twice
    EXPECT_THROW(lua->Run("loader:StartRoutine(nil)", "test"), Error);
    loader->Unload();
}

TEST_F(LateLoaderTest, ScriptsReadARaycaster) {
    lua->globals().Set("caster", canvas->object->AddComponent<Dravo::UI::GRaycaster>());
    Make("Picture", {}, {100, 100});
    canvas->sortingOrder = 7;
    Frame();
    lua->globals().Set("graphics", canvas->graphics());
    lua->globals().Set("middle", Pixel({}));
    lua->Run(R"(
        assert(caster.canvas == caster.m_Canvas and caster.canvas.name == "Canvas" and caster.eventCamera == nil)
        assert(caster.sortOrderPriority == 7 and caster.renderOrderPriority == 0)
        assert(#CS.Dravo.UI.GRaycaster.Raycast(caster.canvas, nil, middle, graphics) == 1)
    )", "test");
}

TEST_F(LateLoaderTest, EffectsComeWhenTheyAreAskedFor) {
    auto effect = ParseTemplate(R"({"name": "Effect", "children": [{"name": "Part"}]})", "test");
    auto holder = CreateObject("Holder");
    holder->layer = 5;
    auto loader = holder->AddComponent<DynamicGameObjectLoader>();
    loader->abnames = {"a", "b"}, loader->flowParentLayer = true;
    loader->Load(), loader->Load();
    ASSERT_EQ(Waiting(), 2);
    Answer(2, effect), Answer(1, effect);
    ASSERT_EQ(holder->transform->childCount(), 2);
    EXPECT_EQ(holder->transform->child(1)->child(0)->object->layer, 5);
    loader->Unload();
    EXPECT_EQ(holder->transform->childCount(), 0);
    EXPECT_EQ(Held(), "");

    loader->abnames = {"c"};
    loader->Load(), loader->Unload(), loader->Load();
    while (Waiting()) Answer(1, effect);
    RunFor(0.1);
    EXPECT_EQ(holder->transform->childCount(), 1);
    EXPECT_EQ(Held(), "c=1");

    loader->Unload(), loader->Load();
    DestroyNow(holder);
    while (Waiting()) Answer(1, effect);
    RunFor(0.1);
    EXPECT_EQ(Held(), "");
    EXPECT_EQ(FindAllComponents<DynamicGameObjectLoader>(true).count(), 0);
    EXPECT_FALSE(Find("Effect(Clone)"));
}
