#include "minigames/games/aim_and_shoot/ricochet/Character.h"

// The twin's templates may name the marker of a body part without a namespace.
class BodyCollider2D : public Pemoski::BodyCollider2D {};
DESCRIBE(BodyCollider2D, Pemoski::BodyCollider2D) {}
