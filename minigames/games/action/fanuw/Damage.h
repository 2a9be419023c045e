#pragma once
#include "engine/physics/physics2d.h"

// Content and scripts name these without a namespace.
enum class ENEMYSTATE { IDLE, ATTACK, WALK, HIT, DEATH };
enum class ENEMYEFFECT { NONE, FREEZE, POISON, EXPLOSION };
enum class DIEBEHAVIOR { NORMAL, DESTROY, BLOWUP };
enum class WEAPON_EFFECT { NORMAL, POISON, FREEZE, LIGHTING };

namespace tqFaNuwEnter {
using namespace engine;

enum class BODYPART { NONE, HEAD, BODY, LEG_LEFT, LEG_RIGHT, KNEE_LEFT, KNEE_RIGHT };

// What a hit does besides its damage. Times are seconds; a shock always lasts half a one.
struct WeaponEffect {
    WEAPON_EFFECT effectType = WEAPON_EFFECT::NORMAL;
    float poisonTime = 5, poisonDamagePerSec = 80, freezeTime = 5, lightningTime = 5;
};

// Whatever can be hit. Attackers look for it on the object of the collider that they meet.
class ICanTakeDamage {
public:
    virtual ~ICanTakeDamage() = default;
    // A weaponEffect acts as forceEffect says, unless that is NORMAL.
    virtual void TakeDamage(float damage, Vector2 force, Vector2 hitPoint, Ref<SceneObject> instigator, BODYPART bodyPart = BODYPART::NONE,
                            SharedRef<WeaponEffect> weaponEffect = {}, WEAPON_EFFECT forceEffect = WEAPON_EFFECT::NORMAL) = 0;
};
// Whom a blow strikes there: none, too, where its last strike has taken the object along.
inline Ref<ICanTakeDamage> TargetOf(const RaycastHit2D& hit) { return hit.object ? hit.object->GetComponent<ICanTakeDamage>() : nullptr; }

}
