// App shell A, through two small copies of it.
#include "engine/data/preferences.h"
#include "engine/data/text.h"
#include "engine/device/app.h"
#include "engine/draw/screen.h"
#include "generated/shell-a.h"
#include "minigames/kits/shell_a/AdRequest.h"
#include "minigames/kits/shell_a/Enter.h"
#include "minigames/kits/shell_a/EventManager.h"
#include "minigames/kits/shell_a/Pools.h"
#include "minigames/kits/shell_a/ResourceManager.h"
#include "minigames/kits/shell_a/SavedData.h"
#include "minigames/kits/shell_a/SmallScreens.h"
#include "minigames/kits/shell_a/SoundManager.h"
#include "minigames/kits/shell_a/Statistics.h"
#include "minigames/kits/shell_a/Texts.h"
#include "tests/minigames/EngineTest.h"
#include "tests/peer.h"
#include <filesystem>
#include <fstream>

using namespace shella;

namespace Runner {

enum class SoundId { Main, UIBtn, Win };
enum class DlgId { NoneDlg, TipDlg, PauseDlg };
enum class EventKey { Gold, Silver };

struct AppData : SavedData<AppData>, Switches {
    static constexpr const char* Key = "Runner.AppData";
    int gold = 5;
    List<int> boards{1, 2};
    void Loaded() {
        if (boards.empty()) boards = {1};
    }
};
extern Copy game;

class PauseDlg : public BaseDlg {
    void OnShow(Value obj) override {
        EngineTest::heard.push_back("pause " + obj.text());
        BaseDlg::OnShow(obj);
    }
};
class MainLayer : public BaseLayer {};
class OtherLayer : public BaseLayer {};
class UIManager : public MonoSingleton<UIManager, shella::UIManager> {
    void ShowFirst() override { ShowLayer<MainLayer>(); }
};
class SoundManager : public SoundManagerOf<SoundManager, SoundId> {};
class RunnerLevelEnter : public LevelEnter {
    bool Init(int levelId, const kits::ActionTable& btnNames) override {
        EngineTest::heard.push_back(Format("level {} with {} actions", levelId, btnNames.size()));
        return levelId < 9;
    }
};
class RunnerEnter : public Enter, public tq::Singleton<RunnerEnter> {
    void EndPlay() override { EngineTest::heard.push_back("play ends"); }
    List<Value> FinishValues(bool won) const override { return {won, won, won ? 100 : 0}; }
};
class Coin : public Pooled_BehaviorUnit {
    void OnInitFirst() override { EngineTest::heard.push_back("first"); }
    void OnInitSecond() override { EngineTest::heard.push_back("second"); }
};

Copy game({.space = "Runner",
           .level = "level",
           .switches = []() -> Switches& { return AppData::instance(); },
           .dlgIds = &classOf<DlgId>,
           .carries = {{classOf<TipDlg>, "TipDlg"},
                       {classOf<TableTipDlg>, "TableTipDlg"},
                       {classOf<ExitDlg>, "ExitDlg"},
                       {classOf<SplashLayer>, "SplashLayer"},
                       {classOf<AdapterSafeArea>, "AdapterSafeArea"},
                       {classOf<LowSafeArea>, "LowSafeArea"}}});

}

namespace Sniper {
enum class DlgId { NoneDlg };
enum class SoundId { UIBtn, Steps };
class SoundManager : public SoundManagerWithSteps<SoundManager, SoundId> {};
static Switches switches;
class UIManager : public MonoSingleton<UIManager, shella::UIManager> {
    void ShowFirst() override {}
};
Copy game({.space = "Sniper",
           .switches = []() -> Switches& { return switches; },
           .dlgIds = &classOf<DlgId>,
           .carries = {{classOf<SpeedTipDlg>, "TipDlg"}, {classOf<ExitButtonsDlg>, "ExitDlg"}, {classOf<SplashSlider>, "SplashLayer"}},
           .showsDialogsAgain = false,
           .scrambledBundles = false});
}

