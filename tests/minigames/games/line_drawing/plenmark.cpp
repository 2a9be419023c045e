// Whole roads to a win and a loss are in tests/touches/, the cut itself in tests/minigames/kits/mesh-cut.cpp.
#include "engine/draw/renderer.h"
#include "engine/ui/hints.h"
#include "minigames/games/line_drawing/plenmark/BrixEnter.h"
#include "minigames/games/line_drawing/plenmark/BrixScene.h"
#include "tests/minigames/games/GameTest.h"

using namespace Plenmark;
using PlenmarkTest = GameTest;

static Ref<SceneObject> FindLine() { return Find("LastLine(Clone)"); }

TEST_F(PlenmarkTest, TheLevelGoesOnAfterAReset) {
    tq::NativeHost host("Plenmark", 1);
    auto stroke = [&](float height, float seconds) {
        host.Touches(Format("0.1 drag world -2.5 {} 0 to world 2.5 {} 0 in 0.3", height, height));
        host.RunFor(seconds);
    };
    auto sheep = host.entry->gameObj->GetComponent<BrixScene>()->Sheep;
    const Vector3 home = sheep->transform->position();

    stroke(0, 7);  // too thin: the sheep lies in the pit
    EXPECT_THAT(host.messages, ElementsAre(Lost));
    EXPECT_LT(sheep->transform->position().y, home.y - 0.3f);
    host.entry->Reset();
    stroke(0.7f, 0.6f);
    host.entry->Reset();  // before the sheep sets off
    host.RunFor(2);
    EXPECT_NEAR(sheep->transform->position().x, home.x, 0.01f);
    stroke(0.7f, 9);
    EXPECT_THAT(host.messages, ElementsAre(Lost, Won));
}

TEST_F(PlenmarkTest, ASheepThatComesHomeInAPauseHasWonAfterIt) {
    tq::NativeHost host("Plenmark", 1);
    host.Touches("0.1 drag world -2.5 0.7 0 to world 2.5 0.7 0 in 0.3");
    host.RunFor(1);
    host.entry->Pause();
    host.RunFor(9);
    EXPECT_THAT(host.messages, IsEmpty());
    host.entry->Resume();
    host.RunFor(0.1);
    EXPECT_THAT(host.messages, ElementsAre(Won));
}

TEST_F(PlenmarkTest, ASheepThatComesTooHighFallsInSight) {
    tq::NativeHost host("Plenmark", 1);
    host.Touches("0.1 drag world -2.5 0.7 0 to world 2.5 1.4 0 in 0.3");
    host.RunFor(9);
    EXPECT_THAT(host.messages, ElementsAre(Lost));
    EXPECT_LT(host.entry->gameObj->GetComponent<BrixScene>()->Sheep->transform->position().x, 3.3f);
}

TEST_F(PlenmarkTest, TheHintComesBackAfterAStrokeThatCutsNothing) {
    tq::NativeHost host("Plenmark", 1);
    host.Touches("0.1 drag world -3 1 0 to world -1.8 1 0 in 0.3");
    host.RunFor(3);
    EXPECT_EQ(FindComponent<FadesAtTouch>()->GetComponent<CanvasGroup>()->alpha, 1);
}

TEST_F(PlenmarkTest, AResetShowsTheLastLineUntilTheNext) {
    for (int level : {1, 2}) {
        tq::NativeHost host("Plenmark", level);
        host.Touches("0.1 drag world -2.5 1 0 to world 2.5 2 0 in 0.3\n2 drag world -3 1 0 to world -2 1 0 in 0.3");
        host.RunFor(1);
        EXPECT_FALSE(FindLine());
        host.entry->Reset();
        host.RunFor(0.5);
        EXPECT_EQ(bool(FindLine()), level > 1);
        host.RunFor(1.5);
        EXPECT_FALSE(FindLine());
    }
}

// ---- the blades, which no level holds --------------------------------------------------------------------------------------------

namespace {

constexpr const char* Piece = R"({"name": "piece", "MeshFilter": {}, "MeshRenderer": {}, "MeshCollider": {}})";
constexpr const char* BigPiece = R"({"name": "big", "SkinnedMeshRenderer": {}})";

List<std::string> Pieces() {
    List<std::string> names;
    for (auto& renderer : FindAllComponents<Renderer>()) names.Add(renderer->name());
    std::sort(names.begin(), names.end());
    return names;
}

// A blade that looks down, so that the upper side is above it.
template<class T> Ref<T> Place(float height) {
    auto blade = CreateObject("blade");
    blade->transform->SetPlace({0, height, 0}, Quaternion::Euler({90, 0, 0}));
    return blade->AddComponent<T>();
}

}

