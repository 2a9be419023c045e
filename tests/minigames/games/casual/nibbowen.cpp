#include "engine/data/preferences.h"
#include "engine/data/text.h"
#include "minigames/games/casual/nibbowen/Ball.h"
#include "minigames/games/casual/nibbowen/Boosts.h"
#include "minigames/games/casual/nibbowen/GameEvent.h"
#include "minigames/games/casual/nibbowen/InitScript.h"
#include "minigames/games/casual/nibbowen/MenuManager.h"
#include "minigames/games/casual/nibbowen/NibbowenEnter.h"
#include "minigames/games/casual/nibbowen/creatorBall.h"
#include "minigames/games/casual/nibbowen/mainscript.h"
#include "tests/minigames/games/GameTest.h"
#include <set>

using namespace NibbowenEnter;

class NibbowenTest : public GameTest {
protected:
    static bool Ready() {  // for a shot
        auto main = mainscript::Instance;
        return GameEvent::GameStatus() == GameState::Playing && !main->block && !mainscript::StopControl && main->lauchingBall &&
               main->lauchingBall->newBall;
    }
    static void Wait(tq::NativeHost& host, bool (*until)() = Ready) {
        for (double end = host.time() + 15; !until() && host.time() < end;) host.Frame();
        EXPECT_TRUE(until());
    }
    static void Start(tq::NativeHost& host) {
        host.Touches("0 await Start\n+0.3 tap Start");
        Wait(host);
    }
    static void Shoot(tq::NativeHost& host, float x, float y) {
        host.Touches(Format("{} tap world {} {} 0", host.time(), x, y));
        host.RunFor(0.2);
        EXPECT_TRUE(mainscript::Instance->block);
        Wait(host);
    }
    // A field of its own: rows of kinds by their place in the catalogue.
    static void Fill(const std::string& rows) {
        auto grid = creatorBall::Instance;
        for (auto& ball : grid->Balls()) DestroyNow(ball->object);
        int row = 0;
        for (auto& line : Split(rows, "/")) {
            int col = 0;
            for (auto& kind : Split(line, " ")) {
                auto cell = grid->GetSquare(row, col++);
                const auto& item = LevelEditorBase::THIS->items[size_t(*ToInteger(kind))];
                if (kind != "0") cell->Busy(grid->createBall(cell->transform->position(), item.color, false, row, item));
            }
            ++row;
        }
    }
    static std::string Field(int rows) {
        std::string text;
        for (int i = 0; i < rows * creatorBall::columns; ++i) {
            auto ball = creatorBall::Instance->squares[size_t(i)]->busy;
            text += !ball ? '.' : ball->itemKind.itemType == ItemTypes::Simple ? *EnumName(ball->itemKind.color) : '#';
            if (i % creatorBall::columns == creatorBall::columns - 1 && i + 1 < rows * creatorBall::columns) text += "/";
        }
        return text;
    }
};

// By what is to be seen alone: a bubble is held that touches the branch, or one that is held.
TEST_F(NibbowenTest, UnderRandomShotsNoBubbleStaysUpWithoutAHold) {
    for (int level : {1, 2, 3}) {
        Restart(level);
        tq::NativeHost host("Nibbowen", level);
        Start(host);
        LevelData::star1 = 1'000'000;  // it goes on without cubs
        LevelData::LimitAmount(100);
        auto main = mainscript::Instance;
        auto grid = creatorBall::Instance;
        for (int shot = 0; shot < 14; ++shot) {
            if (shot % 3 == 2) main->SetPower(Powerups(1 + shot / 3 % 4));
            Shoot(host, Random::Range(-3.4f, 3.4f), Random::Range(-2.f, 4.f));
            List<Vector2> all, held;
            for (auto& bubble : grid->Meshes->children()) all.Add(bubble->position());
            for (auto& p : all)
                if (grid->TopBorder->position().y - p.y <= 0.5f) held.Add(p);
            for (int i = 0; i < held.count(); ++i)
                for (auto& p : all)
                    if (Vector2::Distance(held[i], p) < 0.9f && !held.Contains(p)) held.Add(p);
            ASSERT_EQ(held.count(), all.count()) << "level " << level << ", shot " << shot;
            for (auto& ball : grid->Balls()) ASSERT_EQ(ball->transform->position(), ball->square->transform->position());
        }
    }
}

