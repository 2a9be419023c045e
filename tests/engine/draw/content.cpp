#include "engine/animation/animator.h"
#include "engine/core/engine.h"
#include "engine/device/app.h"
#include "engine/device/sound.h"
#include "engine/draw/assets/phrases.h"
#include "engine/draw/lighting.h"
#include "engine/draw/lines.h"
#include "engine/draw/renderer.h"
#include "engine/draw/sprite.h"
#include "engine/physics/physics.h"
#include "engine/physics/physics2d.h"
#include "engine/ui/canvas.h"
#include "engine/ui/controls/controls.h"
#include <gmock/gmock.h>
#include <utf8.h>

using namespace engine;

namespace {

struct Gate : Component {
    int num = 0;
    std::string word;
    Ref<SceneObject> label, prize;
    void Rotate(int by) { num = by; }
};
struct HighGate : Gate {};

struct FilesInMemory : AssetSource {
    std::map<std::string, std::string> texts;
    std::optional<std::string> Read(const std::string& path) override {
        return texts.contains(path) ? std::optional(texts[path]) : std::nullopt;
    }
    std::vector<std::string> Files(const std::string&) override { return {}; }
};

struct Content : testing::Test {
    std::shared_ptr<FilesInMemory> files = std::make_shared<FilesInMemory>();
    std::string errors;
    int listener = AddLogListener([this](LogLevel level, std::string_view text) { errors += level != LogLevel::Info ? text : ""; });

    Content() {
        LogToOutput(false);
        Start({.headless = true, .frameSeconds = 1 / 60.});
        AddAssetSource(files);
        files->texts = {
            {"game/gate.prefab", R"({"name": "Gate", "params": {"num": 1, "width": 4, "color": "red", "prize": null, "hat": false},
            "Gate": {"num": "$num", "word": "+$num $$", "label": "@Label", "prize": "$prize"}, "children": [
                {"name": "Beam", "box": "$color", "at": ["=-($width + 2) / 2", 0, 0], "children": [{"name": "Label"}]},
                {"name": "Hat", "if": "$hat"}]})"},
            {"game/bad.prefab", R"({"use": "gate", "color": "#00f8", "num": -1})"},
            {"game/levels/coin.prefab", "{}"}};
    }
    ~Content() {
        RemoveLogListener(listener);
        RemoveAssetSource(files);
        Stop();
    }
    Ref<Transform> Level(const std::string& children) {
        const std::string path = "game/levels/1.prefab";
        ForgetAsset(path);
        errors.clear();
        files->texts[path] = R"({"name": "Level", "children": [)" + children + "]}";
        auto level = Load<Template>(path);
        return level ? Instantiate(level)->transform : Ref<Transform>();
    }
};

}
DESCRIBE(Gate, Component) {
    FIELDS(num, word, label, prize)
    METHODS(Rotate)
}
DESCRIBE(HighGate, Gate) {}

TEST_F(Content, ParametersAndPathsReachThroughFiles) {
    auto level = Level(R"({"use": "gate"}, {"use": "bad", "width": 8, "hat": true, "prize": "coin.prefab"},
        {"use": "../gate.prefab", "prize": "/Level/Far", "change": {"Label": {"active": false}, "Beam": {"paint": "unlit:white"}}}, {"name": "Far"})");
    ASSERT_TRUE(level) << errors;
    auto gates = level->GetComponentsInChildren<Gate>();
    auto shader = [&](int i) { return gates[i]->GetComponentInChildren<MeshRenderer>()->sharedMaterial()->shaderName(); };
    for (auto& gate : gates) EXPECT_EQ(gate->label, gate->transform->Find("Beam/Label")->object);
    EXPECT_EQ(gates[0]->word + gates[1]->word, "+1 $+-1 $");
    EXPECT_EQ(gates[1]->transform->Find("Beam")->localPosition().x, -5);
    EXPECT_EQ(gates[1]->prize, Load<Template>("game/levels/coin.prefab"));
    EXPECT_EQ(gates[2]->prize, level->Find("Far")->object);
    EXPECT_TRUE(gates[1]->transform->Find("Hat") && !gates[0]->transform->Find("Hat") && !gates[2]->label->active());
    EXPECT_EQ(shader(0) + shader(1) + shader(2), "LitTransparentUnlit");
}

TEST_F(Content, AFileNamesItsOwnRootWhateverItsUserCallsIt) {
    files->texts["game/door.prefab"] = R"({"name": "Door", "params": {"to": null}, "children": [
        {"use": "gate", "num": 2, "prize": "@Door"}, {"Gate": {"prize": "$to"}}]})";
    auto level = Level(R"({"use": "door"}, {"use": "door", "name": "Back", "to": "@Door"})");
    ASSERT_TRUE(level) << errors;
    auto gates = level->Find("Back")->GetComponentsInChildren<Gate>();
    EXPECT_EQ(gates[0]->prize->name() + gates[1]->prize->name(), "BackDoor");  // the level means its other door
}

