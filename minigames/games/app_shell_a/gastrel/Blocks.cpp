#include "minigames/games/app_shell_a/gastrel/Blocks.h"

DESCRIBE(CubeHoleNEW, engine::Component) {
    STATE(isHave)
    METHODS(Reset)
}
DESCRIBE(CubeCorner, engine::Component) { FIELDS(dir) }
DESCRIBE(CubeArrow, engine::Component) { FIELDS(dir) }
DESCRIBE(CubeTeleport, engine::Component) {
    FIELDS(target)
    METHODS(GetGlobalPos)
}
DESCRIBE(CubeDanger, engine::Component) {
    FIELDS(revivePos)
    METHODS(GetRevivePos)
}
DESCRIBE(CubeStop, engine::Component) { FIELDS(dir) }
DESCRIBE(CubeWall, engine::Component) { METHODS(Play) }

int CubeCorner::Turned(int arriving) const {
    if (dir < 0 || dir > 3) return arriving;
    constexpr int ways[4][4] = {{3, 3, 0, 3}, {3, 3, 1, 3}, {0, 2, 0, 0}, {2, 1, 1, 1}};  // by its own direction, then the arriving one
    return ways[dir][arriving];
}
