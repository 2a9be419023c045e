// Whole roads to a win and to a loss are in tests/touches/.
#include "engine/draw/camera.h"
#include "engine/ui/input.h"
#include "minigames/games/action/fanuw/CrossbowController.h"
#include "minigames/games/action/fanuw/Enemy.h"
#include "minigames/games/action/fanuw/EnemyAttacks.h"
#include "minigames/games/action/fanuw/FaNuwEnter.h"
#include "minigames/games/action/fanuw/Grenade.h"
#include "minigames/games/action/fanuw/LevelEnemyManager.h"
#include "minigames/games/action/fanuw/TheFortrest.h"
#include "minigames/games/action/fanuw/screen/MainMenuHomeScene.h"
#include "minigames/games/action/fanuw/screen/MenuManager.h"
#include "minigames/games/action/fanuw/screen/SceneUtilities.h"
#include "minigames/games/action/fanuw/screen/Shop.h"
#include "tests/minigames/games/GameTest.h"

namespace tqFaNuwEnter {

class FaNuwTest : public GameTest {
protected:
    static const std::string& TextOf(const char* path) { return Find(path)->GetComponent<Text>()->text(); }
    static void Press(const char* path) {
        Find(path)->GetComponent<Button>()->Click();
        RunFor(0.1);
    }
    static Ref<SceneObject> OpenMenu(int coins) {
        auto menu = Instantiate(Load<Template>("dezororevo/fanuw/prefab/menu/main.prefab"));
        GlobalValue::SavedCoins(coins);
        RunFor(0.1);
        return menu;
    }
    // One that stands still and doesn't attack.
    static Ref<SmartEnemyGrounded> Enemy(const char* kind, Vector2 at) {
        auto enemy = Instantiate(Load<Template>(Format("dezororevo/fanuw/prefab/enemies/{}.prefab", kind)), at, Quaternion::identity,
                                 LevelEnemyManager::Instance->transform)
                         ->GetComponent<SmartEnemyGrounded>();
        enemy->walkSpeed = 0;
        enemy->allowCheckAttack = false;
        return enemy;
    }
    static void Hit(Ref<SmartEnemyGrounded> enemy, float damage, WEAPON_EFFECT effect = WEAPON_EFFECT::NORMAL) {
        enemy->TakeDamage(damage, {}, {}, {}, BODYPART::NONE, std::make_shared<WeaponEffect>(), effect);
    }
};

TEST_F(FaNuwTest, UpgradesCoinsAndMapSurviveARestartOfTheApp) {
    const auto storage = std::filesystem::temp_directory_path() / Format("fanuw-{}", getpid());
    auto restart = [&] {
        Stop();
        Start({.headless = true, .storage = storage, .frameSeconds = 1 / 60.});
        tq::StandInForMainGame();
    };
    restart();
    auto menu = OpenMenu(7000);
    Press("Home/To the shop");
    Press("Shop/Soldiers/Row/Buy");
    Press("Shop/Second tab");
    for (int i = 0; i < 6; ++i) Press("Shop/Supplies/Row/Buy");  // the sixth is refused
    EXPECT_EQ(TextOf("Shop/Supplies/Row/Buy/Text"), "MAX");
    EXPECT_EQ(TextOf("Shop/Supplies/Row/Current"), "Current: 100% Health");
    DestroyNow(menu);
    {
        tq::NativeHost host("FaNuw", 2);
        host.RunFor(1.2);
        GlobalValue::SavedCoins(1234);
        GlobalValue::ItemFreeze(1);
        GameManager::Instance->Victory();
    }

    restart();
    menu = OpenMenu(GlobalValue::SavedCoins());
    EXPECT_EQ(TextOf("Home/Coins/Text"), "1234");
    Press("Home/To the map");
    EXPECT_EQ(TextOf("Map/World"), "2/3") << "level 3 is the next";
    EXPECT_TRUE(Find("Level 3/Open") && Find("Level 2/Passed"));
    DestroyNow(menu);
    {
        tq::NativeHost host("FaNuw", 3);
        host.RunFor(0.2);
        EXPECT_EQ(FindComponent<TheFortrest>()->currentHealth, 600);
        EXPECT_EQ(GlobalValue::ItemFreeze(), 1);
        auto archer = FindComponent<SoldierController>(true);
        archer->object->SetActive(true);
        host.RunFor(0.1);
        EXPECT_EQ(archer->extraDamage, 4);
    }

    Preferences::SetInt("of another game", 1);
    menu = OpenMenu(5);
    MainMenuHomeScene::Instance->ResetData();
    EXPECT_EQ(GlobalValue::LevelPass() + GlobalValue::UpgradeStrongWall(), 0);
    EXPECT_FALSE(Preferences::Has("FaNuwArcherUpgradeRangeDamage") || Preferences::Has("LevelStars2"));
    EXPECT_TRUE(Preferences::Has("of another game"));
    DestroyNow(menu);
    Stop();
    std::filesystem::remove_all(storage);
}

TEST_F(FaNuwTest, WhatIsTooDearIsRefused) {
    auto menu = OpenMenu(99);
    Press("Home/To the shop");
    Press("Shop/Soldiers/Row/Buy");
    Press("Shop/Second tab");
    Press("Shop/Supplies/Row/Buy");
    EXPECT_TRUE(Find("Refusal"));
    FindComponent<ShopItemReward>()->UseCoin();
    EXPECT_EQ(GlobalValue::SavedCoins(), 99);
    DestroyNow(menu);
}

// A thumb rests on the field meanwhile.
TEST_F(FaNuwTest, EachFingerAimsForItselfAndAButtonHidesWhatLiesBehind) {
    tq::NativeHost host("FaNuw", 3);
    host.Touches("12 0.2 0.75 down\n12.5 second drag Grenade to world 3 1 0 in 0.3\n13.5 second tap world -2 1 0\n15 0.2 0.75 up");
    Ref<Grenade> grenade;
    while (host.time() < 13.4 && !grenade) {
        host.Frame();
        grenade = FindComponent<Grenade>();
    }
    ASSERT_TRUE(grenade);
    EXPECT_LT(Vector2::Distance(grenade->targetPos, {3, 1}), 0.2f);
    host.RunFor(14 - host.time());
    EXPECT_LT(Vector2::Distance(CrossbowShootPointBtn::Instance->forcePoint, {-2, 1}), 0.2f);

    const int coins = GlobalValue::SavedCoins();
    const auto place = Find("Place 2");
    place->transform->position(Camera::main()->ScreenToWorldPoint(Find("Automatic")->transform->position()));
    host.RunFor(1.5);
    host.Touches(Format("{} tap Automatic", host.time() + 0.1));
    host.RunFor(0.5);
    EXPECT_GE(GlobalValue::SavedCoins(), coins) << "no soldier was hired";
}

TEST_F(FaNuwTest, EffectsOfArrows) {
    tq::NativeHost host("FaNuw", 3);
    host.RunFor(1.1);
    auto frozen = Enemy("goblin", {-3, 3}), poisoned = Enemy("knight", {-1, 3}), shocked = Enemy("goblin", {1, 3}),
         immune = Enemy("shaman", {3, 3});
    CrossbowController::Instance->enabled(false);
    host.RunFor(0.1);
    Hit(frozen, 12.7f, WEAPON_EFFECT::FREEZE);
    EXPECT_EQ(frozen->currentHealth, 48);
    Hit(poisoned, 1, WEAPON_EFFECT::FREEZE);  // in armour
    EXPECT_EQ(poisoned->enemyEffect, ENEMYEFFECT::NONE);
    Hit(poisoned, 1, WEAPON_EFFECT::POISON);
    Hit(shocked, 1, WEAPON_EFFECT::LIGHTING);
    EXPECT_EQ(shocked->enemyEffect, ENEMYEFFECT::FREEZE);
    Hit(immune, 10, WEAPON_EFFECT::POISON);
    EXPECT_EQ(immune->currentHealth, 140);
    host.RunFor(1.1);
    EXPECT_EQ(frozen->enemyEffect, ENEMYEFFECT::FREEZE);
    EXPECT_EQ(shocked->enemyEffect, ENEMYEFFECT::NONE);
    EXPECT_EQ(immune->currentHealth, 140);
    EXPECT_THAT(poisoned->currentHealth, testing::AllOf(testing::Ge(258 - 72), testing::Le(258 - 64)));
    Hit(frozen, 1, WEAPON_EFFECT::POISON);  // melts the ice
    EXPECT_EQ(frozen->enemyEffect, ENEMYEFFECT::POISON);
    EXPECT_FALSE(frozen->freezeFX->active());
    Hit(shocked, 59);  // exactly what is left
    EXPECT_TRUE(shocked->isDead && shocked->object->active());
    auto bomber = Enemy("bomber", {0, 0});
    host.RunFor(0.1);
    Hit(bomber, 100);
    EXPECT_FALSE(bomber->object->active()) << "it blows up";
    frozen->Stun(0.3f);
    frozen->KnockBack({0, -8}, 0);  // away from the castle
    host.RunFor(0.2);
    EXPECT_TRUE(frozen->isStunning);
    EXPECT_GT(frozen->transform->position().y, 3.2f);
    host.RunFor(0.2);
    EXPECT_FALSE(frozen->isStunning);
}

TEST_F(FaNuwTest, WhoFreezesOrFallsInMidSwingDoesNotStrike) {
    tq::NativeHost host("FaNuw", 2);
    host.RunFor(1.1);
    CrossbowController::Instance->enabled(false);
    const auto wall = FindComponent<TheFortrest>();
    const Callback<void(Ref<SmartEnemyGrounded>)> cases[] = {
        {}, [](auto goblin) { goblin->Freeze(3, {}); }, [](auto goblin) { Hit(goblin, 1000); }};
    for (auto& happens : cases) {
        auto goblin = Enemy("goblin", {0, -4.5f});
        host.Frame();
        goblin->GetComponent<EnemyMeleeAttack>()->Check4Hit();
        host.RunFor(0.2);
        happens.Try(goblin);
        const float before = wall->currentHealth;
        host.RunFor(0.5);
        EXPECT_EQ(wall->currentHealth < before, !happens);
        DestroyNow(goblin->object);
    }
}

TEST_F(FaNuwTest, EachKindOfArrowHitsAlsoInSlowFrames) {
    const std::pair<WEAPON_EFFECT, ENEMYEFFECT> cases[] = {{WEAPON_EFFECT::NORMAL, ENEMYEFFECT::NONE},
                                                           {WEAPON_EFFECT::POISON, ENEMYEFFECT::POISON},
                                                           {WEAPON_EFFECT::FREEZE, ENEMYEFFECT::FREEZE},
                                                           {WEAPON_EFFECT::LIGHTING, ENEMYEFFECT::FREEZE}};
    tq::NativeHost host("FaNuw", 2);
    host.RunFor(1.1);
    Time::Drive(0.1);
    for (auto [kind, effect] : cases) {
        CrossbowController::Instance->weaponEffect->effectType = kind;
        for (float y : {-2.f, -1.5f, -1.f}) {
            auto enemy = Enemy("goblin", {0, y});
            host.Frame();
            const int health = enemy->currentHealth;
            for (int frames = 0; frames < 20 && enemy->currentHealth == health; ++frames) host.Frame();
            EXPECT_LT(enemy->currentHealth, health) << y;
            EXPECT_EQ(enemy->enemyEffect, effect);
            DestroyNow(enemy->object);
        }
    }
}

// A copy that is handed out again begins its flight anew: it meets nobody on the way from where it was before.
TEST_F(FaNuwTest, AnArrowOfThePoolForgetsItsLastFlight) {
    tq::NativeHost host("FaNuw", 2);
    host.RunFor(1.1);
    auto crossbow = CrossbowController::Instance;
    crossbow->enabled(false);
    auto between = Enemy("knight", {0, 0});
    host.RunFor(0.1);
    std::set<int> copies;
    for (int i = 0; i < 17; ++i) {  // one more than there are
        auto arrow = SpawnSystemHelper::GetNextObject(crossbow->GetArrow(), i == 16 ? Vector3(0, -5, 0) : Vector3(0, 5, 0), true);
        arrow->GetComponent<ArrowProjectile>()->Init(10, 0, false, {}, WEAPON_EFFECT::NORMAL);
        copies.insert(arrow->instanceId());
        host.Frame();
    }
    EXPECT_EQ(copies.size(), 16u);
    host.RunFor(0.1);
    EXPECT_EQ(between->currentHealth, 260);
}

TEST_F(FaNuwTest, APauseKeepsWhatALessonHasStopped) {
    tq::NativeHost host("FaNuw", 1);
    host.RunFor(1.5);
    host.entry->Pause();
    host.entry->Resume();
    EXPECT_EQ(Time::timeScale(), 1);
    host.RunFor(2);
    ASSERT_TRUE(Find("Hire") && Time::timeScale() == 0);
    host.entry->Pause();
    EXPECT_TRUE(Find("Paused") && Time::timeScale() == 0);
    host.entry->Resume();
    EXPECT_TRUE(!Find("Paused") && Time::timeScale() == 0);
    host.entry->Fail();
    host.entry->Pause();
    host.entry->Resume();
    EXPECT_EQ(Time::timeScale(), 1) << "the end goes on, though all screens are hidden";
}

// What no level opens works all the same.
TEST_F(FaNuwTest, TheVictoryPanelCountsTheStars) {
    const struct {
        float health;
        int stars;
    } cases[] = {{3, 1}, {150, 1}, {240, 2}, {300, 3}};
    for (auto& c : cases) {
        tq::NativeHost host("FaNuw", 2);
        host.RunFor(1.1);
        FindComponent<TheFortrest>()->currentHealth = c.health;
        MenuManager::Instance->setVictoryUIActive(true);
        host.RunFor(2.5);
        EXPECT_EQ(GlobalValue::LevelStar(2), c.stars) << c.health;
        EXPECT_TRUE(Find("Won/Panel/Next"));
    }
}

TEST_F(FaNuwTest, TheMapTurnsWorldByWorld) {
    auto menu = OpenMenu(0);
    Press("Home/To the map");
    auto map = FindComponent<MapControllerUI>();
    EXPECT_EQ(TextOf("Map/World"), "1/3");
    map->Next();
    map->Next();  // the second is refused while the first turns
    RunFor(0.3);
    EXPECT_EQ(map->BlockLevel->anchoredPosition().x, -1080);
    map->Next();
    RunFor(0.3);
    map->Next();
    RunFor(0.3);
    EXPECT_EQ(TextOf("Map/World"), "3/3");
    Press("Level 5");
    EXPECT_EQ(GlobalValue::levelPlaying, 5);
    DestroyNow(menu);
}

TEST_F(FaNuwTest, HelpersThatNoTemplateUses) {
    auto bend = New<BezierCollider2D>();
    bend->firstPoint = {0, 0};
    bend->handlerFirstPoint = {0, 4};
    bend->handlerSecondPoint = {4, 4};
    bend->secondPoint = {4, 0};
    bend->pointsQuantity = 2;
    EXPECT_THAT(bend->calculate2DPoints(), ElementsAre(Vector2(0, 0), Vector2(2, 3), Vector2(4, 0)));
    auto display = CreateObject("Times")->AddComponent<FPSDisplay>();
    RunFor(0.5);
    EXPECT_THAT(display->GetComponentInChildren<Text>()->text(), testing::HasSubstr(" fps)   1280x720"));
    DestroyNow(display->object);
}

}
