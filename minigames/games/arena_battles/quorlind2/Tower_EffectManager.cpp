/*
 * Spawns effects by name, places them, and hands them back to the pool after a fixed time, so
 * callers have nothing to clean up. PlayHit goes through PlayEffect, which can also keep a unit
 * from showing the same effect twice at once. The sound player below stands apart and looks its
 * sources up by name.
 */
#include "minigames/games/arena_battles/quorlind2/Tower_EffectManager.h"
#include "minigames/games/arena_battles/quorlind2/Tower_BaseUnit.h"

using namespace engine;

DESCRIBE(Quorlind2::Tower_EffectManager) { METHODS(PlayEffect, PlayEffectByPos) }
DESCRIBE(Tower_AudioManager, engine::Component) {
    FIELDS(AudioList)
    STATICS(Instance)
    METHODS(Play)
}

void Tower_AudioManager::Play(const std::string& key) {
    for (auto& source : AudioList)
        if (source && source->name() == key) return source->Play();
}

namespace Quorlind2 {

void Tower_EffectManager::PlayEffect(Ref<Tower_BaseUnit> target, std::string effectRes, Vector3 posOffset, int posType, bool needOp,
                                     float scale, bool follow) {
    // EffectDic holds the names of the effects now on the unit; an entry lasts as long as its
    // effect, half a second.
    if (!target || (needOp && target->EffectDic.contains(effectRes))) return;
    auto effect = Spawn(effectRes);
    if (!effect) return;
    const auto at = posType == 1 ? target->hit_point : target->transform;
    // Any posType but 0 and 1 puts the effect at the world's origin, without posOffset.
    effect->transform->position(posType == 0 || posType == 1 ? at->position() + posOffset : Vector3());
    effect->transform->localScale({scale, scale, scale});
    if (follow) effect->transform->SetParent(target->transform);
    // Marked only after the spawn has worked, else a failed one would leave a mark that nothing
    // erases.
    if (needOp) target->EffectDic[effectRes] = 1;
    AfterReally(0.5f, [=] {
        ToPool(effect);
        // The unit may be gone by now, so it is checked again.
        if (needOp && target) target->EffectDic.erase(effectRes);
    });
}

void Tower_EffectManager::PlayEffectByPos(Vector3 targetPos, std::string effectRes) {
    auto effect = Spawn(effectRes);
    if (!effect) return;
    effect->transform->position(targetPos);
    AfterReally(2, [=] { ToPool(effect); });
}

void Tower_EffectManager::PlayHit(Ref<Tower_BaseUnit> target, const Ref<SceneObject>& effect) {
    if (effect) PlayEffect(target, effect->name(), {}, 1, false, 1, false);
}

}
