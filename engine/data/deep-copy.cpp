#include "engine/data/deep-copy.h"

namespace engine {

namespace {

// Turns a shallow copy into a deep one.
struct Deepener {
    std::map<void*, std::shared_ptr<void>> copies;

    void Deepen(void* p, const Type& t) {
        switch (t.kind) {
        case Kind::Function: static_cast<AnyCallback*>(p)->target = nullptr; break;
        case Kind::Event: static_cast<AnyEvent*>(p)->Clear(); break;
        case Kind::Shared: DeepenShared(*static_cast<std::shared_ptr<void>*>(p), t.cls->Ready()); break;
        case Kind::Any:
            if (auto& value = *static_cast<Value*>(p)) {
                value = Value(*value.type(), value.data());
                Deepen(const_cast<void*>(value.data()), *value.type());
            }
            break;
        case Kind::List:
            for (size_t i = 0, n = t.items->size(p); i < n; ++i) Deepen(t.items->at(p, i), *t.item);
            break;
        case Kind::Map: {
            std::vector<void*> items;
            t.items->each(p, &items, [](void* all, const void*, void* item) { static_cast<std::vector<void*>*>(all)->push_back(item); });
            for (void* item : items) Deepen(item, *t.item);
            break;
        }
        case Kind::Record:
            for (Class* c = t.cls; c; c = c->base)
                for (auto& f : c->Ready().fields)
                    if (!f.get && !(f.flags & (Field::Static | Field::View))) Deepen(f.Address(p), *f.type);
            break;
        default: break;
        }
    }

    void DeepenShared(std::shared_ptr<void>& shared, const Class& c) {
        if (!shared || !c.record || !c.record->copy) return;
        auto& copy = copies[shared.get()];
        if (!copy) {
            copy = MakeShared(*c.record);
            c.record->copy(copy.get(), shared.get());
            Deepen(copy.get(), *c.record);
        }
        shared = copy;
    }
};

Value ReadMember(const Field& f, void* owner) {
    if (!f.get) return Value(*f.type, f.Address(owner));
    auto value = MakeShared(*f.type);
    f.get->Call(owner, nullptr, value.get());
    return Value(*f.type, value.get());
}

}

Value DeepCopy(const Value& original) {
    Value copy = original;
    Deepener().Deepen(&copy, typeOf<Value>);
    return copy;
}

void CopyLikeMembers(void* target, const Class& targetClass, const void* source, const Class& sourceClass) {
    for (auto* c = &sourceClass; c; c = c->base)
        for (auto& from : const_cast<Class*>(c)->Ready().fields) {
            auto* to = targetClass.FindField(from.name);
            if (!to || (to->flags | from.flags) & Field::Static || to->flags & Field::Constant || (to->get && !to->set)) continue;
            const Value value = ReadMember(from, const_cast<void*>(source));
            if (!to->get) Assign(to->Address(target), *to->type, value);
            else if (auto fitted = MakeShared(*to->type); Assign(fitted.get(), *to->type, value)) {
                void* arguments[] = {fitted.get()};
                to->set->Call(target, arguments, nullptr);
            }
        }
}

}
