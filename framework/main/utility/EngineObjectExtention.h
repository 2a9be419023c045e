#pragma once
#include "engine/lua/lua.h"
#include "engine/ui/controls/controls.h"

namespace Dravo::Script {
using namespace engine;

// What scripts miss on the engine's own objects.
class EngineObjectExtention {
public:
    using Action = Callback<void()>;

    static bool IsNull(const Ref<Object>& o);  // also for a destroyed one
    // Clicks that come sooner than `interval` seconds after the last one are ignored. An action is installed once at a time.
    static void AddIntervalListener(const LuaEvent& self, const Action& action, float interval);
    static void RemoveIntervalListener(const LuaEvent& self, const Action& action);
    static List<Vector3> GetWorldCornersEx(const Ref<RectTransform>& self, bool newbuff = false);
    static void SetActive(const Ref<Object>& self, bool active);  // of a component's object, nothing else
    static void SetActive(const Ref<Object>& self, int someVal);  // on, whatever the number
    static void SetActive(const Ref<Object>& self);               // off
    static void SetActiveEx(const Ref<SceneObject>& go, bool b);
    static Ref<Transform> FindEx(const Ref<Transform>& go, const std::string& path);
    static void RemoveAllListeners(const LuaEvent& self);  // those added by code; a template's stay
    static void RemoveListenersEx(const LuaEvent& go, const Action& action);
    static void SetGray(const Ref<Image>& self, bool val);
    static void SetOutlineShadowColor(const Ref<Text>& self, Color outlineColor, Color shadowColor);
};

}
