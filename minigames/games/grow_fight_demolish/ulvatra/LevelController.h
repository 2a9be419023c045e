#pragma once
#include "engine/animation/director.h"
#include "minigames/games/grow_fight_demolish/ulvatra/Character.h"

namespace Ulvatra {

// Sets a level's scenery up, plays its timeline, and lets it go on after each hit.
class LevelController : public Component {
public:
    Ref<Template> environmentPrefab;
    Ref<SceneObject> environmentRoot;
    Ref<TimelineDirector> director;

    void Awake() override;
    void Start() override;
    void OnDestroy() override;
    void Pause();
    void Resume();
    void OnCharacterHit(Ref<Character> attacker, Ref<Character> defenser);
};

}
