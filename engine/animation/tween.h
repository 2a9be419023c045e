#pragma once
#include "engine/core/callback.h"
#include "engine/math/math.h"
#include "engine/core/scene.h"

// Values that move by themselves. Every call starts a tween at once, its first step comes in the next tween pass:
//
//     Tweens::MoveTo(ball, goal, 0.5f).SetEase(Ease::OutBack).OnComplete([=] { … });
//     Tweens::Sequence().Append(Tweens::ScaleTo(star, 1.2f, 0.1f)).Append(Tweens::ScaleTo(star, 1, 0.1f));
//
// A tween ends silently with its target. Callbacks outlive the component that made them: capture a Ref, or name the
// method, Callback(this, &Door::OnOpened), never a bare `this`.
namespace engine {

class Material;

enum class Ease : uint8_t {
    Linear,
    InSine,
    OutSine,
    InOutSine,
    InQuad,
    OutQuad,
    InOutQuad,
    InCubic,
    OutCubic,
    InOutCubic,
    InQuart,
    OutQuart,
    InOutQuart,
    InQuint,
    OutQuint,
    InOutQuint,
    InExpo,
    OutExpo,
    InOutExpo,
    InCirc,
    OutCirc,
    InOutCirc,
    InElastic,
    OutElastic,
    InOutElastic,
    InBack,
    OutBack,
    InOutBack,
    InBounce,
    OutBounce,
    InOutBounce,
    InFlash,
};
constexpr Ease DefaultEase = Ease::OutQuad;
constexpr float DefaultOvershoot = 1.70158f;
float Eased(Ease kind, float t, float overshoot = DefaultOvershoot);  // t and the result are shares of the way

enum class LoopKind : uint8_t { Restart, Yoyo, Incremental };     // again; there and back; on from the last end
enum class TurnMode : uint8_t { Shortest, FullTurns, LocalAdd };  // FullTurns: past 360 too; LocalAdd: about its own axes
enum class PathKind : uint8_t { Linear, CatmullRom };

// A handle, passed by value. One that has ended, or names nothing, takes every call and does nothing.
class Tween {
public:
    // Before the first step:
    Tween SetEase(Ease kind, float overshoot = DefaultOvershoot) const;
    Tween SetEase(const Curve& curve) const;                             // its values may leave 0 to 1
    Tween SetDelay(float seconds) const;                                 // the start value is read after it
    Tween SetLoops(int count, LoopKind kind = LoopKind::Restart) const;  // −1: endless; there and back are two
    Tween SetUnscaled(bool on = true) const;                             // in real time, also at time scale 0
    Tween SetRelative(bool on = true) const;                             // the given end is added to the start
    Tween SetFrom(bool on = true) const;                                 // from the given end, where it waits, to where it stood
    Tween SetSpeedBased(bool on = true) const;                           // the given seconds are units a second
    Tween SetFixedStep(bool on = true) const;                            // moves in the physics steps
    Tween SetAutoKill(bool on) const;                                    // off: can be played again after its end
    Tween SetId(const std::string& id) const;                            // many may share one
    Tween SetTarget(const Ref<Object>& target) const;                    // ends with it, and by KillTarget

    // One handler each; the last one set holds.
    Tween OnStart(Callback<void()> f) const;         // after the delay, before the first step
    Tween OnUpdate(Callback<void()> f) const;        // after each step
    Tween OnStepComplete(Callback<void()> f) const;  // at the end of each loop
    Tween OnComplete(Callback<void()> f) const;      // once, at the very end; not when killed
    Tween OnKill(Callback<void()> f) const;          // whenever it goes, complete or not

    void Kill(bool complete = false) const;  // stops where it is
    void Complete() const;                   // jumps to the end; a sequence leaves out the calls on the way
    void Pause() const;
    void Play() const;
    void Restart() const;  // from the start value, delay included
    void Rewind() const;   // back to the start, paused

    bool active() const;  // not ended: running, waiting or paused
    bool playing() const;
    float elapsed() const;    // seconds since the delay, loops included
    float duration() const;   // of one loop
    float timeScale() const;  // of this tween alone
    void timeScale(float scale) const;
    explicit operator bool() const { return active(); }
    bool operator==(const Tween&) const = default;

