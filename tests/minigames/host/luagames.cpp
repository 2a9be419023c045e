// The native components of the games that scripts run, used as those scripts would.
#include "engine/draw/camera.h"
#include "engine/draw/renderer.h"
#include "engine/draw/screen.h"
#include "engine/physics/physics.h"
#include "engine/physics/physics2d.h"
#include "engine/ui/pointer.h"
#include "minigames/host/luagames/kerrafin/Kerrafin.h"
#include "minigames/host/luagames/swindolet/RemainEnemyArrowView.h"
#include "minigames/host/luagames/swindolet/Swindolet.h"
#include "tests/minigames/EngineTest.h"

struct LuaGamesTest : EngineTest {
    // The scripts know it by its name.
    static Ref<SceneObject> Put(const std::string& text) {
        auto original = ParseTemplate(text, "test");
        auto made = Instantiate(original);
        Lua().globals().Set(original->name(), made);
        return made;
    }
};

TEST_F(LuaGamesTest, TheFogIsPublishedAfterAPicture) {
    auto camera = Put(R"({"name": "eye", "Camera": {}, "tqombrikel.EngineHeightFog": {}, "tqombrikel.EnableDepthBuffer": {}})");
    auto& published = Shader::Globals();
    Script("fog = CS.tqombrikel.EngineHeightFog.Instance  fog.m_fogData._HeightFogEnd = 7");
    Frame();
    EXPECT_NE(published.GetFloat("_HeightFogEnd"), 7);  // it is switched off
    Script("fog:EnableFog(true)");
    EXPECT_EQ(published.GetFloat("_FogEnabled"), 1);
    camera->GetComponent<Camera>()->Render();
    EXPECT_EQ(published.GetFloat("_HeightFogEnd"), 7);
    EXPECT_EQ(published.GetColor("_FogStartColor"), Color(1, 1, 1));
    EXPECT_EQ(published.GetVector("_NoiseSpeed"), Vector4(0.1f, 0.1f, 0, 0));
    EXPECT_EQ(camera->GetComponent<Camera>()->depthTextureMode, 1);
}

TEST_F(LuaGamesTest, VectorsCrossAsNumbers) {
    for (int i = 0; i < 6; ++i) Put(R"({"name": "unit", "scale": [2, 4, 6], "SphereCollider": {}, "MeshRenderer": {}})");
    EXPECT_EQ(Script(R"lua(
        local api, renderer = CS.tqombrikel.LuaApiHelper, unit:GetComponent(CS.MeshRenderer)
        local list, few = CS.Dravo.Script.Utility.CreateInstance(CS.Collider, 8), {false, false, false, false}
        assert(api.SetOverlapSphereNonAlloc(0, 0, 0, 1, list, -1) == 6 and list[6] and not list[7])
        assert(api.SetOverlapSphereNonAlloc(0, 0, 0, 1, few, -1) == 4 and few[4] and #few == 4)
        api.SetRenderPropertiesFloat(renderer, api.GetRenderProertyBlock(), "_Hit", 1)
        assert(not pcall(api.SetRenderPropertiesFloat, renderer, nil, "_Hit", 1))
        assert(not pcall(api.TransletTransformXYZ, nil, 0, 0, 0) and not api.IsActiveNavAgent(nil))
        api.TransletTransformXYZ(unit.transform, 1, 0, 0)
        api.MulLocalScale(unit.transform, 0.5)
        return table.concat({api.GetTransformLocalScale(unit.transform)}, " ")
    )lua"),
              "1 2 3");
    RunFor(10.2);
    EXPECT_EQ(Script("return table.concat({CS.tqombrikel.LuaApiHelper.GetTransformPositionXYZ(unit.transform)}, ' ')"), "1 0 10");
}

TEST_F(LuaGamesTest, ArrowsPointToHiddenEnemies) {
    Put(R"({"name": "player", "tag": "Player"})");
    auto overlay = Put(R"({"name": "overlay", "tq.Swindolet.RemainEnemyArrowView": {"isStartShowArrow": true, "myCamera": "/overlay/eye",
        "tipContent": "/overlay/tips", "arrowParent": "/overlay/tips", "arrowTmp": "/overlay/tips/arrow"}, "children": [
        {"name": "eye", "Camera": {}},
        {"name": "tips", "RectTransform": {"sizeDelta": [200, 400]}, "children": [{"name": "arrow", "RectTransform": {}}]}]})");
    List<Ref<tq::Swindolet::VisibleOrInvisible>> enemies;
    for (float angle : {41, 90, 59, -21}) {  // as the screen shows them
        auto enemy = Put(R"({"name": "enemy", "tag": "Enemy", "tq.Swindolet.VisibleOrInvisible": {},
                             "tq.Swindolet.EnemyData": {"mVisibleOrInvisible": "/enemy"}})");
        enemy->transform->position({std::cos(angle * DegToRad), 3, std::sin(angle * DegToRad)});
        enemies.Add(enemy->GetComponent<tq::Swindolet::VisibleOrInvisible>());
    }
    auto arrows = [&] {
        Frames(2);
        Texts shown;
        for (auto& arrow : overlay->transform->Find("tips")->children()) {
            Vector2 at = As<RectTransform>(arrow)->anchoredPosition();
            int turn = RoundToInt(arrow->localEulerAngles().z);
            if (arrow->object->active()) shown.push_back(Format("{} {} {}", RoundToInt(at.x), RoundToInt(at.y), turn));
        }
        return shown;
    };
    EXPECT_THAT(arrows(), ElementsAre("88 105 310", "0 176 350", "88 -34 250"));
    for (auto& enemy : enemies) enemy->isVisible = enemy != enemies[1];
    EXPECT_THAT(arrows(), ElementsAre("0 176 350"));
}

