#pragma once
#include "engine/data/text.h"
#include "engine/ui/graphic.h"
#include "minigames/host/GameEntry.h"

// The game's own small foundation: singletons, pools, and functions on objects and texts.
namespace DezoroRevo::Pembrovi {
using namespace engine;

namespace Common {

// A manager that makes itself when first asked for and outlives its level. Once it has been destroyed there is none until the
// engine starts again.
template<class T> class MonoSingleton : public Component {
public:
    static inline Ref<T> _instance;
    static inline bool _applicationIsQuitting = false;

    static Ref<T> Instance() {
        static const AtStage stopped(Stage::Stopped, [] {
            _instance = nullptr;
            _applicationIsQuitting = false;
        });
        if (!_instance && !_applicationIsQuitting) {
            auto holder = CreateObject(std::string("[singleton]") + classOf<T>.name);
            KeepAcrossScenes(holder);
            _instance = holder->template AddComponent<T>();
        }
        return _instance;
    }
    void OnDestroy() override {
        _applicationIsQuitting = true;
        Destroy(object);
    }
};

}

namespace Utilities {

// Lends copies of a template: the one that came back last goes first. It takes back only its own.
class ObjectPool : public Component {
public:
    Ref<SceneObject> prefab;
    List<Ref<SceneObject>> inactiveInstances;

    Ref<SceneObject> GetObject(Ref<Transform> parent);
    void ReturnObject(Ref<SceneObject> toReturn);
    static void ClearPoolChildCount(Ref<ObjectPool> objPool, Ref<Transform> poolTransform);
};

class PooledObject : public Component {
public:
    Ref<ObjectPool> pool;  // that made it
};

// The same without a component: the one that has waited longest goes first.
class SceneObjectPool {
public:
    Ref<Transform> _parent;  // of those that wait
    List<Ref<SceneObject>> _inactiveInstances;

    SceneObjectPool() = default;
    explicit SceneObjectPool(Ref<Transform> parent) : _parent(std::move(parent)) {}
    void SetTarget(Ref<SceneObject> prefab) { prefab_ = std::move(prefab); }
    Ref<SceneObject> GetObject(Ref<Transform> parent);
    void ReturnObject(Ref<SceneObject> toReturn);
    void Clear();
    int GetCount() const { return _inactiveInstances.count(); }

private:
    Ref<SceneObject> prefab_;
};

struct SceneObjectExtension {
    template<class T> static Ref<T> AddOrGetComponent(Ref<SceneObject> target) { return target->NeedComponent<T>(); }
    static List<Ref<SceneObject>> GetChildListByName(Ref<SceneObject> target, const std::string& name);  // at any depth, in tree order
    static Ref<Transform> GetChildByName(Ref<Transform> target, const std::string& name);
};
struct TransformExtension {
    static List<Ref<Transform>> GetChildListByName(Ref<Transform> target, const std::string& name);
    static float DistanceByTransform(Ref<Transform> target, Ref<Transform> transform);
    static Vector2 WorldToUIPoint(Ref<Transform> target);
    static Vector2 LocalWorldToUIPoint(Ref<Transform> target);
};
struct StringExtension {
    using Text = std::optional<std::string>;
    static bool IsNullOrEmpty(const Text& text) { return !text || text->empty(); }
    static bool IsNotNullOrEmpty(const Text& text) { return !IsNullOrEmpty(text); }
    static bool IsNullOrWhiteSpace(const Text& text) { return !text || Trim(*text).empty(); }
    static bool IsNotNullOrWhiteSpace(const Text& text) { return !IsNullOrWhiteSpace(text); }
};

// Times are seconds since 1970.
struct Utilities {
    static bool IsPointerOverUIObject();
    static bool IsPointerOverUIObject(Ref<Canvas> canvas, Vector2 screenPosition);

    static Date FromUnixTime(int64_t unixTime) { return Date::Local(unixTime * 1000); }
    static uint32_t getCurrentTime();
    static std::string FormatSeconds(int64_t seconds, const std::string& formatText);  // how long it is until then
    static std::string FormatSecondsToString(uint32_t sec);                            // "01:02:03"
    static std::string FormatMinuteToString(uint32_t sec, bool isShowHour);
    static std::string FormatSecondsToHours(uint32_t sec);
    static std::string getTimeNowInFormat() { return Date::Now().Text(); }
    static int getTimeSub(const std::string& sTime, const std::string& tTime);  // between two dates as text
    static std::string getTimeStringBySeconds(int64_t seconds) { return FromUnixTime(seconds).Text(); }
    static std::string getTimeStringByMinute(int64_t seconds) { return FromUnixTime(seconds).Text("MM-dd HH:mm"); }
    static std::string getShortStringBySeconds(int64_t seconds);  // how long ago it was

    static bool IsPhoneNumberValid(const std::string& number);
    static bool IsUserNameValid(const std::string& label);  // a letter, then 4 to 19 letters, digits, "." or "_"
    static std::string FormatMoneyCount(int point);
    static float DistanceInMeters(float latitude1, float longitude1, float latitude2, float longitude2);
    static int GenerateRandomCode(int length);  // up to 9 digits
    static void ClearObjectPool(Ref<ObjectPool> pool, Ref<Transform> transform);
    static void objectCopy(Ref<Object> target, Ref<Object> source);
    static void ChangeTextColor(Ref<Text> text, int r, int g, int b, int a);
};

}

}
