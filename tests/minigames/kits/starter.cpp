// The kit, through the copies that the games carry.
#include "engine/ui/controls/controls.h"
#include "minigames/games/aim_duel_arena/ambrosk/Kit.h"
#include "minigames/games/aim_duel_arena/hastervin/Kit.h"
#include "minigames/games/aim_duel_arena/varrusk/Kit.h"
#include "minigames/games/arena_battles/oskavel/Kit.h"
#include "minigames/games/block_and_path/dunmerel/PoolMgr.h"
#include "minigames/games/block_and_path/pirrosk/Kit.h"
#include "minigames/games/block_and_path/wisperlo/Kit.h"
#include "minigames/games/races_and_runners/corventa/Kit.h"
#include "minigames/games/races_and_runners/trelkan/Kit.h"
#include "minigames/games/rope_and_water/lumbrisk/Kit.h"
#include "minigames/kits/starter/SettingItem.h"
#include "tests/minigames/EngineTest.h"

namespace {
struct Shot : Component, starter::IPoolItem {
    static inline Callback<void()> chain;  // what the next one sets off as it comes back
    void OnSpawnFromPool() override { EngineTest::heard.push_back("spawn"); }
    void OnRecoverToPool() override {
        EngineTest::heard.push_back("recover");
        std::exchange(chain, {}).Try();
    }
    void OnSpawned() { EngineTest::heard.push_back("spawned"); }
    void OnDespawned() { EngineTest::heard.push_back("despawned"); }
};
struct Judge : starter::SingletonMonoBehavior<Judge> {
    void Init() override { EngineTest::heard.push_back("init"); }
};
}
DESCRIBE(Shot, Component) { METHODS(OnSpawned, OnDespawned) }
DESCRIBE(Judge, Component) {}

using KitTest = EngineTest;

// ---- pools -------------------------------------------------------------------------------------------------------------------

TEST_F(KitTest, PoolsByPath) {
    auto level = Build(R"({"name": "Pool", "children": [{"name": "Parked"}, {"name": "Shot", "Shot": {}}],
        "Ambrosk.PrefabPoolManager": {"RootTrans": "/Pool/Parked", "mPrefabArr": [{"assetPath": "shot", "assetObj": "/Pool/Shot"}]}})");
    auto pool = Ambrosk::PrefabPoolManager::Instance;
    ASSERT_TRUE(pool);
    EXPECT_FALSE(Pirrosk::PrefabPoolManager::Instance);
    EXPECT_FALSE(pool->Get("none"));
    auto a = pool->Get("shot"), b = pool->Get("shot");
    EXPECT_TRUE(heard.empty());
    pool->Recycle(b);
    pool->Recycle(b);        // a second return does nothing
    pool->Recycle(a, 0.2f);  // due back later, but returned at once and lent again: that return is void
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

    Shot::chain = [&] { pool->Recycle(pool->Get("shot")); };  // a handler that uses the pool itself
    pool->Recycle(b);
    EXPECT_TRUE(pool->Get("shot") == a);
    EXPECT_TRUE(pool->Get("shot") == b);
    auto foreign = CreateObject("foreign");
    pool->Recycle(foreign);
    Frame();
    EXPECT_FALSE(foreign);

    // The next level's manager takes over in the frame in which the old one goes.
    Destroy(level);
    auto next = Build(R"({"name": "Next", "Ambrosk.PrefabPoolManager": {}})");
    Frame();
    EXPECT_TRUE(Ambrosk::PrefabPoolManager::Instance == next->GetComponent<Ambrosk::PrefabPoolManager>());
}

TEST_F(KitTest, PoolsByName) {
    Build(R"({"name": "Pool", "children": [{"name": "Parked"}, {"name": "Blast"}],
        "Oskavel.PrefabPoolManager": {"RootTrans": "/Pool/Parked", "mExplosionPrefab": {"assetObj": "/Pool/Blast"}}})");
    auto& blasts = Oskavel::PrefabPoolManager::ExplosionPrefab();
    auto lent = blasts.Get(), placed = CreateObject("placed by hand");
    blasts.DelayRecycle(lent, 0.2f);
    blasts.Recycle(placed);
    EXPECT_TRUE(lent->active());
    Frames(4);
    EXPECT_FALSE(lent->active());
    EXPECT_TRUE(blasts.Get() == placed);
    EXPECT_TRUE(blasts.Get() == lent);
}

