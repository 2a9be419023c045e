#include "engine/core/engine.h"
#include "engine/draw/assets/coarse-mesh.h"
#include "engine/draw/camera.h"
#include "engine/draw/output/canvas-batch.h"
#include "engine/draw/immediate.h"
#include "engine/draw/lighting.h"
#include "engine/draw/output/commands.h"
#include "engine/draw/shapes.h"
#include "engine/draw/sorting-group.h"
#include "engine/draw/lines.h"
#include "engine/draw/output/picture.h"
#include "engine/draw/output/shadow-box.h"
#include "engine/draw/particles.h"
#include "engine/draw/screen.h"
#include "engine/draw/sprite.h"
#include "engine/draw/text-mesh.h"
#include <fstream>
#include <gmock/gmock.h>
#include <turbojpeg.h>

using namespace engine;

// A camera 10 units away sees 10 × 10 units: a unit is 20 pixels, and (0, 0) lies in the middle.
struct PictureTest : testing::Test {
    Ref<Camera> camera;
    Ref<Texture> picture;

    void SetUp() override {
        LogToOutput(false);
        Start({.headless = true, .frameSeconds = 1 / 60.});
        Screen::SetResolution(200, 200);
        camera = CreateObject("Camera")->AddComponent<Camera>();
        camera->orthographic = true;
        camera->clearFlags = ClearFlags::SolidColor;
        camera->backgroundColor = Color::black;
        camera->transform->position({0, 0, -10});
    }
    void TearDown() override {
        PaintCanvases = nullptr;
        Stop();
    }
    // The present state as a picture, by way of a file.
    void Look() {
        std::string path = StartedWith().storage / "look.png";
        ASSERT_TRUE(SavePicture(path));
        std::ifstream file(path, std::ios::binary);
        std::string png{std::istreambuf_iterator<char>(file), {}};
        picture = New<Texture>();
        ASSERT_TRUE(picture->LoadImage({reinterpret_cast<const uint8_t*>(png.data()), png.size()}));
    }
    std::string At(float x, float y) {  // "r", "rg" …: which lights are on
        Color c = picture->GetPixel(int(100 + x * 20), int(100 + y * 20));
        return std::string(c.r > 0.5f ? "r" : "") + (c.g > 0.5f ? "g" : "") + (c.b > 0.5f ? "b" : "");
    }
    template<class T> Ref<T> Put(Vector3 at) {
        auto r = CreateObject("Thing")->AddComponent<T>();
        r->transform->position(at);
        return r;
    }
    Ref<MeshRenderer> Shape(const char* shape, const char* material, Vector3 at) {
        auto r = Put<MeshRenderer>(at);
        r->object->AddComponent<MeshFilter>()->sharedMesh = Load<Mesh>(shape);
        r->sharedMaterial(Load<Material>(material));
        return r;
    }
};

TEST_F(PictureTest, NearerThingsCoverAndGlassShinesThrough) {
    Shape("shape:box", "unlit:red", {0, 0, 0});
    Shape("shape:box", "unlit:#00ff00", {0.5f, 0, 2});  // behind, further to the right
    Shape("shape:quad", "unlit:blue", {3, 0, 0});
    auto turned = Shape("shape:quad", "unlit:blue", {-3, 0, 0});
    turned->transform->eulerAngles({0, 180, 0});  // a quad has no back
    auto tinted = Shape("shape:quad", "unlit:white", {0, 3, 0});
    PropertyBlock block;
    block.SetColor("_Color", Color::cyan);
    tinted->SetPropertyBlock(block);
    Look();
    EXPECT_EQ(At(0.3f, 0), "r");
    EXPECT_EQ(At(0.8f, 0), "g");
    EXPECT_EQ(At(3, 0), "b");
    EXPECT_EQ(At(-3, 0), "");
    EXPECT_EQ(At(0, 3), "gb");
    EXPECT_EQ(At(0, -3), "");

    Shape("shape:quad", "unlit:red", {0, 3, -1})->material()->shaderName("Unlit/Additive");
    camera->cullingMask = ~2;
    Shape("shape:quad", "unlit:white", {0, -3, 0})->object->layer = 1;  // the camera leaves it out
    Look();
    EXPECT_EQ(At(0, 3), "rgb");
    EXPECT_EQ(At(0, -3), "");
}

TEST_F(PictureTest, WhatIsChangedIsSeen) {
    auto shape = Shape("shape:quad", "unlit:white", {3, 0, 0});
    auto text = Put<TextMesh>({-3, 0, 0});
    text->text = "—";
    text->fontSize = 20;
    text->anchor = TextAnchor::MiddleCenter;
    ASSERT_TRUE(ShowPictures(Pictures::OffScreen));
    Frame();
    Look();
    EXPECT_EQ(At(3, 0) + "," + At(-3, 0.3f), "rgb,");
    auto mesh = shape->GetComponent<MeshFilter>()->mesh();
    mesh->colors({size_t(mesh->vertexCount()), Color::green});
    text->text = "█";  // another part of the texture of letters
    Frame();
    Look();
    EXPECT_EQ(At(3, 0) + "," + At(-3, 0.3f), "g,rgb");
    TakePicture(2);
    Look();  // of another size in the same frame
    EXPECT_EQ(At(3, 0), "g");
}

