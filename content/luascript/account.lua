-- What scripts can ask of the phone and its services: a button and an answer each. On a desk, framework/platform/desk answers.
local sdk, ads = CS.Zenqa.ZenqaSDK.Instance, CS.GoogleMobileAds.AdMob.Instance
local ROW_STEP = 162
local rows = {}
local function row(title, ask) rows[#rows + 1] = {title = title, ask = ask} end

local asked     -- whose login is under way: the phone answers only the last one
local function loginAnswer(say)
    if asked and asked ~= say then asked("Another login has taken its place") end
    asked = say
    return function(code, message, token, userId)
        asked = nil
        if code == 0 then say("Logged in as user " .. userId)
        elseif code == CS.Zenqa.LoginErrorCode.Cancel then say("Cancelled: " .. tostring(message))
        else say("Failed: " .. tostring(message)) end
    end
end

row("Guest login", function(say) sdk:Login(loginAnswer(say), "guestLogin") end)
row("Other login", function(say) sdk:ThirdLogin(loginAnswer(say)) end)

row("Bind", function(say)
    sdk:UserBind(3, function(success, code, _, user) say(success and "Bound: " .. user or "Not bound: code " .. code) end)
end)

row("Share", function(say)
    sdk:ShareMessenger("https://example.org/game")
    say("Sent; the log tells the outcome")
end)

row("Region", function(say)
    sdk:GetAppShopRegionCode(function(code) say(code == "" and "The store tells none" or "The store's region is " .. code) end)
end)

local requests = 0
row("Rewarded ad", function(say)
    requests = requests + 1
    local uuid, rewarded = requests, false
    local function finish(text)
        ads:RemoveAdsEventByUuid(uuid)
        say(text)
    end
    ads:RequestAndLoadRewardedAd("example", uuid, function(ad)
        if not ad then return finish("There is no ad") end
        local events = ads:GetAdsEventByUuid(uuid)
        events.OnAdOpening:Add(function() say("The ad plays …") end)
        events.OnAdFailedToShow:Add(function(_, message) finish("Not shown: " .. message) end)
        events.OnAdClosed:Add(function() finish(rewarded and "Watched: the reward is earned" or "Closed too early") end)
        ads:ShowWithRewardAction(ad, function() rewarded = true end)
    end)
end)

row("Screenshot", function(say)
    local camera = CS.CaptureImage.CaptureScreenshotMgr.Instance
    camera:CaptureScreenshot()
    say("Goes to …/" .. camera:ScreenshotPath():match("[^/]*/[^/]*/$"))
end)

row("Safe area", function(say)
    local Notch = CS.com.notch.NotchHelper
    local area = Notch.GetSafeArea()
    say(("%d × %d from %d, %d; %s"):format(area.width, area.height, area.x, area.y, Notch.isNotch and "a notch" or "no notch"))
end)

row("Location", function(say, screen)
    local gps = screen:GetComponent(CS.GPS) or screen:AddComponent(CS.GPS)
    gps:StartGPS()
    gps:Start()
    local function look()
        if CS.Dravo.Script.Utility.IsObjNull(gps) or gps.m_state == CS.GPS_STATE.NONE then return end
        if not gps:IsFinished() then return game.after(0.1, look) end
        local place = gps:GetLatLng()
        say(gps:IsSuc() and ("Latitude %.2f, longitude %.2f"):format(place.x, place.y) or "Unknown: state " .. gps.m_state)
        gps:StopGPS()
    end
    look()
end)

row("Frame rate", function(say, screen)
    local counter = screen:GetComponent(CS.Utility.FPSCounter)
    say(("%d a second, from %d to %d"):format(counter.currentFps, counter:GetMinFps(), counter:GetMaxFps()))
end)

return function()
    game.show("menu/account.prefab", function(screen)
        local function text(from, path) return from:Find(path).object:GetComponent(CS.Text) end
        local function button(transform, title, f)
            text(transform, "Label").text = title
            transform.object:GetComponent(CS.Button).onClick:Add(f)
        end
        screen:AddComponent(CS.Utility.FPSCounter)
        local list = screen.transform:Find("Rows")
        for i, r in ipairs(rows) do
            local made = list:Find("Row").object:Copy(list)
            made.name, made.transform.anchoredPosition = r.title, CS.Vector2.New(0, (1 - i) * ROW_STEP)
            made:SetActive(true)
            local answer = text(made.transform, "Answer")
            local function say(line)
                print(r.title .. ": " .. line)
                if not CS.Dravo.Script.Utility.IsObjNull(answer) then answer.text = line end     -- the screen may be closed by now
            end
            button(made.transform:Find("Ask"), r.title, function()
                answer.text = "…"
                r.ask(say, screen)
            end)
        end
        button(screen.transform:Find("Back"), require "texts"[10], function() game.close() end)
    end)
end