DESCRIBE(Runner::DlgId) { VALUES(NoneDlg, TipDlg, PauseDlg) }
DESCRIBE(Runner::EventKey) { VALUES(Gold, Silver) }
DESCRIBE(Runner::SoundId) { VALUES(Main, UIBtn, Win) }
DESCRIBE(Runner::AppData) { FIELDS(gold, boards, volume, isEffectOn, isMusicOn) }
DESCRIBE(Runner::PauseDlg, BaseDlg) {}
DESCRIBE(Runner::MainLayer, BaseLayer) {}
DESCRIBE(Runner::OtherLayer, BaseLayer) {}
DESCRIBE(Runner::UIManager, shella::UIManager) {}
DESCRIBE(shella::SoundInfo<Runner::SoundId>) { FIELDS(id, type, clip) }
DESCRIBE(Runner::SoundManager, shella::SoundManager) { FIELDS(soundInfos) }
DESCRIBE(Runner::RunnerLevelEnter, LevelEnter) {}
DESCRIBE(Runner::RunnerEnter, Enter) {}
DESCRIBE(Runner::Coin, Pooled_BehaviorUnit) {}
DESCRIBE(Sniper::DlgId) { VALUES(NoneDlg) }
DESCRIBE(Sniper::SoundId) { VALUES(UIBtn, Steps) }
DESCRIBE(shella::SoundInfo<Sniper::SoundId>) { FIELDS(id, type, clip) }
DESCRIBE(Sniper::SoundManager, shella::SoundManager) { FIELDS(soundInfos) }
DESCRIBE(Sniper::UIManager, shella::UIManager) {}

namespace {

class ShellA : public EngineTest {
protected:
    static constexpr const char* Screens =
        R"({"name": "UI", "Canvas": {}, "Runner.UIManager": {"layerRoot": "@LayerRoot", "dlgRoot": "@DlgRoot"},
        "children": [
            {"name": "LayerRoot", "rect": [0, 0], "children": [{"name": "Main", "Runner.MainLayer": {}}]},
            {"name": "DlgRoot", "rect": [0, 0], "children": [{"name": "Pause", "Runner.PauseDlg": {}},
                {"name": "Tip", "active": false, "Runner.TipDlg": {"tip": "@Text"}, "children": [{"name": "Text", "Text": {}}]}]}]})";
};

}

TEST_F(ShellA, AnEntryOpensItsLevelAndTellsEachResult) {
    auto open = [](int level) {
        Runner::RunnerEnter::Instance()->Open(
            level,
            [](std::string, Callback<void(Ref<Object>)> reply) { reply(ParseTemplate(R"({"Runner.RunnerLevelEnter": {}})", "test")); },
            [](std::string name, Value values) { heard.push_back(name + " " + values.text()); });
    };
    const auto entry = Runner::RunnerEnter::Instance();
    open(3);
    EXPECT_EQ(entry->State(), tq::GAME_STATE::PLAYING);
    entry->Finish();
    entry->Fail();
    entry->Close();
    EXPECT_THAT(Heard(),
                ElementsAre("level 3 with 8 actions", "Finish [true, true, 100]", "play ends", "Finish [false, false, 0]", "Close none"));
    open(9);
    EXPECT_EQ(entry->State(), tq::GAME_STATE::LOADING);
    EXPECT_FALSE(entry->gameObj);
    EXPECT_THAT(Errors(), ElementsAre("no such level: 9"));
}

