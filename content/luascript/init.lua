-- The first script of the game. Native code runs it once, when all scripts have been read, and then calls the functions Update,
-- FixedUpdate, LateUpdate and ClickBackBtn as it found them here: they go through tables that may change later.
--
--   CS.Namespace.Class       a native class: static members with a dot, objects from New()
--   object:Method(…)         a method; values that it hands out follow its result
--   object.field             data, also lists (they count from 1) and maps
--
-- Where to go on reading: docs/scripts.md.
require "minigames"

game = {onUpdate = {}, time = 0, changed = -1, pressed = 0}    -- changed: when what lies below a finger last did; pressed: the last finger

-- ---- frames, pauses ----------------------------------------------------------------------------------------------------------

-- What wants its turn in each frame goes into game.onUpdate. An error there stops nothing else: neither timers nor the back key.
local told = {}                                        -- when, by its place: an error of each frame would fill the log
local function tell(e)
    local place = debug.traceback("", 2)
    if told[place] and game.time < told[place] + 10 then return end
    told[place] = game.time
    CS.Dravo.Base.LogDebug.LogError(tostring(e) .. place, "Update")
end

function Update(seconds)                               -- the first frame after the app was away brings all that time
    game.time = game.time + seconds
    for _, f in ipairs(game.onUpdate) do xpcall(f, tell, seconds) end
end

CS.Dravo.Script.MainLoop.Instance:RegisterApplicationPauseHandler(function(paused) print(paused and "paused" or "resumed") end)

-- ---- timers: each object has its own clock -----------------------------------------------------------------------------------

local timers = CS.Dravo.Script.BaseObject.New()
function game.after(seconds, f)
    if not f then error("game.after: a function is missing", 2) end        -- as in game.after(1, start())
    return timers:AddTimer(seconds, function() f() return -1 end)          -- the result is the next interval; below 0 it ends
end

-- ---- screens: each is a template out of a bundle, and hides the one below it ---------------------------------------------------

local Assets = CS.Dravo.Base.AssetLoader
local PATIENCE = 0.5                                   -- seconds before one that is still fetched says so
local screens, opening, wait = {}, nil, nil

-- `fill` gets the screen's object. What it returns first is called by the back key in place of game.close, and answers false for
-- "nothing to go back from"; the second is called in each frame while the screen is on top.
function game.show(path, fill)
    path = path:lower()                                -- as files are packed
    if opening and not screens[1] then return game.after(0, function() game.show(path, fill) end) end      -- the menu is the first
    local wish = {path = path, fill = fill, since = game.time}
    if opening and opening.path == path then opening.fill = fill return end       -- a double click, or another level
    opening = wish                                     -- the last one holds: what can't be loaded is in nobody's way
    Assets.LoadAssetAsync(path, "", function(template)
        if opening ~= wish then return Assets.UnloadAssetBundle(path, false) end
        opening = nil
        local below = screens[#screens]
        if below then below.object:SetActive(false) end
        local screen = {path = path, object = template:Copy(nil)}
        screens[#screens + 1] = screen
        if wish.fill then screen.back, screen.update = wish.fill(screen.object) end
        CS.Screen.KeepPicture()                        -- what lies below, until lists are laid out and covers are there
    end)
end

-- What is fetched for long may come when nobody wants it any more: a tap on "Loading", or the back key, takes the wish back.
function game.takeBack() opening, game.changed = nil, game.time end
table.insert(game.onUpdate, function(seconds)
    if wait then wait:SetActive(opening ~= nil and game.time > opening.since + PATIENCE) end
    local top = screens[#screens]
    if top and top.update then top.update(seconds) end
end)

function game.close()
    if not screens[2] then return end                  -- the menu stays, as when a timer closes what the back key has closed before
    local screen = table.remove(screens)
    if not screen.object.destroyed then                -- by its own script
        screen.object:SetActive(false)                 -- a second finger may be lifted from its button in this very frame
        screen.object:Destroy(0)
    end
    jit.flush()                                        -- compiled code holds on to the functions of a closed screen
    Assets.UnloadAssetBundle(screen.path, false)       -- each load is given back once
    screens[#screens].object:SetActive(true)
    game.changed = game.time
end

-- For buttons: a click is heard.
function game.heard(f)
    return function()
        CS.Dravo.Script.MusicController.SetUISound(300001)
        f()
    end
end

-- The same, and the second half of a double tap, or a finger that stops the flying list, doesn't mean what has just come below it.
function game.seen(f)
    f = game.heard(f)
    return function() if game.pressed >= game.changed + 0.25 * CS.Time.timeScale then f() end end
end
table.insert(game.onUpdate, function()
    for i = 0, CS.Input.touchCount - 1 do
        if CS.Input.GetTouch(i).phase == CS.TouchPhase.Began then game.pressed = game.time end
    end
end)

local idle                                             -- the last press had nothing to go back from
function ClickBackBtn(double)                          -- double: the second press within half a second
    local top, wasIdle = screens[#screens], idle
    if top and opening then return game.takeBack() end
    idle = not top or (top.back or game.close)() == false
    if idle and wasIdle and double then CS.Dravo.Script.Utility.QuitGame() end
end

-- ---- the start screen: native code has shown 0 to 20 %, the menu is the rest ---------------------------------------------------

game.show("menu/menu.prefab", function(menu)
    local back = require "menu"(menu)
    wait = menu.transform:Find("Wait").object
    wait.transform:Find("Loading").object:GetComponent(CS.Button).onClick:Add(game.heard(game.takeBack))
    CS.Dravo.Script.LuaManager.Instance:SetDecryptorPercent(1)
    local start = CS.SceneObject.Find "StartupCanvas"
    if start then start:Destroy(0) end
    OpenLevel = require "level".Play                   -- for the player's --game
    return back
end)
