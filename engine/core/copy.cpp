#include "engine/core/copying.h"
#include "engine/core/internals.h"

namespace engine {

// ---- calls wired in templates ------------------------------------------------------------------------------------------------

void CallMethod(Object& o, const Method& m, const Value& argument) {
    if (!argument && m.signature->count)  // left to its default
        if (auto* shorter = o.type().FindMethod(m.name, 0); shorter && shorter->isShorter) return CallMethod(o, *shorter);
    const Type& first = m.signature->count ? *m.signature->parameters[0] : typeOf<void>;
    Room value(first), result(*m.signature->result);
    if (argument && m.signature->count && !Assign(value.get(), first, argument))
        throw Error(Format("{}.{} takes no {}", o.type().name, m.name, argument.text()));
    void* arguments[] = {value.get()};
    m.Call(&o, arguments, result.get());
}

// Calls a method of an object that content names: a button's click.
struct Wired final : CallTarget {
    Ref<Object> object;
    const Method* method;
    const Signature* signature;
    Value argument;  // none: the event's own first value, where the method takes one

    Wired(Ref<Object> o, const Method& m, const Signature& s, Value a)
        : object(std::move(o)), method(&m), signature(&s), argument(std::move(a)) {}
    void Invoke(void** a, void*) override {
        if (!object) return;
        Value first = argument;
        if (!first && signature->count && method->signature->count) first = Value(*signature->parameters[0], a[0]);
        CallMethod(*object, *method, first);
    }
    bool wired() const override { return true; }
    bool Equals(const CallTarget& o) const override {
        auto* w = dynamic_cast<const Wired*>(&o);
        return w && w->object.object() == object.object() && w->method == method;
    }
};
std::shared_ptr<CallTarget> WiredCall(Ref<Object> object, const Method& method, const Signature& signature, Value argument) {
    return std::make_shared<Wired>(std::move(object), method, signature, std::move(argument));
}

// ---- following copies --------------------------------------------------------------------------------------------------------

// Whether values of this type can name objects or hold records that are not shared between copies.
static bool Refers(const Type& t, int depth = 0) {
    switch (t.kind) {
    case Kind::Object:
    case Kind::Shared:
    case Kind::Function:
    case Kind::Event:
    case Kind::Any: return true;
    case Kind::List: return Refers(*t.item, depth);
    case Kind::Map: return Refers(*t.item, depth) || Refers(*t.key, depth);
    case Kind::Record:
        if (depth > 8) return true;  // a record that holds lists of itself
        for (const Class* c = &t.cls->Ready(); c; c = c->base)
            for (auto& f : c->fields)
                if (!(f.flags & Field::Static) && !f.get && Refers(*f.type, depth + 1)) return true;
        return false;
    default: return false;
    }
}

// A copy under way. A setter that it calls may begin another.
struct Copies {
    std::vector<std::pair<Object*, Ref<Object>>> made;
    std::unordered_map<const Object*, Object*> twins;
    std::map<void*, std::shared_ptr<void>> records;
    bool complete = false;  // one that fails is thrown away

    ~Copies() {
        if (!complete)
            for (auto& [from, to] : made) Internals::Bury(*to);
    }
    void Add(const Object& from, const Ref<Object>& to) {
        made.push_back({const_cast<Object*>(&from), to});
        twins[&from] = to.get();
    }
    void Follow(Ref<Object>& r) const;
    void Follow(AnyCallback& c) const;
    void Follow(void* value, const Type& type);  // points references inside it that name an original to its copy
};

void Copies::Follow(Ref<Object>& r) const {
    if (auto twin = twins.find(r.object()); twin != twins.end()) r = Ref(twin->second);
}
void Copies::Follow(AnyCallback& c) const {
    if (!c.target || !c.target->wired()) return c.target.reset();
    auto own = std::make_shared<Wired>(static_cast<Wired&>(*c.target));
    Follow(own->object);
    if (auto* given = own->argument.If<Ref<Object>>()) {
        Ref<Object> twin = *given;
        Follow(twin);
        own->argument = twin;
    }
    c.target = own;
}
void Copies::Follow(void* p, const Type& t) {
    switch (t.kind) {
    case Kind::Object: Follow(*static_cast<Ref<Object>*>(p)); break;
    case Kind::Function: Follow(*static_cast<AnyCallback*>(p)); break;
    case Kind::Event: {
        auto& handlers = static_cast<AnyEvent*>(p)->handlers;
        for (auto& h : handlers) Follow(h);
        std::erase_if(handlers, [](auto& h) { return !h.target; });
        break;
    }
    case Kind::List:
        if (Refers(*t.item))
            for (size_t i = 0, n = t.items->size(p); i < n; ++i) Follow(t.items->at(p, i), *t.item);
        break;
    case Kind::Map:
        if (Refers(*t.item)) {
            std::pair each(this, t.item);
            t.items->each(p, &each, [](void* context, const void*, void* value) {
                auto& [copies, type] = *static_cast<decltype(each)*>(context);
                copies->Follow(value, *type);
            });
        }
        break;
    case Kind::Record:
        for (const Class* c = &t.cls->Ready(); c; c = c->base)
            for (auto& f : c->fields)
                if (void* at = f.flags & Field::Static ? nullptr : f.Address(p)) Follow(at, *f.type);
        break;
    case Kind::Shared: {  // one record, however many fields name it, but the copy's own
        auto& r = *static_cast<std::shared_ptr<void>*>(p);
        Class& c = t.cls->Ready();
        if (!r || !c.record) break;
        auto& copy = records[r.get()];
        if (!copy) {
            copy = MakeShared(*c.record);
            if (c.record->copy) c.record->copy(copy.get(), r.get());
            Follow(copy.get(), *c.record);
        }
        r = copy;
        break;
    }
    default: break;
    }
}

// ---- copying components ------------------------------------------------------------------------------------------------------

// What to do for each copy of a class: runs of plain bytes, values with a copy function, properties.
struct CopyPlan {
    struct Step {
        uint32_t at, size;
        const Type* type;
        bool refers;
    };
    std::vector<Step> steps;
    std::vector<const Field*> properties;

