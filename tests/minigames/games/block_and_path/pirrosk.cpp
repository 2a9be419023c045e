// Whole roads to a win and a loss are in tests/touches/.
#include "minigames/games/block_and_path/pirrosk/GameMgr.h"
#include "minigames/games/block_and_path/pirrosk/MapCreator.h"
#include "minigames/games/block_and_path/pirrosk/PirroskEnter.h"
#include "tests/minigames/games/GameTest.h"

using namespace Pirrosk;

class PirroskTest : public GameTest {
protected:
    // Level 2 with another map; it has no guide.
    struct Level {
        Ref<LevelConfigs> levels = Load<LevelConfigs>("dezororevo/pirrosk/data/levels.asset");
        Ref<LevelMap> map = New<LevelMap>(), usual = std::exchange(levels->maps[1], map);
        std::optional<tq::NativeHost> host;

        explicit Level(List<std::string> rows) {
            map->rows = std::move(rows);
            map->OnLoad();
            host.emplace("Pirrosk", 2);
            host->RunFor(0.2);  // who taps a level that can't be seen yet isn't heard
        }
        explicit Level(std::string bytes) {
            map->bytes = std::move(bytes);
            host.emplace("Pirrosk", 2);
        }
        ~Level() {
            host.reset();
            levels->maps[1] = usual;
        }
    };
    static std::string Bytes(std::initializer_list<int> numbers) {
        PersistentDataWriter to;
        for (int n : numbers) to.Write(n);
        return to.bytes;
    }
};

TEST_F(PirroskTest, AMapIsReadInEitherVersion) {
    for (auto& bytes : {Bytes({2, 3, 1, 0, -1, 0, 9, 1, -1}), Bytes({1, 3, 1, 0, 0, 9, 1})}) {
        Level level(bytes);
        auto& map = *GameMgr::Instance()->mapMgr;
        auto board = map.GetNodes(EProps::Board)[0], gear = map.GetNodes(EProps::Gear)[0];
        EXPECT_EQ(board->name(), "0-0");
        EXPECT_EQ(board->transform->position(), Vector3(-1, 0, 0));
        EXPECT_EQ(gear->mapIndex, (Vector2Int{2, 0}));
        EXPECT_FALSE(map.grids[0][1]);
    }
}

TEST_F(PirroskTest, WhatIsReadIsWrittenBackTheSame) {
    Level level(List<std::string>{"^:3 *", "+1010:1 4<"});
    std::string written = Bytes({2, 2, 2});
    for (auto& row : GameMgr::Instance()->mapMgr->grids)
        for (auto& node : row) {
            written += Bytes({node->id});
            PersistentDataWriter to;
            node->Save(to);
            written += to.bytes;
        }
    EXPECT_EQ(written, level.map->bytes);
}

TEST_F(PirroskTest, ADamagedMapGivesOneErrorOrPlays) {
    const std::string whole = Bytes({2, 2, 2, 0, -1, 0, 3, -1, 4, 2, 2, -1, 1, 0, 0, 1, 1, -1});
    auto open = [&](const std::string& bytes) {
        Level level(bytes);
        level.host->RunFor(0.1);
        const bool plays = level.host->entry->State() == tq::GAME_STATE::PLAYING;
        EXPECT_EQ(errors.size(), plays ? 0 : 1);
        errors.clear();
        return plays;
    };
    EXPECT_TRUE(open(whole));
    for (size_t i = 0; i < whole.size(); ++i) {
        EXPECT_FALSE(open(whole.substr(0, i))) << i;
        for (int flip : {0x01, 0x80, 0xff}) {
            std::string bytes = whole;
            bytes[i] = char(bytes[i] ^ flip);
            open(bytes);
        }
    }
}

