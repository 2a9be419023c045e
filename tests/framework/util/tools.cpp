#include "engine/core/engine.h"
#include "framework/util/FastList.h"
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
using Dravo::Base::StringEx;
using Draw = Dravo::Common::Random;

TEST(StringEx, TextsAndEncodings) {
    EXPECT_EQ(StringEx::GetLogStr({1, {}, "a"}), "1\tnull\ta");
    EXPECT_EQ(StringEx::Format("{0} of {1}", {}), "{0} of {1}");
    EXPECT_TRUE(StringEx::IsNullOrWhiteSpace(" \t\u3000") && !StringEx::IsNullOrWhiteSpace(" 一"));
    for (auto [text, number] : {std::pair{" -12 ", -12}, {"+7", 7}, {"12a", 0}, {"", 0}, {"4294967297", 0}})
        EXPECT_EQ(StringEx::ToInt(text), number) << text;

    using namespace std::string_literals;
    std::pair<std::string, std::optional<std::string>> guesses[] = {
        {"", "utf-8"},
        {"\xc3\xa9", "utf-8"},
        {"\xfc\x80\x80\x80\x80\x80", "utf-8"},
        {"\xef\xbb\xbf\xff", "utf-8"},
        {"\xff\xfe\x41\0"s, "utf-16"},
        {"\xfe\xff\0"s, "utf-16BE"},
        {"\xff\xfe\x42\0"s, {}},
        {"\x80", {}},
        {"\xc3(", {}},
    };
    for (auto& [bytes, encoding] : guesses) EXPECT_EQ(StringEx::GetEncode(bytes), encoding) << bytes;
    EXPECT_THROW(StringEx::IsUTF8Bytes("\xc3"), Error);
}

// ---- random numbers ------------------------------------------------------------------------------------------------------------

// The numbers of these two tests were worked out in another language, rounding each step by hand.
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

TEST(RandomCore, SamplersDrawInTheirOrder) {
    auto core = std::make_shared<RandomCore>(7u);
    uint32_t sum = 0;  // of the very bits: a fused multiplication would change it
    for (int i = 0; i < 1000; ++i) {
        sum = sum * 31 + std::bit_cast<uint32_t>(Draw::RangedRandom(core, -3.7f, 11.1f));
        sum = sum * 31 + std::bit_cast<uint32_t>(core->GetSignedFloat());
        sum = sum * 31 + uint32_t(Draw::RangedRandom(core, -5, 1000));
    }
    EXPECT_EQ(sum, 1723259u);

    core->SetSeed(7);
    const Vector3 extents(2, 3, 4);
    auto parts = [](Quaternion q) { return Vector4(q.x, q.y, q.z, q.w); };
    EXPECT_EQ(Draw::RangedRandom(core, 5, 5), 5);  // draws nothing
    EXPECT_EQ(Draw::RandomUnitVector(core), Vector3(-0.452337f, 0.891632f, -0.019580f));
    EXPECT_EQ(Draw::RandomUnitVector2(core), Vector3(-0.337442f, 0.941346f, 0.000000f));
    EXPECT_EQ(parts(Draw::RandomQuaternion(core)), Vector4(-0.711826f, 0.149735f, 0.638299f, 0.251907f));
    EXPECT_EQ(parts(Draw::RandomQuaternionUniformDistribution(core)), Vector4(0.408536f, 0.600921f, -0.525491f, 0.442551f));
    EXPECT_EQ(Draw::RandomPointInsideCube(core, extents), Vector3(-1.216590f, -2.670503f, 3.888827f));
    EXPECT_EQ(Draw::RandomPointBetweenCubes(core, {1, 1, 1}, extents), Vector3(-1.508126f, -2.361307f, -1.414626f));
    EXPECT_EQ(Draw::RandomPointInsideUnitSphere(core), Vector3(-0.499280f, 0.672404f, 0.518783f));
    EXPECT_EQ(Draw::RanomPointInsideEllipsoid(core, extents), Vector3(-0.782489f, 2.549074f, 0.585172f));
    EXPECT_EQ(Draw::RandomPointBetweenSphere(core, 1, 3), Vector3(0.829178f, 0.776591f, 2.329184f));
    EXPECT_EQ(Draw::RandomPointBetweenEllipsoid(core, extents, 0.5f), Vector3(1.101205f, -0.948583f, -1.935209f));
    EXPECT_EQ(Draw::RandomPointInsideUnitCircle(core), Vector2(-0.443380f, 0.516800f));
    EXPECT_EQ(Draw::RandomBarycentricCoord(core), Vector3(0.725643f, 0.181656f, 0.092701f));

    std::set<int> downwards;
    for (int i = 0; i < 300; ++i) {
        downwards.insert(Draw::RangedRandom(core, 3, 0));
        int wide = Draw::RangedRandom(core, -2'000'000'000, 2'000'000'000);
        EXPECT_TRUE(wide >= -2'000'000'000 && wide < 2'000'000'000);
    }
    EXPECT_EQ(downwards, (std::set{1, 2, 3}));
}

// ---- threads -------------------------------------------------------------------------------------------------------------------

