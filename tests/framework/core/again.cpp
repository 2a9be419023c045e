// The engine may start again in one process: a phone keeps that of an app that was closed.
#include "engine/core/engine.h"
#include "framework/assets/pools/CachedGameObjectPool.h"
#include "framework/core/LuaEnvironment.h"
#include "framework/net/http/CCallbackResponse.h"
#include <gmock/gmock.h>

using namespace engine;

namespace {

void Change(const Type& type, void* value) {
    switch (type.kind) {
    case Kind::Text: Assign(value, type, "changed"); break;
    case Kind::List: type.items->insert(value, 0); break;
    case Kind::Map: type.items->find(value, Room(*type.key).get(), true); break;
    case Kind::Function: *static_cast<Callback<void()>*>(value) = [] {}; break;
    case Kind::Event: static_cast<Event<>*>(value)->Add([] {}); break;
    case Kind::Object:
        if (type.cls->isComponent) Assign(value, type, CreateObject("held")->AddComponent(*type.cls));
        break;
    default: Assign(value, type, !Value(type, value).number());
    }
}

std::string Told(const Type& type, const void* value) {
    switch (type.kind) {
    case Kind::Map: return std::to_string(type.items->size(value));
    case Kind::Function: return static_cast<const AnyCallback*>(value)->target ? "a function" : "none";
    case Kind::Event: return std::to_string(static_cast<const AnyEvent*>(value)->handlers.size());
    default: return Value(type, value).text();
    }
}

void SetFromScript(const Class& c, const Field& field, const Value& value) {
    auto& lua = *Dravo::Script::LuaEnvironment::LuaEnv();
    lua.globals().Set("class", &c);
    lua.globals().Set("value", value);
    lua.Run(Format("class.{} = value", field.name), "=change");
}

// What scripts can set by a class's name.
std::map<std::string, std::string> Statics(bool change = false) {
    std::map<std::string, std::string> all;
    for (auto* c : AllClasses())
        for (auto& f : c->Ready().fields) {
            if (!(f.flags & Field::Static) || f.flags & (Field::View | Field::Constant) || (f.get && !f.set)) continue;
            Room room(*f.type);
            if (f.get) f.get->Call(nullptr, nullptr, room.get());
            else
                f.type->copy ? f.type->copy(room.get(), f.Address(nullptr))
                             : void(std::memcpy(room.get(), f.Address(nullptr), f.type->size));
            all[Format("{}.{}", c->name, f.name)] = Told(*f.type, room.get());
            if (!change) continue;
            Change(*f.type, room.get());
            Guarded(f.name, [&] { SetFromScript(*c, f, Value(*f.type, room.get())); });
        }
    return all;
}

}

TEST(SecondStart, FindsWhatTheFirstFound) {
    LogToOutput(std::getenv("SHOW_LOG"));
    auto start = [] { Start({.headless = true, .frameSeconds = 0.02}); };
    start();
    Stop();
    const auto first = Statics();
    start();
    Dravo::Base::CachedGameObjectPool::ResetAllMaxCachedCount(1);  // shortens those of the types, too
    Dravo::Base::CCallbackResponse();                              // takes a number
    Statics(true);
    const auto changed = Statics();
    Stop();
    int changes = 0;
    for (auto& [name, value] : Statics()) {
        EXPECT_EQ(value, first.at(name)) << name;
        changes += changed.at(name) != value;
    }
    EXPECT_GT(changes, 200);
    EXPECT_EQ(Dravo::Base::CachedGameObjectPool::cachedTypeInfo[0]->maxCachedCount, 40);
    EXPECT_EQ(Dravo::Base::CCallbackResponse().id(), 0);
}

TEST(SecondStart, BringsScriptsOtherLuck) {
    const auto draw = [](int seed) {
        Start({.headless = true, .seed = seed});
        auto& lua = *Dravo::Script::LuaEnvironment::LuaEnv();
        lua.Run("drawn = math.random()", "=draw");
        const double drawn = lua.globals().Get("drawn").number();
        Stop();
        return drawn;
    };
    EXPECT_EQ(draw(5), draw(5));
    EXPECT_NE(draw(5), draw(6));
}
