#include "framework/battle/editor/SkillUtil.h"
#include "framework/battle/Authoring.h"
#include "framework/battle/cards/UIActorNode.h"
#include "framework/battle/effects/ParticleSystemDriver.h"
#include "framework/battle/hud/BattleHud.h"
#include "framework/battle/stage/LightController.h"
#include "framework/battle/timeline/BattleTracks.h"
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

TEST_F(SkillEditor, APreviewStepsEffectsByHandAndLeavesMaterialsShared) {
    authoringPreview = true;
    ParticleSystemDriver driver(ParseTemplate(R"({"ParticleSystem": {"duration": 1}})", "test"), ParticleSystemDriver::NoMask);
    for (auto [asked, shown] : {std::pair(1.f, 1.f), {1.003f, 1}, {1.05f, 1.05f}, {1.2f, 1.2f}, {0.5f, 0.5f}}) {
        driver.Simulate(asked, 2);
        EXPECT_NEAR(driver.particleSystem->time(), shown, asked == 1.003f ? 0.002f : 0.021f) << asked;
    }
    driver.Destroy();
    const auto model = ParseTemplate(R"({"box": "red", "Dravo.Battle.CardConfig": {}, "Dravo.Battle.Card": {"isOffline": true}})", "test");
    EXPECT_THAT(Instantiate(model)->GetComponent<Card>()->AllMaterials(), ElementsAre(model->GetComponent<Renderer>()->sharedMaterial()));
    authoringPreview = false;
}

TEST_F(SkillEditor, ItsMaskMarksTheActorsAndFadesTheOtherBars) {
    const auto bars = player->hub->hudManager = New<BattleHudManager>();
    for (int id : {1, 4}) {
        bars->huds.Add(Build(R"({"Image": {}, "Dravo.Battle.BattleHud": {"enabled": false}})")->GetComponent<BattleHud>());
        bars->huds.Last()->actorNode = Node(id);
    }
    const auto mask =
        As<TimelineAsset>(MakeAsset(R"({"BlackMaskTrack": {"clips": [{"isSkillEditor": true, "curve": {"keys": [[0, 0.35]]}}]},
        "ControlTrackTest": {"clips": [{"ControlTrackPlayableTest": {}}]}, "ShowModelCameraTrackTest": {}})",
                                    classOf<TimelineAsset>, "test"));
    As<BlackMaskTrack>(mask->tracks[0])->sorce = Node(1);
    As<BlackMaskTrack>(mask->tracks[0])->defenderList = {Node(7)};
    auto stencils = [&] {
        std::string all;
        for (int id : {1, 4, 7}) all += Format("{} ", CardAt(id)->AllMaterials()[0]->GetInt("_Stencil"));
        return all;
    };
    player->PlayOn(player->eventDirector, mask, {});
    Frames(2);
    EXPECT_EQ(stencils(), "128 0 128 ");
    EXPECT_EQ(bars->huds[0]->GetComponent<Image>()->color().a, 1);
    EXPECT_FLOAT_EQ(bars->huds[1]->GetComponent<Image>()->color().a, 0.5f);
    RunFor(2);
    EXPECT_EQ(stencils(), "1 0 1 ");
}

TEST_F(SkillEditor, AShowcasesLookIsTunedAndStored) {
    const auto helper = Build(R"({"UIHeroHelper": {"uiActorObj": "@Hero", "node": "@", "bodyEffect": "@Glow", "ShadowAngle": 30},
        "Dravo.Battle.UIActorNode": {}, "children": [{"name": "Glow", "Dravo.Battle.SkillEffectConfig": {}},
        {"name": "Hero", "SkinnedMeshRenderer": {}, "Dravo.Battle.CardConfig": {"size": 2}, "Dravo.Battle.Card": {}}]})")
                            ->GetComponent<UIHeroHelper>();
    const auto shadow = Material::Plain(Color::black);
    shadow->name("Shadow");
    helper->uiActorObj->GetComponent<Renderer>()->sharedMaterial(shadow);
    helper->controller = player->GetComponent<LightController>();
    helper->controller->lightGroup[2]->subLight = helper->controller->lightGroup[1]->mainLight;
    helper->config = New<UIActorNodeConfig>();
    helper->PlayAnimator();
    helper->ChangeShadow();
    helper->SaveData();
    EXPECT_EQ(helper->node->card->transform->localScale().x, 2);
    EXPECT_EQ(helper->meshRender->material()->GetFloat("_Shadow_Rotated"), 30);
    EXPECT_NEAR(helper->config->m_subLightRota.eulerAngles().x, 52, 0.01f);
    EXPECT_EQ(helper->config->m_shadowAlpha, 0.6f);
}

TEST_F(SkillEditor, PresetsKeepTheirListsAndClipsTheirNames) {
    SomeCustomClass slots;
    slots.Path_2 = "first";
    slots.Update();
    slots.Path_2 = "second";
    slots.Pos_2 = 7;
    slots.Update();
    EXPECT_EQ(Format("{} {}", slots.Path_2, slots.heroIDList()[1]), "first 7");

    EditClip<EventBehaviour, EventAsset> clip;
    clip.ConfigId("OnHit");
    EXPECT_EQ(clip.Template.eventName, "OnHit");
    EXPECT_FALSE(clip.CreateBehaviour(*DirectorAt(1)));
}
