#include "engine/animation/animator.h"
#include "engine/device/sound.h"
#include "engine/draw/assets/material.h"
#include "engine/draw/particles.h"
#include "engine/draw/sprite.h"
#include "framework/assets/BaseLoadGameObject_Loader.h"
#include "framework/assets/IOSystem_Loader.h"
#include "framework/assets/pools/CachedGameObjectPool.h"
#include "framework/assets/pools/PrefabObjectPool.h"
#include "framework/util/RandomCore.h"
#include "tests/framework/services.h"

using namespace Dravo::Base;
using testing::HasSubstr;

struct Pooled : Component {
    static inline int alive = 0;
    void Awake() override { ++alive; }
    void OnDestroy() override { --alive; }
};
DESCRIBE(Pooled, Component) {}

struct Returning : Component {
    static inline GenericObjectPool::Element mine;
    void OnDisable() override {
        if (mine) GameObjectPool::ReleasePrefabPoolGameObject(PoolType::Stay, mine);
    }
};
DESCRIBE(Returning, Component) {}

namespace {

struct Pools : ServiceTest {
    Pools() {
        Pooled::alive = 0;
        GameObjectPool::Initialize();
    }
    ~Pools() override { IOSystem_Loader::Instance().IOSystemCache.clear(); }

    // As if the bundle had been loaded for somebody else under the pools' tag.
    static Ref<Object> Provide(const std::string& bundle) {
        auto& cache = IOSystem_Loader::Instance().IOSystemCache[bundle];
        if (!cache) {
            cache = std::make_shared<IOCache>();
            cache->abName = bundle;
            cache->cacheTagName["ObjectPool"] = 1;
        }
        Ref<Object> made = ParseTemplate("{\"name\": \"" + bundle + "\", \"Pooled\": {}}", "test");
        cache->assetObj = made;
        return made;
    }
    static void NextFrame() {
        IOSystem_Loader::Instance().InitCheckLoader();
        Frame();
    }
    struct Answer {
        Ref<Object> instance;
        bool cached = false;
        int times = 0;
    };
    static std::shared_ptr<Answer> Get(const std::string& bundle, const std::string& type = "") {
        auto answer = std::make_shared<Answer>();
        auto callback = [=](Ref<Object> instance, bool cached) { *answer = {instance, cached, answer->times + 1}; };
        type.empty() ? GameObjectPool::GetAsync(bundle, "", callback) : GameObjectPool::GetAsyncWithCache(type, bundle, "", callback);
        return answer;
    }
    static Ref<SceneObject> Got(const std::shared_ptr<Answer>& answer) { return As<SceneObject>(answer->instance); }
};

}

TEST_F(Pools, HandOutAndTakeBack) {
    Provide("a");
    auto first = Get("a"), second = Get("a");
    EXPECT_EQ(first->times, 0);
    NextFrame();
    ASSERT_TRUE(first->instance && second->instance);
    EXPECT_NE(first->instance, second->instance);
    EXPECT_FALSE(first->cached);
    EXPECT_EQ(GameObjectPool::GetABNameViaObj(first->instance), "a");

    GameObjectPool::Release(first->instance);
    EXPECT_FALSE(Got(first)->active());
    GameObjectPool::Release(first->instance);
    EXPECT_THAT(TakeLog(), HasSubstr("object pool not found, object name: a"));
    auto third = Get("a"), fourth = Get("a");
    NextFrame();
    EXPECT_EQ(third->instance, first->instance);
    EXPECT_TRUE(third->cached);
    EXPECT_FALSE(Got(third)->activeSelf());
    EXPECT_FALSE(Got(third)->transform->parent());
    EXPECT_FALSE(fourth->cached);

    GameObjectPool::Clear(false);  // instances are out: the pool stays
    GameObjectPool::Release(third->instance);
    auto fifth = Get("a");
    NextFrame();
    EXPECT_TRUE(fifth->cached);
    EXPECT_THROW(GameObjectPool::Initialize(), Error);
}

