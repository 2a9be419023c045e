#include "engine/animation/behaviour-tree.h"
#include "engine/core/engine.h"
#include "engine/data/archive.h"
#include "engine/data/preferences.h"
#include "engine/draw/screen.h"
#include "engine/lua/lua.h"
#include "engine/ui/canvas.h"
#include "engine/ui/input.h"
#include "framework/main/behaviours/LuaBehaviourInEditor.h"
#include "framework/main/utility/DeviceUtil.h"
#include "framework/ui/render/Motions.h"
#include "framework/ui/render/PrefabLightmapInfo.h"
#include "framework/ui/widgets/CircleImage.h"
#include "framework/ui/widgets/DevAssistantGUI.h"
#include "framework/ui/widgets/SafeArea.h"
#include "framework/util/ResTag.h"
#include "framework/util/local/ConfigUti.h"
#include "framework/util/local/I18N.h"
#include "framework/util/local/LocalData.h"
#include "framework/util/log/LogHelp.h"
#include "tests/peer.h"

#include <gmock/gmock.h>

using namespace engine;
using testing::ElementsAre;

struct Tools : testing::Test {
    TemporaryFolder folder;

    void SetUp() override {
        LogToOutput(false);
        Start({.headless = true, .width = 1080, .height = 2340, .storage = folder.path, .frameSeconds = 1 / 60.});
    }
    void TearDown() override { Stop(); }
    void StartAnew() {
        TearDown();
        SetUp();
    }
};

TEST_F(Tools, LocalDataLastsAndRemembersDefaults) {
    EXPECT_EQ(LocalData::GetInt("a", 5), 5);
    EXPECT_EQ(LocalData::GetInt("a", 7), 5);
    Preferences::SetInt("two", 2);
    EXPECT_FALSE(LocalData::GetBool("two", true));
    Preferences::SetFloat("px", 3);
    EXPECT_EQ(LocalData::GetVector2("p", 1, 2), Vector2(3, 0));
    LocalData::SetVector3("v", 1, 2, 3);
    LocalData::GetListInt("L", {1, 2, 3});
    LocalData::AddListInt("L", 4);
    LocalData::SetListIntElement("L", 9, 9);
    LocalData::SetListString("S", {"x", "y"});
    LocalData::ClearListString("S");
    StartAnew();
    EXPECT_EQ(LocalData::GetVector3("v"), Vector3(1, 2, 3));
    LocalData::SaveListInt("L");  // not read yet
    EXPECT_THAT(*LocalData::GetListInt("L"), ElementsAre(1, 2, 3, 4));
    EXPECT_TRUE(LocalData::GetListString("S")->empty());
    EXPECT_EQ(Preferences::GetText("S_LI_0"), "x");
}

TEST_F(Tools, LocalDataKeepsEachChangeOfAList) {
    LocalData::SetListInt("set", {1});
    LocalData::AddListInt("added", 1);
    LocalData::SetListInt("changed", {0});
    LocalData::SetListIntElement("changed", 0, 1);
    LocalData::SetListString("set text", {"x"});
    LocalData::AddListString("added text", "x");
    LocalData::SetListString("changed text", {"y"});
    LocalData::SetListStringElement("changed text", 0, "x");
    StartAnew();
    for (std::string key : {"set", "added", "changed"}) {
        EXPECT_THAT(*LocalData::GetListInt(key), ElementsAre(1)) << key;
        EXPECT_THAT(*LocalData::GetListString(key + " text"), ElementsAre("x")) << key;
    }
}

