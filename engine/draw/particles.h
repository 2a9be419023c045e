#pragma once
#include "engine/draw/renderer.h"
#include "engine/math/gradient.h"

namespace engine {

class Sprite;

enum class StopAction { None, Disable, Destroy, Callback };

// An effect: a clock that rules read, and a simple look that follows from the clock alone. Nothing is simulated unless it is drawn.
class ParticleSystem : public Renderer {
public:
    float duration = 5;
    bool loop = true, playOnAwake = true, useUnscaledTime = false;
    float startDelay = 0, simulationSpeed = 1;
    float startLifetime = 5, startLifetimeMin = -1;  // a range when the second isn't negative
    StopAction stopAction = StopAction::None;        // once, when emission is over and no particle lives, children included

    bool emission() const { return emission_; }
    void emission(bool v);  // off: living particles finish
    // With the second, what is born stays behind; else it comes along.
    float rateOverTime = 10, rateOverDistance = 0;
    int burst = 0;                                                  // at the start of each round
    float startSpeed = 5, startSize = 1, gravity = 0, spread = 25;  // spread: half angle of the cone in degrees, 180: everywhere
    Vector3 shapeRotation;
    float shapeRadius = 0;
    Color startColor, startColor2 = Color::clear;  // random between the two, unless the second is clear
    Gradient startGradient;                        // with keys: random along it instead
    Gradient colorOverLifetime;
    Ref<Sprite> sprite;  // of each particle; none: the material's texture, or a soft dot
    float growth = 1;    // its size at the end of its life, in start sizes
    float drag = 0;      // how fast its start speed dies away, a second
    float spin = 0;      // at most, in degrees a second

    void Play(bool withChildren = true);  // starts, or goes on after a pause
    void Pause(bool withChildren = true);
    void Stop(bool withChildren = true);  // living particles finish
    void Clear(bool withChildren = true);
    void Simulate(float time, bool withChildren = true, bool restart = true, bool fixedStep = true);

    bool isPlaying() const { return state_ == State::Playing; }
    bool isPaused() const { return state_ == State::Paused; }
    bool isStopped() const { return state_ == State::Stopped; }
    bool isEmitting() const;
    bool IsAlive(bool withChildren = true) const;  // emitting, or particles left
    double time() const { return time_; }
    void time(double t);
    int particleCount() const;

    void Advance(float seconds);  // once a frame, after all updates
    void TellWhatIsHit(float seconds) const;
    void OnEnable() override;  // activation starts it anew
    void OnDisable() override;
    Bounds localBounds() const override;
    void Draw(DrawList&) override;

private:
    struct Particle {
        float age, life;
        uint32_t seed;
        Vector3 behind;  // from here to where it was born, if it stays there
    };
    struct Flight;
    template<class F> void EachParticle(F f) const;  // those that live now
    double EmissionEnd() const;
    enum class State : uint8_t { Stopped, Playing, Paused };
    State state_ = State::Stopped;
    void Begin();  // at 0, without particles
    bool byHand_ = false, reported_ = true, emission_ = true;
    uint32_t chance_ = 0;                       // of this play
    double time_ = 0;                           // since the start of play
    double stopped_ = Infinity, cleared_ = -1;  // when that was, on the same clock
    struct Span {
        double from, to;
        bool Holds(double t) const { return t >= from && t < to; }
    };
    List<Span> silences_;  // when emission was off
    struct Pace {
        double since, born;  // on the clock after the delay; how many by then
        float rate;
        std::optional<Vector3> place;  // at first, if its particles stay behind
        Vector3 speed;
    };
    List<Pace> paces_;            // at least one once it has begun
    std::optional<Vector3> was_;  // a frame ago
    void KeepPace(float seconds);
};

}
