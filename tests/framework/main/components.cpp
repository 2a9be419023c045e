// Components that scripts stand behind.
#include "engine/animation/behaviour-tree.h"
#include "engine/animation/timeline.h"
#include "engine/data/json.h"
#include "framework/assets/AssetBundleManager.h"
#include "framework/main/UtilityManager.h"
#include "framework/main/components/ActionInfoList.h"
#include "framework/main/components/AnimEventListener.h"
#include "framework/main/components/DebugAction.h"
#include "framework/main/behaviours/GameLuaBehaviour.h"
#include "framework/main/behaviours/LuaBehaviour.h"
#include "framework/main/components/PosASyn.h"
#include "framework/main/utility/EmbbedUI.h"
#include "framework/ui/widgets/CircleImage.h"
#include "tests/framework/core/scripts.h"

struct Panel : Component {
    Ref<SceneObject> Bar_Fill_go;
    Ref<Image> close, absent;
};
DESCRIBE(Panel, Component) {
    FIELDS(Bar_Fill_go, close, absent)
    EmbbedUI::Mark(&c, "Bar_Fill_go");
    EmbbedUI::Mark(&c, "close", {"Frame/Close"});
    EmbbedUI::Mark(&c, "absent");
}

using ComponentsTest = ScriptsTest;

TEST_F(ComponentsTest, StaticModeCallsTheSharedFunctions) {
    Run(R"lua(
        for _, event in ipairs{"OnEnable", "Start", "Update", "OnDisable", "OnDestroy"} do
            _G["Tq_Perfect_Base_" .. event] = function(c) hear(event, c.name) end
        end
        Main = {view = {Open = function(c) hear("Open", c.TextObjDic.title.text, c.longObjDic.price.value, #c.TextObjDicAry.rows) end}}
    )lua");
    auto object = Make(R"({"name": "P", "children": [{"name": "T", "Text": {"text": "Shop"}}], "GameLuaBehaviour": {
        "AwakeStartLuaSrcName": "Main", "isLuaHaveLifeCycle": true, "isUpdate": true, "longObj": [{"name": "price", "value": 12}],
        "TextObj": [{"name": "title", "value": "/P/T"}], "TextObjAry": [{"name": "rows", "value": ["/P/T", "/P/T"]}]}})");
    auto c = object->GetComponent<GameLuaBehaviour>();
    Frame();
    c->CallLuaFunction("view.Open");
    c->CallLuaFunction("view.Close");
    Set("c", c);
    Run("c:OnDestroy(); assert(c.TextObjDic.title)");  // by hand it only tells
    Run("assert(P:Copy(nil):GetComponent(CS.GameLuaBehaviour).TextObjDic.title ~= c.TextObjDic.title)");
    DestroyNow(object);
    EXPECT_EQ(Heard(),
              "OnEnable P(Clone);Start P(Clone);Update P(Clone);Open Shop 12 2;OnDestroy P(Clone);OnEnable P(Clone)(Clone);"
              "OnDisable P(Clone);OnDestroy P(Clone);");
    EXPECT_THAT(warnings, ElementsAre("luaTable未实现函数:view.Close"));
    EXPECT_FALSE(c->GetTable<GameLuaBehaviour::Table::TextObjDic>());  // nothing of the scripts is kept
}

TEST_F(ComponentsTest, AnInstanceHearsItsOwnEvents) {
    auto object = Make(R"({"GameLuaBehaviour": {"isStaticType": false, "isLuaHaveLifeCycle": true, "isUpdate": true,
        "TextObj": [{"name": "a"}, {"name": "a"}], "SliderObj": [{"name": "s"}]}})");
    EXPECT_THAT(warnings, ElementsAre(HasSubstr("two references for scripts are called a")));
    Set("c", object->GetComponent<GameLuaBehaviour>());
    Run(R"lua(
        assert(c.imageObjDic and c.TextObjDic and c.SliderObjDic == nil)           -- what comes after the fault is missing
        local class = {}
        function class:OnEnable(component) assert(component == c); hear("enabled", self.name) end
        function class:Update() hear("update", self.name) end
        c.enabled = false                                                          -- as libraries do: OnEnable comes twice
        c:BindLuaTable(setmetatable({name = "one"}, {__index = class}))
        c.enabled = true
    )lua");
    Frame();
    Run(R"lua(c:BindLuaTable{name = "two", Update = error, OnEnable = function() hear "the new one" end})lua");
    Frame();
    object->SetActive(false);
    object->SetActive(true);
    EXPECT_EQ(Heard(), "enabled one;enabled one;update one;update two;the new one;");
    EXPECT_THAT(warnings, ElementsAre(testing::_, "luaTable未实现Start函数", "luaTable未实现OnDisable函数"));
}

