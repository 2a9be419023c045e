// App shell B, through two small games on it: one of Ronfeldo's kind, one with all differences.
#include "engine/data/preferences.h"
#include "engine/data/text.h"
#include "engine/device/sound.h"
#include "engine/draw/camera.h"
#include "engine/draw/particles.h"
#include "engine/draw/screen.h"
#include "engine/math/random.h"
#include "minigames/kits/shell_b/KeyedPool.h"
#include "minigames/kits/shell_b/Launch.h"
#include "minigames/kits/shell_b/Money.h"
#include "minigames/kits/shell_b/Tables.h"
#include "minigames/kits/shell_b/Tools.h"
#include "tests/minigames/EngineTest.h"

using namespace tessaly;

#define GAME(Name, Currency)                                                                                            \
    namespace Name##Enter {                                                                                             \
        enum class SendType { SHELL_MESSAGES, RestartGame, Hit };                                                       \
        extern Shell shell;                                                                                             \
        class Name##Enter : public Entry, public tq::Singleton<Name##Enter> {                                           \
            void RestartGame() override { shell.SendMsg(SendType::RestartGame); }                                       \
        };                                                                                                              \
        class CurrencyMgr : public Singleton<CurrencyMgr, Currency> {};                                                 \
        class LevelMgr : public Singleton<LevelMgr> {                                                                   \
        public:                                                                                                         \
            void Init() override {                                                                                      \
                EngineTest::heard.push_back(#Name " begins");                                                           \
                shell.RegisterMsg(SendType::RestartGame, this, &LevelMgr::OnRestartGame);                               \
                shell.RegisterMsg(SendType::Hit, this, &LevelMgr::OnHit);                                               \
                shell.RegisterMsg(SendType::Hit, this, &LevelMgr::OnHit);                                               \
            }                                                                                                           \
            void Clear() override { EngineTest::heard.push_back(#Name " ends"); }                                       \
            void OnRestartGame() { shell.states.SwitchState(GameState::Main); }                                         \
            void OnHit(float force, std::string by) { EngineTest::heard.push_back(Format(#Name " {} {}", force, by)); } \
        };                                                                                                              \
        class Launch : public tessaly::Launch {                                                                         \
            void StartBattle() override { EngineTest::heard.push_back("battle"); }                                      \
        };                                                                                                              \
        template<class T> class Window : public BaseWindowWrapper<T> {                                                  \
            void Say(const char* what) { EngineTest::heard.push_back(ShortName(this->type()) + what); }                 \
            void OnOpen() override { Say(" opens"); }                                                                   \
            void InitBtn() override { Say(" is open"); }                                                                \
            void OnClose() override { Say(" is closed"), BaseWindow::OnClose(); }                                       \
        };                                                                                                              \
        class MainWindow : public Window<MainWindow> {};                                                                \
        class BattleWindow : public Window<BattleWindow> {};                                                            \
    }                                                                                                                   \
    DESCRIBE(Name##Enter::Name##Enter, tessaly::Entry) {}                                                               \
    DESCRIBE(Name##Enter::CurrencyMgr, tessaly::Currency) {}                                                            \
    DESCRIBE(Name##Enter::LevelMgr, tessaly::Manager) {}                                                                \
    DESCRIBE(Name##Enter::Launch, tessaly::Launch) {}                                                                   \
    DESCRIBE(Name##Enter::MainWindow, tessaly::BaseWindow) {}                                                           \
    DESCRIBE(Name##Enter::BattleWindow, tessaly::BaseWindow) {}
GAME(First, LongCurrency)
GAME(Second, BigCurrency)

Shell FirstEnter::shell(
    {.space = "FirstEnter", .managers = In<CurrencyMgr, LevelMgr>(), .savePrefix = "FirstEnter", .refData = "tables/{0}.txt"});
Shell SecondEnter::shell({.space = "SecondEnter",
                          .managers = In<CurrencyMgr, LevelMgr>(),
                          .showsLoading = false,
                          .sameState = SameState::Ignored,
                          .laterWindows = true,
                          .reportsOnce = true});

namespace {

class ShellB : public EngineTest {
protected:
    Texts messages;

    Ref<Entry> Open(Ref<Entry> entry, const std::string& game, const std::string& window) {
        const char* content = R"({"GAME.Launch": {}, "children": [{"GAME.Launch": {}}, {"name": "Pool", "active": false, "children": [
            {"name": "Prefab", "children": [{"name": "Particles", "children": [
                {"name": "Spark", "ParticleSystem": {"duration": 1, "startLifetime": 0.5}}]}]},
            {"name": "Sound", "children": [{"name": "Waves", "AudioSource": {"clip": "beep:440,2"}}]},
            {"name": "UI", "children": [
                {"name": "WindowMask"}, {"name": "WindowClose", "Button": {}},
                {"name": "Win_LoadingWindow", "GAME.LoadingWindow": {}},
                {"name": "Win_MainWindow", "GAME.MainWindow": {}, "GAME.WindowInfo": WINDOW},
                {"name": "Win_BattleWindow", "GAME.BattleWindow": {}}]}]}]})";
        const auto root = ParseTemplate(Replace(Replace(content, "GAME", game + "Enter"), "WINDOW", window), "test");
        entry->Open(
            1, [root](std::string, Callback<void(Ref<Object>)> reply) { reply(root); },
            [this](std::string message, Value values) { messages.push_back(message + " " + values.text()); });
        return entry;
    }
    Ref<Entry> OpenFirst(const std::string& window = "{}") { return Open(FirstEnter::FirstEnter::Instance(), "First", window); }
    Ref<Entry> OpenSecond() {
        return Open(SecondEnter::SecondEnter::Instance(), "Second",
                    R"({"animType": "Scale", "closeAnimType": "Alpha", "animTime": 0.5, "mask": true})");
    }
};

}

TEST_F(ShellB, AGameStartsInOrderRestartsInPlaceAndLeavesNothing) {
    for (int opening = 0; opening < 2; ++opening) {
        const auto entry = OpenFirst();
        EXPECT_EQ(entry->State(), tq::GAME_STATE::PLAYING);
        Frames(2);
        EXPECT_THAT(Heard(), ElementsAre("First begins", "MainWindow opens", "MainWindow is open"));
        FirstEnter::shell.states.SwitchState(GameState::Battle);
        EXPECT_THAT(Heard(), ElementsAre("MainWindow is closed", "BattleWindow opens", "BattleWindow is open", "battle"));
        FirstEnter::shell.SendMsg(FirstEnter::SendType::Hit, 2, "ball");
        entry->Fail();
        entry->Finish();  // a failed level can't be won,
        const auto cloud = Build(R"({"TweenAnimation": {"kind": "Move", "end": [9, 0, 0], "loops": -1}})");
        bool dropped = false;
        Tweens::DelayedCall(0.1f, [&] { dropped = true; });
        entry->Reset();
        Frames(2);
        EXPECT_GT(cloud->transform->position().x, 0);  // what a template moves goes on,
        EXPECT_FALSE(dropped);                         // what the last attempt began doesn't
        DestroyNow(cloud);
        entry->Finish();  // but the next attempt can
        EXPECT_THAT(Heard(), ElementsAre("First 2 ball", "BattleWindow is closed", "MainWindow opens", "MainWindow is open"));
        entry->Close();
        EXPECT_THAT(Heard(), ElementsAre("First ends", "MainWindow is closed"));
        EXPECT_THAT(std::exchange(messages, {}), ElementsAre("Finish [false, 0]", "Finish [true, 100]", "Close none"));
        FirstEnter::shell.SendMsg(FirstEnter::SendType::Hit, 2, "nobody");
        EXPECT_THAT(Heard(), IsEmpty());
        EXPECT_THAT(FindAllComponents<Transform>(true), IsEmpty());
    }
}

TEST_F(ShellB, ALaterWindowTellsWhenItsAnimationIsOver) {
    const auto entry = OpenSecond();
    Frames(2);
    auto& states = SecondEnter::shell.states;
    const auto window = SecondEnter::MainWindow::Instance();
    states.SwitchState(GameState::Main);
    EXPECT_THAT(Heard(), ElementsAre("Second begins"));
    EXPECT_LT(window->transform->localScale().x, 1);
    states.SwitchState(GameState::None);  // before it is open
    states.SwitchState(GameState::Main);  // before it is closed
    Frames(6);
    EXPECT_THAT(Heard(), ElementsAre("MainWindow opens"));
    EXPECT_EQ(window->transform->localScale(), Vector3::one);
    states.SwitchState(GameState::None);
    states.SwitchState(GameState::Main);
    entry->Reset();  // doesn't leave it half open
    EXPECT_THAT(Heard(), ElementsAre("MainWindow opens"));
    EXPECT_EQ(window->transform->localScale(), Vector3::one);
    entry->Finish();
    entry->Fail();
    EXPECT_THAT(messages, ElementsAre("Finish [true, 100]"));
    entry->Close();
}

TEST_F(ShellB, AMaskLiesBehindItsWindowAndATapBesideItCloses) {
    OpenFirst(R"({"mask": true, "closeOnEmpty": true})");
    OpenSecond();
    Frames(2);
    const auto early = FirstEnter::MainWindow::Instance();
    EXPECT_EQ(early->transform->child(0)->name() + early->transform->child(1)->name(), "MaskEmptyClose");
    early->emptyClose->GetComponent<Button>()->Click();
    EXPECT_FALSE(early->hasOpen || early->object->active());

    auto& windows = SecondEnter::shell.windows;
    const auto later = SecondEnter::MainWindow::Instance();
    windows.OpenWindow<SecondEnter::BattleWindow>();
    for (bool open : {true, false}) {
        EXPECT_EQ(later->mask->active(), open);
        windows.CloseWindow<SecondEnter::MainWindow>();
        Frames(7);
    }
    windows.OpenWindow<SecondEnter::MainWindow>();
    EXPECT_EQ(later->mask->transform->siblingIndex() + 1, later->transform->siblingIndex());
    FirstEnter::FirstEnter::Instance()->Close();
    SecondEnter::SecondEnter::Instance()->Close();
}

TEST_F(ShellB, SoundsStandBelowThePoolAndArePlayedOnceATime) {
    OpenFirst();
    Frames(2);
    const auto sounds = FirstEnter::shell.launch->GetComponent<SoundMgr>();
    sounds->PlayMusic("Waves");
    EXPECT_TRUE(sounds->bgSource->isPlaying());
    EXPECT_NEAR(sounds->GetMusicLength(), 2, 0.01);
    for (int i = 0; i < 2; ++i) sounds->PlaySound("Bark");
    EXPECT_THAT(Errors(), ElementsAre("Failed Load_Music from Sound/Bark"));  // the second wasn't asked for
    FirstEnter::FirstEnter::Instance()->Close();
}

TEST_F(ShellB, ATableComesThroughTheHost) {
    const auto entry = OpenFirst();
    entry->loader = [](std::string path, Callback<void(Ref<Object>)> reply) {
        EngineTest::heard = {path};
        auto text = New<TextAsset>();
        text->text = "units\nUnitsID\tPart\n1\tK\n2\tM\n3\tB\n";
        reply(text);
    };
    StartRoutine(RefTable<RefUnits>::LoadFrom(FirstEnter::shell.assets));
    EXPECT_THAT(Heard(), ElementsAre("tables/units.txt"));
    EXPECT_EQ(BigNumber(2.5e9).ToString(), "2,500K");
    EXPECT_EQ(BigNumber(2.5e6).ToString(), "2,500");
    EXPECT_THAT(Errors(), ElementsAre("error RefUnits key:0"));
    entry->Close();
}

TEST_F(ShellB, ALabelCountsUpAfterItsFirstNumber) {
    const auto canvas = Build(R"({"Canvas": {}, "children": [{"tessaly.AnimText": {}}, {"tessaly.BigNumAnimText": {"headStr": "$"}}]})");
    const auto plain = canvas->GetComponentInChildren<AnimText>();
    const auto big = canvas->GetComponentInChildren<BigNumAnimText>();
    auto show = [&](int64_t value) {
        plain->SetTarget(value);
        big->SetTarget(double(value));
        return plain->text() + " " + big->text();
    };
    EXPECT_EQ(show(0), "0 $0");
    EXPECT_EQ(show(3), "3 $3");
    EXPECT_EQ(show(903), "3 $3");
    Frames(3);
    EXPECT_EQ(plain->text() + " " + big->text(), "543 $138");
    Frames(20);
    EXPECT_EQ(plain->text() + " " + big->text(), "903 $903");
}

TEST_F(ShellB, AKeyedPoolShowsTheHiddenAgain) {
    KeyedPool pool;
    pool.Init();
    const auto original = ParseTemplate("{}", "test");
    const auto first = pool.CreateObject("tile", original, {}, {});
    pool.CollectObject(first);
    EXPECT_EQ(pool.CreateObject("tile", original, Vector3::one, {}), first);
    EXPECT_EQ(first->transform->position(), Vector3::one);
    pool.Destroy(first);
    EXPECT_TRUE(pool.CreateObject("tile", original, {}, {}));
    pool.Clear();
    EXPECT_THAT(FindAllComponents<Transform>(true), IsEmpty());
}

TEST_F(ShellB, AnEffectReturnsToThePool) {
    enum class Effect { None, Spark };
    OpenFirst();
    Frames(2);
    auto& pool = FirstEnter::shell.pool;
    const auto spark = pool.Get("Particles", "Spark", false);
    EXPECT_EQ(spark->name(), "Spark(Clone)");
    spark->NeedComponent<RecycleParticle>()->Play(FirstEnter::shell);
    Frames(14);
    EXPECT_NE(pool.Get("Particles", "Spark", false), spark);
    Frames(2);
    EXPECT_FALSE(spark->active());
    EXPECT_EQ(pool.Get("Particles", "Spark", false), spark);
    EXPECT_FALSE(pool.Get("Particles", "Smoke", false));
    EXPECT_THAT(Errors(), ElementsAre("Failed Load_Prefab from Particles/Smoke"));
    FirstEnter::FirstEnter::Instance()->Close();
}

TEST_F(ShellB, StoredValuesDontMixAndSurviveARestart) {
    const auto storage = std::filesystem::temp_directory_path() / Format("shell_b-{}", getpid());
    auto restart = [&] {
        Stop();
        Start({.headless = true, .storage = storage, .frameSeconds = 0.1});
        OpenFirst();
        OpenSecond();
        Frames(2);
    };
    restart();
    const auto first = FirstEnter::CurrencyMgr::Instance();
    const auto second = SecondEnter::CurrencyMgr::Instance();
    FirstEnter::shell.save.SetInt("LEVEL", 7);
    SecondEnter::shell.save.SetInt("LEVEL", 2);
    first->AddGold(5'000'000'000);
    Script("CS.FirstEnter.CurrencyMgr.Instance:MinusGold(1)");
    second->AddGold(2.5e9);
    EXPECT_FALSE(second->MinusGold(3e9));
    EXPECT_EQ(Preferences::GetInt("FirstEnterLEVEL"), 7);

    restart();
    EXPECT_EQ(FirstEnter::shell.save.GetInt("LEVEL"), 7);
    EXPECT_EQ(SecondEnter::shell.save.GetInt("LEVEL"), 2);
    EXPECT_FALSE(SecondEnter::shell.save.GetBool("LEVEL", true));
    EXPECT_EQ(FirstEnter::CurrencyMgr::Instance()->CurrentGold(), 4'999'999'999);
    EXPECT_TRUE(SecondEnter::CurrencyMgr::Instance()->CurrentGold().ExactEquals(2.5e9));
    FirstEnter::FirstEnter::Instance()->Close();
    SecondEnter::SecondEnter::Instance()->Close();
    std::filesystem::remove_all(storage);
}

TEST_F(ShellB, ABigNumberAgreesWithPlainArithmetic) {
    auto plain = [](const BigNumber& n) { return n.Number() * std::pow(1000., n.Units()); };
    auto any = [] { return std::floor(std::pow(10., Random::Range(0.f, 18.f))); };
    for (int i = 0; i < 2000; ++i) {
        const double a = any(), b = any(), small = Random::Range(0.01f, 20.f);
        const BigNumber A = a, B = b;
        auto near = [&](const BigNumber& n, double wanted, const char* what) {
            EXPECT_NEAR(plain(n), wanted, std::abs(wanted) * 1e-9) << a << what << b << ", " << small;
            EXPECT_TRUE(n.Number() <= BigNumber::BalanceNum() || n.Units() == 0) << n.Number();
        };
        near(A, a, " itself ");
        near(A + B, a + b, " + ");
        near(BigNumber(A).Add(small), a + small, " + small ");
        near(A * B, a * b, " * ");
        near(BigNumber(A).Times(small), a * small, " * small ");
        near(BigNumber(A).Sqrt(), std::sqrt(a), " root ");
        if (A.Units() >= B.Units()) near(A - B, std::max(a - b, 0.), " - ");
        EXPECT_TRUE(a == b || (A > B) == (a > b)) << a << " > " << b;
    }
    EXPECT_TRUE((BigNumber(5e6) - BigNumber(2e9)).ExactEquals(5e6));
    EXPECT_THAT(Errors(), ElementsAre("BigNumber Minus Error!!!!!!"));
    EXPECT_EQ(BigNumber(1234.5).ToString() + " " + BigNumber(12.34).ToRoundString() + " " + BigNumber(5.678).To3LengthString(),
              "1,235 12.3 5.68");
}

TEST_F(ShellB, ATableKeepsWhatCanBeRead) {
    auto text = New<TextAsset>();
    text->text =
        "notes\r\nDay\tRewardType\tRewardNum\r\n\r\n1\tcoin\t50\u00a0\r\n2\tGem\tx\r\nlost\r\n1\titem\t5\r\n3\tItem\r\n02\tItem\t1,5\r\n";
    RefTable<RefSign>::Load(text);
    Texts rows;
    for (auto& row : RefTable<RefSign>::cacheMap) rows.push_back(Format("{} {} {}", row->Day, EnumName(row->RewardType), row->RewardNum));
    EXPECT_THAT(rows, ElementsAre("1 Coin 50", "2 Item 0", "3 Item 0"));
    EXPECT_THAT(Errors(), ElementsAre(HasSubstr("空行"), HasSubstr("row: 1"), HasSubstr("Gem")));
    EXPECT_FALSE(RefTable<RefSign>::GetRef(4));
    EXPECT_THAT(Errors(), ElementsAre("error RefSign key:4"));
}

TEST_F(ShellB, ToolsWriteNumbersAsPlayersReadThem) {
    const std::pair<std::string, const char*> cases[] = {
        {ToolMgr::FormatTime(3661.2f), "00:01:01:02"},
        {ToolMgr::FormatShortTime(59.2f, ""), "1m"},
        {ToolMgr::FormatShortTime(0, "now"), "now"},
        {ToolMgr::FormatShortTime(90061, ""), "1d 1h"},
        {ToolMgr::GetTimeDesc(0, false), "--:--"},
        {ToolMgr::GetTimeDesc(3599.9f, true), "59:59"},
        {ToolMgr::AcCoin(999), "999"},
        {ToolMgr::AcCoin(1250), "1.3k"},
        {ToolMgr::AcCoin(1'500'000), "1.5m"},
        {ToolMgr::ColorToHex(ToolMgr::HexToColor("0A64FF80")), "0A64FF80"},
        {ToolMgr::GetLangDesc(Language::Thai), "English"},
    };
    for (auto& [text, wanted] : cases) EXPECT_EQ(text, wanted);
    EXPECT_EQ(ToolMgr::GetCirclePoint({}, 1, 4)[1], Vector2(1, 0));
    EXPECT_EQ(ToolMgr::Bezier({}, {0, 4, 0}, {8, 0, 0}, 2)[0], Vector3());
    EXPECT_EQ(ToolMgr::RandomWithWeight<std::string>({"a", "b"}, {0, 5}), "b");
}

TEST_F(ShellB, ToolsActInTheScene) {
    OpenFirst();
    Frames(2);
    auto& shell = FirstEnter::shell;
    const auto scene = Build(R"({"children": [
        {"name": "Camera", "tag": "MainCamera", "Camera": {}},
        {"name": "Wall", "layer": "L12", "at": [0, 0, 10], "BoxCollider": {}},
        {"name": "Flat", "layer": "L13", "BoxCollider2D": {}},
        {"Canvas": {}, "children": [{"name": "List", "rect": [0, 0, 100, 100], "ScrollRect": {"content": "@Content"}, "children": [
            {"name": "Content", "rect": [0, 0, 100, 500], "children": [{"name": "Item", "rect": [0, 100, 100, 50]}]}]}]}]})");
    const Vector2 middle(float(Screen::width) / 2, float(Screen::height) / 2);
    EXPECT_NEAR(ToolMgr::RayToPoint(middle, 100, "L12", Camera::main()).value_or(Vector3()).z, 9.5, 0.01);
    EXPECT_FALSE(ToolMgr::RayToPoint(middle, 5, "L12", Camera::main()));
    EXPECT_TRUE(ToolMgr::Ray2DToPoint(middle, 100, "L13"));
    EXPECT_FALSE(ToolMgr::Ray2DToPoint(middle, 100, "L12"));

    auto part = [&](const char* name) { return As<RectTransform>(ToolMgr::FindChildByRecursion(scene->transform, name)); };
    const auto list = part("List")->GetComponent<ScrollRect>();
    ToolMgr::CenterOnItem(part("Item"), list, part("List"), part("Content"));
    const auto wall = ToolMgr::FindChildByRecursion(scene->transform, "Wall")->object;
    ToolMgr::FlashGo(shell, wall, 0);
    ToolMgr::DelayCallBack(shell, Say("late"), 0.3f);
    EXPECT_FALSE(wall->active());
    Frames(2);
    EXPECT_TRUE(wall->active());
    Heard();
    Frames(4);
    EXPECT_THAT(Heard(), ElementsAre("late"));
    EXPECT_NEAR(part("Item")->position().y, part("List")->position().y, 0.5);
    FirstEnter::FirstEnter::Instance()->Close();
}

TEST_F(ShellB, ADelaysRecordServesAgain) {
    const auto delays = Build(R"({"tessaly.TimeDelayCtrl": {}})")->GetComponent<TimeDelayCtrl>();
    delays->AddDelay(0.2f, [] { throw Error("lost"); });
    const auto first = delays->AddDelay(0.2f, Say("first"));
    delays->StopDelay(delays->AddDelay(0.2f, Say("never")));
    Frames(4);
    EXPECT_THAT(Heard(), ElementsAre("first"));
    EXPECT_THAT(Errors(), ElementsAre("a delay: lost"));
    delays->AddDelay(1, Say("second"));
    EXPECT_EQ(delays->AddDelay(1, Say("third")), first);
}
