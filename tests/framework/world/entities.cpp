#include "engine/animation/camera-rig.h"
#include "engine/draw/baked.h"
#include "engine/draw/output/picture.h"
#include "engine/draw/screen.h"
#include "framework/world/TransformaccessMgr.h"
#include "framework/world/meshes/GpuAnimatorBehaviour.h"
#include "framework/world/meshes/MeshSystems.h"
#include "framework/world/meshes/SpriteRenderBehaviour.h"
#include "tests/framework/world/world.h"

static const List<GpuAnimationData> OneSecondLoop = {{.startFrameIndex = 100, .nbrOfFramesPerSample = 31, .loop = true}};

// With the animators' job of the last frame still at work.
TEST_F(WorldThreadTest, AHandleFindsItsOwnDataOrNothing) {
    Run("system 'GpuAnimatorSystem' system 'SkinMeshSytem' system 'SpriteMeshSytem' system 'RenderMeshSystem'");
    EntityManager& manager = *World::Instance->entityManager;
    const List<Ref<Transform>> places = {CreateObject("a")->transform, CreateObject("b")->transform};
    const auto mesh = New<Mesh>();
    auto MarkOf = [&](Entity entity) {
        const auto [i, version, chunk, archetype] = manager.entityIndexer.GetItem(entity);
        manager.CompleteJobs();
        if (archetype == Archetype::Animator) return int(manager.animationChunk->animatorControlArr[i].blendFactor);
        return archetype == Archetype::Sprite ? manager.spriteMeshChunkList[chunk]->spriteRenderDataArr[i].orderInLayer
                                              : manager.skinMeshChunkList[chunk]->animatorEntityArr[i].index;
    };
    List<std::pair<Entity, int>> live;
    List<Entity> stale = {Entity::Null, {-1, 1}};
    for (int mark = 0; mark < 4000; ++mark) {
        if (mark % 40 == 0) Frame();
        const auto place = places[mark % 2];
        switch (Random::Range(0, 5)) {
        case 0: live.Add({manager.CreateGpuAnimatorEntity(1, OneSecondLoop, {}, {.blendFactor = float(mark)}), mark}); break;
        case 1: live.Add({manager.CreateSkinMeshEntity(mark % 3, {mark, 0}, place, mesh, {}, 0), mark}); break;
        case 2: live.Add({manager.CreateSpriteEntity(place, {}, {}, {.orderInLayer = mark}), mark}); break;
        default:
            if (live.empty()) break;
            const Entity gone = live.Take(Random::Range(0, live.count())).first;
            manager.DestoryEntity(gone);
            stale.AddRange({gone, {gone.index, gone.version + 1}});
        }
        const Entity old = stale[Random::Range(0, stale.count())];
        ASSERT_FALSE(manager.entityIndexer.IsValid(old));
        manager.UpdateSpriteMeshEntityData(old, place, {});
        manager.DestoryEntity(old);
    }
    for (auto [entity, mark] : live) ASSERT_TRUE(manager.entityIndexer.IsValid(entity) && MarkOf(entity) == mark);

    auto batches = [] { return World::Instance->GetOrCreateSystem<RenderMeshSystem>()->batchCount(); };
    places[0]->position({1, 2, 3});
    Frame();
    EXPECT_EQ(batches(), 2);
    auto& skins = *manager.skinMeshChunkList[0];
    for (int i = 0; i < skins.count; ++i) EXPECT_EQ(skins.localToWorldArr[i].position(), skins.transformAccessArray->Get(i)->position());
    for (auto [entity, mark] : live) manager.DestoryEntity(entity);
    Frame();
    EXPECT_EQ(batches(), 0);
    EXPECT_THAT(warnings, IsEmpty());
}