TEST_F(ShellA, ScreensAreFoundShownAndHiddenByTheirClass) {
    Build(Screens);
    auto& ui = *Runner::UIManager::instance;
    EXPECT_FALSE(ui.GetLayer<Runner::MainLayer>());
    Frames(5);
    EXPECT_TRUE(ui.GetLayer<Runner::MainLayer>()->object->active());

    ui.ShowDlg<Runner::PauseDlg>(1);
    ui.ShowDlg<Runner::PauseDlg>(2);
    EXPECT_THAT(Heard(), ElementsAre("pause 1", "pause 2"));
    EXPECT_TRUE(ui.GetDlg<Runner::PauseDlg>(int(Runner::DlgId::PauseDlg), true));
    EXPECT_FALSE(ui.GetDlg<Runner::PauseDlg>(int(Runner::DlgId::TipDlg), true));
    ui.HideDlg();
    EXPECT_FALSE(ui.IsShowDlg()) << "it stands in the list twice";
    ui.HideDlg();
    ui.HideDlg<Runner::PauseDlg>(true);
    EXPECT_FALSE(ui.GetDlg<Runner::PauseDlg>());

    ui.ShowDlg<TipDlg>("full");  // the copy's own, by the kit's class
    EXPECT_EQ(ui.GetDlg<TipDlg>()->tip->text(), "full");
    Frames(10);
    ui.ShowDlg<TipDlg>("still full");
    Frames(10);
    EXPECT_TRUE(ui.IsShowDlg());
    Frames(6);
    EXPECT_FALSE(ui.IsShowDlg());

    ui.ShowLayer<Runner::OtherLayer>();
    EXPECT_FALSE(ui.GetLayer<Runner::MainLayer>()->object->active());
    EXPECT_THAT(Errors(), ElementsAre("Not Find Layer:OtherLayer"));
}

TEST_F(ShellA, ADialogOfTheSniperGameIsShownOnce) {
    Build(
        R"({"name": "UI", "Canvas": {}, "Sniper.UIManager": {"layerRoot": "@L", "dlgRoot": "@D"}, "children": [{"name": "L"}, {"name": "D", "children": [
        {"name": "Tip", "Sniper.TipDlg": {"tip": "@Text", "speedTip": "@Text", "tipBg": "@Back"}, "children": [{"name": "Text", "Text": {}}, {"name": "Back"}]}]}]})");
    Frames(5);
    auto& ui = *Sniper::UIManager::instance;
    ui.ShowDlg<SpeedTipDlg>("first");
    ui.ShowDlg<SpeedTipDlg>("second");
    EXPECT_EQ(ui.GetDlg<SpeedTipDlg>()->tip->text(), "first");
    Frames(21);
    EXPECT_FALSE(ui.IsShowDlg());
    ui.ShowDlg<SpeedTipDlg>("third");
    ui.HideDlg();
    ui.ShowDlg<SpeedTipDlg>(SpeedTipDlg::Staying);
    Frames(40);
    EXPECT_TRUE(ui.IsShowDlg());
}

TEST_F(ShellA, ATipFromATableLeavesTheListAndExitsCloseAgain) {
    Build(R"({"children": [
        {"Canvas": {}, "Runner.UIManager": {"layerRoot": "@L", "dlgRoot": "@D"}, "children": [{"name": "L", "children": [{"Runner.MainLayer": {}}]}, {"name": "D", "children": [
            {"Runner.TableTipDlg": {"mText": "@Text"}, "children": [{"name": "Text", "Text": {}}]}, {"Runner.ExitDlg": {"img": "@Picture"}, "children": [{"name": "Picture"}]}]}]},
        {"Canvas": {}, "Sniper.SoundManager": {}, "Sniper.UIManager": {"layerRoot": "@L", "dlgRoot": "@D"}, "children": [{"name": "L"}, {"name": "D", "children": [
            {"Sniper.ExitDlg": {}, "children": [{"name": "CloseBtn"}]}]}]}]})");
    Frames(5);
    auto& ui = *Runner::UIManager::instance;
    ui.ShowDlg<TableTipDlg>(std::map<std::string, std::string>{{"_text", "too dear"}});
    EXPECT_EQ(ui.GetDlg<TableTipDlg>()->mText->text(), "too dear");
    Frames(69);
    EXPECT_TRUE(ui.IsShowDlg());
    Frames(1);
    EXPECT_FALSE(ui.IsShowDlg());

    ui.ShowDlg<ExitDlg>();
    auto exit = ui.GetDlg<ExitDlg>();
    exit->ShowImg();
    ui.HideDlg();
    EXPECT_FALSE(exit->img->activeSelf());

    auto& sniper = *Sniper::UIManager::instance;
    sniper.ShowDlg<ExitButtonsDlg>();
    sniper.GetDlg<ExitButtonsDlg>()->OnBtnListener(Find("CloseBtn"));
    EXPECT_FALSE(sniper.IsShowDlg());
}

