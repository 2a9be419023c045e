#include "framework/ui/input/Draggable.h"
#include "framework/ui/widgets/DynamicGameObjectLoader.h"
#include "framework/ui/widgets/GRaycaster.h"
#include "framework/ui/widgets/UIMakeHole.h"
#include "late-loader.h"

using namespace engine;
using Dravo::UI::DynamicGameObjectLoader;

TEST_F(LateLoaderTest, ScriptsStartWhatTakesTime) {
    auto loader = CreateObject("Holder")->AddComponent<DynamicGameObjectLoader>();
    loader->abnames = {"a"};
    loader->delayLoadTime = 0.1f;
    lua->globals().Set("loader", loader);
    lua->Run("task = loader:DelayLoadAssetBundle()", "test");
    RunFor(0.2);
    EXPECT_EQ(Waiting(), 0);
    lua->Run("loader:StartRoutine(task)", "test");
    RunFor(0.2);
    EXPECT_EQ(Waiting(), 1);
    EXPECT_THROW(lua->Run("loader:StartRoutine(task)", "test"), Error);  // it can't start twice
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
        local _, hits = caster:Raycast({position = middle}, {})
        assert(hits[1].displayIndex == 0)
    )",
             "test");
}

TEST_F(LateLoaderTest, ScriptsReplaceAndCallWhatTakesEventsMeshesAndTime) {
    auto drag = Make("Handle", {}, {100, 100})->object->AddComponent<Dravo::UI::Drag>();
    auto cover = Make<Dravo::UI::UIMakeHole>("Cover", {0, 500}, {10, 10});
    auto loader = CreateObject("Holder")->AddComponent<DynamicGameObjectLoader>();
    Vector2 ended;
    drag->onEndDrag = [&](Vector2 at) { ended = at; };
    lua->globals().Set("loader", loader);
    lua->Run(R"(
        local UI = CS.Dravo.UI
        native.replace(UI.Drag, "OnBeginDrag", function(self, event) self:OnEndDrag(event) end)
        native.replace(UI.UIMakeHole, "OnPopulateMesh", function(_, mesh) mesh:AddTriangle(0, 0, 0) mesh:AddVertex({}) end)
        native.replace(UI.DynamicGameObjectLoader, "DelayLoadAssetBundle", function(self) self.delayTickerId = 7 end)
        loader:StartRoutine(loader:DelayLoadAssetBundle())

        local quad = CS.Dravo.Render.FilledSprite.RadialCut({{x = 0, y = 0}, {x = 0, y = 2}, {x = 2, y = 2}, {x = 2, y = 0}}, 2, 1, false, 0)
        assert(#quad == 4 and quad[3].y == 1)
        local mesh = CS.VertexBuilder.New()
        UI.CompassImage.AddQuad(mesh, quad, {}, quad)
        assert(mesh:VertexCount() == 4)
    )",
             "test");
    Frame();
    Finger(TouchPhase::Began, {});
    Finger(TouchPhase::Moved, {30, 0});
    EXPECT_EQ(ended, Pixel({30, 0}));
    EXPECT_EQ(cover->BuildMesh().VertexCount(), 1);
    EXPECT_EQ(loader->delayTickerId, 7);
    EXPECT_EQ(Errors(), 0);
}

TEST_F(LateLoaderTest, EffectsComeWhenTheyAreAskedFor) {
    auto effect = ParseTemplate(R"({"name": "Effect", "children": [{"name": "Part"}]})", "test");
    auto holder = CreateObject("Holder");
    holder->layer = 5;
    auto loader = holder->AddComponent<DynamicGameObjectLoader>();
    loader->abnames = {"a", "b"};
    loader->flowParentLayer = true;
    loader->Load();
    loader->Load();
    ASSERT_EQ(Waiting(), 2);
    Answer(2, effect);
    Answer(1, effect);
    ASSERT_EQ(holder->transform->childCount(), 2);
    EXPECT_EQ(holder->transform->child(1)->child(0)->object->layer, 5);
    loader->Unload();
    EXPECT_EQ(holder->transform->childCount(), 0);
    EXPECT_EQ(Held(), "");

    loader->abnames = {"c"};
    loader->Load();
    loader->Unload();
    loader->Load();
    while (Waiting()) Answer(1, effect);
    RunFor(0.1);
    EXPECT_EQ(holder->transform->childCount(), 1);
    EXPECT_EQ(Held(), "c=1");

    loader->Unload();
    loader->Load();
    DestroyNow(holder);
    RunFor(11);  // of what is gone so long nothing is kept
    while (Waiting()) Answer(1, effect);
    RunFor(0.1);
    EXPECT_EQ(Held(), "");
    EXPECT_EQ(FindAllComponents<DynamicGameObjectLoader>(true).count(), 0);
    EXPECT_FALSE(Find("Effect(Clone)"));
}