TEST_F(PlenmarkTest, BladesCutWhatTheyTouched) {
    auto cut = [&]<class T>(Ref<T> blade) {
        for (auto& renderer : FindAllComponents<Renderer>()) DestroyNow(renderer->object);
        auto box =
            Instantiate(ParseTemplate(R"({"name": "box", "box": "red", "BoxCollider": {}, "RigidBody": {"isKinematic": true}})", "test"));
        blade->prefabPart = ParseTemplate(Piece, "test");
        auto trigger = blade->object->template AddComponent<SphereCollider>();
        trigger->radius(5);
        trigger->isTrigger(true);
        RunFor(0.1);
        EXPECT_EQ(blade->target, box);
        Input::FeedKey(Key::H, true);
        Frame();
        Input::FeedKey(Key::H, false);
        Frame();
        DestroyNow(blade->object);
        return Pieces();
    };
    EXPECT_THAT(cut(Place<CutMultiplePartsConcaveAndConcavePolygon>(0.2f)), ElementsAre("piece(Clone)", "piece(Clone)"));
    for (auto& filter : FindAllComponents<MeshFilter>()) {
        EXPECT_EQ(filter->sharedMesh->subMeshCount(), 2);
        EXPECT_NEAR(filter->GetComponent<MeshCollider>()->bounds().size.y,
                    filter->GetComponent<Renderer>()->bounds().center.y > 0 ? 0.3f : 0.7f, 0.05f);
    }
    EXPECT_THAT(cut(Place<CutMultiplePartsConcaveAndConcavePolygon>(2)), ElementsAre("box(Clone)"));
    EXPECT_THAT(cut(Place<CutSimpleConcave>(0.2f)), ElementsAre("bottom", "top"));
    EXPECT_THAT(cut(Place<CutSimpleConcave>(2)), ElementsAre("box(Clone)"));
    EXPECT_THAT(cut(Place<CutSimpleConvex>(0.2f)), ElementsAre("piece(Clone)", "piece(Clone)"));
    EXPECT_THAT(cut(Place<CutSimpleConvex>(2)), ElementsAre("piece(Clone)", "piece(Clone)"));  // one is empty
}

TEST_F(PlenmarkTest, BladesCutAMeshAsItsBonesStand) {
    auto body = [] {
        auto mesh = New<Mesh>();  // a large part and a small one
        mesh->CombineMeshes(
            {{Mesh::Shape("sphere")}, {Mesh::Shape("box"), 0, Matrix4::TRS({3, 0, 0}, Quaternion::identity, Vector3::one)}});
        mesh->RecalculateTangents();
        mesh->boneWeights.assign(size_t(mesh->vertexCount()), {.weight0 = 1});
        mesh->bindposes = {Matrix4()};
        auto object = CreateObject("body");
        auto skin = object->AddComponent<SkinnedMeshRenderer>();
        skin->sharedMesh = mesh;
        skin->bones = {CreateObject("bone", object->transform)->transform};
        skin->bones[0]->position({0, 7, 0});
        return object;
    };
    Instantiate(ParseTemplate(R"({"tag": "MainCamera", "Camera": {}})", "test"));
    auto shown = body()->AddComponent<DrawBones>(), bare = CreateObject("bare")->AddComponent<DrawBones>();
    Frame();
    EXPECT_TRUE(shown && !bare);
    DestroyNow(shown->object);

    auto blade = Place<CutSkeletonIntoSkinned>(7);
    blade->prefabSmallPart = ParseTemplate(Piece, "test");
    blade->prefabBigPart = ParseTemplate(BigPiece, "test");
    blade->target = body();
    blade->Cut();
    Frame();
    EXPECT_THAT(Pieces(), ElementsAre("big(Clone)", "big(Clone)", "piece(Clone)", "piece(Clone)"));
    for (auto& renderer : FindAllComponents<Renderer>()) DestroyNow(renderer->object);

    auto plain = Place<CutSkinnedIntoNonSkinned>(7);
    plain->prefabPart = ParseTemplate(Piece, "test");
    plain->target = CreateObject("around");
    body()->transform->SetParent(plain->target->transform);
    plain->Cut();
    Frame();
    EXPECT_EQ(Pieces().count(), 4);

    plain->target = FindComponent<MeshFilter>()->object;  // has no bones
    EXPECT_THROW(plain->Cut(), Error);
}
