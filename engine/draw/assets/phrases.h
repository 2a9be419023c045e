#pragma once
#include "engine/draw/assets/font.h"

// Some games speak Chinese: scripts read and write those words. Who doesn't read Chinese sees others in their place, which the
// content's table builtin/i18n/phrases.json has.
namespace engine {

bool ChineseIsRead();  // on this phone

std::string SeenWords(std::string_view text);
// For all that is drawn: LayoutText of the words as they are seen.
TextLayout LayoutWords(std::string_view text, const TextStyle& style);

}
