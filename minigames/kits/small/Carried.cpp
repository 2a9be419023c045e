#include "minigames/kits/small/Carried.h"
#include <deque>

namespace kits {
using namespace engine;

// A class that adds nothing but its name needs no code. It takes over from the kit's when first used, as that may be registered later.
Class& CarryClass(Class& kit, const std::string& name) {
    static std::deque<Class> all;
    auto likeItsBase = [](Class& c) {
        const Class& kit = *c.base;
        c.make = kit.make;
        c.makeShared = kit.makeShared;
        c.record = kit.record;
        c.size = kit.size;
        c.hooks = kit.hooks;
        c.needs = kit.needs;
        c.isObject = kit.isObject;
        c.isComponent = kit.isComponent;
    };
    Class& own = all.emplace_back();
    RegisterClass({.cls = &own, .base = &kit, .fill = likeItsBase, .isObject = true}, name.c_str());
    return own;
}

std::string ShortName(const Class& c) {
    const std::string name = c.name;
    return name.substr(name.rfind('.') + 1);
}

bool InSpace(const Class& c, std::string_view space) {
    const std::string_view name = c.name;
    return name.size() > space.size() && name.starts_with(space) && name[space.size()] == '.';
}

}
