// Whole roads to a win and to a loss are in tests/touches/.
#include "engine/data/text.h"
#include "engine/draw/output/picture.h"
#include "minigames/games/action/pembrovi/PembroviEnter.h"
#include "minigames/games/action/pembrovi/ScrollRectBase.h"
#include "minigames/games/action/pembrovi/SoundManager.h"
#include "minigames/games/action/pembrovi/UIManager.h"
#include "minigames/games/action/pembrovi/Water.h"
#include "tests/minigames/games/GameTest.h"

using namespace DezoroRevo::Pembrovi;
using Manager::EventManager;
using testing::Each;
using testing::Le;

class PembroviTest : public GameTest {
protected:
    static int Playing() {
        return int(
            std::ranges::count_if(SoundManager::Instance()->soundAudioSourceList, [](auto& s) { return s->AudioSource->isPlaying(); }));
    }
};

// ---- the level -------------------------------------------------------------------------------------------------------------------

TEST_F(PembroviTest, FewFishAreFastOrTimid) {
    auto sea = FishControll::Instance();
    auto kind = std::make_shared<CsvFish>(CsvFish{.fishID = "7", .name = "eel", .initValue = 10, .speed = 4});
    DataManager::Instance()->fishList = {kind};
    for (auto [count, most] : {std::pair{19, 1}, {20, 2}, {100, 6}}) {
        auto scene = std::make_shared<CsvFishScene>();
        scene->upFish = {7, count - 1, 7, 1};
        scene->downFish = {7, 50};  // a single pair counts for nothing
        sea->CreateFishScene(scene);
        EXPECT_EQ(sea->_sceneData._maxFishCount, count);
        int fast = 0, timid = 0, all = 0;
        for (; auto fish = sea->GetUpFishEntity(); ++all) {
            fast += fish->speed == 6;
            timid += fish->isAuto;
            EXPECT_EQ(fish->initValue, fish->speed == 6 || fish->isAuto ? 15 : 10);
            const bool flees = std::exchange(fish->isAuto, false);  // as while it flees
            EXPECT_EQ(fish->copyEntity()->isAuto, flees) << "eaten then, it comes back";
        }
        EXPECT_EQ(all, count);
        EXPECT_THAT((std::array{fast, timid}), Each(Le(most)));
    }
}

// Out of a pause, with a fish in the player's mouth and another that bites.
TEST_F(PembroviTest, AResetBeginsAnew) {
    tq::NativeHost host("Pembrovi", 1);
    host.RunFor(1);
    auto level = PembroviEnter::Instance()->_levelEnter;
    auto swimming = FishControll::Instance()->fishArmatures();
    for (auto& fish : swimming) fish->PlayDieAction(level->_mainFish);
    swimming[0]->Play("attack_1", 1);
    level->_enemyArmature = swimming[0];
    host.entry->Pause();
    host.RunFor(0.5);
    host.entry->Reset();
    host.RunFor(1);
    EXPECT_EQ(host.entry->State(), tq::GAME_STATE::PLAYING);
    EXPECT_EQ(Playing(), 1) << "the music of before";
    EXPECT_GT(FishControll::Instance()->fishArmatures().count(), 10);
    for (auto& fish : FishControll::Instance()->fishArmatures()) {
        EXPECT_FALSE(fish->_eatFish);
        EXPECT_EQ(fish->_palyAction, "stand");
    }
}

TEST_F(PembroviTest, AfterALevelThatHasBeenDestroyedTheNextHasItsFish) {
    for (int level : {1, 2}) {
        tq::NativeHost host("Pembrovi", level);
        host.RunFor(1);
        EXPECT_GT(FishControll::Instance()->fishArmatures().count(), 10);
        DestroyNow(host.entry->gameObj);
    }
}

TEST_F(PembroviTest, AFishThatIsFrightenedAtTheSideStaysInTheSea) {
    tq::NativeHost host("Pembrovi", 1);
    host.RunFor(1);
    auto level = PembroviEnter::Instance()->_levelEnter;
    auto fish = FishControll::Instance()->fishArmatures()[0];
    for (auto& wall : {level->leftColider, level->rightColider}) {
        const float side = wall->transform->position().x;
        fish->transform->position({side, 0, 0});
        host.RunFor(0.1);
        level->_mainFish->_isForward = !fish->_isForward;
        fish->ChangeRoation(level->_mainFish);
        host.RunFor(3);
        EXPECT_LT(std::fabs(fish->transform->position().x), std::fabs(side));
    }
}

