#include "framework/main/components/AnimEventListener.h"

DESCRIBE(Dravo::Script::AnimEventListener::AnimEvent) {
    FIELDS(m_voidEvent, animName, animEventname)  // New(callback) fills the first
    METHODS(AddListener, RemoveListener, RemoveAllListeners, Invoke)
}
DESCRIBE(Dravo::Script::AnimEventListener, engine::Component) {
    STATE(animator, eventsMap)
    METHODS(Get, AddEvent, _AddEvent, GetAnimEventName, OnAnimEvent, ClearEventsMap, Print)
    METHOD(OnAnimEvent, [](engine::Ref<Self>) {})  // with nil
    OVERLOAD(RemoveEvent, void(const std::string&))
    OVERLOAD(RemoveEvent, void(const std::string&, float))
}

namespace Dravo::Script {

Ref<AnimEventListener> AnimEventListener::Get(const Ref<SceneObject>& go) {
    REPLACEABLE_STATIC(Get, go);
    return go ? go->NeedComponent<AnimEventListener>() : nullptr;
}

void AnimEventListener::Awake() {
    REPLACEABLE(Awake);
    animator = GetComponent<Animator>();
}

std::string AnimEventListener::GetAnimEventName(const std::string& animName, float time) {
    REPLACEABLE(GetAnimEventName, animName, time);
    return Format("{}_{}_{}", animName, time, instanceId());
}

bool AnimEventListener::AddEvent(const std::string& animName, float time, const VoidCallback& callback) {
    REPLACEABLE(AddEvent, animName, time, callback);
    const auto key = GetAnimEventName(animName, time);
    if (auto known = eventsMap.find(key); known != eventsMap.end()) {
        known->second->AddListener(callback);
        return true;
    }
    auto event = std::make_shared<AnimEvent>(AnimEvent{{}, animName, key});
    event->AddListener(callback);
    return _AddEvent(animName, key, time, event);
}

bool AnimEventListener::_AddEvent(const std::string& animName, const std::string& animEventName, float time,
                                  const SharedRef<AnimEvent>& eventParam) {
    REPLACEABLE(_AddEvent, animName, animEventName, time, eventParam);
    if (!animator) animator = GetComponent<Animator>();  // a hidden object hasn't woken up yet
    for (auto& clip : animator ? animator->Clips() : List<Ref<AnimationClip>>()) {
        if (clip->name() != animName) continue;
        ClipEvent event;
        event.time = time;
        event.function = "OnAnimEvent";
        event.text = animEventName;
        eventsMap[animEventName] = eventParam;
        clip->AddEvent(event);
        added.Add({clip, animEventName});
        return true;
    }
    LogWarning(Format("not found animation clip #{}# on GameObject #{}#", animName, name()));
    return false;
}

void AnimEventListener::OnAnimEvent(const ClipEvent& animEvent) {
    REPLACEABLE(OnAnimEvent, animEvent);
    if (auto known = eventsMap.find(animEvent.text); known != eventsMap.end()) SharedRef<AnimEvent>(known->second)->Invoke();
}

void AnimEventListener::RemoveEvent(const std::string& animName) {
    REPLACEABLE(RemoveEvent, animName);
    std::erase_if(eventsMap, [&](auto& e) {
        if (e.second->animName != animName) return false;
        e.second->RemoveAllListeners();  // a script may have kept it
        return true;
    });
}
void AnimEventListener::RemoveEvent(const std::string& animName, float time) {
    REPLACEABLE(RemoveEvent, animName, time);
    if (auto known = eventsMap.extract(GetAnimEventName(animName, time))) known.mapped()->RemoveAllListeners();
}

void AnimEventListener::ClearEventsMap() {
    REPLACEABLE(ClearEventsMap);
    for (auto& [key, event] : eventsMap) event->RemoveAllListeners();
}
void AnimEventListener::Print() {
    REPLACEABLE(Print);
    for (auto& [key, event] : eventsMap) LogInfo("eventName:" + key);
}
void AnimEventListener::OnDestroy() {
    REPLACEABLE(OnDestroy);
    ClearEventsMap();
    for (auto& [clip, key] : std::exchange(added, {})) {
        auto mine = std::ranges::find_if(clip->events, [&](auto& e) { return e.function == "OnAnimEvent" && e.text == key; });
        if (mine != clip->events.end()) clip->events.erase(mine);
    }
}

}