TEST_F(PictureTest, LightComesFromTheLamp) {
    Shape("shape:quad", "color:white", {-4, 4, 0})->GetComponent<MeshFilter>()->mesh()->normals({});
    Look();
    EXPECT_EQ(At(-4, 4), "rgb");  // without any lamp and without normals, too
    Shape("shape:sphere", "color:white", {0, 0, 0})->transform->localScale({6, 6, 6});
    RenderSettings::ambientLight = Color::black;
    auto lamp = CreateObject("Lamp")->AddComponent<Light>();
    lamp->color = Color::red;
    lamp->intensity = 2;
    lamp->transform->forward(Vector3::right);
    Look();
    EXPECT_EQ(At(-2, 0), "r");
    EXPECT_EQ(At(2, 0), "");
    auto page = CreateObject("Page");
    lamp->transform->SetParent(page->transform);
    lamp->enabled(false);
    auto shot = Put<Light>({});
    shot->enabled(false);
    DestroyNow(shot->object);
    Look();
    EXPECT_EQ(picture->GetPixel(60, 100), Color::black);  // put out, it leaves the dark
    page->SetActive(false);
    Look();
    EXPECT_NE(picture->GetPixel(60, 100), Color::black);  // but not on other pages
    page->SetActive(true);
    lamp->enabled(true);
    camera->orthographic = false;
    for (int i = 0; i < 40; ++i) {
        auto far = Put<Light>({0, 0, i % 2 ? 50.f : -12.f});  // the others lie behind the eye
        far->lightType = LightType::Point;
        far->range = 1;
    }
    auto near = Put<Light>({2, 0, -5});
    near->lightType = LightType::Point;
    near->color = Color::green;
    near->intensity = 5;
    Look();
    EXPECT_EQ(At(2, 0), "g");  // of a street's lamps the nearest shine
    RenderSettings::fog = true;
    RenderSettings::fogMode = FogMode::Linear;
    RenderSettings::fogColor = Color::blue;
    RenderSettings::fogStartDistance = 0;
    RenderSettings::fogEndDistance = 1;
    Look();
    EXPECT_EQ(At(2, 0), "b");
}

TEST_F(PictureTest, LightMadeInAdvanceLiesWhereEachThingHasIt) {
    auto map = Texture::Create(2, 1);
    map->SetPixels({Color::black, Color::red});
    Lightmaps::current.maps = {{map, {}, {}}};
    CreateObject("Night")->AddComponent<Light>()->intensity = 0;
    RenderSettings::ambientLight = Color::white;
    auto Wall = [&](float y, Vector4 place) {
        auto wall = Shape("shape:quad", "color:white", {0, y, 0});
        wall->lightmapIndex = 0;
        wall->lightmapScaleOffset = place;
        return wall;
    };
    Wall(4, {1, 1, 0, 0});
    Wall(2, {-1, 1, 1, 0});
    Wall(0, {1, 1, 0, 0})->GetComponent<MeshFilter>()->mesh()->uv2({4, Vector2(1, 0)});
    Wall(-2, {1, 1, 0, 0})->lightmapIndex = 1;  // there is none
    const auto late = Wall(-4, {1, 1, 0, 0});
    late->lightmapId = Texture::White()->instanceId();  // which was taken away, and another came
    EXPECT_EQ(Instantiate(late)->lightmapId, late->lightmapId);
    Look();
    std::string rows;
    for (float y : {4, 2, 0, -2, -4}) rows += At(-0.4f, y) + "|" + At(0.4f, y) + ",";
    EXPECT_EQ(rows, "|r,r|,r|r,rgb|rgb,rgb|rgb,");
    DestroyNow(Light::Sun()->object);
    Look();
    EXPECT_EQ(picture->GetPixel(92, 180), Color::black);  // without a lamp, too
}

TEST_F(PictureTest, MarksTellWhereAMaterialIsSeen) {
    auto Sheet = [&](const char* sprite, float size, int order, int mark, int operation) {
        auto s = Put<SpriteRenderer>({0, 0, float(-order)});
        s->sprite = Load<Sprite>(sprite);
        s->transform->localScale(Vector3::one * size);
        s->sortingOrder = order;
        s->material()->SetInt("_Stencil", mark);
        s->material()->SetInt("_StencilOp", operation);
        return s;
    };
    Sheet("sprite:circle", 6, 0, 128, 2);
    PaintCanvases = [](CanvasBatches& all) {  // in between, with a mask of its own
        auto canvas = std::make_shared<CanvasBatch>();
        canvas->layer = 0;
        canvas->sortingOrder = 1;
        const CanvasVertex corners[] = {{{-3, -3, 0}, {}, Color::blue}, {{-3, 3, 0}, {}, Color::blue}, {{3, 3, 0}, {}, Color::blue}};
        const uint32_t triangle[] = {0, 1, 2};
        canvas->PushMask(corners, triangle);
        canvas->AddQuad({-3, -3, 6, 6}, Color::blue);
        canvas->PopMask();
        all.push_back(canvas);
    };
    const auto sheet = Sheet("sprite:square", 9, 2, 0, 0);
    sheet->color = Color::green;
    std::string seen;
    for (int mark : {0, 128})
        for (int comparison = 0; comparison <= 8; ++comparison) {
            sheet->material()->SetInt("_Stencil", mark);
            sheet->material()->SetInt("_StencilComp", comparison);
            Look();
            seen += Format("{}{} ", At(-1, 1) == "g" ? "o" : "-", At(-2.8f, 2.8f) == "g" ? "c" : "-");  // on the mark, in its clear corner
        }
    EXPECT_EQ(seen, "oc -- o- -c oc -- o- -c oc oc -- -- o- o- -c -c oc oc ");
}

TEST_F(PictureTest, ShadowsKeepTheirPixelsWhileThingsSwellAndShrink) {
    CreateObject("Sun")->AddComponent<Light>()->transform->forward({0, -1, 1});
    auto Texel = [&](float size) { return ShadowBox::Around(*camera, {{}, Vector3::one * size})->texel; };
    const float before = Texel(6.2f);
    ShadowBox::Around(*Put<Camera>({}), {{}, Vector3::one});  // another camera's are its own
    EXPECT_EQ(Texel(5), before);
    EXPECT_LT(Texel(1), before);
}

