#pragma once
#include "minigames/games/aim_duel_arena/ophrinal/Kit.h"
#include "minigames/kits/small/LevelFile.h"

// Ophrinal: the player sneaks up on guards, out of the cones that they see, strikes them down and leaves by the lift.
namespace Ophrinal {

struct lvInfo : kits::lvInfo {
    lvInfo() = default;
    lvInfo(const std::string& name, float x, float y, float z, float rx, float ry, float rz) {
        mName = name;
        mPosition = {x, y, z};
        mRotation = {rx, ry, rz};
    }
};
struct LvList {
    List<lvInfo> mLvInfo;  // in the order of placing
};

// Texts that the host may send into a level. The game itself sends none.
class PushDataToServerListener : public Component {
public:
    enum class EventName { PushData };
    using PushDataToServerEvent = Event<std::string>;
    using Listener = PushDataToServerEvent::Handler;
    std::map<EventName, PushDataToServerEvent> mEvents;

    static Ref<PushDataToServerListener> Get(Ref<SceneObject> object) { return object->NeedComponent<PushDataToServerListener>(); }
    void Register(EventName eventName, Listener listener) { mEvents[eventName].Add(listener); }
    void UnRegister(EventName eventName, Listener listener);
    void Dispatch(EventName eventName, std::string value);
    void RegisterPushData(Listener listener) { Register(EventName::PushData, listener); }
    void UnRegisterPushData(Listener listener) { UnRegister(EventName::PushData, listener); }
    void PushServerData(std::string text) { Dispatch(EventName::PushData, text); }
    void RemoveAll() { mEvents.clear(); }
    void OnDestroy() override { RemoveAll(); }
};

// The root of a level: places the pieces of its file, and leads from the lift at the start to the one at the end.
class LevelEnter : public Listening<kits::LevelFile<LvList>> {
public:
    bool isDebug = false;     // the R key starts the level anew
    bool isChooseing = true;  // upgrades are on sale, and nobody acts

    LevelEnter() { baseAssetPath = "dezororevo/ophrinal/art/common/"; }
    void Start() override;
    void Update() override;

    void StartLoad(int levelId) override;
    void IntLevel();
    void OnGameStartAni();
    void onStartMove();
    void chooseOver();  // by the first touch of the joystick
    void OnGameEndAni();
    void OnGameEndAni_step2();
    void GameOver();
    void GameFail() override;  // nobody acts any more
    void WarnStrat();
    void WarnStop();
    void ReSet() { EventManager::Instance().Broadcast(EventDefine::Battle_Reset); }

private:
    void OnLoaded() override { IntLevel(); }
};

class TestReset : public Component {
public:
    void Update() override;
};

class OphrinalEnter : public kits::LevelFileEntry, public tq::Singleton<OphrinalEnter> {
public:
    std::string GetServerDataStr;                  // the record that the host has stored
    std::string PullToServerData;                  // the newest one
    Callback<void(std::string)> SendDataCallBack;  // stores it
    Ref<PushDataToServerListener> m_PushDataToServerListener;

    void Open(int levelId, tq::Loader loader, tq::Messager messager) override;
    void Reset() override { LoggingEntry::Reset(); }  // loads all anew
    void Finish();
    void SaveData();
    std::string GetServerData() const;
    void ClearRes() { TearDown(); }

protected:
    void EndPlay() override;
    List<Value> FinishValues(bool won) const override { return {won, won ? 100 : 0}; }
};

// An object of the open level by its path below the root.
Ref<SceneObject> LevelPart(const std::string& path);
Ref<LevelEnter> Level();

}
