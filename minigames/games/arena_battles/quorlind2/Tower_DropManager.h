#pragma once
#include "engine/draw/camera.h"
#include "minigames/games/arena_battles/quorlind2/Kit.h"

namespace Quorlind2 {

enum class Towre_DropType { Gold, Gem };

struct Tower_DropItemData {
    Towre_DropType Type = Towre_DropType::Gold;
    Vector2Int ShowCount{1, 3};  // of items, the upper end excluded
    bool IsRandomDropPos = true;
    List<Ref<SceneObject>> DropGOList;
};

// What a slain monster leaves: gold and gems jump out and fly to their counters.
class Tower_DropManager : public WithInstance<Tower_DropManager> {
public:
    using Drop = SharedRef<Tower_DropItemData>;
    float FlyTime = 2;
    Ref<Camera> UICamera, WorldCamera;  // none: the interface lies on the screen itself
    Ref<SceneObject> GoldRes, GemRes;
    Ref<Transform> GoldTF, GemTF;  // the counters

    List<Drop> CreateDropItem(Drop itemData, Vector3 targetPos);
    void FlyDropItem(List<Drop> dropList, Callback<void()> callBack);
    void dropEffectFlySingle(Drop dropData, float moveTimes, Callback<void()> callBack);
};

}