TEST_F(PictureTest, WhatStandsOutOfViewStillCastsAShadowUnlessSomethingSaysNo) {
    auto wall = Shape("shape:quad", "color:white", {});
    wall->transform->localScale({10, 10, 1});
    auto caster = Shape("shape:box", "color:white", {-8, 2, -8});
    Shape("shape:quad", "color:white", {-8, -2, -8})->transform->forward({-1, 0, -1});  // its back shades nothing
    RenderSettings::ambientLight = Color::black;
    auto sun = CreateObject("Sun")->AddComponent<Light>();
    sun->color = Color::red;
    sun->intensity = 3;
    sun->transform->forward({1, 0, 1});
    auto Shaded = [&] {
        Look();
        return At(0, 2) == "" && At(0, -2) == "r" && At(3, 2) == "r";
    };
    auto ShadedWith = [&](auto& setting, auto value) {
        auto before = std::exchange(setting, value);
        bool shaded = Shaded();
        setting = before;
        return shaded;
    };
    EXPECT_TRUE(Shaded());
    EXPECT_TRUE(ShadedWith(QualitySettings::shadows, ShadowQuality::HardOnly));
    EXPECT_FALSE(ShadedWith(QualitySettings::shadows, ShadowQuality::Disable));
    EXPECT_FALSE(ShadedWith(sun->shadows, LightShadows::None));
    EXPECT_FALSE(ShadedWith(sun->shadowStrength, 0.1f));
    EXPECT_FALSE(ShadedWith(caster->castShadows, false));
    EXPECT_FALSE(ShadedWith(wall->receiveShadows, false));
    auto cut = Material::Plain(Color::white);
    cut->SetFloat("_Cutoff", 0.5f);
    for (const bool isHole : {true, false}) {
        cut->mainTexture(isHole ? Texture::Create(1, 1) : Texture::White());
        EXPECT_NE(ShadedWith(caster->sharedMaterials, std::vector{cut}), isHole);
    }
    auto sky = CreateObject("Sky")->AddComponent<Camera>();  // another camera may draw what lies behind
    sky->depth = -1;
    sky->cullingMask = 0;
    camera->clearFlags = ClearFlags::Depth;
    EXPECT_TRUE(Shaded());
}

TEST_F(PictureTest, LikeMeshesKeepTheirOwnPlacesAndLooks) {
    auto Box = [&](float x, const char* property = nullptr) {
        auto box = Shape("shape:quad", "unlit:#00ff00", {x, 0, x});
        PropertyBlock block;
        if (property) block.SetFloat(property, 1);
        box->SetPropertyBlock(block);
        return box;
    };
    Box(-4);
    Box(-3, "_Grayness");
    Box(-2);
    Box(-1, "_SliceAmount");
    Box(0, "_SelfLightness");
    Box(1)->transform->localScale({-1, 1, 1});
    Box(2);
    Look();
    std::string row;
    for (float x = -4; x < 4; ++x) row += At(x, 0) + ",";
    EXPECT_EQ(row, "g,rgb,g,,rgb,g,g,,");
}

TEST_F(PictureTest, EdgesAreAsSmoothAsTheQualitySettingsSay) {
    auto quad = Shape("shape:quad", "unlit:white", {});
    quad->transform->localScale({5, 5, 1});
    quad->transform->eulerAngles({0, 0, 10});
    auto Shades = [&] {
        Look();
        std::set<uint32_t> all(picture->pixels.begin(), picture->pixels.end());
        return all.size();
    };
    EXPECT_EQ(Shades(), 5u);
    QualitySettings::antiAliasing = 0;
    EXPECT_EQ(Shades(), 2u);
}

TEST_F(PictureTest, ACardWithoutSmoothEdgesDrawsToo) {
    setenv("GALLIUM_DRIVER", "softpipe", 1);  // as in some virtual machines
    Shape("shape:quad", "unlit:red", {});
    Look();
    EXPECT_EQ(At(0, 0), "r");
}

TEST_F(PictureTest, ACoarserMeshStandsForWhatIsSeenSmall) {
    auto Quad = [](Color color) {
        auto mesh = Mesh::Shape("quad")->Copy();
        mesh->colors({size_t(mesh->vertexCount()), color});
        return mesh;
    };
    const auto mesh = Quad(Color::red);
    SetCoarser(*mesh, {{30, Quad(Color::blue)}});
    auto small = Shape("shape:quad", "unlit:white", {}), large = Shape("shape:quad", "unlit:#fffffe", {3, 0, 0});
    large->transform->localScale({2, 2, 2});
    for (auto& quad : {small, large}) quad->GetComponent<MeshFilter>()->sharedMesh = mesh;
    Look();
    EXPECT_EQ(At(0, 0) + "," + At(3, 0), "b,r");
    mesh->colors({size_t(mesh->vertexCount()), Color::green});  // what was coarser isn't the same any more
    Look();
    EXPECT_EQ(At(0, 0) + "," + At(3, 0), "g,g");
}

