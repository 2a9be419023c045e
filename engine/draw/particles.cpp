#include "engine/draw/particles.h"
#include "engine/core/players.h"
#include "engine/draw/output/draw-list.h"
#include "engine/draw/sprite.h"
#include "engine/math/random-aside.h"
#include "engine/math/usable.h"
#include "engine/physics/physics.h"

namespace engine {

DESCRIBE(StopAction) { VALUES(None, Disable, Destroy, Callback) }
DESCRIBE(ParticleSystem, Renderer) {
    FIELDS(duration, loop, playOnAwake, useUnscaledTime, startDelay, simulationSpeed, startLifetime, startLifetimeMin, stopAction)
    PROPERTIES(emission)
    FIELDS(rateOverTime, rateOverDistance, burst, startSpeed, startSize, gravity, spread, shapeRotation, shapeRadius)
    FIELDS(startColor, startColor2, startGradient, colorOverLifetime, sprite, growth, drag, spin)
    VIEWS(isPlaying, isPaused, isStopped, isEmitting, time, particleCount)
    METHODS(Play, Pause, Stop, Clear, Simulate, IsAlive)
}

static Players<ParticleSystem> systems;

void ParticleSystem::OnEnable() {
    Renderer::OnEnable();
    systems.Add(this);
    if (isPlaying()) return;  // since the Awake of another
    byHand_ = false;
    state_ = State::Stopped;
    reported_ = true;
    time_ = 0;
    stopped_ = 0;
    if (playOnAwake) Play(false);
}
void ParticleSystem::OnDisable() {
    Renderer::OnDisable();
    systems.Remove(this);
    state_ = State::Stopped;
    stopped_ = time_;
    cleared_ = time_;
}

template<class F> static void WithChildren(const ParticleSystem& self, bool withChildren, F f) {
    if (!withChildren) return f(const_cast<ParticleSystem&>(self));
    for (auto& s : self.GetComponentsInChildren<ParticleSystem>()) f(*s);
}

void ParticleSystem::Begin() {
    chance_ = Random::Aside();
    time_ = 0;
    cleared_ = -1;
    silences_.clear();
    if (!emission_) silences_ = {{0, Infinity}};
    paces_.clear();
    KeepPace(0);
    was_.reset();  // it may be put in its place only now
}

// The rate for the next seconds. Whoever is born already stays when it changes.
void ParticleSystem::KeepPace(float seconds) {
    float rate = rateOverTime;
    Vector3 speed;
    std::optional<Vector3> place;
    if (rateOverDistance > 0) {
        const Vector3 here = transform->position(), way = here - std::exchange(was_, here).value_or(here);
        if (way.length() < 100 * seconds) speed = way / seconds;  // else it has been put there
        rate += rateOverDistance * speed.length();
        place = here - speed * seconds;
    } else was_.reset();
    if (!(rate > 0 && rate <= LargestUsable)) rate = 0;
    if (!paces_.empty() && paces_.Last().rate == rate && paces_.Last().place == place) return;
    const double now = std::max(time_ - startDelay, 0.), seen = now - std::max(startLifetime, startLifetimeMin);
    std::erase_if(paces_, [&](auto& p) { return p.since >= now; });  // the clock has been set back
    while (paces_.count() > 1 && paces_[1].since < seen) paces_.RemoveAt(0);
    const Pace last = paces_.empty() ? Pace() : paces_.Last();
    paces_.push_back({now, last.born + (now - last.since) * last.rate, rate, place, speed});
}

void ParticleSystem::Play(bool withChildren) {
    WithChildren(*this, withChildren, [](ParticleSystem& s) {
        if (!s.activeAndEnabled()) return;
        if (s.isStopped() || !s.IsAlive(false)) s.Begin();
        else if (s.isPlaying()) return;
        s.state_ = State::Playing;
        s.byHand_ = s.reported_ = false;
        s.stopped_ = Infinity;
    });
}
void ParticleSystem::Pause(bool withChildren) {
    WithChildren(*this, withChildren, [](ParticleSystem& s) {
        if (s.state_ == State::Playing) s.state_ = State::Paused;
    });
}
void ParticleSystem::Stop(bool withChildren) {
    WithChildren(*this, withChildren, [](ParticleSystem& s) {
        if (s.state_ != State::Stopped) {
            s.state_ = State::Stopped;
            s.stopped_ = s.time_;
        }
    });
}
void ParticleSystem::Clear(bool withChildren) {
    WithChildren(*this, withChildren, [](ParticleSystem& s) { s.cleared_ = s.time_; });
}
void ParticleSystem::Simulate(float time, bool withChildren, bool restart, bool) {
    WithChildren(*this, withChildren, [&](ParticleSystem& s) {
        if (restart || s.state_ == State::Stopped) {
            s.Begin();
            s.stopped_ = Infinity;
        }
        s.KeepPace(0);
        s.time(s.time_ + time * s.simulationSpeed);
        s.state_ = State::Paused;
        s.byHand_ = true;
        s.reported_ = false;
    });
}

void ParticleSystem::time(double t) {
    if (Usable("a particle system's time", t)) time_ = t;
}

void ParticleSystem::emission(bool v) {
    if (v == std::exchange(emission_, v)) return;
    if (v) silences_.Last().to = time_;
    else {
        std::erase_if(silences_, [&](Span s) { return s.to < time_ - std::max(startLifetime, startLifetimeMin); });  // no longer seen
        silences_.push_back({time_, Infinity});
    }
}

// Nothing is born at the very end: it would be the next round's.
double ParticleSystem::EmissionEnd() const {
    return std::min<double>(stopped_, loop ? Infinity : double(startDelay) + duration - Time::Nearly);
}
bool ParticleSystem::isEmitting() const { return state_ != State::Stopped && time_ < EmissionEnd(); }

static uint32_t Mix(uint32_t v) {
    v = (v ^ v >> 16) * 0x7feb352d;
    v = (v ^ v >> 15) * 0x846ca68b;
    return v ^ v >> 16;
}
static float Part(uint32_t& seed) { return float((seed = Mix(seed + 0x9e3779b9)) >> 8) / float(1 << 24); }  // [0, 1)

// Nothing is kept of a particle: when and how each was born follows from its number.
template<class F> void ParticleSystem::EachParticle(F f) const {
    const double longest = std::max(startLifetime, startLifetimeMin), last = std::min(time_, EmissionEnd());
    const Vector3 here = transform->position();
    auto Born = [&](double at, uint32_t number) {
        if (at < cleared_ || std::ranges::any_of(silences_, [&](Span s) { return s.Holds(at); })) return;
        Particle p{float(time_ - at), startLifetime, Mix(chance_ * 7919 + number)};
        if (startLifetimeMin >= 0) p.life = LerpUnclamped(startLifetimeMin, startLifetime, Part(p.seed));
        if (p.age >= p.life) return;
        auto pace = std::ranges::upper_bound(paces_, at - startDelay, {}, &Pace::since);
        if (pace != paces_.begin() && (--pace)->place) p.behind = *pace->place + pace->speed * float(at - startDelay - pace->since) - here;
        f(p);
    };
    const double from = std::max({time_ - longest - startDelay, cleared_ - startDelay, 0.});  // older ones are gone
    if (!Within(LargestUsable, float(from))) return;
    int left = 100'000;  // whatever the settings ask for
    for (auto& p : paces_) {
        const double end = &p == &paces_.back() ? last : std::min(last, startDelay + (&p + 1)->since);
        if (p.rate > 0)
            for (auto i = int64_t(std::ceil(p.born + std::max(from - p.since, 0.) * p.rate)); left > 0; ++i, --left) {
                const double at = startDelay + p.since + (double(i) - p.born) / p.rate;
                if (at >= end) break;
                Born(at, uint32_t(i));
            }
    }
    if (burst > 0 && duration > 0)
        for (int64_t round = int64_t(from / duration); startDelay + double(round) * duration < last && left > 0; ++round)
            for (int i = 0; i < burst && left-- > 0; ++i)
                Born(startDelay + double(round) * duration, uint32_t(round * burst + i) ^ 0x80000000);
}

int ParticleSystem::particleCount() const {
    int count = 0;
    EachParticle([&](const Particle&) { ++count; });
    return count;
}

bool ParticleSystem::IsAlive(bool withChildren) const {
    bool alive = false;
    WithChildren(*this, withChildren, [&](ParticleSystem& s) { alive = alive || s.isEmitting() || s.particleCount(); });
    return alive;
}

void ParticleSystem::Advance(float seconds) {
    if (state_ == State::Paused || byHand_ || reported_) return;
    KeepPace(seconds * simulationSpeed);
    time(time_ + seconds * simulationSpeed);
    if (IsAlive(false)) return;
    state_ = State::Stopped;
    if (IsAlive(true)) return;  // its end waits for the children's
    reported_ = true;
    if (stopAction == StopAction::Disable) object->SetActive(false);
    else if (stopAction == StopAction::Destroy) Destroy(object);
    else if (stopAction == StopAction::Callback)
        for (auto& c : List<Ref<Component>>(object->components()))
            if (c && c->Has(Hook::OnParticlesStopped)) Guarded(c->name(), [&] { c->OnParticlesStopped(); });
}

// Where its particles fly: out of the shape's disc into a cone about +z; half an angle of 180 means everywhere.
struct ParticleSystem::Flight {
    explicit Flight(const ParticleSystem& s) : of(s), place(s.transform->localToWorld()), turn(Quaternion::Euler(s.shapeRotation)) {}
    const ParticleSystem& of;
    const Matrix4& place;
    const Quaternion turn;

