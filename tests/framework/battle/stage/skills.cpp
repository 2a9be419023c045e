#include "engine/animation/camera-rig.h"
#include "framework/battle/effects/ParticleSystemDriver.h"
#include "framework/battle/stage/CameraRigController.h"
#include "framework/battle/timeline/BattleTracks.h"
#include "tests/framework/battle/stage/FieldTest.h"

using Skills = FieldTest;

// Without those that wait in the pool.
static int SceneObjects() {
    return int(std::ranges::count_if(FindAllComponents<Transform>(true), [](auto& t) { return t->root()->name() != "BattleObjectPool"; }));
}

// Every skill of the content, at any frame rate, left alone or cut off by the next in any frame.
TEST_F(Skills, SendEachEventOnceAndLeaveTheStageAsItWas) {
    Dravo::Base::BattleObjectPool::GetPrefabPool()->SetActive(PoolType::ParticleSystemDriver, true);
    ParticleExtraDriver::Instance();
    Frames(1);
    const int objects = SceneObjects();
    for (auto& path : FindFiles("art/skill/")) {
        if (!path.ends_with(".playable") || path.ends_with("lude.playable")) continue;
        for (int round = 0; round < 12; ++round) {
            Time::Drive(1. / std::array{2, 7, 30, 240}[round % 4]);
            const double cutAt = round < 4 ? 9 : Random::Range(0.f, 2.f);
            SCOPED_TRACE(Format("{} at {} s a frame, cut at {}", path, Time::driven(), cutAt));
            const List<ActorIds> hits{{6, 7}, {8}};
            Texts wanted;
            for (auto& track : Cast(1, path, hits)->tracks)
                if (auto events = As<EventTrack>(track); events && events->segment < hits.count())
                    for (auto& clip : events->clips) {
                        const auto& event = As<EventClip>(clip.asset)->template_;
                        wanted.push_back(event.eventName + event.param);
                    }
            RunFor(cutAt, [&] { return !DirectorAt(1)->IsPlaying(); });
            Cast(1, "art/skill/revive.playable", {});
            Time::Drive(0.1);
            RunFor(3);

            EXPECT_THAT(Heard(), testing::UnorderedElementsAreArray(wanted));
            EXPECT_EQ(SceneObjects(), objects);
            EXPECT_EQ(Time::timeScale(), 1);
            EXPECT_EQ(player->hub->CameraBrain->activeCamera(), player->cameraRigController->idleVC);
            EXPECT_EQ(CardAt(1)->transform->position(), Vector3(0, 0, -2.4f));
            EXPECT_EQ(CardAt(1)->transform->worldScale(), Vector3::one * CardAt(1)->config->size);
            EXPECT_EQ(CardAt(1)->animator->speed, 1);
            EXPECT_TRUE(CardAt(4)->object->active());
        }
    }
}

TEST_F(Skills, AnEffectOutOfThePoolStandsAsItWasMade) {
    Dravo::Base::BattleObjectPool::GetPrefabPool()->SetActive(PoolType::ParticleSystemDriver, true);
    const auto effect =
        ParseTemplate(R"({"at": [0, 1, 0], "turn": [0, 30, 0], "ParticleSystem": {}, "children": [{"name": "Haze", "layer": 9}]})", "test");
    const auto turned = CreateObject("Turned")->transform;
    turned->localEulerAngles({0, 90, 0});
    turned->object->layer = 5;
    for (int use = 0; use < 2; ++use) {
        ParticleSystemDriver driver(effect, ParticleSystemDriver::NoMask);
        EXPECT_EQ(driver.instance->transform->position(), Vector3::up);
        EXPECT_EQ(driver.instance->layer, 0);
        EXPECT_EQ(driver.instance->transform->Find("Haze")->object->layer, 9);
        EXPECT_NEAR(driver.instance->transform->eulerAngles().y, 30, 0.01f);
        driver.Attach(turned, Vector3::one);
        driver.Play();
        driver.Clear();
        EXPECT_TRUE(driver.particleSystem->isStopped());
        driver.Destroy();
    }
}

TEST_F(Skills, ABlowRunsUpToItsTarget) {
    Time::Drive(1 / 60.);
    Cast(6, "art/skill/blow.playable", {{1}});
    RunFor(2, [] { return !heard.empty(); });
    const Vector3 way = Node(1)->transform->position() - CardAt(6)->transform->position();
    EXPECT_NEAR(way.length(), 1.7f, 0.01f);
    EXPECT_LT(Vector3::Angle(CardAt(6)->transform->forward(), way), 2);
}

TEST_F(Skills, WhoSetsOutFromWhereHeIsComesBackTurned) {
    Time::Drive(1 / 60.);
    Cast(6, R"({"AnimationTriggerTrack": {"clips": [{"duration": 3, "boolConfig": [["CanMove", true]]}]}})", {{1}});
    RunFor(2.5);
    EXPECT_EQ(CardAt(6)->transform->localPosition(), Vector3::zero);
    EXPECT_NE(CardAt(6)->transform->localRotation(), Quaternion());
    player->roles[6]->Reset();
    Frames(3);
    EXPECT_EQ(CardAt(6)->transform->localRotation(), Quaternion());
}