TEST_F(ShellA, WhatMustStayBelowTheNotchMovesDown) {
    Screen::safeArea({0, 0, float(Screen::width), float(Screen::height) - 100});
    Build(
        R"({"name": "UI", "Canvas": {}, "Runner.UIManager": {"layerRoot": "@L", "dlgRoot": "@L"}, "children": [{"name": "L", "children": [{"Runner.MainLayer": {}}]},
        {"name": "Bar", "rect": [0, 500], "Runner.AdapterSafeArea": {}}, {"name": "Low bar", "rect": [0, 500, 540, 80], "Runner.LowSafeArea": {}}]})");
    Frames(1);
    EXPECT_NEAR(Find("Bar")->transform->localPosition().y, 400, 0.1);
    EXPECT_NEAR(Find("Low bar")->transform->localPosition().y, 500 - 50 - 40, 0.1);
}

TEST_F(ShellA, TheSplashFillsItsBarAndThenLoadsTheGame) {
    Build(R"({"Canvas": {}, "children": [
        {"Runner.SplashLayer": {"jindu_tiao": "@Bar", "loadSliderText": "@Text"}, "children": [{"name": "Bar", "Image": {}}, {"name": "Text", "Text": {}}]},
        {"Sniper.SplashLayer": {"loadSlider": "@Slider", "sliderFillAmount": "@Bar 2", "loadSliderText": "@Text"}, "children": [{"name": "Slider", "Slider": {}}, {"name": "Bar 2", "Image": {}}, {"name": "Text", "Text": {}}]}]})");
    const auto text = Find("Text")->GetComponent<Text>();
    Frames(49);
    EXPECT_EQ(text->text(), "50%");
    Frames(49);
    EXPECT_EQ(text->text(), "99%");
    EXPECT_THAT(Errors(), IsEmpty()) << "too early";
    Frames(2);
    EXPECT_NEAR(Find("Bar 2")->GetComponent<Image>()->fillAmount(), 1, 1e-4);
    EXPECT_FALSE(Errors().empty()) << "here there is no such scene";
}

TEST_F(ShellA, NumbersAreShortened) {
    const std::pair<double, const char*> cases[] = {{999.99, "999"},      {-5.7, "-5"},       {1000, "1K"},
                                                    {1234, "1.2K"},       {999999, "999.9K"}, {1.5e6, "1.5M"},
                                                    {999.99e9, "999.9B"}, {1e12, "1.0T"},     {2e30, ""}};
    for (auto& [number, text] : cases) EXPECT_EQ(shella::UIManager::SetNumGUI(number), text);
}

TEST_F(ShellA, APoolHandsOutWhatHasWaitedLongest) {
    Copy& game = Runner::game;
    const auto pool = game.Get<Pool_Comp>("Pool_Coin");
    EXPECT_EQ(game.Get<Pool_Comp>("Pool_Coin"), pool);
    pool->getList<Runner::Coin>().m_template = ParseTemplate(R"({"name": "Coin"})", "test");
    const std::vector taken{pool->takeUnit<Runner::Coin>(), pool->takeUnit<Runner::Coin>(), pool->takeUnit<Runner::Coin>()};
    EXPECT_EQ(taken[2]->name(), "Coin(Clone)_2");
    EXPECT_THAT(Heard(), ElementsAre("first", "second", "first", "second", "first", "second"));
    for (int i : {1, 1, 0}) taken[i]->restore();
    EXPECT_FALSE(taken[1]->object->active());
    EXPECT_EQ(pool->takeUnit<Runner::Coin>(), taken[1]);
    EXPECT_EQ(pool->takeUnit<Runner::Coin>(), taken[0]);
    EXPECT_THAT(Heard(), IsEmpty());

    taken[2]->transform->SetParent(nullptr);
    game.Clear();
    taken[2]->restore();  // into nothing
    Frames(1);
    EXPECT_FALSE(taken[2] || pool);
}

