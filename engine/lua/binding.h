#pragma once
// How the files of this folder work together: a machine and what it keeps, boxes of native things, values crossing over.
#include "engine/lua/handle.h"
#include "engine/lua/stack.h"
#include <mutex>
#include <set>
#include <unordered_map>

namespace engine {

// ---- one virtual machine -------------------------------------------------------------------------------------------------

// References share it, so they notice when the state has closed.
struct LuaMachine {
    lua_State* running = nullptr;                 // the coroutine that called native code last: callbacks go on there; none: closed
    int depth = 0;                                // native calls inside each other
    int handler = 0, boxes = 0, collections = 0;  // registry: adds the traceback; weak table from address to box; metatable
    std::unordered_map<const Class*, int> metatables;
    std::vector<LuaState::Loader> loaders;
    std::unordered_map<Slot*, std::shared_ptr<CallTarget>> replacements;  // of native methods
    const std::shared_ptr<LuaHandle> handle = std::make_shared<LuaHandle>();

    static const std::shared_ptr<LuaMachine>& Of(lua_State* L);
    lua_State* Stack() const {  // where scripts run now; throws LuaError if they can't
        if (thread_ != &thisThread || !running) [[unlikely]]
            Refuse();
        return running;
    }
    void Drop(int reference);  // from any thread; carried out at the next tick
    void Tick();
    void Call(lua_State* L, int arguments, int results);  // the function below its arguments; throws LuaError
    [[noreturn]] static void Raise(lua_State* L);         // the error on top

private:
    [[noreturn]] void Refuse() const;
    static inline thread_local constinit char thisThread = 0;  // its address tells threads apart
    const char* const thread_ = &thisThread;
    std::mutex lock_;
    std::vector<int> dropped_;
};

// Callbacks that come during a native call go on in the coroutine that made it. Only the native stack would end a script and
// native code that call each other for ever.
class NativeCall {
public:
    NativeCall(LuaMachine& machine, lua_State* L) : machine_(machine), before_(machine.running) {
        if (machine.depth >= 150) [[unlikely]]
            TooDeep();
        ++machine.depth;
        machine.running = L;
    }
    ~NativeCall() {
        --machine_.depth;
        machine_.running = before_;
    }

private:
    [[noreturn, gnu::cold]] static void TooDeep() { throw Error("too many native calls inside each other"); }
    LuaMachine& machine_;
    lua_State* const before_;
};

// Leaves the stack as it found it, however its scope ends.
struct StackMark {
    lua_State* const L;
    const int top = lua_gettop(L);
    ~StackMark() { lua_settop(L, top); }
};

struct LuaReference::Held {
    std::shared_ptr<LuaMachine> machine;
    int reference;
    const void* identity;  // the same for the same table or function

    Held(lua_State* L, int index);
    ~Held() { machine->Drop(reference); }
    void Push(lua_State* L) const { lua_rawgeti(L, LUA_REGISTRYINDEX, reference); }
};

// ---- boxes: what Lua holds of the native side -----------------------------------------------------------------------------

// Scripts hold lists, maps, events and records where native code has them, so both see each change. Such a value has one
// Place, which all its boxes share. When a script writes over the value or removes it, the Place moves to a copy, which only
// scripts hold: it is loose. When a script puts that one into a field, list or map, the Place moves there.
struct Place;
struct Spot {
    void* at = nullptr;  // a fixed address, kept by one of these unless it is a static's
    Ref<Object> object;  // whose field it is
    std::shared_ptr<void> shared;
    const Type* sharedType = nullptr;  // where native code handed out that very pointer
    bool loose = false;

    std::shared_ptr<Place> within;  // or a part of this value, looked up at each use: it moves or goes when that changes
    const Type* type = nullptr;     // an item of this list or map; none: a field
    const Class* cls = nullptr;     // where that one is described
    size_t index = 0;               // a field's offset, the address of a map's entry
    std::shared_ptr<void> key;
};
struct Place : Spot, std::enable_shared_from_this<Place> {
    struct ByIndex {
        using is_transparent = void;
        static size_t Of(size_t index) { return index; }
        static size_t Of(const Place* part) { return part->index; }
        bool operator()(auto a, auto b) const { return Of(a) < Of(b); }
    };
    std::set<Place*, ByIndex> parts;  // those that scripts hold
    ~Place();
    void* Look() const;  // none when the item has gone
    void* Find() const;  // throws Error then
};
std::shared_ptr<Place> PlaceAt(const Spot& spot);
void Detach(const Spot& spot, const Type& type);          // before a script writes over what is there, or removes it
Place* Loose(lua_State* L, int index, const Type& type);  // of a script's value that suits, or none
void Settle(Place& place, const Spot& spot);              // after its value has been put there
void MoveParts(Place& list, size_t from, int by);         // items have come or gone before them

struct Box {
    const void* mark;    // tells it from other modules' userdata
    const Class* cls;    // of an object or record
    const Type* type;    // of a list, map or event
    void* at;            // none: ask the place
    Ref<Object> object;  // the object itself
    std::shared_ptr<Place> place;