TEST_F(Content, PaintReachesWhateverDrawsThere) {
    auto lines = Level(R"({"paint": "unlit:red", "LineRenderer": {}}, {"paint": "red", "LineRenderer": {}},
                               {"box": "red", "paint": "blue", "LineRenderer": {}})")
                     ->GetComponentsInChildren<LineRenderer>();
    for (int i : {0, 1}) {
        EXPECT_EQ(lines[i]->sharedMaterial()->color(), Color::red);
        EXPECT_TRUE(lines[i]->sharedMaterial()->shader()->blends());  // a sprite's clear parts stay clear
    }
    EXPECT_TRUE(lines[2]->sharedMaterials.empty());  // the box is painted
}

TEST_F(Content, AChangeReachesTheClassThatItNames) {
    files->texts["game/pair.prefab"] = R"({"HighGate": {"num": 1}, "Gate": {"num": 2}})";
    auto gates = Level(R"({"use": "pair", "Gate": {"num": 3}})")->GetComponentsInChildren<Gate>();
    EXPECT_EQ(gates[0]->num * 10 + gates[1]->num, 13);
}

TEST_F(Content, CopiesStandWhereTheyAreTold) {
    const std::pair<const char*, std::vector<Vector3>> cases[] = {
        {R"("each": [[1, 0, 0], {"at": [0, 0, "=$n * 2"]}])", {{1, 1, 0}, {0, 1, 4}}},
        {R"("repeat": {"count": [2, 1, 2], "at": [3, 0, 5]})", {{0, 1, 0}, {3, 1, 0}, {0, 1, 5}, {3, 1, 5}}},
        {R"("repeat": {"count": 2, "around": 90})", {{0, 1, 0}, {-1, 0, 0}}},
        {R"("repeat": {"rows": [".#", "o "], "at": [2, 0, 0], "down": [0, 0, -1], "key": {"#": {"use": "gate"}, "o": [0, 1, 0]}})",
         {{2, 1, 0}, {0, 2, -1}}},
        {R"("params": {"z": 0}, "each": [{"z": 1}, {"z": 2, "if": 0}], "RectTransform": {"anchoredPosition": ["$z", 7]})", {{1, 7, 0}}},
        {R"("anchor": [0, 1], "rect": [5, 6, 10, 10], "repeat": {"count": 2, "at": [20, 0]})", {{5, 6, 0}, {25, 6, 0}}},
    };
    for (auto& [text, places] : cases) {
        auto level = Level(R"({"at": [0, 1, 0], )" + std::string(text) + "}");
        ASSERT_TRUE(level) << errors;
        ASSERT_EQ(level->children().size(), places.size()) << text;
        for (size_t i = 0; i < places.size(); ++i) EXPECT_LT(Vector3::Distance(level->children()[i]->position(), places[i]), 1e-5) << text;
    }
}

TEST_F(Content, MistakesNameTheirLineAndWhatIsKnown) {
    const std::pair<const char*, const char*> cases[] = {
        {R"({"use": "gate", "children": [{"name": "Baem"}]})", "1.prefab:2: Gate has no child Baem, but Beam"},
        {R"({"use": "gate", "change": {"Bar": {}}})", "1.prefab:2: nothing stands at Bar; known: Gate, Beam, Label"},
        {R"({"use": "bad", "nun": 2})",
         "no parameter is called nun; known: num, width, color, prize, hat (used at game/bad.prefab:1) (used at game/levels/1.prefab:2)"},
        {R"({"use": "gate", "num": "a"})", "gate.prefab:2: a whole number is expected here (used at game/levels/1.prefab:2)"},
        {R"({"repeat": {"count": 2, "step": 1}})", "1.prefab:2: a repeat has no \"step\"; known: count, at"},
        {R"({"Gate": {"nmu": 1}})", "1.prefab:2: Gate has no field nmu; known: num, word, label, prize"},
        {R"({"Rigidbody": {}})", "similar: RigidBody"},
        {R"({"use": "1"})", "1.prefab needs itself"},
        {R"({"use": "gate", "Animator": {"controller": {"states": {"a": {"clip": {"curves":
            {"Label scale": [[0, 1]]}}}}}}})",
         "1.prefab:3: a curve moves Label, which is not below Gate; known: Beam, Beam/Label"},
        {R"({"name": "A", "Animation": {"clips": [{"curves": {"alpha": [[0, 1]]}}]}})", "1.prefab:2: A has no alpha for a curve to move"},
    };
    for (auto [text, error] : cases) {
        EXPECT_FALSE(Level("\n" + std::string(text))) << text;
        EXPECT_THAT(errors, testing::HasSubstr(error));
    }
    EXPECT_TRUE(Level(R"({"use": "gate", "children": [{"name": "Beam/Label"}]})")->Find("Gate/Beam/Label"));
}

