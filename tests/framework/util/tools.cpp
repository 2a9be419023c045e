#include "engine/core/engine.h"
#include "framework/util/FastList.h"
#include "framework/util/FileEd.h"
#include "framework/util/MathUtil.h"
#include "framework/util/RandomCore.h"
#include "framework/util/SafeDictionary.h"
#include "framework/util/SelectableObjectBase.h"
#include "framework/util/SmartThreadPool.h"
#include "framework/util/StringEx.h"
#include <fstream>
#include <future>
#include <gtest/gtest.h>

using namespace engine;
using namespace Dravo::Common;

// ---- ciphers and files ---------------------------------------------------------------------------------------------------------

TEST(FileEd, BuffersGrowByWholeMegabytes) {
    auto path = (std::filesystem::temp_directory_path() / ("files-" + std::to_string(getpid()))).string();
    int size = 7;
    EXPECT_FALSE(FileEd::ReadAllBytes(path, size));
    EXPECT_EQ(size, 0);
    std::ofstream(path) << "\xef\xbb\xbf" "0123456";
    EXPECT_EQ(FileEd::ReadAllBytes(path, size)->size(), 1u << 20);
    EXPECT_EQ(size, 10);
    EXPECT_EQ(FileEd::ReadAllBytes(path, size)->size(), 10u);
    EXPECT_EQ(FileEd::ReadAllText(path), "\xef\xbb\xbf" "0123456");
    std::filesystem::remove(path);
}

TEST(FileEd, Ciphers) {
    std::string key(32, 'k'), iv(16, 'v');
    EXPECT_EQ(Aes::Decryptor(Aes::Encryptor("text", key, iv), key, iv), "text");
    EXPECT_THROW(Aes::Encryptor("text", key, ""), Error);
    EXPECT_EQ(AlgorithmUtils::HashUtf8MD5("a"), "0cc175b9c0f1b6a831c399e269772661");
    EXPECT_EQ(AlgorithmUtils::HashTextMD5("a", "utf-16"), AlgorithmUtils::HashMD5(std::string("a\0", 2)));
    EXPECT_EQ(AlgorithmUtils::XorEncrypt("ab", 3), "ba");
    EXPECT_EQ(AlgorithmUtils::XorEncrypt(AlgorithmUtils::XorEncrypt("some")), "some");
    EXPECT_FALSE(AlgorithmUtils::XorEncrypt(std::nullopt));
    EXPECT_EQ(FileEd::Encryptor("\x01\x02\x04", "\x10", ""), "\x11\x13\x17");
    EXPECT_EQ(FileEd::Decryptor(FileEd::Encryptor("some text", "key", ""), "key", ""), "some text");
}

// ---- random numbers ------------------------------------------------------------------------------------------------------------

TEST(RandomCore, GivesTheSameNumbersEverywhere) {
    RandomCore core;
    EXPECT_EQ(core.x, 0u);
    EXPECT_EQ(core.z, 1812433254u);
    EXPECT_EQ(core.w, 1900727103u);
    EXPECT_EQ(core.Get(), 1900727103u ^ (1900727103u >> 19));

    core.SetSeed(12345);
    auto saved = core.state();
    uint32_t sum = 0;
    for (int i = 0; i < 1000; ++i) sum = sum * 31 + core.Get();
    EXPECT_EQ(sum, 4218286881u);
    core.state(saved);
    uint32_t again = 0;
    for (int i = 0; i < 1000; ++i) again = again * 31 + core.Get();
    EXPECT_EQ(again, sum);

    EXPECT_EQ(RandomCore::GetFloatFromInt(0xff7fffff), 1);
    EXPECT_EQ(RandomCore::GetFloatFromInt(0x7ffffe), 0.99999988f);
    EXPECT_EQ(std::bit_cast<uint32_t>(RandomCore::GetFloatFromInt(1)), 0x34000001u);
    EXPECT_EQ(RandomCore::GetByteFromInt(0xffffffff), 255);
    EXPECT_EQ(RandomCore::GetByteFromInt(0x7fff), 0);
}

