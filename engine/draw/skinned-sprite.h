#pragma once
#include "engine/draw/sprite.h"

namespace engine {

// A sprite that is a limb of a figure: it follows the bone that it hangs on.
class SkinnedSprite : public SpriteRenderer {
public:
    bool combined = false;  // a combiner answers for it
};

// Where the combined sprites below it are sorted. Stored only.
class SpriteCombiner : public Component {
public:
    int sortingOrder = 0, sortingLayerID = 0;
};

}