TEST_F(LuaGamesTest, TheGroundIsLostAtTheThirdCheck) {
    auto floor = Put(R"({"name": "floor", "layer": "L14", "BoxCollider": {}})");
    auto player =
        Put(R"({"name": "player", "tq.Swindolet.CheckOnGround": {"isEmeny": false}})")->GetComponent<tq::Swindolet::CheckOnGround>();
    auto enemy = Put(R"({"name": "enemy", "tq.Swindolet.CheckOnGround": {}})")->GetComponent<tq::Swindolet::CheckOnGround>();
    Frames(5);
    EXPECT_TRUE(player->isOnGround && enemy->isOnGround);
    enemy->trackingPlayer = true;  // this layer doesn't carry it
    Frames(3);
    EXPECT_FALSE(enemy->isOnGround);
    floor->SetActive(false);
    Frames(2);
    EXPECT_TRUE(player->isOnGround);
    Frame();
    EXPECT_FALSE(player->isOnGround);
}

TEST_F(LuaGamesTest, ClipsFingersAndContactsReachScripts) {
    auto fighter = Put(R"({"name": "fighter", "SphereCollider": {}, "RigidBody": {"useGravity": false},
        "Animator": {"controller": {"states": {"hit": {"clip": {"length": 1,
            "events": [[0.2, "AttackBegin", "left"], [0.3, "AttackDone", ""]]}}}}}})");
    Put(R"({"name": "zone", "BoxCollider": {"isTrigger": true}})");
    Script(R"lua(
        heard = {}
        local function note(what) heard[#heard + 1] = what end
        local clips, relays = CS.tq.Paltrove.AnimatorEventListener.Get(fighter), CS.DezoroRevo.Ostrimel.Script
        for i = 1, 3 do clips:RegisterAttackBegin(note) end
        clips:UnRegisterAttackBegin(note)
        CS.tq.Quorlind.UguiEventTriggerListener.Get(fighter):RegisterDrag(function(event) note(event.position.x) end)
        relays.LuaPhysicsContainer.AddOrGetPhysicsContainer(zone):SetLuaTriggerEnter(function(other)
            note(other == fighter:GetComponent(CS.Collider) and "in")
        end)
        relays.MonoUpdateHelper.AddOrGetHelper(zone):SetLuaUpdate(function(relay) note "once" relay:SetLuaUpdate(nil) end)
    )lua");
    Frames(5);
    PointerEvent drag;
    drag.position = {12, 0};
    fighter->components().Last()->OnDrag(drag);
    EXPECT_EQ(Script("return table.concat(heard, ' ')"), "in once left left 12");
}

