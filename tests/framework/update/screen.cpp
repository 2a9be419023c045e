// The scene that the app opens on, as the player sees it. PICTURES=folder saves what it looks like.
#include "engine/device/java.h"
#include "engine/draw/output/picture.h"
#include "engine/ui/input.h"
#include "framework/update/updater/GameUpdateUI.h"
#include "tests/framework/update/updating.h"

struct ProgressScreen : Updating {
    Ref<GameUpdateUI> screen;

    void Open(Platform platform = Platform::Android, const std::string& model = "phone") {
        folder.Write("own/scenes/main.scene", R"({"name": "main", "active": false, "children": [{"name": "Main"}]})");
        folder.Write("own/builtin/game_config.json", R"({"CHANNEL_ID": 7, "CHANNEL_TAG": "test", "VERSION_TYPE": 1})");
        folder.Write("package/updatehero1.png", FileBytes("content/package/updatehero1.png"));
        Boot();
        App::platform(platform);
        Device::model(model);
        Device::language(Language::English);
        AddAssetSource(FolderSource("content"));
        AddAssetSource(FolderSource(folder.path + "/own"));
        LoadScene("startup");
        ASSERT_TRUE(Wait([&] { return bool(screen = FindComponent<GameUpdateUI>()); }));
        updator = FindComponent<AssetsUpdator>();
    }
    void TearDown() override {
        screen = nullptr;
        Updating::TearDown();
        App::platform(Platform::Android);
    }

    bool Says(const std::string& text) {
        return Wait([&] { return screen->info->text().starts_with(text); });
    }
    bool EntersTheGame() {
        return Wait([&] { return bool(Find("Main")); });
    }
    static void Picture(const std::string& name) {
        Pass(0.05);
        if (auto* to = std::getenv("PICTURES")) SavePicture(Format("{}/{}.png", to, name));
    }
    static void Tap(const std::string& path) {
        Pass(0.05);
        auto button = Find(path);
        ASSERT_TRUE(button && button->active()) << path;
        for (auto phase : {TouchPhase::Began, TouchPhase::Ended}) {
            Input::FeedTouch(0, phase, UiGeometry::WorldToScreenPoint(nullptr, button->transform->position()));
            Frame();
        }
    }
};

