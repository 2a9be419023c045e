#include "engine/animation/tween.h"
#include "engine/data/preferences.h"
#include "engine/draw/lighting.h"
#include "engine/draw/output/picture.h"
#include "engine/physics/physics.h"
#include "engine/ui/hints.h"
#include "engine/ui/input.h"
#include "minigames/host/Games.h"
#include "tests/minigames/EngineTest.h"

using namespace tq;

namespace {

// A level that changes engine settings as it wakes up, and a host as rude as the contract allows.
struct Level : Component {
    Callback<void()> lastWords;
    void Awake() override {
        Time::timeScale(0.5f);
        Physics::gravity({0, -30, 0});
        RenderSettings::fog = true;
    }
    void OnDestroy() override { lastWords.Try(); }
};
class TestEntry : public GameEntry, public Singleton<TestEntry> {
public:
    int built = 0;
    void Open(int level, Loader l, Messager m) override {
        GameEntry::Open(level, l, m);
        LoadTemplate("level.prefab", [this](Ref<Template> t) {
            ++built;
            BuildLevel(t);
        });
    }
    void Pause() override {
        GameEntry::Pause();
        StopTime();
    }
    void Resume() override {
        GameEntry::Resume();
        GoOn();
    }
    void Win() { Report(true); }
    void WinAgain() {
        tellsEach = true;
        Report(true);
        tellsEach = false;
    }
    void EndPlay() override { EngineTest::heard.push_back("play ends"); }
    List<Value> FinishValues(bool won) const override { return {won, won ? 100 : 51}; }
};

}
DESCRIBE(Level, Component) {}
DESCRIBE(TestEntry, GameEntry) { VIEWS(Instance) }

struct ContractTest : EngineTest {
    std::vector<std::function<void()>> late;  // answers that were put off
    std::function<void(const std::string&)> onMessage;
    Ref<Template> level;
    Ref<TestEntry> game;

    void SetUp() override {
        EngineTest::SetUp();
        SetLevel();
    }
    void SetLevel() {
        level = ParseTemplate(R"({"name": "Level", "Level": {}})", "test");
        game = TestEntry::Instance();
    }

    Loader atOnce = [this](std::string, Callback<void(Ref<Object>)> reply) { reply(level); };
    Loader putOff = [this](std::string, Callback<void(Ref<Object>)> reply) { late.push_back([=, this] { reply(level); }); };
    Messager messager = [this](std::string name, Value values) {
        heard.push_back(values ? name + " " + values.text() : name);
        if (onMessage) onMessage(name);
    };
    static size_t Levels() { return FindAllComponents<Level>(true).size(); }
};

TEST_F(ContractTest, OneLevelFromOpenToClose) {
    game->Close();  // nothing is open
    game->Reset();
    EXPECT_TRUE(heard.empty());
    game->Open(3, putOff, messager);
    EXPECT_EQ(game->State(), GAME_STATE::LOADING);
    late[0]();
    EXPECT_EQ(game->State(), GAME_STATE::PLAYING);
    EXPECT_EQ(Time::timeScale(), 0.5f);
    game->Pause();
    game->Pause();
    EXPECT_EQ(Time::timeScale(), 0);
    game->Resume();
    EXPECT_EQ(Time::timeScale(), 0.5f);
    game->Win();
    game->Fail();
    EXPECT_EQ(game->State(), GAME_STATE::FINISH);
    game->Pause();
    game->Close();
    game->Close();
    EXPECT_EQ(game->State(), GAME_STATE::NONE);
    EXPECT_EQ(Time::timeScale(), 1);
    EXPECT_EQ(Physics::gravity().y, -9.81f);
    EXPECT_FALSE(RenderSettings::fog);
    EXPECT_EQ(Levels(), 0u);
    game->Pause();  // too late to stop the main game's time
    EXPECT_EQ(Time::timeScale(), 1);
    game->Resume();
    game->Suspend();
    EXPECT_EQ(game->State(), GAME_STATE::NONE);
    EXPECT_THAT(heard, ElementsAre("Finish [true, 100]", "Close"));
}

