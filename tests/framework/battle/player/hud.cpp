// Bars, texts, bubbles and cut-scenes on a loaded stage.
#include "engine/draw/assets/material.h"
#include "tests/framework/battle/player/BattleWorld.h"
#include <gtest/gtest.h>

struct BattleHud : testing::Test, BattleWorld {
    BattleHud()
        : BattleWorld(Files{{"art/cartoon.prefab", R"({"Dravo.Battle.BattleCutsceneCartoon": {"waitTime": 1, "image": "@", "zh_texs":
            ["gradient:red,blue", "gradient:red,red"], "en_texs": ["gradient:white,blue", "gradient:white,red"]}, "RawImage": {}, "CanvasGroup": {}})"},
                            {"art/choice.prefab",
                             R"({"Dravo.Battle.BattleCutsceneDialog": {"shotList": [{"scripts": ["@Ask"], "selection": ["@Choice"]}]},
                "children": [{"name": "Ask", "Text": {"text": "Well?"}}, {"name": "Choice", "active": false}]})"},
                            {"art/arena.scene", R"({"name": "arena", "children": [{"name": "Pillar"}]})"},
                            {"art/maps/battle/layout/more.prefab", R"({"use": "field_f3b3_1_a",
                "Dravo.Battle.BattleJumpoutManager": {"upper": {"center": [0, 5, 0], "size": [2, 2, 2]}},
                "change": {"CanvasTalkingBubble": {"Dravo.Battle.BattleTalkingBubbleManager": {"staticBubbles": ["@Say_1", "@Say_2", "@Say_3"]}, "children": [
                    {"name": "Say_$n", "repeat": {"count": 3}, "Text": {}, "Dravo.Battle.BattleStaticBubble": {"bubbleId": "$n"}}]}}})"}}) {
    }
};

TEST_F(BattleHud, BarsFollowTheReport) {
    Script(R"lua(
        begin(1, 7)
        player:SetActorHudData(7, 100, 10, 100, 100, 1, "", true, 1, false)
        load()
        local bar, large = hud(1), hud(7)
        for _, case in ipairs {
            {function() bar:AnimateHp(-996, 0, 1, 0) end, 4, 0.01},
            {function() bar:ModifyHp(1, 5000) end, 1000, 1},
            {function() bar:ModifyMaxHp(1, 500) end, 500, 1},
            {function() bar:ModifyHp(1, 200) bar:ModifyMaxHp(1, 400) end, 100, 0.25},
            {function() bar:ModifyMaxHp(1, 1000) end, 700, 0.7},
            {function() bar:ModifyHp(1, 0 / 0) end, 0, 0},
        } do
            case[1]()
            same(bar.hp, case[2])
            same(bar.hp_bar.fillAmount, case[3])
            same(bar.hpWarningEffect ~= nil, case[3] < 0.3)
        end
        large:AnimateHp(-12345, 0, 7, 0)
        same(large.hp, 87.655)

        -- A shield that overflows is drawn from the far end; the trailing bar catches up even if a death has cut it short.
        bar:ModifyHp(1, 800)
        bar:AnimateSp(400)
        bar:AnimateNegativeHp(250)
        frame(0.1)
        player:GetRole(1, true):NotifyDead()
        player:GetRole(1, true):NotifyRevive()
        run(3, 0.02)
        same(bar.hp_di.fillAmount, 0.8)
        same(bar.sp_bar.fillAmount, 0.4)
        same(bar.sp_bar.fillOrigin, 1)
        same(bar.nHp_bar.fillAmount, 0.25)
        same(bar.nHp_bar.transform.worldScale.x, bar.hp_bar.transform.worldScale.x)

        large.directionOverride = Battle.BattleHudStyle.Direction.Horizontal
        large:ResetHud()
        large:AnimateHp(-66700, 0, 7, 0)
        same(large.hp_bar.transform.rect.width, 30, "of 90, rounded up")
        frame(0.1)
        same(large.hp_di.transform.rect.width, 90 - 1.2 * 0.1 * 90)

        local role = player:GetRole(1, true)
        for _ = 1, 2 do bar:AddBuff(role, 5, "star") end
        bar:AddBuffArray(role, 5, "star")
        bar:AddBuffArray(role, 5, "heart")
        local label = bar.buffList:GetChild(0):Find("Count").object:GetComponent(CS.Text)
        assert(bar.buffList.childCount == 3 and label.text == "2" and label.enabled)
        bar:RemoveBuff(1, 5)
        assert(not label.enabled)

        player:Replay()
        frame(0.1)
        assert(bar.hp == 1000 and bar.negativeHp == 0 and bar.buffList.childCount == 0)
        for _ = 1, 2 do
            player:Replay()
            bar:AnimateHp(-100, 0, 1, 0)
            run(0.4)
        end
        same(bar.hp_di.fillAmount, 1)
        bar:AnimateHp(100, 0, 1, 0)

        -- Bars that are kept for the next wave are what that begins with, as often as it is played.
        bar:SetIsSkipResetHud(true)
        bar:AnimateHp(-400, 0, 1, 0)
        load()
        for _ = 1, 2 do
            same(bar.hp, 600)
            bar:AnimateHp(-100, 0, 1, 0)
            role:NotifyDead()
            player:Replay()
            frame(0.1)
            assert(bar.object.activeSelf)
        end
    )lua");
}

