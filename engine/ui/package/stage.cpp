#include "engine/ui/package/stage.h"
#include "engine/core/begins-anew.h"
#include "engine/data/timers.h"
#include "engine/draw/screen.h"
#include "engine/math/random.h"
#include "engine/ui/package/packages.h"

DESCRIBE(engine::package::Root, engine::package::Panel) { METHODS(SetDesignResolution, CloseAllWindows) }
DESCRIBE(engine::package::Window, engine::package::Panel) {
    VIEWS(content, sortingOrder, isShowing)
    METHODS(Init, Show, Hide, CenterOnRoot)
}
DESCRIBE(engine::package::ScenePanel, engine::Component) {
    NEEDS(Canvas)
    FIELDS(packageName, itemName, ui_)  // a copy has a copy of the item
    METHODS(ui)
}

namespace engine::package {

// ---- the stage -----------------------------------------------------------------------------------------------------------------

static Ref<Root> root;
static const BeginsAnew theRoot(root);

constexpr Vector3 FarAway{0, -3000, 0};      // no other camera looks there
constexpr float HalfHeight = 960;            // a unit is a pixel of the usual design
constexpr float Plane = 1500, Depth = 5000;  // objects on the screen may stand far behind it

bool Root::Exists() { return bool(root); }

Ref<Root> Root::Instance() {
    if (root) return root;
    const int layer = LayerByName("UI");
    auto eye = CreateObject("Stage Camera");
    eye->transform->position(FarAway);
    auto camera = eye->AddComponent<Camera>();
    camera->orthographic = true;
    camera->orthographicSize = HalfHeight;
    camera->farClipPlane = Depth;
    camera->clearFlags = ClearFlags::Depth;
    camera->cullingMask = 1 << layer;
    camera->depth = 1;

    auto stage = CreateObject("Stage");
    stage->layer = layer;
    auto canvas = stage->AddComponent<Canvas>();
    canvas->planeDistance(Plane);
    canvas->renderMode(RenderMode::Camera);
    canvas->worldCamera(camera);
    canvas->sortingOrder = 1;
    stage->AddComponent<CanvasScaler>();
    stage->AddComponent<UiRaycaster>();

    auto object = CreateObject("Root", stage->transform);
    object->layer = layer;
    root = object->AddComponent<Root>();
    auto rect = As<RectTransform>(root->transform);
    rect->anchorMin({0, 0});
    rect->anchorMax({1, 1});
    rect->sizeDelta({});
    rect->anchoredPosition({});
    root->SetDesignResolution(1080, 1920);
    return root;
}

void Root::SetDesignResolution(int width, int height) {
    auto scaler = GetComponentInParent<CanvasScaler>();
    if (!scaler) return;
    scaler->matchMode(CanvasScaler::MatchMode::Expand);
    scaler->referenceResolution({float(width), float(height)});
}

Ref<Camera> Root::camera() const {
    auto canvas = GetComponentInParent<Canvas>();
    return canvas ? canvas->worldCamera() : Ref<Camera>();
}

void Root::CloseAllWindows() {
    for (auto& window : GetComponentsInChildren<Window>(true)) window->Hide();
}

void Root::Dispose() {
    const Ref<Root> self = std::exchange(root, {});
    auto eye = camera();
    DestroyNow(transform->root()->object);
    if (eye) DestroyNow(eye->object);
}

std::optional<std::string> Root::NameUnder(Vector2 screenPoint) {
    auto events = EventSystem::current();
    if (!events) return {};
    PointerEvent event;
    event.position = screenPoint;
    List<RaycastResult> hits;
    events->RaycastAll(event, hits);
    for (auto& hit : hits)
        if (As<UiRaycaster>(hit.module)) return hit.object->name();
    return {};
}

// ---- windows -------------------------------------------------------------------------------------------------------------------

Ref<Window> Root::Create(const Class& c) {
    auto object = CreateObject(c.name, transform);
    object->layer = this->object->layer;
    object->SetActive(false);
    return As<Window>(object->AddComponent(const_cast<Class&>(c)));
}

void Window::content(const Ref<Panel>& v) {
    content_ = v;
    if (!v) return;
    size(v->size());
    v->transform->SetParent(transform, false);
    auto inside = As<RectTransform>(v->transform);
    inside->anchorMin({0, 0});
    inside->anchorMax({1, 1});
    inside->sizeDelta({});
    inside->anchoredPosition({});
    for (auto& part : v->GetComponentsInChildren<Transform>(true)) part->object->layer = object->layer;
}

void Window::Init() {
    if (!std::exchange(ready_, true)) OnInit();
}

void Window::Show() {
    Init();
    visible(true);
    sortingOrder(order_);
}

void Window::sortingOrder(int v) {
    order_ = v;
    transform->SetLast();
    auto siblings = transform->parent()->children();  // a copy: the order changes
    for (auto& other : siblings)
        if (auto window = other->object->GetComponent<Window>(); window && window->order_ > order_) other->SetLast();
}

void Window::CenterOnRoot() {
    const Vector2 room = Root::Instance()->size();
    position({room.x / 2 + (pivot().x - 0.5f) * size().x, room.y / 2 + (pivot().y - 0.5f) * size().y});
}

Ref<Panel> ScenePanel::ui() {
    if (!ui_) {
        ui_ = As<Panel>(Packages::CreateObject(packageName, itemName, transform));
        if (ui_)
            for (auto& part : ui_->GetComponentsInChildren<Transform>(true)) part->object->layer = object->layer;
    }
    return ui_;
}

// ---- timers and tweens ---------------------------------------------------------------------------------------------------------

constexpr const char* Mark = "packaged screens";

void Timers::Add(float interval, int repeat, const Callback<void()>& callback) {
    engine::Timers::Every(interval, repeat, callback, {.key = Mark, .realTime = true, .owner = {}});
}
void Timers::Remove(const Callback<void()>& callback) { engine::Timers::Cancel(callback); }
void Timers::RemoveAll() { engine::Timers::CancelKey(Mark); }

ValueTween ValueTween::Run(Vector4 from, std::function<Vector4(float)> at, float seconds) {
    ValueTween made;
    made.now_ = std::make_shared<Now>(Now{from, {}});
    auto step = [now = made.now_, at = std::move(at)](float share) {
        const Vector4 next = at(share);
        for (int i = 0; i < 4; ++i) now->delta[i] = next[i] - now->value[i];
        now->value = next;
    };
    made.tween_ = Tweens::Value([] { return 0.f; }, step, 1.f, seconds).SetId(Mark);
    return made;
}

ValueTween ValueTween::To(Vector4 from, Vector4 to, float seconds) {
    auto at = [=](float share) {
        if (share == 1) return to;
        Vector4 v;
        for (int i = 0; i < 4; ++i) v[i] = from[i] + (to[i] - from[i]) * share;
        return v;
    };
    return Run(from, at, seconds);
}

ValueTween ValueTween::Shake(Vector3 around, float amplitude, float seconds) {
    return Run(
               Vector4(around), [=](float share) { return Vector4(around + Random::InsideUnitSphere() * (amplitude * (1 - share))); },
               seconds)
        .SetEase(Ease::Linear);
}

void ValueTween::KillAll() { Tweens::KillId(Mark); }

Ease EaseOf(int kind) { return kind >= 0 && kind <= int(Ease::InOutBounce) ? Ease(kind) : Ease::Linear; }
float Evaluate(int kind, float time, float duration) { return duration > 0 ? Eased(EaseOf(kind), Clamp01(time / duration)) : 1; }

}
