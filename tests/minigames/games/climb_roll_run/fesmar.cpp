// Whole roads to a win and a loss are in tests/touches/.
#include "engine/draw/text-mesh.h"
#include "minigames/games/climb_roll_run/fesmar/Hazards.h"
#include "tests/minigames/games/GameTest.h"

using FesmarTest = GameTest;

TEST_F(FesmarTest, ChargeThatWasGivenBackMakesNoJump) {
    tq::NativeHost host("Fesmar", 3);
    host.RunFor(0.1);
    auto figure = FindComponent<Fesmar::Player>();
    for (int i = 0; i < 3; ++i) figure->PullDown();
    for (int i = 0; i < 3; ++i) figure->PullUp();
    figure->PointerUp();
    EXPECT_FALSE(Fesmar::Root()->_startFlag);
    EXPECT_EQ(Fesmar::Root()->camera()->fieldOfView, Fesmar::Root()->_originOrthographic);
}

TEST_F(FesmarTest, ThornsMakeItLetGo) {
    tq::NativeHost host("Fesmar", 2);
    host.Touches("0.5 drag 0.5 0.5 by 0 -0.2\n+1 tap 0.5 0.5\n+0.8 drag 0.5 0.5 by 0 -0.2\n+0.38 tap 0.5 0.5");
    host.RunFor(3.35);
    auto figure = FindComponent<Fesmar::Player>();
    EXPECT_EQ(figure->animState, Fesmar::AnimatorState::Pause);
    host.RunFor(0.4);
    EXPECT_EQ(figure->animState, Fesmar::AnimatorState::Jump);
}

TEST_F(FesmarTest, AFigureKnockedOffIronCanChargeAgain) {
    using enum Fesmar::TriggerType;
    tq::NativeHost host("Fesmar", 2);
    host.RunFor(0.1);
    auto figure = FindComponent<Fesmar::Player>();
    auto plate = FindComponent<Fesmar::Iron>()->transform;
    for (auto& report : List<List<Value>>{{Iron, plate, "Enter"}, {Ball}, {Iron, plate, "Exit", true}, {Wall}}) figure->FootTrigger(report);
    figure->PullDown();
    EXPECT_GT(figure->downProgress, 0);
}

TEST_F(FesmarTest, AWholeSegmentCrumblesAway) {
    tq::NativeHost host("Fesmar", 1);
    auto wall = FindComponent<Fesmar::Wall>();
    wall->BreakAll();
    host.RunFor(6);
    EXPECT_THAT(wall->GetComponentsInChildren<Renderer>(), IsEmpty());
}

TEST_F(FesmarTest, WhatNoLevelUses) {
    tq::NativeHost host("Fesmar", 3);
    auto root = Fesmar::Root();
    root->ShowGuide();
    EXPECT_FALSE(root->guideTrans->object->activeSelf());
    auto sign = root->endTrans->GetComponentInChildren<TextMesh>();
    sign->object->AddComponent<Fesmar::TextType>();
    host.RunFor(0.1);
    EXPECT_EQ(sign->text, "Level");

    auto figure = root->GetPlayer()->GetComponent<Fesmar::Player>();
    figure->FootTrigger({Fesmar::TriggerType::Iron, FindComponent<Fesmar::Iron>()->transform, "Enter"});
    figure->FootTrigger({Fesmar::TriggerType::Ice});
    EXPECT_FALSE(figure->IronFlag);
    host.RunFor(0.3);
    const Vector3 place = figure->transform->position();
    figure->FootTrigger({Fesmar::TriggerType::ParallelBars, false, FindComponent<Fesmar::ParallelBars>()->transform});
    host.RunFor(0.3);
    EXPECT_EQ(figure->transform->position(), place);  // bars whose ride is over only hold it
}

TEST_F(FesmarTest, TheCameraKeepsItsFrozenAxisAndComesBackFromAShake) {
    tq::NativeHost host("Fesmar", 1);
    host.RunFor(0.1);
    auto camera = Fesmar::FixedFollowCamera::Ins();
    Fesmar::Root()->player->Translate({3, 2, 0}, true);
    host.RunFor(3);
    const Vector3 rest = camera->transform->position();
    EXPECT_LT(Vector3::Distance(rest, camera->startPosition + Vector3::up * 2), 0.01f);
    camera->SetTarget({});
    camera->ShakeCam(false);
    host.Frame();
    EXPECT_NE(camera->transform->position(), rest);
    host.RunFor(0.1);
    EXPECT_EQ(camera->transform->position(), rest);
    camera->ResetPosition();
    EXPECT_EQ(camera->transform->position(), camera->startPosition);
}
