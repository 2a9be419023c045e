/*
 * Gives scripts a unit's object, its sound clips and a switch for its movement.
 */
#pragma once
#include "engine/device/sound.h"
#include "engine/physics/navigation.h"
#include "minigames/host/luagames/AttackListener.h"

namespace tq::Paltrove {

class AnimatorEventListener : public AttackListener<AnimatorEventListener> {};

// What the scripts need of a unit.
class ItemContain : public Component {
public:
    Ref<SceneObject> item_obj;
    List<Ref<AudioClip>> soundclipArr;

    void StopAgent(bool isStop);
    // Fetched once, so an agent added after Start isn't noticed.
    void Start() override { agent = GetComponent<NavAgent>(); }

private:
    Ref<NavAgent> agent;
};

}
