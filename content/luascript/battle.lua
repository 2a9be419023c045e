-- A battle, as the main game shows one. Its outcome is known beforehand: the script describes it to the battle player call by
-- call, has it loaded and played, and hears how far it has come.
local texts = require "texts"
local Battle = CS.Dravo.Battle
local clock = CS.Dravo.Script.TSControllerManeger.Instance

local function skill(name) return "art/skill/" .. name .. ".playable" end
local function effect(name) return "art/effects/prefabs/" .. name .. ".prefab" end
local function scene(name) return "art/battle/scenes/" .. name .. ".prefab" end

-- ---- who fights ----------------------------------------------------------------------------------------------------------------

-- A fighter's id is its position here: 0 to 5 below, 6 to 11 above, the front row first.
local KNIGHT, ARCHER, PRIEST, GOBLIN, SHAMAN, BOSS, CANNON, WOLF = 1, 5, 3, 6, 8, 10, 13, 101
local HEROES = {
    [KNIGHT] = {model = "knight", hp = 1200, faction = "chaoren", name = "Knight", does = "Holds the line", says = "Stay behind me."},
    [ARCHER] = {model = "archer", hp = 700, faction = "lvzhe", name = "Archer", does = "Three arrows a turn", says = "I never miss."},
    [PRIEST] = {model = "priest", hp = 800, faction = "ziran", name = "Priest", does = "Heals and revives", says = "Nobody stays down."},
}
local ENEMIES = {
    [GOBLIN] = {model = "goblin", hp = 600, faction = "duoluo", name = "Goblin", does = "Hits hard, once", says = "Shiny!"},
    [SHAMAN] = {model = "shaman", hp = 500, faction = "shenming", name = "Shaman", does = "Poisons", says = "Breathe deeply."},
    [BOSS] = {model = "boss", hp = 3000, layers = 3, faction = "duoluo", name = "Warden", does = "Shakes the ground", says = "Turn back."},
}
local BANNERS = {[21] = "Rain of arrows", [22] = "Second wind", [23] = "Earthquake", [24] = "Broadside"}           -- by skill id
local FINISHER, WARD, POISON, RAGE = 25, 1, 2, 3
local FIELD_OF_VIEW, WARNING_SECONDS = 50, 1.2

local function register(player, side, level)
    for id, who in pairs(side) do
        player:RegisterActor(id, id, "art/characters/" .. who.model .. ".prefab", 1)
        player:SetActorHudData(id, who.hp, 30, who.hp, 100, level, who.faction, false, who.layers or 1, who.layers ~= nil)
        player:SetActorBubbleData(id, who.name, 3, who.does, who.hp .. " HP", side == HEROES and 1 or 2, who.says)
    end
end

-- ---- the report ----------------------------------------------------------------------------------------------------------------

