// The built-in modules of the scripts.
#include "engine/lua/lua.h"
#include "tests/peer.h"
#include <gmock/gmock.h>

using namespace engine;
using testing::HasSubstr;

extern "C" [[gnu::weak]] size_t __sanitizer_get_current_allocated_bytes();

static const char schema[] = R"(
syntax = "proto3";
package shop;
enum Kind { WEAPON = 0; POTION = 3; }
message Item { string name = 1; Kind kind = 2; repeated int32 marks = 3; uint64 id = 4; bytes raw = 5; optional float weight = 6; }
message Order { repeated Item items = 1; map<string, sint64> prices = 2; double total = 3; }
)";

// What protoc writes we read, and the other way round.
TEST(Modules, ProtocolBuffersMatchTheCompiler) {
    TemporaryFolder folder;
    folder.Write("shop.proto", schema);
    auto protoc = [&](const char* how) {
        return std::system(("cd " + folder.path + " && protoc --" + how + "=shop.Order shop.proto < in > out").c_str()) == 0;
    };
    auto output = [&] {
        std::ifstream file(folder.path + "/out", std::ios::binary);
        return std::string(std::istreambuf_iterator<char>(file), {});
    };
    LuaState lua;
    lua.globals().Set("schema", std::string(schema));
    auto bytes = lua.Run(R"lua(
        pb = require "pb"
        pb.load(schema, "shop.proto")
        return pb.encode("shop.Order", {total = 2.5, prices = {axe = -7, [123456789012345] = 1, [1.5] = 2},
            items = {{name = "axe", kind = "POTION", marks = {1, -2, 300}, id = 18446744073709551615ULL, raw = "\0\255"}}})
    )lua",
                         "=test")[0];
    folder.Write("in", *bytes.If<std::string>());
    ASSERT_TRUE(protoc("decode"));
    for (auto* line : {"name: \"axe\"", "kind: POTION", "marks: -2", "id: 18446744073709551615", "raw: \"\\000\\377\"", "value: -7",
                       "key: \"123456789012345\"", "key: \"1.5\"", "total: 2.5"})
        EXPECT_THAT(output(), HasSubstr(line));

    folder.Write("in",
                 R"(items { name: "bow" marks: 5 marks: 6 id: 9007199254740993 weight: 0 } items {} prices { key: "bow" value: 12 })");
    ASSERT_TRUE(protoc("encode"));
    lua.globals().Set("bytes", output());
    lua.Run(R"lua(
        local order = pb.decode("shop.Order", bytes)
        local bow, empty = unpack(order.items)
        assert(bow.name == "bow" and bow.marks[2] == 6 and bow.id == 9007199254740993ULL and bow.weight == 0 and bow.kind == 0)
        assert(({[bow.id] = "mine"})[require "int64".new "9007199254740993"] == "mine")
        assert(empty.name == "" and empty.weight == nil and order.prices.bow == 12 and order.total == 0)

        local function fails(text, ...) local ok, message = pcall(...) assert(not ok and message:find(text, 1, true), message) end
        fails("no message type", pb.encode, "shop.Nothing", {})
        fails("has no field 'colour'", pb.encode, "shop.Item", {colour = 1})
        fails("out of its range", pb.encode, "shop.Item", {marks = {3000000000}})
        fails("are no", pb.decode, "shop.Order", "\255\255\255")
        pb.load 'syntax = "proto3"; message Ring { Ring next = 1; }'
        local ring = {}
        ring.next = ring
        fails("nested too deeply", pb.encode, "Ring", ring)
        fails("line 1", pb.load, "message {")

        assert(pb.load(schema))                                                  -- by a second script, or by one that begins anew
        pb.load(schema:gsub("double total", "string note = 4; %0"), "shop.proto")                     -- the game is updated while it runs
        assert(pb.decode("shop.Order", pb.encode("shop.Order", {note = "new"})).note == "new")
        local bag = 'syntax = "proto3"; import "coin.proto"; message Bag { Coin coin = 1; }'
        for i, field in ipairs{"gold", "silver", "silver", "gold"} do
            pb.load('syntax = "proto3"; message Coin { int32 ' .. field .. ' = 1; }', "coin.proto")
            pb.load(bag, "bag.proto")                                                                 -- the same, with another coin in it
            assert(pb.decode("Bag", pb.encode("Bag", {coin = {[field] = i}})).coin[field] == i)
            pb.load('syntax = "proto3"; message Purse { int32 ' .. field .. ' = 1; }')                -- each under a name of its own
            assert(pb.decode("Purse", pb.encode("Purse", {[field] = i}))[field] == i)
        end
    )lua",
            "=test");
}

TEST(Modules, MessagesThatAreLoadedAgainUnchangedTakeNoMemory) {
    if (!__sanitizer_get_current_allocated_bytes) GTEST_SKIP() << "only the sanitizers count the memory in use";
    LuaState lua;
    lua.Run(R"lua(
        local pb = require "pb"
        function start(bag)
            pb.load('syntax = "proto3"; message Coin { int32 worth = 1; }', "coin.proto")
            pb.load('syntax = "proto3"; import "coin.proto"; message Bag { Coin ' .. bag .. ' = 1; }', "bag.proto")
            collectgarbage()
        end
        start "coin"
        for _ = 1, 3 do start "first" end  -- the game has been updated
    )lua",
            "=test");
    const size_t before = __sanitizer_get_current_allocated_bytes();
    lua.Run("for _ = 1, 100 do start 'first' end", "=test");
    EXPECT_LT(__sanitizer_get_current_allocated_bytes(), before + 100'000);
}

TEST(Modules, WhereTimeAndMemoryGo) {
    LuaState lua;
    lua.Run(R"lua(
        local profiler, memory = require "profiler", require "memory"
        profiler.start()
        local until_, n = os.clock() + 0.2, 0
        while os.clock() < until_ do n = n + 1 end
        local busiest = profiler.stop()[1]
        assert(busiest.line:find "test" and busiest.share > 0.3, busiest.line)

        local before = memory.snapshot()
        hoard = {treasure = {}}
        local roads = table.concat(memory.grown(before, memory.snapshot()), "\n")
        assert(roads:find "_G.hoard.treasure", roads)
    )lua",
            "=test");
}
