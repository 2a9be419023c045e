#pragma once
// An installed app with its storage, and a content host.
#include "engine/core/engine.h"
#include "engine/data/archive.h"
#include "engine/data/codec.h"
#include "engine/data/json.h"
#include "framework/core/Config.h"
#include "framework/platform/sdk/ZenqaSDK.h"
#include "framework/update/updater/AssetsUpdator.h"
#include "tests/peer.h"

#include <gmock/gmock.h>

using namespace engine;
using namespace Dravo::Base;
using namespace Dravo::GameUpdate;
using testing::ElementsAre;

// Writes down what it is told.
struct NotingSDK : Zenqa::IZenqaSDK {
    using Text = Zenqa::Text;
    bool agreed = true;
    std::string extParams = "not support";
    Callback<void(std::string)> answer;  // the last one who asked for them
    List<std::string> notes;

    bool GetIsAgreePri() override { return agreed; }
    void GetExtParams(Callback<void(std::string)> callback) override { (answer = callback)(extParams); }
    void StartEvent(const Text& action, const Text&) override { notes.Add(*action); }
    void TrackEvent(const Text& eventName, const Text& properties) override {
        if (!eventName->starts_with("RockHttp")) notes.Add(*eventName);
        last[*eventName] = *properties;
    }
    void SetSuperProperties(const Text&) override {}
    void TrackUpdateBegin() override {}
    void TrackUpdateEnd() override {}
    void TrackUpdateError(const Text&) override {}
    void OpenURLWithBrowser(const std::string&) override {}
    Text GetUUID() override { return "u"; }
    Text GetImeiMD5() override { return "i"; }
    Text GetRadid() override { return "a"; }
    Text GetRsid() override { return "s"; }

    std::map<std::string, std::string> last;  // properties by event
};

struct Updating : testing::Test {
    TemporaryFolder folder;  // package, storage and what the server has
    int port = FreePort();
    std::optional<Nginx> server;
    std::shared_ptr<NotingSDK> sdk = std::make_shared<NotingSDK>();
    Ref<AssetsUpdator> updator;
    List<std::string> errors;
    int completed = 0;
    std::map<std::string, Value> configs;  // of the next starts

    void SetUp() override {
        LogToOutput(std::getenv("LOUD"));
        Packaged("files.txt", ListOf("1"));
        Package(R"("version": 1, )" + Files(1));
        Publish(Files(2));
        folder.Write("server/resource/2/files2.txt", ListOf("2"));
    }
    void TearDown() override { End(); }

    // ---- what there is -----------------------------------------------------------------------------------------------------

    std::string Url(const std::string& name) const { return Format("http://127.0.0.1:{}/{}", port, name); }
    std::string Files(int version) const { return Format(R"("files_url": "{}")", Url(Format("resource/{}/files.txt", version))); }
    static std::string ListOf(const std::string& version) { return R"({"list": {"a.bin": [")" + version + R"(", "h", "1", "2", "0"]}})"; }

    void Packaged(const std::string& name, const std::string& text) { folder.Write("package/AssetBundles/Android/" + name, text); }
    void Package(const std::string& members) {
        Packaged("update.json", R"({"update_url": ")" + Url("update.json") + "\", " + members + "}");
    }
    void Publish(const std::string& members) { folder.Write("server/update.json", "{" + members + "}"); }
    void Serve(const std::string& rules = "") { server.emplace(folder.path + "/server", rules, port); }
    void Shell(const std::string& command) { ASSERT_EQ(std::system(("cd " + folder.path + " && " + command).c_str()), 0) << command; }

    std::string Storage(const std::string& name = "") const { return folder.path + "/storage/AssetBundles/Android/" + name; }
    void Store(const std::string& name, const std::string& text) { folder.Write("storage/AssetBundles/Android/" + name, text); }
    std::string Stored(const std::string& name) const { return std::filesystem::exists(Storage(name)) ? FileBytes(Storage(name)) : "none"; }
    static std::string RemoteVersion() {
        return AssetBundleManager::hashRemote() ? AssetBundleManager::hashRemote()->GetVer("a.bin") : "none";
    }

    // A new package in three parts, and the members of a description that offers it.
    std::string package, offer;
    void OfferPackage() {
        package.resize(2 * AssetsUpdator::_6M + 1000);
        for (size_t i = 0; i < package.size(); i += 997) package[i] = char(i);
        folder.Write("server/game_1.2.3.apk", package);
        Json sums = Json::object();
        for (int i = 0; i < 3; ++i) sums.Set(Format("0{}", i), Hex(Md5(Part(i))));
        offer = Format(R"("downdload_url": "{}", "md5": {})", Url("game_1.2.3.apk"), sums.Write());
        Publish(offer + ", " + Files(2));
    }
    std::string Part(int i) const { return package.substr(size_t(i) * AssetsUpdator::_6M, AssetsUpdator::_6M); }

    // ---- the app -----------------------------------------------------------------------------------------------------------

    static void StartApp(const std::string& folder) {
        engine::Start({.headless = true, .storage = folder + "/storage", .frameSeconds = 1 / 60.});
        App::persistentPath(folder + "/storage");
        App::packagePath(folder + "/package");
        App::Describe("1.2.2", "test", "test");
    }
    void Boot() {
        End();
        StartApp(folder.path);
        AddAssetSource(FolderSource(folder.path + "/package"));
        Zenqa::ZenqaSDK::instance = sdk;
        Config::AddConfigs(configs);
        completed = 0;
        errors.clear();
        AssetsUpdator::OnCompleted.Add([this] { ++completed; });
        AssetsUpdator::OnError.Add([this](ErrCode code, std::string) { errors.Add(EnumName(code)); });
    }
    void Begin() {
        Boot();
        updator = CreateObject("Updator")->AddComponent<AssetsUpdator>();
    }
    void End() {
        updator = nullptr;
        if (engine::Running()) engine::Stop();
    }

    static void Step() {
        Frame();
        std::this_thread::sleep_for(std::chrono::microseconds(300));
    }
    static bool Wait(const std::function<bool()>& until) {
        for (auto end = std::chrono::steady_clock::now() + std::chrono::seconds(60); !until(); Step())
            if (std::chrono::steady_clock::now() > end) return false;
        return true;
    }
    static void Pass(double seconds) {  // of the app's clock
        Wait([end = Time::realTime() + seconds] { return Time::realTime() > end; });
    }
    bool Completes() {
        bool good = Wait([&] { return completed > 0; });
        Pass(0.1);  // it ends all that it has begun
        return good && std::exchange(completed, 0) == 1;
    }
    bool Starts() {
        Begin();
        return Completes();
    }
    bool WantsToInstall() {
        return Wait([&] { return updator->shouldInstallApk; });
    }
};