TEST_F(Pools, ADeadTemplateIsLoadedAnewForEveryoneWhoWaits) {
    auto original = Provide("a");
    auto held = Get("a");
    NextFrame();
    std::shared_ptr<Answer> waiting[] = {Get("a"), Get("a"), Get("a")};
    DestroyNow(original);
    Provide("a");
    NextFrame();
    NextFrame();
    for (auto& answer : waiting) {
        EXPECT_EQ(answer->times, 1);
        EXPECT_TRUE(answer->instance);
    }
    EXPECT_THAT(TakeLog(), HasSubstr("缓存池损坏 AssetBundleName: a, AssetName: \nerror 缓存池损坏"));
    int before = Pooled::alive;
    GameObjectPool::Release(held->instance);  // its pool is gone
    Frame();
    EXPECT_EQ(Pooled::alive, before - 1);
}

TEST_F(Pools, GoBackByThemselvesOnce) {
    auto original = As<SceneObject>(Provide("a"));
    original->AddComponent<AutoReleaseToPool>()->m_Delay = 0.2f;
    auto first = Get("a");
    NextFrame();
    RunFor(0.1);
    GameObjectPool::Release(first->instance);  // by hand, before its time
    auto second = Get("a");
    NextFrame();
    ASSERT_EQ(second->instance, first->instance);
    Got(second)->SetActive(true);
    RunFor(0.16);
    EXPECT_TRUE(Got(second)->active());
    RunFor(0.1);
    EXPECT_FALSE(Got(second)->active());
    EXPECT_EQ(TakeLog(), "");
}

TEST_F(Pools, CacheTypesAnswerAtOnce) {
    Provide("a");
    std::vector<std::shared_ptr<Answer>> all;
    for (int i = 0; i < 41; ++i) all.push_back(Get("a", "character"));
    NextFrame();
    for (auto& answer : all) GameObjectPool::ReleaseWithCache("character", answer->instance);
    EXPECT_FALSE(Got(all[40])->active());
    auto again = Get("a", "character"), other = Get("a", "other");
    EXPECT_EQ(again->times, 1);
    EXPECT_EQ(again->instance, all[1]->instance);  // the first one has gone back to its pool
    EXPECT_EQ(other->times, 0);
    NextFrame();
    EXPECT_EQ(other->instance, all[0]->instance);

    GameObjectPool::ReleaseWithCache("character", again->instance);
    GameObjectPool::ReleaseWithCache("character", again->instance);
    EXPECT_THAT(TakeLog(), HasSubstr("可能被多次释放,对象存在，直接调用GameObjectPool.Release(obj)||"));
    std::set<int> ids;
    for (int i = 0; i < 41; ++i) all[size_t(i)] = Get("a", "character");
    NextFrame();
    for (auto& answer : all) ids.insert(answer->instance.id());
    EXPECT_EQ(ids.size(), 41u);  // nobody shares one
}

TEST_F(Pools, CacheTypesKeepNothingOfAStoppedPool) {
    Provide("a");
    auto first = Get("a", "character");
    NextFrame();
    GameObjectPool::Clear(true);
    GameObjectPool::ReleaseWithCache("character", first->instance);
    Frame();
    EXPECT_EQ(Pooled::alive, 0);
}