    explicit CopyPlan(const Class& c) {
        std::vector<const Field*> fields;
        for (auto* k = &c; k; k = k->base)
            for (auto& f : const_cast<Class*>(k)->Ready().fields)
                if (f.copied()) (f.get ? properties : fields).push_back(&f);
        std::sort(fields.begin(), fields.end(), [](auto* a, auto* b) { return a->at < b->at; });
        for (auto* f : fields) {
            bool plain = !f->type->copy;
            Step* last = steps.empty() ? nullptr : &steps.back();
            if (plain && last && !last->type && f->at == last->at + last->size) last->size += f->type->size;
            else steps.push_back({uint32_t(f->at), f->type->size, plain ? nullptr : f->type, !plain && Refers(*f->type)});
        }
    }
    static const CopyPlan& Of(const Class& c) {
        auto& plan = const_cast<Class&>(c).copyPlan;
        if (!plan) plan = std::make_shared<CopyPlan>(c);
        return *static_cast<CopyPlan*>(plan.get());
    }
};

static void CopyFields(Object& to, const Object& from) {
    auto* t = reinterpret_cast<char*>(&to);
    auto* f = reinterpret_cast<const char*>(&from);
    for (auto& s : CopyPlan::Of(from.type()).steps)
        if (s.type) s.type->copy(t + s.at, f + s.at);
        else std::memcpy(t + s.at, f + s.at, s.size);
}
static void FollowFields(Object& to, Object& from, Copies& copies) {
    auto& plan = CopyPlan::Of(to.type());
    for (auto& s : plan.steps)
        if (s.refers) copies.Follow(reinterpret_cast<char*>(&to) + s.at, *s.type);
    for (auto* p : plan.properties) {
        Room value(*p->type);
        p->get->Call(&from, nullptr, value.get());
        if (Refers(*p->type)) copies.Follow(value.get(), *p->type);
        void* arguments[] = {value.get()};
        p->fill->Call(&to, arguments, nullptr);
    }
}

static Ref<SceneObject> CopyTree(const SceneObject& from, Copies& copies) {
    auto to = New<SceneObject>();
    Internals::Name(*to, from.name());
    Internals::ActiveSelf(*to, from.activeSelf());
    copies.Add(from, to);
    CopyFields(*to, from);
    for (auto& c : from.components()) {
        if (!c) continue;
        Ref<Component> copy(static_cast<Component*>(Make(const_cast<Class&>(c->type()))));
        Internals::Attach(*to, copy);
        Internals::Enabled(*copy, c->enabled());
        CopyFields(*copy, *c);
        copies.Add(*c, copy);
    }
    Internals::Copy(*to->transform, *from.transform);
    for (auto& child : from.transform->children()) Internals::AddChild(*to->transform, CopyTree(*child->object, copies)->transform);
    return to;
}

Ref<SceneObject> CopyTemplate(const Ref<SceneObject>& original) {
    if (!original) throw Error("an absent template can't be copied");
    const auto atHome = AtHomeForCopy && original->scene() ? AtHomeForCopy() : nullptr;
    Copies copies;
    auto copy = CopyTree(*original, copies);
    copy->name(original->name() + "(Clone)");
    for (auto& [from, to] : copies.made) FollowFields(*to, *from, copies);
    for (auto& [from, to] : copies.made)
        if (auto c = dynamic_cast<Component*>(to.get())) c->CopiedFrom(static_cast<Component&>(*from));
    copies.complete = true;
    return copy;
}

Ref<SceneObject> Instantiate(Ref<SceneObject> original, Ref<Transform> parent, bool keepWorld) {
    const bool moves = parent && keepWorld;
    Scene* scene = Internals::SceneFor(moves ? nullptr : parent);
    auto copy = CopyTemplate(original);
    Internals::Place(*copy->transform, moves ? nullptr : parent.get(), scene);
    if (moves) copy->transform->SetParent(parent);  // wakes nothing: that is still to come
    copy->transform->localPosition(copy->transform->localPosition());
    Internals::Placed(*copy->transform);
    Internals::Refresh(*copy);
    return copy;
}
Ref<SceneObject> Instantiate(Ref<SceneObject> original, Vector3 position, Quaternion rotation, Ref<Transform> parent) {
    Scene* scene = Internals::SceneFor(parent);
    auto copy = CopyTemplate(original);
    Internals::Place(*copy->transform, parent.get(), scene);
    Internals::Placed(*copy->transform);
    copy->transform->SetPlace(position, rotation);
    Internals::Refresh(*copy);
    return copy;
}

}