TEST_F(ContractTest, LateAnswersOfAnEndedSessionAreDropped) {
    game->Open(1, putOff, messager);
    game->Close();
    late[0]();
    EXPECT_EQ(game->State(), GAME_STATE::NONE);
    game->Open(1, putOff, messager);
    game->Reset();
    late[1]();
    EXPECT_EQ(game->State(), GAME_STATE::LOADING);
    late[2]();
    EXPECT_EQ(game->built, 1);
    EXPECT_EQ(Levels(), 1u);
    game->Open(
        2, [](std::string, Callback<void(Ref<Object>)> reply) { reply(nullptr); }, messager);
    EXPECT_EQ(game->State(), GAME_STATE::LOADING);
    EXPECT_THAT(Errors(), ElementsAre("no such asset: level.prefab"));
    EXPECT_EQ(Levels(), 0u);  // the one before is gone at once, or its result would count for the new one
}

TEST_F(ContractTest, HowLongALevelLoadsDoesntShiftItsPhysicsSteps) {
    Time::Drive(1 / 60.);
    for (int frames : {0, 1, 2, 3}) {
        game->Open(1, putOff, messager);
        const float place = Time::stepShare();
        Frames(frames);
        late.back()();
        EXPECT_EQ(Time::stepShare(), place) << frames;
        game->Close();
    }
}

TEST_F(ContractTest, TheLastPictureStaysUntilALevelStands) {
    const auto ask = [&] { game->loader("more", [](Ref<Object>) {}); };
    game->Open(1, putOff, messager);
    ask();
    late[0]();
    EXPECT_EQ(game->State(), GAME_STATE::PLAYING);
    Frames(20);
    EXPECT_TRUE(PictureIsKept());
    Frames(40);
    EXPECT_FALSE(PictureIsKept());  // the app shows that it loads
    EXPECT_FALSE(MiniGames::LevelIsSeen());
    late[1]();
    Frames(1);
    EXPECT_TRUE(PictureIsKept());
    Frames(20);
    EXPECT_TRUE(MiniGames::LevelIsSeen());
    ask();  // for what comes later in play
    Frames(1);
    EXPECT_TRUE(MiniGames::LevelIsSeen());
}

// A part that is asked for once the level plays is needed, too, until it is seen. So long the level rests, whoever else pauses it.
TEST_F(ContractTest, ALevelGetsItsAssetsInTheOrderOfItsWishesAndRestsUntilTheyAreThere) {
    const auto ask = [&](std::string name) { game->loader(name, [=](Ref<Object>) { heard.push_back(name); }); };
    game->Open(1, putOff, messager);
    ask("second");
    late[0]();
    ask("third");
    late[2]();
    EXPECT_THAT(heard, IsEmpty());
    Frames(1);
    EXPECT_TRUE(Guest::held());
    MiniGames::Hold(true);
    late[1]();
    Frames(1);
    EXPECT_THAT(heard, IsEmpty());
    MiniGames::Hold(false);
    Frames(1);
    EXPECT_THAT(heard, ElementsAre("second", "third"));
    EXPECT_FALSE(Guest::held());
    Frames(20);
    ask("in play");
    ask("sooner");
    Frames(1);
    EXPECT_FALSE(Guest::held());
    late[4]();
    late[3]();
    EXPECT_THAT(heard, ElementsAre("second", "third", "sooner", "in play"));
}

// A host may know at once that an asset is missing, while others are still awaited.
TEST_F(ContractTest, AnAnswerEndsBeforeTheNextIsHeard) {
    const auto someMissing = [&](std::string path, Callback<void(Ref<Object>)> reply) {
        path == "none" ? reply(nullptr) : putOff(path, reply);
    };
    game->Open(1, someMissing, messager);
    game->loader("first", [&](Ref<Object>) {
        game->loader("none", [](Ref<Object>) { heard.push_back("none"); });
        heard.push_back("first");
    });
    game->loader("second", [](Ref<Object>) { heard.push_back("second"); });
    for (int i : {2, 1, 0}) late[i]();
    EXPECT_THAT(heard, ElementsAre("first", "second", "none"));
}

TEST_F(ContractTest, AnErrorInAnAnswerHoldsNothingBack) {
    game->Open(1, putOff, messager);
    game->loader("broken", [](Ref<Object>) { throw Error("broken"); });
    game->loader("second", [](Ref<Object>) { heard.push_back("second"); });
    late[2]();
    late[1]();
    Guarded("the host", late[0]);
    Frames(20);
    EXPECT_THAT(heard, ElementsAre("second"));
    EXPECT_TRUE(MiniGames::LevelIsSeen());
    EXPECT_EQ(Errors().size(), 1u);
}

