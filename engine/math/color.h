#pragma once
#include "engine/math/math.h"
#include <string>

namespace engine {

// "#RGB", "#RGBA", "#RRGGBB", "#RRGGBBAA" or a usual name; false, and clear, for anything else.
bool ParseColor(std::string_view text, Color& color);
std::string ColorText(Color color);  // "FF8800"

}
