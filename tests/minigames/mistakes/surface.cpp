// What scripts of other hands count on, member by member.
#include "tests/minigames/EngineTest.h"
#include "tests/peer.h"

class Surface : public EngineTest {
protected:
    TemporaryFolder folder;
    void SetUp() override {
        EngineTest::SetUp();
        Lua().globals().Set("folder", folder.path);
        Lua().globals().Set("object", CreateObject("Object"));
        Script(R"lua(
            Base, Script, UI, Games = CS.Dravo.Base, CS.Dravo.Script, CS.Dravo.UI, CS.tq.MiniGameBase
            M, log = Base.AssetBundleManager, Base.LogDebug.Instance
            function refused(text, code)
                local ok, message = pcall(code)
                return not ok and message:find(text, 1, true) ~= nil
            end
        )lua");
    }
};

TEST_F(Surface, ReplacementsGetTheArgumentsOfTheCall) {
    Script(R"lua(
        local function passes(class, name, ...)
            local given, got = {...}
            local method = type(...) == "userdata" and (...)[name] or class[name]
            native.replace(class, name, function(...) got = {...} end)
            method(...)
            native.replace(class, name, nil)
            assert(got and #got == #given, name)
            for i, value in ipairs(given) do assert(got[i] == value or type(value) == "table" and got[i].name == value.name, name .. i) end
        end
        passes(M, "LoadAssetAsync", "bundle", "asset", CS.Transform, print, true)
        passes(M, "SaveFile", "path", "bytes", "bundle")
        passes(Base.hashCheck, "ToJson", Base.hashCheck.New())
        passes(Base.LogDebug, "ReadAllText2", log, "path", 1, 3)
        passes(Base.LogDebug, "ReadAllBytes2", log, "path", 1, 3)
        passes(Base.LogDebug, "GetBinaryBytes", "path", 1, 3)
        passes(Base.WWW, "WaitUntilDoneIfPossible", Base.WWW.New())
        passes(Base.WWW, "CreateTextureFromDownloadedData", Base.WWW.New(), true)
        passes(Base.RockHttp, "OnExcute", Base.RockHttp.New())
        passes(Script.Net, "HandleMessage", object:AddComponent(Script.Net), 1, 2, 3, 4, 5, "body")

        local got
        local function keep(...) got = {...} end
        for _, name in ipairs {"LoadBackground", "ReWWW"} do native.replace(M, name, keep) end
        native.replace(Base.StringEx, "PrintError", keep)
        M.LoadBackground(nil, "url", {name = "key"}, 7, true)
        assert(got[2] == "url" and got[3].name == "key" and got[4] == 7 and got[5] == true)
        M.ReWWW(nil, "error", 8)
        assert(got[3] == 8)
        Base.StringEx.PrintError("ob", {9})
        assert(got[1] == "ob" and got[2][1] == 9)
    )lua");
}

// Each does what the native method did with what scripts can see; what follows must not rely on anything else.
TEST_F(Surface, ReplacementsCanDoWhatTheNativeMethodsDid) {
    const char* const cases[] = {
        R"(native.replace(UI.Joystick, "OnBeginDrag", function(self) self:OnBeginDragEvent() end)
           local stick = asleep:AddComponent(UI.Joystick)
           stick:OnBeginDrag(finger) stick:OnEndDrag(finger)
           return not stick.m_IsDrag)",
        R"(native.replace(UI.Draggable, "OnBeginDrag", function(self, finger)
               self.m_bDragEnable, UI.Draggable.curDraggable = true, self
               self:AfterBeginDrag(finger)
           end)
           local item = asleep:AddComponent(UI.Draggable)
           item:OnBeginDrag(finger) item:OnEndDrag(finger)
           return UI.Draggable.curDraggable == nil)",
        R"(native.replace(CS.DragUIController, "OnPointerDown", function(self) self.isEnter = true end)
           local panel = asleep:AddComponent(CS.DragUIController)
           panel:OnPointerDown(finger) panel:OnPointerUp(finger)
           return not panel.isEnter)",
        R"(native.replace(Battle.EpisodeCutscene, "Play", function(self) self.cutscene:CaptureInput(self.player.hub.input) end)
           local episode, hub = Battle.EpisodeCutscene.New(), asleep:AddComponent(Battle.BattleComponentHub)
           episode.player, episode.cutscene = asleep:AddComponent(Battle.BattlePlayer), asleep:AddComponent(Battle.BattleCutscene)
           episode.player.hub, hub.input = hub, asleep:AddComponent(Battle.BattleInput)
           episode:Play(true) episode:Stop()
           return hub.input.enabled)",
        R"(native.replace(Battle.BattleStaticBubble, "Show", function(self, text) self.object:SetActive(text ~= nil) end)
           Battle.BattleEvent.OnRequireBubbleText = function() return "hello" end
           local manager = asleep:AddComponent(Battle.BattleTalkingBubbleManager)
           manager.staticBubbles = {object:AddComponent(Battle.BattleStaticBubble)}
           manager:LayoutLoaded() object:SetActive(false) manager:Reset()
           return object.activeSelf)",
        R"(native.replace(Battle.BuffFxStack, "RemoveBuff", function(self, level) self.dataList[level] = nil end)
           local buffs = Battle.BuffFxController.New()
           buffs:AddBuff(7, 1) buffs:RemoveBuff(7, 1)
           return buffs.stacks[7] == nil)",
        R"(local asked
           native.replace(Battle.BattleHud, "ModifyHp", function(_, _, hp) asked = hp end)
           asleep:AddComponent(Battle.BattleHudBoss):ModifyHp(1, 5)
           return asked == 5)",
        R"(native.replace(Base.CCallbackResponse, "OnResponse", function(self, content) self.param = content end)
           local response = Base.CCallbackResponse.New()
           response:OnResponse("all", 3, "") response:CompleteTask()
           return (response.error or "") == "")",
        R"(native.replace(Base.EncryptResourceWorker, "RequestLoad", function(_, request) request.bytes, request.isDone = "plain", true end)
           local request, worker = Base.EncryptResourceLoader.New("bundle", "path", true, false), Base.EncryptResourceWorker.New(0)
           worker:RequestLoad(request) worker:Close()
           return request.isDone and request.bytes == "plain")",
        R"(local io, cache, got = Base.IOSystem_Loader.Instance, Base.IOCache.New()
           native.replace(Base.IOSystem_Loader, "LoadAssetAsync", function(_, _, _, callback) cache.callbackCache:Add(callback) end)
           io:LoadAssetAsync("bundle", "", function(asset) got = asset end, "tag")
           cache.assetObj, io.IOSystemCache.bundle = 5, cache
           io:LoadObjectByAssetbundleName("bundle", "tag")
           return got == 5)",
        R"(for class, method in pairs{[UI.LinkImageText] = "OnPointerClick", [UI.LocalizationFontSize.Script] = "GetLangKey",
                                      [Script.Notice] = "ReqGetJson", [Script.HTTPReq] = "StartEngineRoutine"} do
               native.replace(class, method, print)
           end
           return true)",
    };
    Script("Battle, finger = CS.Dravo.Battle, CS.PointerEvent.New() finger.pointerId = 3");
    for (auto* code : cases) {
        const auto asleep = CreateObject("Asleep");
        asleep->SetActive(false);
        Lua().globals().Set("asleep", asleep);
        EXPECT_EQ(Script(code), "true") << code;
    }
}