// 1 blue, 2 green, 3 red, 5 yellow, 8 stone, 16 ice, 17 egg, 18 cloud, 19 lightning, 20 black hole. The shot goes straight up and comes
// to rest in the lowest row, in or beside column 5.
TEST_F(NibbowenTest, WhatAShotDoesToTheField) {
    struct Case {
        const char* what;
        int shot;
        Powerups power;
        const char *before, *after;
        int score;
    };
    const Case cases[] = {
        {"three of a colour burst, the first for twice its score", 3, Powerups::NONE, "1 1 1 1 3 3 1 1 1 1 1", "BBBB..BBBBB/...........",
         90},
        {"two don't", 3, Powerups::NONE, "1 1 1 1 1 3 1 1 1 1 1", "BBBBBRBBBBB/.....R.....", 0},
        {"what hung from them falls", 3, Powerups::NONE, "1 0 0 0 3 3 0 0 0 0 1/0 0 0 3 5 3 8 0 0 0 0", "B.........B/...........",
         200 + 20},
        {"a shot breaks eggs", 3, Powerups::NONE, "1 1 1 1 1 17 1 1 1 1 1", "BBBBB.BBBBB/.....R.....", 10},
        {"a cloud clears up", 3, Powerups::NONE, "1 1 1 1 1 18 1 1 1 1 1", "BBBBBBBBBBB/.....R.....", 0},
        {"lightning takes its row", 3, Powerups::NONE, "1 1 1 1 1 19 1 1 8 1 1", "........#../...........", 110},
        {"a black hole swallows the shot", 3, Powerups::NONE, "1 1 1 1 1 20 1 1 1 1 1", "BBBBB#BBBBB/...........", 10},
        {"water takes the row that it was aimed at, but for stones", 3, Powerups::WATER, "8 1 1 1 1 2 1 1 1 1 1", "#........../...........",
         110},
        {"a plant grows up the column", 3, Powerups::GROW, "1 1 1 1 1 2 1 1 1 1 1/1 1 1 1 1 2 1 1 1 1 0", "BBBBB.BBBBB/BBBBB.BBBB.", 30},
    };
    tq::NativeHost host("Nibbowen", 1);
    Start(host);
    LevelData::LimitAmount(100);
    auto main = mainscript::Instance;
    for (auto& c : cases) {
        Fill(c.before);
        main->lauchingBall->SetKind(LevelEditorBase::THIS->items[size_t(c.shot)]);
        if (c.power != Powerups::NONE) main->SetPower(c.power);
        mainscript::score = 0;
        Shoot(host, 0, 2);
        EXPECT_EQ(Field(2), c.after) << c.what;
        EXPECT_EQ(mainscript::score, c.score) << c.what;
    }
}

TEST_F(NibbowenTest, EachShotArrivesAlsoByWayOfAWall) {
    tq::NativeHost host("Nibbowen", 1);
    Start(host);
    LevelData::LimitAmount(100);
    for (float x = -3.5f; x <= 3.5f; x += 0.5f) {
        Fill("1 1 1 1 1 1 1 1 1 1 1");
        mainscript::Instance->lauchingBall->SetKind(LevelEditorBase::THIS->items[3]);
        Shoot(host, x, -1.5f);
        EXPECT_EQ(creatorBall::Instance->Balls().count(), 12) << x;
    }
}

TEST_F(NibbowenTest, AFieldThatStaysWhereItIsKeepsNoShotWaiting) {
    tq::NativeHost host("Nibbowen", 3);
    Start(host);
    for (float x : {-2.5f, 2.5f}) Shoot(host, x, 0.5f);
    const auto field = creatorBall::Instance->field->position();
    const double time = host.time();
    Shoot(host, -2.5f, 0.5f);
    EXPECT_EQ(creatorBall::Instance->field->position(), field);
    EXPECT_LT(host.time() - time, 2);
}

