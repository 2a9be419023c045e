// What a game on the brain-teaser framework does from its start on, and the parts of that road one by one.
#include "engine/data/preferences.h"
#include "engine/ui/controls/controls.h"
#include "minigames/kits/brain_teaser/original/Analytics.h"
#include "minigames/kits/brain_teaser/original/LevelManager.h"
#include "minigames/kits/brain_teaser/original/assets/Records.h"
#include "minigames/kits/brain_teaser/original/assets/Tables.h"
#include "tests/minigames/kits/brain_teaser/UpdateScreen.h"

namespace Game::Data {

struct Profile : ISerializableData {
    int gold = 0;
    List<std::string> hats;

    void Init() override { gold = 10; }
};

struct Complaints : ISerializableData {
    void Init() override {}
    void OnSerializeResult(bool) override { throw Error("as always"); }
};

struct ShopTable : IStatic {
    std::shared_ptr<SQLiteStaticReader> rows;
    int count = 0;

    void Parse() override {
        rows = SQLiteStaticReader::Create("Release/DB/shop.db");
        if (rows->OpenTable("shop")) count = rows->GetTableRowCount();
    }
    std::string Name(int id) const {
        return rows->ReadByKey("shop", "id", std::to_string(id)) && rows->GetRow() ? (rows->NextIntColumn(), rows->NextTextColumn()) : "";
    }
};

}
DESCRIBE(Game::Data::Profile, tqHalcyra::Plugins::Vorsane::VuCore::ISerializableData) { FIELDS(gold, hats) }
DESCRIBE(Game::Data::Complaints, tqHalcyra::Plugins::Vorsane::VuCore::ISerializableData) {}

namespace {

struct Diary : Component {  // notes when the player leaves
    void OnApplicationPause(bool paused) override {
        auto& profile = DataPool::Get<Game::Data::Profile>();
        if (paused) {
            ++profile.gold;
            profile.IsDataDirty = true;
        }
    }
    void OnApplicationQuit() override { OnApplicationPause(true); }
};

struct SmallGame : Object, tq::IFGame {
    std::vector<std::string>& heard = EngineTest::heard;
    tq::Messager tell;

    void Open(int level, tq::Loader, tq::Messager messager) override {
        heard.push_back(Format("open {}", level));
        tell = messager;
    }
    tq::GAME_STATE State() override { return tq::GAME_STATE::PLAYING; }
    void Reset() override {}
    void Pause() override {}
    void Resume() override {}
    void Fail() override {}
    void Close() override { tell("Close", {}); }
};

}
DESCRIBE(SmallGame, Object) {}
DESCRIBE(Diary, Component) {}

class Road : public InstalledApp {
protected:
    // SQL with which the sqlite3 command makes a file.
    void Database(const std::string& file, const std::string& sql) const {
        phone.Write("sql", sql);
        EXPECT_EQ(Shell("mkdir -p $(dirname " + file + ") && sqlite3 " + file + " < sql"), "");
    }
};

