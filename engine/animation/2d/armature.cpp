#include "engine/animation/2d/armature.h"

DESCRIBE(engine::ArmatureEvent) { FIELDS(armature, animationName) }
DESCRIBE(engine::Armature, engine::BonePlayer) {
    FIELDS(animationName, frameRate)
    STATE(onComplete)
    VIEWS(lastAnimationName)
    METHODS(Play, FadeIn, PlayFromFrame, StopAtFrame, Stop)
}

namespace engine {

void Armature::Awake() {
    if (last_.empty() && !animationName.empty()) Play(animationName);
}

void Armature::FadeIn(const std::string& name, float seconds, int times) { Begin(last_ = name, times, 0, seconds); }
void Armature::PlayFromFrame(const std::string& name, int frame, int times) {
    Begin(last_ = name, times, frameRate > 0 ? float(frame) / frameRate : 0);
}
void Armature::StopAtFrame(const std::string& name, int frame) {
    PlayFromFrame(name, frame, 1);
    Halt();
}
void Armature::Stop(const std::string& name) {
    if (name.empty() || name == last_) Halt();
}

void Armature::RunEnded(bool last) {
    if (last) onComplete("complete", {Ref(this), last_});
}

}
