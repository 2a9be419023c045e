-- What the framework offers to scripts, one chapter each: read it beside the page that it writes.
local Script, Base = CS.Dravo.Script, CS.Dravo.Base
local Utility = Script.Utility
local chapters = {}
local function chapter(title, f) chapters[#chapters + 1] = {title = title, run = f} end

chapter("Timers", function(tour)
    local ticks = 0
    tour.clock:AddTimer(0.2, function(elapsed)
        ticks = ticks + 1
        return ticks < 5 and 0.2 or -1                         -- when it wants to be called next; below 0: never
    end)
    game.after(1.5, function() tour.say("A timer has ticked " .. ticks .. " times.") end)
    return "One ticks while you read. The last line will tell."
end)

chapter("Components", function(tour)                           -- a table becomes a component of a scene object
    local moving = {speed = 3}
    function moving:Update(behaviour)
        local sky = behaviour.transform
        for i = 0, sky.childCount - 1 do
            sky:GetChild(i).localPosition = CS.Vector3.New(i * 180 - 360, math.sin(game.time * self.speed + i) * 50, 0)
        end
    end
    tour.sky.object:GetComponent(CS.GameLuaBehaviour):BindLuaTable(moving)
    return "The stars below are moved by a table."
end)

chapter("Pools", function(tour)                                -- copies of a template that are used again
    for _ = 1, 5 do
        Base.GameObjectPool.GetAsync("menu/star.prefab", "", function(star)
            if tour.left then return Base.GameObjectPool.Release(star) end
            star.transform:SetParent(tour.sky, false)
            star:SetActive(true)
            tour.stars[#tour.stars + 1] = star
        end)
    end
    return "They come from a pool, and go back to it."
end)

chapter("Events", function(tour)                               -- lists of functions that native code calls, or a script
    local click, clicks = tour.sky.object:AddComponent(CS.Button).onClick, 0
    Script.EngineObjectExtention.AddIntervalListener(click, function() clicks = clicks + 1 end, 0.5)
    click()
    click()
    return "Of two clicks within half a second, " .. clicks .. " counts."
end)

chapter("The device", function()
    return ("%d processors, region %d, %s."):format(Utility.GetCPUCount(), Utility.GetRegion(), Utility.GetTimezoneStr())
end)

chapter("Files and codecs", function()
    local path = Utility.GetPersistentDataPath() .. "/tour.txt"
    Utility.WriteTextFile(path, "kept")
    return "A file says \"" .. Utility.ReadTextFile(path) .. "\", whose MD5 begins with " .. Utility.Md5("kept"):sub(1, 8) .. "."
end)

local pb = require "pb"
pb.load [[syntax = "proto3"; message Hit { string name = 1; int32 points = 2; }]]

chapter("Messages", function()                                 -- as game servers speak
    local bytes = pb.encode("Hit", {name = "Ball", points = 51})
    local hit = pb.decode("Hit", bytes)
    return hit.name .. " and " .. hit.points .. " travel in " .. #bytes .. " bytes."
end)

chapter("Random numbers", function()
    local a, b = CS.Dravo.Common.RandomCore.New(7), CS.Dravo.Common.RandomCore.New(7)
    return "The same seed gives the same number: " .. tostring(a:Get() == b:Get()) .. "."
end)

chapter("Native methods", function()                           -- most of the framework's own can be replaced while it runs
    native.replace(Utility, "Md5", function(text) return "hidden" end)
    local now = Utility.Md5("kept")
    native.replace(Utility, "Md5", nil)
    return "For a moment the MD5 was \"" .. now .. "\"."
end)

return function()
    game.show("menu/tour.prefab", function(screen)
        local page = screen.transform:Find("Page").object:GetComponent(CS.Text)
        local tour = {clock = Script.BaseObject.New(), sky = screen.transform:Find("Sky"), stars = {}}
        function tour.say(line)
            if Utility.IsObjNull(page) then return end         -- a destroyed object is not nil
            page.text = page.text .. line .. "\n"
            print(line)
        end

        for _, c in ipairs(chapters) do
            tour.say("<b>" .. c.title .. "</b>")
            tour.say(c.run(tour) .. "\n")
        end
        local function leave()
            tour.left = true
            tour.clock:Dispose()
            for _, star in ipairs(tour.stars) do Base.GameObjectPool.Release(star) end
            game.close()
        end
        screen.transform:Find("Back/Label").object:GetComponent(CS.Text).text = require "texts"[10]
        screen.transform:Find("Back").object:GetComponent(CS.Button).onClick:Add(leave)
        return leave
    end)
end
