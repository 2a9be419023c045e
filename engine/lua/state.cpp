// One virtual machine: how it is set up, how native code reaches what scripts hold.
#include "engine/lua/binding.h"
#include "engine/core/asset.h"
#include "engine/core/clock.h"
#include "engine/device/app.h"
#include <fstream>

DESCRIBE(engine::LuaHandle) {
    VIEWS(Global)
    METHODS(DoString)
}

namespace engine {

// ---- the machine -----------------------------------------------------------------------------------------------------------------

static int machineKey;  // its address is a key of the registry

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
    for (int reference : dropped) luaL_unref(running, LUA_REGISTRYINDEX, reference);
}

void LuaMachine::Call(lua_State* L, int arguments, int results) {
    int function = lua_gettop(L) - arguments;
    lua_rawgeti(L, LUA_REGISTRYINDEX, handler);
    lua_insert(L, function);
    int failed = lua_pcall(L, arguments, results, function);
    lua_remove(L, function);
    if (failed) Raise(L);
}

void LuaMachine::Raise(lua_State* L) {
    const char* text = lua_tostring(L, -1);
    throw LuaError(text ? text : "an error without a text");
}

void LuaMachine::Refuse() const {
    throw LuaError(thread_ != &thisThread ? "only the main thread may call Lua" : "the Lua state has been closed");
}

int Fail(lua_State* L) {
    luaL_where(L, 1);
    lua_insert(L, -2);
    lua_concat(L, 2);
    return lua_error(L);
}

// ---- references ------------------------------------------------------------------------------------------------------------------

LuaReference::Held::Held(lua_State* L, int index) : machine(LuaMachine::Of(L)), identity(lua_topointer(L, index)) {
    lua_pushvalue(L, index);
    reference = luaL_ref(L, LUA_REGISTRYINDEX);
}

bool LuaReference::operator==(const LuaReference& o) const {
    return held_ == o.held_ || (held_ && o.held_ && held_->identity == o.held_->identity);
}

// The stack on which this reference can be used.
static lua_State* StackOf(const LuaReference& reference) {
    if (!reference) throw Error("an empty script table or function was used");
    return reference.held()->machine->Stack();
}

static List<Value> ResultsAbove(const StackMark& mark) {
    List<Value> results;
    for (int i = mark.top + 1; i <= lua_gettop(mark.L); ++i) results.push_back(TakeAny(mark.L, i));
    return results;
}

List<Value> LuaFunction::Call(const List<Value>& arguments) const {
    const StackMark mark{StackOf(*this)};
    held_->Push(mark.L);
    for (auto& a : arguments) Push(mark.L, typeOf<Value>, &a);
    held_->machine->Call(mark.L, arguments.count(), LUA_MULTRET);  // which may empty the field that holds this
    return ResultsAbove(mark);
}

// The value at this key, on the stack; through the metatable, where scripts keep a class's members.
static void PushAt(lua_State* L, const LuaReference& table, const Value& key) {
    lua_pushcfunction(L, [](lua_State* s) {
        lua_gettable(s, 1);
        return 1;
    });
    table.held()->Push(L);
    Push(L, typeOf<Value>, &key);
    table.held()->machine->Call(L, 2, 1);
}

Value LuaTable::Get(const Value& key) const {
    const StackMark mark{StackOf(*this)};
    PushAt(mark.L, *this, key);
    return TakeAny(mark.L, mark.top + 1);
}

bool LuaTable::GetAs(const Value& key, const Type& type, void* to) const {
    const StackMark mark{StackOf(*this)};
    PushAt(mark.L, *this, key);
    const int at = mark.top + 1;
    return !lua_isnil(mark.L, at) && Suits(mark.L, at, type) && Take(mark.L, at, type, to);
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
    const StackMark mark{StackOf(*this)};
    lua_pushcfunction(mark.L, [](lua_State* s) {
        lua_settable(s, 1);
        return 0;
    });
    held_->Push(mark.L);
    Push(mark.L, typeOf<Value>, &key);
    Push(mark.L, typeOf<Value>, &value);
    held_->machine->Call(mark.L, 3, 0);
}

int LuaTable::length() const {
    if (!held_) return 0;
    const StackMark mark{StackOf(*this)};
    held_->Push(mark.L);
    auto* list = ToBox(mark.L, -1);
    return int(list ? list->type->items->size(list->Address()) : lua_objlen(mark.L, -1));
}

bool LuaTable::isList() const {
    const StackMark mark{StackOf(*this)};
    held_->Push(mark.L);
    return luaL_getmetafield(mark.L, -1, "__isList") ? lua_toboolean(mark.L, -1) : length();
}