TEST_F(PirroskTest, WhatTapsLeadTo) {
    struct {
        const char* name;
        List<std::string> rows;
        const char* touches;
        List<std::string> results;
    } cases[] = {
        {"two boards that meet", {"> . <"}, "0 tap world -1 0 0", {Lost}},
        {"a tile turns into a board, which counts", {"> .", "> .", "2< ."}, "0 tap world -0.5 1 0\n1 tap world -0.5 0 0", {}},
        {"and it can be sent off", {"> .", "> .", "2< ."}, "0 tap world -0.5 1 0\n1 tap world -0.5 0 0\n2 tap world -0.5 -1 0", {Won}},
        {"a board is carried onto a gear", {". v .", ". +1000 *", ". . ."}, "0.1 tap world 0 0 0", {Won}},
        {"a gear is carried onto a board", {". * .", ". +1000 <", ". . ."}, "0.1 tap world 0 0 0", {Won}},
        {"turns that free nothing", {". . > > v", ". . +1000 . v", "< . . > ^"}, "0.1 tap world -2 -1 0", {Lost}},
        {"a turn that feeds a gear", {". . > > v", ". . +1000 * v", "< . . > ^"}, "0.1 tap world -2 -1 0", {}},
        {"a turntable lets go of what another one carries off",
         {". . . . .", ". . v . .", ". . . . .", ". +0100 * +0001 .", ". . . . ."},
         "0.1 tap world -1 -1 0\n1 tap world 1 -1 0",
         {}},
        {"one that leaves stops no other",
         {"> . . . .", ". . . . .", ". . ^ . .", ". . . . ."},
         "0 tap world -2 1.5 0\n0.1 tap world 0 -0.5 0",
         {Won}},
    };
    for (auto& c : cases) {
        SCOPED_TRACE(c.name);
        Level level(c.rows);
        level.host->Touches(c.touches);
        level.host->RunFor(5);
        EXPECT_EQ(level.host->results, c.results);
    }
}

TEST_F(PirroskTest, NoBoardKeepsItsMarkInALostLevel) {
    Level level(List<std::string>{"> . <"});
    level.host->Touches("0 tap world 1 0 0");
    level.host->RunFor(2);
    EXPECT_EQ(level.host->results, List<std::string>{Lost});
    for (auto& board : GameMgr::Instance()->mapMgr->GetNodes(EProps::Board)) EXPECT_FALSE(As<BoardBehaviour>(board)->block->activeSelf());
}

TEST_F(PirroskTest, ALossIsToldOnceThoughTheHostEndsItsJingle) {
    Level level(List<std::string>{"> . <"});
    level.host->Touches("0 tap world -1 0 0");
    while (GameMgr::Instance()->CurGameState != EGameState::Over && level.host->time() < 5) level.host->Frame();
    EXPECT_THAT(level.host->results, IsEmpty());
    level.host->entry->Fail();
    level.host->RunFor(5);
    EXPECT_EQ(level.host->results, List<std::string>{Lost});
}

TEST_F(PirroskTest, ADesignerPaintsAMap) {
    auto creator = Instantiate(Load<Template>("dezororevo/pirrosk/prefab/mapcreator.prefab"))->GetComponent<MapCreator>();
    auto click = [&](Vector3 at) {
        const Vector2 place = creator->GameCamera->WorldToScreenPoint(at);
        for (auto phase : {TouchPhase::Began, TouchPhase::Ended}) {
            Input::FeedTouch(0, phase, place);
            Frame();
        }
    };
    creator->WidthField->text("3");
    creator->HeightField->text("3");
    creator->ResetMap();
    creator->LoadMap();
    EXPECT_EQ(creator->titleText->text(), "Title");
    Frame();
    creator->SetSelectIndex(2);
    click({1, 1, 0});
    creator->SetSelectIndex(1);
    for (Vector3 at : {Vector3(1, 1, 0), Vector3(-1, 0, 0), Vector3(3, 0, 0)}) click(at);
    EXPECT_EQ(As<ElementBase>(creator->grids[2][2])->GetProps(), EProps::Board);
    EXPECT_EQ(creator->grids[1][0]->name(), "0-1");
    creator->SetSelectIndex(0);
    click({-1, 0, 0});
    EXPECT_FALSE(creator->grids[1][0]);
    EXPECT_EQ(creator->GameCamera->orthographicSize, 5);
    DestroyNow(creator->object);
}