TEST_F(ComponentsTest, TheKeyedKindKeepsItsFunctionsAndItsOwnHooks) {
    Run(R"lua(
        function Tq_Perfect_Base_New_OnEnable(c) hear("first", c:Get "me".name, tostring(c:Get("me", CS.Text))) end
        function Tq_Perfect_Base_New_Update(c) hear("Update", c.name) end
        native.replace(CS.GameLuaBehaviour, "Update", error)
    )lua");
    auto object = Make(R"({"name": "A", "children": [{"name": "B"}], "GameLuaBehaviour_New": {"isLuaHaveLifeCycle": true, "isUpdate": true,
        "data": [{"key": "me", "gameObject": "/A/B"}, {"key": "me", "gameObject": "/A"}]}})");
    Run("Tq_Perfect_Base_New_OnEnable = error; A:SetActive(false); A:SetActive(true)");
    Frame();
    EXPECT_EQ(Heard(), "first B nil;first B nil;Update A(Clone);");

    DestroyNow(object);
    Run("Tq_Perfect_Base_New_OnEnable = nil");
    Make(R"({"name": "C", "GameLuaBehaviour_New": {"isInit": true}})");  // it then heeds no flags
    Frame();
    EXPECT_EQ(Heard(), "Update C(Clone);");

    Run(R"lua(
        native.replace(CS.GameLuaBehaviour_3, "Awake", function(c) c:BindLuaTable{Start = function() hear "Start" end} end)
    )lua");
    Make(R"({"GameLuaBehaviour_3": {"isLuaHaveLifeCycle": true}})");
    Frame();
    EXPECT_EQ(Heard(), "Start;Update C(Clone);");
    EXPECT_THAT(warnings, IsEmpty());
}

TEST_F(ComponentsTest, ContactsReachScripts) {
    Make(R"({"name": "Ball", "RigidBody": {"useGravity": false}, "SphereCollider": {}, "GameLuaBehaviour": {"isStaticType": false},
        "PhysicsTriggerStay": {"isOnTriggerStay": true}, "ActionInfoList": {"excludeTriggerOrganTypes": ["Smoke"]}})");
    Run(R"lua(
        local ball = {stays = 0}
        function ball:OnTriggerEnter(other) hear("enter", other.name) end
        function ball:OnTriggerStay() self.stays = self.stays + 1 end
        Ball:GetComponent(CS.GameLuaBehaviour):BindLuaTable(ball)
        Ball:GetComponent(CS.PhysicsTriggerStay):BindLuaTable(ball)
        Ball:GetComponent(CS.ActionInfoList):RegisterMemberEventHandler(function(event, member, target, organ, contact, collider)
            assert(member == Ball and contact == nil and collider.object == target)
            hear(event, organ.componentSet[1].componentType)
        end)
    )lua");
    for (const char* type : {"Smoke", "Gate"}) {
        Make(Format(R"({"name": "Zone", "OrganBaseComponent": {"componentSet": [{"componentType": "{}"}, {"componentType": "Smoke"}]},
            "children": [{"name": "Inner", "BoxCollider": {"isTrigger": true}}]})",
                    type)
                 .c_str());
        RunFor(0.1);
    }
    EXPECT_EQ(Heard(), "enter Inner;enter Inner;OnTriggerEnter Gate;");
    Run("assert(Ball:GetComponent(CS.GameLuaBehaviour):GetBindLuaTable().stays > 5)");
    EXPECT_THAT(warnings, IsEmpty());
}