    Vector3 At(float age, uint32_t& seed) const {
        float around = Part(seed) * 2 * Pi, away = std::sqrt(Part(seed)), z = std::cos(of.spread * DegToRad);
        z = 1 - (1 - z) * away * away;
        float r = std::sqrt(std::max(0.f, 1 - z * z));
        Vector3 out{std::cos(around), std::sin(around), 0}, way{out.x * r, out.y * r, z};
        float flown = of.drag > 0 ? (1 - std::exp(-of.drag * age)) / of.drag : age;
        Vector3 center = place.MultiplyPoint3x4(turn * (out * (away * of.shapeRadius) + way * (of.startSpeed * flown)));
        center.y -= of.gravity * 4.9f * age * age;
        return center;
    }
};

// What its particles have come through in these seconds: each thing once, and whether there was a trigger.
void ParticleSystem::TellWhatIsHit(float seconds) const {
    if (state_ != State::Playing) return;
    List<Ref<SceneObject>> hit;
    bool triggered = false;
    const Flight flight(*this);
    EachParticle([&](Particle p) {
        uint32_t seed = p.seed;
        const Vector3 from = flight.At(std::max(p.age - seconds, 0.f), seed), way = flight.At(p.age, p.seed) - from;
        for (auto& met : Physics::RaycastAll(from + p.behind, way, way.length(), Physics::DefaultMask, Triggers::Hit))
            if (met.collider->isTrigger()) triggered = true;
            else if (!hit.Contains(met.collider->object)) hit.push_back(met.collider->object);
    });
    for (auto& other : hit) object->Tell(Hook::OnParticleCollision, [&](Component& c) { c.OnParticleCollision(other); });
    if (triggered) object->Tell(Hook::OnParticleTrigger, [](Component& c) { c.OnParticleTrigger(); });
}

static const AtStage advance(Stage::Particles, [] {
    auto Seconds = [](const ParticleSystem& s) { return s.useUnscaledTime ? Time::unscaledFrameTime() : Time::frameTime(); };
    systems.Each([&](auto& s) { s.Advance(Seconds(s)); });
    List<Ref<ParticleSystem>> heard;
    for (Hook hook : {Hook::OnParticleCollision, Hook::OnParticleTrigger})
        for (auto& c : Listeners(hook))
            if (auto s = c->GetComponent<ParticleSystem>(); s && !heard.Contains(s)) heard.push_back(s);
    for (auto& s : heard)
        if (s && s->activeAndEnabled() && !s->rests()) s->TellWhatIsHit(Seconds(*s) * s->simulationSpeed);
});

// ---- the look ------------------------------------------------------------------------------------------------------------------

Bounds ParticleSystem::localBounds() const {
    float life = std::max(startLifetime, startLifetimeMin), trail = 0;
    for (auto& p : paces_)
        if (p.place) trail = std::max(trail, Vector3::Distance(*p.place, transform->position()));
    trail /= std::max(std::fabs(transform->worldScale().x), 0.01f);
    Bounds b;
    b.size =
        Vector3::one * 2 *
        (trail + shapeRadius + startSize * std::max(growth, 1.f) + std::fabs(startSpeed) * life + std::fabs(gravity) * 4.9f * life * life);
    return b;
}

static Ref<Texture> SoftDot() {
    static Ref<Texture> dot;
    if (dot) return dot;
    dot = Texture::Create(64, 64);
    for (int y = 0; y < 64; ++y)
        for (int x = 0; x < 64; ++x) dot->SetPixel(x, y, {1, 1, 1, SmoothStep(1, 0, std::hypot(x - 31.5f, y - 31.5f) / 31.5f)});
    return dot;
}

void ParticleSystem::Draw(DrawList& list) {
    List<CanvasVertex> vertices;
    List<uint32_t> triangles;
    const Flight flight(*this);
    float scale = transform->worldScale().x;
    Rect uv = sprite ? sprite->outerUV() : Rect{0, 0, 1, 1};
    const Vector2 cut = sprite ? sprite->rect.size() : Vector2::one, sides = cut / std::max({cut.x, cut.y, 1e-6f});
    EachParticle([&](Particle p) {
        const Vector3 center = flight.At(p.age, p.seed) + p.behind;
        Color c = startColor;
        if (!startGradient.colorKeys.empty()) c = startGradient.Evaluate(Part(p.seed));
        else if (startColor2 != Color::clear) c = Color::Lerp(startColor, startColor2, Part(p.seed));
        c = c * colorOverLifetime.Evaluate(p.age / p.life);
        float half = startSize * scale * Lerp(1.f, growth, p.age / p.life) / 2,
              angle = (Part(p.seed) * 2 - 1) * spin * (p.age + 1) * DegToRad;
        Vector2 turned = Vector2(std::cos(angle), std::sin(angle)) * half;
        Vector3 right = (list.right * turned.x + list.up * turned.y) * sides.x, up = (list.up * turned.x - list.right * turned.y) * sides.y;
        uint32_t v = uint32_t(vertices.size());
        vertices.AddRange({{center - right - up, {uv.x, uv.y}, c},
                           {center - right + up, {uv.x, uv.yMax()}, c},
                           {center + right + up, {uv.xMax(), uv.yMax()}, c},
                           {center + right - up, {uv.xMax(), uv.y}, c}});
        triangles.AddRange({v, v + 1, v + 2, v, v + 2, v + 3});
    });
    auto m = sharedMaterial();
    list.Add(*this, vertices, triangles, sprite ? sprite->texture : m && m->mainTexture() ? nullptr : SoftDot(), "Particle");
}

}