TEST_F(BattleHud, ABarKeepsWhatScriptsGaveItAndLeavesTheDataAlone) {
    Script(R"lua(
        function onEvent(name, role)
            if name ~= "BattleRoleLoaded" then return end
            for id = 5, 6 do role.node.Hud:AddBuff(role, id, "star") end
            player.hub.hudManager:Reset()
            role.node.Hud:RemoveBuff(role.id, 6)
        end
        begin(1, 7)
        player:SetActorHudData(7, 5e9, 0, 5e9, 100, 1, "", false, 1, false)
        player:BeginSkill(1, {7}, skill "blow", 1, 0)
        player:AppendHud(7, -3e9, 0, 0, 0, 1, 3e9)
        load()
        onEvent = nil
        local bar, data, enemy = hud(1), player:GetRole(1, true).hudData, hud(7)
        same(bar.buffList.childCount, 1)
        player:Play()
        finish()
        same(enemy.hp, 5e9 - 2147483647)
        player:Replay()
        frame(0.1)
        same(bar.buffList.childCount, 1)

        bar:AnimateHp(-400, 0, 1, 0)
        bar:SetIsSkipResetHud(true)
        enemy:SetIsSkipResetHud(true)
        player:ClearBattleRightPals()
        data.hp = 777
        load()
        player:Replay()
        frame(0.1)
        assert(data.hp == 777 and bar.hp == 600 and bar.buffList.childCount == 0 and not enemy.object.activeSelf)
    )lua");
}

TEST_F(BattleHud, ABarStandsStillWhileTheCameraShakes) {
    Script(R"lua(
        begin(1)
        load()
        run(1)
        local bar = hud(1).transform
        local place = bar.anchoredPosition
        player.cameraRigController.impluseSource:Generate()
        for _ = 1, 5 do
            frame(0.02)
            same(bar.anchoredPosition.x, place.x)
            same(bar.anchoredPosition.y, place.y)
        end
    )lua");
}

// Whatever their last bar did to them.
TEST_F(BattleHud, SignsAndIconsOutOfThePoolLookNew) {
    Script(R"lua(
        for _, kind in ipairs {"MpEffect", "HudEffect", "BuffIcon"} do
            CS.Dravo.Base.GameObjectPool.GetPrefabPool():SetActive(CS.PoolType[kind], true)
        end
        begin(1)
        load()
        local bar, role = hud(1), player:GetRole(1, true)
        for _ = 1, 2 do
            bar:AddBuffArray(role, 1, "star")
            bar:AnimateMp(100)
            bar:AnimateHp(-900, 0, 1, 0)
            same(bar.buffList:GetChild(0).object:GetComponent(CS.Image).color.b, 0x40 / 255)
            same(bar.hpWarningEffect.transform:Find("Size/Sign").object:GetComponent(CS.Image).color.a, 1)
            assert(bar.effect.gameObject.activeSelf)
            bar:SetAlpha(0.3)
            bar:AnimateMp(-100)
            bar:AnimateHp(900, 0, 1, 0)
            bar:RemoveBuffArray(1, 1, "star")
            bar:AddBuff(role, 1, "star")
            bar:RemoveBuff(1, 1)
        end
    )lua");
}

