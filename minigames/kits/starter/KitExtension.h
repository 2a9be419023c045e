#pragma once
#include "engine/core/random.h"
#include "engine/core/scene.h"
#include "engine/data/json.h"
#include "engine/ui/canvas.h"

// Small functions that the kit's games call on their objects, lists and texts.
namespace starter {
using namespace engine;

struct KitExtension {
    template<class T> static Ref<T> AddComponent(Ref<Transform> pTran) { return pTran->object->AddComponent<T>(); }
    static Ref<Component> AddComponent(Ref<Transform> pTran, Class& type) { return pTran->object->AddComponent(type); }
    template<class T> static Ref<T> AddCompIfNull(Ref<SceneObject> pObj) { return pObj->NeedComponent<T>(); }
    template<class T> static Ref<T> AddCompIfNull(Ref<Transform> pTran) { return AddCompIfNull<T>(pTran->object); }
    static Ref<Component> AddCompIfNull(Ref<SceneObject> pObj, Class& type) {
        auto there = pObj->GetComponent(type);
        return there ? there : pObj->AddComponent(type);
    }

    // After so many game seconds, as long as the host's object stays active. Never inside this call.
    static void StartDelayCall(Ref<Component> momo, float delayTime, Callback<void()> callback);
    static void SetGroupVisible(Ref<CanvasGroup> needgroup, bool isShow);          // also whether it can be touched
    template<class T> static T GetJsonValue(const Json& data, const std::string& key);
    template<class T> static void Shuffle(List<T>& list) {     // draws one number an item
        for (int a = list.count(); a > 0; --a) std::swap(list[Random::Range(0, a)], list[a - 1]);
    }
    static Color ToColor(const std::string& s);                // "#009bff"; all zero when it is no colour
    static Vector3 ToVector3(Vector2 vec) { return {vec.x, vec.y, 0}; }

private:
    static std::string JsonText(const Json& member);
    static int64_t ToWhole(const std::string& text, int64_t least, int64_t most);
    static double ToNumber(const std::string& text);
    static bool ToBool(const std::string& text);
};

// A missing member gives the default; one that doesn't read as a T is an error.
template<class T> T KitExtension::GetJsonValue(const Json& data, const std::string& key) {
    if (!data.isObject()) throw Error("a member is read from what is no JSON object: " + key);
    if (!data.Has(key)) return T{};
    const Json& member = data[key];
    if constexpr (std::is_same_v<T, bool>) return ToBool(JsonText(member));
    else if constexpr (std::is_same_v<T, int>) return int(ToWhole(JsonText(member), INT32_MIN, INT32_MAX));
    else if constexpr (std::is_same_v<T, int64_t>) return ToWhole(JsonText(member), INT64_MIN, INT64_MAX);
    else if constexpr (std::is_same_v<T, float>) return float(ToNumber(JsonText(member)));
    else if constexpr (std::is_same_v<T, std::string>) return JsonText(member);
    else if constexpr (std::is_same_v<T, Json>) return member;
    else return T{};
}

struct StringU {
    static std::string GetRandomString();          // 3 to 5 letters, another one each time
};
struct MathUtil {                                  // the upper end first, also when the ends are swapped
    static int Clamp(int value, int min, int max) { return value > max ? max : value < min ? min : value; }
    static float Clamp(float value, int min, int max) { return value > float(max) ? float(max) : value < float(min) ? float(min) : value; }
};

// One change of an engine-wide setting that can be taken back. Take back the newest first.
struct IRecord {
    virtual ~IRecord() = default;
    virtual void Reset() = 0;
};
template<class T> class SettingItem : public IRecord {
public:
    SettingItem(const std::function<T()>& recordFunc, std::function<void(T)> setFunc, T newVal) : mOldVal(recordFunc()), mSetFunc(std::move(setFunc)) { mSetFunc(newVal); }
    void Reset() override { mSetFunc(mOldVal); }
private:
    T mOldVal;
    std::function<void(T)> mSetFunc;
};

// How far a finger goes on this screen.
struct Utils {
    static float screenTouchLimit;
    static bool isDPIAvailable();
    static float GetScreenTouchMultiplier();
    static float GetScreenTouchLimit(bool recalculate = false, float fps = 60);
    static bool IsInLayerMask(Ref<SceneObject> obj, int mask) { return (mask & (1 << obj->layer)) > 0; }
};

// Knows whether it has been destroyed.
class BaseEntity : public Component {
protected:
    bool _destroyed = false;
public:
    void OnDestroy() override { _destroyed = true; }
};

}
