#include "minigames/kits/brain_teaser/original/tools/Behaviours.h"
#include "engine/physics/physics.h"
#include "minigames/kits/brain_teaser/original/tools/Extensions.h"

DESCRIBE(tqHalcyra::Plugins::Vorsane::VuCore::ScrollBehaviour, engine::Component) {
    FIELDS(itemRenderer, spaceDis, visibleDis, moveSpeed, lines, touchSize, scrollable)
    VIEWS(numItems)
    METHODS(RefreshItems, SetScrollPer, UpdateNewPos, GetItemTrans)
}
DESCRIBE(tqHalcyra::Plugins::Vorsane::VuCore::AnimatorHelper, engine::Component) {
    FIELDS(stateNameList, m_isCheckDoneLoop, _doneCall, _eventCall)
    METHODS(GetCurrentAniName, SetBool, Play, ForceCrossFade, ForceUpdateOnce, OnTriggerEvent)
}
DESCRIBE(tqHalcyra::Plugins::Vorsane::VuCore::SingleInAnimator, engine::Component) { METHODS(AddDoneCall, RemoveDoneCall, Play, PlayToEnd) }
DESCRIBE(tqHalcyra::Plugins::Vorsane::VuCore::AnimatorEffectByEvent::EffectItem) {
    FIELDS(eventName, resPath, delayDestroy, offsetPos, offsetAngle)
}
DESCRIBE(tqHalcyra::Plugins::Vorsane::VuCore::AnimatorEffectByEvent, engine::Component) {
    STATE(_effectDic)
    METHODS(AddEventEffect, OnEffectEventCall)
}
DESCRIBE(tqHalcyra::Plugins::Vorsane::VuCore::StateSMB, engine::StateBehaviour) { FIELDS(stateName) }
DESCRIBE(tqHalcyra::Plugins::Vorsane::VuCore::FollowBehaviour, engine::Component) {
    FIELDS(_followTrans)
    METHODS(SetFollowTrans, SetIsFollow)
}
DESCRIBE(tqHalcyra::Plugins::Vorsane::VuCore::LookAtBehaviour, engine::Component) {
    FIELDS(m_target)
    METHODS(SetLookTarget)
}
DESCRIBE(tqHalcyra::Plugins::Vorsane::VuCore::TransformHelper, engine::Component) {
    METHODS(GetInitScale, GetInitPos, GetInitQua, TweenToInit)
}
DESCRIBE(tqHalcyra::Plugins::Vorsane::VuCore::PhysicController, engine::Component) { METHODS(EnablePhysics, DisablePhysics) }
DESCRIBE(tqHalcyra::Plugins::Vorsane::VuCore::DontDestroy, engine::Component) {}
DESCRIBE(tqHalcyra::Plugins::Vorsane::VuCore::LuaBehaviour, engine::Component) {}

