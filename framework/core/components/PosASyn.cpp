/*
 * Three helpers for scenes and UI. One keeps a list of UI elements that follow things in the world
 * and updates it in each LateUpdate; entries leave by number or when their update reports failure.
 * One moves its object to a point in a routine, one step per frame, and calls back at the end. The
 * last fills reference members of an object from the tree below a transform, using marks that were
 * registered per class beforehand.
 */
#include "framework/core/components/PosASyn.h"
#include "engine/core/engine.h"
#include "framework/core/utility/Utility.h"

DESCRIBE(Dravo::Script::PosASyn, engine::Component) {
    STATICS(instance)
    METHODS(RemoveId)
    OVERLOAD(SyncPosUI, int(const Ref<Transform>&, const Ref<Camera>&, const Ref<Canvas>&, const Ref<RectTransform>&, Vector2))
    OVERLOAD(SyncPosUI, int(const Ref<Transform>&, const Ref<Camera>&, const Ref<Canvas>&, const Ref<RectTransform>&))
}
DESCRIBE(Dravo::Script::SimpleMove, engine::Component) {
    FIELDS(heightCurve)
    STATE(_moveCoroutine)
    METHODS(MoveTo)
    METHOD(Move, [](Ref<Self> self, Vector3 pos, float fTime, const Callback<void()>& callBack) { return std::make_shared<Routine>(self->Move(pos, fTime, callBack)); })
}
DESCRIBE(EmbbedUI) { METHODS(MakeEmbbedUI, EscapePath) }

namespace Dravo::Script {

// ---- elements over things ----------------------------------------------------------------------------------------------------------------

Ref<PosASyn> PosASyn::instance;
// The static reference would otherwise keep the component beyond the engine's stop.
static const AtStage stopped(Stage::Stopped, [] { PosASyn::instance = nullptr; });

void PosASyn::Awake() {
    REPLACEABLE(Awake);
    // The first one stays the instance; a later one just warns, though its own list works all the
    // same.
    if (instance) LogWarning("More than one PosAsyn:" + name() + ":" + instance->name());
    else instance = Ref(this);
}

int PosASyn::SyncPosUI(const Ref<Transform>& go, const Ref<Camera>& goCam, const Ref<Canvas>& cv, const Ref<RectTransform>& tT) {
    REPLACEABLE(SyncPosUI, go, goCam, cv, tT);
    return SyncPosUI(go, goCam, cv, tT, {});
}
int PosASyn::SyncPosUI(const Ref<Transform>& go, const Ref<Camera>& goCam, const Ref<Canvas>& cv, const Ref<RectTransform>& tT, Vector2 offset) {
    REPLACEABLE(SyncPosUI, go, goCam, cv, tT, offset);
    // Shared by all instances of the component and raised before use, so numbers start at 1 and 0
    // is free to mean none.
    static int lastId = 0;
    updates.Add({go, goCam, cv, tT, offset, ++lastId});
    return lastId;
}

void PosASyn::RemoveId(int id) {
    REPLACEABLE(RemoveId, id);
    // An unknown or already removed number changes nothing.
    std::erase_if(updates, [&](auto& u) { return u.id == id; });
}

void PosASyn::LateUpdate() {
    REPLACEABLE(LateUpdate);
    for (int i = updates.count(); i-- > 0;) {                  // backwards, since one may remove itself, and a script others
        // If a script removes several at once, the index may lie past the end: with 5 entries, i =
        // 4 and three removed, 3 and 2 are skipped and the loop goes on at 1.
        if (i >= updates.count()) continue;
        // A copy, since the list may change during the call below. For the same reason the entry
        // is removed by its number and not by i.
        const auto u = updates[i];
        if (!Utility::SyncPosUI(u.go, u.goCam, u.cv, u.tT, u.offset.x, u.offset.y)) RemoveId(u.id);
    }
}

// ---- a move to a point -------------------------------------------------------------------------------------------------------------------

void SimpleMove::MoveTo(Vector3 pos, float fTime, const Callback<void()>& callBack) {
    REPLACEABLE(MoveTo, pos, fTime, callBack);
    // A stopped move doesn't reach its end, so its callback isn't called.
    if (_moveCoroutine) StopRoutine(_moveCoroutine);
    _moveCoroutine = StartRoutine(Move(pos, fTime, callBack));
}

Routine SimpleMove::Move(Vector3 pos, float fTime, Callback<void()> callBack) {
    const double began = Time::realTime();
    const Vector3 start = transform->position();
    for (;;) {
        // Subtracted as double and narrowed afterwards, since a float of a long running clock
        // would lose the small steps.
        const float elapsed = float(Time::realTime() - began);
        // A time of zero or less gives k = 1: the first pass sets the target, leaves the loop and
        // calls back without waiting for a frame. Otherwise, with fTime = 2 and 0.5 seconds gone,
        // k is 0.25, and a way from x = 0 to x = 10 stands at 2.5.
        const float k = fTime > 0 ? Clamp01(elapsed / fTime) : 1;
        const Vector3 now = start + (pos - start) * k;
        pos.y = heightCurve.Evaluate(elapsed) + start.y;       // from the second step on the curve gives the height
        transform->position(now);
        // Tested after the position is set, so the step with k = 1 is still carried out.
        if (elapsed >= fTime) break;
        co_await NextFrame();
    }
    callBack.Try();
}

}

