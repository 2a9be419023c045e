#include "engine/draw/output/picture.h"
#include "framework/battle/cards/CardUtility.h"
#include "framework/battle/cards/UIActorNode.h"
#include "framework/battle/effects/BuffFx.h"
#include "framework/battle/effects/ParticleConfig.h"
#include "framework/battle/effects/ParticleSystemDriver.h"
#include "framework/battle/effects/SkillEffectConfig.h"
#include "framework/battle/episodes/StageEpisodes.h"
#include "framework/battle/stage/BattleInput.h"
#include "framework/battle/stage/BattleOutsideSkillManager.h"
#include "framework/battle/stage/DimPlaneRenderer.h"
#include "framework/battle/stage/LightController.h"
#include "framework/battle/stage/NodeSnapshotManager.h"
#include "framework/battle/timeline/CameraTracks.h"
#include "tests/framework/battle/stage/FieldTest.h"

using BattleStage = FieldTest;

TEST_F(BattleStage, OneSpareNodeARowMovesToWhereSomebodyStands) {
    const auto actors = player->hub->actorManager;
    actors->descriptor->nodeMap = {0, 1, -1, 3, 4, 5, 12, -1, 8, -1, -1, -1};
    actors->RemapNodePosition({false, true, true, false, true, false, true, true, false, true, false, false});
    std::string placed;
    for (auto& [position, node] : actors->nodes) placed += Format("{}:{} ", position, node->name().substr(4));
    EXPECT_EQ(placed, "1:1 2:0 3:3 4:4 5:5 7:8 ");

    const auto weapons = player->hub->weaponManager;
    weapons->RemapNodePosition({false, true, true, false, true, false, true, true, false, true, false, false});
    EXPECT_EQ(weapons->nodes[2], weapons->nodeList[0]);
    weapons->NotifyBattleEnd();
    player->hub->LayoutLoaded();
    EXPECT_EQ(weapons->nodes[0], weapons->nodeList[0]);
    weapons->NotifyBattleEnd();
    EXPECT_EQ(weapons->GetSummonedNode(13), weapons->leftWeapon);
    for (int none : {-1, 101, 400}) EXPECT_FALSE(weapons->GetSummonedNode(none));
}

TEST_F(BattleStage, TheNewestHandlerGetsAClickFirstAndMayLeave) {
    const auto input = player->hub->input;
    input->RegisterOnClickHandler([](Vector2) {
        heard.push_back("never");
        return true;
    });
    input->RegisterOnClickHandler([](Vector2) {
        heard.push_back("old");
        return true;
    });
    input->RegisterOnClickHandler([&](Vector2) {
        heard.push_back("new");
        input->clickHandlers.pop_back();
        return false;
    });
    input->ExcuteOnClick({});
    input->ExcuteOnClick({});
    EXPECT_THAT(Heard(), ElementsAre("new", "old", "old"));
}

TEST_F(BattleStage, ACardUndoesWhatIsMarkedAndScriptsCanReplaceItsSteps) {
    const auto body = Build(R"({"name": "Body", "Dravo.Battle.CardConfig": {}, "Dravo.Battle.Card": {"isOffline": true}, "children": [
        {"name": "Arm", "box": {"values": {"floats": {"_EnableGray": 0}}}}, {"name": "Hat ignoreRenderer", "box": "red"}]})");
    Lua().globals().Set("card", body->GetComponent<Card>());
    const auto material = body->transform->Find("Arm")->GetComponent<Renderer>()->sharedMaterial();
    EXPECT_EQ(Script("card:SetGrayness(0.5) card:SetSpriteSelfLight(1) return #card.meshes .. ' ' .. card.resetFlag"), "1 72");
    EXPECT_TRUE(material->IsKeywordEnabled("GRAY_ON"));
    Script(R"(card:SetupTempMaterial(card.materials[0][1]) card:SetupTempMaterial(nil) card:SetDrityPosition(card.config.shifaPoint)
              native.replace(CS.Dravo.Battle.Card, "UnloadStandEffect", function(self) released = self.name end)
              card:Released()
              native.replace(CS.Dravo.Battle.Card, "UnloadStandEffect", nil)
              CS.Dravo.Battle.CardUtility.SetupSortingOrderOffset(card.meshes, 5))");
    Frames(1);
    EXPECT_EQ(Script("return released .. card.meshes[1].sortingOrder"), "Body(Clone)5");
    EXPECT_EQ(body->transform->Find("Arm")->GetComponent<Renderer>()->sharedMaterial(), material);
    EXPECT_FALSE(material->IsKeywordEnabled("GRAY_ON"));
    EXPECT_EQ(material->GetFloat("_Grayness"), 0);
    EXPECT_EQ(material->GetFloat("_SelfLightness"), 0);
    EXPECT_EQ(body->transform->position(), Vector3::zero);
    EXPECT_EQ(Script("return tostring(card:GetBonePointByName('Leg')) .. card:GetBonePointByName('Leg').name .. "
                     "card:GetBonePointByName('Hat').name"),
              "nilBody(Clone)Hat ignoreRenderer");
    body->SetActive(false);
    EXPECT_EQ(Script("return card:GetBonePointByName('Arm').name"), "Arm");
}

