#pragma once
#include "engine/core/describe.h"

namespace kits {

// Gives a kit's class another name, by which one game's content calls it; what is made by that name is of a class of its own,
// so that the kit can tell the games apart. The name is spelt "Game.Class".
engine::Class& CarryClass(engine::Class& kit, const std::string& name);

}