TEST_F(KitTest, PoolsByTemplate) {
    auto shot = ParseTemplate(R"({"name": "Shot", "Shot": {}})", "test");
    EXPECT_FALSE(Wisperlo::PoolManager::Instance());  // stands in a scene, or nowhere
    auto pool = Lumbrisk::PoolManager::Instance();    // makes itself
    ASSERT_TRUE(pool);
    auto a = pool->SpawnObject(shot, {1, 2, 3}, {});
    EXPECT_EQ(a->transform->position(), Vector3(1, 2, 3));
    auto b = pool->SpawnObject(shot);
    EXPECT_FALSE(a == b);
    Time::timeScale(0);
    EXPECT_TRUE(pool->ReleaseObject(a, 0.2f));  // in real time
    Frames(1);
    EXPECT_TRUE(a->active());
    Frames(2);
    EXPECT_FALSE(a->active());
    EXPECT_FALSE(pool->ReleaseObject(a));
    EXPECT_THAT(heard, ElementsAre("spawned", "spawned", "despawned"));
    DestroyNow(a);
    EXPECT_TRUE(pool->SpawnObject(shot));  // one that somebody destroyed is never lent

    pool->ReleaseObject(b, 0.2f);  // void: it comes back at once, and is lent again
    pool->ReleaseObject(b);
    EXPECT_TRUE(pool->SpawnObject(shot) == b);
    Frames(4);
    EXPECT_TRUE(b->active());
    pool->ClearPool();
    Frame();
    EXPECT_FALSE(b);

    auto last = pool->SpawnObject(shot);  // a release that waits ends with its manager
    last->transform->SetParent(nullptr);
    pool->ReleaseObject(last, 0.2f);
    starter::SingletonGameObject::DestroyObject();
    Frames(4);
    EXPECT_TRUE(last->active());
}

TEST_F(KitTest, PoolsWithALimit) {
    Dunmerel::PoolMgr pool;
    auto shot = ParseTemplate(R"({"name": "shot"})", "test");
    pool.AddRes("shot", shot->transform, 1, 2);
    EXPECT_FALSE(pool.Spawn("none"));
    auto a = pool.Spawn("shot"), b = pool.Spawn("shot");
    EXPECT_TRUE(pool.Spawn("shot") == a);  // the oldest in use
    pool.Despawn(b->transform);
    EXPECT_FALSE(b->active());
    EXPECT_TRUE(pool.Spawn("shot") == b);
    pool.Dispose();
    Frame();
    EXPECT_FALSE(a);
}

TEST_F(KitTest, PoolsOfPlainThings) {
    auto list = Ambrosk::ListPoolStatic<int>::Get();
    list->Add(1);
    Ambrosk::ListPoolStatic<int>::Recycle(list);
    EXPECT_NE(Oskavel::ListPoolStatic<int>::Get(), list);
    EXPECT_EQ(Ambrosk::ListPoolStatic<int>::Get(), list);
    EXPECT_THAT(*list, IsEmpty());
    Ambrosk::ObjectPoolStatic<std::string>::Recycle(std::make_shared<std::string>("as it was left"));
    EXPECT_EQ(*Ambrosk::ObjectPoolStatic<std::string>::Get(), "as it was left");

    int made = 0;
    Wisperlo::ObjectPool<Ref<SceneObject>> tracked([&] { return CreateObject(std::to_string(made++)); }, 3);
    std::string order;
    for (int i = 0; i < 4; ++i) order += tracked.GetItem()->name();
    tracked.ReleaseItem(Find("2"));
    tracked.ReleaseItem(Find("2"));
    EXPECT_EQ(order + tracked.GetItem()->name(), "12032");
    EXPECT_THAT(Logged(LogLevel::Warning), ElementsAre("This object pool does not contain the item provided: 2"));
}

// ---- buses and singletons --------------------------------------------------------------------------------------------------------

TEST_F(KitTest, BusesKeepToThemselves) {
    auto a = Say("a");
    using Bus = Lumbrisk::MainCtxEvtManager;
    EXPECT_FALSE(Bus::PubEvt("won"));
    Bus::AddEvtListener("won", a);
    Bus::AddEvtListener("won", a);
    Bus::AddEvtListener("won", Callback<void(Value)>([](Value v) { heard.push_back(v.text()); }));
    EXPECT_FALSE(Wisperlo::MainCtxEvtManager::PubEvt("won"));
    Bus::PubEvt("won");
    Bus::PubEvt("won", 5);
    EXPECT_THAT(heard, ElementsAre("a", "a", "5"));
    EXPECT_TRUE(Bus::RemoveEvtListener("won", a));
    EXPECT_TRUE(Bus::RemoveEvtListener("won", a));
    EXPECT_FALSE(Bus::RemoveEvtListener("won", a));

    heard.clear();
    Callback<void(int)> number = [](int n) { heard.push_back(std::to_string(n)); };
    auto& silent = Trelkan::EventManager::Instance();
    auto& strict = Corventa::EventManager::Instance();
    silent.AddListener(101, number);
    strict.AddListener(101, number);
    silent.Broadcast(101, 3);
    silent.Broadcast(101);
    silent.Broadcast(102, 4);
    EXPECT_THAT([&] { strict.Broadcast(101); },
                testing::ThrowsMessage<Error>(testing::StrEq("广播事件错误：事件101对应委托具有不同的类型")));
    EXPECT_THROW(silent.AddListener(101, a), Error);
    EXPECT_THROW(strict.RemoveListener(102, number), Error);
    silent.RemoveListener(102, number);
    silent.RemoveListener(101, number);
    silent.AddListener(101, a);  // the number is free for other arguments
    EXPECT_THAT(heard, ElementsAre("3"));

    std::string fire = EnumName(Varrusk::EventEnum::ClickFire);
    for (int plus : {1, 2}) Varrusk::EventMgr::RegisterEvent(fire, [plus](List<Value> values) { return Value(values[0].number() + plus); });
    EXPECT_EQ(Varrusk::EventMgr::ExecuteEvent(fire, {10}).number(), 12);
    EXPECT_FALSE(Hastervin::EventMgr::ExecuteEvent(fire));
    EXPECT_THAT(Logged(LogLevel::Info), ElementsAre("不存在名为 ClickFire 的事件，请先添加再执行"));
}

