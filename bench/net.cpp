// The game server's frames beside copying the same bytes and beside the bare decoder; configuration tables beside the bare calls
// that build the same Lua tables.
#include "engine/core/log.h"
#include "engine/data/codec.h"
#include "engine/lua/lua.h"
#include "framework/net/tcp/TcpPacker.h"
#include "tests/framework/update/lua-instance.h"

#include <benchmark/benchmark.h>
#include <chrono>
#include <cstring>
#include <filesystem>

using namespace engine;
using namespace Dravo::Base;

template<class F> static double Seconds(F f) {
    auto start = std::chrono::steady_clock::now();
    f();
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

// Both sides by turns; the best of each counts.
template<class A, class B> static void Compare(benchmark::State& state, A ours, B bare) {
    double best = 1e9, bestBare = 1e9;
    for (auto _ : state) {
        best = std::min(best, Seconds(ours));
        bestBare = std::min(bestBare, Seconds(bare));
    }
    state.counters["ours_us"] = best * 1e6;
    state.counters["bare_us"] = bestBare * 1e6;
    state.counters["times"] = best / bestBare;
}

// Messages of some KiB, as they come out of the socket.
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
    std::string copy(stream.size(), 0);
    Compare(state, [&] {
        for (size_t at = 0; at < stream.size(); at += Read) {
            packer.Unpack(stream.data() + at, int(std::min<size_t>(Read, stream.size() - at)), pool);
            while (auto node = packer.RecvQueue().Pop()) {
                benchmark::DoNotOptimize(node->item.data[0]);
                pool.Recycle(std::move(node));
            }
        }
    }, [&] {
        for (int i = 0; i < Count; ++i) {
            if (packed) LzoUnpack(payload, copy.data(), Length);
            else std::memcpy(copy.data() + size_t(i) * payload.size(), message.data(), message.size());
            benchmark::ClobberMemory();
        }
    });
}
BENCHMARK(Frames)->ArgName("packed")->Arg(0)->Arg(1)->Iterations(50);

// 50,000 rows of 24 fields.
static void ExportTable(benchmark::State& state) {
    auto folder = (std::filesystem::temp_directory_path() / "tables-XXXXXX").string();
    if (!mkdtemp(folder.data()) || std::system(("python3 tests/framework/update/tables.py " + folder + " little gbk raw 0 50000").c_str()) != 0)
        return state.SkipWithError("no tables; run it in the project's folder");
    auto lib = basetools::CBaseToolsExporter::CreateBaseToolsLib();
    auto center = lib->CreateDataCenter();
    if (!center->OpenDataSet(folder + "/set.dsr", folder, nullptr)) return state.SkipWithError(center->GetLastError().c_str());

    LuaState lua;
    LuaInstance raw(lua.raw());
    auto* L = lua.raw();
    lua_createtable(L, 0, 0);
    center->ExportDataToLua(raw, -1, 0);                     // what the bare calls build again
    Compare(state, [&] {
        lua_createtable(L, 0, 0);
        if (!center->ExportDataToLua(raw, -1, 0)) state.SkipWithError(center->GetLastError().c_str());
        lua_settop(L, 1);
        lua_gc(L, LUA_GCCOLLECT, 0);
    }, [&] {
        auto copy = [&](auto& self, int from) -> void {      // of the table at that place, onto the top
            lua_createtable(L, 0, 0);
            int to = lua_gettop(L);
            for (lua_pushnil(L); lua_next(L, from);) {
                int value = lua_gettop(L);
                lua_pushvalue(L, -2);
                if (lua_type(L, value) == LUA_TTABLE) {
                    self(self, value);
                } else if (lua_type(L, value) == LUA_TSTRING) {
                    size_t length;
                    auto* text = lua_tolstring(L, value, &length);
                    lua_pushlstring(L, text, length);
                } else {
                    lua_pushnumber(L, lua_tonumber(L, value));
                }
                lua_settable(L, to);
                lua_settop(L, value - 1);
            }
        };
        copy(copy, 1);
        lua_settop(L, 1);
        lua_gc(L, LUA_GCCOLLECT, 0);
    });
    std::filesystem::remove_all(folder);
}
BENCHMARK(ExportTable)->Iterations(5)->Unit(benchmark::kMillisecond);