// Whatever happens, an instance has one owner and a request one answer.
TEST_F(Pools, AgainstAPlainModel) {
    struct Request {
        std::shared_ptr<Answer> answer;
        std::string bundle, type;
    };
    auto core = std::make_shared<Dravo::Common::RandomCore>(1u);
    auto random = [&](int below) { return Dravo::Common::Random::RangedRandom(core, 0, below); };
    const char* bundles[] = {"a", "b", "c"};
    const char* types[] = {"", "character", "other"};
    std::map<std::string, Ref<Object>> templates;
    for (auto* bundle : bundles) templates[bundle] = Provide(bundle);
    std::vector<Request> waiting, held;
    int answered = 0, forgotten = 0;
    for (int step = 0; step < 20'000; ++step) {
        int what = random(100);
        if (what < 45) {
            std::string bundle = bundles[random(3)], type = types[random(3)];
            waiting.push_back({Get(bundle, type), bundle, type});
        } else if (what < 85 && !held.empty()) {
            std::swap(held[size_t(random(int(held.size())))], held.back());
            auto request = held.back();
            held.pop_back();
            if (what < 49) DestroyNow(request.answer->instance);
            auto release = [&](const std::string& type) {
                if (type.empty()) GameObjectPool::Release(request.answer->instance);
                else GameObjectPool::ReleaseWithCache(type, request.answer->instance);
            };
            if (what == 50) {
                ++forgotten;
                continue;
            }
            release(what == 52 ? "" : request.type);
            if (what > 78) release(types[random(3)]);              // twice, by whatever way
            if (what == 51) DestroyNow(request.answer->instance);  // somebody destroys an idle one
        } else if (what == 86) {
            auto* bundle = bundles[random(3)];
            DestroyNow(templates[bundle]);
            templates[bundle] = Provide(bundle);
        } else if (what == 87) GameObjectPool::Clear(false);
        else if (what == 88 && !random(10)) {
            GameObjectPool::Clear(true);  // whoever waits is dropped
            std::erase_if(waiting, [](const Request& request) { return !request.answer->times; });
        } else if (what > 90) NextFrame();

        std::erase_if(waiting, [&](const Request& request) {
            if (!request.answer->times) return false;
            EXPECT_EQ(request.answer->times, 1);
            EXPECT_TRUE(request.answer->instance) << step;
            EXPECT_THAT(request.answer->instance->name(), HasSubstr(request.bundle));
            auto same = [&](const Request& other) { return other.answer->instance.id() == request.answer->instance.id(); };
            EXPECT_FALSE(std::ranges::any_of(held, same)) << step;
            held.push_back(request);
            ++answered;
            return true;
        });
        ASSERT_FALSE(HasFailure()) << step;
    }
    for (int i = 0; i < 5; ++i) NextFrame();
    for (auto& request : waiting) EXPECT_EQ(request.answer->times, 1);
    EXPECT_GT(answered, 5000);
    GameObjectPool::Clear(true);
    Frame();
    EXPECT_EQ(Pooled::alive, int(held.size() + waiting.size()) + forgotten);
}

TEST_F(Pools, BattleEffects) {
    auto original = ParseTemplate(R"({"name": "fx", "Pooled": {}, "ParticleSystem": {"duration": 1, "loop": false},
                                      "Animation": {"playOnEnable": false, "clip": {"length": 9}}})",
                                  "test");
    auto parent = CreateObject("parent")->transform;
    auto get = [&] { return GameObjectPool::GetPrefabPoolGameObject(original, PoolType::BuffFx, parent, false); };
    auto release = [](auto& element) { GameObjectPool::ReleasePrefabPoolGameObject(PoolType::BuffFx, element); };
    auto first = get();
    EXPECT_FALSE(first->animations[0]->IsPlaying());
    first->SetActive(true);
    EXPECT_TRUE(first->animations[0]->IsPlaying());
    release(first);
    Frame();
    EXPECT_EQ(Pooled::alive, 0);  // switched off: nothing is kept

    GameObjectPool::GetPrefabPool()->SetActive(PoolType::BuffFx, true);
    GameObjectPool::GetPrefabPool()->SetMaxCachedCount(PoolType::BuffFx, 2);
    GenericObjectPool::Element all[] = {get(), get(), get()};
    for (auto& element : all) release(element);
    release(all[2]);
    EXPECT_EQ(Pooled::alive, 2);
    RunFor(3);
    auto again = get();
    EXPECT_EQ(again, all[2]);
    EXPECT_EQ(again->transform()->parent(), parent);
    EXPECT_TRUE(again->particleSystemSet[0]->isPlaying());
    EXPECT_LT(again->particleSystemSet[0]->time(), 0.1f);
    EXPECT_TRUE(again->animations[0]->IsPlaying());

    DestroyNow(all[1]->gameObject);  // an idle one
    EXPECT_TRUE(get()->gameObject);
    GameObjectPool::GetPrefabPool()->ClearPool(PoolType::BuffFx, true);
    EXPECT_TRUE(get()->gameObject);
    release(again);  // its pool is gone, and another has taken its place
    Frame();
    EXPECT_FALSE(again->gameObject);
    EXPECT_EQ(Pooled::alive, 2);
}

TEST_F(Pools, WhatReturnsItselfHasOneUser) {
    auto original = ParseTemplate(R"({"name": "fx", "Returning": {}, "ParticleSystem": {"duration": 1}})", "test");
    auto pool = GameObjectPool::GetPrefabPool();
    pool->SetActive(PoolType::Stay, true);
    auto get = [&] { return pool->GetElement(original, PoolType::Stay, original, {}, false); };
    const auto first = Returning::mine = get();
    EXPECT_TRUE(first->particleSystemSet[0]->isPlaying());
    pool->ReleaseElement(PoolType::Stay, first);
    Returning::mine = nullptr;
    EXPECT_EQ(get(), first);
    EXPECT_NE(get(), first);
}