TEST(RandomCore, Samplers) {
    auto core = std::make_shared<RandomCore>(7u);
    auto before = core->state();
    EXPECT_EQ(Dravo::Common::Random::RangedRandom(core, 5, 5), 5);
    EXPECT_EQ(core->w, before.w);
    std::set<int> up, down;
    for (int i = 0; i < 300; ++i) {
        up.insert(Dravo::Common::Random::RangedRandom(core, 0, 3)), down.insert(Dravo::Common::Random::RangedRandom(core, 3, 0));
        int wide = Dravo::Common::Random::RangedRandom(core, -2'000'000'000, 2'000'000'000);
        EXPECT_TRUE(wide >= -2'000'000'000 && wide < 2'000'000'000);
        EXPECT_NEAR(Dravo::Common::Random::RandomUnitVector(core).length(), 1, 1e-5);
        EXPECT_LE(Dravo::Common::Random::RandomPointInsideUnitCircle(core).length(), 1.00001f);
        for (auto q : {Dravo::Common::Random::RandomQuaternion(core), Dravo::Common::Random::RandomQuaternionUniformDistribution(core)}) {
            EXPECT_GE(q.w, 0);
            EXPECT_NEAR(q.x * q.x + q.y * q.y + q.z * q.z + q.w * q.w, 1, 1e-5);
        }
        Vector3 between = Dravo::Common::Random::RandomPointBetweenCubes(core, {1, 1, 1}, {2, 3, 4}), weights = Dravo::Common::Random::RandomBarycentricCoord(core);
        EXPECT_TRUE(std::abs(between.z) >= 1 && std::abs(between.z) <= 4);
        EXPECT_TRUE(weights.x >= 0 && weights.y >= 0 && weights.z >= -1e-6f);
    }
    EXPECT_EQ(up, (std::set{0, 1, 2}));
    EXPECT_EQ(down, (std::set{1, 2, 3}));
}

// ---- threads -------------------------------------------------------------------------------------------------------------------

TEST(SmartThreadPool, RunsInOrderAndDropsWhatWaits) {
    std::mutex mutex;
    std::vector<double> began;
    std::promise<void> running, release;
    auto pool = std::make_shared<SmartThreadPool>(1);
    auto note = [&](Value value) { std::lock_guard lock(mutex); began.push_back(value.number()); };
    for (int i = 0; i < 5; ++i) pool->QueueUserWorkItem(note, i);
    pool->QueueUserWorkItem([](Value) { throw Error("expected"); }, {});
    pool->QueueUserWorkItem([&, free = release.get_future().share()](Value value) { note(value), running.set_value(), free.wait(); }, 5);
    running.get_future().wait();
    for (int i = 6; i < 9; ++i) pool->QueueUserWorkItem(note, i);
    std::thread later([&] { std::this_thread::sleep_for(std::chrono::milliseconds(20)), release.set_value(); });
    pool->Abort();
    later.join();
    EXPECT_EQ(began, (std::vector<double>{0, 1, 2, 3, 4, 5}));
    SmartThreadPool(0).Abort();
}

struct Receiver : Component {
    std::string heard;
    void Take(Value value) {
        EXPECT_TRUE(OnMainThread());
        heard += value.text();
    }
};
DESCRIBE(Receiver, Component) {}

TEST(SmartThreadPool, MethodsOfObjectsRunOnTheMainThread) {
    Start({.headless = true, .frameSeconds = 0.02});
    auto receiver = CreateObject("a")->AddComponent<Receiver>();
    auto pool = std::make_shared<SmartThreadPool>(1);
    for (int i = 0; i < 3; ++i) pool->QueueUserWorkItem({receiver, &Receiver::Take}, i);
    while (receiver->heard.size() < 2) Frame();
    pool->Abort();
    Frame(), Frame();
    EXPECT_EQ(receiver->heard, "01");
    Stop();
}

TEST(SafeDictionaryThreads, ShareIt) {
    Common::SafeDictionary<std::string, int> map(-1);
    std::vector<std::thread> threads;
    for (int t = 0; t < 4; ++t)
        threads.emplace_back([&, t] { for (int i = 0; i < 1000; ++i) map.Set(std::to_string(i * 4 + t), i), map.Remove(std::to_string(i * 4 + t - 4)); });
    for (auto& thread : threads) thread.join();
    int count = 0, value = 7;
    map.IterExe([&](const std::string& key, int v) { count += map.ContainsKey(key) && v == 999; });
    EXPECT_EQ(count, 4);
    EXPECT_FALSE(map.TryGetValue("none", value));
    EXPECT_EQ(value, 0);
    EXPECT_THROW(map["none"], Error);
    EXPECT_THROW(map.IterExe([&](const std::string& key, int) { map.Remove(key); }), Error);
}

// ---- containers ----------------------------------------------------------------------------------------------------------------

TEST(FastList, SwapsAndGrows) {
    FastList<std::string> list{"a", "b", "c"};
    EXPECT_EQ(list.RemoveAtSwap(0), "c");
    EXPECT_EQ(list, (FastList<std::string>{"c", "b"}));
    EXPECT_EQ(list.RemoveAtSwap(1), "");
    EXPECT_THROW(list.RemoveAtSwap(1), Error);
    FastList<int> numbers;
    for (int i = 0; i < 5; ++i) {
        numbers.Add(i);
        EXPECT_EQ(numbers.Capacity(), i < 4 ? 4 : 8);
    }
    numbers.InsertRange(1, numbers);
    EXPECT_EQ(numbers.GetRange(0, 4), (FastList<int>{0, 0, 1, 2}));
    EXPECT_THROW(numbers.RemoveRange(8, 3), Error);
    numbers.Sort();
    EXPECT_EQ(numbers[numbers.BinarySearch(3)], 3);
    EXPECT_EQ(~numbers.BinarySearch(5), 10);
}