TEST_F(WorldTest, ASpriteFollowsTheWorldAndLeavesNothing) {
    const auto picture = Sprite::Create(Texture::Create(1, 1), {0, 0, 1, 1}, {0.5f, 0.5f});
    auto Add = [&] {
        auto shown = CreateObject("Sprite")->AddComponent<SpriteRenderBehaviour>();
        shown->sprite = picture;
        Frame();
        return shown;
    };
    auto entities = [] { return World::Instance->entityManager; };
    auto old = Add();
    const auto before = World::Instance;
    Make(R"({"name": "Next", "World": {}})");
    DestroyNow(before->object);
    auto young = Add();
    EXPECT_EQ(entities()->spriteMeshChunkList.count(), 2);
    DestroyNow(old->object);
    EXPECT_TRUE(entities()->entityIndexer.IsValid(young->entity));
    for (int i = 0; i < 10; ++i) DestroyNow(Add()->object);
    EXPECT_EQ(entities()->spriteMeshChunkList.count(), 2);
}

TEST_F(WorldTest, EachMaterialOfAnObjectHasItsOwnChunk) {
    EntityManager& manager = *World::Instance->entityManager;
    const List<Ref<Transform>> places = {CreateObject("a")->transform, CreateObject("b")->transform};
    List<Ref<Material>> materials(100);
    for (auto& material : materials) material = Material::Plain(Color::white);
    for (auto& material : materials)
        for (auto& place : places) manager.CreateSpriteEntity(place, material, {}, {});
    EXPECT_EQ(manager.spriteMeshChunkList.count(), 200);
}

TEST_F(WorldTest, AHudCodeMovesItsOwnItemOrNone) {
    auto hud = TransformaccessMgr::Instance;
    std::map<uint32_t, Ref<Transform>> live;
    List<uint32_t> stale = {0, hud->AddTransform({})};
    hud->enabled(false);
    hud->enabled(true);
    for (int i = 0; i < 1500; ++i) {
        auto item = CreateObject("item")->transform;
        ASSERT_TRUE(live.emplace(hud->AddTransform(item), item).second);
        if (i % 3 == 0) continue;
        stale.Add(live.extract(std::next(live.begin(), Random::Range(0, int(live.size())))).key());
        ASSERT_TRUE(hud->Removed(stale.Last()));
    }
    for (auto& [code, item] : live) hud->SetPosition(code, float(code % 10000), 0, 0);
    for (uint32_t code : stale) {
        hud->SetPosition(code, -1, 0, 0);
        ASSERT_FALSE(hud->Removed(code) || hud->Removed(code + 10000));
    }
    Frame();
    for (auto& [code, item] : live) ASSERT_EQ(item->position().x, float(code % 10000));

    auto [code, item] = std::pair<uint32_t, Ref<Transform>>(*live.begin());
    hud->SetPositionAddScreenOffset(code, 100, 0, 100, 0, 96);  // 200 units are seen there, on 1920 pixels
    Frame();
    EXPECT_NEAR(item->position().y, 10, 1e-3);
    EXPECT_NEAR(item->localScale().x, 200 / 12.8, 1e-3);
    Camera::main()->object->AddComponent<CameraBrain>();
    Make(R"({"name": "Closer", "at": [100, 50, 100], "turn": [90, 0, 0], "VirtualCamera": {"fieldOfView": 90}})");
    Frame();
    EXPECT_NEAR(item->localScale().x, 100 / 12.8, 1e-3);

    for (size_t i = live.size(); i < 10000; ++i) hud->AddTransform(item);
    EXPECT_THROW(hud->AddTransform(item), Error);
    bool wrapped = false;
    for (int use = 0; use < 214749; ++use) {
        ASSERT_TRUE(hud->Removed(code));
        wrapped |= (code = hud->AddTransform(item)) / 10000 == 1;
    }
    EXPECT_TRUE(wrapped);
}