TEST_F(Pools, ALoaderKeepsItsInstanceWhenItsUserFails) {
    Provide("a");
    const auto load = [&] {
        auto loader = std::make_shared<BaseLoadGameObject_Loader>();
        loader->LoadResource(
            "a", "", [](Ref<Object>) { throw Error("a mistake"); }, {}, "test", false);
        NextFrame();
        return loader;
    };
    const auto first = load(), second = load();
    EXPECT_TRUE(first->gameObject && first->gameObject->active());
    EXPECT_NE(first->gameObject, second->gameObject);
}

// Whoever plays while an instance is made: later it serves the app, also in the pause of another game.
TEST_F(Pools, InstancesAreTheAppsOwn) {
    Guest::Enter();
    const auto original = As<SceneObject>(Provide("a"));
    const auto made = Get("a");
    NextFrame();
    GameObjectPool::GetPrefabPool()->SetActive(PoolType::Stay, true);
    const auto effect = GameObjectPool::GetPrefabPoolGameObject(original, PoolType::Stay, {}, false)->gameObject;
    const auto inHand = As<SceneObject>(PrefabObjectPool::Get(original));
    Guest::Hold(true);
    for (auto& instance : {Got(made), effect, inHand}) EXPECT_FALSE(instance->mark().rests());
    Guest::Leave();
}

TEST_F(Pools, CopyOtherAssetsToo) {
    auto Copy = [&]<class T>(const char* name, Ref<T> original) {
        Provide(name);
        IOSystem_Loader::Instance().IOSystemCache[name]->assetObj = Ref<Object>(original);
        auto first = Get(name);
        NextFrame();
        EXPECT_TRUE(As<T>(first->instance) && first->instance != original) << name;
        GameObjectPool::Release(first->instance);
        auto second = Get(name);
        NextFrame();
        EXPECT_TRUE(second->cached && second->instance == first->instance) << name;
        return As<T>(first->instance);
    };
    Copy("material", New<Material>());
    EXPECT_EQ(Copy("picture", Texture::White())->GetPixel(0, 0), Color::white);
    EXPECT_EQ(Copy("sprite", Sprite::Create(Texture::White(), {0, 0, 1, 1}, {}))->texture, Texture::White());
    EXPECT_NEAR(Copy("sound", AudioClip::Beep("beep", 440, 0.5f))->length(), 0.5f, 0.01f);
}

TEST_F(Pools, WhatIsNoTemplateIsAnsweredWithNone) {
    Provide("a");
    IOSystem_Loader::Instance().IOSystemCache["a"]->assetObj = 7;
    auto answer = Get("a");
    NextFrame();
    EXPECT_EQ(answer->times, 1);
    EXPECT_FALSE(answer->instance);
    EXPECT_EQ(TakeLog(), "error ObjectPool Get null prefab-a, load state: LOADFAILED||\n");

    GameObjectPool::Clear(false);  // nothing is out, so that it gets another chance
    Provide("a");
    List<bool> calls;
    GameObjectPool::GetAsync("a", "", [&](Ref<Object> instance, bool) {
        calls.Add(bool(instance));
        if (instance) throw Error("a mistake");
    });
    NextFrame();
    EXPECT_FALSE(FindAllComponents<Pooled>(true)[0]->object->active());  // nobody has got it
    EXPECT_THAT(calls, testing::ElementsAre(true, false));
    EXPECT_THAT(TakeLog(), testing::MatchesRegex("error Process error:a .* ,a, a mistake\n"));
}

TEST_F(Pools, TemplatesInHand) {
    Ref<engine::Object> original = ParseTemplate(R"({"name": "a", "Pooled": {}})", "test");
    auto x = PrefabObjectPool::Get(original), y = PrefabObjectPool::Get(original);
    PrefabObjectPool::Release(x);
    PrefabObjectPool::Release(x);
    EXPECT_FALSE(As<SceneObject>(x)->active());
    EXPECT_EQ(PrefabObjectPool::Get(original), x);
    PrefabObjectPool::Release(x);
    DestroyNow(x);
    EXPECT_TRUE(PrefabObjectPool::Get(original));
    PrefabObjectPool::Release(y, true);
    Frame();
    EXPECT_EQ(Pooled::alive, 1);
}
