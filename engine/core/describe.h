#ifndef ENGINE_CORE_DESCRIBE_H
#define ENGINE_CORE_DESCRIBE_H
#include "engine/core/callback.h"
#include "engine/core/list.h"
#include "engine/core/object.h"
#include <atomic>
#include <bit>
#include <cstddef>
#include <cstring>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <unordered_map>

// One table per class: its name, bases, fields and methods. Templates, copies, table rows, JSON records, calls by name,
// wired events and the script binding all work from it. An author writes, once and beside the class's code:
//
//     DESCRIBE(Orvinta::ChaDao, Component) {
//         FIELDS(miaozhun, _arrdao, chanum)        data: set by templates, copied with the object
//         STATE(_timer)                            data that is neither
//         STATICS(Instance)                        CONSTANTS for those that scripts only read
//         PROPERTIES(speed)                        the pair speed() and speed(value), or only the first; copied by calling it
//         PROPERTY(isOn, SetWithoutNotify)         content and copies set it by that method, so that no listener hears them
//         VIEWS(worldSpeed)                        the same, but derived from other members: never copied
//         GETTER(Instance, [] { return Of(); })    a static view under a name of its own
//         ALIAS(onHit, m_OnHit)                    another name for a field; STATIC_ALIAS for a static one
//         METHODS(OnStabbed, Open)                 scripts, too, may leave out what has a default
//         OVERLOAD(Refresh, void(int, int))
//         METHOD(Warm, [](Ref<ChaDao> self, int id, int size = 2) { … })        an extension
//         ORDER(-50)                               its hooks run before those of classes with a higher number
//         NEEDS(RigidBody)                         a component that is added before it where it is missing
//     }
//     DESCRIBE(Mood) { VALUES(Calm, Angry) }       an enumeration; scripts can give no other number,
//     DESCRIBE(Sides) { VALUES(Left, Right) OTHER_NUMBERS }      unless those mean something too
namespace engine {

struct Class;
struct Type;
class Value;

enum class Kind : uint8_t {
    None,
    Bool,
    Int8,
    UInt8,
    Int16,
    UInt16,
    Int32,
    UInt32,
    Int64,
    UInt64,
    Float,
    Double,
    Enum,
    Text,          // std::string: text or bytes
    OptionalText,  // none differs from ""
    Object,        // Ref<T>
    Shared,        // SharedRef<record> or std::shared_ptr<record>
    Record,        // a value with a description of its own
    List,
    Map,
    Function,  // Callback
    Event,
    Any,     // Value
    Class,   // const Class*: a type as a value
    Script,  // a table or function of the script side
};

// How to walk a list or a map.
struct Items {
    size_t (*size)(const void*);
    void (*clear)(void*);
    void* (*at)(void*, size_t);                                                                 // list
    void* (*insert)(void*, size_t);                                                             // list: a new item before that one
    void (*erase)(void*, size_t);                                                               // list
    void* (*find)(void*, const void* key, bool make);                                           // map
    bool (*remove)(void*, const void* key);                                                     // map
    void (*each)(void*, void* context, void (*)(void* context, const void* key, void* value));  // map
};

struct Signature {
    const Type* result;
    const Type* const* parameters;
    uint8_t count;
    uint32_t outs;  // one bit for each parameter T&: a further result
};

struct Type {
    Kind kind = Kind::None;
    bool checked = false;  // a SharedRef: its users bear its absence
    uint32_t size = 0;
    Class* cls = nullptr;  // of objects, records and enumerations
    const Type* key = nullptr;
    const Type* item = nullptr;
    const Items* items = nullptr;
    const Signature* call = nullptr;  // of callbacks and events
    void (*make)(void*) = nullptr;    // none: zeros will do
    void (*drop)(void*) = nullptr;
    void (*copy)(void* to, const void* from) = nullptr;  // none: plain bytes
};

struct Method {
    using Invoker = void (*)(const Method&, void* self, void** arguments, void* result);
    const char* name;
    Invoker invoke;
    const Signature* signature;
    bool isStatic;
    bool isShorter;                       // the one before it, with arguments left to their defaults
    alignas(8) unsigned char target[16];  // the function or member function
    void Call(void* self, void** arguments, void* result) const { invoke(*this, self, arguments, result); }
};

struct Field {
    enum : uint8_t { Static = 1, State = 2, View = 4, Constant = 8 };
    const char* name;
    const Type* type;
    uintptr_t at;  // offset, or the address of a static
    uint8_t flags;
    const Method* get = nullptr;   // properties only
    const Method* set = nullptr;   // none: read only
    const Method* fill = nullptr;  // in its place for content and copies