TEST_F(Surface, MembersAnswer) {
    folder.Write("little", std::string("\xff\xfe"
                                       "a\0\x2d\x4e",
                                       6));
    folder.Write("big", std::string("\xfe\xff\0"
                                    "a\x4e\x2d",
                                    6));
    const char* const truths[] = {
        "return log:ReadAllText2(folder .. '/little') == 'a中' and log:ReadAllBytes2(folder .. '/big', 1, 3) == 'a中'",
        "return refused('no bytes', function() M.SaveFile(folder .. '/number', 5, '') end)",
        "return Script.LuaEnvironment.LuaEnv.Global == _G and Script.LuaEnvironment.LuaEnv:DoString 'return 4'[1] == 4",
        R"(local manager = Games.LuaEnvManager.Instance
           manager:InitLuaEnv()
           local own = manager:GetLuaEnv()
           manager:SetCustomLuaEnv(own)
           assert(manager:GetLuaEnv() == own and own ~= Script.LuaEnvironment.LuaEnv)
           manager:SetCustomLuaEnv(Script.LuaEnvironment.LuaEnv)
           return manager:GetLuaEnv() == Script.LuaEnvironment.LuaEnv)",
        R"(local caster, other = object:AddComponent(UI.GRaycaster), object:AddComponent(CS.Canvas)
           caster.m_Canvas = other
           return caster.canvas == other)",
        R"(local calls = 0
           local function count() calls = calls + 1 end
           local event = Script.AnimEventListener.AnimEvent.New(count)
           event:AddListener(count) event:AddListener(count) event:RemoveListener(count) event:Invoke()
           event:RemoveAllListeners() event:Invoke()
           return calls == 2)",
        "Script.AnimEventListener.Get(object):OnAnimEvent(nil) return true",
        "return Script.SoundEngine.GetVolume(7) == 1 and not Script.SoundEngine.GetMute(7)",
        "local null = Games.GameHelp.IsNull return null(nil) and not null{} and not null'' and not null(object)",
        "local fetch = Base.RockHttp.New() fetch.Cache.key = Base.CCallbackResponse.New() return #fetch.Cache == 1",
        "local body = object:AddComponent(CS.RigidBody) body.constraints = 6 return body.constraints == 6",
        "local button = object:AddComponent(UI.StateButton) button.curState = 7 return button.curState == 7",
        R"(local tag = Script.HtmlTag.New()
           tag.ident, tag.content = "b", {tag}
           local converter = Script.HtmlToRtf.New()
           local both = refused("too deeply", function() converter:to_richtext(tag) end) and
                        refused("too deeply", function() converter:checkHaveContent(tag, true) end)
           tag.content = nil
           return both)",
    };
    for (auto* code : truths) EXPECT_EQ(Script(code), "true") << code;
}
