#pragma once
#include <cstdint>

namespace engine::Random {

// For what takes nothing from the chance of the rules, such as sparks: another number each time, the same ones after the same Seed.
uint32_t Aside();
int SeededWith();  // last

}
