#include "minigames/kits/component/lua/Effects.h"
#include "engine/core/asset.h"
#include "engine/core/engine.h"
#include "engine/draw/camera.h"
#include "engine/draw/output/picture.h"
#include "engine/draw/renderer.h"
#include "engine/draw/screen.h"
#include <gtest/gtest.h>

using namespace engine;

// Two blocks on a wall, one white and one grey, 2 wide each. A unit is 20 pixels.
struct ImageEffectTest : testing::Test {
    Ref<Camera> camera;
    std::shared_ptr<AssetSource> content;

    void SetUp() override {
        Start({.headless = true, .frameSeconds = 1 / 60.});
        Screen::SetResolution(200, 200);
        AddAssetSource(content = FolderSource("content"));
        camera = CreateObject("Camera")->AddComponent<Camera>();
        camera->orthographic = true;
        camera->transform->position({0, 0, -10});
        camera->depthTextureMode = 1;
        Block("unlit:#505050", {0, 0, 1}, {20, 20, 1});
        Block("unlit:white", {-2, 0, 0.25f}, {2, 2, 0.5f});
        Block("unlit:#909090", {2, 0, 0.25f}, {2, 2, 0.5f});
    }
    void TearDown() override {
        RemoveAssetSource(content);
        Stop();
    }

    void Block(const char* material, Vector3 at, Vector3 size) {
        auto block = CreateObject("Block")->AddComponent<MeshRenderer>();
        block->object->AddComponent<MeshFilter>()->sharedMesh = Load<Mesh>("shape:box");
        block->sharedMaterial(Load<Material>(material));
        block->transform->position(at);
        block->transform->localScale(size);
    }
    template<class T> Ref<T> Effect(const char* shader) {
        auto effect = camera->object->AddComponent<T>();
        effect->material = Material::Create(Load<Shader>(Format("dezororevo/common/effects/{}.shader", shader)));
        return effect;
    }
    static Color At(const Ref<Texture>& picture, float x, float y) { return picture->GetPixel(int(100 + x * 20), int(100 + y * 20)); }
};

TEST_F(ImageEffectTest, EachChangesItsOwnPlacesAndNothingOnceItIsOff) {
    const auto before = TakePicture();
    auto Brighter = [&](const Ref<Texture>& now, float x, float y) { return At(now, x, y).g - At(before, x, y).g; };

    auto bloom = Effect<trelm::FastBloom>("bloom");
    bloom->BloomThreshold = 0.8f;
    auto now = TakePicture();
    EXPECT_GT(Brighter(now, -2, 1.2f), 0.05f);  // beside what is bright
    EXPECT_LT(Brighter(now, 3.5f, 0), 0.02f);   // and what isn't
    bloom->enabled(false);

    auto occlusion = Effect<trelm::FastSSAO>("occlusion");
    now = TakePicture();
    EXPECT_LT(Brighter(now, 2, 1.15f), -0.02f);  // where the block meets the wall
    EXPECT_EQ(Brighter(now, 0, 4), 0);
    occlusion->enabled(false);

    auto outline = Effect<DezoroRevo::lib_Belmoran::ImageEffects::OutlineImageEffect>("outline");
    outline->edgeColor = Color::red;
    Frame();
    now = TakePicture();
    EXPECT_EQ(At(now, 2, 0), At(before, 2, 0));
    int reds = 0;
    for (float y = 0.8f; y < 1.2f; y += 0.05f) reds += At(now, 2, y).r > 0.8f && At(now, 2, y).g < 0.2f;
    EXPECT_TRUE(reds > 0 && reds < 4) << reds;
    camera->transform->eulerAngles({0, 20, 0});
    now = TakePicture();
    outline->enabled(false);
    EXPECT_EQ(At(now, 0, 4), At(TakePicture(), 0, 4));  // no lines on a plane that leans
    camera->transform->eulerAngles({});

    EXPECT_EQ(TakePicture()->pixels, before->pixels);
}
