#include "framework/main/utility/EngineObjectExtention.h"
#include "engine/core/engine.h"
#include "framework/assets/pools/GameObjectPool.h"
#include "framework/ui/render/OutlineTextMeshWrapper.h"

DESCRIBE(Dravo::Script::EngineObjectExtention) {
    METHODS(IsNull, AddIntervalListener, RemoveIntervalListener, GetWorldCornersEx, SetActiveEx, FindEx, RemoveAllListeners,
            RemoveListenersEx, SetGray, SetOutlineShadowColor)
    METHOD(RemoveAllListeners, [](const Value&) {})  // anything but an event has none
    OVERLOAD(SetActive, void(const Ref<Object>&, bool))
    OVERLOAD(SetActive, void(const Ref<Object>&, int))
    OVERLOAD(SetActive, void(const Ref<Object>&))
}

namespace Dravo::Script {
using Base::GameObjectPool;

namespace {

struct Interval {
    EngineObjectExtention::Action action, wrapper;
    LuaEvent click;
    std::shared_ptr<double> lastInvoke;
};
std::vector<Interval> map;  // the installed ones
Ref<Material> grayMaterial;
constexpr double never = -4;  // when an action counts as last called at first
const AtStage stopping(Stage::Stopping, [] {
    map.clear();
    grayMaterial = nullptr;
});

bool Listens(const Interval& i) {
    const auto* event = i.click.dying() ? nullptr : i.click.handlers();
    return event && std::ranges::any_of(event->handlers, [&](auto& h) { return h.target == i.wrapper.target; });
}

auto FindInterval(const EngineObjectExtention::Action& action) {
    return std::find_if(map.begin(), map.end(), [&](auto& i) { return i.action == action; });
}

}

bool EngineObjectExtention::IsNull(const Ref<Object>& o) {
    REPLACEABLE_STATIC(IsNull, o);
    return !o;
}

void EngineObjectExtention::AddIntervalListener(const LuaEvent& self, const Action& action, float interval) {
    REPLACEABLE_STATIC(AddIntervalListener, self, action, interval);
    Event<>* click = self.As<>();
    if (!click || !action) throw Error("AddIntervalListener needs an event and an action");
    // A panel that was opened again brings a new button, and a row of a list has taken its listeners away, perhaps in their own call.
    std::erase_if(map, [&](auto& i) { return i.wrapper.target.use_count() == 1 || (i.action == action && !Listens(i)); });
    if (auto installed = FindInterval(action); installed != map.end()) {
        *installed->lastInvoke = never;
        throw Error("AddIntervalListener: this action is installed already");
    }
    auto last = std::make_shared<double>(never);
    Action wrapper = [=] {
        if (Time::realTime() - *last < interval) return;
        *last = Time::realTime();
        action();
    };
    map.push_back({action, wrapper, self, last});
    click->Add(wrapper);
}

void EngineObjectExtention::RemoveIntervalListener(const LuaEvent& self, const Action& action) {
    REPLACEABLE_STATIC(RemoveIntervalListener, self, action);
    auto found = FindInterval(action);
    if (found == map.end()) {
        GameObjectPool::PrintError("Remove listener that hasn't added");
        return;
    }
    if (auto* click = self.As<>()) click->Remove(found->wrapper);
    map.erase(found);
}

List<Vector3> EngineObjectExtention::GetWorldCornersEx(const Ref<RectTransform>& self, bool newbuff) {
    REPLACEABLE_STATIC(GetWorldCornersEx, self, newbuff);
    List<Vector3> corners;
    self->WorldCorners(corners);
    return corners;
}

void EngineObjectExtention::SetActive(const Ref<Object>& self, bool active) {
    REPLACEABLE_STATIC(SetActive, self, active);
    if (auto component = As<Component>(self)) SetActiveEx(component->object, active);
}
void EngineObjectExtention::SetActive(const Ref<Object>& self, int someVal) {
    REPLACEABLE_STATIC(SetActive, self, someVal);
    SetActive(self, true);
}
void EngineObjectExtention::SetActive(const Ref<Object>& self) {
    REPLACEABLE_STATIC(SetActive, self);
    SetActive(self, false);
}
void EngineObjectExtention::SetActiveEx(const Ref<SceneObject>& go, bool b) {
    REPLACEABLE_STATIC(SetActiveEx, go, b);
    if (go->activeSelf() != b) go->SetActive(b);
}

Ref<Transform> EngineObjectExtention::FindEx(const Ref<Transform>& go, const std::string& path) {
    REPLACEABLE_STATIC(FindEx, go, path);
    if (!go) return {};
    GameObjectPool::PrintLog("Find:" + go->name() + "->" + path);
    return go->Find(path);
}

void EngineObjectExtention::RemoveAllListeners(const LuaEvent& self) {
    REPLACEABLE_STATIC(RemoveAllListeners, self);
    if (auto* event = self.handlers()) std::erase_if(event->handlers, [](const AnyCallback& h) { return !h.target->wired(); });
}

void EngineObjectExtention::RemoveListenersEx(const LuaEvent& go, const Action& action) {
    REPLACEABLE_STATIC(RemoveListenersEx, go, action);
    if (!go || !action)
        GameObjectPool::PrintError(Format("RemoveListenersEx ERROR  go{},action:{}", go ? "an event" : "", action ? "a function" : ""));
    else if (auto* event = go.As<>()) event->Remove(action);
}

void EngineObjectExtention::SetGray(const Ref<Image>& self, bool val) {
    REPLACEABLE_STATIC(SetGray, self, val);
    if (!grayMaterial) {
        auto shader = Render::ShaderCollectionWarmUp::Find("Unlit/Gray");
        if (!shader) return;
        grayMaterial = Material::Create(shader);
    }
    self->material(val ? grayMaterial : nullptr);
}

void EngineObjectExtention::SetOutlineShadowColor(const Ref<Text>& self, Color outlineColor, Color shadowColor) {
    REPLACEABLE_STATIC(SetOutlineShadowColor, self, outlineColor, shadowColor);
    if (auto outline = self->GetComponent<Outline>()) outline->effectColor(outlineColor);
    if (auto shadow = self->GetComponent<Shadow>()) shadow->effectColor(shadowColor);  // an outline is a shadow too
}

}
