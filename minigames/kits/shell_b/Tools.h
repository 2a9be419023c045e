#pragma once
#include "engine/device/app.h"
#include "engine/math/random.h"
#include "engine/ui/controls/controls.h"
#include "minigames/kits/shell_b/Shell.h"

namespace engine {
class Animator;
}

// Small helpers of the games. What the engine has under another name (places, colours' parts, listeners, lists) isn't here again.
namespace tessaly {

struct ToolMgr {
    // ---- chance ----
    static int RandomRange(const List<int>& list);  // the first two are both ends
    template<class T> static T RandomAndRemove(List<T>& list) {
        if (list.empty()) {
            LogError("getrandom list is null");
            return T();
        }
        return list.Take(Random::Range(0, list.count()));
    }
    template<class T> static T RandomWithWeight(const List<T>& list, const List<int>& weightList) {
        const int i = PickWithWeight(list.count(), weightList);
        return i < 0 ? T() : list[i];
    }
    static int Probability(const List<int>& list);  // an index by these weights, or -1
    static int RangeWithMax(int min, int max) { return Random::Range(min, max + 1); }
    static bool RangeTrueOrFalse() { return Random::Value() >= 0.5f; }
    static int RandomDir() { return RangeTrueOrFalse() ? 1 : -1; }

    // ---- numbers and texts ----
    static int SumList(const List<int>& list);
    static float DampenFactor(float dampening, float elapsed) { return 1 - std::exp(-dampening * elapsed); }
    static float Dampen(float current, float target, float dampening, float elapsed, float minStep);
    static int64_t Lerp(int64_t a, int64_t b, float t);
    static std::string FormatTime(float time);                               // 00:01:01:02, days first
    static std::string FormatShortTime(float time, const std::string& des);  // 1m 5s; des when it is over
    static std::string GetTimeDesc(float second, bool containZero);          // 01:15
    static std::string AcCoin(int64_t gold);                                 // 1.3k
    static std::string GetLangDesc(Language lang);
    static std::string ColorToHex(Color color);  // RRGGBBAA, as the next one reads
    static Color HexToColor(const std::string& hex);

    // ---- curves ----
    static List<Vector2> GetCirclePoint(Vector2 center, float r, int count, float startAngle = 0);  // clockwise from above
    static Vector3 GetPoint(Vector3 start, Vector3 mid, Vector3 end, float t);
    static List<Vector3> Bezier(Vector3 start, Vector3 mid, Vector3 end, float vertexCount);  // the last one is the end
    static Vector3 BezierPoint(float t, Vector3 p0, Vector3 p1, Vector3 p2, Vector3 p3);

    // ---- the scene ----
    static std::optional<Vector3> RayToPoint(Vector2 pos, float distance, const std::string& layerName, Ref<Camera> camera);
    static std::optional<Vector3> Ray2DToPoint(Vector2 pos, float distance, const std::string& layerName);
    static Ref<Transform> FindChildByRecursion(Ref<Transform> parent, const std::string& childName);
    // Lets a figure's joints go and pushes it at the hips, or holds them for its animator.
    static void SetDoll(Ref<SceneObject> figure, Ref<Animator> anim, bool active, const std::string& hips, Vector3 push = {});
    static void SetSprite(Shell& shell, Ref<Image> image, const std::string& spriteName, const std::string& atlasName, bool setNative);
    static void FlashGo(Shell& shell, Ref<SceneObject> go, int flashNum);
    static void DelayCallBack(Shell& shell, Callback<void()> callback, float delayTime);  // in game time, unless the level ends
    static void CenterOnItem(Ref<RectTransform> item, Ref<ScrollRect> scroll, Ref<RectTransform> viewport, Ref<RectTransform> content);

private:
    static int PickWithWeight(int count, const List<int>& weights);
};

// Counts delays, each in a record that is used again.
struct TimeDelayProxy {
    float curTime = 0, maxTime = 0;
    Callback<void()> action;  // none: it is free

    void SetData(float time, Callback<void()> then) { *this = {0, time, std::move(then)}; }
    void m_Update();
    void Stop() { SetData(maxTime, {}); }
};
class TimeDelayCtrl : public Component {
public:
    List<SharedRef<TimeDelayProxy>> delayList;

    SharedRef<TimeDelayProxy> GetDelay();
    SharedRef<TimeDelayProxy> AddDelay(float time, Callback<void()> action);
    void StopDelay(SharedRef<TimeDelayProxy> proxy) { proxy->Stop(); }
    void Update() override;
};

}
