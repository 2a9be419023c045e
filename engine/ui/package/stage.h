#pragma once
#include "engine/animation/tween.h"
#include "engine/draw/camera.h"
#include "engine/ui/package/element.h"

// Where packaged screens stand, and what moves them.
namespace engine::package {

class Window;

// The one root of all windows, on a canvas before a camera of its own. Both are made when first asked for, and again after Dispose.
class Root : public Panel {
public:
    static Ref<Root> Instance();
    static bool Exists();

    void SetDesignResolution(int width, int height);  // all of it is seen on every screen
    float width() const { return size().x; }
    float height() const { return size().y; }
    Ref<Camera> camera() const;

    template<class T> Ref<T> Create() { return As<T>(Create(classOf<T>)); }  // a window, hidden as yet
    void CloseAllWindows();
    void Dispose() override;  // with the stage and its camera

    // The name of the UI object under a screen point, whosever it is; none over the scene.
    static std::optional<std::string> NameUnder(Vector2 screenPoint);

private:
    Ref<Window> Create(const Class& c);
};

// A screen that comes and goes.
class Window : public Panel {
public:
    Ref<Panel> content() const { return content_; }
    void content(const Ref<Panel>& v);  // fills the window, which takes its size
    void Init();                        // OnInit, the first time
    void Show();                        // in front of those of its order
    void Hide() { visible(false); }
    bool isShowing() const { return object->active(); }
    int sortingOrder() const { return order_; }
    void sortingOrder(int v);
    void CenterOnRoot();
    virtual void OnInit() {}

private:
    Ref<Panel> content_;
    int order_ = 0;
    bool ready_ = false;
};

// An item of a package that stands in the scene.
class ScenePanel : public Component {
public:
    std::string packageName, itemName;

    Ref<Panel> ui();  // made when first asked for; none when the package lacks it

private:
    friend engine::Description<ScenePanel>;
    Ref<Panel> ui_;
};

// Calls in real time, once a frame at most. A callback is known by its object and method: an equal one removes it.
class Timers {
public:
    static void Add(float interval, int repeat, const Callback<void()>& callback);  // 0: without end; anew, if it runs already
    static void AddUpdate(const Callback<void()>& callback) { Add(0.001f, 0, callback); }
    static void Remove(const Callback<void()>& callback);
    static void RemoveAll();
};

// Up to four numbers on their way; a handle, passed by value. In game time unless told otherwise.
class ValueTween {
    struct Now {
        Vector4 value, delta;
    };

public:
    ValueTween() = default;
    static ValueTween To(Vector4 from, Vector4 to, float seconds);
    static ValueTween To(float from, float to, float seconds) { return To(Vector4{from, 0, 0, 0}, Vector4{to, 0, 0, 0}, seconds); }
    static ValueTween Shake(Vector3 around, float amplitude, float seconds);  // less and less

    const ValueTween& SetDelay(float seconds) const {
        tween_.SetDelay(seconds);
        return *this;
    }
    const ValueTween& SetEase(Ease ease) const {
        tween_.SetEase(ease);
        return *this;
    }
    const ValueTween& SetTarget(const Ref<Object>& target) const {
        tween_.SetTarget(target);
        return *this;
    }
    const ValueTween& SetIgnoreTimeScale(bool on = true) const {
        tween_.SetUnscaled(on);
        return *this;
    }
    const ValueTween& OnStart(Callback<void()> f) const {
        tween_.OnStart(std::move(f));
        return *this;
    }
    const ValueTween& OnUpdate(Callback<void(Vector4 value)> f) const {  // never with this handle in it
        tween_.OnUpdate([now = now_, f = std::move(f)] { f(now->value); });
        return *this;
    }
    const ValueTween& OnComplete(Callback<void()> f) const {
        tween_.OnComplete(std::move(f));
        return *this;
    }

    Vector4 value() const { return now_ ? now_->value : Vector4{}; }
    Vector4 delta() const { return now_ ? now_->delta : Vector4{}; }  // since the step before
    float normalizedTime() const { return tween_.duration() > 0 ? Clamp01(tween_.elapsed() / tween_.duration()) : 1; }
    bool active() const { return tween_.active(); }
    void Kill(bool complete = false) const { tween_.Kill(complete); }

    static void KillTarget(const Ref<Object>& target) { Tweens::KillTarget(target); }
    static void KillAll();  // of this toolkit

private:
    static ValueTween Run(Vector4 from, std::function<Vector4(float share)> at, float seconds);
    Tween tween_;
    std::shared_ptr<Now> now_;
};

// Ease kinds as data files number them: 0 linear, then in, out and both of sine, the powers 2 to 5, exponent, circle, elastic, back
// and bounce. Others are linear.
Ease EaseOf(int kind);
float Evaluate(int kind, float time, float duration);

}