void LuaTable::Each(const std::function<void(const Value&, const Value&)>& f) const {
    if (!held_) return;
    std::vector<std::pair<Value, Value>> all;
    const StackMark mark{StackOf(*this)};
    lua_State* L = mark.L;
    held_->Push(L);
    const int table = AsPlainTable(L, mark.top + 1);
    for (lua_pushnil(L); lua_next(L, table); lua_pop(L, 1)) all.emplace_back(TakeAny(L, table + 1), TakeAny(L, table + 2));
    for (auto& [key, value] : all) f(key, value);
}

AnyEvent* LuaEvent::handlers() const { return Find(nullptr); }

// The object that the event is a field of, or none.
static const Ref<Object>& OwnerOf(const Box& event) {
    const Place* whole = event.place.get();
    while (whole->within) whole = whole->within.get();
    return whole->object;
}

bool LuaEvent::dying() const {
    if (!held_) return false;
    const StackMark mark{StackOf(*this)};
    held_->Push(mark.L);
    const Object* owner = OwnerOf(*ToBox(mark.L, -1)).object();
    return owner && owner->dying();
}

AnyEvent* LuaEvent::Find(const Signature* signature) const {
    if (!held_) return nullptr;
    const StackMark mark{StackOf(*this)};
    held_->Push(mark.L);
    const Box& box = *ToBox(mark.L, -1);
    if (signature && box.type->call != signature) throw Error("this event passes other values");
    auto& owner = OwnerOf(box);
    return owner.object() && !owner ? nullptr : static_cast<AnyEvent*>(box.Address());
}

// ---- the state --------------------------------------------------------------------------------------------------------------------

namespace {

int AddTraceback(lua_State* L) {
    const char* text = lua_tostring(L, 1);
    if (!text && luaL_callmeta(L, 1, "__tostring")) text = lua_tostring(L, -1);
    if (!text) text = lua_pushfstring(L, "an error that is a %s", luaL_typename(L, 1));
    if (std::strstr(text, "\nstack traceback:")) lua_pushstring(L, text);  // it has come through native code
    else luaL_traceback(L, L, text, 1);
    return 1;
}

int Print(lua_State* L) {
    const NativeCall call(*LuaMachine::Of(L), L);  // a __tostring may print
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
    if (!code) lua_pushfstring(L, "\n\tno module '%s' %s", name.c_str(), where);
    else if (luaL_loadbuffer(L, code->data(), code->size(), ("@" + name).c_str())) throw Error(lua_tostring(L, -1));
    return 1;
}
int FromLoaders(lua_State* L) {
    std::string name = luaL_checkstring(L, 1);
    std::optional<std::string> code;
    auto loaders = LuaMachine::Of(L)->loaders;  // one of them may add another
    for (size_t i = 0; i < loaders.size() && !code; ++i) code = loaders[i](name);
    return LoadModule(L, name, code, "among the loaded scripts");
}
std::string FileOf(std::string module) {
    std::replace(module.begin(), module.end(), '.', '/');
    return module + ".lua";
}
int FromContent(lua_State* L) {
    std::string name = luaL_checkstring(L, 1);
    return LoadModule(L, name, ReadFile(FileOf(name)), "in the content");
}
int FromPackage(lua_State* L) {
    std::string name = luaL_checkstring(L, 1);
    std::optional<std::string> code;
    if (std::ifstream file(App::packagePath() + "/" + FileOf(name), std::ios::binary); file && !App::packagePath().empty())
        code.emplace(std::istreambuf_iterator<char>(file), std::istreambuf_iterator<char>());
    return LoadModule(L, name, code, "in the app's package");
}

const char searching[] = R"lua(
local builtIn, fromLoaders, fromContent, fromPackage = ...
-- Not from the folder in which the app happens to be started, where anybody may have left a "socket.lua". LUA_PATH may name it anywhere.
for _, kind in ipairs { "path", "cpath" } do package[kind] = (";" .. package[kind]):gsub(";%./[^;]*", "") end
table.insert(package.loaders, 2, function(name) return builtIn[name] or "\n\tno built-in module '" .. name .. "'" end)
table.insert(package.loaders, 3, fromLoaders)
table.insert(package.loaders, 4, fromContent)
table.insert(package.loaders, fromPackage)
)lua";

// The engine's clock, which a test or a headless run drives.
const char clocks[] = R"lua(
local now, time, date = ..., os.time, os.date
function os.time(parts) if parts then return time(parts) end return now() end
function os.date(format, at) return date(format, at or now()) end
)lua";

// Sockets come from the system's package, on the standard path.
const char lateModules[] = R"lua(
local builtIn = ...
local dofile = dofile
builtIn["socket.core"] = function()
    return assert(package.loadlib(assert(package.searchpath("socket.core", package.cpath)), "luaopen_socket_core"))()
