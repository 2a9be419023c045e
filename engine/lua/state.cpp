// One virtual machine: how it is set up, how native code reaches what scripts hold.
#include "engine/lua/binding.h"
#include "engine/core/asset.h"

namespace engine {

// ---- the machine -----------------------------------------------------------------------------------------------------------------

static int machineKey;                         // its address is a key of the registry

const std::shared_ptr<LuaMachine>& LuaMachine::Of(lua_State* L) {
    lua_pushlightuserdata(L, &machineKey);
    lua_rawget(L, LUA_REGISTRYINDEX);
    auto* machine = static_cast<std::shared_ptr<LuaMachine>*>(lua_touserdata(L, -1));
    lua_pop(L, 1);
    return *machine;
}

void LuaMachine::Drop(int reference) {
    std::lock_guard lock(lock_);
    dropped_.push_back(reference);
}

void LuaMachine::Tick() {
    std::vector<int> dropped;
    {
        std::lock_guard lock(lock_);
        dropped.swap(dropped_);
    }
    if (main) for (int r : dropped) luaL_unref(main, LUA_REGISTRYINDEX, r);
    auto gone = std::move(replaced);           // their ends may run scripts again
}

void LuaMachine::Call(lua_State* L, int arguments, int results) {
    int function = lua_gettop(L) - arguments;
    lua_rawgeti(L, LUA_REGISTRYINDEX, handler);
    lua_insert(L, function);
    int failed = lua_pcall(L, arguments, results, function);
    lua_remove(L, function);
    if (!failed) [[likely]] return;
    Raise(L, function);
}

void LuaMachine::Raise(lua_State* L, int from) {
    LuaError error(lua_tostring(L, -1) ? lua_tostring(L, -1) : "an error without a text");
    lua_settop(L, from - 1);
    throw error;
}

int Fail(lua_State* L, const char* text) {
    luaL_where(L, 1);
    lua_pushstring(L, text);
    lua_concat(L, 2);
    return lua_error(L);
}

// ---- references ------------------------------------------------------------------------------------------------------------------

LuaReference::Held::Held(lua_State* L, int index) : machine(LuaMachine::Of(L)), identity(lua_topointer(L, index)) {
    lua_pushvalue(L, index);
    reference = luaL_ref(L, LUA_REGISTRYINDEX);
}

lua_State* LuaReference::Held::State() const {
    if (!machine->main) throw LuaError("the Lua state has been closed");
    if (std::this_thread::get_id() != machine->thread) throw LuaError("only the main thread may call Lua");
    if (!lua_checkstack(machine->running, 40)) throw LuaError("too many calls inside each other");
    return machine->running;
}

lua_State* LuaReference::Held::Push() const {
    lua_State* L = State();
    lua_rawgeti(L, LUA_REGISTRYINDEX, reference);
    return L;
}

bool LuaReference::operator==(const LuaReference& o) const { return held_ == o.held_ || (held_ && o.held_ && held_->identity == o.held_->identity); }

static List<Value> TakeResults(lua_State* L, int below) {      // all above it
    List<Value> results;
    for (int i = below + 1; i <= lua_gettop(L); ++i) results.push_back(TakeAny(L, i));
    lua_settop(L, below);
    return results;
}

List<Value> LuaFunction::Call(const List<Value>& arguments) const {
    if (!held_) throw Error("an empty script function was called");
    auto keep = held_;                         // it may empty the field that holds it
    lua_State* L = keep->Push();
    int below = lua_gettop(L) - 1;
    luaL_checkstack(L, int(arguments.size()) + 20, "too many arguments");
    for (auto& a : arguments) Push(L, typeOf<Value>, &a);
    keep->machine->Call(L, int(arguments.size()), LUA_MULTRET);
    return TakeResults(L, below);
}

// The value at this key, on the stack; through the metatable, where scripts keep a class's members.
static int GetIndexed(lua_State* L) { return lua_gettable(L, 1), 1; }
static int SetIndexed(lua_State* L) { return lua_settable(L, 1), 0; }
static lua_State* PushAt(const LuaReference& table, const Value& key) {
    if (!table) throw Error("an empty script table was asked");
    lua_State* L = table.held()->Push();
    lua_pushcfunction(L, GetIndexed);
    lua_insert(L, -2);
    Push(L, typeOf<Value>, &key);
    table.held()->machine->Call(L, 2, 1);
    return L;
}

Value LuaTable::Get(const Value& key) const {
    lua_State* L = PushAt(*this, key);
    Value v = TakeAny(L, lua_gettop(L));
    lua_pop(L, 1);
    return v;
}

bool LuaTable::GetAs(const Value& key, const Type& type, void* to) const {
    lua_State* L = PushAt(*this, key);
    bool fits = !lua_isnil(L, -1) && Take(L, lua_gettop(L), type, to);
    lua_pop(L, 1);
    return fits;
}

Value LuaTable::GetPath(std::string_view path) const {
    LuaTable step = *this;
    for (size_t dot; (dot = path.find('.')) < path.size(); path.remove_prefix(dot + 1)) {
        step = step.Get<LuaTable>(std::string(path.substr(0, dot)));
        if (!step) return {};
    }
    return step.Get(std::string(path));
}

void LuaTable::Set(const Value& key, const Value& value) const {
    if (!held_) throw Error("an empty script table was written");
    lua_State* L = held_->Push();
    lua_pushcfunction(L, SetIndexed);
    lua_insert(L, -2);
    Push(L, typeOf<Value>, &key);
    Push(L, typeOf<Value>, &value);
    held_->machine->Call(L, 3, 0);
}

int LuaTable::length() const {
    if (!held_) return 0;
    lua_State* L = held_->Push();
    auto* list = ToBox(L, lua_gettop(L));
    int n = int(list ? list->type->items->size(list->Address()) : lua_objlen(L, -1));
    lua_pop(L, 1);
    return n;
}

void LuaTable::Each(const std::function<void(const Value&, const Value&)>& f) const {
    if (!held_) return;
    std::vector<std::pair<Value, Value>> all;
    lua_State* L = held_->Push();
    int table = lua_gettop(L);
    if (ToBox(L, table)) {
        lua_pop(L, 1);
        for (int i = 1, n = length(); i <= n; ++i) f(i, Get(i));
        return;
    }
    for (lua_pushnil(L); lua_next(L, table); lua_pop(L, 1)) all.emplace_back(TakeAny(L, table + 1), TakeAny(L, table + 2));
    lua_settop(L, table - 1);
    for (auto& [key, value] : all) f(key, value);
}

// ---- the state --------------------------------------------------------------------------------------------------------------------

namespace {

int AddTraceback(lua_State* L) {
    const char* text = lua_tostring(L, 1);
    if (!text) text = luaL_callmeta(L, 1, "__tostring") ? lua_tostring(L, -1) : lua_pushfstring(L, "an error that is a %s", luaL_typename(L, 1));
    if (std::string_view(text).find("\nstack traceback:") != std::string_view::npos) return lua_pushstring(L, text), 1;     // has come through native code
    luaL_traceback(L, L, text, 1);
    return 1;
}

int Print(lua_State* L) {
    std::string line;
    for (int i = 1, n = lua_gettop(L); i <= n; ++i) {
        lua_getglobal(L, "tostring");
        lua_pushvalue(L, i);
        lua_call(L, 1, 1);
        size_t size = 0;
        const char* text = lua_tolstring(L, -1, &size);
        if (i > 1) line += '\t';
        line.append(text ? text : "?", text ? size : 1);
        lua_pop(L, 1);
    }
    LogInfo(line);
    return 0;
}

// Leaves the loaded chunk, or a text that says where there was none.
int LoadModule(lua_State* L, const std::string& name, const std::optional<std::string>& code, const char* where) {
    if (!code) return lua_pushfstring(L, "\n\tno module '%s' %s", name.c_str(), where), 1;
    if (luaL_loadbuffer(L, code->data(), code->size(), ("@" + name).c_str())) throw Error(lua_tostring(L, -1));
    return 1;
}
int FromLoaders(lua_State* L) {
    std::string name = luaL_checkstring(L, 1);
    std::optional<std::string> code;
    auto loaders = LuaMachine::Of(L)->loaders;                 // one of them may add another
    for (size_t i = 0; i < loaders.size() && !code; ++i) code = loaders[i](name);
    return LoadModule(L, name, code, "among the loaded scripts");
}
int FromContent(lua_State* L) {
    std::string name = luaL_checkstring(L, 1), path = name;
    std::replace(path.begin(), path.end(), '.', '/');
    return LoadModule(L, name, ReadFile(path + ".lua"), "in the content");
}

const char searching[] = R"lua(
local builtIn, fromLoaders, fromContent = ...
table.insert(package.loaders, 2, function(name) return builtIn[name] or "\n\tno built-in module '" .. name .. "'" end)
table.insert(package.loaders, 3, fromLoaders)
table.insert(package.loaders, 4, fromContent)
)lua";

void RunOwn(lua_State* L, const char* text, const char* name, int arguments) {
    if (luaL_loadbuffer(L, text, std::strlen(text), name)) throw LuaError(lua_tostring(L, -1));
    lua_insert(L, -arguments - 1);
    lua_call(L, arguments, 0);
}

void Close(lua_State* L) {
    auto* kept = &LuaMachine::Of(L);
    auto machine = *kept;
    for (auto& [slot, target] : machine->replacements) if (slot->target.load() == target.get()) slot->target = nullptr;
    machine->replacements.clear();
    machine->replaced.clear();
    machine->loaders.clear();
    machine->main = machine->running = nullptr;                // what ends now can't call scripts any more
    lua_close(L);
    delete kept;
}

}

