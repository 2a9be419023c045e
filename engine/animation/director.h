#pragma once
#include "engine/animation/timeline.h"

namespace engine {

// Plays a timeline. Bindings, fields of tracks and `muted` are read when a play begins. A hook may do anything to any director,
// its own included; an error ends that hook alone.
class TimelineDirector : public Component {
public:
    enum class WrapMode { None, Hold };  // at the end: stop, or go on showing the last frame
    enum class UpdateMode { GameTime, UnscaledGameTime, Manual };

    WrapMode wrapMode = WrapMode::None;
    UpdateMode timeUpdateMode = UpdateMode::GameTime;
    bool playOnAwake = false;  // whenever it is switched on
    double initialTime = 0;
    double graphSpeed = 1;                          // at 0 the hooks still run
    std::map<std::string, Ref<Object>> references;  // what clips name; also, by its name, what an unbound track drives

    Ref<TimelineAsset> asset() const { return asset_; }
    void asset(Ref<TimelineAsset> v);  // another one ends the present play
    double time() const { return time_; }
    void time(double seconds);  // of the clips between only what they lead to is shown
    double duration() const;

    void Play();   // goes on after Pause, else starts anew; the first frame shows the time set before, or the initial one
    void Pause();  // animations and camera shots stay
    void Stop();
    bool IsPlaying() const { return graph_ && !paused_; }
    void Evaluate();              // shows the present time, now; a stopped director is paused afterwards
    void Advance(float seconds);  // what each frame does, unless the mode is Manual

    void SetBinding(const Ref<TimelineTrack>& track, const Ref<Object>& bound) { bindings_[track] = bound; }
    Ref<Object> GetBinding(const Ref<TimelineTrack>& track) const;
    // A scene object stands for its components.
    Ref<Object> Resolve(const std::string& name, const Class& as) const;
    template<class T> Ref<T> Resolve(const std::string& name) const { return As<T>(Resolve(name, classOf<T>)); }

    void OnEnable() override;
    void OnDisable() override { Stop(); }
    void OnDestroy() override;

private:
    friend struct TimelinePass;
    struct Graph;
    void Build();
    void Show(FrameInfo info);

    Ref<TimelineAsset> asset_;
    std::map<Ref<TimelineTrack>, Ref<Object>> bindings_;
    std::shared_ptr<Graph> graph_;  // of the present play
    double time_ = 0;
    bool paused_ = false, listed_ = false;
};

}
