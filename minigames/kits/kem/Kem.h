#pragma once
#include "engine/device/sound.h"
#include "engine/draw/camera.h"
#include "minigames/host/GameEntry.h"
#include "minigames/kits/small/Instances.h"

// The skeleton of the three Kem games. A game's tag says where its managers live:
//
//     struct Kit {
//         static Ref<SceneObject> Level();  // none between levels
//     };
namespace kem {
using namespace engine;

// ---- events --------------------------------------------------------------------------------------------------------------------

// Handlers by an event's name. They are called in the order of adding, with the value that was sent, or none.
template<class Game> class EventManager {
public:
    using Handler = Callback<void(Value)>;
    static inline std::map<std::string, Event<Value>> events;

    static void AddEvent(const std::string& name, Handler handler) {
        static const AtStage stopped(Stage::Stopped, RemoveAllEvents);
        events[name].Add(handler);
    }
    static void RemoveEvent(const std::string& name, Handler handler) {
        auto event = events.find(name);
        if (event == events.end()) return;
        auto& all = event->second.handlers;
        if (auto h = std::ranges::find_if(all, [&](auto& one) { return one.Equals(handler); }); h != all.end()) all.erase(h);
        if (all.empty()) events.erase(event);
    }
    static void RemoveAllEvents() { events.clear(); }
    static void DispatchEvent(const std::string& name, Value value = {}) {
        if (auto event = events.find(name); event != events.end()) Event<Value>(event->second)(value);  // a handler may remove the name
    }
};

// ---- the level -----------------------------------------------------------------------------------------------------------------

enum class LevelState { WaitStart, Start, End };
enum class UIType { UIMain, UIStart, UIChooseLevel, UIFailed, UIHeadBar, UIInscription, UIBlood };

// The screens of a game.
struct UIStruct {
    UIType uiType = UIType::UIMain;
    Ref<Template> uiObject;
};
class UIData : public DataAsset {
public:
    List<UIStruct> uiList;
    Ref<Template> GetUI(UIType type) const;  // none without a row
};

// The root of a level. While it stands, the game runs at 60 frames a second.
class LevelBase : public Component {
public:
    Ref<UIData> uiData;
    Ref<Camera> mainCamera;
    LevelState levelState = LevelState::WaitStart;
    Ref<Transform> LevelRoot;
    int temp = 0;  // the frame rate before

    void Awake() override;
    void OnDestroy() override;
};

template<class Self, class Game> class Level : public kits::WithInstance<Self, LevelBase> {
public:
    void OnDestroy() override {
        kits::WithInstance<Self, LevelBase>::OnDestroy();
        EventManager<Game>::DispatchEvent("LevelEnd");
    }
};

// ---- managers ------------------------------------------------------------------------------------------------------------------

// The one in the scene, or a new one on the level's object. It goes with the level.
template<class Self, class Game, class Base = Component> class InstanceBase : public Base {
public:
    static inline Ref<Self> _instance;

    static Ref<Self> Instance() {
        if (_instance && !_instance->dying()) return _instance;
        _instance = FindComponent<Self>();
        if (auto level = Game::Level(); level && (!_instance || _instance->dying())) _instance = level->template AddComponent<Self>();
        return _instance;
    }
};

// Makes each screen once a level.
class Screens : public Component {
public:
    std::map<UIType, Ref<SceneObject>> _uiMap;

    void OpenUI(UIType type);
    void CloseUI(UIType type);
    Ref<SceneObject> GetUI(UIType type);  // as its template has it, shown or not
};

// Plays clips once. One that has just begun can't begin again before its lock is over.
class OneShots : public Component {
public:
    std::map<Ref<AudioClip>, bool> EffectDic;  // false: locked

    void PlaySound(Ref<AudioClip> clip, float time);

private:
    Routine Unlock(Ref<AudioClip> clip, Ref<SceneObject> sound, float time);
};

// ---- what is saved -------------------------------------------------------------------------------------------------------------

struct SaveData {
    int PassLevelNum = 1;
    bool bLight = true;
    bool operator==(const SaveData&) const = default;
};

// The record's bytes in the file. Each game writes it under a class name of its own, and all read each other's.
std::string Packed(const SaveData& data, const std::string& className);
std::optional<SaveData> Unpacked(const std::string& bytes);  // none for anything but just one whole record

// Keeps the saved record. One that can't be read counts as none.
class SaveFile : public Component {
public:
    std::shared_ptr<SaveData> GameData;

    void Awake() override;
    bool RefreshData();  // true: there was one
    void Save();         // "SaveData" for scripts; a kill meanwhile keeps the old one
    void Save(std::shared_ptr<SaveData> data) {
        GameData = data;
        Save();
    }
    std::shared_ptr<SaveData> GetData() const { return GameData; }
};

// ---- helpers -------------------------------------------------------------------------------------------------------------------

struct FunctionLibrary {
    static Routine WaitSecondToDo(Callback<void()> action, float seconds);  // for the caller's StartRoutine
    static bool IsPointerOverUi();                                          // the mouse or the first finger
};

}