local function report(player)
    local hp, entry, caster = {}, 0, nil
    for _, side in ipairs {HEROES, ENEMIES} do
        for id, who in pairs(side) do hp[id] = who.hp end
    end

    local function nextEntry()
        entry = entry + 1
        return entry
    end
    -- Each list of targets is one hit of the skill: a segment, from 0.
    local function cast(who, name, skillId, ...)
        caster = who
        player:BeginSkillNew(who, skill(name), nextEntry(), 100, skillId)
        for _, targets in ipairs {...} do player:AppendSegmentTarget(targets) end
        player:AppendHud(who, 0, 35, 0, 0, who, 0)
    end
    local function change(target, by, segment)
        hp[target] = math.max(hp[target] + by, 0)
        player:AppendHud(target, by, 0, 0, segment, caster or target, by)
    end
    local function hit(target, damage, segment, style)
        change(target, -damage, segment)
        player:AppendCountDamage(target, caster, damage, segment)
        if style ~= "none" then player:AppendFloatText(target, style or "damage", "-" .. damage, 0, 0, 0, segment, nil) end
        local reaction = player:AppendAction(target, skill(hp[target] > 0 and "hit" or "die"), segment)
        if hp[target] == 0 then reaction:SetSkillProperty("die", 1) end
    end
    local function heal(target, amount)
        change(target, amount, 0)
        player:AppendFloatText(target, "heal", "+" .. amount, 0, 0, 0, 0, nil)
    end
    local function buff(target, id, icon, look, words, colors)
        player:AppendAddBuff(target, id, icon, 0)
        player:AppendAddSustainedBuffFx(target, caster, id, 1, effect(look), 0)
        player:AppendFloatText(target, "buff", words, 0.3, 0, -40, 0, colors)
    end

    -- A stop that the script ends. The player leaves its mask standing until the postlude, and asks once more then.
    local function warn(who)
        local stop, mask, since
        player:SetupSuspendNew(who, scene "warning", function()
            if stop.maskGo ~= mask then mask, since = stop.maskGo, CS.Time.gameTime end
            if mask and CS.Time.gameTime - since < WARNING_SECONDS then return true end
            stop:Stop()
            return false
        end)
        stop = player.CurrentAction
    end

    player:SetupPrelude(skill "prelude")
    player:SetupPreludeCutscene(scene "dialog")

    player:RoundStart(1, nextEntry(), 0.2)
    cast(KNIGHT, "blow", 11, {GOBLIN})
    player:AppendTalkingBubble(KNIGHT, "Make way!", -1, 0)
    hit(GOBLIN, 260, 0)
    cast(PRIEST, "summon", 12, {PRIEST})
    player:AppendFloatText(PRIEST, "skill", "Call of the wild", 0, 0, 0, 0, nil)
    cast(GOBLIN, "blow", 13, {ARCHER})
    hit(ARCHER, 380, 0)
    cast(SHAMAN, "bolt", 14, {KNIGHT})
    hit(KNIGHT, 150, 0)
    buff(KNIGHT, POISON, "cross", "poison", "Poisoned", "e8c0ff-a860f0-2a0c4a")
    player:AppendBlackMask(skill "mask", {ARCHER, GOBLIN, SHAMAN, BOSS})
    cast(ARCHER, "volley", 21, {GOBLIN, BOSS}, {SHAMAN, BOSS}, {GOBLIN, BOSS})
    local total = player:AppendMultiSegmentFloatText()
    for segment, other in ipairs {GOBLIN, SHAMAN, GOBLIN} do
        hit(other, 170, segment - 1)
        hit(BOSS, 200, segment - 1, "none")
        player:AppendMultiSegmentFloatTextInfo(BOSS, "crit", "-" .. 200 * segment, 0, 0, 0, total, segment - 1, "total")
    end
    player:RoundEnd(nextEntry())
    player:WeaponPowerChange(CANNON, KNIGHT, 100, 0)

    player:RoundStart(2, nextEntry(), 0.6)
    change(KNIGHT, -90, 0)
    player:AppendNegativeHud(KNIGHT, 1100, 0)
    player:AppendFloatText(KNIGHT, "damage\tbuff", "-90\tpoison", 0, 0, 0, 0, "\te8c0ff-a860f0-2a0c4a")
    for _, icon in ipairs {"arrow", "triangle"} do player:AppendAddBuffArray(BOSS, RAGE, icon, 0) end
    warn(BOSS)
    cast(BOSS, "slam", 23, {KNIGHT, ARCHER})
    hit(KNIGHT, 640, 0, "crit")
    hit(ARCHER, 640, 0, "crit")
    player:AppendWinningStreak(BOSS, ARCHER, "art/battle/hud/streak.prefab", 0.9, 0, 0, 0)
    cast(WOLF, "bite", 15, {SHAMAN})
    hit(SHAMAN, 130, 0)
    cast(PRIEST, "heal", 22, {ARCHER, KNIGHT})
    player:AppendReviveEpisode(PRIEST, {ARCHER}, 0)
    player:AppendAction(ARCHER, skill "revive", 0)
    hp[ARCHER] = 450
    player:AppendModifyHp(ARCHER, hp[ARCHER], 0)
    player:AppendFloatText(ARCHER, "heal", "Revived", 0, 0, 0, 0, nil)
    heal(KNIGHT, 300)
    player:AppendBuffFx(KNIGHT, PRIEST, effect "sparkle", 0)
    player:AppendRemoveBuff(KNIGHT, POISON, 0)
    player:AppendRemoveSustainedBuffFx(KNIGHT, POISON, 1, effect "poison", 0)
    player:AppendNegativeHud(KNIGHT, -1100, 0)
    player:AppendHud(KNIGHT, 0, 0, 300, 0, PRIEST, 0)                     -- a shield
    player:AppendModifyMaxHp(ARCHER, 900, 0)
    player:AppendRolePropChange(ARCHER, 0, 1, 900, 0, 0)
    buff(KNIGHT, WARD, "heart", "ward", "Shielded", "ffffff-6fd0ff-10305a")
    player:RoundEnd(nextEntry())

    player:RoundStart(3, nextEntry(), 0.2)
    cast(CANNON, "cannon", 24, {SHAMAN, BOSS})
    player:AppendDimEffect(CANNON, {KNIGHT, ARCHER, PRIEST}, Battle.EpisodeDim.Operation.Dim, 0)
    hit(SHAMAN, 900, 0)
    hit(BOSS, 900, 0)
    player:SetHudAlpha(0.3, {KNIGHT, BOSS}, true)
    player:SetupSuspend(KNIGHT, scene "stop")
    player:InsertHightLight(KNIGHT, true)
    cast(KNIGHT, "finisher", FINISHER, {BOSS})
    hit(BOSS, 150000, 0, "crit")
    player:EndSkill()
    player:InsertHightLight(KNIGHT, false)
    player:SetHudAlpha(1, {}, true)
    player:RoundEnd(nextEntry())

    player:SetupPostlude(skill "postlude")
    player:SetupPostludeCutscene(scene "victory")
    player:EndSkill()