TEST(GpuAnimation, TheStepGivesTheFrameToShow) {
    const List<GpuAnimationData> clips = {OneSecondLoop[0], {200, 31, 0, true, 0}, {300, 31, 0, false, -1}, {400, 31, 0, false, 0}, {0, 1}};
    const GpuAnimatorControl rhythm{.animationID = 1, .attackID = 1, .attackLoopInterval = 2, .useAttackLoopInterval = true};
    const struct {
        GpuAnimatorControl control;
        List<float> steps;
        float frame;  // with the share of the way to the next; -1: no new vector
    } cases[] = {
        {{}, {1.25f}, 107.5f},
        {{.speedFactor = 2}, {0.25f}, 115},
        {{.animationID = 2}, {1.5f}, 330},
        {{.animationID = 2}, {1.5f, 0.5f}, -1},
        {{.animationID = 3}, {1.5f, 0.5f}, 115},
        {rhythm, {1.25f, 0.5f}, 115},
        {rhythm, {1.25f, 0.5f, 0.5f}, 215},
        {{.animationID = -1}, {0.5f}, -1},
        {{.animationID = 4}, {0.5f}, -1},
        {{.attackID = 5, .useAttackLoopInterval = true}, {0.5f}, -1},
    };
    for (auto [control, steps, frame] : cases) {
        GpuAnimatorStateComponent state;
        std::optional<Vector4> vector;
        for (float step : steps) vector = GpuAnimatorStep{clips, state, control}.Update(step);
        EXPECT_NEAR(vector ? vector->z + vector->y : -1, frame, 1e-3);
    }
}

TEST(GpuAnimation, TheTableKeepsEachModelOnce) {
    GpuAnimationDataArray table;
    auto Clips = [](int count) { return List<GpuAnimationData>(size_t(count), OneSecondLoop[0]); };
    IndexAndCount five = table.GetOrCreateElement(1, Clips(5));
    EXPECT_EQ(table.GetOrCreateElement(1, Clips(5)).index, five.index);
    EXPECT_THROW(table.GetOrCreateElement(1, Clips(4)), Error);
    EXPECT_THROW(table.GetOrCreateElement(2, Clips(64)), Error);
    EXPECT_THROW(table.GetOrCreateElement(2, {{0, 1}}), Error);
    EXPECT_EQ(table.allocatedCount, 5);
    table.FreeNode(five);
    EXPECT_EQ(table.AllocateElement(4).index, 5);
    EXPECT_EQ(table.AllocateElement(5).index, 0);
    EXPECT_EQ(table.AllocateElement(5).index, 9);
    EXPECT_TRUE(table.Clips({12, 3}).empty());
}

TEST(SpriteCells, HoldTheseBits) {
    using S = SpriteMeshSytem;
    EXPECT_EQ(S::EncodeRectXY(0.5f, 1), 0x7fffffffu);
    EXPECT_EQ(S::EncodeRectXY(-1, NAN), 0x0000ffffu);
    EXPECT_EQ(S::EncodeSpriteMetadata(1, 1, 0, 1, 0), 0x6fffc000u);
    EXPECT_EQ(S::EncodeTileSize(1, 400), 100u << 15 | (40000 & 0x7fff));
    EXPECT_EQ(S::EncodeAnimationSpeed(10, 0, 1, 20), 0x7f000c7fu);
}

// What the camera sees of the ground: a unit is a pixel.
struct WorldPictureTest : WorldTest {
    void SetUp() override {
        WorldTest::SetUp();
        Screen::SetResolution(200, 200);
        Camera::main()->clearFlags = ClearFlags::SolidColor;
        Camera::main()->backgroundColor = Color::black;
        ASSERT_TRUE(ShowPictures(Pictures::OffScreen));
    }
    void TearDown() override {
        EXPECT_THAT(warnings, IsEmpty());
        RemoveLogListener(listener);
        Stop();  // built-in shapes and materials stay
    }
    // Along the middle row, "r" or "g" for each of these x, or "-".
    static std::string Seen(std::initializer_list<int> xs) {
        Frame();
        auto row = Texture::Create(200, 1);
        row->ReadPixels({0, 100, 200, 1});
        std::string seen;
        for (int x : xs) seen += row->GetPixel(x, 0).r > 0.4f ? 'r' : row->GetPixel(x, 0).g > 0.4f ? 'g' : '-';
        return seen;
    }
};

