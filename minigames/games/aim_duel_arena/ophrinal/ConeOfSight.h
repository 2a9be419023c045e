#pragma once
#include "engine/draw/particles.h"
#include "engine/draw/renderer.h"
#include "minigames/games/aim_duel_arena/ophrinal/Kit.h"

namespace Ophrinal {

// What a guard sees: a flat sector on the floor, about the object's x axis. Things in the way cut it short.
class ConeOfSight : public Component {
public:
    static constexpr int BUFFER_SIZE = 256;

    Ref<Material> CloneMat;
    float SightAngle = 60, MaxDistance = 6;
    List<float> m_aDepthBuffer;  // of each ray: −1, or the part of MaxDistance at which it ends
    Ref<Material> m_ConeOfSightMat;

    void Start() override;
    Ref<SceneObject> UpdateViewDepthBuffer();  // the player, the hips of another guard, or none
};

// A lamp that flashes during an alarm, and ends it after 5 seconds.
class AlarmLight : public Listening<> {
public:
    float FindTimeRamdom = 0;  // since the alarm began
    bool isWarning = false;

    void Start() override;
    void Update() override;
    void WarnStrat();
    void WarnStop();

private:
    Ref<ParticleSystem> Flashes() const;
};

}
