#pragma once
#include "minigames/games/casual/kemsavromel/Actors.h"

// Tables and parts that content may hold and the game never reads.
namespace KemSavromel {

struct FormationPos {
    Vector3 LocalPos;
    bool bUsed = false;
};
class FormationComponent : public ComponentBase {};

enum class SceneType {
    LeftGap,
    RightGap,
    NoGap,
    AddCollisionDoor,
    SubCollisionDoor,
    SpawnEnemy,
    ChangeGameMode,
    Skeleton,
    ChuiZhiZhuanZi,
    ChuiZi,
    ShuangTouZhuanZi,
    ShuiPingYiDongChiLun,
    GuDingChiLun
};
struct SceneStruct {
    SceneType sceneType = SceneType::LeftGap;
    Ref<Template> sceneObject;
};
class SceneData : public DataAsset {
public:
    List<SceneStruct> sceneList;
    Ref<Template> GetScene(SceneType type) const {
        auto row = std::ranges::find(sceneList, type, &SceneStruct::sceneType);
        return row == sceneList.end() ? nullptr : row->sceneObject;
    }
};
class BombLevelData : public DataAsset {
public:
    List<Ref<Template>> BombLevels;
};

}

namespace KemSavromel::Script {
namespace Data {
using KemSavromel::SceneType, KemSavromel::SceneStruct, KemSavromel::SceneData, KemSavromel::BombLevelData;
}
namespace GameCore::Component {
using KemSavromel::FormationPos, KemSavromel::FormationComponent;
}
}
