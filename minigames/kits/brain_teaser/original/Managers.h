/*
 * Declares the managers that the game reaches through Instance(), and a table of events by number.
 * Most managers are thin: they put a shared base behind one instance, or answer calls with
 * nothing. UrlManager holds state, namely the package's settings and what the server told, and
 * answers questions from both. EventManager ties each event number to the argument types of its
 * first listener and checks them on every call, because the stored event has lost its type.
 */
#pragma once
#include "engine/data/json.h"
#include "engine/data/text.h"
#include "minigames/kits/brain_teaser/Utilities.h"
#include "minigames/kits/brain_teaser/original/Manager.h"

// The framework's managers, and its events.
namespace tqHalcyra::Plugins::Vorsane::VuCore {
using namespace engine;
using brainteaser::ActionObserver, brainteaser::RunloopObserver;

class LoomManager : public BaseManager<LoomManager, brainteaser::LoomManager> {};

class Runloop : public BaseManager<Runloop, brainteaser::Runloop> {
public:
    static void Add(const Observer& observer) { Instance()->AddObserver(observer); }
    // Asked for by its exact type, which is what makes the static cast right. Nothing is reset
    // here: a reused observer comes as its last use left it, so the caller must set all that it
    // relies on.
    template<class T> static std::shared_ptr<T> Create() {  // one that has been used before, if there is one
        auto one = std::static_pointer_cast<T>(Instance()->CreateObserverFromRecycle(typeid(T)));
        if (!one) one = std::make_shared<T>();
        one->recycle = true;
        return one;
    }
};

// Plays the sounds of the game's bundles.
class SoundManager : public BaseManager<SoundManager, brainteaser::SoundManager> {
protected:
    // The base decides when a clip is needed; these two tie it to ResourceLoad, and a clip must go
    // back to where it came from.
    Ref<AudioClip> LoadClip(const std::string& name) override;
    void UnloadClip(const Ref<AudioClip>& clip) override;
};

// The framework runs no scripts: whoever asks for them gets nothing.
class LuaManager : public BaseManager<LuaManager> {
public:
    static inline bool isDebugLua = false;

    void InitStart() {}
    void StartLooper() {}
    void OpenCJson() {}
    void OpenLuaSocket() {}
    void StartMain() {}
    void OpenLibs() {}
    void InitLuaPath() {}
    void InitLuaBundle() {}
    void DoFile(const std::string& /*filename*/) {}
    // The result is an empty list, so a caller must check the count before it reads a value.
    List<Value> CallFunction(const std::string& /*funcName*/, const List<Value>& /*arguments*/) { return {}; }
    void LuaGC() {}
    void Close() {}
};

class DebugManager : public BaseManager<DebugManager> {
public:
    float updateInterval = 0.5f;  // nothing is drawn
};

struct ServerConfig {  // "gameconfig.json" in the package
    // These values hold when there is no file or it can't be read; gameUrl gets its value in the
    // constructor.
    std::string gameUrl, source = "0", gameKey = "48-200-203-2-2";
    bool checkUpdate = false;

    ServerConfig();
};

// What the app knows of its servers: its own settings, and what they told it.
class UrlManager : public BaseManager<UrlManager> {
public:
    // The numbers are those that stand second in a game key, so they can't be renumbered freely.
    enum class EChannel {
        h5 = 0,
        wx = 1,
        qq = 2,
        tt = 3,
        vivo = 5,
        oppo = 6,
        nosdk_ios = 100,
        ios = 101,
        appstore = 199,
        nosdk_android = 200,
        android = 201,
        pknow_a = 202,
        a3839 = 203,
        yfay_a = 204,
        yyb = 205,
        gp = 299,
        pangle = 301,
        a233 = 302,
        momoyu = 303,
        taptap = 304,
        huawei = 305,
        xiaomi = 306
    };
    std::array<int, 5> channelInfos{0, 100, 100, 1, 1};  // the numbers of the game key; the second is the channel

