#pragma once
#include "engine/draw/renderer.h"
#include "minigames/kits/shell_a/Copy.h"

namespace GastrelEnter {
using namespace engine;

class PlayerControl;

// Follows the runner along the course. Its offset grows with the stack.
class CameraFollow : public shella::MonoSingleton<CameraFollow> {
public:
    float move_speed = 2;
    Ref<Transform> follow_target;
    Vector3 follow_offset;

    static Ref<CameraFollow> Get() { return instance; }
    void LateUpdate() override;

private:
    Vector3 current_vel;
};

// Follows it sideways, but only within zones.
class CameraFollowX : public shella::MonoSingleton<CameraFollowX> {
public:
    float move_speed = 2;
    Ref<Transform> follow_target;
    Vector3 follow_offset;
    bool isOpen = false;

    static Ref<CameraFollowX> Get() { return instance; }
    void LateUpdate() override;

private:
    Vector3 current_vel;
};

// Such a zone.
class TriggerCamFollowX : public Component {
public:
    void OnTriggerEnter(Ref<Collider> other) override;
    void OnTriggerExit(Ref<Collider> other) override;
};

// Keeps images of what it stands on for a moment, ever fainter.
class GhostEffect : public Component {
public:
    Ref<Material> m_GhostMaterial;

    void CreateGhostEffectObject(Color color, float alpha, float fadeoutTime);
    void OnEnable() override;
    void Update() override;

private:
    struct Part {
        Ref<Mesh> mesh;
        Matrix4 matrix;
    };
    struct GhostObject {
        List<Part> meshInfoList;
        Color color;
        float originAlpha = 0, totalTime = 0, remainingTime = 0;
    };
    List<GhostObject> m_GhostShadowList;
};

// Leaves such images behind the sliding runner.
class Ghost : public Component {
public:
    int createTime = 2;  // frames from one to the next
    float alpha = 0.5f, fadeoutTime = 0.2f;

    void Update() override;

private:
    int time = 0;
};

}
