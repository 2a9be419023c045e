#include "minigames/games/casual/kemsavromel/Player.h"
#include "minigames/games/casual/kemsavromel/Screens.h"
#include "minigames/games/casual/kemsavromel/Traps.h"
#include "minigames/games/casual/kemsavromel/Unused.h"
#include "tests/minigames/games/GameTest.h"

using namespace KemSavromel;

class KemSavromelTest : public GameTest {
protected:
    static constexpr const char* Lost = "Finish [false, 0]";

    // The crowd passes a gate of this kind.
    static void Pass(DoorType type, int n) {
        auto gate = Instantiate(Load<Template>("dezororevo/kemsavromel/prefab/track/gate.prefab"), KemSavromel::Run()->transform)
                        ->GetComponent<CollisionDoor>();
        gate->Init(type, n);
        gate->Start();
        gate->OnTriggerEnter(Crowd()->GetComponent<Collider>());
        EXPECT_FALSE(gate->Root->activeSelf());
        DestroyNow(gate->object);
    }
};

TEST_F(KemSavromelTest, GatesChangeHowManyThereAreAndHowOld) {
    tq::NativeHost host("KemSavromel", 1);
    struct Case {
        DoorType type;
        int n, people;
        float years;
    };
    using enum DoorType;
    for (auto& c : std::initializer_list<Case>{{AddPeople, 4, 5, 0},
                                               {MultiplyPeoPle, 1, 10, 0},
                                               {SubPeople, 5, 5, 0},
                                               {DividePeoPle, 2, 3, 0},
                                               {AddYear, 3, 3, 3},
                                               {MultiplyYear, 2, 3, 6},
                                               {AddMonth, 6, 3, 6.5f},
                                               {SubWeek, 26, 3, 6},
                                               {AddDay, 73, 3, 6.2f},
                                               {DivideYear, 1, 3, 3.1f},
                                               {DividePeoPle, 3, 1, 3.1f},
                                               {DividePeoPle, 2, 1, 3.1f}}) {
        Pass(c.type, c.n);
        EXPECT_EQ(Crowd()->BeLedActors.count(), c.people) << EnumName(c.type);
        EXPECT_NEAR(Crowd()->Years(), c.years, 1e-4) << EnumName(c.type);
    }
    EXPECT_THAT(host.results, IsEmpty());
    Pass(SubYear, 4);
    Pass(SubPeople, 1);
    EXPECT_THAT(host.results, ElementsAre(Lost));
}

TEST_F(KemSavromelTest, MembersStandInRings) {
    tq::NativeHost host("KemSavromel", 1);
    Crowd()->AddPeople(19);
    auto Place = [](int i) { return Crowd()->BeLedActors[i]->transform->localPosition(); };
    EXPECT_EQ(Place(1), Vector3(0, 0, 1));
    EXPECT_EQ(Place(2), Vector3(0.8660254f, 0, 0.5f));
    EXPECT_EQ(Place(7), Vector3(0, 0, 2));
    EXPECT_EQ(Place(8), Vector3(1, 0, 1.7320508f));
    EXPECT_EQ(Place(19), Vector3(0, 0, 3));
}

TEST_F(KemSavromelTest, WhomASplitterMakesJoinsTheCrowd) {
    tq::NativeHost host("KemSavromel", 1);
    Crowd()->AddPeople(2);
    auto group = CreateObject("Group", KemSavromel::Run()->transform)->AddComponent<SplitGroup>();
    auto splitter = CreateObject("Splitter", group->transform)->AddComponent<ToSplit>();
    splitter->SplitNum = 3;
    splitter->SplitGroup = group;
    for (int again = 0; again < 2; ++again)
        for (auto& member : List(Crowd()->BeLedActors)) splitter->OnTriggerEnter(member->capsule);
    EXPECT_EQ(Crowd()->BeLedActors.count(), 9);
    Pass(DoorType::SubPeople, 8);
    EXPECT_THAT(host.results, IsEmpty());
}

TEST_F(KemSavromelTest, OnlyTheLastMembersDeathLosesTheRun) {
    tq::NativeHost host("KemSavromel", 1);
    auto member = Crowd()->BeLedActors[0];
    List<Ref<ActorBase>> copies;
    member->Split(1, copies);
    copies[0]->Dead();
    EXPECT_TRUE(member->bLive);
    EXPECT_THAT(host.results, IsEmpty());
    member->Dead();
    EXPECT_THAT(host.results, ElementsAre(Lost));
}

TEST_F(KemSavromelTest, WhatNothingOpensWorks) {
    tq::NativeHost host("KemSavromel", 1);
    auto level = KemSavromel::Run();
    auto screen = CreateObject("Failed", level->transform)->AddComponent<UIFailed>();
    UIManager::Instance()->_uiMap[kem::UIType::UIFailed] = screen->object;
    screen->ResetGame();
    EXPECT_FALSE(screen->object->activeSelf());

    auto stop = CreateObject("Stop", level->transform)->AddComponent<CrowdPoint>();
    stop->Enemies = {Crowd()->BeLedActors[0]};
    Crowd()->bCanMove = false;
    stop->RemoveActor(stop->Enemies[0]);
    EXPECT_TRUE(Crowd()->bCanMove);

    auto scenes = New<SceneData>();
    scenes->sceneList = {{SceneType::NoGap, level->Actor}};
    EXPECT_EQ(scenes->GetScene(SceneType::NoGap), level->Actor);
    EXPECT_FALSE(scenes->GetScene(SceneType::Skeleton));

    KemSavromelEnter::Instance()->DestroyLevel();
    EXPECT_FALSE(KemSavromel::Run());
}

TEST_F(KemSavromelTest, NumbersOverTheHitAreUsedAgain) {
    tq::NativeHost host("KemSavromel", 1);
    auto screen =
        Instantiate(
            ParseTemplate(
                R"({"use": "dezororevo/common/screen", "KemSavromel.Script.UI.UIInscription": {"Text": "dezororevo/common/label.prefab"}})",
                "test"),
            KemSavromel::Run()->transform)
            ->GetComponent<UIInscription>();
    auto sign = CreateObject("sign", KemSavromel::Run()->transform);
    sign->AddComponent<TextMesh>()->text = "hit";
    sign->AddComponent<TextOutline>();
    for (int i = 0; i < 3; ++i) screen->SpawnDamageText(Crowd()->transform);
    host.RunFor(1.2);
    screen->SpawnDamageText(Crowd()->transform);
    EXPECT_EQ(screen->Texts.count(), 3);
    EXPECT_TRUE(screen->Texts[0].Text->active());
    EXPECT_EQ(sign->transform->childCount(), 8);
    EXPECT_EQ(sign->transform->child(7)->GetComponent<TextMesh>()->text, "hit");
}