    void OnInitUrl();
    void ParseServerJson(const Json& data);
    std::string GetServerData(const std::string& key) const;  // "": the server hasn't told
    const std::string& GetGameUrl() const { return config_.gameUrl; }
    const std::string& GetAccountUrl() const { return config_.gameUrl; }
    bool IsCheckUpdate() const { return config_.checkUpdate; }
    // Empty until ParseServerJson has stored the key, so callers have to test the second address
    // before using it.
    std::string GetUpdateUrl(bool second) const { return GetServerData(second ? "update_url2" : "update_url"); }
    std::string GetForceUpdateUrl() const { return GetServerData("force_update_url"); }
    const std::string& GetGameKey() const { return config_.gameKey; }
    const std::string& GetSource() const { return config_.source; }
    bool IsNosdk() const { return Channel() == EChannel::nosdk_ios || Channel() == EChannel::nosdk_android; }
    bool IsVivo() const { return Channel() == EChannel::vivo; }
    bool GetIsShowUpdateView() const { return true; }
    void OpenUxPrivacy() const;

private:
    // A number that isn't in the list still converts; it then equals no channel, and both
    // IsNosdk() and IsVivo() are false.
    EChannel Channel() const { return EChannel(channelInfos[1]); }
    ServerConfig config_;
    std::map<std::string, std::string> told_;
};

// Events by number, with none to five arguments. All who hear one take the same kinds.
//
//     EventManager::Instance().AddListener<bool>(EventConst::APPLICATION_PAUSE, {this, &Level::OnPause});
class EventManager : public SingletonBase<EventManager> {
public:
    // type_identity_t keeps A from being deduced from the callback. The caller has to name the
    // types, and can then pass a braced object and method.
    template<class... A> void AddListener(int id, const std::type_identity_t<Callback<void(A...)>>& call) {
        auto& slot = slots_[id];
        if (!slot.event) slot = {std::make_shared<Event<A...>>(), &typeid(Callback<void(A...)>)};
        // The check guards the static_cast below: casting to an Event with other arguments would
        // be undefined behaviour.
        if (*slot.type != typeid(Callback<void(A...)>))
            throw Error(Fill("尝试为事件{0}添加不同类型的委托，当前事件所对应的委托是{1}，要添加的委托类型为{2}", id, Name(*slot.type),
                             Name(typeid(Callback<void(A...)>))));
        static_cast<Event<A...>&>(*slot.event).Add(call);
    }
    template<class... A> void RemoveListener(int id, const std::type_identity_t<Callback<void(A...)>>& call) {
        auto slot = slots_.find(id);
        if (slot == slots_.end()) throw Error(Fill("移除监听错误：没有事件码{0}", id));
        if (*slot->second.type != typeid(Callback<void(A...)>))
            throw Error(Fill("移除监听错误：尝试为事件{0}移除不同类型的委托，当前委托类型为{1}，要移除的委托类型为{2}", id,
                             Name(*slot->second.type), Name(typeid(Callback<void(A...)>))));
        static_cast<Event<A...>&>(*slot->second.event).Remove(call);
        // With the last listener the number is freed, and the next to listen may choose other
        // argument types.
        if (!*slot->second.event) slots_.erase(slot);
    }
    // Here the types are deduced from the arguments and must match exactly: Broadcast(id, 1) looks
    // for listeners of int, and throws if they take float. A number without listeners is passed
    // over silently.
    template<class... A> void Broadcast(int id, const A&... arguments) const {
        auto slot = slots_.find(id);
        if (slot == slots_.end()) return;
        if (*slot->second.type != typeid(Callback<void(A...)>)) throw Error(Fill("广播事件错误：事件{0}对应委托具有不同的类型", id));
        const auto event = slot->second.event;  // its last listener may leave meanwhile
        static_cast<const Event<A...>&> (*event)(arguments...);
    }

private:
    struct Slot {
        std::shared_ptr<AnyEvent> event;
        // Points at a type_info, which lives as long as the program, so nobody owns or frees it.
        const std::type_info* type = nullptr;
    };
    static std::string Name(const std::type_info& type);
    std::map<int, Slot> slots_;
};

}