end
builtIn.socket = function()  -- its file adds to the core's own table what "socket.http" and the like use
    local file = package.searchpath("socket", package.path)
    return file and dofile(file) or require "socket.core"
end
builtIn.CS = function() return CS end
)lua";

// The crowds read the machine's tables in place, so it must be the one that this was built for.
const char checking[] = R"lua(
local version = ...
assert(jit.version_num == version and require "ffi".abi "gc64", "another Lua library than the binding was built for")
)lua";

void RunOwn(lua_State* L, const char* text, const char* name, int arguments) {
    PushChunk(L, text, name);
    lua_insert(L, -arguments - 1);
    if (lua_pcall(L, arguments, 0, 0)) LuaMachine::Raise(L);
}

// The address sanitizer doesn't see into the library's own heap.
lua_State* NewState() {
#ifdef __SANITIZE_ADDRESS__
    return lua_newstate([](void*, void* old, size_t, size_t size) { return size ? std::realloc(old, size) : (std::free(old), nullptr); },
                        nullptr);
#else
    return luaL_newstate();
#endif
}

void Close(lua_State* L) {
    auto* kept = &LuaMachine::Of(L);
    auto machine = *kept;
    for (auto& [slot, target] : machine->replacements)
        if (slot->target.load() == target.get()) slot->target = nullptr;
    machine->replacements.clear();
    machine->loaders.clear();
    machine->handle->state = nullptr;
    machine->running = nullptr;  // what ends now can't call scripts any more
    lua_close(L);
    delete kept;
}

}

LuaState::LuaState(const std::function<void(LuaState&)>& first) : state_(nullptr, Close) {
    lua_State* L = NewState();
    if (!L) throw Error("no memory for a Lua state");
    auto machine = std::make_shared<LuaMachine>();
    lua_pushlightuserdata(L, &machineKey);
    lua_pushlightuserdata(L, new std::shared_ptr(machine));
    lua_rawset(L, LUA_REGISTRYINDEX);
    state_.reset(L);
    machine->running = L;
    machine->handle->state = this;
    // An error outside any protected call: only native code that misuses the stack gets here.
    lua_atpanic(L, [](lua_State* s) -> int { LuaMachine::Raise(s); });
    luaL_openlibs(L);
    lua_pushnumber(L, LUAJIT_VERSION_NUM);
    RunOwn(L, checking, "=version", 1);
    lua_pushcfunction(L, [](lua_State* s) {
        lua_pushnumber(s, double(Time::wallMilliseconds() / 1000));
        return 1;
    });
    RunOwn(L, clocks, "=clocks", 1);

    lua_newtable(L);  // the built-in modules: functions that give them
    int builtIn = lua_gettop(L);
    const luaL_Reg modules[] = {{"profiler", OpenProfiler}, {"memory", OpenMemorySnapshot}, {"pb", OpenProtocolBuffers}};
    for (auto& m : modules) {
        lua_pushcfunction(L, m.func);
        lua_setfield(L, builtIn, m.name);
    }
    lua_pushcfunction(L, OpenIntegers);  // values need it, whether a script asks or not
    lua_call(L, 0, 1);
    lua_setfield(L, builtIn, "int64");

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
    lua_pushcfunction(L, Safe<FromPackage>);
    RunOwn(L, searching, "=searchers", 4);
    if (first) first(*this);

    lua_pushvalue(L, builtIn);
    RunOwn(L, lateModules, "=modules", 1);
    OpenClasses(L);
    lua_setglobal(L, "CS");
    const luaL_Reg native[] = {{"replace", Safe<Replace>}, {"clear", Safe<ClearCollection>}, {}};
    luaL_register(L, "native", native);
    lua_settop(L, builtIn - 1);
}

LuaState::~LuaState() = default;

SharedRef<LuaHandle> LuaHandle::Of(LuaState* state) { return state ? LuaMachine::Of(state->raw())->handle : nullptr; }
LuaState& LuaHandle::Open() const {
    if (!state) throw Error("the Lua state has been closed");
    return *state;
}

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
    const StackMark mark{machine.Stack()};
    if (luaL_loadbuffer(mark.L, code.data(), code.size(), chunkName.c_str())) LuaMachine::Raise(mark.L);
    if (environment) {
        environment.held()->Push(mark.L);
        lua_setfenv(mark.L, -2);
    }
    machine.Call(mark.L, 0, LUA_MULTRET);
    return ResultsAbove(mark);
}

void LuaState::AddLoader(Loader loader) { LuaMachine::Of(state_.get())->loaders.push_back(std::move(loader)); }
void LuaState::Tick() { LuaMachine::Of(state_.get())->Tick(); }
void LuaState::Collect() { lua_gc(state_.get(), LUA_GCCOLLECT, 0); }

}
