#include "minigames/games/casual/kemsavromel/Unused.h"

using namespace engine;

DESCRIBE(KemSavromel::Script::GameCore::Component::FormationPos) { FIELDS(LocalPos, bUsed) }
DESCRIBE(KemSavromel::Script::GameCore::Component::FormationComponent, KemSavromel::ComponentBase) {}
DESCRIBE(KemSavromel::Script::Data::SceneType) {
    VALUES(LeftGap, RightGap, NoGap, AddCollisionDoor, SubCollisionDoor, SpawnEnemy, ChangeGameMode, Skeleton, ChuiZhiZhuanZi, ChuiZi,
           ShuangTouZhuanZi, ShuiPingYiDongChiLun, GuDingChiLun)
}
DESCRIBE(KemSavromel::Script::Data::SceneStruct) { FIELDS(sceneType, sceneObject) }
DESCRIBE(KemSavromel::Script::Data::SceneData, DataAsset) {
    FIELDS(sceneList)
    METHODS(GetScene)
}
DESCRIBE(KemSavromel::Script::Data::BombLevelData, DataAsset) { FIELDS(BombLevels) }
