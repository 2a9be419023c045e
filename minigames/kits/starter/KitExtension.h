#pragma once
#include "engine/math/random.h"
#include "engine/core/scene.h"
#include "engine/data/json.h"
#include "engine/ui/canvas.h"

// Small functions that the kit's games call on their objects, lists and texts.
namespace starter {
using namespace engine;

class KitExtension {
public:
    template<class T> static Ref<T> AddComponent(Ref<Transform> pTran) { return pTran->object->AddComponent<T>(); }
    template<class T> static Ref<T> AddCompIfNull(Ref<Transform> pTran) { return pTran->object->NeedComponent<T>(); }
    template<class T> static Ref<T> AddCompIfNull(Ref<SceneObject> pObj) { return pObj->NeedComponent<T>(); }
    static Ref<Component> AddComponent(Ref<Transform> pTran, Class& type) { return pTran->object->AddComponent(type); }
    static Ref<Component> AddCompIfNull(Ref<Transform> pTran, Class& type) { return AddCompIfNull(pTran->object, type); }
    static Ref<Component> AddCompIfNull(Ref<SceneObject> pObj, Class& type);

    // After so many game seconds, as long as the host's object stays active. Never inside this call.
    static void StartDelayCall(Ref<Component> momo, float delayTime, Callback<void()> callback);
    static void SetGroupVisible(Ref<CanvasGroup> needgroup, bool isShow);  // also whether it can be touched

    // A missing member gives the default; one whose text doesn't read as a T is an error.
    template<class T> static T GetJsonValue(const Json& data, const std::string& key) {
        if (!data.isObject()) throw Error("a member is read from what is no JSON object: " + key);
        T value{};
        if (data.Has(key)) Read(data[key], value);
        return value;
    }
    template<class T> static void Shuffle(List<T>& list) {  // draws one number an item
        for (int a = list.count(); a > 0; --a) std::swap(list[Random::Range(0, a)], list[a - 1]);
    }
    static Color ToColor(const std::string& s);  // "#009bff"; all zero when it is no colour
    static Vector3 ToVector3(Vector2 vec) { return {vec.x, vec.y, 0}; }

private:
    static Routine ToDelayCall(float delayTime, Callback<void()> callback);
    static void Read(const Json& member, bool& to);
    static void Read(const Json& member, int& to);
    static void Read(const Json& member, int64_t& to);
    static void Read(const Json& member, float& to);
    static void Read(const Json& member, std::string& to);
    static void Read(const Json& member, Json& to) { to = member; }
    static void Read(const Json&, auto&) {}  // any other type stays at its default
};

struct StringU {
    static std::string GetRandomString();  // 3 to 5 letters, without drawing on the game's generator
};

}
