// The brain-teaser framework's tables, records and update, each beside the bare libraries. The ratios may be 1.2, 1.3 and 2.
#include "bench/measure.h"
#include "engine/device/app.h"
#include "minigames/kits/brain_teaser/original/Managers.h"
#include "minigames/kits/brain_teaser/original/Update.h"
#include "minigames/kits/brain_teaser/original/assets/Tables.h"
#include "minigames/kits/brain_teaser/original/tools/Rpc.h"
#include "tests/peer.h"

#include <lz4.h>
#include <sqlite3.h>

using namespace tqHalcyra::Plugins::Vorsane::VuCore;

struct Phone {
    TemporaryFolder folder;
    Phone() {
        LogToOutput(false);
        engine::Start({.headless = true, .storage = folder.path + "/storage", .frameSeconds = 0.01});
        engine::App::dataPath(folder.path + "/apk");
        folder.Write("apk/assets/gameconfig.json", R"({"checkUpdate": true})");
        ResourceLoad.InitResourceLoad();
    }
    ~Phone() { engine::Stop(); }
};

// 10,000 rows by their position, of a number and a text.
static void Rows(benchmark::State& state) {
    Phone app;
    constexpr int Count = 10000;
    const std::string file = ResourceLoad.GetUpdateResPath() + "/t.db";
    ResourceLoad.SaveFile("", file);
    sqlite3* bare = nullptr;
    sqlite3_open(file.c_str(), &bare);
    sqlite3_exec(bare,
                 "create table t (id integer, name text); with recursive n(i) as (values (1) union all select i + 1 from n limit 10000) "
                 "insert into t select i, 'name ' || i from n",
                 nullptr, nullptr, nullptr);
    sqlite3_close(bare);
    sqlite3_open_v2(file.c_str(), &bare, SQLITE_OPEN_READONLY, nullptr);
    auto reader = SQLiteStaticReader::Create("t.db");
    int64_t ours = 0, theirs = 0;
    Compare(
        state,
        [&] {
            for (int i = 0; i < Count; ++i)
                if (reader->ReadAtIndex("t", i)) ours += reader->GetRow() + reader->NextIntColumn() + std::ssize(reader->NextTextColumn());
            reader->OpenTable("t");  // ends the last statement, whose lock would spare the other side its own
        },
        [&] {
            for (int i = 0; i < Count; ++i) {
                sqlite3_stmt* statement = nullptr;
                sqlite3_prepare_v2(bare, "select rowid, * from `t` where rowid = ?", -1, &statement, nullptr);
                sqlite3_bind_int64(statement, 1, i + 1);
                if (sqlite3_step(statement) == SQLITE_ROW) {
                    const std::string name = reinterpret_cast<const char*>(sqlite3_column_text(statement, 2));
                    theirs += sqlite3_column_int(statement, 0) + sqlite3_column_int(statement, 1) + std::ssize(name);
                }
                sqlite3_finalize(statement);
            }
        });
    sqlite3_close(bare);
    if (!ours || ours != theirs) state.SkipWithError("both must read the same");
}
BENCHMARK(Rows)->Iterations(20);

// Building and reading a record of 32 KiB.
static void Records(benchmark::State& state) {
    std::string text;
    for (int i = 0; text.size() < 32768; ++i) text += std::to_string(i * 7919) + " coins ";
    text.resize(32768);
    size_t sum = 0;
    Compare(
        state,
        [&] {
            for (int i = 0; i < 1000; ++i) {
                RPCData out, in;
                out.SetData(1, text);
                const std::string_view record = out.FullData();
                in.AppendBodyData(record.substr(in.AppendHeaderData(record)));
                sum += in.FullData().size();
            }
        },
        [&] {
            for (int i = 0; i < 1000; ++i) {
                std::string packed(size_t(LZ4_compressBound(32768)), 0), plain(text.size(), 0);
                const int size = LZ4_compress_default(text.data(), packed.data(), 32768, int(packed.size()));
                sum -= size_t(LZ4_decompress_safe(packed.data(), plain.data(), size, 32768));
            }
        });
    if (sum) state.SkipWithError("both must read the same");
}
BENCHMARK(Records)->Iterations(20);

struct Silent : Component, IDownloadListener {
    bool done = false;
    int GetLoadCount() override { return 0; }
    bool DoLoad(int) override { return true; }
    void OnLoadDone() override { done = true; }
    void ShowUpdateView() override {}
    void UpdateProgress(int, const std::string&) override {}
    void ShowTipView(const std::string& tip, const std::string&, const std::string& error, const Callback<void()>&) override {
        throw std::runtime_error(tip + error);
    }
    void ShowConfirmView(const std::string&, const Callback<void()>& sure) override { sure(); }
};
DESCRIBE(Silent, Component) {}

// 200 files of 256 KiB from a server, beside two threads that fetch and write them.
static void Update(benchmark::State& state) {
    Phone app;
    const std::string text(256 << 10, 'x');
    AssetTotalInfo files;
    for (int i = 0; i < 200; ++i) {
        files.allLuaAsset.Add({.bundleName = "Lua/" + std::to_string(i), .hash = "1", .fileSize = std::ssize(text)});
        app.folder.Write("server/Lua/" + std::to_string(i), text);
    }
    app.folder.Write("server/appinfo.json", R"({"assetTotalHash": "1"})");
    app.folder.Write("server/assetinfo.json", ToJson(files).Write());
    Nginx server(app.folder.path + "/server");
    UrlManager::Instance()->OnInitUrl();
    UrlManager::Instance()->ParseServerJson(Json::object().Set("update_url", server.Address("")));
    const std::string folder = ResourceLoad.GetUpdateResPath();
    auto forget = [&] {
        std::filesystem::remove_all(folder);
        FileUtils.PurgeCachedEntries();
        ResourceLoad.ClearLocalAppInfo();
        std::filesystem::create_directories(folder + "/Lua");
    };
    double ours = 1e9, bare = 1e9;
    for (auto _ : state) {
        forget();
        ours = std::min(ours, TimeOf([&] {
                            auto screen = CreateObject("Update")->AddComponent<Silent>();
                            auto view = screen->object->AddComponent<DownloadView>();
                            view->SetDownloadListener(Ref<IDownloadListener>(screen.get()));
                            view->StartGame();
                            while (!screen->done) {
                                Frame();
                                std::this_thread::sleep_for(std::chrono::milliseconds(1));
                            }
                        }));
        forget();
        bare = std::min(bare, TimeOf([&] {
                            std::vector<std::jthread> threads;
                            for (int first : {0, 100})
                                threads.emplace_back([&, first] {
                                    for (int i = first; i < first + 100; ++i) {
                                        const std::string name = "Lua/" + std::to_string(i);
                                        WebRequest request({.url = server.Address(name)});
                                        request.Wait();
                                        std::ofstream(folder + "/" + name, std::ios::binary) << request->bytes;
                                    }
                                });
                        }));
    }
    Report(state, ours, bare);
}
BENCHMARK(Update)->Iterations(10);