    struct State;

protected:
    friend struct TweenPass;
    std::shared_ptr<State> state;
};

// Steps one after the other; itself a tween. What it takes in no longer runs on its own.
class TweenSequence : public Tween {
public:
    TweenSequence Append(const Tween& tween) const;
    TweenSequence Join(const Tween& tween) const;  // starts with the one before
    TweenSequence Insert(float at, const Tween& tween) const;
    TweenSequence AppendInterval(float seconds) const;
    TweenSequence AppendCallback(Callback<void()> f) const;
    TweenSequence InsertCallback(float at, Callback<void()> f) const;
};

namespace Tweens {

// Any value of up to four numbers. `get` is read when the tween really starts; `set` is called at every step and a last
// time with exactly `end`. T: float, int, Vector2, Vector3, Vector4, Color.
// With a target it ends with that; one that is missing or gone gives a warning and an ended handle.
struct Numbers {
    double v[4] = {};
    int count = 1;
};
Tween Value(const std::optional<Ref<Object>>& target, std::function<Numbers()> get, std::function<void(const Numbers&)> set, Numbers end,
            float seconds, std::function<void(Numbers& start, Numbers& end)> prepare = {});  // may change both, once the start is known
template<class T> Numbers ToNumbers(const T& v);
template<class T> T FromNumbers(const Numbers& n);
template<class G, class S, class E> Tween Value(G get, S set, E end, float seconds, const std::optional<Ref<Object>>& target = {}) {
    using T = std::common_type_t<std::decay_t<decltype(get())>, E>;  // a fraction goes to 0 or 1 smoothly, too
    return Value(
        target, [get] { return ToNumbers<T>(get()); }, [set](const Numbers& n) { set(FromNumbers<T>(n)); }, ToNumbers<T>(end), seconds);
}

Tween MoveTo(Ref<Transform> t, Vector3 position, float seconds);
Tween MoveX(Ref<Transform> t, float x, float seconds);  // one axis leaves the others to other tweens
Tween MoveY(Ref<Transform> t, float y, float seconds);
Tween MoveZ(Ref<Transform> t, float z, float seconds);
Tween LocalMoveTo(Ref<Transform> t, Vector3 position, float seconds);
Tween LocalMoveX(Ref<Transform> t, float x, float seconds);
Tween LocalMoveY(Ref<Transform> t, float y, float seconds);
Tween LocalMoveZ(Ref<Transform> t, float z, float seconds);
Tween ScaleTo(Ref<Transform> t, Vector3 scale, float seconds);
Tween ScaleTo(Ref<Transform> t, float scale, float seconds);
Tween ScaleX(Ref<Transform> t, float x, float seconds);
Tween ScaleY(Ref<Transform> t, float y, float seconds);
Tween ScaleZ(Ref<Transform> t, float z, float seconds);
Tween RotateTo(Ref<Transform> t, Vector3 euler, float seconds, TurnMode mode = TurnMode::Shortest);
Tween RotateTo(Ref<Transform> t, Quaternion rotation, float seconds);
Tween LocalRotateTo(Ref<Transform> t, Vector3 euler, float seconds, TurnMode mode = TurnMode::Shortest);
Tween LocalRotateTo(Ref<Transform> t, Quaternion rotation, float seconds);
Tween LookAtTo(Ref<Transform> t, Vector3 point, float seconds);
Tween JumpTo(Ref<Transform> t, Vector3 position, float power, int jumps, float seconds);  // arcs that high, ending there
Tween LocalJumpTo(Ref<Transform> t, Vector3 position, float power, int jumps, float seconds);
Tween ShakePosition(Ref<Transform> t, float seconds, Vector3 strength, int vibrato = 10, float randomness = 90, bool fadeOut = true);
Tween ShakeScale(Ref<Transform> t, float seconds, Vector3 strength, int vibrato = 10, float randomness = 90, bool fadeOut = true);
Tween PunchPosition(Ref<Transform> t, Vector3 amount, float seconds, int vibrato = 10, float elasticity = 1);
Tween PunchScale(Ref<Transform> t, Vector3 amount, float seconds, int vibrato = 10, float elasticity = 1);

struct PathOptions {
    PathKind kind = PathKind::Linear;
    int resolution = 10;  // of a curve between two points
    bool local = false, closed = false;
    float lookAhead = -1;                 // from 0: faces the point that share of the way ahead
    Callback<void(int)> onWaypoint = {};  // the index of each point reached
};
Tween PathTo(Ref<Transform> t, const List<Vector3>& points, float seconds, PathOptions options = {});  // at constant speed

// Whatever has the member: sprites, images, texts, materials, canvas groups, cameras.
template<class T> Tween ColorTo(Ref<T> target, Color color, float seconds);
template<class T> Tween FadeTo(Ref<T> target, float alpha, float seconds);
template<class T> Tween FillTo(Ref<T> image, float amount, float seconds);
template<class T> Tween FieldOfViewTo(Ref<T> camera, float degrees, float seconds);
template<class T> Tween OrthoSizeTo(Ref<T> camera, float size, float seconds);
template<class T> Tween AnchoredMoveTo(Ref<T> rect, Vector2 position, float seconds, bool wholeUnits = false);
template<class T> Tween AnchoredMoveX(Ref<T> rect, float x, float seconds);
template<class T> Tween AnchoredMoveY(Ref<T> rect, float y, float seconds);
Tween MaterialTo(Ref<Material> material, const std::string& property, float value, float seconds);
Tween MaterialTo(Ref<Material> material, const std::string& property, Color color, float seconds);
Tween TilingTo(Ref<Material> material, Vector2 tiling, float seconds, const std::string& texture = "_MainTex");

// A call later, killed by its handle. It belongs to no object and lives on when its maker goes.
Tween DelayedCall(float seconds, Callback<void()> f, bool unscaled = false);
TweenSequence Sequence();

void KillTarget(const Ref<Object>& target, bool complete = false);  // also the sequences that hold such a tween
void PauseTarget(const Ref<Object>& target);
void PlayTarget(const Ref<Object>& target);
bool IsTweening(const Ref<Object>& target);
void KillId(const std::string& id, bool complete = false);
void PauseId(const std::string& id);
void PlayId(const std::string& id);
void KillAll(bool complete = false);  // of the whole process, delayed calls too
void PauseAll();
void PlayAll();
int Count();

}
}

#include "engine/animation/tween.inl"
