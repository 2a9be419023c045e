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
        CS.Dravo.Base.LogDebug.LogWarning("the content has no " .. path)   -- whether that is an error, the game says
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

local away                                             -- the level that is open, when the app leaves the screen
local unfocused                                        -- another window has got the focus, and no level has heard so yet
local loop = CS.Dravo.Script.MainLoop.Instance
loop:RegisterApplicationPauseHandler(function(paused) if paused and away then away() end end)
loop:RegisterApplicationFocusHandler(function(focused) unfocused = not focused end)

-- The box comes a while after the result, so that the game's own ending is seen, and then rises into view.
local ENDING, RISE = 1.5, 0.2                          -- seconds; a game may have stopped its own time
local SEEN = 0.5                                       -- a tap that comes sooner was still meant for the game
local RECENT = 4.6                                     -- a game that had a tune of its own since then needs none of ours for a loss
local PATIENCE = 0.5                                   -- before a level that is still fetched gets a word
local TITLES = {paused = 4, won = 5, lost = 6}
local GREEN, GOLD = CS.Color.New(0.45, 0.95, 0.55, 1), CS.Color.New(1, 0.81, 0.44, 1)

-- A level is "loading", "playing", "paused" by us or "ended" with a result, until we have it "closed".
local function play(name, number, panel)
    local STATE = CS.tq.GAME_STATE
    local entry, levels, state = Games.Entry(name), Games.Levels(name), "closed"
    local place = levels:IndexOf(number)
    local cover = panel.transform:Find("Cover").object
    local wait, pauseButton = panel.transform:Find("Loading").object, panel.transform:Find("Pause").object:GetComponent(CS.Button)
    local choice, empty = panel.transform:Find("Choice"), panel.transform:Find("Empty").object
    local party = panel.transform:Find("Party").object
    local box, fade = choice:Find("Box"), choice.object:GetComponent(CS.CanvasGroup)
    local rest = box.anchoredPosition
    local function part(path, class) return box:Find(path).object:GetComponent(class) end

    local events = CS.EventSystem.current
    local usual = events.dragThreshold
    events.dragThreshold = 10                          -- what games count on

    local lost                                         -- the run that has ended
    local onwardAction, shownFrom, readyFrom           -- what the box offers, and since when it is to be seen and pressed
    local plain, bright = part("Buttons/Leave", CS.Image).color, part("Buttons/Onward", CS.Image).color
    local function ask(what, onward, action)
        local title = part("Head/Title", CS.Text)
        title.text, title.color = texts[TITLES[what]], what == "won" and GREEN or GOLD
        box:Find("Head/Medal").object:SetActive(what == "won")
        party:SetActive(what == "won")
        part("Buttons/Again", CS.Image).color = what == "lost" and bright or plain
        part("Buttons/Onward/Label", CS.Text).text = onward or ""
        box:Find("Buttons/Onward").object:SetActive(onward and true or false)
        onwardAction, shownFrom = action, CS.Time.unscaledTime + (what == "paused" and 0 or ENDING)
        readyFrom = shownFrom + (what == "paused" and 0 or SEEN)
    end
    local function rise()
        local way = math.min((CS.Time.unscaledTime - shownFrom) / RISE, 1)
        if way < 0 then return end
        if not choice.object.activeSelf then
            box:Find("Sigh").object:SetActive(state == "ended" and lost and CS.AudioSource.SinceGuestsTune() > RECENT)
        end
        choice.object:SetActive(true)
        fade.alpha, box.anchoredPosition = way, CS.Vector2.New(rest.x, rest.y - 200 * (1 - way) ^ 2)
        if way == 1 then shownFrom = nil end
    end
    local function answered()
        shownFrom = nil
        party:SetActive(false)
        choice.object:SetActive(false)
        empty:SetActive(false)
        Games.Hold(false)
    end

    local function close()
        answered()
        state = "closed"
        entry:Close()
        giveBack()
    end
    -- A win that is still being celebrated is told first, as by the game's own buttons.
    local function keepsWin(button)
        if state ~= "paused" or not entry.winIsSure then return false end
        onwardAction()
        button(entry)
        return true
    end
    local function leave()
        if keepsWin(entry.Back) then return end
        away = nil
        close()
        events.dragThreshold = usual
        game.close()
    end

    local loadsSince, opened
    local function loads() state, loadsSince = "loading", CS.Time.unscaledTime end

    local function showCover(picture)
        if state == "closed" or not picture then return end
        local image = cover.transform:Find("Picture").object:GetComponent(CS.RawImage)
        image.texture, image.enabled = picture, true
    end

    local open
    local function hear(message, values)
        print(message .. inBrackets(values))
        if HearLevel then HearLevel(message, values) end       -- the player's
        if message == "Finish" and (state == "loading" or state == "playing") then
            state, lost = "ended", not won(values)
            ask(lost and "lost" or "won", not lost and levels[place + 1] and texts[8], function()
                close()
                place = place + 1
                open()
            end)
        elseif message == "Close" and state ~= "closed" then   -- by itself
            if state ~= "ended" then return leave() end
            local picture = CS.RenderTexture.Create(CS.Screen.width, CS.Screen.height, 0)
            CS.RenderTexture.Blit(nil, picture)
            empty.transform:Find("Picture").object:GetComponent(CS.RawImage).texture = picture
            empty:SetActive(true)                              -- its result is still to be answered
        end
    end
    function open()
        loads()
        opened = false
        load(Games.Info(name).cover, showCover)
        local write, read = store(name)
        Games.Prepare(name, levels[place], write, read, function()
            if state == "closed" then return end       -- the player hasn't waited for the store
            opened = true
            entry:Open(levels[place], load, hear)
        end)
    end
    local function again()
        if keepsWin(entry.Again) then return end
        answered()
        if state == "ended" and lost then entry:Reset() end            -- some games show then what went wrong, others refuse
        if state == "ended" and not entry.finished then
            loads()
        else
            close()
            open()
        end
    end

    local function pause()
        if state == "loading" then return leave() end  -- nothing may ever come
        if state ~= "playing" then return end
        local plays = entry:State() == STATE.PLAYING
        if plays then entry:Pause() end
        if state ~= "playing" or entry.hasPauseScreen then return end
        state = "paused"
        Games.Hold(true)
        ask("paused", texts[7], function()
            answered()
            state = "playing"
            if plays or entry:State() == STATE.PAUSE then entry:Resume() end       -- also after a pause of the game's own
        end)
    end
    local function hasWindow() return entry.windowOpen or CS.BackKey.windowOpen end
    local function back()
        if state == "ended" and CS.Time.unscaledTime < readyFrom then return end
        if state ~= "playing" then return leave() end
        if hasWindow() then return end                 -- the game hears the key, too, and closes it
        if entry.hasPauseScreen and entry:State() == STATE.PAUSE then entry:Resume() else pause() end
    end

    function away()                                    -- who comes back finds it as it was
        if state == "playing" and (entry.hasPauseScreen or not hasWindow()) then pause() end
    end

    local pressed = game.heard(pause)
    pauseButton.onClick:Add(function() if state ~= "ended" then pressed() end end)
    wait:GetComponent(CS.Button).onClick:Add(game.heard(leave))
    for button, action in pairs{Onward = function() onwardAction() end, Again = again, Leave = leave} do
        action = game.heard(action)
        part("Buttons/" .. button, CS.Button).onClick:Add(function() if CS.Time.unscaledTime >= readyFrom then action() end end)
    end
    part("Buttons/Again/Label", CS.Text).text = texts[9]
    part("Buttons/Leave/Label", CS.Text).text = texts[10]
    wait.transform:Find("Label").object:GetComponent(CS.Text).text = texts[14]

    local function seen() return opened and Games.LevelIsSeen() end
    local function watch()
        if state == "loading" and seen() then state = "playing" end
        if state == "ended" and entry.leaving then return leave() end      -- by the game's own back arrow
        if state == "ended" and not entry.finished then        -- the game's own button has begun another run
            loads()
            answered()
        end
        local now = CS.Time.unscaledTime
        if seen() then
            loadsSince = now
            if unfocused then
                unfocused = false
                away()
            end
        end
        local waits = not opened or now > loadsSince + PATIENCE        -- before Open no picture stays
        wait:SetActive(waits)
        cover:SetActive(waits)
        -- One is enough; while the level loads it is the way out.
        pauseButton.object:SetActive(waits or loadsSince == now and not (entry.hasPauseScreen or entry.windowOpen))
        if shownFrom then rise() end
    end
    open()
    return back, watch
end

return {Play = function(name, number)
    game.show("menu/panel.prefab", function(panel) return play(name, number, panel) end)
end}
