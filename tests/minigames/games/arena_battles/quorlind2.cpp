#include "engine/ui/controls/controls.h"
#include "minigames/games/arena_battles/quorlind2/LevelStatic.h"
#include "minigames/games/arena_battles/quorlind2/Quorlind2Enter.h"
#include "minigames/games/arena_battles/quorlind2/Tower_BaseSkill.h"
#include "minigames/games/arena_battles/quorlind2/Tower_BattleManager.h"
#include "minigames/games/arena_battles/quorlind2/Tower_Hud.h"
#include "minigames/games/arena_battles/quorlind2/Tower_Setting.h"
#include "minigames/games/arena_battles/quorlind2/UIBattle.h"
#include "tests/minigames/games/GameTest.h"

using namespace Quorlind2;

namespace {

struct Quorlind2Test : GameTest {
    static auto& Battle() { return *Tower_BattleManager::Instance; }
    static auto& Screen() { return *UIBattle::Instance; }
    static auto& Setting() { return *Tower_Setting::Instance; }
    static void Start(tq::NativeHost& host) {
        host.RunFor(0.1);
        Screen().onStartLevel();
    }
    // One that neither walks nor dies of a few hits.
    static Ref<Tower_BaseMonster> Target(Vector3 at) {
        Battle().AddMonster("Pumpkin", 1, at, false);
        auto monster = Battle().MonsterList.Last();
        monster->Data.HP = monster->Data.MaxHP = 100'000;
        return monster;
    }
};

}

TEST_F(Quorlind2Test, ProgressOutlivesAHostThatClosesInsideFinish) {
    std::map<std::string, std::string> store;
    for (bool won : {true, false}) {
        const auto close = [](std::string name) {
            if (name == "Finish") Quorlind2Enter::Instance()->Close();
        };
        tq::NativeHost host("Quorlind2", 1, {.store = store, .onMessage = close});
        Start(host);
        if (won) {
            Screen().onBuyBtnClick();
            Battle().AddTower(1, 2, 7, true);
            Setting().Gem = 700;
            Setting().HasAutoSkillList = {5};
            Setting().AutoSkillID = 5;
        }
        host.RunFor(0.1);
        EXPECT_EQ(Battle().TowerList.count(), 2);
        Screen().ShowPauseView(won, false);
        EXPECT_FALSE(Tower_BattleManager::Instance);
        EXPECT_THAT(host.results, ElementsAre(won ? "Finish [true, 100]" : "Finish [false, 0]"));
        store = *host.store;
        EXPECT_EQ(store["128"],
                  R"({"Gold":80,"Gem":700,"TowerData":[{"PosIndex":0,"Lv":1},{"PosIndex":7,"Lv":2}],"BuyCount":2,"AutoSkillID":5,)"
                  R"("HasAutoSkillList":[5],"OutSkillList":[{"SkillID":9,"Lv":0},{"SkillID":10,"Lv":0},{"SkillID":11,"Lv":0}]})");
    }
}

TEST_F(Quorlind2Test, WhoLeavesWhileThePrizesFlyHasThem) {
    tq::NativeHost host("Quorlind2", 1);
    Start(host);
    host.RunFor(0.1);
    const int gold = Setting().Gold + Battle().LevelData()->Gold, gems = Setting().Gem + Battle().LevelData()->Gem;
    Battle().AddMonster("Pumpkin", 1, {0, 1, 8}, true);
    Battle().RemoveMonster(Battle().MonsterList.Last());
    host.entry->Back();
    EXPECT_THAT(host.results, ElementsAre("Finish [true, 100]"));
    EXPECT_THAT(host.store->at("128"), testing::HasSubstr(Format("\"Gold\":{},\"Gem\":{},", gold, gems)));
    host.RunFor(3);
    EXPECT_EQ(Setting().Gold, gold);
    EXPECT_EQ(Setting().Gem, gems);
}

TEST_F(Quorlind2Test, TheBoosterRestsBehindAWin) {
    tq::NativeHost host("Quorlind2", 1);
    host.RunFor(0.1);
    Setting().AutoSkillID = 5;
    Setting().GetLevelData(0)->MonsterCount = 0;  // but for this one
    Start(host);
    Battle().AddMonster("Pumpkin", 1, {0, 1, 8}, true);
    Battle().MonsterList.Last()->Damage(1'000'000, 0, 1, false);
    host.RunFor(12);
    EXPECT_THAT(host.results, ElementsAre("Finish [true, 100]"));
    EXPECT_THAT(Battle().SummonObjectList, IsEmpty());
}

