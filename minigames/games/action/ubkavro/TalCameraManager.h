#pragma once
#include "engine/draw/camera.h"
#include "minigames/games/action/ubkavro/UbKavroEnter.h"
#include "minigames/kits/small/Instances.h"

namespace DezoroRevo::UbKavro {

// The camera. Follows the hero only when it comes near an edge of the screen, and not far beyond the room; each shot jolts it.
class TalCameraManager : public kits::WithInstance<TalCameraManager> {
public:
    float m_Yoffset = 5;       // how far it stands south of the hero
    float m_Xoffset = 3;       // its least speed to the north and south
    Ref<SceneObject> secenes;  // the room
    float WaveDurTime = 0.01f;
    int WaveTimes = 4;  // frames that a jolt lasts at most, less one
    Vector3 originePos;

    void Start() override;
    void Update() override;
    void RestCamera();
    void ShockCamera();

private:
    Routine FirstPlace();
    Routine Shake(float seconds, int limit);

    Ref<Camera> camera_;
    RoutineHandle jolt_;
    Ref<Transform> right_, left_, up_, down_;  // the room's marks
};

}