    bool copied() const { return !(flags & (Static | State | View)) && (!get || set); }
    void* Address(void* self) const { return get ? nullptr : flags & Static ? reinterpret_cast<void*>(at) : static_cast<char*>(self) + at; }
};

struct EnumValue {
    const char* name;
    int64_t value;
};

struct Class {
    const char* name = nullptr;  // "Orvinta.ChaDao"; none: only declared so far
    Class* base = nullptr;
    void (*fill)(Class&) = nullptr;   // the body of DESCRIBE, run when first needed
    void* (*make)() = nullptr;        // objects, and records that are held by pointers
    Value (*makeShared)() = nullptr;  // records that know their own shared pointer
    const Type* record = nullptr;     // how values of a record are made, copied and dropped
    uint32_t size = 0;
    bool isObject = false, isComponent = false;
    bool otherNumbers = false;  // an enumeration that holds more than its named values
    uint64_t hooks = 0;         // those that it overrides
    int order = 0;
    Class* needs = nullptr;     // a component that must stand beside it; adding this one adds it
    int live = 0;               // objects of just this class
    std::vector<Field> fields;  // its own, not the base's
    std::vector<const Method*> methods;
    std::vector<EnumValue> values;
    std::shared_ptr<void> copyPlan;

    ~Class();
    Class& Ready();  // filled, and its bases too
    bool Is(const Class& c) const {
        for (auto* k = this; k; k = k->base)
            if (k == &c) return true;
        return false;
    }
    const Field* FindField(std::string_view name) const;  // with the bases'
    const Method* FindMethod(std::string_view name, int arguments = -1) const;
    const char* NameOf(int64_t value) const;  // of an enumeration's value; none: unknown
    std::optional<int64_t> ValueOf(std::string_view name) const;
};
template<class T> inline constinit Class classOf{};  // works for a class that is only declared

Class* FindClass(std::string_view name);  // "Orvinta.ChaDao"; the layer's own also without "engine."
const std::vector<Class*>& AllClasses();
Object* Make(Class& c);  // a new object that nothing holds yet; throws Error

template<class T> const char* EnumName(T value) { return classOf<T>.Ready().NameOf(int64_t(value)); }
template<class T> std::optional<T> EnumFrom(std::string_view name) {
    auto v = classOf<T>.Ready().ValueOf(name);
    return v ? std::optional(T(*v)) : std::nullopt;
}

// A shared record where a script or content can put none: using an absent one is an Error, as with a Ref, and no crash.
// Into a field or list of plain shared pointers a script can't put nil; as an argument it can pass nil for both kinds.
// A map held so is live for scripts, also as a method's result, once its type has a DESCRIBE(…) {}.
[[noreturn]] void ThrowAbsentRecord();
template<class T> struct SharedRef : std::shared_ptr<T> {
    using std::shared_ptr<T>::shared_ptr;
    SharedRef(std::shared_ptr<T> p) : std::shared_ptr<T>(std::move(p)) {}
    T& operator*() const { return *operator->(); }
    T* operator->() const {
        if (!this->get()) ThrowAbsentRecord();
        return this->get();
    }
};

// A value of any described type, as messages and scripts pass them about. Its copies share the lists, maps and records in it, which
// scripts may change, as they do their tables.
class Value {
public:
    Value() = default;
    Value(std::nullptr_t) {}
    template<class T>
    requires(!std::derived_from<std::decay_t<T>, Value>) Value(T&& v);
    Value(const char* text) : Value(std::string(text)) {}
    Value(const Type& type, const void* from);  // a copy
    Value(const Type& type, std::shared_ptr<void> data) : type_(&type), data_(std::move(data)) {}