TEST_F(BattleStage, AModelComesBackAsItWasMade) {
    for (bool frozenFirst : {false, true}) {
        const auto body = Build(R"({"Dravo.Battle.CardConfig": {}, "Dravo.Battle.Card": {"isOffline": true},
            "box": {"color": "#80ff00", "values": {"floats": {"_SelfLightness": 0.2}}}, "children": [{"name": "Hat", "box": "red"}]})");
        const auto card = body->GetComponent<Card>();
        const auto renderer = body->GetComponent<Renderer>();
        const auto own = renderer->sharedMaterial(), ice = Material::Plain(Color::red);
        const auto skin = Texture::Create(1, 1);
        own->mainTexture(skin);
        const auto freeze = [&] {
            card->sourceMaterials[renderer] = renderer->sharedMaterials;
            renderer->sharedMaterial(Material::Plain(Color::blue));
        };
        card->SetSpriteAlpha(0.5f, AllLayers);
        EXPECT_EQ(own->renderQueue(), 3000);
        card->Initialize();
        if (frozenFirst) freeze();
        card->SetSpriteColor(Color::blue, AllLayers);
        EXPECT_EQ(own->color(), Color::blue);  // also below another, for it will be worn again
        body->transform->Find("Hat")->GetComponent<Renderer>()->sharedMaterial(ice);
        for (int times = 0; times < 9; ++times) {
            card->RestoreOriginMaterial();
            card->SetupTempMaterial(ice);
            card->SetSpriteColor(Color::green, AllLayers);
        }
        EXPECT_EQ(own->color(), Color::green);
        EXPECT_EQ(ice->color(), Color::red);  // others wear it, too
        if (!frozenFirst) freeze();
        card->SetSpriteSelfLight(1);
        card->ChangeRenderQueue(3000);
        card->SetSpriteColor(Color::red, AllLayers);
        EXPECT_EQ(own->renderQueue(), 3000);  // as a script wished
        for (int lives = 0; lives < 2; ++lives) {
            card->Released();
            EXPECT_EQ(renderer->material(), own) << frozenFirst;  // and no copy, which the card's effects wouldn't reach
            EXPECT_EQ(own->GetFloat("_SelfLightness"), 0.2f);
            EXPECT_EQ(own->color(), Color(Color32(0x80, 0xff, 0)));
            EXPECT_EQ(own->renderQueue(), 2000);
            EXPECT_EQ(own->mainTexture(), skin);
        }
        own->shaderName("Transparent");
        EXPECT_EQ(own->renderQueue(), 3000);
    }
}