TEST_F(NibbowenTest, AThumbMayRestOnTheGlass) {
    tq::NativeHost host("Nibbowen", 1);
    Start(host);
    host.Touches(Format("{} 0.03 0.03 down\n+0.2 second tap 0.5 0.5", host.time()));
    host.RunFor(0.5);
    EXPECT_TRUE(mainscript::Instance->block);
}

TEST_F(NibbowenTest, BoostsAndTheSwap) {
    tq::NativeHost host("Nibbowen", 1);
    Start(host);
    auto main = mainscript::Instance;
    Fill("1 1 1 1 3 1 2 1 1 1 1");
    auto Boosted = [&](BoostType type) {
        for (auto& button : FindAllComponents<Boost>())
            if (button->boostType == type) {
                button->OnClickBoost();
                button->OnClickBoost();
            }
    };
    Boosted(BoostType::ExtraSwitchBallsBoost);
    host.RunFor(0.1);
    EXPECT_TRUE(main->boxFirst->busy);

    auto front = main->lauchingBall, second = main->boxSecond->busy;
    host.Touches(Format("{} tap Change", host.time()));
    host.RunFor(0.1);
    Wait(host);
    EXPECT_EQ(main->lauchingBall, second);
    EXPECT_EQ(main->boxSecond->busy, front);

    Boosted(BoostType::ColorBallBoost);
    second->SetKind(creatorBall::Instance->GetItemKindByColor(ItemColor::YELLOW));
    Shoot(host, 0, 2);
    EXPECT_EQ(Field(2), "BBBBR..BBBB/...........");  // one neighbour is enough, of any colour
    EXPECT_EQ(main->lauchingBall, front);
    Boosted(BoostType::ColorBallBoost);
    EXPECT_TRUE(front->colorBoost) << "again for each shot";
    Fill("8 8 8 8 8 8 8 8 8 8 8");
    Shoot(host, 0, 2);
    EXPECT_EQ(front->transform->childCount(), 1) << "a bubble like others, as it hasn't burst";
    host.entry->Fail();
    EXPECT_TRUE(BoostVariables::ExtraSwitchBallsBoost) << "still there for the next try";
}

TEST_F(NibbowenTest, LevelFiles) {
    tq::NativeHost host("Nibbowen", 1);
    EXPECT_TRUE(LevelData::ProcessGameDataFromString("MODE 2\r\nLIMIT 0/-3\r\n3 11 7 8 1 15\r\n0 0 2 16\r\n"));
    EXPECT_THAT(LevelData::colorsDict, ElementsAre(ItemColor::RED, ItemColor::BLUE, ItemColor::GREEN));
    EXPECT_EQ(LevelData::LimitAmount(), 0);
    EXPECT_EQ(LevelData::GetTotalTargetCount(), 1);
    EXPECT_EQ(std::ranges::count_if(LevelData::map, [](int kind) { return kind != 0; }), 8) << "nothing of the level before";

    EXPECT_TRUE(LevelData::ProcessGameDataFromString("MODE 2\nCOLOR LIMIT 4\n7 7 7"));
    EXPECT_EQ(std::set(LevelData::colorsDict.begin(), LevelData::colorsDict.end()).size(), 4u);

    const char* bad[] = {"MODE 0\n11",    "MODE 2\nSIZE 9/70\n11", "MODE 2\nSIZE 11/71\n11",           "MODE 2\n11 x",
                         "MODE 2\n11 99", "MODE 2\nSTARS 1/2\n11", "MODE 2\n11 0 0 0 0 0 0 0 0 0 0 1", "MODE 2\nSIZE 11/1\n11\n3"};
    for (auto& text : bad) {
        EXPECT_FALSE(LevelData::ProcessGameDataFromString(text)) << text;
        EXPECT_EQ(std::exchange(errors, {}).size(), 1u) << text;
    }

    auto& files = ::NibbowenEnter::NibbowenEnter::Instance()->levelStringDic;
    files[8] = "SIZE 11/70\r\nMODE 1\r\n";
    files[9] = "MODE \n";
    EXPECT_EQ(LevelData::GetTargetOnLevel(8), TargetType(1));
    EXPECT_EQ(LevelData::GetTargetOnLevel(9), LevelData::GetTarget());
}

