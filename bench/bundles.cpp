// A large encrypted bundle: reading and deciphering it, beside the bare cipher over the same bytes, and what the frames notice.
#include "engine/core/engine.h"
#include "framework/assets/package/BundleCipher.h"
#include "framework/assets/ResourceWorker.h"
#include <benchmark/benchmark.h>
#include <chrono>
#include <ctime>
#include <filesystem>
#include <fstream>
#include <openssl/evp.h>

using namespace Dravo::Base;

static constexpr size_t Size = 64 << 20;

template<class F> static double Seconds(F f) {
    auto start = std::chrono::steady_clock::now();
    f();
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}
static double OwnTime() {                                      // of this thread alone
    timespec t;
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &t);
    return double(t.tv_sec) + double(t.tv_nsec) / 1e9;
}

static void ReadAndDecipher(benchmark::State& state) {
    LogToOutput(false);
    const std::string path = (std::filesystem::temp_directory_path() / ("bundle-" + std::to_string(getpid()))).string();
    const std::string encrypted = EncryptBundle(std::string(Size, 'x'), "luascript");
    std::ofstream(path, std::ios::binary) << encrypted;
    EncryptResourceWorker worker(0, nullptr);
    double ours = 1e9, bare = 1e9, main = 1e9;
    for (auto _ : state) {
        auto request = std::make_shared<EncryptResourceLoader>("luascript", path, true, false);
        const double before = OwnTime();
        ours = std::min(ours, Seconds([&] {
            worker.RequestLoad(request);
            while (!request->isDone()) std::this_thread::sleep_for(std::chrono::milliseconds(4));       // a frame takes longer
        }));
        main = std::min(main, OwnTime() - before);
        request = nullptr;
        bare = std::min(bare, Seconds([&] {
            std::unique_ptr<unsigned char[]> out(new unsigned char[encrypted.size() + 16]);
            auto* context = EVP_CIPHER_CTX_new();
            int length = 0, rest = 0;
            EVP_DecryptInit_ex(context, EVP_aes_256_cbc(), nullptr, reinterpret_cast<const unsigned char*>(BundleKey().data()),
                               reinterpret_cast<const unsigned char*>("0123456789abcdef"));
            EVP_DecryptUpdate(context, out.get(), &length, reinterpret_cast<const unsigned char*>(encrypted.data()), int(encrypted.size()));
            EVP_DecryptFinal_ex(context, out.get() + length, &rest);
            benchmark::DoNotOptimize(out[length - 1]);
            EVP_CIPHER_CTX_free(context);
        }));
    }
    std::filesystem::remove(path);
    state.counters["ours_ms"] = ours * 1e3;
    state.counters["bare_ms"] = bare * 1e3;
    state.counters["ratio"] = ours / bare;
    state.counters["main_thread_share"] = main / ours;
}
BENCHMARK(ReadAndDecipher)->Iterations(20)->Unit(benchmark::kMillisecond);
