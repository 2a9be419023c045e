-- What the battle's tests share. Native code gives frame(seconds), takeLog() and countObjects().
Battle, Events = CS.Dravo.Battle, CS.Dravo.Battle.BattleEvent

function same(is, wanted, what)
    local close = type(is) == "number" and type(wanted) == "number" and math.abs(is - wanted) < 1e-4
    if is ~= wanted and not close then error(("%s\n%s\nshould be\n%s"):format(what or "", tostring(is), tostring(wanted)), 2) end
end
function fails(text, ...)
    local ok, message = pcall(...)
    if ok or not message:find(text, 1, true) then error(tostring(message) .. "\nshould be an error with " .. text, 2) end
end

function await(condition, seconds)
    for _ = 1, 5000 do
        if condition() then return end
        frame(type(seconds) == "function" and seconds() or seconds or 0.1)
    end
    error("it waits for ever", 2)
end
function run(seconds, step)
    for _ = 1, math.floor(seconds / (step or 0.1) + 0.5) do frame(step or 0.1) end
end

CS.Dravo.Base.AssetLoader.LoadAssetAsync("menu/battle.prefab", "", function(template) player = template:Copy(nil):GetComponent(Battle.BattlePlayer) end)
await(function() return player end)
player.backgroundLoader.renderer = CS.SceneObject.Find("DimPlane"):Copy(nil):GetComponent(CS.SpriteRenderer)

-- Every event is written down as a line, and then told to `onEvent`.
heard = {}
for name in ([[LoadingBegin LoadingCompleted BattleEvent RoundBegin WeaponPowerChange BattleDialog BattleSuspend ClickBattleSuspend BubbleShow
               BattleBossHpChange BattleHpChange RoleDeadInfo BattleLuaCallBack BattleBuffChangeCallback BattleMpMaxCallback BattleAction
               BattleHit BattleRolePropChanged BattleRoleLoaded RoundActionBind]]):gmatch "%a+" do
    Events["On" .. name]:Add(function(...)
        local words = {name}
        for _, value in ipairs {...} do
            if type(value) ~= "userdata" then words[#words + 1] = tostring(value) end
        end
        heard[#heard + 1] = table.concat(words, " ")
        if onEvent then onEvent(name, ...) end
    end)
end
-- Those lines that begin so.
function lines(beginning)
    local some = {}
    for _, line in ipairs(heard) do
        if line:sub(1, #beginning) == beginning then some[#some + 1] = line:sub(#beginning + 1) end
    end
    return table.concat(some, ";")
end

function skill(name) return "art/skill/" .. name .. ".playable" end
function effect(name) return "art/effects/prefabs/" .. name .. ".prefab" end
function hud(id) return player:GetRole(id, true).node.Hud end

-- Each stands at the position of its id, with 1000 HP; 10 has the boss's bar.
function enter(...)
    for _, id in ipairs {...} do
        player:RegisterActor(id, id, "art/characters/goblin.prefab", 1)
        player:SetActorHudData(id, 1000, 0, 1000, 100, 1, "jixie", false, 1, false)
    end
end
function begin(...)
    player:BattleBegin(1, 0)
    player:InitializeRandom(1)
    enter(...)
end
function count(line)
    local n = 0
    for _, other in ipairs(heard) do n = n + (other == line and 1 or 0) end
    return n
end
function load()
    heard = {}
    player:Load()
    await(function() return count "LoadingCompleted" > 0 end)
    heard = {}
end
function finish(seconds) await(function() return count "BattleEvent BattleEnd" > 0 end, seconds) end
function play(seconds)
    load()
    player:Play()
    finish(seconds)
end
takeLog()