// ---- marked members ------------------------------------------------------------------------------------------------------------------------

using namespace engine;

static std::map<const Class*, List<EmbbedUI::Mark>>& Marks() {
    // Marks are registered by static objects, whose order across source files isn't fixed. A
    // static inside the function exists as soon as the first of them asks for it.
    static std::map<const Class*, List<EmbbedUI::Mark>> marks;
    return marks;
}
// A second registration for the same class replaces the first.
EmbbedUI::EmbbedUI(const Class& c, List<Mark> members) { Marks()[&c] = std::move(members); }

std::string EmbbedUI::EscapePath(const std::string& name) {
    REPLACEABLE_STATIC(EscapePath, name);
    const size_t last = name.rfind('_');
    // Without an underscore the whole name is the path. As each remaining underscore becomes a
    // slash, "Item_1_btn" looks for "Item/1"; an object whose own name has an underscore needs an
    // explicit key.
    if (last == name.npos) return name;
    std::string path = name.substr(0, last);
    std::replace(path.begin(), path.end(), '_', '/');
    return path;
}

static Ref<Transform> FindBelow(const Ref<Transform>& at, const std::string& path) {         // the first hit in the order of the tree
    // The path is tried from this node before its children, so "Title/Icon" may begin at any depth
    // below the parent.
    if (auto found = at->Find(path)) return found;
    for (auto& child : at->children()) if (auto found = FindBelow(child, path)) return found;
    return {};
}

void EmbbedUI::MakeEmbbedUI(const Ref<Object>& c, const Ref<Transform>& parent) {
    REPLACEABLE_STATIC(MakeEmbbedUI, c, parent);
    if (!c || !parent) return;
    // Goes up through the base classes, so members marked for a base are filled in derived objects
    // too.
    for (auto* k = &c->type(); k; k = k->base) {
        auto marks = Marks().find(k);
        if (marks == Marks().end()) continue;
        for (auto& mark : marks->second) {
            auto* field = k->FindField(mark.member);
            // The cast further down writes straight into the object's memory, so anything but a
            // plain reference has to be refused before it. The throw also ends the filling of the
            // remaining marks.
            if (!field || field->get || field->type->kind != Kind::Object) throw Error(Format("{}.{} can't be marked: it is no reference", k->name, mark.member));
            const auto path = mark.key.empty() ? EscapePath(mark.member) : mark.key;
            auto found = FindBelow(parent, path);
            if (!found) {
                LogWarning(Format("object not found,from:{} typeName:{}, goName:{},fielinfo:{}", parent->name(), field->type->cls->name, path, mark.member));
                // The member keeps the value it had, and the other marks are still filled.
                continue;
            }
            auto& member = *static_cast<Ref<Object>*>(field->Address(c.get()));
            if (field->type->cls == &classOf<SceneObject>) member = found->object;
            else member = found->object->GetComponent(*field->type->cls);
        }
    }
}
