// Whole roads to a win and to a loss are in tests/touches/.
#include "minigames/games/action/ubkavro/TalCameraManager.h"
#include "minigames/games/action/ubkavro/TalCharacterManager.h"
#include "minigames/games/action/ubkavro/TalScenesManager.h"
#include "tests/minigames/games/GameTest.h"

using namespace DezoroRevo::UbKavro;

class UbKavroTest : public GameTest {
protected:
    static Ref<TalCharacterManager> Fight() { return TalCharacterManager::Instance; }
    static void Start(tq::NativeHost& host, double seconds = 1.5) {  // by then the wave has appeared
        host.RunFor(0.2);
        Find("btn_begin")->GetComponent<Button>()->Click();
        host.RunFor(seconds);
    }
};

TEST_F(UbKavroTest, EachKindFiresItsVolley) {
    const int volleys[] = {1, 1, 0, 3, 2, 4, 1, 1, 1, 9, 8, 4, 2, 2, 1, 1, 1, 1, 15, 1, 2, 3, 10, 8, 1, 0, 8, 20};
    tq::NativeHost host("UbKavro", 1);
    Start(host);
    Fight()->KeyRoles->m_curRoleHP = 1e6f;
    auto enemy = Fight()->m_dicEnemy["16"];
    auto& bullets = Fight()->m_enemyBulletsList;
    for (int kind = 1; kind <= 28; ++kind) {
        Fight()->InitBullet();
        host.Frame();
        enemy->m_selfBulletsList.clear();
        enemy->m_enemyId = 1;
        enemy->m_ennemyNub = kind;
        if (enemy->IsBoss()) Fight()->m_enemyBoss = enemy;
        const int before = bullets.count();
        Fight()->EnemyFireBullets(enemy, enemy->IsBoss() ? std::to_string(kind) : "16");
        EXPECT_EQ(bullets.count() - before, volleys[kind - 1]) << "kind " << kind;
        host.RunFor(2.5);
    }
    std::set<int> third;  // of its three volleys chance chooses
    for (int i = 0; i < 30; ++i) {
        Fight()->m_enemyBulletsList.clear();
        enemy->m_ennemyNub = 29;
        Fight()->EnemyFireBullets(enemy, "29");
        third.insert(Fight()->m_enemyBulletsList.count());
    }
    EXPECT_THAT(third, ElementsAre(10, 20, 56));
}

TEST_F(UbKavroTest, AWonLevelCanBePlayedAgain) {
    tq::NativeHost host("UbKavro", 8);
    auto reloads = [&] {
        auto hero = Fight()->KeyRoles;
        hero->m_curbBulletsNub = 0;
        hero->m_action = RolesAction::SHOOTING;
        host.RunFor(0.1);
        return hero;
    };
    Start(host);
    reloads();
    Fight()->m_enemyBoss->HurtController(100'000);
    Fight()->KeyRoles->m_action = RolesAction::SHOOTING;
    host.RunFor(0.1);
    EXPECT_THAT(host.results, ElementsAre(Won)) << "while the hero reloads";

    host.entry->Reset();
    Start(host);
    auto hero = reloads();
    EXPECT_EQ(hero->m_curbBulletsNub, 0);
    host.RunFor(0.95);
    EXPECT_GT(hero->m_curbBulletsNub, 0) << "the reload that the win has cut short isn't waited for";
}

TEST_F(UbKavroTest, AHostsFailBeforeTheFightEndsTheLevel) {
    tq::NativeHost host("UbKavro", 1);
    host.RunFor(0.2);
    auto start = Find("btn_begin");
    host.entry->Fail();
    EXPECT_FALSE(start->active());
    host.entry->Reset();
    EXPECT_TRUE(start->active());
}

TEST_F(UbKavroTest, WhoIsAppearingAtAResetStaysAway) {
    tq::NativeHost host("UbKavro", 1);
    Start(host, 0.8);
    host.entry->Reset();
    Start(host);
    EXPECT_EQ(Find("EnemyGroup")->transform->childCount(), 4);
    EXPECT_EQ(Fight()->m_dicEnemy.size(), 4);
}

TEST_F(UbKavroTest, TheCameraFollowsAtTheEdgesAndLeavesAJoltBehind) {
    tq::NativeHost host("UbKavro", 1);
    Start(host, 0.1);
    auto camera = TalCameraManager::Instance;
    auto hero = Fight()->KeyRoles;
    const Vector3 middle = hero->position(), before = camera->transform->position();
    auto standAt = [&](Vector3 place) {
        hero->NextLever(hero->controller->object, place);
        host.RunFor(0.5);
        return camera->transform->position() - before;
    };
    for (int shots = 0; shots < 2; ++shots) camera->ShockCamera();
    EXPECT_EQ(standAt(middle + Vector3(1, 0, 4)), Vector3::zero);
    EXPECT_GT(standAt(middle + Vector3(3.5f, 0, 0)).x, 0.1f);
    EXPECT_GT(standAt(middle + Vector3(0, 0, 11)).z, 0.1f);
    camera->transform->position(before + Vector3(0, 0, 8));
    EXPECT_LT(standAt(middle).z, 7.9f);

    camera->transform->position({500, 0, 0});
    camera->ShockCamera();
    host.entry->Reset();
    host.RunFor(0.1);
    EXPECT_NEAR(camera->transform->position().x, hero->position().x, 0.1f);
}

TEST_F(UbKavroTest, SpikesHurtAtOnceAndAgainAfterTwoSeconds) {
    tq::NativeHost host("UbKavro", 8);
    Start(host, 0.1);
    auto hero = Fight()->KeyRoles;
    const auto& spikes = TalScenesManager::Instance->m_curSpikeFloor;
    ASSERT_EQ(spikes.count(), 2);
    hero->NextLever(hero->controller->object, spikes[0].m_baulk->transform->position() + Vector3::up * 0.8f);
    host.RunFor(0.1);
    EXPECT_EQ(hero->m_curRoleHP, 98);
    host.RunFor(2.1);
    EXPECT_EQ(hero->m_curRoleHP, 96);
}

TEST_F(UbKavroTest, WhoHasHeardAnAnimationEndMayListenAgain) {
    tq::NativeHost host("UbKavro", 1);
    Start(host);
    auto gun = Fight()->KeyRoles->obj_gun->GetComponent<Animator>();
    int shots = 0;
    const std::function<void()> fire = [&] {
        if (++shots == 3) return;
        gun->Play("GunAnim", 0, 0);
        TalAnimManager::Instance->AddListenAnim(gun, fire, "GunAnim");
    };
    fire();
    host.RunFor(1);
    EXPECT_EQ(shots, 3);
}