TEST_F(Road, AGameGoesAllOfIt) {
    AddAssetSource(FolderSource("content"));
    Database("server/Release/DB/shop.db", "create table shop (id integer, name text); insert into shop values (7, 'hat'), (9, 'crown');");
    Nginx files(phone.path + "/server");
    AssetTotalInfo list;
    list.needReleaseAsset.Add(
        {.bundleName = "Release/DB/shop.db", .hash = "1", .fileSize = int64_t(*FileSize(phone.path + "/server/Release/DB/shop.db"))});
    phone.Write("server/assetinfo.json", DescriptionOf(list));
    phone.Write("server/appinfo.json", R"({"assetTotalHash": "1"})");
    Peer server({"/usr/bin/python3", "tests/minigames/kits/brain_teaser/server.py",
                 R"({"code": 200, "data": {"update_url": ")" + files.Address("") + "\"}}"});
    const std::string host = Format("http://127.0.0.1:{}", server.Number());
    Packaged("gameconfig.json", R"({"checkUpdate": true, "gameKey": "48-5-1-1-1", "gameUrl": ")" + host + "\"}");

    auto reports = std::make_shared<VuAnalysis>();
    reports->appKey = "48-5-1-1-1";
    VuDataGAApi::URL = host;
    Preferences::SetFloat("vudata_online_time", 31.5f);
    auto game = GameManager::Instance();
    game->Init("Pranvik2", 60, 1080, 1920, [&] { Sdk::AnalysisCenter::Instance().AddSDK(reports); });
    EXPECT_FALSE(LogEnabled());
    EXPECT_TRUE(UrlManager::Instance()->IsVivo());

    auto report = [&] {
        for (;;) {
            const std::string line = server.Line(), path = "/api/report/log ";
            EXPECT_TRUE(line.starts_with(path)) << line;
            const Json message = Json::Parse(Json::Parse(line.substr(path.size()))["message"].text());
            if (message["type"].text() != "300") return message;  // the time online, after many frames of waiting for a slow server
        }
    };
    Frames(1);
    EXPECT_EQ(report()["duration"].text(), "31");

    DownloadView::EnableGM = true;
    auto screen = CreateObject("Update")->AddComponent<UpdateScreen>();
    auto view = screen->object->AddComponent<DownloadView>();
    view->SetDownloadListener(Ref<IDownloadListener>(screen.get()));
    view->StartGame();
    ASSERT_TRUE(Until([&] { return screen->over(); })) << screen->shown.back();
    EXPECT_EQ(server.Line(), R"(/api/update {"gamekey":"48-5-1-1-1"})");
    ASSERT_TRUE(screen->done);

    auto& shop = StaticPool::Get<Game::Data::ShopTable>();
    EXPECT_EQ(shop.count, 2);
    EXPECT_EQ(shop.Name(9), "crown");
    App::Pause(true);
    EXPECT_EQ(shop.Name(9), "");
    App::Pause(false);
    EXPECT_EQ(shop.Name(9), "crown");

    Database("server/Release/DB/shop.db", "insert into shop values (11, 'cape');");  // for players of a higher level
    list.needReleaseAsset[0].hash = "2";
    phone.Write("server/assetinfo.json", DescriptionOf(list));
    phone.Write("server/appinfo.json", R"({"assetTotalHash": "2"})");
    view->DownloadByStep();
    ASSERT_TRUE(Until([&] { return bool(screen->again); }));
    EXPECT_EQ(shop.count, 3);
    EXPECT_EQ(shop.Name(11), "cape");

    for (auto& [language, text] : {std::pair(LanguageType::en_us, "Retry"), {LanguageType::es_es, "Reintentar"}}) {
        ResourceLoad.CurLang(int(language));
        EXPECT_EQ(Localization::GetByKey("retry"), text);
    }

    auto& profile = DataPool::Get<Game::Data::Profile>();
    EXPECT_EQ(profile.gold, 10);
    profile.gold = 11;
    profile.hats = {"crown"};
    profile.IsDataDirty = true;
    Frames(1);
    EXPECT_EQ(Read(ResourceLoad.GetLocalDataPath() + "/Game.Data/Profile_.local"),
              R"({"_dataVersion":20210715,"gold":11,"hats":["crown"]})");
    DataPool::Clear();
    EXPECT_EQ(DataPool::Get<Game::Data::Profile>().gold, 11);

    auto buttonsHost = Instantiate(ParseTemplate(
        R"({"name": "Host", "tqHalcyra.Plugins.Vorsane.VuCore.LevelManager": {"levelNum": 4, "levelItem": "@Item", "levelRoot": "@Root"},
        "children": [{"name": "Root", "children": [{"name": "Item", "Button": {}, "children": [{}, {"name": "Text", "Text": {}}]}]}]})",
        "host"));
    buttonsHost->GetComponent<LevelManager>()->miniGameCtr = Ref<tq::IFGame>(New<SmallGame>().get());
    heard.clear();
    Frames(1);
    auto buttons = buttonsHost->GetComponentsInChildren<Button>();
    ASSERT_EQ(buttons.count(), 4);
    EXPECT_EQ(buttons[2]->GetComponentInChildren<Text>()->text(), "3");
    buttons[2]->onClick();
    EXPECT_THAT(Heard(), ElementsAre("open 3"));
    EXPECT_FALSE(buttonsHost->active());
    auto level = buttonsHost->GetComponent<LevelManager>()->miniGameCtr;
    static_cast<SmallGame*>(level.get())->tell("Finish", List<Value>{true, 51});
    RunFor(2.8);
    EXPECT_FALSE(buttonsHost->active());
    RunFor(0.4);
    EXPECT_TRUE(buttonsHost->active());

    Sdk::AnalysisCenter::Instance().OnLevelRestart(3, 12);
    Frames(1);
    Json ended = report(), started = report();
    if (ended["type"].text() == "200") std::swap(ended, started);  // each has a connection of its own
    EXPECT_EQ(ended["type"].text() + ended["res"].text() + ended["levelDuration"].text() + ended["net"].text(), "2010121");
    EXPECT_EQ(started["type"].text() + started["level"].text(), "2003");
    DestroyNow(game->object);
    EXPECT_TRUE(LogEnabled());
}

