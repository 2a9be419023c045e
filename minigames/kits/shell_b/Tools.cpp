#include "minigames/kits/shell_b/Tools.h"
#include "engine/animation/animator.h"
#include "engine/data/text.h"
#include "engine/draw/camera.h"
#include "engine/math/color.h"
#include "engine/physics/joint.h"
#include "engine/physics/physics.h"
#include "engine/physics/physics2d.h"
#include "minigames/kits/small/BezierUtils.h"

DESCRIBE(tessaly::TimeDelayProxy) {
    STATE(curTime, maxTime, action)
    METHODS(SetData, Stop)
}
DESCRIBE(tessaly::TimeDelayCtrl, engine::Component) {
    STATE(delayList)
    METHODS(GetDelay, AddDelay, StopDelay)
}

namespace tessaly {

// ---- chance --------------------------------------------------------------------------------------------------------------------

int ToolMgr::RandomRange(const List<int>& list) {
    if (list.empty()) {
        LogError("getrandom list is null");
        return 0;
    }
    return list.count() == 1 ? list[0] : RangeWithMax(list[0], list[1]);
}
int ToolMgr::PickWithWeight(int count, const List<int>& weights) {
    if (count == 0) {
        LogError("getrandom list is null");
        return -1;
    }
    if (count == 1) return 0;
    if (count != weights.count()) {
        LogError("list and weight count is unique");
        return 0;
    }
    int left = Random::Range(0, SumList(weights));
    for (int i = 0; i < count; ++i)
        if ((left -= weights[i]) < 0) return i;
    return -1;
}
int ToolMgr::Probability(const List<int>& list) {
    float left = Random::Range(0.f, float(SumList(list)));
    for (int i = 0; i < list.count(); ++i)
        if ((left -= float(list[i])) < 0) return i;
    return -1;
}

// ---- numbers and texts ---------------------------------------------------------------------------------------------------------

int ToolMgr::SumList(const List<int>& list) {
    int sum = 0;
    for (int n : list) sum += n;
    return sum;
}
float ToolMgr::Dampen(float current, float target, float dampening, float elapsed, float minStep) {
    return MoveTowards(current, target, minStep * elapsed + std::abs(target - current) * DampenFactor(dampening, elapsed));
}
int64_t ToolMgr::Lerp(int64_t a, int64_t b, float t) { return t <= 0 ? a : t >= 1 ? b : int64_t(float(a) + float(b - a) * t); }

std::string ToolMgr::FormatTime(float time) {
    const int n = CeilToInt(time);
    return Fill("{0:00}:{1:00}:{2:00}:{3:00}", n / 86400, n / 3600 % 24, n / 60 % 60, n % 60);
}
std::string ToolMgr::FormatShortTime(float time, const std::string& des) {
    const int n = CeilToInt(time);
    if (n < 1) return des;
    struct Unit {
        int seconds;
        const char* sign;
    };
    constexpr Unit units[] = {{86400, "d"}, {3600, "h"}, {60, "m"}, {1, "s"}};
    const auto* unit = std::ranges::find_if(units, [&](auto& u) { return n >= u.seconds; });
    const std::string text = std::to_string(n / unit->seconds) + unit->sign;
    const int rest = unit->seconds == 1 ? 0 : n % unit->seconds / unit[1].seconds;
    return rest ? text + " " + std::to_string(rest) + unit[1].sign : text;
}
std::string ToolMgr::GetTimeDesc(float second, bool containZero) {
    if (second == 0 && !containZero) return "--:--";
    return Fill("{0:00}:{1:00}", int(second) / 60, int(second) % 60);
}
std::string ToolMgr::AcCoin(int64_t gold) {
    constexpr std::pair<double, const char*> units[] = {{1e12f, "t"}, {1e9, "b"}, {1e6, "m"}, {1e3, "k"}};
    for (auto& [size, sign] : units)
        if (double(gold) >= size) return Fill("{0:0.0}", double(gold) / size) + sign;
    return std::to_string(gold);
}
std::string ToolMgr::GetLangDesc(Language lang) {
    static const std::map<Language, const char*> names = {{Language::Chinese, "中文"},
                                                          {Language::Dutch, "Nederlands"},
                                                          {Language::French, "Français"},
                                                          {Language::German, "Deutsch"},
                                                          {Language::Greek, "Ελληνικά"},
                                                          {Language::Italian, "Italiano"},
                                                          {Language::Japanese, "日本語"},
                                                          {Language::Korean, "한국의"},
                                                          {Language::Portuguese, "Português (BR)"},
                                                          {Language::Romanian, "Português (PT)"},
                                                          {Language::Russian, "Русский"},
                                                          {Language::SerboCroatian, "Español (AL)"},
                                                          {Language::Spanish, "Español (ES)"},
                                                          {Language::Turkish, "Türk"},
                                                          {Language::Ukrainian, "Українська"}};
    const auto found = names.find(lang);
    return found == names.end() ? "English" : found->second;
}
std::string ToolMgr::ColorToHex(Color c) {
    auto byte = [](float v) { return Clamp(RoundToInt(v * 255), 0, 255); };
    return Fill("{0:X2}{1:X2}{2:X2}{3:X2}", byte(c.r), byte(c.g), byte(c.b), byte(c.a));
}
Color ToolMgr::HexToColor(const std::string& hex) {
    Color color;
    if (!ParseColor("#" + hex, color)) LogError("Hex " + hex + " To Color Failed!");
    return color;
}

// ---- curves --------------------------------------------------------------------------------------------------------------------

List<Vector2> ToolMgr::GetCirclePoint(Vector2 center, float r, int count, float startAngle) {
    List<Vector2> points;
    for (int i = 0; i < count; ++i) {
        const float a = (startAngle + float(i) * 360 / float(count)) * DegToRad;
        points.Add(center + Vector2(std::sin(a), std::cos(a)) * r);
    }
    return points;
}
Vector3 ToolMgr::GetPoint(Vector3 start, Vector3 mid, Vector3 end, float t) {
    return kits::BezierUtils::CalculateCubicBezierPoint(t, start, mid, end);
}
List<Vector3> ToolMgr::Bezier(Vector3 start, Vector3 mid, Vector3 end, float vertexCount) {
    List<Vector3> points;
    for (int i = 0; float(i) < vertexCount; ++i) points.Add(GetPoint(start, mid, end, float(i) / vertexCount));
    if (!points.empty()) points.Last() = end;
    return points;
}
Vector3 ToolMgr::BezierPoint(float t, Vector3 p0, Vector3 p1, Vector3 p2, Vector3 p3) {
    const float u = 1 - t;
    return p0 * (u * u * u) + p1 * (3 * u * u * t) + p2 * (3 * u * t * t) + p3 * (t * t * t);
}

// ---- the scene -----------------------------------------------------------------------------------------------------------------

std::optional<Vector3> ToolMgr::RayToPoint(Vector2 pos, float distance, const std::string& layerName, Ref<Camera> camera) {
    const auto hit = Physics::Raycast(camera->ScreenPointToRay(pos), distance, LayerMask({layerName}));
    return hit ? std::optional(hit.point) : std::nullopt;
}
std::optional<Vector3> ToolMgr::Ray2DToPoint(Vector2 pos, float distance, const std::string& layerName) {
    const Ray ray = Camera::main()->ScreenPointToRay(pos);
    const auto hit = Physics2D::Raycast(ray.origin, ray.direction, distance, LayerMask({layerName}));
    return hit ? std::optional(Vector3(hit.point)) : std::nullopt;
}

Ref<Transform> ToolMgr::FindChildByRecursion(Ref<Transform> parent, const std::string& childName) {
    if (auto child = parent->Find(childName)) return child;
    for (auto& child : parent->children())
        if (auto found = FindChildByRecursion(child, childName)) return found;
    return {};
}

void ToolMgr::SetDoll(Ref<SceneObject> figure, Ref<Animator> anim, bool active, const std::string& hips, Vector3 push) {
    anim->enabled(!active);
    for (auto& joint : figure->GetComponentsInChildren<ConfigurableJoint>(true)) {
        const auto bone = joint->GetComponent<RigidBody>();
        joint->enableCollision(active);
        joint->GetComponent<Collider>()->enabled(active);
        bone->isKinematic(!active);
        if (active && joint->name() == hips) bone->AddForce(push);
    }
}

void ToolMgr::SetSprite(Shell& shell, Ref<Image> image, const std::string& spriteName, const std::string& atlasName, bool setNative) {
    if (!image) return;
    const auto sprite = shell.assets.Load_UISprite(atlasName, spriteName);
    if (!sprite) LogError("setsprite is null" + atlasName + "/" + spriteName);
    image->sprite(sprite);
    if (setNative) image->SetNativeSize();
}

static Routine Flash(Ref<SceneObject> go, int flashNum) {
    for (int i = 0; i < 2 * (flashNum + 1) && go; ++i) {
        go->SetActive(i % 2);
        co_await Seconds(0.05f);
    }
}
void ToolMgr::FlashGo(Shell& shell, Ref<SceneObject> go, int flashNum) { shell.Coroutine(Flash(go, flashNum)); }

static Routine CallAfter(float delayTime, Callback<void()> callback) {
    co_await Seconds(delayTime);
    callback.Try();
}
void ToolMgr::DelayCallBack(Shell& shell, Callback<void()> callback, float delayTime) { shell.Coroutine(CallAfter(delayTime, callback)); }

void ToolMgr::CenterOnItem(Ref<RectTransform> item, Ref<ScrollRect> scroll, Ref<RectTransform> viewport, Ref<RectTransform> content) {
    auto centre = [&](const Ref<RectTransform>& r) {
        return Vector2(scroll->transform->InverseTransformPoint(r->TransformPoint(r->rect().center())));
    };
    const Vector2 off = centre(viewport) - centre(item), room = content->rect().size() - viewport->rect().size();
    Vector2 goal = scroll->normalizedPosition() - Vector2(room.x ? off.x / room.x : 0, room.y ? off.y / room.y : 0);
    goal = {Clamp01(goal.x), Clamp01(goal.y)};
    Tweens::Value([scroll] { return scroll->normalizedPosition(); }, [scroll](Vector2 v) { scroll->normalizedPosition(v); }, goal, 0.35f,
                  Ref<Object>(scroll))
        .SetEase(Ease::InOutCirc);
}

// ---- delays --------------------------------------------------------------------------------------------------------------------

void TimeDelayProxy::m_Update() {
    if (!action || (curTime += Time::frameTime()) < maxTime) return;
    Guarded("a delay", [due = action] { due(); });  // else it would come again in each frame, and keep back the others
    Stop();
}

SharedRef<TimeDelayProxy> TimeDelayCtrl::GetDelay() {
    for (auto& proxy : delayList)
        if (!proxy->action) return proxy;
    delayList.Add(std::make_shared<TimeDelayProxy>());
    return delayList.back();
}
SharedRef<TimeDelayProxy> TimeDelayCtrl::AddDelay(float time, Callback<void()> action) {
    auto proxy = GetDelay();
    proxy->SetData(time, std::move(action));
    return proxy;
}
void TimeDelayCtrl::Update() {
    for (auto& proxy : List(delayList)) proxy->m_Update();
}

}
