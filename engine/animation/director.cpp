#include "engine/animation/director.h"
#include "engine/core/engine.h"

DESCRIBE(engine::TimelineDirector::WrapMode) { VALUES(None, Hold) }
DESCRIBE(engine::TimelineDirector::UpdateMode) { VALUES(GameTime, UnscaledGameTime, Manual) }
DESCRIBE(engine::TimelineDirector, engine::Component) {
    FIELDS(wrapMode, timeUpdateMode, playOnAwake, initialTime, graphSpeed, references)
    PROPERTIES(asset)
    VIEWS(time, duration)
    METHODS(Play, Pause, Stop, IsPlaying, Evaluate, Advance, SetBinding, GetBinding)
}

namespace engine {

// The behaviours of one play. Whoever calls their hooks holds it, and looks at `over` after each.
struct TimelineDirector::Graph {
    struct Node {
        std::unique_ptr<ClipBehaviour> behaviour;
        Ref<Object> bound;
        double start, end, timeScale;

        void SetTime(double now) {
            behaviour->time = now >= end ? behaviour->duration : std::min(std::max(now - start, 0.) * timeScale, behaviour->duration);
        }
    };
    struct Edge {
        double time;
        int rank;  // of those at one time: 0 ends, 1 starts, 2 the ends of clips without a length
        size_t node;
        bool starts() const { return rank == 1; }
    };

    std::string name;         // for errors
    std::vector<Node> nodes;  // track by track, each mixer after its clips
    std::vector<Edge> edges;  // by time
    size_t next = 0;          // the first edge not yet passed
    double shown = -1;        // the time last shown
    double end = 0;
    bool jumped = true, over = false;

    void Add(std::unique_ptr<ClipBehaviour> behaviour, const Ref<Object>& bound, double start, double length, double timeScale) {
        behaviour->duration = length * timeScale;
        edges.push_back({start, 1, nodes.size()});
        edges.push_back({start + length, length > 0 ? 0 : 2, nodes.size()});
        nodes.push_back({std::move(behaviour), bound, start, start + length, timeScale});
    }

    void Switch(Node& node, bool on, double now, const FrameInfo& info) {
        if (std::exchange(node.behaviour->active, on) == on) return;
        node.SetTime(now);
        Guarded(name, [&] { on ? node.behaviour->ClipPlay(info) : node.behaviour->ClipPause(info); });
    }

    // Leaves the clips that do not lie at the new time, and enters those that began before it. The others on the way are only shown
    // their ends, or coming back their beginnings.
    void Jump(double now, bool holds) {
        jumped = false;
        auto covers = [&](const Node& n) { return n.start <= now && (now < n.end || n.start == now || (holds && n.end >= end)); };
        auto skip = [&](Node& node) {
            node.SetTime(now);
            Guarded(name, [&] { node.behaviour->ClipSkipped(); });
        };
        for (auto& node : nodes)
            if (!over && !covers(node)) Switch(node, false, now, {});
        for (size_t i = next; !over && i-- && edges[i].time > now;)
            if (edges[i].starts()) skip(nodes[edges[i].node]);
        for (next = 0; !over && next < edges.size() && edges[next].time < now; ++next) {
            auto& node = nodes[edges[next].node];
            if (!edges[next].starts()) continue;
            if (covers(node)) Switch(node, true, now, {});
            else if (now < shown || shown < node.end) skip(node);
        }
    }

    void PassEdges(double now, bool holds, const FrameInfo& info) {
        while (!over && next < edges.size() && edges[next].time <= now) {
            const Edge edge = edges[next++];
            if (edge.starts() || !holds || edge.time < end) Switch(nodes[edge.node], edge.starts(), now, info);
        }
    }

    void Process(double now, const FrameInfo& info) {
        shown = now;
        for (auto& node : nodes) {
            ClipBehaviour& behaviour = *node.behaviour;
            if (!behaviour.active || behaviour.duration <= 0) continue;
            node.SetTime(now);
            Guarded(name, [&] {
                behaviour.PrepareFrame(info);
                if (behaviour.active) behaviour.ProcessFrame(info, node.bound);
            });
        }
    }

    void PauseAll(double now) {
        for (auto& node : nodes)
            if (node.behaviour->active && (over || !node.behaviour->Hold())) Switch(node, false, now, {});
    }
    void Hold() {
        for (auto& node : nodes)
            if (node.behaviour->active) node.behaviour->Hold();
    }
};

struct TimelinePass {
    static inline std::vector<Ref<TimelineDirector>> playing;  // also those whose object is off: nobody waits for ever

