// The game server's frames beside copying the same bytes and beside the bare decoder.
#include "bench/measure.h"
#include "engine/core/log.h"
#include "engine/data/codec.h"
#include "framework/net/tcp/TcpPacker.h"

#include <cstring>

using namespace engine;
using namespace Dravo::Base;

// Messages of some KiB, as they come out of the socket. The ratio may be 3 for plain ones, and 1.11 for packed ones.
static void Frames(benchmark::State& state) {
    const bool packed = state.range(0);
    constexpr int Count = 2000, Length = 8000, Read = NetData::MAX_NET_PACKAGE_SIZE + 1024;
    std::string message, stream;
    for (int i = 0; int(message.size()) < Length; ++i) message += std::to_string(i * 7919) + " soldier ";
    message.resize(Length);
    const std::string payload = packed ? LzoPack(message) : message;
    for (int i = 0; i < Count; ++i) {
        uint16_t field = uint16_t(payload.size() | (packed ? TcpPacker::CompressFlag : 0));
        stream.append(reinterpret_cast<char*>(&field), 2).append(payload);
    }
    TcpPacker packer;
    MemPool pool;
    std::vector<char> copy(Length);
    Compare(
        state,
        [&] {
            for (size_t at = 0; at < stream.size(); at += Read) {
                packer.Unpack(stream.data() + at, int(std::min<size_t>(Read, stream.size() - at)), pool);
                while (auto node = packer.RecvQueue().Pop()) {
                    benchmark::DoNotOptimize(node->item.data[0]);
                    pool.Recycle(std::move(node));
                }
            }
        },
        [&] {
            for (int i = 0; i < Count; ++i) {
                const char* from = stream.data() + size_t(i) * (2 + payload.size()) + 2;
                if (packed) LzoUnpack({from, payload.size()}, copy.data(), Length);
                else std::memcpy(copy.data(), from, payload.size());
                benchmark::ClobberMemory();
            }
        });
}
BENCHMARK(Frames)->ArgName("packed")->Arg(0)->Arg(1)->Iterations(50);