TEST_F(PembroviTest, TheHostEndsAlsoThePauseOfItsOwnButton) {
    tq::NativeHost host("Pembrovi", 1);
    host.Touches("0.5 tap BtnItem\n2 tap BtnItem");
    host.RunFor(1);
    EXPECT_EQ(host.entry->State(), tq::GAME_STATE::PAUSE);
    host.entry->Resume();
    host.RunFor(2);
    EXPECT_EQ(host.entry->State(), tq::GAME_STATE::PAUSE) << "the next press pauses again";
}

TEST_F(PembroviTest, ABiteUnderWayBringsNoSecondResult) {
    for (bool won : {true, false}) {
        Restart();
        tq::NativeHost host("Pembrovi", 1);
        host.RunFor(1);
        auto bigger = FishControll::Instance()->fishArmatures()[0];
        bigger->fishEntity->initValue = 1000;
        bigger->moveSpeed = 0;
        bigger->transform->position(PembroviEnter::Instance()->_levelEnter->_mainFish->transform->position());
        host.RunFor(0.6);
        EXPECT_EQ(bigger->_palyAction, "attack_2") << "it swallows the player";
        won ? PembroviEnter::Instance()->Win() : host.entry->Fail();
        host.RunFor(3);
        EXPECT_THAT(host.results, ElementsAre(won ? "Finish [true, 100]" : "Finish [false, 51]"));
    }
}

TEST_F(PembroviTest, AThirtyFirstSoundIsRefused) {
    tq::NativeHost host("Pembrovi", 1);
    host.RunFor(0.1);
    for (int i = Playing(); i < 31; ++i) SoundManager::Instance()->PlayAssetBundleSound("loseMusic");
    EXPECT_THAT(std::exchange(errors, {}), ElementsAre("play : loseMusic"));
    host.Close();
    EXPECT_FALSE(SoundManager::Instance()->IsPlaying("reefMusic"));
}

// ---- the bus and the views -------------------------------------------------------------------------------------------------------

TEST_F(PembroviTest, EventsComeAnUpdateLaterInTheirOrder) {
    auto bus = EventManager::Instance();
    std::vector<std::string> heard;
    const EventManager::Handler first([&](Common::EventBase e) { heard.push_back(e.EventName + e.EventData.text()); });
    const EventManager::Handler second([&](Common::EventBase) { throw Error("no"); });
    bus->AddListener("tide", second);
    for (int twice = 0; twice < 2; ++twice) bus->AddListener("tide", first);

    bus->DispatchEvent("tide", std::string(" in"));
    bus->DispatchEvent("tide", std::string(" out"));
    Frame();
    EXPECT_THAT(heard, IsEmpty());
    Frame();
    EXPECT_THAT(std::exchange(heard, {}), ElementsAre("tide in", "tide out"));
    EXPECT_THAT(std::exchange(errors, {}), ElementsAre("tide: no", "tide: no"));

    bus->DispatchEvent(Common::EventBase("tide"), true);  // removes all that listened
    RunFor(0.1);
    EXPECT_THAT(heard, IsEmpty());
    EXPECT_FALSE(bus->HasEvent("tide", first));
    bus->DispatchEvent(" ");
    EXPECT_THAT(std::exchange(errors, {}), ElementsAre("eventEventName"));
}

struct Bag : Component, Interface::IBaseView {
    static inline std::string calls;
    void Init() override { calls += "Init "; }
    bool IsShow() override { return true; }
    void Load() override { calls += "Load "; }
    void Hide() override { calls += "Hide "; }
    void Show() override { calls += "Show "; }
    void SubscribeEvents() override { calls += "Subscribe "; }
    void UnSubscribeEvents() override { calls += "Unsubscribe "; }
};
DESCRIBE(Bag, Component) {}

TEST_F(PembroviTest, ViewsAreLoadedShownHiddenAndClosed) {
    struct OneFile : AssetSource {
        std::optional<std::string> Read(const std::string& path) override {
            return path == "assets/shop/ui/bag.prefab" ? std::optional("{\"name\": \"Bag\", \"Bag\": {}}") : std::nullopt;
        }
        std::vector<std::string> Files(const std::string&) override { return {}; }
    };
    const auto source = std::make_shared<OneFile>();
    AddAssetSource(source);
    auto views = Manager::UIManager::Instance();
    auto after = [&](const std::string& event, const EventArgs::BaseEventArgs& arguments) {
        EventManager::Instance()->DispatchEvent(event, arguments);
        RunFor(0.1);
        return std::exchange(Bag::calls, "");
    };
    const EventArgs::ShowViewEventArgs show(UIRootLayer::HUD, "bag", "shop");
    auto close = [](bool forGood) { return EventArgs::CloseViewEventArgs(UIRootLayer::HUD, "bag", forGood); };
    EXPECT_EQ(after("Lobby_ShowGo", show), "Load Init Subscribe Show ");
    EXPECT_EQ(after("Lobby_CloseDialog", close(false)), "Unsubscribe Hide ");
    EXPECT_EQ(after("Lobby_ShowGo", show), "Load Init Subscribe Show ");
    EXPECT_EQ(after("Lobby_CloseDialog", close(true)), "Unsubscribe Hide ");
    EXPECT_THAT(views->uiLists, IsEmpty());
    EXPECT_FALSE(Find("Bag(Clone)"));
    RemoveAssetSource(source);
}

