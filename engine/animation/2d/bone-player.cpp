#include "engine/animation/2d/bone-player.h"
#include "engine/core/players.h"
#include "engine/draw/renderer.h"
#include "engine/draw/sorting-group.h"

DESCRIBE(engine::BonePlayer, engine::Component) {
    FIELDS(animations, timeScale, flipX, sortingOrder)
    VIEWS(isPlaying)
    METHODS(HasAnimation)
}

namespace engine {

struct BonePass {
    static inline Players<BonePlayer> players;
    static void Run() {
        players.Each([](BonePlayer& p) { p.Advance(Time::frameTime() * p.timeScale); });
    }
};
static const AtStage flatFigures(Stage::Animators, BonePass::Run);

void BonePlayer::OnEnable() { BonePass::players.Add(this); }
void BonePlayer::OnDisable() { BonePass::players.Remove(this); }

// The copy's bones stand in the middle of an animation.
void BonePlayer::CopiedFrom(const Component& other) {
    auto& from = static_cast<const BonePlayer&>(other);
    channelsOf_ = from.channelsOf_;
    channels_ = from.channels_;
    switched_ = from.switched_;
    mirrored_ = from.mirrored_;
    sorted_ = from.sorted_;
}

// ---- time --------------------------------------------------------------------------------------------------------------------

constexpr int MostRunsInAFrame = 100;

static Vector4 ReadChannel(const Transform& bone, const std::string& member) {
    if (Quaternion q = bone.localRotation(); member == "rotation") return {q.x, q.y, q.z, q.w};
    Vector3 v = member == "position" ? bone.localPosition() : bone.localScale();
    return {v.x, v.y, v.z, 0};
}
static void MoveChannel(Transform& bone, const std::string& member, Vector4 to, float share = 1) {
    if (member == "rotation") bone.localRotation(Quaternion::Slerp(bone.localRotation(), {to.x, to.y, to.z, to.w}, share));
    else if (member == "position") bone.localPosition(Vector3::Lerp(bone.localPosition(), {to.x, to.y, to.z}, share));
    else bone.localScale(Vector3::Lerp(bone.localScale(), {to.x, to.y, to.z}, share));
}
static Ref<Transform> BoneAt(Ref<Transform> root, const std::string& path) { return path.empty() ? root : root->Find(path); }

void BonePlayer::Begin(const std::string& name, int times, float seconds, float fade) {
    clip_ = HasAnimation(name) ? animations->clips[name] : nullptr;
    if (!clip_) LogWarning(Format("{}: no animation is called \"{}\"", this->name(), name));
    times_ = times >= 0 ? times : clip_ && clip_->loop ? 0 : 1;
    head_ = {length() > 0 ? Clamp01(seconds / length()) : 0};
    fade_ = fade;
    faded_ = 0;
    runs_ = 0;
    ++begun_;
    playing_ = clip_ || times_ > 0;
    Mirror(false);
    FindChannels();
    for (auto& c : channels_)
        if (auto bone = BoneAt(transform, c.path)) c.faded = ReadChannel(*bone, c.member);
    if (clip_) Switch();
    Pose();
}

void BonePlayer::Advance(float seconds) {
    const bool fading = faded_ < fade_;
    if (seconds > 0) faded_ += seconds;
    if (!playing_ || !(seconds > 0)) {
        if (fading || flipX != mirrored_ || sortingOrder != sorted_) Pose();
        return;
    }
    auto goesOn = [&, begun = begun_] { return !destroyed() && begun == begun_; };
    for (int i = 0; i < MostRunsInAFrame && playing_ && seconds > 0 && goesOn(); ++i) {
        const float rest = float(1 - head_.runs) * length();
        const bool ends = Time::Due(rest, seconds);
        const auto events = head_.MoveTo(clip_, ends ? 1 : head_.runs + seconds / length());
        seconds = ends && length() > 0 ? seconds - rest : 0;
        bool last = ends && times_ > 0 && ++runs_ >= times_;
        playing_ = !last;
        if (ends && !last) head_ = {};  // where one run ends the next is shown: pictures that take turns may all be off at the end
        Pose();
        Passed(events);
        if (!ends || !goesOn()) return;
        RunEnded(last);
    }
}

// ---- the pose ----------------------------------------------------------------------------------------------------------------

// What the last animation has switched, and this one doesn't, is as that one found it.
void BonePlayer::Switch() {
    const auto before = std::exchange(switched_, {});
    for (auto& track : clip_->tracks)
        if (auto bone = BoneAt(transform, track.path); bone && track.member == "active")
            switched_[track.path] = before.contains(track.path) ? before.at(track.path) : bone->object->activeSelf();
    for (auto& [path, on] : before)
        if (auto bone = BoneAt(transform, path); bone && !switched_.contains(path)) bone->object->SetActive(on);
}

void BonePlayer::FindChannels() {
    if (std::exchange(channelsOf_, animations) == animations || !animations) return;
    for (auto& [name, clip] : animations->clips)
        for (auto& track : clip->tracks) {
            auto same = [&](auto& c) { return c.path == track.path && c.member == track.member; };
            bool places = track.member == "position" || track.member == "rotation" || track.member == "scale";
            auto bone = BoneAt(transform, track.path);
            if (bone && places && std::ranges::none_of(channels_, same))
                channels_.Add({track.path, track.member, ReadChannel(*bone, track.member)});
        }
}

void BonePlayer::Pose() {
    if (clip_) {
        Mirror(false);
        for (auto& c : channels_)
            if (auto bone = BoneAt(transform, c.path)) MoveChannel(*bone, c.member, c.rest);
        clip_->Sample(object, float(head_.runs) * length());
        if (faded_ < fade_)
            for (auto& c : channels_)
                if (auto bone = BoneAt(transform, c.path)) MoveChannel(*bone, c.member, c.faded, 1 - faded_ / fade_);
    }
    Mirror(flipX);
    const int more = sortingOrder - std::exchange(sorted_, sortingOrder);
    if (!more) return;
    if (auto group = GetComponent<SortingGroup>()) group->sortingOrder += more;
    else
        for (auto& slot : GetComponentsInChildren<Renderer>(true)) slot->sortingOrder += more;
}

void BonePlayer::Mirror(bool on) {
    if (std::exchange(mirrored_, on) == on) return;
    for (auto& child : transform->children()) {
        auto moves = [&](auto& c) { return c.path.substr(0, c.path.find('/')) == child->name(); };
        if (!child->GetComponentInChildren<Renderer>(true) && std::ranges::none_of(channels_, moves)) continue;
        Quaternion q = child->localRotation();
        child->localRotation({q.x, -q.y, -q.z, q.w});
        child->localPosition(child->localPosition() * Vector3(-1, 1, 1));
        child->localScale(child->localScale() * Vector3(-1, 1, 1));
    }
}

}
