#include "minigames/games/app_shell_a/gastrel/Units.h"
#include "engine/animation/animator.h"
#include "engine/draw/text-mesh.h"
#include "minigames/games/app_shell_a/gastrel/Course.h"
#include "minigames/games/app_shell_a/gastrel/PlayerControl.h"
#include "minigames/games/app_shell_a/gastrel/meta/MainLayer.h"

DESCRIBE(GastrelEnter::DimianItem, shella::Pooled_BehaviorUnit) { STATE(isGetInAvator, isInBridge, index) }
DESCRIBE(GastrelEnter::LineStraight, shella::Pooled_BehaviorUnit) {
    FIELDS(text, meshs)
    STATE(index)
}
DESCRIBE(GastrelEnter::AddScore, shella::Pooled_BehaviorUnit) { FIELDS(anim) }
DESCRIBE(GastrelEnter::EfItem, shella::Pooled_BehaviorUnit) {}
DESCRIBE(GastrelEnter::DimianPool, shella::BaseBehavior) {
    FIELDS(itemTemplate)
    STATICS(instance)
    METHODS(RestoreAll)
}
DESCRIBE(GastrelEnter::LineStraightPool, shella::BaseBehavior) {
    FIELDS(itemTemplate)
    STATICS(instance)
    METHODS(RestoreAll)
}
DESCRIBE(GastrelEnter::AddScorePool, shella::BaseBehavior) {
    FIELDS(itemTemplate)
    STATICS(instance)
    METHODS(RestoreAll)
}
DESCRIBE(GastrelEnter::EfPool, shella::BaseBehavior) {
    FIELDS(itemTemplate, size, time1)
    STATICS(instance)
    METHODS(RestoreAll)
}
DESCRIBE(GastrelEnter::Obstacles, shella::Pooled_BehaviorUnit) {}
DESCRIBE(GastrelEnter::ObstaclesPool, shella::BaseBehavior) {
    FIELDS(itemTemplate)
    STATICS(instance)
    METHODS(CreateItem, RestoreAll)
}

namespace GastrelEnter {

// ---- tiles and straights ---------------------------------------------------------------------------------------------------------

Ref<DimianItem> DimianPool::CreateItem(int id, Ref<Transform> target, Vector3 localPosition) {
    auto tile = Take(id, target, localPosition);
    tile->isGetInAvator = tile->isInBridge = false;
    tile->index = id;
    return tile;
}

Routine DimianItem::CreateItem() {
    co_await EndOfFrame();
    if (!isGetInAvator) PlayerControl::instance->AddDimian(this);
}

void LineStraight::Init(int number) {
    index = number;
    text->text = number == 0 ? "1.0x" : Format("{}x", float(number) / 10 + 1);
    for (auto& mesh : meshs) mesh->material()->color(Color(1, 1 - 0.1f * float(number), 0));
    for (auto& hole : GetComponentsInChildren<CubeHoleNEW>(true)) hole->Reset();
    for (auto& trigger : GetComponentsInChildren<ConfettiTrigger>(true)) trigger->Reset();
}

Ref<SceneObject> ObstaclesPool::CreateItem(int index, Ref<Transform> startObj, Ref<Transform> target) {
    auto unit = Take(index, target ? target : transform, {});
    unit->transform->localScale(startObj->localScale());
    unit->transform->position(startObj->position());
    unit->transform->rotation(startObj->rotation());
    return unit->object;
}

// ---- on the screen ---------------------------------------------------------------------------------------------------------------

void AddScore::Init() {
    anim->Play();
    StartRoutine(OutTime());
}

Routine AddScore::OutTime() {
    co_await Seconds(0.5);
    AddScorePool::instance->Remove(this);
}

void EfPool::CreateUI(int id, Vector3 startPos, Ref<Transform> endPos, int count, float num, Callback<void()> ac) {
    for (int i = 0; i < count; ++i) {
        auto coin = Take(id, transform, startPos);
        const auto pay = [share = double(num) / count] {
            AppData::instance().moneyNum += share;
            AppData::instance().SaveData();
        };
        flight_.Send(coin->transform, i, count, endPos, {.size = size, .growth = time1}, pay, [self = Ref(this), coin, ac] {
            TopMoney::instance->RefreshMoney();
            if (ac) {
                ac();
                LogInfo("回调...");
            }
            self->Remove(coin);
        });
    }
}

}
