// The battle player, driven by scripts from the report to its end.
#include "framework/battle/editor/SkillUtil.h"
#include "tests/framework/battle/player/BattleWorld.h"
#include <gtest/gtest.h>

// Skills that only send events. Each "OnLuaCallback" tells its place.
static const BattleWorld::Files plainSkills = {
    {"art/skill/quick.playable", R"({"EventTrack": {"clips": [{"start": 0.1, "duration": 0.01, "eventName": "OnHit"},
        {"start": 0.2, "duration": 0.01, "eventName": "OnNext"}, {"start": 0.9, "duration": 0.1, "eventName": "OnLuaCallback", "param": "0"}]}})"},
    // Its later hits come after it has let the next one begin.
    {"art/skill/late.playable", R"({"EventTrack": {"clips": [{"duration": 0.01, "eventName": "OnLuaCallback", "param": "0"},
        {"start": 0.3, "duration": 0.01, "eventName": "OnHit"}, {"start": 0.4, "duration": 0.01, "eventName": "OnNext"}]},
      "EventTrack": {"segment": 1, "clips": [{"start": 0.8, "duration": 0.01, "eventName": "OnHit", "param": "1"},
        {"start": 0.9, "duration": 0.01, "eventName": "OnLuaCallback", "param": "1"}]},
      "EventTrack": {"segment": 2, "clips": [{"start": 0.35, "duration": 0.01, "eventName": "OnNext"},
        {"start": 2, "duration": 0.01, "eventName": "OnHit", "param": "2"}, {"start": 2.1, "duration": 0.01, "eventName": "OnLuaCallback", "param": "2"}]}})"},
    {"art/skill/masked.playable", R"({"BlackMaskTrack": {"clips": [{"duration": 3}]},
      "EventTrack": {"clips": [{"start": 0.5, "duration": 0.1, "eventName": "OnLuaCallback"}]}})"},
    {"art/skill/phoenix.playable", R"({"EventTrack": {"clips": [{"duration": 0.01, "eventName": "OnDie"},
        {"start": 0.1, "duration": 0.01, "eventName": "OnRevive"}, {"start": 1, "duration": 1, "eventName": "OnNext"}]}})"},
    {"art/skill/aimed.playable", R"({"AnimationTriggerTrack": {}, "EventTrack": {"clips": [{"eventName": "OnHit"}]}})"},
    {"art/skill/broken.playable", "{\"EventTrack\": {\n\"clips\": [{\"begin\": 1}]}}"}};

struct BattlePlayer : testing::Test, BattleWorld {
    BattlePlayer() : BattleWorld(plainSkills) {}
};