TEST_F(BattleStage, ABlackMaskSparesItsTargets) {
    const auto camera = player->hub->battleCamera;
    player->mask = camera->transform->Find("Mask")->GetComponent<SpriteRenderer>();
    const auto episode = New<EpisodeBlackMask>();
    episode->player = player;
    episode->targets = {1};
    episode->SetNode();
    player->SetMaskAlpha(1);
    const auto picture = TakePicture();
    auto Seen = [&](int id) {
        const Vector3 at = camera->WorldToScreenPoint(CardAt(id)->config->centerTrans->position());
        return picture->GetPixel(int(at.x), int(at.y)).b > 0;
    };
    EXPECT_TRUE(Seen(1));
    EXPECT_FALSE(Seen(4));
}

TEST_F(BattleStage, WhoFadesHidesHisInsides) {
    Build(R"({"at": [0, 50, -5], "Camera": {"depth": 99, "orthographic": true, "clearFlags": "SolidColor", "backgroundColor": "black"}})");
    const auto body = Build(R"({"at": [0, 50, 0], "scale": 5, "Dravo.Battle.CardConfig": {}, "Dravo.Battle.Card": {"isOffline": true},
                                "sphere": "unlit:white"})");
    body->GetComponent<Card>()->SetSpriteAlpha(0.5f, AllLayers);
    ASSERT_TRUE(ShowPictures(Pictures::OffScreen));
    Frames(1);
    const auto picture = TakePicture();
    for (int part : {45, 47, 49, 51, 53, 55}) {
        const Color seen = picture->GetPixel(picture->width() / 2, picture->height() * part / 100);
        EXPECT_NEAR(seen.r, 0.5f, 0.02f) << part;
    }
}

TEST_F(BattleStage, FlightsSpanTheWayFromCasterToTarget) {
    const char* const configs[] = {
        R"("Dravo.Battle.SkillEffectConfig": {"sourceEffects": [{"m_Effect": "@Once"}], "destEffects": [{"m_Effect": "@Dest"}],
            "flyEffects": [{"m_Effect": "@Fly", "sourcePoint": [0, 0, 1]}]})",
        R"("Dravo.Battle.ParticleConfig": {"sourceEffect": "@Once", "destEffect": "@Dest", "flyingEffect": "@Fly",
            "sourcePoint": [0, 0, 1], "destPoint": [0, 0, 5], "stretch": "Stretch_Z"})"};
    for (std::string config : configs) {
        const auto effect = Build(R"({"scale": 2, )" + config + R"(, "children": [{"name": "Once"}, {"name": "Dest"},
            {"name": "Fly", "children": [{"name": "From", "at": [0, 0, 0.5]}, {"name": "To", "at": [0, 0, 2.5]}]}]})");
        auto at = [&](const char* part) { return effect->transform->Find(part)->position(); };
        for (int index : {1, 0}) {
            if (auto nodes = effect->GetComponent<SkillEffectConfig>()) {
                nodes->Reset();
                nodes->Initialize(index, Node(6));
                nodes->Tweak(Node(6), Node(4), false);
            }
            if (auto slots = effect->GetComponent<ParticleConfig>()) {
                slots->Reset();
                slots->Initialize(index == 0, {});
                slots->Tweak(Node(6), Node(4));
            }
            EXPECT_EQ(effect->transform->Find("Once")->object->active(), index == 0);
            EXPECT_EQ(at("Dest"), CardAt(4)->GetShoujiPoint());
            EXPECT_LT(Vector3::Distance(at("Fly/From"), CardAt(6)->GetShifaPoint()), 0.001f);
            EXPECT_LT(Vector3::Distance(at("Fly/To"), at("Dest")), 0.001f);
        }
    }

    // Above its origin, and nearly straight at the viewer.
    const auto effect = Build(R"({"Dravo.Battle.SkillEffectConfig": {"flyEffects": [
        {"m_Effect": "@Fly", "sourcePoint": [0, 1, 1], "destPoint": [0, 1, 5]}]},
        "children": [{"name": "Fly", "children": [{"name": "From", "at": [0, 1, 1]}, {"name": "To", "at": [0, 1, 5]}]}]})");
    const auto flights = effect->GetComponent<SkillEffectConfig>();
    flights->flyEffects[0]->stretch = FlyEffectNode::StretchMode::Stretch_XYZ;
    for (Vector3 to : {Vector3(0, 1, -6), Vector3(0.01f, 3, -6), Vector3(4, 1, -6)}) {
        effect->transform->localScale(effect->transform->localScale() * 1.5f);  // on a card of another size
        flights->UpdateFlyingEffect({0, 2, 4}, to, flights->flyEffects[0]);
        EXPECT_LT(Vector3::Distance(effect->transform->Find("Fly/From")->position(), {0, 2, 4}), 0.001f);
        EXPECT_LT(Vector3::Distance(effect->transform->Find("Fly/To")->position(), to), 0.001f);
    }
}

