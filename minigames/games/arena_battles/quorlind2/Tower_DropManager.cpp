/*
 * Makes the items a kill leaves and later sweeps them to the counters. CreateDropItem spawns them
 * and notes them in the drop's DropGOList, and FlyDropItem sends off whatever those lists hold.
 * The returned list is the link between the two steps, so the caller has to keep it until the
 * flight.
 */
#include "minigames/games/arena_battles/quorlind2/Tower_DropManager.h"
#include "engine/animation/tween.h"
#include "engine/math/random.h"
#include "engine/physics/physics.h"
#include "engine/ui/canvas.h"

using namespace engine;

DESCRIBE(Quorlind2::Towre_DropType) { VALUES(Gold, Gem) }
DESCRIBE(Quorlind2::Tower_DropItemData) { FIELDS(Type, ShowCount, IsRandomDropPos, DropGOList) }
DESCRIBE(Quorlind2::Tower_DropManager, Component) {
    FIELDS(FlyTime, UICamera, WorldCamera, GoldRes, GemRes, GoldTF, GemTF)
    STATICS(Instance)
    METHODS(CreateDropItem, FlyDropItem, dropEffectFlySingle)
}

namespace Quorlind2 {

List<Tower_DropManager::Drop> Tower_DropManager::CreateDropItem(Drop itemData, Vector3 targetPos) {
    constexpr float Ground = 1.01f;
    // A ShowCount of 1 to 3 gives one or two items.
    const int count = Random::Range(itemData->ShowCount.x, itemData->ShowCount.y);
    for (int i = 0; i < std::min(count, 100); ++i) {
        if (itemData->IsRandomDropPos) {
            // targetPos itself is shifted, so the offsets add up from item to item.
            targetPos.z += Random::Range(-0.5f, 0.5f);
            targetPos.x += Random::Range(-0.5f, 0.5f);
        }
        auto item = Spawn((itemData->Type == Towre_DropType::Gem ? GemRes : GoldRes)->name());
        if (!item) continue;
        item->transform->position(targetPos);
        Tweens::MoveY(item->transform, targetPos.y + 0.5f, 0.3f).SetEase(Ease::OutQuart);
        // The fall waits out the 0.3 seconds of the rise, so the two moves don't pull at the same
        // height together.
        Tweens::MoveY(item->transform, Ground, 0.3f).SetEase(Ease::InQuart).SetDelay(0.3f);
        itemData->DropGOList.Add(item);
    }
    return {itemData};
}

void Tower_DropManager::FlyDropItem(List<Drop> dropList, Callback<void()> callBack) {
    if (dropList.empty()) return callBack.Try();
    // Shared by the callbacks of all drops: the last one to land brings it to 0 and calls
    // callBack, once for the whole batch.
    auto flying = std::make_shared<int>(dropList.count());
    for (auto& drop : dropList)
        dropEffectFlySingle(drop, 1, [=] {
            if (--*flying == 0) callBack.Try();
        });
}

// The counter lies on the screen, the items in the world: they go to the ground that is seen behind it.
void Tower_DropManager::dropEffectFlySingle(Drop dropData, float moveTimes, Callback<void()> callBack) {
    const auto counter = (dropData->Type == Towre_DropType::Gem ? GemTF : GoldTF)->position();
    const auto ray = WorldCamera->ScreenPointToRay(UiGeometry::WorldToScreenPoint(UICamera, counter));
    const auto ground = Physics::Raycast(ray, Infinity, LayerMask({"L15"}));
    // If the ray meets no ground, the items fly to the world's origin.
    const Vector3 goal = ground ? ground.point - Vector3(0.25f, 0, 0.5f) : Vector3();
    for (auto& item : dropData->DropGOList) {
        if (!item) continue;
        // An item may still be jumping, and that move would fight with the flight.
        Tweens::KillTarget(item->transform);
        Tweens::MoveTo(item->transform, goal, moveTimes).OnComplete([item] { ToPool(item); });
    }
    // Runs by time, not by arrivals, so a drop without items still reports back.
    After(moveTimes, Ref(this), callBack);
}

}