TEST_F(PictureTest, SpritesStandInTheirOrder) {
    auto Square = [&](Color color, Vector3 at, int order) {
        auto s = Put<SpriteRenderer>(at);
        s->sprite = Load<Sprite>("sprite:square");
        s->color = color;
        s->sortingOrder = order;
        return s;
    };
    Square(Color::red, {0, 0, 0}, 1);
    Square(Color::blue, {0.5f, 0, -1}, 0);  // the order counts before the distance
    Square(Color::red, {0, 2, 0}, 0);
    Square(Color::blue, {0.5f, 2, -1}, 0);
    Square(Color::red, {0, -2, 0}, 0)->sortingLayerName = "Hud";
    Square(Color::blue, {0.5f, -2, -1}, 5);
    auto line = Put<LineRenderer>({});
    line->positions = {{-4, -4, 0}, {-4, 4, 0}};
    line->startWidth = line->endWidth = 0.5f;
    line->startColor(Color::red);
    line->endColor(Color::blue);
    auto text = Put<TextMesh>({3, 0, 0});
    text->text = "█";
    text->fontSize = 20;
    text->anchor = TextAnchor::MiddleCenter;
    text->color = Color::cyan;
    Look();
    EXPECT_EQ(At(0.3f, 0), "r");
    EXPECT_EQ(At(0.3f, 2), "b");
    EXPECT_EQ(At(0.3f, -2), "r");
    EXPECT_EQ(At(-4, -3.5f) + At(-4, 3.5f) + At(-3.6f, 0), "rb");
    EXPECT_EQ(At(3, 0), "gb");
}

TEST_F(PictureTest, TheFootOfAPictureDoesNotShowAboveIt) {
    static Ref<Texture> tree;
    tree = Texture::Create(1, 2);
    tree->SetPixel(0, 0, Color::white);
    tree->wrapMode = WrapMode::Repeat;
    auto quad = Shape("shape:quad", "unlit:white", {-3, 0, 0});
    quad->transform->localScale({2, 4, 1});
    quad->material()->shaderName("Unlit/Transparent");
    quad->material()->mainTexture(tree);
    quad->material()->mainTextureOffset({0.3f, 0});  // it moves sideways
    Put<SpriteRenderer>({})->sprite = Sprite::Create(tree, {0, 0, 1, 2}, {0.5f, 0.5f}, 0.5f);
    PaintCanvases = [](CanvasBatches& all) {
        auto batch = std::make_shared<CanvasBatch>();
        batch->AddQuad({140, 60, 40, 80}, Color::white, tree);
        all.push_back(batch);
    };
    Look();
    for (int x : {40, 100, 160}) {
        EXPECT_EQ(picture->GetPixel(x, 138).r, 0) << x;
        EXPECT_EQ(picture->GetPixel(x, 62).r, 1) << x;
    }
    tree = nullptr;
}

TEST_F(PictureTest, APictureIsNotStretchedOnARoundShape) {
    const auto box = Mesh::Shape("rounded"), capsule = Mesh::Shape("capsule");
    for (int i = 0; i < box->vertexCount(); ++i)
        if (box->normals()[i] == Vector3::back) {
            EXPECT_NEAR(box->uv()[i].x, box->vertices()[i].x + 0.5f, 1e-4f);
        }
    float straight = 0;
    for (int i = 0; i < capsule->vertexCount(); ++i)
        if (capsule->vertices()[i].y < 0.51f) straight = std::max(straight, capsule->uv()[i].y);
    EXPECT_GT(straight, 0.6f);
}

TEST_F(PictureTest, TheColorOfClearPixelsMakesNoRim) {
    auto shown = Put<SpriteRenderer>({});
    shown->transform->localScale({1, 1000, 1});
    for (const float light : {1, 0}) {
        camera->backgroundColor = {light, light, light};
        auto half = Texture::Create(1024, 1), loaded = New<Texture>();
        List<Color> colors(1024, {1 - light, 1 - light, 1 - light, 0});
        std::fill_n(colors.begin(), 448, camera->backgroundColor);
        colors[450] = {light, light, light, 0};  // programs leave several
        half->SetPixels(colors);
        const std::string png = half->EncodePng();
        loaded->LoadImage({reinterpret_cast<const uint8_t*>(png.data()), png.size()});
        for (const float size : {8, 2000}) {  // in pixels
            shown->sprite = Sprite::Create(loaded, {0, 0, 1024, 1}, {448 / 1024.f, 0.5f}, 1024 * 20 / size);
            Look();
            EXPECT_NEAR(picture->GetPixel(100, 100).g, light, 0.1f) << size;
        }
    }
}

TEST_F(PictureTest, SolidThingsShowTheColorOfClearPixels) {
    auto masked = Texture::Create(2, 1), loaded = New<Texture>();
    masked->SetPixels({Color::red, {1, 1, 1, 0}});  // its alpha may tell something else
    const std::string png = masked->EncodePng();
    loaded->LoadImage({reinterpret_cast<const uint8_t*>(png.data()), png.size()});
    auto quad = Shape("shape:quad", "unlit:white", {});
    quad->transform->localScale({4, 4, 1});
    quad->material()->mainTexture(loaded);
    Look();
    EXPECT_EQ(At(-1, 0) + "," + At(1, 0), "r,rgb");
}

TEST_F(PictureTest, AJpegMadeForPrintersHasItsColors) {
    const uint8_t inks[] = {255, 0, 0, 255, 255, 255, 255, 0};  // two rows, kept as what is left of the light: red, black
    uint8_t* bytes = nullptr;
    unsigned long size = 0;
    const auto jpeg = tjInitCompress();
    tjCompress2(jpeg, inks, 1, 0, 2, TJPF_CMYK, &bytes, &size, TJSAMP_444, 100, 0);
    auto loaded = New<Texture>();
    EXPECT_TRUE(loaded->LoadImage({bytes, size}));
    EXPECT_NEAR(loaded->GetPixel(0, 1).r, 1, 0.1f);
    EXPECT_NEAR(loaded->GetPixel(0, 1).g, 0, 0.1f);
    EXPECT_NEAR(loaded->GetPixel(0, 0).r, 0, 0.1f);
    EXPECT_FALSE(loaded->LoadImage({bytes, 100}));
    tjFree(bytes);
    tjDestroy(jpeg);
}