TEST_F(PembroviTest, AReleasedDragChoosesItsPage) {
    const struct {
        int from;
        float scrolled, speed;
        List<bool> locks;
        int page;
    } cases[] = {
        {0, 0.74f, 5, {}, 2},                            // slow: the page that is in view,
        {1, 0.74f, 5, {false, false, true, false}, 1},   // unless it is locked
        {1, 0.3f, -25, {}, 2},                           // a fling to the left goes on by one,
        {1, 0.3f, -25, {false, false, true, false}, 3},  // over the locked ones
        {3, 1, -25, {false, false, true, false}, 3},
        {0, 0, 25, {}, 0},
    };
    for (auto& c : cases) {
        auto view = CreateObject("View")->AddComponent<Common::ScrollRectBase>();
        view->Whole_Count = 4;
        view->Whole_PerOne = 100;
        view->AllWidth = 300;
        view->currentPage = c.from;
        view->scrollpercent = c.scrolled;
        view->speed = c.speed;
        view->SetLocks(c.locks);
        PointerEvent release;
        view->OnEndDragWhole(release);
        EXPECT_EQ(view->currentPage, c.page) << c.scrolled << " " << c.speed;
        EXPECT_NEAR(view->scrollendpos, float(c.page) / 3, 1e-6f);
    }
}

// The inner view goes up and down, the outer one sideways.
TEST_F(PembroviTest, ADragGoesToOneOfTwoScrollViews) {
    auto view = [](const char* name) {
        auto made = CreateObject(name)->AddComponent<Common::ScrollRectBase>();
        made->content = CreateObject("Content", made->transform)->AddComponent<RectTransform>();
        return made;
    };
    auto outer = view("Outer"), inner = view("Inner");
    auto control = inner->object->AddComponent<Common::MainUIScrollRectInsideCtrl>();
    control->anotherScrollRect = outer;
    for (auto [way, goesOut] : {std::pair{Vector2(9, 2), true}, {Vector2(2, -9), false}, {Vector2(), false}}) {
        PointerEvent event;
        event.delta = way;
        control->OnBeginDrag(event);
        control->OnDrag(event);
        EXPECT_EQ(outer->enabled(), goesOut);
        EXPECT_EQ(inner->enabled(), !goesOut);
        control->OnEndDrag(event);
        EXPECT_TRUE(outer->enabled() && inner->enabled());
    }

    const int usual = EventSystem::current()->dragThreshold;
    auto drags = CreateObject("Drags")->AddComponent<Common::EventSystemCtrl>();
    Frame();
    for (int twice = 0; twice < 2; ++twice) drags->SetDragEnable(false);
    EXPECT_EQ(EventSystem::current()->dragThreshold, INT32_MAX);
    DestroyNow(drags->object);
    EXPECT_EQ(EventSystem::current()->dragThreshold, usual);
}

TEST_F(PembroviTest, PoolsTakeBackWhatIsTheirs) {
    auto sea = CreateObject("Sea")->transform;
    auto pool = CreateObject("Pool")->AddComponent<Utilities::ObjectPool>();
    pool->prefab = CreateObject("Shell");
    Utilities::SceneObjectPool queue(pool->transform);
    queue.SetTarget(pool->prefab);
    auto first = pool->GetObject(sea), second = pool->GetObject(sea);
    auto third = queue.GetObject(sea), fourth = queue.GetObject(sea);
    for (int twice = 0; twice < 2; ++twice) {
        for (auto& shell : {first, second}) pool->ReturnObject(shell);
        for (auto& shell : {third, fourth}) queue.ReturnObject(shell);
    }
    EXPECT_EQ(queue.GetCount(), 2);
    EXPECT_EQ(pool->GetObject(sea), second) << "the last";
    EXPECT_EQ(queue.GetObject(sea), third) << "the first";
    pool->ReturnObject(third);
    EXPECT_TRUE(third->dying()) << "not its own";
}

// ---- looks and small functions ---------------------------------------------------------------------------------------------------