    static void Run() {
        using Mode = TimelineDirector::UpdateMode;
        for (size_t i = 0; i < playing.size(); ++i) {  // also those that begin meanwhile: whom they raise would flash up
            const Ref<TimelineDirector> director = playing[i];
            if (director.object()->rests()) continue;
            if (!director) director->Stop();
            else if (director->timeUpdateMode == Mode::GameTime) director->Advance(Time::frameTime());
            else if (director->timeUpdateMode == Mode::UnscaledGameTime) director->Advance(Time::unscaledFrameTime());
        }
        std::erase_if(playing, [](auto& director) { return !(director->listed_ = bool(director->graph_)); });
    }
    static void Forget() {
        for (auto& director : std::exchange(playing, {})) director->graph_ = nullptr;
    }
};
static const AtStage playingTimelines(Stage::Timelines, TimelinePass::Run);
static const AtStage timelinesGone(Stage::Stopped, TimelinePass::Forget);

void TimelineDirector::asset(Ref<TimelineAsset> v) {
    while (graph_ && asset_ != v) Stop();  // whose last hooks may start it again
    asset_ = std::move(v);
}

void TimelineDirector::time(double seconds) {
    time_ = seconds > 0 ? seconds : 0;
    if (graph_) graph_->jumped = true;
}

double TimelineDirector::duration() const { return graph_ ? graph_->end : asset_ ? asset_->duration() : 0; }

static Ref<Object> Fitting(const Ref<Object>& named, const Class& as) {
    if (!named || named->type().Is(as)) return named;
    auto holder = As<SceneObject>(named);
    return holder ? holder->GetComponent(as) : nullptr;
}
Ref<Object> TimelineDirector::GetBinding(const Ref<TimelineTrack>& track) const {
    if (!track) return nullptr;
    const Class& as = track->targetType() ? *track->targetType() : classOf<Object>;
    auto found = bindings_.find(track);
    return found != bindings_.end() ? Fitting(found->second, as) : Resolve(track->name(), as);
}
Ref<Object> TimelineDirector::Resolve(const std::string& name, const Class& as) const {
    auto found = references.find(name);
    return found != references.end() ? Fitting(found->second, as) : nullptr;
}

void TimelineDirector::Build() {
    auto graph = std::make_shared<Graph>();
    graph->name = "timeline " + asset_->name();
    graph->end = asset_->duration();
    for (auto& track : asset_->tracks) {
        if (!track || track->muted) continue;
        const auto bound = GetBinding(track);
        auto mixer = track->CreateMixer(*this);
        for (int i = 0; i < track->clips.count(); ++i) {
            const auto& clip = track->clips[i];
            auto behaviour = track->CreateBehaviour(clip, *this);
            if (!behaviour) continue;
            auto overlap = [&](const TimelineClip& a, const TimelineClip& b) { return (a.start + a.duration - b.start) * clip.timeScale; };
            if (i > 0) behaviour->blendIn = overlap(track->clips[i - 1], clip);
            if (i + 1 < track->clips.count()) behaviour->blendOut = overlap(clip, track->clips[i + 1]);
            if (mixer) mixer->inputs.Add(behaviour.get());
            graph->Add(std::move(behaviour), bound, clip.start, clip.duration, clip.timeScale);
        }
        if (mixer) graph->Add(std::move(mixer), bound, 0, graph->end, 1);
    }
    std::ranges::stable_sort(graph->edges, {}, [](auto& edge) { return std::pair(edge.time, edge.rank); });
    for (auto& node : graph->nodes) node.behaviour->director = this;

    graph_ = graph;
    if (!std::exchange(listed_, true)) TimelinePass::playing.push_back(this);
    for (auto& node : graph->nodes)
        if (!graph->over) Guarded(graph->name, [&] { node.behaviour->GraphStart(); });
}

void TimelineDirector::Play() {
    if (std::exchange(paused_, false) && graph_) return;
    const auto wanted = asset_;
    const double sent = !graph_ || graph_->jumped ? time_ : 0;
    while (graph_) Stop();
    if (!(asset_ = wanted) || destroyed()) return;
    time(sent > 0 ? sent : initialTime);
    Build();
}

void TimelineDirector::Pause() {
    if (!IsPlaying()) return;
    const auto graph = graph_;
    paused_ = graph->jumped = true;
    graph->PauseAll(time_);
}

void TimelineDirector::Stop() {
    const Ref<TimelineDirector> alive(this);
    const auto graph = std::exchange(graph_, nullptr);  // first: its last hooks may begin the next play
    if (!graph) return;
    paused_ = false;
    graph->over = true;
    graph->PauseAll(std::exchange(time_, 0));
    for (auto& edge : graph->edges)
        if (edge.starts()) Guarded(graph->name, [&] { graph->nodes[edge.node].behaviour->GraphStop(); });
}

void TimelineDirector::Show(FrameInfo info) {
    const auto graph = graph_;
    const double now = time_ = std::min(time_, graph->end);
    const bool holds = wrapMode == WrapMode::Hold;
    if ((info.jumped = graph->jumped)) graph->Jump(now, holds && now >= graph->end);
    graph->PassEdges(now, holds, info);
    graph->Process(now, info);
    if (!graph->over && !holds && info.playback && now >= graph->end && !graph->jumped) Stop();
}

void TimelineDirector::Evaluate() {
    const Ref<TimelineDirector> alive(this);
    if (!graph_ && asset_) {
        paused_ = true;
        Build();
    }
    if (graph_) Show({});
}

void TimelineDirector::Advance(float seconds) {
    if (!graph_) return;
    if (paused_) return graph_->Hold();
    const Ref<TimelineDirector> alive(this);
    if (const double step = seconds * graphSpeed; step > 0 && !graph_->jumped) time_ += step;
    Show({seconds, true});
}

void TimelineDirector::OnEnable() {
    if (playOnAwake) Play();
}

// Tracks may hold this director's object.
void TimelineDirector::OnDestroy() {
    asset(nullptr);
    bindings_.clear();
}

}
