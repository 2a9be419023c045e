#include "engine/animation/camera-rig.h"
#include "engine/core/begins-anew.h"
#include "engine/core/players.h"
#include "engine/draw/camera.h"
#include "engine/math/usable.h"

DESCRIBE(engine::CameraTargetGroup::Member) { FIELDS(target, weight, radius) }
DESCRIBE(engine::CameraTargetGroup, engine::Component) {
    FIELDS(members)
    METHODS(AddMember, RemoveMember, FindMember)
}
DESCRIBE(engine::VirtualCamera, engine::Component) { FIELDS(fieldOfView, nearClipPlane, farClipPlane, group) }
DESCRIBE(engine::CameraBrain::Blend) { FIELDS(time, curve) }
DESCRIBE(engine::CameraBrain, engine::Component) {
    NEEDS(engine::Camera)
    FIELDS(defaultBlend)
    VIEWS(activeCamera, isBlending)
}
DESCRIBE(engine::CameraImpulseSource::Definition) { FIELDS(amplitudeGain, frequencyGain, attackTime, decayTime, rawSignal) }
DESCRIBE(engine::CameraImpulseSource, engine::Component) {
    FIELDS(definition)
    METHODS(Generate)
}

namespace engine {

struct CameraRigPass {
    struct Impulse : CameraImpulseSource::Definition {
        float age = 0;

        Vector3 Offset() const {
            float t = age * frequencyGain, strength = age < attackTime ? age / attackTime : 1 - (age - attackTime) / decayTime;
            Vector3 signal = rawSignal.length() > 0 ? Vector3(0, rawSignal.Evaluate(Repeat(t, rawSignal.length())), 0)
                                                    : Vector3(std::sin(t * 47), std::sin(t * 61), 0) * 0.1f;
            return signal * (amplitudeGain * strength);
        }
    };
    static inline Players<VirtualCamera> cameras;
    static inline Players<CameraBrain> brains;
    static inline std::vector<Impulse> impulses;

    static void Steady() {
        brains.Each([](CameraBrain& brain) { brain.TakeShakeBack(); });
    }
    static void Run() {
        for (auto& i : impulses) i.age += Time::frameTime();
        std::erase_if(impulses, [](auto& i) { return i.age >= i.attackTime + i.decayTime; });
        Vector3 shake;
        for (auto& i : impulses) shake += i.Offset();
        brains.Each([&](CameraBrain& brain) { brain.Direct(cameras.Latest(), shake); });
    }
};
static const AtStage directing(Stage::CameraBrain, CameraRigPass::Run);
static const AtStage steady(Stage::BeforeSteps, CameraRigPass::Steady);
static const BeginsAnew noImpulses(CameraRigPass::impulses);

void VirtualCamera::OnEnable() { CameraRigPass::cameras.Add(this); }
void VirtualCamera::OnDisable() { CameraRigPass::cameras.Remove(this); }
void CameraBrain::OnEnable() { CameraRigPass::brains.Add(this); }
void CameraBrain::OnDisable() {
    CameraRigPass::brains.Remove(this);
    TakeShakeBack();
}
void CameraImpulseSource::Generate() {
    auto& d = definition;
    if (Usable("a camera's impulse", d.amplitudeGain, d.frequencyGain, d.attackTime, d.decayTime)) CameraRigPass::impulses.push_back({d});
}

int CameraTargetGroup::FindMember(Ref<Transform> target) const {
    auto found = std::find_if(members.begin(), members.end(), [&](auto& m) { return m.target == target; });
    return found == members.end() ? -1 : int(found - members.begin());
}
void CameraTargetGroup::RemoveMember(Ref<Transform> target) {
    if (int i = FindMember(target); i >= 0) members.RemoveAt(i);
}
bool CameraTargetGroup::Sphere(Vector3& centre, float& radius) const {
    auto counted = members;
    std::erase_if(counted, [](auto& m) { return !m.target || m.weight <= 0; });
    float sum = 0, heaviest = 0;
    centre = {};
    radius = 0;
    for (auto& m : counted) {
        sum += m.weight;
        heaviest = std::max(heaviest, m.weight);
    }
    for (auto& m : counted) centre += m.target->position() * (m.weight / sum);
    for (auto& m : counted) radius = std::max(radius, (Vector3::Distance(m.target->position(), centre) + m.radius) * m.weight / heaviest);
    return !counted.empty();
}

CameraBrain::View CameraBrain::ViewOf(const VirtualCamera& from) const {
    View view{from.transform->position(), from.transform->rotation(), from.fieldOfView, from.nearClipPlane, from.farClipPlane};
    Vector3 centre;
    if (float radius; from.group && from.group->Sphere(centre, radius)) {
        float narrower = std::atan(std::tan(view.fieldOfView / 2 * DegToRad) * std::min(1.f, GetComponent<Camera>()->aspect()));
        view.position = centre - from.transform->forward() * std::max(radius / std::sin(narrower), radius + view.near);
    }
    return view;
}

// So that whoever moves the camera in between finds it, and leaves it, where it really is.
void CameraBrain::TakeShakeBack() {
    if (const Vector3 shaken = std::exchange(shake_, {}); shaken != Vector3::zero) transform->Translate(-shaken, true);
}

void CameraBrain::Direct(const Ref<VirtualCamera>& wanted, Vector3 shake) {
    shake_ = shake = transform->rotation() * shake;
    if (wanted.get() != active_.get()) {
        blend_ = wanted && active_.get() ? defaultBlend : Blend{0, {}};  // the first one cuts
        blended_ = 0;
        from_ = shown_;
        active_ = wanted;
    }
    if (!wanted) {
        if (shake != Vector3::zero) transform->Translate(shake, true);
        return;
    }
    blended_ += Time::frameTime();
    shown_ = ViewOf(*wanted);
    if (isBlending()) {
        float t = blended_ / blend_.time, share = blend_.curve.keys.empty() ? t * t * (3 - 2 * t) : blend_.curve.Evaluate(t);
        shown_ = {Vector3::Lerp(from_.position, shown_.position, share), Quaternion::Slerp(from_.rotation, shown_.rotation, share),
                  Lerp(from_.fieldOfView, shown_.fieldOfView, share), Lerp(from_.near, shown_.near, share),
                  Lerp(from_.far, shown_.far, share)};
    }
    auto camera = GetComponent<Camera>();
    transform->SetPlace(shown_.position + shake, shown_.rotation);
    camera->fieldOfView = shown_.fieldOfView;
    camera->nearClipPlane = shown_.near;
    camera->farClipPlane = shown_.far;
}

}