TEST_F(Tools, ScriptsReachThem) {
    LuaState lua;
    lua.Run(R"(
        local list = CS.LocalData.GetListInt("M", {1, 2})      -- the list itself
        list[1] = 7
        list:Add(3)
        CS.LocalData.SaveListInt("M")
        assert(#CS.LocalData.GetListInt("M") == 3)
        assert(CS.BConfig.Instance:GetConfig("IsOfflineOn") and not CS.BConfig.Instance:GetConfig("other"))
        local item = CS.ResTag.ToObj(CS.ResTagItem, '{"tag": "t", "list": ["a"]}')
        assert(item.list[1] == "a" and CS.ResTag.ToJson(item):find('"tag":"t"'))
        assert(not CS.PointIsOverUI.Instance:IsPointerOverUIObject(CS.Vector2.New(1, 1)))
        assert(CS.DeviceUtil.IpAddress:find("^%d+%.%d+%.%d+%.%d+$") and CS.DeviceUtil.MacAddress:find("^[0-9A-F]*$"))
    )",
            "test");
    EXPECT_EQ(Preferences::GetInt("M_LI_0"), 7);
    EXPECT_EQ(Preferences::GetInt("M_LIcount"), 3);
}

TEST_F(Tools, TextsComeInTheDevicesLanguage) {
    using namespace Dravo::GameUpdate;
    EXPECT_EQ(I18NManager::GetText("will_reboot"), "will_reboot");
    AddAssetSource(FolderSource("content"));
    CreateObject("texts")->AddComponent<I18NManager>();
    struct {
        Language language;
        const char* start;
    } cases[] = {{Language::Russian, "Loading"},
                 {Language::English, "Loading"},
                 {Language::ChineseSimplified, "正在加载"},
                 {Language::ChineseTraditional, "正在載入"}};
    for (auto& c : cases) {
        Device::language(c.language);
        EXPECT_THAT(I18NManager::GetText("load_configuration"), testing::StartsWith(c.start));
    }
    EXPECT_EQ(I18NManager::GetText("none"), "none");
}

TEST_F(Tools, PanelsFitTheSafeArea) {
    Screen::safeArea({0, 60, 1080, 2190});
    auto panel = CreateObject("panel", CreateObject("canvas")->AddComponent<Canvas>()->transform);
    panel->AddComponent(classOf<RectTransform>);
    panel->AddComponent<UISafeArea>();
    auto rect = As<RectTransform>(panel->transform);
    EXPECT_FLOAT_EQ(rect->anchorMin().y, 60 / 2340.f);
    EXPECT_FLOAT_EQ(rect->anchorMax().y, 2250 / 2340.f);
    CanvasWidth::Resolve();
    EXPECT_EQ(CanvasWidth::height, 1560);
    EXPECT_FLOAT_EQ(CanvasWidth::safeHeight, 1500);
    EXPECT_FLOAT_EQ(CanvasWidth::offset, 30);

    UISafeArea::Sim = UISafeArea::SimDevice::Pixel3XL_LSR;
    EXPECT_EQ(UISafeArea::GetSafeArea(), Screen::safeArea());  // never on a phone
    App::platform(Platform::Linux);
    Screen::SetResolution(2340, 1080);
    panel->GetComponent<UISafeArea>()->Refresh();
    App::platform(Platform::Android);
    EXPECT_EQ(rect->anchorMin(), Vector2(0.05777027f, 0));
}

TEST_F(Tools, CirclesAndHolesCatchTheirTouches) {
    auto canvas = CreateObject("canvas")->AddComponent<Canvas>();
    auto circle = CreateObject("circle", canvas->transform)->AddComponent<CircleImage>();
    auto at = [&](Ref<RectTransform> rect, float x, float y) {
        return UiGeometry::WorldToScreenPoint(nullptr, rect->TransformPoint({x, y, 0}));
    };
    auto rect = circle->rectTransform();
    EXPECT_FALSE(circle->IsRaycastLocationValid(at(rect, 0, 0), nullptr));  // nothing is drawn yet
    VertexBuilder mesh;
    circle->OnPopulateMesh(mesh);
    EXPECT_EQ(mesh.VertexCount(), 101);
    EXPECT_EQ(mesh.IndexCount(), 300);
    EXPECT_TRUE(circle->IsRaycastLocationValid(at(rect, 0, 0), nullptr));
    EXPECT_FALSE(circle->IsRaycastLocationValid(at(rect, 45, 45), nullptr));
    circle->m_RenderType = CircleImage::RenderType::Filled;
    circle->m_FillAmount = 0.5f;
    circle->OnPopulateMesh(mesh);
    EXPECT_EQ(mesh.VertexCount(), 52);
    EXPECT_EQ(mesh.IndexCount(), 150);
    EXPECT_TRUE(circle->IsRaycastLocationValid(at(rect, 0, 20), nullptr));
    EXPECT_FALSE(circle->IsRaycastLocationValid(at(rect, 0, -20), nullptr));
    circle->segements = 0;
    circle->OnPopulateMesh(mesh);
    EXPECT_EQ(mesh.VertexCount(), 1);

    auto mask = CreateObject("mask", canvas->transform)->AddComponent<MaskOut>();
    mask->rectTransform()->sizeDelta({300, 300});
    EXPECT_TRUE(mask->IsRaycastLocationValid(at(rect, 0, 0), nullptr));
    mask->SetTarget(rect);
    EXPECT_FALSE(mask->IsRaycastLocationValid(at(rect, 0, 0), nullptr));
    EXPECT_TRUE(mask->IsRaycastLocationValid(at(rect, 70, 0), nullptr));
    mask->OnPopulateMesh(mesh);
    EXPECT_EQ(mesh.VertexCount(), 8);
    EXPECT_EQ(mesh.IndexCount(), 24);
}