TEST_F(LuaGamesTest, TwoSlapsAtOnceBecomeOneAndTheBossFlies) {
    auto runner = Put(R"({"name": "runner", "tq.Kerrafin.PlayerAniCtrl": {}, "Animator": {"controller": {"states": {"run": {}},
        "layers": [{"states": {"none": {}, "RunSlapright": {}, "RunSlapleft": {}, "RunSlaphands": {}}}]}}})");
    auto right = Put(R"({"name": "right", "at": [1, 0, 0]})")->transform;
    auto slaps = runner->GetComponent<tq::Kerrafin::PlayerAniCtrl>();
    Frame();
    auto afterBoth = [&](int stepsBetween) {
        slaps->PlayCtrl(false, right);
        while (stepsBetween--) slaps->FixedUpdate();
        slaps->PlayCtrl(false, runner->transform);  // in line: the left hand
        Frame();
        slaps->PlayRightHandEnd();
        slaps->PlayLeftHandEnd();
        return slaps->m_Animator->CurrentState(1).name;
    };
    EXPECT_EQ(afterBoth(5), "RunSlapleft");
    EXPECT_EQ(afterBoth(2), "RunSlaphands");
    EXPECT_EQ(afterBoth(2), "RunSlapleft");
    slaps->PlayHansEnd();
    EXPECT_EQ(afterBoth(2), "RunSlaphands");

    auto boss = Put(R"({"name": "boss", "tq.Kerrafin.BossCtrl": {}, "SphereCollider": {}, "RigidBody": {"isKinematic": true}})");
    Script("boss:GetComponent(CS.tq.Kerrafin.BossCtrl):AddForceToBoss()");
    EXPECT_THAT(Errors(), ElementsAre("(0.0, 9.9, 24.8)"));
    RunFor(2);
    EXPECT_LT(Vector3::Distance(boss->transform->position(), {0, 0, 50}), 1.5f);
}

TEST_F(LuaGamesTest, MoversWaitInTheirDoors) {
    auto door = Put(R"({"name": "door", "layer": "L15", "at": [0, 0, 3], "BoxCollider": {"isTrigger": true}})");
    auto mover = [](const std::string& tag) {
        return Put(R"({"name": "m", "tag": ")" + tag + R"(", "SphereCollider": {"isTrigger": true}, "RigidBody": {"useGravity": false},
                       "DezoroRevo.TalbriskHQ.SingleMove": {"rigidbody": "/m", "isMove": true}})")
            ->transform;
    };
    auto friendly = mover("Player"), enemy = mover("Enemy");
    auto target = Put(R"({"name": "target", "layer": "L15", "at": [3, 0, 0], "BoxCollider2D": {"isTrigger": true}})");
    auto flat = Put(R"({"name": "flat", "turn": [0, 90, 0], "CircleCollider2D": {}, "RigidBody2D": {"gravityScale": 0},
                        "DezoroRevo.lib_tqvastrel.SingleMove2Target": {"rigidbody": "/flat", "isMove": true, "speed": 2}})")
                    ->transform;
    RunFor(6);
    EXPECT_NEAR(friendly->position().z, 3, 0.1);
    EXPECT_NEAR(flat->position().x, 3, 0.1);
    EXPECT_GT(enemy->position().z, 50);
    DestroyNow(door);
    target->SetActive(false);
    RunFor(1);
    EXPECT_GT(friendly->position().z, 6);
    EXPECT_GT(flat->position().x, 4.5);
}

TEST_F(LuaGamesTest, TheCameraKeepsItsWidthOnATallScreen) {
    Screen::SetResolution(1080, 2340);
    auto camera = Put(R"({"name": "eye", "Camera": {"orthographicSize": 8}, "DunvestaCarcmn": {}})")->GetComponent<Camera>();
    EXPECT_FLOAT_EQ(camera->orthographicSize, 8 * 1.21875f);
}