TEST_F(Quorlind2Test, NoSkillRechargesWhileTheBoosterIsComplete) {
    tq::NativeHost host("Quorlind2", 1);
    host.RunFor(0.1);
    Setting().AutoSkillID = 5;
    Setting().GetLevelData(0)->MonsterCount = 0;
    Start(host);
    host.RunFor(13);  // both gongs stand
    Screen().onSkill1BtnClick();
    host.RunFor(1);
    EXPECT_EQ(Screen().img_skill1_cd->fillAmount(), 1);
}

TEST_F(Quorlind2Test, ALostLevelCanBeTriedAgainOrLeft) {
    tq::NativeHost host("Quorlind2", 1);
    Start(host);
    host.RunFor(6);
    const int monsters = Battle().MonsterList.count();
    EXPECT_GT(monsters, 0);
    Screen().ShowPauseView(false, true);
    Screen().OnTryBtnClick();
    EXPECT_EQ(Battle().MonsterList.count(), 0);
    host.RunFor(3);
    EXPECT_EQ(Battle().MonsterList.count(), 0);  // the waves of the first try are over
    host.RunFor(20);
    EXPECT_THAT(host.results, ElementsAre("Finish [false, 0]", "Finish [false, 0]"));  // one each, whoever follows
    Screen().ShowPauseView(false, true);
    Screen().onStartLevel();
    EXPECT_EQ(host.messages.Last(), "Close");
}

TEST_F(Quorlind2Test, EachSkillActs) {
    tq::NativeHost host("Quorlind2", 1);
    Start(host);
    Setting().OutSkillList[0].Lv = 5;
    Battle().AddTower(0, 1, 0, true);
    auto tower = Battle().TowerList[0];
    EXPECT_FLOAT_EQ(tower->AtkSpeed, 1.5f);
    for (int id = 1; id <= 8; ++id) {
        List<Ref<Tower_BaseMonster>> targets;
        for (float x : {-1.5f, -0.9f, 0.f, 0.9f, 1.5f})
            for (float z : {6.9f, 8.4f, 10.f}) targets.Add(Target({x, 1, z}));
        tower->Data.Atk = 0;
        Instantiate(Battle().GetSkill(id), Battle().transform);
        host.RunFor(0.5);
        EXPECT_EQ(bool(tower->GetBuffType(Tower_BuffType::AtkSpeedUp)), id == 1);
        const bool slow = std::ranges::any_of(targets, [](auto& m) { return bool(m->GetBuffType(Tower_BuffType::MoveSpeedDown)); });
        EXPECT_EQ(slow, id == 3);
        host.RunFor(2.5);
        const bool hurt = std::ranges::any_of(targets, [](auto& m) { return m->Data.HP < m->Data.MaxHP; });
        EXPECT_EQ(hurt, id != 1 && id != 3) << "skill " << id;
        Battle().clearSummonObject();
        Battle().RemoveAllMonster();
        tower->RemoveAllBuff(false);
    }
}

TEST_F(Quorlind2Test, UnitsGrowWithTheirLevel) {
    tq::NativeHost host("Quorlind2", 1);
    Start(host);
    struct {
        int level, hp, attack;
    } cases[] = {{1, 1, 1}, {4, 5, 10}, {5, 6, 17}, {8, 10, 50}};
    for (auto& c : cases) {
        Battle().AddMonster("Pumpkin", c.level, {}, false);
        auto monster = Battle().MonsterList.Last();
        EXPECT_EQ(monster->Data.MaxHP, c.hp * monster->TempData.MaxHP);
        EXPECT_EQ(monster->Data.Atk, c.attack * monster->TempData.Atk);
    }
    // Upgraded damage loses no point to rounding.
    Setting().OutSkillList[1].Lv = 2;
    auto bullet = Spawn("Bullet")->GetComponent<Tower_BaseBullet>();
    bullet->TempData.Crit = -1;
    bullet->Fire();
    bullet->AtkDamage = Battle().UpgradeFactor(Tower_SkillType::OutSkill2);
    auto target = Target({0, 1, 8});
    bullet->UseSkill(Tower_SkillUseFromType::Bullet, Tower_ActiveType::BulletHit, {}, target, {}, {});
    EXPECT_EQ(target->Data.MaxHP - target->Data.HP, 140);
}

