#include "framework/core/utility/EngineObjectExtention.h"
#include "engine/core/engine.h"
#include "framework/util/pools/GameObjectPool.h"

DESCRIBE(Dravo::Script::EngineObjectExtention) {
    METHODS(IsNull, AddIntervalListener, RemoveIntervalListener, GetWorldCornersEx, SetActiveEx, FindEx, RemoveAllListeners, RemoveListenersEx, SetGray,
            SetOutlineShadowColor)
    OVERLOAD(SetActive, void(const Ref<Object>&, bool))
    OVERLOAD(SetActive, void(const Ref<Object>&, int))
    OVERLOAD(SetActive, void(const Ref<Object>&))
}

namespace Dravo::Script {
using Base::GameObjectPool;

namespace {

struct Interval {
    EngineObjectExtention::Action action, wrapper;
    Ref<Button> button;
    std::shared_ptr<double> lastInvoke;
};
std::vector<Interval> map;                                     // the installed ones
Ref<Material> grayMaterial;
const AtStage stopping(Stage::Stopping, [] { map.clear(), grayMaterial = nullptr; });

auto FindInterval(const EngineObjectExtention::Action& action) {
    return std::find_if(map.begin(), map.end(), [&](auto& i) { return i.action == action; });
}

}

bool EngineObjectExtention::IsNull(const Ref<Object>& o) {
    REPLACEABLE_STATIC(IsNull, o);
    return !o;
}

void EngineObjectExtention::AddIntervalListener(const Ref<Button>& self, const Action& action, float interval) {
    REPLACEABLE_STATIC(AddIntervalListener, self, action, interval);
    std::erase_if(map, [](auto& i) { return !i.button; });     // a panel that was opened again brings a new button
    if (FindInterval(action) != map.end()) throw Error("AddIntervalListener: this action is installed already");
    auto last = std::make_shared<double>(-4);
    Action wrapper = [=] {
        if (Time::realTime() - *last < interval) return;
        *last = Time::realTime();
        action();
    };
    map.push_back({action, wrapper, self, last});
    self->onClick.Add(wrapper);
}

void EngineObjectExtention::RemoveIntervalListener(const Ref<Button>& self, const Action& action) {
    REPLACEABLE_STATIC(RemoveIntervalListener, self, action);
    auto found = FindInterval(action);
    if (found == map.end()) {
        GameObjectPool::PrintError("Remove listener that hasn't added");
        return;
    }
    if (self) self->onClick.Remove(found->wrapper);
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

void EngineObjectExtention::RemoveAllListeners(const Ref<Object>& self) {
    REPLACEABLE_STATIC(RemoveAllListeners, self);
    if (!self) return;
    for (auto* c = &self->type(); c; c = c->base)
        for (auto& f : c->fields)
            if (f.type->kind == Kind::Event && !f.get)
                std::erase_if(static_cast<AnyEvent*>(f.Address(self.get()))->handlers, [](const AnyCallback& h) { return !h.target->Copied(); });
}

void EngineObjectExtention::RemoveListenersEx(const Ref<Button>& go, const Action& action) {
    REPLACEABLE_STATIC(RemoveListenersEx, go, action);
    if (go && action) go->onClick.Remove(action);
    else GameObjectPool::PrintError(Format("RemoveListenersEx ERROR  go{},action:{}", go ? go->name() : "", action ? "a function" : ""));
}

void EngineObjectExtention::SetGray(const Ref<Image>& self, bool val) {
    REPLACEABLE_STATIC(SetGray, self, val);
    if (!grayMaterial) grayMaterial = Material::Create(Shader::Declare("Unlit/Gray"));
    self->material(val ? grayMaterial : nullptr);
}

void EngineObjectExtention::SetOutlineShadowColor(const Ref<Text>& self, Color outlineColor, Color shadowColor) {
    REPLACEABLE_STATIC(SetOutlineShadowColor, self, outlineColor, shadowColor);
    if (auto outline = self->GetComponent<Outline>()) outline->effectColor(outlineColor);
    if (auto shadow = self->GetComponent<Shadow>()) shadow->effectColor(shadowColor);          // an outline is a shadow too
}

}
