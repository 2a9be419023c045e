#pragma once

namespace Dravo::Battle {

// Set by a tool that shows skills without running the game: it steps effects by hand, and cards keep their shared materials.
inline bool authoringPreview = false;

}