TEST_F(Road, TablesAreReadByPositionAndByColumns) {
    ResourceLoad.InitResourceLoad();
    Database("t.db",
             "create table `a``b` (id integer, `or` text, size real); insert into `a``b` values (1, 'x'' or 1', 0.5), (2, 'y', 1e10), (3, "
             "'y', null), (4, null, 4);");
    Updated("t.db", Read(phone.path + "/t.db"));
    Updated("bad.db",
            "this is no database, but long enough to look like one to a careless reader of the first hundred bytes of it.........");
    auto reader = SQLiteStaticReader::Create("t.db"), other = SQLiteStaticReader::Create("t.db");
    const std::string table = "a`b";
    ASSERT_TRUE(reader->OpenTable(table));
    EXPECT_EQ(reader->GetTableRowCount(), 4);
    ASSERT_TRUE(reader->ReadAtIndex(table, 0));
    EXPECT_EQ(reader->GetRow(), 1);
    EXPECT_EQ(reader->NextIntColumn(), 1);
    EXPECT_EQ(reader->GetRow(), -1);
    EXPECT_EQ(reader->NextTextColumn(), "x' or 1");
    EXPECT_EQ(reader->NextDoubleColumn(), 0.5);
    EXPECT_EQ(reader->NextTextColumn(), "");  // beyond the last one
    EXPECT_TRUE(reader->ReadByKey(table, "or", "x' or 1"));
    EXPECT_FALSE(reader->ReadByKey(table, "none", "none"));  // an unknown column is no text
    EXPECT_FALSE(reader->ReadAtIndex(table, 4));
    auto rows = [&] {
        std::string ids;
        while (reader->ReadNextRow()) ids += std::to_string(reader->GetRow());
        return ids;
    };
    EXPECT_TRUE(reader->PreReadAtIndex(table, 1, 2));
    EXPECT_EQ(rows(), "234");
    reader->AddComboKey("id", "1");
    reader->AddComboKey("or", "y");
    reader->AddComboKey("id", "3");
    EXPECT_TRUE(reader->ReadByComboKeyEnd(table));
    EXPECT_EQ(rows(), "3");
    EXPECT_TRUE(reader->PreReadAtIndex(table, 1, 2));
    EXPECT_FALSE(reader->ReadByComboKeyEnd(table));
    EXPECT_EQ(rows(), "");
    other->Close();  // for both
    EXPECT_FALSE(reader->ReadAtIndex(table, 0));

    for (auto name : {"bad.db", "none.db"}) {
        auto bad = SQLiteStaticReader::Create(name);
        bad->OpenTable("t");
        EXPECT_EQ(bad->GetTableRowCount(), 0);
        EXPECT_FALSE(bad->ReadAtIndex("t", 0));
        EXPECT_EQ(bad->NextTextColumn(), "");
    }
}