TEST_F(Quorlind2Test, TheHudShortensNumbersAndKeepsTips) {
    std::pair<double, std::string> cases[] = {{999, "999"},       {12345, "12.3K"}, {12000, "12K"},
                                              {-2.25e6, "-2.2M"}, {3e9, "3G"},      {4.56e12, "4.6T"}};
    for (auto& [value, text] : cases) {
        std::string unit;
        const double number = Tower_Hud::ConvertToKMG(value, unit, 1);
        EXPECT_EQ(Format("{}", number) + unit, text);
    }
    tq::NativeHost host("Quorlind2", 1);
    Start(host);
    auto& hud = *Tower_Hud::Instance;
    auto target = Target({0, 1, 8})->hp_point;
    hud.UpdateRoundTip(target, 1, 0);
    hud.SetNumText(target, 3);
    hud.FlyHp(target, 70, 100, 0, 0, 1, Tower_Hud::Normal, 1, 0);  // a bar of each style
    hud.FlyHp(target, 60, 100, 0, 0, 2, Tower_Hud::Boss, 1, 0);
    host.RunFor(0.15);
    hud.FlyHp(target, 50, 100, -40, 0, 2, Tower_Hud::Boss, 1, 0);
    host.RunFor(0.05);
    List<std::string> near;
    for (auto& label : hud.object->GetComponentsInChildren<Text>())
        if (Vector3::Distance(label->transform->position(), target->position()) < 2) near.Add(label->text());
    EXPECT_THAT(near, testing::UnorderedElementsAre("1", "x3", "+40", "70", "50"));
    hud.DespawnRoundTip(target);
    hud.SetNumText(target, 0);

    hud.SetHpVisible(target, false);
    hud.Despawn(target);
    hud.FlyHp(target, 30, 100, 0, 0, 1, Tower_Hud::Normal, 1, 0);  // the same bar, for somebody else
    auto labels = hud.object->GetComponentsInChildren<Text>();
    auto label = std::ranges::find_if(labels, [](auto& one) { return one->text() == "30"; });
    ASSERT_NE(label, labels.end());
    EXPECT_GT((*label)->transform->localScale().x, 0);
}

TEST_F(Quorlind2Test, TablesTakeBothLineEnds) {
    const std::string rows[] = {"id,…", "7,1,2,3,0.25,Ghost,,4,5", "9,1,2,3,1.5,Imp,ImpLord,4,5", ""};
    for (std::string end : {"\r\n", "\n", "\r"}) {
        std::string text;
        for (auto& row : rows) text += row + end;
        auto table = ReadLevels(text);
        StaticPool::GetInstance()->Register(table);
        StaticPool::destory();
        ASSERT_EQ(table->Count(), 2);
        EXPECT_EQ(table->GetByKey(7)->MoveSpeed(), 0.25f);
        EXPECT_EQ(LevelsOf(*table)[1]->Boss, "ImpLord");
    }
    for (auto* bad : {"\n1,2", "\n1,2,x,3,4,Ghost,,5,6"}) EXPECT_THROW(ReadLevels(bad), Error);

    auto row = std::make_shared<GlobalConfigStaticItem>();
    row->m_id = 3;
    row->m_value = 8;
    GlobalConfigStatic settings({row});
    settings.Parse();
    EXPECT_EQ(settings.GetByKey(3)->Value(), 8);
}

TEST_F(Quorlind2Test, AFingerMergesOnlyEqualTowersAndOnlyOnTheField) {
    tq::NativeHost host("Quorlind2", 1);
    host.RunFor(0.1);
    for (int cell : {0, 1, 2}) Battle().AddTower(0, cell == 2 ? 2 : 1, cell, true);
    host.Touches("0.1 tap btn_boosters\n+0.2 tap btn_boosters_close\n+0.2 tap btn_boosters\n+0.2 tap btn_boosters_close");
    host.RunFor(1.5);  // the buttons lie in front of the towers
    EXPECT_EQ(Battle().TowerList.count(), 3);
    Screen().onStartLevel();
    auto levels = [] {
        std::map<int, int> levels;  // by cell
        for (auto& tower : Battle().TowerList) levels[tower->PosIndex] = tower->Data.Level;
        return levels;
    };
    std::pair<const char*, std::map<int, int>> cases[] = {
        {"drag world -2 1.5 4 to world 0 1.2 4 in 0.2", {{0, 1}, {1, 1}, {2, 2}}},   // unequal: back it goes
        {"drag world -2 1.5 4 to world 2 1.2 2 in 0.2", {{14, 1}, {1, 1}, {2, 2}}},  // a free cell
        {"drag world 2 1.5 2 to world -1 1.2 4 in 0.2", {{1, 2}, {2, 2}}},
        {"tap world -1 1.5 4 times 2 every 0.2", {{1, 3}}},  // takes its first partner
        {"tap world -1 1.5 4\n+0.2 tap world 1 1 3", {{8, 3}}},
    };
    for (auto& [finger, after] : cases) {
        host.Touches(Format("{} {}", host.time() + 0.1, finger));
        host.RunFor(0.9);
        EXPECT_EQ(levels(), after) << finger;
    }
}

TEST_F(Quorlind2Test, AManagerWithoutTemplatesPutsNoTowersBack) {
    tq::NativeHost host("Quorlind2", 1);
    Start(host);
    Screen().onBuyBtnClick();
    Battle().BattleOver();  // which saves the tower
    CreateObject("bare")->AddComponent<Tower_BattleManager>()->Start();
    EXPECT_THAT(Battle().TowerList, IsEmpty());
}
