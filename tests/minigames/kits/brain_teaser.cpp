// The brain-teaser framework's fork, and what it shares with the original: bundles, dispatcher, sounds.
#include "minigames/kits/brain_teaser/fork/Host.h"
#include "minigames/kits/brain_teaser/fork/Managers.h"
#include "minigames/kits/brain_teaser/fork/Screens.h"
#include "tests/minigames/EngineTest.h"

struct Hearer : Component {
    void Hear(int number, std::string text) { EngineTest::heard.push_back(std::to_string(number) + text); }
    void Refuse() { throw Error("no"); }
};
DESCRIBE(Hearer, Component) { METHODS(Hear, Refuse) }

struct Early : Component {  // acts in the next frame, before the managers have their turn
    std::function<void()> act;
    void FixedUpdate() override {
        if (act) std::exchange(act, {})();
    }
};
DESCRIBE(Early, Component) {}

namespace Kulvane::ZrCore {

class BrainTeaser : public EngineTest {
protected:
    static void Loaded(const std::string& name, const std::string& text) {
        auto asset = New<TextAsset>();
        asset->text = text;
        asset->path = BundleLoader::FullPath(name);
        BundleLoader::AddLoadedObject(name, asset);
    }
    static void Wait(double seconds) { RunFor(seconds); }
};

// ---- bundles, found as the original finds them -----------------------------------------------------------------------------------

struct Bundled {
    std::string folder = StartedWith().storage.string() + "/update";
    brainteaser::Differences copy{
        .assetFolder = "Assets/Res",
        .languages = {"None", "zh_cn", "en_us"},
        .usesBundles = true,
        .updateFolder = [this] { return folder; },
        .addTimer = [](float interval, const Callback<void()>& callback) { TimerUtils::Add(interval, 0, callback); },
        .removeTimer = TimerUtils::Remove,
    };
    brainteaser::FileUtils files{copy};
    brainteaser::AssetBundleManager bundles{copy, files};
    brainteaser::ResourceLoad front{copy, files, bundles};

    Bundled() {
        auto write = [&](const std::string& name, const BundleContent& content) {
            front.SaveFile(WriteBundle(content), folder + "/" + name);
        };
        write("ab/hero", {.files = {{"hero.prefab", R"({"name": "Hero"})"}, {"words.txt", "hello"}}, .needs = {}});
        write("ab/art", {.files = {{"more.txt", "art"}}, .needs = {}});
        front.SaveFile(R"({"allAssetBundles": [
            {"bundleName": "ab/hero", "depends": ["ab/art", "ab/none"], "resources": [
                {"ResourceName": "assets/res/hero", "ResourcePath": "hero.prefab"},
                {"ResourceName": "assets/res/ui/words", "ResourcePath": "words.txt"},
                {"ResourceName": "assets/res/hero", "ResourcePath": "words.txt"}]},
            {"bundleName": "ab/art", "resources": [{"ResourceName": "assets/res/more", "ResourcePath": "more.txt"}]}]})",
                       folder + "/assetinfo.json");
        front.InitResourceLoad();
    }
    int Open() const { return Bundle::all().count(); }
};

TEST_F(BrainTeaser, ABundleIsOpenWhileItIsHeld) {
    Bundled game;
    EXPECT_EQ(game.bundles.FindFullName("UI\\Words"), "assets/res/ui/words");
    auto words = game.front.LoadResource<TextAsset>("ui/words"), again = game.front.LoadResource<TextAsset>("UI/Words");
    ASSERT_TRUE(words);
    EXPECT_EQ(words->text, "hello");
    EXPECT_EQ(game.Open(), 2);
    auto hero = game.front.LoadPrefab("hero");
    ASSERT_TRUE(hero);
    game.front.UnloadResource(words);
    game.front.UnloadResource(words);
    Wait(2);
    EXPECT_EQ(game.Open(), 2);  // the hero stands
    DestroyNow(hero);
    EXPECT_EQ(game.Open(), 2);
    Wait(1.5);
    EXPECT_EQ(game.Open(), 0);  // with the one that it needed

    for (auto name : {"first", "second"}) game.front.PreloadResource({"ui/words", "more", "none"}, false, name, Say(name));
    game.front.StopPreloadByName("first");
    for (int i = 0; i < 5000 && heard.empty(); ++i) {  // files are read on another thread
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
        Frames(1);
    }
    EXPECT_THAT(Heard(), ElementsAre("second"));
    game.front.CheckAllAssetBundle();
    Wait(1.5);
    EXPECT_EQ(game.Open(), 0);

    game.front.CurLang(2);
    game.front.ClearLocalAppInfo();
    EXPECT_EQ(game.front.GetLocalAppInfo().curLanguage, 2);
    game.front.SaveFile("{broken", game.folder + "/appinfo.json");
    game.front.ClearLocalAppInfo();
    EXPECT_EQ(game.front.GetResourceLevel(), 10);  // as without the file
    EXPECT_EQ(Errors().size(), 1u);
    EXPECT_THAT(Logged(LogLevel::Info), testing::Contains("repeat filename assets/res/hero"));
}

