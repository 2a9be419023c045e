#include "minigames/games/races_and_runners/glenthor/Authoring.h"

using namespace engine;

DESCRIBE(Glenthor::LevelList, Component) { FIELDS(levelList) }
DESCRIBE(Glenthor::ListCreate, Component) { FIELDS(prefab) }
DESCRIBE(Glenthor::LevelCreate, Component) {
    FIELDS(zhidao, yiban, wandao, jiange, huagan, list, endPoint, last, lastPoint, num)
    VIEWS(Last)
}
DESCRIBE(Glenthor::LevelSkinsChange, Component) {
    FIELDS(lv1FogMat, lv2FogMat, lv3FogMat, lv4FogMat, lv1Building, lv2Building, lv3Building, lv4Building)
    FIELDS(lv1Bg, lv2Bg, lv3Bg, lv4Bg, lv1Floor, lv2Floor, lv3Floor, lv4Floor, fog1, fog2)
}
DESCRIBE(Glenthor::DistanceFromStart, Component) { FIELDS(distanceFromStart) }
DESCRIBE(Glenthor::LevelEnter, Component) { METHODS(Init) }
