#pragma once
#include "engine/core/math.h"
#include <string_view>

namespace engine {

// "#RGB", "#RGBA", "#RRGGBB", "#RRGGBBAA" or a usual name; false, and clear, for anything else.
bool ParseColor(std::string_view text, Color& color);

}