TEST_F(PictureTest, AParticleIsAsWideAndHighAsItsPicture) {
    auto leaf = Put<ParticleSystem>({});
    leaf->sprite = Sprite::Create(Texture::White(), {0, 0, 2, 1}, {0.5f, 0.5f});
    leaf->burst = 1;
    leaf->rateOverTime = leaf->startSpeed = 0;
    leaf->startSize = 4;
    Frame();
    Look();
    EXPECT_EQ(At(1.5f, 0) + "," + At(0, 1.5f), "rgb,");
}

TEST_F(PictureTest, AGroupIsSortedAsOneThing) {
    auto group = Put<SortingGroup>({});
    auto Square = [&](Color color, float x, int order, bool member) {
        auto s = Put<SpriteRenderer>({x, 0, 0});
        s->sprite = Load<Sprite>("sprite:square");
        s->color = color;
        s->sortingOrder = order;
        if (member) s->transform->SetParent(group->transform);
    };
    group->sortingOrder = 3;
    Square(Color::blue, 0.5f, 9, true);
    Square(Color::red, 0, -9, true);
    Square(Color::green, -0.7f, 2, false);
    Square(Color::white, 1.2f, 4, false);
    Look();
    EXPECT_EQ(At(-0.3f, 0) + "," + At(0.3f, 0) + "," + At(0.8f, 0), "r,b,rgb");
    group->enabled(false);
    Look();
    EXPECT_EQ(At(-0.3f, 0) + "," + At(0.3f, 0) + "," + At(0.8f, 0), "g,b,b");
}

TEST_F(PictureTest, APolylineAGhostAndABatchOfTintedSprites) {
    auto outline = Put<ShapePolyline>({-4, -4, 0});
    outline->thickness = 0.5f;
    outline->closed = true;
    outline->AddPoint({0, 0, 0}, Color::red);
    outline->AddPoint({2, 0, 0}, Color::red);
    outline->AddPoint({2, 2, 0}, Color::red);

    auto halves = Texture::Create(2, 1);  // cyan, then white
    halves->filterMode = FilterMode::Point;
    halves->SetPixels({Color::cyan, Color::white});
    auto sprites = Material::Plain(Color::white, BatchGroup::PackedSprites);
    sprites->mainTexture(halves);
    BatchGroup group;
    auto Batch = [&](int count) { return group.AddBatch(Mesh::Shape("quad"), 0, sprites, 0, {{}, {20, 20, 20}}, count); };
    int first = Batch(1), second = Batch(3);
    group.RemoveBatch(first);
    auto Pack = [&](int i, uint32_t corner, uint32_t color, uint32_t flipsAndSize) {
        Matrix4& m = group.Matrices(second)[i] = Matrix4::TRS({float(i) * 2 - 2, 3, 0}, {}, Vector3::one);
        m(2, 2) = std::bit_cast<float>(corner);
        m(3, 0) = std::bit_cast<float>(color);
        m(3, 1) = std::bit_cast<float>(flipsAndSize);
        m(3, 3) = 0;
    };
    Pack(0, 0x80000000, 0xff0000ff, 0x07ffffff);  // the right half, red
    Pack(1, 0, 0xffffffff, 0x0fffffff);           // all of it
    Pack(2, 0, 0xffffffff, 0x2fffffff);           // flipped

    PropertyBlock block;
    block.SetColor("_Color", Color::green);
    DrawMesh(Mesh::Shape("box"), Matrix4::TRS({3, 0, 0}, {}, Vector3::one), Load<Material>("unlit:white"), 0, block);
    block.Clear();
    {
        ShapeScope scope(camera);
        ShapeScope::Line({2, -3, 0}, {4, -3, 0}, 0.5f, Color::blue);
    }
    EXPECT_THROW(ShapeScope::Line({}, {}, 1, {}), Error);
    Look();
    EXPECT_EQ(At(-3, -3) + At(-3, -4) + At(-2.6f, -3.4f), "rr");
    EXPECT_EQ(At(-2.3f, 3) + "," + At(-0.3f, 3) + "," + At(0.3f, 3) + "," + At(1.7f, 3) + "," + At(0, 0), "r,gb,rgb,rgb,");
    EXPECT_EQ(At(3, 0) + At(3, -3), "gb");
    Frame();
    Look();
    EXPECT_EQ(At(3, 0) + At(3, -3) + At(-2.3f, 3), "r");  // only the batch lasts
}

TEST_F(PictureTest, ACommandListRunsWhileItIsOnTheCamera) {
    auto list = CommandList::Create("Blur");
    list->SetGlobalVector("_Dir", {0, 2, 0, 0});
    list->AttachTo(camera);
    Frame();
    EXPECT_EQ(std::exchange(Shader::Globals(), {}).GetVector("_Dir").y, 2);
    CommandList::RemoveAll(*camera);
    Frame();
    EXPECT_TRUE(Shader::Globals().empty());
}

TEST_F(PictureTest, ASkinIsSeenWhereItsBonesAre) {
    auto skin = Put<SkinnedMeshRenderer>({100, 0, 0});
    skin->sharedMesh = Mesh::Shape("box")->Copy();
    skin->sharedMaterial(Load<Material>("unlit:red"));
    skin->sharedMesh->boneWeights.assign(skin->sharedMesh->vertices().size(), {.weight0 = 1});
    skin->bones = {CreateObject("Bone")->transform};
    skin->bones[0]->position({2, 1, 0});
    Look();
    EXPECT_EQ(At(2, 1), "r");
    EXPECT_EQ(skin->bounds().max(), Vector3(2.5f, 1.5f, 0.5f));
}