TEST_F(NibbowenTest, WhatIsKeptBetweenLevelsAndTheBackKey) {
    List<std::string> loaded;
    auto load = [&](std::string path, Callback<void(Ref<Object>)> reply) {
        loaded.Add(path);
        tq::NativeHost::LoadAtOnce(path, reply);
    };
    tq::NativeHost host("Nibbowen", 1, {.loader = load});
    EXPECT_EQ(loaded.count(), 3 + 4 + 1);
    loaded.clear();
    host.entry->Open(2, load, host.entry->messager);
    EXPECT_THAT(loaded, ElementsAre("dezororevo/nibbowen/prefabs/tambletgame.prefab"));
    EXPECT_EQ(Preferences::GetInt("OpenLevel"), 2);
    Start(host);
    host.entry->Pause();
    EXPECT_EQ(GameEvent::GameStatus(), GameState::Pause);
    auto Back = [&] {
        Input::FeedKey(Key::Escape, true);
        Input::FeedKey(Key::Escape, false);
        host.RunFor(0.1);
    };
    host.RunFor(0.3);
    host.Touches(Format("{} tap Panel/Sound\n+0.2 tap Panel/Music", host.time()));
    host.RunFor(0.5);
    EXPECT_EQ(Preferences::GetInt("Sound", 1), 0);
    EXPECT_EQ(Preferences::GetFloat("Music", 1), 0);
    Back();
    EXPECT_EQ(host.entry->State(), tq::GAME_STATE::PLAYING) << "it has closed the window";
    host.entry->Pause();
    host.Touches(Format("{} tap \"Go on\"", host.time() + 0.3));
    host.RunFor(0.4);
    host.entry->Pause();
    host.RunFor(1.5);
    EXPECT_TRUE(host.entry->windowOpen()) << "it was still closing";
    Back();
    Back();
    EXPECT_EQ(host.messages.Last(), "Close");
}

// Of levels that we don't have, and a window that nothing opens.
TEST_F(NibbowenTest, HintsAndTheWindowAfterALoss) {
    tq::NativeHost host("Nibbowen", 1);
    Wait(host, [] { return GameEvent::GameStatus() == GameState::PrePlayBanner; });
    auto window = FindComponent<Tutorial>();
    for (auto [level, hint] : {std::pair(8, 7), {9, -1}, {11, 8}, {15, 9}, {16, -1}, {17, 10}, {18, 12}, {26, 11}}) {
        window->object->SetActive(false);
        host.entry->levelId = level;
        window->object->SetActive(true);
        EXPECT_EQ(window->object->activeSelf(), hint >= 0) << level;
        if (hint >= 0) EXPECT_EQ(window->label->text(), window->labels[hint]);
        else EXPECT_EQ(GameEvent::GameStatus(), GameState::Playing);
    }
    window->object->name("PreFailedBanner");
    auto buttons = window->GetComponent<AnimationManager>();
    buttons->LoseLifeAndGoMap();
    EXPECT_EQ(Preferences::GetInt("Lifes"), 4);
    buttons->CloseMenu();
    EXPECT_EQ(GameEvent::GameStatus(), GameState::GameOver);
}

TEST_F(NibbowenTest, LivesComeBackWhileTheGameIsClosed) {
    auto Visit = [] {  // shows the pause window, which tells the lives
        tq::NativeHost host("Nibbowen", 1);
        host.entry->Pause();
        host.RunFor(0.1);
        return InitScript::Instance;
    };
    Visit();
    Preferences::SetInt("Lifes", 2);
    Visit();
    Time::wallMilliseconds(Time::wallMilliseconds() + 33 * 60'000);  // 16 minutes each
    Visit();
    EXPECT_EQ(Preferences::GetInt("Lifes"), 4);
}
