#include "engine/data/record.h"
#include "engine/core/content.h"
#include "engine/math/gradient.h"
#include "engine/math/color.h"
#include "engine/data/text.h"
#include "engine/lua/lua.h"

namespace engine {

void JsonReading::Fail(const Json& at, std::string_view message) const { throw Error(Format("{}:{}: {}", file, at.line, message)); }
void JsonReading::Warn(const Json& at, std::string_view message) const {
    LogWarning(Format("{}:{}: {}{}", file, at.line, message, InFile::usedAt()));
}
void JsonReading::WarnOfOthers(const Json& json, const std::vector<std::string>& known) const {
    for (auto& [name, value] : json.members())
        if (!std::ranges::count(known, name)) Warn(value, Format("\"{}\" means nothing here{}", name, Known(name, known)));
}

static const char* KindName(Kind k) {
    switch (k) {
    case Kind::Bool: return "true or false";
    case Kind::Int8:
    case Kind::UInt8:
    case Kind::Int16:
    case Kind::UInt16:
    case Kind::Int32:
    case Kind::UInt32:
    case Kind::Int64:
    case Kind::UInt64: return "a whole number";
    case Kind::Float:
    case Kind::Double: return "a number";
    case Kind::Text:
    case Kind::OptionalText: return "a text";
    case Kind::List: return "a list";
    case Kind::Map: return "an object";
    default: return "another kind of value";
    }
}

// All fields that data can fill, the base's first; properties only by their names.
static std::vector<const Field*> DataFields(const Class& c, bool properties = false) {
    std::vector<const Field*> all;
    if (c.base) all = DataFields(*c.base, properties);
    for (auto& f : const_cast<Class&>(c).Ready().fields)
        if (f.copied() && (properties || !f.get)) all.push_back(&f);
    return all;
}

static void CallJsonHook(void* owner, const Class& c, std::string_view name) {
    if (auto* hook = c.FindMethod(name, 0); hook && hook->signature->result->kind == Kind::None) hook->Call(owner, nullptr, nullptr);
}
void JsonReading::Finish(void* owner, const Class& c) { CallJsonHook(owner, c, "OnAfterDeserialize"); }

void JsonReading::Member(void* owner, const Class& c, std::string_view name, const Json& json) const {
    auto* f = c.FindField(name);
    if (!f || f->flags & Field::Static || (f->get && !f->set)) {
        if (!strict && (f || file == "json")) return;  // who sends JSON may know more
        if (f) Fail(json, Format("{}.{} can't be set", c.name, name));
        std::vector<std::string> known;
        for (auto* k = &c; k && k != &classOf<Component>; k = k->base)
            for (auto& other : k->fields)
                if (!(other.flags & (Field::Static | Field::State)) && (!other.get || other.set)) known.push_back(other.name);
        const auto slip = Format("{} has no field {}{}", c.name, name, Known(name, known));
        return strict ? Fail(json, slip) : Warn(json, slip);
    }
    if (!strict && json.isNull() && (f->type->kind <= Kind::Text || f->type->kind == Kind::Record)) return;  // these know no "none"
    if (!f->get) return Value(f->Address(owner), *f->type, json);
    auto value = MakeShared(*f->type);  // records may be given in part
    f->get->Call(owner, nullptr, value.get());
    Value(value.get(), *f->type, json);
    void* arguments[] = {value.get()};
    f->fill->Call(owner, arguments, nullptr);
}
void JsonReading::Members(void* owner, const Class& c, const Json& json) const {
    for (auto& m : json.members()) Member(owner, c, m.name, m.value);
    Finish(owner, c);
}

static int64_t EnumValue(const JsonReading& how, const Class& c, const Json& json) {
    int64_t v = 0;
    for (const std::string& name : Split(json.text(), "|")) {  // flags: "Left|Top"
        if (name.empty()) continue;
        const auto one = c.ValueOf(name);
        if (!one) {
            std::vector<std::string> known;
            for (auto& value : c.values) known.push_back(value.name);
            how.Fail(json,
                     Format("{} has no value {}{}", c.name ? c.name : "an enumeration that nobody described", name, Known(name, known)));
        }
        v |= *one;
    }
    return v;
}

static void ReadRecord(const JsonReading& how, void* to, const Class& c, const Json& json) {
    if (!c.name) how.Fail(json, "nobody described the record that stands here");
    if (&c == &classOf<Color> && json.isText()) {
        if (!ParseColor(json.text(), *static_cast<Color*>(to))) how.Fail(json, Format("\"{}\" is no colour", json.text()));
        return;
    }
    if (&c == &classOf<Gradient> && json[0].isText()) {  // colours at even steps
        auto& gradient = *static_cast<Gradient*>(to) = {};
        for (size_t i = 0; i < json.size(); ++i) {
            const auto color = FromJson<Color>(json[i], how);
            const float time = float(i) / float(std::max<size_t>(json.size() - 1, 1));
            gradient.colorKeys.Add({color, time});
            gradient.alphaKeys.Add({color.a, time});
        }
        return;
    }
    if (json.isObject()) return how.Members(to, c, json);
    if (!json.isList()) how.Fail(json, Format("{} is an object or a list", c.name));
    const auto fields = DataFields(c);
    if (json.size() > fields.size()) how.Fail(json, Format("{} has only {} fields", c.name, fields.size()));
    for (size_t i = 0; i < json.size(); ++i) how.Value(fields[i]->Address(to), *fields[i]->type, json[i]);
    how.Finish(to, c);
}

static void ReadMap(const JsonReading& how, void* to, const Type& t, const Json& json) {
    t.items->clear(to);
    auto key = MakeShared(*t.key);
    for (auto& m : json.members()) {
        char* end = nullptr;
        const int64_t number = std::strtoll(m.name.c_str(), &end, 10);
        const bool isNumber = !m.name.empty() && !*end && t.key->kind != Kind::Text;
        Json name = isNumber ? Json(number) : Json(m.name);
        name.line = m.value.line;
        how.Value(key.get(), *t.key, name);
        how.Value(t.items->find(to, key.get(), true), *t.item, m.value);
    }
}

static Value AnyValue(const JsonReading& how, const Json& json) {
    switch (json.kind()) {
    case Json::Kind::Bool: return json.boolean();
    case Json::Kind::Number:
        if (json.isLarge()) return json.natural();
        if (!json.isWhole()) return json.number();
        if (json.integer() == int(json.integer())) return int(json.integer());
        return json.integer();
    case Json::Kind::Text: return json.text();
    case Json::Kind::List: return FromJson<List<Value>>(json, how);
    case Json::Kind::Object: return FromJson<std::map<std::string, Value>>(json, how);
    default: return {};
    }
}

void JsonReading::Value(void* to, const Type& t, const Json& json) const {
    auto whole = [&](int64_t least, uint64_t most) {
        if (!json.isNumber()) Fail(json, Format("{} is expected here", KindName(t.kind)));
        double v = json.number();
        auto i = v > 0 && least == 0 ? int64_t(json.natural()) : json.integer();  // which takes 2^63 for the largest that fits
        if (v < double(least) || v > double(most)) Fail(json, Format("{} doesn't fit here", i));
        std::memcpy(to, &i, t.size);
    };
    auto expect = [&](bool fits) {
        if (!fits) Fail(json, Format("{} is expected here", KindName(t.kind)));
    };
    switch (t.kind) {
    case Kind::Bool:
        expect(json.kind() == Json::Kind::Bool || json.isNumber());
        *static_cast<bool*>(to) = json.boolean() || json.number() != 0;
        break;
    case Kind::Int8: whole(INT8_MIN, INT8_MAX); break;
    case Kind::UInt8: whole(0, UINT8_MAX); break;
    case Kind::Int16: whole(INT16_MIN, INT16_MAX); break;
    case Kind::UInt16: whole(0, UINT16_MAX); break;
    case Kind::Int32: whole(INT32_MIN, INT32_MAX); break;
    case Kind::UInt32: whole(0, UINT32_MAX); break;
    case Kind::Int64: whole(INT64_MIN, INT64_MAX); break;
    case Kind::UInt64: whole(0, UINT64_MAX); break;
    case Kind::Float:
        expect(json.isNumber());
        *static_cast<float*>(to) = float(json.number());
        break;
    case Kind::Double:
        expect(json.isNumber());
        *static_cast<double*>(to) = json.number();
        break;
    case Kind::Text:
        expect(json.isText());
        *static_cast<std::string*>(to) = json.text();
        break;
    case Kind::OptionalText:
        expect(json.isText() || json.isNull());
        if (json.isNull()) static_cast<std::optional<std::string>*>(to)->reset();
        else *static_cast<std::optional<std::string>*>(to) = json.text();
        break;
    case Kind::Enum: {
        if (json.isNumber()) return whole(INT32_MIN, UINT32_MAX);
        const int64_t v = EnumValue(*this, t.cls->Ready(), json);
        std::memcpy(to, &v, t.size);
        break;
    }
    case Kind::Object: {
        auto& r = *static_cast<Ref<Object>*>(to);
        if (json.isNull()) r = nullptr;
        else if (object && !(r = object(json, *t.cls)) && !json.text().empty()) Warn(json, "nothing is loaded from " + json.text());
        break;
    }
    case Kind::Shared: {
        auto& r = *static_cast<std::shared_ptr<void>*>(to);
        if (json.isNull()) {
            r = nullptr;
            break;
        }
        auto* record = t.cls->Ready().record;
        if (!record) Fail(json, Format("{} can't be made from data", t.cls->name ? t.cls->name : "a class that nobody described"));
        r = MakeShared(*record);
        Value(r.get(), *record, json);
        break;
    }
    case Kind::Record: ReadRecord(*this, to, t.cls->Ready(), json); break;
    case Kind::List:
        expect(json.isList() || json.isNull());
        t.items->clear(to);
        for (size_t i = 0; i < json.size(); ++i) Value(t.items->insert(to, i), *t.item, json[i]);
        break;
    case Kind::Map:
        expect(json.isObject() || json.isNull());
        ReadMap(*this, to, t, json);
        break;
    case Kind::Function:
        if (call) static_cast<AnyCallback*>(to)->target = call(json, *t.call);
        break;
    case Kind::Event: {
        if (!call) break;
        auto& handlers = static_cast<AnyEvent*>(to)->handlers;
        handlers.clear();
        if (json.isList())
            for (auto& j : json.items()) handlers.push_back({call(j, *t.call)});
        else if (!json.isNull()) handlers.push_back({call(json, *t.call)});
        break;
    }
    case Kind::Any: *static_cast<engine::Value*>(to) = AnyValue(*this, json); break;
    case Kind::Class: {
        auto* c = FindClass(json.text());
        if (!c) Fail(json, Format("no class is called {}", json.text()));
        *static_cast<const Class**>(to) = c;
        break;
    }
    default: Fail(json, "a value of this kind can't stand in data");
    }
}

Value FromJson(const Json& json, const Class* record) {
    if (!record || !record->record) throw Error("only records can be made from data");
    if (record->makeShared) {
        Value made = record->makeShared();
        JsonReading().Value(static_cast<const std::shared_ptr<void>*>(made.data())->get(), *record->record, json);
        return made;
    }
    auto made = MakeShared(*record->record);
    JsonReading().Value(made.get(), *record->record, json);
    return Value(*record->record, made.get());
}

// A table may hold itself, and so may a list that scripts hold.
struct OneDeeper {
    OneDeeper() {
        if (depth == 200) throw Error("tables or lists nested too deeply");
        ++depth;
    }
    ~OneDeeper() { --depth; }
    static inline thread_local int depth = 0;
};

static Json TableToJson(const LuaTable& table) {
    const int length = table.length();
    bool isList = table.isList();
    if (isList)
        table.Each([&](const Value& key, const Value&) {  // a list would lose what has other keys
            const int* i = key.If<int>();
            isList = isList && i && *i > 0 && *i <= length;
        });
    Json all = isList ? Json::list() : Json::object();
    for (int i = 1; isList && i <= length; ++i) all.Add(ToJson(table.Get(i)));
    std::map<std::string, Json> members;  // in one order, wherever the table has them
    if (!isList) table.Each([&](const Value& key, const Value& item) { members[key.text()] = ToJson(item); });
    for (auto& [name, member] : members) all.Append(name, std::move(member));
    return all;
}

Json ToJson(const void* p, const Type& t) {
    switch (t.kind) {
    case Kind::Script: {
        auto* table = t.cls == &classOf<LuaTable> ? static_cast<const LuaTable*>(p) : nullptr;
        return table && *table ? TableToJson(*table) : Json();
    }
    case Kind::Bool: return *static_cast<const bool*>(p);
    case Kind::Float: return *static_cast<const float*>(p);
    case Kind::Double: return *static_cast<const double*>(p);
    case Kind::Int8: return *static_cast<const int8_t*>(p);
    case Kind::UInt8: return *static_cast<const uint8_t*>(p);
    case Kind::Int16: return *static_cast<const int16_t*>(p);
    case Kind::UInt16: return *static_cast<const uint16_t*>(p);
    case Kind::Int32: return *static_cast<const int32_t*>(p);
    case Kind::UInt32: return *static_cast<const uint32_t*>(p);
    case Kind::Int64: return *static_cast<const int64_t*>(p);
    case Kind::UInt64: return *static_cast<const uint64_t*>(p);
    case Kind::Enum: return Json(int64_t(engine::Value(t, p).number()));
    case Kind::Text: return *static_cast<const std::string*>(p);
    case Kind::OptionalText: {
        auto& o = *static_cast<const std::optional<std::string>*>(p);
        return o ? Json(*o) : Json();
    }
    case Kind::Any: {
        const OneDeeper step;
        auto& v = *static_cast<const Value*>(p);
        return v ? ToJson(v.data(), *v.type()) : Json();
    }
    case Kind::Shared: {
        auto& shared = *static_cast<const std::shared_ptr<void>*>(p);
        return shared && t.cls->Ready().record ? ToJson(shared.get(), *t.cls->record) : Json();
    }
    case Kind::List: {
        Json list = Json::list();
        for (size_t i = 0, n = t.items->size(p); i < n; ++i) list.Add(ToJson(t.items->at(const_cast<void*>(p), i), *t.item));
        return list;
    }
    case Kind::Map: {
        struct Context {
            Json object = Json::object();
            const Type& t;
        } context{.t = t};
        t.items->each(const_cast<void*>(p), &context, [](void* c, const void* key, void* value) {
            auto& [object, t] = *static_cast<Context*>(c);
            object.Append(engine::Value(*t.key, key).text(), ToJson(value, *t.item));
        });
        return std::move(context.object);
    }
    case Kind::Record: {
        if (!t.cls->name) LogError("a record that nobody described is written without its fields");
        CallJsonHook(const_cast<void*>(p), *t.cls, "OnBeforeSerialize");
        Json object = Json::object();
        for (auto* f : DataFields(t.cls->Ready(), true)) {
            if (f->type->kind == Kind::Object || f->type->kind == Kind::Function || f->type->kind == Kind::Event) continue;
            const auto got = f->get ? MakeShared(*f->type) : nullptr;
            if (got) f->get->Call(const_cast<void*>(p), nullptr, got.get());
            object.Append(f->name, ToJson(got ? got.get() : f->Address(const_cast<void*>(p)), *f->type));
        }
        return object;
    }
    default: return {};
    }
}

}