TEST_F(BattleStage, OfEachStyleTheStrongestBuffIsShown) {
    const auto buffs = player->hub->fxManager;
    auto add = [&](int id, int level, const char* style, int priority) {
        buffs->AddBuffFx(
            Node(1), {}, id, level,
            ParseTemplate(Format(R"({"name": "{}", "Dravo.Battle.ParticleBuff": {"m_style": "{}", "priority": {}} })", id, style, priority),
                          "test"));
    };
    auto shown = [&] {
        Frames(1);
        std::string ids;
        for (auto& buff : CardAt(1)->GetComponentsInChildren<ParticleBuff>()) ids += buff->name()[0];
        std::ranges::sort(ids);
        return ids;
    };
    add(5, 1, "Shield", 1);
    add(4, 1, "Shield", 1);
    add(1, 1, "None", 0);
    add(2, 1, "None", 0);
    EXPECT_EQ(shown(), "125");
    add(9, 1, "Shield", 2);
    add(9, 3, "Shield", 2);
    add(9, 3, "Shield", 2);
    buffs->RemoveBuffFx(Node(1), 9, 1);
    buffs->RemoveBuffFx(Node(1), 9, 3);
    EXPECT_EQ(shown(), "129");
    buffs->RemoveBuffFx(Node(1), 9, 3);
    EXPECT_EQ(shown(), "125");
    player->roles[1]->NotifyStartDead();
    EXPECT_EQ(shown(), "");
}

TEST_F(BattleStage, DimmingTakesTwelveFramesAndLiftsTheLit) {
    Lua().globals().Set("player", player);
    Script(R"(dim = player:GetComponent(CS.Dravo.Battle.DimPlaneRenderer)
              dim:SetBattlePlayer(player)
              player.lightTargetsSet:Add(1)
              lit = CS.Dravo.Battle.DimPlaneRenderer.DimRendererInfo.New()
              lit.roleId, lit.rootObj, lit.dimPlaneRenderer, lit.dimSortingLayerName = 1, player.roles[1].roleGO, dim, "Hud"
              dim:AddDimObject(lit)
              dim:SetDimPlaneActive(true, false, function() done = dim.dimPlaneRenderer.color.a end))");
    Frames(11);
    EXPECT_EQ(Script("return tostring(done) .. lit.renderers[1].sortingLayerName"), "nilHud");
    Frames(1);
    EXPECT_EQ(Script("return ('%.2f'):format(done)"), "0.55");
    Script("player.lightTargetsSet:Clear() dim:SetDimPlaneActive(false, false, nil)");
    Frames(11);
    EXPECT_EQ(Script("dim:ResetSortingLayer(false) return lit.renderers[1].sortingLayerName"), "Hud");
    Frames(1);
    EXPECT_EQ(Script("dim:Clear() return lit.renderers[1].sortingLayerName"), "Default");
}

TEST_F(BattleStage, OneLightGroupOfAKindIsLit) {
    const auto lights = player->GetComponent<LightController>();
    Frames(1);
    lights->lightGroup[0]->confilictLayer = LightController::ConflictType::skill;
    lights->SwitchLight(0);
    lights->SwitchLight(2);
    lights->SwitchLight(3);
    Texts lit;
    for (auto& light : Light::Active()) lit.push_back(light->name());
    EXPECT_THAT(lit, ElementsAre("Spot", "Lamp"));
    EXPECT_THAT(Errors(), ElementsAre("Can't find light group，index =3"));
}

