#include "engine/core/internals.h"

namespace engine {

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

static std::map<void*, std::shared_ptr<void>> sharedCopies;  // while a copy is made

// What the copy has in the place of r, if it has anything.
static void Follow(Ref<Object>& r) {
    if (r.object() && Internals::Twin(*r.object())) r = Ref(Internals::Twin(*r.object()));
}

void FollowCopies(void* p, const Type& t) {
    switch (t.kind) {
    case Kind::Object: Follow(*static_cast<Ref<Object>*>(p)); break;
    case Kind::Function: {
        auto& c = *static_cast<AnyCallback*>(p);
        if (c.target) c.target = c.target->Copied();
        break;
    }
    case Kind::Event: {
        auto& handlers = static_cast<AnyEvent*>(p)->handlers;
        for (auto& h : handlers) h.target = h.target ? h.target->Copied() : nullptr;
        std::erase_if(handlers, [](auto& h) { return !h.target; });
        break;
    }
    case Kind::List:
        if (Refers(*t.item))
            for (size_t i = 0, n = t.items->size(p); i < n; ++i) FollowCopies(t.items->at(p, i), *t.item);
        break;
    case Kind::Map:
        if (Refers(*t.item)) {
            auto follow = [](void* type, const void*, void* value) { FollowCopies(value, *static_cast<const Type*>(type)); };
            t.items->each(p, const_cast<Type*>(t.item), follow);
        }
        break;
    case Kind::Record:
        for (const Class* c = &t.cls->Ready(); c; c = c->base)
            for (auto& f : c->fields)
                if (void* at = f.flags & Field::Static ? nullptr : f.Address(p)) FollowCopies(at, *f.type);
        break;
    case Kind::Shared: {  // one record, however many fields name it, but the copy's own
        auto& r = *static_cast<std::shared_ptr<void>*>(p);
        Class& c = t.cls->Ready();
        if (!r || !c.record) break;
        auto& copy = sharedCopies[r.get()];
        if (!copy) {
            copy = MakeShared(*c.record);
            if (c.record->copy) c.record->copy(copy.get(), r.get());
            FollowCopies(copy.get(), *c.record);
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
static void FollowFields(Object& to, Object& from) {
    auto& plan = CopyPlan::Of(to.type());
    for (auto& s : plan.steps)
        if (s.refers) FollowCopies(reinterpret_cast<char*>(&to) + s.at, *s.type);
    for (auto* p : plan.properties) {
        Room value(*p->type);
        p->get->Call(&from, nullptr, value.get());
        if (Refers(*p->type)) FollowCopies(value.get(), *p->type);
        void* arguments[] = {value.get()};
        p->fill->Call(&to, arguments, nullptr);
    }
}

// The originals know their copies only while a copy is made. One that fails is thrown away.
struct Copies : std::vector<std::pair<Object*, Ref<Object>>> {
    bool complete = false;
    ~Copies() {
        for (auto& [from, to] : *this) {
            Internals::Twin(*from) = nullptr;
            if (!complete) Internals::Bury(*to);
        }
        sharedCopies.clear();
    }
};

static Ref<SceneObject> CopyTree(const SceneObject& from, Copies& pairs) {
    auto to = New<SceneObject>();
    Internals::Name(*to, from.name());
    Internals::ActiveSelf(*to, from.activeSelf());
    pairs.push_back({const_cast<SceneObject*>(&from), to});
    CopyFields(*to, from);
    for (auto& c : from.components()) {
        if (!c) continue;
        Ref<Component> copy(static_cast<Component*>(Make(const_cast<Class&>(c->type()))));
        Internals::Attach(*to, copy);
        Internals::Enabled(*copy, c->enabled());
        CopyFields(*copy, *c);
        pairs.push_back({c.get(), copy});
    }
    Internals::Copy(*to->transform, *from.transform);
    for (auto& child : from.transform->children()) Internals::AddChild(*to->transform, CopyTree(*child->object, pairs)->transform);
    return to;
}

Ref<SceneObject> CopyTemplate(const Ref<SceneObject>& original) {
    if (!original) throw Error("an absent template can't be copied");
    Copies pairs;
    auto copy = CopyTree(*original, pairs);
    copy->name(original->name() + "(Clone)");
    for (auto& [from, to] : pairs) Internals::Twin(*from) = to.get();
    for (auto& [from, to] : pairs) FollowFields(*to, *from);
    for (auto& [from, to] : pairs)
        if (auto c = dynamic_cast<Component*>(to.get())) c->CopiedFrom(static_cast<Component&>(*from));
    pairs.complete = true;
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

// ---- calls wired in templates ------------------------------------------------------------------------------------------------

void CallMethod(Object& o, const Method& m, const Value& argument) {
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
    Value argument;  // none: the event's own first value, where the method takes one

    Wired(Ref<Object> o, const Method* m, Value a) : object(std::move(o)), method(m), argument(std::move(a)) {}
    const Signature* signature = nullptr;
    void Invoke(void** a, void*) override {
        if (!object) return;
        Value first = argument;
        if (!first && signature->count && method->signature->count) first = Value(*signature->parameters[0], a[0]);
        CallMethod(*object, *method, first);
    }
    std::shared_ptr<CallTarget> Copied() const override {
        auto copy = std::make_shared<Wired>(*this);
        Follow(copy->object);
        if (auto* given = argument.If<Ref<Object>>()) {
            Ref<Object> own = *given;
            Follow(own);
            copy->argument = own;
        }
        return copy;
    }
    bool Equals(const CallTarget& o) const override {
        auto* w = dynamic_cast<const Wired*>(&o);
        return w && w->object.object() == object.object() && w->method == method;
    }
};
std::shared_ptr<CallTarget> WiredCall(Ref<Object> object, const Method& method, const Signature& signature, Value argument) {
    auto w = std::make_shared<Wired>(std::move(object), &method, std::move(argument));
    w->signature = &signature;
    return w;
}

}