LuaState::LuaState(const std::function<void(LuaState&)>& first) : state_(nullptr, Close) {
    lua_State* L = luaL_newstate();
    if (!L) throw Error("no memory for a Lua state");
    auto machine = std::make_shared<LuaMachine>();
    lua_pushlightuserdata(L, &machineKey);
    lua_pushlightuserdata(L, new std::shared_ptr(machine));
    lua_rawset(L, LUA_REGISTRYINDEX);
    state_.reset(L);
    machine->main = machine->running = L;
    // An error outside any protected call: only native code that misuses the stack gets here.
    lua_atpanic(L, [](lua_State* s) -> int { throw LuaError(lua_tostring(s, -1) ? lua_tostring(s, -1) : "an unprotected error"); });
    luaL_openlibs(L);

    lua_newtable(L);                           // the built-in modules: functions that give them
    int builtIn = lua_gettop(L);
    const luaL_Reg modules[] = {{"int64", OpenIntegers}, {"profiler", OpenProfiler}, {"memory", OpenMemorySnapshot}, {"pb", OpenProtocolBuffers}};
    for (auto& m : modules) {
        lua_pushcfunction(L, m.func);
        lua_setfield(L, builtIn, m.name);
    }
    lua_pushcfunction(L, OpenIntegers);        // values need it, whether a script asks or not
    lua_call(L, 0, 0);

    lua_pushcfunction(L, AddTraceback);
    machine->handler = luaL_ref(L, LUA_REGISTRYINDEX);
    lua_newtable(L);
    lua_newtable(L);
    lua_pushstring(L, "v");
    lua_setfield(L, -2, "__mode");
    lua_setmetatable(L, -2);
    machine->boxes = luaL_ref(L, LUA_REGISTRYINDEX);
    OpenCollections(L);
    lua_register(L, "print", Safe<Print>);

    lua_pushvalue(L, builtIn);
    lua_pushcfunction(L, Safe<FromLoaders>);
    lua_pushcfunction(L, Safe<FromContent>);
    RunOwn(L, searching, "=searchers", 3);
    if (first) first(*this);

    const std::pair<const char*, const char*> late[] = {       // sockets come from the system's package, on the standard path
        {"CS", "return CS"}, {"socket.core", "return package.loadlib(package.searchpath('socket.core', package.cpath), 'luaopen_socket_core')()"}, {"socket", "return require 'socket.core'"}};
    for (auto& [name, code] : late) {
        if (luaL_loadbuffer(L, code, std::strlen(code), name)) throw LuaError(lua_tostring(L, -1));
        lua_setfield(L, builtIn, name);
    }
    OpenClasses(L);
    lua_setglobal(L, "CS");
    lua_newtable(L);
    lua_pushcfunction(L, Safe<Replace>);
    lua_setfield(L, -2, "replace");
    lua_setglobal(L, "native");
    lua_settop(L, builtIn - 1);
}