TEST_F(ComponentsTest, EachKindOfContactHasItsName) {
    const struct {
        const char *body, *collider, *trigger, *event;
    } cases[] = {{"RigidBody", "BoxCollider", "false", "OnCollision{}"},
                 {"RigidBody2D", "BoxCollider2D", "false", "OnCollision{}2D"},
                 {"RigidBody2D", "BoxCollider2D", "true", "OnTrigger{}2D"}};
    Run(R"lua(
        listener = setmetatable({}, {__index = function(_, event)
            return function(_, other)
                if event ~= last then hear(event, other.object.name) end
                last = event
            end
        end})
    )lua");
    for (auto c : cases) {
        auto floor = Make(Format(R"({"name": "Floor", "{}": {"isTrigger": {}}})", c.collider, c.trigger).c_str());
        auto box = Make(Format(R"({"name": "Box", "at": [0, 1.01, 0], "{}": {}, "{}": {}, "GameLuaBehaviour_3": {}, "PhysicsTriggerStay":
            {"isOnTriggerStay2D": true, "isOnCollisionStay": true, "isOnCollisionStay2D": true}})",
                               c.body, "{}", c.collider, "{}")
                            .c_str());
        Run("for _, c in ipairs{CS.GameLuaBehaviour_3, CS.PhysicsTriggerStay} do Box:GetComponent(c):BindLuaTable(listener) end");
        RunFor(0.2);
        box->transform->position({0, 9, 0});
        RunFor(0.1);
        std::string story;
        for (const char* phase : {"Enter", "Stay", "Exit"}) story += Format(c.event, phase) + " Floor(Clone);";
        EXPECT_EQ(Heard(), story);
        DestroyNow(box);
        DestroyNow(floor);
    }
}

TEST_F(ComponentsTest, AModuleMakesTheInstance) {
    Run(R"lua(
        package.preload["it's a game"] = function()
            local Game = {}
            function Game:New() return setmetatable({}, {__index = self}) end
            function Game:Awake(c) hear("Awake", c.luaData.speed, c.luaData.me.name) end
            function Game:OnEnable() hear "OnEnable" end
            function Game:Start() error "no start" end
            return Game
        end
    )lua");
    List<std::string> events;
    Dravo::Base::AssetBundleManager::trackEvent.Add([&](std::string event, std::string json) { events.Add(event + json); });
    Make(R"({"name": "G", "GameLuaBehaviour_3": {"AwakeStartLuaSrcName": "it's a game", "isLuaHaveLifeCycle": true,
        "doubleObj": [{"name": "speed", "value": 1.5}], "data": [{"key": "me", "gameObject": "/G"}]}})");
    Frame();
    Dravo::Base::AssetBundleManager::trackEvent.Clear();
    EXPECT_EQ(Heard(), "Awake 1.5 G(Clone);OnEnable;");
    EXPECT_THAT(events, ElementsAre(testing::AllOf(HasSubstr("StandAlongGameError"), HasSubstr("no start"), HasSubstr("it's a game"))));
}

TEST_F(ComponentsTest, MeshFramesDropWhatIsLeftOver) {
    auto list = CreateObject("L")->AddComponent<ActionInfoList>();
    list->playingFrames = List<Ref<Object>>(size_t(10));
    const struct {
        float space, perFrame;
        int index, next;
    } cases[] = {{0.25f, 0.1f, 0, 2}, {0.35f, 0.1f, 8, 0}, {0.05f, 0.1f, 3, 3}, {5, 0, 3, 3}, {0.25f, 0.1f, 12, 12}};
    for (auto c : cases) {
        EXPECT_EQ(list->UpdateFrameIndex(c.space, c.index, c.perFrame, list->spaceTime, list->frameIndex), c.index);
        EXPECT_EQ(list->frameIndex, c.next);
    }
}

TEST_F(ComponentsTest, AGroupOfMeshListsMovesOnOnceAFrame) {
    const List<Ref<Object>> meshes = {New<Mesh>(), New<Mesh>(), New<Mesh>(), New<Mesh>()};
    const char* text =
        R"({"name": "L", "MeshFilter": {}, "ActionInfoList": {"isPlayInMono": true, "perFrameTime": 0.01, "groupId": 5, "enableGroupAction": true}})";
    Make(text);  // without frames, and no obstacle
    auto a = Make(text)->GetComponent<ActionInfoList>(), b = Make(text)->GetComponent<ActionInfoList>();
    a->playingFrames = b->playingFrames = meshes;
    ActionInfoList::AddGroupId(5);
    Frame();
    Frame();
    EXPECT_EQ(a->filter->sharedMesh.object(), meshes[2].object());
    EXPECT_EQ(b->filter->sharedMesh.object(), meshes[2].object());
}