TEST_F(BattleHud, TheBossHasLayers) {
    Script(R"lua(
        begin(10)
        player:SetActorHudData(10, 3000, 0, 3000, 100, 1, "", false, 3, true)
        load()
        local boss = hud(10)
        local function shows(change, layer, percent, label)
            boss:AnimateHp(change, 0, 10, 0)
            same(boss.targetLayer .. boss.layerText.text, layer .. label)
            same(boss:GetHpBar(layer).fillAmount, percent)
        end
        shows(-1000, 1, 1, "x2")
        shows(-1, 1, 0.999, "x2")
        shows(501, 2, 0.5, "x3")
        shows(-2000, 0, 0.5, "x1")
        same(boss.hpSpeed, 2)
        run(0.5, 0.05)
        same(boss.currentLayer, 1)
        run(0.7, 0.05)
        same(boss.currentLayer + boss.currentPercent, 0.5)
        shows(-9000, 0, 0, "x1")
        boss:ModifyHp(10, 3000)
        boss:ModifyMaxHp(10, 6000)
        shows(0, 2, 1, "x3")
        boss:ModifyMaxHp(10, 3000)

        for _, range in ipairs {{0, 1000}, {1000, 5000}, {5000, 20000}} do player:SetActorBossHpData(10, unpack(range)) end
        local badge = boss.level.transform.parent.object
        boss:ResetHud()
        assert(not badge.activeSelf)
        shows(0, 0, 0, "")
        shows(-3000, 1, 0.5, "x1")
        shows(-22000, 2, 1, "x2")
        same(heard[#heard], "BattleBossHpChange -22000 3000 3000")
        boss:ResetHud()
        boss:ModifyMaxHp(10, 6000)
        shows(0, 0, 0, "")
        boss:ModifyHp(10, 3000)
        shows(0, 1, 0.5, "x1")
        same(heard[#heard], "BattleBossHpChange 0 3000 6000")
        boss:AnimateHp(-1000, 0, 10, 0)
        boss:SetIsSkipResetHud(true)
        player.hub.hudManager:Reset()
        same(boss.data.hp, 3000, "and not the damage")
        boss.data.bossHpData.isBoss = false
        boss:ResetHud()
        assert(badge.activeSelf)
    )lua");
}

TEST_F(BattleHud, FloatingTextsAreShortenedDressedAndUsedAgain) {
    Script(R"lua(
        begin(1)
        load()
        local texts, role = player.hub.textManager, player:GetRole(1, true)
        for text, short in pairs {["-123456"] = "-123k", ["+99999"] = "+99999", ["- 2500000!"] = "- 2m!", ["+1.5"] = "+1", ["123456-"] = "123456-",
                                  ["-100000 +1000000"] = "-100k +1000k", ["-99999999999"] = "-2147m"} do
            same(texts:FormatByUnits(text, {}), short)
        end

        local function show(style, text, delay, colors) return texts:FindFloatText(texts:FloatText(style, text, role.node, delay, false, {}, role, colors)) end
        local both = show("damage\tbuff", "-200000\t+200000", 0.5, "\tff0000-000000-00ff0080")
        local function label(name) return both.animated.transform:Find(name).object:GetComponent(CS.RichTextMesh) end
        local first, second = label "Text", label "Text1"
        same(first.text .. second.text, "-200k+200000")
        assert(second.colorGradient.topLeft.r == 1 and math.abs(second.outlineColor.a - 0.5) < 0.01 and not both.root.activeSelf)
        local object, firstPlace = both.root, both.rect.anchoredPosition.y
        run(0.6)
        assert(object.activeSelf and math.abs(both.rect.anchoredPosition.y - firstPlace) < 1 and math.abs(firstPlace) > 10, firstPlace)
        run(1.2)
        same(#texts.textList, 0)
        local caption = show("skill", "Now", 0)
        assert(caption.root == object and object.transform.parent == hud(1).root and not second.object.activeSelf)
        same(caption.animated.transform.localScale.x, 0.5, "as its clip begins")

        assert(not show("unknown", "1", 0))
        same(takeLog(), "Battle Float Text can not find style:unknown\n")
        player.hub:Reset()
        same(#texts.textList, 0)
        show("skill", "Now", 0)
        player:ClearBattle()
        same(#texts.textList .. #texts.goPools, "01")
    )lua");
}

TEST_F(BattleHud, BubblesSpeakAndIntroduce) {
    Script(R"lua(
        begin(1, 7)
        player:SetActorBubbleData(1, "Hero", 3, ("long "):rep(20), "short", 1, "Hello")
        load()
        local bubbles, node = player.hub.bubbleManager, player:GetRole(1, true).node
        local before = bubbles.transform.childCount
        bubbles:Show(node, ("word "):rep(12))
        run(0.5)
        local size = bubbles.dynamicBubbles[1].transform.sizeDelta
        assert(size.x == 260 + 36 and size.y > 80, size.x .. " " .. size.y)
        run(2)
        same(#bubbles.dynamicBubbles, 0)
        for _, shown in ipairs {false, true} do
            bubbles:Show {name = "Hero", skill = "Blow", desc = "Hits", image = "star"}
            bubbles:Show(node, "word")
            bubbles.object:SetActive(shown)
        end
        frame(0.1)
        same(bubbles.transform.childCount, before, "what was hidden is over")
        bubbles:Show {name = "Hero", skill = "Blow", desc = "Hits", image = "nobody"}
        frame(0.1)
        same(bubbles.transform.childCount, before, "no empty panel stays")
        assert(takeLog():find "nobody")

        bubbles:Show(bubbles.collection.bubbles[1].object, "far out", CS.Vector3.New(50, 0, 0))
        run(0.1)
        local far = bubbles.dynamicBubbles[1].transform
        same(far.anchoredPosition.x, (bubbles.transform.rect.width - far.sizeDelta.x) / 2)
        run(2)

        bubbles:Show(player:GetRole(7, true).node, 1, "")
        assert(not bubbles.bubbleGo, "it has nothing to say")
        bubbles:Show(node, 1, "")
        local card = bubbles.bubbleGo.gameObject:GetComponent(Battle.BattleIntroductionBubble)
        run(0.2)
        same(card.bubbleFrame.sizeDelta.y, 160 + card.info1.transform.sizeDelta.y + math.max(card.info2.transform.sizeDelta.y, card.defaultHeight) - 2 * card.defaultHeight)
        assert(card.bubbleFrame.sizeDelta.y > 200)
        bubbles:Show(node, 1, "")
        assert(card.words.object.activeSelf and not card.heroName.object.activeSelf)
        bubbles:Show(node, 1, "")
        assert(not bubbles.bubbleGo and card.bubbleFrame.sizeDelta.y == 160)
        local role, hub = node.role, player.hub
        bubbles:Show(node, "word")
        bubbles:Show(bubbles.collection.introductionBubbles[1].object, role.bubbleData, CS.Vector3.New(50, 0, 0), 1, "")
        run(0.1)
        same(bubbles.bubbleGo.gameObject.transform.anchoredPosition.x, (bubbles.transform.rect.width - 270) / 2)
        hub:Reset()
        same(#bubbles.dynamicBubbles, 0)
        for _, ending in ipairs {function() hub:NotifyBattleEnd() end, function() hub:Reset() end, function() role:NotifyDead() end} do
            role:Reset()
            bubbles:Show(node, 1, "")
            assert(bubbles.bubbleGo)
            ending()
            assert(not bubbles.bubbleGo and not bubbles.actorNode)
        end

        local function second(id) return "second " .. id end
        player:RegisterRequireBubbleTextHandler(function() return "first" end)
        player:RegisterRequireBubbleTextHandler(second)
        same(Events.OnRequireBubbleText(4), "second 4")
        player:UnRegisterRequireBubbleTextHandler(second)
        same(Events.OnRequireBubbleText(4), "first")
    )lua");
}

TEST_F(BattleHud, AStageHasItsBackgroundItsOwnBubblesAndRoomToJump) {
    Script(R"lua(
        player:BattleBegin "art/maps/battle/layout/more.prefab"
        player.backgroundDirectory = Battle.BattleBackgroundDirectory.New()
        player:SetBackgroundScenePath "art/arena.scene"
        player:RegisterRequireBubbleTextHandler(function(id) return id < 3 and "line " .. id or nil end)
        enter(1, 3, 6)
        load()
        local bubbles = player.hub.bubbleManager
        local mine, nobodys, silent = unpack(bubbles.staticBubbles)
        assert(CS.SceneObject.Find "Pillar" and mine.text.text == "line 1" and not nobodys.object.activeSelf)
        bubbles.player = player
        player:GetRole(1, true):NotifyDead()
        assert(not mine.object.activeSelf)
        player:Replay()
        assert(mine.object.activeSelf and not nobodys.object.activeSelf and not silent.object.activeSelf and player:GetRole(1, true).roleGO.activeSelf)

        local jumps = player.hub.object:GetComponent(Battle.BattleJumpoutManager)
        same(jumps:GetJumpBounds(player:GetRole(6, true).node).center.y, 5)
        same(jumps:GetJumpBounds(player:GetRole(1, true).node).center.y, 0)
        local carrier = jumps:AllocJumpoutNode()
        jumps:ReleaseJumpoutNode(carrier)
        assert(jumps:AllocJumpoutNode() == carrier and jumps:AllocJumpoutNode() ~= carrier)

        player:ClearBattle()
        run(0.5)
        assert(not CS.SceneObject.Find "Pillar")
        player:SetBackgroundScenePath "art/arena.scene"                -- of a battle that is never loaded
        player:ClearBattle()
        same(player.backgroundLoader.scenePath, "")
    )lua");
}

TEST_F(BattleHud, CutScenesAndStopsTakeTheTapsAndGiveThemBack) {
    Script(R"lua(
        begin(1)
        player:SetupCutscene "art/battle/scenes/dialog.prefab"
        player:SetupCutscene "art/cartoon.prefab"
        player:SetupSuspend(1, "art/battle/scenes/stop.prefab")
        player:SetupSuspend(1, "art/battle/scenes/stop.prefab")
        load()
        local input = player.hub.input
        local function tap() input:ExcuteOnClick {} end
        local function scene() return player:GetPlayingEpisode().cutscene end
        player:Play()
        local line = scene().shotList[1].scripts[1]
        run(0.09, 0.03)
        same(line.text, "Nob")
        tap()
        frame(0.01)
        same(line.text, "Nobody has ever passed this gate.")

        await(function() return not input.enabled end)
        same(lines "BattleDialog ", "1;2")
        local cartoon = scene()
        run(1.2)
        assert(cartoon.image.texture == cartoon.en_texs[2])
        cartoon:ShowNext()
        run(0.7)
        assert(input.enabled and count "BattleSuspend 1" == 1)

        run(5)
        tap()
        frame(0.1)
        assert(count "ClickBattleSuspend 1" == 1 and count "BattleSuspend 1" == 2 and CS.SceneObject.Find "TapToStrike")
        player:Stop()
        frame(0.1)
        assert(#input.clickHandlers == 1 and not CS.SceneObject.Find "TapToStrike", "only the bubbles listen")
    )lua");
}

TEST_F(BattleHud, ADialogWaitsForAChoice) {
    Script(R"lua(
        begin(1)
        player:SetupCutscene "art/choice.prefab"
        load()
        player:Play()
        run(3)
        assert(CS.SceneObject.Find "Choice" and count "BattleEvent BattleEnd" == 0)
        player:GetPlayingEpisode().cutscene:OnSelect()
        finish()
    )lua");
}

TEST_F(BattleHud, ABarMayStandUprightBlinkAndGetACanvas) {
    const auto blinking = engine::Material::Plain(engine::Color::white);
    engine::ShaderValues values;
    values.SetFloat("_UseUIBlink", 0);
    blinking->values(values);
    Lua().globals().Set("own", blinking);
    Script(R"lua(
        begin(1)
        load()
        local bar = hud(1)
        bar.manager.style.enableHpWarningBlink, bar.hp_bar.material = true, own
        bar.hpBlinkGraphics = {{graphic = bar.hp_bar}, {graphic = bar.level, showModel = Battle.BattleHud.ShowModel.Trigger}}
        bar.directionOverride = Battle.BattleHudStyle.Direction.Vertical
        bar:ResetHud()
        for _ = 1, 2 do
            bar:ModifyHp(1, 299)
            assert(bar.hp_bar.material:IsKeywordEnabled "UI_BLINK" and not own:IsKeywordEnabled "UI_BLINK" and bar.level.object.activeSelf)
            bar:ModifyHp(1, 300)
            assert(bar.hp_bar.material == own and not bar.level.object.activeSelf)
        end
        frame(0.1)
        same(bar.hp_bar.transform.rect.height, 4, "of 11, rounded up")
        same(bar.hp_di.transform.rect.height, 11 - 1.2 * 0.1 * 11)

        local dim = Battle.EpisodeDim.New()
        assert(not dim:SetHudCanvasActive(1, false, bar) and dim:SetHudCanvasActive(1, true, bar))
        local canvas = bar:GetComponent(CS.Canvas)
        local lifted = canvas.sortingLayer
        assert(dim:SetHudCanvasActive(1, false, bar) and canvas.enabled and canvas.sortingLayer < lifted)
    )lua");
}

TEST_F(BattleHud, AHarderHitIsWrittenLarger) {
    Script(R"lua(
        begin(1)
        load()
        local style, by = Battle.BattleFloatTextStyle.New(), Battle.BattleFloatTextStyle.PlayerProperty
        style.scaleInfos = {{playerProperty = by.HP, enable = true, scaleRanges = {{max = 0.1, scale = 1.5}, {max = 0.4, scale = 2}}},
                            {playerProperty = by.Segment, enable = true, scaleRanges = {{max = 2, scale = 3}, {max = 9, scale = 4}}}}
        for number, scale in pairs {[-100] = 1.5, [-101] = 2, [-900] = 2, [50] = 3} do
            player.hub.textManager:CalculateTextScale(style, {number}, player:GetRole(1, true), 2)
            same(style.Scale.x, scale, number)
        end
    )lua");
}