TEST_F(Content, AClipThatIsUsedKeepsItsEvents) {
    files->texts["game/step.anim"] = R"({"length": 1, "events": [[0.5, "Step"]]})";
    auto level = Level(R"({"Animation": {"clip": {"use": "../step.anim", "length": 2}}})");
    ASSERT_TRUE(level) << errors;
    const auto events = level->GetComponentInChildren<Animation>()->clip->events;
    ASSERT_EQ(events.count(), 1);
    EXPECT_EQ(events[0].time, 1);
}

TEST_F(Content, ATemplateCutsASpriteFromItsSheet) {
    auto level = Level(R"({"SpriteRenderer": {"sprite": {"texture": "gradient:red,blue", "rect": [0, 1, 1, 1]}}})");
    ASSERT_TRUE(level) << errors;
    EXPECT_EQ(level->GetComponentInChildren<SpriteRenderer>()->sprite->rect.y, 1);
}

TEST_F(Content, AByteOrderMarkIsNoPartOfATable) {
    files->texts["game/levels.csv"] = "\ufeffLevel,Speed";
    EXPECT_EQ(Load<TextAsset>("game/levels.csv")->text, "Level,Speed");
}

TEST_F(Content, WhatMayBeASlipIsToldAndTheRestStands) {
    const std::pair<const char*, const char*> cases[] = {
        {R"({"Animator": {"controller": {"stats": {}}}})", "1.prefab:2: \"stats\" means nothing here"},
        {R"({"Animator": {"controller": {"states": {"a": {"when": {"Go": {"to": "a", "fade": 1}}}}}}})",
         "1.prefab:2: \"fade\" means nothing here"},
        {R"({"AudioSource": {"clip": {"loop": true}}})", "1.prefab:2: \"loop\" means nothing here"},
        {R"({"Button": {"onClick": {"call": "@:SetActive", "value": false}}})",
         "1.prefab:2: \"value\" means nothing here; known: call, with"},
        {R"({"children": [], "at": [0, 0, 0], "children": []})", "1.prefab:2: the object's second \"children\" holds, not this"},
        {R"({"if": "!$n", "repeat": {"count": 1}})", "1.prefab:2: \"if\" doesn't compare: this text always holds"},
        {R"({"MeshRenderer": {"sharedMaterials": [{"mainTexture": "none.png"}]}})", "1.prefab:2: nothing is loaded from none.png"},
        {R"({"use": "gate", "prize": "none.png"})", "nothing is loaded from none.png (used at game/levels/1.prefab:2)"},
        {R"({"use": "gate", "color": {"mainTexture": "none.jpg"}})", "nothing is loaded from none.jpg (used at game/levels/1.prefab:2)"},
        {R"({"SkeletonPlayer": {"animations": {"walk": "none.anim"}}})", "1.prefab:2: no clip none.anim"},
    };
    for (auto [text, warning] : cases) {
        EXPECT_TRUE(Level("\n" + std::string(text))) << text;
        EXPECT_THAT(errors, testing::HasSubstr(warning));
    }
    EXPECT_EQ(Level(R"({"use": "gate", "num": 5, "num": 6})")->GetComponentInChildren<Gate>()->num, 6);
}

TEST_F(Content, AButtonMayCallWhatHasDefaultsBehindItsFirstValue) {
    auto level = Level(R"({"Button": {"onClick": {"call": "@:Play", "with": "b"}},
                           "Animator": {"controller": {"states": {"a": {}, "b": {}}}}, "AudioSource": {}})");
    ASSERT_TRUE(level) << errors;
    level->GetComponentInChildren<Button>()->onClick();
    EXPECT_EQ(level->GetComponentInChildren<Animator>()->CurrentState().name, "b");

    level = Level(R"({"Button": {"onClick": "@:Play"}, "Animator": {}, "AudioSource": {"clip": "beep:440", "playOnEnable": false}})");
    ASSERT_TRUE(level) << errors;
    level->GetComponentInChildren<Button>()->onClick();
    EXPECT_TRUE(level->GetComponentInChildren<AudioSource>()->isPlaying());  // which needs no value

    level = Level(R"({"Button": {"onClick": {"call": "@:Rotate", "with": 5}}, "Gate": {}})");  // the transform's has defaults, too
    ASSERT_TRUE(level) << errors;
    level->GetComponentInChildren<Button>()->onClick();
    EXPECT_EQ(level->GetComponentInChildren<Gate>()->num, 5);
}

