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

-- ---- the box that asks how to go on --------------------------------------------------------------------------------------------

-- It comes a while after a result, so that the game's own ending is seen, and then rises into view.
local ENDING, RISE = 1.5, 0.2                          -- seconds; a game may have stopped its own time
local SEEN = 0.5                                       -- a tap that comes sooner was still meant for the game
local RECENT = 4.6                                     -- a game that had a tune of its own since then needs none of ours for a loss
local TITLES = {paused = 4, won = 5, lost = 6}
local GREEN, GOLD = CS.Color.New(0.45, 0.95, 0.55, 1), CS.Color.New(1, 0.81, 0.44, 1)

local function newBox(panel)
    local choice, party = panel.transform:Find("Choice"), panel.transform:Find("Party").object
    local frame, fade = choice:Find("Box"), choice.object:GetComponent(CS.CanvasGroup)
    local rest = frame.anchoredPosition
    local function part(path, class) return frame:Find(path).object:GetComponent(class) end
    local plain, bright = part("Buttons/Leave", CS.Image).color, part("Buttons/Onward", CS.Image).color
    part("Buttons/Again/Label", CS.Text).text = texts[9]
    part("Buttons/Leave/Label", CS.Text).text = texts[10]

    local box, sighs, shownFrom, readyFrom = {}        -- since when it is to be seen and pressed
    function box.ask(state, onward)                    -- the level is "paused", "won" or "lost"
        local title = part("Head/Title", CS.Text)
        title.text, title.color = texts[TITLES[state]], state == "won" and GREEN or GOLD
        frame:Find("Head/Medal").object:SetActive(state == "won")
        party:SetActive(state == "won")
        part("Buttons/Again", CS.Image).color = state == "lost" and bright or plain
        part("Buttons/Onward/Label", CS.Text).text = onward or ""
        frame:Find("Buttons/Onward").object:SetActive(onward and true or false)
        sighs, shownFrom = state == "lost", CS.Time.unscaledTime + (state == "paused" and 0 or ENDING)
        readyFrom = shownFrom + (state == "paused" and 0 or SEEN)
    end
    function box.ready() return CS.Time.unscaledTime >= readyFrom end
    function box.rise()
        local now = CS.Time.unscaledTime
        if not shownFrom or now < shownFrom then return end
        local way = math.min((now - shownFrom) / RISE, 1)
        if not choice.object.activeSelf then
            frame:Find("Sigh").object:SetActive(sighs and CS.AudioSource.SinceGuestsTune() > RECENT)
        end
        choice.object:SetActive(true)
        fade.alpha, frame.anchoredPosition = way, CS.Vector2.New(rest.x, rest.y - 200 * (1 - way) ^ 2)
        if way == 1 then shownFrom = nil end
    end
    function box.hide()
        shownFrom = nil
        party:SetActive(false)
        choice.object:SetActive(false)
    end
    function box.onPress(button, action)
        action = game.heard(action)
        part("Buttons/" .. button, CS.Button).onClick:Add(function() if box.ready() then action() end end)
    end
    return box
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
loop:RegisterApplicationFocusHandler(function(focused)
    unfocused = not focused
    if unfocused and away then away() end              -- at once: what the finger holds isn't let go
end)

local PATIENCE = 0.5                                   -- seconds before a level that is still fetched gets a word