TEST_F(ComponentsTest, MarkedMembersAndMoves) {
    auto object = Make(
        R"({"name": "P", "Panel": {}, "children": [{"name": "Bar", "children": [{"name": "Fill"}]}, {"name": "Frame", "children": [{"name": "Close", "Image": {}}]}]})");
    auto panel = object->GetComponent<Panel>();
    EmbbedUI::MakeEmbbedUI(panel, object->transform);
    EXPECT_EQ(panel->Bar_Fill_go, object->transform->Find("Bar/Fill")->object);
    EXPECT_TRUE(panel->close);
    EXPECT_THAT(warnings,
                ElementsAre(testing::MatchesRegex("object not found,from:P.Clone. typeName:.*Image, goName:absent,fielinfo:absent")));

    auto move = object->AddComponent<Dravo::Script::SimpleMove>();
    int arrived = 0;
    move->MoveTo({}, 0, [&] { move->MoveTo({1, 9, 0}, 5, [&] { arrived += 100; }); });  // begun as the first one ends
    move->MoveTo({2, 9, 0}, 0.5f, [&] { ++arrived; });
    RunFor(1);
    EXPECT_EQ(arrived, 1);
    EXPECT_EQ(object->transform->position(), Vector3(2, 0, 0));  // without a curve it ends at the height of its start
}

TEST_F(ComponentsTest, AMiniGamesMovesRestInItsPause) {
    Guest::Enter();
    auto tile = CreateObject("tile");
    tile->AddComponent<Dravo::Script::SimpleMove>()->MoveTo({4, 0, 0}, 4, {});
    RunFor(1);
    Guest::Hold(true);
    RunFor(2);
    Guest::Hold(false);
    RunFor(1);
    EXPECT_NEAR(tile->transform->position().x, 2, 0.1);
    Guest::Leave();
}

TEST_F(ComponentsTest, ScriptsListATimelinesOutputs) {
    auto skill = MakeAsset(R"({"AudioTrack": {"name": "Voice"}, "AnimationTrack": {"name": "Hero", "muted": true}})",
                           classOf<TimelineAsset>, "test");
    Set("skill", skill);
    Run("local outputs = CS.Dravo.Script.Utility.TimelineAssetOutputs(skill)\n"
        "for i = 1, #outputs do hear(outputs[i].streamName, tostring(outputs[i].sourceTrack.muted)) end");
    EXPECT_EQ(Heard(), "Voice false;Hero true;");
}

TEST_F(ComponentsTest, UtilityManagerIsOneAndSwitchesClasses) {
    auto first = CreateObject("first")->AddComponent<UtilityManager>(), second = CreateObject("second")->AddComponent<UtilityManager>();
    Frame();
    EXPECT_TRUE(first);
    EXPECT_FALSE(second);
    EXPECT_EQ(UtilityManager::instance, first);
    EXPECT_THAT(warnings, ElementsAre("已经存在UtilityManager组件，节点名:first"));
    auto part = CreateObject("part")->AddComponent<OrganBaseComponent>();
    first->AddComponent(part);
    first->EnableComponentType(&classOf<OrganBaseComponent>, true);
    EXPECT_FALSE(part->enabled());
    EXPECT_FALSE(first->OnEnabledComponent(part, true));
    first->DisableComponentType(&classOf<OrganBaseComponent>, true);
    EXPECT_TRUE(part->enabled());
    int told = 0;
    first->RegisterFPSListener([&] { ++told; });
    RunFor(1.2);
    EXPECT_EQ(told, 2);
    EXPECT_NEAR(first->CurrentFps(), 60, 2);
    Time::targetFrameRate(-1);
    first->OnApplicationPause(true);
    EXPECT_EQ(Time::targetFrameRate(), 2);
    first->OnApplicationPause(false);
    EXPECT_EQ(Time::targetFrameRate(), 30);
}

TEST_F(ComponentsTest, ElementsFollowThingsUntilTheyAreGone) {
    Make(R"({"name": "Eye", "at": [0, 0, -10], "Camera": {"orthographic": true, "orthographicSize": 9.6}, "Dravo.Script.PosASyn": {}})");
    Make(R"({"name": "Hero", "at": [1, 2, 0]})");
    auto label = As<RectTransform>(
        Make(R"({"name": "Screen", "Canvas": {}, "children": [{"name": "Label", "RectTransform": {}}]})")->transform->child(0));
    Set("label", label);
    Run("Script.PosASyn.instance:SyncPosUI(Hero.transform, Eye:GetComponent(CS.Camera), nil, label, {y = 30})");
    Frame();
    Frame();
    EXPECT_NEAR(label->anchoredPosition().x, 100, 0.1);  // a hundred pixels to the unit
    EXPECT_NEAR(label->anchoredPosition().y, 230, 0.1);
    Run("kept = Script.PosASyn.instance.updates[1]; assert(kept.offset.y == 30); Hero:Destroy(0)");
    RunFor(0.1);
    Run("assert(#Script.PosASyn.instance.updates == 0)");
    Run("Script.PosASyn.instance:SyncPosUI(nil, nil, nil, label); assert(kept.offset.y == 30)");
}

