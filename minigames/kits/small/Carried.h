#pragma once
#include "engine/core/describe.h"

namespace kits {

// Gives a kit's class another name, by which one game's content calls it; what is made by that name is of a class of its own,
// so that the kit can tell the games apart. The name is spelt "Game.Class".
engine::Class& CarryClass(engine::Class& kit, const std::string& name);

std::string ShortName(const engine::Class& c);                 // "Class"
bool InSpace(const engine::Class& c, std::string_view space);  // "Game"

// For scripts: the class's static property `name` is what `find` gives for the class.
template<auto find> void AddInstance(engine::Class& c, const char* name) {
    using One = decltype(find(c));
    auto give = [](const engine::Method& method, void*, void**, void* result) {
        engine::Class* of;
        std::memcpy(&of, method.target, sizeof of);
        *static_cast<One*>(result) = find(*of);
    };
    auto* getter = engine::KeepMethod(name, give, &engine::SignatureOf<One>::value, reinterpret_cast<void (*)()>(&c));
    engine::AddProperty(c, name, engine::Field::Static | engine::Field::View, getter, nullptr);
}

// A kit's records of its games, each with the `space` that its game's classes stand in.
template<class Copy> class Copies {
public:
    static std::vector<Copy*>& All() {
        static std::vector<Copy*> all;
        return all;
    }
    static Copy* Find(const engine::Class& c) {
        for (Copy* copy : All())
            if (InSpace(c, copy->space)) return copy;
        return nullptr;
    }
    static Copy& Of(const engine::Class& c) {
        if (Copy* copy = Find(c)) return *copy;
        throw engine::Error(engine::Format("{} belongs to no game", c.name));
    }
};

}