TEST_F(KitTest, TheFirstComponentIsTheOne) {
    auto first = CreateObject("level")->AddComponent<Judge>(), second = CreateObject("other")->AddComponent<Judge>();
    EXPECT_EQ(Judge::instance_count, 2);
    Frame();
    EXPECT_TRUE(Judge::Instance() == first);
    EXPECT_TRUE(!second && second->object);

    Destroy(first->object);  // the next level's takes over in the frame in which the old one goes
    auto next = CreateObject("next")->AddComponent<Judge>();
    Frame();
    EXPECT_TRUE(next && Judge::Instance() == next);
    EXPECT_EQ(Judge::instance_count, 1);
    EXPECT_THAT(heard, ElementsAre("init", "init"));
}

// ---- the rest --------------------------------------------------------------------------------------------------------------------

TEST_F(KitTest, LoadedAssetsByShortNames) {
    using Ambrosk::BundleLoader;
    auto ui = ParseTemplate(R"({"name": "UI"})", "test");
    BundleLoader::AddLoadedObject("Prefab/UI.prefab", ui);
    BundleLoader::AddLoadedObject("prefab/ui.prefab", nullptr);
    BundleLoader::AddLoadedObject("assetbundle/bgm_main.mp3", Load<AudioClip>("beep:220,1"));
    EXPECT_TRUE(BundleLoader::Load(BundleLoader::PrefabFullPath("UI")) == ui);
    EXPECT_TRUE(BundleLoader::LoadPrefab("UI")->active());
    EXPECT_TRUE(BundleLoader::LoadAudioClip("bgm_Main"));
    EXPECT_FALSE(BundleLoader::LoadMaterial("Prefab/UI.prefab", false));
    EXPECT_FALSE(Pirrosk::BundleLoader::LoadPrefab("UI"));
    EXPECT_THAT(Logged(LogLevel::Info), ElementsAre("not use cache dezororevo/pirrosk/prefab/ui.prefab", "LoadPrefab UI failed"));
}

TEST_F(KitTest, TheLevelScreenRewiresItsButtons) {
    auto screen = Build(R"({"name": "S", "Ambrosk.LevelEnter": {"itemList": "/S"},
        "UI.UGUIExtendMini.ScrollRectItem": {"names": ["Btns", "Item", "levelName"], "monos": ["/S/All", "/S/All/One", "/S/Level"]},
        "children": [{"name": "Level", "Text": {}},
                     {"name": "All", "children": [{"name": "One", "Button": {}, "children": [{"name": "Label", "Text": {}}]}]}]})");
    auto enter = screen->GetComponent<Ambrosk::LevelEnter>();
    enter->Init(3, {{"a", Say("A")}, {"b", Say("B")}, {"c", Say("C")}});
    enter->Init(12, {{"x", Say("X")}, {"y", Say("Y")}});
    for (auto& label : screen->GetComponentsInChildren<Text>()) heard.push_back(label->text());
    for (auto& button : screen->GetComponentsInChildren<Button>()) button->onClick();
    EXPECT_THAT(heard, ElementsAre("12", "x", "y", "c", "X", "Y", "C"));
}

TEST_F(KitTest, SmallFunctions) {
    using Kit = starter::KitExtension;
    auto data = Json::Parse(R"({"text": "12", "half": 1.5, "on": true, "wide": 5000000000})");
    EXPECT_EQ(Kit::GetJsonValue<int>(data, "text"), 12);
    EXPECT_EQ(Kit::GetJsonValue<int>(data, "none"), 0);
    EXPECT_EQ(Kit::GetJsonValue<int64_t>(data, "wide"), 5000000000);
    EXPECT_EQ(Kit::GetJsonValue<std::string>(data, "on") + Kit::GetJsonValue<std::string>(data, "half"), "True1.5");
    for (auto* key : {"half", "wide"}) EXPECT_THROW(Kit::GetJsonValue<int>(data, key), Error) << key;
    EXPECT_EQ(Kit::ToColor("#009bff"), Color(0, 155 / 255.f, 1));
    EXPECT_EQ(Kit::ToColor("#009bfg"), Color(0, 0, 0, 0));

    auto before = Random::Save();
    EXPECT_THAT(starter::StringU::GetRandomString(), testing::MatchesRegex("[a-zA-Z]{3,5}"));
    EXPECT_EQ(Random::Save(), before);

    float fog = 0.5f;
    std::vector<std::unique_ptr<starter::IRecord>> records;
    for (float v : {2, 3}) records.emplace_back(new starter::SettingItem<float>([&] { return fog; }, [&](float to) { fog = to; }, v));
    EXPECT_EQ(fog, 3);
    starter::ResetAll(records);
    EXPECT_EQ(fog, 0.5f);
}
