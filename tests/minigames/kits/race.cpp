#include "engine/data/named-events.h"
#include "engine/physics/navigation.h"
#include "minigames/kits/race/Buttons.h"
#include "minigames/kits/race/Effects.h"
#include "minigames/kits/race/Tweenable.h"
#include "minigames/kits/race/Utilities.h"
#include "tests/minigames/EngineTest.h"

namespace Racing {
struct Row {
    int Level = 0, Speed = 0;
    float Time = 0;
    std::string Name;
};
class Table : public race::LevelTable<Table, Row> {};
static const bool carried = (race::Carry("Racing"), race::Carry("Racing", {&classOf<race::TweenAlpha>}), true);
}
DESCRIBE(Racing::Row) { FIELDS(Level, Speed, Time, Name) }
DESCRIBE(Racing::Table, Object) {}

struct RaceKitTest : EngineTest {
    static Ref<SceneObject> Make(const std::string& content) { return Build(content); }
    static Ref<TextAsset> Text(const std::string& text) {
        auto asset = New<TextAsset>();
        asset->text = text;
        return asset;
    }
};

TEST_F(RaceKitTest, EachTweenStartsGoesInAndComesOut) {
    struct {
        const char *content, *what;
        std::function<float(Ref<SceneObject>)> now;
        float start, in, out;
    } cases[] = {
        {R"("Light": {"intensity": 4}, "Racing.TweenIntensity": {"multiplier": true, "valueOut": 0.5)", "TweenIntensity",
         [](auto o) { return o->template GetComponent<Light>()->intensity; }, 4, 4, 2},
        {R"("AudioSource": {"volume": 0.5}, "Racing.TweenAudioVolume": {"relative": true, "valueIn": 0.25, "valueOut": -0.25)",
         "TweenAudioVolume", [](auto o) { return o->template GetComponent<AudioSource>()->volume; }, 0.25f, 0.75f, 0.25f},
        {R"("turn": [10, 20, 30], "Racing.TweenRotation": {"x": false, "z": false, "valueIn": [1, 90, 1], "valueOut": [1, 45, 1])",
         "TweenRotation", [](auto o) { return std::round(o->transform->localEulerAngles().y); }, 90, 90, 45},
        {R"("scale": 2, "Racing.TweenScale": {"relative": true, "valueIn": [1, 1, 0])", "TweenScale",
         [](auto o) { return o->transform->localScale().x; }, 2, 3, 2},
        {R"("rect": [0, 0, 10, 10], "Racing.TweenSize": {"y": false)", "TweenSize",
         [](auto o) { return As<RectTransform>(o->transform)->sizeDelta().x; }, 50, 100, 50},
        {R"("Image": {}, "Racing.TweenAlpha": {"startState": "In", "valueOut": 0.2)", "TweenAlpha",
         [](auto o) { return o->template GetComponent<Image>()->alpha(); }, 1, 1, 0.2f},
        {R"("box": "white", "Racing.TweenMPB": {"valueName": "_Glow", "valueIn": [3, 0, 0, 0])", "TweenMPB",
         [](auto o) { return o->template GetComponent<Renderer>()->propertyBlock().GetFloat("_Glow"); }, 0, 3, 0},
    };
    for (auto& c : cases) {
        auto o = Make(std::string("{") + c.content + R"(, "timeIn": 0.2, "timeOut": 0.2}})");
        RunFor(0.1);
        EXPECT_FLOAT_EQ(c.now(o), c.start) << c.what;
        auto tween = o->GetComponent<race::Tweenable>();
        tween->ForceIn();
        RunFor(0.5);
        EXPECT_FLOAT_EQ(c.now(o), c.in) << c.what;
        tween->Out();
        RunFor(0.1);
        EXPECT_NE(c.now(o), c.in) << c.what;
        RunFor(0.4);
        EXPECT_FLOAT_EQ(c.now(o), c.out) << c.what;
    }
}

TEST_F(RaceKitTest, AnObjectIsSwitchedOnAndOffAfterATime) {
    auto o = Make(R"({"active": false, "Racing.TweenActive": {"timeIn": 0.5}})");
    auto tween = o->GetComponent<race::TweenActive>();
    bool wasOn = true;
    tween->onInComplete.Add([&] { wasOn = o->activeSelf(); });
    tween->In();
    RunFor(0.4);
    EXPECT_FALSE(o->activeSelf());
    RunFor(0.2);
    EXPECT_TRUE(o->activeSelf());
    EXPECT_FALSE(wasOn);
    tween->Out();
    RunFor(0.2);
    tween->In();  // it was still on, and stays so
    EXPECT_TRUE(o->activeSelf());
}

TEST_F(RaceKitTest, CurvesRunOnceOrAgainAndMayEndTheirObject) {
    std::string curve = R"("curve": {"keys": [{"time": 0, "value": 0, "outTangent": 1}, {"time": 1, "value": 1, "inTangent": 1}]})";
    auto once = Make(R"({"scale": 2, "Racing.FXScaleCurve": {)" + curve + "}}");
    auto again = Make(R"({"Racing.FXRotationCurve": {"loop": true, "y": true, )" + curve + "}}");
    auto gone = Make(R"({"CanvasGroup": {}, "Racing.FXAlphaCurve": {"destroyWhenComplete": true, )" + curve + "}}");
    RunFor(0.5);
    EXPECT_NEAR(once->transform->localScale().x, 1, 0.1f);
    EXPECT_NEAR(gone->GetComponent<CanvasGroup>()->alpha, 0.5f, 0.05f);
    RunFor(1);
    EXPECT_FLOAT_EQ(once->transform->localScale().x, 2);
    EXPECT_NEAR(again->transform->localEulerAngles().y, 0.35f, 0.15f);
    EXPECT_FALSE(gone);
    once->SetActive(false);
    once->SetActive(true);
    EXPECT_EQ(once->transform->localScale(), Vector3::zero);
}