TEST_F(BattlePlayer, OneBlowMovesOneBar) {
    Script(R"lua(
        local progress = {}
        player:RegisterLoadingProgressChangedHandler(function(share) progress[#progress + 1] = share end)
        begin(1, 7)
        player:RegisterSummoned(101, 7, "art/characters/wolf.prefab")
        player:RoundStart(1, 1, 0.2)
        player:BeginSkillNew(1, {7}, skill "blow", 2, 0, 55)
        player:AppendHud(7, -250, 0, 0, 0, 1, 250)
        player:AppendCountDamageNew(7, 1, 250, 0, 55)
        player:AppendAction(7, skill "hit", 0)
        player:EndSkill()
        player:SetNeedSaveTimeDataDic(true)
        play()
        same(lines "", "BattleEvent BattleBegin;RoundBegin 1;RoundActionBind;BattleAction 1 55;BattleHpChange 250 1 7 55;RoundActionBind;" ..
             "BattleHit 7 7 0;RoundActionBind;WeaponPowerChange 0#101;BattleHit 101 101 0;BattleEvent BattleEnd")
        same(hud(7).hp_bar.fillAmount, 0.75)
        same(hud(1).hp_bar.fillAmount, 1)
        for i, share in pairs {0, 1 / 7, 1 / 7, [#progress] = 1} do same(progress[i], share) end         -- a stage, three roles, three actions
        same(player:GetBattlePredictTime(0), 1.3)
        same(player:GetReportIndexByTime(0, 1), 2)
    )lua");
}

TEST_F(BattlePlayer, BadInputIsNamedOnceAndThePlayEnds) {
    Script(R"lua(
        local function blow(caster, target, name) player:BeginSkill(caster, {target}, skill(name or "quick"), 1, 0) end
        local cases = {                                -- what is wrong, the line for it, and how many there are with its consequences
            {"no model", function() player:RegisterActor(2, 2, "art/nobody.prefab", 1) blow(2, 7) end, 'without "art/nobody.prefab"'},
            {"no timeline", function() blow(1, 7, "none") blow(7, 1, "none") end, 'without "art/skill/none.playable"'},
            {"a broken one", function() blow(1, 7, "broken") end, "art/skill/broken.playable:2", 2},
            {"no timeline at all", function() player:BeginSkill(1, effect "ward", 1, 0) end, "skill null :", 2},
            {"no background", function()
                player.backgroundDirectory = Battle.BattleBackgroundDirectory.New()
                player:SetBackgroundScenePath "art/none.scene"
            end, 'without "art/none.scene"'},
            {"no prelude", function() player:SetupPrelude "art/none.playable" end, 'without "art/none.playable"'},
            {"no cut-scene", function() player:SetupCutscene "" end, "EpisodeCutscene can't load"},
            {"no effect", function() blow(1, 7) player:AppendBuffFx(7, 1, "art/none.prefab", 0) end, 'without "art/none.prefab"'},
            {"unknown caster", function() blow(4, 7) end, "No pal in battle which id == 4", 2},
            {"unknown target", function() blow(1, 9, "aimed") player:AppendHud(9, -1, 0, 0, 0, 1, 1) end, "Get target Error >>> 9"},
            {"a stop for nobody", function() player:SetupSuspend(13, "art/battle/scenes/stop.prefab") end, "No weaponPal in battle which id == 13"},
            {"a hit that never comes", function() blow(1, 7) player:AppendHud(7, -1, 0, 0, 1, 1, 1) end, 'no "OnHit" with "param": "1"'},
            {"position 12", function() player:RegisterActor(2, 12, "art/characters/goblin.prefab", 1) end, "Position is out of range", 3},
            {"two on one spot", function() player:RegisterActor(2, 1, "art/characters/goblin.prefab", 1) end, "Node is null!", 2},
            {"a handler raises", function()
                player:RoundStart(1, 1, 0)
                function onEvent(name) if name == "RoundBegin" then error "oops" end end
            end, "oops"},
            {"a stop's function raises", function()
                local raised
                player:SetupSuspendNew(1, "art/battle/scenes/stop.prefab", function() if not raised then raised = true error "oops" end end)
            end, "oops"},
        }
        for _, case in ipairs(cases) do
            begin(1, 7)
            case[2]()
            player:BeginSkill(1, {7}, skill "quick", 1, 0)
            player:AppendHud(7, -100, 0, 0, 0, 1, 100)
            local began = CS.Time.unscaledTime
            play()
            assert(CS.Time.unscaledTime - began < 10, case[1] .. " took its time")
            same(player:GetRole(7, true).node.Hud.hp, 900, case[1])
            local log = takeLog()
            same(select(2, log:gsub("\n", "")), case[4] or 1, case[1] .. "\n" .. log)
            same(select(2, log:gsub(case[3]:gsub("%p", "%%%0"), "")), 1, case[1] .. "\n" .. log)
            player:ClearBattle()
            onEvent = nil
        end

        player:BattleBegin "art/nowhere.prefab"
        enter(1)
        load()
        same(select(2, takeLog():gsub('without "art/nowhere.prefab"', "")), 1)
        fails("no stage is loaded", player.Play, player)

        fails("nothing to append to", player.AppendHud, player, 1, -1, 0, 0, 0, 1, 1)
        player:AppendBuffFx(1, -1, effect "sparkle", 0)
        fails("in the battle already", enter, 1)
        fails("has no master 5", player.RegisterSummoned, player, 100, 5, "")
        player:BeginSkill(1, skill "quick", 1, 0)
        for _, segment in ipairs {-1, 2 ^ 30} do fails("out of range", player.AppendAction, player, 1, skill "hit", segment) end
        same(#player.CurrentAction.onHitAction, 0)
    )lua");
}

// The model: each hit and each event of a segment that the skill has comes once, and a bar is its hits in their order.
TEST_F(BattlePlayer, RandomReportsPlayAsAPlainModelSays) {
    Script(R"lua(
        local fighters = {0, 1, 4, 6, 7, 11}
        local function anybody() return fighters[math.random(#fighters)] end
        for seed = 1, 12 do
            math.randomseed(seed)
            begin(unpack(fighters))
            player.EnableInterruptSkillBySelf = seed % 2 == 0
            local hits, told = {}, {}
            for entry = 1, 14 do
                if entry % 5 == 1 then player:RoundStart(entry, entry, 0.202) end
                local caster, late = anybody(), math.random(3) > 1
                player:BeginSkill(caster, skill(late and "late" or "quick"), entry, 0)
                for segment = 0, late and math.random(0, 2) or 0 do
                    local line = ("BattleLuaCallBack %d#%d"):format(segment, caster)
                    told[line] = (told[line] or 0) + 1
                    for _ = 1, math.random(3) do
                        local hit = {target = anybody(), by = math.random(-700, 400)}
                        hits[#hits + 1] = hit
                        player:AppendHud(hit.target, hit.by, 0, 0, segment, caster, 0)
                        player:AppendCountDamageNew(hit.target, caster, hit.by, segment, #hits)
                        if math.random(2) == 1 then player:AppendAction(hit.target, skill "hit", segment):SetSkillProperty("die", math.random(0, 1)) end
                    end
                end
            end
            load()

            local function playOnce(start)
                local hp, landed = {}, 0
                function onEvent(name, _, _, _, number)
                    if name ~= "BattleHpChange" then return end
                    local hit = hits[number]
                    hp[hit.target], landed = math.min(math.max((hp[hit.target] or 1000) + hit.by, 0), 1000), landed + 1
                end
                heard = {}
                math.randomseed(seed)
                start(player)
                finish(function() return math.random(({2, 20, 120})[seed % 3 + 1]) / 240 end)
                run(3, 0.5)
                same(landed, #hits)
                for line, times in pairs(told) do same(count(line), times, line) end
                for id, left in pairs(hp) do
                    same(hud(id).hp, left)
                    same(hud(id).hp_bar.fillAmount, left > 0 and math.max(left / 1000, 0.01) or 0)
                end
                same(count "BattleEvent BattleEnd", 1)
                return lines ""
            end
            same(playOnce(player.Play), playOnce(player.Replay), "the replay of " .. seed)
            player:ClearBattle()
        end
    )lua");
}

struct InterruptedBattle : BattlePlayer, testing::WithParamInterface<const char*> {};
INSTANTIATE_TEST_SUITE_P(By, InterruptedBattle, testing::Values("Stop", "SkipToPostlude", "ClearBattle", "ClearBattleRightPals", "Replay"));

TEST_P(InterruptedBattle, LeavesNothingAndTheNextPlaysAsEver) {
    Lua().globals().Set("method", GetParam());
    Script(R"lua(
        local function report()
            begin(1, 7, 10)
            player:SetActorHudData(10, 1000, 0, 1000, 100, 1, "", false, 1, true)
            player:SetActorBossHpData(10, 0, 500)
            player:SetupPreludeCutscene "art/battle/scenes/dialog.prefab"
            player:RoundStart(1, 1, 0.2)
            player:AppendAddBuff(1, 5, "star", 0)
            player:AppendAddSustainedBuffFx(1, 7, 5, 1, effect "ward", 0)
            player:AppendHud(1, -800, 100, 0, 0, 1, 0)
            player:InsertHightLight(1, true)
            player:SetupSuspendNew(1, "art/battle/scenes/stop.prefab", function() return false end)
            player:BeginSkillNew(1, {7, 10}, skill "finisher", 2, 100, 9)
            player:AppendTalkingBubble(1, "Now!", -1, 3)
            player:AppendMultiSegmentFloatTextInfo(7, "crit", "-9", 0, 0, 0, player:AppendMultiSegmentFloatText(), 0, "total")
            player:AppendHud(10, -100, 0, 0, 0, 1, 0)
            player:AppendModifyHp(7, 0, 0)
            player:AppendAction(7, skill "die", 0):SetSkillProperty("die", 1)
            player:AppendBuffFx(10, 1, effect "sparkle", 0)
            player:AppendWinningStreak(1, 7, "art/battle/hud/streak.prefab", 0.1, 0, 0, 0)
            player:BeginSkillNew(10, {1}, skill "late", 3, 0, 8)
            player:AppendCountDamage(1, 10, 5, 1)
            player:SetupPostlude(skill "postlude")
        end
        local step = 0.25
        local function whole()
            report()
            play(step)
            local seen = lines "" .. hud(1).hp .. " " .. hud(7).hp .. " " .. hud(10).hp .. " " .. #player.hub.input.clickHandlers
            player:ClearBattle()
            run(1, step)
            return seen
        end
        CS.Dravo.Base.Config.EnableCrazingBehaviour = true
        local fresh, objects = whole(), countObjects()

        -- False once the play is over before that moment.
        local function interrupt(inHandler, moment)
            local done
            local function strike()
                moment = moment - 1
                if moment ~= 0 or (method == "Replay" and not player.hub) then return end
                done = true
                player[method](player)
            end
            report()
            heard = {}
            function onEvent(name)
                if inHandler then strike() end
                if name == "LoadingCompleted" and not done then player:Play() end
            end
            player:Load()
            await(function()
                if not inHandler then strike() end
                return done or count "BattleEvent BattleEnd" > 0
            end, step)
            onEvent = nil
            run(1, step)
            if method ~= "Replay" then same(CS.Time.timeScale, 1) end
            player:ClearBattle()
            run(1, step)
            same(CS.Time.timeScale, 1)
            same(countObjects(), objects, "objects")
            same(whole(), fresh)
            same(takeLog(), "")
            return moment <= 0
        end
        for _, inHandler in ipairs {true, false} do
            local moment = 1
            while interrupt(inHandler, moment) do moment = moment + (inHandler and 1 or 3) end
            assert(moment > 20)
        end
    )lua");
}

TEST_F(BattlePlayer, AnEndlessBattleGoesRoundAndTakesNewWaves) {
    Script(R"lua(
        begin(1, 7)
        player:SetInfinityBattle(true)
        player:RoundStart(1, 1, 0)
        load()
        player:Play()
        run(0.5)
        same(count "RoundBegin 1", 6, "once a frame")
        player:BeginSkill(1, {7}, skill "quick", 1, 0)
        local old = player:GetRole(7, true)
        player:ClearBattleRightPals()
        assert(not player:GetRole(7, false) and player:GetRole(1, true):IsLoaded() and not old.node)

        enter(7)
        player:BeginSkill(1, {7}, skill "blow", 1, 0)
        player:AppendHud(7, -100, 10, 0, 0, 1, 0)
        player:AppendAction(7, skill "die", 0):SetSkillProperty("die", 1)
        load()
        player:Play()
        await(function() return hud(7).mp == 30 end)
        assert(hud(7).hp == 1000 and not player:GetRole(7, true):IsDead() and count "RoleDeadInfo 7" == 0)
    )lua");
}

TEST_F(BattlePlayer, WhoIsRaisedStandsAndWhoFellStaysDownInTheNextWave) {
    Script(R"lua(
        begin(1, 3, 4, 5, 7)
        player:BeginSkill(7, {1, 3, 4}, skill "quick", 1, 0)
        for _, id in ipairs {1, 3, 4} do player:AppendAction(id, skill "die", 0):SetSkillProperty("die", 1) end
        player:BeginSkill(7, {1}, skill "heal", 2, 0)
        player:AppendReviveEpisode(7, {1}, 0)
        player:BeginSkill(4, {4}, skill "phoenix", 3, 0)
        player:AppendReviveEpisode(4, {4}, 0)
        play()
        same(player:GetRole(4, true):IsPlayingSkill(), true, "who raises himself goes on with his skill")
        same(player:GetRole(1, true).node.card.meshes[1].sharedMaterial:GetFloat "_Grayness", 0)
        player:GetRole(5, true):NotifyStartDead()
        player:ClearBattleRightPals()
        enter(7)
        load()
        same(player:GetRole(5, true).roleGO.activeSelf, true, "he lies there")
        for _ = 1, 2 do
            for id, stands in pairs {true, [3] = false, [4] = true} do
                same(player:GetRole(id, true).roleGO.activeSelf, stands, id)
                same(hud(id).object.activeSelf, stands, id)
            end
            player:Replay()
        end
    )lua");
}

// Two of its spots are missing, so that others move there.
TEST_F(BattlePlayer, OnASmallStageEachWaveAndItsReplayFindTheirSpots) {
    Script(R"lua(
        begin()
        load()
        player.hub.actorManager.descriptor.nodeMap = {0, 1, 2, 3, -1, 5, 6, -1, 8, 9, 10, 11}
        enter(4, 6)
        player:RegisterSummoned(101, 4, "art/characters/wolf.prefab")
        play()
        local wolf, summons = player:GetRole(101, true).node, player.hub.weaponManager
        assert(summons:GetSummonedNode(4) == wolf)
        summons:HideAllNodes()
        player:Replay()
        summons:WeaponBorn(4, "born")
        assert(wolf.object.activeSelf)

        player:ClearBattleRightPals()
        enter(7)
        load()
        assert(player:GetRole(7, true).node.Position == 7 and player:GetRole(4, true).node.Position == 4)
        assert(summons:GetSummonedNode(4) == wolf)
    )lua");
}

TEST_F(BattlePlayer, TheUnitsOfOneMasterTakeTurnsOnItsNode) {
    Script(R"lua(
        begin(1, 7)
        for id = 101, 102 do
            player:RegisterSummoned(id, 1, "art/characters/wolf.prefab")
            player:BeginSkill(id, {7}, skill "quick", 1, 0)
            player:AppendHud(7, -100, 0, 0, 0, id, 0)
        end
        play()
        same(hud(7).hp, 800)
        local first, second = player:GetRole(101, true).roleGO, player:GetRole(102, true).roleGO
        assert(not first.activeSelf and second.activeSelf)
        for _, model in ipairs {first, second} do
            model:GetComponent(Battle.Card):SetGrayness(1)
            model.transform.localPosition = CS.Vector3.New(1, 0, 0)
        end
        heard = {}
        player:Replay()
        for _, model in ipairs {first, second} do
            same(model:GetComponent(Battle.Card).resetFlag, 0)
            same(model.transform.localPosition.x, 0)
        end
        finish()

        local role = player:GetRole(1, true)
        local last = role.roleGO
        role:Init(1, "art/characters/wolf.prefab", 1, 1)
        role:Load()
        run(0.5)
        assert(not last.active and role.roleGO.active and role.node.card.object == role.roleGO)
        player:ClearBattle()
        for _, model in ipairs {first, second, role.roleGO} do assert(not model.active) end
    )lua");
}

TEST_F(BattlePlayer, ASummonedUnitDiesWithItsMasterInTheMiddleOfItsSkill) {
    Script(R"lua(
        begin(1, 7)
        player:RegisterSummoned(101, 7, "art/characters/wolf.prefab")
        player:BeginSkill(101, {1}, skill "quick", 1, 0)
        player:BeginSkill(1, {7}, skill "quick", 2, 0)
        player:AppendAction(7, skill "die", 0):SetSkillProperty("die", 1)
        play()
        assert(player:GetRole(7, true):IsDead() and player:GetRole(101, true):IsDead())
        player:Replay()
        assert(not player:GetRole(101, true):IsDead(), "it may fight before its birth")
        player.hub.weaponManager:WeaponBorn(7, "Born")
        assert(player:GetRole(101, true).roleGO.active)
        await(function() return player:GetRole(101, true):IsDead() end)
        for _ = 1, 2 do
            player:Replay()
            assert(not player:GetRole(101, true).roleGO.active, "it waits for its birth, even if it was still falling")
        end
    )lua");
}

TEST_F(BattlePlayer, ScriptsMayPlaceActorsInTheirOwnWay) {
    Script(R"lua(
        native.replace(Battle.Role, "InternalLoad", function() end)
        begin(1)
        load()
        native.replace(Battle.Role, "InternalLoad", nil)
        assert(player:GetRole(1, true):IsLoaded())

        local later
        native.replace(Battle.Role, "Load", function(role) later = role end)
        enter(7)
        heard = {}
        player:Load()
        run(1)
        native.replace(Battle.Role, "Load", nil)
        later:Load()
        await(function() return count "LoadingCompleted" > 0 end)
        assert(player:GetRole(7, true):IsLoaded())
    )lua");
}

TEST_F(BattlePlayer, AnActorThatAScriptUnloadsMeanwhileHoldsNothingUp) {
    Script(R"lua(
        function onEvent(name, role)
            if name ~= "BattleRoleLoaded" or role.id ~= 1 then return end
            for _, id in ipairs {1, 8} do player:GetRole(id, true):Unload() end         -- one that has come, and one on its way
        end
        begin(1, 7, 8)
        local began = CS.Time.unscaledTime
        load()
        assert(CS.Time.unscaledTime - began < 10)
        for id, loaded in pairs {[1] = false, [7] = true, [8] = false} do same(player:GetRole(id, true):IsLoaded(), loaded) end
    )lua");
}

TEST_F(BattlePlayer, ALaterLoadCastsNothingAgain) {
    Script(R"lua(
        Battle.Episode.CanExecuteBeforeResLoad = true
        begin(1, 7)
        player:BeginSkillNew(1, {7}, skill "quick", 1, 0, 55)
        player:AppendAddSustainedBuffFx(7, 1, 5, 1, effect "ward", 0)
        play()
        player:Load()
        await(function() return count "LoadingCompleted" > 0 end)
        same(count "BattleAction 1 55" + count "BattleBuffChangeCallback 7 5 1 true", 2)
    )lua");
}

TEST_F(BattlePlayer, AnActionMayStartBeforeItsTimelineHasComeAndGivesUpInTime) {
    Script(R"lua(
        local late, told = nil, 0
        Battle.Episode.CanExecuteBeforeResLoad = true
        Battle.Episode.playEpisodeTimeOut = function(episode, path)
            if told == 0 then late = episode.caster .. path end
            told = told + 1
        end
        begin(1, 7)
        player:BeginSkill(7, {1}, skill "none", 1, 0)
        player:BeginSkill(1, {7}, skill "quick", 1, 0)
        player:AppendHud(7, -100, 0, 0, 0, 1, 0)
        player:AppendAddSustainedBuffFx(7, 1, 5, 1, effect "none", 0)
        play()
        same(late, "7" .. skill "none")
        same(told, 2, "once for each")
        same(hud(7).hp, 900)
        takeLog()
    )lua");
}

TEST_F(BattlePlayer, ChoosesTheLayoutWithTheFewestEmptySlots) {
    Script(R"lua(
        local layouts, random = Battle.BattleLayoutDirectory.New(), Battle.BattleRandom.New(3)
        layouts.directory, layouts.defaultName = "d", "plain"
        local occupied = {true, true, false, true, false, false, false, false, false, false, false, false}
        for wanted, names in pairs {
            ["d/a_F2B1_F0_x.prefab"] = {"b_F3B3_F0_x", "a_F2B1_F0_x"},
            ["d/a_f3b3_Q9_x.prefab"] = {"a_S3_F0_x", "a_f3b3_Q9_x", "a_F1B1_F0_x", "a_F2B_F0_x", "a_F2B1_F0"},
            ["d/three_parts_only.prefab"] = {"three_parts_only"},
            plain = {},
        } do
            layouts.names = names
            same(layouts:SelectBattleLayout(occupied, random), wanted)
        end
        layouts.bossNames = {"k_F3B3_2_x", "k_F2B1_1_x"}
        same(layouts:SelectBattleBossLayout(occupied, 2, random), "d/k_F3B3_2_x.prefab")
        same(layouts:SelectBattleBossLayout(occupied, 3, random), "plain")
    )lua");
}

TEST_F(BattlePlayer, PredictsWhenEachEntryPlaysAndItsPoolsForget) {
    Script(R"lua(
        native.replace(Battle.EpisodeAction, "GetDuration", function(action) return action.cameraRate / 1000 end)
        native.replace(Battle.EpisodeLudus, "GetDuration", function() return 1.254 end)
        player:BattleBegin(4)
        player:SetupPrelude ""
        for i, milliseconds in ipairs {2000, 0, 1500} do player:BeginSkillNew(1, {7}, "", i + 2, milliseconds, 9) end
        player:ExecuteBattleDuration()
        same(player:GetBattlePredictTime(4), 4.754)
        for index, time in pairs {[3] = 1.25, [4] = 0, [9] = 3.25} do same(player:GetTimeByTargetReportIndex(4, index), time) end
        for time, index in pairs {[1] = 0, [3.252] = 3, [3.255] = 5} do same(player:GetReportIndexByTime(4, time), index) end

        local last = player.CurrentAction
        enter(10)
        player:SetActorBossHpData(10, 0, 5)
        player:ClearBattle()
        assert(not player.CurrentAction and not last.player)
        player:BeginSkill(2, "", 0, 0)
        enter(10)
        same(#player.factory:GetPool(Battle.EpisodeAction), 2)
        assert(player.CurrentAction == last and last.skillId == 0 and #last.targets == 0 and #player:GetRole(10, true).hudData.bossHpData.data == 0)
    )lua");
}

TEST_F(BattlePlayer, AnActionLastsAsLongAsWhatItPlays) {
    Script(R"lua(
        begin(1)
        player:BeginSkill(1, skill "masked", 1, 0)
        load()
        local action = player.episodes[1]
        same(action:GetDuration(), 3)
        player:Play()
        same(action:GetDuration(), 0.6)  -- the binding mutes the mask
    )lua");
}

TEST_F(BattlePlayer, AGroupPlaysSeveralTimelinesOfOneActor) {
    Script(R"lua(
        begin(1)
        player:BeginSkill(1, skill "quick", 1, 0)
        load()
        local action, node, owners = player.episodes[1], player:GetRole(1, true).node, {}
        local group = Battle.EpisodeDirectorGroup.New(node.object)
        local function start() group:Play(action, Battle.SkillType.OnHit, function(director) owners[#owners + 1] = director.object end) end
        start() start()
        same(owners[1].name .. " " .. owners[2].name, "Node1 Node1_1")
        run(1.2)
        assert(group:IsExistSkillType(Battle.SkillType.OnHit))
        group:LateUpdate()
        assert(group:IsSkillDirty() and not group:IsPlayingEpisode())
        start()
        same(group.uuidCount, 1)
        group:Clear()
        frame(0.1)
        assert(not CS.SceneObject.Find "Node1_1" and CS.SceneObject.Find "Node1")
    )lua");
}

TEST_F(BattlePlayer, LoadingGivesUpOnWhatNeverComes) {
    Script(R"lua(
        native.replace(Battle.EpisodeLudus, "Load", function() end)
        begin(1)
        player:SetupPrelude(skill "prelude")
        local began = CS.Time.unscaledTime
        load()
        same(math.floor((CS.Time.unscaledTime - began) / 10), 6, "tens of seconds")
        assert(takeLog():find 'without "art/skill/prelude.playable"')
    )lua");
}

TEST_F(BattlePlayer, ScriptsChangeRecordsInPlaceAndReplaceProperties) {
    Script(R"lua(
        begin(1, 10)
        player:BeginSkill(1, {10}, skill "quick", 1, 0)
        player:BeginSkill(1, {10}, skill "quick", 2, 0)
        load()
        local rig, weapons, ranges = player.cameraRigController, player.hub.weaponManager, player:GetRole(10, true).hudData.bossHpData
        ranges:AddData(Battle.BossHpData.New(5, 50))
        rig.attacker.weight, weapons.summonAnimInt.value, ranges.data[1].hpEnd = 7, 8, 9
        same(rig.attacker.weight .. weapons.summonAnimInt.value .. ranges.data[1].hpEnd .. ranges.data[1].hpStart, "7895")

        local first, second = unpack(player.episodes)
        assert(not first:ValidateEarlyPlay(second))
        native.replace(Battle.BattlePlayer, "EnableInterruptSkillBySelf", function() return true end)
        assert(first:ValidateEarlyPlay(second))
        native.replace(Battle.Factory, "GetPool", function() end)
        assert(not pcall(player.RoundStart, player, 1, 3, 0))
        native.replace(Battle.Factory, "GetPool", nil)
    )lua");
}

TEST_F(BattlePlayer, TheEditorLoadsOnlyWhatItAskedFor) {
    std::vector<std::string> got;
    for (const char* path : {"art/skill/blow.playable", "art/characters/wolf.prefab"}) {
        SkillUtil::LoadPlayableAsync(path, [&](engine::Ref<engine::TimelineAsset> skill) { got.push_back(skill ? "skill" : "none"); });
        Script("run(0.5)");
        SkillUtil::LoadPrefabAsync(path, 1, 4, [&](engine::Ref<engine::Template> model, int team, int pos) {
            got.push_back(engine::Format("{} {} {}", model ? "model" : "none", team, pos));
        });
        Script("run(0.5)");
    }
    EXPECT_EQ(got, (std::vector<std::string>{"skill", "none 1 4", "none", "model 1 4"}));
}