-- A level is "waiting" for its store, "loading", "playing", "paused" by us, "won" or "lost", and in the end "closed".
local function play(name, number, panel)
    local STATE = CS.tq.GAME_STATE
    local entry, levels, state = Games.Entry(name), Games.Levels(name), "closed"
    local place = levels:IndexOf(number)
    local function part(path) return panel.transform:Find(path).object end
    local box, wait, cover, empty, pauseButton = newBox(panel), part "Loading", part "Cover", part "Empty", part "Pause"
    local function ended() return state == "won" or state == "lost" end

    local events = CS.EventSystem.current
    local usual = events.dragThreshold
    events.dragThreshold = 10                          -- what games count on

    local function answered()
        box.hide()
        empty:SetActive(false)
        Games.Hold(false)
    end
    local function close()
        answered()
        state = "closed"
        entry:Close()
        giveBack()
    end
    local played                                       -- before our pause
    local function resume()
        answered()
        state = "playing"
        if played or entry:State() == STATE.PAUSE then entry:Resume() end      -- also after a pause of the game's own
    end
    -- A win that is still being celebrated is told first, as by the game's own buttons.
    local function keepsWin(button)
        if state ~= "paused" or not entry.winIsSure then return false end
        resume()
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

    local loadsSince
    local function loads() state, loadsSince = "loading", CS.Time.unscaledTime end
    local function showCover(picture)
        if state == "closed" or not picture then return end
        local image = cover.transform:Find("Picture").object:GetComponent(CS.RawImage)
        image.texture, image.enabled = picture, true
    end
    local function hear(message, values)
        print(message .. inBrackets(values))
        if HearLevel then HearLevel(message, values) end       -- the player's
        if message == "Finish" and (state == "loading" or state == "playing") then
            state = won(values) and "won" or "lost"
            box.ask(state, state == "won" and levels[place + 1] and texts[8])
        elseif message == "Close" and state ~= "closed" then   -- by itself
            if not ended() then return leave() end
            local picture = CS.RenderTexture.Create(CS.Screen.width, CS.Screen.height, 0)
            CS.RenderTexture.Blit(nil, picture)
            empty.transform:Find("Picture").object:GetComponent(CS.RawImage).texture = picture
            empty:SetActive(true)                              -- its result is still to be answered
        end
    end
    local function open()
        state, loadsSince = "waiting", CS.Time.unscaledTime
        load(Games.Info(name).cover, showCover)
        local write, read = store(name)
        Games.Prepare(name, levels[place], write, read, function()
            if state == "closed" then return end       -- the player hasn't waited
            state = "loading"
            entry:Open(levels[place], load, hear)
        end)
    end

    local function onward()
        if state == "paused" then return resume() end
        close()
        place = place + 1
        open()
    end
    local function again()
        if keepsWin(entry.Again) then return end
        answered()
        if state == "lost" then entry:Reset() end      -- some games show then what went wrong, others refuse
        if ended() and not entry.finished then return loads() end
        close()
        open()
    end
    local function pause()
        if state == "waiting" or state == "loading" then return leave() end    -- nothing may ever come
        if state ~= "playing" then return end
        played = entry:State() == STATE.PLAYING
        if played then entry:Pause() end
        if state ~= "playing" or entry.hasPauseScreen then return end
        state = "paused"
        Games.Hold(true)
        box.ask(state, texts[7])
    end
    local function hasWindow() return entry.windowOpen or CS.BackKey.windowOpen end
    local function back()
        if ended() and not box.ready() then return end
        if state == "paused" then                      -- in the next frame: in this one the game would hear the key, too
            return game.after(0, function() if state == "paused" then resume() end end)
        end
        if state ~= "playing" then return leave() end
        if hasWindow() then return end                 -- the game hears the key, too, and closes it
        if entry.hasPauseScreen and entry:State() == STATE.PAUSE then entry:Resume() else pause() end
    end
    function away()                                    -- who comes back finds it as it was
        if state == "playing" and (entry.hasPauseScreen or not hasWindow()) then pause() end
    end

    local pressed = game.heard(pause)
    pauseButton:GetComponent(CS.Button).onClick:Add(function() if not ended() then pressed() end end)
    wait:GetComponent(CS.Button).onClick:Add(game.heard(leave))
    wait.transform:Find("Label").object:GetComponent(CS.Text).text = texts[14]
    box.onPress("Onward", onward)
    box.onPress("Again", again)
    box.onPress("Leave", leave)

    local function watch()
        local now, seen = CS.Time.unscaledTime, state ~= "waiting" and Games.LevelIsSeen()
        if state == "loading" and seen then state = "playing" end
        if ended() and entry.leaving then return leave() end   -- by the game's own back arrow
        if ended() and not entry.finished then         -- the game's own button has begun another run
            loads()
            answered()
        end
        if seen then loadsSince = now end
        if seen and unfocused then
            unfocused = false
            away()
        end
        local waits = state == "waiting" or now > loadsSince + PATIENCE        -- before Open no picture stays
        wait:SetActive(waits)
        cover:SetActive(waits)
        -- One is enough; while the level loads it is the way out.
        pauseButton:SetActive(waits or loadsSince == now and not (entry.hasPauseScreen or entry.windowOpen))
        box.rise()
    end
    open()
    return back, watch
end

return {Play = function(name, number)
    game.show("menu/panel.prefab", function(panel) return play(name, number, panel) end)
end}