TEST_F(RaceKitTest, ARagdollFallsAndDropsWhatItCarriesOnce) {
    auto o = Make(R"({"Racing.FXRagdoll": {"rigRoot": "@", "detachableObjects": ["@Hat"]}, "children": [
        {"name": "Bone", "RigidBody": {"isKinematic": true}, "BoxCollider": {"isTrigger": true}},
        {"name": "Hat", "Racing.FXUtils": {}, "RigidBody": {"isKinematic": true}}]})");
    auto doll = o->GetComponent<race::FXRagdoll>();
    doll->FindObjects();
    for (int i = 0; i < 2; ++i) doll->EnableRagdoll(true);
    RunFor(0.5);
    EXPECT_LT(o->transform->Find("Bone")->position().y, -0.5f);
    EXPECT_FALSE(o->transform->Find("Hat")->object->activeSelf());
    int hats = 0;
    for (auto& body : FindAllComponents<RigidBody>()) hats += body->name() == "Hat(Clone)";
    EXPECT_EQ(hats, 1);
}

TEST_F(RaceKitTest, ASwitchTellsItsStateAtThePressAndItsNameAgainAtTheClick) {
    auto button = Make(R"({"Racing.UIButtonSwitch": {"eventName": "sound"}})")->GetComponent<race::UIButtonSwitch>();
    std::string told;
    EventManager::Listeners("sound").Add([&] { told += EventManager::GetData("sound").number() ? "on " : "off "; });
    button->On.Add([&] { told += "On "; });
    button->Off.Add([&] { told += "Off "; });
    for (int i = 0; i < 2; ++i) {
        PointerEvent e;
        button->OnPointerDown(e);
        button->OnPointerClick(e);
    }
    EXPECT_EQ(told, "On on on Off off off ");
}

TEST_F(RaceKitTest, ScriptsFindItByTheGamesName) {
    EXPECT_EQ(Script(R"(
        local way = CS.Vector2.New(3, 4)
        CS.Racing.VectorUtils.SetMag(way, 10)
        return way.y .. CS.Racing.Events.UI_BUTTON_PAUSE .. CS.Racing.Tweenable.StartStateType.Out)"),
              "8ui_button_pause2");
    auto tween = Make(R"({"Racing.TweenScale": {"timeIn": 1, "easeIn": 1, "valueIn": [4, 4, 4]}})")->GetComponent<race::TweenScale>();
    tween->In();
    RunFor(0.5);
    EXPECT_NEAR(tween->transform->localScale().x, 2, 0.1f);  // 1 is even
}

TEST_F(RaceKitTest, ATableEndsWhereItCantBeRead) {
    auto table = New<Racing::Table>();
    table->LoadCSVData(Text("Time,Level,level,Name\r\n 1.5,1,x,a\r\n2,\n2,7,b\r\n3,3,3,c"));
    ASSERT_EQ(table->CSVDataList.size(), 2u);  // the last line has no end
    EXPECT_EQ(table->CSVDataList[1].Level, 2);
    EXPECT_EQ(table->CSVDataList[0].Time, 1.5f);
    EXPECT_EQ(table->CSVDataList[0].Name, "a");
    for (auto bad :
         {"Level,Speed\r\n1,2\r\n\r\n3,4\r\n", "Level,Speed\r\n1,2\r\nx,2\r\n3,4\r\n", "Level,Speed\r\n1,2\r\n9999999999,2\r\n"}) {
        table->LoadCSVData(Text(bad));
        EXPECT_EQ(table->CSVDataList.size(), 1u) << bad;
    }
    EXPECT_EQ(Errors().size(), 4u);
    table->LoadCSVData(Text("Level,Speed\n1,2\n"));
    EXPECT_TRUE(table->CSVDataList.empty());
    EXPECT_EQ(Errors().size(), 1u);
}

TEST_F(RaceKitTest, NumbersAndTimesReadWell) {
    using T = race::TextUtils;
    std::pair<int64_t, const char*> counts[] = {{999, "999"},           {1000, "1.0K"},          {1500000, "1.5M"},
                                                {25000000000, "25.0B"}, {2000000000000, "2.0T"}, {-5000, "-5000"}};
    for (auto& [n, text] : counts) EXPECT_EQ(T::Parse(n), text);
    EXPECT_EQ(T::Comma(1234567), "1,234,567");
    EXPECT_EQ(T::SecToTime(75) + T::SecToTime(5) + T::SecToTime(3600), "1:150:0560:00");
    EXPECT_EQ(T::Color("Go", Color::red), "<color=#FF0000>Go</color>");
    Vector2 v{3, 4};
    race::VectorUtils::SetMag(v, 10);
    EXPECT_EQ(v, Vector2(6, 8));
    Vector3 place{1, 1, 1};
    EXPECT_FALSE(race::NavMeshUtils::RandomPoint({}, 5, place));
    EXPECT_EQ(place, Vector3::zero);
}
