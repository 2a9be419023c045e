// Whole roads to a win and a loss are in tests/touches/.
#include "engine/data/preferences.h"
#include "engine/physics/ragdoll.h"
#include "minigames/games/component_games/vopallestro/Cubes.h"
#include "minigames/games/component_games/vopallestro/Fighter.h"
#include "minigames/games/component_games/vopallestro/ProgressMgr.h"
#include "tests/minigames/games/GameTest.h"

namespace DezoroRevo::VoPallestro {

using VoPallestroTest = GameTest;
static Ref<TrelmLevelMgr> Levels() { return TrelmGame::GetMgr<TrelmLevelMgr>(); }

TEST_F(VoPallestroTest, TheFirstDecisiveDeathSettlesADuel) {
    tq::NativeHost host("VoPallestro", 1);
    host.RunFor(0.5);
    const auto lost = Levels()->curLevel;
    lost->player->Dead();
    lost->enemys[0]->Dead();
    host.RunFor(2.2);
    EXPECT_THAT(host.results, ElementsAre(Lost));
    EXPECT_EQ(Time::timeScale(), 1);

    host.entry->Reset();
    host.RunFor(0.5);
    EXPECT_FALSE(lost);
    for (int part = 1; part <= 2; ++part) {
        EXPECT_EQ(Levels()->curLevelPartIndex, part);
        const auto duel = Levels()->curLevel;
        for (auto& enemy : duel->enemys) enemy->Dead();
        duel->player->Dead();
        host.RunFor(2.2);
    }
    EXPECT_THAT(host.results, ElementsAre(Lost, Won));
    TrelmGame::Instance()->ForceLose();
    EXPECT_EQ(TrelmGame::GetMgr<ProgressMgr>()->state(), "fail");
}

TEST_F(VoPallestroTest, ABombPushesWhomItFindsEarlyMoreOftenAndSetsOthersOff) {
    auto bomb = [](Vector3 place) {
        auto made = CreateObject("Bomb")->AddComponent<PallestroCubeBomb>();
        made->transform->position(place);
        made->boomForce = 1;
        return made;
    };
    List<Ref<RigidBody>> bodies;
    for (auto& place : {Vector3::left, Vector3::up, Vector3::right}) {
        auto body = CreateObject("Body")->AddComponent<RigidBody>();
        body->transform->position(place * 3);
        body->object->AddComponent<SphereCollider>()->radius(0.1f);
        bodies.Add(body);
    }
    const auto first = bomb({});
    first->BreakCube();
    first->BreakCube();
    for (int i = 0; i < 3; ++i) EXPECT_NEAR(bodies[i]->velocity().length(), 3 - i, 1e-4f);

    const auto second = bodies[1]->object->AddComponent<PallestroCubeBomb>();
    second->boomRange = 0;
    bomb({})->BreakCube();
    EXPECT_TRUE(second->isBreak);
}

// What no one calls in play.
TEST_F(VoPallestroTest, ToolsFindBonesSingleDuelsAndTheRecord) {
    tq::NativeHost host("VoPallestro", 1);
    host.RunFor(0.3);
    const auto player = Levels()->curLevel->player;
    auto& muscles = player->ragdollRig->muscles;
    const auto bone = muscles.Last().target;
    for (auto& muscle : muscles) muscle.target = muscle.transform;
    player->GetComponent<UnitRagdollGetRelativeReference>()->GetRelativeReference();
    EXPECT_EQ(muscles.Last().target, bone);

    Levels()->LoadLevel(4);
    Levels()->StartRoutine(Levels()->GenLevel(4));
    EXPECT_TRUE(Levels()->curLevel->GetComponentInChildren<PallestroCubeBomb>());

    const auto config = TrelmGame::GetMgr<ConfigMgr>();
    config->playerData = std::make_shared<PlayerData>();
    config->SavePlayerConfig();
    EXPECT_EQ(Preferences::GetText("1:VoPallestro_save:playerData"), R"({"isCompletedTutorialOne":false})");
}

}