TEST_F(ComponentsTest, ListenersOfEvents) {
    Make(R"({"name": "B", "Button": {}, "Toggle": {}})");
    Run(R"lua(
        Extra, click = Script.EngineObjectExtention, B:GetComponent(CS.Button).onClick
        function action() hear "click" end
        Extra.AddIntervalListener(click, action, 0.5)
        fails("installed already", Extra.AddIntervalListener, click, action, 0.5)
        fails("other values", Extra.AddIntervalListener, B:GetComponent(CS.Toggle).onValueChanged, print, 0.5)
    )lua");
    for (int i = 0; i < 3; ++i) {
        Run("click()");
        RunFor(0.3);
    }
    EXPECT_EQ(Heard(), "click;click;");
    Run(R"lua(
        Extra.RemoveIntervalListener(click, action)
        assert(#click == 0)
        Extra.AddIntervalListener(click, action, 0.5)
        Extra.RemoveAllListeners(B)
        assert(#click == 1)
        Extra.RemoveAllListeners(click)
        assert(#click == 0)
        function bind() Extra.RemoveAllListeners(click) Extra.AddIntervalListener(click, action, 0.5) end
        action = bind  -- a tap fills the rows of a list anew
        bind()
        click()
        assert(#click == 1)
        B:Destroy(0)
    )lua");
    auto again = Make(R"({"name": "B", "Button": {}, "Image": {}})");  // the panel is opened again, in the same frame
    Run("Extra.AddIntervalListener(B:GetComponent(CS.Button).onClick, action, 0.5); Extra.SetGray(B:GetComponent(CS.Image), true)");
    EXPECT_EQ(again->GetComponent<Image>()->material()->shader()->name(), "Unlit/Gray");
    Run("Extra.SetActive(B, false); assert(B.active); Extra.SetActive(B.transform); assert(not B.active); Extra.SetActive(B.transform, 0); "
        "assert(B.active)");
}

TEST_F(ComponentsTest, WhatScriptsSetOnAShownControlIsSeen) {
    auto screen = Make(R"({"name": "Screen", "Canvas": {}, "children": [{"name": "Face", "CircleImage": {"m_RenderType": "Filled"}}]})");
    auto face = screen->transform->child(0)->GetComponent<CircleImage>();
    Set("face", face);
    Frame();
    Run(R"lua(
        face.m_FillAmount = 1
        face.object:AddComponent(CS.Button).normalColor = CS.Color.New(1, 0, 0, 0.5)
        assert(face.renderedAlpha == 0.5)
        face.object:AddComponent(CS.Toggle).graphic = face             -- the mark of one that is off
        assert(face.renderedAlpha == 0)
        face:CrossFadeAlpha(0.25, 0, true)
        face.object:GetComponent(CS.Button).onClick = print            -- is heard, not seen
        assert(face.renderedAlpha == 0.25)
        local switch, knob = face.object:AddComponent(CS.Dravo.UI.PreHeatToggle), CS.SceneObject.New("Knob", face.transform)
        switch.graphic, switch.switchImage = face, knob:AddComponent(CS.Image)
        switch.m_IsOn = true                                           -- made on, so the knob lies there already
        assert(knob.transform.localPosition.x == 0)
        local slider = face.object:AddComponent(CS.Slider)
        slider.value = 0.25
        slider.handleRect = knob.transform
        assert(knob.transform.anchorMin.x == 0.25)
    )lua");
    Frame();
    const Vector3 inside = face->transform->position() + Vector3(20, 20, 0);
    EXPECT_TRUE(face->IsRaycastLocationValid({inside.x, inside.y}, nullptr));
}

TEST_F(ComponentsTest, APatchedTextMayKeepItsPictures) {
    auto screen = Make(R"({"name": "Screen", "Canvas": {}, "children": [{"name": "Say", "Dravo.UI.LinkImageText": {}},
        {"name": "Link", "Dravo.UI.SpritePools": {}, "Dravo.UI.LinkImageTextEx": {}}]})");
    Set("say", screen->transform->Find("Say")->GetComponent<Text>());
    Set("link", screen->transform->Find("Link")->GetComponent<Text>());
    Run(R"lua(
        native.replace(CS.Dravo.UI.LinkImageText, "UpdateQuadImage", function(self)
            hear(self.text)
            self.m_OutputText, self.m_ImagesPool = self.text, {}            -- no news, or this would never end
        end)
        say.text = "new"
        native.replace(CS.Dravo.UI.LinkImageTextEx, "GetOutputText", function(self, text)
            self.colorHex = "red"                                           -- the same again is no news either
            return text .. "!"
        end)
        link.text = "shop"
        hear(link.m_OutputText)
    )lua");
    EXPECT_EQ(Heard(), "new;shop!;");
}

TEST_F(ComponentsTest, CallbacksAtPointsOfAClip) {
    auto hero = Make(R"({"name": "Hero", "Animator": {}})");
    hero->GetComponent<Animator>()->controller(
        AnimatorController::From(Json::Parse(R"({"states": {"walk": {"clip": {"length": 2}}}})"), "test"));
    Run(R"lua(
        local listener = Script.AnimEventListener.Get(Hero)
        for _, time in ipairs{0.5, 0.5, 1, 1.5} do assert(listener:AddEvent("walk", time, function() hear(time) end)) end
        listener:RemoveEvent("walk", 1)                        -- and not that of 1.5
        assert(not listener:AddEvent("fly", 0, print))
    )lua");
    RunFor(1.8);
    EXPECT_EQ(Heard(), "0.5;0.5;1.5;");
    auto clip = hero->GetComponent<Animator>()->Clips()[0];
    EXPECT_EQ(clip->events.count(), 3);
    DestroyNow(hero);
    EXPECT_TRUE(clip->events.empty());  // others play it on
    EXPECT_THAT(warnings, ElementsAre("not found animation clip #fly# on GameObject #Hero(Clone)#"));
}

TEST_F(ComponentsTest, TheDevelopersPanelRunsItsRows) {
    Make(
        R"({"name": "D", "Canvas": {}, "Dravo.Script.DebugAction": {}, "children": [{"name": "closeBtn", "Button": {}}, {"name": "Bg", "children": [
        {"name": "root", "children": [{"name": "List", "children": [{"name": "Viewport", "RectTransform": {}, "children": [
            {"name": "Content", "RectTransform": {"sizeDelta": [400, 400]}, "UI.UGUIExtend.ScrollRectTable": {"columns": 1,
                "tileItem": "/D/Bg/root/List/Viewport/Content/Row"}, "children": [{"name": "Row", "Text": {},
                "UI.UGUIExtend.ScrollRectItem": {"names": ["desc"], "monos": ["/D/Bg/root/List/Viewport/Content/Row:Text"]}}]}]}]}]}]}]})");
    Run(R"lua(
        panel = D:GetComponent(Script.DebugAction)
        panel:Show()
        panel:UpdateList{{name = "early"}}
        panel:Close()
    )lua");
    Frame();
    Run(R"lua(
        panel:Register("win", function() hear "won"; panel:Unregister "win" end)
        panel:UpdateList{}
        assert(panel.m_list.recordCount == 1)
        panel:Show()
        panel:UpdateList{{name = "win"}}
    )lua");
    RunFor(0.2);
    Run(R"lua(
        local row = panel.m_list.repositionTileList[1]
        for _, event in ipairs{"onDrag", "onBtnEvent", "onBtnEvent"} do row:Deliver(event) end
        panel.m_closeBtn.onClick()
        assert(not panel.showState)
    )lua");
    EXPECT_EQ(Heard(), "won;");
    EXPECT_THAT(warnings, IsEmpty());
}

TEST_F(ComponentsTest, TreesSendCommands) {
    auto bridge = CreateObject("bridge")->AddComponent<Dravo::Script::LuaMgr>();
    bridge->LuaCall = Lua().globals().Get<Callback<void(std::string)>>("hear");
    EXPECT_FALSE(bridge->L("walk", "3", ""));
    EXPECT_EQ(Heard(), "walk#3#;");
    EXPECT_EQ(bridge->tree_ind, 0);
    auto task = BehaviourTask::current = std::make_shared<BehaviourTask>();
    bridge->LReset();
    BehaviourTask::current = nullptr;
    EXPECT_EQ(bridge->tree_ind, -1);
    EXPECT_EQ(task->status, BehaviourTask::Status::Succeeded);
}
