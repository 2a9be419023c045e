#include "framework/core/GameSchemeProxy.h"
#include "minigames/host/base/EventMessager.h"
#include "minigames/host/base/Timer.h"
#include "minigames/host/language/Language.h"
#include "minigames/host/language/TinyLang.h"
#include "tests/minigames/EngineTest.h"
#include <random>

using namespace tq::MiniGameBase;

namespace {
struct Panels : MonoSingleton<Panels> {
    static constexpr const char* PathInHierarchy = "Root/Panels";
    void OnSingletonInit() override { EngineTest::heard.push_back("init"); }
    void OnDispose() override { EngineTest::heard.push_back("dispose"); }
};
struct Score {
    float score;
    int at = 0;
    float SortScore() const { return score; }
    void HeapIndex(int i) { at = i; }
};
struct Message : MsgBody {};
}
DESCRIBE(Panels, Component) {}

using BaseTest = EngineTest;

TEST_F(BaseTest, OneComponentAtItsPlace) {
    auto one = Panels::Instance();
    EXPECT_EQ(one->transform->parent()->name(), "Root");
    EXPECT_TRUE(Panels::Instance() == one);
    Destroy(one->transform->root()->object);  // with its level, at the end of the frame: the next level has its own
    auto next = Panels::Instance();
    EXPECT_FALSE(next == one);
    Frame();
    EXPECT_TRUE(Panels::Instance() == next);
    Panels::Dispose();
    Frame();
    EXPECT_FALSE(Panels::m_instance);
    EXPECT_THAT(heard, ElementsAre("init", "init", "dispose"));
    Quit();
    EXPECT_FALSE(Panels::Instance());
}

TEST_F(BaseTest, EventsSurviveWhatTheirListenersDo) {
    auto& bus = *EventMessager::Instance();
    std::function<void(const std::string&)> act = [](auto&) {};
    auto listener = [&](const std::string& name) {
        return OnEvent([&, name](int, Value) {
            heard.push_back(name);
            act(name);
        });
    };
    OnEvent a = listener("a"), b = listener("b"), c = listener("c");
    EXPECT_FALSE(bus.Send(7, {}));
    for (auto* l : {&a, &b, &c}) EXPECT_TRUE(bus.Register(7, *l));
    EXPECT_FALSE(bus.Register(7, a));

    act = [&](auto& name) {
        if (name == "a") {
            bus.UnRegister(7, a);
            bus.UnRegister(7, b);
        }
    };
    EXPECT_TRUE(bus.Send(7, {}));
    EXPECT_THAT(heard, ElementsAre("a", "c"));

    heard.clear();  // two that register themselves again are called once each
    bus.Register(7, a);
    act = [&](auto& name) {
        auto& l = name == "a" ? a : c;
        bus.UnRegister(7, l);
        bus.Register(7, l);
    };
    bus.Send(7, {});
    EXPECT_THAT(heard, ElementsAre("c", "a"));

    heard.clear();  // the whole key goes, and one comes back
    act = [&](auto& name) {
        if (name != "b") {
            bus.UnRegister(7);
            bus.Register(7, b);
        }
    };
    bus.Send(7, {});
    EXPECT_THAT(heard, ElementsAre("c", "b"));
    bus.UnRegister(7, b);
    EXPECT_FALSE(bus.Send(7, {}));

    heard.clear();  // all keys go
    bus.Register(7, a);
    bus.Register(7, b);
    act = [&](auto&) { bus.OnRecycled(); };
    bus.Send(7, {});
    EXPECT_THAT(heard, ElementsAre("a"));

    heard.clear();  // one that sends the same event again, and one that fails
    bus.Register(7, a);
    bus.Register(7, b);
    act = [&](auto& name) {
        if (heard.size() == 1) bus.Send(7, {});
        if (name == "b" && heard.size() == 4) {
            bus.UnRegister(7);
            throw Error("broken");
        }
    };
    EXPECT_THROW(bus.Send(7, {}), Error);
    EXPECT_THAT(heard, ElementsAre("a", "a", "b", "b"));
    EXPECT_TRUE(bus.mAllListenerMap.empty());
}