TEST_F(BattleStage, AnOutsideSkillFadesInItsLastTenthOfASecond) {
    Time::Drive(0.05);
    Lua().globals().Set("scene", Build(R"({"Camera": {}, "Dravo.Battle.BattleOutsideScene": {"m_camera": "@"},
        "TimelineDirector": {"asset": {"TimelineTrack": {"clips": [{"duration": 1}]}}}, "children": [{"name": "View", "RawImage": {}, "CanvasGroup": {}}]})"));
    Lua().globals().Set("manager", player->hub->outsideManager);
    Script(R"(local Battle, view = CS.Dravo.Battle, scene.transform:Find("View")
              manager.image, manager._canvasGroup = view:GetComponent(CS.RawImage), view:GetComponent(CS.CanvasGroup)
              native.replace(Battle.BattleOutsideScene, "LoadSkill", function(self, path, loaded)
                  loaded(self:GetComponent(CS.TimelineDirector), self.m_camera) end)
              native.replace(Battle.BattleOutsideSkillManager, "StopPlay", function(self) self.state = 3 end)
              manager:TryLoadSkill("meteor", function() manager:BegainPlay() end))");
    const auto manager = player->hub->outsideManager;
    RunFor(2, [&] { return manager->state == BattleOutsideSkillManager::PlayState::exiting && manager->_canvasGroup->alpha < 0.9f; });
    EXPECT_NEAR(manager->_canvasGroup->alpha, 0.5f, 0.01f);
    RunFor(2, [&] { return !manager->IsPlaying(); });
    EXPECT_EQ(manager->director->time(), 1);
    EXPECT_EQ(manager->_canvasGroup->alpha, 0);
    // The first one's fade must not end the second.
    Script(R"(local function play() manager:TryLoadSkill("meteor", function() manager:BegainPlay() end) end
              play()
              native.replace(CS.Dravo.Battle.BattleOutsideScene, "LoadSkill", function(self, path, loaded) answer = loaded end))");
    Frames(5);
    Script(R"(manager.director:Stop() manager:TryLoadSkill("comet", function() end))");
    Frames(5);
    EXPECT_EQ(manager->state, BattleOutsideSkillManager::PlayState::loading);
    const auto camera = BattleOutsideScene::instance->m_camera;
    EXPECT_TRUE(camera->enabled());
    manager->Clear();
    EXPECT_FALSE(camera->enabled());  // others get its picture
    Script(
        R"(native.replace(CS.Dravo.Battle.BattleOutsideScene, "LoadSkill", nil) native.replace(CS.Dravo.Battle.BattleOutsideSkillManager, "StopPlay", nil))");
}

TEST_F(BattleStage, ASnapshotIsTakenOnceAndMapsItsPlane) {
    const auto snapshots =
        Build(R"({"Camera": {"enabled": false, "orthographic": true, "clearFlags": "SolidColor", "backgroundColor": "red"},
                  "Dravo.Battle.NodeSnapshotManager": {"snapshotCamera": "@", "MaxTextureSize": 256}})")
            ->GetComponent<NodeSnapshotManager>();
    snapshots->snapshotCamera->cullingMask = LayerMask({"Snapshot"});
    ASSERT_TRUE(ShowPictures(Pictures::OffScreen));
    const auto info = snapshots->Snapshot(Node(1), true);
    EXPECT_EQ(Format("{} {}", info->renderTexture->width(), info->renderTexture->height()), "250 256");
    const auto picture = Texture::Create(250, 256);
    RenderTexture::active = info->renderTexture;
    picture->ReadPixels({0, 0, 250, 256});
    RenderTexture::active = nullptr;
    EXPECT_NE(picture->GetPixel(100, 110), Color::red);  // the knight, and nothing of the field around him
    EXPECT_EQ(picture->GetPixel(2, 2), Color::red);
    EXPECT_EQ(info->trPos, Vector3(1.25f, 2.8f, 0));
    EXPECT_EQ(info->mesh->uv2().count(), 4);
    EXPECT_EQ(CardAt(1)->object->layer, 0);
    EXPECT_EQ(snapshots->Snapshot(Node(1), false), info);
    EXPECT_EQ(snapshots->Snapshot(Node(7), true)->normalizedPos, info->normalizedPos);  // it faces the camera, too
}

