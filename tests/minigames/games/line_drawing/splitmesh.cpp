#include "engine/math/random.h"
#include "minigames/games/line_drawing/splitmesh/SplitInput.h"
#include "tests/minigames/games/GameTest.h"

using namespace SplitMesh;

namespace {

struct SplitMeshTest : GameTest {
    Ref<SpiltManager> manager;
    std::string result;

    // A square of 4 by 4 in the middle of the screen.
    void Open(int cuts, int pieces, int level = 2) {
        const auto fixtures = FolderSource("tests/minigames/games/line_drawing");
        AddAssetSource(fixtures);
        if (manager) DestroyNow(manager->object);
        manager = Instantiate(Load<Template>("splitmesh.prefab"))->GetComponent<SpiltManager>();
        RemoveAssetSource(fixtures);
        manager->levelSprte = {Sprite::Create(manager->black->texture, {0, 0, 4, 4}, {0.5f, 0.5f}, 1)};
        manager->levelSprte[0]->name("square");
        manager->InitGameData("square", cuts, pieces, level);
        CreateMesh::CreateSpriteMesh(manager->object, manager->transform->Find("Pieces"));
        result = "none";
        manager->winCallBack = [this] { result = manager->perfectBg->activeSelf() ? "perfect" : "won"; };
        manager->lossCallBack = [this] { result = manager->lossTips->text(); };
        Frame();
    }
    void Stroke(Vector2 from, Vector2 to) {
        for (auto [phase, at] : {std::pair(TouchPhase::Began, from), {TouchPhase::Moved, to}, {TouchPhase::Ended, to}}) {
            Input::FeedTouch(0, phase, Vector2(540, 960) + at * 100);
            Frame();
        }
        RunFor(0.25);
    }
    List<Ref<SplitObject>> Pieces() { return manager->meshObjParent->GetComponentsInChildren<SplitObject>(); }
    void CutAll(Plane plane) {
        for (auto& piece : Pieces()) piece->Split(plane);
        Frame();
    }
    Ref<SplitObject> Cube() {
        Open(1, 2);
        Pieces()[0]->UpdateMesh({MeshInfo(Mesh::Shape("box"))});
        return Pieces()[0];
    }
};

}

TEST_F(SplitMeshTest, StrokesAreJudgedByThePiecesThatTheyMake) {
    const struct {
        int cuts, pieces;
        std::vector<std::pair<Vector2, Vector2>> strokes;
        const char* result;
    } cases[] = {
        {1, 2, {{{-5, 0}, {5, 0}}, {{0, -5}, {0, 5}}}, "perfect"},  // the second is one too many
        {1, 2, {{{-5, 0.16f}, {5, 0.16f}}}, "won"},
        {1, 2, {{{-5, 0.24f}, {5, 0.24f}}}, "面积差距太大了！"},
        {1, 3, {{{-5, 0}, {5, 0}}}, "块数不符合要求！"},
        {2, 4, {{{-5, 0}, {5, 0}}, {{0, 6}, {0, -6}}}, "perfect"},  // more pieces than markers
        {1, 2, {{{0, 0}, {5, 0}}, {{-5, 0}, {1, 0}}, {{-5, 3}, {5, 3}}}, "none"},
    };
    for (auto& [cuts, pieces, strokes, expected] : cases) {
        Open(cuts, pieces);
        for (auto [from, to] : strokes) Stroke(from, to);
        RunFor(2);
        EXPECT_EQ(result, expected);
    }
}

TEST_F(SplitMeshTest, TheGuideShowsOnceAndTheHalvesDriftApart) {
    for (size_t pieces : {1u, 2u}) {
        Open(1, 2, 1);
        Stroke({5, 1}, {-5, 1});
        EXPECT_EQ(Pieces().size(), pieces);
    }
    for (auto& piece : Pieces()) EXPECT_NEAR(piece->transform->position().y, piece->area < 8 ? 0.19f : -0.19f, 0.02f);
    RunFor(1);
    List<std::string> labels;
    for (auto& label : manager->GetComponentsInChildren<Text>()) labels.Add(label->text());
    EXPECT_THAT(labels, testing::UnorderedElementsAre("25%", "75%"));

    auto drawn = FindComponent<DrawLineUseImage>();
    manager->isLineOk = true;
    drawn->StartRoutine(drawn->ShowLine());
    RunFor(0.3);
    const auto line = As<RectTransform>(Find("LineObj")->transform);
    EXPECT_EQ(line->sizeDelta(), Vector2(1000, 22));
    EXPECT_LT(Vector2::Distance(line->localPosition(), {500, 100}), 1);

    Pieces()[0]->transform->position({0, 2, 0});  // back under the stroke
    Pieces()[1]->transform->position({0, 2, 0});
    auto input = FindComponent<SplitInput>();
    input->StartRoutine(input->CutSprite());
    Frame();
    EXPECT_EQ(Pieces().size(), 3u);
}

TEST_F(SplitMeshTest, UnderRandomCutsThePiecesAddUpToTheWhole) {
    for (int round = 0; round < 10; ++round) {
        const bool solid = round % 2;
        solid ? void(Cube()) : Open(1, 2);
        for (int cut = 0; cut < 4; ++cut)
            CutAll(Plane(solid ? Random::OnUnitSphere() : Vector3(Random::InsideUnitCircle()), Random::InsideUnitSphere() * 0.4f));
        float sum = 0;
        for (auto& piece : Pieces()) sum += solid ? MeshExtend::GetVolume(piece->transform) : piece->area / manager->allArea;
        EXPECT_NEAR(sum, 1, solid ? 0.005 : 0.001) << round;
    }
}

TEST_F(SplitMeshTest, LoosePointsBecomeACap) {
    auto cube = Cube();
    cube->uvRange = {0.5f, 0, 0.5f, 1};
    const Vector3 a{-0.5f, -0.5f}, b{0.5f, -0.5f}, c{0.5f, 0.5f}, d{-0.5f, 0.5f};
    const MeshInfo cap = cube->FillCutEdges({a, b, d, b, c}, {}, Vector3::back);
    EXPECT_THAT(cap.vertices, ElementsAre(a, b, c, d));
    EXPECT_THAT(cap.uvs, ElementsAre(Vector2(0.5f, 0), Vector2(1, 0), Vector2(1, 1), Vector2(0.5f, 1)));
    EXPECT_THROW(cube->FillCutEdges({a, b}, {}, Vector3::back), Error);
}
