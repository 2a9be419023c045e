#include "framework/main/components/PosASyn.h"
#include "engine/core/begins-anew.h"
#include "framework/core/Routines.h"
#include "framework/main/utility/Utility.h"

DESCRIBE(Dravo::Script::PosASyn::SyncInfo) { FIELDS(go, goCam, cv, tT, offset, id) }
DESCRIBE(Dravo::Script::PosASyn, engine::Component) {
    STATICS(instance)
    STATE(updates)
    METHODS(RemoveId)
    OVERLOAD(SyncPosUI, int(const Ref<Transform>&, const Ref<Camera>&, const Ref<Canvas>&, const Ref<RectTransform>&, Vector2))
    OVERLOAD(SyncPosUI, int(const Ref<Transform>&, const Ref<Camera>&, const Ref<Canvas>&, const Ref<RectTransform>&))
}
DESCRIBE(Dravo::Script::SimpleMove, engine::Component) {
    FIELDS(heightCurve)
    STATE(_moveCoroutine)
    METHODS(MoveTo)
    ROUTINES(Move)
}

namespace Dravo::Script {

// ---- elements over things -----------------------------------------------------------------------------------------------------------

Ref<PosASyn> PosASyn::instance;
static const BeginsAnew thePlaces(PosASyn::instance);

void PosASyn::Awake() {
    REPLACEABLE(Awake);
    if (instance) LogWarning("More than one PosAsyn:" + name() + ":" + instance->name());
    else instance = Ref(this);
}

int PosASyn::SyncPosUI(const Ref<Transform>& go, const Ref<Camera>& goCam, const Ref<Canvas>& cv, const Ref<RectTransform>& tT) {
    REPLACEABLE(SyncPosUI, go, goCam, cv, tT);
    return SyncPosUI(go, goCam, cv, tT, {});
}
int PosASyn::SyncPosUI(const Ref<Transform>& go, const Ref<Camera>& goCam, const Ref<Canvas>& cv, const Ref<RectTransform>& tT,
                       Vector2 offset) {
    REPLACEABLE(SyncPosUI, go, goCam, cv, tT, offset);
    static int lastId = 0;
    updates.Add(std::make_shared<SyncInfo>(SyncInfo{go, goCam, cv, tT, offset, ++lastId}));
    return lastId;
}

void PosASyn::RemoveId(int id) {
    REPLACEABLE(RemoveId, id);
    std::erase_if(updates, [&](auto& u) { return u->id == id; });
}

void PosASyn::LateUpdate() {
    REPLACEABLE(LateUpdate);
    for (int i = updates.count(); i-- > 0;) {  // backwards, since one may remove itself, and a script others
        if (i >= updates.count()) continue;
        const auto u = *updates[i];
        if (!Utility::SyncPosUI(u.go, u.goCam, u.cv, u.tT, u.offset.x, u.offset.y)) RemoveId(u.id);
    }
}

// ---- a move to a point --------------------------------------------------------------------------------------------------------------

void SimpleMove::MoveTo(Vector3 pos, float fTime, const Callback<void()>& callBack) {
    REPLACEABLE(MoveTo, pos, fTime, callBack);
    if (_moveCoroutine) StopRoutine(_moveCoroutine);
    auto move = StartRoutine(Move(pos, fTime, callBack));
    if (Running(move)) _moveCoroutine = move;  // else it is over, and its callback may have begun another
}

Routine SimpleMove::Move(Vector3 pos, float fTime, Callback<void()> callBack) {
    REPLACEABLE_ROUTINE(Move, pos, fTime, callBack);
    const auto clock = mark().guests() ? Time::playTime : Time::realTime;  // a mini-game's own stands in its pause
    const double began = clock();
    const Vector3 start = transform->position();
    for (;;) {
        const float elapsed = float(clock() - began);
        const float k = fTime > 0 ? Clamp01(elapsed / fTime) : 1;
        const Vector3 now = start + (pos - start) * k;
        pos.y = heightCurve.Evaluate(elapsed) + start.y;  // from the second step on the curve gives the height
        transform->position(now);
        if (elapsed >= fTime) break;
        co_await NextFrame();
    }
    callBack.Try();
}

}