    const Type* type() const { return type_; }  // none: absent
    const void* data() const { return data_.get(); }
    const std::shared_ptr<void>& shared() const { return data_; }
    explicit operator bool() const { return type_; }
    template<class T> const T* If() const;      // none when it is of another type
    double number(double otherwise = 0) const;  // any number or bool
    std::string text() const;                   // readable, as in a log: [true, 51]
private:
    const Type* type_ = nullptr;
    std::shared_ptr<void> data_;
};

// A fresh value of this type, held like any shared record.
std::shared_ptr<void> MakeShared(const Type& type);
// Writes the value into a made one, numbers and names of enumeration values converted; false when it doesn't fit.
bool Assign(void* to, const Type& type, const Value& value);

// Memory for one value of a type, made and dropped with it.
class Room {
public:
    explicit Room(const Type& t) : type_(t), at_(t.size <= sizeof small_ ? small_ : operator new(t.size)) {
        if (t.make) t.make(at_);
        else std::memset(at_, 0, t.size);
    }
    ~Room() {
        if (type_.drop) type_.drop(at_);
        if (at_ != small_) operator delete(at_);
    }
    Room(const Room&) = delete;
    void* get() { return at_; }

private:
    const Type& type_;
    alignas(16) char small_[64];
    void* at_;
};

// Calls a described method of up to one parameter; errors pass to the caller.
void CallMethod(Object& o, const Method& m, const Value& argument = {});

// ---- the Type of a C++ type ----------------------------------------------------------------------------------------------

template<class T, template<class...> class Of> inline constexpr bool isA = false;
template<template<class...> class Of, class... A> inline constexpr bool isA<Of<A...>, Of> = true;
template<class T> inline constexpr bool isShared = isA<T, std::shared_ptr> || isA<T, SharedRef>;
// A map of our own making says so here, and brings ItemFunctions of its own unless it has the members of the usual ones.
template<class T> inline constexpr bool isMap = isA<T, std::map> || isA<T, std::unordered_map>;

template<class T> struct ItemFunctions;
template<class T> struct ItemFunctions<std::vector<T>> {
    using L = std::vector<T>;
    static size_t Size(const void* l) { return static_cast<const L*>(l)->size(); }
    static void Clear(void* l) { static_cast<L*>(l)->clear(); }
    static void* At(void* l, size_t i) { return static_cast<L*>(l)->data() + i; }
    static void* Insert(void* l, size_t i) { return &*static_cast<L*>(l)->emplace(static_cast<L*>(l)->begin() + i); }
    static void Erase(void* l, size_t i) { static_cast<L*>(l)->erase(static_cast<L*>(l)->begin() + i); }
    static constexpr Items value = {.size = Size, .clear = Clear, .at = At, .insert = Insert, .erase = Erase};
};
template<class M>
requires isMap<M>
struct ItemFunctions<M> {
    using K = typename M::key_type;
    static size_t Size(const void* m) { return static_cast<const M*>(m)->size(); }
    static void Clear(void* m) { static_cast<M*>(m)->clear(); }
    static void* Find(void* m, const void* key, bool make) {
        auto& map = *static_cast<M*>(m);
        auto& k = *static_cast<const K*>(key);
        if (make) return &map[k];
        auto i = map.find(k);
        return i == map.end() ? nullptr : &i->second;
    }
    static bool Remove(void* m, const void* key) { return static_cast<M*>(m)->erase(*static_cast<const K*>(key)) > 0; }
    static void Each(void* m, void* context, void (*f)(void*, const void*, void*)) {
        for (auto& [k, v] : *static_cast<M*>(m)) f(context, &k, &v);
    }
    static constexpr Items value = {.size = Size, .clear = Clear, .find = Find, .remove = Remove, .each = Each};
};

// References to whatever class look alike in memory, and so do shared records, callbacks, and lists and maps of them: one set
// of functions serves all, or compile time triples.
template<class T> struct LooksLike { using Type = T; };
template<class T> struct LooksLike<Ref<T>> { using Type = Ref<Object>; };
template<class T> struct LooksLike<std::shared_ptr<T>> { using Type = std::shared_ptr<void>; };
template<class T> struct LooksLike<SharedRef<T>> { using Type = std::shared_ptr<void>; };
template<class K, class V> struct LooksLike<std::map<K, V>> { using Type = std::map<K, typename LooksLike<V>::Type>; };
template<class T> struct LooksLike<std::vector<T>> { using Type = std::vector<typename LooksLike<T>::Type>; };
template<class T> struct LooksLike<List<T>> { using Type = std::vector<typename LooksLike<typename List<T>::Item>::Type>; };
template<class R, class... A> struct LooksLike<Callback<R(A...)>> { using Type = AnyCallback; };
template<class... A> struct LooksLike<Event<A...>> { using Type = AnyEvent; };

template<class T> struct Life {
    static void Make(void* p) { new (p) T(); }
    static void Drop(void* p) { static_cast<T*>(p)->~T(); }
    static void Copy(void* to, const void* from) { *static_cast<T*>(to) = *static_cast<const T*>(from); }
};

// What most files would compile again is compiled once, in describe.cpp.
#define ENGINE_USUAL_ITEMS(EXTERN, ...)       \
    EXTERN template struct Life<__VA_ARGS__>; \
    EXTERN template struct ItemFunctions<__VA_ARGS__>;
// clang-format off
#define ENGINE_USUAL_TYPES(EXTERN) \
    EXTERN template struct Life<std::string>; \
    EXTERN template struct Life<std::optional<std::string>>; \
    EXTERN template struct Life<Value>; \
    EXTERN template struct Life<Ref<Object>>; \
    EXTERN template struct Life<std::shared_ptr<void>>; \
    EXTERN template struct Life<AnyCallback>; \
    EXTERN template struct Life<AnyEvent>; \
    ENGINE_USUAL_ITEMS(EXTERN, std::vector<int>) \
    ENGINE_USUAL_ITEMS(EXTERN, std::vector<float>) \
    ENGINE_USUAL_ITEMS(EXTERN, std::vector<std::string>) \
    ENGINE_USUAL_ITEMS(EXTERN, std::vector<Ref<Object>>) \
    ENGINE_USUAL_ITEMS(EXTERN, std::vector<std::shared_ptr<void>>) \
    ENGINE_USUAL_ITEMS(EXTERN, std::vector<Value>) \
    ENGINE_USUAL_ITEMS(EXTERN, std::map<std::string, std::string>) \
    ENGINE_USUAL_ITEMS(EXTERN, std::map<std::string, Value>) \
    ENGINE_USUAL_ITEMS(EXTERN, std::map<std::string, int>) \
    ENGINE_USUAL_ITEMS(EXTERN, std::map<std::string, Ref<Object>>) \
    ENGINE_USUAL_ITEMS(EXTERN, std::map<std::string, std::shared_ptr<void>>) \
    ENGINE_USUAL_ITEMS(EXTERN, std::map<int, int>) \
    ENGINE_USUAL_ITEMS(EXTERN, std::map<int, Ref<Object>>) \
    ENGINE_USUAL_ITEMS(EXTERN, std::map<int, std::shared_ptr<void>>)
// clang-format on
ENGINE_USUAL_TYPES(extern)

template<class T> constexpr Type MakeType();
template<class T> inline constexpr Type typeOf = MakeType<T>();
template<> inline constexpr Type typeOf<void> = {};
template<class T> struct ScriptType : std::false_type {};  // the script side's own tables and functions

template<class A> inline constexpr bool isOut = std::is_lvalue_reference_v<A> && !std::is_const_v<std::remove_reference_t<A>>;
template<class R, class... A> struct SignatureOf {
    static constexpr const Type* parameters[] = {&typeOf<std::decay_t<A>>..., nullptr};
    static constexpr uint32_t Outs() {
        uint32_t mask = 0, i = 0;
        ((mask |= uint32_t(isOut<A>) << i++), ...);
        return mask;
    }
    static constexpr Signature value = {&typeOf<std::decay_t<R>>, parameters, sizeof...(A), Outs()};
};
template<class F> struct CallOf;
template<class R, class... A> struct CallOf<Callback<R(A...)>> { static constexpr const Signature* value = &SignatureOf<R, A...>::value; };
template<class... A> struct CallOf<Event<A...>> { static constexpr const Signature* value = &SignatureOf<void, A...>::value; };

template<class T> constexpr Type MakeType() {
    Type t;
    t.size = sizeof(T);
    if constexpr (std::is_same_v<T, bool> || std::is_same_v<T, Flag>) t.kind = Kind::Bool;
    else if constexpr (std::is_same_v<T, float>) t.kind = Kind::Float;
    else if constexpr (std::is_same_v<T, double>) t.kind = Kind::Double;
    else if constexpr (std::is_integral_v<T>) t.kind = Kind(int(Kind::Int8) + 2 * std::countr_zero(sizeof(T)) + std::is_unsigned_v<T>);
    else if constexpr (std::is_enum_v<T>) {
        t.kind = Kind::Enum;
        t.cls = &classOf<T>;
        t.item = &typeOf<std::underlying_type_t<T>>;
    } else if constexpr (std::is_same_v<T, const Class*> || std::is_same_v<T, Class*>) t.kind = Kind::Class;
    else {
        if constexpr (std::is_same_v<T, std::string>) t.kind = Kind::Text;
        else if constexpr (std::is_same_v<T, std::optional<std::string>>) t.kind = Kind::OptionalText;
        else if constexpr (std::is_same_v<T, Value>) t.kind = Kind::Any;
        else if constexpr (ScriptType<T>::value) {
            t.kind = Kind::Script;
            t.cls = &classOf<T>;
        } else if constexpr (isA<T, Ref>) {
            t.kind = Kind::Object;
            t.cls = &classOf<typename T::Target>;
        } else if constexpr (isShared<T>) {
            t.kind = Kind::Shared;
            t.checked = isA<T, SharedRef>;
            t.cls = &classOf<typename T::element_type>;
        } else if constexpr (isA<T, List> || isA<T, std::vector>) {
            t.kind = Kind::List;
            t.item = &typeOf<typename T::value_type>;
            t.items = &ItemFunctions<typename LooksLike<T>::Type>::value;
        } else if constexpr (isMap<T>) {
            t.kind = Kind::Map;
            t.key = &typeOf<typename T::key_type>;
            t.item = &typeOf<typename T::mapped_type>;
            t.items = &ItemFunctions<typename LooksLike<T>::Type>::value;
        } else if constexpr (std::derived_from<T, AnyCallback>) {
            t.kind = Kind::Function;
            t.call = CallOf<T>::value;
        } else if constexpr (std::derived_from<T, AnyEvent>) {
            t.kind = Kind::Event;
            t.call = CallOf<T>::value;
        } else {
            t.kind = Kind::Record;
            t.cls = &classOf<T>;
        }
        using Like = typename LooksLike<T>::Type;
        t.make = &Life<Like>::Make;
        t.drop = &Life<Like>::Drop;
        if constexpr (std::is_copy_assignable_v<Like>) t.copy = &Life<Like>::Copy;
    }
    return t;
}

template<class T>
requires(!std::derived_from<std::decay_t<T>, Value>) Value::Value(T&& v) : type_(&typeOf<std::decay_t<T>>), data_(MakeShared(*type_)) {
    *static_cast<std::decay_t<T>*>(data_.get()) = std::forward<T>(v);
}
template<class T> const T* Value::If() const {
    if (type_ == &typeOf<T>) return static_cast<const T*>(data_.get());
    if constexpr (isShared<T>)  // checked or not
        if (type_ && type_->kind == Kind::Shared && type_->cls == typeOf<T>.cls) return static_cast<const T*>(data_.get());
    if constexpr (isA<T, Ref>)  // a reference to a derived class will do
        if (type_ && type_->kind == Kind::Object &&
            dynamic_cast<typename T::Target*>(static_cast<const Ref<Object>*>(data_.get())->object()))
            return static_cast<const T*>(data_.get());
    return nullptr;
}

// ---- methods ---------------------------------------------------------------------------------------------------------------

class AnyClass;  // member functions of all classes are called as if they were its own: one invoker a signature, not one a method
template<class Places, class R, class... A> struct Invokers;
template<size_t... I, class R, class... A> struct Invokers<std::index_sequence<I...>, R, A...> {
    static void Member(const Method& m, void* self, [[maybe_unused]] void** a, [[maybe_unused]] void* result) {
        R (AnyClass::*f)(A...);
        std::memcpy(&f, m.target, sizeof f);
        auto* object = static_cast<AnyClass*>(self);
        if constexpr (std::is_void_v<R>) (object->*f)(static_cast<A>(*static_cast<std::decay_t<A>*>(a[I]))...);
        else *static_cast<std::decay_t<R>*>(result) = (object->*f)(static_cast<A>(*static_cast<std::decay_t<A>*>(a[I]))...);
    }
    static void Static(const Method& m, void*, [[maybe_unused]] void** a, [[maybe_unused]] void* result) {
        R (*f)(A...);
        std::memcpy(&f, m.target, sizeof f);
        if constexpr (std::is_void_v<R>) f(static_cast<A>(*static_cast<std::decay_t<A>*>(a[I]))...);
        else *static_cast<std::decay_t<R>*>(result) = f(static_cast<A>(*static_cast<std::decay_t<A>*>(a[I]))...);
    }
    template<class Self, class Call>  // by its name, which knows the defaults of what is left out
    static void Named(const Method&, void* self, [[maybe_unused]] void** a, [[maybe_unused]] void* result) {
        auto* object = static_cast<Self*>(self);
        if constexpr (std::is_void_v<R>) Call()(object, *static_cast<std::decay_t<A>*>(a[I])...);
        else *static_cast<std::decay_t<R>*>(result) = Call()(object, *static_cast<std::decay_t<A>*>(a[I])...);
    }
};
template<class R, class... A> using InvokerOf = Invokers<std::index_sequence_for<A...>, R, A...>;

// A description compiles to calls of these and little else: there are thousands of them. Methods live as long as the program.
const Method* KeepMethod(const char* name, Method::Invoker invoke, const Signature* signature, void (AnyClass::*member)());
const Method* KeepMethod(const char* name, Method::Invoker invoke, const Signature* signature, void (*function)());
void AddMethod(Class& c, const Method* method);
void AddShorter(Class& c, Method::Invoker invoke, const Signature* signature);
void AddProperty(Class& c, const char* name, uint8_t flags, const Method* get, const Method* set);
void AddFields(Class& c, const Field* fields, size_t count);
void AddValues(Class& c, const EnumValue* values, size_t count);

#define ENGINE_INLINE [[gnu::always_inline]] inline
template<class Self, class C, class R, class... A> ENGINE_INLINE const Method* MakeMethod(const char* n, R (C::*f)(A...)) {
    auto own = static_cast<R (Self::*)(A...)>(f);
    return KeepMethod(n, &InvokerOf<R, A...>::Member, &SignatureOf<R, A...>::value, __builtin_bit_cast(void(AnyClass::*)(), own));
}
template<class Self, class C, class R, class... A> ENGINE_INLINE const Method* MakeMethod(const char* n, R (C::*f)(A...) const) {
    auto own = static_cast<R (Self::*)(A...) const>(f);
    return KeepMethod(n, &InvokerOf<R, A...>::Member, &SignatureOf<R, A...>::value, __builtin_bit_cast(void(AnyClass::*)(), own));
}
template<class Self, class R, class... A> ENGINE_INLINE const Method* MakeMethod(const char* n, R (*f)(A...)) {
    return KeepMethod(n, &InvokerOf<R, A...>::Static, &SignatureOf<R, A...>::value, reinterpret_cast<void (*)()>(f));
}

// What C++ callers may leave out, scripts may too. A function's type doesn't know its default arguments, only a call by its name
// does. Each shorter `Call` that compiles becomes a method, too.
template<class...> struct Types {};
template<class C, class R, class... A> Types<A...> ParametersOf(R (C::*)(A...));
template<class C, class R, class... A> Types<A...> ParametersOf(R (C::*)(A...) const);
template<class R, class... A> Types<A...> ParametersOf(R (*)(A...));
template<class Self, class Call, class... A> ENGINE_INLINE void AddShorter(Class&, Types<A...>, Types<>) {}
template<class Self, class Call, class... A, class Next, class... Rest>
ENGINE_INLINE void AddShorter(Class& c, Types<A...>, Types<Next, Rest...>) {
    if constexpr (std::is_invocable_v<Call, Self*, std::decay_t<A>&...>) {
        using R = std::invoke_result_t<Call, Self*, std::decay_t<A>&...>;
        AddShorter(c, &InvokerOf<R, A...>::template Named<Self, Call>, &SignatureOf<R, A...>::value);
    }
    AddShorter<Self, Call>(c, Types<A..., Next>(), Types<Rest...>());
}
template<class Self, class F, class Call> ENGINE_INLINE void AddMethod(Class& c, const char* n, F f, Call) {
    AddMethod(c, MakeMethod<Self>(n, f));
    AddShorter<Self, Call>(c, Types<>(), decltype(ParametersOf(f))());
}
template<class Self, class F> ENGINE_INLINE void AddMethod(Class& c, const char* n, F f) {
    AddMethod<Self>(c, n, +f, [](Self*, auto&... a) -> decltype(F()(a...)) { return F()(a...); });
}

template<class Self, class C, class R, class D, class X, class V>
ENGINE_INLINE void MakeProperty(Class& c, const char* n, uint8_t flags, R (C::*get)() const, X (D::*set)(V), int) {
    AddProperty(c, n, flags, MakeMethod<Self>(n, get), MakeMethod<Self>(n, set));
}
template<class Self, class C, class R>
ENGINE_INLINE void MakeProperty(Class& c, const char* n, uint8_t flags, R (C::*get)() const, R (C::*)() const, long) {
    AddProperty(c, n, flags, MakeMethod<Self>(n, get), nullptr);
}
template<class Self, class R, class X, class V>
ENGINE_INLINE void MakeProperty(Class& c, const char* n, uint8_t flags, R (*get)(), X (*set)(V), int) {
    AddProperty(c, n, flags | Field::Static, MakeMethod<Self>(n, get), MakeMethod<Self>(n, set));
}
template<class Self, class R> ENGINE_INLINE void MakeProperty(Class& c, const char* n, uint8_t flags, R (*get)(), R (*)(), long) {
    AddProperty(c, n, flags | Field::Static, MakeMethod<Self>(n, get), nullptr);
}

// ---- registration ------------------------------------------------------------------------------------------------------------

class Component;
template<class T> constexpr uint64_t HooksOf();  // component.h

template<class T> struct Description {
    using Self = T;
    static void Fill(Class& c);
};
// What the compiler knows of a class.
struct ClassFacts {
    Class *cls = nullptr, *base = nullptr;
    void (*fill)(Class&) = nullptr;
    void* (*make)() = nullptr;
    Value (*makeShared)() = nullptr;
    const Type* record = nullptr;
    uint32_t size = 0;
    bool isObject = false, isComponent = false;
    uint64_t hooks = 0;
};
template<class T, class... Base> consteval ClassFacts FactsOf() {
    ClassFacts f{.cls = &classOf<T>, .fill = &Description<T>::Fill, .size = sizeof(T)};
    if constexpr (sizeof...(Base)) f.base = (&classOf<Base>, ...);
    if constexpr (std::is_class_v<T>) {
        f.isObject = std::is_base_of_v<Object, T>;
        if constexpr (std::is_default_constructible_v<T> && !std::is_abstract_v<T>) {
            if constexpr (std::is_base_of_v<Object, T>) f.make = []() -> void* { return static_cast<Object*>(new T()); };
            else {
                f.make = []() -> void* { return new T(); };
                f.record = &typeOf<T>;
            }
            if constexpr (requires(T t) { t.weak_from_this(); }) f.makeShared = [] { return Value(std::make_shared<T>()); };
        }
        if constexpr (std::is_base_of_v<Component, T>) {
            f.isComponent = true;
            f.hooks = HooksOf<T>();
        }
    }
    return f;
}
void RegisterClass(const ClassFacts& facts, const char* cppName);
template<class T, class... Base> struct Registered {
    static constexpr ClassFacts facts = FactsOf<T, Base...>();
    ENGINE_INLINE explicit Registered(const char* name) { RegisterClass(facts, name); }
};

template<class T> Ref<T> New() { return Ref<T>(static_cast<T*>(Make(classOf<T>))); }

#define ENGINE_JOIN2(a, b) a##b
#define ENGINE_JOIN(a, b) ENGINE_JOIN2(a, b)
#define ENGINE_EXPAND(...) ENGINE_EXPAND1(ENGINE_EXPAND1(ENGINE_EXPAND1(ENGINE_EXPAND1(__VA_ARGS__))))
#define ENGINE_EXPAND1(...) ENGINE_EXPAND2(ENGINE_EXPAND2(ENGINE_EXPAND2(ENGINE_EXPAND2(__VA_ARGS__))))
#define ENGINE_EXPAND2(...) ENGINE_EXPAND3(ENGINE_EXPAND3(ENGINE_EXPAND3(ENGINE_EXPAND3(__VA_ARGS__))))
#define ENGINE_EXPAND3(...) __VA_ARGS__
#define ENGINE_PAREN ()
#define ENGINE_EACH(m, ...) __VA_OPT__(ENGINE_EXPAND(ENGINE_EACH1(m, __VA_ARGS__)))
#define ENGINE_EACH1(m, a, ...) m(a) __VA_OPT__(ENGINE_EACH2 ENGINE_PAREN(m, __VA_ARGS__))
#define ENGINE_EACH2() ENGINE_EACH1

#define ENGINE_DESCRIBE(name, T, ...)                                                                        \
    template<> void engine::Description<T>::Fill(engine::Class&);                                            \
    static const engine::Registered<T __VA_OPT__(, ) __VA_ARGS__> ENGINE_JOIN(described, __COUNTER__){name}; \
    template<> void engine::Description<T>::Fill([[maybe_unused]] engine::Class& c)
#define DESCRIBE(T, ...) ENGINE_DESCRIBE(#T, T, __VA_ARGS__)

// A namespace that scripts see as a class: FUNCTIONS(Seed) are its methods, VARIABLES(timeScale) its properties.
#define DESCRIBE_NAMESPACE(N)                            \
    namespace N {                                        \
    struct Described {                                   \
        using Self = Described;                          \
        static void Fill(engine::Class&);                \
    };                                                   \
    }                                                    \
    ENGINE_DESCRIBE(#N, N::Described) { Self::Fill(c); } \
    void N::Described::Fill(engine::Class& c)
#define ENGINE_FUNCTION(f) engine::AddMethod<Self>(c, #f, &f, ENGINE_CALL(f));
#define ENGINE_VARIABLE(f) engine::MakeProperty<Self>(c, #f, engine::Field::View, &f, &f, 0);
#define FUNCTIONS(...) ENGINE_EACH(ENGINE_FUNCTION, __VA_ARGS__)
#define VARIABLES(...) ENGINE_EACH(ENGINE_VARIABLE, __VA_ARGS__)

// A class of a kit that several games carry: described once, then registered by each game under its own name.
#define DESCRIBE_KIT(T)                                        \
    template<class Game> struct engine::Description<T<Game>> { \
        using Self = T<Game>;                                  \
        static void Fill(engine::Class& c);                    \
    };                                                         \
    template<class Game> void engine::Description<T<Game>>::Fill([[maybe_unused]] engine::Class& c)
#define REGISTER(T, ...) \
    static const engine::Registered<T __VA_OPT__(, ) __VA_ARGS__> ENGINE_JOIN(described, __COUNTER__) { #T }

template<class T> inline constexpr uint8_t staticFlags = Field::Static | (std::is_const_v<T> ? Field::Constant : 0);
#define ENGINE_MEMBER(name, f, at, flags) {#name, &engine::typeOf<std::remove_cv_t<decltype(Self::f)>>, at, flags},
#define ENGINE_FIELD(f) ENGINE_MEMBER(f, f, offsetof(Self, f), 0)
#define ENGINE_STATE(f) ENGINE_MEMBER(f, f, offsetof(Self, f), engine::Field::State)
#define ENGINE_STATIC(f) ENGINE_MEMBER(f, f, reinterpret_cast<uintptr_t>(&Self::f), engine::staticFlags<decltype(Self::f)>)
#define ENGINE_CONSTANT(f) ENGINE_MEMBER(f, f, reinterpret_cast<uintptr_t>(&Self::f), engine::staticFlags<const decltype(Self::f)>)
#define ENGINE_TABLE(...)                                    \
    {                                                        \
        static const engine::Field all[] = {__VA_ARGS__};    \
        engine::AddFields(c, all, sizeof all / sizeof *all); \
    }
#define ENGINE_FIELDS(m, ...) ENGINE_TABLE(ENGINE_EACH(m, __VA_ARGS__))
#define ENGINE_PROPERTY(f) engine::MakeProperty<Self>(c, #f, 0, &Self::f, &Self::f, 0);
#define PROPERTY(f, silently) ENGINE_PROPERTY(f) c.fields.back().fill = engine::MakeMethod<Self>(#f, &Self::silently);
#define ENGINE_VIEW(f) engine::MakeProperty<Self>(c, #f, engine::Field::View, &Self::f, &Self::f, 0);
#define ENGINE_CALL(f) []([[maybe_unused]] Self* self, auto&... a) -> decltype(f(a...)) { return f(a...); }
#define ENGINE_METHOD(f) engine::AddMethod<Self>(c, #f, &Self::f, ENGINE_CALL(self->f));
#define ENGINE_VALUE(f) {#f, int64_t(Self::f)},

#define ALIAS(name, f) ENGINE_TABLE(ENGINE_MEMBER(name, f, offsetof(Self, f), engine::Field::View))
#define STATIC_ALIAS(name, f) \
    ENGINE_TABLE(ENGINE_MEMBER(name, f, reinterpret_cast<uintptr_t>(&Self::f), engine::staticFlags<decltype(Self::f)>))
#define GETTER(name, ...) \
    engine::AddProperty(c, #name, engine::Field::Static | engine::Field::View, engine::MakeMethod<Self>(#name, +__VA_ARGS__), nullptr);
#define FIELDS(...) ENGINE_FIELDS(ENGINE_FIELD, __VA_ARGS__)
#define STATE(...) ENGINE_FIELDS(ENGINE_STATE, __VA_ARGS__)
#define STATICS(...) ENGINE_FIELDS(ENGINE_STATIC, __VA_ARGS__)
#define CONSTANTS(...) ENGINE_FIELDS(ENGINE_CONSTANT, __VA_ARGS__)
#define PROPERTIES(...) ENGINE_EACH(ENGINE_PROPERTY, __VA_ARGS__)
#define VIEWS(...) ENGINE_EACH(ENGINE_VIEW, __VA_ARGS__)
#define METHODS(...) ENGINE_EACH(ENGINE_METHOD, __VA_ARGS__)
#define OVERLOAD(f, ...) engine::AddMethod<Self>(c, #f, engine::Overload<Self, __VA_ARGS__>(&Self::f), ENGINE_CALL(self->f));
#define METHOD(name, ...) engine::AddMethod<Self>(c, #name, __VA_ARGS__);
#define VALUES(...)                                                                      \
    {                                                                                    \
        static const engine::EnumValue all[] = {ENGINE_EACH(ENGINE_VALUE, __VA_ARGS__)}; \
        engine::AddValues(c, all, sizeof all / sizeof *all);                             \
    }
#define OTHER_NUMBERS c.otherNumbers = true;
#define ORDER(n) c.order = n;
#define NEEDS(T) c.needs = &engine::classOf<T>;

template<class Self, class F> constexpr auto Overload(F Self::*f) { return f; }
template<class Self, class F> constexpr auto Overload(F* f) { return f; }

// ---- replaceable methods -----------------------------------------------------------------------------------------------------

// One a method, in a section of their own, so that a script can find them by class and method name and fill them.
struct alignas(32) Slot {
    std::atomic<CallTarget*> target;
    const char* function;  // as the compiler spells it
    const Signature* signature;
    int routinesBefore;
    bool filled() const { return target.load(std::memory_order_relaxed) && OnMainThread(); }  // scripts run nowhere else
};
template<class R, class... A> [[gnu::cold, gnu::noinline]] R CallReplacement(const Slot& s, A&... a) {
    void* arguments[] = {const_cast<void*>(static_cast<const void*>(std::addressof(a)))..., nullptr};
    auto* target = s.target.load();
    if constexpr (std::is_void_v<R>) target->Invoke(arguments, nullptr);
    else {
        std::decay_t<R> r{};
        target->Invoke(arguments, &r);
        return r;
    }
}
// What the replacement gets as the object; records need std::enable_shared_from_this.
template<class T> auto SelfFor(T* self) {
    if constexpr (requires { self->weak_from_this(); }) return std::static_pointer_cast<T>(self->weak_from_this().lock());
    else return Ref<T>(self);
}
#define ENGINE_COMMA ,
#define ENGINE_TYPE(a) , decltype(a)
#define ENGINE_SLOT(R, SELF, ...)                                                                               \
    [[gnu::section("slots"), gnu::used]] static constinit engine::Slot slot_ {                                  \
        nullptr, __PRETTY_FUNCTION__, &engine::SignatureOf<R SELF ENGINE_EACH(ENGINE_TYPE, __VA_ARGS__)>::value \
    }

#define ENGINE_SELF const_cast<std::remove_cv_t<std::remove_pointer_t<decltype(this)>>*>(this)

// The first line of a method's body, which must stand in a .cpp: REPLACEABLE(LoadSkill, id, name);
// An empty slot costs a load and a branch.
#define REPLACEABLE(f, ...)                                                                                  \
    ENGINE_SLOT(decltype(f(__VA_ARGS__)), ENGINE_COMMA decltype(engine::SelfFor(ENGINE_SELF)), __VA_ARGS__); \
    if (slot_.filled()) [[unlikely]] {                                                                       \
        auto self_ = engine::SelfFor(ENGINE_SELF);                                                           \
        return engine::CallReplacement<decltype(f(__VA_ARGS__))>(slot_, self_ __VA_OPT__(, ) __VA_ARGS__);   \
    }                                                                                                        \
    static_assert(true)
// The same for a routine; the script may hand back another one to run instead. One that was made while the slot was empty runs as
// it is, though it begins later: so the script may hand back the method's own.
#define REPLACEABLE_ROUTINE(f, ...)                                                                                       \
    ENGINE_SLOT(std::shared_ptr<engine::Routine>, ENGINE_COMMA decltype(engine::SelfFor(ENGINE_SELF)), __VA_ARGS__);      \
    if (slot_.filled() && engine::Routine::running > slot_.routinesBefore) [[unlikely]] {                                 \
        auto self_ = engine::SelfFor(ENGINE_SELF);                                                                        \
        auto other_ = engine::CallReplacement<std::shared_ptr<engine::Routine>>(slot_, self_ __VA_OPT__(, ) __VA_ARGS__); \
        if (other_) co_await std::move(*other_);                                                                          \
        co_return;                                                                                                        \
    }                                                                                                                     \
    static_assert(true)
#define REPLACEABLE_STATIC(f, ...)                        \
    ENGINE_SLOT(decltype(f(__VA_ARGS__)), , __VA_ARGS__); \
    if (slot_.filled()) [[unlikely]]                      \
    return engine::CallReplacement<decltype(f(__VA_ARGS__))>(slot_ __VA_OPT__(, ) __VA_ARGS__)

}

#endif