TEST_F(ProgressScreen, SaysThatEveryHostIsDeadAndGoesOnWhenOneIsBack) {
    Package(Format(R"("update_urls": ["http://127.0.0.1:1/update.json", "{}"])", Url("update.json")));
    std::string attributed;
    Zenqa::Attribution::trackEvent = [&](auto&, double, auto&, auto&, const std::string& properties) { attributed = properties; };
    Open();
    ASSERT_TRUE(Says("Looking for what is installed …"));
    ASSERT_TRUE(Wait([] { return bool(Find("StartupCanvas/Bg/Model/UILoginBg/imgLoginBg")->GetComponent<RawImage>()->texture()); }));
    Picture("start");

    ASSERT_TRUE(Says("The update failed (ERequestRemoteAssetVersion). Please check the network."));
    Picture("hosts-dead");
    EXPECT_EQ(attributed, R"({"RequestRemoteAssetVersion":)" + screen->info->text() + "}");
    EXPECT_EQ(sdk->last["update_error"], R"({"pid":7,"uuid":"u","imei_idfa":"i","radid":"a","rsid":"s"})");
    Zenqa::Attribution::trackEvent = {};

    Serve();
    ASSERT_TRUE(EntersTheGame());
    EXPECT_FALSE(screen || updator);
    EXPECT_FALSE(AssetsUpdator::OnProgress || AssetsUpdator::IsUpdateDll || AssetsUpdator::StartDownloadApk);
}

TEST_F(ProgressScreen, ShowsANewPackageComingAndHasItInstalled) {
    OfferPackage();
    Serve("limit_rate 4m;");
    Open();
    ASSERT_TRUE(Wait([&] { return screen->progressBar->value() > 0.4f; }));
    EXPECT_THAT(screen->info->text(), testing::MatchesRegex("Downloading version 1.2.3: [4-9][0-9]%"));
    Picture("package");
    ASSERT_TRUE(WantsToInstall());
    EXPECT_EQ(screen->progressBar->value(), 1);
    EXPECT_EQ(As<RectTransform>(Find("ConfirmRoot/install/text")->transform)->rect().size(), Vector2(560, 300));
    Picture("install");

    Java::Calls();
    Tap("ConfirmRoot/install/ok");
    auto calls = Java::Calls();
    ASSERT_EQ(calls.size(), 1u);
    EXPECT_EQ(calls[0].arguments[0].As<std::string>(), Storage("game_1.2.3.apk"));
}

TEST_F(ProgressScreen, FetchesAPackageThoughALanguageHasASlip) {
    folder.Write("own/builtin/i18n/gm_gm.json", R"({"download_apk": "Version {O}: {1:F0} %"})");
    OfferPackage();
    Serve("limit_rate 4m;");
    Open();
    Device::language(Language::German);
    ASSERT_TRUE(Says("Version {O}"));
    EXPECT_TRUE(WantsToInstall());
}

TEST_F(ProgressScreen, OffersAPackageThatNeverCameForDownload) {
    Publish(Format(R"("downdload_url": "{}", {})", Url("$CHANNEL_ID/game_1.2.3.apk"), Files(2)));
    Serve();
    Open();
    ASSERT_TRUE(WantsToInstall());
    Picture("new-version");
    Tap("StartupCanvas/newVersion/btns/download");
    EXPECT_EQ(App::openedAddress(), Url("7/game_1.2.3.apk"));

    auto skip = screen->forceUpdateAppStore->transform->Find("btns/skip")->object;
    for (auto [least, may] : {std::pair("1.2.3b", false), std::pair("1.2.2", false), std::pair("1.2.1", true)}) {
        AssetsUpdator::UpdateConfig["skip_install_version"] = least;
        skip->SetActive(!may);
        AssetsUpdator::RaiseError(ErrCode::EShowAppStoreUI, "");
        EXPECT_EQ(skip->activeSelf(), may) << least;
    }
    Picture("may-skip");
    Tap("StartupCanvas/newVersion/btns/skip");
    EXPECT_TRUE(EntersTheGame());
}

TEST_F(ProgressScreen, ShowsPatchesWithTheirSpeed) {
    Open();
    ASSERT_TRUE(Says("Looking"));
    AssetsUpdator::IsUpdateDll(true);
    AssetsUpdator::StartDownloadApk("7/res_a");
    AssetsUpdator::OnProgress(4'194'304, 10'485'760);
    RunFor(1);
    AssetsUpdator::OnProgress(5'242'880, 10'485'760);
    EXPECT_THAT(screen->info->text(),
                testing::MatchesRegex("Downloading 7/res_a\\(10.00M 102[34].[0-9]KB/s\\): 50%\n The game will start anew."));
    EXPECT_EQ(screen->progressBar->value(), 0.5f);
    Picture("patch");
}

TEST_F(ProgressScreen, HidesItsBarFromAStoresReviewers) {
    for (bool reviewed : {true, false}) {
        folder.Write("package/AssetBundles/iOS/files.txt", ListOf("1"));
        folder.Write("package/AssetBundles/iOS/update.json", R"({"reviewing_version": 5, "update_url": ")" + Url("update.json") + "\"}");
        Publish(Format(R"("reviewing_version": {})", reviewed ? 5 : 6));
        if (!server) Serve();
        Open(Platform::IPhone);
        EXPECT_FALSE(screen->progressBg->object->activeSelf());
        List<bool> shown;
        AssetsUpdator::OnCompleted.Add([&] { shown = {screen->progressBg->object->activeSelf(), screen->tips->object->activeSelf()}; });
        ASSERT_TRUE(EntersTheGame());
        EXPECT_THAT(shown, ElementsAre(!reviewed, !reviewed));
    }
}

TEST_F(ProgressScreen, HasAWiderPictureForAnAppleTablet) {
    const std::tuple<Platform, const char*, bool> devices[] = {
        {Platform::IPhone, " iPad13,1", true}, {Platform::IPhone, "iPhone14,2", false}, {Platform::Android, "iPad", false}};
    for (auto& [platform, model, wide] : devices) {
        Open(platform, model);
        Frame();
        const auto background = Find("StartupCanvas/Bg/Model/UILoginBg")->transform;
        EXPECT_EQ(background->Find("imgLoginBgTablet")->object->activeSelf(), wide) << model;
        EXPECT_EQ(background->Find("imgLoginBg")->object->activeSelf(), !wide) << model;
    }
}
