// Building a report from Lua, and a frame of a long one.
#include "bench/measure.h"
#include "tests/framework/battle/player/BattleWorld.h"

using namespace engine;

namespace benches {
struct Deaf : Component {
    void AppendHud(uint32_t, int, int, int, int, uint32_t, int) {}
};
}
DESCRIBE(benches::Deaf, Component) { METHODS(AppendHud) }

static LuaFunction Function(const char* code) { return *BattleWorld::Lua().Run(code, "=bench")[0].If<LuaFunction>(); }

static void AppendsFromLua(benchmark::State& state) {  // at most 3
    BattleWorld world;
    const Value deaf = CreateObject("Deaf")->AddComponent<benches::Deaf>(), player = world.Lua().globals().Get("player");
    const auto append = Function("return function(to) for i = 1, 10000 do to:AppendHud(7, -i, 0, 0, i % 3, 1, i) end end");
    const auto begin = Function("return function() player:ClearBattle() player:BeginSkill(1, '', 0, 0) end");
    double ours = 1e9, bare = 1e9;
    for (auto _ : state) {
        begin.Call({});
        ours = std::min(ours, TimeOf([&] { append.Call({player}); }));
        bare = std::min(bare, TimeOf([&] { append.Call({deaf}); }));
    }
    Report(state, ours, bare);
}
BENCHMARK(AppendsFromLua)->Iterations(100);

// The frames of its last 15 skills, from the same events on.
static void FramesLateInALongReport(benchmark::State& state) {  // at most 1.2
    BattleWorld world;
    const auto playUpTo = Function(R"lua(return function(skills)
        player:ClearBattle()
        begin(1, 7)
        for i = 1, skills do
            local caster, target = i % 2 == 0 and 1 or 7, i % 2 == 0 and 7 or 1
            player:BeginSkillNew(caster, {target}, skill "blow", i, 0, i)
            player:AppendHud(target, i % 4 < 2 and -100 or 100, 0, 0, 0, caster, 0)
            player:AppendFloatText(target, "damage", "-100", 0, 0, 0, 0, nil)
            player:AppendAction(target, skill "hit", 0)
        end
        load()
        player:Play()
        while player:GetPlayingEpisode().skillId < skills - 15 do frame(0.3) end
        heard = {}
        collectgarbage()
    end)lua");
    auto framesOf = [&](int skills) {
        playUpTo.Call({skills});
        Time::Drive(1 / 60.);
        return TimeOf([] { RunFor(18); });
    };
    double late = 1e9, early = 1e9;
    for (auto _ : state) {
        late = std::min(late, framesOf(2000));
        early = std::min(early, framesOf(20));
    }
    Report(state, late, early);
}
BENCHMARK(FramesLateInALongReport)->Iterations(7);