TEST_F(BaseTest, PoolsLendTheLastOneFirst) {
    SimpleObjectPool<Score> pool;
    pool.Count(5);
    auto second = pool.Items[1];
    pool.Count(2);
    pool.Capacity(4);
    EXPECT_EQ(pool.GetDetails(), "Score (Count = 2, Capacity = 4)");
    EXPECT_EQ(pool.Acquire(), second);

    int calls = 0;
    auto counter = [&] { return Callback<int()>([&] { return ++calls; }); };
    auto same = counter();
    EXPECT_EQ(ObjectPool::GetCachedResult(same), 1);
    EXPECT_EQ(ObjectPool::GetCachedResult(same), 1);
    EXPECT_EQ(ObjectPool::GetCachedResult(counter()), 2);
    EXPECT_THAT(Logged(LogLevel::Warning), ElementsAre(HasSubstr("GetCachedResult<int> was previously called on ")));

    auto body = MsgBody::Allocate<Message>(3);
    auto* address = body.get();
    body->Recycle();
    body = nullptr;
    EXPECT_EQ(ObjectPool::Acquire<Message>().get(), address);  // back to the pool of its own kind
}

TEST(BinaryHeapTest, KeepsItsOrderAndTellsThePlaces) {
    std::mt19937 random(1);
    for (auto mode : {BinaryHeapSortMode::kMin, BinaryHeapSortMode::kMax}) {
        BinaryHeap<Score> heap(4, mode);
        std::vector<std::shared_ptr<Score>> in;
        for (int i = 0; i < 500; ++i) {
            if (in.empty() || random() % 3) {
                in.push_back(std::make_shared<Score>(Score{float(random() % 50)}));
                heap.Insert(in.back());
            } else {
                size_t k = random() % in.size();
                if (random() % 2) {
                    heap.RemoveAt(in[k]->at);
                    in.erase(in.begin() + long(k));
                } else {
                    in[k]->score = float(random() % 50);
                    heap.RebuildAtIndex(in[k]->at);
                }
            }
            ASSERT_EQ(heap.mLastChildIndex, int(in.size()));
            for (auto& s : in) ASSERT_EQ(heap.GetElement(s->at), s);
        }
        float sign = mode == BinaryHeapSortMode::kMin ? 1 : -1, last = -1000;
        while (auto s = heap.Pop()) {
            EXPECT_GE(s->score * sign, last);
            last = s->score * sign;
        }
    }
    BinaryHeap<Score> heap(4, BinaryHeapSortMode::kMin);
    heap.Clear();
    for (int i = 0; i < 10; ++i) heap.Insert(std::make_shared<Score>());
    EXPECT_EQ(heap.mArray.size(), 16u);
    EXPECT_THROW(heap.Insert(nullptr), Error);
}

TEST_F(BaseTest, TimersOnTwoClocks) {
    auto timer = Timer::Instance();
    timer->Post2Scale(Say("game"), 0.25f, 2);
    timer->Post2Really(Say("real"), 0.25f);
    Time::timeScale(0);
    Frames(4);
    EXPECT_THAT(heard, ElementsAre("real"));
    Time::timeScale(1);
    Frames(8);
    EXPECT_THAT(heard, ElementsAre("real", "game", "game"));

    heard.clear();
    std::shared_ptr<TimeItem> endless;
    endless = timer->Post2Scale(
        [&] {
            heard.push_back("own");
            if (heard.size() == 2) endless->Cancel();
        },
        -1, -1);
    Frames(5);
    EXPECT_THAT(heard, ElementsAre("own", "own"));  // once a frame, until it stops itself
    auto other = timer->Post2Scale(Say("other"), 0);
    endless->Cancel();  // an old handle stops nobody else's
    Frames(2);
    EXPECT_EQ(Heard().back(), "other");
    EXPECT_TRUE(other->IsRecycled() && !other->callback());

    timer->Post2Really(Say("soon"), Date::Local(Time::wallMilliseconds() + 2900));  // the fraction is dropped
    timer->Post2Really(Say("past"), Date::Local(Time::wallMilliseconds() - 1000));
    Frames(19);
    EXPECT_THAT(Heard(), ElementsAre("past"));
    Frames(2);
    EXPECT_THAT(Heard(), ElementsAre("soon"));
    EXPECT_THAT(Logged(LogLevel::Warning), ElementsAre("Timer Set Pass Time..."));
}

