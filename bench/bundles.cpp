// A large encrypted bundle: reading and deciphering it, beside the bare cipher over the same bytes, and what the frames notice.
#include "bench/measure.h"
#include "engine/core/engine.h"
#include "framework/assets/package/BundleCipher.h"
#include "framework/assets/AssetLoader.h"
#include "framework/assets/ResourceWorker.h"
#include "framework/assets/package/BundlePacker.h"
#include <ctime>
#include <filesystem>
#include <fstream>
#include <openssl/evp.h>

using namespace Dravo::Base;
using M = AssetBundleManager;

static constexpr size_t Size = 64 << 20;

static double OwnTime() {  // of this thread alone
    timespec t;
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &t);
    return double(t.tv_sec) + double(t.tv_nsec) / 1e9;
}

static void DecipherBare(const std::string& encrypted) {
    auto bytes = [](std::string_view text) { return reinterpret_cast<const unsigned char*>(text.data()); };
    std::unique_ptr<unsigned char[]> out(new unsigned char[encrypted.size() + 16]);
    auto* context = EVP_CIPHER_CTX_new();
    int length = 0, rest = 0;
    EVP_DecryptInit_ex(context, EVP_aes_256_cbc(), nullptr, bytes(UpdateConfigEncryptKey()), bytes("0123456789abcdef"));
    EVP_DecryptUpdate(context, out.get(), &length, bytes(encrypted), int(encrypted.size()));
    EVP_DecryptFinal_ex(context, out.get() + length, &rest);
    benchmark::DoNotOptimize(out[length - 1]);
    EVP_CIPHER_CTX_free(context);
}

// The app, started, with scripts of that size in its package.
class RunningApp {
public:
    RunningApp() {
        LogToOutput(false);
        Start({.headless = true});
        const auto folder = StartedWith().storage;
        std::filesystem::create_directories(folder / "content/luascript");
        std::ofstream(folder / "content/luascript/init.lua") << std::string(Size, ' ');
        PackContent({.content = folder / "content", .out = folder / "installed"});
        App::packagePath(folder / "installed/package");
        CreateObject("AssetLoader")->AddComponent<AssetLoader>();
        RunFor(60, AssetLoader::IsReady);
    }
    ~RunningApp() { Stop(); }
};

static void ReadAndDecipher(benchmark::State& state) {
    const RunningApp app;
    const std::string path = M::LocalPath("luascript", false), encrypted = M::ReadLocalFile(path).value();
    double ours = 1e9, bare = 1e9, main = 1e9;
    for (auto _ : state) {
        // Each side makes room for its result and gives it back.
        ours = std::min(ours, TimeOf([&] {
                            auto request = std::make_shared<EncryptResourceLoader>("luascript", path, true, false);
                            M::m_EncryptResourceWorker->RequestLoad(request);
                            while (!request->isDone() && !request->error()) std::this_thread::sleep_for(std::chrono::microseconds(200));
                            if (request->bytes().size() < Size) state.SkipWithError("not deciphered");
                        }));
        bare = std::min(bare, TimeOf([&] { DecipherBare(encrypted); }));

        // All that the main thread does from the request until the bundle is open, the whole frames included.
        const double before = OwnTime();
        M::LoadAssetBundle("luascript", false);
        const auto entry = M::GetLoadState("luascript");
        RunFor(60, [&] { return entry->IsMem(); });
        main = std::min(main, OwnTime() - before);
        if (!entry->IsMem()) state.SkipWithError("not loaded");
        M::UnloadOneBundle(entry);
    }
    Report(state, ours, bare);                          // at most 1.25
    state.counters["main_thread_share"] = main / ours;  // below 0.05
}
BENCHMARK(ReadAndDecipher)->Iterations(20)->Unit(benchmark::kMillisecond);