TEST_F(BrainTeaser, TheForkFindsNoFile) {
    EXPECT_EQ(ResourceLoad.LoadPrefab("hero"), nullptr);
    EXPECT_EQ(ZrGameAssetBundleManager.FindFullName("assets/x"), "assets/x");
    ResourceLoad.PreloadResource({"hero"}, true, "", Say("told"));
    EXPECT_THAT(Heard(), ElementsAre("told"));
    EXPECT_FALSE(ResourceLoad.SaveLocalAppInfo({}));

    ResourceLoad.EnableAssetBundle = false;  // what is asked for lies in the app's package, or nowhere
    for (auto name : {"first", "second"}) ResourceLoad.PreloadResource({"fill", "none"}, false, name, Say(name));
    ResourceLoad.StopPreloadByName("first");
    EXPECT_THAT(Heard(), IsEmpty());
    Wait(0.3);
    EXPECT_THAT(Heard(), ElementsAre("second"));
    ResourceLoad.PreloadResource({"fill"}, false, "first", Say("first"));
    ResourceLoad.PreloadResource({"fill"}, false, "last", [] {  // is told before the others
        heard.push_back("last");
        ResourceLoad.StopPreloadByName("first");
    });
    Wait(0.3);
    EXPECT_THAT(Heard(), ElementsAre("last"));
    ResourceLoad.EnableAssetBundle = true;
}

// ---- managers ----------------------------------------------------------------------------------------------------------------------

TEST_F(BrainTeaser, WorkComesBackToTheMainThread) {
    auto loom = CreateObject("Loom")->AddComponent<LoomManager>();
    std::atomic<int> running = 0, most = 0, done = 0;
    for (int i = 0; i < 20; ++i)
        loom->RunAsync([&] {
            most = std::max(most.load(), ++running);
            std::this_thread::sleep_for(std::chrono::milliseconds(2));
            --running;
            ++done;
        });
    while (done < 20) std::this_thread::yield();
    EXPECT_LE(most, 8);
    loom->QueueOnMainThread([] { throw Error("this one fails"); });
    loom->QueueOnMainThread(Say("now"));
    loom->QueueOnMainThread(Say("later"), 0.45f);
    Frames(1);
    EXPECT_THAT(Heard(), ElementsAre("now"));
    Frames(3);
    EXPECT_THAT(Heard(), IsEmpty());
    Frames(2);
    EXPECT_THAT(Heard(), ElementsAre("later"));
    EXPECT_EQ(Errors().size(), 1u);

    loom->object->AddComponent<Early>()->act = [&] { loom->QueueOnMainThread(Say("in 0.15 s"), 0.15f); };
    Frames(2);
    EXPECT_THAT(Heard(), IsEmpty());  // 0.1 s have passed since then
    Frames(1);
    EXPECT_THAT(Heard(), ElementsAre("in 0.15 s"));
}