TEST_F(Skills, WhoIsCutOffOnTheWayStandsAtHomeAgain) {
    Time::Drive(1 / 60.);
    const std::function<void()> ends[] = {[&] { player->hub->actorManager->NotifyBattleEnd(); }, [&] { player->roles[6]->Reset(); },
                                          [&] { Cast(6, "art/skill/die.playable", {}); }};
    for (auto& end : ends) {
        Cast(6, "art/skill/blow.playable", {{1}});
        RunFor(0.3);
        const Vector3 home = Node(6)->transform->position();
        EXPECT_GT((CardAt(6)->transform->position() - home).length(), 0.5f);
        DirectorAt(6)->Stop();
        end();
        Frames(3);
        EXPECT_EQ(CardAt(6)->transform->position(), home);
        EXPECT_EQ(CardAt(6)->transform->localRotation(), Quaternion());
        player->roles[6]->Reset();
        Frames(3);
    }
}

TEST_F(Skills, WhoIsCutOffOnTheWayBackStandsOnItsNode) {
    Cast(7, R"({"MoveAttackTrack": {"clips": [{"moveAttackConfig": {"moveType": "Backward"}}]},
                "TransformAnimationTrack": {"clips": [{"clip": {"curves": {"position": {"x": [[0, 0], [1, 1]]}}}}]}})",
         {{1}});
    RunFor(0.5);
    DirectorAt(7)->Stop();
    EXPECT_EQ(CardAt(7)->transform->localPosition(), Vector3::zero);
}

TEST_F(Skills, ASkillWithoutTargetsTurnsNobodyElse) {
    Cast(1, "art/skill/bolt.playable", {{8}});
    RunFor(3);
    Cast(4, "art/skill/bolt.playable", {});
    Frames(2);
    EXPECT_EQ(CardAt(1)->transform->localRotation(), Quaternion());
}

TEST_F(Skills, AHandlerMayCastTheSameSkillForAnotherActor) {
    player->internalHandlers["OnHit"] = [&](std::string, Ref<Episode> episode, Ref<Object>) {
        const auto caster = As<EpisodeAction>(episode)->caster;
        heard.push_back(Format("hit by {}", caster));
        if (caster == 1) {
            DirectorAt(1)->Stop();
            Cast(6, "art/skill/bolt.playable", {{1}});
        }
    };
    Cast(1, "art/skill/bolt.playable", {{6}});
    RunFor(3);
    EXPECT_THAT(Heard(), ElementsAre("hit by 1", "OnNext", "hit by 6", "OnNext"));
}

TEST_F(Skills, UnknownTargetsAreLoggedAndLeftOut) {
    Cast(1, R"({"SpriteColorTrack": {"bindingStamp": "Binding_Dest", "clips": [{"destColor": "red"}]},
                "SpriteColorTrack": {"bindingStamp": "Binding_Dest", "segment": 1, "clips": [{"destColor": "blue"}]}})",
         {{42, 7}, {}});
    RunFor(2);
    EXPECT_THAT(Errors(), ElementsAre("Get target Error >>> 42"));
    EXPECT_EQ(CardAt(7)->meshes[0]->sharedMaterial()->color(), Color::red);
    EXPECT_EQ(CardAt(1)->meshes[0]->sharedMaterial()->color(), Color::white);
}

TEST_F(Skills, SlowMotionGivesWayUnlessItCutsIn) {
    const struct {
        float game;
        const char* second;
        float during;
    } cases[] = {{1, "false", 0.5f}, {1, "true", 0.25f}, {2, "false", 2}, {2, "true", 0.5f}};
    for (auto [game, cutsIn, during] : cases) {
        Dravo::Script::TSControllerManeger::Instance()->SetTimeScaleByGame(game);
        Cast(1,
             std::string(R"({"TimeScaleTrack": {"clips": [{"timeScale": 0.5}, {"start": 0.1, "timeScale": 0.25, "isCutDownOther": )") +
                 cutsIn + "}]}}",
             {});
        Frames(5);
        EXPECT_EQ(Time::timeScale(), during);
        RunFor(6);
        EXPECT_EQ(Time::timeScale(), game);
    }
}

TEST_F(Skills, SpeedClipsGiveBackTheFirstSpeed) {
    Cast(1, R"({"AnimationSpeedTrack": {"clips": [{"speed": 2}, {"start": 1, "speed": 3}]},
                "AnimationSpeedTrack": {"clips": [{"start": 1.2, "duration": 0.2, "speed": 4}]}})",
         {});
    RunFor(1.5);
    EXPECT_EQ(CardAt(1)->animator->speed, 3);
    RunFor(1);
    EXPECT_EQ(CardAt(1)->animator->speed, 1);
}

TEST_F(Skills, ACloseUpHidesTheOthersAndRaisesNoDead) {
    player->roles[8]->NotifyDead();
    Cast(1, "art/skill/finisher.playable", {{7}});
    auto shown = [&] {
        std::string ids;
        for (auto& [id, role] : player->roles) ids += role->roleGO->active() ? std::to_string(id) : "";
        return ids;
    };
    Frames(2);
    EXPECT_EQ(shown(), "17");
    EXPECT_EQ(player->hub->CameraBrain->activeCamera(), player->cameraRigController->skillVC);
    Cast(4, "art/skill/finisher.playable", {{6}});  // cuts in
    Frames(2);
    EXPECT_EQ(shown(), "46");
    RunFor(5);
    EXPECT_EQ(shown(), "1467");
}

TEST_F(Skills, OffsetsAreMirroredOnTheFarSide) {
    Cast(7, R"({"TransformAnimationTrack": {"clips": [{"shouldDistinguishNodeFoward": true,
                "clip": {"curves": {"position": {"x": [[0, 1]], "z": [[0, 2]]}}}}]}})",
         {});
    Frames(1);
    EXPECT_EQ(Node(7)->transform->position(), Vector3(1, 0, 1.2f));
}