TEST_F(PictureTest, CanvasesClipAndMask) {
    static Ref<Camera> through;
    through = nullptr;
    Shape("shape:quad", "unlit:red", {0, 0, -5});
    PaintCanvases = [](CanvasBatches& all) {
        auto batch = std::make_shared<CanvasBatch>();
        all.push_back(batch);
        auto& c = *batch;
        c.camera = through;
        if (through) c.place = Matrix4::TRS({-5, -5, 0}, {}, Vector3::one / 20);  // where the pixels were, behind the red quad
        c.AddQuad({80, 80, 40, 40}, Color::blue);
        c.PushClip({0, 0, 40, 40});
        c.PushClip({20, 20, 100, 100});
        c.AddQuad({0, 0, 100, 100}, Color::green);  // only (20, 20) to (40, 40) is left
        c.PopClip();
        c.PopClip();
        const Color hint(1, 1, 1, 1 / 255.f);
        const CanvasVertex corners[] = {
            {{100, 0}, {0, 0}, hint}, {{100, 60}, {0, 1}, hint}, {{160, 60}, {1, 1}, hint}, {{160, 0}, {1, 0}, hint}};
        const uint32_t triangles[] = {0, 1, 2, 0, 2, 3};
        c.PushMask(corners, triangles, Load<Sprite>("sprite:circle")->texture, false);
        c.AddQuad({100, 0, 100, 100}, Color::white);
        const CanvasVertex above[] = {{{130, 160}, {}}, {{130, 180}, {}}, {{150, 180}, {}}, {{150, 160}, {}}};
        c.Add(above, triangles, {}, {}, false);
        c.PopMask();
        c.AddQuad({180, 0, 20, 20}, Color::red);  // after the mask
    };
    auto Pixel = [&](int x, int y) { return At(float(x - 100) / 20, float(y - 100) / 20); };
    for (auto c : {Ref<Camera>(), camera}) {
        through = c;
        Look();
        EXPECT_EQ(Pixel(100, 100), c ? "r" : "b");
        EXPECT_EQ(Pixel(30, 30) + Pixel(10, 30) + Pixel(30, 50), "g");
        EXPECT_EQ(Pixel(130, 30) + Pixel(103, 3) + Pixel(170, 30), "rgb");
        EXPECT_EQ(Pixel(190, 10) + Pixel(140, 170), "rrgb");
    }
    through = nullptr;
}

TEST_F(PictureTest, CamerasDrawIntoTextures) {
    auto inner = CreateObject("Inner")->AddComponent<Camera>();
    inner->clearFlags = ClearFlags::SolidColor;
    inner->backgroundColor = Color::red;
    inner->depth = -1;
    inner->cullingMask = 0;
    inner->targetTexture = RenderTexture::Create(32, 16);
    EXPECT_EQ(inner->aspect(), 2);
    auto screen = Shape("shape:quad", "unlit:white", {0, 0, 0});
    screen->material()->mainTexture(inner->targetTexture);
    ASSERT_TRUE(ShowPictures(Pictures::OffScreen));
    Frame();
    Look();
    EXPECT_EQ(At(0, 0), "r");
    RenderTexture::active = inner->targetTexture;
    auto read = Texture::Create(32, 16);
    read->ReadPixels({0, 0, 32, 16});
    EXPECT_EQ(read->GetPixel(5, 5), Color::red);
    camera->backgroundColor = Color::clear;
    Frame();
    Blit({}, inner->targetTexture);
    read->ReadPixels({0, 0, 32, 16});
    EXPECT_EQ(read->GetPixel(5, 5), Color::black);  // the screen's copy isn't see-through
    screen->material()->shaderName("Unlit/Transparent");
    auto hero = Shape("shape:quad", "unlit:white", {0, 0, 1});
    hero->object->layer = 1;
    camera->cullingMask = ~(inner->cullingMask = 2);
    inner->backgroundColor = {1, 0, 0, 0};
    for (const char* look : {"glass:#ffffff99", "unlit:#ffffff00"}) {  // as bright as on the screen itself
        hero->sharedMaterial(Load<Material>(look));
        Frame();
        Look();
        EXPECT_EQ(At(0, 0), "rgb") << look;
    }
    inner->enabled(false);
    auto cloud = Texture::Create(1, 1);
    cloud->SetPixels({{0.6f, 0.6f, 0.6f, 0.7f}});
    Blit(cloud, inner->targetTexture);
    Frame();
    Look();
    EXPECT_EQ(At(0, 0), "");  // no camera's background is in it
    RenderTexture::active = nullptr;
}

namespace {
struct Drawn : Component {
    int frames = 0;
    void OnPreRender() override { ++frames; }
};
}
DESCRIBE(Drawn, Component) {}

namespace {
struct Followed : Component {
    Ref<Transform> follower;
    void FixedUpdate() override { transform->Translate({2, 0, 0}); }
    void LateUpdate() override { follower->position(transform->position() - Vector3{0, 0, 10}); }
};
}
DESCRIBE(Followed, Component) {}

TEST_F(PictureTest, ASinglePictureShowsWhatStepsMoveWhereTheCameraHasSeenIt) {
    Shape("shape:quad", "unlit:white", {})->object->AddComponent<Followed>()->follower = camera->transform;
    for (int i = 0; i < 12; ++i) {
        Frame();
        Look();
        EXPECT_EQ(At(0, 0), "rgb");
    }
}

