#include "engine/core/engine.h"
#include "engine/lua/lua.h"
#include <gmock/gmock.h>
#include <thread>

using namespace engine;
using testing::ElementsAre;
using testing::HasSubstr;

namespace tests {

enum class Mood : uint8_t { Calm, Angry = 200 };

struct Weapon : std::enable_shared_from_this<Weapon> {
    std::string name;
    int power = 1;
    List<int> notches;
    static constexpr int strongest = 9;
    int Swing(int times);
};

using Debts = std::unordered_map<std::string, int>;

struct Knight : Component {
    enum class Rank { Page, Lord };
    int hits = 0;
    uint32_t mask = 0;
    int64_t seed = 0;
    float speed = 1;
    Mood mood = Mood::Calm;
    std::string motto;
    std::optional<std::string> title;
    Ref<Knight> rival;
    Weapon weapon;
    List<Weapon> spares;
    List<std::string> songs;
    std::map<std::string, int> purse;
    std::map<std::string, Weapon> rack;
    RoutineHandle errand;
    SharedRef<Weapon> relic;
    std::shared_ptr<Weapon> shield;
    List<std::shared_ptr<Weapon>> trophies;
    SharedRef<Debts> debts;
    std::vector<uint8_t> seal;
    Vector3 aim;
    Callback<int(int)> advice;
    Event<int> onHit;
    static int count;
    static constexpr int most = 12;

    float weight() const { return weight_; }
    void weight(float v) {
        if (v < 0) throw Error("a knight weighs something");
        weight_ = v;
    }
    SharedRef<Debts> Owed() {
        debts->erase("paid");
        return debts;
    }
    int Add(int a, int b = 10, bool minus = false) { return minus ? a - b : a + b; }
    void Refresh(int from, int to) { motto = Format("range {} {}", from, to); }
    void Refresh(Ref<Knight> other) { motto = "knight " + other->motto; }
    void Refresh(const std::string& text) { motto = "text " + text; }
    bool Measure(const std::string& what, int& width, float& height) {
        width = int(what.size());
        height = 0.5f;
        return true;
    }
    float Turn(Vector2& way, float by) {
        way = way * by;
        return by;
    }
    bool Meet(Ref<Knight>& other, std::shared_ptr<Weapon>& held) {
        other = rival;
        held = shield;
        return true;
    }
    Routine March(int steps);
    void Hit(int n) {
        hits += n;
        onHit(n);
    }
    double Sum(const List<double>& all) {
        double s = 0;
        for (double d : all) s += d;
        return s;
    }
    Value Echo(const Value& v) { return v; }
    void Advise(int) { throw Error("a knight knows best"); }
    int Greet(const std::string& name);
    static std::string Shout(const std::string& text);

private:
    float weight_ = 80;
};
struct Squire : Knight {};
int Knight::count = 3;
int Weapon::Swing(int times) {
    REPLACEABLE(Swing, times);
    return times;
}
Routine Knight::March(int steps) {
    REPLACEABLE_ROUTINE(March, steps);
    for (; steps > 0; --steps) {
        ++hits;
        co_await NextFrame();
    }
}
int Knight::Greet(const std::string& name) {
    REPLACEABLE(Greet, name);
    return int(name.size());
}
std::string Knight::Shout(const std::string& text) {
    REPLACEABLE_STATIC(Shout, text);
    return text + "!";
}

}
DESCRIBE(tests::Mood) { VALUES(Calm, Angry) }
DESCRIBE(tests::Debts) {}
DESCRIBE(tests::Weapon) {
    FIELDS(name, power, notches)
    STATICS(strongest)
    METHODS(Swing)
    METHOD(Whet, [](const std::shared_ptr<tests::Weapon>& self) { ++self->power; })
}
DESCRIBE(tests::Knight, Component) {
    FIELDS(hits, mask, seed, speed, mood, motto, title, rival, weapon, spares, songs, purse, relic, seal, aim, advice, onHit, debts)
    FIELDS(shield, trophies, rack, errand)
    METHODS(Owed)
    STATICS(count, most)
    PROPERTIES(weight)
    METHODS(Add, Measure, Turn, Meet, March, Hit, Sum, Echo, Advise, Greet, Shout)
    OVERLOAD(Refresh, void(int, int))
    OVERLOAD(Refresh, void(Ref<tests::Knight>))
    OVERLOAD(Refresh, void(const std::string&))
    METHOD(Warm, [](Ref<tests::Knight> self, int by = 2) { self->speed += float(by); })
}
DESCRIBE(tests::Knight::Rank) { VALUES(Page, Lord) }
DESCRIBE(tests::Squire, tests::Knight) {}