TEST_F(ShellA, TheBusKeepsAKeysKindOfHandler) {
    Build(R"({"Runner.EventManager": {}})");
    using Runner::EventKey;
    auto& bus = *Runner::game.events;
    const auto plain = Say("plain");
    bus.TriggerEvent(EventKey::Gold);
    bus.AddEvent(EventKey::Gold, plain);
    bus.AddEvent(EventKey::Gold, plain);
    bus.AddEvent(EventKey::Gold, EventManager::CallBack<int>([](int) {}));
    bus.TriggerEvent(EventKey::Gold);
    bus.DelEvent(EventKey::Gold, plain);
    bus.TriggerEvent(EventKey::Gold);
    bus.TriggerEvent(EventKey::Gold, 5);
    EXPECT_THAT(Heard(), ElementsAre("plain", "plain", "plain"));
    bus.DelEvent(EventKey::Silver, plain);
    EXPECT_THAT(Errors(),
                ElementsAre(HasSubstr("callBack type is error: type must"), "this event list is null:Gold", "not find this type:Silver"));
    bus.AddEvent(EventKey::Silver, EventManager::CallBackR<int>([] { return 7; }));
    EXPECT_EQ(bus.AskEvent<int>(EventKey::Silver), 7);
}

TEST_F(ShellA, SoundsFollowTheSavedSwitches) {
    auto root = Build(R"({"Runner.SoundManager": {"soundInfos": [{"id": "Main", "type": "SoundMusic", "clip": "beep:440,5"},
        {"id": "UIBtn", "clip": "beep:440,0.5"}]}})");
    auto& sounds = *Runner::SoundManager::instance;
    auto playing = [&] {
        return std::ranges::count_if(root->GetComponentsInChildren<AudioSource>(), [](auto& source) { return source->isPlaying(); });
    };
    sounds.Play(Runner::SoundId::Main, true);
    sounds.Play(Runner::SoundId::UIBtn, false, Say("played"));
    sounds.PlayButton();
    EXPECT_EQ(playing(), 3);
    sounds.isMusicOn(false);
    sounds.isEffectOn(false);
    sounds.Play(Runner::SoundId::UIBtn, false, Say("never"));
    Frames(7);
    EXPECT_THAT(Heard(), ElementsAre("played"));
    EXPECT_EQ(playing(), 0);
    sounds.isMusicOn(true);
    EXPECT_EQ(playing(), 1);
    EXPECT_FALSE(Runner::AppData::instance().isEffectOn);
}

TEST_F(ShellA, FootstepsGoOnUntilTheyArePaused) {
    auto root = Build(R"({"Sniper.SoundManager": {"soundInfos": [{"id": "Steps", "clip": "beep:440,0.3"}]}})");
    auto& sounds = *Sniper::SoundManager::instance;
    auto playing = [&] {
        return std::ranges::any_of(root->GetComponentsInChildren<AudioSource>(), [](auto& source) { return source->isPlaying(); });
    };
    sounds.PlayFoot(Sniper::SoundId::Steps);
    Frames(8);
    EXPECT_TRUE(playing());
    sounds.PauseMusicAudio();
    EXPECT_FALSE(playing());
    sounds.UnPause();
    EXPECT_TRUE(playing());
    sounds.PauseFoot();
    EXPECT_FALSE(playing());
    sounds.isEffectOn(false);
    sounds.UnPauseFoot();
    EXPECT_FALSE(playing());
    sounds.isEffectOn(true);
}