    void* Address() const { return at ? at : place->Find(); }
    bool isObject() const { return object.object() && object.object() == at && !type && cls->isObject; }
};
inline constexpr char boxMark = 0;
inline Box* ToBox(lua_State* L, int index) {                  // none: nothing native
    auto* box = static_cast<Box*>(lua_touserdata(L, index));  // first, as asking a number's length makes it a text
    return box && lua_objlen(L, index) >= sizeof(Box) && box->mark == &boxMark ? box : nullptr;
}
const Class* ToClass(lua_State* L, int index);  // of a class table, or none
inline bool Holds(const Box* box, Kind kind) { return box && box->type && box->type->kind == kind; }
Box* NewBox(lua_State* L, const Class* cls, const Type* type, size_t inside = 0);

void PushMetatable(lua_State* L, const Class* cls, const Type* type);
void PushClass(lua_State* L, const Class& c);  // the table that scripts know the class by
void OpenClasses(lua_State* L);                // leaves CS on the stack
void OpenCollections(lua_State* L);            // pairs, ipairs and unpack for native lists and maps too
int DropBox(lua_State* L);
int ToText(lua_State* L);           // for print
int ClearCollection(lua_State* L);  // native.clear(list, map or event)
int Replace(lua_State* L);          // native.replace(class, "Method" or "Method(int)", function or nil)

// ---- values ------------------------------------------------------------------------------------------------------------------

void PushObject(lua_State* L, Object* object);
void PushShared(lua_State* L, const Class* cls, const std::shared_ptr<void>& value, const Type* sharedType);
void Push(lua_State* L, const Type& type, const void* value);
bool StaysConnected(const Type& type);                                     // when read where it is: lists, maps, events and records
void PushLive(lua_State* L, const Type& type, std::shared_ptr<Place> at);  // such a value; always the same box

// How well a script's value suits a type, for choosing among overloads: 0 not at all, more is better; below 0 only if need be.
int Suits(lua_State* L, int index, const Type& type);
bool Take(lua_State* L, int index, const Type& type, void* value);  // false: it doesn't suit
// For a field or an item, which native code uses later: nil suits no plain shared pointer there, whose use nobody would check.
bool TakeToKeep(lua_State* L, int index, const Type& type, void* value);
Value TakeAny(lua_State* L, int index);
// A native list or map, or a table that shows another one by its `__pairs`: what such a loop finds, as a new table. Else itself.
int AsPlainTable(lua_State* L, int index);
std::string Wanted(const Type& type);                             // "a number"
std::string Mismatch(lua_State* L, int index, const Type& type);  // "a number expected, not a text"
bool SameType(const Type& a, const Type& b);

// ---- calls -------------------------------------------------------------------------------------------------------------------

// What a call from Lua needs of a signature: where in one piece of memory its arguments and result lie.
struct Form {
    const Signature* signature;
    uint16_t result, size;
    uint8_t ins;        // arguments that the script passes
    bool plain;         // none of the values is made, dropped or handed out
    uint32_t passable;  // outs that it may pass too: lists and records, which are then changed in place
    bool onObject{};    // a function that takes its object first: messages don't count it
    std::vector<uint16_t> places;
    LuaMachine* machine;
    Form(lua_State* L, const Signature& s);
    uint32_t Omitted(int arguments) const;  // the parameters that a call with so many leaves out
};
// Takes the arguments from the stack, calls, and pushes the result and the out values. Without a method, `self` is a CallTarget.
int Call(lua_State* L, const Form& form, const std::string& name, int firstArgument, const Method* method, void* self);

void PushFunction(lua_State* L, const Signature& s, const std::shared_ptr<CallTarget>& target);
std::shared_ptr<CallTarget> TakeFunction(lua_State* L, int index, const Signature& s);

std::shared_ptr<void> CopyShared(const Type& t, const void* from);

// Native code may throw, but an exception that reaches Lua loses its text. So every function that Lua calls is a Safe one.
int Fail(lua_State* L);  // raises the text on top, behind the script's file and line
template<int (*F)(lua_State*)> int Safe(lua_State* L) {
    try {
        return F(L);
    } catch (const std::exception& e) {
        lua_pushstring(L, e.what());
    }
    return Fail(L);
}

}