TEST_F(LuaGamesTest, BladesSwingAndPlainMoversRun) {
    auto blade = Put(R"({"name": "blade", "tq.Kerrafin.BladeRoadMove": {"EndPosiotn": 4}})")->transform;
    auto mover = Put(R"({"name": "m", "SphereCollider": {}, "RigidBody": {"useGravity": false},
                         "DezoroRevo.ModeControlCommon.SingleMove": {"rigidbody": "/m", "speed": 2}})");
    Script("CS.DezoroRevo.ModeControlCommon.LuaCallNativeUtil.SetVelocity(m:GetComponent(CS.RigidBody), 1, 5, 0)");
    for (float end : {4, -4, 4, -4}) {
        RunFor(2);
        EXPECT_NEAR(blade->localPosition().x, end, 0.9);
    }
    EXPECT_LT(Vector3::Distance(mover->transform->position(), {8, 0, 48}), 1);
}

TEST_F(LuaGamesTest, RoutesAndThemesWriteTheirMaterials) {
    auto route = Put(R"({"name": "route", "scale": [1, 1, 3], "MeshRenderer": {}, "tq.Dunvesta.Route": {}})");
    Frame();
    Script("route:GetComponent(CS.tq.Dunvesta.Route):SetCamp({r = 1, g = 0, b = 0, a = 1})");
    auto flowing = route->GetComponent<MeshRenderer>()->material();
    EXPECT_EQ(flowing->GetFloat("_FlowSpeed"), 12);
    EXPECT_EQ(flowing->GetFloat("_LengthScale"), 3);
    EXPECT_EQ(flowing->GetColor("_CampColor"), Color(1, 0, 0));

    auto themes = route->AddComponent<tq::Swindolet::ChangeMaTexture>();
    auto wall = Texture::Create(1, 1);
    for (auto* m : {&themes->m_Roof_ma, &themes->m_Wall_ma, &themes->m_Roof_bg_ma, &themes->m_Wall__bg_Ma}) *m = New<Material>();
    themes->modelTexDic.Add({{}, wall, {}, {}});
    themes->ChangeTextures(0);
    EXPECT_THROW(themes->ChangeTextures(1), Error);
    EXPECT_EQ(themes->m_Wall_ma->mainTexture(), wall);
}

TEST_F(LuaGamesTest, SmallComponentsOfTemplates) {
    auto level = Put(R"({"name": "level", "at": [5, 0, 0], "turn": [0, 90, 0], "SlowmoToggler": {}, "NavAgent": {},
        "LoadExamples": {}, "tq.Paltrove.ItemContain": {}, "Panel": {"Vic": "/level/won", "Fal": "/level/lost"}, "children": [
        {"name": "won"}, {"name": "lost"},
        {"name": "model", "at": [1, 2, 3], "scale": [2, 2, 2]},
        {"name": "holder", "tq.Kerrafin.LoadPrefab": {"m_ObjPre": "/level/model"}},
        {"name": "dead", "at": [1, 1, 1], "DeadCollider": {}},
        {"name": "slow", "DezoroRevo.Ostrimel.Script.Runtime.Wep_Test": {}}]})");
    Frame();
    auto below = [&](const char* path) { return level->transform->Find(path); };
    EXPECT_EQ(below("holder")->child(0)->localPosition(), Vector3::zero);
    EXPECT_EQ(below("holder")->child(0)->localScale(), Vector3::one);
    EXPECT_LT(Vector3::Distance(below("dead")->position() + below("dead")->forward(), {5, 0, 1}), 1e-4f);
    EXPECT_TRUE(!below("slow") && Time::targetFrameRate() == 45);
    Script(R"lua(
        level:GetComponent(CS.Panel):Failed()
        level:GetComponent(CS.Panel):Victory()
        level:GetComponent(CS.SlowmoToggler):Slowmo(true)
        level:GetComponent(CS.tq.Paltrove.ItemContain):StopAgent(true)
        assert(level:GetComponent(CS.NavAgent).isStopped and CS.Time.timeScale == 0.25)
    )lua");
    EXPECT_TRUE(below("won")->object->active() && !below("lost")->object->active());
    Script("level:GetComponent(CS.LoadExamples):LoadExample 'Elsewhere'");
    Frame();
    EXPECT_THAT(Errors(), ElementsAre(HasSubstr("scenes/elsewhere.scene")));
}