TEST_F(ShellA, AnAdvertAskedForInsideAnAnswerGetsOneToo) {
    AdRequest request;
    request.Wait([&](bool first) {
        heard.push_back(first ? "yes" : "no");
        request.Wait([](bool second) { heard.push_back(second ? "yes" : "no"); });
    });
    for (auto* answer : {"True", "false", "true"}) request.Answer(answer);
    EXPECT_THAT(Heard(), ElementsAre("yes", "no"));
}

TEST_F(ShellA, UnitsAreFoundByATest) {
    Build(R"({"shella.PoolManager": {"infos": [{"pool": "@"}]}, "shella.BasePool": {}})");
    auto pool = FindComponent<BasePool>();
    for (auto* name : {"red", "blue"})
        pool->SetTemplate(ParseTemplate(R"({"shella.UnitPool": {}, "name": ")" + std::string(name) + "\"}", "test"));
    auto blue = [](const Ref<UnitPool>& unit) { return unit->name().starts_with("blue"); };
    const auto manager = FindComponent<PoolManager>();
    const auto unit = manager->GetUnit(PoolType::PoolNone, blue);
    manager->SetUnit(unit);
    EXPECT_FALSE(unit->object->active());
    EXPECT_EQ(manager->GetUnit(PoolType::PoolNone, blue), unit);
    EXPECT_TRUE(unit->object->active());
    EXPECT_TRUE(manager->GetUnit(PoolType::PoolNone)->name().starts_with("red"));
    EXPECT_FALSE(manager->GetUnit(PoolType::PoolNone, [](auto&) { return false; }));
}

TEST_F(ShellA, ASavedRecordOutlivesTheAppAndADamagedOneCountsAsNone) {
    auto restart = [](const std::string& text) {
        engine::Stop();
        engine::Start({.headless = true, .frameSeconds = 0.1});
        Preferences::SetText(Runner::AppData::Key, text);
        return Runner::AppData::instance();
    };
    Runner::AppData::instance().gold = 8;
    Runner::AppData::instance().SaveData();
    const std::string saved = Preferences::GetText(Runner::AppData::Key);
    EXPECT_EQ(saved, R"({"gold":8,"boards":[1,2],"volume":1.0,"isEffectOn":true,"isMusicOn":true})");
    EXPECT_EQ(restart(saved).gold, 8);
    EXPECT_EQ(restart(R"({"boards": []})").boards, List<int>{1});
    EXPECT_EQ(restart(R"({"gold": 9, "boards": 3})").gold, 5);
    EXPECT_EQ(Utils::GetMD5("abc"), "900150983CD24FB0D6963F7D28E17F72");
}

TEST_F(ShellA, TextsAreFoundByKeyAndLanguage) {
    auto texts = New<LanguageConfig>();
    texts->ReSetData({"key", "English", "French"}, {{"NEXT", "Next", "Suivant"}, {"NEXT", "again"}});
    EXPECT_EQ(texts->GetString("NEXT", Language::French), "Suivant");
    EXPECT_FALSE(texts->GetString("NEXT", Language::German));
    EXPECT_THROW(texts->ReSetData({"key", "Klingon"}, {{"NEXT", "?"}}), Error);
}