end

-- ---- the screen ----------------------------------------------------------------------------------------------------------------

local function fight(object)
    local player, screen = object:GetComponent(Battle.BattlePlayer), object.transform:Find("Screen")
    local function part(path, class) return screen:Find(path).object:GetComponent(class) end
    local function show(path, on) screen:Find(path).object:SetActive(on) end
    local ground = object.transform:Find("DimPlane").object:GetComponent(CS.SpriteRenderer)
    local wave, fast = 1, false

    local function playing(on)
        show("Buttons/Skip", on)
        show("Buttons/NextWave", not on)
        game.changed = game.time
    end
    local function celebrate()                         -- nothing is left to skip, and nobody is introduced meanwhile
        show("Buttons/Skip", false)
        game.changed = game.time
        player.hub.bubbleManager:NotifyBattleEnd()
    end
    local function load()
        register(player, ENEMIES, 9 + wave)
        report(player)
        part("Loading/Title", CS.Text).text = texts.fill(21, wave)
        show("Loading", true)
        player:Load()
    end

    local banner = part("Banners/Banner", Battle.BattleSkillName)
    local handlers = {                                 -- by the field of BattleEvent that calls them
        OnLoadingProgressChanged = function(share) part("Loading/Track/Progress", CS.Image).fillAmount = share end,
        OnLoadingCompleted = function()
            show("Loading", false)
            player.mask = player.hub.battleCamera.transform:Find("Mask").object:GetComponent(CS.SpriteRenderer)
            player:Play()
        end,
        OnBattleEvent = function(event)
            print(event)
            playing(event == "BattleBegin")
            part("Round", CS.Text).text = texts.fill(21, wave)
            if event == "BattleBegin" then
                player.hub.hudManager:SetAlpha(0)
                player.hub.bubbleManager.ignoreClick = true                        -- the camera would leave an introduction behind
            end
        end,
        OnRoundBegin = function(round)
            part("Round", CS.Text).text = texts.fill(22, round)
            player.hub.hudManager:SetAlpha(1)
            player.hub.bubbleManager.ignoreClick = false
        end,
        OnBattleAction = function(_, skillId)
            if skillId == FINISHER then
                celebrate()
                player.hub.bubbleManager:Show {name = "Knight", skill = "Daybreak", desc = "One blow with all that he has left.", image = "star"}
            elseif BANNERS[skillId] then
                local info = Battle.SkillNameInfo.New()
                info.name, info.background = BANNERS[skillId], banner.img_Background.sprite
                info:SetColor {CS.Color.New(0.3, 0.1, 0, 1), CS.Color.New(1, 1, 1, 1), CS.Color.New(1, 0.75, 0.2, 1)}
                banner:Reset()
                banner:Init(info, nil)
            end
        end,
    }
    -- What the native side leaves to scripts: which actor a tap means, and how this stage grows dark.
    local replacements = {
        {Battle.BattleActorManager, "GetNodeAtPosition", function()
            local tap = CS.Input.GetTouch(0).position
            for _, role in pairs(player.roles) do
                local card = role.node and role.node.card      -- none while they are loading
                local at = card and player.hub.battleCamera:WorldToScreenPoint(card.config.centerTrans.position)
                if at and math.abs(at.x - tap.x) + math.abs(at.y - tap.y) < CS.Screen.width / 9 then return role.node end
            end
        end},
        {Battle.BattleBackgroundLoader, "SetColor", function(_, color) ground.color = CS.Color.New(0, 0, 0, (1 - color.r) * 0.7) end},
    }
    local function listen(on)
        for name, handler in pairs(handlers) do
            if on then Battle.BattleEvent[name]:Add(handler) else Battle.BattleEvent[name]:Remove(handler) end
        end
        for _, r in ipairs(replacements) do native.replace(r[1], r[2], on and r[3] or nil) end
    end

    local function makeRoom()                          -- a tall actor's introduction needs the round's place
        part("Round", CS.Text).enabled = not player.hub or not player.hub.bubbleManager.actorNode
    end

    local function speed(on)
        fast = on
        part("Buttons/Speed/Label", CS.Text).text = fast and "× 2" or "× 1"
        clock:SetTimeScaleByGame(fast and 2 or 1)
    end
    local function leave()
        player:ClearBattle()
        listen(false)
        speed(false)
        game.close()
    end
    local buttons = {
        Leave = {10, leave},
        Speed = {nil, function()
            speed(not fast)
            player:SetSpeedUp(fast)
        end},
        Skip = {23, function()
            celebrate()
            for _, episode in ipairs(player.prelude) do episode:Stop() end         -- the player stops only its main list
            player.hub.hudManager:SetAlpha(1)
            player:SkipToPostlude()
            player.hub.textManager:Clear()                                         -- the numbers of a blow that it has cut off
            banner:Reset()
            for id in pairs(ENEMIES) do                                            -- in what was left out they have fallen
                local enemy = player:GetRole(id, true)
                enemy.node.card:UnloadStandEffect()
                enemy:NotifyDead()
            end
        end},
        Replay = {24, function()
            player.hub.weaponManager:HideAllNodes()                                -- the wolf waits for its call again
            banner:Reset()
            player:Replay()
        end},
        NextWave = {25, function()
            wave = wave + 1
            player:ClearBattleRightPals()
            for id, who in pairs(HEROES) do
                local hero = player:GetRole(id, true)
                hero:Reset()
                hero.hudData.hp, hero.hudData.hp_max = who.hp, who.hp
            end
            load()
        end},
    }
    for name, button in pairs(buttons) do
        if button[1] then part("Buttons/" .. name .. "/Label", CS.Text).text = texts[button[1]] end
        part("Buttons/" .. name, CS.Button).onClick:Add(game.seen(button[2]))
    end

    local Config, idle = CS.Dravo.Base.Config, player.cameraRigController.idleVC
    Config.EnableMoveAttackBehaviour, Config.EnableDimEffect, Config.EnableCrazingBehaviour = true, true, true
    player.cameraRigController:InitParam(idle.transform.localPosition, idle.transform.localRotation, FIELD_OF_VIEW)
    listen(true)
    speed(false)
    playing(true)

    player:BattleBegin(1, 0)                           -- a stage for boss 1, which the player chooses
    player:InitializeRandom(7)
    player:SetBubbleFontSize(21)
    register(player, HEROES, 12)
    player:RegisterWeapon(CANNON)
    player:RegisterSummoned(WOLF, PRIEST, "art/characters/wolf.prefab")
    load()
    return leave, makeRoom
end

return function() game.show("menu/battle.prefab", fight) end
