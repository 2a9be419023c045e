#include "framework/battle/editor/SkillUtil.h"
#include "tests/framework/battle/stage/FieldTest.h"
#include "tests/peer.h"
#include <fstream>

class SkillEditor : public FieldTest {
protected:
    void SetUp() override {
        FieldTest::SetUp();
        SkillUtil::ClearCache();
        SkillUtil::csvPath = StartedWith().storage;
        ASSERT_EQ(Peer({"python3", "tests/framework/battle/stage/tables.py", SkillUtil::csvPath}).Line(), "written");
    }
};

TEST_F(SkillEditor, ListsAHerosModelsAndSkillsAndWhatIsWrongWithThem) {
    EXPECT_EQ((*SkillUtil::GetAllHero()->at(0))["名字"], "赵云");
    for (int asked = 0; asked < 2; ++asked) {
        HeroSkillInfo hero;
        SkillUtil::GetHeroPath(1, hero);
        EXPECT_EQ(hero.heroRes + " " + hero.summonRes, "模型/赵云 模型/马");
    }
    const auto skills = *SkillUtil::GetHeroSkillInfo(1);
    Texts items;
    for (auto& item : skills[0].items) items.push_back(Format("{} {}x{} {}", item.SkillId, item.HitCount, item.SegmentCount, item.ResPath));
    EXPECT_THAT(items, ElementsAre("101 1x2 刺.playable", "102 3x1 挑.playable"));
    EXPECT_FALSE(SkillUtil::GetHeroSkillInfo(3));
    EXPECT_THAT(Errors(), ElementsAre("10 没有配置模型 ID", "heroSkillID=100, Lv:2, 效果和参数数量不匹配！effeGroup/paramGroup : 2/1",
                                      "多段受击表现配置错误，技能ID:103，Multistage:two", "未能找到英雄技能ID:404", "1 未正确配置技能 ID",
                                      "未能找到英雄ID:3"));
}

TEST_F(SkillEditor, WritesTablesBackByteForByte) {
    auto bytesOf = [](const std::string& path) { return (std::stringstream() << std::ifstream(path).rdbuf()).str(); };
    for (std::string name : {"/Hero.csv", "/Effect.csv"}) {
        const std::string path = SkillUtil::csvPath + name;
        ASSERT_TRUE(CSVParser::Save(path + "2", *CSVParser::Load(path, "GB2312"), "GB2312"));
        EXPECT_EQ(bytesOf(path + "2"), bytesOf(path));
    }
    const auto table = CSVParser::LoadFileData("{name}id\r\n\n{type}int\n7,😀\n😀");
    EXPECT_EQ((*table->GetRecord(0))["id"], "7");
    EXPECT_FALSE(table->GetRecord(2));
    EXPECT_FALSE(CSVParser::Save(SkillUtil::csvPath + "/Hero.csv", *table, "GB2312"));
    EXPECT_THAT(Errors(), ElementsAre("添加第1列失败，超出最大列:1", "最大行数:2,行数越界:3", HasSubstr("失败")));
    EXPECT_EQ(SkillUtil::GetAllHero()->size(), 1u);  // the file is still whole
}

TEST_F(SkillEditor, PreviewsASkillWithoutAReport) {
    DirectorAt(1)->asset(Load<TimelineAsset>("art/skill/bolt.playable"));
    const auto info = SkillUtil::CreateTempAction(SkillUtil::CreateTempRole(player, 1, Node(1)), {player->roles[6]});
    EXPECT_FALSE(SkillUtil::CreateTempRole(player, 2, Node(2)));
    EXPECT_EQ(SkillUtil::GetDirectorDuring(info->attackerAction->skill), 1);
    info->attackerAction->Play(false);
    RunFor(2);
    EXPECT_THAT(Heard(), ElementsAre("OnHit", "OnNext"));
    info->attackerAction->skill = nullptr;
}