TEST_F(ShellA, BundlesGiveTheScreensThatTheTemplateLacks) {
    const auto folder = std::filesystem::path(App::persistentPath()) / "package";
    App::packagePath(folder.string());
    auto write = [&](const char* name, bool scrambled, BundleContent content) {
        std::string bytes = WriteBundle(content);
        if (scrambled) FileUtility::Encypt(bytes);
        std::filesystem::create_directories((folder / name).parent_path());
        std::ofstream(folder / name, std::ios::binary) << bytes;
    };
    const BundleContent manifest{{{"assetbundlemanifest.manifest", R"({"bundles": {"screens": []}})"}}, {}};
    const BundleContent screens{{{"pausedlg.prefab", R"({"name": "PauseDlg", "Runner.PauseDlg": {}})"}}, {}};
    write("runner/Android.u", true, manifest);
    write("runner/screens.u", true, screens);
    write("sniper/Android", false, manifest);
    write("sniper/screens", false, screens);
    std::ofstream(folder / "runner/notes") << "packed";
    Texture::Create(4, 2)->SavePng((folder / "picture.png").string());

    const auto root = Build(R"({"Runner.ResourceManager": {}, "children": [{"Sniper.ResourceManager": {"delayLoadTime": 0.1}},
        {"name": "UI", "Canvas": {}, "Runner.UIManager": {"layerRoot": "@L", "dlgRoot": "@L"}, "children": [{"name": "L"}]}]})");
    auto there = [](Copy& game) { return game.resources->GetResource<SceneObject>("PauseDlg"); };
    for (int i = 0; i < 1000 && !(there(Runner::game) && there(Sniper::game)); ++i) {
        Frames(1);
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    EXPECT_TRUE(there(Sniper::game));
    EXPECT_EQ(Sniper::game.resources->loadPercent, 1);
    Runner::UIManager::instance->ShowDlg<Runner::PauseDlg>("from a bundle");
    EXPECT_THAT(Heard(), ElementsAre("pause from a bundle"));

    auto& resources = *Runner::game.resources;
    const auto read = [&] { resources.GetDataFromPersistentOrStream("notes", [](std::string text) { heard.push_back(text); }); };
    const auto picture = [&] {
        resources.LoadSprite("file://" + (folder / "picture.png").string(),
                             [](Ref<Sprite> s) { heard.push_back(Format("{} wide", s->texture->width())); });
    };
    read();
    picture();
    for (int i = 0; i < 1000 && heard.size() < 2; ++i) {
        Frames(1);
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    EXPECT_THAT(Heard(), testing::UnorderedElementsAre("packed", "4 wide"));
    resources.SaveDataToPersistent("notes", "saved");
    read();
    picture();
    EXPECT_THAT(Heard(), ElementsAre("saved", "4 wide")) << "at once";
    EXPECT_THAT(Errors(), ElementsAre("Not Find Layer:MainLayer"));
    std::filesystem::create_directory(App::persistentPath() + "/notes.new");  // in the way of the next
    resources.SaveDataToPersistent("notes", "not to be written");
    read();
    EXPECT_THAT(Heard(), ElementsAre("saved"));
    EXPECT_EQ(Errors().size(), 1);
    Destroy(root);
    Frames(1);
    EXPECT_TRUE(Bundle::all().empty());
}

TEST_F(ShellA, AStartedLevelIsReportedWhereAHostIsSet) {
    TemporaryFolder folder;
    const std::string sent = folder.path + "/sent";
    Answers server(
        "while read -r line && [ ${#line} -gt 1 ]; do case $line in Content-Length*) n=$(echo \"$line\" | tr -dc 0-9);; esac; done; head "
        "-c $n >" +
        sent + R"(; printf 'HTTP/1.0 200 OK\r\n\r\n{"msgs": {"deviceID": "phone"}}')");
    auto ask = [](HTTP& http) {
        auto answer = std::make_shared<std::optional<LevelResponse>>();
        http.Send(RPC::RPCLevel, {.startLevel = "1"}, [answer](LevelResponse r) { *answer = r; });
        for (int i = 0; i < 2000 && !*answer; ++i) {
            Frames(1);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        return answer->value_or(LevelResponse{"silence"});
    };
    auto http = Build(R"({"Runner.Net.HTTP": {"reportsStart": false}})")->GetComponent<HTTP>();
    ASSERT_EQ(http->url, "") << "no host is built in";
    EXPECT_NE(ask(*http).error, "");
    http->url = server.Address("api/Statical/index");
    const auto answer = ask(*http);
    EXPECT_EQ(answer.error, "");
    EXPECT_EQ(answer.deviceID, "phone");
    std::string body;
    std::getline(std::ifstream(sent), body);
    EXPECT_EQ(
        body,
        R"({"rpc":1001,"msgs":{"gameId":10015,"deviceType":"ios","deviceId":"-1","startLevel":"1","finishLevel":"-1","failLevel":"-1","timeStamp":"-1"}})");
}
