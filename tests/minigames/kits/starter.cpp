#include "minigames/kits/starter/BundleLoader.h"
#include "minigames/kits/starter/Events.h"
#include "minigames/kits/starter/PoolManager.h"
#include "minigames/kits/starter/PrefabPool.h"
#include "minigames/kits/starter/SpawnPool.h"
#include "minigames/kits/starter/StaticTable.h"
#include <gmock/gmock.h>
#include <random>

// Two games that carry the kit, each with statics of its own.
namespace Pole {
using namespace engine;
struct Kit {
    static constexpr const char* folder = "pole";
    template<class T> using PoolSingleton = starter::SingletonMonoBehaviorAutoCreateNoDestroy<T>;
};
using PrefabPoolManager = starter::PrefabPoolManager<Kit>;
using PoolManager = starter::PoolManager<Kit>;
using BundleLoader = starter::BundleLoader<Kit>;
using EventManager = starter::EventManager<Kit>;
class MainCtxEvtManager : public starter::BaseEvtManager<MainCtxEvtManager> {};

struct LevelStaticItem : starter::StaticItem {
    int m_levelIndex = 0;
    float m_height1 = 0;
    std::string m_kindText;
    bool m_boss = false;
};
using LevelStatic = starter::StaticTable<LevelStaticItem>;
}
namespace Raft {
using namespace engine;
struct Kit {
    static constexpr const char* folder = "raft";
    template<class T> using PoolSingleton = starter::SingletonMonoBehavior<T>;
};
using PrefabPoolManager = starter::PrefabPoolManager<Kit>;
using PoolManager = starter::PoolManager<Kit>;
using BundleLoader = starter::BundleLoader<Kit>;
using EventManager = starter::EventManager<Kit, true>;
}
REGISTER(Pole::PrefabPoolManager, starter::PrefabPool);
REGISTER(Pole::PoolManager, engine::Component);
REGISTER(Raft::PrefabPoolManager, starter::PrefabPool);
REGISTER(Raft::PoolManager, engine::Component);
DESCRIBE(Pole::LevelStaticItem, starter::StaticItem) { FIELDS(m_levelIndex, m_height1, m_kindText, m_boss) }

using namespace engine;
using testing::ElementsAre;

namespace {
std::vector<std::string> heard;
struct Shot : Component, starter::IPoolItem {
    void OnSpawnFromPool() override { heard.push_back("spawn"); }
    void OnRecoverToPool() override { heard.push_back("recover"); }
    void OnSpawned() { heard.push_back("spawned"); }
    void OnDespawned() { heard.push_back("despawned"); }
};
}
DESCRIBE(Shot, Component) { METHODS(OnSpawned, OnDespawned) }

struct KitTest : testing::Test {
    void SetUp() override {
        LogToOutput(false);
        engine::Start({.headless = true, .storage = {}, .frameSeconds = 0.1});
        heard.clear();
    }
    void TearDown() override { engine::Stop(); }
    static void Frames(int n) { while (n--) Frame(); }
};

// ---- tables ------------------------------------------------------------------------------------------------------------------

TEST(CsvTest, SplitsLinesAsTheirPatternDoes) {
    // Random lines of what matters, split once more by the pattern that the tables were written for.
    static constexpr const char* script =
        R"x(perl -ne 'chomp; my @c; while (/(?:(?:(?<x>(?=[,\r\n]+))|"(?<x>(?:[^"]|"")+)"|(?<x>[^,\r\n]+)),?)/g) { push @c, $+{x} } print scalar(@c), "|", join("|", @c), "\n"' < )x";
    std::string folder = std::filesystem::temp_directory_path().string() + "/csv-XXXXXX";
    ASSERT_TRUE(mkdtemp(folder.data()));
    std::string file = folder + "/lines", expected;
    std::mt19937 random(1);
    std::vector<std::string> lines = {"a,,b", ",a", "a,", ",", "\"a,b\",c", "\"a\"\"b\",c", "\"\",x", "\"a\"b,c", " \"a,b\"", "\"a,b", "\"a\"\"", "\"\"\"\""};
    while (lines.size() < 3000) {
        std::string line;
        for (size_t n = 1 + random() % 12; n; --n) line += ",,\"\"\"ab"[random() % 7];
        lines.push_back(line);
    }
    FILE* out = std::fopen(file.c_str(), "w");
    for (auto& l : lines) std::fprintf(out, "%s\n", l.c_str());
    std::fclose(out);
    FILE* perl = popen((script + file).c_str(), "r");
    char text[200];
    for (auto& l : lines) {
        ASSERT_TRUE(std::fgets(text, sizeof text, perl));
        auto cells = starter::CsvUtil::EnumerateCsvLine(l);
        std::string mine = std::to_string(cells.size()) + "|";
        for (size_t i = 0; i < cells.size(); ++i) mine += (i ? "|" : "") + cells[i];
        ASSERT_EQ(mine + "\n", text) << l;
    }
    pclose(perl);
    std::filesystem::remove_all(folder);
}

