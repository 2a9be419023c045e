#pragma once
#include "engine/animation/tween.h"

namespace engine {

enum class TweenKind : uint8_t { Move, LocalMove, AnchoredMove, Rotate, LocalRotate, Scale, Color, Fade, Fill, Path, LocalPath };

// A tween set up in a template: {"TweenAnimation": {"kind": "Scale", "end": [1.2, 1.2, 1.2], "duration": 0.3, "loops": 2, "loopKind":
// "Yoyo"}}
class TweenAnimation : public Component {
public:
    TweenKind kind = TweenKind::LocalMove;
    Vector3 end;
    Color color;
    float amount = 0;      // alpha or fill
    List<Vector3> points;  // of a path, which begins where the object stands
    PathKind pathKind = PathKind::Linear;
    bool closed = false;
    float lookAhead = -1;  // from 0: it faces along the path
    float duration = 1, delay = 0;
    bool speedBased = false;  // `duration` is units a second
    std::string id;
    Ease ease = DefaultEase;
    Curve curve;  // used when it has keys
    int loops = 1;
    LoopKind loopKind = LoopKind::Restart;
    bool relative = false, from = false;  // from: runs from `end` to where it stands
    bool unscaled = false, autoPlay = true, autoKill = false;
    Event<> onComplete;

    Tween tween;  // the running one; once it moves, another way set above counts from the next Play on, another pace from Restart on

    void Play();     // on from where it stopped; ended: nothing
    void Restart();  // from the start value
    void Pause();
    void Rewind();
    void Kill();
    static void Settle();  // those that were just made begin with what code has set since

    void Awake() override;
    void OnDestroy() override;

private:
    void Renew(bool fromStart);
    std::function<bool()> newWay_, newPace_;  // whether they have changed since the tween was made
};

}