TEST_F(Tools, TemplatesBringTheirLightmaps) {
    auto map = [] { return Texture::Create(1, 1); };
    Lightmaps::current.maps = {{map(), {}, {}}, {map(), {}, {}}, {map(), {}, {}}};
    auto house = CreateObject("house");
    auto renderer = house->AddComponent<MeshRenderer>();
    house->SetActive(false);
    auto info = house->AddComponent<PrefabLightmapInfo>();
    info->rendererSet = {{{}, 1, {}}, {renderer, 1, {1, 2, 3, 4}}, {renderer, 2, {}}};
    info->lightmapBakingSet = {{Lightmaps::current.maps[1].color, {}, {}, -1}, {map(), map(), {}, -1}};
    house->SetActive(true);
    EXPECT_EQ(Lightmaps::current.maps.size(), 4u);
    EXPECT_EQ(renderer->lightmapIndex, 3);
    EXPECT_EQ(renderer->lightmapId, Lightmaps::current.maps[3].color->instanceId());
    EXPECT_FALSE(Lightmaps::current.directional);
    house->SetActive(false);
    EXPECT_EQ(Lightmaps::current.maps.size(), 3u);
}

TEST_F(Tools, ACamerasPictureIsKeptByName) {
    auto camera = CreateObject("camera")->AddComponent<Camera>();
    auto render = [&](const char* name, int width) { return RenderObjectTool::Instance()->RenderGameObject({}, name, width, 8, camera); };
    auto first = render("a", 8);
    EXPECT_TRUE(render("a", 8) == first);
    EXPECT_FALSE(render("b", 8) == first);
    EXPECT_EQ(render("a", 16)->width(), 16);
    EXPECT_FALSE(camera->targetTexture);
    camera = nullptr;
    EXPECT_FALSE(render("a", 8));
}

TEST_F(Tools, AFlowingTextLosesItsOutlineButNotItsColour) {
    auto helper = CreateObject("helper")->AddComponent<FlowTMPHelper>();
    auto text = CreateObject("text", helper->transform)->AddComponent<RichTextMesh>();
    helper->outlineColor = Color::blue;
    for (bool coloured : {true, false}) {
        helper->needColor = coloured;
        helper->SetColor();
        EXPECT_EQ(text->outlineWidth(), coloured ? 0.5f : 0.f);
        EXPECT_TRUE(text->outlineColor() == Color::blue);
        helper->outlineColor = Color::green;
    }
}

TEST_F(Tools, SmallComponentsMove) {
    auto target = CreateObject("target"), camera = CreateObject("camera");
    camera->transform->position({0, 0, -10});
    auto look = camera->AddComponent<CameraLookRotate>();
    look->target = target;
    look->angleY_Rotate(90);
    RunFor(0.1);
    EXPECT_EQ(camera->transform->position(), Vector3(-10, 0, 0));
    auto spinner = CreateObject("spinner")->AddComponent<SelfRote>();
    spinner->isRandomAngrel = false;
    RunFor(1);
    EXPECT_NEAR(spinner->transform->localEulerAngles().y, 310, 2);
}