TEST_F(Content, WhatIsComputedOrViewedArrivesInTheCopy) {
    auto level = Level(R"({"name": "$n", "active": "=$i % 2", "repeat": {"count": 2}},
        {"RigidBody": {"velocity": [0, 3, 0]}}, {"RigidBody2D": {"velocity": [0, 4]}})");
    EXPECT_TRUE(!level->Find("1")->object->activeSelf() && level->Find("2")->object->activeSelf());
    EXPECT_EQ(level->GetComponentInChildren<RigidBody>()->velocity().y, 3);
    EXPECT_EQ(level->GetComponentInChildren<RigidBody2D>()->velocity().y, 4);
}

TEST_F(Content, AMissingFileHidesNoneOfItsName) {
    files->texts["one/a.prefab"] = files->texts["two/b.prefab"] = R"({"Gate": {"prize": "coin.prefab"}})";
    files->texts["two/coin.prefab"] = "{}";
    EXPECT_FALSE(Load<Template>("one/a.prefab")->GetComponent<Gate>()->prize);
    EXPECT_TRUE(Load<Template>("two/b.prefab")->GetComponent<Gate>()->prize);
}

TEST_F(Content, AnAtmosphereHoldsWhileItsLevelStands) {
    auto first = Level(R"({"Atmosphere": {"sky": "blue", "fogEnd": 50}, "quad": "gradient:red,blue"})");
    auto second = Level(R"({"Atmosphere": {"fog": "red", "fogEnd": 80}})");
    DestroyNow(first->object);
    EXPECT_TRUE(RenderSettings::fog && RenderSettings::fogEndDistance == 80 && !RenderSettings::skybox);
    RenderSettings::fogEndDistance = 20;                            // at night
    DestroyNow(Level(R"({"Atmosphere": {"fogEnd": 5}})")->object);  // a page over the level
    EXPECT_EQ(RenderSettings::fogEndDistance, 20);
    second->object->SetActive(false);
    EXPECT_FALSE(RenderSettings::fog);
    second->object->SetActive(true);
    EXPECT_EQ(RenderSettings::fogEndDistance, 80);
    auto air = second->child(0)->object;
    ReadFields(*air->components().Last(), R"({"fogEnd": 70})", "test");
    air->Send("OnFieldSet");  // as a script's change does
    EXPECT_EQ(RenderSettings::fogEndDistance, 70);
    DestroyNow(second->object);
    EXPECT_FALSE(RenderSettings::fog);
}

TEST_F(Content, ACheckerMayBeFiner) {
    EXPECT_EQ(Load<Material>("checker:red")->mainTextureScale(), Vector2(5, 5));
    EXPECT_EQ(Load<Material>("checker:red,60")->mainTextureScale(), Vector2(60, 60));
    for (auto wrong : {"checker:red,fine", "checker:red,6,6", "unlit:red,60"}) EXPECT_FALSE(Load<Material>(wrong)) << wrong;
}

TEST_F(Content, AGradientThatEndsAsItBeganRepeats) {
    EXPECT_EQ(Load<Texture>("gradient:white,red,white")->wrapMode, WrapMode::Repeat);
    EXPECT_EQ(Load<Texture>("gradient:white,red")->wrapMode, WrapMode::Clamp);
}

TEST_F(Content, WhoReadsNoChineseSeesOtherWords) {
    files->texts["builtin/i18n/phrases.json"] = R"({"第{0}关": "Level {0}", "完成": "Done", "{0}/{1}次": "{1}: {0}"})";
    auto seen = [](const char* text) {
        std::string letters;
        for (auto& glyph : LayoutWords(text, {}).glyphs) utf8::append(glyph.character, letters);
        return letters;
    };
    const std::pair<const char*, const char*> cases[] = {
        {"第12关", "Level 12"}, {"<b>第 1.5K 关\n完成</b>", "Level 1.5K\nDone"}, {"3/20次", "20: 3"}, {"未完成", "未完成"}};
    for (auto& [text, words] : cases) EXPECT_EQ(seen(text), words);
    Device::language(Language::ChineseSimplified);
    EXPECT_EQ(seen("第12关"), "第12关");
}

TEST_F(Content, NoLineBeginsWithAStopOrEndsWithAnOpenQuote) {
    const std::pair<const char*, int> cases[] = {
        {"一二三四，五", 3}, {"一二三「四五", 3}, {"一二三四五六", 4}, {"a\u00adb", 2}};  // four wide
    for (auto& [text, letters] : cases) {
        auto layout = LayoutText(text, {.size = 10, .area = {41, 0}});
        EXPECT_EQ(layout.lines[0].end, letters) << text;
    }
}
