#include "minigames/games/action/pembrovi/EventManager.h"
#include "engine/data/record.h"

using namespace engine;
using namespace DezoroRevo::Pembrovi::EventArgs;

DESCRIBE(DezoroRevo::Pembrovi::UIRootLayer) { VALUES(Content, Game, HUD, Root, Load) }
DESCRIBE(DezoroRevo::Pembrovi::GameEventNameConst) {
    CONSTANTS(GameOver, Main_ShowView, Main_CloseView, OnGameJoystickDown, OnGameJoystickMoving, OnGameJoystickUp, OnTriggerEnterFish,
              OnGameJoystickStart)
}
DESCRIBE(DezoroRevo::Pembrovi::EventArgs::BaseEventArgs) { METHODS(ToString) }
DESCRIBE(DezoroRevo::Pembrovi::EventArgs::ShowViewEventArgs, BaseEventArgs) {
    FIELDS(Layer, UIName, ModuleName, ParentUIName, CanvasIdx_ScrollView)
}
DESCRIBE(DezoroRevo::Pembrovi::EventArgs::CloseViewEventArgs, BaseEventArgs) { FIELDS(Layer, UIName, IsDispose) }
DESCRIBE(DezoroRevo::Pembrovi::EventArgs::ApplicationBackgroundEventArgs, BaseEventArgs) { FIELDS(DeltaTime, FixedTime) }
DESCRIBE(DezoroRevo::Pembrovi::EventArgs::ApplicationFrontEventArgs, BaseEventArgs) { FIELDS(DeltaTime, FixedTime) }
DESCRIBE(DezoroRevo::Pembrovi::EventArgs::GameJoystickUpEventArgs, BaseEventArgs) { FIELDS(UpPosition, DownPosition, IsDrag) }
DESCRIBE(DezoroRevo::Pembrovi::Common::EventBase) {
    FIELDS(EventName, EventData)
    METHODS(CreateInstance, SetEventData)
}
DESCRIBE(DezoroRevo::Pembrovi::Manager::EventListener) { FIELDS(Name, cbFun) }
DESCRIBE(DezoroRevo::Pembrovi::Manager::EventManager, Component) {
    VIEWS(Instance)
    METHODS(AddListener, RemoveListener, HasEvent)
    METHOD(GetEventList, [](Ref<Self> self, std::string eventName) { return self->GetEventList(eventName); })
    OVERLOAD(DispatchEvent, void(const std::string&))
    OVERLOAD(DispatchEvent, void(const std::string&, Value))
    OVERLOAD(DispatchEvent, void(DezoroRevo::Pembrovi::Common::EventBase))
    OVERLOAD(DispatchEvent, void(DezoroRevo::Pembrovi::Common::EventBase, bool))
}

namespace DezoroRevo::Pembrovi {

std::string EventArgs::BaseEventArgs::ToString() const { return ToJson(this, Kind()).Write(); }

Common::EventBase::EventBase(std::string name, Value data) : EventName(std::move(name)), EventData(std::move(data)) {
    if (Trim(EventName).empty()) LogError("eventEventName");
}

namespace Manager {

void EventManager::AddListener(const std::string& eventName, Handler callBackFun) {
    if (!HasEvent(eventName, callBackFun)) _eventLists[eventName].Add(callBackFun);
}
void EventManager::RemoveListener(const std::string& eventName, Handler callBackFun) {
    for (auto& listener : GetEventList(eventName))
        if (!callBackFun || listener == callBackFun) _removeList[eventName].Add(listener);
}

void EventManager::DispatchEvent(EventBase ev) {
    if (!Trim(ev.EventName).empty()) _addList.Add(std::move(ev));
}
void EventManager::DispatchEvent(EventBase ev, bool one) {
    if (Trim(ev.EventName).empty()) return;
    if (one) RemoveListener(ev.EventName, {});
    DispatchEvent(std::move(ev));
}

void EventManager::Update() {
    for (auto& ev : std::exchange(_dispatchList, {})) DispatchEventHandler(ev);
    for (auto& [name, leaving] : std::exchange(_removeList, {}))
        std::erase_if(_eventLists[name], [&](auto& listener) { return leaving.Contains(listener); });
    _dispatchList = std::exchange(_addList, {});
}

void EventManager::DispatchEventHandler(const EventBase& ev) {
    for (int i = 0; i < GetEventList(ev.EventName).count(); ++i) {
        const Handler listener = _eventLists[ev.EventName][i];
        try {
            listener(ev);
        } catch (const std::exception& e) {  // one that is leaving may be gone already, with its level
            if (!_removeList.contains(ev.EventName) || !_removeList[ev.EventName].Contains(listener)) LogError(ev.EventName, e);
        }
    }
}

void EventManager::OnDestroy() {
    _eventLists.clear();
    MonoSingleton::OnDestroy();
}

}

}