TEST_F(PembroviTest, ADropMakesARingThatComesToRest) {
    auto object = CreateObject("Pond");
    object->AddComponent<MeshRenderer>();
    auto water = object->AddComponent<Water>();
    water->m_texWidth = water->m_texHeight = 17;
    water->f = false;  // the passes come by hand
    Frame();
    water->PopWater();
    water->ThreadWave();
    auto height = [&](int i, int j) { return water->waveA()[size_t(j * 17 + i)]; };
    EXPECT_FLOAT_EQ(height(10, 8), 0.75f * 0.975f) << "three of its neighbours were up";
    EXPECT_FLOAT_EQ(height(10, 8), height(8, 6));
    EXPECT_EQ(height(12, 8), 0);
    EXPECT_EQ(water->allColor()[0], Color::clear) << "the border";
    EXPECT_EQ(water->allColor()[17 * 14 + 14], Color(0.5f, 0.5f, 0));
    for (int pass = 0; pass < 3000; ++pass) water->ThreadWave();
    EXPECT_THAT(water->waveA(), Each(0));
}

TEST_F(PembroviTest, AWaveSpreadsWhereTheFingerWas) {
    auto wave = CreateObject("Camera")->AddComponent<RipperPostEffect>();
    wave->shader = Shader::Declare("Wave");
    auto reach = [&] {
        auto picture = RenderTexture::Create(4, 4);
        wave->OnRenderImage(picture, picture);
        return wave->_material->GetFloat("_curWaveDis");
    };
    Input::FeedTouch(0, TouchPhase::Began, {540, 480});
    RunFor(1);
    EXPECT_NEAR(reach(), 0, 0.01f);
    Input::FeedTouch(0, TouchPhase::Ended, {540, 480});
    RunFor(1);
    EXPECT_NEAR(reach(), 0.3f, 0.01f);
    EXPECT_EQ(wave->_material->GetVector("_startPos"), Vector4(0.5f, 0.25f, 0, 0));
}

TEST_F(PembroviTest, AFlipBookTurnsTenPagesASecond) {
    auto object = CreateObject("Surface");
    object->AddComponent<MeshRenderer>();
    auto book = object->AddComponent<Ef_WaterWave>();
    book->textures = {Texture::Create(1, 1), Texture::Create(1, 1), Texture::Create(1, 1)};
    RunFor(0.05);
    for (int page : {0, 1, 2, 0}) {
        EXPECT_EQ(book->_material->mainTexture(), book->textures[size_t(page)]);
        RunFor(0.1);
    }
}

TEST_F(PembroviTest, AnEffectGoesWithItsLastParticle) {
    for (bool stays : {false, true}) {
        auto object = CreateObject("Foam");
        auto foam = object->AddComponent<ParticleSystem>();
        foam->loop = false;
        foam->duration = 0.2f;
        foam->startLifetime = 0.5f;
        foam->Play();
        object->AddComponent<EffectEnd>()->onlyDeactivate = stays;
        RunFor(0.55);
        EXPECT_TRUE(object && object->active());
        RunFor(1);
        EXPECT_EQ(bool(object), stays);
        EXPECT_FALSE(object && object->active());
    }
}

TEST_F(PembroviTest, TextsForPeople) {
    using U = Utilities::Utilities;
    const std::pair<std::string, std::string> cases[] = {
        {U::FormatMoneyCount(99'999), "99999"},
        {U::FormatMoneyCount(100'000), "10万"},
        {U::FormatMoneyCount(123'456), "12.35万"},
        {U::FormatMoneyCount(12'345'678), "1234万"},
        {U::FormatMoneyCount(1'234'000'000), "12.34亿"},
        {U::FormatMoneyCount(2'100'000'000), ""},
        {U::FormatSecondsToString(3723), "01:02:03"},
        {U::FormatMinuteToString(3723, false), "1小时"},
        {U::FormatMinuteToString(62, false), "01:02"},
        {U::FormatSecondsToHours(62), "1分钟2秒"},
        {U::FormatSeconds(U::getCurrentTime() + 90, "{0}{1}"), "1 分钟"},
        {U::getShortStringBySeconds(U::getCurrentTime() - 60), "刚刚"},
        {U::getShortStringBySeconds(U::getCurrentTime() - 7300), "<color=#F9A012>2</color>小时前"},
    };
    for (auto& [text, wanted] : cases) EXPECT_EQ(text, wanted);
    for (auto* good : {"13012345678", "12912345678", "1356123456789"}) EXPECT_TRUE(U::IsPhoneNumberValid(good)) << good;
    for (auto* bad : {"", "1301234567", "19912345678", "23012345678", "1391234567890"}) EXPECT_FALSE(U::IsPhoneNumberValid(bad)) << bad;
    EXPECT_TRUE(U::IsUserNameValid("nemo_1"));
    for (auto* bad : {"nemo", "1nemo", "nemo-1"}) EXPECT_FALSE(U::IsUserNameValid(bad)) << bad;
    EXPECT_NEAR(U::DistanceInMeters(0, 0, 0, 180), Pi / 2 * 12745595, 10);
}