TEST_F(PictureTest, AHeldGuestIsDrawnAgainOnlyWhenTheAppsCanvasesChange) {
    static Color box;
    static int mask;
    box = Color::red;
    mask = 0;
    PaintCanvases = [](CanvasBatches& all) {
        auto batch = std::make_shared<CanvasBatch>();
        batch->AddQuad({0, 0, 50, 50}, box);
        batch->draws.Last().mask = mask;
        all.push_back(batch);
    };
    DestroyNow(camera->object);
    Guest::Enter();
    auto drawn = CreateObject("Its camera")->AddComponent<Drawn>();
    drawn->object->AddComponent<Camera>();
    ASSERT_TRUE(ShowPictures(Pictures::OffScreen));
    auto FramesDrawn = [&] {
        const int before = drawn->frames;
        Frame();
        Frame();
        Frame();
        return drawn->frames - before;
    };
    EXPECT_EQ(FramesDrawn(), 3);
    Guest::Hold(true);
    EXPECT_EQ(FramesDrawn(), 1);  // as it stands
    box = Color::blue;
    EXPECT_EQ(FramesDrawn(), 1);
    Look();
    EXPECT_EQ(At(-4, -4), "b");
    mask = -1;
    EXPECT_EQ(FramesDrawn(), 1);
    Guest::Hold(false);
    EXPECT_EQ(FramesDrawn(), 3);
}

// ---- shaders from content ------------------------------------------------------------------------------------------------------

namespace {
struct ImageStep : Component {  // draws what its camera has drawn through a pass, so often
    Ref<Material> material;
    int pass = -1, times = 1;
    Ref<Camera> before;  // draws first
    void OnRenderImage(Ref<RenderTexture> from, Ref<RenderTexture> to) override {
        if (before) before->Render();
        for (int i = 0; i < times; ++i) Blit(from, to, material, pass);
    }
};
struct OpaqueStep : ImageStep {
    void OnRenderOpaqueImage(Ref<RenderTexture> from, Ref<RenderTexture> to) override { Blit(from, to, material, pass); }
};
}
DESCRIBE(ImageStep, Component) {}
DESCRIBE(OpaqueStep, ImageStep) {}

static Ref<Material> Written(const char* program) {
    return Material::Create(As<Shader>(MakeAsset(program, classOf<Shader>, "own.shader")));
}

TEST_F(PictureTest, AStepRunsThePassesThatItNames) {
    camera->backgroundColor = Color::blue;
    auto step = camera->object->AddComponent<ImageStep>();
    step->material = Written(R"(
uniform vec4 _Own = vec4(1, 0, 0, 1);
uniform vec4 _Free;
#pass
void main() { result = _Own; }
#pass add
void main() {
#ifdef LOUD
    result = vec4(1.0);
#else
    result = _Free;
#endif
}
#pass
void main() { result = texture(_MainTex, uv).bgra; })");
    auto Shown = [&](int pass) {
        step->pass = pass;
        Look();
        return At(0, 0);
    };
    Shader::Globals().SetColor("_Free", Color::green);
    EXPECT_EQ(Shown(0) + "," + Shown(1) + "," + Shown(2) + "," + Shown(3) + "," + Shown(-1), "r,gb,r,b,r");
    step->material->SetColor("_Own", Color::green);
    step->material->SetColor("_Free", Color::red);
    EXPECT_EQ(Shown(0) + "," + Shown(1), "g,rb");
    step->material->EnableKeyword("LOUD");
    EXPECT_EQ(Shown(1), "rgb");
    step->times = 0;
    EXPECT_EQ(Shown(0), "b");  // one that draws nothing leaves the picture
    Shader::Globals() = {};
}

TEST_F(PictureTest, ACopyThatFadesKeepsItsColours) {
    Shape("shape:quad", "unlit:#999999", {0, 0, 0})->object->layer = 1;
    camera->cullingMask = ~2;
    auto inner = CreateObject("Inner")->AddComponent<Camera>();
    inner->cullingMask = 2;
    inner->clearFlags = ClearFlags::SolidColor;
    inner->targetTexture = RenderTexture::Create(32, 32);
    inner->transform->position({0, 0, -0.5f});
    auto copy = RenderTexture::Create(32, 32);
    auto screen = Shape("shape:quad", "glass:white", {0, 0, 0});
    screen->material()->mainTexture(copy);
    ASSERT_TRUE(ShowPictures(Pictures::OffScreen));
    auto faded = Written("void main() { result = vec4(texture(_MainTex, uv).rgb, 0.8); }");
    for (auto& [behind, with] : {std::pair(Color(1, 0, 0, 0), Load<Material>("glass:#ffffffcc")), {Color::red, faded}}) {
        inner->backgroundColor = behind;
        Frame();
        Blit(inner->targetTexture, copy, with);
        Frame();
        Look();
        EXPECT_EQ(At(0, 0), "") << behind.a;
    }
}

TEST_F(PictureTest, AStepMayLetAnotherCameraDrawWithStepsOfItsOwn) {
    camera->backgroundColor = Color::blue;
    auto inner = CreateObject("Inner")->AddComponent<Camera>();
    inner->enabled(false);
    inner->targetTexture = RenderTexture::Create(32, 32);
    auto copy = Written("void main() { result = texture(_MainTex, uv); }");
    inner->object->AddComponent<ImageStep>()->material = copy;
    auto step = camera->object->AddComponent<ImageStep>();
    step->material = copy;
    step->before = inner;
    Look();
    EXPECT_EQ(At(0, 0), "b");
}