TEST_F(ContractTest, ALevelThatAsksAgainAndAgainIsSeen) {
    game->Open(1, putOff, messager);
    late[0]();
    for (int i = 0; i < 60 && !MiniGames::LevelIsSeen(); ++i) {
        game->loader("more", [](Ref<Object>) {});
        Frames(1);
        late.back()();
        Frames(5);
    }
    EXPECT_TRUE(MiniGames::LevelIsSeen());
}

TEST_F(ContractTest, AHoldIsForTheLevelThatIsOpen) {
    game->Open(1, putOff, messager);
    game->loader("more", [](Ref<Object>) {});
    late[0]();
    Frames(1);
    MiniGames::Hold(true);
    game = nullptr;
    level = nullptr;
    late.clear();
    engine::Stop();
    engine::Start({.headless = true, .frameSeconds = 0.1});
    Frames(1);
    MiniGames::Hold(true);
    SetLevel();
    game->Open(1, putOff, messager);
    late[0]();
    EXPECT_EQ(game->State(), GAME_STATE::PLAYING);
}

TEST_F(ContractTest, ALevelMayCloseInAnAnswerThatComesAtOnce) {
    game->Open(1, atOnce, messager);
    game->StillLoads();
    game->loader("more", [&](Ref<Object>) { game->Close(); });
    EXPECT_EQ(game->State(), GAME_STATE::NONE);
}

TEST_F(ContractTest, ALevelThatFailedWhileLoadingIsNotBuilt) {
    game->Open(1, putOff, messager);
    game->Fail();
    late[0]();
    EXPECT_EQ(game->built, 0);  // the game doesn't even hear of it
    game->Plays();
    EXPECT_EQ(game->State(), GAME_STATE::FINISH);
    game->Reset();
    late[1]();
    game->Win();
    late[1]();  // the next level in the place of the one that was won
    EXPECT_EQ(game->State(), GAME_STATE::PLAYING);
    EXPECT_EQ(Levels(), 1u);
    game->Fail();
    EXPECT_THAT(heard, ElementsAre("play ends", "Finish [false, 51]", "Finish [true, 100]", "play ends", "Finish [false, 51]"));
}

TEST_F(ContractTest, TheHostActsInsideItsMessages) {
    onMessage = [&](const std::string& name) {
        if (name == "Finish") game->Close();
    };
    game->Open(1, atOnce, messager);
    game->Win();
    EXPECT_EQ(game->State(), GAME_STATE::NONE);
    EXPECT_THAT(heard, ElementsAre("Finish [true, 100]", "Close"));

    onMessage = [&](const std::string& name) {
        if (name == "Close") {
            onMessage = {};
            game->Open(2, atOnce, messager);
        }
    };
    game->Open(1, atOnce, messager);
    game->Close();
    EXPECT_EQ(game->State(), GAME_STATE::PLAYING);
    EXPECT_EQ(game->levelId, 2);
    EXPECT_EQ(Levels(), 1u);

    onMessage = [&](const std::string& name) {
        if (name == "Finish") game->Reset();
    };
    game->Fail();
    EXPECT_EQ(game->State(), GAME_STATE::PLAYING);
    EXPECT_EQ(Levels(), 1u);

    for (auto end : {&GameEntry::Close, &GameEntry::Reset}) {  // a level that closes itself as it goes
        game->Open(1, atOnce, messager);
        heard.clear();
        FindComponent<Level>()->lastWords = [&] { game->Close(); };
        (game.get()->*end)();
        game->WinAgain();  // too late
        EXPECT_THAT(heard, ElementsAre("Close"));
        EXPECT_EQ(game->State(), GAME_STATE::NONE);
        EXPECT_EQ(Time::timeScale(), 1);
    }
}