namespace tqHalcyra::Plugins::Vorsane::VuCore {

// ---- a scrolling grid --------------------------------------------------------------------------------------------------------------

Ref<Transform> ScrollBehaviour::NewItem() {
    auto item = CreateObject("", transform);
    auto box = item->AddComponent<BoxCollider>();
    box->size(touchSize);
    box->center({0, touchSize.y / 2, 0});
    return item->transform;
}
void ScrollBehaviour::RefreshItems() {
    const int perLine = PerLine();
    furthest_ = std::max(0.f, spaceDis * float(perLine) - visibleDis);
    made_.resize(std::max(made_.size(), lines.size()));
    for (int line = 0; line < lines.count(); ++line) {
        auto& items = made_[size_t(line)];
        const int first = line * perLine, count = std::clamp(items_ - first, 0, perLine);
        for (int i = 0; i < count; ++i) {
            if (i == items.count()) items.Add(NewItem());
            items[i]->localPosition(lines[line] + Vector3((float(i) + 0.5f) * spaceDis, 0, 0));
            itemRenderer.Try(first + i, items[i], true);
        }
        for (int i = count; i < items.count(); ++i) {
            itemRenderer.Try(-1, items[i], false);
            items[i]->object->SetActive(false);
        }
    }
    scrolled_ = 0;
    UpdateNewPos();
}
void ScrollBehaviour::SetScrollPer(float distance) {
    scrolled_ = Clamp(distance, 0.f, furthest_);
    UpdateNewPos();
}
void ScrollBehaviour::UpdateNewPos() { transform->localPosition(start_ - transform->right() * scrolled_); }
Ref<Transform> ScrollBehaviour::GetItemTrans(int index) const {
    const int perLine = PerLine();
    if (!perLine || index < 0 || size_t(index / perLine) >= made_.size()) return {};
    auto& items = made_[size_t(index / perLine)];
    return index % perLine < items.count() ? items[index % perLine] : Ref<Transform>();
}

// ---- animators ---------------------------------------------------------------------------------------------------------------------

int AnimatorHelper::HashOf(const std::string& state) const { return Animator::Hash(animator_->CurrentState().layer + "." + state); }
std::string AnimatorHelper::Listed(int hash) const {
    auto found = std::ranges::find_if(stateNameList, [&](auto& state) { return HashOf(state) == hash; });
    return found == stateNameList.end() ? "" : *found;
}
void AnimatorHelper::Awake() {
    animator_ = object->NeedComponent<Animator>();
    Watch(animator_->CurrentState().hash);
}
void AnimatorHelper::Update() {
    const auto now = animator_->CurrentState();
    if (animator_->NextState().hash == watched_ && animator_->IsInTransition()) return;
    bool done = now.hash != watched_;
    if (!done) {
        const bool round = std::floor(now.normalizedTime) > std::floor(time_);
        done = round ? m_isCheckDoneLoop || time_ < 1 : time_ > 0.5f && now.normalizedTime < time_;
    }
    const int before = watched_;
    watched_ = now.hash;
    time_ = now.normalizedTime;
    if (!done) return;
    if (const std::string state = Listed(before); !state.empty()) _doneCall.Try(state);
}
void AnimatorHelper::Play(const std::string& state, int layer, float time) {
    if (!stateNameList.Contains(state)) return;
    animator_->Play(state, layer, time);
    Watch(HashOf(state));
    ForceUpdateOnce();
}
void AnimatorHelper::ForceCrossFade(const std::string& state, float share, int layer, float time) {
    if (!stateNameList.Contains(state)) return;
    AnimatorExtension::ForceCrossFade(animator_, state, share, layer, time);
    ForceUpdateOnce();
    Watch(HashOf(state));
}

void SingleInAnimator::Play(const std::string& state, bool reverse) {
    state_ = state;
    reverse_ = reverse;
    const auto now = animator_->CurrentState();
    animator_->Play(state, 0, now.IsName(state) ? Clamp01(now.normalizedTime) : reverse ? 1.f : 0.f);
    animator_->SetFloat("speed", reverse ? -1 : 1);
}
void SingleInAnimator::PlayToEnd(const std::string& state) {
    state_.clear();
    animator_->Play(state, 0, animator_->GetFloat("speed") > 0 ? 1 : 0);
}
void SingleInAnimator::Update() {
    if (state_.empty()) return;
    const auto now = animator_->CurrentState();
    if (!now.IsName(state_) || (reverse_ ? now.normalizedTime < 0 : now.normalizedTime > 1)) done_();
}

void StateSMB::Enter(Ref<Animator> animator, const AnimatorState&, int) {
    if (auto effects = animator->GetComponent<AnimatorEffectByEvent>()) effects->OnEffectEventCall(stateName);
}

// ---- places ------------------------------------------------------------------------------------------------------------------------

void FollowBehaviour::Awake() {
    if (_followTrans) SetFollowTrans(_followTrans);
}
void FollowBehaviour::SetFollowTrans(const Ref<Transform>& target) {
    _followTrans = target;
    offset_ = transform->position() - target->position();
    angle_ = transform->eulerAngles() - target->eulerAngles();
}
void FollowBehaviour::LateUpdate() {
    if (!follows_) return;
    transform->position(_followTrans->position() + offset_);
    transform->eulerAngles(_followTrans->eulerAngles() + angle_);
}

void TransformHelper::Awake() {
    scale_ = transform->localScale();
    place_ = transform->localPosition();
    rotation_ = transform->localRotation();
}
void TransformHelper::TweenToInit(float) {
    transform->localPosition(place_);
    transform->localScale(scale_);
    transform->localRotation(rotation_);
}

void PhysicController::Set(bool on) {
    for (auto& body : GetComponentsInChildren<RigidBody>()) body->useGravity(on);
    for (auto& collider : GetComponentsInChildren<MeshCollider>()) collider->enabled(on);
}

}
