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

void RegisterClass(Class& c, const char* cppName) {
    std::string name;
    for (const char* p = cppName; *p; ++p)
        if (*p == ':') name += '.', ++p;
        else if (*p != ' ') name += *p;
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

Class& Class::Ready() {
    if (fill) {
        if (base) order = base->Ready().order;
        std::exchange(fill, nullptr)(*this);
    }
    return *this;
}
const Field* Class::FindField(std::string_view n) const {
    for (auto* k = this; k; k = k->base)
        for (auto& f : const_cast<Class*>(k)->Ready().fields) if (n == f.name) return &f;
    return nullptr;
}
const Method* Class::FindMethod(std::string_view n, int arguments) const {
    for (auto* k = this; k; k = k->base)
        for (auto& m : const_cast<Class*>(k)->Ready().methods)
            if (n == m->name && (arguments < 0 || m->signature->count == arguments)) return m.get();
    return nullptr;
}
const char* Class::NameOf(int64_t v) const {
    for (auto& e : values) if (e.value == v) return e.name;
    return nullptr;
}
std::optional<int64_t> Class::ValueOf(std::string_view n) const {
    for (auto& e : values) if (n == e.name) return e.value;
    return {};
}

void AddProperty(Class& c, const char* name, uint8_t flags, std::unique_ptr<Method> get, std::unique_ptr<Method> set) {
    Field f{name, get->signature->result, 0, flags, get.release(), set.release()};            // for the life of the program, as the class
    c.fields.push_back(f);
}

// ---- Value -------------------------------------------------------------------------------------------------------------------

Value::Value(const Type& type, const void* from) : type_(type.kind == Kind::None ? nullptr : &type) {
    if (!type_) return;
    if (type.kind == Kind::Any) {                              // never a value of a value
        *this = *static_cast<const Value*>(from);
        return;
    }
    auto drop = type.drop;
    data_ = std::shared_ptr<void>(::operator new(type.size), [drop](void* p) { if (drop) drop(p); ::operator delete(p); });
    if (type.make) type.make(data_.get());
    if (type.copy) type.copy(data_.get(), from);
    else std::memcpy(data_.get(), from, type.size);
}

template<class F> static bool WithNumber(const Type& t, const void* p, F f) {
    switch (t.kind) {
    case Kind::Bool: case Kind::UInt8: f(*static_cast<const uint8_t*>(p)); return true;
    case Kind::Int8: f(*static_cast<const int8_t*>(p)); return true;
    case Kind::Int16: f(*static_cast<const int16_t*>(p)); return true;
    case Kind::UInt16: f(*static_cast<const uint16_t*>(p)); return true;
    case Kind::Int32: f(*static_cast<const int32_t*>(p)); return true;
    case Kind::UInt32: f(*static_cast<const uint32_t*>(p)); return true;
    case Kind::Int64: f(*static_cast<const int64_t*>(p)); return true;
    case Kind::UInt64: f(*static_cast<const uint64_t*>(p)); return true;
    case Kind::Float: f(*static_cast<const float*>(p)); return true;
    case Kind::Double: f(*static_cast<const double*>(p)); return true;
    case Kind::Enum:
        if (t.size == 1) f(*static_cast<const uint8_t*>(p));
        else if (t.size == 2) f(*static_cast<const int16_t*>(p));
        else f(*static_cast<const int32_t*>(p));
        return true;
    default: return false;
    }
}
double Value::number(double otherwise) const {
    if (type_) WithNumber(*type_, data_.get(), [&](auto v) { otherwise = double(v); });
    return otherwise;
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
            if (void* at = f.Address(p)) out += (out.empty() ? "" : ", ") + Readable(*f.type, at);
        return "(" + out + ")";
    default: return "(a value)";
    }
}
std::string Value::text() const { return type_ ? Readable(*type_, data_.get()) : "none"; }

}
