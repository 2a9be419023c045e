#pragma once
#include "minigames/games/action/pembrovi/Toolbox.h"

// How the game's components tell each other what has happened. An event waits for the bus's own update: nobody is called inside
// the sender's call.
namespace DezoroRevo::Pembrovi {

enum class UIRootLayer { Content, Game, HUD, Root, Load };

// The events' names.
struct GameEventNameConst {
    static inline const std::string GameOver = "GameOver", Main_ShowView = "Lobby_ShowGo", Main_CloseView = "Lobby_CloseDialog",
                                    OnGameJoystickDown = "OnGameJoystickDown", OnGameJoystickMoving = "OnGameJoystickMoving",
                                    OnGameJoystickUp = "OnGameJoystickUp", OnTriggerEnterFish = "OnTriggerEnterFish",
                                    OnGameJoystickStart = "OnGameJoystickStart";
};

namespace EventArgs {

// They travel by value, each under its own type, as scripts make and read them.
struct BaseEventArgs {
    virtual ~BaseEventArgs() = default;
    std::string ToString() const;  // JSON
    virtual const Type& Kind() const { return typeOf<BaseEventArgs>; }
};

struct ShowViewEventArgs : BaseEventArgs {
    UIRootLayer Layer;
    std::string UIName, ModuleName, ParentUIName;
    int CanvasIdx_ScrollView = 0;

    explicit ShowViewEventArgs(UIRootLayer layer = {}, std::string uiName = "", std::string moduleName = "", std::string parentUiName = "")
        : Layer(layer), UIName(std::move(uiName)), ModuleName(std::move(moduleName)), ParentUIName(std::move(parentUiName)) {}
    const Type& Kind() const override { return typeOf<ShowViewEventArgs>; }
};

struct CloseViewEventArgs : BaseEventArgs {
    bool IsDispose;
    UIRootLayer Layer;
    std::string UIName;

    explicit CloseViewEventArgs(UIRootLayer layer = {}, std::string uiName = "", bool isDispose = false)
        : IsDispose(isDispose), Layer(layer), UIName(std::move(uiName)) {}
    const Type& Kind() const override { return typeOf<CloseViewEventArgs>; }
};

struct ApplicationBackgroundEventArgs : BaseEventArgs {
    float DeltaTime, FixedTime;
    explicit ApplicationBackgroundEventArgs(float deltaTime = 0, float fixedTime = 0) : DeltaTime(deltaTime), FixedTime(fixedTime) {}
    const Type& Kind() const override { return typeOf<ApplicationBackgroundEventArgs>; }
};
struct ApplicationFrontEventArgs : BaseEventArgs {
    float DeltaTime, FixedTime;
    explicit ApplicationFrontEventArgs(float deltaTime = 0, float fixedTime = 0) : DeltaTime(deltaTime), FixedTime(fixedTime) {}
    const Type& Kind() const override { return typeOf<ApplicationFrontEventArgs>; }
};

// The finger has left the screen.
struct GameJoystickUpEventArgs : BaseEventArgs {
    Vector2 UpPosition;    // where, in the world
    Vector2 DownPosition;  // the same on the screen
    bool IsDrag;           // else it was a tap
    explicit GameJoystickUpEventArgs(Vector2 up = {}, Vector2 down = {}, bool isDrag = false)
        : UpPosition(up), DownPosition(down), IsDrag(isDrag) {}
    const Type& Kind() const override { return typeOf<GameJoystickUpEventArgs>; }
};

}

namespace Common {

struct EventBase {
    std::string EventName;
    Value EventData;

    EventBase() = default;
    explicit EventBase(std::string name, Value data = {});
    static EventBase CreateInstance(const std::string& name) { return EventBase(name); }
    void SetEventData(Value value) { EventData = std::move(value); }

    template<class T> const T* Arguments() const { return EventData.If<T>(); }  // none: it carries something else
};

}

namespace Manager {

using Common::EventBase;

struct EventListener {
    std::string Name;
    Callback<void(EventBase)> cbFun;
};

class EventManager : public Common::MonoSingleton<EventManager> {
public:
    using Handler = Callback<void(EventBase)>;

    void AddListener(const std::string& eventName, Handler callBackFun);     // once, however often it is added
    void RemoveListener(const std::string& eventName, Handler callBackFun);  // at the next update; none: all of them
    bool HasEvent(const std::string& eventName, Handler cb) { return GetEventList(eventName).Contains(cb); }
    List<Handler>& GetEventList(const std::string& eventName) { return _eventLists[eventName]; }

    void DispatchEvent(const std::string& eventType) { DispatchEvent(EventBase(eventType)); }
    void DispatchEvent(const std::string& eventType, Value value) { DispatchEvent(EventBase(eventType, std::move(value))); }
    void DispatchEvent(const std::string& eventType, const EventArgs::BaseEventArgs& value) {
        DispatchEvent(eventType, Value(value.Kind(), &value));
    }
    void DispatchEvent(const std::string& eventType, const std::string& value) { DispatchEvent(EventBase(eventType, value)); }
    void DispatchEvent(EventBase ev);
    void DispatchEvent(EventBase ev, bool one);  // one: those that listen now are removed first

    void Update() override;
    void OnDestroy() override;

private:
    void DispatchEventHandler(const EventBase& ev);

    std::map<std::string, List<Handler>> _eventLists, _removeList;
    List<EventBase> _addList, _dispatchList;  // sent since the last update; to be delivered in the next one
};

}

}