TEST(CsvTest, FillsRows) {
    LogToOutput(false);
    std::setlocale(LC_ALL, "tr_TR.UTF-8");         // where i has another capital
    Pole::LevelStatic table("\xef\xbb\xbfno,note,id, level_index ,#remark,height1,kind_array,boss,unknown\r\nint\r\n\r\n\r\n"
                            "x,x,7, 12 ,x,1.5e2,\"a#b,c\",TRUE,9\n"
                            "x,x,3,#1F,x, .5 ,,false\n"
                            "x,x,5,-7\n");
    EXPECT_EQ(table.Count(), 0);
    table.Parse();
    ASSERT_EQ(table.Count(), 3);
    EXPECT_EQ(table.GetByKey(7)->m_levelIndex, 12);
    EXPECT_EQ(table.GetByKey(7)->m_height1, 150);
    EXPECT_EQ(table.GetByKey(7)->m_kindText, "a#b,c");
    EXPECT_TRUE(table.GetByKey(7)->m_boss);
    EXPECT_EQ(table.Get(1)->m_levelIndex, 31);
    EXPECT_EQ(table.Get(2)->Id(), 5);
    EXPECT_EQ(table.Get(2)->SelfIndex(), 2);
    EXPECT_FALSE(table.Get(3));
    EXPECT_FALSE(table.Get(-1));
    EXPECT_FALSE(table.GetByKey(4));
    EXPECT_THROW(table.Parse(), Error);
    for (const char* broken : {"", "a,b,a__b\n\n\n\n", "a,b,id\n\n\n\nx,x,1.5\n", "a,b,id,boss\n\n\n\nx,x,,true\n", "a,b,height1\n\n\n\nx,x,1.2.3\n", "a,b,height1\n\n\n\nx,x,nan\n"})
        EXPECT_THROW(Pole::LevelStatic{broken}, Error) << broken;
    EXPECT_EQ(Pole::BundleLoader::FullPath("Prefab/UI.prefab"), "dezororevo/pole/prefab/ui.prefab");
    std::setlocale(LC_ALL, "C");
}

// ---- pools -------------------------------------------------------------------------------------------------------------------

TEST_F(KitTest, PoolsByPath) {
    auto level = Instantiate(ParseTemplate(R"({"name": "Pool", "Pole.PrefabPoolManager": {"RootTrans": "/Pool/Parked", "mPrefabArr": [{"assetPath": "shot", "assetObj": "/Pool/Shot"}]},
                                              "children": [{"name": "Parked"}, {"name": "Shot", "Shot": {}}]})", "test"));
    auto pool = Pole::PrefabPoolManager::Instance;
    ASSERT_TRUE(pool);
    EXPECT_FALSE(Raft::PrefabPoolManager::Instance);
    EXPECT_FALSE(pool->Get("none"));
    auto a = pool->Get("shot"), b = pool->Get("shot");
    EXPECT_TRUE(heard.empty());
    pool->Recycle(b);
    pool->Recycle(b);                              // a second return does nothing
    pool->Recycle(a, 0.2f);                        // due back later, but returned at once and lent again: that return is void
    pool->Recycle(a);
    EXPECT_TRUE(pool->Get("shot") == b);
    EXPECT_TRUE(pool->Get("shot") == a);
    Frames(5);
    EXPECT_TRUE(a->active());
    EXPECT_THAT(heard, ElementsAre("recover", "recover", "spawn", "spawn"));
    pool->Recycle(a, 0.2f);
    Frames(1);
    EXPECT_TRUE(a->active());
    Frames(3);
    EXPECT_FALSE(a->active());
    EXPECT_EQ(a->transform->parent()->name(), "Parked");
    auto foreign = CreateObject("foreign");
    pool->Recycle(foreign);
    Frame();
    EXPECT_FALSE(foreign);

    // The next level's manager takes over in the frame in which the old one goes.
    Destroy(level);
    auto next = Instantiate(ParseTemplate(R"({"name": "Next", "Pole.PrefabPoolManager": {}})", "test"));
    Frame();
    EXPECT_TRUE(Pole::PrefabPoolManager::Instance == next->GetComponent<Pole::PrefabPoolManager>());
}