TEST(PriorityQueue, GivesTheSmallest) {
    PriorityQueue<int> queue;
    EXPECT_THROW(queue.Dequeue(), Error);
    queue.Enqueue(5), queue.Enqueue(1);
    EXPECT_EQ(queue.ToString(), "1 5 count = 2");
    auto core = std::make_shared<RandomCore>(1u);
    for (int i = 0; i < 200; ++i) {
        queue.Enqueue(Dravo::Common::Random::RangedRandom(core, 0, 50));
        EXPECT_TRUE(queue.IsConsistent());
    }
    for (int last = 0; queue.Count(); last = queue.Dequeue()) EXPECT_LE(last, queue.Peek());
    EXPECT_EQ(IntArrayComparer::GetHashCode({}), 17);
    EXPECT_EQ(IntArrayComparer::GetHashCode({1}), 392);
}

// ---- geometry ------------------------------------------------------------------------------------------------------------------

TEST(MathUtil, SegmentsAndOutlines) {
    struct { Vector2 a1, a2, b1, b2; bool cross; Vector2 at; } cases[] = {
        {{0, 0}, {2, 2}, {0, 2}, {2, 0}, true, {1, 1}},
        {{0, 0}, {2, 2}, {2, 2}, {3, 0}, false, {0, 0}},                       // a common end
        {{0, 0}, {2, 2}, {1, 0}, {3, 2}, false, {0, 0}},                       // parallel
        {{0, 0}, {1000, 0}, {500, -250}, {500, 250}, true, {500, 0}},          // products beyond 32 bits
        {{0, 0}, {0.5f, 0}, {-0.2f, -0.5f}, {-0.2f, 0.5f}, false, {}},         // all sides below 1
    };
    for (auto& c : cases) {
        Vector2 at;
        EXPECT_EQ(Vector2Extension::Intersects(c.a1, c.a2, c.b1, c.b2, at), c.cross);
        if (c.cross) { EXPECT_EQ(at, c.at); }
    }
    EXPECT_EQ(Vector2Extension::__GetCross({0, 0}, {1, 0}, {0, 0.5f}), 0);
    EXPECT_EQ(Vector2Extension::Rotate({1, 0}, 90), Vector2(0, 1));

    List<Vector2> square{{0, 0}, {1, 0}, {1, 1}, {0, 1}}, clockwise(square.rbegin(), square.rend());
    EXPECT_TRUE(Common::MathUtil::IsConvexCCW(square));
    EXPECT_FALSE(Common::MathUtil::IsConvexCCW(clockwise));
    for (auto& outline : {square, clockwise}) {
        EXPECT_TRUE(Common::MathUtil::IsInConvex({0.5f, 0.5f}, outline));
        for (Vector2 outside : {Vector2(2, 0.5f), Vector2(0, 5), Vector2(-1, 0.5f), Vector2(0.5f, 1.5f)}) EXPECT_FALSE(Common::MathUtil::IsInConvex(outside, outline));
    }
    EXPECT_THROW(Common::MathUtil::IsInConvex({}, {{0, 0}, {1, 0}}), Error);
}

// ---- components ----------------------------------------------------------------------------------------------------------------

TEST(SelectableObjectBase, PulsesAndReports) {
    Start({.headless = true, .frameSeconds = 0.02});
    auto object = CreateObject("button");
    object->transform->localScale({2, 1, 1});
    auto button = object->AddComponent<SelectableObjectBase>();
    button->ObjectId(7);
    int down = 0, done = 0;
    button->onTouchedDown = [&](int id) { down += id; };
    button->OnTouched();
    RunFor(0.1);
    EXPECT_EQ(object->transform->localScale(), Vector3(2, 1, 1));              // nobody waits for the pulse

    button->onTouch = [&](int id) { done += id; };
    button->OnTouched();
    RunFor(0.08);
    EXPECT_EQ(object->transform->localScale(), Vector3(2.4f, 2.4f, 2.4f));
    button->OnTouched();                                                       // begins anew
    RunFor(0.16);
    EXPECT_EQ(done, 0);
    RunFor(0.06);
    EXPECT_EQ(done, 7);
    EXPECT_EQ(down, 21);
    EXPECT_EQ(object->transform->localScale(), Vector3(2, 1, 1));

    button->OnTouched();
    RunFor(0.06);
    object->SetActive(false);
    EXPECT_EQ(object->transform->localScale(), Vector3(2, 1, 1));
    Stop();
}