TEST_F(Road, ADamagedRecordCountsAsNone) {
    const std::string file = ResourceLoad.GetLocalDataPath() + "/Game.Data/Profile_.local";
    for (std::string text :
         {R"({"_dataVersion":20210715,"gold":5,"hats":7})", R"({"_dataVersion":20210714,"gold":5})", "{", "[20210715,5]"}) {
        DataPool::Clear();
        ResourceLoad.SaveFile(text, file);
        EXPECT_EQ(DataPool::Get<Game::Data::Profile>().gold, 10) << text;
        EXPECT_EQ(Read(file + ".broken"), text);
    }
    std::filesystem::remove(file);
    std::filesystem::create_directories(file + ".new");          // it can't be written
    DataPool::Get<Game::Data::Complaints>().IsDataDirty = true;  // keeps no other from being saved
    auto& profile = DataPool::Get<Game::Data::Profile>();
    profile.IsDataDirty = true;
    DataPool::CheckSerialize();
    EXPECT_TRUE(profile.IsDataDirty);
    std::filesystem::remove(file + ".new");
    DataPool::Get<Game::Data::Complaints>().IsDataDirty = true;
    DataPool::CheckSerialize();
    EXPECT_FALSE(profile.IsDataDirty);
    EXPECT_EQ(Errors().size(), 2u);
    EXPECT_THROW(Game::Data::Profile().Serialize(), Error);
}

TEST_F(Road, WhatChangesAsTheAppLeavesIsSaved) {
    engine::Stop();
    engine::Start({.headless = true, .storage = phone.path + "/storage", .frameSeconds = 0.1});
    CreateObject("Diary")->AddComponent<Diary>();
    const std::string file = ResourceLoad.GetLocalDataPath() + "/Game.Data/Profile_.local";
    App::Pause(true);
    EXPECT_THAT(Read(file), HasSubstr(R"("gold":11)"));
    App::Pause(false);
    engine::Stop();
    EXPECT_THAT(Read(file), HasSubstr(R"("gold":12)"));
}

// ---- centres -----------------------------------------------------------------------------------------------------------------------

struct Ads : Sdk::ADSDK {
    void PlayRewardAD() override {
        EngineTest::heard.push_back("play " + Sdk::ADCenter::Instance().GetOtherInfo(Sdk::ADConst::ParamVideoName));
    }
};

struct Shop : Component {
    void OnReward(Sdk::Outcome) { EngineTest::heard.push_back("gone"); }
};
DESCRIBE(Shop, Component) {}

TEST_F(Road, AnAdTellsEachOnce) {
    auto& center = Sdk::ADCenter::Instance();
    const Sdk::ADCenter::Done done = [](Sdk::Outcome error) { heard.push_back(error ? error->ToString() : "well"); };
    EXPECT_TRUE(center.IsRewardADLoaded("gold"));
    center.PlayRewardAD("gold", true, "me", done);
    EXPECT_THAT(Heard(), ElementsAre("well"));  // without a service

    center.AddSDK(std::make_shared<Sdk::ADSDK>());
    center.AddSDK(std::make_shared<Ads>());
    EXPECT_FALSE(center.IsRewardADLoaded("gold"));
    center.SetDefault<Ads>();
    const auto shop = CreateObject("Shop")->AddComponent<Shop>();
    center.PlayRewardAD("gold", true, "me", done);
    center.PlayRewardAD("gold", true, "me", done);
    center.PlayRewardAD("gems", true, "me", {shop.get(), &Shop::OnReward});
    center.ClearByTarget(shop);
    const Sdk::Error failed{.Domain = 1, .Code = 2, .NativeCode = 3, .Description = "no net"};
    for (int i = 0; i < 2; ++i) center.CallDidGameRewardADEvent(Sdk::ADCenter::ADEvent::CallFinish, &failed, true);
    EXPECT_THAT(Heard(), ElementsAre("play gold", "play gold", "play gems", "[Domain: 1 NativeCode: 3 Code: 2 Description: no net]"));

    center.MergeDiffInfo({{"a", "null"}, {"b", "1"}});
    center.MergeDiffInfo({{"b", "null"}});
    EXPECT_EQ(center.GetSDKInfo("a") + center.GetSDKInfo("b"), "null");
    const std::string id = Sdk::AccountCenter::Instance().GetAccountUDID();
    EXPECT_EQ(id.size(), 36u);
    EXPECT_EQ(Sdk::AccountCenter::Instance().GetAccountUDID(), id);
}