TEST_F(KitTest, PoolsByTemplate) {
    auto shot = ParseTemplate(R"({"name": "Shot", "Shot": {}})", "test");
    EXPECT_FALSE(Raft::PoolManager::Instance());   // stands in a scene, or nowhere
    auto pool = Pole::PoolManager::Instance();     // makes itself
    ASSERT_TRUE(pool);
    auto a = pool->SpawnObject(shot, {1, 2, 3}, {});
    EXPECT_EQ(a->transform->position(), Vector3(1, 2, 3));
    auto b = pool->SpawnObject(shot);
    EXPECT_FALSE(a == b);
    Time::timeScale(0);
    EXPECT_TRUE(pool->ReleaseObject(a, 0.2f));     // in real time
    Frames(1);
    EXPECT_TRUE(a->active());
    Frames(2);
    EXPECT_FALSE(a->active());
    EXPECT_FALSE(pool->ReleaseObject(a));
    EXPECT_THAT(heard, ElementsAre("spawned", "spawned", "despawned"));
    DestroyNow(a);
    EXPECT_TRUE(pool->SpawnObject(shot));          // one that somebody destroyed is never lent
    pool->ClearPool();
    Frame();
    EXPECT_FALSE(b);
}

// ---- buses and singletons --------------------------------------------------------------------------------------------------------

TEST_F(KitTest, BusesKeepToThemselves) {
    auto say = [](const std::string& what) { return Callback<void()>([what] { heard.push_back(what); }); };
    auto a = say("a");
    using Bus = Pole::MainCtxEvtManager;
    EXPECT_FALSE(Bus::PubEvt("won"));
    Bus::AddEvtListener("won", a), Bus::AddEvtListener("won", a);
    Bus::AddEvtListener("won", Callback<void(Value)>([](Value v) { heard.push_back(v.text()); }));
    Bus::PubEvt("won");
    Bus::PubEvt("won", 5);
    EXPECT_THAT(heard, ElementsAre("a", "a", "5"));
    EXPECT_TRUE(Bus::RemoveEvtListener("won", a));
    EXPECT_TRUE(Bus::RemoveEvtListener("won", a));
    EXPECT_FALSE(Bus::RemoveEvtListener("won", a));

    heard.clear();
    Callback<void(int)> number = [](int n) { heard.push_back(std::to_string(n)); };
    auto &silent = Pole::EventManager::Instance();
    auto &strict = Raft::EventManager::Instance();
    silent.AddListener(101, number), strict.AddListener(101, number);
    silent.Broadcast(101, 3);
    silent.Broadcast(101);
    silent.Broadcast(102, 4);
    EXPECT_THROW(strict.Broadcast(101), Error);
    EXPECT_THROW(silent.AddListener(101, a), Error);
    EXPECT_THROW(strict.RemoveListener(102, number), Error);
    EXPECT_THAT(heard, ElementsAre("3"));
}

TEST_F(KitTest, PoolsWithALimit) {
    starter::PoolMgr<Pole::Kit> pool;
    auto shot = ParseTemplate(R"({"name": "shot"})", "test");
    pool.AddRes("shot", shot->transform, 1, 2);
    EXPECT_FALSE(pool.Spawn("none"));
    auto a = pool.Spawn("shot"), b = pool.Spawn("shot");
    EXPECT_TRUE(pool.Spawn("shot") == a);          // the oldest in use
    pool.Despawn(b->transform);
    EXPECT_FALSE(b->active());
    EXPECT_TRUE(pool.Spawn("shot") == b);
    pool.Dispose();
    Frame();
    EXPECT_FALSE(a);
}