TEST(SmartThreadPool, RunsInOrderAndDropsWhatWaits) {
    std::vector<double> began;
    std::promise<void> running, dropped;
    auto pool = std::make_shared<SmartThreadPool>(1);
    auto note = [&](Value value) { began.push_back(value.number()); };
    for (int i = 0; i < 5; ++i) pool->QueueUserWorkItem(note, i);
    pool->QueueUserWorkItem([](Value) { throw Error("expected"); }, {});
    pool->QueueUserWorkItem(
        [&, free = dropped.get_future().share()](Value value) {
            running.set_value();
            free.wait();
            note(value);
        },
        5);
    running.get_future().wait();
    std::shared_ptr<void> tellsItsEnd(nullptr, [&](void*) { dropped.set_value(); });
    pool->QueueUserWorkItem([note, held = std::move(tellsItsEnd)](Value value) { note(value); }, 6);
    pool->Abort();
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
    auto pool = std::make_shared<SmartThreadPool>(4);
    std::string first;
    for (int i = 0; i < 1000; ++i) {
        pool->QueueUserWorkItem({receiver, &Receiver::Take}, i % 10);
        if (i < 900) first += std::to_string(i % 10);
    }
    while (receiver->heard.size() < first.size()) Frame();
    pool->Abort();
    RunFor(1);
    EXPECT_EQ(receiver->heard, first);
    Stop();
}

TEST(SafeDictionaryThreads, ShareIt) {
    Common::SafeDictionary<std::string, int> map(-1);
    std::vector<std::thread> threads;
    for (int t = 0; t < 4; ++t)
        threads.emplace_back([&, t] {
            for (int i = 0; i < 1000; ++i) {
                map.Set(std::to_string(i * 4 + t), i);
                map.Remove(std::to_string(i * 4 + t - 4));
            }
        });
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
    std::vector<int> array(11, -1);
    numbers.CopyTo(array, 1);
    EXPECT_EQ(array, (std::vector{-1, 0, 0, 1, 1, 2, 2, 3, 3, 4, 4}));
    EXPECT_THROW(numbers.CopyTo(array, 2), Error);
    EXPECT_THROW(numbers.ForEach([&](int) { numbers.Reverse(); }), Error);
}

TEST(PriorityQueue, GivesTheSmallest) {
    PriorityQueue<int> queue;
    EXPECT_THROW(queue.Dequeue(), Error);
    queue.Enqueue(5);
    queue.Enqueue(1);
    EXPECT_EQ(queue.ToString(), "1 5 count = 2");
    auto core = std::make_shared<RandomCore>(1u);
    for (int i = 0; i < 200; ++i) {
        queue.Enqueue(Draw::RangedRandom(core, 0, 50));
        EXPECT_TRUE(queue.IsConsistent());
    }
    for (int last = 0; queue.Count(); last = queue.Dequeue()) EXPECT_LE(last, queue.Peek());
}

// ---- geometry ------------------------------------------------------------------------------------------------------------------

TEST(MathUtil, SegmentsAndOutlines) {
    struct {
        Vector2 a1, a2, b1, b2;
        bool cross;
        Vector2 at;
    } cases[] = {
        {{0, 0}, {2, 2}, {0, 2}, {2, 0}, true, {1, 1}},
        {{0, 0}, {2, 2}, {2, 2}, {3, 0}, false, {0, 0}},                // a common end
        {{0, 0}, {2, 2}, {1, 0}, {3, 2}, false, {0, 0}},                // parallel
        {{0, 0}, {1000, 0}, {500, -250}, {500, 250}, true, {500, 0}},   // products beyond 32 bits
        {{0, 0}, {0.5f, 0}, {-0.2f, -0.5f}, {-0.2f, 0.5f}, false, {}},  // all sides below 1
    };
    for (auto& c : cases) {
        Vector2 at;
        EXPECT_EQ(Vector2Extension::Intersects(c.a1, c.a2, c.b1, c.b2, at), c.cross);
        if (c.cross) {
            EXPECT_EQ(at, c.at);
        }
    }
    EXPECT_EQ(Vector2Extension::__GetCross({0, 0}, {1, 0}, {0, 0.5f}), 0);
    EXPECT_EQ(Vector2Extension::Rotate({1, 0}, 90), Vector2(0, 1));

    List<Vector2> square{{0, 0}, {1, 0}, {1, 1}, {0, 1}}, clockwise(square.rbegin(), square.rend());
    EXPECT_TRUE(Common::MathUtil::IsConvexCCW(square));
    EXPECT_FALSE(Common::MathUtil::IsConvexCCW(clockwise));
    for (auto& outline : {square, clockwise}) {
        EXPECT_TRUE(Common::MathUtil::IsInConvex({0.5f, 0.5f}, outline));
        for (Vector2 outside : {Vector2(2, 0.5f), Vector2(0, 5), Vector2(-1, 0.5f), Vector2(0.5f, 1.5f)})
            EXPECT_FALSE(Common::MathUtil::IsInConvex(outside, outline));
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
    EXPECT_EQ(object->transform->localScale(), Vector3(2, 1, 1));  // nobody waits for the pulse

    button->onTouch = [&](int id) { done += id; };
    button->OnTouched();
    RunFor(0.08);
    EXPECT_EQ(object->transform->localScale(), Vector3(2.4f, 2.4f, 2.4f));
    button->OnTouched();  // begins anew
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