TEST_F(Road, EachEventHasItsReport) {
    Peer server({"/usr/bin/python3", "tests/minigames/kits/brain_teaser/server.py", "{}"});
    VuDataGAApi::URL = Format("http://127.0.0.1:{}", server.Number());
    auto& center = Sdk::AnalysisCenter::Instance();
    center.AddSDK(std::make_shared<VuAnalysis>());
    for (int type = 0; type <= int(Sdk::AnalysisType::Custom); ++type) center.OnCustomEvent(Sdk::AnalysisType(type));
    std::map<int, std::string> expected = {{101, ""},
                                           {102, "openid "},
                                           {103, "openid level gold "},
                                           {200, "openid level "},
                                           {201, "openid level res levelDuration "},
                                           {202, "openid level levelDuration "},
                                           {205, "openid level levelDuration "},
                                           {206, "openid level isMultiple "},
                                           {600, "openid actionId param1 param2 param3 "},
                                           {9000, "openid "}};
    for (int ad : {500, 501, 502, 503, 510, 511, 512, 513, 520, 521, 522}) expected[ad] = "openid ";
    std::map<int, std::string> reported;
    for (size_t i = 0; i < expected.size() + 2; ++i) {  // a restart ends a level and begins one
        Frames(1);
        const std::string line = server.Line();
        const Json message = Json::Parse(Json::Parse(line.substr(line.find('{')))["message"].text());
        std::string members;
        for (auto& member : message.members()) {
            if (member.name == "type") break;
            members += member.name + " ";
        }
        reported[std::stoi(message["type"].text())] = members;
    }
    EXPECT_EQ(reported, expected);
}

struct Service : Sdk::AccountSDK {
    void Login() override { Sdk::AccountCenter::Instance().CallDidLoginFinished(nullptr); }
    void Logout() override { Sdk::AccountCenter::Instance().CallDidLogoutFinished(3); }
    void OnCustomEvent(Sdk::AccountCenter::ECustomEvent event) override { Sdk::AccountCenter::Instance().CallDidOtherFinished(event); }
};
struct Pushes : Sdk::PushSDK {
    void LocalPush(const std::string& key, const std::string&, const std::string&, int, int) override { EngineTest::heard.push_back(key); }
};

TEST_F(Road, AccountsAndPushesReachTheirServices) {
    auto& center = Sdk::AccountCenter::Instance();
    center.AddSDK(std::make_shared<Service>());
    const Sdk::AccountCenter::Callbacks calls{.loginFinished = [](Sdk::Outcome error) { heard.push_back(error ? "refused" : "in"); },
                                              .logoutFinished = [](int from) { heard.push_back(Format("out {}", from)); },
                                              .otherFinished = [](auto event) { heard.push_back(Format("other {}", int(event))); }};
    for (int i = 0; i < 2; ++i) center.BindCallBack(calls);  // once all the same
    center.Login();
    center.Logout();
    center.ShowExitWindow();
    center.UnBindCallBack(calls);
    center.Login();
    EXPECT_THAT(Heard(), ElementsAre("in", "out 3", "other 5"));
    Sdk::PushCenter::Instance().AddSDK(std::make_shared<Pushes>());
    Sdk::ShareCenter::Instance().AddSDK(std::make_shared<Pushes>());
    Sdk::PushCenter::Instance().LocalPush("push", "", "", 0, 0);
    Sdk::ShareCenter::Instance().LocalPush("share", "", "", 0, 0);
    EXPECT_THAT(Heard(), ElementsAre("push", "share"));
}

TEST_F(Road, AllWhoHearAnEventTakeTheSameArguments) {
    auto& events = EventManager::Instance();
    const Callback<void(int)> hear = [](int i) { heard.push_back(std::to_string(i)); };
    events.AddListener<int>(1, hear);
    EXPECT_THROW(events.AddListener<>(1, [] {}), Error);
    EXPECT_THROW(events.Broadcast(1, true), Error);
    events.Broadcast(1, 5);
    events.Broadcast(2, 5);
    EXPECT_THAT(Heard(), ElementsAre("5"));
    events.RemoveListener<int>(1, hear);
    EXPECT_THROW(events.RemoveListener<int>(1, hear), Error);
}