TEST_F(ContractTest, ASureWinIsToldOnceWhateverButtonIsPressed) {
    for (auto press : {&GameEntry::Again, &GameEntry::Back, &GameEntry::GiveUp}) {
        game->Open(1, atOnce, messager);
        game->WinIsSure();
        (game.get()->*press)();
        game->WinAgain();  // as its celebration ends
        game->Again();     // a second tap
        EXPECT_EQ(game->State(), GAME_STATE::FINISH);
        EXPECT_EQ(game->leaving(), press != &GameEntry::Again);
        EXPECT_THAT(std::exchange(heard, {}), ElementsAre("Finish [true, 100]"));
    }
    game->Reset();
    game->WinIsSure();
    game->Fail();  // the host's word
    EXPECT_THAT(std::exchange(heard, {}), ElementsAre("play ends", "Finish [false, 51]"));
    game->Reset();
    EXPECT_EQ(game->State(), GAME_STATE::PLAYING);
    game->GiveUp();  // the new run isn't won yet
    EXPECT_TRUE(game->leaving());
    game->BeginRun();  // the host has it otherwise
    EXPECT_FALSE(game->leaving());
    game->Back();
    EXPECT_THAT(heard, ElementsAre("play ends", "Finish [false, 51]", "Close"));
}

TEST_F(ContractTest, AHintGoesWithTheFirstTouchOfEachRun) {
    game->Open(1, atOnce, messager);
    CreateObject("Hint", game->gameObj->transform)->AddComponent<FadesAtTouch>();
    const auto group = game->gameObj->GetComponentInChildren<CanvasGroup>();
    for (int run = 0; run < 2; ++run, game->BeginRun()) {
        Frames(50);
        EXPECT_EQ(group->alpha, 1);
        Input::FeedTouch(0, TouchPhase::Began, {9, 9});
        Frames(10);
        EXPECT_EQ(group->alpha, 1);  // there is time to read on
        Input::FeedTouch(0, TouchPhase::Ended, {9, 9});
        Frames(50);
        EXPECT_EQ(group->alpha, 0);
    }
}

TEST_F(ContractTest, AllMeansWhatCameIntoBeingBetweenOpenAndClose) {
    auto make = [] {
        auto object = CreateObject("Coin");
        object->tag = "Coin";
        return std::pair(object, Tweens::DelayedCall(9, {}));
    };
    auto before = make();
    game->KillTweens();  // nothing was opened yet
    game->Open(1, atOnce, messager);
    auto own = make();
    game->Reset();
    game->Close();
    auto after = make();
    game->KillTweens();
    game->DestroyAllWithTag("Coin");
    Frames(1);
    EXPECT_FALSE(own.first || own.second);
    for (auto& [object, tween] : {before, after}) EXPECT_TRUE(object && tween.playing());
}

TEST_F(ContractTest, CallsEndWithTheirSession) {
    game->Open(1, atOnce, messager);
    auto call = game->InSession(Say("call"));
    game->AtSessionEnd(Say("first"));
    game->AtSessionEnd(call);
    game->AtSessionEnd(Say("last"));
    call();
    game->Reset();
    call();
    game->Close();
    EXPECT_THAT(heard, ElementsAre("call", "last", "first", "Close"));
}

TEST_F(ContractTest, StoredTextsAreChecked) {
    EXPECT_EQ(StoredRecord<Vector2>(R"({"y": 3})"), Vector2(0, 3));
    for (auto damaged : {"", "{\"y\": 3", "[1, 2]", R"({"y": []})"}) EXPECT_FALSE(StoredRecord<Vector2>(damaged)) << damaged;
    EXPECT_EQ(Preferences::GetText("engine.Vector2.broken"), R"({"y": []})");
}

TEST_F(ContractTest, LateAnswersOfTheStoreAreDropped) {
    using Reply = Callback<void(std::string)>;
    game->SetupNetAPI([&](std::string, std::string, Reply reply) { late.push_back([=] { reply("full"); }); },
                      [&](std::string, Reply reply) { late.push_back([=] { reply("{}"); }); });
    Reply hear = [](std::string answer) { heard.push_back(answer); };
    game->Open(1, atOnce, messager);
    game->NetGetter("25", hear);
    game->NetSetter("25", "{}", hear);
    game->Reset();
    game->NetGetter("25", hear);
    for (auto& answer : late) answer();
    EXPECT_THAT(heard, ElementsAre("{}"));
    EXPECT_THAT(Logged(LogLevel::Warning), ElementsAre(HasSubstr("nothing was stored")));  // also when the level is over
}