TEST_F(BattleStage, AShowcaseTurnsItsHeroAndPlaysTimelinesWithoutAnAction) {
    const auto showcase = Build(R"({"Dravo.Battle.UIActorNode": {"angleY_Rotate": 30}})")->GetComponent<UIActorNode>();
    showcase->AttachActor(Make("art/characters/priest.prefab"), false, false, 5);
    showcase->AttachSummonActor(Make("art/characters/wolf.prefab"), false);
    const auto assistant = Node(1)->object->AddComponent<UIAssistant>();
    assistant->director = DirectorAt(1);
    assistant->node = Node(1);
    assistant->RegisterHandler([](std::string what) { heard.push_back(what); });
    assistant->Play(Load<TimelineAsset>("art/skill/die.playable"));
    RunFor(2);
    EXPECT_THAT(Heard(), ElementsAre("PlayBegin", "OnStartDie", "OnDie", "PlayEnd"));
    EXPECT_EQ(CardAt(1)->animator->CurrentState().name, "fall");
    EXPECT_NEAR(showcase->transform->eulerAngles().y, 210, 0.01f);
    showcase->DettachActor();
    EXPECT_FALSE(showcase->card || showcase->summonCard);
}

TEST_F(BattleStage, AShowcasesCameraWaitsForItsModel) {
    const auto show = Build(R"({"ShowCameraAnim": {}, "TimelineDirector": {"playOnAwake": false}})")->GetComponent<ShowCameraAnim>();
    const auto model = Build(R"({"Animator": {"controller": {"states": {"ShowUI": {"clip": {"length": 1}}}}}})")->GetComponent<Animator>();
    show->Play(0, Load<TimelineAsset>("art/skill/mask.playable"), CardAt(1)->animator);
    EXPECT_FALSE(show->IsPlaying());  // the knight has no such state
    show->Play(0, Load<TimelineAsset>("art/skill/mask.playable"), model);
    Frames(8);
    EXPECT_FALSE(show->GetComponent<TimelineDirector>()->IsPlaying());
    Frames(4);
    EXPECT_TRUE(show->GetComponent<TimelineDirector>()->IsPlaying() && !show->IsPlaying());
}

TEST_F(BattleStage, OverlaysOfABuffShareTheCircle) {
    const auto buff = Build(R"({"Dravo.Battle.ParticleBuff": {"superimposed": 3, "overlayGo": "@Orb"}, "children": [{"name": "Orb"}]})")
                          ->GetComponent<ParticleBuff>();
    for (int i = 0; i < 4; ++i) buff->Apply(Node(1), {});
    ASSERT_EQ(buff->transform->childCount(), 4);
    EXPECT_NEAR(buff->transform->child(3)->localEulerAngles().y, 240, 0.01f);
    buff->Revert();
    EXPECT_EQ(buff->transform->childCount(), 1);
}

TEST_F(BattleStage, AnEffectGetsItsOwnStencilBack) {
    ParticleSystemStencilDriver driver(
        ParseTemplate(R"({"box": {"values": {"floats": {"_Stencil": 2, "_StencilComp": 8, "_StencilOp": 0}}}})", "test"));
    const auto renderer = driver.instance->GetComponent<Renderer>();
    auto stencil = [&] { return Format("{} {}", renderer->material()->GetInt("_Stencil"), renderer->material()->GetInt("_StencilComp")); };
    driver.InitStencilData();
    driver.SetStencil(5, Stencil::Equal, Stencil::Replace);
    EXPECT_EQ(stencil(), "5 3");
    driver.Destroy();
    EXPECT_EQ(stencil(), "2 8");
}