TEST_F(BaseTest, LanguageTables) {
    using tq::Lang::LanguageMgr;
    auto& texts = *LanguageMgr::Instance();
    EXPECT_EQ(texts.Lang("hi"), "");
    texts.Init();
    auto label = [](const std::string& key) {
        return Build(R"({"name": "label", "Text": {}, "tq.Lang.LangText": {"key": ")" + key + "\"}}")->GetComponent<Text>();
    };
    auto early = label("hi"), gone = label("hi");
    DestroyNow(gone->object);
    texts.Parsing("key,English,english,Korean\r\nhi,Hello,no,안녕\r\n\r\nhi,Again,no,no\r\nbye,Bye,no,잘가", "Korean");
    EXPECT_EQ(early->text(), "안녕");
    EXPECT_EQ(label("bye")->text(), "잘가");
    EXPECT_EQ(texts.Lang("none"), "");
    EXPECT_EQ(Script(R"lua(
        local texts, told = CS.tq.Lang.LanguageMgr.Instance
        texts:Parsing("key,English", "English")
        texts:RegisterCB(function() told = texts:Lang "hi" end)
        return told
    )lua"),
              "Hello");

    Dravo::Common::GameSchemeProxy::OnGetLang = [](int id, auto, auto) { return std::optional<std::string>(id == 7 ? "Level" : ""); };
    auto shown =
        Instantiate(ParseTemplate(R"({"name": "t", "Text": {"text": "as made"}, "tq.MiniGameBase.LangToText": {"ID": 7}})", "test"));
    auto kept =
        Instantiate(ParseTemplate(R"({"name": "t", "Text": {"text": "as made"}, "tq.MiniGameBase.LangToText": {"ID": 8}})", "test"));
    Frame();
    EXPECT_EQ(shown->GetComponent<Text>()->text(), "Level");
    EXPECT_EQ(kept->GetComponent<Text>()->text(), "as made");
}

TEST_F(BaseTest, LanguageTablesOfTheGames) {
    using TinyStaticData::TinyLang;
    EXPECT_EQ(TinyLang::Get(5), "");
    EXPECT_THAT(Errors(), ElementsAre("try call Init()  correctly first"));
    Script(R"lua(
        local texts = {}
        Tiny_Data_Mid = {Lang = {ParserText = function(text) texts = {} for id, t in text:gmatch("(%d+),(%a+)") do texts[tonumber(id)] = t end end,
                                 GetLang = function(_, id) return texts[id] or "" end}}
    )lua");
    TinyLang::Init();
    auto early =
        Instantiate(ParseTemplate(R"({"name": "t", "Text": {}, "TinyLocalizationText": {"id": 5}})", "test"))->GetComponent<Text>();
    Frame();
    EXPECT_EQ(early->text(), "");
    early->object->SetActive(false);
    TinyLang::ParserLangText("5,Level");
    Frame();
    EXPECT_EQ(early->text(), "Level");
    // The next game's texts may start before its table is there.
    auto next = Instantiate(ParseTemplate(R"({"name": "t", "Text": {}, "TinyLocalizationText": {"id": 6}})", "test"))->GetComponent<Text>();
    Frame();
    early->text("changed by the game");
    TinyLang::ParserLangText("6,Points");
    EXPECT_EQ(next->text(), "Points");
    EXPECT_EQ(early->text(), "changed by the game");
}