namespace tests {

struct LuaTest : testing::Test {
    std::unique_ptr<LuaState> lua;
    Ref<Knight> knight;
    void SetUp() override {
        setenv("LUA_PATH", "/none/?.lua;;", 1);  // as people add a place to the usual ones
        LogToOutput(false);
        Options options;
        options.headless = true;
        options.frameSeconds = 1 / 60.;
        Start(options);
        lua = std::make_unique<LuaState>();
        knight = CreateObject("Bors")->AddComponent<Knight>();
        lua->globals().Set("knight", knight);
    }
    void TearDown() override {
        knight = nullptr;
        lua = nullptr;
        Stop();
        EXPECT_THAT(LiveObjects(), testing::IsEmpty());
    }
    void Run(const char* code) { lua->Run(code, "=test"); }
    std::string ErrorOf(const std::string& code) {
        try {
            lua->Run(code, "=test");
        } catch (const LuaError& e) {
            return e.what();
        }
        return "no error";
    }
};

TEST_F(LuaTest, MembersOfAClass) {
    Run(R"lua(
        local Knight = CS.tests.Knight
        assert(knight:Add(2, 3) == 5 and knight:Add(2) == 12 and knight:Add(2, nil, nil) == 12)
        knight.hits = 7;            assert(knight.hits == 7)
        knight.mask = bit.bor(0x80000000, 1)
        assert(knight.mask == 0x80000001)
        knight.seed = 9007199254740993LL
        assert(knight.seed == 9007199254740993LL)
        knight.mood = CS.tests.Mood.Angry
        assert(knight.mood == 200)
        assert(knight.title == nil)
        knight.title = "";          assert(knight.title == "")
        knight.seal = "a\0b";       assert(knight.seal == "a\0b")
        knight.rival = knight;      assert(knight.rival == knight)
        knight.weight = 90;         assert(knight.weight == 90)
        knight.aim = CS.Vector3.New(1, 2, 3)
        assert(knight.aim.z == 3 and knight.aim.length > 3.7)
        knight.aim = {y = 4};       assert(knight.aim.y == 4 and knight.aim.x == 0)
        knight.aim = CS.Vector2.New(5, 6)                           -- as in C++
        assert(knight.aim.y == 6 and knight.aim.z == 0 and CS.Vector2.Distance(knight.aim, CS.Vector2.New(5, 6)) == 0)
        knight:Warm();              assert(knight.speed == 3)
        assert(Knight.count == 3)
        Knight.count = 4
        local fits, width, height = knight:Measure("four")
        assert(fits == true and width == 4 and height == 0.5)
        local way = CS.Vector2.New(1, 2)
        local by, turned = knight:Turn(way, 3)
        assert(by == 3 and turned.y == 6 and way.y == 6)            -- what a method changes may be passed
        knight.shield = CS.tests.Weapon.New "targe"
        local mine = CS.tests.Weapon.New "mine"
        local met, other, held = knight:Meet(knight, mine)
        assert(met and other == knight.rival and held.name == "targe" and mine.name == "mine")
        assert(CS.tests.Squire.Rank.Lord == 1)
        knight:Refresh(1, 2);       assert(knight.motto == "range 1 2")
        knight:Refresh(knight);     assert(knight.motto == "knight range 1 2")
        knight:Refresh("x");        assert(knight.motto == "text x")
        assert(knight.enabled and knight.name == "Bors" and knight.object:GetComponent(Knight) == knight)
        local page = CS.SceneObject.New("page", knight.transform)
        assert(page:GetComponentInParent(Knight) == knight and #knight:GetComponentsInChildren(CS.Transform) == 2)
        assert(knight.object:GetComponentInChildren(Knight) == knight and page:GetComponentInChildren(Knight) == nil)
        assert(#knight.transform.children == 1 and knight.transform.children[1] == page.transform)
        page.transform:Translate(2, 0, 0)
        knight.transform:LookAt(page.transform)
        assert(knight.transform.forward.x > 0.99)
        page.transform:Translate(0, 0, 1, true)
        assert(page.transform.position == CS.Vector3.New(0, 0, -1))
        assert(knight:Sum{1, 2, 3.5} == 6.5)
        assert((2 * CS.Vector3.New(1, 2, 3)).z == 6)                -- a number first, among several forms
        assert(CS.Quaternion.Euler(0, 90, 0) == CS.Quaternion.Euler(CS.Vector3.New(0, 90, 0)))
        local up = CS.Vector3.up
        local at, velocity = CS.Vector3.SmoothDamp(up / 2, up, nil, 0.2, 0.1)      -- at first there is none
        assert(at.y > 0.5 and velocity.y > 0)
        assert(tostring(up / 2) == "(0, 0.5, 0)" and tostring(CS.tests.Weapon.New "sword") == "(tests.Weapon)")
        assert(CS.Plane.New(up, CS.Vector3.New(5, 2, 0)).distance == -2 and CS.Plane.New(up, -2).distance == -2)
        assert(CS.Color.New(1, 0, 0) == CS.Color.New(1, 0, 0, 1) and CS.Color.New(1, 0, 0) ~= CS.Color.New(1, 0, 0, 0))
        assert(CS.Vector2Int.New(3, 4) == CS.Vector2Int.New(3, 4) and CS.Rect.New(0, 0, 2, 1) ~= CS.Rect.New(0, 0, 2, 2))
        assert(CS.Rect.New(1, 2, 3, 4).yMax == 6 and CS.Rect.New(1, 2, 4, 4).center == CS.Vector2.New(3, 4))
        local curve = CS.Curve.New()
        assert(knight:Echo(2 ^ 40) == 2 ^ 40 and knight:Echo(0.5) == 0.5 and knight:Echo(curve) == curve)
    )lua");
    EXPECT_EQ(knight->mask, 0x80000001u);
    EXPECT_EQ(knight->seed, 9007199254740993);
    EXPECT_EQ(Knight::count, 4);
    TearDown();
    SetUp();
    EXPECT_EQ(Knight::count, 3);  // a new start finds nothing of the last run's scripts
}

TEST_F(LuaTest, NumbersHolesAndNoneGivenForOtherThings) {
    Run(R"lua(
        for _, case in ipairs{
            {123456789012345, "123456789012345"}, {-2 ^ 53, "-9007199254740992"}, {1.5, "1.5"}, {1e300, "1e+300"},
            {9007199254740993LL, "9007199254740993"}, {18446744073709551615ULL, "18446744073709551615"},
        } do
            knight.motto = case[1]
            assert(knight.motto == case[2], knight.motto)
        end
        assert(knight:Echo(18446744073709551615ULL) == 18446744073709551615ULL)
        local names = {[knight:Echo(9007199254740993LL)] = "Ann"}
        assert(names[require "int64".new "9007199254740993"] == "Ann")
        for _, holes in ipairs{{{"x", nil, "z"}, "x||z"}, {{nil, nil, "z"}, "||z"}, {{"x", [1e6] = "z"}, "x"}, {{[0] = "x", "y"}, "x|y"}} do
            knight.songs = holes[1]
            assert(table.concat({unpack(knight.songs)}, "|") == holes[2], holes[2])
        end
        assert(knight:Sum{1, nil, 3} == 1)                          -- no number can be absent
        knight.errand = knight:StartRoutine(knight:March(1))
        knight.errand = nil
        assert(knight.errand == nil)

        local strict = {__index = function(_, key) error("no " .. key) end}
        for _, n in pairs(setmetatable({1}, setmetatable(strict, strict))) do assert(n == 1) end
    )lua");
}

TEST_F(LuaTest, ARoutineOfANativeMethodIsAScriptsToStart) {
    Run("local march = knight:March(3) knight:StartRoutine(march)");
    EXPECT_EQ(knight->hits, 1);
    Frame();
    Frame();
    Frame();
    EXPECT_EQ(knight->hits, 3);
}

TEST_F(LuaTest, RecordsListsAndMapsStayConnected) {
    Run(R"lua(
        knight.weapon.power = 8
        knight.weapon.notches:Add(5)
        knight.spares = {{name = "axe"}, {name = "bow", power = 2}}
        local axe = knight.spares[1]
        axe.notches:Add(3)
        axe.power = 9
        assert(#knight.spares == 2 and knight.spares[1].notches[1] == 3 and knight.spares[3] == nil)

        local songs = knight.songs
        songs:Add "b"; songs:Insert(1, "a"); songs[3] = "c"
        assert(songs:IndexOf "b" == 2 and songs:Contains "c" and not songs:Contains "d" and not songs:Remove())
        assert(songs:Remove "b" and not songs:Remove "b")
        local walked = ""
        for i, song in pairs(songs) do walked = walked .. i .. song end
        for _, song in ipairs(songs) do walked = walked .. song end
        assert(walked == "1a2cac" and select("#", unpack(songs)) == 2)

        local purse = knight.purse
        purse.gold, purse.tin = 3, 4
        purse["Add"] = 5
        purse.tin = nil
        local sum = 0
        for coin, n in pairs(purse) do sum = sum + n; purse[coin] = nil end
        purse.gold, purse.tin = 1, 2
        for _, n in pairs(purse) do assert(n); native.clear(purse) end
        assert(sum == 8 and #purse == 0)
        purse.gold = 1
        native.clear(purse)
        assert(#knight.purse == 0)

        knight.relic = CS.tests.Weapon.New{name = "grail"}
        knight.relic.power = 3
        assert(knight.relic == knight.relic and knight.relic.name == "grail")
        local sword = CS.tests.Weapon.New "sword"
        knight.relic, sword.power = sword, 3
        assert(rawequal(knight.relic, sword))
        gone = axe
    )lua");
    knight->spares.clear();
    EXPECT_EQ(knight->weapon.power, 8);
    EXPECT_THAT(knight->weapon.notches, ElementsAre(5));
    EXPECT_EQ(knight->relic->power, 3);
    EXPECT_THAT(ErrorOf("return gone.power"), HasSubstr("no longer in its list"));
    Run("knight.spares:Clear()");

    knight->relic = std::make_shared<Weapon>();  // as any value it is still itself, and no copy
    Run("assert(rawequal(knight:Echo(knight.relic), knight.relic))");
}

TEST_F(LuaTest, WhatIsWrittenOverOrRemovedStaysWithItsHolder) {
    Run(R"lua(
        -- one that is put back lives on in its place
        for _, case in ipairs{
            {"songs", {"a"}, {"b"}, function(x) return x[1] end, function(x) x:Add "c" end, function(x) return x[2] == "c" end},
            {"purse", {a = 1}, {a = 2}, function(x) return x.a end, function(x) x.c = 3 end, function(x) return x.c == 3 end},
            {"weapon", {name = "a"}, {name = "b"}, function(x) return x.name end, function(x) x.power = 7 end,
             function(x) return x.power == 7 end},
        } do
            local field, first, second, read, change, changed = unpack(case)
            knight[field] = first
            local old, value = knight[field], read(knight[field])
            knight[field] = second
            assert(read(old) == value and read(knight[field]) ~= value, field)
            knight[field] = old
            assert(read(knight[field]) == value, field)
            change(old)
            assert(changed(knight[field]), field)
            knight[field] = knight[field]
            assert(changed(knight[field]), field)
        end

        local heard = ""
        knight.onHit = function() heard = heard .. "old " end
        local old = knight.onHit
        knight.onHit = function(n) old(n); heard = heard .. "new" end
        knight:Hit(1)
        assert(heard == "old new")
        knight.onHit = nil

        knight.spares = {{name = "axe"}, {name = "bow", notches = {1}}, {name = "club"}}
        local spares = knight.spares
        local axe, notches, club = spares[1], spares[2].notches, spares[3]
        assert(spares[3] == club and spares:IndexOf(club) == 3 and spares:Contains(axe))
        spares[1], spares[2] = spares[2], spares[1]
        assert(spares[1].name == "bow" and spares[2].name == "axe" and axe.name == "axe" and notches[1] == 1)
        spares:Insert(1, {name = "dirk"})
        assert(club.name == "club" and spares:IndexOf(club) == 4)
        spares:RemoveAt(1)
        assert(spares:Remove(club) and club.name == "club" and #spares == 2 and not spares:Contains(club))
        spares:Add(club)
        club.power = 5
        assert(spares[3].power == 5)
        spares:Clear()
        assert(club.power == 5 and #spares == 0)
        knight.relic = club
        assert(club.name == "club" and knight.relic.name == "club")

        local rack = knight.rack
        rack.left, rack.right = {name = "axe"}, {name = "bow"}
        local axe = rack.left
        rack.left, rack.right = rack.right, rack.left
        assert(rack.left.name == "bow" and rack.right.name == "axe" and axe.name == "axe")
        local bow = rack.left
        rack.left = nil
        assert(bow.name == "bow" and rack.left == nil)
    )lua");
    EXPECT_EQ(knight->songs, (List<std::string>{"a", "c"}));
}

TEST_F(LuaTest, SharedMapsAreLiveAndAbsentOnesAreErrors) {
    EXPECT_THAT(ErrorOf("knight:Owed()"), HasSubstr("an absent record was used"));
    Run("knight.debts = {smith = 2, paid = 1}; knight:Owed().inn = 3; knight.debts = knight.debts");
    EXPECT_EQ(*knight->debts, (tests::Debts{{"smith", 2}, {"inn", 3}}));
    EXPECT_THAT(ErrorOf("knight.mood = 3"), HasSubstr("a value of tests.Mood expected"));
}

TEST_F(LuaTest, MistakesAreErrorsWithAPlace) {
    const std::pair<const char*, const char*> cases[] = {
        {"knight.speeed = 1", "tests.Knight has no member 'speeed' that can be set"},
        {"return knight.wieght", "tests.Knight has no member 'wieght'; similar: weight, "},
        {"return CS.tests.Night", "no class or namespace 'tests.Night'"},
        {"return CS.knight", "no class or namespace 'knight'; similar: tests.Knight, "},
        {"return CS.engine.Knight", "no class or namespace 'engine.Knight'; similar: tests.Knight, "},
        {"return CS.teests.Knight", "no class or namespace 'teests'; similar: tests, "},
        {"return CS.engine.Kye", "no class or namespace 'engine.Kye'; similar: engine.Key, "},
        {"knight:Add(1, 'x')", "tests.Knight.Add: argument 2: a number expected, not string"},
        {"knight:Add(1, 0/0)", "tests.Knight.Add: argument 2: a number expected, not nan"},
        {"knight.Add(1, 2)", "called without its object"},
        {"knight:Refresh(true)", "no form of it takes these arguments"},
        {"knight.weight = -1", "test:1: a knight weighs something"},
        {"knight.spares = {{name = 'a', colour = 1}}", "a list expected, not a table with other contents"},
        {"CS.tests.Knight.New()", "add it to a scene object"},
        {"knight.songs[5] = 'x'", "index 5 in a list of"},
        {"CS.tests.Knight.most = 1", "no static member 'most' that can be set"},
        {"knight:GetComponent(nil)", "a class expected"},
        {"knight:GetComponent('Shield')", "engine.Component.GetComponent: argument 1: a class expected"},
        {"knight.transform.Find('Shield')", "engine.Transform.Find was called without its object"},
        {"knight.transform.Rotate(0, 9, 0)", "engine.Transform.Rotate was called without its object"},
        {"knight.transform:Rotate(9)", "known: (engine.Vector3, a boolean) or (a number, a number, a number"},
        {"knight.onHit:Add(function() knight:Hit(0) end) knight:Hit(0)", "too many native calls inside each other"},
        {"knight.onHit = function() knight.onHit(0) end knight.onHit(0)", "too many native calls inside each other"},
        {"print(setmetatable({}, {__tostring = print}))", "too many native calls inside each other"},
        {"knight.weapon = {strongest = 1}", "a table with other contents"},
        {"CS.Color:New(1)", "not the class engine.Color"},
        {"CS.tests.Weapon.Whet(nil)", "called without its object"},
        {"knight.object = nil", "no member 'object' that can be set"},
        {"knight.shield = nil", "tests.Weapon expected, not nil"},
        {"knight.trophies:Add(nil)", "tests.Weapon expected, not nil"},
        {"knight.relic = knight.songs", "tests.Weapon expected, not a native list"},
        {"knight.purse = setmetatable({}, {__pairs = function() error 'no purse' end})", "no purse"},
        {"local advise = function(n) return knight:Advise(n) end advise(1)", "tests.Knight.Advise: a knight knows best"},
        {"local drop = function(list) return list:RemoveAt(70) end drop(knight.songs)", "RemoveAt: index 70 in a list of"},
        {"for _ in pairs(knight) do end", "test:1: a list or map expected, not "},
        {"\nfor _ in ipairs(knight.weapon) do end", "test:2: a list or map expected, not "},
        {"error{}", "an error that is a table"},
        {"x = = 1", "unexpected symbol"},
    };
    for (auto& [code, text] : cases) EXPECT_THAT(ErrorOf(code), HasSubstr(text)) << code;
    EXPECT_THAT(ErrorOf("local function deep() knight.weight = -1 end deep()"), HasSubstr("in function 'deep'"));
    DestroyNow(knight->object);
    EXPECT_THAT(ErrorOf("knight:Add(1, 2)"), HasSubstr("has been destroyed"));
    Run("assert(knight ~= nil and rawequal(knight, knight) and knight.destroyed)");
}

TEST_F(LuaTest, FunctionsCrossBothWays) {
    Run(R"lua(
        heard = {}
        function first(n) heard[#heard + 1] = n end
        function second(n) heard[#heard + 1] = -n end
        knight.onHit:Add(first); knight.onHit:Add(second); knight.onHit:Add(first)
        assert(knight.onHit:Remove(first) and not knight.onHit:Remove(print))
        knight:Hit(4)
        knight.onHit(6)
        assert(table.concat(heard, " ") == "4 -4 6 -6")
        knight.advice = function(n) return n * 2 end
        assert(knight.advice == knight.advice and knight.advice(4) == 8)
    )lua");
    EXPECT_EQ(knight->advice(21), 42);
    Callback<int(int)> old = knight->advice;
    knight->advice = [](int n) {
        if (n < 0) throw Error("no advice");
        return n + 1;
    };
    Run("assert(knight.advice(1) == 2)");
    EXPECT_THAT(ErrorOf("knight.advice(-1)"), HasSubstr("no advice"));

    // native -> script -> native -> script, in a coroutine, with an error that passes all of them
    Run(R"lua(
        knight.advice = function(n) if n == 0 then error "the bottom" end return knight.advice(n - 1) end
        local ok, text = coroutine.resume(coroutine.create(function() knight.advice(5) end))
        assert(not ok and text:find "the bottom")
    )lua");
    EXPECT_THROW(knight->advice(3), LuaError);

    Run("knight.advice = function(n) knight.advice = nil; return n end");  // it ends itself while it runs
    EXPECT_EQ(knight->advice(9), 9);
    Run("knight.advice = function() return 'none' end");
    EXPECT_THAT([&] { knight->advice(1); }, testing::ThrowsMessage<LuaError>(HasSubstr(":1: a script function's result: a number")));
    knight->advice = old;

    std::string said;
    std::thread([&] {
        try {
            old(1);
        } catch (const Error& e) {
            said = e.what();
        }
        old = {};
    }).join();
    EXPECT_THAT(said, HasSubstr("only the main thread"));
    lua->Tick();
    auto kept = knight->advice;
    lua = nullptr;
    EXPECT_THROW(kept(1), LuaError);
}

TEST_F(LuaTest, ReplacedMethods) {
    Run(R"lua(
        local Knight = CS.tests.Knight
        native.replace(Knight, "Greet(const string &)", function(self, name) assert(self == knight); return 100 + #name end)
        assert(knight:Greet "ab" == 102)
        native.replace(Knight, "Shout", function(text)
            native.replace(Knight, "Shout", nil)                    -- takes itself out while it runs
            collectgarbage()
            return Knight.Shout(text) .. "?"
        end)
        assert(Knight.Shout "hey" == "hey!?" and Knight.Shout "hey" == "hey!")
        native.replace(Knight, "March", function(self, steps)
            native.replace(Knight, "March", nil)
            local march = self:March(steps)
            native.replace(Knight, "March", error)                  -- the method's own routine begins after this
            return march
        end)
        knight:StartRoutine(knight:March(1))
        assert(knight.hits == 1)
    )lua");
    EXPECT_EQ(knight->Greet("abc"), 103);

    // A copied record knows itself, too.
    Run("native.replace(CS.tests.Weapon, 'Swing', function(self, times) return self.power * times end)");
    knight->relic = std::make_shared<Weapon>();
    knight->relic->power = 3;
    EXPECT_EQ(Instantiate(knight)->relic->Swing(2), 6);
    std::thread([&] { EXPECT_EQ(Knight::Shout("x"), "x!"); }).join();
    EXPECT_THAT(ErrorOf("native.replace(CS.tests.Knight, 'Add', print)"), HasSubstr("no replaceable method Add"));
    lua = nullptr;  // a closed state gives the methods back
    EXPECT_EQ(knight->Greet("abc"), 3);
}

TEST_F(LuaTest, TablesAndModules) {
    auto globals = lua->globals();
    Run("Tiny = {Lang = {Get = function(id) return 'text ' .. id end}}; Base = {x = 1}; Heir = setmetatable({}, {__index = Base})");
    EXPECT_EQ(globals.GetPath("Tiny.Lang.Get").If<LuaFunction>()->Call({7})[0].text(), "text 7");
    EXPECT_FALSE(globals.GetPath("Tiny.Nobody.Get"));
    EXPECT_EQ(globals.Get<LuaTable>("Heir").Get("x").number(), 1);
    EXPECT_FALSE(globals.Get<Callback<void(float)>>("Base"));
    auto table = lua->NewTable();
    table.Set(1, "one");
    table.Set("two", 2.5);
    EXPECT_EQ(table.length(), 1);
    double sum = 0;
    Run("purse = knight.purse  purse.gold = 3");
    for (auto& each : {table, globals.Get<LuaTable>("purse")}) each.Each([&](const Value&, const Value& v) { sum += v.number(); });
    EXPECT_EQ(sum, 5.5);
    EXPECT_EQ(lua->Run("return 1, nil, 'x'", "=test").size(), 3u);
    EXPECT_EQ(lua->Run("return two", "=test", table)[0].number(), 2.5);

    std::map<std::string, std::string> scripts = {{"a.b", "return {value = (...)}"}, {"broken", "return ="}};
    lua->AddLoader([&](const std::string& name) -> std::optional<std::string> {
        auto i = scripts.find(name);
        if (i == scripts.end()) return {};
        auto code = i->second;
        scripts.erase(i);  // served once
        return code;
    });
    Run(R"lua(
        assert(require "a.b".value == "a.b" and require "a.b" == require "a.b")
        package.loaded["a.b"] = nil
        local ok, text = pcall(require, "a.b")
        assert(not ok and text:find "among the loaded scripts")
        local core = require "socket.core"
        assert(core == require "socket" and core.gettime() > 0 and require "socket.http".request)
        assert(not (package.path .. package.cpath):find("./?", 1, true))
        assert(require "CS" == CS)
        assert(require "int64".text(require "int64".new "-9007199254740993") == "-9007199254740993")
        assert(require "int64".text(123456789012345) == "123456789012345")
    )lua");
    EXPECT_THAT(ErrorOf("require 'broken'"), HasSubstr("broken:1"));
    auto bytecode = lua->Run("return string.dump(function() return 5 end)", "=test")[0];
    EXPECT_EQ(lua->Run(*bytecode.If<std::string>(), "=code")[0].number(), 5);
}

TEST_F(LuaTest, AFinaliserFindsNativeFunctionsGone) {
    knight->advice = [](int n) { return n; };
    Run(R"lua(
        do
            local guard, advice = newproxy(true), knight.advice
            getmetatable(guard).__gc = function() said = select(2, pcall(advice, 1)) end
        end
        collectgarbage()
        assert(said:find "has been collected")
    )lua");
}

TEST_F(LuaTest, WhatNobodyHoldsGoes) {
    Run("held = CS.tests.Weapon; for i = 1, 1000 do knight.advice = function() return i end end");
    std::weak_ptr<Weapon> relic;
    knight->relic = std::make_shared<Weapon>();
    relic = knight->relic;
    Run("local r = knight.relic; r.power = 2; knight.relic = nil");
    lua->Collect();
    EXPECT_TRUE(relic.expired());
    double before = lua->Run("collectgarbage(); return collectgarbage 'count'", "=test")[0].number();
    for (int i = 0; i < 20; ++i) {
        Run("for i = 1, 1000 do knight.advice = function() return i end end");
        lua->Tick();
    }
    lua->Collect();
    EXPECT_LT(lua->Run("collectgarbage(); return collectgarbage 'count'", "=test")[0].number(), before + 50);
}

}
