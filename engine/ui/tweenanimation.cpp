#include "engine/ui/tweenanimation.h"
#include "engine/animation/tween-span.h"
#include "engine/core/begins-anew.h"
#include "engine/ui/controls/layout.h"
#include "engine/ui/graphic.h"

DESCRIBE(engine::TweenKind) { VALUES(Move, LocalMove, AnchoredMove, Rotate, LocalRotate, Scale, Color, Fade, Fill, Path, LocalPath) }
DESCRIBE(engine::TweenAnimation, engine::Component) {
    FIELDS(kind, end, color, amount, duration, delay, ease, curve, loops, loopKind, relative, from, unscaled, autoPlay, autoKill,
           onComplete)
    FIELDS(points, pathKind, closed, lookAhead, speedBased, id)
    METHODS(Play, Restart, Pause, Rewind, Kill)
}

namespace engine {

void TweenAnimation::Renew(bool fromStart) {
    if (!newWay_ || (!newWay_() && !newPace_())) return;
    if (fromStart || from) Tweens::Undo(tween);
    else tween.Kill();
    Awake();
}
static List<Ref<TweenAnimation>> fresh;
static const BeginsAnew noneFresh(fresh);
void TweenAnimation::Settle() {
    for (auto& t : std::exchange(fresh, {}))
        if (t && t->tween.playing()) t->Renew(true);
}
static const AtStage beforeItMoves(Stage::Updated, TweenAnimation::Settle), beforeItIsSeen(Stage::LateUpdated, TweenAnimation::Settle);
void TweenAnimation::Awake() {
    auto way = [this] { return std::tuple(kind, end, color, amount, points, relative, from); };
    auto pace = [this] { return std::tuple(duration, delay, speedBased, ease, loops, loopKind, unscaled, autoPlay); };
    newWay_ = [=, made = way()] { return way() != made; };
    newPace_ = [=, made = pace()] { return pace() != made; };
    Ref<Transform> t = transform;
    auto rect = As<RectTransform>(t);
    auto graphic = GetComponent<Graphic>();
    auto group = GetComponent<CanvasGroup>();
    auto sprite = GetComponent<SpriteRenderer>();
    auto image = GetComponent<Image>();
    const bool spins = (kind == TweenKind::Rotate || kind == TweenKind::LocalRotate) &&
                       std::max({std::abs(end.x), std::abs(end.y), std::abs(end.z)}) >= 360;
    const auto turn = spins ? TurnMode::FullTurns : TurnMode::Shortest;
    const Vector3 now = kind == TweenKind::Rotate ? t->eulerAngles() : t->localEulerAngles();
    Vector3 angles = end;
    for (int i = 0; i < 3; ++i)  // what is tilted stays so while it spins, also when it is tilted before it begins
        if (spins && !relative) angles[i] = std::abs(end[i]) < 360 ? DeltaAngle(now[i], end[i]) : end[i] - now[i];
    switch (kind) {
    case TweenKind::Move: tween = Tweens::MoveTo(t, end, duration); break;
    case TweenKind::LocalMove: tween = Tweens::LocalMoveTo(t, end, duration); break;
    case TweenKind::AnchoredMove:
        if (rect) tween = Tweens::AnchoredMoveTo(rect, end, duration);
        break;
    case TweenKind::Rotate: tween = Tweens::RotateTo(t, angles, duration, turn); break;
    case TweenKind::LocalRotate: tween = Tweens::LocalRotateTo(t, angles, duration, turn); break;
    case TweenKind::Scale: tween = Tweens::ScaleTo(t, end, duration); break;
    case TweenKind::Color:
        tween = graphic ? Tweens::ColorTo(graphic, color, duration) : sprite ? Tweens::ColorTo(sprite, color, duration) : Tween();
        break;
    case TweenKind::Fade:
        tween = group     ? Tweens::FadeTo(group, amount, duration)
                : graphic ? Tweens::FadeTo(graphic, amount, duration)
                : sprite  ? Tweens::FadeTo(sprite, amount, duration)
                          : Tween();
        break;
    case TweenKind::Fill:
        if (image) tween = Tweens::FillTo(image, amount, duration);
        break;
    case TweenKind::Path:
    case TweenKind::LocalPath:
        tween = Tweens::PathTo(t, points, duration,
                               {.kind = pathKind, .local = kind == TweenKind::LocalPath, .closed = closed, .lookAhead = lookAhead});
        break;
    }
    if (!tween) return LogWarning(Format("{}: there is nothing here that the tween could move", name()));
    Tweens::MarkOfTemplate(tween);
    tween.SetDelay(delay).SetLoops(loops, loopKind).SetFrom(from).SetUnscaled(unscaled).SetAutoKill(autoKill);
    tween.SetRelative(relative || spins).SetSpeedBased(speedBased).SetId(id);
    if (curve.keys.empty()) tween.SetEase(ease);
    else tween.SetEase(curve);
    tween.OnComplete([self = Ref(this)] { self->onComplete(); });
    if (!autoPlay) tween.Pause();
    fresh.Add(this);
}
void TweenAnimation::Play() {
    const bool underWay = tween.elapsed() > 0;
    if (!underWay || newWay_()) Renew(!underWay);
    tween.Play();
}
void TweenAnimation::Restart() {
    if (newWay_ && !newWay_()) tween.Rewind();  // the same way at another pace, though it has ended
    Renew(true);
    tween.Restart();
    MarkLayout(As<RectTransform>(transform));  // its list may have changed while something else had sent it away
}
void TweenAnimation::Pause() { tween.Pause(); }
void TweenAnimation::Rewind() { tween.Rewind(); }
void TweenAnimation::Kill() { tween.Kill(); }
void TweenAnimation::OnDestroy() { tween.Kill(); }

}
