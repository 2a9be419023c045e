#pragma once
#include "engine/draw/camera.h"
#include "engine/ui/graphic.h"
#include "minigames/kits/small/Instances.h"

namespace Cressaly {
using namespace engine;

// The level's number, and the confetti.
class InGameUI : public kits::WithInstance<InGameUI> {
public:
    Ref<Text> mLevelTxt;
    Ref<SceneObject> mVictoryFx;

    void InitUI(int levelID);
    void PlayVictoryEffect();
};

// On screens longer than 16:9 it widens the view, so that a level keeps its width.
class CameraAdapter : public Component {
public:
    Ref<Camera> mMainCamera;

    void Awake() override;
};

}
