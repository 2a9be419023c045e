// The component framework, through two copies of it: a newer and an old one.
#include "engine/device/app.h"
#include "engine/draw/particles.h"
#include "engine/ui/graphic.h"
#include "engine/ui/pointer.h"
#include "minigames/host/base/LuaBase.h"
#include "minigames/kits/component/DelegateMgr.h"
#include "minigames/kits/component/FpsMgr.h"
#include "minigames/kits/component/Pools.h"
#include "minigames/kits/component/TrelmPoolMgr.h"
#include "minigames/kits/component/shell/Boot.h"
#include "minigames/kits/component/shell/Enter.h"
#include "minigames/kits/component/shell/Helpers.h"
#include "minigames/kits/component/shell/Localize.h"
#include "minigames/kits/component/shell/Managers.h"
#include "minigames/kits/component/shell/ProgressMgr.h"
#include "minigames/kits/component/shell/Tutorial.h"
#include "tests/minigames/EngineTest.h"

using namespace trelm;

namespace Newer {
extern Copy game;
using TrelmGame = HubOf<game>;
Copy game(TrelmGame::Facts(), {.space = "Newer",
                               .carries = {{classOf<VfxMgr>, "VfxMgr"}},
                               .underHubOnly = true,
                               .languages = {"zh", "en", "en", "en"},
                               .caretIsComma = true});

class NewerEnter : public EnterOf<NewerEnter, game> {};
class ProgressMgr : public trelm::ProgressMgr {
    Routine GenLevel() override {
        EngineTest::heard.push_back("built");
        co_return;
    }
    Routine InitLevel() override { co_return; }
};
}

namespace Older {
extern Copy game;
using TrelmGame = HubOf<game>;
Copy game(TrelmGame::Facts(), {.space = "Older",
                               .carries = {{classOf<TrelmGameEntry>, "Entry"}, {classOf<TrelmGameEntryGenFromPrefab>, "Gen"}},
                               .old = true,
                               .poolsWaitForTemplates = true});
}

DESCRIBE(Newer::NewerEnter, trelm::Enter) {}
DESCRIBE(Newer::ProgressMgr, trelm::ProgressMgr) {}

