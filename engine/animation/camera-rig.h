#pragma once
#include "engine/core/scene.h"

// A camera that is directed: virtual cameras say what it should see, and the brain on the real one takes it there.
namespace engine {

// Things to be kept in the picture together.
class CameraTargetGroup : public Component {
public:
    struct Member {
        Ref<Transform> target;
        float weight = 1, radius = 0;  // a weight of 0 leaves it out
    };
    List<Member> members;

    void AddMember(Ref<Transform> target, float weight, float radius) { members.Add({target, weight, radius}); }
    void RemoveMember(Ref<Transform> target);
    int FindMember(Ref<Transform> target) const;        // −1: none
    bool Sphere(Vector3& centre, float& radius) const;  // that holds them, the lighter ones less; false: nobody counts
};

// Of those that are on, the one switched on last is shown.
class VirtualCamera : public Component {
public:
    float fieldOfView = 60, nearClipPlane = 0.3f, farClipPlane = 1000;
    Ref<CameraTargetGroup> group;  // with one it keeps its direction and stands where all of them fit

    void OnEnable() override;
    void OnDisable() override;
};

// Beside the real camera. Without a virtual camera it leaves that where it is, and only shakes it.
class CameraBrain : public Component {
public:
    struct Blend {
        float time = 2;  // seconds
        Curve curve;     // over 0 to 1; without keys it eases in and out
    };
    Blend defaultBlend;  // read when another virtual camera takes over

    Ref<VirtualCamera> activeCamera() const { return active_; }
    bool isBlending() const { return blended_ < blend_.time; }

    void OnEnable() override;
    void OnDisable() override;

private:
    friend struct CameraRigPass;
    struct View {
        Vector3 position;
        Quaternion rotation;
        float fieldOfView = 0, near = 0, far = 0;
    };
    View ViewOf(const VirtualCamera& from) const;
    void Direct(const Ref<VirtualCamera>& wanted, Vector3 shake);
    void TakeShakeBack();
    Ref<VirtualCamera> active_;
    View from_, shown_;
    Blend blend_{0, {}};
    float blended_ = 0;
    Vector3 shake_;
};

// Shakes every camera that has a brain.
class CameraImpulseSource : public Component {
public:
    struct Definition {
        float amplitudeGain = 1, frequencyGain = 1;
        float attackTime = 0, decayTime = 0.5f;  // seconds in which it swells, and dies away
        Curve rawSignal;                         // units upwards over seconds, repeated; without keys a small tremor
    };
    Definition definition;

    void Generate();
};

}