TEST_F(BrainTeaser, SoundsGetNumbersAndShareTheirSources) {
    for (auto name : {"hit", "boom"}) BundleLoader::AddLoadedObject(Format("assetbundle/{}.wav", name), AudioClip::Beep(name, 440, 0.25f));
    BundleLoader::AddLoadedObject("assetbundle/bgm_1.mp3", AudioClip::Beep("bgm", 440, 9));
    auto sound = InstanceManager::Sound();
    EXPECT_EQ(sound->Play2DEffect("Hit"), 0);
    EXPECT_EQ(sound->Play2DEffect("boom", 0.4f), 1);
    auto first = sound->GetAudioSource(0);
    Wait(0.35);
    EXPECT_EQ(sound->GetAudioSource(0), nullptr);
    EXPECT_TRUE(sound->GetAudioSource(1));  // it waits
    EXPECT_EQ(sound->Play2DEffect("hit"), 2);
    EXPECT_EQ(sound->GetAudioSource(2), first);
    Wait(0.2);
    EXPECT_TRUE(sound->Is2DEffectPlaying(1));
    sound->object->AddComponent<Early>()->act = [&] { EXPECT_EQ(sound->Play2DEffect("hit", 0.15f), 3); };
    Frames(2);
    EXPECT_FALSE(sound->GetAudioSource(3)->isPlaying());
    Frames(1);
    EXPECT_TRUE(sound->GetAudioSource(3)->isPlaying());
    sound->PlayBackground("bgm_1", 0.5f);
    sound->PlayBackground("bgm_1", 1);
    EXPECT_EQ(sound->GetComponents<AudioSource>().Last()->volume, 0.5f);
    InstanceManager::Destroy();
    EXPECT_FALSE(sound);
    auto app = CreateObject("GameManager");  // somebody else's: it stays
    InstanceManager::Sound()->PlayBackground("bgm_1", 1);
    EXPECT_TRUE(app->GetComponent<AudioSource>());
    InstanceManager::Destroy();
    Frames(1);
    EXPECT_FALSE(app->GetComponent<AudioSource>());
    EXPECT_EQ(InstanceManager::Sound()->Play2DEffect("none"), 0);
}

TEST_F(BrainTeaser, EventsWaitForTheirSide) {
    auto hearer = CreateObject("Hearer")->AddComponent<Hearer>();
    for (int i = 0; i < 2; ++i) EXPECT_TRUE(Event::registerOut("go", hearer, "Hear"));  // once all the same
    EXPECT_TRUE(Event::registerOut("bad", hearer, "Refuse"));
    EXPECT_FALSE(Event::registerOut("go", hearer, "Missing"));
    std::thread([] {
        Event::fireOut("go", {1, "a"});
        Event::fireOut("bad");
        Event::fireOut("go", {2, "b"});
    }).join();
    EXPECT_THAT(Heard(), IsEmpty());
    Event::pause();
    Event::processOutEvents();
    EXPECT_THAT(Heard(), IsEmpty());
    Event::resume();
    Event::processOutEvents();
    EXPECT_THAT(Heard(), ElementsAre("1a", "2b"));
    EXPECT_THAT(Errors(), ElementsAre(HasSubstr("Event::processOutEvents: event=Refuse\nno")));
    Event::deregisterOut(hearer);
    EXPECT_TRUE(Event::hasRegisterOut("go"));
    Event::fireAll("go", {3, "c"});
    Event::processOutEvents();
    Event::processInEvents();
    EXPECT_THAT(Heard(), IsEmpty());
}

// ---- screens -----------------------------------------------------------------------------------------------------------------------

