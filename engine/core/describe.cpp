#include "engine/core/internals.h"
#include <unordered_map>

namespace engine {

static std::unordered_map<std::string, Class*>& Names() {
    static std::unordered_map<std::string, Class*> names;
    return names;
}
static std::vector<Class*>& Classes() {
    static std::vector<Class*> all;
    return all;
}

ENGINE_USUAL_TYPES()

void ThrowAbsentRecord() { throw Error("an absent record was used"); }

void RegisterClass(const ClassFacts& facts, const char* cppName) {
    Class& c = *facts.cls;
    c.base = facts.base;
    c.fill = facts.fill;
    c.make = facts.make;
    c.makeShared = facts.makeShared;
    c.record = facts.record;
    c.size = facts.size;
    c.isObject = facts.isObject;
    c.isComponent = facts.isComponent;
    c.hooks = facts.hooks;
    std::string name;
    for (const char* p = cppName; *p; ++p)
        if (*p == ':') {
            name += '.';
            ++p;
        } else if (*p != ' ') name += *p;
    auto [entry, isNew] = Names().emplace(name, &c);
    if (!isNew) {
        std::fprintf(stderr, "two classes are described as %s\n", name.c_str());
        std::abort();
    }
    c.name = entry->first.c_str();
    Classes().push_back(&c);
}
const std::vector<Class*>& AllClasses() { return Classes(); }

Class* FindClass(std::string_view name) {
    auto i = Names().find(std::string(name));
    if (i == Names().end()) i = Names().find("engine." + std::string(name));
    return i == Names().end() ? nullptr : &i->second->Ready();
}

// Whether a member that this one shows has a name of its own.
static bool HasOtherName(const Class& c, const Field& alias) {
    for (auto* k = &c; k; k = k->base)
        for (auto& f : k->fields)
            if (!f.get && !(f.flags & (Field::Static | Field::View)) && f.at == alias.at) return true;
    return false;
}

Class::~Class() = default;
Class& Class::Ready() {
    if (fill) {
        if (base) order = base->Ready().order;
        std::exchange(fill, nullptr)(*this);
        for (auto& f : fields)
            if (f.flags == Field::View && !f.get && !HasOtherName(*this, f)) f.flags = 0;  // the only name is the field's own
    }
    return *this;
}
const Field* Class::FindField(std::string_view n) const {
    for (auto* k = this; k; k = k->base)
        for (auto& f : const_cast<Class*>(k)->Ready().fields)
            if (n == f.name) return &f;
    return nullptr;
}
const Method* Class::FindMethod(std::string_view n, int arguments) const {
    for (auto* k = this; k; k = k->base)
        for (auto& m : const_cast<Class*>(k)->Ready().methods)
            if (n == m->name && (arguments < 0 || m->signature->count == arguments)) return m;
    return nullptr;
}
const char* Class::NameOf(int64_t v) const {
    for (auto& e : values)
        if (e.value == v) return e.name;
    return nullptr;
}
std::optional<int64_t> Class::ValueOf(std::string_view n) const {
    for (auto& e : values)
        if (n == e.name) return e.value;
    return {};
}

template<class F> static const Method* Keep(Method method, F target) {
    static auto& kept = *new std::deque<Method>;  // as long as the program runs, and in sight of leak checks
    static std::mutex mutex;
    std::memcpy(method.target, &target, sizeof target);
    std::lock_guard lock(mutex);
    return &kept.emplace_back(method);
}
const Method* KeepMethod(const char* name, Method::Invoker invoke, const Signature* signature, void (AnyClass::*member)()) {
    return Keep({name, invoke, signature, false, false, {}}, member);
}
const Method* KeepMethod(const char* name, Method::Invoker invoke, const Signature* signature, void (*function)()) {
    return Keep({name, invoke, signature, true, false, {}}, function);
}
void AddMethod(Class& c, const Method* method) { c.methods.push_back(method); }
void AddShorter(Class& c, Method::Invoker invoke, const Signature* signature) {
    auto* whole = c.methods.back();
    AddMethod(c, Keep({whole->name, invoke, signature, whole->isStatic, true, {}}, nullptr));
}
void AddProperty(Class& c, const char* name, uint8_t flags, const Method* get, const Method* set) {
    c.fields.push_back({name, get->signature->result, 0, flags, get, set, set});
}
void AddFields(Class& c, const Field* fields, size_t count) { c.fields.insert(c.fields.end(), fields, fields + count); }
void AddValues(Class& c, const EnumValue* values, size_t count) { c.values.insert(c.values.end(), values, values + count); }

// ---- Value -------------------------------------------------------------------------------------------------------------------

std::shared_ptr<void> MakeShared(const Type& type) {
    if (type.kind == Kind::Record && type.cls->makeShared) return *static_cast<const std::shared_ptr<void>*>(type.cls->makeShared().data());
    auto drop = type.drop;
    std::shared_ptr<void> made(::operator new(type.size), [drop](void* p) {
        if (drop) drop(p);
        ::operator delete(p);
    });
    std::memset(made.get(), 0, type.size);
    if (type.make) type.make(made.get());
    return made;
}
static void CopyValue(void* to, const Type& t, const void* from) {
    if (t.copy) t.copy(to, from);
    else std::memcpy(to, from, t.size);
}

Value::Value(const Type& type, const void* from) : type_(type.kind == Kind::None ? nullptr : &type) {
    if (!type_) return;
    if (type.kind == Kind::Any) {  // never a value of a value
        *this = *static_cast<const Value*>(from);
        return;
    }
    data_ = MakeShared(type);
    CopyValue(data_.get(), type, from);
}

template<class F> static bool WithNumber(const Type& t, const void* p, F f) {
    switch (t.kind) {
    case Kind::Bool:
    case Kind::UInt8: f(*static_cast<const uint8_t*>(p)); return true;
    case Kind::Int8: f(*static_cast<const int8_t*>(p)); return true;
    case Kind::Int16: f(*static_cast<const int16_t*>(p)); return true;
    case Kind::UInt16: f(*static_cast<const uint16_t*>(p)); return true;
    case Kind::Int32: f(*static_cast<const int32_t*>(p)); return true;
    case Kind::UInt32: f(*static_cast<const uint32_t*>(p)); return true;
    case Kind::Int64: f(*static_cast<const int64_t*>(p)); return true;
    case Kind::UInt64: f(*static_cast<const uint64_t*>(p)); return true;
    case Kind::Float: f(*static_cast<const float*>(p)); return true;
    case Kind::Double: f(*static_cast<const double*>(p)); return true;
    case Kind::Enum: return WithNumber(*t.item, p, f);
    default: return false;
    }
}
double Value::number(double otherwise) const {
    if (type_) WithNumber(*type_, data_.get(), [&](auto v) { otherwise = double(v); });
    return otherwise;
}

template<class T> static void Put(void* to, double v) { *static_cast<T*>(to) = T(v); }
static void PutWhole(void* to, uint32_t size, int64_t v) { std::memcpy(to, &v, size); }

bool Assign(void* to, const Type& t, const Value& value) {
    if (t.kind == Kind::Any) {
        *static_cast<Value*>(to) = value;
        return true;
    }
    auto* from = value.type();
    if (!from) {  // absence fits whatever can be absent
        if (t.kind != Kind::Object && t.kind != Kind::Shared && t.kind != Kind::OptionalText && t.kind != Kind::Function) return false;
        t.drop(to);
        t.make(to);
        return true;
    }
    switch (t.kind) {
    case Kind::Object: {
        if (from->kind != Kind::Object) return false;
        auto* o = static_cast<const Ref<Object>*>(value.data())->object();
        if (o && t.cls->isObject && !o->type().Is(*t.cls)) return false;
        *static_cast<Ref<Object>*>(to) = Ref(o);
        return true;
    }
    case Kind::OptionalText:
        if (auto* text = value.If<std::string>()) {
            *static_cast<std::optional<std::string>*>(to) = *text;
            return true;
        }
        break;
    case Kind::Enum:
        if (auto* text = value.If<std::string>()) {
            auto v = t.cls->Ready().ValueOf(*text);
            if (v) PutWhole(to, t.size, *v);
            return v.has_value();
        }
        [[fallthrough]];
    case Kind::Bool:
    case Kind::Int8:
    case Kind::UInt8:
    case Kind::Int16:
    case Kind::UInt16:
    case Kind::Int32:
    case Kind::UInt32:
    case Kind::Int64:
    case Kind::UInt64:
        return WithNumber(*from, value.data(), [&](auto v) {
            if (t.kind == Kind::Bool) *static_cast<bool*>(to) = v != 0;
            else PutWhole(to, t.size, int64_t(v));
        });
    case Kind::Float:
    case Kind::Double:
        return WithNumber(*from, value.data(),
                          [&](auto v) { t.kind == Kind::Float ? Put<float>(to, double(v)) : Put<double>(to, double(v)); });
    default: break;
    }
    // lists and callbacks of one kind are told apart by their items
    if (from != &t && (from->kind != t.kind || from->cls != t.cls || from->item != t.item || from->key != t.key || from->call != t.call))
        return false;
    CopyValue(to, t, value.data());
    return true;
}

static std::string Readable(const Type& t, void* p) {
    std::string out;
    if (t.kind == Kind::Bool) return *static_cast<uint8_t*>(p) ? "true" : "false";
    if (WithNumber(t, p, [&](auto v) { out = Format("{}", +v); })) return out;
    switch (t.kind) {
    case Kind::Text: return *static_cast<std::string*>(p);
    case Kind::OptionalText: return static_cast<std::optional<std::string>*>(p)->value_or("none");
    case Kind::Object: {
        auto& r = *static_cast<Ref<Object>*>(p);
        return r ? Format("{} \"{}\"", r->type().name, r->name()) : "none";
    }
    case Kind::Any: return static_cast<Value*>(p)->text();
    case Kind::List:
        for (size_t i = 0, n = t.items->size(p); i < n; ++i) out += (i ? ", " : "") + Readable(*t.item, t.items->at(p, i));
        return "[" + out + "]";
    case Kind::Record:
        for (auto& f : t.cls->Ready().fields)
            if (void* at = f.flags & Field::Static ? nullptr : f.Address(p)) out += (out.empty() ? "" : ", ") + Readable(*f.type, at);
        return "(" + out + ")";
    default: return Format("({})", t.cls && t.cls->name ? t.cls->name : "a value");
    }
}
std::string Value::text() const { return type_ ? Readable(*type_, data_.get()) : "none"; }

}