LuaState::~LuaState() = default;

LuaTable LuaState::globals() const {
    lua_pushvalue(state_.get(), LUA_GLOBALSINDEX);
    LuaTable t(std::make_shared<LuaReference::Held>(state_.get(), -1));
    lua_pop(state_.get(), 1);
    return t;
}

LuaTable LuaState::NewTable() const {
    lua_newtable(state_.get());
    LuaTable t(std::make_shared<LuaReference::Held>(state_.get(), -1));
    lua_pop(state_.get(), 1);
    return t;
}

List<Value> LuaState::Run(std::string_view code, const std::string& chunkName, const LuaTable& environment) const {
    auto& machine = *LuaMachine::Of(state_.get());
    lua_State* L = machine.running;
    int below = lua_gettop(L);
    if (luaL_loadbuffer(L, code.data(), code.size(), chunkName.c_str())) {
        LuaError error(lua_tostring(L, -1));
        lua_settop(L, below);
        throw error;
    }
    if (environment) {
        environment.held()->Push();
        lua_setfenv(L, -2);
    }
    machine.Call(L, 0, LUA_MULTRET);
    return TakeResults(L, below);
}

void LuaState::AddLoader(Loader loader) { LuaMachine::Of(state_.get())->loaders.push_back(std::move(loader)); }
void LuaState::Tick() { LuaMachine::Of(state_.get())->Tick(); }
void LuaState::Collect() { lua_gc(state_.get(), LUA_GCCOLLECT, 0); }

}