TEST_F(BrainTeaser, PackagesStayWhileSomebodyNeedsThem) {
    Loaded("config/json/ui_packagedata.json", R"({"itemList": [
        {"pkgId": "a", "pkgName": "A", "publishName": "a", "relations": ["b", "c", "gone"]},
        {"pkgId": "b", "pkgName": "B", "publishName": "b", "relations": ["c", "a"]},
        {"pkgId": "c", "pkgName": "Common", "publishName": "c"}]})");
    Loaded("assetbundle/ui/a/a_fui.bytes", R"({"id": "a", "name": "A", "items": {"Wnd": {"rect": [0, 0, 400, 300], "children": [
        {"name": "m_Txt"}, {"name": "Other"}, {"item": "ui://Common/3DHolder", "name": "m_Holder"}, {"name": "m_Pic", "package.Loader": {}}]}}})");
    Loaded("assetbundle/ui/b/b_fui.bytes", R"({"id": "b", "name": "B"})");
    Loaded("assetbundle/ui/c/c_fui.bytes", R"({"id": "c", "name": "Common", "items": {
        "3DHolder": {"rect": [0, 0, 100, 100], "children": [{"name": "holder", "package.Graph": {}}]}}})");
    auto has = [] { return int(package::Packages::Has("a")) + int(package::Packages::Has("b")) + int(package::Packages::Has("c")); };
    ExUIPackage::LoadPackage("A");
    ExUIPackage::LoadPackage("B");
    ExUIPackage::LoadPackage("none");
    EXPECT_EQ(has(), 3);
    ExUIPackage::UnloadPackage("A");
    Wait(6);
    EXPECT_EQ(has(), 3);

    auto content = As<package::Panel>(package::Packages::CreateObject("A", "Wnd", package::Root::Instance()->transform));
    auto picture = As<ExLoader>(content->GetChild("m_Pic"));
    ASSERT_TRUE(picture);
    picture->url("tex://sun");
    EXPECT_THAT(Errors(), ElementsAre("can not find : tex://sun"));

    auto holder = As<Ex3DHolder>(content->GetChild("m_Holder"));
    ASSERT_TRUE(holder);
    BundleLoader::AddLoadedObject("assetbundle/hero.prefab", ParseTemplate(R"({"name": "Hero"})", "test"));
    holder->SetModel("hero", Vector3::one, {});
    auto first = holder->Model;
    holder->SetModel("hero", Vector3::one, {});
    EXPECT_FALSE(first);
    holder->CanRotation = true;
    auto turned = [&](Vector2 swipe) {
        holder->ModelEulerAngles({});
        holder->OnSwipeMove(swipe);
        return DeltaAngle(0, holder->ModelEulerAngles().y);
    };
    EXPECT_FLOAT_EQ(turned({1.4f, 0}), 0);
    EXPECT_FLOAT_EQ(turned({1.5f, 0}), -2);
    EXPECT_FLOAT_EQ(turned({2.5f, 0}), -2);
    EXPECT_FLOAT_EQ(turned({3, 4}), 0);
    holder->ModelEulerAngles({});
    holder->SetAutoRotation(true, 2);
    Frames(3);
    holder->SetAutoRotation(false, 2);
    Frames(3);
    EXPECT_NEAR(holder->ModelEulerAngles().y, 6, 1e-3);

    ExUIPackage::UnloadPackage("A");
    Wait(6);
    EXPECT_EQ(has(), 0);
    TimerUtils::RemoveLock = true;
    TimerUtils::Add(0.1f, 1, Say("late"));
    Wait(1);
    EXPECT_THAT(Heard(), IsEmpty());
}

TEST_F(BrainTeaser, SmallToolsAreExact) {
    RandomCreator random;
    uint64_t last = 0;
    for (int i = 0; i < 20; ++i) last = random.lfsr113();
    EXPECT_EQ(last, 2682786462u);
    EXPECT_EQ(ParseUtil::GetJsonValue<int>(Json::Parse(R"({"a": "7", "b": null})"), "a"), 7);
    EXPECT_EQ(ParseUtil::GetJsonValue<int>(Json::Parse(R"({"a": "7", "b": null})"), "b"), 0);
    for (auto* json : {"{}", R"({"a": 5000000000})"}) EXPECT_THROW(ParseUtil::GetJsonValue<int>(Json::Parse(json), "a"), Error) << json;
    EXPECT_EQ(ParseUtil::StringToVector3("1|2.5|-3|4", '|'), Vector3(1, 2.5f, -3));
    EXPECT_THROW(ParseUtil::StringToVector3("1|2", '|'), Error);
    EXPECT_EQ(ParseUtil::FormatFloat({0.125f, 0.375f, 2}, 2), Vector3(0.12f, 0.38f, 2));

    const std::map<std::string, int> map{{"a", 1}, {"b", 2}};
    EXPECT_EQ((Serialization<std::string, int>::Read(Serialization<std::string, int>{map}.Write()).target), map);
    EXPECT_EQ((Serialization<std::string, int>::Read(Json::Parse(R"({"keys": ["a", "b", "c"], "values": [1, 2]})")).target), map);
}

}