namespace {

class ComponentKit : public EngineTest {
protected:
    static std::string NewerRoot(const std::string& more) {
        return R"({"Newer.Sorvil.TrelmGame": {}, "Newer.TrelmGameEntry": {}, "Newer.TrelmGameEntryGenFromPrefab": {}, )" + more + "}";
    }
    static Ref<SceneObject> StartNewer(const std::string& more = R"("Newer.Sorvil.TrelmPoolMgr": {})") {
        auto root = Build(NewerRoot(more));
        Frames(3);
        return root;
    }
    static Ref<SceneObject> BuildOlder(const std::string& pools = "") {
        return Build(R"({"Older.Sorvil.TrelmGame": {}, "Older.Entry": {}, "Older.Gen": {},
            "Older.Sorvil.TrelmPoolMgr": {"poolRefer": {"Older.Refer.TrelmReferSo": {"list": [)" +
                     pools + "]}}}}");
    }
};

}

TEST_F(ComponentKit, CopiesAndOpeningsShareNoState) {
    for (int opening = 0; opening < 2; ++opening) {
        const auto newer = StartNewer();
        EXPECT_EQ(Newer::TrelmGame::GetMgrByName("DelegateMgr")->name(), "1:DelegateMgr");
        Newer::TrelmGame::SubAcion(Newer::game.hub, Say("newer"), "event");
        Newer::TrelmGame::WarmPool("thing", ParseTemplate("{}", "test"));
        EXPECT_FALSE(Older::TrelmGame::IsInited() || Older::TrelmGame::GetMgr<DelegateMgr>());

        const auto older = BuildOlder();
        Older::TrelmGame::RegisterOnAsyncInited(Say("older starts"));
        EXPECT_THAT(Heard(), IsEmpty());
        Frames(3);
        Older::TrelmGame::FireAction("event");
        EXPECT_FALSE(Older::TrelmGame::PoolObject("thing"));
        EXPECT_THAT(Errors(), ElementsAre("no pool : thing"));
        DestroyNow(older);
        Newer::TrelmGame::FireAction("event");
        EXPECT_THAT(Heard(), ElementsAre("older starts", "newer"));
        DestroyNow(newer);
        EXPECT_FALSE(Newer::TrelmGame::IsInited() || Newer::TrelmGame::Instance());

        const auto closedEarly = BuildOlder();
        Older::TrelmGame::RegisterOnAsyncInited(Say("never"));
        DestroyNow(closedEarly);
    }
}

TEST_F(ComponentKit, AnOldCopyWaitsForTheTemplatesOfItsPools) {
    Callback<void(Ref<Object>)> answer;
    tq::MiniGameBase::LoadMgr::Instance()->Create([&](std::string, Callback<void(Ref<Object>)> reply) { answer = reply; });
    BuildOlder(
        R"({"name": "ball", "guild": "1", "notRealRefer": true, "assetBundlePath": "a"}, {"name": "skipped", "notRealRefer": true})");
    Frames(5);
    EXPECT_FALSE(Older::game.IsInited);
    answer(ParseTemplate("{}", "test"));
    Frames(4);
    EXPECT_TRUE(Older::game.IsInited && Older::TrelmGame::PoolObject("ball"));
}

TEST_F(ComponentKit, AnOldHubsFrameEventsAreStatic) {
    const auto hub = BuildOlder();
    const Field* event = Older::game.hub->type().FindField("onUpdate");
    ASSERT_TRUE(event->flags & Field::Static);
    static_cast<Event<>*>(event->Address(nullptr))->Add(Say("frame"));
    Frames(1);
    DestroyNow(hub);
    BuildOlder();
    Frames(1);
    EXPECT_THAT(Heard(), ElementsAre("frame"));
}

TEST_F(ComponentKit, TheBusKeepsActionsAsItsGenerationDoes) {
    StartNewer();
    BuildOlder();
    Frames(3);
    for (Copy* copy : {&Newer::game, &Older::game}) {
        const auto bus = copy->GetMgr<DelegateMgr>();
        const auto listener = copy->GetMgr<TrelmPoolMgr>();
        const auto a = Say("a"), b = Say("b");
        bus->SubAcion(listener, a, " key ");
        bus->SubAcion(listener, b, "key", copy->hub);
        bus->Sub<int>(listener, [](int n) { heard.push_back(std::to_string(n)); });
        bus->Sub<int>(listener, [](int) { heard.push_back("second"); });
        bus->FireAction("key", listener);
        bus->FireAction("Int32");
        bus->FireAction("key");
        bus->UnSubAction(listener, a, "key");
        bus->FireAction("key");
        EXPECT_TRUE(bus->FireAsync(7) && !bus->FireAsync(8, "other"));
        DestroyNow(listener);
        bus->FireAction("key");
        bus->Fire(9);
        EXPECT_EQ(Heard(), (copy->old ? Texts{"a", "7"} : Texts{"a", "b", "b", "7"}));
    }
}

TEST_F(ComponentKit, WhoComesBackToAnEventHasItsOldPlace) {
    StartNewer();
    const auto bus = Newer::TrelmGame::GetMgr<DelegateMgr>();
    const auto first = Newer::TrelmGame::GetMgr<TrelmPoolMgr>();
    const auto a = Say("a");
    bus->SubAcion(first, a, "key");
    bus->SubAcion(Newer::game.hub, Say("b"), "key");
    bus->UnSubAction(first, a, "key");
    bus->FireAction("key");
    bus->SubAcion(first, a, "key");
    bus->FireAction("key");
    bus->UnSubAction(first, a, "key");
    DestroyNow(first);
    bus->FireAction("key");
    EXPECT_THAT(Heard(), ElementsAre("b", "a", "b", "b"));
}

TEST_F(ComponentKit, APoolHandsOutInTurnAndPassesOverTheDestroyed) {
    using Game = Newer::TrelmGame;
    StartNewer();
    Game::WarmPool("p", ParseTemplate("{}", "test"));
    const auto first = Game::PoolObject("p"), second = Game::PoolObject("p"), third = Game::PoolObject("p");
    EXPECT_TRUE(second.id() < first.id() && first.id() < third.id());
    Game::ReturnObject(first, false);
    Game::ReturnObject(third);
    EXPECT_EQ(Game::PoolObject("p"), third);
    const auto stranger = CreateObject("stranger");
    Game::ReturnObject(stranger);
    EXPECT_TRUE(stranger->dying());
    EXPECT_THAT(Logged(LogLevel::Warning), ElementsAre("No pool contains the object: stranger"));

    TrelmObjectPool<int> numbers([n = 0]() mutable { return n++; }, 2);
    EXPECT_THAT((List<int>{numbers.GetItem(), numbers.GetItem(), numbers.GetItem()}), ElementsAre(1, 0, 2));
    numbers.ReleaseItem(0);
    numbers.ReleaseItem(0);
    EXPECT_THAT(Logged(LogLevel::Warning), ElementsAre("This object pool does not contain the item provided: 0"));
    EXPECT_TRUE(numbers.GetItem() == 0 && numbers.CountUsedItems() == 3);
    numbers.ReleaseItem(1);
    numbers.Dispose();
    EXPECT_EQ(numbers.CountUsedItems(), 0);
    EXPECT_THAT(Logged(LogLevel::Warning), ElementsAre("This object pool does not contain the item provided: 1"));
}

TEST_F(ComponentKit, AnEffectIsLentAsNewAndTakenFromNoNextOwner) {
    using Game = Newer::TrelmGame;
    StartNewer(R"("Newer.Sorvil.TrelmPoolMgr": {}, "Newer.VfxMgr": {})");
    Game::WarmPool("spark", ParseTemplate(R"({"scale": [2, 2, 2], "ParticleSystem": {}})", "test"), 1);
    const auto effects = Game::GetMgr<VfxMgr>();
    const auto spark = effects->PlayVfxForAWhile("spark", 0.5f, {}, {}, Vector3::one * 5);
    EXPECT_EQ(spark->transform->localScale(), Vector3::one * 5);
    RunFor(0.1);
    Game::ReturnObject(spark->object);
    EXPECT_EQ(effects->PlayVfxForAWhile("spark", 2, {}), spark);
    EXPECT_EQ(spark->time(), 0);
    EXPECT_EQ(spark->transform->localScale(), Vector3::one * 2);
    RunFor(1);
    EXPECT_NE(Game::GetMgr<TrelmPoolMgr>()->LoanOf(spark->object), 0);
    RunFor(1.2);
    EXPECT_EQ(Game::GetMgr<TrelmPoolMgr>()->LoanOf(spark->object), 0);
}

TEST_F(ComponentKit, TheEntryResetsInPlaceOnlyWhereTheGameAllowsIt) {
    const auto entry = Newer::NewerEnter::Instance();
    const auto root = ParseTemplate(NewerRoot(R"("Newer.ProgressMgr": {})"), "test");
    entry->Open(
        4, [&](std::string, Callback<void(Ref<Object>)> reply) { reply(root); },
        [](std::string name, Value v) { heard.push_back(name + v.text()); });
    auto playAnd = [&](void (trelm::ProgressMgr::*end)()) {
        Frames(12);
        EXPECT_EQ(entry->State(), tq::GAME_STATE::PLAYING);
        (*Newer::TrelmGame::GetMgr<Newer::ProgressMgr>().*end)();
        Frames(1);
        const auto hub = Newer::game.hub;
        entry->Reset();
        return bool(hub);
    };
    EXPECT_TRUE(playAnd(&trelm::ProgressMgr::FireFailRun));
    EXPECT_FALSE(playAnd(&trelm::ProgressMgr::FireWinRun));
    Frames(12);
    EXPECT_EQ(Script("return CS.Newer.Sorvil.TrelmGame.Instance.levelIndex .. CS.Newer.Sorvil.TrelmGame.GetMgrByName('ProgressMgr').state"),
              "4running");
    entry->Fail();
    Newer::TrelmGame::GetMgr<Newer::ProgressMgr>()->FireWinRun();
    Frames(2);
    EXPECT_THAT(Heard(), ElementsAre("built", "Finish[false, 51]", "built", "Finish[true, 51]", "built", "Finish[false, 51]"));
    const auto flow = Newer::TrelmGame::GetMgr<Newer::ProgressMgr>();
    Newer::TrelmGame::SubAcion(Newer::game.hub, Say("left"), "OnDestroy", flow);
    entry->Close();
    EXPECT_THAT(Heard(), ElementsAre("left", "Closenone"));
}

TEST_F(ComponentKit, ScriptsFindTheHubsPaths) {
    const std::string name =
        "local paths = CS.Newer.TrelmGamePath; paths.Instance = nil; return paths.Instance and paths.Instance.gameName";
    const auto without = StartNewer();
    EXPECT_EQ(Script(name), "none");
    EXPECT_THAT(Errors(), ElementsAre("null Assets\\DezoroRevo\\Newer"));
    DestroyNow(without);
    Build(R"({"Newer.Sorvil.TrelmGame": {"TrelmGamePath": {"Newer.TrelmGamePath": {"gameName": "mine"}}}, "Newer.TrelmGameEntry": {}})");
    EXPECT_EQ(Script(name), "mine");
}

TEST_F(ComponentKit, ScriptsFindTheToolsByTheGamesName) {
    StartNewer(R"("Newer.Sorvil.TrelmReferCollection": {"data": [{"key": "me", "sceneObject": "@"}, {"key": "me"}]})");
    EXPECT_EQ(Script("return CS.Newer.MathfHelper.KMFormart2(2500)"), "2,5K");
    EXPECT_EQ(Script("return CS.Older.Sorvil.EncryptHelper.Base64Encode 'abc' .. CS.Newer.HapticType.Success"), "YWJj1");
    EXPECT_EQ(Script("return CS.Newer.ProgressMgr.Instance.name .. CS.Newer.Sorvil.FpsMgr.Instance.name"),
              "(singleton) Newer.ProgressMgr(singleton) Newer.Sorvil.FpsMgr");
    EXPECT_EQ(
        Script("return tostring(CS.Newer.PlayerData.New(true).isCompletedTutorialOne) .. CS.Older.Refer.TrelmReferObject.New('me').name"),
        "trueme");
    EXPECT_EQ(Script(R"(
        local root, bound = CS.Newer.Sorvil.TrelmGame.Instance.object, {}
        root:GetComponent(CS.Newer.Sorvil.TrelmReferCollection):Bind(bound)
        return tostring(bound.me == root))"),
              "true");
}

TEST_F(ComponentKit, LabelsFollowTheLanguage) {
    Device::language(Language::French);
    const auto root = Build(
        NewerRoot(R"("Newer.TrelmLocalizeMgr": {"LanguageCsv": {}}, "children": [{"Text": {}, "Newer.TrelmLocalizer": {"key": "k"}}])"));
    const auto table = New<TextAsset>();
    table->text = "free\r\nkey,zh,en\r\nk,one,a^b\r\nk,two,c\r\nshort,x\r\nn,{0},{0:D2}{1}\r\n";
    const auto texts = root->GetComponent<TrelmLocalizeMgr>();
    const auto label = root->GetComponentInChildren<Text>();
    texts->LanguageCsv->_realRefer = table;
    Frames(3);
    EXPECT_EQ(label->text(), "a,b");
    EXPECT_EQ(texts->GetTranslateFormat("n", {7, "s"}), "07s");
    EXPECT_EQ(texts->GetTranslateFormat("n", {7, {}}), "07") << "a script has left it out";
    texts->ChangeLanguage("zh");
    EXPECT_EQ(label->text(), "one");
    texts->InitFromLua();
    texts->RewriteFromLua("k", "new");
    EXPECT_EQ(texts->GetTranslate("k") + texts->GetTranslate("short"), "newError");
    EXPECT_THAT(Errors(), ElementsAre("get not exist key :short"));
}

TEST_F(ComponentKit, ATutorialJudgesGesturesAndRewindsAFailedRelease) {
    const auto root = StartNewer(R"("children": [{"tag": "MainCamera", "at": [0, 0, -10], "Camera": {}},
        {"Canvas": {}, "Newer.Tutorial.TutorialMgr": {"curTutorial": "@", "popupModule": "@Popup", "arrowModule": "@Arrow", "highlighterModule": "@Light"},
         "Newer.Tutorial.Tutorial": {"tutorialSo": {"Newer.Tutorial.TutorialSo": {"tutorialSteps": [
            {"textInfo": "tap"}, {"textInfo": "hold", "actionType": "DragBegin"}, {"textInfo": "drop", "actionType": "DragEnd"}]}}},
         "children": [{"name": "Popup", "Text": {}, "Newer.Tutorial.TutorialModule_Popup": {"uguiText": "@"}},
                      {"name": "Arrow", "Image": {}, "Newer.Tutorial.TutorialModule_Arrow": {}},
                      {"name": "Light", "Image": {"material": "color:white"}, "Newer.Tutorial.TutorialModule_Highlighter": {"img": "@"}}]}])");
    const auto tutorial = Newer::TrelmGame::GetMgr<TutorialMgr>();
    Newer::game.hub->running = true;
    tutorial->onTutorialFinished = Say("finished");
    tutorial->BeginTutorial();
    auto gesture = [&](float downAt, int frames, float upAt) {
        const auto finger = std::make_shared<PointerEvent>();
        finger->position = {downAt, 960};
        tutorial->OnPointerDown(*finger);
        Frames(frames);
        finger->position.x = upAt;
        tutorial->OnPointerUp(*finger);
        Frames(5);
        return tutorial->popupModule->object->activeSelf() ? tutorial->popupModule->uguiText->text() : "";
    };
    EXPECT_TRUE(tutorial->curStep()->hasPopup() && tutorial->curTutorial->tutorialSteps().count() == 3);
    EXPECT_EQ(gesture(100, 1, 100), "1.tap");
    EXPECT_EQ(gesture(540, 1, 540), "2.hold");
    EXPECT_EQ(gesture(540, 5, 100), "2.hold");
    EXPECT_EQ(gesture(540, 5, 540), "");
    EXPECT_THAT(Heard(), ElementsAre("finished"));

    tutorial->curTutorial->tutorialSo->tutorialSteps.resize(1);
    for (int time = 0; time < 2; ++time) {  // the press that ends it switches the sheet off, which hears of no release
        tutorial->object->SetActive(true);
        tutorial->BeginTutorial();
        Frames(5);
        EXPECT_EQ(tutorial->curState(), "default");
        const auto finger = std::make_shared<PointerEvent>();
        finger->position = {540, 960};
        tutorial->OnPointerDown(*finger);
        EXPECT_THAT(Heard(), ElementsAre("finished"));
    }
}

TEST_F(ComponentKit, TheFrameRateIsSetToldAndPutBack) {
    Time::targetFrameRate(45);
    const auto root = StartNewer(R"("Newer.Sorvil.FpsMgr": {"tarFps": 30, "showFps": true})");
    int told = 0;
    Newer::TrelmGame::GetMgr<DelegateMgr>()->Sub<int>(root, [&](int fps) { told = fps; });
    RunFor(6.5);
    EXPECT_NEAR(told, 10, 1);
    EXPECT_EQ(Time::targetFrameRate(), 30);
    Destroy(root);  // in its place comes another, before it has gone
    const auto next = StartNewer(R"("Newer.Sorvil.FpsMgr": {"tarFps": 60})");
    EXPECT_EQ(Time::targetFrameRate(), 60);
    EXPECT_TRUE(Newer::TrelmGame::Singleton<FpsMgr>());
    DestroyNow(next);
    EXPECT_EQ(Time::targetFrameRate(), 45);
}

TEST_F(ComponentKit, ADescribedMachineWorksOnItsOwnCopy) {
    const auto stored = New<TrelmFsmSo>();
    for (const char* name : {"a", "b", "any"}) stored->AddState(std::make_shared<TrelmFsmState>(name, name));
    stored->stateList[0]->AddTransition(*stored->stateList[1], "first");
    stored->stateList[0]->AddTransition(*stored->stateList[1], "go");
    const auto changes = std::make_shared<int>();
    stored->onIndexChange.Add([changes] { ++*changes; });
    TrelmFsmWrapper wrapper{.disk = true, .so = stored};
    wrapper.Init();
    EXPECT_FALSE(wrapper.trelmFsm->TryFire("first"));
    EXPECT_TRUE(wrapper.trelmFsm->TryFire("go"));
    EXPECT_TRUE(wrapper.so->curIndex == 1 && stored->curIndex == 0);
    EXPECT_EQ(*changes, 2);  // the start and the one transition
    wrapper.onEnter.Add(Say("entered"));
    wrapper.trelmFsm->AddAnyTo(wrapper.so->stateList[0], "home");
    for (bool again : {false, false, true}) wrapper.trelmFsm->FireAny("home", true, again);
    EXPECT_THAT(Heard(), ElementsAre("entered", "entered"));
}

TEST_F(ComponentKit, Helpers) {
    using M = MathfHelper;
    EXPECT_THAT((Texts{M::KMFormart2(1234567), M::KMFormart2Vriant(2500), M::KMFormart0(999), M::KMFormart1(1e6)}),
                ElementsAre("1,23M", "2,5 K", "999", "1000K"));
    EXPECT_EQ(EncryptHelper::AESDecrypt(EncryptHelper::AESEncrypt("a")) + EncryptHelper::DESDecrypt(EncryptHelper::DESEncrypt("b")), "ab");
    EXPECT_EQ(EncryptHelper::AESDecrypt("not Base64!"), "");
    EXPECT_EQ(RandomHelper::WeightRandom(List<int>{2, 4}, std::identity(), -3), 4);
    EXPECT_FALSE(RandomHelper::WeightRandom(List<int>{0, 0}, std::identity(), 0));
    const auto some = RandomHelper::GetRandomList(List<int>{1, 2, 3, 4}, 2, std::identity());
    EXPECT_TRUE(some.count() == 2 && some[0] != some[1]);
    EXPECT_THAT(JsonHelper::FromJsonArr<int>("1;;2|null", ";|"), ElementsAre(1, 2));
    ArrayTraverse::ForEach({2, 2}, [](auto& at) { heard.push_back(Format("{}{}", at[0], at[1])); });
    EXPECT_THAT(Heard(), ElementsAre("00", "10", "01", "11"));

    const auto stack = ToStackPooled(List<int>{1, 2, 3});
    EXPECT_EQ(stack->top(), 3);
    Free(stack);
    EXPECT_THROW(Free(stack), Error);
    EXPECT_TRUE(StackPool<int>::New() == stack && stack->empty());
    const auto array = ToArrayPooled(List<int>{5, 6});
    Free(array);
    EXPECT_TRUE(ArrayPool<int>::New(3) != array && ArrayPool<int>::New(2) == array && array->at(1) == 0);
}
