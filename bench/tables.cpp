// Exporting a configuration table of 50,000 rows and 24 fields, beside the bare calls that build the same Lua tables out of values
// that lie ready in memory. At most 3 times as long.
#include "bench/measure.h"
#include "engine/lua/lua.h"
#include "framework/main/datacenter/LuaInstance.h"
#include "tests/peer.h"

using namespace basetools;

// Notes the calls of an export that do something, to make them again without it.
struct Recording : LuaInstance {
    struct Call {
        enum { Top, Table, Get, Set, Number, Text } what;
        int count = 0;  // a place of the stack, or a text's length
        double number = 0;
    };
    std::vector<Call> calls;
    std::string texts;
    lua_State* const L;

    explicit Recording(lua_State* L) : LuaInstance(L), L(L) {}
    void lua_settop(int top) override { Note({Call::Top, top}); }
    void lua_pop(int count) override { Note({Call::Top, -count - 1}); }
    void lua_newtable() override { Note({Call::Table}); }
    void lua_gettable(int index) override { Note({Call::Get, index}); }
    void lua_settable(int index) override { Note({Call::Set, index}); }
    void lua_pushnumber(int value) override { lua_pushnumber(double(value)); }
    void lua_pushnumber(double value) override { Note({Call::Number, 0, value}); }
    void lua_pushstring(std::string_view text) override {
        texts += text;
        Note({Call::Text, int(text.size())});
    }

    void Note(Call call) {
        calls.push_back(call);
        const char* text = texts.data() + texts.size() - (call.what == Call::Text ? call.count : 0);
        Make(call, text);
    }
    void Make(const Call& call, const char*& text) const {
        switch (call.what) {
        case Call::Top: return ::lua_settop(L, call.count);
        case Call::Table: return lua_createtable(L, 0, 0);
        case Call::Get: return ::lua_gettable(L, call.count);
        case Call::Set: return ::lua_settable(L, call.count);
        case Call::Number: return ::lua_pushnumber(L, call.number);
        case Call::Text: return lua_pushlstring(L, std::exchange(text, text + call.count), size_t(call.count));
        }
    }
    void Replay() const {
        const char* text = texts.data();
        for (auto& call : calls) Make(call, text);
    }
};

static void ExportTable(benchmark::State& state) {
    TemporaryFolder folder;
    if (std::system(("python3 tests/framework/main/tables.py " + folder.path + " little gbk raw 0 50000").c_str()) != 0)
        return state.SkipWithError("no tables; run it in the project's folder");
    auto lib = CBaseToolsExporter::CreateBaseToolsLib();
    auto center = lib->CreateDataCenter();
    if (!center->OpenDataSet(folder.path + "/set.dsr", folder.path, nullptr)) return state.SkipWithError(center->GetLastError().c_str());

    engine::LuaState lua;
    auto* L = lua.raw();
    auto seconds = [&](auto fill) {  // of filling a new table, on a heap without garbage
        lua_settop(L, 0);
        lua.Collect();
        lua_createtable(L, 0, 0);
        return TimeOf(fill);
    };
    auto exportTo = [&](ILuaInstance& to) {
        if (!center->ExportDataToLua(to, -1, 0)) state.SkipWithError(center->GetLastError().c_str());
    };
    LuaInstance plain(L);
    Recording recording(L);
    seconds([&] { exportTo(recording); });

    double ours = 1e9, bare = 1e9;
    for (auto _ : state) {
        ours = std::min(ours, seconds([&] { exportTo(plain); }));
        bare = std::min(bare, seconds([&] { recording.Replay(); }));
    }
    Report(state, ours, bare);
}
BENCHMARK(ExportTable)->Iterations(5)->Unit(benchmark::kMillisecond);