TEST_F(Tools, DevelopersHelpers) {
    ResTagItem item{"t", {}, {"a", "b"}, {}};
    item.ExportClipBoard();
    EXPECT_EQ(Device::clipboard(), "a\nb\n");
    Device::clipboard("a  e\u0301\xff");
    item.ClearList();
    item.ImportClipBoard();
    EXPECT_THAT(item.list, ElementsAre("a", "", "\u00e9\ufffd"));

    LogHelp steps;
    for (int i = 0; i < 10'002; ++i) steps.Log(std::to_string(i));
    EXPECT_EQ(steps.cache.size(), 10'001u);
    EXPECT_THAT(steps.cache[0], testing::MatchesRegex("LogHelp:1==now:[0-9]+:[0-9][0-9] lastItvl:[0-9.]+ since_start:[0-9.]+"));

    auto task = CreateObject("task")->AddComponent<::Test>();
    BehaviourTask::current = std::make_shared<BehaviourTask>();
    EXPECT_FALSE(task->L("goes on", 1));
    EXPECT_TRUE(task->L("succeeds", 2));
    EXPECT_FALSE(task->L("fails", 3));
}

TEST_F(Tools, AScreenshotHasTwiceTheDetail) {
    Screen::SetResolution(100, 200);
    App::persistentPath(folder.path);
    auto canvas = CreateObject("canvas")->AddComponent<Canvas>();
    auto square = CreateObject("square", canvas->transform)->AddComponent<Image>();
    square->rectTransform()->sizeDelta({50, 50});
    canvas->object->AddComponent<screenshot>();
    Input::FeedKey(Key::Space, true);
    Frame();
    auto shot = Texture::Create(1, 1);
    auto file = FileBytes(Format("{}/shot_{}.png", folder.path, float(Time::appTime())));
    ASSERT_TRUE(shot->LoadImage({reinterpret_cast<const uint8_t*>(file.data()), file.size()}));
    EXPECT_EQ(shot->width(), 200);
    EXPECT_EQ(std::ranges::count(shot->pixels, 0xffffffff), 100 * 100);
}

TEST_F(Tools, DevelopersScriptsHearTheirObject) {
    auto object = CreateObject("scripted");
    object->SetActive(false);
    auto behaviour = object->AddComponent<LuaBehaviourInEditor>();
    auto script = New<TextAsset>();
    script->name("test");
    script->text = "count = 0 function awake() other:SetActive(false) end function update() count = count + 1 other.name = count end";
    behaviour->luaScript = script;
    auto other = CreateObject("other");
    behaviour->injections = {{"other", other}};
    object->SetActive(true);
    EXPECT_FALSE(other->activeSelf());
    for (int i = 0; i < 3; ++i) Frame();
    EXPECT_EQ(other->name(), "3");
    EXPECT_EQ(behaviour->ExeScript("return self:ExeScript('return count')[1]")[0].number(-1), 0);  // each time in a new state
}

TEST_F(Tools, ThePanelSwitchesItsPages) {
    auto panel = CreateObject("panel")->AddComponent<DevAssistantGUI>();
    Frame();
    auto tap = [&](Vector2 at) {
        Input::FeedTouch(0, TouchPhase::Began, at);
        Frame();
        Input::FeedTouch(0, TouchPhase::Ended, at);
        RunFor(0.03);
    };
    float top = float(Screen::height) - 10;
    tap({150, top});
    EXPECT_TRUE(panel->GetEnable(2));
    tap({20, top});
    EXPECT_TRUE(panel->GetEnable(1) && !panel->GetEnable(2));
    tap({20, top});
    EXPECT_FALSE(panel->GetEnable(1));
    EXPECT_EQ(panel->getPos(5), Rect(270, 73, 266, 69));
    Input::FeedKey(Key::Menu, true);
    Frame();
    EXPECT_FALSE(panel->isShow);
}
