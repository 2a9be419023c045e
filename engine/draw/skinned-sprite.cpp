#include "engine/draw/skinned-sprite.h"

DESCRIBE(engine::SkinnedSprite, engine::SpriteRenderer) { FIELDS(combined) }
DESCRIBE(engine::SpriteCombiner, engine::Component) { FIELDS(sortingOrder, sortingLayerID) }
