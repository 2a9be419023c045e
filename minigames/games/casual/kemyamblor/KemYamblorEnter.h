#pragma once
#include "engine/draw/camera.h"
#include "minigames/kits/small/Entries.h"
#include "minigames/kits/small/Instances.h"
#include "minigames/kits/small/NamedActions.h"

// Giants walk into a town; the player shoots them from a tower before they have reached all of its people.
namespace KemYamblor::KemYamblor {
using namespace engine;

class GunController;
class PlayingUIManage;

// The game's entry object.
class KemYamblorEnter : public kits::LoggingEntry, public tq::Singleton<KemYamblorEnter> {
public:
    kits::ActionTable btnLable;  // what the level's buttons may ask for

    KemYamblorEnter() { playsAtReset = true; }
    void Open(int levelId, tq::Loader loader, tq::Messager messager) override;
    void Finish() { Report(true, "Finish"); }  // the level is won
    bool playing() { return State() == tq::GAME_STATE::PLAYING; }
};

// The root of a level: sets up cameras and fog, chooses gun and balloon, and watches for the end.
class LevelEnter : public kits::WithInstance<LevelEnter> {
public:
    Ref<Camera> gameCamera, UICamera;
    Ref<PlayingUIManage> UIManage;
    Ref<SceneObject> gameLevel;     // its first child holds the giants, its third the little people
    Ref<SceneObject> HarmAddQiQiu;  // holds the balloons
    Ref<Transform> ObjectRoot;      // for bullets and effects
    int LevelId = 0;
    Ref<GunController> gun;
    float HarmAddNumber = 1;  // multiplies all damage
    bool BeEnd = false;

    void Awake() override;
    void Init(int levelId, const kits::ActionTable& btnNames);
    void Start() override;
    void Update() override;

private:
    int GunIndex(int guns) const;
    void End(bool won);
};

// Marks an object; nothing more.
class AddRayRoot : public Component {};

}