TEST_F(BattleStage, ScriptsSortShowAndDressRenderers) {
    Lua().globals().Set("body", Build(R"({"SpriteCombiner": {"sortingOrder": 1}, "children": [
        {"layer": 9, "SkinnedSprite": {"sortingOrder": 3, "sharedMaterial": "color:red"}},
        {"layer": 9, "SkinnedSprite": {"sortingOrder": 7, "sharedMaterial": "color:blue", "combined": true}},
        {"layer": 10, "SkinnedSprite": {"sortingOrder": 5, "sharedMaterial": "color:blue"}}]})"));
    Script(R"(Utility, sprites, card = CS.Dravo.Battle.CardUtility, {}, body:AddComponent(CS.Dravo.Battle.Card)
              for i = 1, 3 do sprites[i] = body.transform:GetChild(i - 1):GetComponent(CS.SkinnedSprite) end
              function shown() return ("%s %s %s"):format(sprites[1].object.activeSelf, sprites[2].object.activeSelf, sprites[3].object.activeSelf) end)");
    const std::pair<const char*, const char*> cases[] = {
        {"return table.concat({Utility.GetMaxMinSortingOrder(sprites, 100, -100)}, ' ')", "3 7"},
        {"Utility.SetupLayerForSpriteMesh(sprites, 512) return shown()", "true false false"},
        {"Utility.SetLayerActive(sprites, 1024, true) return shown()", "true false true"},
        {"Utility.SetupLayer(sprites, 512) return shown()", "true true false"},
        {"Utility.SetLayerActiveForSpriteMesh(sprites, 512, true) return shown()", "true false false"},
        {"Utility.InstantiateMaterial(sprites, card.materials) return #card.materials[9] .. sprites[2].sharedMaterial.color.r", "11"},
        {"Utility.ChengeRenderQueue(card.materials[10], 77) return sprites[3].sharedMaterial.renderQueue", "77"},
        {"Utility.ClearStencil(card.materials[10]) return sprites[3].sharedMaterial:GetInt '_Stencil'", "1"},
        {"local all = {body:GetComponent(CS.SpriteCombiner)} Utility.SetupSortingOrderOffsetForCombiner(all, 4) "
         "return CS.Dravo.Battle.SpriteCombinerReflection.GetSortingOrder(all[1])",
         "5"},
        {"shade = CS.Material.Plain({}, 'Lit') shade.name = 'Shadow' Utility.ChangeMaterial({sprites[1]}, shade) "
         "Utility.InstantiateShadow(sprites, card.materials[10]) return #card.materials[10]",
         "2"},
        {"library = CS.Dravo.Battle.MaterialAsset.New() library:AddMatetialList {shade, shade} "
         "return library:GetMatetialCount() .. tostring(library:GetMatetialByName 'Shadow')",
         "2nil"},
        {"library:OnEnable() return library:GetMatetialByName('Shadow').name", "Shadow"},
        {"local one, combiner = CS.Dravo.Battle.SkinnedSpriteReflection, {body:GetComponent(CS.SpriteCombiner)} "
         "one.SetSharedMaterial(sprites[2], shade) one.SetSortingOrder(sprites[2], 9) one.SetColor(sprites[2], CS.Color.New(1, 0, 0, 1)) "
         "one.SetCombined(sprites[2], false) Utility.SetupSortingLayerIDForCombiner(combiner, 4) "
         "return one.GetSharedMaterial(sprites[2]).name .. one.GetSortingOrder(sprites[2]) .. one.GetColor(sprites[2]).g .. "
         "tostring(one.GetCombined(sprites[2])) .. CS.Dravo.Battle.SpriteCombinerReflection.GetSortingLayerID(combiner[1])",
         "Shadow90false4"},
        {"author = body:AddComponent(CS.SkinnedMeshRendererHelper) author:FindAllMeshRenderer() author:SeqSorter() "
         "author.select = sprites[1] author:ChangeRenderer() author.list[2]:ChangeOrder() "
         "return #author.list .. ' ' .. author.Edit.order .. ' ' .. sprites[2].sortingOrder",
         "3 200 9"}};
    for (auto [code, result] : cases) EXPECT_EQ(Script(code), result) << code;
    EXPECT_THAT(Errors(), ElementsAre(HasSubstr("MaterialAsset中已存在名叫[Shadow]的Material！")));
}
