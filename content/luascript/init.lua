-- The first script of the game. Native code runs it once, when all scripts have been read, and then calls the functions Update,
-- FixedUpdate, LateUpdate and ClickBackBtn as it found them here: they go through tables that may change later.
--
--   CS.Namespace.Class       a native class: static members with a dot, objects from New()
--   object:Method(…)         a method; values that it hands out follow its result
--   object.field             data, also lists (they count from 1) and maps

local Utility = CS.Dravo.Script.Utility
local texts = require "texts"
require "minigames"                                -- answers when native code asks for texts

game = {onUpdate = {}, onBack = {}}

-- ---- frames, the back key, pauses --------------------------------------------------------------------------------------------

function Update(seconds)
    for _, f in ipairs(game.onUpdate) do f(seconds) end
end

function ClickBackBtn(double)                      -- double: the second press within half a second
    local handler = table.remove(game.onBack)      -- the screen that was opened last
    if handler then handler() elseif double then Utility.QuitGame() end
end

CS.Dravo.Script.MainLoop.Instance:RegisterApplicationPauseHandler(function(paused) print(paused and "paused" or "resumed") end)

-- ---- timers: each object has its own clock -----------------------------------------------------------------------------------

local timers = CS.Dravo.Script.BaseObject.New()
function game.after(seconds, f)
    return timers:AddTimer(seconds, function() f() return -1 end)          -- the result is the next interval; below 0 it ends
end

-- ---- the start screen: native code has shown 0 to 20 % -----------------------------------------------------------------------

local host = CS.Dravo.Script.LuaManager.Instance
local percent = math.max(host:GetDecryptorPercent(), 0)
timers:AddTimer(0, function(elapsed)
    percent = percent + elapsed
    host:SetDecryptorPercent(percent)
    if percent < 1 then return 0 end
    local screen = CS.SceneObject.Find "StartupCanvas"
    if screen then screen:Destroy(0) end
    print(texts[1])
    return -1
end)

-- ---- assets and mini-games ---------------------------------------------------------------------------------------------------

local Assets = CS.Dravo.Base.AssetLoader

-- game.play("Orvinta", 1, function(won) … end)
function game.play(name, level, onFinish)
    local entry = CS[name][name .. "Enter"].Instance
    local function load(path, reply) Assets.LoadAssetAsync(path, "", reply) end
    local function hear(message, values)
        print(message, unpack(values or {}))
        if message == "Finish" and onFinish then onFinish(values[1]) end
    end
    entry:Open(level, load, hear)
    table.insert(game.onBack, function() entry:Close() end)
    return entry
end
