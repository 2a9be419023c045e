-- Plays mini-games: the other side of the contract that each of them is written to.
--
-- A game is an object with Open, State, Pause, Resume, Reset, Fail and Close. Open takes a loader, which brings assets by their
-- path, and a messager, through which the game reports: "Finish" at the end of a level, "Close" after Close.
local texts = require "texts"
local Games, Assets, Bundles, Utility = CS.tq.MiniGames, CS.Dravo.Base.AssetLoader, CS.Dravo.Base.AssetBundleManager, CS.Dravo.Script.Utility

-- ---- the loader: bundles are named by the path of their asset ------------------------------------------------------------------

local loaded = {}                                      -- by the level that is open
local function load(path, reply)
    if not Bundles.IsInRemote(path) then
        CS.LogHelpBase.LogWarning("the content has no " .. path)           -- whether that is an error, the game says
        return reply(nil)
    end
    loaded[#loaded + 1] = path
    Assets.LoadAssetAsync(path, "", reply)
end
local function giveBack()
    for _, path in ipairs(loaded) do Assets.UnloadAssetBundle(path, false) end
    loaded = {}
end

-- ---- the store: what a game wants to remember, one file a key; many games use the same key ------------------------------------

local function store(name)
    local function file(key) return Utility.GetPersistentDataPath() .. "/minigame-" .. name .. "-" .. key:gsub("[^%w]", "_") .. ".txt" end
    local function write(key, value, reply) reply(Utility.WriteTextFile(file(key), value) and "0" or "1") end
    local function read(key, reply) reply(Utility.FileIsExist(file(key)) and Utility.ReadTextFile(file(key)) or "") end
    return write, read
end

-- ---- a game, level after level -------------------------------------------------------------------------------------------------

local function inBrackets(values)                      -- "Finish [true, 51]"
    local texts = {}
    for i = 1, #(values or {}) do texts[i] = tostring(values[i]) end
    return values and " [" .. table.concat(texts, ", ") .. "]" or ""
end

local function won(values)                             -- the first boolean of "Finish"
    for i = 1, #values do
        if type(values[i]) == "boolean" then return values[i] end
    end
end

-- The box comes a while after the result, so that the game's own ending is seen, and then rises into view.
local ENDING, RISE = 1.5, 0.2                          -- seconds; a game may have stopped its own time
local rising
table.insert(game.onUpdate, function() if rising then rising() end end)

local function play(name, number, panel)
    local entry, levels = Games.Entry(name), Games.Levels(name)
    local place = levels:IndexOf(number)
    local choice = panel.transform:Find("Choice")
    local box, fade = choice:Find("Box"), choice.object:GetComponent(CS.CanvasGroup)
    local rest = box.anchoredPosition
    local function part(path, class) return box:Find(path).object:GetComponent(class) end

    local onwardAction
    local function ask(delay, title, onward, action)
        part("Title", CS.Text).text = title
        part("Where", CS.Text).text = name .. " · " .. texts[7706] .. levels[place]
        part("Buttons/Onward/Label", CS.Text).text = onward or ""
        box:Find("Buttons/Onward").object:SetActive(onward and true or false)
        onwardAction = action
        local from = CS.Time.unscaledTime + delay
        function rising()
            local way = math.min((CS.Time.unscaledTime - from) / RISE, 1)
            if way < 0 then return end
            choice.object:SetActive(true)
            fade.alpha, box.anchoredPosition = way, CS.Vector2.New(rest.x, rest.y - 200 * (1 - way) ^ 2)
            if way == 1 then rising = nil end
        end
    end
    local clock = CS.Dravo.Script.TSControllerManeger.Instance
    local pausedScale = 0                              -- some games run on in their pause: we stop the time for them
    local function answered()
        rising = nil
        choice.object:SetActive(false)
        if pausedScale > 0 then clock:SetTimeScaleByGame(pausedScale) end
        pausedScale = 0
    end

    local asked                                        -- by us to close; a game may also do so by itself
    local ended                                        -- the result is shown, and stays when the game closes itself
    local function close()
        asked = true
        entry:Close()
        giveBack()
    end
    local open
    local function again()                             -- not by Reset, which some games refuse after a win
        answered()
        close()
        open()
    end
    local function next()
        place = place + 1
        again()
    end
    local function hear(message, values)
        print(message .. inBrackets(values))
        if HearLevel then HearLevel(message, values) end       -- the player's
        if message == "Finish" and not ended and not asked then
            ended = true
            ask(ENDING, texts[won(values) and 5 or 6], won(values) and levels[place + 1] and texts[8], next)
        elseif message == "Close" and not asked then
            giveBack()
            if not ended then game.close() end
        end
    end
    function open()
        asked, ended = false, false
        Games.Prepare(name, levels[place], store(name))
        entry:Open(levels[place], load, hear)
    end

    local function pause()
        if ended or rising or entry:State() ~= CS.tq.GAME_STATE.PLAYING then return end
        entry:Pause()
        pausedScale = clock:GetTimeScale()
        if pausedScale > 0 then clock:SetTimeScaleByGame(0) end
        ask(0, texts[4], texts[7], function() answered() entry:Resume() end)
    end
    local function leave()
        answered()
        close()
        game.close()
    end

    panel.transform:Find("Pause").object:GetComponent(CS.Button).onClick:Add(pause)
    part("Buttons/Onward", CS.Button).onClick:Add(function() onwardAction() end)
    part("Buttons/Again", CS.Button).onClick:Add(again)
    part("Buttons/Leave", CS.Button).onClick:Add(leave)
    part("Buttons/Again/Label", CS.Text).text = texts[9]
    part("Buttons/Leave/Label", CS.Text).text = texts[10]

    answered()
    open()
    return function() if ended or choice.object.activeSelf or entry:State() ~= CS.tq.GAME_STATE.PLAYING then leave() else pause() end end
end

return {Play = function(name, number)
    game.show("menu/panel.prefab", function(panel) return play(name, number, panel) end)
end}
