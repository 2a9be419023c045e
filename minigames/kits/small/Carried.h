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

// A class of a kit, and what a game's copy calls it below its namespace.
struct Carried {
    engine::Class& kit;
    const char* name;
};

// The base of a kit's records of its games, each with the `space` that its game's classes stand in.
template<class Copy> class Copies {
public:
    Copies(const Copies&) = delete;
    static std::vector<Copy*>& All() {
        static std::vector<Copy*> all;
        return all;
    }
    static Copy* FindCopy(const engine::Class& c) {
        for (Copy* copy : All())
            if (InSpace(c, copy->space)) return copy;
        return nullptr;
    }
    static Copy& Of(const engine::Class& c) {
        if (Copy* copy = FindCopy(c)) return *copy;
        throw engine::Error(engine::Format("{} belongs to no game", c.name));
    }
    static Copy& Of(const engine::Object& object) { return Of(object.type()); }
    engine::Class& Own(engine::Class& kit) const {  // this copy's class for one of the kit, where it carries one
        const auto found = classes_.find(&kit);
        return (found == classes_.end() ? kit : *found->second).Ready();
    }

protected:
    Copies() { All().push_back(static_cast<Copy*>(this)); }
    void Carry(const Carried& c) { classes_.emplace(&c.kit, &CarryClass(c.kit, static_cast<Copy*>(this)->space + "." + c.name)); }
    std::map<const engine::Class*, engine::Class*> classes_;
};

}
