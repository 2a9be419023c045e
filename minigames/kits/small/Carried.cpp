#include "minigames/kits/small/Carried.h"
#include <deque>

namespace kits {
using namespace engine;

// A class that adds nothing but its name needs no code. It takes over from the kit's when first used, as that may be registered later.
Class& CarryClass(Class& kit, const std::string& name) {
    static std::deque<Class> all;
    auto likeItsBase = [](Class& c) {
        const Class& kit = *c.base;
        c.make = kit.make, c.size = kit.size, c.hooks = kit.hooks, c.needs = kit.needs;
        c.isObject = kit.isObject, c.isComponent = kit.isComponent;
    };
    Class& own = all.emplace_back();
    RegisterClass({.cls = &own, .base = &kit, .fill = likeItsBase, .isObject = true}, name.c_str());
    return own;
}

}
