#pragma once
#include "engine/draw/camera.h"
#include "minigames/games/board_and_chase/tiskera/TiskeraEnter.h"

namespace Tiskera {

// Equips the rings below it. Each child is a group, whose first child is the ring.
class AddRingC : public Component {
public:
    Ref<SceneObject> needInsDragBox, needInsPedestal;  // the templates of a handle and a peg

    void StartInitRing();

private:
    Routine InitRingInfo();
};

// Feels for the two ends of its ring, and puts a handle and a peg at each.
class AddPedestal : public Component {
public:
    void generateBox(Ref<SceneObject> needInsDragBox, Ref<SceneObject> needInsPedestal);
};

// Counts the rings that are left, and leads the finger in the first level.
class RingBehaviourLogic : public BaseManager<RingBehaviourLogic> {
public:
    static inline int RingNumber = 0;
    Ref<Camera> m_camera;
    Ref<TiskeraLevelEnter> tiskeraLevelEnter;
    Ref<SceneObject> starVFX, dragFinger;            // templates
    Ref<SceneObject> ClickFinger, clickFingerClone;  // the first is a template until it is copied
    int clickFingerNum = 1;                          // the ring that it points at

    void Start() override;
    int GetLevelNum() const;  // from the level's name
    void ShowGuidAnimation(int ring);
    void CountFreed();
    void StartCloseCurLevel() { StartRoutine(DelayCloseCurrentLevel()); }

private:
    Routine DelayCloseCurrentLevel();
};

}
