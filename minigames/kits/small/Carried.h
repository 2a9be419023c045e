#pragma once
#include "engine/core/describe.h"

namespace kits {

// Gives a kit's class another name, by which one game's content calls it; what is made by that name is of a class of its own,
// so that the kit can tell the games apart. The name is spelt "Game.Class".
engine::Class& CarryClass(engine::Class& kit, const std::string& name);

std::string ShortName(const engine::Class& c);                 // "Class"
bool InSpace(const engine::Class& c, std::string_view space);  // "Game"

// A kit's records of its games, each with the `space` that its game's classes stand in.
template<class Copy> class Copies {
public:
    static std::vector<Copy*>& All() {
        static std::vector<Copy*> all;
        return all;
    }
    static Copy& Of(const engine::Class& c) {
        for (Copy* copy : All())
            if (InSpace(c, copy->space)) return *copy;
        throw engine::Error(engine::Format("{} belongs to no game", c.name));
    }
};

}
