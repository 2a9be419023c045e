#include "engine/animation/2d/skeleton.h"
#include "engine/draw/renderer.h"

DESCRIBE(engine::TrackEntry, engine::Object) { STATE(animationName, trackIndex, loop, duration) }
DESCRIBE(engine::SkeletonState, engine::Object) {
    STATE(onStart, onInterrupt, onEnd, onDispose, onComplete, onEvent)
    METHODS(SetAnimation, GetCurrent, ClearTracks)
}
DESCRIBE(engine::SkeletonPlayer, engine::BonePlayer) {
    FIELDS(animationName, loop)
    VIEWS(state)
    NEEDS(MeshRenderer)
}

namespace engine {

Ref<TrackEntry> SkeletonState::SetAnimation(int trackIndex, const std::string& name, bool loop) {
    if (!player_) return {};
    auto entry = New<TrackEntry>();
    entry->animationName = player_->animationName = name;
    entry->loop = player_->loop = loop;
    entry->trackIndex = trackIndex;
    player_->Begin(name, loop ? 0 : 1);
    entry->duration = player_->length();
    auto old = std::exchange(current_, entry);
    if (old) onInterrupt(old);
    onStart(entry);
    Retire(old);
    return entry;
}

void SkeletonState::ClearTracks() {
    if (!player_) return;
    player_->animationName.clear();
    player_->Halt();
    Retire(std::exchange(current_, nullptr));
}

void SkeletonState::Retire(Ref<TrackEntry> entry) {
    if (!entry) return;
    onEnd(entry);
    onDispose(entry);
}

Ref<SkeletonState> SkeletonPlayer::state() const {
    if (!state_ && !destroyed()) {
        state_ = New<SkeletonState>();
        state_->player_ = const_cast<SkeletonPlayer*>(this);
    }
    return state_;
}

void SkeletonPlayer::OnDestroy() {
    if (state_) state_->player_ = nullptr;  // the two hold each other
    DestroyNow(state_);
}

void SkeletonPlayer::CopiedFrom(const Component& other) {
    BonePlayer::CopiedFrom(other);
    shown_ = static_cast<const SkeletonPlayer&>(other).shown_;
}

void SkeletonPlayer::Advance(float seconds) {
    if (auto own = GetComponent<MeshRenderer>(); own && std::exchange(shown_, own->enabled()) != own->enabled())
        for (auto& slot : GetComponentsInChildren<Renderer>(true)) slot->enabled(shown_);
    auto current = state()->current_;
    if (animationName.empty() && current) state_->ClearTracks();
    else if (!animationName.empty() && (!current || current->animationName != animationName || current->loop != loop))
        state_->SetAnimation(0, std::string(animationName), loop);
    if (!destroyed()) BonePlayer::Advance(seconds);
}

void SkeletonPlayer::Passed(const List<ClipEvent>& events) {
    auto entry = state_->current_;
    for (auto& e : events) state_->onEvent(entry, e);
}

void SkeletonPlayer::RunEnded(bool) { state_->onComplete(state_->current_); }

}