TEST_F(WorldPictureTest, SpritesFlipTileAndSlide) {
    Make(R"({"name": "Ground", "at": [100, 0, 100], "turn": [90, 0, 0], "scale": 20, "children": [{"SpriteRenderBehaviour": {}}]})");
    Run(R"lua(
        system "RenderMeshSystem" system "SpriteMeshSytem"
        local halves = CS.Texture.Create(4, 1)
        local red, green, blue = CS.Color.New(1, 0, 0, 1), CS.Color.New(0, 1, 0, 1), CS.Color.New(0, 0, 1, 1)
        halves.filterMode = CS.FilterMode.Point
        halves:SetPixels {blue, blue, red, green}
        shown = Ground.transform:GetChild(0).object:GetComponent(CS.SpriteRenderBehaviour)
        shown.sprite = CS.Sprite.Create(halves, {x = 2, y = 0, width = 2, height = 1}, {x = 0, y = 0.5}, 1)
    )lua");
    EXPECT_EQ(Seen({90, 110, 130, 150}), "-rg-");
    Run("shown.flipX = true");
    EXPECT_EQ(Seen({90, 110, 130, 150}), "-gr-");
    Run("shown.flipX, shown.drawMode, shown.tiledWidth = false, 1, 2");
    EXPECT_EQ(Seen({110, 130, 150, 170, 190}), "rgrg-");
    Run("shown.animationSpeed = {x = 1}");
    RunFor(0.45);
    EXPECT_EQ(Seen({110, 130, 150, 170, 190}), "grgr-");
    Run(R"lua(
        local plain = CS.Texture.Create(1, 1)
        plain:SetPixels {CS.Color.New(0, 1, 0, 1)}
        shown.drawMode, shown.tiledWidth, shown.animationSpeed, shown.transform.localScale = 0, 1, {}, V(1, 1, 1)
        shown.sprite = CS.Sprite.Create(plain, {x = 0, y = 0, width = 1, height = 1}, {x = 0, y = 0.5}, 1)
    )lua");
    EXPECT_EQ(Seen({110, 130}), "g-");
    Run("former, shown.sprite = shown.sprite, nil");
    EXPECT_EQ(Seen({110, 130}), "--");
    Run("shown.sprite = former");
    EXPECT_EQ(Seen({110, 130}), "g-");
    Run("shown.enabled = false");
    EXPECT_EQ(Seen({110, 130}), "--");
}