TEST_F(PictureTest, AFaultyProgramIsToldOnceAndThePictureDrawnWithoutIt) {
    std::vector<std::string> errors;
    const int listener = AddLogListener([&](LogLevel level, std::string_view text) {
        if (level == LogLevel::Error) errors.emplace_back(text);
    });
    camera->backgroundColor = Color::blue;
    auto step = camera->object->AddComponent<ImageStep>();
    step->material = Written("#pass\nvoid main() { result = vec4(1.0); }\n#pass\nvoid main() {\n    result = vec4(nothing);\n}\n");
    Shape("shape:quad", "unlit:red", {})->sharedMaterial(step->material);
    Look();
    Look();
    EXPECT_EQ(At(3, 3), "b");
    EXPECT_THAT(errors, testing::ElementsAre(testing::StartsWith("own.shader:5: ")));
    errors.clear();
    EXPECT_THROW(Written("void main() {}\nuniform float _A = x;"), Error);
    RemoveLogListener(listener);
}

TEST_F(PictureTest, SomeStepsComeBeforeWhatIsSeeThroughAndKnowHowFarThingsAre) {
    Shape("shape:quad", "unlit:white", {0, 0, 2})->transform->localScale({4, 4, 1});
    Shape("shape:quad", "unlit:white", {-1, 0, -5});
    Shape("shape:quad", "glass:#0000ffff", {0, 1, -6});
    auto step = camera->object->AddComponent<OpaqueStep>();
    step->times = 0;
    step->material = Written(R"(void main() {
    float far = Depth(uv);
    result = vec4(far < 6.0 ? 1.0 : 0.0, far > 11.9 && far < 12.1 && distance(World(uv).z, 2.0) < 0.1 && Normal(uv).z < -0.9 ? 1.0 : 0.0, 0.0, 1.0);
})");
    camera->depthTextureMode = 1;
    Look();
    EXPECT_EQ(At(-1, 0) + "," + At(1, 0) + "," + At(0, 1) + "," + At(4, 4), "r,g,b,");
    camera->depthTextureMode = 0;  // nobody asked it
    Look();
    EXPECT_EQ(At(-1, 0) + "," + At(1, 0) + "," + At(0, 1), ",,b");
}

TEST_F(PictureTest, ASurfaceIsDrawnByItsShader) {
    auto quad = Shape("shape:quad", "unlit:white", {});
    quad->transform->localScale({4, 4, 1});
    quad->sharedMaterial(
        Written("\ufeffuniform float _Edge = 0.5;\n#pass blend\nvoid main() { result = vec4(uv, 1.0, step(_Edge, uv.x)) * color; }"));
    Look();
    EXPECT_EQ(At(-1, 1) + "," + At(1, 1) + "," + At(1, -1), ",rgb,rb");
    PropertyBlock block;
    block.SetFloat("_Edge", 0);
    block.SetFloatArray("_Row", {0, 0, 1});
    quad->SetPropertyBlock(block);
    Look();
    EXPECT_EQ(At(-1, 1), "gb");
    quad->sharedMaterial(Written("uniform float _Row[4];\nvoid main() { result = vec4(_Row[int(uv.x * 4.0)]); }"));
    Look();
    EXPECT_EQ(At(-0.5f, 0) + "," + At(0.5f, 0) + "," + At(1.5f, 0), ",rgb,");
    quad->sharedMaterial(
        Written("#pass\nvoid main() { result = vec4(1, 0, 0, 1); }\n#pass add\nvoid main() { result = vec4(0, 0, 1, 1); }"));
    Look();
    EXPECT_EQ(At(0, 0), "rb");
    quad->sharedMaterial(Written("uniform vec4 _Row[2];\nvoid main() { result = vec4(_Row[0][int(uv.x * 4.0)]); }"));  // four at a time
    Look();
    EXPECT_EQ(At(-0.5f, 0) + "," + At(0.5f, 0) + "," + At(1.5f, 0), ",rgb,");
}

TEST_F(PictureTest, ARenderTextureKeepsItsPictureAndTheDrawingGoesOnAroundIt) {
    auto texture = RenderTexture::Create(32, 32, 0);
    auto screen = Shape("shape:quad", "unlit:white", {-3, 0, -1});
    screen->material()->mainTexture(texture);  // nobody has drawn into it yet
    Shape("shape:quad", "unlit:red", {0, 0, 0});
    ASSERT_TRUE(ShowPictures(Pictures::OffScreen));
    Frame();
    Look();
    EXPECT_EQ(At(0, 0) + "," + At(-3, 0), "r,");
    texture->Clear(Color::green);
    screen->enabled(false);
    for (int i = 0; i < 500; ++i) Frame();
    screen->enabled(true);
    auto over = CreateObject("Over")->AddComponent<Camera>();  // wants depths, which it didn't have
    over->clearFlags = ClearFlags::Nothing;
    over->cullingMask = 0;
    over->depth = -1;
    over->targetTexture = texture;
    Frame();
    Look();
    EXPECT_EQ(At(0, 0) + "," + At(-3, 0), "r,g");
    texture->Release();
    Frame();
    Look();
    EXPECT_EQ(At(0, 0) + "," + At(-3, 0), "r,");
}

TEST_F(PictureTest, EveryDevicesScreenCountsTheSamePixelsAndIsDrawnInItsOwn) {
    camera->backgroundColor = Color::red;
    ASSERT_TRUE(ShowPictures(Pictures::OffScreen));
    for (auto [w, h, width, height] :
         {std::tuple(72, 160, 1080, 2400), {144, 320, 1080, 2400}, {256, 192, 1440, 1080}, {91, 117, 1080, 1389}}) {
        Screen::SetDevice(w, h);
        EXPECT_EQ(std::pair(Screen::width, Screen::height), std::pair(width, height));
        Look();
        EXPECT_EQ(std::pair(picture->width(), picture->height()), std::pair(w, h));
        const auto read = Texture::Create(width, height);
        Frame();
        read->ReadPixels({0, 0, float(width), float(height)});
        EXPECT_EQ(std::ranges::count(read->pixels, read->pixels[0]), width * height);
    }
}