// A sheet that lies, goes 60 to the right in a second, or lies 60 to the left.
TEST_F(WorldPictureTest, ABakedModelShowsItsFramesInBothModes) {
    auto baked = New<BakedMesh>();
    for (std::string keys : {"[[0, 0]]", "[[0, 0], [1, 60]]", "[[0, -60]]"})
        baked->clips.Add(
            As<AnimationClip>(MakeAsset(R"({"curves": {"Box position": {"x": )" + keys + "}}}", classOf<AnimationClip>, "test")));
    baked->frames = {2, 31, 2};
    EXPECT_THROW(baked->Bake(), Error);
    baked->model = ParseTemplate(R"({"children": [{"name": "Box", "plane": "white"}]})", "test");
    baked->Bake();
    auto model =
        ParseTemplate(R"({"name": "Runner", "at": [100, 0, 100], "MeshFilter": {}, "MeshRenderer": {"sharedMaterials": ["unlit:red"]},
        "GpuAnimatorBehaviour": {"stateNames": ["Idle", "Go", "Dead"], "animations": [{"nbrOfFramesPerSample": 2, "loop": true},
            {"startFrameIndex": 2, "nbrOfFramesPerSample": 31}, {"startFrameIndex": 33, "nbrOfFramesPerSample": 2, "nextStateIndex": 0}]}})",
                      "test");
    model->GetComponent<MeshFilter>()->sharedMesh = baked;
    for (bool entities : {false, true}) {
        if (entities) Run("system 'ModelMeshSystem' system 'ModelAnimatorSystem' camera.orthographic, camera.orthographicSize = true, 100");
        auto runner = Instantiate(model)->GetComponent<GpuAnimatorBehaviour>();
        EXPECT_EQ(runner->entity != Entity::Null, entities);
        EXPECT_EQ(Seen({40, 100, 160}), "-r-");
        auto mirrored = Instantiate(model);
        mirrored->transform->position({40, 0, 100});
        mirrored->transform->localScale({-1, 1, 1});
        EXPECT_EQ(Seen({40, 100, 160}), "rr-");
        DestroyNow(mirrored);
        runner->SetAnimatorState(1);
        runner->speedFactor(0.5f);
        RunFor(1);
        EXPECT_EQ(Seen({100, 130, 160}), "-r-");
        runner->object->SetActive(false);
        RunFor(1);
        EXPECT_EQ(Seen({100, 130, 160}), "---");
        runner->object->SetActive(true);
        EXPECT_EQ(Seen({100, 130, 160}), "-r-");
        for (int i = 0; i < 60; ++i) {
            runner->SetAnimatorState(1);
            Frame();
        }  // told again, it goes on
        EXPECT_EQ(Seen({130, 160}), "-r");
        if (entities) {
            runner->object->SetActive(false);
            Run("for _, name in ipairs {'ModelMeshSystem', 'ModelAnimatorSystem'} do world:RemoveSystem(system(name)) end");
            runner->object->SetActive(true);
            EXPECT_EQ(Seen({130, 160}), "-r");  // it goes on by itself
        } else {
            runner->SetAnimatorState(2);
            RunFor(1);
            auto copy = Instantiate(runner);
            EXPECT_FALSE(copy->gpuAnimatorState.stoppedCurrent);  // of the dead, it lives
            DestroyNow(copy->object);
            runner->SetDissolve(1);
            EXPECT_EQ(Seen({40, 100}), "--");
            EXPECT_TRUE(runner->GetComponent<Renderer>()->sharedMaterial()->IsKeywordEnabled("DISSOLVE_ON"));
            runner->SetDissolve(0);
            EXPECT_EQ(Seen({40, 100}), "r-");
            EXPECT_EQ(runner->GetComponent<Renderer>()->sharedMaterial(), Load<Material>("unlit:red"));
            model->SetActive(false);
            auto sleeper = Instantiate(model);
            model->SetActive(true);
            sleeper->GetComponent<GpuAnimatorBehaviour>()->SetDissolve(1);
            sleeper->SetActive(true);
            EXPECT_TRUE(sleeper->GetComponent<Renderer>()->sharedMaterial()->IsKeywordEnabled("DISSOLVE_ON"));
            DestroyNow(sleeper);
        }
        DestroyNow(runner->object);
        EXPECT_EQ(Seen({40, 100, 130}), "---");
    }
}

TEST_F(WorldTest, OnlyTheLatestSubscriptionOfAFunctionIsTakenBack) {
    Make(R"({"name": "Figure", "SkeletonPlayer": {"animations": {"wave": {"length": 0.1, "events": [[0.05, "step"]]}}}})");
    Run(R"lua(
        local Events, state = CS.TQ_Skelvor2_CallEvents, Figure:GetComponent(CS.SkeletonPlayer).state
        local function started(entry) hear("start", entry.animationName) end
        for _, remove in ipairs {false, false, true, true} do Events.StartTrackEntryDele(state, started, remove) end
        Events.StartTrackEntryDele(state, nil, false)
        Events.EndTrackEntryDele(state, started, true)
        for _, kind in ipairs {"Interrupt", "End", "Dispose", "Complete"} do
            Events[kind .. "TrackEntryDele"](state, function() hear(kind) end, false)
        end
        Events.EventTrackEntryDele(state, function(entry, event) hear(entry.animationName, event["function"]) end, false)
        state:SetAnimation(0, "wave", false)
        for _ = 1, 10 do frame() end
        state:SetAnimation(0, "wave", false)
    )lua");
    EXPECT_EQ(Heard(), "start wave;wave step;Complete;Interrupt;start wave;End;Dispose;");
}
